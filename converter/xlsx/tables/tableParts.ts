/*
 * Converts a table's part between its XML and the editor's binary by nested lists that serve both
 * directions. An entry ties an item number to an XML name and to a scalar or an inner list. The
 * small lists stand first because constants are evaluated in order: query fields go into the
 * refresh, that into the query, and the query and the columns into the exported root. Item numbers
 * count only at their level of nesting, so the numbers of Column can serve the list of columns, a
 * column and its XML mapping alike.
 */
import {
  c_oSer_TableColumns as Column,
  c_oSer_QueryTable,
  c_oSer_QueryTableDeletedField,
  c_oSer_QueryTableField,
  c_oSer_QueryTableRefresh,
  c_oSer_TableStyleInfo,
  ETotalsRowFunction,
  QueryTableGrowth,
  c_oSer_TablePart as T,
  TableKind,
  XmlDataType,
} from '#pravik/common/base/codes/binary/spreadsheetFilters.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { attribute, type Field, group, inline, List } from '../../binary/List.ts';
import { letters } from '../../drawingml/charts/members.ts';
import { ownPart } from '../../drawingml/charts/parts.ts';
import { choice, onOff, text, unsigned } from '../../xml/scalars.ts';
import { escapedText } from '../strings.ts';
import { attributesOf } from './fields.ts';
import { autoFilter, sortState } from './filters.ts';

// Tables: ranges of a sheet with a name, columns, a filter and a look of their own.

const mapping = new List(properties, [
  ...attributesOf(Column, { MapId: unsigned, Xpath: text, Denormalized: onOff, XmlDataType: choice(XmlDataType) }),
]);

/** A formula of a column. What else is said of it stays with the column. */
const formula = (name: string, item: number): Field => ({
  ...letters(name, item),
  // Has to stand after the spread, which would otherwise put the encoding of letters back.
  // Decoding remains that of letters.
  encode(out, framing, from) {
    // The mark is set on the source element itself and outlives the call, so encoding changes its
    // input.
    from.isValue = true;
    framing.text(out.memory, item, from.text);
  },
});

/**
 * The functions of the totals row are spelled out because the enum's members bear a prefix: the
 * XML value sum stands for totalrowfunctionSum, a name no file contains. XmlDataType and TableKind
 * can be handed to choice as they are. Formulas and the XML mapping are child elements and follow
 * the attributes in the order of the schema.
 */
const column = new List(items, [
  ...attributesOf(Column, {
    Id: unsigned,
    UniqueName: escapedText,
    Name: escapedText,
    TotalsRowFunction: choice({
      none: ETotalsRowFunction.totalrowfunctionNone,
      sum: ETotalsRowFunction.totalrowfunctionSum,
      min: ETotalsRowFunction.totalrowfunctionMin,
      max: ETotalsRowFunction.totalrowfunctionMax,
      average: ETotalsRowFunction.totalrowfunctionAverage,
      count: ETotalsRowFunction.totalrowfunctionCount,
      countNums: ETotalsRowFunction.totalrowfunctionCountNums,
      stdDev: ETotalsRowFunction.totalrowfunctionStdDev,
      var: ETotalsRowFunction.totalrowfunctionVar,
      custom: ETotalsRowFunction.totalrowfunctionCustom,
    }),
    TotalsRowLabel: escapedText,
    QueryTableFieldId: unsigned,
    HeaderRowDxfId: unsigned,
    DataDxfId: unsigned,
    TotalsRowDxfId: unsigned,
    HeaderRowCellStyle: escapedText,
    DataCellStyle: escapedText,
    TotalsRowCellStyle: escapedText,
  }),
  formula('calculatedColumnFormula', Column.CalculatedColumnFormula),
  formula('totalsRowFormula', Column.TotalsRowFormula),
  group('xmlColumnPr', Column.XmlColumnPr, mapping),
]);

/**
 * Framed with properties, as the XML mapping is, while the other lists here use items. Being flat
 * does not decide it, since the query fields are flat too, so take the framing from the binary
 * format and not from the look of a list.
 */
const look = new List(
  properties,
  attributesOf(c_oSer_TableStyleInfo, {
    Name: text,
    ShowFirstColumn: onOff,
    ShowLastColumn: onOff,
    ShowRowStripes: onOff,
    ShowColumnStripes: onOff,
  }),
);

/**
 * Fields and columns point at each other: a column with id 3 and queryTableFieldId 5 belongs to
 * the field with id 5 and tableColumnId 3. The numbers are converted one by one and not compared
 * here, so whoever changes one side must change the other.
 */
