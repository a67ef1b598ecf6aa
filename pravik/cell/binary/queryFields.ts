import {
  c_oSer_TablePart,
  c_oSer_QueryTableField as Field,
  c_oSer_QueryTable as Query,
  c_oSer_QueryTableRefresh as Refresh,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { changeItems, type ItemChange, readLong } from '../belongings/itemBytes.ts';
import type { TablePart } from '../tables/TablePart.ts';

// Tables that are filled from elsewhere name their columns in the settings of that, which pass through.

const within =
  (wanted: number, change: ItemChange): ItemChange =>
  (list) =>
    changeItems(list, items, (item, value) => (item === wanted ? change(value) : value));

/** The table as it is written: programs refuse one whose settings name columns that it has no longer. */
export function withOwnFields(table: TablePart): TablePart {
  const kept = keptOf(table);
  const settings = kept.find(({ item }) => item === c_oSer_TablePart.QueryTable);
  if (!settings) return table;
  const columns = new Set(table.TableColumns.map(({ id }) => id));
  const ownField: ItemChange = (field) => {
    let isOwn = true;
    changeItems(field, items, (item, value) => {
      if (item === Field.TableColumnId) isOwn = columns.has(readLong(value));
      return value;
    });
    return isOwn ? field : null;
  };
  const change = within(
    Query.QueryTableRefresh,
    within(Refresh.QueryTableFields, within(Field.QueryTableField, ownField)),
  );
  const bytes = change(settings.bytes);
  if (!bytes || bytes === settings.bytes) return table;
  const copy = table.clone();
  copy.kept = kept.map((one) => (one === settings ? { item: one.item, bytes } : one));
  return copy;
}
