import { CellValueType, c_oKweNumFormatType as types } from '../../common/numbers/constants.ts';
import { getShortDateFormat } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { getTypedMonthFormat } from '../../common/numbers/typedDates.ts';
import { readEntry } from '../../common/textImport/readEntry.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { withoutUnit } from '../sheet/cells/cellValues.ts';
import { isShortened } from '../sheet/cells/hiddenDecimals.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Num } from '../styles/Num.ts';
import { isNumber, kindOf } from './listCells.ts';

/** Day, month and year, and no time. */
export const wholeDay = /^(?=.*d)(?=.*m)(?=.*y)[^hs]+$/i;
const wholeMonth = /^(?=.*m)(?=.*y)[^dhs]+$/i;

const plainKinds: readonly number[] = [types.Number, types.Currency, types.Accounting, types.Percent];
/** So many numbers above each other make a column of them. */
const usualNumbers = 3;
/** Whether a format of amounts, with a unit maybe, or of percentages shows all digits of a number. */
function showsAll(code: string, value: number): boolean {
  if (isShortened(code)) return false;
  const format = oNumFormatCache.get(code);
  if (format.getType() === types.Custom) {
    const shown = format._formatToText(value).trim();
    // Numbers of things, such as 0042, are no amounts.
    return !/^-?0\d/.test(shown) && readEntry(withoutUnit(shown, format), 'number')?.value === value;
  }
  const places = (/\.(0+)/.exec(code)?.[1]?.length ?? 0) + (format.isPercentFormat() ? 2 : 0);
  return plainKinds.includes(format.getType()) && Number(value.toFixed(places)) === value;
}

/** What a format writes beside the digits, such as the sign of a currency. */
export function signsIn(format: string): string {
  const one = oNumFormatCache.get(format).formatToChart(1);
  return one.replace(/[\d\s.,]/g, '');
}
const isCurrency = (format: string): boolean => oNumFormatCache.get(format).getType() === types.Currency;
const isPercentage = (format: string): boolean => oNumFormatCache.get(format).isPercentFormat();

/** The number format of a cell with a number in it. */
export const numAt = (sheet: Worksheet, row: number, col: number): Num | null =>
  sheet
    .getCell3(row, col)
    .ofFirstCell((cell) =>
      cell.getType() === CellValueType.Number && cell.hasContent() ? (cell.xfs?.num ?? null) : null,
    );

/** The formats of the numbers right above a cell, if they are a column of them. */
function formatsAbove(sheet: Worksheet, row: number, col: number): string[] {
  if (row < usualNumbers) return [];
  const formats = Array.from({ length: usualNumbers }, (_, at) => numAt(sheet, row - 1 - at, col)?.getFormat());
  return formats.every((one) => one !== undefined) ? formats : [];
}

/** Whether a cell goes on with the times of a race. For some, these may last an hour. */
export function continuesRace(sheet: Worksheet, row: number, col: number): boolean {
  const formats = formatsAbove(sheet, row, col).map((code) => oNumFormatCache.get(code));
  return formats.every((format) => format.hasPartsOfSeconds()) && formats.some((format) => format.isWithoutHours());
}

const isTypedPercentage = (cell: Cell): boolean => isNumber(cell) && !cell.isFormula() && kindOf(cell) === 'percentage';

/**
 * Whether a cell goes on with the percentages that were typed into a column of a list. Entries of a list have other numbers beside
 * them, or are those of a table; rates that stand below each other in a form may have anything below them.
 */
export function continuesPercentages(sheet: Worksheet, row: number, col: number): boolean {
  const isAt = (one: number, other: number, isOfKind: (cell: Cell) => boolean): boolean =>
    one >= 0 && other >= 0 && other <= gc_nMaxCol0 && sheet.getCell3(one, other).ofFirstCell(isOfKind);
  for (let above = 1; above <= usualNumbers; above++) if (!isAt(row - above, col, isTypedPercentage)) return false;
  if (sheet.TableParts.some(({ Ref }) => Ref?.contains(col, row - 1))) return true;
  const isOther = (cell: Cell): boolean => isNumber(cell) && kindOf(cell) !== 'percentage';
  return [-1, 1].some((step) => {
    let beside = col + step;
    while (isAt(row - 1, beside, (cell) => cell.hasContent() && !isOther(cell))) beside += step;
    return isAt(row - 1, beside, isOther);
  });
}

/**
 * A day or a month that was typed below another one looks like it: between days that begin otherwise, it would be taken for
 * another day. An amount or a percentage in a column of others looks like these, unless it was typed in another currency.
 */
export function showLikeAbove(sheet: Worksheet, cell: Cell): void {
  const { nRow, nCol } = cell;
  if (nRow === 0) return;
  const own = cell.getNumFormatStr();
  const dated = own === getShortDateFormat() ? wholeDay : own === getTypedMonthFormat(false, true) ? wholeMonth : null;
  if (dated) {
    // Usual dates stay usual ones: each person sees all of them in the order of his culture.
    const num = numAt(sheet, nRow - 1, nCol);
    if (num && dated.test(num.getFormat())) cell.setNum(num);
    return;
  }
  const value = cell.getType() === CellValueType.Number ? cell.getNumberValue() : null;
  // Typed separators say less than the format of a column does.
  const isPlain = own === 'General' || oNumFormatCache.get(own).getType() === types.Number;
  if (!(isPlain || isCurrency(own) || isPercentage(own)) || value === null) return;
  const [format, ...others] = formatsAbove(sheet, nRow, nCol);
  if (format === undefined || others.some((other) => other !== format)) return;
  if (isPercentage(own) !== isPercentage(format) || !showsAll(format, value)) return;
  if (isPlain || signsIn(own) === signsIn(format)) cell.setNumFormat(format);
}
