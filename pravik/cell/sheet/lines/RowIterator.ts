import type { SheetMemory } from '../../memory/SheetMemory.ts';
import { Cell } from '../cells/Cell.ts';
import type { Worksheet } from '../Worksheet.ts';

/** A column that can have cells in the rows of a walk, and in which of them. */
interface ColumnSpan {
  col: number;
  minIndex: number;
  maxIndex: number;
  isInserted: boolean;
}

/** Walks over a sheet row by row, and in each row only over the columns that can have a cell there. */
export class SweepLineRowIterator {
  row = -1;
  col = -1;
  colData: SheetMemory | null = null;
  private cellsByCol: readonly (SheetMemory | undefined)[] = [];
  /** The columns of the current row, from left to right. */
  private active: number[] = [];
  private place = 0;
  private isStale = false;
  private toInsert: number[] = [];
  private toDelete: number[] = [];
  private byStart: ColumnSpan[] = [];
  private startIndex = 0;
  private byEnd: ColumnSpan[] = [];
  private endIndex = 0;

  init(cellsByCol: readonly (SheetMemory | undefined)[], r1: number, c1: number, c2: number): void {
    this.cellsByCol = cellsByCol;
    this.row = r1 - 1;
    this.col = -1;
    this.colData = null;
    this.active = [];
    this.toInsert = [];
    this.toDelete = [];
    this.startIndex = 0;
    this.endIndex = 0;
    const spans: ColumnSpan[] = [];
    const last = Math.min(c2, cellsByCol.length - 1);
    for (let col = c1; col <= last; col++) {
      const store = cellsByCol[col];
      if (!store || store.getMaxIndex() < r1) continue;
      const minIndex = Math.max(r1, store.getMinIndex());
      spans.push({ col, minIndex, maxIndex: store.getMaxIndex(), isInserted: false });
    }
    this.byStart = spans.toSorted((first, second) => first.minIndex - second.minIndex);
    this.byEnd = spans.toSorted((first, second) => first.maxIndex - second.maxIndex);
  }

  nextRow(): void {
    this.setRow(this.row + 1);
  }

  /** Rows only increase. */
  setRow(row: number): void {
    this.row = row;
    this.col = -1;
    this.colData = null;
    this.place = 0;
    const { byStart, byEnd } = this;
    for (; this.startIndex < byStart.length && byStart[this.startIndex]!.minIndex <= row; this.startIndex++) {
      const span = byStart[this.startIndex]!;
      if (row > span.maxIndex) continue;
      span.isInserted = true;
      this.toInsert.push(span.col);
    }
    for (; this.endIndex < byEnd.length && byEnd[this.endIndex]!.maxIndex < row; this.endIndex++) {
      const span = byEnd[this.endIndex]!;
      if (span.isInserted) this.toDelete.push(span.col);
    }
    this.isStale = this.toInsert.length > 0 || this.toDelete.length > 0;
  }

  nextCol(): boolean {
    if (this.isStale) this.update();
    const { active } = this;
    if (this.place >= active.length) return false;
    this.col = active[this.place++]!;
    this.colData = this.cellsByCol[this.col]!;
    return true;
  }

  private update(): void {
    const gone = new Set(this.toDelete);
    const active = gone.size > 0 ? this.active.filter((col) => !gone.has(col)) : this.active;
    for (const col of this.toInsert) if (!gone.has(col)) active.push(col);
    if (this.toInsert.length > 0) active.sort((first, second) => first - second);
    this.active = active;
    this.toInsert = [];
    this.toDelete = [];
    this.isStale = false;
  }
}

/** Hands out the cells of rows, from left to right. One object serves for all of them. */
export class RowIterator {
  private ws!: Worksheet;
  private cell!: Cell;
  private readonly iter = new SweepLineRowIterator();

  init(ws: Worksheet, r1: number, c1: number, c2: number): void {
    this.ws = ws;
    this.cell = new Cell(ws);
    ws.workbook.loadCells.push(this.cell);
    this.iter.init(ws.cellsByCol, r1, c1, c2);
  }

  setRow(row: number): void {
    this.iter.setRow(row);
  }

  /** The next cell of the row, which is valid until the next call. */
  next(): Cell | undefined {
    const { iter, cell, ws } = this;
    cell.saveContent(true);
    while (iter.nextCol()) {
      const inUse = ws.findLoadedCell(iter.row, iter.col, cell);
      if (inUse) return inUse;
      if (cell.loadContent(iter.row, iter.col, iter.colData!)) return cell;
    }
    return undefined;
  }

  release(): void {
    this.cell.saveContent(true);
    this.ws.workbook.loadCells.pop();
  }
}
