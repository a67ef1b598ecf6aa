import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { isRules, rangesOf, withRanges } from '../belongings/ruleRecords.ts';
import { isInReport } from '../pivots/following/notedRules.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** So many cells above each other that a rule is for make a list. */
const usualEntries = 3;

/**
 * Rows that are inserted right below a list look like its last one, also by its rules: nobody would see who hasn't paid. Those
 * within it are under them anyway.
 */
export function ruleNewRows(ws: Worksheet, { c1, r1, c2, r2 }: Range): void {
  const kept = keptOf(ws);
  const next = kept.map((record) => {
    if (!isRules(record)) return record;
    const ranges = rangesOf(record.bytes);
    const endsAbove = (range: Range): boolean =>
      range.r2 === r1 - 1 && range.getHeight() >= usualEntries && range.c1 >= c1 && range.c2 <= c2;
    if (!ranges.some(endsAbove) || isInReport(kept, ranges)) return record;
    const grown = ranges.map((range) => (endsAbove(range) ? new Range(range.c1, range.r1, range.c2, r2) : range));
    return { item: record.item, bytes: withRanges(record.bytes, ranges, grown) };
  });
  if (next.some((record, at) => record !== kept[at]))
    changeBelongings(ws, () => {
      ws.kept = next;
    });
}
