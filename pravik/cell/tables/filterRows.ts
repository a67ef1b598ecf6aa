import {
  c_oKweCustomAutoFilter,
  c_oSer_FilterColumn,
  EDateTimeGroup,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { historyitem_Worksheet_ChangeFilter } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CollaborativeEditing } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { CellValueType, c_oKweNumFormatType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { splitSerialDate } from '../../common/numbers/serialDates.ts';
import { compareNumberedTexts } from '../../common/numbers/textOrder.ts';
import { kindOfFormat } from '../../common/textImport/readEntry.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';
import { lastBeforeSums } from '../view/lastBeforeSums.ts';
import { AutoFilter, type ColumnFilter, FilterColumn } from './AutoFilter.ts';
import {
  ColorFilter,
  CustomFilter,
  CustomFilters,
  DateGroupItem,
  type FilteredCell,
  Filters,
  keysOfDate,
  sizeOf,
  Top10,
  type ValueKind,
} from './columnFilters.ts';
import { DynamicFilter } from './DynamicFilter.ts';
import { hasWantedIcon } from './iconFilter.ts';
import type { TablePart } from './TablePart.ts';

/** A filter and where it belongs: to a table, or to the sheet itself. */
export interface PlacedFilter {
  readonly filter: AutoFilter;
  readonly table: TablePart | null;
  /** The cells with the buttons. */
  readonly header: Range;
  /** The rows that the filter can hide. */
  readonly rows: Range;
}

/** A value of a filtered column, as its cells show it. Dates are told apart by their days. */
export interface FilterValue {
  readonly text: string;
  readonly day: number | null;
  readonly isShown: boolean;
  /** The same for readers of all languages, where that is another text. */
  readonly common?: string;
}
/** What a value says for readers of all languages. */
export const commonOf = (cell: FilteredCell, text: string): Pick<FilterValue, 'common'> =>
  cell.common && cell.common !== text ? { common: cell.common } : {};
export interface ColumnContent {
  readonly values: readonly FilterValue[];
  readonly kind: ValueKind;
  /** The colors, where there are several; null for cells without one. */
  readonly fills: readonly (Color | null)[];
  readonly fonts: readonly (Color | null)[];
}

export interface FilterChange {
  readonly table: string | null;
  readonly filter: AutoFilter | null;
}

const put = (ws: Worksheet, { table, filter }: FilterChange): void => {
  const owner = table === null ? ws : ws.getTableByName(table);
  if (owner) owner.AutoFilter = filter;
};

g_oUndoRedoWorksheet.register(
  historyitem_Worksheet_ChangeFilter,
  (ws, { from, to }: UndoRedoData_FromTo<FilterChange>, isUndo) => put(ws, isUndo ? from : to),
);

/** Gives the sheet or a table another filter. */
export function setFilter(ws: Worksheet, table: TablePart | null, filter: AutoFilter | null): void {
  const name = table?.DisplayName ?? null;
  const from: FilterChange = { table: name, filter: (table ?? ws).AutoFilter };
  const to: FilterChange = { table: name, filter };
  put(ws, to);
  ws.addHistory(historyitem_Worksheet_ChangeFilter, from, to);
}

export function filtersOf(ws: Worksheet): PlacedFilter[] {
  return [ws, ...ws.TableParts].flatMap((owner) => {
    const own = owner.AutoFilter;
    const table = owner === ws ? null : (owner as TablePart);
    const ref = own?.Ref;
    if (!own || !ref) return [];
    const filter = ws.getFilterOfView(own) ?? own;
    const last = table?.getRangeWithoutHeaderFooter()?.r2 ?? ref.r2;
    const header = new Range(ref.c1, ref.r1, ref.c2, ref.r1);
    return [{ filter, table, header, rows: new Range(ref.c1, ref.r1 + 1, ref.c2, last) }];
  });
}

const totalOfShown = /^(?:SUBTOTAL|AGGREGATE)\(/i;

/** Whether a cell says something of several rows above it, as totals do. One that goes on with the cell above is an entry. */
function isTotalOf(rows: Range, cell: Cell): boolean {
  const { ws, nRow, nCol } = cell;
  const formula = cell.getFormula();
  if (!formula) return false;
  const list = new Range(rows.c1, rows.r1, rows.c2, nRow - 1);
  const read = formulaEngine.readingsOf?.(formula, ws, nRow, nCol) ?? [];
  const above = read.flatMap(({ ws: sheet, range }) =>
    sheet === ws && range.r2 < nRow && range.isIntersect(list) ? range : [],
  );
  const isOfSeveral = above.some(({ r1, r2 }) => r2 > above[0]!.r1 || r1 < above[0]!.r2);
  if (!isOfSeveral && !(above.length > 0 && totalOfShown.test(formula))) return false;
  const before = ws.getCell3(nRow - 1, nCol).ofFirstCell((one) => one.getFormula());
  return formula !== shiftReferences(before, 1, 0);
}

/** The filter of the sheet with the rows that were added right below its own. Totals and notes there belong to no filter. */
export function withNewRows(ws: Worksheet, placed: PlacedFilter): PlacedFilter {
  const { filter, table, rows } = placed;
  if (table || !filter.Ref || ws.getActiveNamedSheetViewId()) return placed;
  const { r1, c1, r2, c2 } = rows;
  const least = Math.min(2, c2 - c1 + 1);
  const isEntry = (row: number): boolean => {
    let filled = 0;
    const isTotal = ws.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
      if (!cell.isNullText() || cell.isFormula()) filled++;
      return isTotalOf(rows, cell) || undefined;
    });
    return filled >= least && !isTotal && !ws.TableParts.some(({ Ref }) => Ref?.containsRow(row));
  };
  let last = r2;
  while (last + 1 < ws.nRowsCount && isEntry(last + 1)) last++;
  if (last > r2) last = Math.max(r2, lastBeforeSums(ws, new Range(c1, filter.Ref.r1, c2, last)));
  if (last === r2) return placed;
  const grown = Object.assign(new AutoFilter(), filter, { Ref: new Range(c1, filter.Ref.r1, c2, last) });
  return { ...placed, filter: grown, rows: new Range(c1, r1, c2, last) };
}

