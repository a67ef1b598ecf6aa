import { c_oSerTableTypes } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oKweDisplayModeInReview,
  c_oNumeralType,
  document_compatibility_mode_Word15,
} from '../../common/base/codes/textFormatting.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme, ThemeElements } from '../../common/format/theme/CTheme.ts';
import { GenerateDefaultTheme } from '../../common/format/theme/defaultTheme.ts';
import { CColumnsMarkup } from '../../common/graphics/CColumnsMarkup.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import { PaintMessageLoop } from '../../common/view/PaintMessageLoop.ts';
import { CBookmarksManager } from '../annotations/CBookmarksManager.ts';
import type { CComment } from '../annotations/CComment.ts';
import { CComments } from '../annotations/CComments.ts';
import { documentAnnotations } from '../annotations/documentAnnotations.ts';
import { documentComments } from '../annotations/documentComments.ts';
import type { ParagraphPermStart } from '../annotations/permissionMarks.ts';
import type { CustomTextAnnotator } from '../annotators/CustomTextAnnotator.ts';
import { CorrectedSigns } from '../autocorrect/CorrectedSigns.ts';
import { documentCorrections } from '../autocorrect/documentCorrections.ts';
import { CChangesDocumentAddItem, CChangesDocumentRemoveItem } from '../content/blockChanges.ts';
import { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { CGraphicObjects } from '../drawing/CGraphicObjects.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { CorrectedLinks } from '../fields/CorrectedLinks.ts';
import { documentFields } from '../fields/documentFields.ts';
import type { FieldSources } from '../fields/FieldSources.ts';
import { FollowingFields } from '../fields/FollowingFields.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { RunningTitles } from '../fields/RunningTitles.ts';
import type { DateOrder } from '../fields/recipientDates.ts';
import { CFormsManager } from '../forms/CFormsManager.ts';
import { documentFormChanges } from '../forms/documentFormChanges.ts';
import { FormDocument } from '../forms/FormDocument.ts';
import { CGlossaryDocument } from '../glossary/CGlossaryDocument.ts';
import { CHdrFtrController } from '../headers-footers/CHdrFtrController.ts';
import { CHeaderFooterController } from '../headers-footers/CHeaderFooterController.ts';
import { CEndnotesController } from '../notes/CEndnotesController.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import { CFootnotesController } from '../notes/CFootnotesController.ts';
import { CNumbering } from '../numbering/CNumbering.ts';
import { CNumberingApplicator } from '../numbering/CNumberingApplicator.ts';
import { documentFieldCommands } from '../references/documentFieldCommands.ts';
import { documentReferences } from '../references/documentReferences.ts';
import { CTrackRevisionsManager } from '../review/CTrackRevisionsManager.ts';
import type { MoveMarks } from '../review/trackedMoves.ts';
import { CDocumentSearch } from '../search/CDocumentSearch.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { DocumentSections } from '../sections/DocumentSections.ts';
import { SectPr } from '../sections/SectPr.ts';
import { sectionCommands } from '../sections/sectionCommands.ts';
import { type SectionEndMark, sectionEndMarks } from '../sections/sectionEndMark.ts';
import type { SectionDocument } from '../sections/sectionServices.ts';
import type { CStyles } from '../styles/CStyles.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CDrawingDocument } from '../view/CDrawingDocument.ts';
import { BoundData } from './BoundData.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';
import { CDocumentOutline } from './CDocumentOutline.ts';
import type { Composition } from './commands/Composition.ts';
import { documentEquations } from './commands/documentEquations.ts';
import { documentFormatting } from './commands/documentFormatting.ts';
import { documentHeaders } from './commands/documentHeaders.ts';
import { documentHeadings } from './commands/documentHeadings.ts';
import { documentInsertion } from './commands/documentInsertion.ts';
import { documentLinkPlaces } from './commands/documentLinkPlaces.ts';
import { documentLists } from './commands/documentLists.ts';
import { documentMacros } from './commands/documentMacros.ts';
import { documentMailMerge, type Recipient } from './commands/documentMailMerge.ts';
import { documentNoteCommands } from './commands/documentNoteCommands.ts';
import { documentReview } from './commands/documentReview.ts';
import { documentStyles } from './commands/documentStyles.ts';
import { documentSymbols } from './commands/documentSymbols.ts';
import { documentTables } from './commands/documentTables.ts';
import { documentTextCase } from './commands/documentTextCase.ts';
import { documentTextToTable } from './commands/documentTextToTable.ts';
import { documentTransfer } from './commands/documentTransfer.ts';
import { documentTyping } from './commands/documentTyping.ts';
import { documentWatermark } from './commands/documentWatermark.ts';
import { scriptedChanges } from './commands/scriptedChanges.ts';
import { trackedMoveCommands } from './commands/trackedMoveCommands.ts';
import { DocumentAction } from './DocumentAction.ts';
import type { DocumentBackground } from './DocumentBackground.ts';
import { documentActions } from './documentActions.ts';
import { documentCoEditing } from './documentCoEditing.ts';
import { type ArrowStep, documentCursor } from './documentCursor.ts';
import { documentData } from './documentData.ts';
import { documentDrawings } from './documentDrawings.ts';
import { documentFrames } from './documentFrames.ts';
import { documentReading } from './documentReading.ts';
import { documentSearch } from './documentSearch.ts';
import type { FloatLayer, LogicDocument, StyleSource } from './documentServices.ts';
import { DocumentSettings, documentSettings } from './documentSettings.ts';
import { documentState } from './documentState.ts';
import { documentTargets } from './documentTargets.ts';
import { documentUpdates } from './documentUpdates.ts';
import { documentViews, type StoredPrintOptions } from './documentViews.ts';
import { controlFrames } from './forms/controlFrames.ts';
import { documentControls } from './forms/documentControls.ts';
import { documentFilling } from './forms/documentFilling.ts';
import { documentForms } from './forms/documentForms.ts';
import { EnteredPlaces } from './forms/EnteredPlaces.ts';
import { findControl } from './forms/findControl.ts';
import { olderForms } from './forms/olderForms.ts';
import { CDocumentRecalcInfo } from './layout/CDocumentRecalcInfo.ts';
import { CDocumentRecalculateState } from './layout/CDocumentRecalculateState.ts';
import type { DocumentPage } from './layout/DocumentPage.ts';
import { documentDrawing } from './layout/documentDrawing.ts';
import { documentLayout } from './layout/documentLayout.ts';
import { documentNotes } from './layout/documentNotes.ts';
import { documentNumbering } from './layout/documentNumbering.ts';
import { documentPageNumbers } from './layout/documentPageNumbers.ts';
import { documentPages } from './layout/documentPages.ts';
import { drawingPlaces } from './layout/drawingPlaces.ts';
import { fastLayout } from './layout/fastLayout.ts';
import { layoutAnswers } from './layout/layoutAnswers.ts';
import { lineNumbers } from './layout/lineNumbers.ts';
import { pageFilling } from './layout/pageFilling.ts';
import { PrintLayout, ReadLayout } from './layout/pageLayouts.ts';
import { pageColor } from './pageColor.ts';
import { documentPermissions } from './permissions.ts';
import { type ChosenUnit, documentPointer, type SelectionUnit } from './pointer/documentPointer.ts';
import { documentRulers } from './pointer/documentRulers.ts';
import { DrawTableMode } from './pointer/drawTable.ts';
import { documentHover, type HoveredThing } from './pointer/hover.ts';
import { Press } from './pointer/Press.ts';
import type { PointerMode } from './pointer/pointerModes.ts';
import { textDrag } from './pointer/textDrag.ts';
import { type ReviewView, reviewViews } from './reviewViews.ts';
import { DocumentSpellChecker, documentSpelling } from './spelling.ts';
import { CDocumentStatistics, documentStatistics } from './statistics.ts';
import { type ViewPosition, viewPosition } from './viewPosition.ts';

const groups = [
  documentPages,
  documentPageNumbers,
  documentLayout,
  pageFilling,
  documentViews,
  fastLayout,
  documentDrawing,
  layoutAnswers,
  lineNumbers,
  documentDrawings,
  drawingPlaces,
  documentNumbering,
  documentStyles,
  documentNotes,
  documentNoteCommands,
  documentHeaders,
  documentWatermark,
  pageColor,
  documentSettings,
  sectionCommands,
  sectionEndMarks,
  documentTargets,
  documentActions,
  documentCoEditing,
  documentCursor,
  documentUpdates,
  documentRulers,
  documentReading,
  documentPointer,
  documentHover,
  findControl,
  documentControls,
  controlFrames,
  documentTyping,
  documentCorrections,
  documentEquations,
  documentFormatting,
  documentTables,
  documentInsertion,
  documentSymbols,
  documentTextCase,
  documentFrames,
  documentTextToTable,
  documentMailMerge,
  documentMacros,
  documentHeadings,
  documentSearch,
  documentAnnotations,
  documentLinkPlaces,
  documentLists,
  documentComments,
  documentReview,
  reviewViews,
  trackedMoveCommands,
  textDrag,
  documentState,
  documentFields,
  documentFormChanges,
  documentData,
  documentPermissions,
  scriptedChanges,
  documentFilling,
  olderForms,
  documentForms,
  documentFieldCommands,
  documentReferences,
  documentTransfer,
  documentSpelling,
  documentStatistics,
  viewPosition,
] as const;

export interface CDocument extends MethodsBeyond<CDocumentContentBase, typeof groups> {}

export class CDocument extends CDocumentContentBase implements LogicDocument, SectionDocument {
  declare Pages: DocumentPage[];
  readonly AddChange = CChangesDocumentAddItem;
  readonly RemoveChange = CChangesDocumentRemoveItem;
  readonly RecalcInfo = new CDocumentRecalcInfo();
  readonly FullRecalc = new CDocumentRecalculateState();
  readonly Settings = new DocumentSettings(this);
  /** Who gets the document as a letter, and what the fields are called; null as long as nobody has said. */
  MailMergeMap: readonly Recipient[] | null = null;
  MailMergeFields: readonly string[] | null = null;
  /** How the dates in the columns of the list are written. */
  MailMergeDates: ReadonlyMap<string, DateOrder | null> = new Map();
  /** The sign before the decimals in each column of that list, where it leaves no doubt. */
  MailMergeDecimals: ReadonlyMap<string, string | undefined> = new Map();
  /** The letter to one of them is shown; the document's file stays the one from before. */
  MailMergePreview = false;
  /** The steps that lead from the template to what is shown. */
  mergedSteps = 0;
  templateBinary: Uint8Array | null = null;
  /** On pages as they are printed, or in the width of the window. */
  readonly Layouts = { Print: new PrintLayout(), Read: new ReadLayout() };
  Layout: PrintLayout = this.Layouts.Print;
  /** Whether placeholders and the shading of forms are drawn; null where nobody has decided. */
  ForceDrawPlaceHolders: boolean | null = null;
  ForceDrawFormHighlight: boolean | null = null;
  StoredOptions: StoredPrintOptions | null = null;
  readonly SectPr: SectPr;
  readonly SectionsInfo: DocumentSections;
  /** The signs of the ends of sections, by the ways in which the next ones begin. */
  readonly SectionEndMark = new Map<number, SectionEndMark>();
  RecalcId = 0;
  NeedUpdateTarget = false;
  /** The cursor has moved along a line that wasn't laid out, or with the text: up and down go from where it is by then. */
  isColumnOpen = false;
  /** The screen is to follow the cursor as soon as that has a place. */
  isScrollWaiting = false;
  /** It is to do so even if it shows a part of the selection: somebody has moved the end of that. */
  ForceScrollToSelectionEnd = false;
  /** The step that an arrow key has made last. */
  lastArrow: ArrowStep | null = null;
  /**
   * The table or control before which lines were cut, or the row behind which the last ones of a table were: the cursor stands at its
   * start since, and nothing else was done.
   */
  gap: CDocumentContentElementBase | CTableRow | null = null;
  /** What is seen while the document is laid out anew, to be seen at the same place then. */
  ViewPosition: ViewPosition | null = null;
  theme: CTheme = GenerateDefaultTheme();
  /** The colours and fonts that the theme had in the file: its texts name them beside their places in the theme. */
  fileTheme: Pick<ThemeElements, 'clrScheme' | 'fontScheme'> | null = null;
  clrSchemeMap: ClrMap | null = null;
  Styles: CStyles | null = null;
  readonly HdrFtr = new CHeaderFooterController(this);
  readonly HeaderFooterController = new CHdrFtrController(this);
  readonly Footnotes = new CFootnotesController(this);
  readonly Endnotes = new CEndnotesController(this);
  /** All notes in their order, once somebody has asked. */
  AllFootnotesList: readonly CFootEndnote[] | null = null;
  AllEndnotesList: readonly CFootEndnote[] | null = null;
  /** What floats on the pages. */
  DrawingObjects: FloatLayer | null = new CGraphicObjects();
  readonly Comments = new CComments(this);
  /** Comments whose places must be told to the interface. */
  readonly movedComments = new Set<CComment>();
  /** The ids of those that a command has taken marks from. */
  readonly cutComments = new Set<string>();
  /** Fields that say how many pages there are. */
  readonly pageCountFields = new Set<ParaFieldChar>();
  readonly following = new FollowingFields(this);
  readonly correctedLinks = new CorrectedLinks();
  lastFieldId = 0;
  openedAt: number | null = null;
  readonly BookmarksManager = new CBookmarksManager(this);
  readonly FormsManager = new CFormsManager(this);
  /** The form whose text has the cursor. */
  CurrentForm: CInlineLevelSdt | null = null;
  /** That form has a frame of its own. */
  CurrentFormFixed = false;
  readonly entered = new EnteredPlaces();
  /** The roles that fill in its forms. */
  readonly VelformDocument = new FormDocument();
  /** Whether changes are tracked, for everybody who opens the document. */
  TrackRevisions = false;
  /** What this person chose instead; null without a choice. */
  LocalTrackRevisions: boolean | null = null;
  readonly TrackRevisionsManager = new CTrackRevisionsManager(this);
  ViewModeInReview: ReviewView = { mode: c_oKweDisplayModeInReview.Edit, binary: null };
  /** The id of the move that is being made. */
  TrackMoveId: string | null = null;
  /** Moves that have lost a mark in the running command. */
  readonly brokenMoves = new Map<string, MoveMarks>();
  /** Tables and settings of the document's binary that nobody interprets here: they go back as they came. */
  keptTables = new Map<number, Uint8Array>();
  readonly information = new DocumentInformation();
  readonly boundData = new BoundData(this);
  readonly GlossaryDocument = new CGlossaryDocument(this);
  Background: DocumentBackground | null = null;
  /** The text of the macros that the document carries along. */
  macros = '';
  textAnnotator: CustomTextAnnotator | null = null;
  /** Somebody fills the document in, although more would be allowed. */
  isFilling = false;
  /** This person may only comment, whatever others may do. */
  isCommenting = false;
  missingForms: ReadonlySet<object> = new Set();
  /** Where ranges begin that are open in a closed document, by their ids. */
  readonly permissions = new Map<string, ParagraphPermStart>();
  keptSettings: { item: number; bytes: Uint8Array }[] = [];
  /** Settings that are known here, as they would have been written right after the opening. */
  settingsAtOpening: ReadonlyMap<number, Uint8Array> = new Map();
  readonly SearchEngine = new CDocumentSearch(this);
  readonly Action = new DocumentAction();
  /** The page with the cursor. */
  CurPage = 0;
  /** The text that has the cursor, where it is not the document's own. */
  targetContent: CDocumentContentBase | null = null;
  /** What a selection that is being made with the pointer grows by. */
  selectionUnit: SelectionUnit = 'letter';
  /** What the last selection of the pointer grew by, while it stands: a click with Shift goes on in that. */
  chosenUnit: ChosenUnit = { unit: 'letter', places: [] };
  /** The last press of the pointer. */
  press = new Press();
  /** Somebody has looked at the codes of fields, and may type into them. */
  areCodesShown = false;
  /** What has the pointer for itself. */
  pointerMode: PointerMode | null = null;
  /** The tool in the hand works: the steps that it makes are its own. */
  isToolUsed = false;
  /** The pen that draws tables, and their eraser. */
  readonly DrawTableMode = new DrawTableMode(this);
  currentPermissions: readonly string[] = [];
  /** What lies under the pointer, as the interface knows it. */
  hovered: readonly HoveredThing[] = [];
  /** Corrections that were made where the cursor is: one that is taken back is not made again. */
  readonly correctedSigns = new CorrectedSigns();
  composition: Composition | null = null;
  /** What is typed takes the language of the keyboard. */
  CheckLanguageOnTextAdd = false;
  /** What shows the document; null while nobody sees it. */
  DrawingDocument: CDrawingDocument | null = null;
  /** The columns around the cursor, as the ruler shows them. */
  readonly ColumnsMarkup = new CColumnsMarkup();
  /** What can wait for the next frame. */
  readonly frames = new PaintMessageLoop();
  /** Selects and moves the drawings of the current page. */
  drawingsController: DrawingObjectsController | null = null;
  Numbering = new CNumbering();
  /** The signs of digits, of `c_oNumeralType`. */
  NumeralType: number = c_oNumeralType.arabic;
  /** Shading of a part of a paragraph is that of its text. */
  readonly UseTextShd = true;
  /** Copies of heading rows are being made for the pages of a table. */
  RecalcTableHeader = false;
  /** Words can be divided now that were left whole: once for all languages of the document. */
  readonly onHyphenationKnown = (): void => {
    const { DrawingDocument: view } = this;
    // Another document may have taken the view.
    if (view && view.m_oLogicDocument !== this) return;
    this.forgetLinesOfDrawings();
    this.RecalculateFromStart();
  };
  readonly DocumentOutline = new CDocumentOutline(this);
  readonly spellChecker = new DocumentSpellChecker(this);
  readonly Statistics = new CDocumentStatistics(this);
  readonly NumberingApplicator = new CNumberingApplicator(this);
  readonly runningTitles = new RunningTitles(this);
  shadedField: CComplexField | null = null;
  knownDrawings: readonly ParaDrawing[] | null = null;
  /** The numbers of list paragraphs, once somebody has asked: they hold until more than letters has changed. */
  listValues: ReturnType<CDocument['countedLists']> | null = null;
  /** Whether there were any when they were counted last. */
  hasLists = true;
  /** Nothing has changed them since they were forgotten last. */
  areListsNew = false;
  autoNumbers: ReadonlyMap<ParaFieldChar, string> | null = null;
  /** While many fields are brought up to date. */
  fieldSources: FieldSources | null = null;

  constructor() {
    super();
    this.LogicDocument = this;
    this.SectPr = new SectPr(this);
    this.SectionsInfo = new DocumentSections(this);
    const first = this.createParagraph();
    first.Index = 0;
    this.Content.push(first);
    this.Footnotes.ResetSpecialFootnotes();
    this.Endnotes.ResetSpecialEndnotes();
    g_oTableId.Add(this, this.Id);
  }

  canEndWith(element: CDocumentContentElementBase): boolean {
    return element.IsParagraph();
  }

  // What the document is

  IsDocumentEditor(): boolean {
    return true;
  }
  IsTrackRevisions(): boolean {
    return this.LocalTrackRevisions ?? (this.TrackRevisions || this.isTrackingKept());
  }
  GetLocalTrackRevisions(): boolean | null {
    return this.LocalTrackRevisions;
  }
  SetLocalTrackRevisions(isTracked: boolean | null): void {
    this.LocalTrackRevisions = isTracked;
  }
  IsDocument(): boolean {
    return true;
  }
  IsTableCellContent(): boolean {
    return false;
  }
  IsLastTableCellInRow(): boolean {
    return false;
  }
  IsHdrFtr(): boolean {
    return false;
  }
  IsDrawingShape(): boolean {
    return false;
  }
  IsBlockLevelSdtContent(): boolean {
    return false;
  }
  IsUseInDocument(id?: string): boolean {
    return id === undefined || this.Content.some((element) => element.Id === id);
  }
  GetTopDocumentContent(): this {
    return this;
  }
  override GetDocumentPositionFromObject(): DocumentPosition {
    return [];
  }

  // Formatting

  Get_Theme(): CTheme {
    return this.theme;
  }
  Get_ColorMap(): ClrMap | null {
    return this.clrSchemeMap;
  }
  GetStyles(): CStyles | null {
    return this.Styles;
  }
  Get_Styles(): { styles: StyleSource; lastId: null } | null {
    return this.Styles ? { styles: this.Styles, lastId: null } : null;
  }
  Get_TableStyleForPara(): null {
    return null;
  }
  Get_ShapeStyleForPara(): null {
    return null;
  }
  Get_TextBackGroundColor(): undefined {}

  // Settings

  getDocumentSettings(): DocumentSettings {
    return this.Settings;
  }
  IsCondensedSpaces(): boolean {
    return this.GetCompatibilityMode() >= document_compatibility_mode_Word15;
  }
  IsBalanceSingleByteDoubleByteWidth(): boolean {
    return this.Settings.BalanceSingleByteDoubleByteWidth;
  }
  GetCompatibilityMode(): number {
    return this.Settings.CompatibilityMode;
  }
  GetDefaultTab(): number {
    return this.Settings.DefaultTab;
  }
  IsMirrorMargins(): boolean {
    return this.Settings.MirrorMargins;
  }
  IsGutterAtTop(): boolean {
    return this.Settings.GutterAtTop;
  }
  GetRecalcId(): number {
    return this.RecalcId;
  }
  getFullRecalcId(): number {
    return this.FullRecalc.FullId;
  }

  // Sections

  GetFinalSectPr(): SectPr {
    return this.SectPr;
  }
  GetSections(): DocumentSections {
    return this.SectionsInfo;
  }
  On_SectionChange(section: SectPr): void {
    this.HdrFtr.Refresh_RecalcData_BySection(section);
    this.SectionsInfo.SetNeedUpdate();
  }
  /** The list tells of it with the paragraph that ends the section. */
  onSectionReviewed(section: SectPr): void {
    for (const paragraph of this.GetAllSectPrParagraphs())
      if (paragraph.Get_SectionPr() === section) paragraph.updateTrackRevisions();
  }
  /** The table of the parts of the file that nobody interprets. */
  getPackageParts(): Uint8Array | undefined {
    return this.keptTables.get(c_oSerTableTypes.PackageParts);
  }
  updateSectionsAfterAdd(_content: object, elements: readonly CDocumentContentElementBase[]): void {
    if (elements.some((element) => element.GetAllSectPrParagraphs().length)) this.SectionsInfo.UpdateOnAdd(elements);
  }
  updateSectionsBeforeRemove(
    _content: object,
    elements: readonly CDocumentContentElementBase[],
    isCarryOver: boolean,
  ): void {
    if (elements.some((element) => element.GetAllSectPrParagraphs().length))
      this.SectionsInfo.UpdateOnRemove(elements, isCarryOver);
  }
}
addMethods(CDocument, groups);
