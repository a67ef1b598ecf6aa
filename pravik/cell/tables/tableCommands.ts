import { c_oSer_TablePart as T } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { changeBelongings, followCells, followTables } from '../belongings/followers.ts';
import { writeText } from '../belongings/itemBytes.ts';
import { moveReferences, quoted, splitReferences } from '../calculation/rewriteFormula.ts';
import { tableCells } from '../calculation/tableRange.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { Follows, sheetHistory } from '../history/SpreadsheetHistory.ts';
import { renamePivotSource } from '../pivots/cache/sourceNames.ts';
import type { FormulaReader } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { g_oColorManager, RgbColor } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { AutoFilter, type FilterColumn } from './AutoFilter.ts';
import { dropColumns, renameTables, replaceTables } from './columnReferences.ts';
import { copyTable } from './copyTable.ts';
import { applyFilter, filtersOf, setFilter, showAllRows } from './filterRows.ts';
import { TableColumn, type TablePart, TableStyleInfo } from './TablePart.ts';
import { tellGrown } from './tellGrown.ts';

/** How a table looks, and what it has besides its rows. */
export interface TableSettings {
  readonly name: string;
  readonly hasHeader: boolean;
  readonly hasTotals: boolean;
  readonly hasFilter: boolean;
  readonly hasRowStripes: boolean;
  readonly hasColumnStripes: boolean;
  readonly isFirstColumnMarked: boolean;
  readonly isLastColumnMarked: boolean;
  /** Null for none. */
  readonly style: string | null;
  /** What screen readers say of the table: its title, and more. */
  readonly altText: string;
  readonly altTextSummary: string;
}

export function settingsOf(table: TablePart): TableSettings {
  const info = table.TableStyleInfo;
  return {
    name: table.DisplayName ?? '',
    hasHeader: table.isHeaderRow(),
    hasTotals: table.isTotalsRow(),
    hasFilter: table.AutoFilter !== null,
    hasRowStripes: info?.ShowRowStripes ?? false,
    hasColumnStripes: info?.ShowColumnStripes ?? false,
    isFirstColumnMarked: info?.ShowFirstColumn ?? false,
    isLastColumnMarked: info?.ShowLastColumn ?? false,
    style: info?.Name ?? null,
    altText: table.altText ?? '',
    altTextSummary: table.altTextSummary ?? '',
  };
}

/** Puts a changed copy in the place of a table. */
function replaceTable(ws: Worksheet, table: TablePart, change: (copy: TablePart) => void): TablePart {
  const copy = table.clone();
  change(copy);
  changeBelongings(ws, () => {
    ws.TableParts = ws.TableParts.map((one) => (one === table ? copy : one));
  });
  return copy;
}

export const isFilled = (ws: Worksheet, { r1, c1, r2, c2 }: Range): boolean =>
  ws.getRange3(r1, c1, r2, c2).hasContent();

const byName = (ws: Worksheet, { DisplayName }: TablePart): TablePart => ws.getTableByName(DisplayName)!;

/** Shows the rows that a table's filter hides. The table is another one then. */
function showRowsOf(ws: Worksheet, table: TablePart): TablePart {
  const own = filtersOf(ws).find((placed) => placed.table === table);
  if (own) showAllRows(ws, own);
  return byName(ws, table);
}

/** Changes the formulas that tables remember, as a part of a step. */
function followFormulas({ aWorksheets }: Workbook, formula: (text: string, sheet: string) => string): void {
  for (const ws of aWorksheets) changeBelongings(ws, () => followTables(ws, { formula }));
}

/** Columns for the cells of a range: those that the table has there, and new ones. */
function columnsFor(table: TablePart, { c1, c2 }: Range): TableColumn[] {
  const first = table.Ref?.c1 ?? c1;
  let lastId = Math.max(0, ...table.TableColumns.map(({ id }) => id ?? 0));
  return Array.from({ length: c2 - c1 + 1 }, (_, place) => {
    const known = table.TableColumns[c1 + place - first];
    return known ?? Object.assign(new TableColumn(), { id: ++lastId });
  });
}

/** Names the columns by what stands in the first row. Without a header, new ones alone get names. */
function nameColumns(ws: Worksheet, table: TablePart): void {
  const headers = table.isHeaderRow()
    ? ws.headersOf(table).map(({ text }) => text)
    : table.TableColumns.map(({ Name }) => Name ?? '');
  const names = table.namesByHeaders(headers);
  for (const [place, column] of table.TableColumns.entries()) column.setTableColumnName(names[place]!);
}

