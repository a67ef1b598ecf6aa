import type { kwe_CAdjustPrint } from '../../common/api/downloadOptions.ts';
import type { PrintedPage } from '../../common/api/printedPages.ts';
import { c_oKweClipboardDataFormat as formats } from '../../common/base/codes/clipboard.ts';
import { viewerPage } from '../../common/base/viewerPage.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import type { FontFiles } from '../../common/graphics/print/UsedFonts.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { Copier, CopySink } from '../../exchange/clipboard/types.ts';
import { kwe_slides_api } from '../../slide/api/kwe_slides_api.ts';
import type { ShownFiles } from '../../word/api/kwe_docs_api.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { FormData, GivenFormValue } from '../../word/forms/formsData.ts';
import { PageParts } from '../../word/view/PageParts.ts';
import { formFieldsOn, hasDrawings } from '../drawings/formFields.ts';
import { PdfWorker } from '../library/PdfWorker.ts';
import { CPDFDoc } from '../model/CPDFDoc.ts';
import type { CHtmlPage } from '../save/CHtmlPage.ts';
import { MarkTool } from '../view/MarkTool.ts';
import { PageTextCopier } from '../view/PageTextCopier.ts';

/** The drawings on the pages, as they are recorded for the converter, and the files that pages came from. */
export interface PdfParts {
  readonly drawings: { readonly data: Uint8Array; readonly fonts: FontFiles | null } | null;
  readonly sources: readonly Uint8Array[];
}

/** So many pages are looked through for fields before the document is shown. */
const firstPages = 10;

/** The editor of PDF files: the editor of texts with pages that stay as they are, and drawings over them. */
export class kwe_pdf_api extends kwe_slides_api {
  constructor(options: { 'id-view': string }) {
    super(options);
    this.WordControl.isFitToHeight = false;
    // Plans and maps are read from near.
    this.WordControl.pictures.parts = new PageParts(this.WordControl);
  }

  override isPdfEditor(): boolean {
    return true;
  }

  /** What people add stands behind what was signed. */
  protected override keepsSignatures(): boolean {
    return true;
  }

  get pdf(): CPDFDoc | null {
    return this.logicDocument as CDocument as CPDFDoc | null;
  }
  /** What shows the pages. */
  getDocumentRenderer(): CHtmlPage | null {
    return this.pdf?.Viewer ?? null;
  }

  // Opening

  protected override createDocument(): CPDFDoc {
    this.pdf?.close();
    return new CPDFDoc();
  }

  protected override async readDocument(document: CPDFDoc, bytes: Uint8Array): Promise<ShownFiles> {
    const { url } = this.document;
    const readAgain = async (file: number): Promise<Uint8Array> =>
      document.otherFiles[file - 1]?.slice() ?? new Uint8Array(await (await fetch(url)).arrayBuffer());
    await document.open(bytes, new PdfWorker(readAgain));
    if (document.hasForm) {
      const loading = document.loadFields().then(() => this.pdf === document && document.spreadFilled());
      // Whoever opens a form fills it in: that is known by its first pages.
      for (let page = 0; page < firstPages && !document.fields.length; page++)
        await document.loadFieldsOf({ file: 0, index: page });
      void loading;
    }
    return { fonts: [], pictures: [] };
  }

  override async loadBuilder(): Promise<() => Wrapper> {
    const [{ makeApi }] = await Promise.all([import('../builder/index.ts'), this.pdf?.loadFields()]);
    return makeApi;
  }

  // Pages are as broad as the view

  override zoomFitToWidth(): void {
    this.WordControl.isFitToHeight = false;
    this.WordControl.isWidthAsked = true;
    this.WordControl.fitToWidth();
  }

  // Saving

  override isDocumentModified(): boolean {
    return kwe_slides_api.prototype.isDocumentModified.call(this) || this.pdf?.fieldEditor.isChanged === true;
  }
  override kwe_undoAllChanges(): void {
    this.pdf?.fieldEditor.close(false);
    kwe_slides_api.prototype.kwe_undoAllChanges.call(this);
  }

