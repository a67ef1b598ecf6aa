import { CellValueType } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { hidingIn, isFilteredIn } from '../../tables/filterRows.ts';
import { isFilled } from '../../tables/tableCommands.ts';
import { regionAround } from '../dataEdges.ts';
import { isAmountAsText, isAny, isYearHeading, readBy } from '../listCells.ts';
import { countsColumns, namesFormula } from '../listHeadings.ts';
import { cellsInTotal, isPlainTotal } from '../listTotals.ts';
import { argumentSeparator } from './formulaParts.ts';

// Which cells somebody means who asks for a sum without naming any.

const isEmpty = (ws: Worksheet, row: number, col: number): boolean =>
  ws.getCell3(row, col).ofFirstCell((cell) => cell.isNullTextString());

/**
 * A number to add, or a time. Dates stand above columns and before rows: they are headings. An error stands where a number
 * should: a sum that ended there would look right without what lies beyond.
 */
function isAmount(cell: Cell): boolean {
  const type = cell.getType();
  const isCounted = type === CellValueType.Error || (type === CellValueType.Number && !cell.isNullText());
  return isCounted && !oNumFormatCache.get(cell.getNumFormatStr()).isDateFormat();
}
const isNumber = (ws: Worksheet, row: number, col: number): boolean => ws.getCell3(row, col).ofFirstCell(isAmount);
/** The same for amounts that are texts. In a row, these are numbers of things. */
const isTextAt = (ws: Worksheet, row: number, col: number): boolean =>
  ws.getCell3(row, col).ofFirstCell(isAmountAsText);
/** Years that name columns, or rows, are nothing to add. */
const isEntry = (cell: Cell, isAbove: boolean): boolean =>
  isAmount(cell) && !isYearHeading(cell.ws, cell.nRow, cell.nCol, isAbove);

/** What a total in a cell is about, if that is a part of its own column, or of its row. */
const cellsInLine = (ws: Worksheet, row: number, col: number, isAbove: boolean): Range | null => {
  const cells = ws.getCell3(row, col).ofFirstCell(cellsInTotal);
  const isOfLine = isAbove ? cells?.c1 === col && cells.c2 === col : cells?.r1 === row && cells.r2 === row;
  return isOfLine ? cells : null;
};

