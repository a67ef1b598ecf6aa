import {
  c_oSer_TableColumns as ColumnItem,
  c_oSer_Filter,
  c_oSer_FilterColumn as FilterColumnItem,
  c_oSer_AutoFilter as FilterItem,
  c_oSer_SortState as SortItem,
  c_oSer_TableStyleInfo as StyleItem,
  c_oSer_TablePart as T,
} from '../../common/base/codes/spreadsheetFilters.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import {
  byte,
  converted,
  flag,
  type ItemField,
  type ItemInput,
  ItemList,
  type ItemOutput,
  inner,
  long,
  text,
} from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter, FilterColumn } from '../tables/AutoFilter.ts';
import { SortCondition, SortState } from '../tables/SortState.ts';
import { TableColumn, type TablePart, TableStyleInfo } from '../tables/TablePart.ts';

// Tables, filters and how they were sorted. What no list names goes back into the file as it came.

const range = converted<Range>({
  wire: 'text',
  read: (name: string) => g_oRangeCache.getKweRange(name) ?? undefined,
  write: (value) => value.getName(),
});

/** Several records of a kind within an item of their own. */
const entries = <T extends object, Entry extends object>(
  holder: number,
  item: number,
  listOf: (from: T) => Entry[] | null,
  setList: (into: T, list: Entry[]) => void,
  list: ItemList<Entry>,
  create: () => Entry,
): ItemField<T> => ({
  items: [holder],
  read(input, into, _item, length) {
    const found: Entry[] = [];
    items.read(input.stream, length, (kind, size) => {
      if (kind === item) found.push(list.read(input, size, create()));
    });
    setList(into, found);
  },
  write(out, framing, from) {
    const all = listOf(from);
    if (!all) return;
    const mark = framing.open(out.memory, holder);
    for (const entry of all) {
      const place = items.open(out.memory, item);
      list.write(out, entry);
      closeItem(out.memory, place);
    }
    closeItem(out.memory, mark);
  },
});

const conditionItems = new ItemList<SortCondition>(properties, [
  range(SortItem.ConditionRef, 'Ref'),
  byte(SortItem.ConditionSortBy, 'ConditionSortBy'),
  flag(SortItem.ConditionDescending, 'ConditionDescending'),
]);
const sortItems = new ItemList<SortState>(items, [
  range(SortItem.Ref, 'Ref'),
  flag(SortItem.CaseSensitive, 'CaseSensitive'),
  flag(SortItem.ColumnSort, 'ColumnSort'),
  byte(SortItem.SortMethod, 'SortMethod'),
  entries<SortState, SortCondition>(
    SortItem.SortConditions,
    SortItem.SortCondition,
    ({ SortConditions }) => SortConditions,
    (into, list) => {
      into.SortConditions = list;
    },
    conditionItems,
    () => new SortCondition(),
  ),
]);

const filterColumnItems = new ItemList<FilterColumn>(items, [
  long(FilterColumnItem.ColId, 'ColId'),
  {
    items: [FilterColumnItem.HiddenButton, FilterColumnItem.ShowButton],
    read({ stream }, into, item) {
      into.ShowButton = (item === FilterColumnItem.ShowButton) === stream.GetBool();
    },
    write({ memory }, framing, { ShowButton }) {
      if (ShowButton !== null) framing.byte(memory, FilterColumnItem.ShowButton, Number(ShowButton));
    },
  },
  {
    // Those of the file stay as they came until somebody chooses others.
    items: [],
    read() {},
    write({ memory }, framing, { shownValues }) {
      if (!shownValues) return;
      const mark = framing.open(memory, FilterColumnItem.Filters);
      if (shownValues.has('')) items.byte(memory, FilterColumnItem.FiltersBlank, 1);
      for (const value of shownValues) {
        if (!value) continue;
        const place = items.open(memory, FilterColumnItem.Filter);
        properties.text(memory, c_oSer_Filter.Val, value);
        closeItem(memory, place);
      }
      closeItem(memory, mark);
    },
  },
]);
const filterItems = new ItemList<AutoFilter>(items, [
  range(FilterItem.Ref, 'Ref'),
  entries<AutoFilter, FilterColumn>(
    FilterItem.FilterColumns,
    FilterItem.FilterColumn,
    ({ FilterColumns }) => FilterColumns,
    (into, list) => {
      into.FilterColumns = list;
    },
    filterColumnItems,
    () => new FilterColumn(),
  ),
  inner<AutoFilter, SortState>(FilterItem.SortState, 'SortState', sortItems, () => new SortState()),
]);

