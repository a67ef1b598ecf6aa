import {
  tblwidth_Auto,
  tblwidth_Mm,
  tblwidth_Nil,
  vmerge_Continue,
  vmerge_Restart,
} from '../../common/base/codes/textFormatting.ts';
import { g_oIdCounter, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import { CChangesTableTableGrid, CChangesTableTableGridChange } from './tableChanges.ts';
import type { CellPos } from './tableRecords.ts';

// All rows share one grid of columns. A cell covers a run of whole columns; its slot is where the run begins and how long
// it is. A cell that continues a vertical merge belongs to the one above it, which has the same slot.

const near = 0.001;

/** One row as widths: what stands before the first cell has the type −1. */
export interface GridEntry {
  W: number;
  Type: number;
  GridSpan: number;
}

/** The cell of a row that has exactly this slot. */
function cellAtSlot(row: CTableRow | undefined, start: number, span: number): CTableCell | null {
  if (!row) return null;
  let column = row.columnsBefore;
  for (const cell of row.Content) {
    if (column > start) return null;
    const own = cell.GetGridSpan();
    if (column === start) return own === span ? cell : null;
    column += own;
  }
  return null;
}

/** Runs work that needs compiled formatting while the document is still being read. */
function withCompiledFormatting(work: () => void): void {
  const { m_bLoad, m_bRead } = g_oIdCounter;
  g_oIdCounter.m_bLoad = false;
  g_oIdCounter.m_bRead = false;
  try {
    work();
  } finally {
    g_oIdCounter.m_bLoad = m_bLoad;
    g_oIdCounter.m_bRead = m_bRead;
  }
}

export const tableGrid = methodsOf<CTable>()({
  // Vertical merges

  Internal_GetVertMergeCount(row: number, start: number, span: number): number {
    let count = 1;
    while (cellAtSlot(this.Content[row + count], start, span)?.GetVMerge() === vmerge_Continue) count++;
    return count;
  },

  Internal_GetVertMergeCountUp(row: number, start: number, span: number): number {
    const own = this.Content[row];
    if (!own) return 1;
    let column = own.columnsBefore;
    for (const cell of own.Content) {
      if (column > start) return 1;
      if (column === start) {
        if (cell.GetVMerge() === vmerge_Restart) return 1;
        break;
      }
      column += cell.GetGridSpan();
    }
    let count = 1;
    for (let above = row - 1; above >= 0; above--) {
      const cell = cellAtSlot(this.Content[above], start, span);
      if (!cell) break;
      count++;
      if (cell.GetVMerge() !== vmerge_Continue) break;
    }
    return count;
  },

  Internal_Get_StartMergedCell(row: number, start: number, span: number): CTableCell | null {
    let found: CTableCell | null = null;
    for (let index = row; index >= 0; index--) {
      const cell = cellAtSlot(this.Content[index], start, span);
      if (!cell) break;
      found = cell;
      if (cell.GetVMerge() !== vmerge_Continue) break;
    }
    return found;
  },

  Internal_Get_EndMergedCell(row: number, start: number, span: number): CTableCell | null {
    let found: CTableCell | null = null;
    for (let index = row; index < this.Content.length; index++) {
      const cell = cellAtSlot(this.Content[index], start, span);
      if (!cell || (index > row && cell.GetVMerge() !== vmerge_Continue)) break;
      found = cell;
    }
    return found;
  },

  GetVMergeCount(cellIndex: number, rowIndex: number): number {
    const cell = this.Content[rowIndex]?.Content[cellIndex];
    if (!cell) return 1;
    return this.Internal_GetVertMergeCount(rowIndex, this.startColumnOf(cell), cell.GetGridSpan());
  },

  GetStartMergedCell(cellIndex: number, rowIndex: number): CTableCell | null {
    const cell = this.Content[rowIndex]?.Content[cellIndex];
    if (!cell) return null;
    return this.Internal_Get_StartMergedCell(rowIndex, this.startColumnOf(cell), cell.GetGridSpan());
  },

  /** The first column that a cell covers, also where the table was never laid out. */
  startColumnOf(cell: CTableCell): number {
    let column = cell.Row!.columnsBefore;
    for (const other of cell.Row!.Content) {
      if (other === cell) break;
      column += other.GetGridSpan();
    }
    return column;
  },

  private_GetVertMergeCountOnPage(page: number, row: number, start: number, span: number): number {
    let count = this.Internal_GetVertMergeCount(row, start, span);
    const record = this.Pages[page];
    if (record && !this.IsEmptyPage(page) && row + count - 1 >= record.LastRow) {
      count = record.LastRow + 1 - row;
      const last = this.RowsInfo[row + count - 1];
      if (last && !last.FirstPage && last.StartPage === page) count--;
    }
    return count;
  },

  private_GetMergedCells(row: number, start: number, span: number): CTableCell[] {
    const own = cellAtSlot(this.Content[row], start, span);
    if (!own) return [];
    const cells = [own];
    for (let index = row - 1; cells[0]!.GetVMerge() === vmerge_Continue; index--) {
      const above = cellAtSlot(this.Content[index], start, span);
      if (!above) break;
      cells.unshift(above);
    }
    for (let index = row + 1; ; index++) {
      const below = cellAtSlot(this.Content[index], start, span);
      if (below?.GetVMerge() !== vmerge_Continue) return cells;
      cells.push(below);
    }
  },

  /** A cell with those that are merged with it downwards and upwards, from the top. */
  partsOfMerged(cell: CTableCell): CTableCell[] {
    return this.private_GetMergedCells(cell.GetRowIndex(), this.startColumnOf(cell), cell.GetGridSpan());
  },

  /** The cells that begin in a row and go on below it, each with its next part. */
  cellsOutOfRow(row: CTableRow): (readonly [cell: CTableCell, below: CTableCell])[] {
    return row.Content.flatMap((cell) => {
      if (cell.IsMergedCell()) return [];
      const below = cellAtSlot(this.Content[row.Index + 1], this.startColumnOf(cell), cell.GetGridSpan());
      return below?.IsMergedCell() ? [[cell, below] as const] : [];
    });
  },

  // Cells by columns

  private_GetCellIndexByStartGridCol(row: number, start: number, isAllowingOverlap = false): number {
    const own = this.Content[row];
    if (!own) return -1;
    let column = own.columnsBefore;
    for (const [index, cell] of own.Content.entries()) {
      if (column === start) return index;
      if (column > start) return isAllowingOverlap ? index - 1 : -1;
      column += cell.GetGridSpan();
    }
    return isAllowingOverlap ? own.Content.length - 1 : -1;
  },

  GetCellByStartGridCol(row: number, start: number): CTableCell | null {
    return this.Content[row]?.Content[this.private_GetCellIndexByStartGridCol(row, start)] ?? null;
  },

  GetColumn(cellIndex: number, rowIndex = 0): CTableCell[] {
    const row = this.Content[rowIndex];
    const cell = row?.Content[Math.max(0, Math.min(cellIndex, row.Content.length - 1))];
    if (!cell) return [];
    const start = this.startColumnOf(cell);
    const places = this.private_GetColumnByGridRange(start, start + cell.GetGridSpan() - 1);
    return places.map(({ Row, Cell }) => this.Content[Row]!.Content[Cell]!);
  },

  /** The cells over a range of columns; merged cells are named once. */
  private_GetColumnByGridRange(first: number, last: number, into: CellPos[] = []): CellPos[] {
    for (const [Row, row] of this.Content.entries()) {
      let column = row.columnsBefore;
      for (const [Cell, cell] of row.Content.entries()) {
        const end = column + cell.GetGridSpan();
        if (end > first && column <= last && !cell.IsMergedCell()) into.push({ Row, Cell });
        column = end;
      }
    }
    return into;
  },

  Internal_Get_NextCell(place: CellPos): CTableCell | null {
    const next = this.Content[place.Row]?.Content[place.Cell + 1];
    if (next) {
      place.Cell++;
      return next;
    }
    const first = this.Content[place.Row + 1]?.Content[0];
    if (!first) return null;
    place.Row++;
    place.Cell = 0;
    return first;
  },

  // The stored grid

  private_CopyTableGrid(): number[] {
    return [...this.TableGrid];
  },
  Internal_Copy_Grid(grid: readonly number[]): number[] {
    return [...grid];
  },

  SetTableGrid(grid: readonly number[]): void {
    const { TableGrid: old } = this;
    if (grid.length === old.length && grid.every((width, index) => Math.abs(width - old[index]!) <= near)) return;
    if (this.LogicDocument?.IsTrackRevisions() && !this.TableGridChange) {
      this.SetTableGridChange([...old]);
      this.private_AddPrChange();
    }
    const next = [...grid];
    History.Add(new CChangesTableTableGrid(this, old, next));
    this.TableGrid = next;
    this.private_UpdateTableGrid();
  },

  SetTableGridChange(grid: number[] | undefined): void {
    if (grid === this.TableGridChange) return;
    History.Add(new CChangesTableTableGridChange(this, this.TableGridChange, grid));
    this.TableGridChange = grid;
  },

  private_UpdateTableGrid(): void {
    this.RecalcInfo.TableGrid = true;
    this.RecalcInfo.RecalcBorders();
  },

  /** Whether the columns would have other widths now than at the last layout. The next one takes them. */
  IsChangedTableGrid(): boolean {
    const { TableGridCalc: old } = this;
    const next = this.calculateColumns();
    const isChanged = next.length === old.length && next.some((width, index) => Math.abs(width - old[index]!) > near);
    if (next.length !== old.length) this.takeColumns(next);
    if (isChanged) this.RecalcInfo.TableBorders = true;
    return isChanged;
  },

  /** Gives every cell its first column. */
  private_RecalculateGridCols(): void {
    for (const row of this.Content) {
      let column = row.columnsBefore;
      for (const [index, cell] of row.Content.entries()) {
        cell.Set_Metrics(column, 0, 0, 0, 0, 0, 0);
        row.Update_CellInfo(index);
        column += cell.GetGridSpan();
      }
    }
  },

  private_UpdateCellsGrid(): void {
    this.private_RecalculateGridCols();
    this.RecalcInfo.RecalcBorders();
  },

  private_GetRowsInfo(): GridEntry[][] {
    const { TableSumGrid: sums } = this;
    return this.Content.map((row) => {
      const before = row.columnsBefore;
      const entries: GridEntry[] = before > 0 ? [{ W: sums[before - 1] ?? 0, Type: -1, GridSpan: 1 }] : [];
      for (const [index, cell] of row.Content.entries()) {
        const start = row.CellsInfo[index]?.StartGridCol;
        const left = start === undefined ? undefined : sums[start - 1];
        const right = start === undefined ? undefined : sums[start + cell.GetGridSpan() - 1];
        const W = left === undefined || right === undefined ? 0 : right - left;
        entries.push({ W, Type: 0, GridSpan: 1 });
      }
      return entries;
    });
  },

  /** A column got another width: cells that prefer a width now prefer that. */
  Internal_UpdateCellW(column: number): void {
    for (const row of this.Content) {
      const cell = row.Content[this.private_GetCellIndexByStartGridCol(row.Index, column, true)];
      if (!cell) continue;
      const start = this.startColumnOf(cell);
      const end = start + cell.GetGridSpan();
      const { Type } = cell.GetW();
      if (column >= end || Type === tblwidth_Auto || Type === tblwidth_Nil) continue;
      const width = this.TableGridCalc.slice(start, end).reduce((sum, one) => sum + one, 0);
      cell.SetW(new CTableMeasurement(tblwidth_Mm, width));
    }
  },

  private_GetTableMinWidth(): number {
    return this.Content.reduce((most, row) => {
      const spacing = (row.Get_CellSpacing() ?? 0) * (row.Content.length + 1);
      const margins = row.Content.reduce((sum, cell) => sum + cell.ownMargin('Left').W + cell.ownMargin('Right').W, 0);
      return Math.max(most, spacing + margins);
    }, 0);
  },

  GetMaxTableGridWidth(): { GapLeft: number; GapRight: number; GridWidth: number } {
    this.private_RecalculateGrid();
    const left = this.GetTableOffsetCorrection();
    const right = this.GetRightTableOffsetCorrection();
    const { TableInd = 0 } = this.Get_CompiledPr(false).TablePr;
    return { GapLeft: -left - TableInd, GapRight: right + TableInd, GridWidth: this.gridWidth() - left + right };
  },

  gridWidth(): number {
    return this.TableSumGrid[this.TableGridCalc.length - 1] ?? 0;
  },

  // Corrections

  /** Joins the cells that files mark as parts of the cell before them. */
  CorrectHMerge(): void {
    withCompiledFormatting(() => {
      for (const row of this.Content) {
        let column = row.columnsBefore;
        for (let index = 0; index < row.Content.length; index++) {
          const cell = row.Content[index]!;
          const { Type, W } = cell.GetW();
          const own = cell.GetGridSpan();
          let span = own;
          let width = W;
          for (
            let next = row.Content[index + 1];
            next?.GetHMerge() === vmerge_Continue;
            next = row.Content[index + 1]
          ) {
            span += next.GetGridSpan();
            if (next.GetW().Type === Type) width += next.GetW().W;
            row.RemoveCell(index + 1);
          }
          if (span !== own) {
            span = Math.max(1, Math.min(span, this.TableGrid.length - column));
            cell.SetGridSpan(span);
            cell.SetW(new CTableMeasurement(Type, width));
          }
          column += span;
        }
      }
    });
    this.Recalc_CompiledPr2();
  },

  CorrectVMerge(): void {
    if (!this.Content.length) return;
    withCompiledFormatting(() => this.private_CorrectVerticalMerge());
    this.Recalc_CompiledPr2();
  },

  /** Cells with nothing to continue stand for themselves. */
  private_CorrectVerticalMerge(): void {
    for (const [index, row] of this.Content.entries()) {
      let column = row.columnsBefore;
      for (const cell of row.Content) {
        const span = cell.GetGridSpan();
        if (cell.GetVMerge() === vmerge_Continue && !cellAtSlot(this.Content[index - 1], column, span))
          cell.SetVMerge(vmerge_Restart);
        column += span;
      }
    }
  },

  /** Whether every cell of a row goes on in the next one. */
  private_IsVMergedRow(rowIndex: number): boolean {
    const row = this.Content[rowIndex];
    if (!row) return false;
    return row.Content.every((_, index) => this.GetVMergeCount(index, rowIndex) > 1);
  },
});