/** Whether a filter leaves out rows, or may do so. */
export const isInUse = ({ FilterColumns }: AutoFilter): boolean => FilterColumns?.some(isChoosing) ?? false;

/** The filters that can hide rows of a range. Cells beside the filtered ones are hidden with them. */
export const hidingIn = (ws: Worksheet, range: Range): PlacedFilter[] =>
  filtersOf(ws).filter(({ filter, rows }) => rows.r1 <= range.r2 && range.r1 <= rows.r2 && isInUse(filter));
export const isFilteredIn = (ws: Worksheet, range: Range): boolean => hidingIn(ws, range).length > 0;

/** The parts of a range without the rows that a filter hides: what people can't see, they don't mean. */
export function partsShown(ws: Worksheet, range: Range): Range[] {
  const { c1, c2 } = range;
  const runsOf = (part: Range, rows: Range): Range[] => {
    const { r1, r2 } = part;
    const [first, last] = [Math.max(r1, rows.r1), Math.min(r2, rows.r2)];
    if (first > last) return [part];
    const runs = ws._getNoHiddenRowsArr(first, last).map(({ start, stop }) => new Range(c1, start, c2, stop));
    if (r1 < first) runs.unshift(new Range(c1, r1, c2, first - 1));
    if (r2 > last) runs.push(new Range(c1, last + 1, c2, r2));
    return runs;
  };
  let parts = [range];
  for (const { rows } of hidingIn(ws, range)) parts = parts.flatMap((part) => runsOf(part, rows));
  return parts;
}

/** Where as many rows as a range has come to, from its first one on: those that a filter hides stay as they are. */
export function placesShown(ws: Worksheet, { c1, r1, r2, c2 }: Range): Range[] {
  let left = r2 - r1 + 1;
  return partsShown(ws, new Range(c1, r1, c2, gc_nMaxRow0)).flatMap((part) => {
    const height = Math.min(left, part.getHeight());
    left -= height;
    return height > 0 ? [new Range(c1, part.r1, c2, part.r1 + height - 1)] : [];
  });
}

