import { methodsOf } from '../../../common/base/methods.ts';
import '../../../exchange/clipboard/index.ts';
import {
  c_oClipboardPastedFrom,
  c_oKweClipboardDataFormat as formats,
  c_oSpecialPasteProps as options,
  type SpecialPasteOption,
} from '../../../common/base/codes/clipboard.ts';
import { changestype_Paragraph_AddText } from '../../../common/base/codes/lockChecks.ts';
import type { PagePoint } from '../../../common/view/touch/types.ts';
import { CMarkdownConverter } from '../../../exchange/clipboard/CMarkdownConverter.ts';
import { CopyProcessor } from '../../../exchange/clipboard/CopyProcessor.ts';
import { g_specialPasteHelper, type SpecialPasteShowOptions } from '../../../exchange/clipboard/CSpecialPasteHelper.ts';
import { contentOfDrawings } from '../../../exchange/clipboard/contentOfDrawings.ts';
import { g_clipboardBase } from '../../../exchange/clipboard/g_clipboardBase.ts';
import { giveCopy } from '../../../exchange/clipboard/giveCopy.ts';
import { _getClassBinaryFromHtml, type InternalPayloads } from '../../../exchange/clipboard/internalData.ts';
import { PasteProcessor } from '../../../exchange/clipboard/PasteProcessor.ts';
import { pasteAsPicture } from '../../../exchange/clipboard/pictures/pasteAsPicture.ts';
import { SlideDrawingsCopier } from '../../../exchange/clipboard/slides/SlideDrawingsCopier.ts';
import { arePictures, type Copier, type CopySink, type PastedValue } from '../../../exchange/clipboard/types.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Copying and pasting. */
export const clipboardApi = methodsOf<kwe_docs_api>()({
  // What buttons and menus call

  /** Whether what is selected can be taken away. */
  kwe_canCut(): boolean {
    return !this.isViewMode;
  },
  Copy(): boolean {
    return g_clipboardBase.Button_Copy();
  },
  Cut(): boolean {
    return g_clipboardBase.Button_Cut();
  },
  Paste(): boolean {
    return g_clipboardBase.Button_Paste();
  },
  /** Pastes again what was pasted last, in another way. */
  kwe_SpecialPaste(option: SpecialPasteOption): void {
    const { logicDocument: document } = this;
    const undo = (): void => void document?.Document_Undo();
    if (document && option === options.picture)
      pasteAsPicture(
        document.getGraphicController(document.CurPage)?.getSelectedArray(),
        undo,
        () => new PasteProcessor(this, document),
      );
    else g_specialPasteHelper.Special_Paste_Start(option, undo);
  },

  isCopyEnabled(): boolean {
    return this.document.permissions?.copy !== false;
  },
  isCopyOutEnabled(): boolean {
    return this.document.permissions?.copyOut !== false;
  },

  /** The document, or what is selected of it, as text with marks or as HTML. */
  ConvertDocument(
    kind: string,
    htmlHeadings = false,
    base64img = false,
    demoteHeadings = false,
    renderHTMLTags = true,
  ): string {
    const { logicDocument: document } = this;
    if (!document?.IsDocumentEditor()) return 'Please, use this plugin with the Word document editor';
    const convertType = kind === 'html' ? 'html' : 'markdown';
    const config = { convertType, htmlHeadings, base64img, demoteHeadings, renderHTMLTags } as const;
    const converter = new CMarkdownConverter(config, document);
    return convertType === 'html' ? converter.DoHtml() : converter.DoMarkdown();
  },

  // What the clipboard calls

  /** What is selected: drawings, unless the cursor is in the text of one, or text. */
  getCopier(isCut = false): Copier | null {
    const document = this.logicDocument;
    const controller = document?.getGraphicController(document.CurPage);
    if (document && controller?.hasDrawings())
      return document.IsDocumentEditor()
        ? new CopyProcessor(document, contentOfDrawings(controller.getSelectedArray(), document), true)
        : new SlideDrawingsCopier(document, controller);
    if (!document?.IsSelectionUse() || document.IsSelectionEmpty()) return null;
    if (isCut) document.selectTakenFields();
    const copier = new CopyProcessor(document);
    return copier.isEmpty ? null : copier;
  },

  kwe_CheckCopy(sink: CopySink, kinds: number): boolean {
    const { logicDocument: document } = this;
    const copier = this.getCopier(sink.bCut);
    this.removeCopied = copier && (() => copier.remove());
    if (!document || !copier) return false;
    const data = giveCopy(copier, sink, kinds);
    this.lastCopy = { data, document, paste: copier.getAgain() };
    return true;
  },

  kwe_SelectionCut(): void {
    const { removeCopied } = this;
    this.removeCopied = null;
    removeCopied?.();
  },

  /** The data that this editor reads: that of its own kind. For others there is the HTML. */
  readableData({ base64FromWord, base64FromPresentation }: InternalPayloads): string | null {
    return this.logicDocument?.IsDocumentEditor() ? base64FromWord : base64FromPresentation;
  },
  kwe_canPasteInternal(data: string): boolean {
    return this.readableData(_getClassBinaryFromHtml(null, data)) !== null;
  },

  /** Slides take pictures and tables where there is no cursor, too. */
  canPaste(): boolean {
    const { logicDocument: document } = this;
    return document !== null && !this.isViewMode && (!document.IsDocumentEditor() || document.canEnterText());
  },

  kwe_PasteData(kind: number, data: PastedValue, frame?: HTMLIFrameElement | null, text?: string | null): void {
    const document = this.logicDocument;
    if (!document || document.IsSelectionLocked(changestype_Paragraph_AddText) || !this.canPaste()) return;
    if (!g_specialPasteHelper.specialPasteStart)
      g_specialPasteHelper.specialPasteData.repeat = () => this.kwe_PasteData(kind, data, frame, text);
    const processor = new PasteProcessor(this, document);
    if (arePictures(data)) processor.pastePictures([data].flat());
    else if (kind === formats.Text) processor.pasteText(String(data));
    else {
      // What comes from the frame of the paste is no object of this page's classes.
      const isHtml = kind === formats.HtmlElement;
      const payloads = isHtml
        ? _getClassBinaryFromHtml(data as HTMLElement)
        : _getClassBinaryFromHtml(null, data as string | Uint8Array);
      // Browsers leave out the labels of lists there, and have empty lines between paragraphs.
      if (payloads.base64FromWord ?? payloads.base64FromPresentation) processor.plainText = text ?? '';
      const own = this.readableData(payloads);
      const cell = isHtml ? this.cellAlone(data as HTMLElement, payloads, processor.isInCell()) : null;
      if (cell && !cell.childElementCount && cell.textContent) {
        processor.pasteText(cell.textContent.replace(/[ \t\r\n]+/g, ' ').trim());
        return;
      }
      const isRead =
        (own !== null && this.pasteOwnData(own, processor)) ||
        this.pasteOtherData(payloads, processor) ||
        (isHtml && processor.pasteHtml(cell ?? (data as HTMLElement)));
      if (!isRead && text) processor.pasteText(text);
    }
  },

  /**
   * One cell of a sheet is a word for a sentence, and no table in it. So is any other for the words of a cell. Selected cells are filled
   * with it.
   */
  cellAlone(body: HTMLElement, payloads: InternalPayloads, isInCell: boolean): HTMLElement | null {
    const document = this.logicDocument;
    const { length: count, 0: cell } = body.querySelectorAll<HTMLElement>('td, th');
    if (!cell || count > 1 || !document?.canEnterText()) return null;
    if (isInCell && document.onTarget('getCurrentTable')?.IsCellSelection()) return null;
    const isOfSheet = payloads.base64FromExcel !== null || g_clipboardBase.pastedFrom === c_oClipboardPastedFrom.Excel;
    const isForWords = isInCell && Object.values(payloads).every((own) => own === null);
    const isAll = (): boolean => body.innerText.trim() === cell.innerText.trim() && !body.querySelector('img');
    return isOfSheet || (isForWords && isAll()) ? cell : null;
  },

  /** What was copied from this document comes as it was, with its place in its list. */
  pasteOwnData(data: string, processor: PasteProcessor): boolean {
    const { lastCopy, logicDocument: document } = this;
    if (lastCopy?.document === document && lastCopy?.data.endsWith(data)) {
      lastCopy.paste(processor);
      return true;
    }
    return document?.IsDocumentEditor() ? processor.pasteDocumentData(data) : processor.pasteSlideData(data);
  },

  /** What the other editor wrote says more of drawings than HTML does. */
  pasteOtherData({ base64FromWord, base64FromPresentation }: InternalPayloads, processor: PasteProcessor): boolean {
    if (!this.logicDocument?.IsDocumentEditor())
      return base64FromWord !== null && processor.pasteDocumentOnSlide(base64FromWord);
    return base64FromPresentation !== null && processor.pasteSlideData(base64FromPresentation);
  },

  // The button with other ways to paste: the interface shows it

  lowerEndOfPaste(): { X: number; Y: number } {
    const [X = 0, Y = 0] = this.kwe_GetSelectionBounds()[2] ?? [];
    return { X, Y };
  },
  kwe_ShowSpecialPasteButton(info: SpecialPasteShowOptions): void {
    const { WordControl: view } = this;
    if (!info.origin) {
      const end = this.lowerEndOfPaste();
      const corner = view.toView(0, 0);
      info.origin = view.toPage(end.X - corner.X, end.Y - corner.Y);
    }
    const { X, Y, Page } = info.origin as PagePoint;
    const point = view.toWindow(X, Y, Page);
    info.place = view.toView(point.X, point.Y);
    this.sendEvent('kwe_onShowSpecialPasteOptions', info);
  },
  kwe_specialPasteShowButton(): boolean {
    const { buttonInfo } = g_specialPasteHelper;
    if (buttonInfo.isClean()) return false;
    this.kwe_ShowSpecialPasteButton(buttonInfo);
    return true;
  },
  kwe_hideSpecialPasteButton(): void {
    this.sendEvent('kwe_onHideSpecialPasteOptions');
  },
});
