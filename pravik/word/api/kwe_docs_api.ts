import { c_oKweFileType, type kwe_CDownloadOptions } from '../../common/api/downloadOptions.ts';
import { EditorApiBase, type OpenedDocument, viewerPage } from '../../common/api/EditorApiBase.ts';
import { resetIds, setCheckSymbols, setHistory } from '../../common/base/globals.ts';
import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { InitBrowserInputContext } from '../../common/view/input/InitBrowserInputContext.ts';
import type { EditorKeyEvent, TextInputApi } from '../../common/view/input/types.ts';
import { c_oEditorId } from '../../common/xml/XmlWriterContext.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { CDocument } from '../document/CDocument.ts';
import { caretId } from '../view/Caret.ts';
import { CEditorPage, type ViewApi, viewId } from '../view/CEditorPage.ts';

/** The editor of text documents, as its page, the viewer and plug-ins use it. */
export class kwe_docs_api extends EditorApiBase implements ViewApi, TextInputApi {
  readonly editorId = c_oEditorId.Word;
  readonly WordControl: CEditorPage;
  ShowParaMarks = false;

  constructor(options: { 'id-view': string }) {
    super(options);
    this.WordControl = new CEditorPage(this, options['id-view']);
    InitBrowserInputContext(this, caretId, viewId);
  }

  get isMobileVersion(): boolean {
    return matchMedia('(pointer: coarse)').matches && !matchMedia('(any-pointer: fine)').matches;
  }

  /** The open document, or null. */
  get logicDocument(): CDocument | null {
    return this.WordControl.m_oLogicDocument;
  }

  protected async openBinary(bytes: Uint8Array): Promise<void> {
    resetIds();
    const document = new CDocument();
    setHistory(new CHistory(document));
    // What is read asks for the fonts of its characters.
    setCheckSymbols(true);
    try {
      new BinaryFileReader(document).Read(bytes);
    } finally {
      setCheckSymbols(false);
    }
    await this.loadFontsOf(document);
    document.DrawingDocument = this.WordControl.m_oDrawingDocument;
    this.WordControl.m_oLogicDocument = document;
    document.RecalculateFromStart();
    this.WordControl.fitToWidth();
    document.MoveCursorToStartOfDocument();
  }

  private loadFontsOf(document: CDocument): Promise<void> {
    const fonts: Record<string, { Name: string }> = {};
    document.Document_CreateFontMap(fonts);
    const names = new Set(Object.values(fonts).map(({ Name }) => Name));
    FontPickerByCharacter.extendFonts([...names].map((name) => new CFont(name)));
    return new Promise((resolve) => FontPickerByCharacter.loadFonts(null, () => resolve()));
  }

  // The view

  Resize(): void {
    this.WordControl.OnResize();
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
    this.WordControl.fitToWidth();
  }
  goToPage(index: number): void {
    this.WordControl.GoToPage(index);
  }
  kwe_getPageCount(): number {
    return this.logicDocument?.Pages.length ?? 0;
  }

  // Search

  /** Finds a text and goes to the next place; answers whether there is one. */
  kwe_findText(settings: CSearchSettings, isForward = true): boolean {
    const { logicDocument: document } = this;
    if (!document) return false;
    const engine = document.Search(settings);
    engine.Selection = true;
    const id = document.GetSearchElementId(isForward);
    if (id === null) engine.SetCurrent(-1);
    else document.SelectSearchElement(id);
    return id !== null;
  }
  kwe_endFindText(): void {
    this.logicDocument?.ClearSearch();
  }
  kwe_SelectSearchElement(id: string): void {
    this.logicDocument?.SelectSearchElement(id);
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
    const isReplaced = document.ReplaceSearchElement(text, isAll, engine.CurId < 0 ? null : String(engine.CurId));
    if (!isAll) this.kwe_findText(settings, true);
    return isReplaced;
  }

  // Other forms of the document

  /** Records every page; the viewer page makes the PDF. */
  private recordPages(): Uint8Array {
    const { logicDocument: document } = this;
    const renderer = new CDocumentRenderer();
    if (!document) return new Uint8Array();
    while (document.FullRecalc.Continue) document.step();
    for (const [index, { Width, Height }] of document.Pages.entries()) {
      renderer.BeginPage(Width, Height);
      document.DrawPage(index, renderer);
    }
    return renderer.Memory.GetDataUint8();
  }

  /** The document as it is now, in the binary that the editor opens. */
  kwe_getEditorBinary(): Uint8Array {
    const { logicDocument: document } = this;
    return document ? new BinaryFileWriter(document).GetResult() : new Uint8Array();
  }

  kwe_DownloadAs(options: kwe_CDownloadOptions): void {
    if (options.kwe_getFileType() === c_oKweFileType.PDF) this.kwe_Print();
  }
  kwe_Print(): void {
    viewerPage()?.printPdf?.({ data: this.recordPages() }, () => {});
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
    this.sendEvent('kwe_onKeyDown');
  }
  onKeyUp(): void {}
  EnterText(codePoints: readonly number[]): void {
    this.logicDocument?.EnterText(codePoints);
  }
  CorrectEnterText(removed: readonly number[], codePoints: readonly number[]): void {
    this.logicDocument?.CorrectEnterText(removed, codePoints);
  }
  Begin_CompositeInput(): void {
    this.logicDocument?.Begin_CompositeInput();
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

  Undo(): void {
    this.logicDocument?.Document_Undo();
  }
  Redo(): void {
    this.logicDocument?.Document_Redo();
  }

  // What may be done

  isRestrictionView(): boolean {
    return this.isViewMode;
  }
  canEnterText(): boolean {
    return !this.isViewMode;
  }
  isRestrictionForms(): boolean {
    return false;
  }
  isInkDrawerOn(): boolean {
    return false;
  }
}

export type { OpenedDocument };
