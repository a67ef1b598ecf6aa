import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CompiledPair } from '../../common/formatting/CompiledPair.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { PageDestination } from '../../common/graphics/print/headings.ts';
import type { NumberingReference, RecalcData } from '../../common/history/layout/RecalcData.ts';
import type { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { DrawingView } from '../../common/shapes/objects/types.ts';
import type { CBookmarksManager } from '../annotations/CBookmarksManager.ts';
import type { CustomTextAnnotator } from '../annotators/CustomTextAnnotator.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CFlowBase } from '../drawing/CFlowBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import type { FieldSources } from '../fields/FieldSources.ts';
import type { SequenceItem } from '../fields/instructions/CFieldInstructionSEQ.ts';
import type { RunningTitles } from '../fields/RunningTitles.ts';
import type { CFormsManager } from '../forms/CFormsManager.ts';
import type { FormDocument } from '../forms/FormDocument.ts';
import type { CGlossaryDocument } from '../glossary/CGlossaryDocument.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { NoteNumbers } from '../notes/countNotes.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { AnnotationMark } from '../paragraph/drawing/ParagraphLineDrawState.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SpellCheckManager } from '../paragraph/spelling/CParagraphSpellChecker.ts';
import type { RevisionsManager } from '../review/reviewServices.ts';
import type { NumberingManager, NumInfo } from '../run/elements/ParaNumbering.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { SectionEndMark } from '../sections/sectionEndMark.ts';
import type { CStyle } from '../styles/CStyle.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { KeptTable } from '../table/KeptTable.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';
import type { PageEnd } from './layout/CDocumentRecalcInfo.ts';

// What paragraphs ask of the document, of the content they stand in and of its styles.

/** A point on a page of the document. */
export type PagePoint = readonly [x: number, y: number, page: number];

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
  readonly SplitPageBreakAndParaMark?: boolean;
  readonly AdjustLineHeightInTable?: boolean;
  readonly DoNotUseHTMLParagraphAutoSpacing?: boolean;
  readonly DoNotExpandShiftReturn?: boolean;
  readonly DoNotHyphenateCaps?: boolean;
  readonly CompressPunctuation?: boolean;
}

/** The styles of a document, or those of a drawing's text. */
export interface StyleSource {
  Get_Pr(styleId: string | null | undefined, type: number, tableStyle?: unknown, shapeStyle?: unknown): CompiledPair;
  /** What all text of the document starts from. */
  readonly Default?: { readonly TextPr: CTextPr };
  GetDefaultParagraph(): string | null;
  GetStyleIdByName?(name: string): string | null;
  findNamedInCode?(name: string): string | null;
  /** The style of paragraphs that join a list. */
  Get_Default_ParaList?(): string | null;
  Get?(styleId: string | null): CStyle | null;
  GetDefaultHyperlink(): string | null;
  GetDefaultPlaceholderText?(): string | null;
  GetDefaultFootnoteReference?(): string | null;
  GetDefaultEndnoteReference?(): string | null;
  GetDefaultFootnoteText?(): string | null;
  GetDefaultEndnoteText?(): string | null;
  Get_Default_Header?(): string | null;
  Get_Default_Footer?(): string | null;
}

/** The widow control of a document's layout: which paragraph must break before which line. */
export interface RecalcInfo {
  /** The row in hand has no better page than this one: its first lines stay, whatever notes they have. */
  IsRowAlone: boolean;
  /** How many vertical texts are being laid out, one within the other. */
  TurnedLevels: number;
  Can_RecalcObject(): boolean;
  /** An element must begin on the next page. */
  Check_KeepNext(element: BlockElement): boolean;
  Can_RecalcWidowControl(): boolean;
  Check_WidowControl(paragraph: Paragraph, line: number): boolean;
  Set_WidowControl(paragraph: Paragraph, line: number): void;
  Need_ResetWidowControl(): void;
  Reset_WidowControl(): void;
  Set_KeepNext(first: BlockElement, end: BlockElement): void;
  endPageAt(end: PageEnd): boolean;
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
  /** Notes where a piece of commented text was drawn. */
  Add_DrawingRect?(
    x: number,
    y: number,
    w: number,
    h: number,
    page: number,
    ids: readonly string[],
    invertTransform?: CMatrix | null,
  ): void;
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
  NumPr?: NumberingReference | readonly NumberingReference[];
  Style?: boolean;
  StylesId?: readonly string[];
  Selected?: boolean;
}