const lineBreak = /_x000a_/gi;
const columnItems = new ItemList<TableColumn>(items, [
  {
    items: [ColumnItem.Name],
    read: ({ stream }, into, _item, length) =>
      into.setTableColumnName(stream.GetString2LE(length).replace(lineBreak, '\n')),
    write({ memory }, framing, { Name }) {
      if (Name !== null) framing.text(memory, ColumnItem.Name, Name);
    },
  },
  text(ColumnItem.TotalsRowLabel, 'TotalsRowLabel'),
  byte(ColumnItem.TotalsRowFunction, 'TotalsRowFunction'),
  text(ColumnItem.TotalsRowFormula, 'TotalsRowFormula'),
  text(ColumnItem.CalculatedColumnFormula, 'CalculatedColumnFormula'),
  long(ColumnItem.DataDxfId, 'dxfId'),
  long(ColumnItem.QueryTableFieldId, 'queryTableFieldId'),
  text(ColumnItem.UniqueName, 'uniqueName'),
  long(ColumnItem.Id, 'id'),
]);

const styleInfoItems = new ItemList<TableStyleInfo>(properties, [
  text(StyleItem.Name, 'Name'),
  flag(StyleItem.ShowColumnStripes, 'ShowColumnStripes'),
  flag(StyleItem.ShowRowStripes, 'ShowRowStripes'),
  flag(StyleItem.ShowFirstColumn, 'ShowFirstColumn'),
  flag(StyleItem.ShowLastColumn, 'ShowLastColumn'),
]);

const tableItems = new ItemList<TablePart>(items, [
  range(T.Ref, 'Ref'),
  long(T.HeaderRowCount, 'HeaderRowCount'),
  long(T.TotalsRowCount, 'TotalsRowCount'),
  text(T.DisplayName, 'DisplayName'),
  inner<TablePart, AutoFilter>(T.AutoFilter, 'AutoFilter', filterItems, () => new AutoFilter()),
  inner<TablePart, SortState>(T.SortState, 'SortState', sortItems, () => new SortState()),
  entries<TablePart, TableColumn>(
    T.TableColumns,
    ColumnItem.TableColumn,
    ({ TableColumns }) => TableColumns,
    (into, list) => {
      into.TableColumns = list;
    },
    columnItems,
    () => new TableColumn(),
  ),
  inner<TablePart, TableStyleInfo>(T.TableStyleInfo, 'TableStyleInfo', styleInfoItems, () => new TableStyleInfo()),
  byte(T.TableType, 'tableType'),
  text(T.AltText, 'altText'),
  text(T.AltTextSummary, 'altTextSummary'),
]);

export const autoFilter = (item: number): ItemField<Worksheet> =>
  inner<Worksheet, AutoFilter>(item, 'AutoFilter', filterItems, () => new AutoFilter());

/** The tables of a sheet. Formats that they name by place come from the workbook's list. */
export const tableParts = (item: number): ItemField<Worksheet> => ({
  items: [item],
  read(input: ItemInput, ws, _item, length) {
    const { aDxfs } = ws.workbook;
    items.read(input.stream, length, (kind, size) => {
      if (kind !== T.Table) return;
      const table = tableItems.read(input, size, ws.createTablePart());
      for (const column of table.TableColumns)
        column.dxf = column.dxfId === null ? null : (aDxfs[column.dxfId] ?? null);
      ws.TableParts.push(table);
    });
  },
  write(out: ItemOutput, framing, ws) {
    const { TableParts, workbook } = ws;
    if (TableParts.length === 0) return;
    const mark = framing.open(out.memory, item);
    for (const table of TableParts) {
      table.syncTotalLabels(ws);
      for (const column of table.TableColumns) column.dxfId = column.dxf && workbook.placeOfDxf(column.dxf);
      const place = items.open(out.memory, T.Table);
      tableItems.write(out, table);
      closeItem(out.memory, place);
    }
    closeItem(out.memory, mark);
  },
});
