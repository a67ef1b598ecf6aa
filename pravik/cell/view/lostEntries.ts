import { CellValueType } from '../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo, getShortDateFormat } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { withLatinDigits } from '../../common/numbers/latinDigits.ts';
import { getTypedMonthFormat } from '../../common/numbers/typedDates.ts';
import { mayHaveThousands, readEntry } from '../../common/textImport/readEntry.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { totalsTakingIn } from './formulaHelp/growTotal.ts';
import {
  beginsLikeAmount,
  hasForeignCents,
  isAmountAsText,
  isAny,
  isNumber,
  isText,
  kindOf,
  withOwnDecimals,
  yearOf,
} from './listCells.ts';
import { isInTotal, isPlainTotal } from './listTotals.ts';
import { numAt, wholeDay } from './showLikeAbove.ts';

// Entries that have become something else than people meant: an amount that is a text, a code without its zeros, a result that
// is a time. Nobody would notice it, so the person is told.

/** How hours and minutes are shown that somebody has typed. */
const typedTime = 'h:mm';
/** How days of a month, and months of a year, are shown that somebody has typed. */
const typedMonths = (): string[] => [getTypedMonthFormat(true, false), getTypedMonthFormat(false, true)];
/** So many cells without an amount may lie between two of them. */
const mostBlanks = 20;

/** Whether the next cell above or below with something in it is of a kind: people leave some out. */
function isAmong(sheet: Worksheet, row: number, col: number, isOfKind: (cell: Cell) => boolean): boolean {
  return [-1, 1].some((step) => {
    for (let at = row + step; at >= 0 && at <= gc_nMaxRow0 && Math.abs(at - row) <= mostBlanks; at += step) {
      const cell = sheet.getCell3(at, col);
      if (cell.ofFirstCell((one) => one.hasContent())) return cell.ofFirstCell(isOfKind);
    }
    return false;
  });
}

/** Whether whole days are near in the column: then 2-1 and 12/5 mean some, too. */
function isNearDays(sheet: Worksheet, row: number, col: number): boolean {
  const around = new Range(col, Math.max(0, row - mostBlanks), col, Math.min(gc_nMaxRow0, row + mostBlanks));
  return isAny(sheet, around, (one) => isNumber(one) && wholeDay.test(one.getNumFormatStr()));
}

/**
 * Whether an amount has become a text in a cell for texts though one beside it in its column is a number there: totals count that
 * one alone.
 */
export function isLeftOut(sheet: Worksheet, row: number, col: number): boolean {
  const isAt = (one: number, isOfKind: (cell: Cell) => boolean): boolean =>
    one >= 0 &&
    one <= gc_nMaxRow0 &&
    sheet.getCell3(one, col).ofFirstCell((cell) => cell.isTextFormat() && isOfKind(cell));
  const isAmount = (cell: Cell): boolean =>
    cell.getType() === CellValueType.String && cell.readAmount(cell.getValue()) !== null;
  return isAt(row, isAmount) && [row - 1, row + 1].some((one) => isAt(one, isNumber));
}

/** A part of a chapter, with a letter maybe: 2001.7 a. "4.90 / pack" is a price. */
const part = /^\d+\.\d+(?: ?[a-z]\b|$)/i;
/**
 * Whether a number such as 2001.10 counts on from 2001.8 and 2001.9 right above, or stands below a code such as 2001.7 a or
 * 1998.12.3: 2001.1 would be another thing. Below 12.90 alone, 12.10 is a price.
 */
function endsCode(sheet: Worksheet, row: number, col: number, typed: string): boolean {
  const [, whole, places] = /^(\d+)\.(\d+0)$/.exec(typed.trim()) ?? [];
  if (whole === undefined || places === undefined || row === 0) return false;
  return sheet.getCell3(row - 1, col).ofFirstCell((cell) => {
    const above = cell.getValue();
    if (cell.getType() === CellValueType.String)
      return (above.startsWith(`${whole}.`) && part.test(above)) || /^\d+\.\d+\.\d/.test(above);
    const last = `${whole}.${'9'.repeat(places.length - 1)}`;
    if (row === 1 || !/^10+$/.test(places) || above !== last) return false;
    return sheet.getCell3(row - 2, col).ofFirstCell((one) => one.getValue()) === last.replace(/9$/, '8');
  });
}

