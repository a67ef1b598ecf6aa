import {
  c_oSer_ConditionalFormatting as Formatting,
  c_oSer_ConditionalFormattingRule as Rule,
} from '../../common/base/codes/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { Belongings } from '../belongings/followers.ts';
import { changeItems, readLong, writeLong } from '../belongings/itemBytes.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { type Change, isBelongings, withData } from './changes.ts';

// Rules name their formats by places in the workbook's list. Where others have added some, own ones are further on.

function movedRules(kept: KeptItems | undefined, first: number, step: number): KeptItems | undefined {
  return kept?.map((one) => {
    if (one.item !== T.ConditionalFormatting) return one;
    const bytes = changeItems(one.bytes, items, (item, rule) =>
      item !== Formatting.ConditionalFormattingRule
        ? rule
        : changeItems(rule, items, (part, value) => {
            const place = readLong(value);
            return part === Rule.DxfId && place >= first ? writeLong(place + step) : value;
          }).slice(),
    );
    return bytes === one.bytes ? one : { item: one.item, bytes };
  });
}

const moved = (belongings: Belongings, first: number, step: number): Belongings =>
  Object.assign(Object.create(Belongings.prototype) as Belongings, belongings, {
    kept: movedRules(belongings.kept, first, step),
  });

/** The changes of a step whose formats, from one on, have gone some places further. */
export function withFormats<Part>(parts: readonly Part[], first: number, step: number): readonly Part[] {
  if (step === 0) return parts;
  return parts.map((part) => {
    if (!Array.isArray(part)) return part;
    return (part as Change[]).map((change) => {
      if (!isBelongings(change)) return change;
      const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
      return withData(change, new UndoRedoData_FromTo(from, moved(to, first, step)));
    }) as Part;
  });
}
