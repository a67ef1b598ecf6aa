import { hdrftr_Footer, hdrftr_Header } from '../../../common/base/codes/binary/documentProperties.ts';
import {
  historydescription_Document_AddHdrFtr,
  historydescription_Document_ChangeHdrFtr,
  historydescription_Document_RemoveHdrFtr,
  historydescription_Document_SetHdrFtrBounds,
} from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_HdrFtr } from '../../../common/base/codes/lockChecks.ts';
import { EvenAndOddHeaders } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { TextStepCode } from '../../../common/history/textSteps.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import { CHeaderFooter } from '../../headers-footers/CHeaderFooter.ts';
import { CRunPageNum } from '../../run/elements/CRunPageNum.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CDocument } from '../CDocument.ts';
import { ACTION_FLAGS } from '../DocumentAction.ts';
import { docpostype_Content, docpostype_Endnotes, docpostype_Footnotes, docpostype_HdrFtr } from '../elementTypes.ts';

/** Below the end of any page. */
const belowPage = 100_000;

const options = { changeType: changestype_HdrFtr };
/** Which of its headers or footers a section shows on a page. */
type Slot = readonly [isFirst: boolean, isEven: boolean];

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
    return this.createHdrFtr(this.SectionsInfo.GetSectPrByIndex(0)!, type, ...this.slotOfPage(page));
  },

  slotOfPage(page: number): Slot {
    const { bFirst, bEven } = this.Get_SectionPageNumInfo(page);
    return [bFirst && this.getSectPrOfPage(page).Get_TitlePage(), bEven && EvenAndOddHeaders];
  },

  createHdrFtr(sectPr: SectPr, type: number, isFirst: boolean, isEven: boolean): CHeaderFooter {
    const made = new CHeaderFooter(this.HdrFtr, this, this.DrawingDocument, type);
    sectPr.Set_HdrFtr(type === hdrftr_Header, isFirst, isEven, made);
    return made;
  },

  /** Takes the cursor into the header or footer of a page. Where there is none yet, one is made; false where that is refused. */
  enterHdrFtr(type: number, page: number): boolean {
    this.reachPage(page);
    if (!this.getHdrFtrOfPage(type, page)) {
      const make = (): void => void this.Create_SectionHdrFtr(type, page);
      if (!this.edit(historydescription_Document_AddHdrFtr, make, undefined, options)) return false;
      this.reachPage(page);
    }
    const shown = this.getHdrFtrOfPage(type, page)!;
    shown.Set_Page(page);
    shown.Set_CurrentElement(false, page);
    this.CurPage = page;
    return true;
  },

  /** Goes to the next header or footer, or back. Behind the last one, the other margin of its page gets one if it has none. */
  goToHdrFtr(isNext: boolean): boolean {
    const { HdrFtr } = this;
    if (isNext ? HdrFtr.GoTo_NextHdrFtr() : HdrFtr.GoTo_PrevHdrFtr()) return true;
    const isMissing = HdrFtr.CurHdrFtr?.IsHeader() === isNext;
    return isMissing && this.enterHdrFtr(isNext ? hdrftr_Footer : hdrftr_Header, HdrFtr.Get_CurPage());
  },

  /**
   * Changes the header or footer with the cursor, which goes on in the one that its page shows then: at its start, or at the
   * same place where that is a copy.
   */
  changeHdrFtr(
    description: TextStepCode,
    change: (section: SectPr, edited: CHeaderFooter, page: number) => void,
    isCopied = false,
  ): void {
    const edited = this.CurPos.Type === docpostype_HdrFtr ? this.HdrFtr.CurHdrFtr : null;
    const page = this.HdrFtr.Get_CurPage();
    this.reachPage(page);
    const section = this.Pages[page]?.GetFirstSectPr();
    if (!edited || !section) return;
    // Its drawings have others for copies.
    const place =
      isCopied && edited.Content.GetDocPosType() === docpostype_Content ? edited.Content.GetSelectionState() : null;
    const run = (): void => {
      change(section, edited, page);
      if (!this.getHdrFtrOfPage(edited.Type, page)) this.Create_SectionHdrFtr(edited.Type, page);
    };
    // The view stays: what was edited may be seen on other pages only.
    if (!this.edit(description, run, undefined, { ...options, flags: ACTION_FLAGS.UPDATEALL_RECALCULATE_NOSCROLL }))
      return;
    if (!this.enterHdrFtr(edited.Type, page)) return;
    const shown = this.HdrFtr.CurHdrFtr!;
    if (shown !== edited) {
      if (place) shown.Content.SetSelectionState(place);
      else this.onTarget('MoveCursorToStartPos', false);
    }
    this.UpdateRulers();
    this.UpdateInterface();
    this.UpdateSelection();
  },

  /** The first section has those that others take over. */
  fillFirstSection(...slot: Slot): void {
    const section = this.SectionsInfo.GetSectPrByIndex(0)!;
    for (const type of [hdrftr_Header, hdrftr_Footer])
      if (!section.GetHdrFtr(type === hdrftr_Header, ...slot)) this.createHdrFtr(section, type, ...slot);
  },

  /** The first page of the section with the cursor has a header and a footer of its own. */
  Document_SetHdrFtrFirstPage(isDifferent: boolean): void {
    this.changeHdrFtr(historydescription_Document_ChangeHdrFtr, (section) => {
      section.Set_TitlePage(isDifferent);
      if (isDifferent) this.fillFirstSection(true, false);
    });
  },

  /** Even pages have headers and footers of their own, in the whole document. */
  Document_SetHdrFtrEvenAndOddHeaders(isDifferent: boolean): void {
    this.changeHdrFtr(historydescription_Document_ChangeHdrFtr, () => {
      this.Set_DocumentEvenAndOddHeaders(isDifferent);
      if (isDifferent) this.fillFirstSection(false, true);
    });
  },

  /**
   * A section shows what the one before does, until it gets a header or footer of its own: that begins with what was shown
   * so far.
   */
  Document_SetHdrFtrLink(isLinked: boolean): void {
    const change = (section: SectPr, edited: CHeaderFooter, page: number): void => {
      if (this.SectionsInfo.Find(section) < 1) return;
      const slot = this.slotOfPage(page);
      if (isLinked) section.Set_HdrFtr(edited.IsHeader(), ...slot, null);
      else if (!section.GetHdrFtr(edited.IsHeader(), ...slot))
        this.createHdrFtr(section, edited.Type, ...slot).Content.fillWithCopies(edited.Content.Content, {
          CopyReviewPr: true,
        });
    };
    this.changeHdrFtr(historydescription_Document_ChangeHdrFtr, change, !isLinked);
  },

  /** From the edge of the page to its header or footer; by itself the one with the cursor. */
  Document_SetHdrFtrDistance(distance: number, isOfHeader?: boolean): void {
    const edited = this.CurPos.Type === docpostype_HdrFtr ? this.HdrFtr.CurHdrFtr : null;
    const isHeader = isOfHeader ?? edited?.IsHeader();
    const section = this.Pages[this.CurPage]?.GetFirstSectPr();
    if (isHeader === undefined || !section) return;
    const change = (): void => {
      if (isHeader) section.SetPageMarginHeader(distance);
      else section.SetPageMarginFooter(distance);
      this.UpdateRulers();
    };
    this.edit(historydescription_Document_SetHdrFtrBounds, change, undefined, options);
  },

  /** Takes away what a page shows. A later section keeps an empty one: else it would show that of the section before. */
  RemoveHdrFtr(page: number, isHeader: boolean): void {
    const shown = this.HdrFtr.GetHdrFtr(page, isHeader);
    if (!shown) return;
    const index = this.SectionsInfo.Find_ByHdrFtr(shown);
    const remove = (): void => {
      if (index !== 0) {
        shown.UpdateContentToDefaults();
        shown.Content.MoveCursorToStartPos(false);
        return;
      }
      if (shown === this.HdrFtr.CurHdrFtr) this.EndHdrFtrEditing(true);
      this.SectionsInfo.GetSectPrByIndex(0)!.RemoveHeader(shown);
    };
    this.edit(historydescription_Document_RemoveHdrFtr, remove, undefined, options);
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

  /** Goes back to the text from what stands at the edges of the page. */
  leaveToText(): void {
    const isInNote = [docpostype_Footnotes, docpostype_Endnotes].includes(this.CurPos.Type);
    this.EndHdrFtrEditing(true);
    this.EndFootnotesEditing();
    this.EndEndnotesEditing();
    if (isInNote) this.afterMove(true);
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
