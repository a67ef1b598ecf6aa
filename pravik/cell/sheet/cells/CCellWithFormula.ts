import type { Worksheet } from '../Worksheet.ts';

/** The cell that a formula belongs to: its place, without anything that the cell holds. */
export class CCellWithFormula {
  ws: Worksheet;
  nRow: number;
  nCol: number;

  constructor(ws: Worksheet, row: number, col: number) {
    this.ws = ws;
    this.nRow = row;
    this.nCol = col;
  }
}
