/*
 * Lays out a content page by page and answers questions about the result: drawing, shifting,
 * frames, bounds and the page nearest to a point. Recalculate_Page makes a record with the first
 * and last element of a page, and the next page starts from the record before it, so pages must be
 * laid out in order. The other methods read these records and translate a page of the content into
 * a page of each element. Page numbers here count from the content's own first page, and
 * GetAbsolutePage turns them into those of the document.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { putLast } from '../../common/base/putLast.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { DRAW_COMMAND_CONTENT } from '../../common/graphics/constants.ts';
import type { ContentFrame, FloatLayer } from '../document/documentServices.ts';
import { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import { TextPage } from '../document/layout/DocumentPage.ts';
import type { TextWidths } from '../paragraph/items/CParagraphContentBase.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import {
  recalcresult_CurPage,
  recalcresult_NextElement,
  recalcresult_NextPage,
  recalcresult_NextSection,
  recalcresult_NextSection_Cur,
  recalcresult_PrevPage,
  recalcresult2_CurPage,
  recalcresult2_End,
  recalcresult2_NextPage,
  recalcresult2_NextSection,
  recalcresult2_NextSection_Cur,
  recalcresult2_PrevPage,
} from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CDocumentContent } from './CDocumentContent.ts';
import type { LineQuestion } from './contentOwner.ts';
import { type FlowEnd, layElements } from './flowLayout.ts';

/**
 * Used when there is no owner, section or document that could tell the size.
 */
const paper: ContentFrame = { X: 0, Y: 0, XLimit: 210, YLimit: 297 };
/**
 * Bounds how often one page is laid out before its result is taken as it is.
 */
const mostTries = 20;
/**
 * Makes new bounds for each call, so that callers never share one object.
 */
const nowhere = (): CDocumentBounds => new CDocumentBounds(0, 0, 0, 0);

