import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf } from '../tables/filterRows.ts';
import { isAnyFilled } from './dataEdges.ts';
import { filledIn, isNearYear, isNumber, isText, kindOf, yearOf } from './listCells.ts';

// What stands above the entries of a list: its title, the names of its columns, and what belongs to these.

const formulaAt = (sheet: Worksheet, row: number, col: number): string =>
  sheet.getCell3(row, col).ofFirstCell((cell) => cell.getFormula());
const readBy = (sheet: Worksheet, row: number, col: number): Range[] =>
  (formulaEngine.readingsOf?.(formulaAt(sheet, row, col), sheet, row, col) ?? []).flatMap(({ ws, range }) =>
    ws === sheet ? range : [],
  );
/** Whether a formula goes on in the row below. */
const goesOn = (sheet: Worksheet, row: number, col: number): boolean =>
  shiftReferences(formulaAt(sheet, row, col), 1, 0) === formulaAt(sheet, row + 1, col);

/** Postal codes and telephone numbers that are texts, and addresses of mails: no column has such a name. */
const isEntry = (text: string): boolean => /^(?:0\d\d|\+\d[\d\s()/-]{5})|\S@\S/.test(text);
const isWord = (cell: Cell): boolean =>
  isText(cell) && /[\p{L}\p{N}\p{S}%#]/u.test(cell.getValue()) && !isEntry(cell.getValue());
/** Streets, telephone numbers and addresses of mails are entries; what names them has no such signs. */
const isLikeValue = (text: string): boolean => /[\d@]/.test(text);

const areDays = (numbers: readonly Cell[]): boolean => numbers.every((cell) => kindOf(cell) === 'day');
const areYears = (numbers: readonly Cell[]): boolean => numbers.every((cell) => yearOf(cell) !== null);
/** Whether numbers go on by the same step: the days of a month, sizes. Three results may do so, too, but for 1, 2 and 3. */
function areSteps(numbers: readonly Cell[]): boolean {
  const values = numbers.map((cell) => cell.getNumberValue() ?? 0);
  const step = values[1]! - values[0]!;
  const isEnough = values.length > 3 || (values.length === 3 && values[0] === 1 && step === 1);
  return isEnough && step > 0 && values.every((value, at) => value === values[0]! + at * step);
}

/** The rows in which a column is asked for its entries. */
const mostEntries = 50;

/** What stands below a cell. */
function entriesBelow({ ws, nRow, nCol }: Cell, last: number): Cell[] {
  const entries: Cell[] = [];
  ws.getRange3(nRow + 1, nCol, Math.min(last, nRow + mostEntries), nCol)._foreachNoEmpty((cell) => {
    if (!cell.isNullTextString()) entries.push(cell.duplicate());
  });
  return entries;
}

/** Whether a word or number stands above others: a number comes next, or most entries are values. */
function isAboveOthers(cell: Cell, entries: readonly Cell[], isAlone: boolean): boolean {
  const [next] = entries;
  if (!next || isNumber(cell)) return next !== undefined;
  const isPlain = !isLikeValue(cell.getValue());
  // A plain list of things has "milk" above "6 eggs".
  const isValue = (entry: Cell): boolean => !isText(entry) || (isPlain && !isAlone && isLikeValue(entry.getValue()));
  return (isPlain && !isText(next)) || entries.filter(isValue).length * 2 > entries.length;
}

const isBold = (sheet: Worksheet, row: number, col: number): boolean =>
  sheet.getRange3(row, col, row, col).getFont().getBold();

/** Whether all columns go on above the first row: somebody has selected the entries without their names, or a part of them. */
const goesOnAbove = (sheet: Worksheet, range: Range): boolean =>
  // Above a single column, that may as well be its title.
  range.r1 > 0 &&
  range.c1 < range.c2 &&
  filledIn(sheet, range, range.r1 - 1).columns.length === range.getWidth() &&
  !hasTotals(sheet, range, range.r1 - 1);

/** Whether a row has nothing but names: words, and days, years or the like. Some of them stand above other values. */
function hasNames(sheet: Worksheet, range: Range): boolean {
  const { c1, r1, c2, r2 } = range;
  const cells: Cell[] = [];
  sheet.getRange3(r1, c1, r1, c2)._foreachNoEmpty((cell) => {
    if (cell.getValue().trim()) cells.push(cell.duplicate());
  });
  const numbers = cells.filter(isNumber);
  const words = cells.filter(isWord);
  if (numbers.length + words.length < cells.length) return false;
  const entries = numbers.map((cell) => entriesBelow(cell, r2));
  if (entries.flat().some((cell) => isNumber(cell) || isLikeValue(cell.getValue()))) {
    // Days, years and sizes name their columns, where the first numbers below them are of another kind. Alone, 2025 is an amount.
    const below = entries.flatMap((column) => column.find(isNumber) ?? []);
    const areNames = (are: (cells: readonly Cell[]) => boolean): boolean =>
      are(numbers) && (below.length === 0 || !are(below));
    const areBesideWords = numbers.length <= c2 - c1;
    return (
      areNames(areDays) ||
      (c1 < c2 && areNames(areYears) && numbers.some(isNearYear)) ||
      (areBesideWords && areNames(areSteps))
    );
  }
  // A timetable begins with an empty corner.
  const hasCorner = words.length > 1 && words.length === c2 - c1 && words[0]!.nCol > c1;
  return hasCorner || cells.some((cell) => isAboveOthers(cell, entriesBelow(cell, r2), c1 === c2));
}

/**
 * Whether the first row names the columns: it has the buttons of a filter, is bold above rows that are not, or has nothing but names
 * above other values. Amounts may be bold as well, so that this tells nothing of numbers.
 */
export function hasHeader(sheet: Worksheet, range: Range, isBoldEnough = true): boolean {
  const { r1, c1, r2 } = range;
  if (r1 === r2) return false;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(c1, r1));
  if (table?.Ref?.r1 === r1) return table.isHeaderRow();
  if (filtersOf(sheet).some(({ header }) => header.contains(c1, r1))) return true;
  if (isBoldEnough && isBold(sheet, r1, c1) && !isBold(sheet, r1 + 1, c1)) return true;
  sheet.workbook.dependencyFormulas.finishCalculation();
  return !goesOnAbove(sheet, range) && hasNames(sheet, range);
}