const sum = /^(?:SUM\(|SUBTOTAL\((?:10)?9,)/;
const summedIn = (ws: Worksheet, row: number, col: number, isAbove: boolean): Range | null =>
  ws.getCell3(row, col).ofFirstCell((cell) => sum.test(cell.getFormula())) ? cellsInLine(ws, row, col, isAbove) : null;

/** Whether one of some numbers is worked out from a sum, as the tax of a bill is: it comes on top of that. */
const isOnTop = (ws: Worksheet, numbers: Range, sumRow: number, sumCol: number): boolean =>
  isAny(ws, numbers, (cell) =>
    readBy(ws, cell.getFormula(), cell.nRow, cell.nCol).some((range) => range.contains(sumCol, sumRow)),
  );

/** Whether a row names the columns of a list, though some names are numbers: weeks, or the days of a month. */
function hasNames(ws: Worksheet, row: number, col: number): boolean {
  const { c1, c2 } = regionAround(ws, row, col);
  const names = new Range(c1, row, c2, row);
  return namesFormula(ws, names) || countsColumns(ws, names);
}

/** Which rows and columns of a list have numbers: sums that are asked for together look it up once. */
class ListLines {
  private list: Range | null = null;
  private readonly known = new Map<number, boolean>();

  constructor(private readonly ws: Worksheet) {}

  /** Whether the row (or column) of an empty cell has some beside (or below) it, in the list of another cell. */
  haveEntry(row: number, col: number, isRow: boolean, listRow: number, listCol: number): boolean {
    if (!this.list?.contains(listCol, listRow)) {
      this.list = this.listOf(listRow, listCol, isRow);
      this.known.clear();
    }
    const key = isRow ? row : -1 - col;
    let hasEntry = this.known.get(key);
    if (hasEntry === undefined) {
      const { c1, r1, c2, r2 } = this.list;
      const line = isRow ? new Range(c1, row, c2, row) : new Range(col, r1, col, r2);
      hasEntry = isAny(this.ws, line, (cell) => isEntry(cell, isRow));
      this.known.set(key, hasEntry);
    }
    return hasEntry;
  }

  /** The list of a cell. One with free cells all around belongs to that of the others in its row, or in its column. */
  private listOf(row: number, col: number, isRow: boolean): Range {
    const line = isRow ? new Range(0, row, gc_nMaxCol0, row) : new Range(col, 0, col, gc_nMaxRow0);
    let list: Range | undefined;
    isAny(this.ws, line, (cell) => {
      if (list?.contains(cell.nCol, cell.nRow) || (cell.isNullText() && !cell.isFormula())) return false;
      list = regionAround(this.ws, cell.nRow, cell.nCol);
      return list.contains(col, row);
    });
    return list ?? new Range(col, row, col, row);
  }
}

/**
 * The numbers above a cell or to its left, with whatever is empty between them and the cell. Where a row, or a column, has others of
 * its list, it may lack this one: nobody has paid yet. They begin behind the sum of others, or with it where they come on top of it,
 * and behind the names of columns or rows.
 */
function runTo(ws: Worksheet, row: number, col: number, isAbove: boolean, lines: ListLines): Range | null {
  const [rows, cols] = isAbove ? [-1, 0] : [0, -1];
  const isPart = (r: number, c: number): boolean =>
    r >= 0 && c >= 0 && (isNumber(ws, r, c) || (isAbove && isTextAt(ws, r, c)));
  let [r, c] = [row + rows, col + cols];
  while (r >= 0 && c >= 0 && isEmpty(ws, r, c)) [r, c] = [r + rows, c + cols];
  if (!isPart(r, c)) return null;
  const [lastRow, lastCol] = [r, c];
  const goesOn = (nextRow: number, nextCol: number): boolean =>
    nextRow < 0 || nextCol < 0 || !isEmpty(ws, nextRow, nextCol)
      ? isPart(nextRow, nextCol)
      : lines.haveEntry(nextRow, nextCol, isAbove, lastRow, lastCol);
  const runFrom = (r1: number, c1: number): Range => new Range(c1, r1, col + cols, row + rows);
  if (summedIn(ws, r, c, isAbove)) return runFrom(r, c);
  for (; goesOn(r + rows, c + cols); [r, c] = [r + rows, c + cols])
    if (summedIn(ws, r + rows, c + cols, isAbove)) {
      const run = runFrom(r, c);
      return isOnTop(ws, run, r + rows, c + cols) ? runFrom(r + rows, c + cols) : run;
    }
  if (!isAny(ws, runFrom(r, c), isAmount)) return null;
  // Texts that have no name above them are one.
  const isNamed = !isAbove || (r > 0 && !isEmpty(ws, r - 1, c));
  while (!isNamed && isTextAt(ws, r, c)) r++;
  const isName = isYearHeading(ws, r, c, isAbove) || (isAbove && hasNames(ws, r, c));
  if (!isName) return runFrom(r, c);
  return r === lastRow && c === lastCol ? null : runFrom(r - rows, c - cols);
}

/** Who asks for the average right behind a sum means the same cells, and so with all such figures but two sums. */
function cellsOfFigure(ws: Worksheet, row: number, col: number, isAbove: boolean, name: string): Range | null {
  const [r, c] = isAbove ? [row - 1, col] : [row, col - 1];
  if (r < 0 || c < 0) return null;
  const cells = cellsInLine(ws, r, c, isAbove);
  const isBefore = cells !== null && (isAbove ? cells.r2 < r : cells.c2 < c);
  return isBefore && (name !== 'SUM' || !summedIn(ws, r, c, isAbove)) ? cells : null;
}

/** The columns that the sum above a cell adds, in the row of this one. Of several groups, such as halves of a year, it is the last. */
function addedAsAbove(ws: Worksheet, row: number, col: number, last: Range | null): Range | null {
  const formula = ws.getCell3(row - 1, col).ofFirstCell((cell) => cell.getFormula());
  const cells = sum.test(formula) && isPlainTotal(formula) ? readBy(ws, formula, row - 1, col) : [];
  const added = cells.flatMap(({ r1, c1, r2, c2 }) => (r1 === r2 && r1 === row - 1 ? new Range(c1, row, c2, row) : []));
  return added.find((one) => (added.length === 1 || last?.isEqual(one)) && isAny(ws, one, isAmount)) ?? null;
}

/** Whether numbers of a row add up the columns of a list, which has some in another column, too. */
const areTotals = (ws: Worksheet, numbers: Range, col: number): boolean =>
  isAny(ws, numbers, (cell) => {
    const cells = summedIn(ws, cell.nRow, cell.nCol, true);
    return cells !== null && isAny(ws, new Range(col, cells.r1, col, cells.r2), isAmount);
  });

/**
 * What the sum in a cell, or another figure, is most likely about: the numbers above it or, where none touch it there, those to its
 * left, unless these are totals of such columns. Below the sum of a row comes that of the next one, over the same columns.
 */
export function cellsToSum(
  ws: Worksheet,
  row: number,
  col: number,
  name = 'SUM',
  lines = new ListLines(ws),
): Range | null {
  const known = cellsOfFigure(ws, row, col, true, name) ?? cellsOfFigure(ws, row, col, false, name);
  if (known) return known;
  const [above, run] = [runTo(ws, row, col, true, lines), runTo(ws, row, col, false, lines)];
  const touchesAbove = above !== null && (isNumber(ws, row - 1, col) || isTextAt(ws, row - 1, col));
  const next = touchesAbove ? addedAsAbove(ws, row, col, run) : null;
  const left = next ?? (!touchesAbove && isNumber(ws, row, col - 1) ? run : null);
  return left && !areTotals(ws, left, col) ? left : (above ?? run);
}

/**
 * The cells that a sum adds, with the sums of further groups where what it adds begins with that of one: in a grand total, each
 * group counts. Headings and free cells may lie between them.
 */
export function withOtherGroups(ws: Worksheet, row: number, range: Range): Range[] {
  const isAbove = range.r2 < row;
  const [rows, cols] = isAbove ? [-1, 0] : [0, -1];
  const found = [range];
  let [r, c] = [range.r1, range.c1];
  for (let group = summedIn(ws, r, c, isAbove); group; group = summedIn(ws, r, c, isAbove)) {
    [r, c] = [group.r1 + rows, group.c1 + cols];
    while (r >= 0 && c >= 0 && !isNumber(ws, r, c)) [r, c] = [r + rows, c + cols];
    if (r < 0 || c < 0 || !summedIn(ws, r, c, isAbove)) break;
    found.unshift(new Range(c, r, c, r));
  }
  return found;
}

/** By which number SUBTOTAL knows a function. */
export const subtotals: Readonly<Record<string, number | undefined>> = { AVERAGE: 1, COUNT: 2, MAX: 4, MIN: 5, SUM: 9 };

/** The column of a filtered list above a cell: who adds it up means the rows that are seen. */
export function shownAbove(ws: Worksheet, row: number, col: number): Range | null {
  if (row === 0) return null;
  const above = new Range(col, row - 1, col, row - 1);
  const list = hidingIn(ws, above).find(({ rows }) => rows.r2 === row - 1 && rows.containsCol(col));
  if (list) return new Range(col, list.rows.r1, col, row - 1);
  // There may be a total or a free row between them.
  let last = row - 1;
  while (last > 0 && isEmpty(ws, last, col)) last--;
  const run = summedIn(ws, last, col, true) ?? cellsToSum(ws, row, col, 'SUM');
  return run?.c1 === col && isFilteredIn(ws, run) ? run : null;
}

/** What a sum of some cells begins with: above it, those that a filter hides don't count. */
export function startOfSum(ws: Worksheet, name: string, row: number, ranges: readonly Range[]): string {
  const isOfShown = ranges.some((range) => range.r2 < row && isFilteredIn(ws, range));
  const kind = isOfShown ? subtotals[name] : undefined;
  return kind ? `SUBTOTAL(${kind}${argumentSeparator()}` : `${name}(`;
}

interface Sum {
  readonly row: number;
  readonly col: number;
  readonly ranges: readonly Range[];
}

/** A row or column of cells without the headings before its numbers; null for one without numbers. */
function withoutHeadings(ws: Worksheet, { c1, r1, c2, r2 }: Range): Range | null {
  let start = new Range(c1, r1, c2, r2);
  for (let row = r1; row <= r2; row++)
    for (let col = c1; col <= c2; col++) {
      if (ws.getCell3(row, col).ofFirstCell((cell) => isEntry(cell, c1 === c2))) return start;
      if (!isEmpty(ws, row, col)) start = c1 === c2 ? new Range(c1, row + 1, c2, r2) : new Range(col + 1, r1, c2, r2);
    }
  return null;
}

/**
 * What a total at the end of a column, or of a row, is about. That of a whole list may add the totals of its columns: it stands for
 * the numbers of its own column, too.
 */
function totalledIn(ws: Worksheet, row: number, col: number, isAbove: boolean): Range | null {
  const others = isAbove ? summedIn(ws, row, col, false) : null;
  const first = others && areTotals(ws, others, col) ? summedIn(ws, row, others.c1, true) : null;
  const total = first ? new Range(col, first.r1, col, first.r2) : summedIn(ws, row, col, isAbove);
  return total && (isAbove ? total.r2 < row : total.c2 < col) ? total : null;
}

/**
 * What to add for the selected cells of a column, or of a row. Where they end with a total, this counts in place of its numbers,
 * beside those that it leaves out. Other figures than sums are about the numbers.
 */
function partsToSum(ws: Worksheet, { c1, r1, c2, r2 }: Range, isAbove: boolean, name: string): Range[] {
  const [start, end] = isAbove ? [r1, r2] : [c1, c2];
  const cellsOf = (first: number, last: number): Range =>
    isAbove ? new Range(c1, first, c1, last) : new Range(first, r1, last, r1);
  const totalAt = (place: number): Range | null =>
    isAbove ? totalledIn(ws, place, c1, true) : totalledIn(ws, r1, place, false);
  const hasTotal = totalAt(end) !== null;
  const parts: Range[] = [];
  for (let last = end, first = end; last >= start; last = --first) {
    let total = totalAt(last);
    if (total) parts.unshift(name === 'SUM' ? cellsOf(last, last) : total);
    else {
      while (first > start && !(hasTotal && totalAt(first - 1))) first--;
      const numbers = withoutHeadings(ws, cellsOf(first, last));
      if (numbers) parts.unshift(numbers);
    }
    // What a total adds may begin with that of others.
    for (; total; total = totalAt(first)) first = isAbove ? total.r1 : total.c1;
  }
  return parts;
}

/**
 * The sums that several selected cells ask for: in the empty last row or column of the selection, else in the first free one
 * behind it; or in the cells themselves, where all are empty.
 */
export function sumsFor(ws: Worksheet, { c1, r1, c2, r2 }: Range, name = 'SUM'): Sum[] {
  // Cells without a value may have a format over thousands of columns.
  let [lastUsedRow, lastUsedCol] = [0, 0];
  ws.getWholeRange()._foreachNoEmpty((cell, row, col) => {
    if (cell.isNullText() && !cell.isFormula()) return;
    [lastUsedRow, lastUsedCol] = [row, Math.max(lastUsedCol, col)];
  });
  const lastRow = Math.min(r2, Math.max(r1, lastUsedRow + 1));
  const lastCol = Math.min(c2, Math.max(c1, lastUsedCol + 1));
  const isRowEmpty = (row: number): boolean => !isFilled(ws, new Range(c1, row, lastCol, row));
  const isColumnEmpty = (col: number): boolean => !isFilled(ws, new Range(col, r1, col, lastRow));
  const sums: Sum[] = [];
  const add = (row: number, col: number, ranges: readonly Range[]): void => {
    if (ranges.length > 0) sums.push({ row, col, ranges });
  };
  if (!isFilled(ws, new Range(c1, r1, lastCol, lastRow))) {
    const lines = new ListLines(ws);
    for (let row = r1; row <= lastRow; row++)
      for (let col = c1; col <= lastCol; col++) {
        const shown = r1 === r2 ? shownAbove(ws, row, col) : null;
        const known = cellsOfFigure(ws, row, col, r1 === r2, name);
        const range = known ?? runTo(ws, row, col, r1 === r2, lines) ?? cellsToSum(ws, row, col, name, lines);
        if (shown) add(row, col, [shown]);
        else if (range) {
          // None adds another that comes with it.
          const [bottom, right] = range.r2 < row ? [r1 - 1, range.c2] : [range.r2, c1 - 1];
          const cells = new Range(range.c1, range.r1, Math.min(right, range.c2), Math.min(bottom, range.r2));
          add(row, col, withOtherGroups(ws, row, cells));
        }
      }
    return sums;
  }
  const hasRow = r1 < lastRow && isRowEmpty(lastRow);
  const hasColumn = c1 < lastCol && isColumnEmpty(lastCol);
  const isOneRow = r1 === lastRow;
  const [bottom, right] = [hasRow ? lastRow - 1 : lastRow, hasColumn ? lastCol - 1 : lastCol];
  const first = !isOneRow && hasNames(ws, r1, c1) ? r1 + 1 : r1;
  if (!isOneRow && (hasRow || !hasColumn)) {
    const partsIn = (col: number, last: number): Range[] =>
      partsToSum(ws, new Range(col, first, col, last), true, name);
    const columns = Array.from({ length: right - c1 + 1 }, (_, place) => c1 + place);
    // Who selects the numbers together with the totals below them wants those that are missing.
    const hasTotal = (col: number): boolean => totalledIn(ws, bottom, col, true) !== null;
    if (name === 'SUM' && columns.some(hasTotal) && columns.every((col) => hasTotal(col) || !isNumber(ws, bottom, col)))
      for (const col of columns) if (isEmpty(ws, bottom, col)) add(bottom, col, partsIn(col, bottom - 1));
    if (sums.length > 0) return sums;
    let row = bottom + 1;
    while (row < gc_nMaxRow0 && !isRowEmpty(row)) row++;
    for (const col of columns) add(row, col, partsIn(col, bottom));
    if (hasColumn) add(row, lastCol, [new Range(lastCol, first, lastCol, bottom)]);
  }
  if (isOneRow || hasColumn) {
    let col = right + 1;
    while (col < gc_nMaxCol0 && !isColumnEmpty(col)) col++;
    const cellsIn = (row: number): Range => new Range(c1, row, right, row);
    let row = first;
    while (row < bottom && !isAny(ws, cellsIn(row), (cell) => isEntry(cell, true))) row++;
    for (; row <= bottom; row++) add(row, col, partsToSum(ws, cellsIn(row), false, name));
  }
  return sums;
}