const wholeNumbers: readonly string[] = ['General', '0', '#,##0'];
/**
 * Whether typed digits, such as a telephone number, a postcode or the number of a chapter, have become a number that is shown
 * without the zeros or the plus before them, or without the zeros at their end.
 */
export function losesZeros(sheet: Worksheet, row: number, col: number, typed: string): boolean {
  const latin = withLatinDigits(typed);
  const isCode = endsCode(sheet, row, col, latin);
  const digits = isCode ? latin.trim() : latin.replace(/[\s.,]/g, '');
  // So long, nobody writes an amount with a plus.
  if (!isCode && !/^(?:0\d{3,}|\+\d{9,})$/.test(digits)) return false;
  return sheet
    .getCell3(row, col)
    .ofFirstCell((cell) => wholeNumbers.includes(cell.getNumFormatStr()) && cell.getNumberValue() === Number(digits));
}

/** Whether the typed result of a game, such as 3:1 or 2-1, has become a time or a day. */
export function isResultLost(sheet: Worksheet, row: number, col: number, typed: string): boolean {
  // Where days are written with dashes, these mean days.
  const isResult = /^\d{1,2}:\d$/.test(typed) || (g_oDefaultCultureInfo.DateSeparator !== '-' && /^\d-\d$/.test(typed));
  const formats = [typedTime, getTypedMonthFormat(true, false)];
  if (!isResult || !formats.includes(numAt(sheet, row, col)?.getFormat() ?? '')) return false;
  return typed.includes(':') || !isNearDays(sheet, row, col);
}

/** The number of a batch such as 12E5 or 2E03. Who means 1,200,000 writes one figure before the E, as in the part 3E5. */
const codeWithE = /^(?:\d{2,}E\d+|\dE0\d+)$/i;
const withE = /^\dE\d+$/i;
/** The number of a house, a batch or a part, such as 12a, 0045 and 3E5. "Visit 1" stands above days. */
const codeAsText = /^(?:\d+\p{L}|0\d+|\d+E\d+)$/u;
/** The number of a flat or a bill, such as 12/14 and FV 13/2027. What begins with a year may be a month. */
const codeWithSign = /^(?=.*\d)(?!(?:19|20)\d\d[/-])(?:\p{L}+ )?[\p{L}\d]+([/-])[\p{L}\d]+$/u;
const isCode = (text: string, sign?: string): boolean => {
  const [, own] = codeWithSign.exec(text) ?? [];
  return codeAsText.test(text) || (own !== undefined && own === (sign ?? own));
};
/** A day of a month, a month of a year, or something else: 12/5 and 2/2027. */
const shortDate = /^\d{1,2}([/-])(\d{1,2}|\d{4})$/;
/**
 * Whether a typed code has become another number, as 12E5 does, or a day: 12/5 is a flat where the entry beside it in its column is
 * one, or a plain number. A number tells nothing of it where days are written with that sign, or a year is, and in a form, a day may
 * stand below 555-1234.
 */
export function isCodeLost(sheet: Worksheet, row: number, col: number, typed: string): boolean {
  const format = numAt(sheet, row, col)?.getFormat();
  if (format === undefined) return false;
  const isOfFormat = (cell: Cell): boolean => isNumber(cell) && cell.getNumFormatStr() === format;
  // Who writes 2E3 goes on with 10E3.
  if (codeWithE.test(typed)) return !isAmong(sheet, row, col, isOfFormat);
  if (withE.test(typed)) return isAmong(sheet, row, col, (cell) => isText(cell) && isCode(cell.getValue()));
  const [, sign, last] = shortDate.exec(typed) ?? [];
  if (!sign || !last || !typedMonths().includes(format) || isNearDays(sheet, row, col)) return false;
  const isCounted = (cell: Cell): boolean =>
    isNumber(cell) && !cell.isFormula() && kindOf(cell) === 'amount' && yearOf(cell) === null;
  const isUnusual = sign !== g_oDefaultCultureInfo.DateSeparator && last.length < 4;
  return isAmong(sheet, row, col, (cell) =>
    isText(cell) ? isCode(cell.getValue(), sign) : isUnusual && isCounted(cell),
  );
}

