/*
 * Works out where a table stands on its pages, moves it there and answers questions about the
 * place. Reset stores the edges the table is given and may narrow or widen them before the layout
 * starts. Across, the place is computed straight into the page record. Down, a floating table is
 * first laid out in the text and then carried to its place, because alignment needs the finished
 * height. Both Shift and that last step go through moveLayout, which keeps the page record, row
 * records and cells in step. The offset corrections are shared by the placing and by the row
 * bounds.
 */
import { border_Single } from '../../common/base/codes/borders.ts';
import {
  align_Center,
  align_Right,
  c_oKweHAnchor,
  c_oKweVAnchor,
  document_compatibility_mode_Current,
  document_compatibility_mode_Word14,
} from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import { shareAcross, shareDown } from '../drawing/alignedShare.ts';
import { CFlowTable } from '../drawing/CFlowBase.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CTable } from './CTable.ts';

/**
 * A hair's breadth, added so that an edge that merely touches another is not taken for an overlap
 * at the next check.
 */
const near = 0.001;
/** Floating objects narrow a table when they reach so far over its edges. */
const reach = 3.2;
/** The height in which a table must find room to begin. */
const firstRow = 4;
/**
 * An upper bound on the steps downwards, so that the search ends even on a crowded page; the table
 * then stays at the last height tried.
 */
const mostObstacles = 20;
/**
 * Builds a new object for each call, since bounds are changed in place elsewhere and a shared one
 * would carry such changes along.
 */
const nowhere = (): CDocumentBounds => new CDocumentBounds(0, 0, 0, 0);

/** Where a floating table begins between two edges. Inside is left on the right-hand pages of an open book. */
function alignBetween(start: number, end: number, size: number, share: number): number {
  // A share of 0 puts the start edges together, 1 the end edges, 0.5 the middles. From 20 to 200
  // with a size of 100, 0.5 gives 20 + 0.5 × 80 = 60. If the size is larger than the room, the
  // free space is negative and the table sticks out over the start for shares above 0.
  return start + share * (end - start - size);
}

