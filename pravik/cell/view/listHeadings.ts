import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { ignoreFirstRowSort } from '../sheet/ranges/sortCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf } from '../tables/filterRows.ts';
import { isAnyFilled } from './dataEdges.ts';
import { filledIn, isNearYear, isNumber, isText, kindOf, numbersIn, yearOf } from './listCells.ts';

// What stands above the entries of a list: its title, the names of its columns, and what belongs to these.

const isDay = (cell: Cell): boolean => kindOf(cell) === 'day';
const isYear = (cell: Cell): boolean => yearOf(cell) !== null;

/** Whether whole numbers go on by the same step: the days of a month, weeks, sizes. */
function areSteps(numbers: readonly Cell[]): boolean {
  const values = numbers.map((cell) => cell.getNumberValue()!);
  const step = values[1]! - values[0]!;
  const isNext = (value: number, at: number): boolean => at === 0 || value - values[at - 1]! === step;
  return values.length > 2 && step > 0 && values.every(Number.isInteger) && values.every(isNext);
}

/** Whether numbers name their columns: they are days, years in their order, or go on by the same step; those below are not. */
function areNames(numbers: readonly Cell[], below: readonly Cell[]): boolean {
  if (numbers.length < 2 || below.length === 0) return false;
  const years = numbers.map(yearOf);
  const direction = Math.sign(years[1]! - years[0]!);
  const isInOrder = (year: number | null, at: number): boolean =>
    at === 0 || (direction !== 0 && Math.sign(year! - years[at - 1]!) === direction);
  if (numbers.every(isDay)) return !below.every(isDay);
  if (numbers.every(isYear) && years.every(isInOrder)) return !below.every(isYear);
  return areSteps(numbers) && !areSteps(below);
}

/** The rows in which a column is asked for its entries. */
const mostGaps = 50;

interface Entries {
  readonly first: Cell | null;
  readonly firstNumber: Cell | null;
  readonly texts: readonly string[];
  /** How many are no texts. */
  readonly others: number;
}

/** What stands below a cell. */
function entriesBelow({ ws, nRow, nCol }: Cell, last: number): Entries {
  let [first, firstNumber, others]: [Cell | null, Cell | null, number] = [null, null, 0];
  const texts: string[] = [];
  ws.getRange3(nRow + 1, nCol, Math.min(last, nRow + mostGaps), nCol)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return;
    first ??= cell.duplicate();
    if (isNumber(cell)) firstNumber ??= cell.duplicate();
    if (isText(cell)) texts.push(cell.getValue());
    else others++;
  });
  return { first, firstNumber, texts, others };
}

/** What the first cell of a column is: surely its name, maybe so, an entry like those below, or either. */
type Role = 'name' | 'maybe' | 'entry' | 'unknown';

const hasDigit = (text: string): boolean => /\d/.test(text);
/** Other signs, such as "-" and "?", say that something is missing. */
const hasWord = (text: string): boolean => /[\p{L}\p{N}\p{S}%#]/u.test(text);

/**
 * A text names numbers, and maybe texts with digits, such as streets and telephone numbers, where it has none. What is missing or
 * said in words may stand above numbers, too.
 */
function roleOfText(cell: Cell, last: number): Role {
  const text = cell.getValue();
  const { first, texts, others } = entriesBelow(cell, last);
  if (first === null || texts.includes(text) || (hasDigit(text) && texts.length > 0)) return 'unknown';
  if (texts.every(hasDigit)) return texts.length === 0 && hasWord(text) ? 'name' : 'maybe';
  return !isText(first) || others > texts.length ? 'maybe' : 'unknown';
}

/** A number is an entry like others of its kind below it. A day or this year names amounts, and any number names texts. */
function roleOfNumber(cell: Cell, last: number): Role {
  const { first, firstNumber } = entriesBelow(cell, last);
  if (!firstNumber) return first ? 'maybe' : 'unknown';
  if (kindOf(firstNumber) === kindOf(cell) && (!isYear(cell) || isYear(firstNumber))) return 'entry';
  return isDay(cell) || isNearYear(cell) ? 'maybe' : 'unknown';
}

const isBold = (sheet: Worksheet, row: number, col: number): boolean =>
  sheet.getRange3(row, col, row, col).getFont().getBold();

/** Whether texts stand right above all columns: somebody has selected the entries without their names, or a part of them. */
function isBelowNames(sheet: Worksheet, range: Range): boolean {
  if (range.r1 === 0) return false;
  const { columns, areTexts } = filledIn(sheet, range, range.r1 - 1);
  return areTexts && columns.length === range.getWidth();
}

/** Whether the first row has the names of columns beside an empty corner: a timetable begins so. */
function hasCorner(sheet: Worksheet, range: Range): boolean {
  const { r1, c1 } = range;
  const width = range.getWidth();
  const { columns, areTexts } = filledIn(sheet, range, r1);
  const isBeside = areTexts && width > 2 && columns.length === width - 1 && columns[0] !== c1;
  return isBeside && isAnyFilled(sheet, r1 + 1, c1, r1 + 1, c1);
}

/**
 * Whether the first row names the columns: it has the buttons of a filter, is bold above rows that are not, or has names above other
 * values. Where numbers stand above others of their kind, and no text is surely a name, it is an entry like those below.
 */
export function hasHeader(sheet: Worksheet, range: Range): boolean {
  const { r1, c1, r2, c2 } = range;
  if (r1 === r2) return false;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(c1, r1));
  if (table?.Ref?.r1 === r1) return table.isHeaderRow();
  if (filtersOf(sheet).some(({ header }) => header.contains(c1, r1))) return true;
  if (isBold(sheet, r1, c1) && !isBold(sheet, r1 + 1, c1)) return true;
  sheet.workbook.dependencyFormulas.finishCalculation();
  if (isAboveUnits(sheet, range)) return true;
  const numbers = numbersIn(sheet, range, r1);
  const texts: Role[] = [];
  sheet.getRange3(r1, c1, r1, c2)._foreachNoEmpty((cell) => {
    if (isText(cell)) texts.push(roleOfText(cell, r2));
  });
  // What stands above nothing but names is their title.
  if (isBelowNames(sheet, range)) return texts.length > 0 && !numbers.length && texts.every((role) => role === 'name');
  if (areNames(numbers, numbersIn(sheet, range, r1 + 1)) || hasCorner(sheet, range)) return true;
  const roles = numbers.map((cell) => roleOfNumber(cell, r2));
  // No day names others.
  if (numbers.some((cell, at) => isDay(cell) && roles[at] === 'entry')) return false;
  roles.push(...texts);
  return roles.includes('name') || (roles.includes('maybe') && !roles.includes('entry'));
}