/** Whether a column has a filter of a kind that is only kept for the file: that by an icon, or else its rows stay as they are. */
const isForeign = (column: FilterColumn): boolean =>
  column.filter === null && keptOf(column).some(({ item }) => item !== c_oSer_FilterColumn.ShowButton);

/** Others only say that a column has no button. */
const isChoosing = (column: FilterColumn): boolean => column.filter !== null || isForeign(column);

export const isFiltering = ({ FilterColumns }: AutoFilter, colId: number): boolean =>
  FilterColumns?.some((column) => column.ColId === colId && isChoosing(column)) ?? false;

const nothing: FilteredCell = { text: '', number: null, isDate: false, time: null, fill: null, fonts: [null] };

/** Works out only what a filter asks for: there may be a hundred thousand rows. It counts while its cell is in hand. */
class SeenCell implements FilteredCell {
  readonly number: number | null;
  private format: CellXfs | null | undefined;

  constructor(private readonly cell: Cell) {
    this.number = cell.getType() === CellValueType.Number ? cell.getNumberValue() : null;
  }
  get text(): string {
    return this.cell.getValue();
  }
  get common(): string | null {
    const type = this.cell.getType();
    if (type === CellValueType.Bool) return this.cell.number === 1 ? 'TRUE' : 'FALSE';
    return type === CellValueType.Error ? this.cell.text : null;
  }
  get isDate(): boolean {
    return this.isMoment(false);
  }
  get time(): 'time' | 'race' | null {
    if (!this.isMoment(true)) return null;
    return kindOfFormat(this.cell.getNumFormatStr()) === 'race' ? 'race' : 'time';
  }
  private isMoment(isTime: boolean): boolean {
    if (this.number === null) return false;
    const format = oNumFormatCache.get(this.cell.getNumFormatStr());
    return format.isDateTimeFormat() && (format.getType() === c_oKweNumFormatType.Time) === isTime;
  }
  private get xfs(): CellXfs | null {
    const { ws, nRow, nCol } = this.cell;
    if (this.format === undefined) this.format = ws.getCompiledStyleCustom(nRow, nCol, false, true, true, this.cell);
    return this.format;
  }
  get fill(): Color | null {
    return this.xfs?.fill?.bg() ?? null;
  }
  get fonts(): (Color | null)[] {
    const own = this.xfs?.font?.getColor() ?? null;
    return this.cell.multiText?.map(({ format }) => format?.c ?? own) ?? [own];
  }
}

export function askCell<Answer>(ws: Worksheet, row: number, col: number, ask: (cell: FilteredCell) => Answer): Answer {
  let found: { answer: Answer } | null = null;
  ws._getCellNoEmpty(row, col, (cell) => {
    if (cell) found = { answer: ask(new SeenCell(cell)) };
  });
  return found ? (found as { answer: Answer }).answer : ask(nothing);
}

/** The same for who works here: cells that he may not see are empty. */
export const askSeen = <Answer>(
  ws: Worksheet,
  row: number,
  col: number,
  ask: (cell: FilteredCell) => Answer,
): Answer => (ws.isUserProtectedRangesCanView(row, col) ? askCell(ws, row, col, ask) : ask(nothing));

/** The color of a filter by color. */
export const colorOf = (ws: Worksheet, { DxfId }: ColorFilter): Color | null =>
  ws.workbook.aDxfs[DxfId ?? -1]?.fill?.bg() ?? null;

/** Whether the cell of a row passes the filter of its column. */
export function passesColumn(ws: Worksheet, { rows }: PlacedFilter, row: number, column: FilterColumn): boolean {
  const { ColId, filter: own } = column;
  if (isForeign(column)) return hasWantedIcon(ws, row, rows.c1 + (ColId ?? 0), column) ?? !ws.getRowHidden(row);
  if (!own) return true;
  const isHidden = (cell: FilteredCell): boolean =>
    own instanceof ColorFilter ? own.isHideValue(cell, colorOf(ws, own)) : own.isHideValue(cell);
  return askCell(ws, row, rows.c1 + (ColId ?? 0), (cell) => !isHidden(cell));
}
/** Whether a row passes all filters, but for that of one column. */
function isPassing(ws: Worksheet, placed: PlacedFilter, row: number, except = -1): boolean {
  const others = (placed.filter.FilterColumns ?? []).filter(({ ColId }) => ColId !== except);
  return others.every((column) => passesColumn(ws, placed, row, column));
}

