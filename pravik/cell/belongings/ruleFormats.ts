/*
 * Rewrites the format places held inside conditional formatting records, walking from record to
 * rule to part. A caller's function decides each new place, and records without a change come back
 * as the same objects.
 */
import {
  c_oSer_ConditionalFormatting as Formatting,
  c_oSer_ConditionalFormattingRule as Rule,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { changeItems, readLong, writeLong } from './itemBytes.ts';

/** Gives the formats that rules name other places in the workbook's list; a rule has none where that is null. */
export function placeRuleFormats(kept: KeptItems, placeOf: (place: number) => number | null): KeptItems {
  const placed = (value: Uint8Array): Uint8Array | null => {
    const known = readLong(value);
    const place = placeOf(known);
    // Handing back the same array is how the levels above learn that nothing changed.
    if (place === known) return value;
    // Null takes the format part out, while the rule itself stays.
    return place === null ? null : writeLong(place);
  };
  const format = (part: number, value: Uint8Array): Uint8Array | null => (part === Rule.DxfId ? placed(value) : value);
  let isSame = true;
  const rules = kept.map((one) => {
    if (one.item !== T.ConditionalFormatting) return one;
    const bytes = changeItems(one.bytes, items, (item, rule) =>
      item === Formatting.ConditionalFormattingRule ? changeItems(rule, items, format) : rule,
    );
    // Identity of the bytes decides here, so a list whose places all stay is returned as it came.
    if (bytes === one.bytes) return one;
    isSame = false;
    return { item: one.item, bytes };
  });
  return isSame ? kept : rules;
}

/** Rules that go to another workbook take their formats along. */
export const carryRuleFormats = (kept: KeptItems, { aDxfs }: Workbook, target: Workbook): KeptItems =>
  placeRuleFormats(kept, (place) => {
    // A place with no format in the source list gives null, so the carried rule loses its
    // reference instead of naming a foreign format.
    const format = aDxfs[place];
    return format ? target.placeOfDxf(format) : null;
  });
