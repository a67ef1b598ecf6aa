import {
  c_oSer_ConditionalFormatting as Formatting,
  c_oSer_ConditionalFormattingRule as Rule,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { Belongings } from '../belongings/followers.ts';
import { changeItems, readLong, writeLong } from '../belongings/itemBytes.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { type Change, isBelongings, withData } from './changes.ts';

// Rules name their formats by places in the workbook's list. Where others have added some, own ones are further on.

function movedRules(kept: KeptItems, first: number, step: number): KeptItems {
  let isSame = true;
  const rules = kept.map((one) => {
    if (one.item !== T.ConditionalFormatting) return one;
    const bytes = changeItems(one.bytes, items, (item, rule) =>
      item !== Formatting.ConditionalFormattingRule
        ? rule
        : changeItems(rule, items, (part, value) => {
            const place = readLong(value);
            return part === Rule.DxfId && place >= first ? writeLong(place + step) : value;
          }).slice(),
    );
    if (bytes === one.bytes) return one;
    isSame = false;
    return { item: one.item, bytes };
  });
  return isSame ? kept : rules;
}

/** The changes of a step whose formats, from one on, have gone some places further. */
export function withFormats<Part>(parts: readonly Part[], first: number, step: number): readonly Part[] {
  if (step === 0) return parts;
  // What a change has left is the same list before and after it.
  const lists = new Map<KeptItems, KeptItems>();
  const moved = (belongings: Belongings): Belongings => {
    const { kept } = belongings;
    if (!kept) return belongings;
    const next = lists.get(kept) ?? movedRules(kept, first, step);
    lists.set(kept, next);
    return next === kept
      ? belongings
      : Object.assign(Object.create(Belongings.prototype) as Belongings, belongings, { kept: next });
  };
  return parts.map((part) => {
    if (!Array.isArray(part)) return part;
    return (part as Change[]).map((change) => {
      if (!isBelongings(change)) return change;
      const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
      return withData(change, new UndoRedoData_FromTo(moved(from), moved(to)));
    }) as Part;
  });
}
