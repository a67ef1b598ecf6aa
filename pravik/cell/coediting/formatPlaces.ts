import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { Belongings } from '../belongings/followers.ts';
import { placeRuleFormats } from '../belongings/ruleFormats.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { type Change, isBelongings, withData } from './changes.ts';

// Rules name their formats by places in the workbook's list. Where others have added some, own ones are further on.

/** The changes of a step whose formats, from one on, have gone some places further. */
export function withFormats<Part>(parts: readonly Part[], first: number, step: number): readonly Part[] {
  if (step === 0) return parts;
  // What a change has left is the same list before and after it.
  const lists = new Map<KeptItems, KeptItems>();
  const moved = (belongings: Belongings): Belongings => {
    const { kept } = belongings;
    if (!kept) return belongings;
    const next = lists.get(kept) ?? placeRuleFormats(kept, (place) => (place >= first ? place + step : place));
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