/** The objects that float on the pages of a document. */
export interface FloatLayer {
  /** All drawings that stand or stood in the text, by their ids. */
  readonly drawings?: ReadonlyMap<string, ParaDrawing>;
  /** Whether nothing at all floats on a page. */
  isBare?(page: number): boolean;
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
  /** Keeps a drawing on its page; gives a `DrawingRoom`: what must be laid out again to make room for it. */
  placeDrawing?(drawing: ParaDrawing, content: BlockContainer | null, textTop: number, line?: number): number;
  /** The drawings for which text above or beside their anchors was laid out again. */
  getEarlyDrawings?(page: number): ParaDrawing[];
  /** Those, and others that were on the page for a while and have left it. */
  getDisplacingDrawings?(page: number): readonly ParaDrawing[];
  /** The drawings of a paragraph take no room until it has its place. */
  openDrawings?(page: number, paragraph: Paragraph, before?: readonly ParaDrawing[]): void;
  isAtRest?(drawing: ParaDrawing, page: number): boolean;
  /** The layer of the drawing under a point; −1 without one. */
  IsInDrawingObject?(x: number, y: number, page: number): number;
  removeById?(page: number, id: string): void;
  getDrawingsOnPage?(page: number, isHdrFtr?: boolean): readonly CGraphicObjectBase[];
  /** Keeps a floating table or a frame on its page, in the place of an older record of it. */
  updateFloatTable(flow: CFlowBase): void;
  /** Forgets what a page holds from an element of the content on. */
  resetDrawingArrays(page: number, content: BlockContainer, start?: number, waiting?: number): void;
  /** What the pages hold now, and the return to it for one whose text stays as it was, from an element on. */
  keepPages?(): object[];
  putBack?(page: number, kept: object | undefined, start: number): void;
  /** Whether what takes room from an element at a height on, or from a higher top, stood there when the page was kept, too. */
  isAsBefore?(
    page: number,
    kept: object | undefined,
    content: BlockContainer,
    start: number,
    y: number,
    top?: number,
  ): boolean;
  /** Lays out a paragraph alone. False, with the page as it was, when a drawing does not come to stand where it stood. */
  layBeside?(page: number, lay: () => boolean): boolean;
  /**
   * Whether nothing on a page takes room from the lines of a content; or, above a height, nothing that hangs from a later
   * element on, and that those lines were laid out without.
   */
  isFree?(page: number, content: BlockContainer, start?: number, bottom?: number): boolean;
  /** Takes what floats in the header and the footer of a page. */
  mergeDrawings?(
    page: number,
    headerDrawings: readonly ParaDrawing[],
    headerTables: readonly CFlowBase[],
    footerDrawings: readonly ParaDrawing[],
    footerTables: readonly CFlowBase[],
  ): void;
  drawBehindDocHdrFtr?(page: number, graphics: CGraphicsBase): void;
  drawBeforeObjectsHdrFtr?(page: number, graphics: CGraphicsBase): void;
  drawBehindDoc?(page: number, graphics: CGraphicsBase): void;
  drawBeforeObjects?(page: number, graphics: CGraphicsBase): void;
}

/** A drawing with text inside. */
export interface DrawingWithText {
  GetAllParagraphs?(options: ParagraphOptions | undefined, into: Paragraph[]): Paragraph[];
}

