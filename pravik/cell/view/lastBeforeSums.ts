import { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filledIn, isAny, isNumber, isText } from './listCells.ts';

/** The fewest entries whose sum tells that a number below them is their total: of a few small ones, another may be the sum by chance. */
const fewestSummed = 5;

/**
 * Whether the last row of a list has the sums of its columns as plain numbers, as lists from other programs do: it has more than one
 * of them, or nothing beside it where the row above has more.
 */
function endsWithSums(sheet: Worksheet, region: Range): boolean {
  const { c1, c2, r1, r2 } = region;
  const last = new Range(c1, r2, c2, r2);
  if (r2 - r1 <= fewestSummed || !isAny(sheet, last, isText)) return false;
  let [sums, mostSummed] = [0, 0];
  const isOther = (cell: Cell): boolean => {
    if (!isNumber(cell)) return false;
    const value = cell.getNumberValue()!;
    if (cell.isFormula()) return true;
    let [sum, count] = [0, 0];
    sheet.getRange3(r1 + 1, cell.nCol, r2 - 1, cell.nCol)._foreachNoEmpty((entry) => {
      const added = isNumber(entry) ? entry.getNumberValue() : 0;
      if (!added) return;
      sum += added;
      count++;
    });
    // A zero may be the sum of a column without amounts, but an entry as well: the others tell.
    if (value !== 0) {
      sums++;
      mostSummed = Math.max(mostSummed, count);
    }
    return Math.abs(sum - value) >= 0.005;
  };
  if (isAny(sheet, last, isOther) || mostSummed < fewestSummed) return false;
  const filled = (row: number): number => filledIn(sheet, region, row).columns.length;
  return sums > 1 || filled(r2) < filled(r2 - 1);
}

/** So many rows may end a list with its sums: net, tax and gross. */
const mostSums = 3;

/** The last row of a list before such sums, and what they lead to. */
export function lastBeforeSums(sheet: Worksheet, { c1, r1, c2, r2 }: Range): number {
  for (let row = r2; row > r2 - mostSums; row--) if (endsWithSums(sheet, new Range(c1, r1, c2, row))) return row - 1;
  return r2;
}
