import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { isRules, rangesOf, withRanges } from '../belongings/ruleRecords.ts';
import { isInReport } from '../pivots/following/notedRules.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** So many cells above each other that a rule is for make a list. */
const usualEntries = 3;

const holds = (ranges: readonly Range[], row: number, col: number): boolean =>
  ranges.some((range) => range.contains(col, row));

/** One more cell below some ranges. It joins those beside it, and with them the rows above: lists grow for years. */
function withCell(ranges: readonly Range[], row: number, col: number): Range[] {
  const isBeside = ({ r1, r2, c1, c2 }: Range): boolean =>
    r1 === row && r2 === row && (c2 + 1 === col || c1 - 1 === col);
  const strip = ranges.filter(isBeside).reduce((all, one) => all.union(one), new Range(col, row, col, row));
  const others = ranges.filter((range) => !isBeside(range));
  const above = others.findIndex(({ r2, c1, c2 }) => r2 === row - 1 && c1 === strip.c1 && c2 === strip.c2);
  return above < 0 ? [...others, strip] : others.with(above, others[above]!.union(strip));
}

/** A new entry right below a list is marked by the rules of that: nobody would see who hasn't paid. */
export function goOnWithRules(ws: Worksheet, row: number, col: number): void {
  // On a protected sheet, an entry changes nothing beside itself.
  if (row < usualEntries || ws.getSheetProtection()) return;
  const above = Array.from({ length: usualEntries }, (_, at) => row - 1 - at);
  const kept = keptOf(ws);
  const next = kept.map((record) => {
    const ranges = isRules(record) ? rangesOf(record.bytes) : [];
    const isOfList = above.every((one) => holds(ranges, one, col)) && !isInReport(kept, ranges);
    if (!isOfList || holds(ranges, row, col)) return record;
    return { item: record.item, bytes: withRanges(record.bytes, ranges, withCell(ranges, row, col)) };
  });
  if (next.some((record, at) => record !== kept[at]))
    changeBelongings(ws, () => {
      ws.kept = next;
    });
}