/** The text document. */
export interface LogicDocument {
  readonly information?: DocumentInformation;
  isInControlWithin?(outer: object): boolean;
  /** Says why nothing has happened. */
  tellLocked?(): void;
  /** Whoever shows what can be undone hears what can be now. */
  UpdateUndoRedo?(): void;
  /** What a table was when the layout began, and whether all behind it is as it was if a row at a height is. */
  getKeptTable?(table: CTable): KeptTable | null;
  isTableAsBefore?(table: CTable, y: number): boolean;
  /** Rows leave a page because they keep with this one, which has no room there. */
  noteRowAhead?(page: number, row: CTableRow): void;
  updateSectionsAfterAdd?(content: BlockContainer, elements: readonly BlockElement[]): void;
  updateSectionsBeforeRemove?(content: BlockContainer, elements: readonly BlockElement[], isCarryOver: boolean): void;
  /** The section that an element of the document's own text lies in. */
  getSectPrOfElement?(content: BlockContainer, index: number): SectPr | null;
  GetLastParagraph?(): Paragraph | null;
  hasSectionAbove?(page: number): boolean;
  /** The section that ends with the document. */
  GetFinalSectPr?(): SectPr;
  getLinePitchOf?(element: CDocumentContentElementBase): number;
  getCharSpaceOf?(element: CDocumentContentElementBase): number;
  getFloatLayer?(): FloatLayer | null;
  /** The headings that headers and footers repeat. */
  readonly runningTitles?: RunningTitles;
  /** Makes the entries of tables of contents anew. */
  fillTables?(fields: readonly CComplexField[]): void;
  withoutTracking?<Result>(run: () => Result): Result;
  getSectPrOfPage?(absolutePage: number): SectPr | null;
  Get_PageFields?(absolutePage: number, isHdrFtr: boolean): ContentFrame;
  RemoveComment?(id: string, isSendingEvent: boolean, isChecking: boolean): void;
  /** A mark of a comment has left the text with its paragraph. */
  dropCommentMark?(id: string): void;
  /** A co-author's change has brought a mark of a comment. */
  updateCommentPosition?(mark: object): void;
  /** Bookmarks must be gathered anew. */
  updateBookmarks?(): void;
  IsCondensedSpaces?(): boolean;
  IsBalanceSingleByteDoubleByteWidth?(): boolean;
  GetSections?(): {
    UpdateSection(paragraph: Paragraph, previous: SectPr | null, isCheckingHeaders: boolean): void;
    GetSectPrByElement(paragraph: Paragraph): SectPr;
    hasChanges(): boolean;
    beforeRejecting(section: SectPr): void;
    beforeTextGoes(section: SectPr): void;
  };
  GetCommentsManager?(): CommentsManager | null;
  GetBookmarksManager?(): CBookmarksManager;
  /** Where a link of a page leads within the document: null for a place that is gone, undefined for other addresses. */
  findLinkTarget?(url: string, page: number): PageDestination | null | undefined;
  /** The building blocks that empty content controls show. */
  GetGlossaryDocument?(): CGlossaryDocument;
  /** The forms of the document, and who fills them in. */
  GetFormsManager?(): CFormsManager;
  GetVelformDocument?(): FormDocument;
  /** Something has been entered into a form. */
  OnChangeForm?(control: object): void;
  /** The command that runs, and what follows from it at its end. */
  readonly Action?: { readonly Start: boolean; readonly Additional: Map<string, () => void> };
  /** A form has got other settings. */
  OnChangeFormPr?(control: object): void;
  /** The document is being filled in: nothing but its forms can be edited. */
  IsFillingFormMode?(): boolean;
  /** Whether the text as such can be edited. */
  CanEdit?(): boolean;
  /** Content controls are marked on the screen, in a colour. */
  /** How the user writes lists and fractions. */
  GetListSeparator?(): string;
  GetDecimalSymbol?(): string;
  GetAllParagraphs?(options?: ParagraphOptions, into?: Paragraph[]): Paragraph[];
  /** Lays out what a request names: up to a page at once, the others little by little. */
  RecalculateWithParams?(request: RecalcData, isForced?: boolean, lastPage?: number): void;
  GetSdtGlobalShowHighlight?(): boolean;
  /** Forms that kept the document from being sent. */
  readonly missingForms?: ReadonlySet<object>;
  /** The colour of what is there to be filled in; null where nothing is to be marked. */
  GetSpecialFormsHighlight?(): CDocumentColor | null;
  /** What a print has decided: null where it leaves that open. */
  readonly ForceDrawFormHighlight?: boolean | null;
  readonly ForceDrawPlaceHolders?: boolean | null;
  GetSdtGlobalColor?(): { r: number; g: number; b: number };
  readonly SearchEngine?: { readonly Selection: boolean };
  IsUnderlineTrailSpace?(): boolean;
  /** Reads the text for plug-ins, once there are some that want it. */
  textAnnotator?: CustomTextAnnotator | null;
  GetCustomMarks?(): {
    getStartedMarks(paragraph: Paragraph, position: CParagraphContentPos): readonly AnnotationMark[];
    flatRunMarks(runId: string): readonly AnnotationMark[];
  } | null;
  GetDefaultTab?(): number;
  /** The formatting that a list's level gives to its paragraphs. */
  GetNumberingLevel?(numPr: NumPr, styleId: string | undefined): CParaPr | null;
  GetNumbering?(): CNumbering | null;
  /** The text that has the cursor. */
  getTargetContent?(): CDocumentContentBase | null;
  /** The label of a paragraph in a list. */
  GetNumberingLabel?(paragraph: Paragraph): ListLabel | null;
  getListValues?(paragraph: Paragraph): readonly number[] | null;
  IsDocumentEditor(): boolean;
  IsTrackRevisions(): boolean;
  /** A selection may take in the paragraph mark that it ends before. */
  IsSelectParagraphEndMark?(): boolean;
  /** Shading can be given to a part of a paragraph's text. */
  readonly UseTextShd?: boolean;
  /** Selections grow by whole paragraphs, or by words. */
  IsParagraphSelection?(): boolean;
  IsWordSelection?(): boolean;
  /** A selection of all the text of a paragraph takes in its mark. */
  IsSmartParagraphSelection?(): boolean;
  /** The paragraph with the cursor, or with one end of the selection. */
  GetCurrentParagraph?(
    isIgnoringSelection: boolean,
    into?: Paragraph[] | null,
    options?: { StartInSelection?: boolean },
  ): Paragraph | null;
  /** What is typed takes the language of the keyboard. */
  readonly CheckLanguageOnTextAdd?: boolean;
  /** Brings ways down to the text up to date with what was edited since. */
  RefreshDocumentPositions?(positions: (DocumentPosition | null)[]): void;
  GetAllParagraphsByNumbering?(numPr: NumPr): readonly Paragraph[];
  /** Whether a co-author keeps the selection, or what the check names, from being changed. */
  IsSelectionLocked?(changeType: number, check?: object): boolean;
  /** Runs a command that changes the document. */
  runAction?(description: number, change: () => void): void;
  Recalculate?(): void;
  /** Paints pages anew; −1 stands for all of them. */
  Redraw?(start: number, end: number): void;
  UpdateSelection?(): void;
  /** The page with the cursor. */
  Get_CurPage?(): number;
  /** The ranges with the cursor that only some may edit. */
  readonly currentPermissions?: readonly string[];
  UpdateInterface?(): void;
  RemoveSelection?(): void;
  /** Whether co-authors hold what a command would change. */
  Document_Is_SelectionLocked?(checkType: number, data?: object | null, isFreeInFastMode?: boolean): boolean;
  readonly TrackMoveId?: string | null;
  /** What the clock showed when the document was opened, as milliseconds of universal time; null when nobody has said. */
  readonly openedAt?: number | null;
  /** Copies of header rows are being laid out: what is made for them is no tracked insertion. */
  RecalcTableHeader?: boolean;
  /** The way in which the document is laid out. */
  readonly Layout?: { calculateIndent(indent: number, table: CTable): number };
  /** The document is shown for reading alone, in lines that fit the screen. */
  isReadMode?(): boolean;
  /** Whether lines of that have room beside a drawing. */
  hasRoomBeside?(drawing: ParaDrawing): boolean;
  /** How much of its size a drawing keeps in the layout. */
  getDrawingScale?(drawing: ParaDrawing): number;
  /** Null for drawings that keep their proportions. */
  getTextBoxScale?(drawing: ParaDrawing): { cx: number; cy: number } | null;
  /** What the layout makes of the formatting of a paragraph. */
  fitParagraph?(paragraph: Paragraph, paraPr: CParaPr): void;
  /** How the end of a section is shown among the formatting marks. */
  getEndMarkOf?(section: SectPr): SectionEndMark;
  /** The room of the column at the cursor. */
  GetColumnSize?(): { W: number; H: number } | null;
  GetCompatibilityMode(): number;
  GetStyles(): StyleSource | null;
  GetRecalcId(): number;
  /** The number of the last layout that began anew, with nothing kept from before. */
  getFullRecalcId?(): number;
  getDocumentSettings(): DocumentLayoutSettings;
  readonly RecalcInfo: RecalcInfo;
  /** Numbers are shown in the digits of Arabic text. */
  readonly onHyphenationKnown?: () => void;
  isHindiNumerals?(): boolean;
  IsMirrorMargins?(): boolean;
  isLeftHandPage?(absolutePage: number): boolean;
  getPageCount?(): number;
  countPagesOfSection?(paragraph: Paragraph, absolutePage: number): number;
  getNumberOfSection?(paragraph: Paragraph, absolutePage: number): number;
  GetPageNumberText?(absolutePage: number): string;
  Get_SectionPageNumInfo2?(absolutePage: number): { CurPage: number };
  /** A field has shown how many pages there are. */
  notePageCountField?(char: object): void;
  readonly following?: { note(field: object): void; repeatsText(field: object): boolean };
  getAutoNumber?(begin: object): string | null;
  /** While many fields are brought up to date. */
  readonly fieldSources?: FieldSources | null;
  countNotes?(): NoteNumbers;
  GetFieldsManager?(): { GetNewComplexFieldId(): string };
  /** The first paragraph of a paragraph's section: null without one, undefined in the first section. */
  GetFirstParagraphOfSection?(paragraph: Paragraph): Paragraph | null | undefined;
  /** How much larger the letters of a paragraph are than on paper. */
  getLayoutFontSizeCoefficient?(paragraph: Paragraph): number;
  readonly Footnotes?: {
    /** Places the notes of a finished line; false when there is no room for them on the page. */
    RecalculateFootnotes(
      page: number,
      column: number,
      y: number,
      notes: readonly CFootEndnote[],
      isForced?: boolean,
    ): boolean;
    /** Where text must end above the notes of a column. */
    GetTextLimit?(page: number, column: number): number;
    /** Ends a note of a paragraph sooner, for a line of the paragraph that ends at `y`; false where it cannot. */
    giveWay?(page: number, column: number, y: number, paragraph: Paragraph): boolean;
    GetFootnoteNumberOnPage?(
      page: number,
      column: number,
      sectPr: SectPr | null,
      firstOnLine: CFootEndnote | null,
    ): number;
  };
  readonly Endnotes?: {
    RegisterEndnotes(page: number, notes: readonly CFootEndnote[]): void;
    GetEndnoteNumberOnPage?(page: number, column: number, sectPr: SectPr | null, note: CFootEndnote | null): number;
  };
  RequestSpellCheck?(paragraph: Paragraph): void;
  GetSpellCheckManager?(): SpellCheckManager | null;
  /** The headings beside the text. */
  GetDocumentOutline?(): { IsUse(): boolean; CheckParagraph(paragraph: Paragraph): void } | null;
  updateTrackRevisions?(element: BlockElement): void;
  /** Takes the marks of a move away; its text stays. */
  RemoveTrackMoveMarks?(id: string): void;
  /** The list of tracked changes. */
  GetTrackRevisionsManager?(): RevisionsManager | null;
  Get_PageLimits?(absolutePage: number): ContentFrame;
  /** Where the document is shown. */
  readonly DrawingDocument?: DrawingView | null;
}

