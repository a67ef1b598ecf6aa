import { Range } from '../base/Range.ts';
import type { InputCells } from '../sheet/inputTables.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { readCell } from './cellScalars.ts';
import type { Matrix, Scalar } from './values.ts';

/** What stands above a block and beside it: the values, and the formulas. */
export function bordersOf({ r1, c1, r2, c2 }: Range): Range[] {
  return r1 > 0 && c1 > 0 ? [new Range(c1 - 1, r1 - 1, c2, r1 - 1), new Range(c1 - 1, r1, c1 - 1, r2)] : [];
}

/** Tries all values, and puts back what the cells had. `calculate` works out what follows from a change. */
export function workOutTable(
  ws: Worksheet,
  { r1, c1, r2, c2 }: Range,
  { across, down }: InputCells,
  calculate: () => void,
): Matrix {
  const results: Scalar[][] = Array.from({ length: r2 - r1 + 1 }, () => []);
  const [rowCell, columnCell] = [across, down].map((name) => (name ? ws.getRange2(name) : null));
  const kept = [rowCell, columnCell].map((range) => range?.ofFirstCell((cell) => cell.getValueData()));
  const above = Array.from({ length: c2 - c1 + 1 }, (_, at) => readCell(ws, r1 - 1, c1 + at));
  const beside = Array.from({ length: r2 - r1 + 1 }, (_, at) => readCell(ws, r1 + at, c1 - 1));
  const give = (range: typeof rowCell, value: Scalar | undefined): void =>
    range?._foreach((cell) => cell.putValue(typeof value === 'string' ? value : Number(value ?? 0)));
  try {
    // With one cell for values, each line of the block has a formula of its own.
    for (let row = 0; row < (down ? results.length : 1); row++)
      for (let col = 0; col < (across ? above.length : 1); col++) {
        give(rowCell, above[col]);
        give(columnCell, beside[row]);
        calculate();
        if (across && down) results[row]![col] = readCell(ws, r1 - 1, c1 - 1);
        else if (down) results[row] = above.map((_, at) => readCell(ws, r1 - 1, c1 + at));
        else for (const [at, line] of results.entries()) line[col] = readCell(ws, r1 + at, c1 - 1);
      }
  } finally {
    for (const [at, range] of [rowCell, columnCell].entries())
      if (range && kept[at]) range._foreach((cell) => cell.setValueData(kept[at]!));
    calculate();
  }
  return results;
}
