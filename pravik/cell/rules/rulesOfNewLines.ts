import { keptOf } from '../../common/base/records/keptItems.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import { Range, withRange } from '../base/Range.ts';
import { GrownRows } from '../belongings/cellChange.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { isRules, rangesOf, withRanges } from '../belongings/ruleRecords.ts';
import { isInReport } from '../pivots/following/notedRules.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { validationsIn, withValidations } from '../validation/DataValidation.ts';
import { isAny, isNumber, kindOf, readBy } from '../view/listCells.ts';

/** So many cells above each other, or side by side, that a rule is for make a list. */
const usualEntries = 3;

/** Whether formulas of a column read several cells of a list in their rows. Of columns that came before, they may have none yet. */
const hasTotalsIn = (ws: Worksheet, col: number, list: Range): boolean =>
  isAny(ws, new Range(col, list.r1, col, list.r2), (cell) => {
    const { nRow } = cell;
    const text = cell.getFormula();
    const isOfRow = (range: Range): boolean =>
      range.c1 < range.c2 && range.containsRow(nRow) && range.isIntersect(list);
    return text.includes(':') && readBy(ws, text, nRow, col).some(isOfRow);
  });

/**
 * Formulas of a rule that name all of its list go on to do so with new rows: who is there twice is marked in these, too. The list has
 * the columns of the rule, and those of which it reads the cell in each row.
 */
function growthOf(ws: Worksheet, ranges: readonly Range[], r1: number, r2: number): (formula: string) => string {
  const all = ranges.reduce((whole, one) => whole.union(one));
  return (formula) => {
    const grownIn = (c1: number, c2: number): string => {
      const list = new Range(c1, Math.max(0, all.r1 - 1), c2, r1 - 1);
      return new GrownRows(ws, list, all.r1, r2).formula(formula, ws.getName());
    };
    if (!formula.includes(':')) return formula;
    const inRow = readBy(ws, formula, all.r1, all.c1).filter((one) => one.r1 === all.r1 && one.r2 === all.r1);
    const { c1, c2 } = inRow.reduce((whole, one) => whole.union(one), all);
    // Functions such as COUNTIFS have all their ranges alike, also those of other columns.
    return grownIn(c1, c2) === formula ? formula : grownIn(0, gc_nMaxCol0);
  };
}

/**
 * Rows that are inserted right below a list are like its last one, also by its rules: nobody would see who hasn't paid, nor that an
 * entry is none of those that the list allows. So are rows within it, also where cells that were moved have split its ranges. Of
 * columns, such as the last days of a month, the same holds where totals stand behind them: others may be for totals or remarks.
 */
export function ruleNewLines(ws: Worksheet, cells: Range, areColumns: boolean): void {
  const kept = keptOf(ws);
  /** As if all were about rows. */
  const turned = ({ c1, r1, c2, r2 }: Range): Range =>
    areColumns ? new Range(r1, c1, r2, c2) : new Range(c1, r1, c2, r2);
  const { c1, r1, c2, r2 } = turned(cells);
  /** Null where none of them grows. */
  const grownFrom = (own: readonly Range[]): Range[] | null => {
    const ranges = own.map(turned);
    const below = ranges.filter((range) => range.r1 === r2 + 1);
    const added = ranges
      .filter((range) => range.r2 === r1 - 1)
      .flatMap((above) => {
        const isList =
          above.getHeight() >= usualEntries &&
          above.c1 >= c1 &&
          above.c2 <= c2 &&
          (!areColumns || hasTotalsIn(ws, r2 + 1, turned(above)));
        return (isList ? [above] : below).flatMap((range) => {
          const [first, last] = [Math.max(above.c1, range.c1), Math.min(above.c2, range.c2)];
          return first <= last ? new Range(first, r1, last, r2) : [];
        });
      });
    return added.length ? added.reduce(withRange, ranges).map(turned) : null;
  };
  const growthFrom = (ranges: readonly Range[]): ((formula: string) => string) =>
    areColumns ? (formula) => formula : growthOf(ws, ranges, r1, r2);
  const looks = kept.map((record) => {
    const ranges = isRules(record) ? rangesOf(record.bytes) : [];
    const grown = grownFrom(ranges);
    if (!grown || isInReport(kept, ranges)) return record;
    return { item: record.item, bytes: withRanges(record.bytes, ranges, grown, growthFrom(ranges)) };
  });
  const allowed = validationsIn(kept);
  const entries = allowed.map((one) => {
    const grown = grownFrom(one.ranges);
    if (!grown) return one;
    const grow = growthFrom(one.ranges);
    const { formula1, formula2 } = one;
    return Object.assign(one.withRanges(grown), {
      formula1: formula1 && grow(formula1),
      formula2: formula2 && grow(formula2),
    });
  });
  const next = entries.some((one, at) => one !== allowed[at]) ? withValidations(looks, entries) : looks;
  if (next.some((record, at) => record !== kept[at]))
    changeBelongings(ws, () => {
      ws.kept = next;
    });
}

/** What stands in a cell, if it is no formula. */
const entryAt = (ws: Worksheet, row: number, col: number): string | null =>
  ws
    .getCell3(row, col)
    .ofFirstCell((cell) => (cell.isFormula() || !cell.hasContent() ? null : isNumber(cell) ? kindOf(cell) : 'text'));

/**
 * Entries right below a list look like its others, also by the rules that are for all of these: a measure beyond its limits would
 * seem to be within them.
 */
export function ruleNewEntries(ws: Worksheet, { c1, r1, c2, r2 }: Range): void {
  const kept = keptOf(ws);
  if (r1 < usualEntries || !kept.some(isRules)) return;
  const above = Array.from({ length: usualEntries }, (_, place) => r1 - 1 - place);
  const added: Range[] = [];
  for (let col = c1; col <= c2; col++) {
    const kind = entryAt(ws, r1, col);
    if (kind !== null && above.every((row) => entryAt(ws, row, col) === kind)) added.push(new Range(col, r1, col, r2));
  }
  if (added.length === 0) return;
  const next = kept.map((record) => {
    const ranges = isRules(record) ? rangesOf(record.bytes) : [];
    const isUnder = (row: number, col: number): boolean => ranges.some((range) => range.contains(col, row));
    const own = added.filter((one) => !isUnder(r1, one.c1) && above.every((row) => isUnder(row, one.c1)));
    if (own.length === 0 || isInReport(kept, ranges)) return record;
    const bytes = withRanges(record.bytes, ranges, own.reduce(withRange, ranges), growthOf(ws, ranges, r1, r2));
    return { item: record.item, bytes };
  });
  if (next.some((record, at) => record !== kept[at]))
    changeBelongings(ws, () => {
      ws.kept = next;
    });
}
