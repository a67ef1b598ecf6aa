/*
 * Keeps a table's rows in order and sets, accepts or rejects the tracked change of its properties.
 * Adding or removing a row updates the history, the row list and the two layout lists that run
 * parallel to it, then relinks the neighbours and ends in one shared follow-up that checks the
 * current cell and updates the grid. Accepting drops the records of earlier formatting. Rejecting
 * restores that formatting first, then the old grid, then the cells that had been taken in, and
 * finally fits spans and grid to each other, since each step counts columns left by the one
 * before.
 */
import { tblwidth_Mm, vmerge_Restart } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { CTableOwnPr } from '../../common/formatting/table/CTableOwnPr.ts';
import { controlsBetween, surround } from '../controls/ControlAround.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from './CTable.ts';
import { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import { CChangesTableAddRow, CChangesTablePrChange, CChangesTableRemoveRow } from './tableChanges.ts';
import { CTableRowsInfo } from './tableRecords.ts';
import { takenSpans } from './takenTexts.ts';

/**
 * The empty side of a history entry: the state before a change is recorded, and the state after
 * its record is removed.
 */
const none = { PrChange: undefined, ReviewInfo: undefined };

/** The list of rows, and the tracked change of the table's properties. */
export const tableRows = methodsOf<CTable>()({
  // Rows before `start` keep their index, but the one just before it gets a new `Next`. When the
  // last row has been removed, `start` equals the length, the loop does nothing, and only the line
  // after it cuts the link to the removed row.
  Internal_ReIndexing(start = 0): void {
    const { Content: rows } = this;
    for (let index = Math.max(0, start); index < rows.length; index++) {
      const row = rows[index]!;
      row.SetIndex(index);
      row.Prev = rows[index - 1] ?? null;
      row.Next = rows[index + 1] ?? null;
      if (row.Prev) row.Prev.Next = row;
    }
    const last = rows.at(-1);
    if (last) last.Next = null;
  },
  ReIndexing(start: number): void {
    this.Internal_ReIndexing(start);
  },

  // `given` is clamped, so −1 inserts at the top and a number past the end appends. Without
  // `isReIndexing` only the links to the neighbours are set; the rows behind keep their old
  // indexes until the caller runs `ReIndexing`.
  private_AddRow(given: number, cellCount: number, isReIndexing = true, newRow?: CTableRow | null): CTableRow {
    const { Content: rows } = this;
    const index = Math.max(0, Math.min(given, rows.length));
    const row = newRow ?? new CTableRow(this, cellCount);
    // Must run before the splice, while `rows[index]` is still the row that will follow the new
    // one. A row handed in is left as it is.
    if (!newRow) surround(row, controlsBetween(rows[index - 1], rows[index]));
    this.Rows++;
    History.Add(new CChangesTableAddRow(this, index, [row]));
    rows.splice(index, 0, row);
    // `TableRowsBottom` and `RowsInfo` are read by row index, so they need an entry at the same
    // place as `Content`.
    this.TableRowsBottom.splice(index, 0, {});
    this.RowsInfo.splice(index, 0, new CTableRowsInfo());
    if (isReIndexing) this.Internal_ReIndexing(index);
    else {
      row.Prev = rows[index - 1] ?? null;
      row.Next = rows[index + 1] ?? null;
      if (row.Prev) row.Prev.Next = row;
      if (row.Next) row.Next.Prev = row;
    }
    row.Table = this;
    this.afterRowsChange();
    return row;
  },

  /** A row that goes on in another table keeps its comments and the like. */
  private_RemoveRow(index: number, isMoved = false): void {
    const row = this.Content[index];
    // Also stops −1, with which the splices below would take out the last row.
    if (!row) return;
    if (!isMoved) {
      for (const [, below] of this.cellsOutOfRow(row)) below.SetVMerge(vmerge_Restart);
      row.PreDelete();
    }
    History.Add(new CChangesTableRemoveRow(this, index, [row]));
    this.Rows--;
    this.Content.splice(index, 1);
    this.TableRowsBottom.splice(index, 1);
    this.RowsInfo.splice(index, 1);
    this.Internal_ReIndexing(index);
    this.afterRowsChange();
  },

  /** Bands, and first and last rows, depend on where a row stands. */
  afterRowsChange(): void {
    this.Recalc_CompiledPr2();
    this.private_CheckCurCell();
    this.private_UpdateTableGrid();
    this.OnContentChange();
    this.updateTrackRevisions();
  },

  /** Removes the rows with selected cells; false when none is left. */
  Row_Remove2(): boolean {
    // True without a cell selection too, though nothing is removed then. The row numbers are
    // gathered before the selection is dropped, and removal runs from the bottom: with rows 1 and
    // 3 selected, 3 goes first, so 1 still means the same row.
    if (!this.IsCellSelection()) return true;
    const rows = new Set(this.GetSelectionArray(false).map(({ Row }) => Row));
    this.RemoveSelection();
    for (let index = this.Content.length - 1; index >= 0; index--) if (rows.has(index)) this.private_RemoveRow(index);
    this.CorrectTableRows(false);
    const last = this.Content.at(-1);
    if (!last) return false;
    if (!this.CurCell || this.CurCell.GetRowIndex() >= this.Content.length) this.CurCell = last.Content[0] ?? null;
    return true;
  },

  /** After rows have gone: nothing continues a cell that is not there. Rows without cells can go too. */
  CorrectTableRows(isRemovingEmptyRows = true): void {
    if (isRemovingEmptyRows) {
      for (let index = this.Content.length - 1; index >= 0; index--)
        if (!this.Content[index]!.Content.length) this.private_RemoveRow(index);
    }
    this.private_CorrectVerticalMerge();
  },

  // The current cell counts as present only if the stored indexes of its row and itself lead back
  // to the same objects. Otherwise the first cell of the first row that has any takes over, or
  // null. Selected positions that no longer exist are dropped.
  private_CheckCurCell(): void {
    const { CurCell: cell, Selection } = this;
    const row = cell?.Row;
    const isHere = row?.Table === this && this.Content[row.Index] === row && row.Content[cell!.Index] === cell;
    if (!isHere) this.CurCell = this.Content.find(({ Content }) => Content.length)?.Content[0] ?? null;
    if (Selection.Use && Selection.Data?.length)
      Selection.Data = Selection.Data.filter(({ Row, Cell }) => this.Content[Row]?.Content[Cell]);
  },

  OnContentChange(): void {
    (this.Parent as { OnContentChange?(): void } | null)?.OnContentChange?.();
  },

  Refresh_RecalcData(_change?: object): void {
    this.RecalcInfo.RecalcBorders();
    this.Refresh_RecalcData2(0);
  },

  PreDelete(): void {
    for (const row of this.Content) row.PreDelete();
  },

  GetPrevParagraph(): Paragraph | null {
    return this.Prev?.GetLastParagraph() ?? null;
  },

  // Tracked changes of the properties

  HavePrChange(): boolean {
    return this.Pr.HavePrChange();
  },

  // A second call does nothing, so the formatting from before the first change is the one kept.
  // `keepOwnPr` has to follow `AddPrChange`, because it writes into the `PrChange` created there.
  AddPrChange(): void {
    if (this.HavePrChange()) return;
    this.Pr.AddPrChange();
    this.keepOwnPr();
    const { PrChange, ReviewInfo } = this.Pr;
    History.Add(new CChangesTablePrChange(this, none, { PrChange, ReviewInfo }));
    this.updateTrackRevisions();
  },

  RemovePrChange(): void {
    if (!this.HavePrChange()) return;
    const { PrChange, ReviewInfo } = this.Pr;
    History.Add(new CChangesTablePrChange(this, { PrChange, ReviewInfo }, none));
    this.Pr.RemovePrChange();
    this.updateTrackRevisions();
  },

  AcceptPrChange(): void {
    this.RemovePrChange();
    for (const row of this.Content) {
      for (const cell of row.Content) cell.RemovePrChange();
      row.AcceptPrChange();
    }
    this.SetTableGridChange(undefined);
  },

  RejectPrChange(): void {
    const { PrChange } = this.Pr;
    if (PrChange) {
      const { Own } = PrChange;
      const before = PrChange.Copy();
      // The table's own values go back through `setOwnPr` instead; clearing them on the copy
      // leaves the recorded change intact.
      before.Own = undefined;
      this.SetPr(before);
      this.setOwnPr(Own ?? new CTableOwnPr());
    }
    // Read before any cell gets its earlier span back.
    const spans = takenSpans(this);
    const narrowed = new Map<CTableCell, number>();
    for (const row of this.Content) {
      for (const cell of row.Content) {
        if (!cell.Pr.PrChange) continue;
        const span = cell.GetGridSpan();
        cell.RejectPrChange();
        // Columns the cell has lost: a span going from 3 to 1 gives 2.
        narrowed.set(cell, span - cell.GetGridSpan());
      }
      row.RejectPrChange();
    }
    const { TableGridChange: grid } = this;
    // The old grid must be in place before cells are added, as their number and widths are taken
    // from it.
    if (grid) this.SetTableGrid(grid);
    this.SetTableGridChange(undefined);
    // Below cells that aren't back yet, others would seem to be merged with nothing.
    this.partMergedCells(narrowed, spans);
    this.CorrectBadGrid();
  },

  /** Where a cell that had taken in its neighbours is as narrow as before, there are cells beside it again. */
  partMergedCells(narrowed: ReadonlyMap<CTableCell, number>, spans: ReadonlyMap<string, number>): void {
    const columnsOf = (cells: readonly CTableCell[]): number =>
      cells.reduce((sum, cell) => sum + cell.GetGridSpan(), 0);
    for (const [cell, columns] of narrowed) {
      const row = cell.Row!;
      // With 4 grid columns and a row of two cells, the first narrowed from 3 to 1, `taken` is 2,
      // `start` 1, `end` 3 and `room` 3. Two columns are refilled: by one cell if `spans` knows a
      // span of 2 at column 1, otherwise by two cells of one column.
      const taken = row.columnsBefore + columnsOf(row.Content) + row.columnsAfter;
      let start = row.columnsBefore + columnsOf(row.Content.slice(0, cell.Index + 1));
      const end = start + columns;
      const room = start + this.TableGrid.length - taken;
      for (let index = cell.Index + 1; ; index++) {
        const known = spans.get(`${row.Index}.${start}`);
        // What was taken in may have been split since: it had more columns than the cell loses.
        const left = (known ? room : Math.min(end, room)) - start;
        if (left <= 0) break;
        const next = row.Add_Cell(index, row);
        next.Copy_Pr(cell.Pr);
        next.CopyParaPrAndTextPr(cell);
        // What had a text was no part of the cell above it.
        if (known && next.IsMergedCell()) next.SetVMerge(vmerge_Restart);
        const span = Math.min(left, known ?? 1);
        const width = this.TableGrid.slice(start, start + span).reduce((sum, column) => sum + column, 0);
        // The copied properties carry the neighbour's span and width, so both are set anew.
        if (next.GetGridSpan() !== span) next.SetGridSpan(span);
        if (next.Pr.TableCellW?.IsMM()) next.SetW(new CTableMeasurement(tblwidth_Mm, width));
        start += span;
      }
    }
  },

  /** No cell may reach beyond the grid, and the grid has no columns behind the last cell of all rows. */
  CorrectBadGrid(): void {
    const count = this.TableGrid.length;
    for (const row of this.Content) {
      let column = row.columnsBefore;
      for (const cell of row.Content) {
        const span = cell.GetGridSpan();
        // In a grid of 4, a cell at column 3 with span 3 is cut to 1. One that starts at column 4
        // still keeps a span of 1, and the grid grows for it below.
        if (column + span > count) cell.SetGridSpan(Math.max(1, count - column));
        column += cell.GetGridSpan();
      }
    }
    const end = Math.max(
      0,
      ...this.Content.map((row) => row.Content.reduce((sum, cell) => sum + cell.GetGridSpan(), row.columnsBefore)),
    );
    // Added columns repeat the last width, or 0 if the grid is empty.
    const missing = Array.from({ length: Math.max(0, end - count) }, () => this.TableGrid.at(-1) ?? 0);
    if (missing.length) this.SetTableGrid([...this.TableGrid, ...missing]);
    this.private_CorrectVerticalMerge();
    this.private_UpdateCellsGrid();
  },
});
