/*
 * Mixes into a table cell the methods that answer where it lies and that pass its changes on.
 * Set_Metrics fills the Metrics record, from which the page bounds and the counts of merged rows
 * are worked out, so these answers depend on it having been called. The cell's layout can be
 * swapped out: it is saved, fresh records are prepared, another layout is made in them, and the
 * saved one is loaded back. Changes run the other way, from the cell up to its row or table. A
 * cell without a row or table gets an empty answer from the lookups instead of an error.
 */
import { tbllayout_AutoFit } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { SavedContentLayout } from '../../content/contentSavedLayout.ts';
import type { BlockElement, ContentFrame } from '../../document/documentServices.ts';
import { CDocumentBounds } from '../../document/layout/CDocumentBounds.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import {
  type CellBorders,
  type CellFrames,
  type CellInfo,
  newCellBorders,
  newCellFrames,
  newCellInfo,
} from '../tableRecords.ts';
import type { CTableCell } from './CTableCell.ts';

/** The layout of a cell, kept while another takes its place. */
export interface CellLayout {
  BorderInfo: CellBorders;
  Metrics: CellInfo;
  Temp: CellFrames;
  PagesCount: number;
  Text: SavedContentLayout;
}

/**
 * Makes new bounds at each call, so a caller that alters its result does not change another's.
 */
const nowhere = (): CDocumentBounds => new CDocumentBounds(0, 0, 0, 0);

