import { CellValueType } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { hidingIn, isFilteredIn } from '../../tables/filterRows.ts';
import { isAnyFilled, regionAround } from '../dataEdges.ts';
import { yearOf } from '../listCells.ts';
import { hasHeader, withoutTitle } from '../listHeadings.ts';
import { cellsInTotal, cellsOfTotal } from '../listTotals.ts';
import { argumentSeparator } from './formulaParts.ts';

// Which cells somebody means who asks for a sum without naming any.

const isEmpty = (ws: Worksheet, row: number, col: number): boolean =>
  ws.getCell3(row, col).ofFirstCell((cell) => !cell.isFormula() && cell.isNullText());

/**
 * A number to add, or a time. Dates stand above columns and before rows: they are headings. An error stands where a number
 * should: a sum that ended there would look right without what lies beyond.
 */
const isNumber = (ws: Worksheet, row: number, col: number): boolean =>
  ws.getCell3(row, col).ofFirstCell((cell) => {
    const type = cell.getType();
    const isAmount = type === CellValueType.Error || (type === CellValueType.Number && !cell.isNullText());
    return isAmount && !oNumFormatCache.get(cell.getNumFormatStr()).isDateFormat();
  });

const yearIn = (ws: Worksheet, row: number, col: number): number | null =>
  row < 0 || col < 0 || row > gc_nMaxRow0 || col > gc_nMaxCol0 ? null : ws.getCell3(row, col).ofFirstCell(yearOf);

/** Whether a number is one of several years in a row above columns, or below each other before rows. */
function isYearHeading(ws: Worksheet, row: number, col: number, isAbove: boolean): boolean {
  const year = yearIn(ws, row, col);
  if (year === null) return false;
  const [rows, cols] = isAbove ? [0, 1] : [1, 0];
  return yearIn(ws, row - rows, col - cols) === year - 1 || yearIn(ws, row + rows, col + cols) === year + 1;
}

/** A list, and the row that names its columns, if there is one. Many sums of the same list ask for it once. */
interface NamedList {
  readonly region: Range;
  readonly names: number | null;
}

/** The row that names the columns of the list around a cell, if there is one. */
function rowOfNames(ws: Worksheet, row: number, col: number, lists: NamedList[]): number | null {
  let known = lists.find(({ region }) => region.contains(col, row));
  if (!known) {
    const region = regionAround(ws, row, col);
    const list = withoutTitle(ws, region);
    known = { region, names: hasHeader(ws, list, false) ? list.r1 : null };
    lists.push(known);
  }
  return known.names;
}

/** Whether a number names its column: it is a year, or one of the days of a month or the like. */
const isHeading = (ws: Worksheet, row: number, col: number, isAbove: boolean, lists: NamedList[]): boolean =>
  isYearHeading(ws, row, col, isAbove) || (isAbove && rowOfNames(ws, row, col, lists) === row);

