import {
  c_oSer_ConditionalFormatting as Record,
  c_oSer_ConditionalFormattingRule as Rule,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import type { KeptItem, KeptItems } from '../../common/base/records/keptItems.ts';
import { cornerOf, Range } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { changeItems, changeText, readLong, readText, writeText } from './itemBytes.ts';

// Rules that format cells stay in their records as files have them.

/** Far from all edges, so that what a formula names from there is on the sheet. */
export const middle = new Range(8000, 500_000, 8000, 500_000);

export const isRules = ({ item }: KeptItem): boolean => item === SheetItem.ConditionalFormatting;

/** Changes each rule of the records; nothing is left of one that becomes null. Records without rules go. */
export function changeEach(
  kept: KeptItems,
  change: (rule: Uint8Array, priority: number) => Uint8Array | null,
): KeptItems {
  return kept.flatMap((record) => {
    if (!isRules(record)) return record;
    let hasRules = false;
    const bytes = changeItems(record.bytes, items, (item, value) => {
      if (item !== Record.ConditionalFormattingRule) return value;
      let priority = 0;
      changeItems(value, items, (part, own) => {
        if (part === Rule.Priority) priority = readLong(own);
        return own;
      });
      const next = change(value, priority);
      hasRules ||= next !== null;
      return next;
    });
    return hasRules ? { item: record.item, bytes } : [];
  });
}

export const rangesOf = (record: Uint8Array): Range[] => {
  let ranges: Range[] = [];
  changeItems(record, items, (item, value) => {
    if (item === Record.SqRef) ranges = g_oRangeCache.getRangesFromSqRef(readText(value));
    return value;
  });
  return ranges;
};

/**
 * Changes the rules of a record for other cells. Their formulas speak of the first row and column, and may have to name more cells
 * before.
 */
export function withRanges(
  record: Uint8Array,
  from: readonly Range[],
  to: readonly Range[],
  grow = (formula: string): string => formula,
): Uint8Array {
  const [before, after] = [cornerOf(from), cornerOf(to)];
  const follow = changeText((formula) =>
    shiftReferences(grow(formula), after.row - before.row, after.col - before.col, true),
  );
  return changeItems(record, items, (item, value) => {
    if (item === Record.SqRef) return writeText(getSqRefString(to));
    if (item !== Record.ConditionalFormattingRule) return value;
    return changeItems(value, items, (part, own) => (part === Rule.FormulaCF ? follow(own) : own));
  });
}