/** What stands on a fill of its own can be read there. The letters of a table's header are often white. */
function keepLetterColors(ws: Worksheet, { r1, c1, c2 }: Range): void {
  const usual = g_oDefaultFormat.Font?.c;
  for (let col = c1; col <= c2; col++) {
    const own = ws.getCell3(r1, col).getXfs();
    const isUsual = !own?.font?.c || g_oColorManager.isEqual(own.font.c, usual);
    if (own?.fill?.notEmpty() && isUsual) ws.getCell3(r1, col).setFontcolor(new RgbColor(usual?.getRgb() ?? 0));
  }
}

/** Makes a range a table. Without a header, its cells go down for one. */
export function addTable(ws: Worksheet, range: Range, hasHeader: boolean, style: string): TablePart {
  const Ref = range.clone();
  if (!hasHeader) {
    ws.getRange3(Ref.r1, Ref.c1, Ref.r1, Ref.c2).addCellsShiftBottom();
    Ref.r2 = Math.min(Ref.r2 + 1, gc_nMaxRow0);
  }
  if (Ref.r1 === Ref.r2) Ref.r2++;
  if (hasHeader) keepLetterColors(ws, Ref);
  for (const placed of filtersOf(ws))
    if (!placed.table && placed.filter.Ref?.isIntersect(Ref)) {
      showAllRows(ws, placed);
      setFilter(ws, null, null);
    }
  const draft = ws.createTablePart();
  draft.TableColumns = columnsFor(draft, Ref);
  draft.Ref = Ref;
  draft.AutoFilter = new AutoFilter();
  draft.TableStyleInfo = Object.assign(new TableStyleInfo(), { Name: style, ShowRowStripes: true });
  draft.placeFilter();
  const table = copyTable(draft, ws.workbook);
  nameColumns(ws, table);
  changeBelongings(ws, () => {
    ws.TableParts = [...ws.TableParts, table];
  });
  ws.showColumnNames(table);
  return table;
}

/** Lets formulas name the cells of a table in place of the table, or of some of its parts. */
function nameCells(ws: Worksheet, table: TablePart, isMeant: (parts: string) => boolean = () => true): void {
  const { workbook } = ws;
  const name = table.DisplayName ?? '';
  const withCells = (text: string, sheet: string, row: number): string =>
    replaceTables(text, name, (parts) => {
      if (!isMeant(parts)) return null;
      const place = tableCells(workbook, name, parts, row);
      const isOfRow = /^\s*@|#this row/i.test(parts);
      if (!place) return isOfRow ? '#VALUE!' : '#REF!';
      const prefix = sheet === ws.getName() ? '' : `${quoted(ws.getName())}!`;
      return prefix + (isOfRow ? place.range.getName() : place.range.getAbsName());
    });
  workbook.dependencyFormulas.rewriteFormulas(withCells);
  followFormulas(workbook, (text, sheet) => withCells(text, sheet, table.Ref!.r1 + 1));
}

/** Makes a table plain cells that look as before. Formulas name its cells. */
export function removeTable(ws: Worksheet, table: TablePart): void {
  const { workbook } = ws;
  showRowsOf(ws, table);
  const name = table.DisplayName ?? '';
  nameCells(ws, table);
  const { r1, c1, r2, c2 } = table.Ref!;
  const rows = new Range(c1, r1, c2, r2 - (table.isTotalsRow() ? 1 : 0));
  renamePivotSource(workbook, name, { ref: rows.getName(), sheet: ws.getName() });
  for (let row = r1; row <= Math.min(r2, gc_nMaxRow0); row++)
    for (let col = c1; col <= c2; col++)
      ws._getCell(row, col, (cell) => {
        const xfs = ws.getCompiledStyleCustom(row, col, true, true, false, cell);
        if (xfs !== cell.xfs) cell.setStyle(xfs);
      });
  changeBelongings(ws, () => {
    ws.TableParts = ws.TableParts.filter((one) => one.DisplayName !== table.DisplayName);
  });
}

const nameForm = /^[\p{L}_\\][\p{L}\p{M}\p{N}_.\\]{0,254}$/u;

