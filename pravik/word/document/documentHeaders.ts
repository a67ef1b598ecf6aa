import { hdrftr_Footer, hdrftr_Header } from '../../common/base/codes/documentProperties.ts';
import { EvenAndOddHeaders } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import { CRunPageNum } from '../run/elements/CRunPageNum.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_Content, docpostype_Endnotes, docpostype_Footnotes, docpostype_HdrFtr } from './elementTypes.ts';

/** Below the end of any page. */
const belowPage = 100_000;

/** Headers and footers are made, found and left. */
export const documentHeaders = methodsOf<CDocument>()({
  /** The header or footer that a page shows. */
  getHdrFtrOfPage(type: number, page: number): CHeaderFooter | null {
    const { bFirst, bEven } = this.Get_SectionPageNumInfo(page);
    const { Header, Footer } = this.Get_SectionHdrFtr(page, bFirst, bEven);
    return (type === hdrftr_Header ? Header : Footer) as CHeaderFooter | null;
  },

  /** Makes the header or footer that a page needs; the first section has it, and so do all that have none. */
  Create_SectionHdrFtr(type: number, page: number): CHeaderFooter {
    const { bFirst, bEven } = this.Get_SectionPageNumInfo(page);
    const isFirst = bFirst && this.getSectPrOfPage(page).Get_TitlePage();
    return this.createHdrFtr(this.SectionsInfo.GetSectPrByIndex(0)!, type, isFirst, bEven && EvenAndOddHeaders);
  },

  createHdrFtr(sectPr: SectPr, type: number, isFirst: boolean, isEven: boolean): CHeaderFooter {
    const made = new CHeaderFooter(this.HdrFtr, this, this.DrawingDocument, type);
    sectPr.Set_HdrFtr(type === hdrftr_Header, isFirst, isEven, made);
    return made;
  },

  Document_AddPageNum(type: number, align: number): void {
    if (type >= 0) {
      const edited = this.CurPos.Type === docpostype_HdrFtr ? this.HdrFtr.Get_CurPage() : -1;
      this.RemoveSelection();
      this.Create_HdrFtrWidthPageNum(edited >= 0 ? edited : this.CurPage, type, align);
    } else this.onTarget('AddToParagraph', new CRunPageNum());
    this.UpdateInterface();
  },

  Create_HdrFtrWidthPageNum(page: number, type: number, align: number): void {
    const shown = this.getHdrFtrOfPage(type, page) ?? this.Create_SectionHdrFtr(type, page);
    shown.AddPageNum(align);
    this.Recalculate();
  },

  /** Returns to the text: to the edge of the page next to what was edited, or to the start of the document. */
  EndHdrFtrEditing(isStayingOnPage = false): void {
    if (this.CurPos.Type !== docpostype_HdrFtr) return;
    const edited = this.HdrFtr.CurHdrFtr;
    this.enterContent(this, docpostype_Content);
    if (edited && isStayingOnPage)
      this.MoveCursorToXY(0, edited.Type === hdrftr_Footer ? belowPage : 0, false, true, this.CurPage);
    else this.mainText('MoveCursorToStartPos', false);
    this.Redraw(-1, -1);
    this.UpdateRulers();
    this.UpdateInterface();
    this.UpdateSelection();
  },

  EndFootnotesEditing(): void {
    this.leaveNotes(docpostype_Footnotes);
  },
  EndEndnotesEditing(): void {
    this.leaveNotes(docpostype_Endnotes);
  },

  /** Returns from the notes to the text, where the cursor was before. */
  leaveNotes(type: number): void {
    if (this.CurPos.Type !== type) return;
    this.enterContent(this, docpostype_Content);
    this.UpdateRulers();
    this.UpdateInterface();
    this.UpdateSelection();
  },

  /** The watermark of the current page, or those of the whole document. */
  GetWatermark(isOfAllSections = false): ParaDrawing | null | ParaDrawing[] {
    if (isOfAllSections) {
      const found: ParaDrawing[] = [];
      this.SectionsInfo.forEachHdrFtr((headerFooter) => {
        const watermark = (headerFooter as CHeaderFooter).FindWatermark();
        if (watermark) found.push(watermark);
      });
      return found;
    }
    const header = this.Pages[this.CurPage]
      ? this.getHdrFtrOfPage(hdrftr_Header, this.CurPage)
      : (this.SectionsInfo.GetSectPrByIndex(0)!.HeaderDefault as CHeaderFooter | null);
    return header?.FindWatermark() ?? null;
  },

  GetHeaderForWatermark(): CHeaderFooter {
    const { CurPage } = this;
    if (this.Pages[CurPage])
      return this.getHdrFtrOfPage(hdrftr_Header, CurPage) ?? this.Create_SectionHdrFtr(hdrftr_Header, CurPage);
    const first = this.SectionsInfo.GetSectPrByIndex(0)!;
    return (first.HeaderDefault as CHeaderFooter | null) ?? this.createHdrFtr(first, hdrftr_Header, false, false);
  },
});
