import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf } from '../tables/filterRows.ts';
import { isAnyFilled } from './dataEdges.ts';
import { filledIn, isAny, isNumber, isText, isYearHeading, kindOf, readBy, yearOf } from './listCells.ts';

// What stands above the entries of a list: its title, the names of its columns, and what belongs to these.

const formulaAt = (sheet: Worksheet, row: number, col: number): string =>
  sheet.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
const readAt = (sheet: Worksheet, row: number, col: number): Range[] =>
  readBy(sheet, formulaAt(sheet, row, col), row, col);
/** Whether a formula goes on in the row below. */
const goesOn = (sheet: Worksheet, row: number, col: number): boolean =>
  shiftReferences(formulaAt(sheet, row, col), 1, 0) === formulaAt(sheet, row + 1, col);

/** The rows in which a column is asked for its entries. */
const mostEntries = 50;

/** What stands below a cell. */
function entriesBelow({ ws, nRow, nCol }: Pick<Cell, 'ws' | 'nRow' | 'nCol'>, last: number): Cell[] {
  const entries: Cell[] = [];
  ws.getRange3(nRow + 1, nCol, Math.min(last, nRow + mostEntries), nCol)._foreachNoEmpty((cell) => {
    if (!cell.isNullTextString()) entries.push(cell.duplicate());
  });
  return entries;
}

const isBold = (sheet: Worksheet, row: number, col: number): boolean =>
  sheet.getRange3(row, col, row, col).getFont().getBold();
const isBoldAbove = (sheet: Worksheet, row: number, col: number): boolean =>
  isBold(sheet, row, col) && !isBold(sheet, row + 1, col);
/** Whether a row begins with the buttons of a filter. */
const hasButtons = (sheet: Worksheet, row: number, col: number): boolean =>
  filtersOf(sheet).some(({ header }) => header.contains(col, row));

/** Whether all columns go on above the first row: somebody has selected the entries without their names, or a part of them. */
const goesOnAbove = (sheet: Worksheet, range: Range): boolean =>
  // Above a single column, that may as well be its title.
  range.r1 > 0 &&
  range.c1 < range.c2 &&
  filledIn(sheet, range, range.r1 - 1).columns.length === range.getWidth() &&
  !hasTotals(sheet, range, range.r1 - 1);

/** Streets, telephone numbers and addresses of mails are entries; what names them has no such signs. */
const isLikeValue = (cell: Cell): boolean => /[\d@]/.test(cell.getValue());

/** A single number names its column only if it is a year near this one. */
const mostYearsAway = 15;
const isNearYear = (cell: Cell): boolean => Math.abs((yearOf(cell) ?? 0) - new Date().getFullYear()) <= mostYearsAway;

