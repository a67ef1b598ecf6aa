import {
  c_oSer_TablePart,
  c_oSer_QueryTableDeletedField as Deleted,
  c_oSer_QueryTableField as Field,
  c_oSer_QueryTable as Query,
  c_oSer_QueryTableRefresh as Refresh,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { changeItems, readLong, writeLong } from '../belongings/itemBytes.ts';
import type { TableColumn, TablePart } from '../tables/TablePart.ts';

// Tables that are filled from elsewhere name their columns in the settings of that, which pass through.

type Item = readonly [item: number, value: Uint8Array];

function itemsIn(list: Uint8Array): Item[] {
  const found: Item[] = [];
  changeItems(list, items, (item, value) => {
    found.push([item, value]);
    return value;
  });
  return found;
}

function listOf(list: readonly Item[]): Uint8Array {
  const memory = new CMemory();
  for (const [item, value] of list) items.bytes(memory, item, value);
  return memory.GetDataUint8();
}

/** Puts another value into a list, at its end where it had none. */
function withItem(list: readonly Item[], wanted: number, value: Uint8Array): Item[] {
  const place = list.findIndex(([item]) => item === wanted);
  return place < 0 ? [...list, [wanted, value]] : list.with(place, [wanted, value]);
}

const valueIn = (list: readonly Item[], wanted: number): Uint8Array | undefined =>
  list.find(([item]) => item === wanted)?.[1];
const longIn = (list: readonly Item[], wanted: number): number => readLong(valueIn(list, wanted) ?? new Uint8Array());

/** The field of a column that somebody added: the source has nothing for it. */
function addedField(column: TableColumn, id: number): Item[] {
  const flag = (isOn: boolean): Uint8Array => Uint8Array.of(isOn ? 1 : 0);
  return [
    [Field.Id, writeLong(id)],
    [Field.DataBound, flag(false)],
    ...(column.CalculatedColumnFormula ? [[Field.FillFormulas, flag(true)] as const] : []),
    [Field.TableColumnId, writeLong(column.id ?? 0)],
  ];
}

/** The settings with a field for each column, in their order. The source's others are named as removed. */
function withFieldsOf(columns: readonly TableColumn[], refresh: Uint8Array): Uint8Array {
  let list = itemsIn(refresh);
  const fields = itemsIn(valueIn(list, Refresh.QueryTableFields) ?? new Uint8Array()).map(([, field]) =>
    itemsIn(field),
  );
  if (!fields.every((field) => valueIn(field, Field.TableColumnId))) return refresh;
  const ids = new Set(columns.map(({ id }) => id));
  const removed = fields.filter((field) => !ids.has(longIn(field, Field.TableColumnId)));
  let nextId = Math.max(longIn(list, Refresh.NextId), 1, ...fields.map((field) => longIn(field, Field.Id) + 1));
  const before = nextId;
  const own = columns.map((column) => {
    const known = fields.find((field) => longIn(field, Field.TableColumnId) === column.id);
    if (known) return known;
    column.queryTableFieldId = nextId;
    column.uniqueName = String(nextId);
    return addedField(column, nextId++);
  });
  if (!removed.length && nextId === before) return refresh;

  const isAdded = (field: readonly Item[]): boolean => valueIn(field, Field.DataBound)?.[0] === 0;
  const set = (item: number, value: Uint8Array): void => {
    list = withItem(list, item, value);
  };
  set(Refresh.NextId, writeLong(nextId));
  const first = own.findIndex((field) => !isAdded(field));
  set(Refresh.UnboundColumnsLeft, writeLong(Math.max(first, 0)));
  set(Refresh.UnboundColumnsRight, writeLong(own.length - 1 - own.findLastIndex((field) => !isAdded(field))));
  set(Refresh.QueryTableFields, listOf(own.map((field) => [Field.QueryTableField, listOf(field)])));
  // Without this, they would come back with the next data.
  const names = removed.flatMap((field) => valueIn(field, Field.Name) ?? []);
  const known = itemsIn(valueIn(list, Refresh.QueryTableDeletedFields) ?? new Uint8Array());
  const deleted = names.map((name): Item => [Deleted.QueryTableDeletedField, listOf([[Deleted.Name, name]])]);
  if (deleted.length) set(Refresh.QueryTableDeletedFields, listOf([...known, ...deleted]));
  return listOf(list);
}

/** The table as it is written: programs refuse one whose settings name other columns than it has. */
export function withOwnFields(table: TablePart): TablePart {
  const kept = keptOf(table);
  const settings = kept.find(({ item }) => item === c_oSer_TablePart.QueryTable);
  if (!settings) return table;
  const copy = table.clone();
  const bytes = changeItems(settings.bytes, items, (item, value) =>
    item === Query.QueryTableRefresh ? withFieldsOf(copy.TableColumns, value) : value,
  );
  if (bytes === settings.bytes) return table;
  copy.kept = kept.map((one) => (one === settings ? { item: one.item, bytes } : one));
  return copy;
}
