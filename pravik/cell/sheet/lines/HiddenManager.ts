import type { Worksheet } from '../Worksheet.ts';

/** Knows which rows of a sheet are hidden, without asking each of them. */
export class HiddenManager {
  private readonly ws: Worksheet;
  private rows: number[] | null = null;
  /** How often something was hidden or shown. */
  changes = 0;

  constructor(ws: Worksheet) {
    this.ws = ws;
  }

  initPostOpen(): void {
    this.rows = null;
  }

  /** A row or column was hidden or shown. */
  addHidden(isRow: boolean, _index: number): void {
    this.changes++;
    if (isRow) this.rows = null;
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

  /** How many rows from the first to the last given one are hidden. */
  getHiddenRowsCount(first: number, last: number): number {
    const rows = this.getRows();
    return placeOf(rows, last + 1) - placeOf(rows, first);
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