/** Whether a cell is for texts, or shows numbers to the thousandth: 12,500 stays there what it is. */
const keepsThousandths = (cell: Cell): boolean => cell.isTextFormat() || cell.getNumFormatStr().includes('.000');

/**
 * Whether 12,500 means thousands though the region has a comma before decimals: in a cell for money or beside some, which has two
 * decimals, and beside thousands.
 */
export function isMeantInThousands(sheet: Worksheet, row: number, col: number, typed: string): boolean {
  const isMoney = (cell: Cell): boolean =>
    oNumFormatCache.get(cell.getNumFormatStr()).isMoney() && !keepsThousandths(cell);
  const isThousand = (cell: Cell): boolean => {
    const value = Math.abs(cell.getNumberValue() ?? 0);
    return kindOf(cell) === 'amount' && yearOf(cell) === null && Number.isInteger(value) && value >= 1000;
  };
  const cell = sheet.getCell3(row, col);
  if (!mayHaveThousands(typed) || cell.ofFirstCell(keepsThousandths)) return false;
  return (
    cell.ofFirstCell(isMoney) || isAmong(sheet, row, col, (one) => isNumber(one) && (isMoney(one) || isThousand(one)))
  );
}

/** Whether 12,500 has become 12.5 where nothing tells which of them is meant. Beside three decimals, it has as many. */
export const isThousandLost = (sheet: Worksheet, row: number, col: number, typed: string): boolean =>
  mayHaveThousands(typed) &&
  sheet
    .getCell3(row, col)
    .ofFirstCell((cell) => Math.abs(cell.getNumberValue() ?? 1000) < 1000 && !keepsThousandths(cell)) &&
  !isAmong(sheet, row, col, (cell) => {
    const value = isNumber(cell) ? cell.getNumberValue() : null;
    return value !== null && Number(value.toFixed(2)) !== value;
  });

/** A total that waits for its first entry doesn't tell yet what these will be. */
const isAmongAmounts = (sheet: Worksheet, row: number, col: number, isTotalEnough = true): boolean =>
  isAmong(
    sheet,
    row,
    col,
    (cell) => isNumber(cell) && kindOf(cell) === 'amount' && (isTotalEnough || !cell.isFormula()),
  );

/** A day in figures. No day or month is 0, as in 0-3 and 2.0.1, and no month lies above 12, as in 30-31. */
const likeDay =
  /^\s*(?!(?:\d+\D+)?0+(?:\D|$))(?!(?:1[3-9]|[2-9]\d)\D+(?:1[3-9]|[2-9]\d)\s*$)\d{1,4}([./-])\s?\d{1,2}(?:\1\s?\d{0,4})?\s*$/;
/** The last day of a year: what is its month, everybody sees. */
const sampleDay = 46387;
/**
 * How to write a day that has become a text among others, such as 6.12.26 where people write 06/12/2026: sorted, it would stand
 * behind all of them. Null where none is lost.
 */
export function dayLost(sheet: Worksheet, row: number, col: number, typed: string): string | null {
  if (!likeDay.test(typed)) return null;
  const isPlain = sheet.getCell3(row, col).ofFirstCell((one) => isText(one) && !one.isTextFormat());
  if (!isPlain || !isAmong(sheet, row, col, (cell) => isNumber(cell) && kindOf(cell) === 'day')) return null;
  return oNumFormatCache.get(getShortDateFormat()).formatToChart(sampleDay);
}

/** No day of any month, and no time: 13.90 and 120.00. */
const noDay = /^\s*(?:3[2-9]|[4-9]\d|\d{3,})\D|\D(?:00|1[3-9]|[2-9]\d)\s*$/;
const isClearAmount = (text: string): boolean => hasForeignCents(text) && noDay.test(text);
/**
 * Whether one of two entries beside each other can only be an amount, such as 13.90, while the other one, such as 12.50, has become a
 * month or, where times have points, a time: both are amounts.
 */
