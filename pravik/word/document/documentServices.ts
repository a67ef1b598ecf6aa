import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CFlowBase } from '../drawing/CFlowBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CParagraphContentPos } from '../paragraph/CParagraphContentPos.ts';
import type { AnnotationMark } from '../paragraph/drawing/ParagraphLineDrawState.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentColor } from '../properties/CDocumentColor.ts';
import type { CompiledPair } from '../properties/CompiledPair.ts';
import type { CParaPr } from '../properties/CParaPr.ts';
import type { CTextPr } from '../properties/CTextPr.ts';
import type { NumPr } from '../properties/NumPr.ts';
import type { NumberingManager, NumInfo } from '../run/elements/ParaNumbering.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { FootnotePr } from '../sections/FootnotePr.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';

// What paragraphs ask of the document, of the content they stand in and of its styles.

export interface ContentFrame {
  X: number;
  Y: number;
  XLimit: number;
  YLimit: number;
}

/** The settings of a document that layout follows. */
export interface DocumentLayoutSettings {
  isAutoHyphenation(): boolean;
  getConsecutiveHyphenLimit(): number;
  /** In twips. */
  getHyphenationZone(): number;
  getCompatibilityMode(): number;
}

/** The styles of a document, or those of a drawing's text. */
export interface StyleSource {
  Get_Pr(styleId: string | null | undefined, type: number, tableStyle?: unknown, shapeStyle?: unknown): CompiledPair;
  GetDefaultParagraph(): string | null;
  GetDefaultHyperlink(): string | null;
  GetDefaultFootnoteReference?(): string | null;
  GetDefaultEndnoteReference?(): string | null;
}

/** The widow control of a document's layout: which paragraph must break before which line. */
export interface RecalcInfo {
  Can_RecalcObject(): boolean;
  /** An element must begin on the next page. */
  Check_KeepNext(element: BlockElement): boolean;
  Can_RecalcWidowControl(): boolean;
  Check_WidowControl(paragraph: Paragraph, line: number): boolean;
  Set_WidowControl(paragraph: Paragraph, line: number): void;
  Need_ResetWidowControl(): void;
  Reset_WidowControl(): void;
  Set_KeepNext(first: BlockElement, end: BlockElement): void;
  Check_KeepNextEnd(element: BlockElement): boolean;
  Reset(): void;
}

/** The label that a paragraph gets from its list. */
export interface ListLabel {
  textPr: CTextPr;
  /** What stands between the label and the text: `indent` leads to the paragraph's indent, if the label ends before it. */
  suffix: 'tab' | 'space' | 'none' | 'indent';
  /** How far a label of a width is moved from the place where it begins: it may end there, or stand around it. */
  jc(width: number): number;
  /** In a text document, what the label is made from. While a tracked change has replaced the list, both labels show. */
  list?: {
    numbering: NumberingManager;
    counters: NumInfo;
    numPr: NumPr;
    replacedCounters?: NumInfo | null;
    replacedNumPr?: NumPr | null;
    replacedTextPr?: CTextPr | null;
  };
}

/** The comments of a document. */
export interface CommentsManager {
  isUse(): boolean;
  isUseSolved(): boolean;
  getCurrentCommentId(): string | -1;
  GetById(id: string): { GetUserId(): string; GetUserName(): string; IsSolved?(): boolean } | null;
}

/** Which paragraphs are asked for. Without options all of them are. */
export interface ParagraphOptions {
  All?: boolean;
  /** False leaves out the text of drawings. */
  Shapes?: boolean;
  OnlyMainDocument?: boolean;
  /** Leaves out paragraphs whose mark a tracked change removes. */
  DoNotAddRemoved?: boolean;
  /** Those of a list, or of one of several. */
  Numbering?: boolean;
  NumPr?: NumPr | readonly NumPr[];
  Style?: boolean;
  StylesId?: readonly string[];
  Selected?: boolean;
}

