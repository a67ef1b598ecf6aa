/*
 * Describes how tables, filters and sort states are stored and links them to the sheet. Small
 * lists for conditions, filter values and columns build up to filterItems, sortItems and
 * tableItems, mostly through entries, which handles lists within an item. At the top, autoFilter
 * and tableParts work on a Worksheet: reading resolves format places and table names, and writing
 * for a file first adjusts a stand-alone view or copy, so the sheet in memory keeps its own filter
 * and labels.
 */
import {
  c_oSer_TableColumns as ColumnItem,
  c_oSer_CustomFilters as CustomItem,
  c_oSer_ColorFilter,
  c_oSer_DynamicFilter,
  c_oSer_Filter,
  c_oSer_Top10,
  c_oSer_DateGroupItem as DateItem,
  c_oSer_FilterColumn as FilterColumnItem,
  c_oSer_AutoFilter as FilterItem,
  c_oSer_SortState as SortItem,
  c_oSer_TableStyleInfo as StyleItem,
  c_oSer_TablePart as T,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import {
  byte,
  converted,
  double,
  flag,
  type ItemField,
  type ItemInput,
  ItemList,
  type ItemOutput,
  inner,
  long,
  text,
  whole,
} from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { nameTable } from '../calculation/typedFormula.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter, FilterColumn } from '../tables/AutoFilter.ts';
import { ColorFilter, CustomFilter, CustomFilters, DateGroupItem, Filters, Top10 } from '../tables/columnFilters.ts';
import { DynamicFilter } from '../tables/DynamicFilter.ts';
import { SortCondition, SortState } from '../tables/SortState.ts';
import { TableColumn, type TablePart, TableStyleInfo } from '../tables/TablePart.ts';
import { withOwnFields } from './queryFields.ts';

// Tables, filters and how they were sorted. What no list names goes back into the file as it came.

export const range = converted<Range>({
  wire: 'text',
  // The name is looked up as a range, and a null result is handed on as undefined.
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
  // The new list replaces the old one, and it is set even if no entry was found, so an empty
  // holder is read as an empty list and not as null.
  read(input, into, _item, length) {
    const found: Entry[] = [];
    items.read(input.stream, length, (kind, size) => {
      // Each entry gets a record of its own from create; other kinds within the holder are not
      // collected.
      if (kind === item) found.push(list.read(input, size, create()));
    });
    setList(into, found);
  },
  write(out, framing, from) {
    const all = listOf(from);
    // Only a missing list is left out. An empty one still writes its holder, so a caller that does
    // not want that must return null for it, as filterItems does.
    if (!all) return;
    const mark = framing.open(out.memory, holder);
    for (const entry of all) {
      // The holder takes the framing of the list around it, while the entries are framed as items
      // to match items.read above.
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
  long(SortItem.ConditionDxfId, 'dxfId'),
]);
/**
 * The sort state has a range of its own, and so does each condition: one covers what is sorted,
 * the others the keys.
 */
export const sortItems = new ItemList<SortState>(items, [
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

const dateItems = new ItemList<DateGroupItem>(properties, [
  long(DateItem.Year, 'Year'),
  long(DateItem.Month, 'Month'),
  long(DateItem.Day, 'Day'),
  long(DateItem.Hour, 'Hour'),
  long(DateItem.Minute, 'Minute'),
  long(DateItem.Second, 'Second'),
  byte(DateItem.DateTimeGrouping, 'DateTimeGrouping'),
]);
const shownItems = new ItemList<Filters>(items, [
  flag(FilterColumnItem.FiltersBlank, 'Blank'),
  {
    items: [FilterColumnItem.Filter],
    read({ stream }, into, _item, length) {
      // A shown value is wrapped twice: the Filter item holds a property list, and the text is its
      // Val. The length for the string is that of the property, not of the whole item.
      properties.read(stream, length, (item, size) => {
        if (item === c_oSer_Filter.Val) into.Values.add(stream.GetString2LE(size));
      });
    },
    write({ memory }, framing, { Values }) {
      // Each value gets a Filter item of its own, with no holder around them, in the order in
      // which Values gives them.
      for (const value of Values) {
        const place = framing.open(memory, FilterColumnItem.Filter);
        properties.text(memory, c_oSer_Filter.Val, value);
        closeItem(memory, place);
      }
    },
  },
  {
    items: [FilterColumnItem.DateGroupItem],
    read(input, into, _item, length) {
      // Dates are added to the list that the new Filters record brings along, next to the plain
      // values.
      into.Dates.push(dateItems.read(input, length, new DateGroupItem()));
    },
    write(out, framing, { Dates }) {
      for (const date of Dates) {
        const place = framing.open(out.memory, FilterColumnItem.DateGroupItem);
        dateItems.write(out, date);
        closeItem(out.memory, place);
      }
    },
  },
]);
const comparisonItems = new ItemList<CustomFilter>(properties, [
  byte(CustomItem.Operator, 'Operator'),
  text(CustomItem.Val, 'Val'),
]);
/**
 * The And flag stands beside the holder of the comparisons, not inside it, and says how they are
 * joined.
 */
const customItems = new ItemList<CustomFilters>(items, [
  flag(CustomItem.And, 'And'),
  entries<CustomFilters, CustomFilter>(
    CustomItem.CustomFilters,
    CustomItem.CustomFilter,
    ({ CustomFilters: list }) => list,
    (into, list) => {
      into.CustomFilters = list;
    },
    comparisonItems,
    () => new CustomFilter(),
  ),
]);
const topItems = new ItemList<Top10>(properties, [
  flag(c_oSer_Top10.Top, 'Top'),
  flag(c_oSer_Top10.Percent, 'Percent'),
  double(c_oSer_Top10.Val, 'Val'),
  double(c_oSer_Top10.FilterVal, 'FilterVal'),
]);
const colorItems = new ItemList<ColorFilter>(properties, [
  flag(c_oSer_ColorFilter.CellColor, 'CellColor'),
  long(c_oSer_ColorFilter.DxfId, 'DxfId'),
]);
const dynamicItems = new ItemList<DynamicFilter>(properties, [
  byte(c_oSer_DynamicFilter.Type, 'Type'),
  double(c_oSer_DynamicFilter.Val, 'Val'),
  double(c_oSer_DynamicFilter.MaxVal, 'MaxVal'),
]);

export const filterColumnItems = new ItemList<FilterColumn>(items, [
  long(FilterColumnItem.ColId, 'ColId'),
  {
    items: [FilterColumnItem.HiddenButton, FilterColumnItem.ShowButton],
    read({ stream }, into, item) {
      const isSet = stream.GetBool();
      // One line covers both forms. ShowButton with true and HiddenButton with false give true;
      // ShowButton with false and HiddenButton with true give false.
      into.ShowButton = (item === FilterColumnItem.ShowButton) === isSet;
      // Notes that the file used the ShowButton form, so that write can choose it again.
      // HiddenButton needs no note because it is the default.
      if (item === FilterColumnItem.ShowButton) keepItem(into, item, Uint8Array.of(Number(isSet)));
    },
    write({ memory }, framing, from) {
      const { ShowButton } = from;
      // Null means that the file had neither form, and neither is added.
      if (ShowButton === null) return;
      // Files have two ways to say it.
      const isOther = keptOf(from).some(({ item }) => item === FilterColumnItem.ShowButton);
      if (isOther) framing.byte(memory, FilterColumnItem.ShowButton, Number(ShowButton));
      else framing.byte(memory, FilterColumnItem.HiddenButton, Number(!ShowButton));
    },
  },
  // One without any value hides all rows.
  whole<FilterColumn, Filters>(FilterColumnItem.Filters, 'Filters', shownItems, () => new Filters()),
  inner<FilterColumn, CustomFilters>(
    FilterColumnItem.CustomFilters,
    'CustomFiltersObj',
    customItems,
    () => new CustomFilters(),
  ),
  whole<FilterColumn, Top10>(FilterColumnItem.Top10, 'Top10', topItems, () => new Top10()),
  whole<FilterColumn, ColorFilter>(FilterColumnItem.ColorFilter, 'ColorFilter', colorItems, () => new ColorFilter()),
  whole<FilterColumn, DynamicFilter>(
    FilterColumnItem.DynamicFilter,
    'DynamicFilter',
    dynamicItems,
    () => new DynamicFilter(),
  ),
]);
export const filterItems = new ItemList<AutoFilter>(items, [
  range(FilterItem.Ref, 'Ref'),
  entries<AutoFilter, FilterColumn>(
    FilterItem.FilterColumns,
    FilterItem.FilterColumn,
    ({ FilterColumns }) => (FilterColumns?.length ? FilterColumns : null),
    (into, list) => {
      into.FilterColumns = list;
    },
    filterColumnItems,
    () => new FilterColumn(),
  ),
  inner<AutoFilter, SortState>(FilterItem.SortState, 'SortState', sortItems, () => new SortState()),
  text(FilterItem.Uid, 'uid'),
]);

/**
 * Matches the escape in either case, so 'Net_x000A_price' is read as two lines. One shared pattern
 * will do, because replace with the g flag starts from the beginning in each call.
 */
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

/**
 * Column formats and formulas are only raw values after this list has run; tableParts resolves
 * them once the whole table is known.
 */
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

/**
 * With isOfFile false the filter is written just as the sheet has it, without names for views.
 */
export const autoFilter = (item: number, isOfFile = true): ItemField<Worksheet> => {
  const field = inner<Worksheet, AutoFilter>(item, 'AutoFilter', filterItems, () => new AutoFilter());
  return {
    ...field,
    // Reading is taken over from the plain field; only writing differs. A sheet without a filter
    // is passed on unchanged.
    write: (out, framing, ws) =>
      field.write(out, framing, isOfFile && ws.AutoFilter ? withAutoFilter(ws, namedForViews(ws, ws.AutoFilter)) : ws),
  };
};
const withAutoFilter = (ws: Worksheet, filter: AutoFilter): Worksheet =>
  filter === ws.AutoFilter ? ws : Object.assign(Object.create(ws), { AutoFilter: filter });
/** Files say by which names views find filters. */
const namedForViews = (ws: Worksheet, filter: AutoFilter): AutoFilter =>
  ws.aNamedSheetViews.length ? ws.withFilterName(filter) : filter;

/**
 * The tables of a sheet. Formats that they name by place come from the workbook's list. In files they say what their totals
 * rows show by then.
 */
export const tableParts = (item: number, isOfFile = true): ItemField<Worksheet> => ({
  items: [item],
  read(input: ItemInput, ws, _item, length) {
    // The workbook's formats must have been read by now, since the columns below look up theirs by
    // place.
    const { aDxfs } = ws.workbook;
    items.read(input.stream, length, (kind, size) => {
      if (kind !== T.Table) return;
      // The table is created by the sheet and read in full before its columns are touched, as
      // DisplayName may come after them.
      const table = tableItems.read(input, size, ws.createTablePart());
      for (const column of table.TableColumns) {
        // A column without a place, or with one beyond the end of the list, gets null: place 7 in
        // a list of five formats gives no format.
        column.dxf = column.dxfId === null ? null : (aDxfs[column.dxfId] ?? null);
        for (const name of ['CalculatedColumnFormula', 'TotalsRowFormula'] as const)
          column[name] &&= nameTable(column[name], table.DisplayName ?? '');
      }
      ws.TableParts.push(table);
    });
  },
  write(out: ItemOutput, framing, ws) {
    const { TableParts, workbook } = ws;
    // A sheet without tables gets no item at all.
    if (TableParts.length === 0) return;
    const mark = framing.open(out.memory, item);
    for (const known of TableParts) {
      // For a file the labels and the filter are set on a clone, so that saving does not alter the
      // table in use. Otherwise the table itself is written.
      const table = isOfFile ? known.clone() : known;
      if (isOfFile) table.syncTotalLabels(ws);
      // Taken from the known table and not from the clone, so that the filter is compared and
      // named as the sheet holds it.
      if (isOfFile && known.AutoFilter) table.AutoFilter = namedForViews(ws, known.AutoFilter);
      // The place is worked out anew for each writing, because the one that was read may no longer
      // fit the workbook's list. A column without a format gets null, which also clears an old
      // place.
      for (const column of table.TableColumns) column.dxfId = column.dxf && workbook.placeOfDxf(column.dxf);
      const place = items.open(out.memory, T.Table);
      // Comes last, when labels, filter and format places are settled, since the result of
      // withOwnFields is what gets written.
      tableItems.write(out, withOwnFields(table));
      closeItem(out.memory, place);
    }
    closeItem(out.memory, mark);
  },
});