function isBesideAmount(sheet: Worksheet, row: number, col: number, typed: string, isDated: boolean): boolean {
  const looks = g_oDefaultCultureInfo.TimeSeparator === '.' ? [typedTime, ...typedMonths()] : typedMonths();
  const isTaken = (cell: Cell): boolean => isNumber(cell) && looks.includes(cell.getNumFormatStr());
  if (isDated) return isAmong(sheet, row, col, (cell) => isText(cell) && isClearAmount(cell.getValue()));
  return isClearAmount(typed) && isAmong(sheet, row, col, isTaken);
}

/** Thousands and more, such as 5k, 2 Mio. and 50rb: the figures before them say something else. */
const largeUnit =
  /^\s*(?:k|m|bn|mn|mio|mrd|mld|mln|tsd|tys|thousand|tausend|mil|bil|rb|ribu|jt|juta|тыс|млн|млрд)(?!\p{L})|^\s*(?:mil|bil|тыс|[천만억조千万萬億亿兆])/iu;
/**
 * The figures of an amount such as "62,50 Euro", as people write them here; null where others come behind them, or nobody knows
 * whether they mean thousands. Among hours, 9:30 means 9.5, and elsewhere 9.30.
 */
function amountIn(typed: string): string | null {
  const [, before, figures, after] = /^(\D*)(\d(?:[\d.,:]*\d)?)(\D*)$/.exec(withLatinDigits(typed)) ?? [];
  if (before === undefined || !figures || largeUnit.test(after!)) return null;
  const { NumberDecimalSeparator: own } = g_oDefaultCultureInfo;
  const amount = withOwnDecimals(figures) ?? figures;
  const read = readEntry(amount, 'number');
  if (!read || read.bDateTime || /^\d{3}$/.test(amount.split(own)[1] ?? '')) return null;
  return /[-−△▲(]/.test(before) ? `-${amount}` : amount;
}

/**
 * How to write an amount that has become a text, a day or a time among others, such as 4.80 for 4,80, or "12 Euro" where a total
 * counts the rest; null where none is lost.
 */
export function amountLost(sheet: Worksheet, row: number, col: number, typed: string): string | null {
  const corrected = withOwnDecimals(typed);
  const cell = sheet.getCell3(row, col);
  if (corrected === null && !beginsLikeAmount(typed) && !cell.ofFirstCell(isAmountAsText)) return null;
  const read = readEntry(typed);
  // In a cell that was there for days or times, one is meant.
  const looks = read?.bDateTime ? [read.format, ...typedMonths()] : [];
  const isDated = cell.ofFirstCell((one) => isNumber(one) && looks.includes(one.getNumFormatStr()));
  const isPlain = cell.ofFirstCell((one) => isText(one) && !one.isTextFormat());
  if (!isDated && !isPlain) return null;
  const isForeign = isDated ? corrected !== null : hasForeignCents(typed);
  const isAmount =
    (isForeign && isBesideAmount(sheet, row, col, typed, isDated)) ||
    (isAmongAmounts(sheet, row, col, isForeign || isPlain) &&
      (isForeign ||
        isInTotal(sheet, row, col) ||
        totalsTakingIn(sheet, row, col).some(({ text }) => isPlainTotal(text))));
  return isAmount ? (corrected ?? amountIn(typed) ?? `12${g_oDefaultCultureInfo.NumberDecimalSeparator}50`) : null;
}

/**
 * Whether an amount is typed over a day or a time, among others or where it can mean none: an entry before it was taken for one, and
 * gave the cell this look. So it was where the same figures come again, such as 3,50 over 3.50.
 */
export function correctsDate(sheet: Worksheet, cell: Cell, typed: string): boolean {
  const looks = [typedTime, getShortDateFormat(), ...typedMonths()];
  const look = cell.getNumFormatStr();
  if (!isNumber(cell) || cell.isFormula() || !looks.includes(look)) return false;
  if (withOwnDecimals(cell.getValue()) === typed.trim()) return true;
  const read = readEntry(typed);
  if (read?.bDateTime !== false) return false;
  // Between times, 12,50 would be another one. No month has a part of a day.
  const isPart = !Number.isInteger(read.value) && typedMonths().includes(look);
  return isPart || isAmongAmounts(sheet, cell.nRow, cell.nCol);
}