/** The objects that float on the pages of a document. */
export interface FloatLayer {
  /** The parts of a line that they take. */
  CheckRange(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    lineY0: number,
    lineY1: number,
    xLeft: number,
    xRight: number,
    page: number,
    into: WrapObstacle[],
    content: BlockContainer | null,
    isMathWrap?: boolean,
  ): WrapObstacle[];
  /** Keeps a floating table or a frame on its page, in the place of an older record of it. */
  updateFloatTable(flow: CFlowBase): void;
  /** Forgets what a page holds from an element of the content on. */
  resetDrawingArrays(page: number, content: BlockContainer): void;
  drawBehindDoc?(page: number, graphics: CGraphicsBase): void;
  drawBeforeObjects?(page: number, graphics: CGraphicsBase): void;
}

/** The headers and footers of the document, by page. */
export interface PageFurniture {
  Recalculate(page: number): unknown;
  /** How far down the header reaches, and where the footer begins. */
  GetHdrFtrLines(page: number): { Top: number | null; Bottom: number | null };
  Draw(page: number, graphics: CGraphicsBase): void;
}

/** The notes at the ends of pages. */
export interface PageNotes {
  Reset(page: number, sectPr: SectPr): void;
  RecalculateFootnotes(page: number, column: number, y: number, notes: readonly object[]): boolean;
  GetHeight(page: number, column: number): number;
  /** Moves the notes of a column, which were laid out from the top, to their place. */
  Shift(page: number, column: number, dx: number, dy: number): void;
  Draw(page: number, graphics: CGraphicsBase): void;
  readonly FootnotePr?: FootnotePr;
}

/** A drawing with text inside. */
export interface DrawingWithText {
  GetAllParagraphs?(options: ParagraphOptions | undefined, into: Paragraph[]): Paragraph[];
}

/** The text document. */
export interface LogicDocument {
  GetNumberingCollection?(): { CheckParagraph(paragraph: Paragraph): void } | null;
  updateSectionsAfterAdd?(content: BlockContainer, elements: readonly BlockElement[]): void;
  updateSectionsBeforeRemove?(content: BlockContainer, elements: readonly BlockElement[], isCarryOver: boolean): void;
  /** The section that an element of the document's own text lies in. */
  getSectPrOfElement?(content: BlockContainer, index: number): SectPr | null;
  getFloatLayer?(): FloatLayer | null;
  getSectPrOfPage?(absolutePage: number): SectPr | null;
  Get_PageFields?(absolutePage: number, isHdrFtr: boolean): ContentFrame;
  RemoveComment?(id: string, isSendingEvent: boolean, isChecking: boolean): void;
  /** A mark of a comment has left the text: the comment has no start there, or no end. */
  dropCommentMark?(id: string, isStart: boolean): void;
  /** A co-author's change has brought a mark of a comment. */
  updateCommentPosition?(mark: object): void;
  /** Bookmarks must be gathered anew. */
  updateBookmarks?(): void;
  /** The paragraph has joined or left a list. */
  refreshNumbering?(paragraph: Paragraph): void;
  IsCondensedSpaces?(): boolean;
  IsBalanceSingleByteDoubleByteWidth?(): boolean;
  readonly RemoveCommentsOnPreDelete?: boolean;
  readonly ForceCopySectPr?: boolean;
  GetSections?(): { UpdateSection(paragraph: Paragraph, previous: SectPr | null, isCheckingHeaders: boolean): void };
  GetCommentsManager?(): CommentsManager | null;
  readonly SearchEngine?: { readonly Selection: boolean };
  isHighlightMailMergeFields?(): boolean;
  IsUnderlineTrailSpace?(): boolean;
  GetCustomMarks?(): {
    getStartedMarks(paragraph: Paragraph, position: CParagraphContentPos): readonly AnnotationMark[];
    flatRunMarks(runId: string): readonly AnnotationMark[];
  } | null;
  GetDefaultTab?(): number;
  /** The formatting that a list's level gives to its paragraphs. */
  GetNumberingLevel?(numPr: NumPr, styleId: string | undefined): CParaPr | null;
  /** The label of a paragraph in a list. */
  GetNumberingLabel?(paragraph: Paragraph): ListLabel | null;
  isPreventedPreDelete?(): boolean;
  readonly ClearNotesOnPreDelete?: boolean;
  IsDocumentEditor(): boolean;
  IsPresentationEditor?(): boolean;
  IsTrackRevisions(): boolean;
  readonly TrackMoveId?: string | null;
  readonly CompileStyleOnLoad?: boolean;
  GetCompatibilityMode(): number;
  GetStyles(): StyleSource | null;
  GetRecalcId(): number;
  getDocumentSettings(): DocumentLayoutSettings;
  readonly RecalcInfo: RecalcInfo;
  /** Numbers are shown in the digits of Arabic text. */
  isHindiNumerals?(): boolean;
  getPageCount?(): number;
  GetPageNumberText?(absolutePage: number): string;
  /** The first paragraph of a paragraph's section: null without one, undefined in the first section. */
  GetFirstParagraphOfSection?(paragraph: Paragraph): Paragraph | null | undefined;
  getLayoutFontSizeCoefficient?(): number;
  /** Places the notes of a finished line; false when there is no room for them on the page. */
  readonly Footnotes?: {
    GetHeight?(page: number, column: number): number;
    RecalculateFootnotes(page: number, column: number, y: number, notes: readonly object[]): boolean;
    GetFootnoteNumberOnPage?(page: number, column: number, sectPr: SectPr | null): number;
  };
  readonly Endnotes?: {
    RegisterEndnotes(page: number, notes: readonly object[]): void;
    GetEndnoteNumberOnPage?(reference: object, state: object): number;
  };
  RequestSpellCheck?(paragraph: Paragraph): void;
  UpdateDocumentOutline?(paragraph: Paragraph): void;
  updateTrackRevisions?(paragraph: Paragraph): void;
}

