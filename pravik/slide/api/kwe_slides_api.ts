import { areLate } from '../../common/api/areLate.ts';
import { kwe_CAdjustPrint } from '../../common/api/downloadOptions.ts';
import { SelectedElement } from '../../common/api/selectedElementsApi.ts';
import { takeSteps } from '../../common/api/takeSteps.ts';
import {
  numbering_presentationnumfrmt_AlphaLcParenR,
  numbering_presentationnumfrmt_AlphaLcPeriod,
  numbering_presentationnumfrmt_AlphaUcPeriod,
  numbering_presentationnumfrmt_ArabicParenR,
  numbering_presentationnumfrmt_ArabicPeriod,
  numbering_presentationnumfrmt_Char,
  numbering_presentationnumfrmt_None,
  numbering_presentationnumfrmt_RomanLcPeriod,
  numbering_presentationnumfrmt_RomanUcPeriod,
} from '../../common/base/codes/bullets.ts';
import { c_oKweTypeSelectElement } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_EditTable } from '../../common/base/codes/historyDescriptions.ts';
import type { PrintHeading } from '../../common/base/codes/printCommands.ts';
import { loadedSteps } from '../../common/base/ids/loadedSteps.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { Steps } from '../../common/base/steps.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { chartsIn } from '../../common/charts/commands/chartLinks.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { createBullet } from '../../common/format/bullets/createBullet.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { pixelsForPage } from '../../common/images/repackPicture.ts';
import type { StepWriter } from '../../common/macros/MacroRecorder.ts';
import { EffectTime } from '../../common/shapes/effects/effectBudget.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText, textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { SharedPlaces } from '../../common/view/carets/SharedPlaces.ts';
import { stepWhenFree } from '../../common/view/whenFree.ts';
import { c_oEditorId, type EditorId } from '../../common/xml/XmlWriterContext.ts';
import { kwe_docs_api, type ShownFiles } from '../../word/api/kwe_docs_api.ts';
import { stepsUntil } from '../../word/api/pages/firstPages.ts';
import { areLetterless } from '../../word/content/drawingEditor.ts';
import { CTableProp } from '../../word/interface/tableRecords.ts';
import type { CStyles } from '../../word/styles/CStyles.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { paintPage } from '../../word/view/PagePictures.ts';
import { addKnownTableStyles } from '../binary/knownTableStyles.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { fingerprintOfSlides } from '../binary/presentationFingerprint.ts';
import { CPresentation } from '../model/CPresentation.ts';
import type { PlaceholderPrompts } from '../model/placeholderPrompts.ts';
import type { Slide } from '../model/Slide.ts';
import type { SlideShow } from '../show/SlideShow.ts';
import { writeSample } from './sampleSlides.ts';
import { slideBackgroundApi } from './slideBackgroundApi.ts';
import { slideClipboardApi } from './slideClipboardApi.ts';
import { slideCommentsApi, ToldSlideComments } from './slideCommentsApi.ts';
import { slideEffectsApi } from './slideEffectsApi.ts';
import { slideFootersApi } from './slideFootersApi.ts';
import { slideMediaApi } from './slideMediaApi.ts';
import { slideThemesApi } from './slideThemesApi.ts';

/** The labels that the galleries of lists offer, in their order. */
const bullets = ['•', '○', '▪', '❖', '➢', '✓', '◊', '–'];
const numbers = [
  numbering_presentationnumfrmt_ArabicPeriod,
  numbering_presentationnumfrmt_ArabicParenR,
  numbering_presentationnumfrmt_RomanUcPeriod,
  numbering_presentationnumfrmt_AlphaUcPeriod,
  numbering_presentationnumfrmt_AlphaLcParenR,
  numbering_presentationnumfrmt_AlphaLcPeriod,
  numbering_presentationnumfrmt_RomanLcPeriod,
];

/** They say that a text shrinks to its box, and not by how much. */
const filesWithoutScales = new Set(['odp', 'otp', 'fodp']);
/** Bytes of slides that take longer to read than the first one takes to show. */
const longRest = 300_000;
/** Milliseconds until the small picture of a slide gets more of its effects, and how often it does. */
const lateEffects = 200;
const mostPaintings = 50;

