import { methodsOf } from '../../common/base/methods.ts';
import { visibleBoxOf } from '../../common/view/visibleBox.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { nextOpenCell } from '../protection/protectedRanges.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { AxisMap } from './AxisMap.ts';
import { nextEnd } from './dataEdges.ts';
import type { Box } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** Which cells are selected, and how keys move among them. */
export const viewSelection = methodsOf<WorkbookView>()({
  get activeCell(): Range {
    const { row, col } = this.sheet!.selectionRange.activeCell;
    return this.metrics!.wholeCell(row, col);
  },

  /** The range with the active cell. */
  get selectedRange(): Range {
    const { ranges, activeCellId } = this.sheet!.selectionRange;
    return ranges[activeCellId] ?? ranges[0]!;
  },

  get hasSeveralCells(): boolean {
    const { sheet, metrics, selectedRange } = this;
    if (!sheet || !metrics) return false;
    const { r1, c1 } = this.activeCell;
    return !sheet.selectionRange.isSingleRange() || !selectedRange.isEqual(metrics.wholeCell(r1, c1));
  },

  /** The same as formulas name it: a cell that was joined from several has its value in the first of them. */
  get namedRange(): Range {
    const { r1, c1 } = this.activeCell;
    return this.hasSeveralCells ? this.selectedRange : new Range(c1, r1, c1, r1);
  },

  /** Selects a range beside those that are selected. */
  addSelection(range: Range): void {
    const selection = this.sheet?.selectionRange;
    if (!selection) return;
    selection.isOfFile = false;
    selection.addRange();
    selection.getLast().assign2(range);
    selection.activeCell = new CellBase(range.r1, range.c1);
    this.onSelection();
  },

  /** Selects a range, or what lies between the active cell and it. */
  select(range: Range, isExtending = false): void {
    const { sheet } = this;
    if (!sheet) return;
    const { selectionRange } = sheet;
    selectionRange.isOfFile = false;
    if (isExtending) {
      const { row, col } = selectionRange.activeCell;
      const cells = new Range(col, row, col, row);
      cells.union2(range);
      this.selectedRange.assign2(this.metrics!.wholeCells(cells));
    } else selectionRange.assign2(range);
    this.onSelection();
  },

  /** Other drawings are selected, or none: the interface asks what of them it can change. */
  onDrawings(): void {
    this.requestPaint();
    this.listener.onSelection();
  },

  isSeen(range: Range): boolean {
    const { w, h } = this.metrics!.placeOf(range);
    return w > 0 && h > 0;
  },

  /**
   * People mean what they see: once the active cell is hidden, the next one that is seen takes its place, among the selected
   * ones if it can be. Who went to a hidden cell stays there, and so does who is typing. Answers whether there is another one.
   */
  leaveHidden(): boolean {
    const { metrics, sheet } = this;
    if (!metrics || !sheet || this.editor.place) return false;
    const isSeen = this.isSeen(this.activeCell);
    if (isSeen) this.isHiddenMeant = false;
    if (isSeen || this.isHiddenMeant) return false;
    const { selectionRange } = sheet;
    const { ranges, activeCell } = selectionRange;
    const range = [this.selectedRange, ...ranges].find((one) => this.isSeen(one));
    const { r1, c1, r2, c2 } = range ?? new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);
    const row = metrics.rows.seenWithin(r1, r2, activeCell.row);
    const cell = metrics.wholeCell(row, metrics.columns.seenWithin(c1, c2, activeCell.col));
    if (range) {
      selectionRange.activeCellId = ranges.indexOf(range);
      selectionRange.activeCell = new CellBase(cell.r1, cell.c1);
    } else {
      selectionRange.assign2(cell);
      selectionRange.hidden = ranges;
    }
    return true;
  },

  onSelection(): void {
    if (this.sheet) this.sheet.selectionRange.hidden = [];
    this.isHiddenMeant = this.metrics !== null && !this.isSeen(this.activeCell);
    this.objectRender.leave();
    this.lineStart = null;
    this.wayThrough = null;
    this.fillButton.show(false);
    this.showSelection();
  },

  showSelection(): void {
    if (this.editor.isWaiting) this.editor.follow();
    this.cellBar.showValue();
    this.requestPaint();
    this.listener.onSelection();
  },

  /** Moves the active cell, over hidden rows and columns. */
  move(rows: number, columns: number, isExtending = false): void {
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const from = isExtending ? this.movingEnd(this.selectedRange) : this.activeCell;
    const step = (axis: AxisMap, start: number, end: number, by: number): number => {
      if (by === 0) return start;
      const next = Math.min(axis.count - 1, Math.max(0, (by > 0 ? end : start) + by));
      // Where no more are seen, people stay: what is typed next would fall on hidden cells.
      return by > 0 ? Math.max(start, axis.seenFrom(next)) : Math.min(start, axis.seenUpTo(next));
    };
    const isDown = rows !== 0;
    const way = !isExtending && this.wayThrough?.isColumn === isDown ? this.wayThrough.at : null;
    const row = step(metrics.rows, from.r1, from.r2, rows);
    const column = step(metrics.columns, from.c1, from.c2, columns);
    const next = isDown ? metrics.wholeCell(row, way ?? column) : metrics.wholeCell(way ?? row, column);
    this.select(next, isExtending);
    if (!isExtending && !next.isOneCell()) this.wayThrough = { isColumn: isDown, at: way ?? (isDown ? column : row) };
    this.revealEnd(next);
  },

  /** Scrolls to where the selection has come. The end of whole rows and columns is nothing to look at. */
  revealEnd(end: Range): void {
    const type = rangeTypeOf(this.selectedRange);
    const [main] = this.panes();
    if (type === c_oRangeType.Range || !main) {
      this.reveal(end);
      return;
    }
    const { r1, c1, r2, c2 } = main.cells;
    const row = type === c_oRangeType.Row ? end.r1 : Math.min(r1 + 1, r2);
    const col = type === c_oRangeType.Col ? end.c1 : Math.min(c1 + 1, c2);
    this.reveal(new Range(col, row, col, row));
  },

  /** Goes to where content ends or begins. */
  jump(rows: number, columns: number, isExtending = false): void {
    this.listener.makeWaitingChanges();
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const active = this.activeCell;
    const edge = nextEnd(sheet, active, isExtending ? this.movingEnd(this.selectedRange) : active, rows, columns);
    const next = metrics.wholeCell(Math.min(edge.r1, this.room.lastRow), Math.min(edge.c1, this.room.lastColumn));
    this.select(next, isExtending);
    this.revealEnd(next);
  },

  /**
   * Goes on after an entry: around several selected cells, else to the next cell, on protected sheets to the next that
   * people may fill in. After tabs, Enter begins a new line.
   */
  step(rows: number, columns: number): void {
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const active = this.activeCell;
    const range = this.selectedRange;
    const start = this.lineStart ?? active.c1;
    const open = rows === 0 && sheet.getSheetProtection() ? nextOpenCell(sheet, active, columns < 0) : null;
    if (!range.isEqual(active)) this.stepWithin(range, rows, columns);
    else if (columns > 0 && this.listener.goOnInTable()) this.lineStart = this.activeCell.c1;
    else if (open) {
      this.select(metrics.wholeCell(open.r1, open.c1));
      this.reveal(this.activeCell);
    } else if (rows === 0) {
      this.move(0, columns);
      this.lineStart = start;
    } else if (this.lineStart === null) this.move(rows, 0);
    else {
      this.select(metrics.wholeCell(active.r1, start));
      this.move(rows, 0);
    }
  },

  stepWithin({ c1, r1, c2, r2 }: Range, rows: number, columns: number): void {
    const { metrics } = this;
    const { selectionRange } = this.sheet!;
    let { row, col } = selectionRange.activeCell;
    const isShown = (): boolean => {
      const whole = metrics!.wholeCell(row, col);
      const isFirst = whole.r1 === row && whole.c1 === col;
      return isFirst && metrics!.rows.sizeOf(row) > 0 && metrics!.columns.sizeOf(col) > 0;
    };
    do {
      row += rows;
      col += columns;
      if (col > c2 || col < c1) {
        col = col > c2 ? c1 : c2;
        row += columns;
      } else if (row > r2 || row < r1) {
        row = row > r2 ? r1 : r2;
        col += rows;
      }
      if (row > r2) row = r1;
      if (row < r1) row = r2;
      if (col > c2) col = c1;
      if (col < c1) col = c2;
    } while (!isShown() && !selectionRange.activeCell.isEqual(new CellBase(row, col)));
    this.goWithin(row, col);
  },
  /** Makes a cell the active one. Several selected cells stay so, where it is one of them. */
  goWithin(row: number, col: number): void {
    const { selectionRange } = this.sheet!;
    const { ranges } = selectionRange;
    const isOne = ranges.length === 1 && ranges[0]!.isEqual(this.activeCell);
    const place = ranges.findIndex((range) => range.contains(col, row));
    if (isOne || place < 0) this.select(this.metrics!.wholeCell(row, col));
    else {
      if (!this.selectedRange.contains(col, row)) selectionRange.activeCellId = place;
      selectionRange.activeCell = new CellBase(row, col);
      this.onSelection();
    }
    this.reveal(this.activeCell);
  },

  /** The corner of the selection that is opposite of the active cell. */
  movingEnd(range: Range): Range {
    const { row, col } = this.sheet!.selectionRange.activeCell;
    const { rows, columns } = this.metrics!;
    // Before the active cell there may be hidden ones.
    const r = rows.startOf(row) === rows.startOf(range.r1) ? range.r2 : range.r1;
    const c = columns.startOf(col) === columns.startOf(range.c1) ? range.c2 : range.c1;
    return new Range(c, r, c, r);
  },

  /** Scrolls as little as it takes to see a cell. */
  reveal(range: Range): void {
    if (!this.metrics) return;
    this.room.goOnFrom(range.r1, range.c1);
    this.revealBox(this.metrics.placeOf(range));
  },

  revealBox(box: Box): void {
    const { metrics, zoom } = this;
    if (!metrics) return;
    const { row, col } = this.frozen;
    const startX = metrics.columns.startOf(col);
    const startY = metrics.rows.startOf(row);
    const width = this.grid.clientWidth - this.headerWidth - startX * zoom - 16;
    // On a phone, a sheet or the keyboard may cover the lower rows.
    const covered = this.grid.getBoundingClientRect().bottom - visibleBoxOf(this.grid).bottom;
    const height = this.grid.clientHeight - covered - this.headerTop - startY * zoom - 16;
    const along = (from: number, size: number, scroll: number, room: number): number => {
      if (from < scroll) return from;
      // Of what is longer than the view, the beginning is enough.
      const needed = size > room ? room / 2 : size;
      return from + needed > scroll + room ? Math.max(0, Math.min(from, from + size - room)) : scroll;
    };
    if (box.x >= startX) {
      this.scrollX = along((box.x - startX) * zoom, box.w * zoom, this.scrollX, width);
    }
    if (box.y >= startY) {
      this.scrollY = along((box.y - startY) * zoom, box.h * zoom, this.scrollY, height);
    }
  },
});