/**
 * Whether a filter of the sheet hides the row. Until it is applied again, that doesn't change with the cells: people go by the
 * rows that they see. What they hide themselves among filtered rows comes back with the others, and counts as these do.
 */
export const isFilteredOut = (ws: Worksheet, row: number): boolean =>
  ws.getRowHidden(row) && isFilteredIn(ws, new Range(0, row, 0, row));

/** The first row from this one on that no filter hides. */
export function nextShownRow(ws: Worksheet, row: number): number {
  let next = row;
  while (isFilteredOut(ws, next)) next++;
  return next;
}
/** How many rows there are from one to another that no filter hides; less than 0 where the way leads up. */
export function shownRowsTo(ws: Worksheet, from: number, to: number): number {
  if (from === to) return 0;
  if (from > to) return -shownRowsTo(ws, to, from);
  if (to - from === 1) return isFilteredOut(ws, from) ? 0 : 1;
  return partsShown(ws, new Range(0, from, 0, to - 1)).reduce((count, part) => count + part.getHeight(), 0);
}

/** Whether a filter of the sheet hides the row when it is applied. */
export const isToHide = (ws: Worksheet, row: number): boolean =>
  filtersOf(ws).some((placed) => {
    const { r1, r2 } = placed.rows;
    if (row < r1 || row > r2) return false;
    ws.workbook.dependencyFormulas.finishCalculation();
    return !isPassing(ws, placed, row);
  });

export const lastRowOf = (ws: Worksheet, { rows }: PlacedFilter): number => Math.min(rows.r2, ws.nRowsCount - 1);

/** What there is in a column, among the rows that the other columns show. */
export function contentOfColumn(ws: Worksheet, placed: PlacedFilter, colId: number): ColumnContent {
  ws.workbook.dependencyFormulas.finishCalculation();
  const values = new Map<string | number, FilterValue>();
  const numbers = new Map<string | number, number | null>();
  const [fills, fonts] = [new Map<number, Color | null>(), new Map<number, Color | null>()];
  const kinds = { text: 0, number: 0, date: 0, time: 0, race: 0 };
  const isAny = isFiltering(placed.filter, colId);
  const see = (row: number, cell: FilteredCell): void => {
    const { number, fill } = cell;
    const day = cell.isDate ? Math.floor(number!) : null;
    const ofDay = day === null ? undefined : values.get(day);
    const text = ofDay?.text ?? cell.text.trim();
    const key = day ?? text.toLowerCase();
    const known = ofDay ?? values.get(key);
    if (!known) numbers.set(key, number);
    const isShown = known?.isShown || !isAny || !ws.getRowHidden(row);
    if (isShown !== known?.isShown) values.set(key, { ...(known ?? { text, day, ...commonOf(cell, text) }), isShown });
    fills.set(fill?.rgb ?? -1, fill);
    for (const color of cell.fonts) fonts.set(color?.rgb || 0, color);
    if (text) kinds[day !== null ? 'date' : number === null ? 'text' : (cell.time ?? 'number')]++;
  };
  const last = lastRowOf(ws, placed);
  const column = placed.rows.c1 + colId;
  for (let row = placed.rows.r1; row <= last; row++) {
    if (!isPassing(ws, placed, row, colId)) continue;
    askSeen(ws, row, column, (cell) => see(row, cell));
  }
  // Numbers come by their size, however they are written, and before texts; what is empty comes last.
  const inOrder = [...values].sort(([key, { text }], [otherKey, other]) => {
    const [number, otherNumber] = [numbers.get(key) ?? null, numbers.get(otherKey) ?? null];
    if (number !== null && otherNumber !== null) return number - otherNumber;
    if (number !== null || otherNumber !== null) return number !== null ? -1 : 1;
    return Number(!text) - Number(!other.text) || compareNumberedTexts(text, other.text);
  });
  const sorted = inOrder.map(([, value]) => value);
  const byCount = (['date', 'time', 'race', 'number', 'text'] as const).toSorted(
    (one, other) => kinds[other] - kinds[one],
  );
  const kind = kinds[byCount[0]!] > 0 ? byCount[0]! : 'text';
  const several = (colors: Map<number, Color | null>): (Color | null)[] =>
    colors.size > 1 ? [...colors.values()] : [];
  return { values: sorted, kind, fills: several(fills), fonts: several(fonts) };
}

