/*
 * Lists the distinct values of a table column, with whether the column's own filter shows them and
 * whether a row with them passes the other columns' filters, and turns a choice among them into a
 * new filter. itemsOfColumn answers from a store kept per table and calls findItems for a column
 * that isn't in it or after a change. chooseInColumn reads these items first, then gives the table
 * an AutoFilter if it lacks one, and last puts the choice on the column.
 */
import { compareNumberedTexts } from '../../common/numbers/textOrder.ts';
import { Range } from '../base/Range.ts';
import { calendarOrder } from '../fill/timePeriods.ts';
import { type CUserProtectedRange, userProtectedRangesOf } from '../protection/userProtectedRanges.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import {
  askSeen,
  commonOf,
  type FilterValue,
  filterColumn,
  filterOfValues,
  filtersOf,
  lastRowOf,
  type PlacedFilter,
  passesColumn,
  setFilter,
} from '../tables/filterRows.ts';
import type { TablePart } from '../tables/TablePart.ts';

/** A value of a table's column. */
export interface ColumnItem extends FilterValue {
  /** A row with it passes the filters of all other columns. */
  readonly hasData: boolean;
}

/** The filter of a table; one that shows all rows where the table has none. */
function filterOf(ws: Worksheet, table: TablePart): PlacedFilter | null {
  const known = filtersOf(ws).find((placed) => placed.table === table);
  const rows = table.getRangeWithoutHeaderFooter();
  if (known || !rows || !table.isHeaderRow()) return known ?? null;
  const { c1, r1, c2 } = table.Ref!;
  return { filter: new AutoFilter(), table, header: new Range(c1, r1, c2, r1), rows };
}

/** The last change of a table's cells. */
function lastWriteIn(ws: Worksheet, { c1, c2 }: Range): number {
  // The maximum over the columns lets one number tell of a write in any of them; a column without
  // data counts as 0.
  let last = 0;
  for (let col = c1; col <= c2; col++) last = Math.max(last, ws.getColDataNoEmpty(col)?.written ?? 0);
  return last;
}
interface Seen {
  readonly write: number;
  readonly rights: readonly CUserProtectedRange[];
  readonly filter: AutoFilter;
  readonly columns: Map<number, readonly ColumnItem[]>;
}
/**
 * The weak keys let what is stored for a table go together with the table object.
 */
const seen = new WeakMap<TablePart, Seen>();

/** The values of a column with what the filters say of them. They are found again when cells or filters have changed. */
export function itemsOfColumn(ws: Worksheet, table: TablePart, colId: number): readonly ColumnItem[] {
  const placed = filterOf(ws, table);
  if (!placed) return [];
  const [write, rights] = [lastWriteIn(ws, table.Ref!), userProtectedRangesOf(ws)];
  let known = seen.get(table);
  // For a table without an AutoFilter, filterOf makes a new empty one on each call. Comparing
  // filter objects would then empty the store every time, so it is left out there.
  const isOld =
    known?.write !== write || known.rights !== rights || (table.AutoFilter !== null && known.filter !== placed.filter);
  if (!known || isOld) {
    known = { write, rights, filter: placed.filter, columns: new Map() };
    seen.set(table, known);
  }
  const items = known.columns.get(colId) ?? findItems(ws, placed, colId);
  known.columns.set(colId, items);
  return items;
}

type Draft = { -readonly [Name in keyof ColumnItem]: ColumnItem[Name] };

function findItems(ws: Worksheet, placed: PlacedFilter, colId: number): ColumnItem[] {
  const columns = placed.filter.FilterColumns ?? [];
  const own = columns.find(({ ColId }) => ColId === colId);
  const others = columns.filter((column) => column !== own && column.filter !== null);
  // Days have numbers as keys and texts have strings, so the text "45000" and the day 45000 stay
  // two items.
  const items = new Map<string | number, Draft>();
  const last = lastRowOf(ws, placed);
  for (let row = placed.rows.r1; row <= last; row++) {
    const item = askSeen(ws, row, placed.rows.c1 + colId, (cell) => {
      // The time of day is dropped: 45000.25 and 45000.75 both belong to day 45000 and make one
      // item.
      const day = cell.isDate ? Math.floor(cell.number!) : null;
      let found = day === null ? undefined : items.get(day);
      if (found) return found;
      const text = cell.text.trim();
      const key = day ?? text.toLowerCase();
      found = items.get(key);
      if (!found) {
        const isShown = !own || passesColumn(ws, placed, row, own);
        found = { text, day, isShown, hasData: false, ...commonOf(cell, text) };
        items.set(key, found);
      }
      return found;
    });
    // One passing row is enough, and later rows with the item skip the test. With no other
    // filters, every() on the empty list gives true.
    item.hasData ||= others.every((column) => passesColumn(ws, placed, row, column));
  }
  const found = [...items.values()];
  const byCalendar = calendarOrder(found.map(({ text }) => text));
  // Two days are compared as numbers. Other pairs go by the calendar order if there is one, and by
  // compareNumberedTexts where that is missing or gives 0.
  return found.sort((one, other) =>
    one.day !== null && other.day !== null
      ? one.day - other.day
      : byCalendar?.(one.text, other.text) || compareNumberedTexts(one.text, other.text),
  );
}

/** Shows the rows with some values of a column, as a part of a step. */
export function chooseInColumn(ws: Worksheet, table: TablePart, colId: number, shown: readonly ColumnItem[]): void {
  const all = itemsOfColumn(ws, table, colId);
  const filter = filterOfValues(all, shown);
  if (!table.AutoFilter && table.isHeaderRow()) {
    // The buttons stay away that the table didn't have.
    const made = new AutoFilter();
    // The clone is needed because the end row is changed next; otherwise the table's own range
    // would shrink with it.
    made.Ref = table.Ref!.clone();
    made.Ref.r2 = table.getRangeWithoutHeaderFooter()!.r2;
    made.showButton(false);
    setFilter(ws, table, made);
  }
  // Looked up only now, so that an AutoFilter just set is found. Where there is none, nothing is
  // filtered.
  const placed = filtersOf(ws).find((one) => one.table?.DisplayName === table.DisplayName);
  if (placed) filterColumn(ws, placed, colId, filter);
}