const groups = [
  slideBackgroundApi,
  slideCommentsApi,
  slideFootersApi,
  slideEffectsApi,
  slideClipboardApi,
  slideMediaApi,
  slideThemesApi,
] as const;
export interface kwe_slides_api extends MethodsBeyond<kwe_docs_api, typeof groups> {}

/** The editor of presentations. Its texts take the same commands as those of documents. */
export class kwe_slides_api extends kwe_docs_api {
  override readonly editorId: EditorId = c_oEditorId.Presentation;
  readonly isPresentationEditor = true;
  private prompts: PlaceholderPrompts | null = null;
  isSlidesFocused = false;
  /** The person was last in the list of slides, and not on a slide, whatever has the keys since. */
  areSlidesMeant = false;
  /** The slide that was shown before the last paste of slides. */
  pastedBehind: Slide | null = null;
  chosenSlides: readonly Slide[] = [];
  /** A command that runs is for the slide, whatever has the keys. */
  isSlideMeant = false;
  toldComments = new ToldSlideComments();

  constructor(options: { 'id-view': string }) {
    super(options);
    this.WordControl.isFitToHeight = true;
    this.WordControl.m_oScrollVerApi.bind('scrollvertical', () => this.followView());
    this.kwe_registerCallback('kwe_onZoomChange', (zoom: number) => this.keepSlideSeen(zoom));
    // Each slide may have a theme of its own.
    this.kwe_registerCallback('kwe_onCurrentPage', () => this.tellTheme());
  }

  get presentation(): CPresentation | null {
    return this.logicDocument as CPresentation | null;
  }

  override onDocumentChanged(): void {
    kwe_docs_api.prototype.onDocumentChanged.call(this);
    this.tellComments();
  }

  protected override createDocument(): CPresentation {
    this.presentation?.stopRedraw();
    this.toldComments = new ToldSlideComments();
    const presentation = new CPresentation();
    if (this.prompts) presentation.prompts = this.prompts;
    return presentation;
  }

  protected override writeSample(presentation: CPresentation): Uint8Array {
    return writeSample(presentation);
  }

  override getAllCharts(): CChartSpace[] {
    return chartsIn(this.presentation?.Slides.flatMap(({ cSld }) => cSld.spTree) ?? []);
  }

  protected override forgetMeasures(document: CPresentation): void {
    // Slides show what stands on their layouts and masters.
    const shown = document.slideMasters.flatMap((master) => [master, ...master.sldLayoutLst]);
    const notes = document.Slides.flatMap((slide) => slide.notes ?? []);
    const drawings = [...document.Slides, ...notes, ...shown]
      .flatMap(({ cSld }) => [...textsOf(cSld.spTree)])
      .map(drawingOfText);
    for (const drawing of drawings) drawing?.recalcText();
    for (const drawing of drawings) if (drawing instanceof CShape) drawing.fitTextAnew();
  }

  protected override async openBinary(bytes: Uint8Array): Promise<void> {
    await super.openBinary(bytes);
    if (filesWithoutScales.has(this.document.fileType ?? '')) await takeSteps(this.fitLoadedTexts());
    const { presentation } = this;
    // Without their fonts, the texts would be laid out twice.
    if (presentation) void this.pictures.then(() => stepWhenFree(this.layOutAhead(presentation)));
  }
  /** Lays out what nobody has seen yet: who turns to another slide, or wants a PDF, waits less. */
  private *layOutAhead(presentation: CPresentation): Steps {
    for (const { cSld } of presentation.Slides) {
      for (const drawing of cSld.spTree) {
        yield;
        if (this.presentation !== presentation) return;
        drawing.recalculate();
      }
    }
  }
  /** Slide by slide: each text may need several layouts. */
  private *fitLoadedTexts(): Steps {
    for (const { cSld } of this.presentation?.Slides ?? []) {
      for (const drawing of cSld.spTree.flatMap(withMembers)) if (drawing instanceof CShape) drawing.fitLoadedText();
      yield;
    }
    this.WordControl.m_oDrawingDocument.ClearCachePages();
  }

  protected override async readDocument(document: CPresentation, bytes: Uint8Array): Promise<ShownFiles> {
    const reader = new PresentationReader(document);
    const steps = loadedSteps(reader.readInSteps(bytes));
    if (!this.logicDocument) {
      await takeSteps(stepsUntil(steps, () => document.Slides.length > 0));
      if (reader.unread > longRest) await this.showFirstSlide(document, reader);
    }
    await takeSteps(steps);
    return {
      fonts: document.getFirstFonts(),
      pictures: Object.keys(reader.ImageMap),
      findLaterFonts: () => document.getFonts(),
    };
  }

