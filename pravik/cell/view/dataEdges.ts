import { CellValueType, c_oKweNumFormatType } from '../../common/numbers/constants.ts';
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
/** A year from the one beside it: =B1+1. */
const nextYear = /^\$?[A-Z]{1,3}\$?\d+[+-]1$/;
/** The year that somebody may have typed into a cell, or counts on from the one before. */
export function yearOf(cell: Cell): number | null {
  const value = cell.getNumberValue();
  const isTyped = !cell.isFormula() || nextYear.test(cell.getFormula());
  const isPlain = isTyped && ['General', '0'].includes(cell.getNumFormatStr());
  return isPlain && Number.isInteger(value) && value! >= firstYear && value! <= lastYear ? value : null;
}

/** What a number is, as its cell shows it: a discount, a day and an amount don't add up. */
export function kindOf(cell: Cell): 'percentage' | 'day' | 'time' | 'amount' {
  const format = oNumFormatCache.get(cell.getNumFormatStr());
  if (format.getType() === c_oKweNumFormatType.Percent) return 'percentage';
  return format.isDateFormat() ? 'day' : format.isTimeFormat() ? 'time' : 'amount';
}

const isDay = (cell: Cell): boolean => kindOf(cell) === 'day';
const isYear = (cell: Cell): boolean => yearOf(cell) !== null;

/** Whether whole numbers go on by the same step: the days of a month, weeks, sizes. */
function areSteps(numbers: readonly Cell[]): boolean {
  const values = numbers.map((cell) => cell.getNumberValue()!);
  const step = values[1]! - values[0]!;
  const isNext = (value: number, at: number): boolean => at === 0 || value - values[at - 1]! === step;
  return values.length > 2 && step !== 0 && values.every(Number.isInteger) && values.every(isNext);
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

/** The numbers in a row of a range. */
function numbersIn(sheet: Worksheet, { c1, c2 }: Range, row: number): Cell[] {
  const numbers: Cell[] = [];
  sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    if (cell.getType() === CellValueType.Number && cell.hasContent()) numbers.push(cell.clone());
  });
  return numbers;
}

/** The rows in which a column is asked for its entries. */
const mostGaps = 50;

/** Whether a text is a code of digits, which numbers its row. */
const isCode = (cell: Cell): boolean => /^\d+$/.test(cell.getValue());

/** What stands below a cell: its first entry, and whether some are texts of which it may be one. Names are no codes. */
function entriesBelow(above: Cell, last: number): { first: Cell | null; hasTexts: boolean } {
  const { ws, nRow, nCol } = above;
  const mayBeCode = isCode(above);
  let [first, hasTexts]: [Cell | null, boolean] = [null, false];
  ws.getRange3(nRow + 1, nCol, Math.min(last, nRow + mostGaps), nCol)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return;
    first ??= cell.clone();
    hasTexts ||= isText(cell) && (mayBeCode || !isCode(cell));
  });
  return { first, hasTexts };
}

const isText = (cell: Cell): boolean => cell.getType() === CellValueType.String && !cell.isNullTextString();
const isNumber = (cell: Cell | null): boolean => cell?.getType() === CellValueType.Number;

const isBold = (sheet: Worksheet, row: number, col: number): boolean =>
  sheet.getRange3(row, col, row, col).getFont().getBold();

/**
 * Whether the first row names the columns: it has the buttons of a filter, is bold above rows that are not, or has texts above
 * other values, or days and years above other numbers. Where numbers stand above others of their kind, it is an entry like those:
 * codes, house numbers and what is missing may be texts in some rows.
 */
export function hasHeader(sheet: Worksheet, range: Range): boolean {
  const { r1, c1, r2, c2 } = range;
  if (r1 === r2) return false;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(c1, r1));
  if (table?.Ref?.r1 === r1) return table.isHeaderRow();
  if (filtersOf(sheet).some(({ header }) => header.contains(c1, r1))) return true;
  if ((isBold(sheet, r1, c1) && !isBold(sheet, r1 + 1, c1)) || isAboveUnits(sheet, range)) return true;
  const numbers = numbersIn(sheet, range, r1);
  if (areNames(numbers, numbersIn(sheet, range, r1 + 1))) return true;
  const isEntry = (cell: Cell): boolean => {
    const { first } = entriesBelow(cell, r2);
    return isNumber(first) && kindOf(first!) === kindOf(cell) && (!isYear(cell) || isYear(first!));
  };
  // No day names others.
  if (numbers.some((cell) => isDay(cell) && isEntry(cell))) return false;
  let isNaming = ignoreFirstRowSort(sheet, range);
  const namesNumbers = sheet.getRange3(r1, c1, r1, c2)._foreachNoEmpty((cell) => {
    if (!isText(cell)) return undefined;
    const { first, hasTexts } = entriesBelow(cell, r2);
    isNaming ||= isNumber(first);
    return (first !== null && !hasTexts) || undefined;
  });
  return namesNumbers === true || (isNaming && !numbers.some(isEntry));
}

/** Whether the row below the names of columns goes on with them: it has nothing but texts above numbers, as units are. */
function isAboveUnits(sheet: Worksheet, { c1, r1, c2, r2 }: Range): boolean {
  if (c1 === c2 || r2 - r1 < 2) return false;
  let hasUnits = false;
  const hasOthers = sheet.getRange3(r1 + 1, c1, r1 + 1, c2)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return undefined;
    hasUnits =
      isText(cell) && isNumber(entriesBelow(cell, r2).first) && sheet.getCell3(r1, cell.nCol).ofFirstCell(isText);
    return !hasUnits || undefined;
  });
  return hasUnits && !hasOthers;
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