/** The pages of a content, each on a page of what it stands in. */
export const contentPages = methodsOf<CDocumentContent>()({
  Set_StartPage(page: number): void {
    this.StartPage = page;
  },

  /** The page of the owner that this text's first page lies on. */
  GetRelativeStartPage(): number {
    return this.StartPage;
  },

  /** Leaves the first page empty: the text begins on the second one. */
  StartFromNewPage(): void {
    const { X, Y, XLimit, YLimit } = this;
    const empty = new TextPage(this);
    // An end of -1 marks a page without elements. Recalculate_Page raises it to 0 for page 1, so
    // the text starts there with its first element.
    empty.EndPos = -1;
    this.Pages = [empty];
    const first = this.Content[0];
    first?.Reset(X, Y, XLimit, YLimit, 0, 0, 1, 0, null);
    first?.StartFromNewPage();
  },

  Reset(x: number, y: number, xLimit: number, yLimit: number): void {
    this.X = x;
    this.Y = y;
    this.XLimit = xLimit;
    this.YLimit = yLimit;
    // The cursor's place goes to the same corner, as the old one belongs to the former frame.
    this.CurPos.X = x;
    this.CurPos.Y = y;
  },

  Reset_RecalculateCache(): void {
    // Only marks the elements as not laid out; the page records stay until they are replaced.
    for (const element of this.Content) element.SetIsRecalculated(false);
  },

  PrepareRecalculateObject(): void {
    // Both lists are indexed by the same page numbers, so they are emptied together.
    this.Pages = [];
    this.ClipInfo = [];
  },

  /** Lays out one page; gives what comes next. */
  Recalculate_Page(page: number, isStart = false): number {
    const previous = this.Pages[page - 1];
    // The first page has the frame given to Reset; later ones ask the owner for theirs.
    const frame = page === 0 ? this : this.GetColumnContentFrame(page, 0, null);
    const record = new TextPage(frame);
    putLast(this.Pages, page, record);
    // In the next column of a page, what hangs from the text of the column before stays.
    const index = this.GetAbsolutePage(page);
    if (isStart && (page === 0 || this.GetAbsolutePage(page - 1) !== index))
      this.getFloatLayer()?.resetDrawingArrays(index, this);
    // Starts with the element that ended the page before, not the one after it, because that
    // element may go on here. If page 0 ended with element 3, page 1 starts with element 3 again.
    const start = Math.max(0, previous?.EndPos ?? 0);
    const place = {
      X: frame.X,
      Y: frame.Y,
      XLimit: frame.XLimit,
      YLimit: frame.YLimit,
      page,
      column: 0,
      columnsCount: 1,
      section: 0,
      sectPr: null,
      isContinued: page > 0,
    };
    record.Pos = start;
    // The text of the document lays out a column again, or goes back to the one before, with all that stands in it.
    const isInFlow = this.isDocumentFlow();
    let end: FlowEnd;
    let tries = 0;
    // Text outside the document flow settles a repeated layout itself, from the same start each
    // time and at most 20 times in all. Text in the flow leaves the loop after one pass and hands
    // the request to its caller.
    do end = layElements(this, place, start);
    while (!isInFlow && end.result & (recalcresult_CurPage | recalcresult_PrevPage) && ++tries < mostTries);
    // The layout may end behind the last element, which is no index of the content: with 4
    // elements a position of 4 becomes 3.
    record.EndPos = Math.min(end.position, this.Content.length - 1);
    record.Bounds.Bottom = end.bottom;
    this.SetIsRecalculated(true);
    // The layout gives a set of flags, and the first that matches here decides. Going back a page
    // therefore wins over repeating this one, and both win over going on.
    if (isInFlow && end.result & recalcresult_PrevPage) return recalcresult2_PrevPage;
    if (isInFlow && end.result & recalcresult_CurPage) return recalcresult2_CurPage;
    if (end.result & recalcresult_NextPage) return recalcresult2_NextPage;
    if (end.result & recalcresult_NextSection) return recalcresult2_NextSection;
    if (end.result & recalcresult_NextSection_Cur) return recalcresult2_NextSection_Cur;
    // The content is finished only if the layout got past its last element; in any other case a
    // further page is asked for.
    return end.result & recalcresult_NextElement ? recalcresult2_End : recalcresult2_NextPage;
  },

  /** Lays out everything, in a frame that holds it all. */
  RecalculateContent(width: number, height: number, startPage: number): number {
    this.Set_StartPage(startPage);
    this.Reset(0, 0, width, height);
    let page = 0;
    let result = this.Recalculate_Page(page, true);
    // Any result but the end leads to the next page, so the frame must have room for the text to
    // come to its end.
    while (result !== recalcresult2_End) result = this.Recalculate_Page(++page, true);
    return result;
  },

  GetSummaryHeight(): number {
    // Adds the heights of the laid out pages: 40 and 25 give 65.
    return this.Pages.reduce((sum, { Bounds }) => sum + Bounds.Bottom - Bounds.Top, 0);
  },

  Draw(page: number, graphics: CGraphicsBase): void {
    // The number may count from the owner's pages or from this content's. With a StartPage of 2,
    // page 3 is first looked up as own page 1, and only if there is none as own page 3.
    const record = this.Pages[page - this.StartPage] ?? this.Pages[page];
    const own = record ? this.Pages.indexOf(record) : -1;
    if (!record || own < 0) return;
    const clip = this.ClipInfo[own];
    // The clip is set in a saved state of the graphics, which is restored at the end under the
    // same condition, so that saving and restoring stay paired.
    if (clip) {
      graphics.SaveGrState();
      graphics.AddClipRect(clip.X0, clip.Y0, clip.X1 - clip.X0, clip.Y1 - clip.Y0);
    }
    graphics.Start_Command(DRAW_COMMAND_CONTENT);
    // Before the layout follows a change, there may be less text than it knew.
    for (let index = record.Pos; index <= record.EndPos && index < this.Content.length; index++)
      this.Content[index]!.Draw(this.private_GetElementPageIndex(index, own), graphics);
    graphics.End_Command();
    if (clip) graphics.RestoreGrState();
  },

  private_GetElementPageIndex(index: number, page: number, column = 0, columnsCount = 1): number {
    // An element counts its pages from the one it begins on, so a page of the content has to be
    // translated before an element is asked about it.
    return this.Content[index]!.GetElementPageIndex(page, column, columnsCount, 0);
  },

  Shift(page: number, dx: number, dy: number, isKeepingClip = false): void {
    const record = this.Pages[page];
    if (!this.IsRecalculated() || !record) return;
    record.Shift(dx, dy);
    const clip = this.ClipInfo[page];
    // With isKeepingClip the window stays where it is and the text moves beneath it.
    if (clip && !isKeepingClip)
      Object.assign(clip, { X0: clip.X0 + dx, X1: clip.X1 + dx, Y0: clip.Y0 + dy, Y1: clip.Y1 + dy });
    // Of an element that spans several pages, only the part on this page is moved.
    for (let index = record.Pos; index <= record.EndPos; index++)
      this.Content[index]!.Shift(this.private_GetElementPageIndex(index, page), dx, dy);
  },

  // Frames

  GetColumnContentFrame(page: number, _column: number, sectPr: SectPr | null): ContentFrame {
    const { X, Y, XLimit, YLimit } = this;
    // An owner that gives no frame gets the one of the first page for all later pages.
    return this.Parent?.Get_PageContentFrame?.(page, sectPr) ?? { X, Y, XLimit, YLimit };
  },

  pageOfSection(page: number): ContentFrame {
    const sectPr = this.Parent && this.LogicDocument?.getSectPrOfPage?.(this.GetAbsolutePage(page));
    return sectPr ? { X: 0, Y: 0, XLimit: sectPr.GetPageWidth(), YLimit: sectPr.GetPageHeight() } : paper;
  },

  Get_PageLimits(page: number): ContentFrame {
    const record = this.Pages[page];
    if (!record || !this.IsTableCellContent()) return this.pageOfSection(page);
    // Widens the text area by the cell's margins to the edges of the cell. An OriginX of 20 with a
    // left margin of 2 gives 18, and an OriginXLimit of 100 with a right margin of 2 gives 102. A
    // cell as owner must offer GetMargins.
    const { Left, Right, Top, Bottom } = this.Parent!.GetMargins!();
    return {
      X: record.OriginX - Left.W,
      XLimit: record.OriginXLimit + Right.W,
      Y: record.OriginY - Top.W,
      YLimit: Math.min(record.OriginYLimit, this.endOfExactCell()) + Bottom.W,
    };
  },

  /** Text is not broken in a row of exact height, but what is placed in its cells has no more room than it. */
  endOfExactCell(): number {
    return this.Parent?.endOfExactText?.() ?? Infinity;
  },

  Get_PageFields(page: number, isHdrFtr = false, _sectPr?: SectPr | null): ContentFrame {
    // Cells and shapes answer from their own laid out page, without margins. Other contents take
    // the fields of the document page they lie on.
    if (this.IsTableCellContent() || this.IsDrawingShape()) {
      const record = this.Pages[page];
      if (!record) return this.pageOfSection(page);
      const { X, Y, XLimit, YLimit } = record;
      return { X, Y, XLimit, YLimit: Math.min(YLimit, this.endOfExactCell()) };
    }
    const document = this.Parent ? this.LogicDocument : null;
    return document?.Get_PageFields?.(this.GetAbsolutePage(page), isHdrFtr) ?? paper;
  },

  getFloatLayer(): FloatLayer | null {
    // Without a document editor there is no layer, and callers then go on as if nothing floated.
    return this.LogicDocument?.IsDocumentEditor() ? (this.LogicDocument.getFloatLayer?.() ?? null) : null;
  },

  IsUseInnerWrap(): boolean {
    return !this.TurnOffInnerWrap;
  },

  CheckRange(...line: LineQuestion): WrapObstacle[] {
    const { Parent } = this;
    if (!Parent) return [];
    const [x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, own, isInner, isMathWrap] = line;
    // A block control leaves the question about its inside to its owner. The line goes up
    // unchanged, with its page still counted in this content, so this comes before the page is
    // made absolute.
    if (isInner && this.IsBlockLevelSdtContent() && Parent.CheckRange) return Parent.CheckRange(...line);
    if (isInner && !this.IsUseInnerWrap()) return [];
    const page = this.GetAbsolutePage(own);
    return (
      this.getFloatLayer()?.CheckRange(x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, page, [], this, isMathWrap) ?? []
    );
  },

  // Bounds

  /** The text with what floats in it. Of drawings that no text flows around, only those count that begin within a height. */
  Get_PageBounds(page: number, height?: number, isForced = false): CDocumentBounds {
    // A page outside the range is read as the nearest one: page 5 of 3 gives the last, a negative
    // one the first. With no pages at all, no record is found and the bounds are empty.
    const own = Math.max(0, Math.min(page, this.Pages.length - 1));
    const record = this.Pages[own];
    if (!this.IsRecalculated() || !record) return nowhere();
    // Headers, footers and block controls count only their text unless the caller insists on the
    // floats.
    if (!isForced && (this.IsHdrFtr() || this.IsBlockLevelSdtContent())) return record.Bounds;
    const bottom = this.bottomOfFloats(own, height);
    if (bottom <= record.Bounds.Bottom) return record.Bounds;
    // Works on a copy, because the record's own bounds must go on describing the text alone.
    const bounds = record.Bounds.Copy();
    bounds.Bottom = bottom;
    return bounds;
  },

  /** How far down the floating drawings and tables of a page reach that go with the text. */
  bottomOfFloats(page: number, height?: number): number {
    const { Pos, EndPos } = this.Pages[page]!;
    // Without a height no drawing begins above the limit, so those that no text flows around are
    // left out. With Y at 10 and a height of 50 the limit is 60: a drawing from 40 to 80 counts
    // down to 60, one that begins at 70 not at all.
    const limit = height === undefined ? -Infinity : this.Y + height;
    let bottom = -Infinity;
    for (let index = Pos; index <= EndPos; index++) {
      const element = this.Content[index]!;
      const own = this.private_GetElementPageIndex(index, page);
      if (element.IsTable() && !element.IsInline()) bottom = Math.max(bottom, element.Get_PageBounds(own).Bottom);
      if (!element.IsParagraph()) continue;
      for (const drawing of (element as Paragraph).Pages[own]?.Drawings ?? []) {
        // One that hangs from the lower edge would pull it down with it.
        if (!drawing.IsMoveWithTextVertically() || !drawing.IsLayoutInCell()) continue;
        // The distance kept below a drawing does not count as part of its reach.
        const end = drawing.Get_Bounds().Bottom - (drawing.Get_Distance().B ?? 0);
        if (drawing.Use_TextWrap() || drawing.IsForm()) bottom = Math.max(bottom, end);
        else if (drawing.Y < limit) bottom = Math.max(bottom, Math.min(end, limit));
      }
    }
    // Stays at minus infinity if nothing floats, which lets Get_PageBounds keep the bounds of the
    // text.
    return bottom;
  },

  GetContentBounds(page: number): CDocumentBounds {
    const record = this.Pages[page];
    // A page without elements has no boxes to join, and the code below needs at least one.
    if (!this.IsRecalculated() || !record || record.Pos > record.EndPos) return this.Get_PageBounds(page);
    const boxes = this.Content.slice(record.Pos, record.EndPos + 1).map((element, index) =>
      element.GetContentBounds(this.private_GetElementPageIndex(record.Pos + index, page)),
    );
    // Copied before the others are added, so that the box given by the first element is not
    // changed.
    const bounds = boxes[0]!.Copy();
    for (const box of boxes.slice(1)) bounds.Add(box);
    return bounds;
  },

  RecalculateMinMaxContentWidth(isRotated = false): TextWidths {
    const widths = this.Content.map((element) => element.RecalculateMinMaxContentWidth(isRotated));
    // Upright elements lie below each other, so the widest counts; rotated ones lie side by side,
    // so their widths add up. Minimums of 10 and 15 give 15 or, rotated, 25.
    const join = (first: number, second: number): number => (isRotated ? first + second : Math.max(first, second));
    return {
      Min: widths.reduce((sum, { Min }) => join(sum, Min), 0),
      Whole: widths.reduce((sum, { Whole }) => join(sum, Whole), 0),
      Max: widths.reduce((sum, { Max }) => join(sum, Max), 0),
    };
  },

  GetPageIndexByXYAndPageAbs(x: number, y: number, absolute: number): number {
    let nearest = 0;
    let least = Infinity;
    // Several own pages can lie on the same absolute page. The walk ends once the absolute number
    // is passed, which relies on these numbers not going down.
    for (let page = 0; page < this.Pages.length && this.GetAbsolutePage(page) <= absolute; page++) {
      if (this.GetAbsolutePage(page) !== absolute) continue;
      const { Left, Right, Top, Bottom } = this.Pages[page]!.Bounds;
      const across = Math.min(Math.abs(x - Left), Math.abs(x - Right));
      const down = Math.min(Math.abs(y - Top), Math.abs(y - Bottom));
      const isAcross = x > Left && x < Right;
      const isDown = y > Top && y < Bottom;
      if (isAcross && isDown) return page;
      // Beside or above the box only one direction counts; off a corner, the larger of the two.
      // For a box from 0,0 to 100,50 and the point 120,60 that is the larger of 20 and 10, so 20.
      const distance = isAcross ? down : isDown ? across : Math.max(across, down);
      // On equal distances the earlier page is kept. If no page lies on the absolute one, the
      // answer is 0.
      if (distance >= least) continue;
      least = distance;
      nearest = page;
    }
    return nearest;
  },

  IsEmptyPage(page: number): boolean {
    const record = this.Pages[page];
    // A page that is not laid out or holds no element counts as empty.
    if (!this.IsRecalculated() || !record || record.Pos > record.EndPos) return true;
    // Two or more elements make a page not empty, whatever is in them. A single one is asked about
    // its own part on the page.
    if (record.Pos < record.EndPos) return false;
    return this.Content[record.Pos]!.IsEmptyPage(this.private_GetElementPageIndex(record.Pos, page));
  },
});
