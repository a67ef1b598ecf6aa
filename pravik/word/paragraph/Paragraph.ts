import { historyitem_type_Paragraph } from '../../common/base/codes/objectTypes.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { CompiledPair } from '../../common/formatting/CompiledPair.ts';
import type { CCalculatedFrame } from '../../common/formatting/paragraph/CCalculatedFrame.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CPresentationBullet } from '../../common/formatting/paragraph/CPresentationBullet.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockContainer, LogicDocument } from '../document/documentServices.ts';
import { type_Paragraph } from '../document/elementTypes.ts';
import { CRunParagraphMark } from '../run/elements/CRunParagraphMark.ts';
import { ParaNumbering } from '../run/elements/ParaNumbering.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { HeldPosition } from '../run/runRecords.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { ParagraphCurPos, ParagraphSelection } from './caret/cursorRecords.ts';
import { paragraphCaret } from './caret/paragraphCaret.ts';
import { paragraphCursor } from './caret/paragraphCursor.ts';
import { paragraphPositions } from './caret/paragraphPositions.ts';
import { paragraphSelection } from './caret/paragraphSelection.ts';
import { paragraphSelectionState } from './caret/paragraphSelectionState.ts';
import { paragraphDrawing } from './drawing/paragraphDrawing.ts';
import { paragraphHyphenation } from './hyphenation/paragraphHyphenation.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import { lineLayout } from './layout/lineLayout.ts';
import type { CParaLine } from './layout/lineRecords.ts';
import { CParagraphWholeEndInfo, type CParaPage } from './layout/pageRecords.ts';
import { paragraphEndInfo } from './layout/paragraphEndInfo.ts';
import { paragraphFrames } from './layout/paragraphFrames.ts';
import { type GlyphParts, paragraphGlyphs } from './layout/paragraphGlyphs.ts';
import { paragraphLayout } from './layout/paragraphLayout.ts';
import { paragraphLineBreaking } from './layout/paragraphLineBreaking.ts';
import { paragraphLines } from './layout/paragraphLines.ts';
import { paragraphSavedLayout } from './layout/paragraphSavedLayout.ts';
import { paragraphAnchors } from './paragraphAnchors.ts';
import { paragraphAnnotations } from './paragraphAnnotations.ts';
import { paragraphCompiled } from './paragraphCompiled.ts';
import { paragraphContent } from './paragraphContent.ts';
import { paragraphControls } from './paragraphControls.ts';
import { paragraphDropCaps } from './paragraphDropCaps.ts';
import { paragraphEditing } from './paragraphEditing.ts';
import { paragraphElement } from './paragraphElement.ts';
import { paragraphExtending } from './paragraphExtending.ts';
import { paragraphFields } from './paragraphFields.ts';
import { paragraphFormatting } from './paragraphFormatting.ts';
import { paragraphHyperlinks } from './paragraphHyperlinks.ts';
import { paragraphInfo } from './paragraphInfo.ts';
import { paragraphLinkFields } from './paragraphLinkFields.ts';
import { paragraphLinks } from './paragraphLinks.ts';
import { paragraphNotes } from './paragraphNotes.ts';
import { paragraphNumbering } from './paragraphNumbering.ts';
import { paragraphPlaces } from './paragraphPlaces.ts';
import { paragraphQueries } from './paragraphQueries.ts';
import { paragraphReading } from './paragraphReading.ts';
import { paragraphReview } from './paragraphReview.ts';
import { paragraphStructure } from './paragraphStructure.ts';
import { paragraphStyles } from './paragraphStyles.ts';
import { paragraphText } from './paragraphText.ts';
import { paragraphTextPr } from './paragraphTextPr.ts';
import { paragraphWords } from './paragraphWords.ts';
import type { CParagraphSearchElement } from './search/CParagraphSearchElement.ts';
import { paragraphSearch } from './search/paragraphSearch.ts';
import type { CParagraphSpellChecker } from './spelling/CParagraphSpellChecker.ts';
import { paragraphSpelling } from './spelling/paragraphSpelling.ts';

const groups = [
  paragraphContent,
  paragraphLines,
  paragraphLayout,
  lineLayout,
  paragraphEndInfo,
  paragraphLineBreaking,
  paragraphHyphenation,
  paragraphCompiled,
  paragraphDrawing,
  paragraphPositions,
  paragraphQueries,
  paragraphStructure,
  paragraphSavedLayout,
  paragraphNotes,
  paragraphAnchors,
  paragraphFrames,
  paragraphCaret,
  paragraphElement,
  paragraphPlaces,
  paragraphCursor,
  paragraphSelection,
  paragraphSelectionState,
  paragraphEditing,
  paragraphExtending,
  paragraphFormatting,
  paragraphTextPr,
  paragraphNumbering,
  paragraphStyles,
  paragraphText,
  paragraphWords,
  paragraphSearch,
  paragraphSpelling,
  paragraphLinks,
  paragraphReading,
  paragraphReview,
  paragraphDropCaps,
  paragraphAnnotations,
  paragraphFields,
  paragraphGlyphs,
  paragraphHyperlinks,
  paragraphLinkFields,
  paragraphInfo,
  paragraphControls,
] as const;

