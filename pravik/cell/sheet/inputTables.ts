import { Range } from '../base/Range.ts';
import type { DataTable } from './cells/formulaServices.ts';

// What formulas give for other values of a cell, or of two: a block of results, with the values beside it and above it. Files
// tell which cells take these values; here the block has an array formula that names them, "TABLE(of the row, of the column)".

export interface InputCells {
  /** The cell that takes the values above the block, and the one for those beside it. */
  readonly across: string;
  readonly down: string;
}

/** What formulas have in place of a cell that was deleted. */
const gone = '#REF!';
const written = /^TABLE\(([^,]*!\w*|[A-Z]+\d+)?,([^,]*!\w*|[A-Z]+\d+)?\)$/;
/** One that was moved to another sheet is out of reach. */
const within = (cell: string): string => (cell.includes('!') ? gone : cell);

export function inputsOf(text: string): InputCells | null {
  const [, across = '', down = ''] = written.exec(text) ?? [];
  return across || down ? { across: within(across), down: within(down) } : null;
}

/** The formula of a block; null where its cells for the values are no cells. */
export function formulaOfTable({ r1, r2, dt2d, dtr, del1, del2 }: DataTable): string | null {
  const [first, second] = [del1 ? gone : r1, del2 ? gone : r2];
  if (!first || (dt2d && !second)) return null;
  const text = dt2d ? `TABLE(${first},${second})` : dtr ? `TABLE(${first},)` : `TABLE(,${first})`;
  return inputsOf(text) && text;
}

export function tableOfFormula(text: string, ref: Range): DataTable | null {
  const inputs = inputsOf(text);
  if (!inputs) return null;
  const { across, down } = inputs;
  const dt2d = across !== '' && down !== '';
  const [first, second] = [across || down, dt2d ? down : null];
  const cells = { r1: first === gone ? null : first, r2: second === gone ? null : second };
  return { ...cells, dt2d, dtr: across !== '', del1: first === gone, del2: second === gone, ref: ref.getName() };
}

/** What stands above a block and beside it: the values, and the formulas. */
export function bordersOf({ r1, c1, r2, c2 }: Range): Range[] {
  return r1 > 0 && c1 > 0 ? [new Range(c1 - 1, r1 - 1, c2, r1 - 1), new Range(c1 - 1, r1, c1 - 1, r2)] : [];
}