  /** Shows the first slide while the others are still to be read. Nobody can do anything with it yet. */
  private async showFirstSlide(presentation: CPresentation, reader: PresentationReader): Promise<void> {
    reader.joinFirst();
    FontPickerByCharacter.extendFonts(presentation.getFirstFonts());
    if (await areLate(this.loadDocumentFonts())) return;
    const show = (): void => {
      presentation.updatePages();
      // The others have their places, so that nobody takes the presentation for a short one.
      const [page] = presentation.Pages;
      while (page && presentation.Pages.length < reader.slideCount) presentation.Pages.push(page);
      this.WordControl.showStart(presentation);
    };
    try {
      ExecuteNoHistory(show, null, [], true);
    } catch (error) {
      // People can still work on the other slides.
      console.warn('The first slide could not be painted:', error);
      return;
    }
    await this.tellStart();
  }

  protected override async loadSharedPlaces(): Promise<SharedPlaces> {
    const { SlidePlaces } = await import('./SlidePlaces.ts');
    return new SlidePlaces(this);
  }

  override async loadBuilder(): Promise<() => Wrapper> {
    return (await import('../builder/index.ts')).makeApi;
  }
  override async loadStepWriter(): Promise<StepWriter> {
    const { SlideMacroWriter } = await import('../builder/SlideMacroWriter.ts');
    return new SlideMacroWriter(this.presentation!);
  }

  /** Files go to the audience: hidden slides are not in them, unless all are hidden. */
  protected override usualPrint(): kwe_CAdjustPrint | null {
    const slides = this.presentation?.Slides ?? [];
    const pages = [...slides.keys()].filter((index) => slides[index]!.show !== false);
    if (pages.length === 0 || pages.length === slides.length) return null;
    return Object.assign(new kwe_CAdjustPrint(), { pages });
  }

  protected override findPrintHeadings(): readonly PrintHeading[] {
    return this.presentation?.getPrintHeadings() ?? [];
  }

  override getPicturePixels(): number {
    const { pres, Width = 0, Height = 0 } = this.presentation ?? {};
    return pres?.attrAutoCompressPictures === false ? Number.POSITIVE_INFINITY : pixelsForPage(Width, Height);
  }

  protected override beginFingerprint(): Steps<string> | null {
    return this.presentation && fingerprintOfSlides(this.presentation);
  }
  override kwe_writeInTurns(): Promise<Uint8Array | null> {
    return Promise.resolve(this.kwe_getEditorBinary());
  }
  override kwe_getEditorBinary(): Uint8Array {
    const { presentation } = this;
    return presentation ? new PresentationWriter(presentation).write() : new Uint8Array();
  }

  /** What empty placeholders say in the language of the interface. */
  kwe_setPrompts(prompts: PlaceholderPrompts): void {
    this.prompts = prompts;
    if (this.presentation) this.presentation.prompts = prompts;
  }

  /** Who only reads is not asked to write. */
  override kwe_setDocumentMode(mode: 'edit' | 'review' | 'view'): void {
    kwe_docs_api.prototype.kwe_setDocumentMode.call(this, mode);
    this.presentation?.Redraw();
  }

  override kwe_setCommentingMode(isOn: boolean): void {
    kwe_docs_api.prototype.kwe_setCommentingMode.call(this, isOn);
    this.presentation?.UpdateInterface();
  }

  /** Where neither text nor drawings are selected, commands are for the slide. */
  override getTextElements(isWithSpelling: boolean): SelectedElement[] {
    const elements = kwe_docs_api.prototype.getTextElements.call(this, isWithSpelling);
    if (this.presentation?.targetContent || this.getGraphicController()?.hasDrawings()) return elements;
    return [...elements, new SelectedElement(c_oKweTypeSelectElement.Slide, () => this.kwe_getSlideBackground())];
  }

  override kwe_groupDrawings(): void {
    this.tellLostAnimations(() => kwe_docs_api.prototype.kwe_groupDrawings.call(this));
  }

  override kwe_ungroupDrawings(): void {
    this.tellLostAnimations(() => kwe_docs_api.prototype.kwe_ungroupDrawings.call(this));
  }

  // Slides

