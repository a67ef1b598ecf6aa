import { numbered } from './numbered.ts';

// Tables on sheets, filters and sorting in a spreadsheet's binary. Items and properties are told apart as in
// `spreadsheetStyles.ts`. A `DxfId` is a place among the differential formats of the styles.

export const c_oSer_TablePart = numbered(
  'Table',
  'Ref',
  'TotalsRowCount',
  'DisplayName',
  'AutoFilter',
  'SortState',
  'TableColumns',
  'TableStyleInfo',
  'HeaderRowCount',
  'AltText',
  'AltTextSummary',
  // A number that no other table of the workbook has: slicers know the table by it.
  'Id',
  'Name',
  'Comment',
  'ConnectionId',
  'DataCellStyle',
  'DataDxfId',
  'HeaderRowBorderDxfId',
  'HeaderRowCellStyle',
  'HeaderRowDxfId',
  'InsertRow',
  'InsertRowShift',
  'Published',
  'TableBorderDxfId',
  'TableType',
  'TotalsRowBorderDxfId',
  'TotalsRowCellStyle',
  'TotalsRowDxfId',
  'TotalsRowShown',
  'QueryTable',
);
export const TableKind = numbered('worksheet', 'xml', 'queryTable');

/** Writers number the columns of a table by their places, from 1 on: queries and slicers name them by these ids. */
export const c_oSer_TableColumns = numbered(
  'TableColumn',
  'Name',
  'DataDxfId',
  'TotalsRowLabel',
  'TotalsRowFunction',
  'TotalsRowFormula',
  'CalculatedColumnFormula',
  'DataCellStyle',
  'HeaderRowCellStyle',
  'HeaderRowDxfId',
  'Id',
  'QueryTableFieldId',
  'TotalsRowCellStyle',
  'TotalsRowDxfId',
  'UniqueName',
  // Properties: the other numbers behind it.
  'XmlColumnPr',
  'MapId',
  'Xpath',
  'Denormalized',
  // A byte: `XmlDataType`.
  'XmlDataType',
);
export const ETotalsRowFunction = {
  totalrowfunctionAverage: 1,
  totalrowfunctionCount: 2,
  totalrowfunctionCountNums: 3,
  totalrowfunctionCustom: 4,
  totalrowfunctionMax: 5,
  totalrowfunctionMin: 6,
  totalrowfunctionNone: 7,
  totalrowfunctionStdDev: 8,
  totalrowfunctionSum: 9,
  totalrowfunctionVar: 10,
} as const;
export const XmlDataType = numbered(
  'string',
  'normalizedString',
  'token',
  'byte',
  'unsignedByte',
  'base64Binary',
  'hexBinary',
  'integer',
  'positiveInteger',
  'negativeInteger',
  'nonPositiveInteger',
  'nonNegativeInteger',
  'int',
  'unsignedInt',
  'long',
  'unsignedLong',
  'short',
  'unsignedShort',
  'decimal',
  'float',
  'double',
  'boolean',
  'time',
  'dateTime',
  'duration',
  'date',
  'gMonth',
  'gYear',
  'gYearMonth',
  'gDay',
  'gMonthDay',
  'Name',
  'QName',
  'NCName',
  'anyURI',
  'language',
  'ID',
  'IDREF',
  'IDREFS',
  'ENTITY',
  'ENTITIES',
  'NOTATION',
  'NMTOKEN',
  'NMTOKENS',
  'anyType',
);
/** Properties. */
export const c_oSer_TableStyleInfo = numbered(
  'Name',
  'ShowColumnStripes',
  'ShowRowStripes',
  'ShowFirstColumn',
  'ShowLastColumn',
);