/** Whether anything but this table is called so. */
export function isNameTaken({ aWorksheets, dependencyFormulas }: Workbook, table: TablePart, name: string): boolean {
  const wanted = name.toLowerCase();
  return (
    dependencyFormulas.defNames.some(({ Name }) => Name.toLowerCase() === wanted) ||
    aWorksheets.some(({ TableParts }) =>
      TableParts.some((other) => other !== table && other.DisplayName?.toLowerCase() === wanted),
    )
  );
}

/** Whether a table can have a name: no cells, tables or other things may be called so. */
export function canNameTable(ws: Worksheet, table: TablePart, name: string): boolean {
  const isCell = g_oRangeCache.getKweRange(name) !== null || /^(r|c|r\d+c\d+)$/i.test(name);
  return nameForm.test(name) && !isNameTaken(ws.workbook, table, name) && !isCell;
}

/** Whatever names a table that is called otherwise from now on. Others' follows by itself, also what they write at that moment. */
export function followTableName(workbook: Workbook, from: string, name: string): void {
  const names = new Map([[from.toLowerCase(), name]]);
  const history = sheetHistory();
  const { length } = history.LastItems;
  workbook.dependencyFormulas.rewriteFormulas((text) => renameTables(text, names));
  renamePivotSource(workbook, from, { name });
  followFormulas(workbook, (text) => renameTables(text, names));
  for (const item of history.LastItems.slice(length)) item.Follows ||= Follows.Previous;
}

function renameTable(ws: Worksheet, table: TablePart, name: string): TablePart {
  const renamed = replaceTable(ws, table, (copy) => {
    copy.DisplayName = name;
    copy.kept = [...keptOf(table).filter(({ item }) => item !== T.Name), { item: T.Name, bytes: writeText(name) }];
  });
  followTableName(ws.workbook, table.DisplayName ?? '', name);
  return byName(ws, renamed);
}

/** The cells for a new row of a table above or below it: empty ones, else those that have to go down. */
function placeForRow(ws: Worksheet, { c1, r1, r2, c2 }: Range, isBelow: boolean): { cells: Range; isTaken: boolean } {
  const place = isBelow ? r2 + 1 : r1 - 1;
  const cells = new Range(c1, place, c2, place);
  if (place >= 0 && place <= gc_nMaxRow0 && !isFilled(ws, cells)) return { cells, isTaken: false };
  return { cells: isBelow ? cells : new Range(c1, r1, c2, r1), isTaken: true };
}

function makeRow(ws: Worksheet, table: Range, isBelow: boolean): number {
  const { cells, isTaken } = placeForRow(ws, table, isBelow);
  if (isTaken) ws.getRange3(cells.r1, cells.c1, cells.r2, cells.c2).addCellsShiftBottom();
  return cells.r1;
}

/** Whether a table can have another name, and the rows for its header and its totals: not where other things would be torn. */
export function checkTableChange(ws: Worksheet, table: TablePart, wanted: Partial<TableSettings>): number {
  const refusalOf = (isBelow: boolean): number => {
    const { cells, isTaken } = placeForRow(ws, table.Ref!, isBelow);
    return isTaken ? ws.checkShiftByHand(cells, false, true) : c_oKweError.ID.No;
  };
  const { name } = wanted;
  if (name !== undefined && name !== table.DisplayName && !canNameTable(ws, table, name))
    return c_oKweError.ID.InvalidName;
  const header = wanted.hasHeader && !table.isHeaderRow() ? refusalOf(false) : c_oKweError.ID.No;
  return header === c_oKweError.ID.No && wanted.hasTotals && !table.isTotalsRow() ? refusalOf(true) : header;
}

function showHeader(ws: Worksheet, known: TablePart, isShown: boolean): TablePart {
  const { c1, c2, r1 } = known.Ref!;
  if (isShown) {
    const row = makeRow(ws, known.Ref!, false);
    // The table may have gone down with the cells.
    const table = replaceTable(ws, byName(ws, known), (copy) => {
      copy.Ref!.r1 = row;
      copy.HeaderRowCount = null;
      copy.AutoFilter = new AutoFilter();
    });
    ws.showColumnNames(table);
    return table;
  }
  const shown = showRowsOf(ws, known);
  ws.getRange3(r1, c1, r1, c2).cleanText();
  const table = replaceTable(ws, shown, (copy) => {
    copy.Ref!.r1++;
    copy.HeaderRowCount = 0;
    copy.AutoFilter = null;
  });
  ws.workbook.sortDependency();
  return table;
}

