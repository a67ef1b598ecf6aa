import type { Worksheet } from './Worksheet.ts';

/** Knows which rows and columns of a sheet are hidden, without asking each of them. */
export class HiddenManager {
  private readonly ws: Worksheet;
  private rows: number[] | null = null;
  private cols: number[] | null = null;
  /** How often something was hidden or shown. */
  changes = 0;

  constructor(ws: Worksheet) {
    this.ws = ws;
  }

  initPostOpen(): void {
    this.rows = null;
    this.cols = null;
  }

  /** A row or column was hidden or shown. */
  addHidden(isRow: boolean, _index: number): void {
    this.changes++;
    if (isRow) this.rows = null;
    else this.cols = null;
  }

  private getRows(): number[] {
    if (!this.rows) {
      this.rows = [];
      const { rowsData } = this.ws;
      for (let row = Math.max(0, rowsData.getMinIndex()); row <= rowsData.getMaxIndex(); row++)
        if (this.ws.getRowHidden(row)) this.rows.push(row);
    }
    return this.rows;
  }

  private getCols(): number[] {
    this.cols ??= this.ws.aCols.flatMap((col) => (col?.getHidden() ? col.index : []));
    return this.cols;
  }

  /** How many rows from the first to the last given one are hidden. */
  getHiddenRowsCount(first: number, last: number): number {
    const rows = this.getRows();
    return placeOf(rows, last + 1) - placeOf(rows, first);
  }

  getHiddenColsCount(first: number, last: number): number {
    const cols = this.getCols();
    return placeOf(cols, last + 1) - placeOf(cols, first);
  }
}

/** How many numbers of a sorted list are smaller. */
function placeOf(sorted: readonly number[], value: number): number {
  let from = 0;
  let to = sorted.length;
  while (from < to) {
    const middle = (from + to) >> 1;
    if (sorted[middle]! < value) from = middle + 1;
    else to = middle;
  }
  return from;
}
