/*
 * Moves the cursor and the selection through a table, with `CurCell` and `Selection` as the shared
 * state. A step is first offered to the text of the current cell; if that can't take it, the
 * cursor enters a neighbouring cell or row, or, when extending, the selection changes from text to
 * whole cells. From then on steps move `Selection.EndPos` while `Selection.StartPos` stays as the
 * anchor. The moving methods with a boolean result return false when the table has no place for
 * the step. After a move within a cell's text, `adoptTextSelection` has to bring the table's
 * selection in line with it.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { CellPos } from './tableRecords.ts';
import { table_Selection_Cell, table_Selection_Common, table_Selection_Text } from './tableSelection.ts';

/**
 * The cursor is in one cell. What leaves the cell goes to its neighbour; with a selection, whole cells are selected from
 * then on.
 */
export const tableCursor = methodsOf<CTable>()({
  GetCurCell(): CTableCell | null {
    return this.CurCell;
  },
  Set_CurCell(cell: CTableCell): void {
    // A cell of another table, such as one nested in this one, is ignored without notice.
    if (cell.GetTable() === this) this.CurCell = cell;
  },

  Document_SetThisElementCurrent(isUpdateStates = false): void {
    // A negative `Index` means that the table has no place in its parent that could be made
    // current.
    if (this.Index >= 0) this.Parent?.Set_CurrentElement?.(this.Index, isUpdateStates);
  },

  placeOf(cell: CTableCell): CellPos {
    return { Row: cell.GetRowIndex(), Cell: cell.Index };
  },

  /** The selection is that of the text in the current cell, if there is one. */
  adoptTextSelection(): void {
    const { CurCell: cell, Selection } = this;
    // `Use` is written even when there is no selection, so an old one of the table ends here; its
    // type and places are left as they were.
    Selection.Use = cell?.Content.IsSelectionUse() ?? false;
    if (!cell || !Selection.Use) return;
    Selection.Type = table_Selection_Text;
    Selection.StartPos.Pos = this.placeOf(cell);
    Selection.EndPos.Pos = this.placeOf(cell);
  },

  // Selects from `start`, the anchor, to `end`, the side that later steps move. `end` may lie
  // before `start`. `CurCell` is not changed, only the selection within its text is dropped.
  selectCells(start: CellPos, end: CellPos): void {
    const { Selection } = this;
    this.CurCell?.Content.RemoveSelection();
    Selection.Use = true;
    Selection.Start = false;
    Selection.Type = table_Selection_Cell;
    Selection.Type2 = table_Selection_Common;
    // Copies are needed: `extendFromText` can pass one object for both ends, and `extendCells`
    // passes the selection's own start.
    Selection.StartPos.Pos = { ...start };
    Selection.EndPos.Pos = { ...end };
    Selection.CurRow = end.Row;
    // This comes last, since the list of cells has to match the range and type set above.
    this.private_UpdateSelectedCellsArray();
  },

  // Ends

  MoveCursorToStartPos(isExtending = false): void {
    this.moveToEdge(isExtending, true);
  },

  MoveCursorToEndPos(isExtending = false): void {
    this.moveToEdge(isExtending, false);
  },

  // When extending, the anchor's row is selected whole. From row 2 with three cells to the start
  // of the table, the range runs from row 2, cell 2 to row 0, cell 0; to the end, it runs from row
  // 2, cell 0 to the last cell of the last row.
  moveToEdge(isExtending: boolean, isStart: boolean): void {
    const { Selection, Content: rows } = this;
    const row = isStart ? 0 : rows.length - 1;
    const target = rows[row];
    const cell = isStart ? target?.Content[0] : target?.Content.at(-1);
    if (!target || !cell) return;
    if (isExtending) {
      const anchor = Selection.Use ? Selection.StartPos.Pos.Row : (this.CurCell?.GetRowIndex() ?? 0);
      const last = (rows[anchor]?.Content.length ?? 1) - 1;
      this.selectCells({ Row: anchor, Cell: isStart ? last : 0 }, { Row: row, Cell: cell.Index });
      return;
    }
    this.CurCell = cell;
    Selection.Use = false;
    Selection.Start = false;
    Selection.StartPos.Pos = { Row: row, Cell: cell.Index };
    Selection.EndPos.Pos = { Row: row, Cell: cell.Index };
    Selection.CurRow = row;
    if (isStart) cell.Content_MoveCursorToStartPos();
    else cell.Content_MoveCursorToEndPos();
  },

  // Step by step

  MoveCursorLeft(isExtending = false, isWord = false): boolean {
    if (this.IsCellSelection()) return isExtending ? this.extendCells(0, -1) : this.leaveCellSelection(true);
    const { CurCell: cell } = this;
    if (!cell) return false;
    // The cell's text goes first, with its own selection if extending. The table takes over when
    // the text reports that it could not move.
    if (cell.Content.MoveCursorLeft(isExtending, isWord)) {
      this.adoptTextSelection();
      return true;
    }
    return isExtending ? this.extendFromText(0, -1) : this.enterNeighbour(cell, -1);
  },

  MoveCursorRight(isExtending = false, isWord = false): boolean {
    if (this.IsCellSelection()) return isExtending ? this.extendCells(0, 1) : this.leaveCellSelection(false);
    const { CurCell: cell } = this;
    if (!cell) return false;
    if (cell.Content.MoveCursorRight(isExtending, isWord)) {
      this.adoptTextSelection();
      return true;
    }
    return isExtending ? this.extendFromText(0, 1) : this.enterNeighbour(cell, 1);
  },

  MoveCursorUp(isExtending = false): boolean {
    if (this.IsCellSelection()) return isExtending ? this.extendCells(-1, 0) : this.leaveCellSelection(true);
    const { CurCell: cell } = this;
    if (!cell) return false;
    if (cell.Content.MoveCursorUp(isExtending)) {
      this.adoptTextSelection();
      return true;
    }
    if (isExtending) return this.extendFromText(-1, 0);
    // The place of the cursor is handed on, so that it lands in the cell of the row above that
    // lies at the same X. In row 0 the index is -1, there is no such row, and the result is false.
    const { X, Y } = cell.Content.GetCursorPosXY();
    return this.enterRow(this.Content[cell.GetRowIndex() - 1], X, Y, true);
  },

  MoveCursorDown(isExtending = false): boolean {
    if (this.IsCellSelection()) return isExtending ? this.extendCells(1, 0) : this.leaveCellSelection(false);
    const { CurCell: cell } = this;
    if (!cell) return false;
    if (cell.Content.MoveCursorDown(isExtending)) {
      this.adoptTextSelection();
      return true;
    }
    if (isExtending) return this.extendFromText(1, 0);
    const { X, Y } = cell.Content.GetCursorPosXY();
    // A cell merged over several rows is left below its last one: from row 1 with a count of 3,
    // the next row is 4.
    const rows = this.GetVMergeCount(cell.Index, cell.GetRowIndex());
    return this.enterRow(this.Content[cell.GetRowIndex() + rows], X, Y, false);
  },

  /** The next cell in reading order that has a text of its own. */
  neighbourOf(cell: CTableCell, step: number): CTableCell | null {
    const cells = this.allCells();
    let index = cells.indexOf(cell) + step;
    // Cells that continue a merge are skipped. Past either end of the list the entry is undefined,
    // which stops the loop and gives null.
    while (cells[index]?.IsMergedCell()) index += step;
    return cells[index] ?? null;
  },

  enterNeighbour(cell: CTableCell, step: number): boolean {
    const next = this.neighbourOf(cell, step);
    if (!next) return false;
    this.CurCell = next;
    this.Selection.Use = false;
    // Going back enters the cell at its end and going on enters it at its start, as if the text
    // ran on from cell to cell.
    if (step < 0) next.Content_MoveCursorToEndPos();
    else next.Content_MoveCursorToStartPos();
    return true;
  },

  enterRow(row: CTableRow | undefined, x: number, y: number, isFromBelow: boolean): boolean {
    const target = row && this.cellOfRowAt(row, x);
    // Where the row has the lower part of a merged cell, the cursor goes to the cell in which the
    // merge starts. That may be in a row further up, so `CurRow` is taken from it and not from
    // `row`.
    const cell = target && this.GetStartMergedCell(target.Index, row.Index);
    if (!cell) return false;
    this.RemoveSelection();
    this.CurCell = cell;
    this.Selection.CurRow = cell.GetRowIndex();
    if (isFromBelow) cell.Content_MoveCursorUpToLastRow(x, y, false);
    else cell.Content_MoveCursorDownToFirstRow(x, y, false);
    return true;
  },

  /** The first cell of a row that ends at or behind a place on the page. */
  cellOfRowAt(row: CTableRow, x: number): CTableCell | null {
    // Without layout records for all of its cells, the row has no usable widths.
    if (row.Content.some((_, index) => !row.CellsInfo[index])) return null;
    const left = this.Pages.find((_, page) => !this.IsEmptyPage(page))?.X ?? 0;
    // `x` is on the page, while the metrics count from the table's left side. With cells from 0 to
    // 20 and 20 to 50, a distance of 30 finds the second; 60 finds none and falls back to the
    // last. In a mirrored table the first cell is the rightmost, so the search goes by left sides.
    const isReached = ({ Metrics }: CTableCell): boolean =>
      this.isMirrored() ? Metrics.X_grid_start <= x - left : Metrics.X_grid_end >= x - left;
    return row.Content.find(isReached) ?? row.Content.at(-1) ?? null;
  },

  /** The cursor goes to one end of what was selected. */
  leaveCellSelection(isStart: boolean): boolean {
    // The cells have to be collected before the selection is removed, as they are read from it.
    const cells = this.textCells();
    const cell = isStart ? cells[0] : cells.at(-1);
    this.RemoveSelection();
    if (!cell) return false;
    this.CurCell = cell;
    if (isStart) cell.Content_MoveCursorToStartPos();
    else cell.Content_MoveCursorToEndPos();
    return true;
  },

  // Turns a text selection, or just the cursor, into a selection of cells that starts with the
  // current one. `rows` and `cells` are steps, of which one is 0.
  extendFromText(rows: number, cells: number): boolean {
    const { CurCell: cell } = this;
    if (!cell) return false;
    const place = this.placeOf(cell);
    const target = rows ? this.placeInRow(place, place, rows) : this.placeBeside(place, cells);
    // At the end of a row, all of the cell comes first.
    const isRowsEnd = !target && !rows && this.Content[place.Row + cells] !== undefined;
    if (!target && !isRowsEnd) return false;
    this.selectCells(place, target ?? place);
    return true;
  },

  // Moves the end of the selection by one step. A sideways step with no cell beside the end stays
  // put within rows, but counts as a step to the next or previous row when whole rows are
  // selected.
  extendCells(rows: number, cells: number): boolean {
    const { Pos: start } = this.Selection.StartPos;
    const { Pos: end } = this.Selection.EndPos;
    const beside = rows || this.Selection.isFromOutside ? null : this.placeBeside(end, cells);
    // Whole rows are followed by the next one; what is selected within rows stays there.
    const isStaying = !rows && !beside && !this.areWholeRows(start, end) && this.Content[end.Row + cells] !== undefined;
    const target = isStaying ? end : (beside ?? this.placeInRow(start, end, rows || cells));
    if (!target) return false;
    this.selectCells(start, target);
    return true;
  },

  placeBeside({ Row, Cell }: CellPos, step: number): CellPos | null {
    const cell = this.Content[Row]?.Content[Cell + step];
    return cell ? this.placeOf(this.shownCell(cell)) : null;
  },

  /** The cell above or below the end of a selection: below its start, as long as the end is. Whole rows go one by one. */
  placeInRow(start: CellPos, end: CellPos, step: number): CellPos | null {
    const [anchor, cell] = [start, end].map(({ Row, Cell }) => this.Content[Row]?.Content[Cell]);
    const isWhole = this.areWholeRows(start, end);
    // Going down, a merged cell is passed with all of its rows. Whole rows are extended by one at
    // a time, whatever is merged in them.
    const rows = step > 0 && !isWhole ? this.GetVMergeCount(end.Cell, end.Row) : step;
    const row = this.Content[end.Row + rows];
    if (!anchor || !cell || !row?.Content.length) return null;
    // The end keeps its side, though rows can differ in length: from the last cell of a row of
    // three it goes to the last of a row of five, index 4, and from cell 0 to cell 0.
    if (isWhole) return { Row: row.Index, Cell: end.Cell === 0 ? 0 : row.Content.length - 1 };
    const first = this.startColumnOf(cell);
    const own = this.startColumnOf(anchor);
    // This keeps the selection in its first column across wide cells. With an anchor in grid
    // column 2 and an end cell over columns 0 to 3, the next row is searched at 2. If the anchor
    // lies outside the end cell, that cell's own first column is used.
    const column = own >= first && own < first + cell.GetGridSpan() ? own : first;
    const index = this.private_GetCellIndexByStartGridCol(row.Index, column, true);
    // A negative index, for a column at which no cell is found, becomes the first cell of the row.
    return this.placeOf(this.shownCell(row.Content[Math.max(0, index)]!));
  },

  // On a line

  MoveCursorToStartOfLine(isExtending = false): boolean {
    // With whole cells selected there is no line to go along, so this acts as a single step to the
    // left.
    if (this.IsCellSelection()) return this.MoveCursorLeft(isExtending, false);
    const result = this.CurCell?.Content.MoveCursorToStartOfLine(isExtending) ?? false;
    this.adoptTextSelection();
    return result;
  },

  MoveCursorToEndOfLine(isExtending = false): boolean {
    if (this.IsCellSelection()) return this.MoveCursorRight(isExtending, false);
    const result = this.CurCell?.Content.MoveCursorToEndOfLine(isExtending) ?? false;
    this.adoptTextSelection();
    return result;
  },

  // From outside

  MoveCursorLeftWithSelectionFromEnd(_isWord?: boolean): void {
    this.selectRowFromOutside(this.Content.length - 1, true);
  },

  MoveCursorRightWithSelectionFromStart(_isWord?: boolean): void {
    this.selectRowFromOutside(0, false);
  },

  // Selects one whole row when a selection comes in sideways. From behind the table, it is the
  // last row with the anchor in its last cell, so that further steps to the left extend it; from
  // before the table, it is the first row the other way round.
  selectRowFromOutside(index: number, isFromEnd: boolean): void {
    this.RemoveSelection();
    const row = this.Content[index];
    if (!row?.Content.length) return;
    const first = { Row: index, Cell: 0 };
    const last = { Row: index, Cell: row.Content.length - 1 };
    const { Selection } = this;
    Selection.Use = true;
    Selection.Type = table_Selection_Cell;
    Selection.StartPos.Pos = isFromEnd ? last : first;
    Selection.EndPos.Pos = isFromEnd ? first : last;
    this.CurCell = row.Content[Selection.EndPos.Pos.Cell]!;
    this.private_SetSelectionData(this.cellsOfRows(index, index));
  },

  MoveCursorUpToLastRow(x: number, y: number, isExtending = false): void {
    this.enterFromOutside(this.Content.length - 1, x, y, isExtending, true);
  },

  MoveCursorDownToFirstRow(x: number, y: number, isExtending = false): void {
    this.enterFromOutside(0, x, y, isExtending, false);
  },

  // Enters the first or last row vertically. Without extending, it is an ordinary entry at `x`.
  // With cells already selected, the anchor stays and the end moves to the cell at `x`. Otherwise
  // the whole row is selected, from the side it is entered from.
  enterFromOutside(index: number, x: number, y: number, isExtending: boolean, isFromBelow: boolean): void {
    const row = this.Content[index];
    if (!row?.Content.length) return;
    if (!isExtending) {
      this.enterRow(row, x, y, isFromBelow);
      return;
    }
    if (this.IsCellSelection()) {
      const cell = this.cellOfRowAt(row, x);
      if (!cell) return;
      cell.Content_SetCurPosXY(x, y);
      this.CurCell = cell;
      this.Selection.EndPos.Pos = this.placeOf(cell);
      this.private_UpdateSelectedCellsArray();
      return;
    }
    const first = { Row: index, Cell: 0 };
    const last = { Row: index, Cell: row.Content.length - 1 };
    this.selectCells(isFromBelow ? last : first, isFromBelow ? first : last);
    row.Content[0]!.Content_SetCurPosXY(x, y);
  },

  // At a point

  MoveCursorToXY(x: number, y: number, _isLine = false, _isKeepingRealPos = true, givenPage = 0): void {
    // The page is held within those laid out: of three pages, 7 becomes 2 and -1 becomes 0. A
    // table without pages also gives 0.
    const page = Math.max(0, Math.min(givenPage, this.Pages.length - 1));
    const cell = this.cellAt(x, y, page);
    if (!cell) return;
    const { Selection } = this;
    Selection.Type = table_Selection_Text;
    Selection.Type2 = table_Selection_Common;
    Selection.StartPos.Pos = this.placeOf(cell);
    Selection.EndPos.Pos = this.placeOf(cell);
    Selection.CurRow = cell.GetRowIndex();
    this.CurCell = cell;
    // The cell's text counts pages from its own first one: page 2 of the table is page 1 of a cell
    // that starts on page 1.
    cell.Content_MoveCursorToXY(x, y, false, true, page - cell.Content.GetRelativeStartPage());
  },

  /** With the tab key: the text of the next cell is selected. Behind the last cell a new row begins. */
  MoveCursorToCell(isNext = true): void {
    const { CurCell: cell } = this;
    if (!cell) return;
    let next = this.neighbourOf(cell, isNext ? 1 : -1);
    if (!next && isNext) {
      this.RemoveSelection();
      // The row is added from the place of `CurCell`, so a selection is removed first. Whatever
      // adding the row has selected is removed too, before the next cell is looked up again.
      this.AddTableRow(false, 1);
      this.RemoveSelection();
      next = this.neighbourOf(cell, 1);
    }
    // There is still none before the first cell, or if no row could be added. The cursor then
    // stays where it is.
    if (!next) return;
    this.RemoveSelection();
    this.CurCell = next;
    if (next.Content.IsEmpty()) next.Content_MoveCursorToStartPos();
    else next.Content.SelectAll();
    this.adoptTextSelection();
    // What is selected in the table now, is selected in everything around it.
    this.Document_SetThisElementCurrent(false);
  },

  IsCursorAtBegin(): boolean {
    const { CurCell: cell } = this;
    // Without a cell the row index is undefined and not 0, so this is false and the `cell!` below
    // is not reached.
    const isFirst = cell?.GetRowIndex() === 0 && cell.Index === 0;
    return isFirst && !this.Selection.Use && cell!.Content.IsCursorAtBegin();
  },

  IsCursorAtEnd(): boolean {
    const { CurCell: cell } = this;
    // Lower parts of merged cells don't count as a next cell, so the last cell with a text of its
    // own is the end even if such parts follow it.
    return cell !== null && !this.Selection.Use && !this.neighbourOf(cell, 1) && cell.Content.IsCursorAtEnd();
  },

  // Where it is

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true): CaretRecord | null {
    const { CurCell: cell } = this;
    // The frame of vertical text has to be up to date before the cursor's place is worked out from
    // it.
    if (cell?.IsVerticalText()) this.private_UpdateCellFrame(cell, this.RowsInfo[cell.GetRowIndex()]?.StartPage ?? 0);
    return cell?.Content.RecalculateCurPos(isUpdateX, isUpdateY, isUpdateTarget) ?? null;
  },

  GetCursorPosXY(): { X: number; Y: number } {
    // With whole cells selected, the place is that of the first paragraph in the first selected
    // cell. If there is no such paragraph, it is 0, 0.
    if (!this.IsCellSelection()) return this.CurCell?.Content.GetCursorPosXY() ?? { X: 0, Y: 0 };
    const [first] = this.GetSelectionArray();
    const paragraph = first && this.Content[first.Row]?.Content[first.Cell]?.Content.GetFirstParagraph();
    return paragraph ? { X: paragraph.X, Y: paragraph.Y } : { X: 0, Y: 0 };
  },

  GetSelectionAnchorPos(): { X0: number; X1: number; Y: number; Page: number } | null {
    const first = this.GetSelectionArray()[0];
    const cell = first && this.Content[first.Row]?.Content[first.Cell];
    const info = first && this.RowsInfo[first.Row];
    if (!cell || !info) return null;
    const { X_cell_start, X_cell_end } = cell.Metrics;
    const page = info.StartPage;
    // `Y` is looked up with the page counted within the table, while the page returned counts from
    // the table's absolute start: 1 within a table that starts on 4 gives 5.
    return { X0: X_cell_start, X1: X_cell_end, Y: info.Y[page] ?? 0, Page: page + this.GetAbsoluteStartPage() };
  },

  /** Whether the cursor lies on a page of the table or before it, so that it can be shown. */
  CanUpdateTarget(page: number): boolean {
    if (!this.Pages.length) return false;
    const { Selection } = this;
    // With a selection it is the moving end that has to be visible, not the cell of the cursor.
    const cell = Selection.Use
      ? this.Content[Selection.EndPos.Pos.Row]?.Content[Selection.EndPos.Pos.Cell]
      : this.CurCell;
    if (!cell) return false;
    const row = cell.GetRowIndex();
    const record = this.Pages[page];
    // For a page that is not laid out, the last known page answers: the row must have been reached
    // by then.
    if (!record) return this.Pages.at(-1)!.LastRow >= row;
    // If the page ends with row 4, row 2 is already there and row 6 is not. Row 4 itself may go on
    // to the next page, so its text has to decide.
    if (record.LastRow !== row) return record.LastRow > row;
    return cell.Content.CanUpdateTarget(page - cell.Content.GetRelativeStartPage());
  },
});
