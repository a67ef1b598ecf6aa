import { translateManager } from '../../../common/base/translateManager.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { runsToText } from '../../../common/numbers/runs.ts';
import type { Num } from '../../styles/Num.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import { type CT_pivotTableDefinition, dataPlace, type PivotField } from '../CT_pivotTableDefinition.ts';
import type { CacheField, CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { CacheDate, type CacheValue, dayInCells, isTime } from '../cache/cacheValues.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import { CT_Error } from '../itemRecords.ts';
import { numberFormat } from '../pivotsOf.ts';
import { childOf } from '../records.ts';
import type { LaidItem } from './axisItems.ts';
import { isFoldedValue } from './labelAt.ts';
import type { PivotLayout } from './layoutPivot.ts';

/** What a report says where the file has no words of its own for it. */
export interface ReportTexts {
  rows: string;
  columns: string;
  values: string;
  grand: string;
  total: string;
  blank: string;
  all: string;
  several: string;
  /** The head of a single value's column, where its name stands in the corner. */
  soleColumn: string;
}
/** In the language of the interface. */
export const reportTexts = (): ReportTexts => ({
  rows: translateManager.getValue('Row Labels'),
  columns: translateManager.getValue('Column Labels'),
  values: translateManager.getValue('Values'),
  grand: translateManager.getValue('Grand Total'),
  total: translateManager.getValue('Total'),
  blank: translateManager.getValue('(blank)'),
  all: translateManager.getValue('(All)'),
  several: translateManager.getValue('(Multiple Items)'),
  soleColumn: translateManager.getValue('Total'),
});

const { Data, Default, Grand, Blank } = c_oKweItemType;
/** How subtotals are called that aren't the usual ones. */
const wayNames: Readonly<Record<number, string>> = {
  [c_oKweItemType.Sum]: 'Sum',
  [c_oKweItemType.CountA]: 'Count',
  [c_oKweItemType.Avg]: 'Average',
  [c_oKweItemType.Max]: 'Max',
  [c_oKweItemType.Min]: 'Min',
  [c_oKweItemType.Product]: 'Product',
  [c_oKweItemType.Count]: 'Count Nums',
  [c_oKweItemType.StdDev]: 'StdDev',
  [c_oKweItemType.StdDevP]: 'StdDevp',
  [c_oKweItemType.Var]: 'Var',
  [c_oKweItemType.VarP]: 'Varp',
};

/** What a cell of a report is: who formats one asks for it. */
export type ReportPart = 'corner' | 'header' | 'label' | 'columnLabel' | 'value';
export interface ReportCell {
  readonly part: ReportPart;
  readonly value: CacheValue;
  /** Whose item a label is. */
  readonly field?: number | undefined;
}

/** Hours that are added up go beyond a day. */
export const hours = '[h]:mm';
/** The numbers of the usual formats. */
const [shortDate, hoursOnAndOn] = [14, 46];

/** Whether a format shows a day, or the hours where there is none. */
export function tellsDate(num: Num | null | undefined, value: CacheValue): boolean {
  const format = oNumFormatCache.get(num?.getFormat() ?? 'General');
  return format.isDateTimeFormat() && !(isTime(value) && format.isDateFormat());
}

/** The number of the format for a date of a field: that of the field, if it suits. */
export function dateFormatOf(field: CacheField | undefined, value: CacheDate, numOf: (id: number) => Num): number {
  const own = field?.numFmtId ?? 0;
  return tellsDate(numOf(own), value) ? own : isTime(value) ? hoursOnAndOn : shortDate;
}

/** The same for any value: numbers have one where they are the times of a race. */
export function timeFormatOf(
  field: CacheField | undefined,
  value: CacheValue,
  numOf: (id: number) => Num,
): number | null {
  if (value instanceof CacheDate) return dateFormatOf(field, value, numOf);
  const own = typeof value === 'number' ? (field?.numFmtId ?? 0) : 0;
  return own && oNumFormatCache.get(numOf(own).getFormat()).hasPartsOfSeconds() ? own : null;
}

export class ReportWords {
  constructor(
    private readonly cache: CT_PivotCacheDefinition,
    private readonly table: CT_pivotTableDefinition,
    private readonly texts: ReportTexts,
    private readonly workbook: Workbook,
  ) {}

  fieldName(place: number): string {
    if (place === dataPlace) return this.table.options.dataCaption || this.texts.values;
    return this.table.fields[place]?.name || (this.cache.fields[place]?.name ?? '');
  }
  dataName(place: number): string {
    const field = this.table.dataFields[place];
    return field ? (field.name ?? this.fieldName(field.fld)) : '';
  }
  /** What the label of an item shows. */
  itemCaption(field: number, place: number): CacheValue {
    const item = this.table.fields[field]?.items[place];
    if (!item || item.x === null) return '';
    if (item.n !== null) return item.n;
    return this.cache.fields[field]?.items[item.x] ?? this.texts.blank;
  }
  /** The format of a date or a time; null for other values. */
  timeFormat(value: CacheValue, field = -1): Num | null {
    const numOf = (id: number): Num => numberFormat(this.workbook, id);
    const id = timeFormatOf(this.cache.fields[field], value, numOf);
    return id === null ? null : numOf(id);
  }
  /** A value as a text. Days look as those of their field, where one is given. */
  text(value: CacheValue, field?: number): string {
    if (value instanceof CT_Error) return value.name;
    const num = this.timeFormat(value, field);
    if (num && (value instanceof CacheDate || typeof value === 'number')) {
      const format = oNumFormatCache.get(isTime(value) ? hours : num.getFormat());
      const number = typeof value === 'number' ? value : dayInCells(value.serial);
      return runsToText(format.format(number, CellValueType.Number));
    }
    return typeof value === 'boolean' ? String(value).toUpperCase() : String(value ?? '');
  }
}

/** Whether each row has the label of a field, not only the first one of a group. */
export const isRepeated = ({ node }: PivotField): boolean =>
  /\bfillDownLabels="(?:1|true)"/.test(String(childOf(node, 'extLst')));

/** The values of all cells of a report, from its first row and column on. */
export function reportCells(
  layout: PivotLayout,
  table: CT_pivotTableDefinition,
  words: ReportWords,
  texts: ReportTexts,
): (ReportCell | null)[][] {
  const { rows, cols, firstHeaderRow, firstDataRow, firstDataCol, height, width, labelCols } = layout;
  const { rowFields, colFields, dataFields, fields, options } = table;
  const cells: (ReportCell | null)[][] = Array.from({ length: height }, () => new Array(width).fill(null));
  const put = (row: number, col: number, part: ReportPart, value: CacheValue, field?: number): void => {
    const line = cells[row];
    if (line && col < width) line[col] = { part, value, field };
  };
  const isCompact = (place: number | undefined): boolean =>
    place === undefined || place === dataPlace ? options.compact : fields[place]!.compact;
  const hasCols = colFields.some((field) => field !== dataPlace);

  /** The words of a total, and of each value where there are several. */
  const totalOf = (axis: readonly number[], { t, i, x, level }: LaidItem): string => {
    const data = axis.includes(dataPlace) && dataFields.length > 1 ? words.dataName(i) : null;
    if (t === Grand) return data ? `${texts.total} ${data}` : (options.grandTotalCaption ?? texts.grand);
    const field = axis[level]!;
    const caption = words.text(words.itemCaption(field, x[0]!), field);
    if (data && axis.indexOf(dataPlace) > level) return `${caption} ${data}`;
    const own = fields[field]?.subtotalCaption;
    if (own) return own.replaceAll('?', caption);
    return `${caption} ${t === Default ? texts.total : wayNames[t] ? translateManager.getValue(wayNames[t]) : texts.total}`;
  };
  const labelOf = (axis: readonly number[], item: LaidItem, at: number): CacheValue => {
    const [field, place] = [axis[item.r + at]!, item.x[at]!];
    if (field === dataPlace) return words.dataName(place);
    const caption = words.itemCaption(field, place);
    const isValue = at === item.x.length - 1 && isFoldedValue(table, axis, item);
    return isValue ? `${words.text(caption, field)} ${words.dataName(item.i)}` : caption;
  };

  // Headers
  if (dataFields.length === 1) {
    const isInCorner = rowFields.length > 0 || options.gridDropZones;
    if (!hasCols && firstHeaderRow < 2) put(firstDataRow - 1, firstDataCol, 'header', words.dataName(0));
    else put(isInCorner ? 0 : firstDataRow, 0, isInCorner ? 'corner' : 'label', words.dataName(0));
    if (hasCols && isInCorner && rowFields.length === 0) put(firstDataRow, 0, 'label', texts.total);
  }
  if (firstHeaderRow > 1 && dataFields.length > 0) put(firstDataRow - 1, firstDataCol, 'header', texts.soleColumn);
  if (options.showHeaders && rowFields.length > 0) {
    if (isCompact(rowFields[0]) && rowFields[0] !== dataPlace)
      put(firstDataRow - 1, 0, 'corner', options.rowHeaderCaption ?? texts.rows);
    for (const [level, field] of rowFields.entries())
      if (!isCompact(field) && labelCols[level] !== labelCols[level - 1])
        put(firstDataRow - 1, labelCols[level]!, 'corner', words.fieldName(field));
  }
  if (options.showHeaders && firstHeaderRow > 0 && colFields.length > 0) {
    if (!hasCols) put(0, firstDataCol, 'header', words.fieldName(dataPlace));
    else if (isCompact(colFields[0])) put(0, firstDataCol, 'header', options.colHeaderCaption ?? texts.columns);
    else
      for (const [level, field] of colFields.entries()) put(0, firstDataCol + level, 'header', words.fieldName(field));
  }

  for (const [place, item] of cols.entries()) {
    const col = firstDataCol + place;
    if (colFields.length === 0) break;
    if (item.t !== Data)
      put(firstHeaderRow + (item.t === Grand ? 0 : item.level), col, 'columnLabel', totalOf(colFields, item));
    else
      for (const at of item.x.keys())
        put(firstHeaderRow + item.r + at, col, 'columnLabel', labelOf(colFields, item, at), colFields[item.r + at]);
  }
  const repeats = rowFields.map((field) => (fields[field] ? isRepeated(fields[field]) : false));
  const last: CacheValue[] = [];
  for (const [place, item] of rows.entries()) {
    const row = firstDataRow + place;
    if (item.t === Blank) continue;
    if (rowFields.length > 0 && item.t !== Data)
      put(row, item.t === Grand ? 0 : labelCols[item.level]!, 'label', totalOf(rowFields, item));
    else if (rowFields.length > 0) {
      for (let level = 0; level < item.r; level++)
        if (repeats[level] && labelCols[level] !== labelCols[item.r])
          put(row, labelCols[level]!, 'label', last[level]!, rowFields[level]);
      for (const at of item.x.keys()) {
        const level = item.r + at;
        last[level] = labelOf(rowFields, item, at);
        put(row, labelCols[level]!, 'label', last[level]!, rowFields[level]);
      }
    }
    if (dataFields.length === 0 || item.isLabel) continue;
    for (const [at, other] of cols.entries()) put(row, firstDataCol + at, 'value', layout.valueAt(item, other));
  }
  return cells;
}