  /** What was changed, for who makes the file of it. What is being typed counts, unless the person is to go on with it. */
  override kwe_getEditorBinary(isTypingLeft = false): Uint8Array {
    if (!isTypingLeft) this.kwe_finishTyping();
    return this.pdf?.Viewer.Save() ?? new Uint8Array();
  }

  kwe_getPdfParts(): PdfParts {
    const { savedPages: pages = [], chosenPages = null } = this.pdf?.Viewer ?? {};
    const sources = this.pdf?.otherFiles ?? [];
    if (!pages.some(hasDrawings)) return { drawings: null, sources };
    const renderer = new CDocumentRenderer();
    renderer.isPrintMode = true;
    renderer.printedPages = chosenPages;
    renderer.hiddenParts = new Set(pages.flatMap(formFieldsOn));
    // Those without drawings are there, too: links lead to any of them.
    for (const page of pages) {
      renderer.BeginPage(page.width, page.height);
      page.draw(renderer);
    }
    return { drawings: { data: renderer.Memory.GetDataUint8(), fonts: renderer.Fonts.getFiles() }, sources };
  }

  /** What was blacked out is gone from the file that somebody has now: no step back brings it up again. */
  override kwe_endHandingOver(place: object, isKept: boolean): void {
    kwe_slides_api.prototype.kwe_endHandingOver.call(this, place, isKept);
    if (!isKept || !this.pdf) return;
    if (this.pdf.appliedRedactsData.length) this.pdf.forgetSteps();
    if (this.pdf.redactMarks.length) this.sendEvent('kwe_onPdfMarksLeft');
  }

  /** The file itself is printed, or a part of it. */
  override kwe_Print(_signal: AbortSignal | null = null, print: kwe_CAdjustPrint | null = null): void {
    const viewer = this.getDocumentRenderer();
    if (!viewer) return;
    viewer.chosenPages = print?.pages ?? null;
    const end = (): void => {
      viewer.chosenPages = null;
    };
    void viewerPage()
      ?.printFile?.(viewer.chosenPages !== null)
      .finally(end);
  }

  override async kwe_getPrintedPages(): Promise<readonly PrintedPage[]> {
    const { pdf } = this;
    return (pdf?.pdfPages ?? []).map(({ width: Width, height: Height }, index) => ({
      Width,
      Height,
      draw(graphics) {
        graphics.isPrintMode = true;
        pdf!.DrawPage(index, graphics);
      },
    }));
  }

  // Filling in

  /** Whoever writes into a field goes on there. */
  override kwe_enableKeyEvents(isEnabled: boolean, isFocused = isEnabled): void {
    if (isEnabled && this.pdf?.fieldEditor.isOpen) return;
    kwe_slides_api.prototype.kwe_enableKeyEvents.call(this, isEnabled, isFocused);
  }

  override GetAllFormsData(): FormData[] {
    return this.pdf?.getFormsData() ?? [];
  }
  override async SetAllFormsData(entries: readonly GivenFormValue[]): Promise<boolean> {
    await this.pdf?.loadFields();
    return Array.isArray(entries) && this.pdf?.setFormsData(entries) === true;
  }
  override async kwe_SendForm(): Promise<boolean> {
    const { pdf } = this;
    if (!pdf || this.isViewMode || !pdf.fieldEditor.close(true)) return false;
    const missing = pdf.getMissingField();
    if (missing) {
      pdf.goToField(missing);
      this.sendEvent('kwe_onFormsMissing', 1);
    } else this.sendEvent('kwe_onSubmitForm', this.GetAllFormsData());
    return missing === null;
  }
  /** Some files are there to be filled in alone. */
  override kwe_canLeaveFilling(): boolean {
    return this.document.permissions?.['edit'] !== false && kwe_slides_api.prototype.kwe_canLeaveFilling.call(this);
  }
  override kwe_ClearAllSpecialForms(): void {
    this.pdf?.clearFilling();
  }
  override kwe_finishTyping(): void {
    this.pdf?.fieldEditor.give();
    kwe_slides_api.prototype.kwe_finishTyping.call(this);
  }