/** Words, days and years can name columns. Amounts, postal codes and telephone numbers can't. */
const canName = (cell: Cell): boolean =>
  isText(cell)
    ? /[\p{L}%#°\p{Sc}]/u.test(cell.getValue())
    : kindOf(cell) === 'day' || isNearYear(cell) || isYearHeading(cell.ws, cell.nRow, cell.nCol, true);

/** Whether a row has nothing but names, and most of what stands below one of them is of another kind. */
function hasNames(sheet: Worksheet, { c1, r1, c2, r2 }: Range): boolean {
  const cells: Cell[] = [];
  sheet.getRange3(r1, c1, r1, c2)._foreachNoEmpty((cell) => {
    if (cell.getValue().trim()) cells.push(cell.duplicate());
  });
  const numbers = cells.filter(isNumber);
  const isAboveOthers = (cell: Cell): boolean => {
    const entries = entriesBelow(cell, r2);
    const isOther = (entry: Cell): boolean => {
      if (isText(cell) !== isText(entry)) return true;
      // A plain list of things has "milk" above "6 eggs", and one of amounts 2026 above 50.
      if (c1 === c2) return false;
      if (isText(cell)) return !isLikeValue(cell) && isLikeValue(entry);
      return kindOf(cell) !== kindOf(entry) || (yearOf(cell) === null) !== (yearOf(entry) === null);
    };
    return entries.filter(isOther).length * 2 > entries.length;
  };
  return cells.every(canName) && (numbers.length > 0 ? numbers : cells).some(isAboveOthers);
}

/** Whether a row has a text where those below it go on with a formula, which an entry would have, too. */
export const namesFormula = (sheet: Worksheet, { c1, r1, c2 }: Range): boolean =>
  isAny(sheet, new Range(c1, r1, c2, r1), (cell) => {
    const { nCol: col } = cell;
    return isText(cell) && !cell.isFormula() && formulaAt(sheet, r1 + 1, col) !== '' && goesOn(sheet, r1 + 1, col);
  });

/** The columns that a row counts on from one to the next, beside texts; none where it has any other number. */
function countedColumns(sheet: Worksheet, { c1, c2 }: Range, row: number): number[] {
  const columns: number[] = [];
  let last: number | null = null;
  const isOther = (cell: Cell): boolean => {
    if (!cell.hasContent() || isText(cell)) return false;
    const value = isNumber(cell) && ['General', '0'].includes(cell.getNumFormatStr()) ? cell.getNumberValue() : null;
    const goesOn = value !== null && Number.isInteger(value) && (last === null || value === last + 1);
    last = value;
    columns.push(cell.nCol);
    return !goesOn;
  };
  return isAny(sheet, new Range(c1, row, c2, row), isOther) ? [] : columns;
}

/** Fewer numbers that count on may come by chance. Without another sign, more of them are needed, from the first one on. */
const [fewestCounted, surelyCounted] = [3, 5];

/**
 * Whether a row numbers the columns below it, as those of months, weeks or days: it is bold above others, has nothing above the names
 * of the rows, or a text above their numbers, or counts so far that no entry would.
 */
export function countsColumns(sheet: Worksheet, range: Range): boolean {
  const { c1, r1: row } = range;
  const columns = countedColumns(sheet, range, row);
  const [first] = columns;
  if (first === undefined || columns.length < fewestCounted) return false;
  if (countedColumns(sheet, range, row + 1).length >= fewestCounted) return false;
  if (isBoldAbove(sheet, row, first)) return true;
  const [corner, below] = [row, row + 1].map((at) =>
    sheet.getCell3(at, c1).ofFirstCell((cell) => (isText(cell) ? 'text' : cell.hasContent() ? 'value' : '')),
  );
  if (first > c1 && ((!corner && below) || (corner === 'text' && below === 'value'))) return true;
  const start = sheet.getCell3(row, first).ofFirstCell((cell) => cell.getNumberValue());
  return columns.length >= surelyCounted && (start === 0 || start === 1);
}

/**
 * Whether the first row names the columns: it has the buttons of a filter, is bold above rows that are not, or has the name of a
 * formula, numbers them, or has nothing but names above other values.
 */
export function hasHeader(sheet: Worksheet, range: Range): boolean {
  const { r1, c1, r2 } = range;
  if (r1 === r2) return false;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(c1, r1));
  if (table?.Ref?.r1 === r1) return table.isHeaderRow();
  if (hasButtons(sheet, r1, c1) || isBoldAbove(sheet, r1, c1)) return true;
  sheet.workbook.dependencyFormulas.finishCalculation();
  return (
    !goesOnAbove(sheet, range) && (namesFormula(sheet, range) || countsColumns(sheet, range) || hasNames(sheet, range))
  );
}

/** The rows of a list that a formula in a row above them reads. A column that reads some from each of its rows has entries. */
function rowsReadBy({ ws, nRow: row, nCol: col }: Cell, { c1, c2 }: Range): Range[] {
  if (!formulaAt(ws, row, col) || goesOn(ws, row, col)) return [];
  return readAt(ws, row, col).filter((read) => read.r1 > row && read.r1 < read.r2 && read.c1 >= c1 && read.c2 <= c2);
}
/** Whether a row has totals of those below it. A name may tell how many there are, but is a text. */
const hasTotals = (sheet: Worksheet, range: Range, row: number): boolean =>
  isAny(sheet, new Range(range.c1, row, range.c2, row), (cell) => !isText(cell) && rowsReadBy(cell, range).length > 0);

