import {
  c_oSer_TableColumns as ColumnItem,
  c_oSer_TablePart as TableItem,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { AutoFilter, FilterColumn } from '../tables/AutoFilter.ts';
import { ColorFilter } from '../tables/columnFilters.ts';
import { CT_ColumnFilter, CT_NamedSheetView, CT_NsvFilter } from '../tables/NamedSheetView.ts';
import type { SortState } from '../tables/SortState.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { readLong, writeLong } from './itemBytes.ts';

/** Gives a format another place in the workbook's list; null where it has none there. */
export type PlaceFormat = (place: number) => number | null;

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

const placeColumn = (column: FilterColumn, placeOf: PlaceFormat): FilterColumn => {
  const { ColorFilter: filter } = column;
  if (!filter || filter.DxfId === null) return column;
  const placed = Object.assign(new ColorFilter(), filter, { DxfId: placeOf(filter.DxfId) });
  return Object.assign(column.clone(), { ColorFilter: placed });
};

/** Gives the formats that a copy of a filter names other places in the workbook's list. */
export function placeFilterFormats(filter: AutoFilter, placeOf: PlaceFormat): AutoFilter {
  filter.FilterColumns = filter.FilterColumns?.map((column) => placeColumn(column, placeOf)) ?? null;
  placeSorted(filter.SortState, placeOf);
  return filter;
}

/** The same for a copy of a table. Columns have their formats with them. */
export function placeTableFormats(table: TablePart, placeOf: PlaceFormat): TablePart {
  placeKept(table, ofTable, placeOf);
  for (const column of table.TableColumns) placeKept(column, ofColumn, placeOf);
  if (table.AutoFilter) placeFilterFormats(table.AutoFilter, placeOf);
  placeSorted(table.SortState, placeOf);
  return table;
}

/** A view of a sheet whose filters name their formats by other places. */
export function withViewFormats(view: CT_NamedSheetView, placeOf: PlaceFormat): CT_NamedSheetView {
  const columnOf = (column: CT_ColumnFilter): CT_ColumnFilter =>
    Object.assign(new CT_ColumnFilter(), column, { filter: placeColumn(column.filter, placeOf) });
  const nsvFilters = view.nsvFilters.map((one) =>
    Object.assign(new CT_NsvFilter(), one, { columnsFilter: one.columnsFilter.map(columnOf) }),
  );
  return Object.assign(new CT_NamedSheetView(), view, { nsvFilters });
}

/** A copy of a table that goes to another workbook takes its formats along. */
export function carryTableFormats(table: TablePart, { aDxfs, TableStyles }: Workbook, target: Workbook): void {
  const look = table.TableStyleInfo;
  const style = TableStyles.CustomStyles.get(look?.Name ?? '');
  if (look && style) look.Name = target.TableStyles.adopt(style);
  placeTableFormats(table, (place) => {
    const format = aDxfs[place];
    return format ? target.placeOfDxf(format) : null;
  });
}