/** Where a cell is: on the grid, on its pages, and between its neighbours. */
export const cellPlaces = methodsOf<CTableCell>()({
  Set_Metrics(
    StartGridCol: number,
    X_grid_start: number,
    X_grid_end: number,
    X_cell_start: number,
    X_cell_end: number,
    X_content_start: number,
    X_content_end: number,
  ): void {
    // The record is written in place, so whoever else holds this same object sees the new numbers
    // too.
    const { Metrics } = this;
    Metrics.StartGridCol = StartGridCol;
    Metrics.X_grid_start = X_grid_start;
    Metrics.X_grid_end = X_grid_end;
    Metrics.X_cell_start = X_cell_start;
    Metrics.X_cell_end = X_cell_end;
    Metrics.X_content_start = X_content_start;
    Metrics.X_content_end = X_content_end;
  },

  // Pages

  /** The frame in which the text goes on on a later page of the table. */
  frameOfPage(page: number): ContentFrame {
    const table = this.GetTable();
    if (!table || !this.Row) return { X: 0, Y: 0, XLimit: 0, YLimit: 0 };
    return table.GetCellPageContentFrame(page, this.Row.Index, this.Index);
  },

  /** Where the text of a cell of exact height should end; infinite for others. */
  endOfExactText(): number {
    const table = this.GetTable();
    const record = this.Content.Pages[0];
    if (!table || !this.Row || !record) return Infinity;
    const { Index } = this.Row;
    const count = table.Internal_GetVertMergeCount(Index, this.Metrics.StartGridCol, this.GetGridSpan());
    // A count below 1 still leaves the cell's own row. With Index 2 and a count of 3, rows 2, 3
    // and 4 are taken.
    const rows = table.Content.slice(Index, Index + Math.max(count, 1));
    // One merged row without an exact height is enough to lift the limit, since that row can grow
    // with the text.
    if (!rows.every((row) => table.isExact(row))) return Infinity;
    const { Top, Bottom } = this.GetMargins();
    // With OriginY 50, margins of 1 and 1 and two rows of 10, the sum starts at 48 and ends at 68.
    return rows.reduce((end, row) => end + row.Get_Height().Value, record.OriginY - Top.W - Bottom.W);
  },

  /** The pages of the table on which the cell lies, of those that share an absolute page. */
  GetCurPageByAbsolutePage(absolute: number): number[] {
    const info = this.GetTable()?.RowsInfo[this.GetRowIndex()];
    if (!info) return [];
    // Pages of the content count from the row's first page: with StartPage 2, content pages 0, 1
    // and 2 are table pages 2, 3 and 4.
    const pages = this.Content.Pages.map((_, index) => info.StartPage + index);
    return pages.filter((page) => this.GetAbsolutePage(page) === absolute);
  },

  // The box of the cell on one page, down to the end of the last row merged with it there. A page
  // on which its row has no height gives zero bounds.
  GetPageBounds(page: number): CDocumentBounds {
    const table = this.GetTable();
    const record = table?.Pages[page];
    const row = this.GetRowIndex();
    const info = table?.RowsInfo[row];
    if (!table || !record || !info?.Y[page] || !info.H[page]) return nowhere();
    const { StartGridCol, X_cell_start, X_cell_end } = this.Metrics;
    const count = table.private_GetVertMergeCountOnPage(page, row, StartGridCol, this.GetGridSpan());
    // The count includes the cell's own row, hence the -1: row 3 with a count of 2 ends in row 4.
    const last = table.RowsInfo[row + count - 1];
    if (count <= 0 || !last) return nowhere();
    const bottom = (last.Y[page] ?? 0) + (last.H[page] ?? 0);
    // Metrics are measured from the table's X on the page: with record.X 20 and X_cell_start 10,
    // the left side is at 30.
    return new CDocumentBounds(record.X + X_cell_start, info.Y[page], record.X + X_cell_end, bottom);
  },

  // Puts new records in place of the old ones instead of clearing them, so a layout saved just
  // before keeps its numbers.
  PrepareRecalculateObject(): void {
    this.BorderInfo = newCellBorders();
    this.Metrics = newCellInfo();
    this.Temp = newCellFrames();
    this.PagesCount = 1;
    this.Content.PrepareRecalculateObject();
  },

  // Hands over the records themselves, not copies. Call PrepareRecalculateObject before the next
  // layout, or Set_Metrics writes into the saved one.
  SaveRecalculateObject(): CellLayout {
    const { BorderInfo, Metrics, Temp, PagesCount, Content } = this;
    return { BorderInfo, Metrics, Temp, PagesCount, Text: Content.SaveRecalculateObject() };
  },

  // Text is split off because the content restores itself; the other four fields go straight back
  // onto the cell, which then shares them with the saved layout.
  LoadRecalculateObject({ Text, ...own }: CellLayout): void {
    Object.assign(this, own);
    this.Content.LoadRecalculateObject(Text);
  },

  // Neighbours

  IsLastTableCellInRow(isSelection: boolean): boolean {
    const { Row, Index } = this;
    if (!Row) return false;
    if (!isSelection) return Index === Row.Content.length - 1;
    // The cell itself need not be selected: it counts as last when no selected cell of its row has
    // a higher index. With cells 0 and 1 selected, that holds for 1 but not for 0.
    return !Row.Table.GetSelectionArray().some((place) => place.Row === Row.Index && place.Cell > Index);
  },

  GetLastElementInPrevCell(): BlockElement | null {
    const { Row, Prev } = this;
    if (!Row) return null;
    // The first cell of a later row gives null here, whereas GetPrevParagraph goes on to the row
    // above.
    if (this.Index === 0) return Row.Index === 0 ? Row.Table.Get_DocumentPrev() : null;
    return Prev?.Content.Content.at(-1) ?? null;
  },

  GetPrevParagraph(): Paragraph | null {
    const { Row } = this;
    if (!Row) return null;
    if (this.Index === 0 && Row.Index === 0) return Row.Table.GetPrevParagraph();
    // From the first cell of a row the search wraps to the last cell of the row above.
    const previous = this.Index > 0 ? Row.Content[this.Index - 1] : Row.Table.Content[Row.Index - 1]?.Content.at(-1);
    return previous?.Content.GetLastParagraph() ?? null;
  },

  // Changes

  Refresh_RecalcData(_change?: object): void {
    const table = this.GetTable();
    if (!table) return;
    table.RecalcInfo.RecalcBorders();
    this.Refresh_RecalcData2(0, 0);
  },

  /** The text of the cell has changed: its neighbours may get another width. */
  Refresh_RecalcData2(_index: number, page: number): void {
    const { Row } = this;
    const table = this.GetTable();
    // Comes before the check below, so that it also happens for a cell that has no row or table.
    this.forgetWidths();
    if (!Row || !table) return;
    if (table.Get_CompiledPr(false).TablePr.TableLayout === tbllayout_AutoFit) {
      // A missing parent, or one without pages, counts as not laid out. The table is then
      // refreshed from its start, and the row needs no notice of its own.
      const isLaidOut = ((table.Parent as { Pages?: readonly object[] } | null)?.Pages?.length ?? 0) > 0;
      if (!isLaidOut) {
        table.Refresh_RecalcData2(0);
        return;
      }
      // The grid is queued in addition to the row's refresh below, because new text may change
      // column widths beyond this row.
      History.Add_RecalcTableGrid(table.Id);
    }
    Row.Refresh_RecalcData2(this.Index, page);
  },
});