const sum = /^(?:SUM\(|SUBTOTAL\((?:10)?9,)/;

/** What a sum in a cell adds. */
const summedIn = (ws: Worksheet, row: number, col: number, isAbove: boolean): Range | null =>
  ws.getCell3(row, col).ofFirstCell((cell) => (sum.test(cell.getFormula()) ? cellsOfTotal(cell, isAbove) : null));

/** Whether numbers behind a sum come on top of it, as the tax of a bill does: one of them reads it, or there is one alone. */
function isOnTop(ws: Worksheet, sumRow: number, sumCol: number, numbers: Range): boolean {
  if (numbers.isOneCell()) return true;
  const readsSum = ws.getRange3(numbers.r1, numbers.c1, numbers.r2, numbers.c2)._foreachNoEmpty((cell, row, col) => {
    const read = cell.isFormula() ? (formulaEngine.readingsOf?.(cell.getFormula(), ws, row, col) ?? []) : [];
    return read.some((one) => one.ws === ws && one.range.contains(sumCol, sumRow)) || undefined;
  });
  return readsSum === true;
}

/**
 * The numbers above a cell or to its left, with whatever is empty between them and the cell. They end at the sum of others,
 * which counts where they come on top of it: then it stands for those that it adds.
 */
function runTo(ws: Worksheet, row: number, col: number, isAbove: boolean, lists: NamedList[]): Range | null {
  const [rows, cols] = isAbove ? [-1, 0] : [0, -1];
  let [r, c] = [row + rows, col + cols];
  while (r >= 0 && c >= 0 && isEmpty(ws, r, c)) [r, c] = [r + rows, c + cols];
  if (r < 0 || c < 0 || !isNumber(ws, r, c)) return null;
  const [lastRow, lastCol] = [r, c];
  while (r + rows >= 0 && c + cols >= 0 && isNumber(ws, r + rows, c + cols) && !summedIn(ws, r, c, isAbove))
    [r, c] = [r + rows, c + cols];
  if ((r < lastRow || c < lastCol) && summedIn(ws, r, c, isAbove)) {
    const behind = new Range(c - cols, r - rows, col + cols, row + rows);
    // Free lines before the total belong to no group.
    const isGap = isAbove
      ? !isAnyFilled(ws, lastRow + 1, 0, row - 1, ws.getColsCount() - 1)
      : !isAnyFilled(ws, 0, lastCol + 1, ws.getRowsCount() - 1, col - 1);
    const numbers = isGap ? new Range(behind.c1, behind.r1, lastCol, lastRow) : behind;
    if (!isOnTop(ws, r, c, numbers)) [r, c] = [behind.r1, behind.c1];
  }
  // There may be a total above the names.
  const names = isAbove ? rowOfNames(ws, lastRow, lastCol, lists) : null;
  if (names !== null && names >= r && names < lastRow) r = names + 1;
  else if (isNumber(ws, r - rows, c - cols) && isYearHeading(ws, r, c, isAbove)) [r, c] = [r - rows, c - cols];
  // Others stand below the names, right above all that they add.
  const added = isAbove && r < lastRow ? ws.getCell3(r, c).ofFirstCell(cellsInTotal) : null;
  if (added?.contains(c, r + 1) && added.contains(c, lastRow)) r++;
  return new Range(c, r, col + cols, row + rows);
}

const figure = /^(SUM|AVERAGE|COUNT|MAX|MIN)\((\$?[A-Z]+\$?\d+:\$?[A-Z]+\$?\d+)\)$/;

/** Who asks for the average right behind a sum means the same cells, and so with all such figures but two sums. */
function cellsOfFigure(ws: Worksheet, row: number, col: number, isAbove: boolean, name: string): Range | null {
  const [r, c] = isAbove ? [row - 1, col] : [row, col - 1];
  if (r < 0 || c < 0) return null;
  const [, other, cells] = figure.exec(ws.getCell3(r, c).ofFirstCell((cell) => cell.getFormula())) ?? [];
  const range = cells && (name !== 'SUM' || other !== name) ? ws.getRange2(cells)!.bbox : null;
  const isBefore = isAbove
    ? range?.c1 === col && range.c2 === col && range.r2 < r
    : range?.r1 === row && range.r2 === row && range.c2 < c;
  return isBefore ? range : null;
}

/**
 * What the sum in a cell, or another figure, is most likely about: the numbers above it or, where none touch it there, those to its
 * left. Below the sum of a row comes that of the next one.
 */
export function cellsToSum(
  ws: Worksheet,
  row: number,
  col: number,
  name = 'SUM',
  lists: NamedList[] = [],
): Range | null {
  const known = cellsOfFigure(ws, row, col, true, name) ?? cellsOfFigure(ws, row, col, false, name);
  if (known) return known;
  const [above, left] = [runTo(ws, row, col, true, lists), runTo(ws, row, col, false, lists)];
  const touchesLeft = left !== null && isNumber(ws, row, col - 1);
  const touchesAbove = above !== null && isNumber(ws, row - 1, col);
  const isNextRow = touchesAbove && summedIn(ws, row - 1, col, false) !== null;
  const isTotal = touchesLeft && summedIn(ws, row, col - 1, true) !== null;
  return touchesLeft && (!touchesAbove || (isNextRow && !isTotal)) ? left : (above ?? left);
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
export function shownAbove(ws: Worksheet, row: number, col: number, lists: NamedList[] = []): Range | null {
  if (row === 0) return null;
  const above = new Range(col, row - 1, col, row - 1);
  const list = hidingIn(ws, above).find(({ rows }) => rows.r2 === row - 1 && rows.containsCol(col));
  if (list) return new Range(col, list.rows.r1, col, row - 1);
  // There may be a total or a free row between them.
  let last = row - 1;
  while (last > 0 && isEmpty(ws, last, col)) last--;
  const run = summedIn(ws, last, col, true) ?? cellsToSum(ws, row, col, 'SUM', lists);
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

/** A row or column of cells without the headings before its first number; null for one without numbers. */
function fromFirstNumber(ws: Worksheet, { c1, r1, c2, r2 }: Range, lists: NamedList[]): Range | null {
  for (let row = r1; row <= r2; row++)
    for (let col = c1; col <= c2; col++)
      if (isNumber(ws, row, col) && !isHeading(ws, row, col, c1 === c2, lists)) return new Range(col, row, c2, r2);
  return null;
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
  const [lastRow, lastCol] = [Math.min(r2, lastUsedRow + 1), Math.min(c2, lastUsedCol + 1)];
  const isRowEmpty = (row: number): boolean => isAllEmpty(ws, new Range(c1, row, lastCol, row));
  const isColumnEmpty = (col: number): boolean => isAllEmpty(ws, new Range(col, r1, col, lastRow));
  const sums: Sum[] = [];
  const lists: NamedList[] = [];
  const add = (row: number, col: number, range: Range | null): void => {
    if (range) sums.push({ row, col, ranges: [range] });
  };
  if (isAllEmpty(ws, new Range(c1, r1, lastCol, lastRow))) {
    for (let row = r1; row <= lastRow; row++)
      for (let col = c1; col <= lastCol; col++) {
        const shown = r1 === r2 ? shownAbove(ws, row, col, lists) : null;
        const known = cellsOfFigure(ws, row, col, r1 === r2, name);
        const range = known ?? runTo(ws, row, col, r1 === r2, lists) ?? cellsToSum(ws, row, col, name, lists);
        if (shown) sums.push({ row, col, ranges: [shown] });
        else if (range) {
          // None adds another that comes with it.
          const [bottom, right] = range.r2 < row ? [r1 - 1, range.c2] : [range.r2, c1 - 1];
          const cells = new Range(range.c1, range.r1, Math.min(right, range.c2), Math.min(bottom, range.r2));
          sums.push({ row, col, ranges: withOtherGroups(ws, row, cells) });
        }
      }
    return sums;
  }
  const hasRow = r1 < lastRow && isRowEmpty(lastRow);
  const hasColumn = c1 < lastCol && isColumnEmpty(lastCol);
  const isOneRow = r1 === lastRow;
  const [bottom, right] = [hasRow ? lastRow - 1 : lastRow, hasColumn ? lastCol - 1 : lastCol];
  if (!isOneRow && (hasRow || !hasColumn)) {
    let row = bottom + 1;
    while (row < gc_nMaxRow0 && !isRowEmpty(row)) row++;
    for (let col = c1; col <= right; col++) add(row, col, fromFirstNumber(ws, new Range(col, r1, col, bottom), lists));
    if (hasColumn) add(row, lastCol, new Range(lastCol, r1, lastCol, bottom));
  }
  if (isOneRow || hasColumn) {
    let col = right + 1;
    while (col < gc_nMaxCol0 && !isColumnEmpty(col)) col++;
    const numbersIn = (row: number): Range | null => fromFirstNumber(ws, new Range(c1, row, right, row), lists);
    /** Years or days that name the columns are nothing to add. */
    const hasAmounts = (row: number): boolean => {
      const numbers = numbersIn(row);
      return numbers !== null && !isHeading(ws, row, numbers.c1, true, lists);
    };
    let row = r1;
    while (row < bottom && !hasAmounts(row)) row++;
    for (; row <= bottom; row++) add(row, col, numbersIn(row));
  }
  return sums;
}

const isAllEmpty = (ws: Worksheet, { r1, c1, r2, c2 }: Range): boolean =>
  ws
    .getRange3(r1, c1, r2, c2)
    ._foreachNoEmpty((cell) => (cell.isNullText() && !cell.isFormula() ? undefined : true)) !== true;