/** The topmost content that a paragraph lies in. */
export interface TopContent {
  readonly LogicDocument?: LogicDocument | null;
  /** Ways from this content down to places in it. */
  GetContentPosition?(isSelection?: boolean, isStart?: boolean): DocumentPosition;
  SetSelectionByContentPositions?(start: DocumentPosition, end: DocumentPosition): void;
  GetAllParagraphs?(options?: ParagraphOptions, into?: Paragraph[]): Paragraph[];
  IsHdrFtr?(): boolean;
  IsFootnote?(): boolean;
  /** The fields that count one kind of things, with the levels of the headings between them. */
  GetAllSeqFieldsByType?(id: string): SequenceItem[];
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
  hasUprightLetters?(): boolean;
  readonly Content: readonly BlockElement[];
  GetDocumentPositionFromObject?(): DocumentPosition;
  GetAbsolutePage(page: number): number;
  GetAbsoluteColumn(page: number): number;
  GetAbsoluteSection?(page: number): number;
  GetColumnContentFrame?(page: number, column: number, sectPr: SectPr | null): ContentFrame;
  /** Whether a page was laid out again so often for its drawings that these stay where they have got their room. */
  isRestless?(page: number): boolean;
  /** While the text is laid out: the section and the column of the page, laid out before, in which a drawing stands. */
  findColumnBeside?(drawing: ParaDrawing): readonly [section: number, column: number] | null;
  GetTopDocumentContent(): TopContent | null;
  GetLogicDocument(): LogicDocument | null;
  Get_Theme(): CTheme | null;
  Get_ColorMap(): ClrMap | null;
  /** The styles that paragraphs compile from; for the text of a drawing those of a list level. */
  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null;
  Get_TableStyleForPara(): { TextPr?: CTextPr } | null;
  Get_ShapeStyleForPara(): unknown;
  Get_TextBackGroundColor(): CDocumentColor | undefined;
  /** The selection goes from the start of a paragraph to that of another one. */
  isOverWholeLines?(): boolean;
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
    isMathWrap?: boolean,
  ): WrapObstacle[];
  GetPrevElementEndInfo(element: BlockElement): CParagraphWholeEndInfo | null;
  /** Whether the cursor or all of the selection is in an element of this index. */
  IsCurrentIndex?(index: number): boolean;
  Set_CurrentElement?(index: number, isUpdateStates: boolean): void;
  /** Whether an element is the first thing on its page. */
  IsElementStartOnNewPage?(index: number): boolean;
  /** Whether the row of the cell that holds the content is the first thing on its page. */
  IsTableFirstRowOnNewPage?(): boolean;
  IsBlockLevelSdtContent?(): boolean;
  /** What owns the content. */
  GetParent?(): object | null;
  IsBlockLevelSdtFirstOnNewPage?(): boolean;
  /** The selection does not reach into another element. */
  IsSelectedSingleElement?(): boolean;
  SetParagraphShd?: CDocumentContentBase['SetParagraphShd'];
  /** Selects the labels of a list. */
  SelectNumbering?(numPr: NumPr, paragraph: Paragraph): void;
  SelectNumberingSingleParagraph?(paragraph: Paragraph): void;
  /** Which of the two the text belongs to, if any. */
  getHdrFtrType?(): 'header' | 'footer' | null;
  /** It belongs to a note, of either kind. */
  IsFootnote?(): boolean;
  IsEndnote?(): boolean;
  /**
   * The transform under which the text is drawn, on a page of its own or at a point of the document; none where it stands
   * upright on its page.
   */
  Get_ParentTextTransform?(place?: PagePoint | number): CMatrix | null;
  Get_ParentTextInvertTransform?(): CMatrix | null;
  /** The page itself, or the cell with its margins, and where text stands there. */
  Get_PageLimits?(page: number): ContentFrame;
  Get_PageFields?(page: number, isHdrFtr?: boolean): ContentFrame;
  getFloatLayer?(): FloatLayer | null;
  Refresh_RecalcData2(index: number, page: number): void;
}

/** A paragraph, a table or a block content control. */
export type BlockElement = CDocumentContentElementBase;