const queryField = new List(
  items,
  attributesOf(c_oSer_QueryTableField, {
    Id: unsigned,
    Name: escapedText,
    DataBound: onOff,
    RowNumbers: onOff,
    FillFormulas: onOff,
    Clipped: onOff,
    TableColumnId: unsigned,
  }),
);
/**
 * The enum also numbers the holder's entries: QueryTableDeletedField opens an entry, Name is read
 * within it.
 */
const deletedField = new List(items, attributesOf(c_oSer_QueryTableDeletedField, { Name: escapedText }));
/**
 * NextId is passed on as given and not worked out from the fields listed below it. The children
 * keep the schema's order: fields, deleted fields, sort state.
 */
const refresh = new List(items, [
  ...attributesOf(c_oSer_QueryTableRefresh, {
    PreserveSortFilterLayout: onOff,
    FieldIdWrapped: onOff,
    HeadersInLastRefresh: onOff,
    MinimumVersion: unsigned,
    NextId: unsigned,
    UnboundColumnsLeft: unsigned,
    UnboundColumnsRight: unsigned,
  }),
  group(
    'queryTableFields',
    c_oSer_QueryTableRefresh.QueryTableFields,
    new List(items, [group('queryTableField', c_oSer_QueryTableField.QueryTableField, queryField)], true),
  ),
  group(
    'queryTableDeletedFields',
    c_oSer_QueryTableRefresh.QueryTableDeletedFields,
    new List(items, [group('deletedField', c_oSer_QueryTableDeletedField.QueryTableDeletedField, deletedField)], true),
  ),
  group('sortState', c_oSer_QueryTableRefresh.SortState, sortState),
]);
/**
 * The root of a part of its own, which the table's XML names in no element: the relationship alone
 * ties them. ConnectionId refers to a connection of the workbook, and the Apply flags say which
 * sides of the format given by AutoFormatId are used.
 */
const query = new List(items, [
  ...attributesOf(c_oSer_QueryTable, {
    Name: escapedText,
    Headers: onOff,
    RowNumbers: onOff,
    DisableRefresh: onOff,
    BackgroundRefresh: onOff,
    FirstBackgroundRefresh: onOff,
    RefreshOnLoad: onOff,
    GrowShrinkType: choice(QueryTableGrowth),
    FillFormulas: onOff,
    RemoveDataOnSave: onOff,
    DisableEdit: onOff,
    PreserveFormatting: onOff,
    AdjustColumnWidth: onOff,
    Intermediate: onOff,
    ConnectionId: unsigned,
    AutoFormatId: unsigned,
    ApplyNumberFormats: onOff,
    ApplyBorderFormats: onOff,
    ApplyFontFormats: onOff,
    ApplyPatternFormats: onOff,
    ApplyAlignmentFormats: onOff,
    ApplyWidthHeightFormats: onOff,
  }),
  group('queryTableRefresh', c_oSer_QueryTable.QueryTableRefresh, refresh),
]);

/** The root of a table's part, with what its extension says as children like others. */
export const tablePart = new List(items, [
  ...attributesOf(T, {
    Id: unsigned,
    Name: escapedText,
    DisplayName: escapedText,
    Comment: escapedText,
    Ref: text,
    TableType: choice(TableKind),
    HeaderRowCount: unsigned,
    InsertRow: onOff,
    InsertRowShift: onOff,
    TotalsRowCount: unsigned,
    TotalsRowShown: onOff,
    Published: onOff,
    HeaderRowDxfId: unsigned,
    DataDxfId: unsigned,
    TotalsRowDxfId: unsigned,
    HeaderRowBorderDxfId: unsigned,
    TableBorderDxfId: unsigned,
    TotalsRowBorderDxfId: unsigned,
    HeaderRowCellStyle: escapedText,
    DataCellStyle: escapedText,
    TotalsRowCellStyle: escapedText,
    ConnectionId: unsigned,
  }),
  group('autoFilter', T.AutoFilter, autoFilter),
  group('sortState', T.SortState, sortState),
  group('tableColumns', T.TableColumns, new List(items, [group('tableColumn', Column.TableColumn, column)], true)),
  group('tableStyleInfo', T.TableStyleInfo, look),
  inline('x14:table', [
    attribute('altText', T.AltText, escapedText),
    attribute('altTextSummary', T.AltTextSummary, escapedText),
  ]),
  ownPart(T.QueryTable, Types.queryTable, 'queryTable', query),
]);
