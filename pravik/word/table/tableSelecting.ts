/*
 * Turns pointer positions and select commands into a table selection, and answers what that
 * selection covers. Two corners, StartPos and EndPos, are set first;
 * private_UpdateSelectedCellsArray then derives the list of cells in Data from them, so it has to
 * run after a corner moves. A press and the drag that follows stay with the text of one cell until
 * the pointer leaves it, and go over to whole cells from there. The queries branch on
 * IsCellSelection: whole cells are answered from the list, text by the content of CurCell. Saved
 * states nest, with the table's own entry behind those of its current cell.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { PointerEvent } from '../document/elementCursor.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { NearestPos, NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { SelectionBounds, SelectionRect } from '../paragraph/caret/paragraphSelection.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { CellPos } from './tableRecords.ts';
import {
  newTableSelection,
  table_Selection_Cell,
  table_Selection_Common,
  table_Selection_Text,
} from './tableSelection.ts';

/** A table's selection, kept to be put back. */
interface TableState {
  Selection: CTable['Selection'];
  CurCell: CellPos;
}

const isSame = (one: CellPos, other: CellPos): boolean => one.Row === other.Row && one.Cell === other.Cell;

/** Selecting with the pointer, and asking what is selected. */
export const tableSelecting = methodsOf<CTable>()({
  // Switching on leaves the corners and Data as they are, so the caller still has to say which
  // cells are meant. A selection already in use keeps its type, even if it is one of text.
  SetSelectionUse(isUse: boolean): void {
    if (!isUse) this.RemoveSelection();
    else if (!this.Selection.Use) {
      this.Selection.Use = true;
      this.Selection.Type = table_Selection_Cell;
    }
  },

  // With a negative direction the corners swap roles: in a table of 2 rows with 3 cells, StartPos
  // gets row 1, cell 2 and EndPos row 0, cell 0. The list of cells is the same either way. An
  // empty table gives row -1, for which no cell is found, so the list becomes empty.
  SelectAll(direction = 1): void {
    const last = this.Content.length - 1;
    const first = { Row: 0, Cell: 0 };
    const end = { Row: last, Cell: (this.Content[last]?.Content.length ?? 1) - 1 };
    const { Selection } = this;
    Object.assign(Selection, {
      Use: true,
      Start: false,
      Type: table_Selection_Cell,
      Type2: table_Selection_Common,
      Data2: null,
    });
    const [start, stop] =
      direction < 0 ? [Selection.EndPos, Selection.StartPos] : [Selection.StartPos, Selection.EndPos];
    Object.assign(start, { Pos: first, PageIndex: 0 });
    Object.assign(stop, { Pos: end, PageIndex: Math.max(0, this.Pages.length - 1) });
    this.private_UpdateSelectedCellsArray();
  },

  /** Leads one end of the selection to the edge of the table: from then on, whole cells are selected. */
  SetSelectionToBeginEnd(isSelectionStart: boolean, isElementStart: boolean): void {
    const { Selection } = this;
    const last = this.Content.length - 1;
    // Anything but an explicit false counts as the start of the table.
    const edge =
      isElementStart !== false
        ? { Row: 0, Cell: 0 }
        : { Row: last, Cell: (this.Content[last]?.Content.length ?? 1) - 1 };
    // Text selected in the current cell has to go while the selection is still one of text, or it
    // would stay marked inside its cell.
    if (Selection.Type !== table_Selection_Cell) this.CurCell?.Content.RemoveSelection();
    Selection.Type = table_Selection_Cell;
    if (isSelectionStart) {
      Selection.isFromOutside = true;
      Selection.StartPos.Pos = edge;
    } else {
      Selection.EndPos.Pos = edge;
      // The selection began in a cell and now leaves the table. That cell is kept once in
      // leftCell, since StartPos is moved and later calls would otherwise store the moved corner.
      // Pressed at row 1, cell 1 of a table with 3 rows and 3 columns and led to the end, the
      // corners become row 1, cell 0 and row 2, cell 2, which areWholeRows takes as full rows.
      if (!Selection.isFromOutside) {
        Selection.leftCell ??= Selection.StartPos.Pos;
        Selection.StartPos.Pos = this.rowEndOpposite(edge, Selection.leftCell.Row);
      }
    }
    this.private_UpdateSelectedCellsArray();
  },

  /** The cell of a row with which whole rows are selected from a corner of the table on. */
  rowEndOpposite(corner: CellPos, row: number): CellPos {
    // The row must exist. In a row of one cell both ends are cell 0, which still counts as a whole
    // row.
    return { Row: row, Cell: corner.Cell === 0 ? this.Content[row]!.Content.length - 1 : 0 };
  },

  StartSelectionFromCurPos(): void {
    const { CurCell: cell, Selection } = this;
    if (!cell) return;
    Object.assign(Selection, { Use: true, isFromOutside: false, leftCell: null });
    Selection.StartPos.Pos = this.placeOf(cell);
    Selection.EndPos.Pos = this.placeOf(cell);
    // Data is filled from the two equal corners, although the selection becomes one of text just
    // below.
    this.private_UpdateSelectedCellsArray();
    const cursor = cell.Content.GetCursorPosXY();
    Object.assign(Selection.StartPos, cursor);
    Selection.Type = table_Selection_Text;
    Selection.CurRow = cell.GetRowIndex();
    cell.Content.StartSelectionFromCurPos();
  },

  // With the pointer

  Selection_SetStart(x: number, y: number, givenPage: number, _isTableBorder = false): void {
    // Pages outside the table are drawn to the nearest one: page 5 of 3 becomes 2, and without
    // pages the result is 0.
    const page = Math.max(0, Math.min(givenPage, this.Pages.length - 1));
    const hit = this.private_CheckHitInBorder(x, y, page);
    const cell = this.cellAt(x, y, page);
    // RemoveSelection moves CurCell to the old end corner, so the new cell is assigned only
    // afterwards. A press that meets no cell still drops the old selection.
    this.RemoveSelection();
    if (!cell) return;
    const { Selection } = this;
    this.CurCell = cell;
    Object.assign(Selection, { Use: true, Start: true, Type2: table_Selection_Common, Data2: null, CurRow: hit.Row });
    for (const end of [Selection.StartPos, Selection.EndPos])
      Object.assign(end, { Pos: this.placeOf(cell), X: x, Y: y, PageIndex: page });
    // A hit beside a row spreads the corners over that row, and one on a cell's edge leaves both
    // corners on the cell. For a column, selectColumns replaces corners and list once more, but
    // leaves X and Y of the press alone, which pressedColumn reads during the drag.
    if (hit.RowSelection || hit.ColumnSelection || hit.CellSelection) {
      Selection.Type = table_Selection_Cell;
      if (hit.RowSelection) {
        Selection.StartPos.Pos = { Row: hit.Row, Cell: 0 };
        Selection.EndPos.Pos = { Row: hit.Row, Cell: this.Content[hit.Row]!.Content.length - 1 };
      }
      this.private_UpdateSelectedCellsArray();
      if (hit.ColumnSelection) this.selectColumns([cell]);
      return;
    }
    Selection.Type = table_Selection_Text;
    cell.Content_Selection_SetStart(x, y, page - cell.Content.GetRelativeStartPage());
    // Whether anything is selected is for the cell's content to say after the press. Type stays
    // text even if Use is false, so a drag can go on from here.
    Selection.Use = cell.Content.IsSelectionUse();
  },

  Selection_SetEnd(x: number, y: number, givenPage: number, event?: PointerEvent | null): void {
    const page = Math.max(0, Math.min(givenPage, this.Pages.length - 1));
    const cell = this.cellAt(x, y, page);
    const { Selection } = this;
    if (!cell) return;
    const place = this.placeOf(cell);
    // The pointer is back over a cell, so the corner that was moved when it left the table returns
    // to where the press was.
    Selection.StartPos.Pos = Selection.leftCell ?? Selection.StartPos.Pos;
    Selection.leftCell = null;
    Object.assign(Selection.EndPos, { X: x, Y: y, PageIndex: page });
    const start = this.Content[Selection.StartPos.Pos.Row]?.Content[Selection.StartPos.Pos.Cell];
    // Has to be asked before EndPos.Pos changes: it tells whether the drag has covered whole rows
    // up to now.
    const isWholeRow =
      Selection.Type === table_Selection_Cell && this.areWholeRows(Selection.StartPos.Pos, Selection.EndPos.Pos);
    // Only a selection that is still one of text gets here. Once the drag has reached another
    // cell, Type is cell, and coming back selects the first cell as a whole.
    if (Selection.Type === table_Selection_Text && isSame(Selection.StartPos.Pos, place)) {
      cell.Content_Selection_SetEnd(x, y, page - cell.Content.GetRelativeStartPage(), event);
      this.CurCell = cell;
      this.adoptTextSelection();
      return;
    }
    if (Selection.Type === table_Selection_Text) start?.Content.RemoveSelection();
    Selection.Use = true;
    Selection.Type = table_Selection_Cell;
    const { RowSelection: isBeside, ColumnSelection: isAbove, Row: row } = this.private_CheckHitInBorder(x, y, page);
    // Columns are selected only if both the press and the pointer now are above one; the columns
    // between them are included.
    const pressed = isAbove && !Selection.isFromOutside ? this.pressedColumn() : null;
    if (pressed) {
      this.selectColumns([pressed, cell]);
      return;
    }
    // Rows stay whole while the pointer is beside the table. From row 1, cell 0, a pointer beside
    // row 3 of 3 cells gives the end corner row 3, cell 2. Inside the table the plain cell under
    // the pointer is the corner.
    const isOfRows = Selection.isFromOutside || (isBeside && isWholeRow);
    Selection.EndPos.Pos = isOfRows ? this.rowEndOpposite(Selection.StartPos.Pos, row) : place;
    Selection.CurRow = place.Row;
    this.private_UpdateSelectedCellsArray();
  },

  /** A cell of the column above which the button went down. */
  pressedColumn(): CTableCell | null {
    const { X, Y, PageIndex } = this.Selection.StartPos;
    // The hit test is repeated at the stored point, since selectColumns may have set StartPos.Pos
    // to another cell of the column.
    return this.private_CheckHitInBorder(X, Y, PageIndex).ColumnSelection ? this.cellAt(X, Y, PageIndex) : null;
  },

  // With nearPos the coordinates and the page are ignored, and the position is looked for in the
  // text of the selected cells.
  CheckPosInSelection(x: number, y: number, page: number, nearPos?: NearPosition | null): boolean {
    if (nearPos) {
      if (!this.IsCellSelection()) return this.CurCell?.Content_CheckPosInSelection(0, 0, 0, nearPos) ?? false;
      return this.textCells().some((cell) =>
        this.withAll(cell, () => cell.Content_CheckPosInSelection(0, 0, 0, nearPos)),
      );
    }
    if (!this.Pages[page]) return false;
    const cell = this.cellAt(x, y, page);
    if (!cell) return false;
    if (this.IsCellSelection()) return this.GetSelectionArray().some((place) => isSame(place, this.placeOf(cell)));
    // Selected text lies in the current cell alone, so a point over another cell is outside.
    if (cell !== this.CurCell) return false;
    return cell.Content_CheckPosInSelection(x, y, page - cell.Content.GetRelativeStartPage());
  },

  Get_NearestPos(
    page: number,
    x: number,
    y: number,
    isAnchor?: boolean,
    drawing?: ParaDrawing | null,
  ): NearestPos | null {
    const cell = this.cellAt(x, y, page);
    return cell?.Content_Get_NearestPos(page - cell.Content.GetRelativeStartPage(), x, y, isAnchor, drawing) ?? null;
  },

  // What is selected

  /** While a command is for whole cells, it is for all of their text. */
  withAll<Result>(cell: CTableCell, run: () => Result): Result {
    cell.Content.SetApplyToAll(true);
    // The flag is taken back even if the command throws. It goes to false and not to its former
    // value, so calls for the same cell must not be nested.
    try {
      return run();
    } finally {
      cell.Content.SetApplyToAll(false);
    }
  },

  // Selected cells count as something even without text in them.
  IsSelectionEmpty(isCheckingHidden?: boolean): boolean {
    if (!this.Selection.Use) return true;
    return this.IsCellSelection() ? false : (this.CurCell?.Content.IsSelectionEmpty(isCheckingHidden) ?? true);
  },

  Selection_CheckParaEnd(): boolean {
    return false;
  },

  getSelectionRects(page: number): SelectionRect[] {
    const record = this.Pages[page];
    // Rows that have just gone are still to be laid out without.
    if (!record || this.IsEmptyPage(page) || record.LastRow >= this.Content.length) return [];
    const absolute = this.GetAbsolutePage(page);
    if (!this.IsCellSelection()) {
      const { CurCell: cell } = this;
      if (!cell || !this.Selection.Use) return [];
      return cell.Content.getSelectionRects(page - cell.Content.GetRelativeStartPage());
    }
    // The parts of a vertical merge below its first cell give no rectangle, unless nothing else is
    // selected: then textCells names the cell that shows there.
    const cells = new Set(this.textCells());
    const boxes = this.boxesOfPage(page, record.FirstRow, record.LastRow).filter(
      ({ cell, band }) => !band.isHeader && cells.has(cell),
    );
    return boxes.map(({ x, top, right, bottom }) => ({ Page: absolute, X: x, Y: top, W: right - x, H: bottom - top }));
  },

  GetSelectionBounds(): SelectionBounds | null {
    if (!this.IsCellSelection()) return this.CurCell?.Content.GetSelectionBounds() ?? null;
    const rects = this.Pages.flatMap((_, page) => this.getSelectionRects(page));
    const { StartPos, EndPos } = this.Selection;
    // Start and End follow the order of the page; only Direction tells which way it was selected.
    // From row 1, cell 2 to row 0, cell 0 gives -1.
    const isBackward =
      StartPos.Pos.Row > EndPos.Pos.Row || (StartPos.Pos.Row === EndPos.Pos.Row && StartPos.Pos.Cell > EndPos.Pos.Cell);
    const [first, last] = [rects[0], rects.at(-1)];
    return first && last ? { Start: first, End: last, Direction: isBackward ? -1 : 1 } : null;
  },

  GetSelectedText(isClearText = false, options?: TextOptions): string | null {
    if (!this.IsCellSelection()) return this.CurCell?.Content.GetSelectedText(isClearText, options) ?? null;
    if (isClearText) return null;
    const cells = this.targetCells().filter(({ Row }) => options?.WithRemoved || !Row!.isLeftOut());
    // Behind the last cell that is selected of a row the next one begins.
    const rowEnd = { ...options, TableCellSeparator: options?.TableRowSeparator ?? '\r\n' };
    // For two rows "a b" and "c d", b and d are asked with the row separator. The last cell has no
    // follower, so it gets that one too.
    const texts = cells.map((cell, index) =>
      this.withAll(cell, () =>
        cell.Content.GetSelectedText(false, cells[index + 1]?.Row === cell.Row ? options : rowEnd),
      ),
    );
    return texts.join('');
  },

  GetText(options?: TextOptions): string {
    return this.Content.filter((row) => options?.WithRemoved || !row.isLeftOut())
      .flatMap((row) => row.Content.map((cell) => cell.Content.GetText(options)))
      .join('');
  },

  // To be put back later

  GetSelectionState(): object[] {
    const { Selection, CurCell: cell } = this;
    // The ends are cloned, so that later moves of the corners don't reach the kept state. A border
    // being dragged is not kept.
    const kept = {
      ...Selection,
      StartPos: structuredClone(Selection.StartPos),
      EndPos: structuredClone(Selection.EndPos),
      Data: this.IsCellSelection() ? structuredClone(Selection.Data) : [],
      Type2: table_Selection_Common,
      Data2: null,
    };
    const own: TableState = { Selection: kept, CurCell: cell ? this.placeOf(cell) : { Row: 0, Cell: 0 } };
    return [...(cell?.Content.GetSelectionState() ?? []), own];
  },

  SetSelectionState(states: readonly object[], index = states.length - 1): void {
    const own = states[index] as Partial<TableState> | undefined;
    // Others may have put the table to where something else was.
    if (!own?.Selection || !own.CurCell) return;
    // Must come before the selection is replaced, as the old one still tells which cells to clear.
    this.RemoveSelection();
    // Cloned again, so the same state can be put back more than once.
    this.Selection = structuredClone(own.Selection);
    const { Row, Cell } = own.CurCell;
    // If the place has gone, the current cell stays. The entry before the table's own belongs to
    // the cell, hence index - 1.
    this.CurCell = this.Content[Row]?.Content[Cell] ?? this.CurCell;
    this.CurCell?.Content.SetSelectionState(states, index - 1);
  },

  Get_SelectionState2(): { Id: string; CellId: string; Data: object } {
    const { CurCell: cell } = this;
    const Data = cell?.Content.getCurrentElement()?.Get_SelectionState2();
    return { Id: this.Id, CellId: cell?.Id ?? '', Data: { Data } };
  },

  Set_SelectionState2(state: { Id: string; CellId?: string; Data?: object }): void {
    // The cell is found by its Id, so it may have moved within the table. If it has gone, the
    // cursor goes to the start.
    const cell = this.allCells().find(({ Id }) => Id === state.CellId);
    if (!cell) {
      this.MoveCursorToStartPos(false);
      return;
    }
    this.CurCell = cell;
    this.Selection = newTableSelection();
    this.Selection.StartPos.Pos = this.placeOf(cell);
    this.Selection.EndPos.Pos = this.placeOf(cell);
    this.Selection.Type = table_Selection_Common;
    if (state.Data)
      cell.Content.Set_SelectionState2(state.Data as Parameters<typeof cell.Content.Set_SelectionState2>[0]);
  },
});
