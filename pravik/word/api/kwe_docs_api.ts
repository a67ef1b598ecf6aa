import { areLate } from '../../common/api/areLate.ts';
import { c_oKweFileType, type kwe_CAdjustPrint, type kwe_CDownloadOptions } from '../../common/api/downloadOptions.ts';
import { EditorApiBase, type OpenedDocument } from '../../common/api/EditorApiBase.ts';
import { markStage } from '../../common/api/openingStages.ts';
import { type RecordedPages, rehearsePrint } from '../../common/api/PageRecorder.ts';
import { type PrintedPage, recordOnPaper } from '../../common/api/printedPages.ts';
import type { MakeShared } from '../../common/api/Sharing.ts';
import { takeSteps } from '../../common/api/takeSteps.ts';
import { AutoCorrectSettings, typingCorrectionsApi } from '../../common/api/typingCorrections.ts';
import { type HeldPlace, nowhere } from '../../common/api/WaitingChanges.ts';
import { writeInTurns } from '../../common/api/writeInTurns.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_SetInformation } from '../../common/base/codes/historyDescriptions.ts';
import { changestype_CorePr } from '../../common/base/codes/lockChecks.ts';
import type { PrintHeading } from '../../common/base/codes/printCommands.ts';
import { c_oNumeralType } from '../../common/base/codes/textFormatting.ts';
import {
  g_image_loader,
  g_oTextMeasurer,
  History,
  resetIds,
  setCheckSymbols,
  setHistory,
} from '../../common/base/globals.ts';
import { loadedSteps } from '../../common/base/ids/loadedSteps.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { Steps } from '../../common/base/steps.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import type { CustomXmlManager } from '../../common/customxml/CustomXmlManager.ts';
import { findStoredPart } from '../../common/customxml/packageData.ts';
import { g_fonts_streams } from '../../common/fonts/fontStreams.ts';
import {
  type CFont,
  FontPickerByCharacter,
  type LettersInFonts,
} from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import type { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { GetHeadingsByBookmarks, GetHeadingsByHeadings, WriteHeadings } from '../../common/graphics/print/headings.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { pixelsForPage } from '../../common/images/repackPicture.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { MacroRecorder, StepWriter } from '../../common/macros/MacroRecorder.ts';
import { macrosApi } from '../../common/macros/macrosApi.ts';
import type { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import { scriptsApi } from '../../common/scripts/scriptsApi.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { SharedPlaces } from '../../common/view/carets/SharedPlaces.ts';
import { afterPaint, whenIdle } from '../../common/view/frames.ts';
import { InitBrowserInputContext } from '../../common/view/input/InitBrowserInputContext.ts';
import type { EditorKeyEvent, TextInputApi } from '../../common/view/input/types.ts';
import type { RulerSettings } from '../../common/view/rulers/EditorRulers.ts';
import { whenFree } from '../../common/view/whenFree.ts';
import { c_oEditorId, type EditorId } from '../../common/xml/XmlWriterContext.ts';
import { g_specialPasteHelper } from '../../exchange/clipboard/CSpecialPasteHelper.ts';
import { g_clipboardBase } from '../../exchange/clipboard/g_clipboardBase.ts';
import type { PasteProcessor } from '../../exchange/clipboard/PasteProcessor.ts';
import { annotatorsApi } from '../annotators/annotatorsApi.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { fingerprintOfText } from '../binary/documentFingerprint.ts';
import { CDocument } from '../document/CDocument.ts';
import { DrawingMode } from '../document/pointer/DrawingMode.ts';
import { mathTypes } from '../math/equationTemplates.ts';
import { mathAutoCorrectApi } from '../math/input/autocorrect/mathAutoCorrectApi.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRevisionsChange } from '../review/CRevisionsChange.ts';
import { findBesideText, type PlaceBesideText } from '../search/besideText.ts';
import type { CTable } from '../table/CTable.ts';
import { caretId } from '../view/Caret.ts';
import { CEditorPage, type ViewApi, viewId } from '../view/CEditorPage.ts';
import { changedFormattingApi } from './formatting/changedFormatting.ts';
import { FormatBrush } from './formatting/FormatBrush.ts';
import { findFonts, fontsOf, fontsOfStart } from './formatting/fontsOfText.ts';
import { listsApi } from './formatting/listsApi.ts';
import { paragraphFormattingApi } from './formatting/paragraphFormattingApi.ts';
import { stylesApi } from './formatting/stylesApi.ts';
import { textFormattingApi } from './formatting/textFormattingApi.ts';
import { controlsApi } from './forms/controlsApi.ts';
import { formsApi } from './forms/formsApi.ts';
import { mailMergeApi } from './forms/mailMergeApi.ts';
import { chartLinksApi } from './insertion/chartLinksApi.ts';
import { clipboardApi } from './insertion/clipboardApi.ts';
import { equationsApi } from './insertion/equationsApi.ts';
import { insertionApi } from './insertion/insertionApi.ts';
import { layFirstPages, lendBlocks, readFirstPages } from './pages/firstPages.ts';
import { headersApi } from './pages/headersApi.ts';
import { pageSetupApi } from './pages/pageSetupApi.ts';
import { linkPlacesApi } from './references/linkPlacesApi.ts';
import { navigationApi } from './references/navigationApi.ts';
import { notesApi } from './references/notesApi.ts';
import { referencesApi } from './references/referencesApi.ts';
import { commentsApi, ShownComments } from './review/commentsApi.ts';
import { compareApi } from './review/compareApi.ts';
import { documentProtectionApi } from './review/documentProtectionApi.ts';
import { reviewApi } from './review/reviewApi.ts';
import { signatureApi } from './review/signatureApi.ts';
import { type LookedAtVersion, versionsApi } from './review/versionsApi.ts';
import { writeSample } from './sampleDocument.ts';
import { selectedElementsApi } from './selectedElementsApi.ts';
import { speechApi } from './speechApi.ts';
import { spellingApi, startSpelling } from './spellingApi.ts';
import { statisticsApi } from './statisticsApi.ts';
import { tableApi } from './tables/tableApi.ts';
import { tableSettingsApi } from './tables/tableSettingsApi.ts';
import { toolsApi } from './toolsApi.ts';

/** Milliseconds for fonts that nothing on the first page needs. Mostly they come from the device: the text is laid out once. */
const shortPatience = 500;

/** What must be loaded to show a document. */
export interface ShownFiles {
  /** What the first page needs, where that is known. */
  readonly firstFonts?: readonly LettersInFonts[];
  readonly fonts: readonly CFont[];
  readonly pictures: readonly string[];
  /** Finds the fonts of what is not seen at first. */
  readonly findLaterFonts?: () => CFont[];
}

/** The columns of a table are as wide as all of its cells need, and texts keep what they measure. */
function* measureTables(document: CDocument): Steps {
  for (const element of document.Content) {
    const table = element.IsTable() ? (element as CTable) : null;
    for (const row of table?.Content ?? []) {
      row.Get_CompiledPr(false);
      if (!table!.hasFixedColumns()) for (const cell of row.Content) cell.GetContentWidths();
      yield;
    }
  }
}

function* layoutOf(document: CDocument): Generator<void> {
  while (document.FullRecalc.Continue) {
    document.step();
    yield;
  }
}

const msPerMinute = 60_000;

const groups = [
  textFormattingApi,
  paragraphFormattingApi,
  navigationApi,
  tableApi,
  selectedElementsApi,
  clipboardApi,
  pageSetupApi,
  headersApi,
  insertionApi,
  controlsApi,
  formsApi,
  documentProtectionApi,
  equationsApi,
  linkPlacesApi,
  chartLinksApi,
  notesApi,
  referencesApi,
  listsApi,
  stylesApi,
  tableSettingsApi,
  typingCorrectionsApi,
  mathAutoCorrectApi,
  signatureApi,
  speechApi,
  spellingApi,
  statisticsApi,
  commentsApi,
  reviewApi,
  compareApi,
  changedFormattingApi,
  toolsApi,
  versionsApi,
  mailMergeApi,
  scriptsApi,
  macrosApi,
  annotatorsApi,
] as const;
export interface kwe_docs_api extends MethodsIn<typeof groups> {}

/** Milliseconds after which people may want to see more than the first page. */
const latestLayout = 100;
/** Milliseconds after which people may have come to another slide. */
const latestFonts = 500;
/** Milliseconds after which somebody may look for a style that the document does not have yet. */
const latestStyles = 1000;

/** The editor of text documents, as its page, the viewer and plug-ins use it. */
export class kwe_docs_api extends EditorApiBase implements ViewApi, TextInputApi {
  readonly editorId: EditorId = c_oEditorId.Word;
  readonly WordControl: CEditorPage;
  /** The document is an earlier version, which is there to be looked at. */
  lookedAt: LookedAtVersion | null = null;
  readonly brush: FormatBrush;
  readonly autoCorrection = new AutoCorrectSettings();
  readonly SpellCheckApi = startSpelling(this);
  isSpellingOn = true;
  /** A script works on the document. */
  evalCommand = false;
  builderEndActions: (() => void)[] = [];
  builderUndoActions: (() => void)[] = [];
  macroRecorder: MacroRecorder | null = null;
  readonly macros = {
    GetData: (): string => this.logicDocument?.macros ?? '',
    SetData: (text: string): boolean => this.logicDocument?.SetMacros(text) === true,
  };
  readonly shownComments = new ShownComments();
  caughtChanges: CRevisionsChange[] = [];
  /** Until the next table styles are drawn. */
  tableStylesTimer: ReturnType<typeof setTimeout> | undefined;
  /** Somebody has sent what they filled in, and what checks it is on its way. */
  isCheckingForm = false;
  ShowParaMarks = false;
  /** They are there only as long as people look for something. */
  areMarksForSearch = false;
  /** The signs of digits that the person likes, of `c_oNumeralType`. */
  numeralType: number = c_oNumeralType.arabic;
  /** The text that was sought last, and how. */
  private sought = '';
  /** What was copied last, and the data that it went to the clipboard as. */
  lastCopy: { data: string; document: CDocument; paste: (processor: PasteProcessor) => void } | null = null;
  /** Takes away what was copied last, if that is still to be cut. */
  removeCopied: (() => void) | null = null;
  /** Settled when every picture of the document has come or failed, and the fonts of what is not seen at first. */
  protected pictures: Promise<void> = Promise.resolve();

  constructor(options: { 'id-view': string }) {
    super(options);
    this.WordControl = new CEditorPage(this, options['id-view']);
    g_clipboardBase.Init(this, InitBrowserInputContext(this, caretId, viewId));
    g_specialPasteHelper.Api = this;
    this.brush = new FormatBrush(this);
  }

  /** The open document, or null. */
  get logicDocument(): CDocument | null {
    return this.WordControl.m_oLogicDocument;
  }

  getVbaProject(): Uint8Array | null {
    return findStoredPart(this.logicDocument?.getPackageParts(), 'vbaProject');
  }

  protected createDocument(): CDocument {
    const document = new CDocument();
    this.showDigitsOf(document);
    return document;
  }

  /** Reads the binary into the document; tells which fonts and pictures it shows. */
  protected async readDocument(document: CDocument, bytes: Uint8Array): Promise<ShownFiles> {
    const reader = new BinaryFileReader(document, false);
    const steps = loadedSteps(reader.readInSteps(bytes));
    if (!this.logicDocument)
      await readFirstPages(reader, steps, bytes.length, takeSteps, () => this.showFirstPages(document, reader));
    await takeSteps(steps);
    await takeSteps(findFonts(document.GetAllParagraphs({ All: true })));
    return {
      firstFonts: fontsOfStart(document, reader.oReadResult),
      fonts: fontsOf(document, reader.oReadResult),
      pictures: Object.keys(reader.ImageMap),
    };
  }

  /** Shows the start of a text that is still being read, if there is enough of it. Nobody can do anything with it yet. */
  private async showFirstPages(document: CDocument, reader: BinaryFileReader): Promise<boolean> {
    const { WordControl: view } = this;
    const { oReadResult } = reader;
    oReadResult.resolveNumbers();
    const takeBack = lendBlocks(reader);
    await areLate(FontPickerByCharacter.loadFirst(fontsOfStart(document, oReadResult)));
    const isShown = layFirstPages(
      document,
      (pages) => view.fillsView(pages),
      () => view.showStart(document),
    );
    takeBack();
    if (isShown) await this.tellStart();
    return isShown;
  }

  // The tools that end when the person does something else

  get isToolUsed(): boolean {
    return this.logicDocument?.isToolUsed ?? false;
  }
  get isMarkerFormat(): boolean {
    return this.brush.isMarking;
  }
  sync_MarkerFormatCallback(isOn: boolean): void {
    if (!isOn) this.brush.setMarker(null);
  }

  protected async openBinary(bytes: Uint8Array): Promise<void> {
    resetIds();
    const document = this.createDocument();
    const history = new CHistory(document);
    history.Api = this;
    setHistory(history);
    // What is read asks for the fonts of its characters.
    setCheckSymbols(true);
    let shown: ShownFiles;
    try {
      shown = await this.readDocument(document, bytes);
    } finally {
      setCheckSymbols(false);
    }
    markStage('read');
    await this.goOnRehearsing();
    // They come while the text is laid out, which is shown without those that take longer.
    const pictures = this.loadPictures(shown.pictures, (address) => this.showPicture(address));
    const lateFonts = await this.loadShownFonts(shown);
    markStage('faces');
    await takeSteps(measureTables(document));
    await this.goOnRehearsing();
    document.DrawingDocument = this.WordControl.m_oDrawingDocument;
    this.WordControl.m_oLogicDocument = document;
    document.Comments.Set_Use(true);
    const now = new Date();
    document.openedAt = now.getTime() - now.getTimezoneOffset() * msPerMinute;
    document.RecalculateFromStart();
    // The layout goes on once the first page is on the screen and who waits for it has heard of that: each slice of it would
    // hold them up.
    document.PauseRecalculate();
    const resume = (): void => {
      if (this.logicDocument === document) document.ResumeRecalculate();
    };
    afterPaint(() => whenIdle(resume, latestLayout));
    this.WordControl.fitToWidth();
    document.MoveCursorToStartOfDocument();
    this.tellTrackRevisions();
    afterPaint(() => this.tellComments());
    afterPaint(() => document.IsDocumentEditor() && document.listRevisions());
    // Nobody chooses among them before the page is there, and a tried-out engine needs none.
    const addStyles = (): void => {
      if (this.logicDocument === document) ExecuteNoHistory(() => document.Styles?.AddMissingStyles(), this, [], true);
    };
    afterPaint(() => whenFree(addStyles, latestStyles));
    this.sendEvent('kwe_onMathTypes', { get_Data: mathTypes });
    const others = lateFonts && this.takeLateFonts(lateFonts.fonts);
    this.pictures = Promise.all([pictures, others, this.loadLaterFonts(shown)]).then(() => undefined);
  }

  /** A picture has come, or without an address, any: pages that were painted without it are painted anew. */
  private showPicture(address?: string): void {
    const { m_oDrawingDocument: view, m_oLogicDocument: document } = this.WordControl;
    // What is shown of a text that is still on its way stays until all of it is there.
    if (!document) return;
    if (address === undefined) view.ClearCachePages();
    else for (const page of g_image_loader.takeIncomplete(address)) view.OnRepaintPage(page);
  }

  /** Loads the fonts of a document, those of its first page before the others. Answers with what people need not wait for. */
  private async loadShownFonts({ firstFonts, fonts }: ShownFiles): Promise<{ fonts: Promise<void> } | null> {
    const isFirstPageLate = !firstFonts || (await areLate(FontPickerByCharacter.loadFirst(firstFonts)));
    FontPickerByCharacter.extendFonts([...fonts]);
    const loading = this.loadDocumentFonts();
    if (!(await areLate(loading, firstFonts && shortPatience))) return null;
    if (isFirstPageLate) FontPickerByCharacter.goOnWithout();
    return { fonts: loading };
  }

  /** People read already, some of it in other fonts. */
  private async takeLateFonts(fonts: Promise<void>): Promise<void> {
    const { logicDocument: document } = this;
    if (await areLate(fonts)) FontPickerByCharacter.goOnWithout();
    await fonts;
    if (this.logicDocument === document) this.onFontsArrived();
  }

  /** Whoever needs them does not wait until the page is idle. */
  private bringLaterFonts: (() => void) | null = null;
  private async loadLaterFonts({ findLaterFonts }: ShownFiles): Promise<void> {
    if (!findLaterFonts) return;
    const { logicDocument: document } = this;
    // Who waits for the document hears first that it is there.
    await new Promise<void>((resolve) => {
      this.bringLaterFonts = resolve;
      afterPaint(() => whenIdle(resolve, latestFonts));
    });
    if (this.logicDocument !== document) return;
    FontPickerByCharacter.extendFonts(findLaterFonts());
    if (FontPickerByCharacter.checkTextLight([])) await this.loadDocumentFonts();
    // Most are for slides and pages that nobody has seen yet.
    if (this.logicDocument === document && FontPickerByCharacter.takeMissed()) this.onFontsArrived();
  }

  /** A text has all that it shows: who only reads it needs no more megabytes. */
  protected override otherFonts(): readonly string[] | null {
    return this.isViewMode && this.logicDocument?.IsDocumentEditor() ? null : super.otherFonts();
  }

  /** The binary of what most documents have. */
  protected writeSample(document: CDocument): Uint8Array {
    return writeSample(document);
  }
  protected override async openSample(): Promise<void> {
    resetIds();
    const source = this.createDocument();
    setHistory(new CHistory(source));
    const sample = this.writeSample(source);
    await this.goOnRehearsing();
    const { WordControl: view } = this;
    try {
      await this.openBinary(sample);
      const { m_oLogicDocument: document } = view;
      const steps = [() => view.rehearse()];
      // Files that are PDFs already are not recorded.
      if (!this.isPdfEditor()) steps.push(() => rehearsePrint((renderer) => this.recordPages(renderer, null)));
      for (const step of steps) {
        // Nobody is to find it meanwhile.
        view.m_oLogicDocument = null;
        await this.goOnRehearsing();
        view.m_oLogicDocument = document;
        step();
      }
    } finally {
      view.m_oLogicDocument = null;
      view.m_oDrawingDocument.ClearCachePages();
    }
  }

  /** Fonts have come that text had to do without: it is laid out anew. */
  override onFontsArrived(): void {
    g_oTextMeasurer.m_oLastFont.Clear();
    const { logicDocument: document } = this;
    // A first slide that was shown without them is laid out anew once the others are read.
    if (!document) return;
    FontPickerByCharacter.takeMissed();
    this.forgetMeasures(document);
    // Charts have texts that are no paragraphs.
    for (const chart of this.getAllCharts()) chart.handleUpdateTheme();
    document.RecalculateFromStart();
  }
  protected override onCultureChanged(): void {
    this.onFontsArrived();
  }
  protected forgetMeasures(document: CDocument): void {
    const forget = (paragraphs: readonly Paragraph[]): void => {
      for (const paragraph of paragraphs) paragraph.Recalc_RunsCompiledPr();
    };
    forget(document.getParagraphsOfAllTexts({ All: true }));
    for (const text of document.getTextsOfDrawings()) forget(text.GetAllParagraphs({ All: true }));
    document.forgetLinesOfDrawings();
  }

  isPdfEditor(): boolean {
    return false;
  }

  getTheme(): CTheme | null {
    return this.logicDocument?.getShownTheme() ?? null;
  }
  applyColorScheme(scheme: ClrScheme): void {
    this.logicDocument?.changeTheme((theme) => theme.changeColorScheme(scheme));
  }
  applyFontScheme(scheme: FontScheme): void {
    this.logicDocument?.changeTheme((theme) => theme.setFontScheme(scheme));
  }

  override getGraphicController(): DrawingObjectsController | null {
    const { logicDocument: document } = this;
    return document?.getGraphicController(document.CurPage) ?? null;
  }
  override startDrawing(take: (controller: DrawingObjectsController) => void, onEnd: () => void): (() => void) | null {
    const { logicDocument: document } = this;
    if (!document) return null;
    document.pointerMode?.cancel();
    const mode = new DrawingMode(document, take, onEnd);
    document.pointerMode = mode;
    return () => mode.cancel();
  }
  layOutChanges(changes: readonly CChangesBase[]): void {
    this.logicDocument?.RecalculateByChanges(changes);
  }

  protected override async loadSharedChanges(): Promise<MakeShared | null> {
    const { shareDocument } = await import('../document/shareDocument.ts');
    const { logicDocument: document } = this;
    // Everybody has all styles before anybody changes one.
    ExecuteNoHistory(() => document?.Styles?.AddMissingStyles(), this, [], true);
    return document && ((tell) => shareDocument(document, tell));
  }

  async loadBuilder(): Promise<() => Wrapper> {
    return (await import('../builder/index.ts')).makeApi;
  }
  async loadStepWriter(): Promise<StepWriter> {
    const { MacroWriter } = await import('../builder/MacroWriter.ts');
    return new MacroWriter(this.logicDocument!);
  }

  getInformation(): DocumentInformation | null {
    return this.logicDocument?.information ?? null;
  }
  getCustomXmlManager(): CustomXmlManager | null {
    return this.logicDocument?.getCustomXmlManager() ?? null;
  }
  changeInformation(change: (information: DocumentInformation) => void): void {
    const { logicDocument: document } = this;
    if (!document || document.IsSelectionLocked(changestype_CorePr)) return;
    document.runAction(historydescription_Document_SetInformation, () => {
      change(document.information);
      // The text may tell it.
      document.Recalculate();
      document.UpdateUndoRedo();
    });
  }

  protected override async loadSharedPlaces(): Promise<SharedPlaces> {
    const { TextPlaces } = await import('../view/TextPlaces.ts');
    return new TextPlaces(this);
  }

  // The view

  Resize(): void {
    this.WordControl.OnResize();
  }
  /** Scrolls as little as it takes to see what is selected. */
  kwe_showSelection(): void {
    this.WordControl.showSelection();
  }
  zoom(percent: number): void {
    this.WordControl.isFitToWidth = false;
    this.WordControl.setZoom(percent);
  }
  zoomIn(): void {
    this.zoom(this.WordControl.m_nZoomValue + 10);
  }
  zoomOut(): void {
    this.zoom(this.WordControl.m_nZoomValue - 10);
  }
  zoomFitToWidth(): void {
    this.WordControl.isFitToHeight = false;
    this.WordControl.isWidthAsked = true;
    this.WordControl.fitToWidth();
  }
  /** Whole pages are seen. */
  zoomFitToPage(): void {
    this.WordControl.isFitToHeight = true;
    this.WordControl.fitToWidth();
  }
  /** Light text on dark pages, on the screen alone. */
  kwe_setDarkPages(isDark: boolean): void {
    this.WordControl.isDarkPages = isDark;
  }
  override kwe_setScreenReader(isOn: boolean): void {
    super.kwe_setScreenReader(isOn);
    // Phones don't tell whether something reads aloud there.
    this.WordControl.setReadable(isOn || this.isMobileVersion);
  }
  /** Shows the rulers, or without settings takes them away. */
  kwe_showRulers(settings: RulerSettings | null): Promise<void> {
    return this.WordControl.showRulers(settings);
  }
  /** Shows a page. Who writes goes on there. */
  goToPage(index: number): void {
    if (!this.isViewMode) this.logicDocument?.GoToPage(index);
    this.WordControl.GoToPage(index);
  }
  /** Null while pages are still being laid out: what there is of them says nothing. */
  kwe_getPageCount(): number | null {
    const { logicDocument: document } = this;
    return !document || document.FullRecalc.Continue ? null : document.Pages.length;
  }

  // Search

  /**
   * Finds a text and goes to the next place; answers whether there is one. For a text that was not sought before, what is
   * selected counts: it may be the first letters, found while the others were typed.
   */
  kwe_findText(settings: CSearchSettings, isForward = true): boolean {
    const { logicDocument: document } = this;
    if (!document) return false;
    const sought = JSON.stringify([settings.Text, settings.MatchCase, settings.WholeWords, settings.WholeNumbers]);
    const isNew = isForward && sought !== this.sought;
    this.sought = sought;
    const engine = document.Search(settings);
    this.kwe_selectSearchingResults(true);
    const id = document.GetSearchElementId(isForward, isNew);
    if (id === null) engine.SetCurrent(-1);
    else this.kwe_SelectSearchElement(id);
    return id !== null;
  }
  kwe_endFindText(): void {
    this.sought = '';
    if (this.areMarksForSearch) this.put_ShowParaMarks(false);
    this.logicDocument?.ClearSearch();
  }
  kwe_SelectSearchElement(id: string): void {
    const { logicDocument: document } = this;
    if (!document) return;
    document.SelectSearchElement(id);
    if (this.ShowParaMarks || document.GetSelectedText(false, { SkipHidden: true, WithRemoved: true })) return;
    // It stands in hidden text: what is found is to be seen.
    this.put_ShowParaMarks(true);
    this.areMarksForSearch = true;
    document.SelectSearchElement(id);
  }
  kwe_StartTextAroundSearch(): void {
    this.logicDocument?.SearchEngine.StartTextAround();
  }
  /** Whether all found places are marked. */
  kwe_selectSearchingResults(isShown: boolean): void {
    const { logicDocument: document } = this;
    if (!document || document.SearchEngine.Selection === isShown) return;
    document.SearchEngine.Selection = isShown;
    document.Redraw(-1, -1);
  }
  /** Replaces the place that is selected, or all of them. */
  kwe_replaceText(settings: CSearchSettings, text: string, isAll: boolean): boolean {
    const { logicDocument: document } = this;
    if (!document) return false;
    const engine = document.Search(settings);
    return document.ReplaceSearchElement(text, isAll, engine.CurId < 0 ? null : String(engine.CurId));
  }
  /** Where the text stands beside what is searched and replaced. */
  kwe_findBesideText(settings: CSearchSettings): readonly PlaceBesideText[] {
    return this.logicDocument ? findBesideText(this.logicDocument, settings) : [];
  }

  // Other forms of the document

  /** The pages that are laid out already. */
  async kwe_getPrintedPages(): Promise<readonly PrintedPage[]> {
    return this.printedPages;
  }
  private get printedPages(): readonly PrintedPage[] {
    const { logicDocument: document } = this;
    if (!document) return [];
    const draw = (index: number) => (graphics: Parameters<PrintedPage['draw']>[0]) => {
      const options = { isPrint: true, drawFormHighlight: false, drawPlaceHolders: false };
      document.SetupBeforeNativePrint(options, graphics);
      try {
        document.DrawPage(index, graphics);
      } finally {
        document.RestoreAfterNativePrint();
      }
    };
    return document.Pages.map(({ Width, Height }, index) => ({ Width, Height, draw: draw(index) }));
  }
  private *recordPages(renderer: CDocumentRenderer, print: kwe_CAdjustPrint | null): Generator<void> {
    const { logicDocument: document } = this;
    if (!document) return;
    renderer.DocInfo(document.information.Core);
    // What came after the layout, as fonts do, may have begun it anew.
    for (const _ of layoutOf(document));
    const { RecalcId } = document;
    for (const step of recordOnPaper(renderer, this.printedPages, print)) {
      yield step;
      if (document.RecalcId === RecalcId) continue;
      this.recorder.onChange();
      return;
    }
    const headings = this.findPrintHeadings(document).map((one) => ({ ...one, page: renderer.placeOfPage(one.page) }));
    const recorded = headings.filter(({ page }) => page >= 0);
    WriteHeadings(renderer.Memory, recorded);
  }
  /** What leads through the pages of a PDF. Where there are no headings, bookmarks do. */
  protected findPrintHeadings(document: CDocument): readonly PrintHeading[] {
    const headings = GetHeadingsByHeadings(document);
    return headings.length > 0 ? headings : GetHeadingsByBookmarks(document);
  }

  getPicturePixels(): number {
    const { logicDocument: document } = this;
    if (document?.Settings.ArePicturesWhole) return Number.POSITIVE_INFINITY;
    const section = document?.GetCurrentSectPr();
    return pixelsForPage(section?.GetPageWidth() ?? 0, section?.GetPageHeight() ?? 0);
  }

  protected override beginFingerprint(): Steps<string> | null {
    const { logicDocument: document } = this;
    const isOther = !document || document.ViewModeInReview.binary || document.templateBinary;
    return isOther ? null : fingerprintOfText(document);
  }
  /** The document as it is now, in the binary that the editor opens. */
  kwe_getEditorBinary(): Uint8Array {
    const { logicDocument: document } = this;
    if (!document) return new Uint8Array();
    // While it is only looked at as it would be, the document is the one from before.
    const binary = document.ViewModeInReview.binary ?? document.templateBinary;
    const write = (): Uint8Array => document.asPrinted(() => new BinaryFileWriter(document).GetResult());
    return binary ?? document.withGrownBoxes(write);
  }
  /** The same while the page answers, for who has time; null where something changes meanwhile. */
  async kwe_writeInTurns(): Promise<Uint8Array | null> {
    const { logicDocument: document } = this;
    if (!document || document.ViewModeInReview.binary || document.templateBinary) return this.kwe_getEditorBinary();
    const describe = (): string => `${this.recorder.changes} ${History.Index} ${History.BinaryWriter.pos}`;
    const before = describe();
    const isAsBefore = (): boolean => document === this.logicDocument && describe() === before;
    const drawings = document.GetAllDrawingObjects();
    return writeInTurns(new BinaryFileWriter(document).steps(), isAsBefore, (turn) =>
      document.withGrownBoxes(() => document.asPrinted(turn), drawings),
    );
  }

  kwe_DownloadAs(options: kwe_CDownloadOptions): void {
    if (options.kwe_getFileType() === c_oKweFileType.PDF)
      this.kwe_Print(options.signal, options.print ?? this.usualPrint());
  }
  /** What a file has of the document where nobody has chosen; null for all of it. */
  protected usualPrint(): kwe_CAdjustPrint | null {
    return null;
  }
  kwe_Print(signal: AbortSignal | null = null, print: kwe_CAdjustPrint | null = null): void {
    this.kwe_finishTyping();
    const pages: RecordedPages = {
      prepare: async (takeSteps) => {
        this.bringLaterFonts?.();
        await Promise.all([this.finishLayout(takeSteps), this.pictures]);
        // Fonts that came with the pictures began the layout anew, and it may ask for more.
        await this.finishLayout(takeSteps);
      },
      record: (renderer) => this.recordPages(renderer, print),
    };
    const showReadingView = this.WordControl.reading.pause();
    // Hidden text takes no room on paper.
    const { ShowParaMarks: areMarksShown } = this;
    if (areMarksShown) this.put_ShowParaMarks(false);
    void this.printPages(pages, signal).finally(() => {
      const { logicDocument: document } = this;
      // Whoever only reads, comments or fills in a form can't mend it. The pages are still those of the paper.
      const canMend = !this.isViewMode && !signal?.aborted;
      const own = canMend && document?.IsDocumentEditor() && document.CanEdit() ? document : null;
      // Other programs break the pages of a document elsewhere: that is no fault of it.
      const arePagesOld = this.changeCount > 0 && own?.hasOldPages();
      const areSomeLost = own?.hasLostReferences();
      // Some people write their own contents.
      const untold = own?.newWordsOfReferences().filter((words) => !this.toldWords.has(words)) ?? [];
      for (const words of untold) this.toldWords.add(words);
      if (areMarksShown) this.put_ShowParaMarks(true);
      showReadingView();
      const { ID, Level } = c_oKweError;
      if (arePagesOld) this.sendEvent('kwe_onError', ID.ContentsOld, Level.NoCritical);
      if (untold.length) this.sendEvent('kwe_onError', ID.ReferencesOld, Level.NoCritical);
      if (areSomeLost) this.sendEvent('kwe_onError', ID.ReferencesLost, Level.NoCritical);
    });
  }

  /** What outdated references would say, which people know. */
  private readonly toldWords = new Set<string>();

  /** Lays out all pages; where they need fonts that nobody has seen yet, those are waited for. */
  private async finishLayout(takeSteps: (steps: Iterable<unknown>) => Promise<boolean>): Promise<void> {
    let { length: known } = g_fonts_streams;
    while (this.logicDocument && (await takeSteps(layoutOf(this.logicDocument)))) {
      if (!(await FontPickerByCharacter.finishFonts())) return;
      // Without a network none come.
      if (g_fonts_streams.length === known) return;
      known = g_fonts_streams.length;
      this.onFontsArrived();
    }
  }

  // Typing

  isUseOldMobileVersion(): boolean {
    return false;
  }
  getTextInputOffset(): { X: number; Y: number } {
    return { X: 0, Y: 0 };
  }
  onKeyDown(event: EditorKeyEvent): void {
    this.sendEvent('kwe_onBeforeKeyDown');
    if (this.logicDocument?.OnKeyDown(event)) event.preventDefault();
    this.sendEvent('kwe_onKeyDown', event);
  }
  onKeyUp(): void {}
  moveCursorBy(length: number): void {
    this.logicDocument?.moveCursorBy(length);
  }
  EnterText(codePoints: readonly number[]): void {
    this.waitingChanges.leavePlace();
    this.logicDocument?.EnterText(codePoints);
  }
  CorrectEnterText(removed: readonly number[], codePoints: readonly number[]): void {
    this.logicDocument?.CorrectEnterText(removed, codePoints);
  }
  joinSpaces(): void {
    this.logicDocument?.joinSpaces();
  }
  Begin_CompositeInput(taken?: readonly number[]): void {
    this.logicDocument?.Begin_CompositeInput(taken);
  }
  Replace_CompositeText(codePoints: readonly number[]): void {
    this.logicDocument?.Replace_CompositeText(codePoints);
  }
  Set_CursorPosInCompositeText(position: number): void {
    this.logicDocument?.Set_CursorPosInCompositeText(position);
  }
  End_CompositeInput(): void {
    this.logicDocument?.End_CompositeInput();
  }
  getTextBeforeCursor(length: number): string {
    return this.logicDocument?.getTextBeforeCursor(length) ?? '';
  }
  getTextAfterCursor(length: number): string {
    return this.logicDocument?.getTextAfterCursor(length) ?? '';
  }

  override holdPlace(): HeldPlace {
    return this.logicDocument?.holdPlace() ?? nowhere;
  }
  override isBusy(hasGoneOn: boolean): boolean {
    return this.logicDocument?.canTakeChanges(!hasGoneOn) === false;
  }

  Undo(): void {
    this.waitingChanges.leavePlace();
    // What is still on its way, or in the hand, is taken back first.
    if (this.waitingChanges.takeBack() || this.getGraphicController()?.cancelDrag()) return;
    this.logicDocument?.Document_Undo();
  }
  Redo(): void {
    this.waitingChanges.leavePlace();
    this.logicDocument?.Document_Redo();
  }
  /** One layout serves all steps. */
  protected override undoSteps(Count: number): void {
    this.logicDocument?.Document_Undo({ Count });
  }

  // What may be done

  isRestrictionView(): boolean {
    return this.isViewMode || (this.logicDocument?.IsViewModeInEditor() ?? false);
  }
  isRestrictionComments(): boolean {
    return this.logicDocument?.IsEditCommentsMode() ?? false;
  }
  isRestrictionForms(): boolean {
    return this.logicDocument?.IsFillingFormMode() ?? false;
  }
  /** Whether letters would go anywhere: a phone shows its keyboard for nothing else. */
  canEnterText(): boolean {
    const { logicDocument: text } = this;
    if (this.isViewMode || !text?.canEnterText()) return false;
    return !text.isTextLocked() && !text.isSurroundingLocked();
  }
}
addMethods(kwe_docs_api, groups);

export type { OpenedDocument };