/** Where the table and its rows lie on the pages. */
export const tablePlaces = methodsOf<CTable>()({
  // Placing

  Reset(
    x: number,
    y: number,
    xLimit: number,
    yLimit: number,
    page: number,
    column = 0,
    columnsCount = 1,
    section = 0,
    sectPr: SectPr | null = null,
  ): void {
    // Keeps the left edge as it was given, while X may still be moved to the right by
    // private_CheckRangeOnReset.
    this.X_origin = x;
    this.X = x;
    this.Y = y + near;
    this.XLimit = xLimit;
    this.YLimit = yLimit;
    this.PageNum = page;
    this.ColumnNum = column;
    this.ColumnsCount = columnsCount;
    this.SectionNum = section;
    // The checks read the edges from the table itself, so they must come after the fields above
    // are set.
    this.private_CheckYLimitForFlowTableInHdrFtr();
    this.private_CalculateTableWidthRange();
    this.private_CheckRangeOnReset();
    // The section gets the edges as they were passed in, not the ones that the checks have
    // changed.
    this.ResetSection(x, y, xLimit, yLimit, page, section, sectPr);
  },

  /** A floating table in a header may reach down over the page. */
  private_CheckYLimitForFlowTableInHdrFtr(): void {
    if (this.IsInline() || !this.Parent?.IsHdrFtr()) return;
    // The limit can only grow here. Where no section is known, pageFrame hands back the table
    // itself and the limit stays as it is.
    this.YLimit = Math.max(this.YLimit, this.pageFrame(0).YLimit);
  },

  /** In older documents an inline table makes room for what floats over its edges. */
  private_CheckRangeOnReset(): void {
    const { Parent, LogicDocument: document, X: left, XLimit: right, Y } = this;
    const mode = document?.GetCompatibilityMode() ?? document_compatibility_mode_Current;
    if (!Parent || this.bPresentation || !this.IsInline() || mode > document_compatibility_mode_Word14) return;
    // Only a thin strip at the top of the table is probed; what floats lower down does not narrow
    // it.
    const ranges = Parent.CheckRange(left, Y, right, Y + near, Y, Y + near, left, right, this.GetRelativePage(0), true);
    // With edges at 20 and 190, a range from 10 to 22 moves the left edge to 22.001, and one from
    // 180 to 200 moves the right edge to 179.999. A range from 80 to 120 lies away from both edges
    // and changes nothing. Comparing with the current X and XLimit lets the range that reaches
    // farthest inwards win, in whatever order they come.
    for (const { X0, X1 } of ranges) {
      if (X0 < left + reach && X1 > this.X) this.X = X1 + near;
      if (X1 > right - reach && X0 < this.XLimit) this.XLimit = X0 - near;
    }
  },

  /** Unlike text, a table cannot part: it stands below what floats in its way. */
  moveBelowObstacles(): void {
    const { Parent } = this;
    // Needs the record of the first page with its X already set, because the width to keep free is
    // counted from there.
    const record = this.Pages[0]!;
    if (!Parent || !this.IsInline() || this.bPresentation) return;
    const [left, right] = [record.X, record.X + this.gridWidth()];
    for (let tries = 0; tries < mostObstacles; tries++) {
      const { Y } = record;
      const bottom = Y + firstRow;
      const page = this.GetRelativePage(0);
      // Ranges that only touch a side do not count. Asking for a lower edge below Y also makes
      // sure that each try moves the table down.
      const inside = Parent.CheckRange(left, Y, right, bottom, Y, bottom, left, right, page, true).filter(
        ({ X0, X1, Y1 }) => X0 < right - near && X1 > left + near && Y1 > Y,
      );
      if (!inside.length) return;
      // Goes to the nearest lower edge, so that no gap is skipped. With obstacles ending at 50 and
      // 80, the table tries 50.001 first and goes on to 80.001 only if the second one is still in
      // the way.
      record.Y = Math.min(...inside.map(({ Y1 }) => Y1)) + near;
      record.Bounds.Top = record.Y;
    }
  },

  /** The whole page that a page of the table lies on. */
  pageFrame(page: number): ContentFrame {
    const sectPr = this.LogicDocument?.getSectPrOfPage?.(this.GetAbsolutePage(page));
    // The table has the same four edge fields as a frame, so it can stand in for one.
    if (!sectPr) return this;
    return { X: 0, Y: 0, XLimit: sectPr.GetPageWidth(), YLimit: sectPr.GetPageHeight() };
  },

  /** The part of the page that the place of a floating table counts from. */
  anchorFrame(page: number, isText: boolean, isPage: boolean): ContentFrame {
    if (isText) return this.GetPageContentFrame(page);
    if (isPage) return this.pageFrame(page);
    // What is neither text nor page counts from the page fields of the document; the content frame
    // is the fallback when there is no document to ask.
    return this.LogicDocument?.Get_PageFields?.(this.GetAbsolutePage(page), false) ?? this.GetPageContentFrame(page);
  },

  /** The columns run from right to left. */
  isMirrored(): boolean {
    return this.Get_CompiledPr(false).TablePr.BidiVisual === true;
  },

  // Sets X and the side bounds of one page, from the grid width and the edges in its record. An
  // indent counts only where the table is not centred or set to the far side. With edges at 20 and
  // 190, a width of 100, corrections of −1.9 and 1.9 and an indent of 5, the table begins at 23.1
  // by default, at 55 when centred, and at 86.9 by default when mirrored.
  private_RecalculatePositionX(page: number): void {
    const record = this.Pages[page]!;
    const width = this.gridWidth();
    const left = this.GetTableOffsetCorrection();
    const right = this.GetRightTableOffsetCorrection();
    if (this.IsInline()) {
      const { TableInd = 0 } = this.Get_CompiledPr(false).TablePr;
      const Jc = this.getAlignment();
      const isMirrored = this.isMirrored();
      // In a mirrored table the sides change places: the default stands at the right edge with the
      // indent counting inwards, and align_Right leads to the left edge.
      if (isMirrored && Jc !== align_Center)
        record.X = Jc === align_Right ? record.X_origin + left : record.XLimit + right - width - TableInd;
      else if (Jc === align_Center) record.X = (record.X_origin + left + record.XLimit + right - width) / 2;
      else if (Jc === align_Right) record.X = record.XLimit + right - width;
      else record.X = record.X_origin + left + TableInd;
    } else {
      const { RelativeFrom, Align, Value } = this.PositionH;
      const isText = RelativeFrom === c_oKweHAnchor.Text;
      const { X, XLimit } = this.anchorFrame(page, isText, RelativeFrom === c_oKweHAnchor.Page);
      // Value has two meanings: with Align set it is a kind of alignment, otherwise a distance.
      // The share is therefore used only in the aligned case.
      const share = shareAcross(Value, this.isOnLeftHand(page));
      record.X = Align ? alignBetween(X, XLimit, width, share) : X + Value + left;
    }
    record.Bounds.Left = record.X;
    record.Bounds.Right = record.X + width;
  },

  /** A floating table is laid out where the text is, and then moved. */
  private_RecalculatePositionY(page: number): void {
    // Only the first page is carried to the anchor; the pages after it stay where the layout put
    // them.
    if (this.IsInline() || page > 0 || this.IsEmptyPage(page)) return;
    const { RelativeFrom, Align, Value } = this.PositionV;
    const record = this.Pages[page]!;
    const isText = RelativeFrom === c_oKweVAnchor.Text;
    const { Y, YLimit } = this.anchorFrame(page, isText, RelativeFrom === c_oKweVAnchor.Page);
    const share = shareDown(Value, this.isOnLeftHand(page));
    // Against the text there is no height to align within, so an aligned table begins at the top
    // of the frame. Elsewhere, a height of 50 at the bottom of a frame from 20 to 270 gives 220.
    // The height must be final by now.
    const top = !Align ? Y + Value : isText ? Y : alignBetween(Y, YLimit, record.Height, share);
    // moveLayout takes a distance, so the wanted top is turned into the difference from the
    // present one.
    this.moveLayout(page, 0, top - record.Y);
  },

  // Moving

  /** Moves one laid-out page of the table. */
  Shift(page: number, dx: number, dy: number): void {
    if (!this.Pages[page]) return;
    this.moveLayout(page, dx, dy);
    // The table's own edges describe its first page, so they move only with that one.
    if (page === 0) {
      this.X_origin += dx;
      this.X += dx;
      this.XLimit += dx;
      this.Y += dy;
      this.YLimit += dy;
    }
    if (this.IsInline() || this.bPresentation) return;
    // The float layer gets a new object made after the move, so that it is built from the new
    // place.
    this.LogicDocument?.getFloatLayer?.()?.updateFloatTable(new CFlowTable(this, this.PageNum + page));
  },

  // Moves whatever belongs to one page by the same distance, without a new layout. The page must
  // exist. Row records hold heights only, so dx reaches just the page record and the cells.
  moveLayout(page: number, dx: number, dy: number): void {
    const record = this.Pages[page]!;
    record.Shift(dx, dy);
    if (this.IsEmptyPage(page)) return;
    const header = this.HeaderInfo.Pages[page];
    // Repeated header rows are kept per page of the table, with cells that count from page 0 and
    // plain numbers in place of lists by page.
    if (header?.Draw) {
      for (const row of header.Rows)
        for (const cell of row.Content) if (!cell.IsMergedCell()) cell.ShiftCell(0, dx, dy);
      for (const info of header.RowsInfo) {
        info.Y += dy;
        info.TableRowsBottom += dy;
      }
    }
    // The entry at −1 lies outside the rows, so the loop below would miss it.
    this.TableRowsBottom[-1]![page]! += dy;
    for (let index = record.FirstRow; index <= record.LastRow; index++) {
      const info = this.RowsInfo[index]!;
      for (const [cellIndex, cell] of this.Content[index]!.Content.entries()) {
        // At the top of a page, a merged cell shows the text of the one that it continues.
        const isContinued = cell.IsMergedCell() && index === record.FirstRow;
        // Further down the page a merged cell is skipped, because its text moves with the cell it
        // continues; shifting it again would move the text twice.
        const shown = isContinued ? this.GetStartMergedCell(cellIndex, index) : cell.IsMergedCell() ? null : cell;
        // A cell counts its pages from the one on which its row starts. On page 2 of the table, a
        // cell of a row that starts on page 1 is shifted at its own page 1.
        if (shown) shown.ShiftCell(page - this.RowsInfo[shown.Row!.Index]!.StartPage, dx, dy);
      }
      // A row without a place on this page has no entry, and adding to undefined would leave NaN.
      if (info.Y[page] !== undefined) info.Y[page] += dy;
      const bottoms = this.TableRowsBottom[index]!;
      if (bottoms[page] !== undefined) bottoms[page] += dy;
    }
  },

  createFlowObject(absolutePage: number): CFlowTable {
    // A page without any part of the table gives −1, which the next line turns into the first
    // page.
    const page = this.Pages.findIndex((_, index) => this.GetAbsolutePage(index) === absolutePage);
    return new CFlowTable(this, this.PageNum + Math.max(0, page));
  },

  // Asking

  GetPagesCount(): number {
    return this.Pages.length;
  },
  Get_PageBounds(page: number): CDocumentBounds {
    return this.Pages[page]?.Bounds ?? nowhere();
  },
  GetPageBounds(page: number): CDocumentBounds {
    return this.Get_PageBounds(page);
  },
  // Follows the last element of the last cell in the last row, and gives null as soon as one of
  // these is missing.
  GetEndInfo(): CParagraphWholeEndInfo | null {
    return this.Content.at(-1)?.Content.at(-1)?.Content.Content.at(-1)?.GetEndInfo() ?? null;
  },
  IsUseInDocument(): boolean {
    return this.Parent?.IsUseInDocument?.(this.Id) ?? false;
  },
  Get_ParentTextTransform(): CMatrix | null {
    return this.Parent?.Get_ParentTextTransform?.() ?? null;
  },

  // All zeros mean that the row has no place on this page or that the layout is out of date.
  getRowBounds(row: number, page: number): CDocumentBounds {
    const record = this.Pages[page];
    const info = this.RowsInfo[row];
    const top = info?.Y[page];
    if (!this.IsRecalculated() || !record || !info || top === undefined) return nowhere();
    const left = record.X_origin + this.GetTableOffsetCorrection();
    return new CDocumentBounds(left + info.X0, top, left + info.X1, top + (info.H[page] ?? 0));
  },

  // The widest single line along the top of a row, or 0 if there is none. A merged cell counts
  // with the borders of the cell it continues, and each border is first settled against the
  // table's top border.
  Get_MaxTopBorder(index: number): number {
    const { Top: tableTop } = this.Get_TableBorders();
    const row = this.Content[index];
    if (!row) return 0;
    return row.Content.reduce((most, cell) => {
      const shown = cell.IsMergedCell() ? this.GetStartMergedCell(cell.Index, index) : cell;
      return (shown?.BorderInfo.Top ?? []).reduce((widest, border) => {
        const drawn = tableTop ? this.private_ResolveBordersConflict(border, tableTop, false, true) : border;
        return drawn.Value === border_Single ? Math.max(widest, drawn.Size ?? 0) : widest;
      }, most);
    }, 0);
  },

  /** How far the left edge of the table lies outside its indent. */
  GetTableOffsetCorrection(): number {
    // Negative, since the table reaches out to the left so that its text lines up with the edge: a
    // margin of 1.9 gives −1.9. When mirrored, the last cell of a row is the leftmost, hence the
    // other side.
    return this.usesOffsetCorrection() ? -this.edgeCorrection(this.isMirrored() ? 'Right' : 'Left') : 0;
  },
  GetRightTableOffsetCorrection(): number {
    return this.usesOffsetCorrection() ? this.edgeCorrection(this.isMirrored() ? 'Left' : 'Right') : 0;
  },

  /** From the edge of the table to the text of its outer cell. */
  edgeCorrection(side: 'Left' | 'Right'): number {
    // The first row alone decides, even if later rows have other margins.
    const row = this.Content[0];
    const cell = side === 'Left' ? row?.Content[0] : row?.Content.at(-1);
    if (!row || !cell) return 0;
    const margin = cell.GetMargins()[side].W;
    const own = cell.Get_Border(side === 'Left' ? 3 : 1);
    const outer = this.Get_TableBorders()[side];
    const spacing = row.Get_CellSpacing();
    // With spacing, the outer and own borders lie apart and everything adds up: 0.5 / 2 + 1 + 0.5
    // + 1.9 = 3.65.
    if (spacing !== null) return (outer?.GetWidth() ?? 0) / 2 + spacing + own.GetWidth() + margin;
    const border = outer ? this.private_ResolveBordersConflict(outer, own, true, false) : own;
    // Without spacing, the two borders become one that lies half inside the edge, so the larger of
    // that half and the margin counts.
    return border.IsNone() ? margin : Math.max((border.Size ?? 0) / 2, margin);
  },

  /** The last line of the table, beside which an empty paragraph with a section break stands. */
  GetLastRangeVisibleBounds(): Record<'X' | 'Y' | 'W' | 'H' | 'BaseLine' | 'XLimit', number> {
    const page = this.Pages.length - 1;
    const record = this.Pages[page];
    const row = record && this.Content[record.LastRow];
    const last = row?.Content.at(-1);
    if (!record || !row || !last) return { X: 0, Y: 0, W: 0, H: 0, BaseLine: 0, XLimit: 0 };
    const { X_cell_start, X_cell_end } = last.Metrics;
    const place = { X: record.X + X_cell_start, W: X_cell_end - X_cell_start, XLimit: record.XLimit };
    // The last page, counted from the page where the content of the last cell begins.
    const own = page - last.Content.GetRelativeStartPage();
    // Takes the first cell of the row whose content reaches this page; without one, the place
    // across is still told, but height and baseline are 0.
    const shown = row.Content.find((cell) => cell.PagesCount > own);
    if (!shown) return { ...place, Y: 0, H: 0, BaseLine: 0 };
    const info = this.RowsInfo[own > 0 ? record.FirstRow : record.LastRow]!;
    const offset = shown.Temp.Y_VAlign_offset[own] ?? 0;
    const H = info.H[page] ?? 0;
    const Y = (info.Y[page] ?? 0) + (info.TopDy[page] ?? 0) + last.GetMargins().Top.W + offset;
    return { ...place, Y, H, BaseLine: H };
  },
});
