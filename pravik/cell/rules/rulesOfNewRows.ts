import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { isRules, rangesOf, withRanges } from '../belongings/ruleRecords.ts';
import { isInReport } from '../pivots/following/notedRules.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { validationsIn, withValidations } from '../validation/DataValidation.ts';

/** So many cells above each other that a rule is for make a list. */
const usualEntries = 3;

/**
 * Rows that are inserted right below a list are like its last one, also by its rules: nobody would see who hasn't paid, nor that an
 * entry is none of those that the list allows. Rows within it are under them anyway.
 */
export function ruleNewRows(ws: Worksheet, { c1, r1, c2, r2 }: Range): void {
  const kept = keptOf(ws);
  const endsAbove = (range: Range): boolean =>
    range.r2 === r1 - 1 && range.getHeight() >= usualEntries && range.c1 >= c1 && range.c2 <= c2;
  /** Null where none of them grows. */
  const grownFrom = (ranges: readonly Range[]): Range[] | null =>
    ranges.some(endsAbove)
      ? ranges.map((range) => (endsAbove(range) ? new Range(range.c1, range.r1, range.c2, r2) : range))
      : null;
  const looks = kept.map((record) => {
    const ranges = isRules(record) ? rangesOf(record.bytes) : [];
    const grown = grownFrom(ranges);
    if (!grown || isInReport(kept, ranges)) return record;
    return { item: record.item, bytes: withRanges(record.bytes, ranges, grown) };
  });
  const allowed = validationsIn(kept);
  const entries = allowed.map((one) => {
    const grown = grownFrom(one.ranges);
    return grown ? one.withRanges(grown) : one;
  });
  const next = entries.some((one, at) => one !== allowed[at]) ? withValidations(looks, entries) : looks;
  if (next.some((record, at) => record !== kept[at]))
    changeBelongings(ws, () => {
      ws.kept = next;
    });
}
