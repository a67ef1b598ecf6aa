import { Range } from '../base/Range.ts';
import { changeReferences, isSameSheet } from '../calculation/rewriteFormula.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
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
  const parts = partsShown(sheet, range);
  const height = parts.reduce((sum, part) => sum + part.getHeight(), 0);
  const places = placesShown(target, new Range(c1, r1, c2, r1 + height - 1));
  const moves: MovedRows[] = [];
  let at = 0;
  let next = places[0]?.r1 ?? 0;
  for (const part of parts)
    for (let row = part.r1; row <= part.r2 && at < places.length; ) {
      const count = Math.min(part.r2 - row, places[at]!.r2 - next) + 1;
      const from = new Range(part.c1, row, part.c2, row + count - 1);
      moves.push({ from, to: new Range(c1, next, c2, next + count - 1) });
      row += count;
      next += count;
      if (next > places[at]!.r2) next = places[++at]?.r1 ?? 0;
    }
  const isBeside = sheet !== target || c2 < range.c1 || range.c2 < c1;
  const isUp = ({ from, to }: MovedRows): boolean => isBeside || to.r1 < from.r1;
  return [...moves.filter(isUp), ...moves.filter((move) => !isUp(move)).reverse()];
}

/** Whether a formula of what is moved counts several rows of it, between which hidden ones stay: it would lose some. */
export function losesHiddenRows(sheet: Worksheet, range: Range, moves: readonly MovedRows[]): boolean {
  const name = sheet.getName();
  let isLosing = false;
  const look = (named: Range, of: string): undefined => {
    const isAmong = named.r1 < named.r2 && isSameSheet(of, name) && named.isIntersect(range);
    isLosing ||= isAmong && !named.containsRange(range) && !moves.some(({ from }) => from.containsRange(named));
  };
  for (const { from } of moves)
    sheet.forFormulasIn(from, (_formula, cell) => void changeReferences(cell.getFormula(), name, name, look));
  return isLosing;
}
