import { CellValueType, c_oKweNumFormatType as types } from '../../common/numbers/constants.ts';
import { getShortDateFormat, getShortDateMonthFormat } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { readEntry } from '../../common/textImport/readEntry.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { withoutUnit } from '../sheet/cells/cellValues.ts';
import { isShortened } from '../sheet/cells/hiddenDecimals.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Num } from '../styles/Num.ts';

/** Day, month and year, and no time. */
const wholeDay = /^(?=.*d)(?=.*m)(?=.*y)[^hs]+$/i;
const wholeMonth = /^(?=.*m)(?=.*y)[^dhs]+$/i;

const amounts: readonly number[] = [types.Number, types.Currency, types.Accounting];
/** So many amounts above each other make a column of them. */
const usualAmounts = 3;

/** Whether a format of amounts, with a unit maybe, shows all digits of a number. */
function showsAll(code: string, value: number): boolean {
  if (isShortened(code)) return false;
  const format = oNumFormatCache.get(code);
  if (format.getType() === types.Custom) {
    const shown = format._formatToText(value).trim();
    // Numbers of things, such as 0042, are no amounts.
    return !/^-?0\d/.test(shown) && readEntry(withoutUnit(shown, format), 'number')?.value === value;
  }
  const places = /\.(0+)/.exec(code)?.[1]?.length ?? 0;
  return amounts.includes(format.getType()) && Number(value.toFixed(places)) === value;
}

/** What a format writes beside the digits, such as the sign of a currency. */
function signsIn(format: string): string {
  const one = oNumFormatCache.get(format).formatToChart(1);
  return one.replace(/[\d\s.,]/g, '');
}
const isCurrency = (format: string): boolean => oNumFormatCache.get(format).getType() === types.Currency;

/**
 * A day or a month that was typed below another one looks like it: between days that begin otherwise, it would be taken for
 * another day. An amount in a column of others looks like these, unless it was typed in another currency.
 */
export function showLikeAbove(sheet: Worksheet, cell: Cell): void {
  const { nRow, nCol } = cell;
  const numAt = (row: number): Num | null =>
    sheet
      .getCell3(row, nCol)
      .ofFirstCell((above) =>
        above.getType() === CellValueType.Number && above.hasContent() ? (above.xfs?.num ?? null) : null,
      );
  if (nRow === 0) return;
  const own = cell.getNumFormatStr();
  const dated =
    own === getShortDateFormat() ? wholeDay : own === getShortDateMonthFormat(false, true) ? wholeMonth : null;
  if (dated) {
    // Usual dates stay usual ones: each person sees all of them in the order of his culture.
    const num = numAt(nRow - 1);
    if (num && dated.test(num.getFormat())) cell.setNum(num);
    return;
  }
  const value = cell.getType() === CellValueType.Number ? cell.getNumberValue() : null;
  // Typed separators say less than the format of a column does.
  const isPlain = own === 'General' || oNumFormatCache.get(own).getType() === types.Number;
  if (!(isPlain || isCurrency(own)) || value === null || nRow < usualAmounts) return;
  const format = numAt(nRow - 1)?.getFormat();
  const isColumn = Array.from({ length: usualAmounts }, (_, at) => numAt(nRow - 1 - at)?.getFormat()).every(
    (one) => one === format,
  );
  if (!format || !isColumn || !showsAll(format, value)) return;
  if (isPlain || signsIn(own) === signsIn(format)) cell.setNumFormat(format);
}