/** The filter that shows some of a column's values; null for all. Days make months and years where these are whole. */
export function filterOfValues(all: readonly FilterValue[], shown: readonly FilterValue[]): ColumnFilter | null {
  if (shown.length === all.length) return null;
  const wanted = new Set(shown);
  const hidden = all.filter((value) => !wanted.has(value));
  if (hidden.every(({ text }) => !text)) {
    const notEmpty = new CustomFilters();
    notEmpty.CustomFilters = [CustomFilter.of(c_oKweCustomAutoFilter.doesNotEqual, '')];
    return notEmpty;
  }
  const filter = new Filters();
  const unitsOf = (day: number): readonly DateGroupItem[] => {
    const { year: Year, month, d: Day } = splitSerialDate(day);
    const { datetimegroupYear, datetimegroupMonth, datetimegroupDay } = EDateTimeGroup;
    return [
      { Year, DateTimeGrouping: datetimegroupYear },
      { Year, Month: month + 1, DateTimeGrouping: datetimegroupMonth },
      { Year, Month: month + 1, Day, DateTimeGrouping: datetimegroupDay },
    ].map((parts) => Object.assign(new DateGroupItem(), parts));
  };
  // A year or a month is one item where none of its days is hidden.
  const cutUnits = new Set<string>();
  for (const { day } of hidden) {
    if (day === null) continue;
    const { year, month } = splitSerialDate(day);
    cutUnits.add(String(year)).add(`${year}-${month + 1}`);
  }
  const known = new Set<string>();
  for (const { text, day, common } of shown) {
    if (!text) filter.Blank = true;
    else if (day === null) for (const one of common ? [common, text] : [text]) filter.Values.add(one);
    else if (!keysOfDate(day).some((key) => known.has(key))) {
      const item = unitsOf(day).find(({ key }) => !cutUnits.has(key))!;
      known.add(item.key);
      filter.Dates.push(item);
    }
  }
  return filter;
}

/** Hides the rows that the filter leaves out, if `isHiding`, and shows the others. */
export function applyFilter(ws: Worksheet, placed: PlacedFilter, isHiding = true): void {
  // Tables may stand beside each other: what one of them hides stays hidden.
  const beside = filtersOf(ws).filter(({ table, filter }) => table !== placed.table && isInUse(filter));
  const show = (first: number, last: number, isHidden: boolean): void => {
    // What a view hides follows from its filters: these are recorded.
    if (!ws.isRowInViewFilter(first)) ws.setRowHidden(isHidden, first, last);
    else if (isHidden) for (let row = first; row <= last; row++) ws._getRow(row, (record) => record.setHidden(true));
    // A row that is hidden with all others, and has no record, would keep one that an undo of that doesn't know.
    else for (let row = first; row <= last; row++) ws._getRowNoEmpty(row, (record) => record?.setHidden(false));
  };
  const { workbook } = ws;
  workbook.dependencyFormulas.finishCalculation();
  workbook.dependencyFormulas.lockRecal();
  // Rows that follow each other change together.
  let run: { first: number; isHidden: boolean } | null = null;
  const end = lastRowOf(ws, placed);
  for (let row = placed.rows.r1; row <= end; row++) {
    const isHidden =
      !isPassing(ws, placed, row) ||
      beside.some((one) => row >= one.rows.r1 && row <= one.rows.r2 && !isPassing(ws, one, row));
    const isChanged = isHidden !== ws.getRowHidden(row) && (isHiding || !isHidden);
    if (run && !(isChanged && run.isHidden === isHidden)) {
      show(run.first, row - 1, run.isHidden);
      run = null;
    }
    if (isChanged) run ??= { first: row, isHidden };
  }
  if (run) show(run.first, end, run.isHidden);
  workbook.dependencyFormulas.onRowsShown();
  workbook.dependencyFormulas.unlockRecal();
  workbook.sortDependency();
}

