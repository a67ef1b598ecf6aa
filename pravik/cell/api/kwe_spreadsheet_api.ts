import { areLate } from '../../common/api/areLate.ts';
import {
  c_oKweFileType,
  c_oKwePrintType,
  type kwe_CAdjustPrint,
  type kwe_CDownloadOptions,
} from '../../common/api/downloadOptions.ts';
import { EditorApiBase } from '../../common/api/EditorApiBase.ts';
import { markStage } from '../../common/api/openingStages.ts';
import { type RecordedPages, rehearsePrint } from '../../common/api/PageRecorder.ts';
import type { PrintedPage } from '../../common/api/printedPages.ts';
import type { MakeShared } from '../../common/api/Sharing.ts';
import { StoredSwitches } from '../../common/api/StoredSwitches.ts';
import { SelectedElement } from '../../common/api/selectedElementsApi.ts';
import { takeSteps } from '../../common/api/takeSteps.ts';
import type { HeldPlace } from '../../common/api/WaitingChanges.ts';
import { writeInTurns } from '../../common/api/writeInTurns.ts';
import { SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { c_oKweError, c_oKweTypeSelectElement } from '../../common/base/codes/editorNotices.ts';
import { c_oKweFormatPainterState } from '../../common/base/codes/formatPainter.ts';
import {
  g_oIdCounter,
  g_oTextMeasurer,
  History,
  resetIds,
  setCheckSymbols,
  setHistory,
} from '../../common/base/globals.ts';
import { documentSeries } from '../../common/base/ids/CIdCounter.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { EditorApi } from '../../common/base/services.ts';
import type { Steps } from '../../common/base/steps.ts';
import type { CustomXmlManager } from '../../common/customxml/CustomXmlManager.ts';
import { findStoredPart } from '../../common/customxml/packageData.ts';
import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import type { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { pixelsForPage } from '../../common/images/repackPicture.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { macrosApi } from '../../common/macros/macrosApi.ts';
import type { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { kwe_CTextOptions } from '../../common/textImport/kwe_CTextOptions.ts';
import type { SharedPlaces } from '../../common/view/carets/SharedPlaces.ts';
import { afterPaint, onPainted, pause, whenIdle } from '../../common/view/frames.ts';
import { SpeechWorker } from '../../common/view/speech/CWorkerSpeech.ts';
import { c_oEditorId } from '../../common/xml/XmlWriterContext.ts';
import { g_specialPasteHelper } from '../../exchange/clipboard/CSpecialPasteHelper.ts';
import { g_clipboardBase } from '../../exchange/clipboard/g_clipboardBase.ts';
import { equationsApi } from '../../word/api/insertion/equationsApi.ts';
import { mathTypes } from '../../word/math/equationTemplates.ts';
import { mathAutoCorrectApi } from '../../word/math/input/autocorrect/mathAutoCorrectApi.ts';
import { cellsAtOnce } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { fingerprintOfWorkbook } from '../binary/workbookFingerprint.ts';
import { Helper } from '../calculation/beside/Helper.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { cellsIn } from '../calculation/results.ts';
import { LongWork } from '../clipboard/LongWork.ts';
import { watchControls } from '../controls/watchControls.ts';
import { getFileMacros, setFileMacros } from '../customFunctions/fileFunctions.ts';
import { ShownDrawings } from '../drawings/ShownDrawings.ts';
import {
  type HistoryPoint,
  type HistorySelection,
  SpreadsheetHistory,
  type SpreadsheetHistoryItem,
  sheetHistory,
} from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_SortCells } from '../history/UndoRedoData.ts';
import { lastWrite } from '../memory/SheetMemory.ts';
import { headerPicturesOf } from '../pages/CLegacyDrawingHF.ts';
import { followPivots } from '../pivots/following/followPivots.ts';
import { refreshOnOpening } from '../pivots/refreshPivots.ts';
import { checkEdit } from '../protection/checkEdit.ts';
import { watchHidden } from '../protection/hiddenSources.ts';
import type { SelectionRange } from '../sheet/ranges/SelectionRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import type { GrownFormula } from '../tables/tellGrown.ts';
import { holdCells } from '../view/heldCells.ts';
import {
  fontsOfPaper,
  layOutSheets,
  lettersOfPaper,
  type PrintedCells,
  printSheets,
} from '../view/printing/printSheets.ts';
import { fitUnsizedRows } from '../view/trackSizes.ts';
import type { CellCorrections, WorkbookListener } from '../view/WorkbookListener.ts';
import { WorkbookView } from '../view/WorkbookView.ts';
import { followReferenceMode } from '../workbook/CCalcPr.ts';
import type { kwe_CFindOptions } from '../workbook/findOptions.ts';
import type { OleSizeSelectionRange } from '../workbook/OleSizeSelectionRange.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { type CopiedCells, cellClipboardApi } from './cellClipboardApi.ts';
import { cellCorrectionsApi } from './cellCorrectionsApi.ts';
import { cellFormattingApi } from './cellFormattingApi.ts';
import { cellInfoApi } from './cellInfoApi.ts';
import { cellSearchApi, type FoundCell } from './cellSearchApi.ts';
import { chartsApi } from './chartsApi.ts';
import { commentsApi, ShownCellComments } from './commentsApi.ts';
import { controlsApi } from './controlsApi.ts';
import { customFunctionsApi } from './customFunctionsApi.ts';
import { type CopiedDrawings, drawingsApi } from './drawingsApi.ts';
import { drawnParagraphsApi } from './drawnParagraphsApi.ts';
import { externalLinksApi } from './externalLinksApi.ts';
import { fillApi, type LastFill } from './fillApi.ts';
import { filtersApi } from './filtersApi.ts';
import { type CycleCell, formulasApi, placeKey } from './formulasApi.ts';
import { goalSeekApi } from './goalSeekApi.ts';
import { linksApi } from './linksApi.ts';
import { movingApi } from './movingApi.ts';
import { namesApi } from './namesApi.ts';
import { oleSizeApi } from './oleSizeApi.ts';
import { pagesApi } from './pagesApi.ts';
import { pickingApi } from './pickingApi.ts';
import { pivotsApi } from './pivotsApi.ts';
import { protectionApi } from './protectionApi.ts';
import { removableApi } from './removableApi.ts';
import { rulesApi } from './rulesApi.ts';
import { SheetBrush } from './SheetBrush.ts';
import { writeSample } from './sampleWorkbook.ts';
import { scriptsApi } from './scriptsApi.ts';
import { sheetsApi } from './sheetsApi.ts';
import { signatureApi } from './signatureApi.ts';
import { slicersApi } from './slicersApi.ts';
import { sortingApi } from './sortingApi.ts';
import { sparklinesApi } from './sparklinesApi.ts';
import { speechApi } from './speechApi.ts';
import { tablesApi } from './tablesApi.ts';
import { textToCellsApi } from './textToCellsApi.ts';
import { typingApi } from './typingApi.ts';
import { validationApi } from './validationApi.ts';
import { viewApi } from './viewApi.ts';
import { watchesApi } from './watchesApi.ts';

const pixelsPerMm = 96 / 25.4;
/** Milliseconds after which a workbook is calculated that has just come, whatever else goes on. */
const latestCalculation = 500;
const digits = '0123456789';

/** Sorting many cells takes a while, whichever way. */
const isLongSort = ({ Data }: SpreadsheetHistoryItem): boolean =>
  Data instanceof UndoRedoData_SortCells && cellsIn(Data.bbox) > cellsAtOnce;

/** What the drawings of all sheets need to be shown. */
function filesOfDrawings(workbook: Workbook): { pictures: string[]; fonts: CFont[] } {
  const drawings = workbook.aWorksheets.map((sheet) => new ShownDrawings(sheet, true));
  return {
    pictures: [
      ...drawings.flatMap(({ pictures }) => pictures),
      ...workbook.aWorksheets.flatMap((sheet) =>
        headerPicturesOf(sheet).drawings.flatMap(({ pictures }) => Object.keys(pictures)),
      ),
    ],
    fonts: drawings.flatMap(({ fonts }) => fonts),
  };
}

const groups = [
  cellFormattingApi,
  cellInfoApi,
  sheetsApi,
  cellClipboardApi,
  drawingsApi,
  signatureApi,
  equationsApi,
  drawnParagraphsApi,
  cellSearchApi,
  filtersApi,
  removableApi,
  movingApi,
  fillApi,
  linksApi,
  externalLinksApi,
  goalSeekApi,
  sortingApi,
  tablesApi,
  pivotsApi,
  slicersApi,
  validationApi,
  rulesApi,
  pickingApi,
  protectionApi,
  chartsApi,
  sparklinesApi,
  controlsApi,
  commentsApi,
  namesApi,
  watchesApi,
  pagesApi,
  oleSizeApi,
  viewApi,
  speechApi,
  typingApi,
  cellCorrectionsApi,
  mathAutoCorrectApi,
  textToCellsApi,
  formulasApi,
  customFunctionsApi,
  scriptsApi,
  macrosApi,
] as const;

export interface kwe_spreadsheet_api extends MethodsIn<typeof groups> {}

/** The editor of spreadsheets, as its page, the viewer and plug-ins use it. */
export class kwe_spreadsheet_api extends EditorApiBase implements WorkbookListener {
  readonly editorId = c_oEditorId.Spreadsheet;
  readonly view: WorkbookView;
  workbook: Workbook | null = null;
  /** Workbooks have no text that commands would have open. */
  readonly logicDocument = null;
  readonly corrections = new StoredSwitches<CellCorrections>('kwe-cell-corrections', () => ({
    links: true,
    newRows: true,
  }));
  copied: CopiedCells | null = null;
  /** Copying and pasting of many cells: "kwe_onCopying" and "kwe_onPasting" tell which part is done, and null at the end. */
  readonly copying = new LongWork((part) => this.sendEvent('kwe_onCopying', part));
  readonly pasting = new LongWork((part) => this.sendEvent('kwe_onPasting', part));
  copiedDrawings: CopiedDrawings | null = null;
  /** Takes away the drawings that were copied, or their text: they are cut. */
  removeCopied: (() => void) | null = null;
  /** The text that was pasted last, and how its columns stand apart if somebody has said so. */
  pastedText = '';
  /** The texts that are being split into columns. */
  textColumn: { readonly sheet: Worksheet; readonly range: Range } | null = null;
  pastedOptions: kwe_CTextOptions | null = null;
  /** Circles of formulas that people have heard of, and what these formulas said. */
  readonly knownCycles = new Map<string, { readonly cells: readonly CycleCell[]; readonly text: string }>();
  /** A calculation is shown that goes on, and when its next results are. */
  isCalculating = false;
  nextResults = 0;
  /** Formulas that have taken in new cells by themselves in this step. */
  readonly grownCells = new Map<string, GrownFormula>();
  /** What has been put into free cells in this step, other than by typing. */
  filledCells: CycleCell | null = null;
  shownComments = new ShownCellComments();
  lastFill: LastFill | null = null;
  /** Ends when other workbooks have been read again. */
  linksUpdate: Promise<void> = Promise.resolve();
  /** What was selected before somebody points at cells for a dialog. */
  picking: SelectionRange | null = null;
  /** The drawings whose dialog asks for the cells. */
  pickingFor: readonly CGraphicObjectBase[] = [];
  /** The choice of the cells that a document around the workbook shows, while it goes on. */
  oleSize: OleSizeSelectionRange | null = null;
  readonly macros = {
    GetData: (): string => (this.workbook ? getFileMacros(this.workbook) : ''),
    SetData: (text: string): boolean => {
      const { workbook } = this;
      if (!workbook || !this.canEdit()) return false;
      return text === getFileMacros(workbook) || this.edit(() => setFileMacros(workbook, text));
    },
  };
  /** The search that goes on, and what it has found. */
  sought: { key: string; options: kwe_CFindOptions; found: readonly FoundCell[]; state: string } | null = null;
  /** The cells in which a search has replaced its text one by one, as they were: they tell how their columns write numbers. */
  replacedCells: { key: string; cells: readonly FoundCell[] } | null = null;
  /** People read how many texts were replaced, which the next change may take back. */
  isReplacementTold = false;

  readonly brush: SheetBrush;

  constructor(options: { 'id-view': string }) {
    super(options);
    startCalculation();
    const parent = document.getElementById(options['id-view']);
    if (!parent) throw new Error(`The page has no element for the document: ${options['id-view']}`);
    if (getComputedStyle(parent).position === 'static') parent.style.position = 'relative';
    this.view = new WorkbookView(parent, this);
    // A question over the page while a workbook opens leaves the keys outside: whoever goes into the cells brings them along.
    this.view.grid.addEventListener('focusin', () => this.kwe_enableKeyEvents(true, false));
    this.brush = new SheetBrush(this);
    const { texts, screen } = this.view.objectRender;
    this.WordControl = {
      m_oDrawingDocument: screen,
      m_oLogicDocument: texts,
      private_RefreshAll: () => this.onFontsArrived(),
    };
    SpeechWorker.parent = parent;
    this.announceKeys();
    g_clipboardBase.Init(this, null);
    this.kwe_registerCallback('kwe_onCloseFile', () => {
      this.kwe_stopCopying();
      // What comes back from the clipboard is read for the next workbook.
      this.copied = null;
      this.view.movedFrame.showCut(null);
      this.brush.setPainter(c_oKweFormatPainterState.kOff);
    });
    g_specialPasteHelper.Api = this;
  }

  getVbaProject(): Uint8Array | null {
    return findStoredPart(this.workbook?.keptTables.get(SpreadsheetTable.PackageParts), 'vbaProject');
  }

  protected override onCultureChanged(): void {
    this.view.refresh();
    this.onSelection();
  }

  protected async openBinary(bytes: Uint8Array): Promise<void> {
    resetIds();
    // The formats of a workbook that was open here before.
    g_StyleCache.Clear();
    const handlers = new kwe_CHandlersList();
    const workbook = new Workbook(handlers, this);
    let tellShown = (): void => {};
    const isShown = new Promise<void>((resolve) => {
      tellShown = resolve;
    });
    workbook.dependencyFormulas.shareTime((formulas) => new Helper(formulas), isShown);
    handlers.add('calculationTurn', (isGoingOn: boolean, areLate: boolean) => {
      if (this.workbook === workbook) this.followCalculation(isGoingOn, areLate);
    });
    setHistory(new SpreadsheetHistory(workbook));
    // What is read asks for the fonts of its characters.
    setCheckSymbols(true);
    try {
      // What is read has the same ids with everybody who has the workbook open.
      const isRead = g_oIdCounter.within(documentSeries, () => new BinaryFileReader().Read(bytes, workbook));
      if (!isRead) throw new Error('The binary holds no spreadsheet');
    } finally {
      setCheckSymbols(false);
    }
    markStage('read');
    await this.goOnRehearsing();
    followReferenceMode(workbook);
    // That is no edit.
    History.TurnOff();
    try {
      refreshOnOpening(workbook);
    } finally {
      History.TurnOn();
    }
    // Columns are as wide as its digits.
    const letters = new Set(Array.from(digits, (digit) => digit.charCodeAt(0)));
    const usualFont = { fonts: [new CFont(workbook.getDefaultFont(), 0)], letters };
    await FontPickerByCharacter.loadFirst([usualFont]);
    FontPickerByCharacter.extendFonts(workbook.getSeenFaces());
    const fonts = this.loadDocumentFonts();
    const areFontsLate = await areLate(fonts);
    if (areFontsLate) FontPickerByCharacter.goOnWithout();
    markStage('faces');
    await this.goOnRehearsing();
    this.measureDigits(workbook);
    const fitRows = (): void => {
      for (const sheet of workbook.aWorksheets) fitUnsizedRows(sheet);
    };
    if (!areFontsLate) fitRows();
    handlers.add('updateAfterHistory', (selection: HistorySelection | null) => {
      for (const sheet of workbook.aWorksheets) if (sheet.getActiveNamedSheetViewId()) sheet.showNamedSheetView();
      this.view.afterHistory(selection);
    });
    handlers.add('formatsCome', () => {
      if (this.workbook === workbook) this.view.requestPaint();
    });
    // Formulas that need their own results.
    handlers.add('circularReference', (cells: readonly CycleCell[]) => this.warnOfCycle(cells));
    handlers.add('endlessFormulas', (cells: readonly CycleCell[]) =>
      this.warnOfFormulas(c_oKweError.ID.FrmlEndless, cells),
    );
    handlers.add('outdatedFormulas', (cells: readonly CycleCell[]) =>
      this.warnOfFormulas(c_oKweError.ID.FrmlLeft, cells),
    );
    handlers.add('waitingFormulas', (cells: readonly CycleCell[]) =>
      this.warnOfFormulas(c_oKweError.ID.FrmlWaiting, cells),
    );
    handlers.add('formulaGrown', (cell: GrownFormula) => void this.grownCells.set(placeKey(cell), cell));
    this.tellOfLinks(handlers);
    handlers.add('usualFontChanged', () => this.measureDigits(workbook));
    handlers.add('updateScrollVisibility', () => this.view.room.showScrollBars());
    this.workbook?.customFunctions?.end();
    this.workbook?.dependencyFormulas.interrupt();
    this.workbook = workbook;
    this.knownCycles.clear();
    this.oleSize = null;
    this.view.open(workbook);
    afterPaint(() => whenIdle(tellShown, latestCalculation));
    // Formulas may have begun before anybody saw them.
    this.followCalculation(workbook.dependencyFormulas.isCalculating);
    const takeLateFonts = (): void => {
      if (this.workbook !== workbook) return;
      fitRows();
      this.onFontsArrived();
    };
    if (areFontsLate) void fonts.then(takeLateFonts);
    this.sendEvent('kwe_onMathTypes', { get_Data: mathTypes });
    this.shownComments = new ShownCellComments();
    this.tellComments();
  }

  protected override otherFonts(): string[] {
    const { workbook } = this;
    return workbook ? [...Object.keys(workbook._generateFontMap()), ...fontsOfPaper(workbook)] : [];
  }

  protected override async openSample(): Promise<void> {
    resetIds();
    const source = new Workbook(new kwe_CHandlersList(), this);
    setHistory(new SpreadsheetHistory(source));
    const sample = writeSample(source);
    await this.goOnRehearsing();
    try {
      await this.openBinary(sample);
      const { workbook } = this;
      // Nobody is to find it meanwhile.
      this.workbook = null;
      await this.goOnRehearsing();
      this.workbook = workbook;
      rehearsePrint((renderer) => this.recordPages(renderer, null));
    } finally {
      this.workbook = null;
      this.view.showCells(false);
    }
  }

  /** The widths of columns count in the digits of the usual font. */
  private measureDigits(workbook: Workbook): void {
    g_oTextMeasurer.SetFontInternal(workbook.getDefaultFont(), workbook.getDefaultSize(), 0);
    const widest = Math.max(...Array.from(digits, (digit) => g_oTextMeasurer.Measure(digit).Width));
    workbook.maxDigitWidth = Math.max(1, Math.round(widest * pixelsPerMm));
    workbook.digitStretch = (widest * pixelsPerMm) / workbook.maxDigitWidth || 1;
  }

  protected override async loadSharedChanges(): Promise<MakeShared | null> {
    const { shareWorkbook } = await import('../coediting/shareWorkbook.ts');
    const { workbook } = this;
    return workbook && ((tell) => shareWorkbook(this, workbook, tell));
  }

  getInformation(): DocumentInformation | null {
    return this.workbook?.information ?? null;
  }
  getCustomXmlManager(): CustomXmlManager | null {
    return this.workbook?.getCustomXmlManager() ?? null;
  }
  changeInformation(change: (information: DocumentInformation) => void): void {
    const { workbook } = this;
    if (workbook && this.canEdit()) this.edit(() => change(workbook.information));
  }

  getTheme(): CTheme | null {
    return this.workbook?.theme ?? null;
  }
  applyColorScheme(scheme: ClrScheme): void {
    this.changeTheme((workbook) => workbook.applyColorScheme(scheme));
  }
  applyFontScheme(scheme: FontScheme): void {
    this.changeTheme((workbook) => workbook.applyFontScheme(scheme));
  }
  private changeTheme(change: (workbook: Workbook) => void): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit()) return;
    this.edit(() => change(workbook));
    this.view.refresh();
    this.onSelection();
  }

  readonly isSpreadsheetEditor = true;
  /** What drawings and their texts ask of the editor around them. */
  WordControl: NonNullable<EditorApi['WordControl']> = {};

  override getGraphicController(): DrawingObjectsController | null {
    return this.workbook ? this.view.objectRender.controller : null;
  }

  override startDrawing(take: (controller: DrawingObjectsController) => void, onEnd: () => void): (() => void) | null {
    return this.canEdit() && !this.view.sheet?.isChart ? this.view.objectRender.pointer.startTool(take, onEnd) : null;
  }

  override getSelectedElements(isWithSpelling = false): SelectedElement[] {
    if (this.kwe_getSlicer())
      return [new SelectedElement(c_oKweTypeSelectElement.Slicer, () => this.kwe_getSlicer() ?? {})];
    const elements = EditorApiBase.prototype.getSelectedElements.call(this, isWithSpelling);
    if (elements.length === 0 && this.activePivot())
      elements.push(new SelectedElement(c_oKweTypeSelectElement.PivotTable, () => this.kwe_getPivotTable()!));
    const { sheet } = this.view;
    if (sheet && !sheet.isChart && !this.drawnTexts)
      elements.push(new SelectedElement(c_oKweTypeSelectElement.Cells, () => this.kwe_getCellFill()));
    return elements;
  }

  /** Where formulas stand that belong to no cell. */
  get activePlace(): { readonly row: number; readonly col: number } {
    const { r1: row, c1: col } = this.view.activeCell;
    return { row, col };
  }

  // What the view asks

  /** Cells that somebody only points at stay as they are. */
  canEdit(): boolean {
    return !this.isViewMode && this.workbook !== null && this.picking === null;
  }
  /** The same for who is about to change something. Who may only comment hears that; who only reads knows it. */
  mayChange(): boolean {
    if (this.isCommenting && !this.isReading) this.onRefusal(c_oKweError.ID.EditProtectedRange);
    return this.canEdit();
  }
  /** Comments may be all that the person changes. */
  canComment(): boolean {
    return !this.isReading && this.workbook !== null;
  }
  override kwe_setCommentingMode(isOn: boolean): void {
    if (this.isCommenting === isOn) return;
    const { view } = this;
    // What is being typed was begun with another right.
    const isTyping = isOn && view.editor.isChanged;
    if (isOn) view.editor.close(false);
    super.kwe_setCommentingMode(isOn);
    if (!this.workbook) return;
    view.sheetsChanged();
    view.onSelection();
    this.sendUndoState();
    if (isTyping) this.onRefusal(c_oKweError.ID.EditProtectedRange);
  }
  showPictures(names: readonly string[], onArrival: () => void): void {
    void this.loadPictures(names, onArrival);
  }
  showFonts(fonts: CFont[], onArrival: () => void): void {
    FontPickerByCharacter.extendFonts(fonts);
    FontPickerByCharacter.loadFonts(null, onArrival);
  }
  /** Picks the look of what is selected up for others: a `c_oKweFormatPainterState`. */
  SetPaintFormat(state: number): void {
    const { kOff } = c_oKweFormatPainterState;
    // What is being typed may get its look only now.
    const canPick = this.canEdit() && (state === kOff || this.takeTyped());
    this.brush.setPainter(canPick ? state : kOff);
  }
  paintCells(): boolean {
    return this.picking === null && this.brush.paintCells();
  }
  private shownSheet: Worksheet | null = null;
  onSelection(): void {
    this.sendEvent('kwe_onSelectionChanged', this.kwe_getCellInfo());
    const { sheet } = this.view;
    const isOther = sheet !== this.shownSheet;
    this.shownSheet = sheet;
    if (sheet && isOther) this.sendEvent('kwe_onActiveSheetChanged', sheet.getIndex());
    this.sendEvent('kwe_onSelectedElements');
    this.sendEvent('kwe_onCursorMove');
    this.followOleSize();
    this.showCommentOfCell();
  }
  onPaint(): void {
    this.followComments();
    g_specialPasteHelper.SpecialPasteButton_Update_Position();
  }
  override onDocumentChanged(): void {
    EditorApiBase.prototype.onDocumentChanged.call(this);
    this.forgetContent();
  }
  /** What other people have changed is no change of this person, but the workbook is another one. */
  onOthersChanged(): void {
    this.recorder.onChange();
    this.forgetContent();
    this.sendUndoState();
  }
  private forgetContent(): void {
    if (this.copied) this.copied.isOld = true;
    this.forgetCycles();
    this.dropSearchResults();
    this.tellComments();
  }
  /** The sheet is painted as a whole after each change. */
  layOutChanges(): void {
    this.view.refresh();
  }
  onZoom(percent: number): void {
    this.sendEvent('kwe_onZoomChange', percent, 0);
  }
  edit(action: () => void): boolean {
    this.waitingChanges.run();
    // Its menu would take back this step.
    this.view.fillButton.show(false);
    const history = sheetHistory();
    const selection = (): HistorySelection | null => this.workbook?.getActiveWs()?.selectionRange.clone() ?? null;
    history.Create_NewPoint();
    history.SetSelection(selection());
    history.StartTransaction();
    this.sendEvent('kwe_onUserActionStart');
    let refusal = 0;
    let isHeld = false;
    this.grownCells.clear();
    this.filledCells = null;
    const follow = this.workbook && followPivots(this.workbook);
    const settleControls = this.workbook && watchControls(this.workbook);
    const leadsToHidden = this.workbook && watchHidden(this.workbook);
    try {
      action();
      this.view.objectRender.keepFrames();
      if (this.workbook && !history.Is_LastPointEmpty()) {
        settleControls?.();
        refusal = follow?.(history.LastItems) || checkEdit(this.workbook, history.LastItems);
      }
      if (!refusal && leadsToHidden?.(history.LastItems)) refusal = c_oKweError.ID.UserProtectedRange;
      // Whoever is asked says so.
      isHeld = !refusal && !history.Is_LastPointEmpty() && history.CollaborativeEditing?.isStepRefused?.(1) === true;
    } finally {
      history.EndTransaction();
      this.sendEvent('kwe_onUserActionEnd');
    }
    // Rows and columns may have got records of their own, which say nothing else than before.
    const isNothing = !history.Is_LastPointEmpty() && history.LastItems.every(({ LocalChange }) => LocalChange);
    if (refusal || isHeld || isNothing) {
      history.DropStep();
      if (refusal) this.onRefusal(refusal);
      return false;
    }
    if (history.Is_LastPointEmpty()) return false;
    history.SetSelectionRedo(selection());
    this.onDocumentChanged();
    this.sendUndoState();
    const grown = [...this.grownCells.values()];
    if (grown.length > 0 && this.view.grownMark.show(grown)) this.warnOfFormulas(c_oKweError.ID.FrmlGrown, grown);
    const filled = this.filledCells as CycleCell | null;
    if (filled)
      filled.ws.workbook.dependencyFormulas.whenCalculated(() =>
        this.view.entryNotices.tellShortFormulas(filled.ws, filled.range),
      );
    return true;
  }

  /** Runs an action once fonts are loaded. */
  withFonts(names: readonly string[], action: () => void): void {
    FontPickerByCharacter.extendFonts(names.map((name) => new CFont(name)));
    this.whenFontsAreThere(action);
  }
  makeWaitingChanges(): void {
    this.waitingChanges.run();
  }
  typeAfter(member: string, type: () => boolean): boolean {
    return sheetHistory().CollaborativeEditing?.giveWayTo?.(member, type) ?? type();
  }
  takeNews(): void {
    this.sharing?.takeNews();
  }
  withFontsFor(text: string, action: () => void): void {
    const codePoints = Array.from(text, (letter) => letter.codePointAt(0)!);
    if (FontPickerByCharacter.checkTextLight(codePoints)) this.whenFontsAreThere(action);
    else action();
  }
  override onFontsArrived(): void {
    this.view.refresh();
  }
  override holdPlace(): HeldPlace {
    return holdCells(this.view);
  }
  override isBusy(): boolean {
    return this.view.isHolding || this.view.editor.place !== null || sheetHistory().isInStep;
  }
  onRefusal(error: number, detail?: string): void {
    this.sendEvent('kwe_onError', error, c_oKweError.Level.NoCritical, detail);
  }
  onShortFormulas(cells: readonly CycleCell[]): void {
    this.warnOfFormulas(c_oKweError.ID.FrmlShort, cells);
  }
  onTextsInTotal(cells: readonly CycleCell[]): void {
    this.warnOfFormulas(c_oKweError.ID.TextsInTotal, cells);
  }
  onMenu(x: number, y: number): void {
    this.sendEvent('kwe_onShowPopMenu', x, y);
  }
  onTabMenu(index: number, x: number, y: number): void {
    this.sendEvent('kwe_onShowTabMenu', index, x, y);
  }
  onFilter(row: number, col: number, below: { x: number; y: number } | null): void {
    if (!this.canEdit()) return;
    // Commands for pivot tables are about the one with the active cell.
    if (this.pivotFieldAt(row, col) !== null) this.view.select(new Range(col, row, col, row));
    this.sendEvent('kwe_onShowFilter', row, col, below);
  }
  onFillMenu(x: number, y: number): void {
    this.sendEvent('kwe_onShowFillMenu', x, y);
  }
  onInsertFunction(): void {
    this.sendEvent('kwe_onInsertFunction');
  }
  onTabRename(index: number): void {
    if (this.canEdit()) this.sendEvent('kwe_onRenameSheet', index);
  }
  addSheet(): void {
    this.kwe_addWorksheet();
  }

  sendUndoState(): void {
    const history = sheetHistory();
    this.sendEvent('kwe_onCanUndo', this.canComment() && history.Can_Undo());
    this.sendEvent('kwe_onCanRedo', this.canComment() && history.Can_Redo());
  }

  // Commands

  Undo(): void {
    // What is still being pasted or drawn is taken back first.
    if (this.pasting.stop() || this.waitingChanges.takeBack() || this.getGraphicController()?.cancelDrag()) return;
    // What is being typed is the last change: taken back by this step, and given again by the next.
    if (!this.takeTyped()) return;
    const history = sheetHistory();
    if (this.canComment() && history.Can_Undo()) this.changeBack(() => history.Undo(), history.Points[history.Index]);
  }
  Redo(): void {
    if (!this.takeTyped()) return;
    const history = sheetHistory();
    if (this.canComment() && history.Can_Redo())
      this.changeBack(() => history.Redo(), history.Points[history.Index + 1]);
  }
  private changeBack(turn: () => void, step: HistoryPoint | undefined): void {
    let isDone = false;
    const change = (): void => {
      isDone = true;
      this.sendEvent('kwe_onBeforeUndoRedo');
      turn();
      // Its menu would take back another step.
      this.view.fillButton.show(false);
      this.onDocumentChanged();
      this.sendUndoState();
      this.sendEvent('kwe_onUndoRedo');
    };
    if (!step?.Items.some(isLongSort)) {
      change();
      return;
    }
    // Whoever goes on before the sign for it is on the screen has the change at once.
    const afterSign = (onArrival: () => void): void => {
      this.sendEvent('kwe_onPasting', 0);
      onPainted(() => {
        this.sendEvent('kwe_onPasting', null);
        if (!isDone) onArrival();
      });
    };
    // It selects what was selected then, unless the person has gone elsewhere by now.
    const place = this.holdPlace();
    const changeThere = (): void => {
      if (!place.change(change)) change();
    };
    this.waitingChanges.add(changeThere, afterSign, 'none');
  }
  /** What is being typed into a cell counts, too. */
  override isDocumentModified(): boolean {
    return super.isDocumentModified() || this.view.editor.isChanged;
  }
  override kwe_undoAllChanges(): void {
    this.view.editor.close(false);
    super.kwe_undoAllChanges();
  }
  /** Ends typing, so that commands find all that was typed in its cells. Answers whether these can take it. */
  takeTyped(): boolean {
    if (!this.view.editor.close(true)) return false;
    this.waitingChanges.run();
    return true;
  }
  /** For who reads the cells: all that is on its way into them comes now. Those whose results are still to come look empty. */
  settleCells(): void {
    this.waitingChanges.run();
    this.workbook?.dependencyFormulas.finishCalculation();
  }
  override kwe_finishTyping(): void {
    this.view.editor.give();
    this.view.objectRender.pointer.finish();
    this.waitingChanges.run();
  }
  Resize(): void {
    this.view.resize();
  }
  override kwe_enableKeyEvents(isEnabled: boolean, isFocused = isEnabled): void {
    super.kwe_enableKeyEvents(isEnabled, isFocused);
    if (isFocused) this.view.focus();
  }
  zoom(percent: number): void {
    this.view.sheetZoom.setPercent(percent);
  }
  zoomIn(): void {
    this.zoom(this.view.sheetZoom.percent + 10);
  }
  protected override async loadSharedPlaces(): Promise<SharedPlaces> {
    const { ForeignRanges } = await import('../view/ForeignRanges.ts');
    return new ForeignRanges(this.view, (member) => this.sharing?.findPerson(member) ?? null);
  }

  zoomOut(): void {
    this.zoom(this.view.sheetZoom.percent - 10);
  }
  /** The workbook is edited or only read; nobody can suggest changes of cells. */
  kwe_setDocumentMode(mode: 'edit' | 'review' | 'view'): void {
    // A line that is being drawn stays: it comes while there is still something to change.
    if (mode === 'view') this.kwe_setDrawingTool(null);
    this.isViewMode = mode === 'view';
    this.view.sheetsChanged();
    if (this.workbook) this.sendUndoState();
  }
  kwe_coAuthoringDisconnect(): void {
    this.kwe_stopSaving();
    this.kwe_setDocumentMode('view');
    this.sendEvent('kwe_onCoAuthoringDisconnect');
  }
  kwe_getWorksheetsCount(): number {
    return this.workbook?.aWorksheets.length ?? 0;
  }

  getPicturePixels(): number {
    return this.workbook?.workbookPr.AutoCompressPictures === false ? Number.POSITIVE_INFINITY : pixelsForPage(0, 0);
  }

  // Other forms of the document

  protected override beginFingerprint(): Steps<string> | null {
    return this.workbook && fingerprintOfWorkbook(this.workbook);
  }
  /** Whether the editor has results of formulas that the file lacks. */
  kwe_hasNewResults(): boolean {
    return this.workbook?.isFileWithoutResults === true;
  }
  kwe_getEditorBinary(): Uint8Array {
    this.view.keepPlace();
    const { workbook } = this;
    if (!workbook) return new Uint8Array();
    this.calculateForFile();
    workbook.dependencyFormulas.finishCalculation();
    return new BinaryFileWriter(workbook).Write();
  }
  /** The same while the page answers, for who has time; null where something changes meanwhile. */
  async kwe_writeInTurns(): Promise<Uint8Array | null> {
    const { workbook } = this;
    while (workbook?.dependencyFormulas.isCalculating) await pause();
    if (!workbook || workbook !== this.workbook) return null;
    this.view.keepPlace();
    const history = sheetHistory();
    const describe = (): string =>
      `${this.recorder.changes} ${lastWrite()} ${history.Index} ${history.LastItems.length}`;
    let before = describe();
    const isAsBefore = (): boolean => workbook === this.workbook && describe() === before;
    return writeInTurns(new BinaryFileWriter(workbook).steps(), isAsBefore, (turn) => {
      const step = turn();
      // Cells may have had other results for the file.
      before = describe();
      return step;
    });
  }
  kwe_DownloadAs(options: kwe_CDownloadOptions): void {
    if (options.kwe_getFileType() === c_oKweFileType.PDF) this.kwe_Print(options.signal, options.print);
  }
  /** Lays out what is to be printed, for who looks at it first. */
  async kwe_getPrintedPages(print: kwe_CAdjustPrint | null = null): Promise<readonly PrintedPage[]> {
    await this.kwe_finishCalculation();
    const { workbook } = this;
    if (!workbook) return [];
    await this.loadPrintedFiles(workbook);
    const pages: PrintedPage[] = [];
    const title = this.document.title ?? '';
    await takeSteps(layOutSheets(workbook, title, this.printedCells(print), pages, print?.isLandscape), () => true);
    return pages;
  }
  private async loadPrintedFiles(workbook: Workbook): Promise<void> {
    const { pictures, fonts } = filesOfDrawings(workbook);
    // Headers and footers may have got others since the workbook was opened.
    FontPickerByCharacter.getFontsByString(lettersOfPaper(workbook) + workbook.sharedStrings.letters);
    fonts.push(...fontsOfPaper(workbook).map((name) => new CFont(name)));
    FontPickerByCharacter.extendFonts(fonts);
    await Promise.all([this.loadPictures(pictures), FontPickerByCharacter.finishFonts()]);
    // Those of the cells may still be on their way.
    await FontPickerByCharacter.finishLoading();
  }
  /** The sheets, or the cells of one, that the person has chosen; null for all. */
  private printedCells(print: kwe_CAdjustPrint | null): PrintedCells | null {
    if (!print || print.printType === c_oKwePrintType.EntireWorkbook) return null;
    const { sheet } = this.view;
    if (!sheet) return null;
    const isSelection = print.printType === c_oKwePrintType.Selection && !sheet.isChart;
    return { sheet, ranges: isSelection ? sheet.selectionRange.ranges : null };
  }
  kwe_Print(signal: AbortSignal | null = null, print: kwe_CAdjustPrint | null = null): void {
    this.kwe_finishTyping();
    const pages: RecordedPages = {
      prepare: async () => {
        await this.kwe_finishCalculation();
        if (this.workbook) await this.loadPrintedFiles(this.workbook);
      },
      record: (renderer) => this.recordPages(renderer, print),
    };
    void this.printPages(pages, signal);
  }
  private *recordPages(renderer: CDocumentRenderer, print: kwe_CAdjustPrint | null): Generator<void> {
    renderer.DocInfo(this.workbook?.information.Core);
    if (this.workbook)
      yield* printSheets(renderer, this.workbook, this.document.title ?? '', this.printedCells(print), print);
  }
}
addMethods(kwe_spreadsheet_api, groups);