/** Puts what a column's totals row says into its cell. */
function showTotal(ws: Worksheet, table: TablePart, place: number): void {
  const column = table.TableColumns[place]!;
  const formula = column.getTotalRowFormula(table);
  ws._getCell(table.Ref!.r2, table.Ref!.c1 + place, (cell) => {
    if (formula !== null) {
      // The latest of some days is one, their count isn't.
      if (cell.formatOfSources() === cell.getNumFormatStr()) cell.setNumFormat('General');
      cell.setFormula(formula);
      cell._adjustCellFormat();
    } else if (column.TotalsRowLabel) cell.putValue(column.TotalsRowLabel);
    else cell.setValue('');
  });
  ws.workbook.sortDependency();
}

/** Leaves the row of the totals out of a table. Its columns remember what stands there. */
function leaveTotals(ws: Worksheet, table: TablePart): TablePart {
  return replaceTable(ws, table, (copy) => {
    copy.syncTotalLabels(ws);
    copy.Ref!.r2--;
    copy.TotalsRowCount = null;
  });
}

/**
 * Totals come to stand among the rows that their table leaves out. What reads these together with rows that it keeps ends where
 * the table does: it would count the totals, too.
 */
function endReferences(ws: Worksheet, { c1, r1, r2, c2 }: Range, totalsRow: number): void {
  const isOfRows = (range: Range): boolean => range.r1 >= r1 && range.r1 <= r2 && range.r2 > r2 && range.r2 < totalsRow;
  const isWithin = (range: Range): boolean => range.c1 >= c1 && range.c2 <= c2;
  // What stands beside the table is read as before.
  const split = (range: Range): Range[] | null => {
    if (!isOfRows(range) || range.c1 > c2 || range.c2 < c1) return null;
    const part = (first: number, last: number, lastRow: number): Range[] =>
      first > last ? [] : [Object.assign(range.clone(), { c1: first, c2: last, r2: lastRow })];
    return [
      ...part(range.c1, c1 - 1, range.r2),
      ...part(Math.max(range.c1, c1), Math.min(range.c2, c2), r2),
      ...part(c2 + 1, range.c2, range.r2),
    ];
  };
  const rowsOf = (range: Range): string => `${range.r1}:${range.r2}`;
  const formula = (text: string, own: string): string => {
    if (!text.includes(':')) return text;
    // Names may count their cells from those that use them.
    const isCounted = (range: Range): boolean => own === '' && !range.isAbsAll();
    const ended = splitReferences(text, own, ws.getName(), (range) => (isCounted(range) ? null : split(range)));
    const shortened = new Set<string>();
    moveReferences(ended, own, ws.getName(), (range) => {
      if (isOfRows(range) && isWithin(range)) shortened.add(rowsOf(range));
      return true;
    });
    if (shortened.size === 0) return ended;
    // Conditions have as many rows as what they are for, wherever they stand.
    return moveReferences(ended, own, ws.getName(), (range) => {
      if (shortened.has(rowsOf(range))) range.r2 = r2;
      return true;
    });
  };
  ws.workbook.dependencyFormulas.rewriteFormulas(formula);
  followCells(ws.workbook, { formula });
}

/** The formulas that read some cells together with others, by their places. */
function readersOf(ws: Worksheet, cells: Range): Map<string, FormulaReader> {
  const isRead = ({ ws: sheet, range }: Reading): boolean =>
    sheet === ws && !range.isOneCell() && range.isIntersect(cells);
  const readers = ws.workbook.dependencyFormulas.readersOf([{ ws, range: cells }]);
  return new Map(
    readers.flatMap((one) => (one.readings.some(isRead) ? [[`${one.ws.getId()} ${one.row} ${one.col}`, one]] : [])),
  );
}

/** Puts the totals of a smaller table below it. People see what counts them there, as it reads cells beside the table, too. */
function raiseTotals(ws: Worksheet, totals: Range, table: Range): void {
  endReferences(ws, table, totals.r1);
  const known = readersOf(ws, totals);
  moveTotals(ws, totals, table);
  ws.workbook.sortDependency();
  const place = new Range(table.c1, table.r2 + 1, table.c2, table.r2 + 1);
  for (const [key, { ws: sheet, row, col }] of readersOf(ws, place))
    if (!known.has(key)) tellGrown(sheet, row, col, true);
}

