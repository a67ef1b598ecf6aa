import { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
import { type UndoRedoData_FromTo, UndoRedoData_GrownRows } from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { copyTable, idOfTable, namedTable } from '../tables/copyTable.ts';
import type { TableColumn, TablePart } from '../tables/TablePart.ts';
import { isFreeForTable, isNameTaken } from '../tables/tableCommands.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type Change, withData } from './changes.ts';
import { columnsChanged, filterAfter, filterIn } from './filterChanges.ts';
import { mergeLists } from './mergeLists.ts';

const nameOf = ({ DisplayName }: TablePart): string => (DisplayName ?? '').toLowerCase();
/** Which tables are the same, whatever people call them. */
const keyOf = (table: TablePart): string => String(idOfTable(table) || nameOf(table));

/** What the columns are, but for what follows from that. */
const valuesOf = (column: TableColumn): unknown[] => {
  const { _lowerCaseName, dxfId, ...values } = column;
  return Object.values(values);
};

/** What people change of a table, each apart from the rest: several can do so at once. */
const aspects = {
  name: {
    of: ({ DisplayName }) => [DisplayName],
    take: (table, { DisplayName }) =>
      DisplayName === table.DisplayName ? table : Object.assign(table, namedTable(table, DisplayName ?? '')),
  },
  header: {
    of: ({ Ref, HeaderRowCount }) => [Ref?.r1, HeaderRowCount],
    take: (table, { Ref, HeaderRowCount }) =>
      Object.assign(table, {
        Ref: table.Ref && Ref && new Range(table.Ref.c1, Ref.r1, table.Ref.c2, table.Ref.r2),
        HeaderRowCount,
      }),
  },
  rows: {
    of: ({ Ref, TotalsRowCount }) => [Ref?.r2, TotalsRowCount],
    take: (table, { Ref, TotalsRowCount }) =>
      Object.assign(table, {
        Ref: table.Ref && Ref && new Range(table.Ref.c1, table.Ref.r1, table.Ref.c2, Ref.r2),
        TotalsRowCount,
      }),
  },
  columns: {
    of: ({ Ref, TableColumns }) => [Ref?.c1, Ref?.c2, ...TableColumns.flatMap(valuesOf)],
    take: (table, { Ref, TableColumns }) =>
      Object.assign(table, {
        Ref: table.Ref && Ref && new Range(Ref.c1, table.Ref.r1, Ref.c2, table.Ref.r2),
        TableColumns,
      }),
  },
  look: {
    // What was never set is off, and whoever changes something else of a table may write that.
    of: ({ TableStyleInfo }) => Object.values(TableStyleInfo ?? {}).map((value) => value || null),
    take: (table, { TableStyleInfo }) => Object.assign(table, { TableStyleInfo }),
  },
  description: {
    of: ({ altText, altTextSummary }) => [altText, altTextSummary],
    take: (table, { altText, altTextSummary }) => Object.assign(table, { altText, altTextSummary }),
  },
} satisfies Record<
  string,
  { of(table: TablePart): readonly unknown[]; take(table: TablePart, other: TablePart): unknown }
>;
type Aspect = keyof typeof aspects;

const aspectsChanged = (before: TablePart, after: TablePart): Aspect[] =>
  (Object.keys(aspects) as Aspect[]).filter((name) => {
    const [old, now] = [aspects[name].of(before), aspects[name].of(after)];
    return old.length !== now.length || old.some((value, place) => value !== now[place]);
  });
/** The columns that have another filter; null where the buttons of all come or go. */
const filtersChanged = ({ AutoFilter: before }: TablePart, { AutoFilter: after }: TablePart): string[] | null =>
  before || after ? columnsChanged(before, after) : [];

/** Whether all that has changed of a table's end is that it has more rows: several can add some at once. */
const isGrown = (before: TablePart, after: TablePart): boolean =>
  before.TotalsRowCount === after.TotalsRowCount && before.Ref!.r2 < after.Ref!.r2;

/** What a table was before somebody's change, maybe under another name; undefined for a new one. */
const formerOf = (table: TablePart, from: readonly TablePart[], to: readonly TablePart[]): TablePart | undefined => {
  const find = (tables: readonly TablePart[], key: string): TablePart | undefined =>
    tables.find((one) => keyOf(one) === key);
  const isRenamed = (one: TablePart): boolean =>
    !find(to, keyOf(one)) && one.Ref !== null && table.Ref?.isIntersect(one.Ref) === true;
  return find(from, keyOf(table)) ?? from.find(isRenamed);
};

/** The new names of tables that are called otherwise, by the former ones. One that is put over another is none of these. */
export const namesChanged = (from: readonly TablePart[], to: readonly TablePart[]): ReadonlyMap<string, string> =>
  new Map(
    to.flatMap((table) => {
      const before = from.includes(table) ? undefined : formerOf(table, from, to);
      const isSame = before?.Ref && table.Ref?.isEqual(before.Ref) && idOfTable(before) === idOfTable(table);
      return isSame && nameOf(before) !== nameOf(table) ? [[before.DisplayName!, table.DisplayName!]] : [];
    }),
  );

/** Of two tables that people call the same at once, the second keeps the name that it had. */
export function leaveTakenNames(ws: Worksheet, from: readonly TablePart[]): void {
  const { TableParts: tables, workbook } = ws;
  const formerName = (table: TablePart): string | null => {
    if (from.includes(table) || !isNameTaken(workbook, table, table.DisplayName ?? '')) return null;
    const before = from.find(({ Ref }) => Ref && table.Ref?.isEqual(Ref));
    return before && nameOf(before) !== nameOf(table) ? before.DisplayName : null;
  };
  const names = tables.map(formerName);
  if (names.some((name) => name !== null))
    ws.TableParts = tables.map((table, at) => (names[at] ? namedTable(table, names[at]) : table));
}

/** What somebody has chosen for tables, by names that all know. */
export const tablesChosen = (from: readonly TablePart[], to: readonly TablePart[]): string[] =>
  from.flatMap((before) => {
    if (to.includes(before)) return [];
    const table = `table ${before.DisplayName}`;
    const after = to.find((one) => keyOf(one) === keyOf(before));
    const columns = after && filtersChanged(before, after);
    if (!columns) return [table];
    const parts = aspectsChanged(before, after).map((name) =>
      name === 'rows' && isGrown(before, after) ? 'uses rows' : name,
    );
    return [
      `uses ${table}`,
      ...[...parts, ...columns.map((column) => `column ${column}`)].map((part) => `${part} of ${table}`),
    ];
  });

/** What somebody has made of a table, done to it after others have changed it, too. */
function mergeTable(before: TablePart, after: TablePart, now: TablePart): TablePart {
  const [merged, rest] = [after.clone(), now.clone()];
  const changed = aspectsChanged(before, after);
  for (const name of Object.keys(aspects) as Aspect[]) if (!changed.includes(name)) aspects[name].take(merged, rest);
  // It goes on as far as anybody has made it.
  const [{ r2: first }, { r2: own }, { r2: end }] = [before.Ref!, after.Ref!, now.Ref!];
  if (changed.includes('rows') && end !== first && after.TotalsRowCount === now.TotalsRowCount)
    merged.Ref!.r2 = own > first ? Math.max(own, end) : end;
  // With columns that are there again at its beginning, the others have other numbers.
  const [from, last] = [before, now].map(({ AutoFilter }) => filterIn(AutoFilter, after.Ref));
  merged.AutoFilter = filtersChanged(before, after)?.length === 0 ? last : filterAfter(from, after.AutoFilter, last);
  merged.placeFilter();
  return merged;
}

/** Whether others were first to put something where somebody adds a table, or makes one larger. */
const isPlaceTaken = (ws: Worksheet, { Ref }: TablePart, former?: TablePart): boolean =>
  Ref !== null && !former?.Ref?.containsRange(Ref) && !isFreeForTable(ws, Ref, former);
export const isTableInTheWay = (ws: Worksheet, from: Belongings, to: Belongings): boolean =>
  to.tables.some(
    (table) => !from.tables.includes(table) && isPlaceTaken(ws, table, formerOf(table, from.tables, to.tables)),
  );

/** Whether a change does nothing to tables but to make some larger. */
export const growsTables = ({ from, to }: UndoRedoData_FromTo<Belongings>): boolean =>
  to.tables.every((table) => {
    const before = formerOf(table, from.tables, to.tables);
    return before === table || (before?.Ref && table.Ref?.containsRange(before.Ref) === true);
  });

/** Of two tables in one place, the first stays; of two with one name, the second gets another one. */
export function mergeTables(ws: Worksheet, from: Belongings, to: Belongings): TablePart[] {
  const { workbook, TableParts: now } = ws;
  const changed = new Map<string, readonly [before: TablePart, after: TablePart]>();
  const own = to.tables.flatMap((table) => {
    const before = formerOf(table, from.tables, to.tables);
    if (before) {
      if (before !== table) changed.set(keyOf(before), [before, table]);
      return table;
    }
    if (isPlaceTaken(ws, table)) return [];
    const isKnown = workbook.aWorksheets.some(({ TableParts }) =>
      TableParts.some((one) => keyOf(one) === keyOf(table) || nameOf(one) === nameOf(table)),
    );
    return isKnown ? copyTable(table, workbook) : table;
  });
  const merged = now.map((one) => {
    const change = changed.get(keyOf(one));
    const next = change ? mergeTable(...change, one) : one;
    return isPlaceTaken(ws, next, one) ? one : next;
  });
  return [...mergeLists(from.tables, own, merged, keyOf)];
}

/**
 * For a step that is made anew: its new rows of a table come behind those that the table has now, where one that had added some
 * before is gone.
 */
export function behindRowsOf({ aWorksheets }: Workbook): (change: Change) => Change {
  const tables = new Map(aWorksheets.map((ws) => [ws.getId(), ws.TableParts]));
  return (change) => {
    const { oData: data, nSheetId } = change;
    if (!(data instanceof UndoRedoData_GrownRows) || data.after.r1 < data.before.r1) return change;
    const table = tables.get(nSheetId!)?.find(({ Ref }) => Ref?.isIntersect(data.list));
    const last = table?.getRangeWithoutHeaderFooter()?.r2;
    if (last === undefined || last >= data.list.r2) return change;
    const [list, before] = [data.list, data.before].map(({ c1, r1, c2 }) => new Range(c1, r1, c2, last));
    return withData(change, new UndoRedoData_GrownRows(list!, before!, data.after, data.isBack));
  };
}
