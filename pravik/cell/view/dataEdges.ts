import { CellValueType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { hasContent, lastRowIn } from '../sheet/cells/cellRecord.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { ignoreFirstRowSort } from '../sheet/ranges/sortCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf } from '../tables/filterRows.ts';

// Where cells with content begin and end.

function isAnyFilled(sheet: Worksheet, r1: number, c1: number, r2: number, c2: number): boolean {
  if (r1 < 0 || c1 < 0 || r2 > gc_nMaxRow0 || c2 > gc_nMaxCol0) return false;
  for (let col = c1; col <= c2; col++) {
    const store = sheet.getColDataNoEmpty(col);
    if (store && hasContent(store, r1, r2)) return true;
  }
  return false;
}

/**
 * The next cell in a direction where content ends or begins; the last one of the sheet where there is no more. Nobody goes to
 * hidden cells: what is typed next would fall on what isn't seen.
 */
export function nextEdge(sheet: Worksheet, row: number, col: number, rows: number, cols: number): Range {
  const isFilled = (r: number, c: number): boolean => isAnyFilled(sheet, r, c, r, c);
  const isHidden = (r: number, c: number): boolean => (rows ? sheet.getRowHidden(r) : sheet.getColHidden(c));
  const lastRow = sheet.cellsByColRowsCount - 1;
  const lastCol = sheet.getColDataLength() - 1;
  const isInside = (r: number, c: number): boolean => r >= 0 && c >= 0 && r <= lastRow && c <= lastCol;
  const after = (r: number, c: number): [row: number, col: number] => {
    let next: [row: number, col: number] = [r + rows, c + cols];
    while (isInside(...next) && isHidden(...next)) next = [next[0] + rows, next[1] + cols];
    return next;
  };
  let [r, c] = after(row, col);
  if (isFilled(row, col) && isFilled(r, c)) {
    for (let next = after(r, c); isFilled(...next); next = after(r, c)) [r, c] = next;
    return new Range(c, r, c, r);
  }
  while (isInside(r, c) && !isFilled(r, c)) [r, c] = after(r, c);
  if (isInside(r, c)) return new Range(c, r, c, r);
  const end = (step: number, now: number, last: number): number => (step > 0 ? last : step < 0 ? 0 : now);
  [r, c] = [end(rows, row, gc_nMaxRow0), end(cols, col, gc_nMaxCol0)];
  while ((r !== row || c !== col) && isHidden(r, c)) [r, c] = [r - rows, c - cols];
  return new Range(c, r, c, r);
}

/** Where a selection goes on to: content ends where it does beside the active cell, however wide the selection is. */
export function nextEnd(sheet: Worksheet, active: Range, end: Range, rows: number, cols: number): Range {
  const row = rows === 0 ? end.r1 : nextEdge(sheet, end.r1, active.c1, rows, 0).r1;
  const col = cols === 0 ? end.c1 : nextEdge(sheet, active.r1, end.c1, 0, cols).c1;
  return new Range(col, row, col, row);
}

/** The cells around one that hang together: empty ones surround them. */
export function regionAround(sheet: Worksheet, row: number, col: number): Range {
  const region = new Range(col, row, col, row);
  let isGrowing = true;
  while (isGrowing) {
    const { c1, r1, c2, r2 } = region;
    const [left, right] = [
      (): number => Math.max(0, region.c1 - 1),
      (): number => Math.min(gc_nMaxCol0, region.c2 + 1),
    ];
    while (isAnyFilled(sheet, region.r1 - 1, left(), region.r1 - 1, right())) region.r1--;
    while (isAnyFilled(sheet, region.r2 + 1, left(), region.r2 + 1, right())) region.r2++;
    while (isAnyFilled(sheet, region.r1, region.c1 - 1, region.r2, region.c1 - 1)) region.c1--;
    while (isAnyFilled(sheet, region.r1, region.c2 + 1, region.r2, region.c2 + 1)) region.c2++;
    isGrowing = region.c1 < c1 || region.r1 < r1 || region.c2 > c2 || region.r2 > r2;
  }
  return region;
}

const [firstYear, lastYear] = [1900, 2100];
/** The year that somebody may have typed into a cell. */
export function yearOf(cell: Cell): number | null {
  const value = cell.getNumberValue();
  const isPlain = !cell.isFormula() && ['General', '0'].includes(cell.getNumFormatStr());
  return isPlain && Number.isInteger(value) && value! >= firstYear && value! <= lastYear ? value : null;
}

