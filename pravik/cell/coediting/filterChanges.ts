import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import {
  historyitem_Worksheet_ChangeFilter,
  historyitem_Worksheet_RowProp,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import { autoFilter } from '../binary/tableItems.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_ShiftCells } from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter, type FilterColumn } from '../tables/AutoFilter.ts';
import { mergeRecords } from './mergeLists.ts';
import { bytesOfField } from './travelValues.ts';

// Each column of a filter is a choice of its own: people can make several at once.

const field = autoFilter(T.AutoFilter, false);
const isSame = (one: Partial<AutoFilter>, other: Partial<AutoFilter>): boolean => {
  const [first, second] = [one, other].map((parts) =>
    bytesOfField(field, { AutoFilter: Object.assign(new AutoFilter(), parts) } as Worksheet).join(),
  );
  return first === second;
};
const isSameColumn = (one: FilterColumn, other: FilterColumn): boolean =>
  one === other || isSame({ FilterColumns: [one] }, { FilterColumns: [other] });
const placeOf = ({ ColId }: FilterColumn): string => String(ColId);

/** The columns that have another filter; null where a whole filter comes or goes. */
export function columnsChanged(from: AutoFilter | null, to: AutoFilter | null): string[] | null {
  if (!from || !to) return null;
  const before = new Map(from.FilterColumns?.map((column) => [placeOf(column), column]));
  const after = new Map(to.FilterColumns?.map((column) => [placeOf(column), column]));
  return [...new Set([...before.keys(), ...after.keys()])].filter((place) => {
    const [old, now] = [before.get(place), after.get(place)];
    return !old || !now || !isSameColumn(old, now);
  });
}

/** What somebody has made of a filter, done to it after others have changed it, too. */
export function filterAfter(from: AutoFilter | null, to: AutoFilter | null, now: AutoFilter | null): AutoFilter | null {
  if (!to || !now) return to;
  const made = Object.assign(to.clone(), { Ref: now.Ref?.clone() ?? null });
  if (!from) return made;
  const columns = [from, to, now].map(({ FilterColumns }) => FilterColumns ?? []);
  made.FilterColumns = [...mergeRecords(columns[0]!, columns[1]!, columns[2]!, placeOf, isSameColumn)].sort(
    (one, other) => (one.ColId ?? 0) - (other.ColId ?? 0),
  );
  if (isSame({ SortState: from.SortState }, { SortState: to.SortState }))
    made.SortState = now.SortState?.clone() ?? null;
  return made;
}

/** A filter whose cells are some of those that it gets: its columns are counted from the first one of these. */
export function filterIn(filter: AutoFilter | null, Ref: Range | null): AutoFilter | null {
  const offset = filter?.Ref && Ref?.containsRange(filter.Ref) ? filter.Ref.c1 - Ref.c1 : 0;
  if (!filter || !offset) return filter;
  const counted = filter.clone();
  for (const column of counted.FilterColumns ?? []) column.ColId = (column.ColId ?? 0) + offset;
  return counted;
}

/** The filter that others have by now, with cells that come or go. */
export function filterAt(from: AutoFilter | null, to: AutoFilter | null, now: AutoFilter | null): AutoFilter | null {
  if (!from || !to) return to;
  const isWider = from.Ref && to.Ref?.containsRange(from.Ref);
  // With other columns, those of others have other numbers, unless some are there again at an edge.
  if (!now || !(isWider || from.Ref?.getWidth() === to.Ref?.getWidth())) return now && to;
  const made = filterAfter(filterIn(from, to.Ref), to, filterIn(now, to.Ref))!;
  return Object.assign(made, { Ref: to.Ref?.clone() ?? null });
}

/** Whether a step has given columns other filters, or has taken them away. */
export const hasFiltered = (items: readonly SpreadsheetHistoryItem[]): boolean =>
  items.some(
    ({ Type, Data }) =>
      Type === historyitem_Worksheet_ChangeFilter ||
      (Data instanceof UndoRedoData_ShiftCells && Data.isHorizontal && !Data.isInsert),
  );

/** Whether a step has filtered rows, and done nothing else. */
export function isOfFilter(items: readonly SpreadsheetHistoryItem[]): boolean {
  const told = items.filter(isTold);
  return (
    told.some(({ Type }) => Type === historyitem_Worksheet_ChangeFilter) &&
    told.every(({ Type }) => Type === historyitem_Worksheet_ChangeFilter || Type === historyitem_Worksheet_RowProp)
  );
}