/** Whether units stand below the names: words above nothing but numbers. */
function isAboveUnits(sheet: Worksheet, { c1, r1, c2, r2 }: Range): boolean {
  if (c1 === c2 || r2 - r1 < 2) return false;
  let hasUnits = false;
  const hasOthers = sheet.getRange3(r1 + 1, c1, r1 + 1, c2)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return undefined;
    const entries = entriesBelow(cell, r2);
    hasUnits = isWord(cell) && entries.length > 0 && entries.every(isNumber);
    return !hasUnits || undefined;
  });
  return hasUnits && !hasOthers;
}

/** Whether the first row names groups of columns, and the next one the columns themselves. */
function isAboveNames(sheet: Worksheet, range: Range): boolean {
  const { c1, r1, c2, r2 } = range;
  const width = range.getWidth();
  const groups = filledIn(sheet, range, r1).columns;
  if (width < 3 || groups[0] === c1 || groups.length * 2 > width) return false;
  const { columns, areTexts } = filledIn(sheet, range, r1 + 1);
  return areTexts && columns.length === width && hasHeader(sheet, new Range(c1, r1 + 1, c2, r2));
}

/** The rows of a list that a formula in a row above them reads. A column that reads some from each of its rows has entries. */
function rowsReadBy({ ws, nRow: row, nCol: col }: Cell, { c1, c2 }: Range): Range[] {
  if (!formulaAt(ws, row, col) || goesOn(ws, row, col)) return [];
  return readBy(ws, row, col).filter((read) => read.r1 > row && read.r1 < read.r2 && read.c1 >= c1 && read.c2 <= c2);
}
/** Whether a row has totals of those below it. A name may tell how many there are, but is a text. */
const hasTotals = (sheet: Worksheet, range: Range, row: number): boolean =>
  sheet
    .getRange3(row, range.c1, row, range.c2)
    ._foreachNoEmpty((cell) => (!isText(cell) && rowsReadBy(cell, range).length > 0) || undefined) === true;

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
    readBy(sheet, at, col).filter((read) => read.r1 === row && read.r2 === row && read.c1 >= c1 && read.c2 <= c2);
  const isRead = sheet.getRange3(first, c1, first, c2)._foreachNoEmpty((cell) => {
    const { nCol: col } = cell;
    if (!cell.isFormula() || formulaAt(sheet, row, col) || !goesOn(sheet, first, col)) return undefined;
    const read = cellsIn(first + 1, col);
    return cellsIn(first, col).some((one) => read.some((other) => other.isEqual(one))) || undefined;
  });
  return isRead === true;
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
  const isAbove = sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    const { nCol: col } = cell;
    if (rowsReadBy(cell, range).some(isWhole)) return true;
    if (!isNumber(cell) || cell.isFormula() || row + 2 > r2) return undefined;
    if (isReadApart(sheet, row, col, isWhole)) return true;
    if (!formulaAt(sheet, row + 1, col) || !goesOn(sheet, row + 1, col)) return undefined;
    const read = readBy(sheet, row + 1, col);
    const amounts = read.filter((one) => one.r1 === row + 1 && one.isOneCell());
    return (read.some((one) => one.contains(col, row)) && amounts.length > 0 && amounts.every(isFree)) || undefined;
  });
  return isAbove === true;
}

/**
 * How many rows at the top of a list are no entries: the names of the columns, with what stands right below them. Whoever has been
 * asked whether there are names knows best.
 */
export function headingRows(sheet: Worksheet, range: Range, isNamed = hasHeader(sheet, range)): number {
  let rows = isNamed ? 1 : 0;
  if (isNamed && (isAboveUnits(sheet, range) || isAboveNames(sheet, range))) rows++;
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