/** Whether numbers name their columns: they are days, or years that follow each other. */
function arePeriods(numbers: readonly Cell[]): boolean {
  const isDay = (cell: Cell): boolean => oNumFormatCache.get(cell.getNumFormatStr()).isDateFormat();
  const years = numbers.map(yearOf);
  const isNext = (year: number | null, at: number): boolean =>
    year !== null && (at === 0 || Math.abs(year - years[at - 1]!) === 1);
  return numbers.length > 1 && (years.every(isNext) || numbers.every(isDay));
}

/** The numbers in a row of a range. */
function numbersIn(sheet: Worksheet, { c1, c2 }: Range, row: number): Cell[] {
  const numbers: Cell[] = [];
  sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    if (cell.getType() === CellValueType.Number && cell.hasContent()) numbers.push(cell.clone());
  });
  return numbers;
}

/** The rows in which a column is asked for its first entry. */
const mostGaps = 50;

/** Whether a text names a column of numbers, of which the first may be missing. */
function isAboveNumber({ ws, nRow, nCol }: Cell, last: number): boolean {
  const below = ws.getRange3(nRow + 1, nCol, Math.min(last, nRow + mostGaps), nCol);
  return (
    below._foreachNoEmpty((cell) => (cell.hasContent() ? cell.getType() === CellValueType.Number : undefined)) === true
  );
}

const isBold = (sheet: Worksheet, row: number, col: number): boolean =>
  sheet.getRange3(row, col, row, col).getFont().getBold();

/**
 * Whether the first row names the columns: it has the buttons of a filter, is bold above rows that are not, or has texts above
 * other values, or days and years above other numbers.
 */
export function hasHeader(sheet: Worksheet, range: Range): boolean {
  const { r1, c1, r2 } = range;
  if (r1 === r2) return false;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(c1, r1));
  if (table?.Ref?.r1 === r1) return table.isHeaderRow();
  if (filtersOf(sheet).some(({ header }) => header.contains(c1, r1))) return true;
  if ((isBold(sheet, r1, c1) && !isBold(sheet, r1 + 1, c1)) || ignoreFirstRowSort(sheet, range)) return true;
  const isNaming = (cell: Cell): boolean => cell.getType() === CellValueType.String && isAboveNumber(cell, r2);
  if (sheet.getRange3(r1, c1, r1, range.c2)._foreachNoEmpty((cell) => isNaming(cell) || undefined)) return true;
  const below = numbersIn(sheet, range, r1 + 1);
  return below.length > 0 && arePeriods(numbersIn(sheet, range, r1)) && !arePeriods(below);
}

/** The columns in which a row of a range has something, and whether that is all text. */
function filledIn(sheet: Worksheet, { c1, c2 }: Range, row: number): { columns: number[]; areTexts: boolean } {
  const columns: number[] = [];
  let areTexts = true;
  sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return;
    columns.push(cell.nCol);
    areTexts &&= cell.getType() === CellValueType.String;
  });
  return { columns, areTexts };
}

/**
 * What stands above the names of all columns is no part of a list: its title alone at the left, and words with a value or two, such
 * as the day from which prices are valid.
 */
export function withoutTitle(sheet: Worksheet, region: Range): Range {
  const { c1, r1, c2, r2 } = region;
  const width = c2 - c1 + 1;
  const isText = (row: number): boolean =>
    sheet.getCell3(row, c1).ofFirstCell((cell) => cell.getType() === CellValueType.String);
  let [first, hasValues] = [r1, false];
  for (; width > 1 && first < r2; first++) {
    const { columns, areTexts } = filledIn(sheet, region, first);
    if (columns[0] !== c1 || !isText(first)) break;
    if (columns.length === 1) continue;
    const isBeside = columns.length * 2 <= width || (columns.length === 2 && width > 2 && !areTexts);
    // Names of columns may be few, too, but all of them are bold then.
    if (!isBeside || isBold(sheet, first, columns.at(-1)!)) break;
    hasValues = true;
  }
  if (first === r1) return region;
  const { columns, areTexts } = filledIn(sheet, region, first);
  if (columns.length < width || !isText(first)) return region;
  const names = new Range(c1, first, c2, r2);
  // Names stand out, also where they are years, or have other values below them, which are alike from row to row.
  const standOut = (): boolean => [c1, c2].every((col) => isBold(sheet, first, col) && !isBold(sheet, first + 1, col));
  const haveValues = (): boolean =>
    ignoreFirstRowSort(sheet, names) && !ignoreFirstRowSort(sheet, new Range(c1, first + 1, c2, r2));
  const areNames = (areTexts && (!hasValues || haveValues())) || standOut();
  return areNames ? names : region;
}

