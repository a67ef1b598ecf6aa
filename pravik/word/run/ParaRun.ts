import { historyitem_type_ParaRun } from '../../common/base/codes/objectTypes.ts';
import { para_Math_Run, para_Run } from '../../common/base/codes/paraItems.ts';
import { editor, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { runFormText } from '../forms/runFormText.ts';
import { CMPrp } from '../math/characters/CMPrp.ts';
import type { MathMetaData } from '../math/input/text/MathMetaData.ts';
import { CMathPosition, CMathSize } from '../math/layout/records.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { ParagraphItemParent } from '../paragraph/items/CParagraphContentBase.ts';
import { CParagraphContentWithContentBase } from '../paragraph/items/CParagraphContentWithContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { runBinary } from './runBinary.ts';
import { runCaret } from './runCaret.ts';
import { createTextElement, runContent } from './runContent.ts';
import { runCursor } from './runCursor.ts';
import { runDrawing } from './runDrawing.ts';
import { runEditing } from './runEditing.ts';
import { runFormatting } from './runFormatting.ts';
import { runForms } from './runForms.ts';
import { runLayout } from './runLayout.ts';
import { runLines } from './runLines.ts';
import { runLinks } from './runLinks.ts';
import { runMathEditing } from './runMathEditing.ts';
import { runMathLayout } from './runMathLayout.ts';
import { runMeasuring } from './runMeasuring.ts';
import { runNotes } from './runNotes.ts';
import {
  CParaRunRecalcInfo,
  CParaRunState,
  CRunCollaborativeMarks,
  type HeldPosition,
  type SearchMark,
  type SelectionRange,
  type SpellingMark,
} from './runRecords.ts';
import { runReview } from './runReview.ts';
import { runSelection } from './runSelection.ts';
import { runText } from './runText.ts';
import { runTyping } from './runTyping.ts';

const groups = [
  runContent,
  runFormatting,
  runLayout,
  runLines,
  runMeasuring,
  runDrawing,
  runCursor,
  runSelection,
  runReview,
  runNotes,
  runBinary,
  runText,
  runCaret,
  runEditing,
  runTyping,
  runMathLayout,
  runMathEditing,
  runLinks,
  runFormText,
  runForms,
] as const;

/** What runs have before anybody asks for their formatting. */
const uncompiled = new CTextPr();

/** The document that runs are made for, as far as a new run asks it. */
interface TrackingDocument {
  IsTrackRevisions?(): boolean;
  readonly RecalcTableHeader?: boolean;
  readonly MoveDrawing?: boolean;
}

export interface ParaRun extends MethodsBeyond<CParagraphContentWithContentBase, typeof groups> {}

/**
 * Text in one formatting: an ordered list of characters, spaces, tabs, pictures and other elements. Positions in it lie
 * between elements, from 0 to their number.
 */
export class ParaRun extends CParagraphContentWithContentBase {
  readonly Type: number;
  /** The run's own formatting; what is unset comes from the styles. */
  Pr = new CTextPr();
  private elements: CRunElementBase[] = [];
  /** Text that was read and that nobody has looked at: long documents are mostly that. Each character is one element. */
  unread = '';
  /** How many elements there were when all were found to be letters and blanks; -1 once they have changed. */
  plainLength = -1;
  State = new CParaRunState();
  /** The same record as in `State`. */
  Selection: SelectionRange = this.State.Selection;
  /** The formatting with everything set; shared with other runs. */
  CompiledPr: CTextPr = uncompiled;
  RecalcInfo = new CParaRunRecalcInfo();
  CollPrChangeMine = false;
  CollPrChangeColor: CDocumentColor | null = null;
  CollaborativeMarks = new CRunCollaborativeMarks();
  NearPosArray: HeldPosition[] = [];
  SearchMarks: SearchMark[] = [];
  /** How much narrower letters are that have to fit a width. */
  declare pressed?: number | undefined;
  SpellingMarks: SpellingMark[] = [];
  ReviewInfo: ReviewInfo | undefined = undefined;
  /** What the run was made with, in text outside the document's own: others get it in this state. */
  StartState: { Paragraph: Paragraph; Pr: CTextPr; Content: CRunElementBase[] } | null = null;
  /** The text that an input method is composing here. */
  CompositeInput: { Run: ParaRun; Pos: number; Length: number } | null = null;

  // What the runs of equations have besides

  declare MathPrp: CMPrp;
  declare ParaMath: ParaMath | null;
  /** The size of the argument that holds the run, in steps from that of the equation. */
  declare ArgSize: number;
  declare size: CMathSize;
  declare pos: CMathPosition;
  declare bEqArray: boolean;
  /** The font size at which the characters were measured. */
  declare measuredSize: number;
  /** And how many there were. */
  declare measuredLength: number;
  /** The fonts that there were then, by `shapingGeneration`. */
  declare measuredGeneration: number;
  declare math_autocorrection: MathMetaData | null;

  protected get emptyEnd(): number {
    return 0;
  }

  constructor(paragraph: Paragraph | null = null, isMathRun = false) {
    super();
    this.Type = isMathRun ? para_Math_Run : para_Run;
    this.Paragraph = paragraph;
    if (isMathRun) this.startMathRun();
    const document = editor?.WordControl?.m_oLogicDocument as TrackingDocument | null | undefined;
    const isOutside = paragraph !== null && !paragraph.bFromDocument;
    if (
      document?.IsTrackRevisions?.() &&
      !editor?.isPresentationEditor &&
      !document.RecalcTableHeader &&
      !document.MoveDrawing &&
      !isOutside
    ) {
      this.ReviewInfo = ReviewInfo.createAdd();
      this.ReviewInfo.Update();
    }
    if (paragraph && isOutside && History.CanAddChanges())
      this.StartState = { Paragraph: paragraph, Pr: this.Pr, Content: [...this.Content] };
    this.register();
  }

  override get Content(): CRunElementBase[] {
    if (this.unread) this.makeUnread();
    return this.elements;
  }
  override set Content(elements: CRunElementBase[]) {
    this.unread = '';
    this.plainLength = -1;
    this.elements = elements;
  }

  private makeUnread(): void {
    const { elements, unread: text } = this;
    this.unread = '';
    for (let index = 0; index < text.length; index++) elements.push(createTextElement(text.charCodeAt(index))!);
  }

  /** What makes a run like this one from its co-editing form. */
  get objectType(): number {
    return historyitem_type_ParaRun;
  }

  startMathRun(): void {
    this.MathPrp = new CMPrp();
    this.ParaMath = null;
    this.ArgSize = 0;
    this.size = new CMathSize();
    this.pos = new CMathPosition();
    this.bEqArray = false;
    this.measuredSize = 0;
    this.measuredLength = 0;
    this.measuredGeneration = -1;
    this.math_autocorrection = null;
  }

  /** An empty run of the same kind. */
  createLike(paragraph: Paragraph | null = this.Paragraph): ParaRun {
    return new ParaRun(paragraph, this.IsMathRun());
  }

  override IsRun(): this is ParaRun {
    return true;
  }

  IsMathRun(): boolean {
    return this.Type === para_Math_Run;
  }

  override IsCursorPlaceable(): boolean {
    return true;
  }

  override GetParent(): ParagraphItemParent | null {
    return this.Parent;
  }

  Get_Parent(): ParagraphItemParent | null {
    return this.Parent;
  }
}
addMethods(ParaRun, groups);
registerObjectClass(historyitem_type_ParaRun, () => new ParaRun());
