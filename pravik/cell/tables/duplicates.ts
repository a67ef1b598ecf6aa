import { CellValueType } from '../../common/numbers/constants.ts';
import type { Range } from '../base/Range.ts';
import { removeComments } from '../comments/CellComment.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { applyFilter, filtersOf, isFilteredOut, isInUse } from './filterRows.ts';

/** What a cell says, whatever its format: 6.40 is 6.4, and two days are not one because both show their month alone. */
function contentOf(cell: Cell): string {
  const number = cell.getType() === CellValueType.Number ? cell.getNumberValue() : null;
  // Sums of the same amounts may differ behind all digits that people see.
  return number === null ? cell.getValueWithoutFormat().toLowerCase() : String(Number(number.toPrecision(15)));
}

/**
 * Removes the rows of a range that say in some of its columns what a row above says. Those below come up. Rows that a filter hides
 * stay, and are compared to none.
 */
export function removeDuplicates(
  ws: Worksheet,
  { c1, r1, c2, r2 }: Range,
  places: readonly number[],
): { removed: number; left: number } {
  ws.workbook.dependencyFormulas.finishCalculation();
  const known = new Set<string>();
  const last = Math.min(r2, ws.nRowsCount - 1);
  const double = new Set<number>();
  for (let row = r1; row <= last; row++) {
    if (isFilteredOut(ws, row)) continue;
    const key = JSON.stringify(places.map((place) => ws.getCell3(row, c1 + place).ofFirstCell(contentOf)));
    if (known.has(key)) double.add(row);
    known.add(key);
  }
  // Formulas elsewhere go on naming the whole range: its cells are filled anew, none of them goes.
  const lines = Array.from({ length: last - r1 + 1 }, (_, place) => r1 + place).filter((row) => !double.has(row));
  const order = [...lines, ...double];
  const range = ws.getRange3(r1, c1, last, c2);
  if (double.size) {
    const rows = Array.from(order.keys(), (place) => r1 + place);
    range.orderCells(range.bbox, order, rows, false);
    const left = ws.getRange3(last - double.size + 1, c1, last, c2);
    left.cleanText();
    left.removeHyperlink(null, true);
    removeComments(ws, left.bbox);
    // Other rows stand where the filter has hidden some.
    for (const placed of filtersOf(ws))
      if (isInUse(placed.filter) && placed.rows.isIntersect(range.bbox)) applyFilter(ws, placed);
  }
  return { removed: double.size, left: known.size };
}