/** Puts them right below the cells that their table is to have, while it reaches over neither place. What reads them follows. */
function moveTotals(ws: Worksheet, totals: Range, table: Range): void {
  const row = table.r2 + 1;
  const isPushed = placeForRow(ws, table, true).isTaken && totals.r1 >= row;
  makeRow(ws, table, true);
  const from = totals.intersectionSimple(new Range(table.c1, totals.r1, table.c2, totals.r1))!;
  if (isPushed) from.setOffset(new CellBase(1, 0));
  ws._moveRange(from, new Range(from.c1, row, from.c2, row));
}

function showTotals(ws: Worksheet, known: TablePart, isShown: boolean): TablePart {
  const { c1, c2, r2 } = known.Ref!;
  if (!isShown) {
    const left = leaveTotals(ws, known);
    ws.getRange3(r2, c1, r2, c2).cleanText();
    ws.workbook.sortDependency();
    return left;
  }
  const row = makeRow(ws, known.Ref!, true);
  const table = replaceTable(ws, byName(ws, known), (copy) => {
    const { TableColumns } = copy;
    const isNew = TableColumns.every((one) => one.TotalsRowFunction === null && one.TotalsRowLabel === null);
    if (isNew) {
      if (TableColumns.length > 1) TableColumns[0]!.TotalsRowLabel = translateManager.getValue('Total');
      TableColumns.at(-1)?.generateTotalsRowFunction(ws, copy);
    }
    copy.Ref!.r2 = row;
    copy.TotalsRowCount = 1;
  });
  for (const place of table.TableColumns.keys()) showTotal(ws, table, place);
  return table;
}

/** Gives a column another total: a member of `ETotalsRowFunction`. */
export function setTotal(ws: Worksheet, table: TablePart, place: number, kind: number): void {
  const changed = replaceTable(ws, table, ({ TableColumns }) => {
    const column = TableColumns[place]!;
    column.TotalsRowLabel = null;
    column.TotalsRowFunction = kind;
  });
  showTotal(ws, changed, place);
}

export function changeTable(ws: Worksheet, known: TablePart, wanted: Partial<TableSettings>): void {
  const now = settingsOf(known);
  const isChanged = <Key extends keyof TableSettings>(key: Key): boolean =>
    wanted[key] !== undefined && wanted[key] !== now[key];
  let table = known;
  if (isChanged('name')) table = renameTable(ws, table, wanted.name!);
  if (isChanged('hasHeader')) table = showHeader(ws, table, wanted.hasHeader!);
  if (isChanged('hasTotals')) table = showTotals(ws, table, wanted.hasTotals!);
  const next = { ...now, ...wanted };
  if (isChanged('hasFilter') && !next.hasFilter) table = showRowsOf(ws, table);
  replaceTable(ws, table, (copy) => {
    if (isChanged('hasFilter')) copy.AutoFilter = next.hasFilter && copy.isHeaderRow() ? new AutoFilter() : null;
    copy.placeFilter();
    copy.altText = next.altText || null;
    copy.altTextSummary = next.altTextSummary || null;
    const info = (copy.TableStyleInfo ??= new TableStyleInfo());
    info.Name = next.style;
    info.ShowRowStripes = next.hasRowStripes;
    info.ShowColumnStripes = next.hasColumnStripes;
    info.ShowFirstColumn = next.isFirstColumnMarked;
    info.ShowLastColumn = next.isLastColumnMarked;
  });
}

/** Whether a table can have some cells: none of them is of another one, merged or of an array formula. */
export const isFreeForTable = (ws: Worksheet, range: Range, own?: TablePart): boolean =>
  ws.hasSingleCells(range) &&
  ws.TableParts.every(({ Ref, DisplayName }) => DisplayName === own?.DisplayName || !Ref?.isIntersect(range));

/** Whether a table can have another range: its header stays where it is, and some of its cells. */
export function canResizeTable(ws: Worksheet, table: TablePart, range: Range): boolean {
  const { Ref } = table;
  const leastRows = 1 + Number(table.isHeaderRow());
  return Boolean(
    Ref?.isIntersect(range) &&
      isFreeForTable(ws, range, table) &&
      range.r1 === Ref.r1 &&
      range.getHeight() >= leastRows,
  );
}

/** The cells that a table of another size has above its totals: these go to the new end, or stay where they are. */
function cellsAboveTotals(table: TablePart, range: Range): Range {
  const cells = range.clone();
  if (table.isTotalsRow() && range.r2 === table.Ref!.r2) cells.r2--;
  return cells;
}