  /** The list of slides takes keys in place of the document, but it copies and pastes as that does. */
  override kwe_IsFocus(isWithInterface = false): boolean {
    return kwe_docs_api.prototype.kwe_IsFocus.call(this) || (isWithInterface && this.isSlidesFocused);
  }

  override kwe_enableKeyEvents(isEnabled: boolean, isFocused = isEnabled): void {
    if (isEnabled) this.areSlidesMeant = false;
    super.kwe_enableKeyEvents(isEnabled, isFocused);
  }

  /** A slide is seen as a whole. */
  override zoomFitToWidth(): void {
    this.zoomFitToPage();
  }

  override goToPage(index: number): void {
    this.presentation?.showSlide(index);
  }

  private fittedZoom = 0;
  /** When a device is turned or a panel opens, slides fit anew: the one that people are at is still seen as a whole. */
  private keepSlideSeen(zoom: number): void {
    const { presentation, WordControl: view } = this;
    const isNew = zoom !== this.fittedZoom;
    this.fittedZoom = zoom;
    const current = presentation && view.map.pages[presentation.CurPage];
    if (!isNew || !current || !view.isFitToWidth || !view.isFitToHeight) return;
    const { scrollTop, viewHeight } = view;
    if (current.top < scrollTop || current.top + current.height > scrollTop + viewHeight)
      view.GoToPage(presentation.CurPage);
  }

  /** The slide that is scrolled to becomes the current one; the one that is worked on stays it as long as it is seen. */
  private followView(): void {
    const { presentation, WordControl: view } = this;
    const current = presentation && view.map.pages[presentation.CurPage];
    if (!current || view.isSettling) return;
    const { scrollTop, viewHeight } = view;
    const end = Math.min(current.top + current.height, scrollTop + viewHeight);
    const seen = end - Math.max(current.top, scrollTop);
    const isWorkedOn = presentation.getGraphicController(presentation.CurPage)?.getSelectedArray().length;
    if (seen > (isWorkedOn ? 0 : Math.min(current.height, viewHeight) / 2)) return;
    presentation.GoToPage(view.map.indexAt(scrollTop + viewHeight / 2));
  }

  /** The names of the layouts that a slide can have: those of the shown one's theme first. */
  kwe_getLayoutNames(): string[] {
    return this.presentation?.getLayouts().map(({ cSld }) => cSld.name ?? '') ?? [];
  }

  /** Adds a slide with a layout, by its place among the names; without one, with the layout that usually follows. */
  kwe_addSlide(layout?: number): void {
    this.presentation?.addSlide(layout === undefined ? undefined : this.presentation.getLayouts()[layout]);
  }

  kwe_drawSlide(index: number, canvas: HTMLCanvasElement): void {
    const { presentation } = this;
    const slide = presentation?.Slides[index];
    if (!slide) return;
    const paint = (triesLeft: number): void => {
      const time = new EffectTime();
      paintPage(canvas, presentation, (graphics) => {
        graphics.IsThumbnail = true;
        graphics.effectTime = time;
        slide.draw(graphics, presentation.Width, presentation.Height);
      });
      if (!time.isLate || triesLeft === 0) return;
      setTimeout(() => {
        if (canvas.isConnected && this.presentation?.Slides.includes(slide)) paint(triesLeft - 1);
      }, lateEffects);
    };
    paint(mostPaintings);
  }

  kwe_drawLayout(index: number, canvas: HTMLCanvasElement): void {
    const { presentation } = this;
    if (!presentation) return;
    paintPage(canvas, presentation, (graphics) =>
      presentation.getLayouts()[index]?.draw(graphics, presentation.Width, presentation.Height),
    );
  }

  // The show

  private show: SlideShow | null = null;

  /** Whether the slides are shown to an audience. */
  isSlideShow(): boolean {
    return this.show !== null;
  }

  /** Shows the slides from one of them on. "kwe_onStartSlideShow" gives the show to who has the screen. */
  async kwe_startSlideShow(index = 0): Promise<void> {
    const { SlideShow } = await import('../show/SlideShow.ts');
    const { presentation } = this;
    if (!presentation?.Slides.length || this.show) return;
    this.kwe_enableKeyEvents(false);
    this.show = new SlideShow(presentation, index, {
      onSlide: () => this.sendEvent('kwe_onShownSlide'),
      onEnd: () => this.kwe_endSlideShow(),
      onAddress: (address) => this.sendEvent('kwe_onHyperlinkClick', address),
    });
    this.sendEvent('kwe_onStartSlideShow', this.show);
  }