/** Whether the row below the names of columns goes on with them: it has nothing but texts above numbers, as units are. */
function isAboveUnits(sheet: Worksheet, { c1, r1, c2, r2 }: Range): boolean {
  if (c1 === c2 || r2 - r1 < 2) return false;
  const isUnit = (cell: Cell): boolean => {
    const { first, texts } = entriesBelow(cell, r2);
    const isNew = hasWord(cell.getValue()) && !texts.includes(cell.getValue());
    return isNew && isNumber(first) && sheet.getCell3(r1, cell.nCol).ofFirstCell(isText);
  };
  let hasUnits = false;
  const hasOthers = sheet.getRange3(r1 + 1, c1, r1 + 1, c2)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return undefined;
    hasUnits = isText(cell) && isUnit(cell);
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

/**
 * Whether a row above the entries of a list is none of them: it has the totals of those below it, or the amount with which a balance
 * opens.
 */
function isAboveEntries(sheet: Worksheet, { c1, c2, r2 }: Range, row: number): boolean {
  const formulaAt = (at: number, col: number): string =>
    sheet.getCell3(at, col).ofFirstCell((cell) => cell.getFormula());
  const readBy = (at: number, col: number): Range[] =>
    (formulaEngine.readingsOf?.(formulaAt(at, col), sheet, at, col) ?? []).flatMap(({ ws, range }) =>
      ws === sheet ? range : [],
    );
  const goesOn = (at: number, col: number): boolean =>
    shiftReferences(formulaAt(at, col), 1, 0) === formulaAt(at + 1, col);
  const isFree = (amount: Range): boolean => !isAnyFilled(sheet, row, amount.c1, row, amount.c1);
  const isAbove = sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    const { nCol: col } = cell;
    if (!cell.hasContent()) return undefined;
    if (cell.isFormula()) {
      const isTotal = readBy(row, col).some((range) => range.r1 === row + 1 && range.r2 >= r2 && range.r1 < range.r2);
      return (isTotal && !goesOn(row, col)) || undefined;
    }
    if (!isNumber(cell) || row + 2 > r2 || !formulaAt(row + 1, col) || !goesOn(row + 1, col)) return undefined;
    const read = readBy(row + 1, col);
    const amounts = read.filter((range) => range.r1 === row + 1 && range.isOneCell());
    const isOpening = read.some((range) => range.contains(col, row)) && amounts.length > 0 && amounts.every(isFree);
    return isOpening || undefined;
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
 * What stands above the names of all columns is no part of a list: its title alone at the left, and words with a value or two, such
 * as the day from which prices are valid.
 */
export function withoutTitle(sheet: Worksheet, region: Range): Range {
  const { c1, r1, c2, r2 } = region;
  const width = c2 - c1 + 1;
  const beginsWithText = (row: number): boolean => sheet.getCell3(row, c1).ofFirstCell(isText);
  let [first, hasValues] = [r1, false];
  for (; width > 1 && first < Math.min(r2, r1 + mostTitles); first++) {
    const { columns, areTexts, arePairs } = filledIn(sheet, region, first);
    if (columns[0] !== c1 || !beginsWithText(first)) break;
    if (columns.length === 1) continue;
    const isBeside = arePairs || columns.length * 2 <= width || (columns.length === 2 && width > 2 && !areTexts);
    // Names of columns may be few, too, but all of them are bold then.
    if (!isBeside || isBold(sheet, first, columns.at(-1)!)) break;
    hasValues = true;
  }
  if (first === r1) return region;
  const { columns, areTexts } = filledIn(sheet, region, first);
  if (columns.length < width || !beginsWithText(first)) return region;
  const names = new Range(c1, first, c2, r2);
  // Names stand out, also where they are years, or have other values below them, which are alike from row to row.
  const standOut = (): boolean => [c1, c2].every((col) => isBold(sheet, first, col) && !isBold(sheet, first + 1, col));
  const haveValues = (): boolean =>
    ignoreFirstRowSort(sheet, names) && !ignoreFirstRowSort(sheet, new Range(c1, first + 1, c2, r2));
  const isNamed = (areTexts && (!hasValues || haveValues())) || standOut();
  return isNamed ? names : region;
}
