import { CellValueType } from '../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { importedValue } from '../../common/textImport/importedValue.ts';
import { firstYear, gc_nMaxCol0, gc_nMaxRow0, lastYear } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// What the cells of a list hold.

export const isText = (cell: Cell): boolean => cell.getType() === CellValueType.String && !cell.isNullTextString();
/** Cells that only have a format are of the same type. */
export const isNumber = (cell: Cell): boolean => cell.getType() === CellValueType.Number && cell.hasContent();

/** How to write an amount here that has the decimal separator of other cultures, such as 4.80 for 4,80; null for any other text. */
export function withOwnDecimals(text: string): string | null {
  const [, whole, separator, places] = /^\s*([+-]?\d+)([.,])(\d\d?)\s*$/.exec(text) ?? [];
  const { NumberDecimalSeparator: own } = g_oDefaultCultureInfo;
  return separator && separator !== own ? `${whole}${own}${places}` : null;
}

/** The same for a text that is no number of a chapter: these have one figure behind the point. */
export const hasForeignCents = (text: string): boolean => /\D\d\d\s*$/.test(text) && withOwnDecimals(text) !== null;

/** Most texts are words: nobody has to read them as numbers. Signs of currencies are shorter. */
const mayBeAmount = /^(?!.*\p{L}{4}).*\d/su;

/** How Asia writes amounts for people alone: △1,200 is owed in a budget, 3만원 are 30,000, and 50rb are 50.000. */
const triangle = /^\s*[△▲]\s*(?=\d)/;
const largeUnit = /(?<=\d)\s?(?:[천만억조千万萬億亿兆](?=[원円元]?\s*$)|(?:rb|ribu|jt|juta)\s*$)/i;
/**
 * How people write a currency before an amount where keyboards lack its sign: N85,000, NGN 2,500 and #500.00. What stands before
 * fewer figures, or before some without separators, may be the name or the code of something.
 */
const currencyLetters = /^\s*(?:\p{L}{1,3}\.?|#)\s?(?=\d{1,3}(?:[.,]\d{3})+(?!\d)|\d{3,}[.,]\d\d(?!\d))/u;
const plainAmount = (text: string): string =>
  text.replace(triangle, '-').replace(largeUnit, '').replace(currencyLetters, '');

/**
 * Whether a text is an amount, as other programs leave some: no total counts it, but it can be made a number. A year names what
 * stands below it, and among numbers, "Fr. 5" is no Friday.
 */
export function isAmountAsText(cell: Cell): boolean {
  const text = isText(cell) ? plainAmount(cell.getValue()) : '';
  if (withOwnDecimals(text) !== null) return true;
  const amount = mayBeAmount.test(text) ? importedValue(text, g_oDefaultCultureInfo, {}, 'number') : null;
  if (!amount || amount.bDateTime) return false;
  return !Number.isInteger(amount.value) || amount.value < firstYear || amount.value > lastYear;
}

/**
 * How an amount begins: with its figures, or with a currency, such as US$ 50 and INR 500. A1, Q3 and #5 name something else, and so
 * does AB500.
 */
const amountStart = /^[\s(+-]*(?:\p{L}{0,3}\p{Sc}[\s-]*|\p{L}{1,3}(?:\.|\s)\s?(?=\d+[.,]?\d\d))?\d/u;
export const beginsLikeAmount = (text: string): boolean => amountStart.test(text);

/** Whether some cell of a range is of a kind. */
export const isAny = (ws: Worksheet, { r1, c1, r2, c2 }: Range, isOfKind: (cell: Cell) => boolean): boolean =>
  ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => isOfKind(cell) || undefined) === true;

/** The cells of its own sheet that a formula reads in some place. */
export const readBy = (ws: Worksheet, formula: string, row: number, col: number): Range[] =>
  formula
    ? (formulaEngine.readingsOf?.(formula, ws, row, col) ?? []).flatMap((one) => (one.ws === ws ? one.range : []))
    : [];

/** What a number is, as its cell shows it: a discount, a day and an amount don't add up. */
export function kindOf(cell: Cell): 'percentage' | 'day' | 'time' | 'amount' {
  const format = oNumFormatCache.get(cell.getNumFormatStr());
  if (format.isPercentFormat()) return 'percentage';
  return format.isDateFormat() ? 'day' : format.isTimeFormat() ? 'time' : 'amount';
}

/** A year from the one beside it: =B1+1. */
const nextYear = /^\$?[A-Z]{1,3}\$?\d+[+-]1$/;
/** The number of a cell that may be a year, as it looks. */
export function yearShown(cell: Cell): number | null {
  const value = cell.getNumberValue();
  const isPlain = ['General', '0'].includes(cell.getNumFormatStr());
  return isPlain && Number.isInteger(value) && value! >= firstYear && value! <= lastYear ? value : null;
}
/** The year that somebody may have typed into a cell, or counts on from the one before. */
export const yearOf = (cell: Cell): number | null =>
  !cell.isFormula() || nextYear.test(cell.getFormula()) ? yearShown(cell) : null;

const yearIn = (ws: Worksheet, row: number, col: number): number | null =>
  row < 0 || col < 0 || row > gc_nMaxRow0 || col > gc_nMaxCol0 ? null : ws.getCell3(row, col).ofFirstCell(yearOf);

/** Whether a number is one of several years in a row above columns, or below each other before rows. */
export function isYearHeading(ws: Worksheet, row: number, col: number, isAbove: boolean): boolean {
  const year = yearIn(ws, row, col);
  if (year === null) return false;
  const [rows, cols] = isAbove ? [0, 1] : [1, 0];
  return yearIn(ws, row - rows, col - cols) === year - 1 || yearIn(ws, row + rows, col + cols) === year + 1;
}

interface FilledCells {
  readonly columns: readonly number[];
  readonly areTexts: boolean;
}

/** The columns in which a row of a range has something, and whether all of that are texts. */
export function filledIn(sheet: Worksheet, { c1, c2 }: Range, row: number): FilledCells {
  const columns: number[] = [];
  let areTexts = true;
  sheet.getRange3(row, c1, row, c2)._foreachNoEmpty((cell) => {
    if (cell.isNullTextString()) return;
    columns.push(cell.nCol);
    areTexts &&= isText(cell);
  });
  return { columns, areTexts };
}
