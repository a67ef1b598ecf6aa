import {
  c_oSer_TableColumns as ColumnItem,
  c_oSer_TablePart as TableItem,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { ColorFilter } from '../tables/columnFilters.ts';
import type { SortState } from '../tables/SortState.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { readLong, writeLong } from './itemBytes.ts';

/** Gives a format another place in the workbook's list; null where it has none there. */
type PlaceFormat = (place: number) => number | null;

const ofTable: readonly number[] = [
  TableItem.DataDxfId,
  TableItem.HeaderRowDxfId,
  TableItem.TotalsRowDxfId,
  TableItem.HeaderRowBorderDxfId,
  TableItem.TableBorderDxfId,
  TableItem.TotalsRowBorderDxfId,
];
const ofColumn: readonly number[] = [ColumnItem.HeaderRowDxfId, ColumnItem.TotalsRowDxfId];

function placeKept(record: object, items: readonly number[], placeOf: PlaceFormat): void {
  const kept = keptOf(record).flatMap((one) => {
    if (!items.includes(one.item)) return one;
    const place = placeOf(readLong(one.bytes));
    return place === null ? [] : { item: one.item, bytes: writeLong(place) };
  });
  Object.assign(record, { kept });
}

function placeSorted(sorted: SortState | null, placeOf: PlaceFormat): void {
  for (const condition of sorted?.SortConditions ?? [])
    if (condition.dxfId !== null) condition.dxfId = placeOf(condition.dxfId);
}

/** A copy of a table that goes to another workbook takes its formats along. Columns have theirs with them. */
export function carryTableFormats(table: TablePart, { aDxfs, TableStyles }: Workbook, target: Workbook): void {
  const look = table.TableStyleInfo;
  const style = TableStyles.CustomStyles.get(look?.Name ?? '');
  if (look && style) look.Name = target.TableStyles.adopt(style);
  const placeOf: PlaceFormat = (place) => {
    const format = aDxfs[place];
    return format ? target.placeOfDxf(format) : null;
  };
  placeKept(table, ofTable, placeOf);
  for (const column of table.TableColumns) placeKept(column, ofColumn, placeOf);
  for (const column of table.AutoFilter?.FilterColumns ?? []) {
    const { ColorFilter: filter } = column;
    if (filter && filter.DxfId !== null)
      column.ColorFilter = Object.assign(new ColorFilter(), filter, { DxfId: placeOf(filter.DxfId) });
  }
  placeSorted(table.AutoFilter?.SortState ?? null, placeOf);
  placeSorted(table.SortState, placeOf);
}