/** The query that fills a table. */
export const c_oSer_QueryTable = numbered(
  'AdjustColumnWidth',
  'ApplyAlignmentFormats',
  'ApplyBorderFormats',
  'ApplyFontFormats',
  'ApplyNumberFormats',
  'ApplyPatternFormats',
  'ApplyWidthHeightFormats',
  'AutoFormatId',
  'BackgroundRefresh',
  'ConnectionId',
  'DisableEdit',
  'DisableRefresh',
  'FillFormulas',
  'FirstBackgroundRefresh',
  'GrowShrinkType',
  'Headers',
  'Intermediate',
  'Name',
  'PreserveFormatting',
  'RefreshOnLoad',
  'RemoveDataOnSave',
  'RowNumbers',
  'QueryTableRefresh',
);
export const QueryTableGrowth = numbered('insertDelete', 'insertClear', 'overwriteClear');
export const c_oSer_QueryTableRefresh = numbered(
  'NextId',
  'MinimumVersion',
  'UnboundColumnsLeft',
  'UnboundColumnsRight',
  'FieldIdWrapped',
  'HeadersInLastRefresh',
  'PreserveSortFilterLayout',
  'SortState',
  'QueryTableFields',
  'QueryTableDeletedFields',
);
/** `TableColumnId` is the id of a column of the table. */
export const c_oSer_QueryTableField = numbered(
  'QueryTableField',
  'Name',
  'Id',
  'TableColumnId',
  'RowNumbers',
  'FillFormulas',
  'DataBound',
  'Clipped',
);
export const c_oSer_QueryTableDeletedField = numbered('QueryTableDeletedField', 'Name');

export const c_oSer_AutoFilter = numbered('Ref', 'FilterColumns', 'FilterColumn', 'SortState', 'Uid');
/** A column, and the values that it shows. Values are `Filter` items with the property `Val` of `c_oSer_Filter`. */
export const c_oSer_FilterColumn = numbered(
  'ColId',
  'Filters',
  'Filter',
  'DateGroupItem',
  'CustomFilters',
  'ColorFilter',
  'Top10',
  'DynamicFilter',
  'HiddenButton',
  'ShowButton',
  'FiltersBlank',
  // An element of the file that no other item tells: XML in UTF-16.
  'Source',
);
export const c_oSer_Filter = numbered('Val');
/** Properties. */
export const c_oSer_DateGroupItem = numbered('DateTimeGrouping', 'Day', 'Hour', 'Minute', 'Month', 'Second', 'Year');
export const EDateTimeGroup = {
  datetimegroupDay: 0,
  datetimegroupHour: 1,
  datetimegroupMinute: 2,
  datetimegroupMonth: 3,
  datetimegroupSecond: 4,
  datetimegroupYear: 5,
} as const;
export const c_oSer_CustomFilters = numbered('And', 'CustomFilters', 'CustomFilter', 'Operator', 'Val');
/** Files know the first six. */
export const c_oKweCustomAutoFilter = {
  equals: 1,
  isGreaterThan: 2,
  isGreaterThanOrEqualTo: 3,
  isLessThan: 4,
  isLessThanOrEqualTo: 5,
  doesNotEqual: 6,
  beginsWith: 7,
  doesNotBeginWith: 8,
  endsWith: 9,
  doesNotEndWith: 10,
  contains: 11,
  doesNotContain: 12,
} as const;
/** Properties. */
export const c_oSer_DynamicFilter = numbered('Type', 'Val', 'MaxVal');
export const DynamicFilterType = numbered(
  'null',
  'aboveAverage',
  'belowAverage',
  'tomorrow',
  'today',
  'yesterday',
  'nextWeek',
  'thisWeek',
  'lastWeek',
  'nextMonth',
  'thisMonth',
  'lastMonth',
  'nextQuarter',
  'thisQuarter',
  'lastQuarter',
  'nextYear',
  'thisYear',
  'lastYear',
  'yearToDate',
  'Q1',
  'Q2',
  'Q3',
  'Q4',
  'M1',
  'M2',
  'M3',
  'M4',
  'M5',
  'M6',
  'M7',
  'M8',
  'M9',
  'M10',
  'M11',
  'M12',
);
/** Properties. */
export const c_oSer_ColorFilter = numbered('CellColor', 'DxfId');
/** Properties. */
export const c_oSer_Top10 = numbered('FilterVal', 'Percent', 'Top', 'Val');

export const c_oSer_SortState = numbered(
  'Ref',
  'CaseSensitive',
  'ColumnSort',
  'SortMethod',
  'SortConditions',
  'SortCondition',
  // Properties of a condition.
  'ConditionRef',
  'ConditionSortBy',
  'ConditionDescending',
  'ConditionDxfId',
  'ConditionCustomList',
  'ConditionIconSet',
  'ConditionIconId',
);
export const SortMethod = numbered('none', 'pinYin', 'stroke');
export const ESortBy = { sortbyCellColor: 1, sortbyFontColor: 2, sortbyIcon: 3, sortbyValue: 4 } as const;
