import { Range } from '../base/Range.ts';
import type { InputCells } from '../sheet/inputTables.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { putScalar, readCell } from './cellScalars.ts';
import { errors, type Matrix, type Scalar } from './values.ts';

/** What stands above a block and beside it: the values, and the formulas. */
export function bordersOf({ r1, c1, r2, c2 }: Range): Range[] {
  return r1 > 0 && c1 > 0 ? [new Range(c1 - 1, r1 - 1, c2, r1 - 1), new Range(c1 - 1, r1, c1 - 1, r2)] : [];
}

/**
 * Tries all values, and puts back what the cells had. `calculate` works out what follows from a change, and tells whether
 * there is time to go on; null where there is none.
 */
export function workOutTable(
  ws: Worksheet,
  { r1, c1, r2, c2 }: Range,
  { across, down }: InputCells,
  calculate: () => boolean,
): Matrix | null {
  const results: Scalar[][] = Array.from({ length: r2 - r1 + 1 }, () => []);
  const [rowCell, columnCell] = [across, down].map((name) => (name ? ws.getRange2(name) : null));
  // A cell for the values was deleted.
  if ((across && !rowCell) || (down && !columnCell))
    return results.map(() => Array.from({ length: c2 - c1 + 1 }, () => errors.ref));
  const kept = [rowCell, columnCell].map((range) => range?.ofFirstCell((cell) => cell.getValueData()));
  const above = Array.from({ length: c2 - c1 + 1 }, (_, at) => readCell(ws, r1 - 1, c1 + at));
  const beside = Array.from({ length: r2 - r1 + 1 }, (_, at) => readCell(ws, r1 + at, c1 - 1));
  const give = (range: typeof rowCell, value: Scalar | undefined): void =>
    range?._foreach((cell) =>
      cell.recordValueChange(() => {
        cell.setFormulaInternal(null);
        putScalar(cell, value ?? null);
      }),
    );
  try {
    // With one cell for values, each line of the block has a formula of its own.
    for (let row = 0; row < (down ? results.length : 1); row++)
      for (let col = 0; col < (across ? above.length : 1); col++) {
        give(rowCell, above[col]);
        give(columnCell, beside[row]);
        if (!calculate()) return null;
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