/** Whether the totals of a table have their place below another range: not where other tables would be torn or covered. */
export function checkTableSize(ws: Worksheet, table: TablePart, range: Range): number {
  const { Ref } = table;
  if (!Ref || !table.isTotalsRow()) return c_oKweError.ID.No;
  const cells = cellsAboveTotals(table, range);
  const place = new Range(cells.c1, cells.r2 + 1, cells.c2, cells.r2 + 1);
  if (place.r1 !== Ref.r2 && placeForRow(ws, cells, true).isTaken) {
    // What the table leaves out by then can go down.
    table.Ref = cells;
    try {
      return ws.checkShiftByHand(place, false, true);
    } finally {
      table.Ref = Ref;
    }
  }
  const isCovering = ws.TableParts.some((other) => other !== table && other.Ref?.isIntersect(place));
  return isCovering ? c_oKweError.ID.PartOfTable : c_oKweError.ID.No;
}

/** Gives a column the formula with which it goes on in new rows. */
export function setColumnFormula(ws: Worksheet, table: TablePart, place: number, formula: string): void {
  replaceTable(ws, table, (copy) => {
    copy.TableColumns[place]!.CalculatedColumnFormula = formula;
  });
}

/** Of the filters of a table, those whose columns it still has in another place. */
function filtersIn({ AutoFilter: filter, Ref }: TablePart, { c1, c2 }: Range): FilterColumn[] {
  return (filter?.FilterColumns ?? []).flatMap((column) => {
    const next = column.clone();
    next.ColId = (column.ColId ?? 0) + Ref!.c1 - c1;
    return next.ColId >= 0 && next.ColId <= c2 - c1 ? next : [];
  });
}

/** Formulas go on reading the columns that a table is to leave out. */
function leaveColumns(ws: Worksheet, table: TablePart, { c1, c2 }: Range): TablePart {
  const { DisplayName: name, TableColumns, Ref } = table;
  const columns = TableColumns.map(({ Name }) => Name ?? '');
  const isLeft = (_name: string, place: number): boolean => Ref!.c1 + place < c1 || Ref!.c1 + place > c2;
  const left = new Set(columns.filter(isLeft).map((column) => column.toLowerCase()));
  if (!name || left.size === 0) return table;
  const isNaming = (parts: string): boolean => {
    const text = `${name}[${parts}]`;
    return dropColumns(text, name, columns, left) !== text;
  };
  nameCells(ws, table, isNaming);
  return byName(ws, table);
}

export function resizeTable(ws: Worksheet, whole: TablePart, range: Range): void {
  // Formulas follow the names that the columns have by now, and so do those that come.
  ws.followHeaders();
  const known = leaveColumns(ws, whole, range);
  const hadTotals = known.isTotalsRow();
  const cells = cellsAboveTotals(known, range);
  const totals = new Range(known.Ref!.c1, known.Ref!.r2, known.Ref!.c2, known.Ref!.r2);
  if (hadTotals) leaveTotals(ws, known);
  if (hadTotals && cells.r2 >= totals.r1) moveTotals(ws, totals, cells);
  const table = byName(ws, known);
  const rows = table.getRangeWithoutHeaderFooter()!;
  const filters = filtersIn(table, cells);
  const isFiltered = table.AutoFilter?.FilterColumns?.some(({ filter }) => filter) === true;
  const resized = replaceTable(ws, table, (copy) => {
    copy.TableColumns = columnsFor(copy, cells);
    copy.Ref = cells;
    if (copy.AutoFilter?.FilterColumns) copy.AutoFilter.FilterColumns = filters;
    nameColumns(ws, copy);
    copy.SortState = null;
    copy.placeFilter();
  });
  if (resized.isHeaderRow()) ws.showColumnNames(resized);
  if (isFiltered) {
    if (cells.r2 < rows.r2) ws.setRowHidden(false, cells.r2 + 1, rows.r2);
    const placed = filtersOf(ws).find((one) => one.table === resized);
    if (placed && filters.length < table.AutoFilter!.FilterColumns!.length) applyFilter(ws, placed);
  }
  if (hadTotals) {
    if (cells.r2 + 1 < totals.r1) raiseTotals(ws, totals, cells);
    replaceTable(ws, byName(ws, resized), (copy) => {
      copy.Ref!.r2++;
      copy.TotalsRowCount = 1;
    });
  }
  ws.workbook.sortDependency();
}