  // Copying

  /** What pages say can be copied, but not taken away. */
  override getCopier(): Copier | null {
    const { pdf } = this;
    const text = pdf && !pdf.selection.isEmpty ? pdf.GetSelectedText(false) : null;
    return text ? new PageTextCopier(text) : kwe_slides_api.prototype.getCopier.call(this);
  }
  /** Of many pages, some may have to be read first. */
  override kwe_CheckCopy(sink: CopySink, kinds: number): boolean {
    const { pdf } = this;
    if (!pdf?.unreadPages(pdf.selection).length || !sink.pushLater)
      return kwe_slides_api.prototype.kwe_CheckCopy.call(this, sink, kinds);
    this.removeCopied = null;
    this.lastCopy = null;
    sink.pushData(formats.Text, '');
    const copy = pdf.readSelection(pdf.selection.clone()).then((text) => {
      return text ? { text, internal: '', getHtml: () => new PageTextCopier(text).getHtml() } : null;
    });
    sink.pushLater(copy);
    return true;
  }
  override kwe_canCut(): boolean {
    return this.kwe_canFormatText() && kwe_slides_api.prototype.kwe_canCut.call(this);
  }

  // Search

  override kwe_findText(settings: CSearchSettings, isForward = true): boolean {
    return this.pdf?.search.find(settings, isForward) ?? false;
  }
  override kwe_endFindText(): void {
    this.pdf?.search.end();
  }
  override kwe_SelectSearchElement(id: string): void {
    this.pdf?.search.select(Number(id));
  }
  override kwe_StartTextAroundSearch(): void {
    this.pdf?.search.startTexts();
  }
  override kwe_selectSearchingResults(isShown: boolean): void {
    const { pdf } = this;
    if (!pdf || pdf.search.isShown === isShown) return;
    pdf.search.isShown = isShown;
    pdf.Redraw();
  }
  kwe_markFoundText(isAll: boolean): void {
    void this.pdf?.search.mark(isAll);
  }
  /** What a page says can't be written anew. */
  override kwe_replaceText(): boolean {
    return false;
  }

  /** Pages have no show in which something could move. */
  override kwe_canDrawMotionPath(): boolean {
    return false;
  }

  /** PDF files are signed in another way. */
  override kwe_canSign(): boolean {
    return false;
  }

  // Remarks

  /** Whether there are words that somebody could say something of, or a remark that was pressed. */
  kwe_canRemark(): boolean {
    const { pdf } = this;
    return pdf !== null && !this.isViewMode && (!pdf.selection.isEmpty || pdf.getCurrentRemark() !== null);
  }
  /** What is said there already, alone and with its author; null for words without a remark. Those of others are answered. */
  kwe_getRemark(): { text: string; said: string; isOwn: boolean } | null {
    const remark = this.pdf?.getCurrentRemark();
    return remark ? { text: remark.text, said: remark.said, isOwn: remark.author === this.ownName } : null;
  }
  private get ownName(): string {
    return this.document.user?.name ?? '';
  }
  /** Says it otherwise, answers it, or marks the words and says it; null takes the remark away. */
  async kwe_setRemark(text: string | null): Promise<void> {
    await this.pdf?.readSelectedLetters();
    this.pdf?.changeRemark(text, this.ownName);
  }

  // Black out

  /** One finger draws while there is something to draw. */
  override get isStartAddShape(): boolean {
    return this.pdf?.pointerMode instanceof MarkTool || super.isStartAddShape;
  }

  /** Gives the person what marks areas, or puts it away. "kwe_onPdfMarking" (isOn) tells when it is done. */
  kwe_setMarking(isOn: boolean): void {
    const { pdf } = this;
    if (!pdf) return;
    pdf.pointerMode?.cancel();
    if (isOn && !this.isViewMode) pdf.pointerMode = new MarkTool(pdf, () => this.sendEvent('kwe_onPdfMarking', false));
    this.sendEvent('kwe_onPdfMarking', pdf.pointerMode !== null);
  }
}