/** Whether a formula reads a cell by itself, and a list together that is meant. */
function isReadApart(sheet: Worksheet, row: number, col: number, isMeant: (list: Range) => boolean): boolean {
  const place = new Range(col, row, col, row);
  return sheet.workbook.dependencyFormulas.readersOf([{ ws: sheet, range: place }]).some(({ readings }) => {
    const read = readings.flatMap(({ ws, range }) => (ws === sheet && range.containsCol(col) ? range : []));
    return read.some((one) => one.isEqual(place)) && read.some(isMeant);
  });
}

/**
 * Whether all formulas of a column, which begin in some row, read the same cells of another row that has none there: the most
 * points, weights, or a rate.
 */
export function isReadByAll(sheet: Worksheet, { c1, c2 }: Range, first: number, row: number): boolean {
  const cellsIn = (at: number, col: number): Range[] =>
    readAt(sheet, at, col).filter((read) => read.r1 === row && read.r2 === row && read.c1 >= c1 && read.c2 <= c2);
  return isAny(sheet, new Range(c1, first, c2, first), (cell) => {
    const { nCol: col } = cell;
    if (!cell.isFormula() || formulaAt(sheet, row, col) || !goesOn(sheet, first, col)) return false;
    const read = cellsIn(first + 1, col);
    return cellsIn(first, col).some((one) => read.some((other) => other.isEqual(one)));
  });
}

/**
 * Whether a row above the entries of a list is none of them: it has the totals of those below it, or the amount with which a balance
 * opens, or to which a formula adds all of them, or what each of them is compared with.
 */
function isAboveEntries(sheet: Worksheet, range: Range, row: number): boolean {
  const { c1, c2, r2 } = range;
  const isWhole = (list: Range): boolean => list.r1 === row + 1 && list.r2 >= r2 && list.r1 < list.r2;
  if (row + 2 <= r2 && isReadByAll(sheet, range, row + 1, row)) return true;
  const isFree = (amount: Range): boolean => !isAnyFilled(sheet, row, amount.c1, row, amount.c1);
  return isAny(sheet, new Range(c1, row, c2, row), (cell) => {
    const { nCol: col } = cell;
    if (rowsReadBy(cell, range).some(isWhole)) return true;
    if (!isNumber(cell) || cell.isFormula() || row + 2 > r2) return false;
    if (isReadApart(sheet, row, col, isWhole)) return true;
    if (!formulaAt(sheet, row + 1, col) || !goesOn(sheet, row + 1, col)) return false;
    const read = readAt(sheet, row + 1, col);
    const amounts = read.filter((one) => one.r1 === row + 1 && one.isOneCell());
    return read.some((one) => one.contains(col, row)) && amounts.length > 0 && amounts.every(isFree);
  });
}

/**
 * How many rows at the top of a list are no entries: the names of the columns, with what stands right below them. Whoever has been
 * asked whether there are names knows best.
 */
export function headingRows(sheet: Worksheet, range: Range, isNamed = hasHeader(sheet, range)): number {
  let rows = isNamed ? 1 : 0;
  while (range.r1 + rows < range.r2 && isAboveEntries(sheet, range, range.r1 + rows)) rows++;
  return rows;
}

/** So many rows may tell about a list above the names of its columns. */
const mostTitles = 10;

/**
 * What stands above the names of all columns is no part of a list: its title alone at the left, words with a value, such as the
 * day from which prices are valid, and totals.
 */