  /** Ends the show: the slide that it had reached is the current one. */
  kwe_endSlideShow(): void {
    const { show } = this;
    if (!show) return;
    this.show = null;
    this.sendEvent('kwe_onEndSlideShow');
    this.goToPage(show.index);
  }

  override kwe_canFormatText(): boolean {
    return this.kwe_canPickFormatting() && !areLetterless(this.presentation!);
  }
  override kwe_canPickFormatting(): boolean {
    return this.presentation?.hasTextOrDrawing() === true;
  }

  // Tables

  override getTableStyles(): CStyles | null {
    const { presentation } = this;
    if (presentation) addKnownTableStyles(presentation);
    return presentation?.globalTableStyles ?? null;
  }

  /** The table that the cursor is in, or the one that is selected. */
  private getTableFrame(): CGraphicFrame | null {
    const { presentation } = this;
    const text = presentation?.targetContent;
    const [selected] = presentation?.getGraphicController(presentation.CurPage)?.getSelectedArray() ?? [];
    const drawing = text ? drawingOfText(text.GetTopDocumentContent() as typeof text) : selected;
    return drawing instanceof CGraphicFrame ? drawing : null;
  }

  override selectInTable(kind: number): void {
    this.presentation?.enterSelectedTable();
    kwe_docs_api.prototype.selectInTable.call(this, kind);
  }

  override getTargetTable(): CTable | null {
    return kwe_docs_api.prototype.getTargetTable.call(this) ?? this.getTableFrame()?.graphicObject ?? null;
  }

  /** A selected table without a cursor in it is meant as a whole. */
  private inSelectedTable<Result>(run: () => Result): Result {
    const table = this.getTableFrame()?.graphicObject;
    const wasWhole = table?.ApplyToAll === true;
    table?.SetApplyToAll(!this.presentation?.targetContent);
    const result = run();
    table?.SetApplyToAll(wasWhole);
    return result;
  }

  override kwe_getTableProps(): CTableProp | null {
    const record = this.inSelectedTable(() => kwe_docs_api.prototype.kwe_getTableProps.call(this));
    const frame = this.getTableFrame();
    if (!record || !frame) return record;
    const { x: FrameX, y: FrameY, extX: FrameWidth, extY: FrameHeight } = frame;
    return Object.assign(record, {
      FrameX,
      FrameY,
      FrameWidth,
      FrameHeight,
      FrameLockAspect: frame.isLocked('noChangeAspect'),
    });
  }

  /** The drawing that the table is on a slide has its alternative text. */
  override kwe_getTableSettings(isWhole: boolean): CTableProp | null {
    const read = (): CTableProp | null => kwe_docs_api.prototype.kwe_getTableSettings.call(this, isWhole);
    const record = this.inSelectedTable(read);
    const { title, descr } = this.getTableFrame()?.getCNvProps() ?? {};
    return record && Object.assign(record, { Title: title ?? '', Description: descr ?? '' });
  }

  override tblApply(record: CTableProp): void {
    const frame = this.getTableFrame();
    const { Title, Description } = record;
    const ofTable = Object.assign(new CTableProp(), record, { Title: undefined, Description: undefined });
    this.presentation?.changeDrawings(historydescription_Document_EditTable, () => {
      this.inSelectedTable(() => kwe_docs_api.prototype.tblApply.call(this, ofTable));
      if (frame?.setFrameTransform(record) === false) this.presentation?.Check_GraphicFrameRowHeight(frame);
      if (Title !== undefined) frame?.getCNvProps()?.setTitle(Title);
      if (Description !== undefined) frame?.getCNvProps()?.setDescr(Description);
    });
  }

  // Texts

  override put_ListType(type: number, subtype: number): void {
    const isNone = subtype < 0 || type > 1;
    const place = Math.max(0, subtype - 1);
    const kind = type === 0 ? numbering_presentationnumfrmt_Char : (numbers[place] ?? numbers[0]!);
    this.presentation?.SetBullet(
      createBullet(isNone ? numbering_presentationnumfrmt_None : kind, bullets[place], place ? null : 'Arial'),
    );
  }
}
addMethods(kwe_slides_api, groups);
