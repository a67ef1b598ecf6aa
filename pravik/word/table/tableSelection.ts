import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { CellPos } from './tableRecords.ts';

export const table_Selection_Cell = 0;
export const table_Selection_Text = 1;

export const table_Selection_Common = 0;
export const table_Selection_Border = 1;

/** The lines of a column may be a little out of place. */
const mostOfCell = 0.8;

/** One end of a selection, and the pointer event that set it. */
export interface SelectionEnd {
  Pos: CellPos;
  X: number;
  Y: number;
  PageIndex: number;
  MouseEvent: { ClickCount: number; Type: number; CtrlKey: boolean };
}

/** A border that is being dragged. */
export interface BorderDrag {
  PageNum: number;
  Pos: CellPos;
  bCol: boolean;
  Index: number;
  Min: number | null;
  Max: number | null;
  /** How far beside the line the pointer took it. */
  Grip?: number;
}

const newEnd = (): SelectionEnd => ({
  Pos: { Row: 0, Cell: 0 },
  X: 0,
  Y: 0,
  PageIndex: 0,
  MouseEvent: { ClickCount: 1, Type: 0, CtrlKey: false },
});

export const newTableSelection = () => ({
  Start: false,
  Use: false,
  StartPos: newEnd(),
  EndPos: newEnd(),
  Type: table_Selection_Text as number,
  Type2: table_Selection_Common as number,
  /** The selected cells, in reading order. */
  Data: null as CellPos[] | null,
  Data2: null as BorderDrag | null,
  CurRow: 0,
  /** It began in the text around the table, or has come from a cell to there: whole rows are selected. */
  isFromOutside: false,
  leftCell: null as CellPos | null,
});