/** How many rows at the top of a list are no entries: the names of the columns, with what stands right below them. */
export function headingRows(sheet: Worksheet, range: Range): number {
  let rows = hasHeader(sheet, range) ? 1 : 0;
  if (rows > 0 && isAboveUnits(sheet, range)) rows++;
  while (range.r1 + rows < range.r2 && isAboveEntries(sheet, range, range.r1 + rows)) rows++;
  return rows;
}

interface FilledCells {
  readonly columns: readonly number[];
  readonly areTexts: boolean;
  /** Each text has its value beside it: "VAT", 19 %, "Discount", 3 %. */
  readonly arePairs: boolean;
}

/** The columns in which a row of a range has something, and what that is. */
function filledIn(sheet: Worksheet, { c1, c2 }: Range, row: number): FilledCells {
  const columns: number[] = [];
  const texts: boolean[] = [];
  sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return;
    columns.push(cell.nCol);
    texts.push(isText(cell));
  });
  const isPaired = (text: boolean, place: number): boolean => text === (place % 2 === 0);
  return {
    columns,
    areTexts: texts.every(Boolean),
    arePairs: texts.length > 2 && texts.length % 2 === 0 && texts.every(isPaired),
  };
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

/** The fewest entries whose sum tells that a number below them is their total: of a few small ones, another may be the sum by chance. */
const fewestSummed = 5;

/**
 * Whether the last row of a list has the sums of its columns as plain numbers, as lists from other programs do: it has more than one
 * of them, or nothing beside it where the row above has more.
 */
function endsWithSums(sheet: Worksheet, region: Range): boolean {
  const { c1, c2, r1, r2 } = region;
  const numbers = numbersIn(sheet, region, r2);
  const sumAbove = (col: number): number => {
    let sum = 0;
    sheet.getRange3(r1 + 1, col, r2 - 1, col)._foreachNoEmpty((cell) => {
      if (isNumber(cell)) sum += cell.getNumberValue() ?? 0;
    });
    return sum;
  };
  const isSum = (cell: Cell): boolean => {
    const value = cell.getNumberValue()!;
    return !cell.isFormula() && value !== 0 && Math.abs(sumAbove(cell.nCol) - value) < 0.005;
  };
  const isLabelled = sheet.getRange3(r2, c1, r2, c2)._foreachNoEmpty((cell) => isText(cell) || undefined) === true;
  if (r2 - r1 <= fewestSummed || !isLabelled || numbers.length === 0 || !numbers.every(isSum)) return false;
  const filled = (row: number): number => filledIn(sheet, region, row).columns.length;
  return numbers.length > 1 || filled(r2) < filled(r2 - 1);
}

/**
 * The entries of a list between the totals of its groups, each group for itself: sorted among others, a total would be about other
 * rows. What stands alone above the entries of a group is its title.
 */
export function groupsIn(sheet: Worksheet, range: Range): Range[] {
  const { c1, r1, c2, r2 } = range;
  const totals = new Set<number>();
  sheet.forFormulasIn(range, (formula, { nRow, nCol }) => {
    const name = total.exec(formula.getFormula())?.[1];
    const cells = name && sheet.getRange2(name)?.bbox;
    const isBeside = cells && (cells.r2 === nRow - 1 || cells.r1 === nRow + 1);
    if (isBeside && cells.c1 === nCol && cells.c2 === nCol) totals.add(nRow);
  });
  if (totals.size === 0) return [range];
  const groups: Range[] = [];
  let first = r1;
  for (let row = r1; row <= r2 + 1; row++) {
    if (row <= r2 && !totals.has(row)) continue;
    while (first > r1 && c2 > c1 + 1 && first < row && filledIn(sheet, range, first).columns.length < 2) first++;
    if (first < row) groups.push(new Range(c1, first, c2, row - 1));
    first = row + 1;
  }
  return groups;
}

/** Columns of a list without the sums of its rows beside them, and what these lead to. */
export function withoutSums(sheet: Worksheet, { c1, r1, c2, r2 }: Range): Range {
  let end = c2;
  for (let col = c2; col > c1 + 1; col--) {
    const formulaAt = (at: number): string => sheet.getCell3(r2, at).ofFirstCell((cell) => cell.getFormula());
    const formula = formulaAt(col);
    if (!formula) break;
    if (shiftReferences(formulaAt(col - 1), 0, 1) === formula) continue;
    const read = (formulaEngine.readingsOf?.(formula, sheet, r2, col) ?? []).flatMap(({ ws, range }) =>
      ws === sheet && range.r1 === r2 && range.r2 === r2 ? range : [],
    );
    const columns = read.reduce((count, range) => count + range.getWidth(), 0);
    if (columns > 1 && Math.max(...read.map((range) => range.c2)) === col - 1) end = col - 1;
  }
  return new Range(c1, r1, end, r2);
}

/**
 * A list without the rows of totals below it, and what these lead to: formulas that read the rows above. Those that go on with the
 * one above them, as a balance does, are entries of the list.
 */
export function withoutTotals(sheet: Worksheet, region: Range): Range {
  const { c1, c2, r1, r2 } = region;
  if (r2 - r1 < 3) return region;
  if (endsWithSums(sheet, region)) return new Range(c1, r1, c2, r2 - 1);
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
