import { hdrftr_Footer, hdrftr_Header } from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import {
  CKweWatermarkProperties,
  c_oKweWatermarkType,
} from '../../../common/format/interface/CKweWatermarkProperties.ts';
import { docpostype_HdrFtr } from '../../document/elementTypes.ts';
import type { PressedMargin } from '../../document/pointer/Press.ts';
import { watermarkFont } from '../../drawing/watermark.ts';
import type { HeaderFooterProps } from '../../headers-footers/CHeaderFooterController.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Headers and footers. Lengths are millimetres. */
export const headersApi = methodsOf<kwe_docs_api>()({
  /** The header or footer with the cursor; null elsewhere. */
  kwe_GetHdrFtrProps(): HeaderFooterProps | null {
    const { logicDocument: document } = this;
    return document?.GetDocPosType() === docpostype_HdrFtr ? document.HdrFtr.Get_Props() : null;
  },
  /** The margin where the last press of the right button has asked for a menu. */
  kwe_GetPressedMargin(): PressedMargin | null {
    return this.logicDocument?.press.margin ?? null;
  },
  /** Takes the cursor into the header or footer of a page, by itself the current one; one is made where there is none. */
  kwe_EditHdrFtr(isHeader: boolean, page?: number): void {
    const { logicDocument: document } = this;
    if (!document?.enterHdrFtr(isHeader ? hdrftr_Header : hdrftr_Footer, page ?? document.CurPage)) return;
    document.onTarget('MoveCursorToStartPos', false);
    document.afterMove(true);
  },
  /** Whether there was another one in that direction. */
  kwe_GotoHdrFtr(isNext: boolean): boolean {
    const { logicDocument: document } = this;
    if (!document?.goToHdrFtr(isNext) || !document.afterMove(true)) return false;
    // Its edge of the page is seen whole, away from what stands over the pages meanwhile.
    const { CurPage: page } = document;
    if (document.HdrFtr.Get_Props()?.Type === hdrftr_Header) this.WordControl.GoToPage(page);
    else this.WordControl.ScrollToAbsolutePosition(0, document.Pages[page]!.Height, page, true);
    return true;
  },
  kwe_EndHdrFtrEditing(): void {
    this.logicDocument?.EndHdrFtrEditing(true);
  },

  kwe_SetHdrFtrFirstPage(isDifferent: boolean): void {
    this.logicDocument?.Document_SetHdrFtrFirstPage(isDifferent);
  },
  kwe_SetHdrFtrEvenAndOdd(isDifferent: boolean): void {
    this.logicDocument?.Document_SetHdrFtrEvenAndOddHeaders(isDifferent);
  },
  kwe_SetHdrFtrLink(isLinked: boolean): void {
    this.logicDocument?.Document_SetHdrFtrLink(isLinked);
  },
  /** From the edge of the page to the header or footer with the cursor. */
  kwe_SetHdrFtrDistance(distance: number): void {
    this.logicDocument?.Document_SetHdrFtrDistance(distance);
  },
  /** Takes away what the current page shows; by itself the header or footer with the cursor. */
  kwe_RemoveHdrFtr(isHeader?: boolean): void {
    const { logicDocument: document } = this;
    document?.RemoveHdrFtr(document.CurPage, isHeader ?? this.kwe_GetHdrFtrProps()?.Type === hdrftr_Header);
  },

  /** The watermark of the current page. */
  kwe_GetWatermarkProps(): CKweWatermarkProperties {
    return this.logicDocument?.getWatermarkProps() ?? new CKweWatermarkProperties();
  },
  /** Puts a watermark behind the text of all pages, once its font is there; one of the type `None` takes it away. */
  kwe_SetWatermarkProps(props: CKweWatermarkProperties): void {
    // Its letters are measured to fill the page.
    const fonts = props.Type === c_oKweWatermarkType.Text ? [props.TextPr?.FontFamily?.Name || watermarkFont] : [];
    this.runWithFonts(fonts, () => this.logicDocument?.setWatermark(props));
  },
});
