import { Range } from '../base/Range.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/rangeType.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { hidingIn, partsShown, placesShown } from '../tables/filterRows.ts';

/** Some rows of a block, and where they come to. */
interface MovedRows {
  readonly from: Range;
  readonly to: Range;
}

/** Whether cells are meant with those that a filter hides: a column goes as a whole, and so does one of a list. */
function isWhole(sheet: Worksheet, range: Range, isCopy: boolean): boolean {
  const type = rangeTypeOf(range);
  const hiding = hidingIn(sheet, range);
  const hasAll = hiding.every(({ header, rows }) => range.r1 <= header.r1 && rows.r2 <= range.r2);
  return type === c_oRangeType.Col || type === c_oRangeType.All || (!isCopy && hiding.length > 0 && hasAll);
}

/**
 * The steps that take a block to another place: rows that a filter hides stay as they are, here and there. None covers cells
 * that a later one takes.
 */
export function movesAmongRows(
  sheet: Worksheet,
  range: Range,
  target: Worksheet,
  { c1, r1, c2, r2 }: Range,
  isCopy: boolean,
): MovedRows[] {
  if (isWhole(sheet, range, isCopy)) return [{ from: range, to: new Range(c1, r1, c2, r2) }];
  let next = r1;
  const moves = partsShown(sheet, range).flatMap((part) => {
    let row = part.r1;
    return placesShown(target, new Range(c1, next, c2, next + part.getHeight() - 1)).map((to): MovedRows => {
      const from = new Range(part.c1, row, part.c2, row + to.getHeight() - 1);
      row += to.getHeight();
      next = to.r2 + 1;
      return { from, to };
    });
  });
  const isUp = ({ from, to }: MovedRows): boolean => to.r1 < from.r1;
  return [...moves.filter(isUp), ...moves.filter((move) => !isUp(move)).reverse()];
}
