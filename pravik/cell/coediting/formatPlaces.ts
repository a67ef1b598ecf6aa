import { historyitem_Worksheet_ChangeFilter } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { Belongings } from '../belongings/followers.ts';
import { placeRuleFormats } from '../belongings/ruleFormats.ts';
import {
  type PlaceFormat,
  placeFilterFormats,
  placeTableFormats,
  withViewFormats,
} from '../belongings/tableFormats.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import type { AutoFilter } from '../tables/AutoFilter.ts';
import type { FilterChange } from '../tables/filterRows.ts';
import type { TablePart } from '../tables/TablePart.ts';
import { type Change, isBelongings, withData } from './changes.ts';

// Rules, tables and filters name formats by places in the workbook's list. Where others have added some, own ones are further on.

/** From the first one on, formats have gone some places further. */
export interface NewPlaces {
  readonly first: number;
  readonly step: number;
  /** New names for styles of tables, by those that they had. */
  readonly names: ReadonlyMap<string, string>;
}

/** The changes of a step with the new places of their formats. */
export function withFormats<Part>(parts: readonly Part[], { first, step, names }: NewPlaces): readonly Part[] {
  if (step === 0 && names.size === 0) return parts;
  // What a change has left is the same before and after it.
  const known = new Map<object, object>();
  const once = <T extends object>(one: T, make: () => T): T => {
    const next = (known.get(one) as T | undefined) ?? make();
    known.set(one, next);
    return next;
  };
  const newStyleOf = ({ TableStyleInfo: look }: Partial<TablePart>): string | undefined => names.get(look?.Name ?? '');
  /** The same record where it names none of these formats. */
  const placed = <T extends object>(one: T, place: (one: T, placeOf: PlaceFormat) => T): T =>
    once(one, () => {
      let isMoved = newStyleOf(one) !== undefined;
      const copy = place(one, (at) => {
        isMoved ||= at >= first;
        return at >= first ? at + step : at;
      });
      return isMoved ? copy : one;
    });
  const placedAll = <T extends object>(list: readonly T[], place: (one: T, placeOf: PlaceFormat) => T): readonly T[] =>
    once(list, () => {
      const next = list.map((one) => placed(one, place));
      return next.some((one, at) => one !== list[at]) ? next : list;
    });
  const placedTable = (table: TablePart, placeOf: PlaceFormat): TablePart => {
    const copy = placeTableFormats(table.clone(), placeOf);
    const name = newStyleOf(copy);
    if (name !== undefined) copy.TableStyleInfo!.Name = name;
    return copy;
  };
  const placedFilter = (filter: AutoFilter | null): AutoFilter | null =>
    filter && placed(filter, (one, placeOf) => placeFilterFormats(one.clone(), placeOf));
  const ofBelongings = (belongings: Belongings): Belongings => {
    const { kept, tables, views, filter } = belongings;
    return Object.assign(Object.create(Belongings.prototype) as Belongings, belongings, {
      kept: kept && placed(kept, placeRuleFormats),
      tables: placedAll(tables, placedTable),
      views: placedAll(views, withViewFormats),
      filter: placedFilter(filter),
    });
  };
  const ofFilter = (one: FilterChange): FilterChange => ({ ...one, filter: placedFilter(one.filter) });
  const both = <T>(change: Change, place: (one: T) => T): Change => {
    const { from, to } = change.oData as UndoRedoData_FromTo<T>;
    return withData(change, new UndoRedoData_FromTo(place(from), place(to)));
  };
  return parts.map((part) => {
    if (!Array.isArray(part)) return part;
    return (part as Change[]).map((change) => {
      if (isBelongings(change)) return both(change, ofBelongings);
      return change.nActionType === historyitem_Worksheet_ChangeFilter ? both(change, ofFilter) : change;
    }) as Part;
  });
}