/** The topmost content that a paragraph lies in. */
export interface TopContent {
  readonly LogicDocument?: LogicDocument | null;
}

/** What holds paragraphs, tables and content controls side by side. */
export interface BlockContainer {
  /** The paragraph before an index whose lines are counted, in the same section if asked. */
  GetPrevParagraphForLineNumbers?(index: number, isNewSection: boolean): Paragraph | null;
  /** The section that an element lies in. */
  Get_SectPr?(index: number): SectPr | null;
  IsUseInDocument?(id?: string): boolean;
  /** The text lies in a form of fixed size. */
  IsInFixedForm?(): boolean;
  readonly Content: readonly BlockElement[];
  GetDocumentPositionFromObject?(): DocumentPosition;
  GetAbsolutePage(page: number): number;
  GetAbsoluteColumn(page: number): number;
  GetAbsoluteSection?(page: number): number;
  GetColumnContentFrame?(page: number, column: number, sectPr: SectPr | null): ContentFrame;
  GetTopDocumentContent(): TopContent | null;
  GetLogicDocument(): LogicDocument | null;
  Get_Theme(): CTheme | null;
  Get_ColorMap(): ClrMap | null;
  /** The styles that paragraphs compile from; for the text of a drawing those of a list level. */
  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null;
  Get_TableStyleForPara(): { TextPr?: CTextPr } | null;
  Get_ShapeStyleForPara(): unknown;
  Get_TextBackGroundColor(): CDocumentColor | undefined;
  IsTableCellContent(): boolean;
  IsLastTableCellInRow(isSelection: boolean): boolean;
  IsHdrFtr(): boolean;
  /** Whether this is the document itself. */
  IsDocument(): boolean;
  IsDrawingShape(): boolean;
  /** The parts of a line that floating objects take. */
  CheckRange(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    lineY0: number,
    lineY1: number,
    xLeft: number,
    xRight: number,
    page: number,
    isInner: boolean,
  ): WrapObstacle[];
  GetPrevElementEndInfo(element: BlockElement): CParagraphWholeEndInfo | null;
  /** Keeps an anchored drawing on its page. */
  addDrawing?(drawing: ParaDrawing, page: number): void;
  removeDrawing?(drawing: ParaDrawing): void;
  Refresh_RecalcData2(index: number, page: number): void;
}

/** A paragraph, a table or a block content control. */
export type BlockElement = CDocumentContentElementBase;
