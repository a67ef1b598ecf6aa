import { Range } from '../../base/Range.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';

export const hasInk = (cell: Cell): boolean => cell.number !== null || cell.getValueWithoutFormat().trim() !== '';

/** Nobody fills in more of them by hand: somebody has given whole columns lines or a colour. */
const mostEmptyRows = 250;

/** Tells apart how the cells of a row look; null where any of them has content. */
function looksOf(sheet: Worksheet, row: number, lastColumn: number): string | null {
  let looks = '';
  const isFilled = sheet.getRange3(row, 0, row, lastColumn)._foreachNoEmpty((cell, _row, column) => {
    if (hasInk(cell)) return true;
    looks += `${column} ${cell.xfs?.getIndexNumber()},`;
    return undefined;
  });
  return isFilled ? null : looks;
}

/** The first of all the rows that end a sheet without content and look alike, where these are more than anybody wants. */
export function endlessRowsFrom(sheet: Worksheet, { r2, c2 }: Range): number | null {
  const looks = looksOf(sheet, r2, c2);
  if (!looks) return null;
  let first = r2;
  while (first > 0 && looksOf(sheet, first - 1, c2) === looks) first--;
  const isMerged = sheet.mergeManager.get(new Range(0, first, c2, r2)).all.length > 0;
  return r2 - first < mostEmptyRows || isMerged ? null : first;
}