/** Of a range that goes on to the end of the sheet, the part down to the last row with content, and up to the last column. */
export function withinData(sheet: Worksheet, { c1, r1, c2, r2 }: Range): Range {
  const [isOpenBelow, isOpenBeside] = [r2 === gc_nMaxRow0, c2 === gc_nMaxCol0];
  if (!isOpenBelow && !isOpenBeside) return new Range(c1, r1, c2, r2);
  let [lastRow, lastCol] = [r1, c1];
  for (const [col, store] of sheet.cellsByCol.entries()) {
    const row = store ? lastRowIn(store, false) : -1;
    lastRow = Math.max(lastRow, row);
    if (row >= 0) lastCol = Math.max(lastCol, col);
  }
  return new Range(c1, r1, isOpenBeside ? lastCol : c2, isOpenBelow ? lastRow : r2);
}

const total = /^(?:SUM|AVERAGE|SUBTOTAL)\((?:\d+,)?(\$?[A-Z]+\$?\d+:\$?[A-Z]+\$?\d+)\)$/i;

/** The cells right above a total, or right before it, that it adds up; null for any other cell. */
export function cellsOfTotal(cell: Cell, isAbove: boolean): Range | null {
  const name = total.exec(cell.getFormula())?.[1];
  const cells = name ? cell.ws.getRange2(name)?.bbox : null;
  if (!cells) return null;
  const { nRow: row, nCol: col } = cell;
  const isBefore = isAbove
    ? cells.c1 === col && cells.c2 === col && cells.r2 === row - 1
    : cells.r1 === row && cells.r2 === row && cells.c2 === col - 1;
  return isBefore ? cells : null;
}

/** Cells that a formula names one by one, as a list where they are one: =B2+B3+B4. */
function joinCells(cells: readonly Range[]): readonly Range[] {
  const [first, ...others] = cells;
  if (!first || !others.length || !cells.every((one) => one.isOneCell() && one.c1 === first.c1)) return cells;
  const all = others.reduce((list, one) => list.union(one), first);
  return new Set(cells.map(({ r1 }) => r1)).size === all.getHeight() ? [all] : cells;
}

/** The rows of a cell's sheet that its formula reads together, above its own row. */
function rowsAbove(cell: Cell): readonly Range[] {
  const { ws, nRow, nCol } = cell;
  const formula = cell.getFormula();
  if (!formula) return [];
  const read = formulaEngine.readingsOf?.(formula, ws, nRow, nCol).filter((one) => one.ws === ws) ?? [];
  const summed = cellsOfTotal(cell, true);
  const ranges = summed ? [summed] : joinCells(read.map(({ range }) => range));
  return ranges.some(({ r2 }) => r2 >= nRow) ? [] : ranges;
}

/**
 * A list without the rows of totals below it, and what these lead to: formulas that read the rows above. Those that go on with the
 * one above them, as a balance does, are entries of the list.
 */
export function withoutTotals(sheet: Worksheet, region: Range): Range {
  const { c1, c2, r1, r2 } = region;
  if (r2 - r1 < 3) return region;
  const goesOn = ({ nRow, nCol }: Cell, formula: string): boolean =>
    sheet.getCell3(nRow - 1, nCol).ofFirstCell((above) => shiftReferences(above.getFormula(), 1, 0) === formula);
  const totals: { row: number; last: number }[] = [];
  let row = r2;
  for (; row > r1 + 1; row--) {
    let [isEmpty, isResult] = [true, false];
    sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
      if (!cell.hasContent()) return;
      isEmpty = false;
      const read = rowsAbove(cell).filter((range) => range.r1 >= r1 && range.c1 >= c1 && range.c2 <= c2);
      if (read.length === 0 || goesOn(cell, cell.getFormula())) return;
      isResult = true;
      for (const range of read) if (range.r1 < range.r2) totals.push({ row, last: range.r2 });
    });
    if (!isResult && !isEmpty) break;
  }
  // What a total adds up goes on to the last row of the list.
  const first = totals.findLast(({ last }) => last >= row)?.row;
  if (first === undefined) return region;
  let end = first - 1;
  while (end > r1 && !isAnyFilled(sheet, end, c1, end, c2)) end--;
  return new Range(c1, r1, c2, end);
}

/** The same without the title above a list, and without the totals below it. */
export function listAround(sheet: Worksheet, row: number, col: number): Range {
  const region = withoutTitle(sheet, regionAround(sheet, row, col));
  const list = withoutTotals(sheet, region);
  return row > list.r2 ? region : list;
}