export interface Paragraph extends MethodsBeyond<CDocumentContentElementBase, typeof groups> {}

/** A paragraph of a text document, or of the text of a drawing, a slide or a chart. */
export class Paragraph extends CDocumentContentElementBase {
  Content: CParagraphContentBase[] = [];
  /** The paragraph's own formatting. */
  Pr = new CParaPr();
  /** The formatting of the paragraph mark. */
  TextPr = new ParaTextPr();
  /** The label of a paragraph in a list. */
  Numbering = new ParaNumbering();
  /** The cache of the compiled formatting. What depends on the neighbours joins it last. */
  CompiledPr: { Pr: CompiledPair | null; NeedRecalc: boolean; NeedJoin: boolean; Before: number; After: number } = {
    Pr: null,
    NeedRecalc: true,
    NeedJoin: false,
    Before: 0,
    After: 0,
  };
  CurPos = new ParagraphCurPos();
  Selection = new ParagraphSelection();
  Lines: CParaLine[] = [];
  Pages: CParaPage[] = [];
  /** Where the paragraph mark was laid out. */
  ParaEnd = { Line: -1, Range: -1 };
  EndInfo = new CParagraphWholeEndInfo();
  /** Present when a section ends with this paragraph. */
  SectPr: SectPr | null = null;
  /** Of a copy that stands in no list: the counters of its source. */
  savedCounters: readonly number[] | null = null;
  /** What it had of its own on levels of its list that it has left, and what that became. */
  leftLevels: Map<number, { own: CParaPr; next: CParaPr }> | null = null;
  /** The paragraph belongs to the text document; others are text of drawings, slides and charts. */
  bFromDocument: boolean;
  LogicDocument: LogicDocument | null;
  DeleteCommentOnRemove = true;
  NearPosArray: (HeldPosition & { Classes: object[] })[] = [];
  SearchResults: Record<string, CParagraphSearchElement> = {};
  SpellChecker: CParagraphSpellChecker | null = null;
  RecalcInfo = { isSpellCheckNeeded: true };
  /** For which fonts the text was turned into glyphs; -1 when it must be done again. */
  shapedGeneration = -1;
  /** Its letters stand as its cell wants them, not as wide as they are. */
  declare isFitted?: boolean;
  /** How far a long text has its glyphs; null where all of it has. */
  glyphParts: GlyphParts | null = null;
  FontMap: { Map: Record<string, unknown>; NeedRecalc: boolean } = { Map: {}, NeedRecalc: true };
  PresentationPr: { Level: number; Bullet: CPresentationBullet | null } = { Level: 0, Bullet: null };
  /** It ends a section behind the text before it, and has no line and no box of its own. */
  isBehindText = false;
  /** Text that was written from right to left has been removed from it, all that there was. */
  hasLostTextFromRight = false;
  /** Where its first line begins, if that goes on behind the text of the paragraph before. */
  runInAt: number | null = null;
  /** Its letters know where words may be divided. */
  isHyphenated = false;
  LineNumbersInfo: { StartNum: number } | null = null;
  X_ColumnStart = 0;
  X_ColumnEnd = 0;
  CalculatedFrame: CCalculatedFrame | null = null;
  ApplyToAll = false;
  /** Empty runs stay where they are, until an edit of several steps is done. */
  isCorrectContentOff = false;
  Lock = new CLock();
  StartState: { Pr: CParaPr; TextPr: ParaTextPr; Content: CParagraphContentBase[] } | null = null;
  ParaId: number | null = null;
  TextId: number | null = null;
  /** What else the file says of the paragraph itself. A part that is split off is another one. */
  kept: KeptItems | undefined = undefined;

  constructor(parent: BlockContainer | null = null, isPresentation = false) {
    super(parent);
    this.bFromDocument = !isPresentation;
    this.LogicDocument = parent?.GetLogicDocument() ?? null;
    this.TextPr.Parent = this;
    const end = new ParaRun(this);
    end.Parent = this;
    end.Content.push(new CRunParagraphMark());
    this.Content.push(end);
    if (isPresentation) this.StartState = { Pr: this.Pr, TextPr: this.TextPr, Content: [...this.Content] };
    g_oTableId.Add(this, this.Id);
  }

  GetType(): number {
    return type_Paragraph;
  }

  override Set_Parent(parent: BlockContainer | null): void {
    // The text of another cell or shape may look different.
    if (parent !== this.Parent) this.Recalc_RunsCompiledPr();
    super.Set_Parent(parent);
    this.LogicDocument = parent?.GetLogicDocument() ?? this.LogicDocument;
    this.forgetFit();
  }

  /** A paragraph of the same kind. */
  createLike(parent: BlockContainer | null = this.Parent): Paragraph {
    return new Paragraph(parent, !this.bFromDocument);
  }

  createRun(): ParaRun {
    return new ParaRun(this);
  }

  GetParagraph(): Paragraph {
    return this;
  }
}
addMethods(Paragraph, groups);
registerObjectClass(historyitem_type_Paragraph, () => new Paragraph());