export function withoutTitle(sheet: Worksheet, region: Range): Range {
  const { c1, r1, c2, r2 } = region;
  const width = region.getWidth();
  const beginsWithText = (row: number): boolean => sheet.getCell3(row, c1).ofFirstCell(isText);
  const filtered = sheet.AutoFilter?.Ref;
  if (filtered && region.contains(filtered.c1, filtered.r1)) return new Range(c1, filtered.r1, c2, r2);
  // A short list may begin with an entry that has nothing beside it.
  let [first, isTitle] = [r1, width > 2];
  for (; width > 1 && first < Math.min(r2, r1 + mostTitles); first++) {
    if (!hasTotals(sheet, region, first)) {
      if (!beginsWithText(first)) break;
      const { columns, areTexts } = filledIn(sheet, region, first);
      if (columns.length === 1) continue;
      if (columns.length > 2 || width === 2 || areTexts) break;
    }
    isTitle = false;
  }
  if (first === r1) return region;
  const { columns, areTexts } = filledIn(sheet, region, first);
  if (columns.length < width || !beginsWithText(first)) return region;
  const names = new Range(c1, first, c2, r2);
  return (isTitle && areTexts) || hasHeader(sheet, names) ? names : region;
}

/** Whether nothing but numbers, and more than one, stands below a cell. */
function isAboveNumbers(cell: Cell, last: number): boolean {
  const entries = entriesBelow(cell, last);
  return entries.length > 1 && entries.every(isNumber);
}

/** Whether the only digits of a text are a year. */
const hasYear = (cell: Cell): boolean => /^[^\d@]*(?:19|20)\d\d[^\d@]*$/.test(cell.getValue());

/**
 * Whether a text rather is an entry than a name: it has signs that names don't have, or stands below once more. But "Net 2025" is
 * the name of amounts, where "from 5" is one of them.
 */
const isLikeEntry = (cell: Cell, last: number): boolean =>
  isText(cell) &&
  (!canName(cell) ||
    (isLikeValue(cell) && !(hasYear(cell) && isAboveNumbers(cell, last))) ||
    entriesBelow(cell, last).some((entry) => entry.getValue() === cell.getValue()));

/**
 * Whether a row above the names of columns can't be an entry that was typed before them: it begins further right, or has a text
 * above numbers, or a number above texts.
 */
function isNoEntry(sheet: Worksheet, { c1, c2, r2 }: Range, names: number, row: number): boolean {
  const isOther = (cell: Cell): boolean => {
    const entries = entriesBelow({ ws: sheet, nRow: names, nCol: cell.nCol }, r2);
    return !cell.isNullTextString() && entries.length > 1 && entries.every((entry) => isText(entry) !== isText(cell));
  };
  return !isAnyFilled(sheet, row, c1, row, c1) || isAny(sheet, new Range(c1, row, c2, row), isOther);
}

/**
 * A list from the names of its columns on, where these are plain to see: texts, some above nothing but numbers. Rows above them
 * that have less, and nothing in the columns of these numbers, only tell about the list, wherever their texts stand. An entry
 * may look like that, too, with "on request" in place of a price: a single column of numbers isn't enough for names. But where
 * there are others, too, an entry would have numbers or the like, or share some of its words with those below it.
 */
export function fromNames(sheet: Worksheet, list: Range): Range {
  const { c1, r1, c2, r2 } = list;
  if (hasButtons(sheet, r1, c1)) return list;
  let most = filledIn(sheet, list, r1).columns.length;
  for (let row = r1 + 1; row < Math.min(r2, r1 + mostTitles); row++) {
    const { columns, areTexts } = filledIn(sheet, list, row);
    const numbers: number[] = [];
    if (areTexts && columns.length > most)
      sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
        if (isText(cell) && isAboveNumbers(cell, r2)) numbers.push(cell.nCol);
      });
    if (numbers.length > 0) {
      const above = Array.from({ length: row - r1 }, (_, place) => r1 + place);
      const areNames =
        numbers.length > 1 ||
        isBoldAbove(sheet, row, c1) ||
        above.every((one) => isNoEntry(sheet, list, row, one)) ||
        (columns.length > 2 && !isAny(sheet, new Range(c1, row, c2, row), (cell) => isLikeEntry(cell, r2)));
      const isFree = numbers.every((col) => !isAnyFilled(sheet, r1, col, row - 1, col));
      return areNames && isFree ? new Range(c1, row, c2, r2) : list;
    }
    most = Math.max(most, columns.length);
  }
  return list;
}