/** Works out anew what depends on the column's other cells or on the day. */
function renewed(ws: Worksheet, placed: PlacedFilter, colId: number, filter: ColumnFilter | null): ColumnFilter | null {
  if (!(filter instanceof Top10 || filter instanceof DynamicFilter)) return filter;
  ws.workbook.dependencyFormulas.finishCalculation();
  const numbers: number[] = [];
  for (let row = placed.rows.r1; row <= lastRowOf(ws, placed); row++) {
    const number = askCell(ws, row, placed.rows.c1 + colId, filter instanceof Top10 ? sizeOf : (cell) => cell.number);
    if (number !== null) numbers.push(number);
  }
  const next = Object.assign(filter instanceof Top10 ? new Top10() : new DynamicFilter(), filter);
  next.init(numbers);
  return next;
}

function replaceColumns(ws: Worksheet, placed: PlacedFilter, columns: FilterColumn[]): void {
  const changed = Object.assign(new AutoFilter(), placed.filter, { Ref: placed.filter.Ref?.clone() ?? null });
  changed.FilterColumns = columns.sort((one, other) => (one.ColId ?? 0) - (other.ColId ?? 0));
  const isOfView = ws.getActiveNamedSheetViewId() !== null;
  if (isOfView) ws.setFilterOfView(changed);
  else setFilter(ws, placed.table, changed);
  if (CollaborativeEditing && !isOfView) keepHiddenRows(ws, placed, columns);
  applyFilter(ws, { ...placed, filter: changed });
}

/** Others may take back their own filters: the rows that new ones of this person leave out stay hidden then. */
function keepHiddenRows(ws: Worksheet, placed: PlacedFilter, columns: readonly FilterColumn[]): void {
  const news = columns.filter((column) => column.filter && !placed.filter.FilterColumns?.includes(column));
  if (!news.length) return;
  const kept: number[] = [];
  for (let row = placed.rows.r1; row <= lastRowOf(ws, placed); row++)
    if (ws.getRowHidden(row) && !news.every((column) => passesColumn(ws, placed, row, column))) kept.push(row);
  ws.keepRows(kept);
}

/** Gives a column another filter; null shows all. */
export function filterColumn(ws: Worksheet, placed: PlacedFilter, colId: number, filter: ColumnFilter | null): void {
  const { FilterColumns } = placed.filter;
  const known = FilterColumns?.find(({ ColId }) => ColId === colId);
  const column = Object.assign(new FilterColumn(), { ColId: colId, ShowButton: known?.ShowButton ?? null });
  column.filter = renewed(ws, placed, colId, filter);
  const others = (FilterColumns ?? []).filter((one) => one !== known);
  replaceColumns(ws, placed, filter || column.ShowButton !== null ? [...others, column] : others);
}

/** Filters the rows as they are now. */
export function filterAgain(ws: Worksheet, placed: PlacedFilter): void {
  const columns = (placed.filter.FilterColumns ?? []).map((column) => {
    const next = renewed(ws, placed, column.ColId ?? 0, column.filter);
    return next === column.filter ? column : Object.assign(column.clone(), { filter: next });
  });
  replaceColumns(ws, placed, columns);
}

/** Shows all rows, and leaves the buttons. */
export const showAllRows = (ws: Worksheet, placed: PlacedFilter): void =>
  replaceColumns(
    ws,
    placed,
    (placed.filter.FilterColumns ?? []).flatMap(({ ColId, ShowButton }) =>
      ShowButton === null ? [] : Object.assign(new FilterColumn(), { ColId, ShowButton }),
    ),
  );