/** Which cells are selected. */
export const tableSelection = methodsOf<CTable>()({
  IsSelectionUse(): boolean {
    return this.Selection.Use;
  },

  IsCellSelection(): boolean {
    return this.ApplyToAll || (this.Selection.Use && this.Selection.Type === table_Selection_Cell);
  },

  SetApplyToAll(isAll: boolean): void {
    this.ApplyToAll = isAll;
  },

  /** The cells that a command acts on. */
  GetSelectionArray(_isOnlyCells?: boolean): CellPos[] {
    if (this.ApplyToAll) return this.cellsOfRows(0, this.Content.length - 1);
    if (this.IsCellSelection()) return this.Selection.Data ?? [];
    const { CurCell: cell } = this;
    return cell ? [{ Row: cell.GetRowIndex(), Cell: cell.Index }] : [];
  },

  /** The same as cells. */
  targetCells(): CTableCell[] {
    return this.GetSelectionArray().flatMap(({ Row, Cell }) => this.Content[Row]?.Content[Cell] ?? []);
  },

  /** Those of them that show a text: what goes on a cell above it has none. */
  textCells(): CTableCell[] {
    const cells = this.targetCells();
    const own = cells.filter((cell) => !cell.IsMergedCell());
    return own.length ? own : [...new Set(cells.map((cell) => this.shownCell(cell)))];
  },

  /** The cell that stands where a cell is seen: the first one of a vertical merge. */
  shownCell(cell: CTableCell): CTableCell {
    return (cell.IsMergedCell() && this.GetStartMergedCell(cell.Index, cell.GetRowIndex())) || cell;
  },

  /** The first cell that stands in a row itself: the rest of a merged one belongs to a row above. */
  firstCellIn({ Content: cells }: CTableRow): CTableCell | null {
    return cells.find((cell) => !cell.IsMergedCell()) ?? cells[0] ?? null;
  },

  cellsOfRows(first: number, last: number): CellPos[] {
    return this.Content.slice(first, last + 1).flatMap((row, index) =>
      row.Content.map((_, Cell) => ({ Row: first + index, Cell })),
    );
  },

  private_SetSelectionData(data: CellPos[] | null | undefined): void {
    this.Selection.Data = data ?? null;
  },

  /** The cells between the two corners, by the columns that they cover. */
  private_UpdateSelectedCellsArray(): void {
    const { StartPos, EndPos } = this.Selection;
    const corners = [StartPos.Pos, EndPos.Pos].map(({ Row, Cell }) => this.Content[Row]?.Content[Cell]);
    const [one, other] = corners;
    if (!one || !other) {
      this.private_SetSelectionData([]);
      return;
    }
    const rows = [StartPos.Pos.Row, EndPos.Pos.Row];
    const starts = [one, other].map((cell) => this.startColumnOf(cell));
    const ends = [one, other].map((cell, index) => starts[index]! + cell.GetGridSpan() - 1);
    const isWhole = this.areWholeRows(StartPos.Pos, EndPos.Pos);
    const first = Math.min(...starts);
    const last = Math.max(...ends);
    const cells = this.cellsOfRows(Math.min(...rows), Math.max(...rows)).filter(({ Row, Cell }) => {
      if (isWhole) return true;
      const cell = this.Content[Row]!.Content[Cell]!;
      const start = this.startColumnOf(cell);
      return start <= last && start + cell.GetGridSpan() > first;
    });
    this.private_SetSelectionData(cells);
  },

  /** Whole rows are meant between the first cell of a row and the last one of a row. */
  areWholeRows(one: CellPos, other: CellPos): boolean {
    const isLast = ({ Row, Cell }: CellPos): boolean => Cell === this.Content[Row]!.Content.length - 1;
    return (one.Cell === 0 && isLast(other)) || (other.Cell === 0 && isLast(one));
  },

  /** Selects all of the text of the selected cells. */
  private_UpdateSelectionInCells(): void {
    if (!this.IsCellSelection()) return;
    for (const { Row, Cell } of this.Selection.Data ?? []) this.Content[Row]?.Content[Cell]?.Content.SelectAll();
  },

  RemoveSelection(): void {
    const { Selection } = this;
    if (!Selection.Use) return;
    for (const cell of this.targetCells()) cell.Content.RemoveSelection();
    const { Row, Cell } = Selection.EndPos.Pos;
    const row = this.Content[Row] ?? this.Content[0];
    const index = this.Content[Row] ? Cell : 0;
    this.CurCell = row?.Content[index] ?? row?.Content[0] ?? null;
    Object.assign(Selection, { Use: false, Start: false, Data: null, isFromOutside: false, leftCell: null });
    Selection.StartPos.Pos = { Row: 0, Cell: 0 };
    Selection.EndPos.Pos = { Row: 0, Cell: 0 };
    this.Markup.Internal = { RowIndex: 0, CellIndex: 0, PageNum: 0 };
  },

  SelectRows(first: number, last: number): void {
    const count = this.Content.length;
    if (!count) return;
    const start = Math.max(0, Math.min(first, count - 1));
    const end = Math.max(start, Math.min(last, count - 1));
    this.selectGivenCells(this.cellsOfRows(start, end));
  },

  /** Selects the columns of cells, and all between them. What lies mostly beside them, as titles do, is left out. */
  selectColumns(cells: readonly CTableCell[]): void {
    this.ensureGrid();
    const startOf = (cell: CTableCell): number => this.startColumnOf(cell);
    const endOf = (cell: CTableCell): number => startOf(cell) + cell.GetGridSpan() - 1;
    const widthOf = (from: number, to: number): number => this.TableSumGrid[to]! - this.TableSumGrid[from - 1]!;
    const first = Math.min(...cells.map(startOf));
    const last = Math.max(...cells.map(endOf));
    const places = this.private_GetColumnByGridRange(first, last).filter(({ Row, Cell }) => {
      const cell = this.Content[Row]!.Content[Cell]!;
      const [start, end] = [startOf(cell), endOf(cell)];
      return widthOf(Math.max(first, start), Math.min(last, end)) >= mostOfCell * widthOf(start, end);
    });
    this.selectGivenCells(places);
  },

  /** Selects cells that need not be neighbours, in their order. */
  selectGivenCells(cells: CellPos[]): void {
    if (!cells.length) return;
    const { Selection } = this;
    Selection.Use = true;
    Selection.Start = false;
    Selection.Type = table_Selection_Cell;
    Selection.Type2 = table_Selection_Common;
    Selection.Data2 = null;
    Selection.StartPos.Pos = { ...cells[0]! };
    Selection.EndPos.Pos = { ...cells.at(-1)! };
    this.private_SetSelectionData(cells);
  },

  SelectRange(startCell: number, startRow: number, endCell: number, endRow: number): void {
    const clamp = (Row: number, Cell: number): CellPos => {
      const row = Math.max(0, Math.min(Row, this.Content.length - 1));
      return { Row: row, Cell: Math.max(0, Math.min(Cell, this.Content[row]!.Content.length - 1)) };
    };
    if (!this.Content.length) return;
    const { Selection } = this;
    Selection.Use = true;
    Selection.Start = false;
    Selection.StartPos.Pos = clamp(startRow, startCell);
    Selection.EndPos.Pos = clamp(endRow, endCell);
    Selection.Type = table_Selection_Cell;
    Selection.CurRow = Selection.EndPos.Pos.Row;
    this.CurCell = this.Content[Selection.EndPos.Pos.Row]!.Content[Selection.EndPos.Pos.Cell] ?? null;
    this.private_UpdateSelectedCellsArray();
  },

  GetSelectedRowsRange(): { Start: number; End: number } {
    const rows = this.GetSelectionArray().map(({ Row }) => Row);
    return rows.length ? { Start: Math.min(...rows), End: Math.max(...rows) } : { Start: -1, End: -2 };
  },

  IsRowSelection(): boolean {
    if (!this.IsCellSelection()) return false;
    const cells = this.GetSelectionArray(true);
    const isLast = ({ Row, Cell }: CellPos): boolean => Cell === (this.Content[Row]?.Content.length ?? 0) - 1;
    const isFollowing = (place: CellPos, index: number): boolean => {
      const before = cells[index - 1];
      if (before?.Row === place.Row) return place.Cell === before.Cell + 1;
      return place.Cell === 0 && (!before || isLast(before));
    };
    return cells.length > 0 && cells.every(isFollowing) && isLast(cells.at(-1)!);
  },

  IsSelectedAll(): boolean {
    return this.areAllSelected(this.Content);
  },
  /** Whether nothing would be left but rows that are to go already. */
  isAllLeftSelected(): boolean {
    const rows = this.Content.filter((row) => row.GetReviewType() !== reviewtype_Remove);
    return this.areAllSelected(rows.length ? rows : this.Content);
  },
  areAllSelected(rows: readonly CTableRow[]): boolean {
    if (!this.IsCellSelection()) return false;
    const selected = new Set(this.GetSelectionArray().map(({ Row, Cell }) => this.Content[Row]?.Content[Cell]));
    return rows.every(({ Content }) => Content.every((cell) => selected.has(cell)));
  },
});
