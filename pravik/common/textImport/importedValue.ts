import { g_oDefaultCultureInfo } from '../numbers/culture.ts';
import { type CultureInfo, g_aCultureInfos } from '../numbers/cultureTable.ts';
import type { ParsedText } from '../numbers/FormatParser.ts';
import { withLatinDigits } from '../numbers/latinDigits.ts';
import { getNumberFormatSimple } from '../numbers/standardFormats.ts';
import { withMinutes } from '../numbers/typedDates.ts';
import { otherSign } from './guessSeparators.ts';
import type { kwe_CTextOptions } from './kwe_CTextOptions.ts';
import { type NumberKind, readEntry, wholeYear } from './readEntry.ts';

// A field of a text becomes a number, a day or a time where it says all of that, as people of its country write it. Whatever may be
// the code or the name of something stays a text, and with it what looks the same in its column.

/** The culture by which the numbers and dates of a text are read. */
export function cultureOfText({ culture, decimal, group }: kwe_CTextOptions): CultureInfo {
  const own = g_aCultureInfos[culture] ?? g_oDefaultCultureInfo;
  const NumberDecimalSeparator = decimal || own.NumberDecimalSeparator;
  const wanted = group || own.NumberGroupSeparator;
  // One sign can't mean both.
  return {
    ...own,
    NumberDecimalSeparator,
    NumberGroupSeparator: wanted === NumberDecimalSeparator ? otherSign(NumberDecimalSeparator) : wanted,
  };
}

/**
 * Numbers of telephones, accounts and articles are texts: as numbers they would lose digits. Programs write 1E+05, not 1E5.
 * Instruments write all their digits and a sign, too, but have decimals: +101325.0, -012.5. Computers in a house have addresses like
 * 192.168.178.100, which is also how many countries write billions.
 */
const code = /^0\d|^[+-]0\d[^.,]*$|^\+\d{6}[^.,]*$|^\d{16}|^\d+E\d+$|^192\.168\.\d+\.\d/i;

const wholeThousands = getNumberFormatSimple(true, 0);
/** Thousands have three digits: 1234.567 and 1.2345 have decimals, though their reader writes these otherwise. */
const looseGroups = /\d{4}[.,]\d|\d[.,]\d{4}/;

/** Instruments and programs write a T between the day and the time. */
const timeBehindDay = /^(\d{4}-\d\d-\d\d)T(?=\d\d:)/;
/** Programs for accounts write the minus of an amount behind it. */
const minusBehind = /^(\d[\d.,'’]*[.,]\d+) ?[-\u2212\u2013]$/;
/** A date says its year: "3-4" and "MAR1" are no dates, whoever reads them, and the part 12-4711 is none either. */
const wholeDate = /(?<!\d)(?:19|20)\d\d(?!\d)|\p{L}.*\d{4}|\d\D+\d+\D+\d|\d[\s./-]+\p{L}+\.?[\s./-]+\d\d(?![\d:])/u;
/** Nobody writes minutes or, behind a day, a year in one figure: these are results, parts and versions. */
const endsInFigure = /^\s*(?:\d+:|\d{1,2}([.-])\d{1,2}\1|\d\/\d{1,2}\/)\d\s*$/;
/** "12 a" is a house. */
const house = /^\s*\d+\s+\p{L}\s*$/u;

const leadingZero = /^0\d+$/;
/** A day in figures, with the year at its end or in two figures. */
const dateInFigures = /^(\d{1,2})([/-])(\d{1,2})\2(\d{4}|\d\d)(?=\s|$)/;
const [slash, dash] = [0x2f, 0x2d];
const isSignOfDate = (code: number): boolean => code === slash || code === dash;
/** Versions, and what may be one of them or a day. */
const version = /^\d{1,2}([.-])\d{1,2}\1\d$/;
const versionOrDay = /^[1-9]\d?([.-])[1-9]\d?\1\d\d$/;

/**
 * Which parts of a day in figures may be the month: none in what can be no day at all, such as the code of a bank. Null where the
 * year may come first.
 */
function monthsIn([, first, sign, second, last]: readonly string[], isYearFirst: boolean): (1 | 2)[] | null {
  const [one, two, three] = [Number(first), Number(second), Number(last)];
  const mayBe = (month: number, day: number): boolean => month <= 12 && day <= 31;
  const months = ([1, 2] as const).filter((part) => (part === 1 ? mayBe(one, two) : mayBe(two, one)));
  const isShort = last!.length === 2;
  if (months.length === 0) return isShort && sign === '-' && !mayBe(two, three) ? months : null;
  return isShort && three <= 31 && (sign === '-' || isYearFirst) ? null : months;
}

/**
 * Codes of goods, as customs write them: these can be nothing else, neither an amount nor a day. Some that may be are left out: what
 * begins like a year, and the zeros and nines that programs write for no day.
 */
export const codeOfGoods =
  /^(?!19|20|0000|9999)\d{4}\.\d\d(?:\.\d\d)+$|^0[1-9]\d\d\.\d\d$|^(?!99\.99)(?:3[2-9]|[4-9]\d)\.(?:1[3-9]|[2-9]\d)(?:\.\d\d)+$/;
/** What is one beside them, unless the column has amounts as well, which have any number of digits. */
export const mayBeOfGoods = /^(?:\d\d){1,2}(?:\.\d\d)+$/;
const otherAmount = /^(?!(?:\d\d){1,2}(?:\.\d\d)?$)[+-]?\d+(?:[.,]\d+)?$/;
const point = 0x2e;

/** Bills and orders are counted within their year: 9/2026 is one of them where 13/2026 is. */
const numberInYear = /^(\d+)[/-](?:19|20)\d\d$/;
const yearLength = '2026'.length;

/** What the fields of a column tell of each other. */
export interface ColumnKind {
  /** Some are numbers within a year, such as 13/2026: then 9/2026 is no month. */
  hasNumbersInYear?: boolean;
  /**
   * Several are codes of goods, such as 8471.30.00: then 8471.30 and 22.04.10 are some, too. One alone may stand in a form, above a
   * price.
   */
  hasGoods?: boolean;
  /**
   * Codes, such as those of towns, have so many digits at least: where some begin with a zero and are texts, the others are texts,
   * too. Else they would be sorted and found apart, and a total would count but a part of them.
   */
  digits?: number;
  /**
   * Which part of dates like 1/2/2026 is the month: one that is never above 12, while the other is. A text writes all its dates
   * alike: a column of first days of months has that from the others. 0: none of them is a date.
   */
  month?: 0 | 1 | 2;
  /** Its times are no whole minutes. */
  hasSeconds?: boolean;
  /** Some are times of a race, such as 1:02.45: then 59.87 and 1:30 are some, too. */
  hasRaceTimes?: boolean;
  /** Some, such as 3.75, can only have decimals behind their point: then 3.10 has some, too, and is no time. */
  hasPoints?: boolean;
  /** Some are versions, such as 1.10.2: then 1.10.12 is one, too. */
  hasVersions?: boolean;
  /** Shows rates like 1.0850 beside 1.0925, and codes like 8471.30, as the text does: all of them have so many decimals there. */
  format?: string;
}

const wholeOrDecimal = /^\s*[+-]?\d+(?:[.,](\d+))?\s*$/;
/** More digits than these, no number keeps. */
const mostDecimals = 15;
/** Finds out whether the numbers of a column have as many decimals as each other, and zeros at their end. */
class Decimals {
  private count: number | null = null;
  private hasZeros = false;
  isMixed = false;

  add(field: string): void {
    const found = wholeOrDecimal.exec(field);
    if (!found) return;
    const places = found[1] ?? '';
    this.count ??= places.length;
    this.isMixed = places === '' || places.length > mostDecimals || places.length !== this.count;
    this.hasZeros ||= places.endsWith('0');
  }
  get format(): string | null {
    return this.hasZeros && !this.isMixed ? `0.${'0'.repeat(this.count!)}` : null;
  }
}

const decimalsBehindPoint = /^\s*[+-]?\d{1,3}\.[6-9]\d\s*$/;
const fewDecimals = /^\s*[+-]?\d{1,3}\.\d\d?\s*$/;

const raceTime = /^\s*\d{1,3}:\d\d[.,]\d{1,3}\s*$/;
/** Beside such times, this is an amount or a length: who writes 1:02.45 doesn't write 75.30 for seconds. */
const aboveMinute = /^\s*-?(?:[6-9]\d|\d{3,})[.,]\d/;
/** What is one beside such times. Whole numbers may count anything. */
const shortRaceTime = /^\s*(?:\d{1,3}:\d\d|\d{1,3}[.,]\d{1,3})\s*$/;
/** A time with its seconds, and with parts of them. */
const longestMinutes = '00:00'.length;
const withSeconds = /\d:\d\d:(\d\d)(?:[.,](\d{1,3}))?/;

/** The culture is that of the reader. */
export function columnKinds(
  rows: Iterable<readonly string[]>,
  { ShortDatePattern }: CultureInfo = g_oDefaultCultureInfo,
): ReadonlyMap<number, ColumnKind> {
  const isYearFirst = /^[45]/.test(ShortDatePattern);
  const kinds = new Map<number, ColumnKind>();
  /** What the dates of a column say of their month. */
  const dated = new Map<number, Set<0 | 1 | 2>>();
  const withAmounts = new Set<number>();
  const withOtherAmounts = new Set<number>();
  const withCode = new Set<number>();
  const decimals: Decimals[] = [];
  const kindOf = (column: number): ColumnKind => {
    const kind = kinds.get(column) ?? {};
    kinds.set(column, kind);
    return kind;
  };
  for (const fields of rows)
    for (let column = 0; column < fields.length; column++) {
      const field = withLatinDigits(fields[column]!);
      decimals[column] ??= new Decimals();
      if (!decimals[column].isMixed) decimals[column].add(field);
      if (field.charCodeAt(0) === 0x30 && leadingZero.test(field)) {
        const kind = kindOf(column);
        kind.digits = Math.min(kind.digits ?? field.length, field.length);
      }
      if (version.test(field)) kindOf(column).hasVersions = true;
      if (field.charCodeAt(field.length - 3) === point && decimalsBehindPoint.test(field))
        kindOf(column).hasPoints = true;
      const mayHavePoints = field.charCodeAt(4) === point || field.charCodeAt(2) === point;
      if (mayHavePoints && codeOfGoods.test(field)) {
        if (withCode.has(column)) kindOf(column).hasGoods = true;
        withCode.add(column);
      }
      if (!withOtherAmounts.has(column) && otherAmount.test(field)) withOtherAmounts.add(column);
      const isBeforeYear = isSignOfDate(field.charCodeAt(field.length - yearLength - 1));
      if (isBeforeYear && Number(numberInYear.exec(field)?.[1]) > 12) kindOf(column).hasNumbersInYear = true;
      if (field.length > longestMinutes && Number(withSeconds.exec(field)?.[1]) > 0) kindOf(column).hasSeconds = true;
      if (field.length > longestMinutes && raceTime.test(field)) kindOf(column).hasRaceTimes = true;
      if (!withAmounts.has(column) && aboveMinute.test(field)) withAmounts.add(column);
      if (!isSignOfDate(field.charCodeAt(1)) && !isSignOfDate(field.charCodeAt(2))) continue;
      const date = dateInFigures.exec(field);
      const months = date && monthsIn(date, isYearFirst);
      if (!months) continue;
      const said = dated.get(column) ?? new Set();
      dated.set(column, said);
      if (months.length < 2) said.add(months[0] ?? 0);
    }
  for (const column of withAmounts) if (kinds.get(column)?.hasRaceTimes) kindOf(column).hasRaceTimes = false;
  for (const column of withOtherAmounts) if (kinds.get(column)?.hasGoods) kindOf(column).hasGoods = false;
  for (const [column, { format }] of decimals.entries()) if (format) kindOf(column).format = format;
  const all = new Set([...dated.values()].flatMap((said) => [...said].filter((month) => month > 0)));
  for (const [column, said] of dated) {
    const [month] = said.has(0) ? [0 as const] : said.size > 0 ? said : all;
    // Where dates are written in both ways, nothing tells of the others.
    if (month !== undefined && (month === 0 || (said.size || all.size) === 1)) kindOf(column).month = month;
  }
  return kinds;
}

const plainNumber = /^-?(?:0|[1-9]\d{0,14})(\.\d+)?$/;

/** The number in most fields of long files, which need no look at dates, currencies and codes; null for any other field. */
export function plainValue(
  field: string,
  { NumberDecimalSeparator }: CultureInfo,
  { digits = Number.POSITIVE_INFINITY, hasRaceTimes, hasGoods }: ColumnKind = {},
): number | null {
  const plain = hasRaceTimes || hasGoods ? null : plainNumber.exec(field);
  const isNumber = plain && (plain[1] ? NumberDecimalSeparator === '.' : field.length < digits);
  return isNumber ? Number(field) : null;
}

/** A date as everybody reads it, where it shows its month, or its column does. A short year may stand at either end. */
const withKnownMonth = (field: string, ofColumn: ColumnKind['month']): string =>
  field.replace(dateInFigures, (date, first: string, _sign, second: string, year: string) => {
    const own = Number(first) > 12 ? 2 : Number(second) > 12 ? 1 : ofColumn;
    const month = year.length === 4 ? own : ofColumn;
    return month ? [wholeYear(year), ...(month === 1 ? [first, second] : [second, first])].join('-') : date;
  });

/** Whether the other fields of its column say that a field is a code, though it may be read as a number or a day. */
const isCodeOfColumn = (
  field: string,
  { digits, month, hasVersions, hasGoods, hasNumbersInYear }: ColumnKind,
): boolean =>
  (hasNumbersInYear === true && numberInYear.test(field)) ||
  (hasGoods === true && mayBeOfGoods.test(field)) ||
  (digits !== undefined && field.length >= digits && !/\D/.test(field)) ||
  (month === 0 && dateInFigures.test(field)) ||
  (hasVersions === true && versionOrDay.test(field));

/** The number that a field holds, and its format; null for a text. */
export function importedValue(
  written: string,
  culture: CultureInfo,
  column: ColumnKind = {},
  shown?: NumberKind,
): ParsedText | null {
  const field = withLatinDigits(written);
  if (isCodeOfColumn(field, column)) return null;
  let own = field.trim();
  if (column.hasRaceTimes && shortRaceTime.test(field)) own = withMinutes(field);
  else if (column.hasPoints && fewDecimals.test(field)) own = own.replace('.', culture.NumberDecimalSeparator);
  const text = own.replace(timeBehindDay, '$1 ').replace(minusBehind, '-$1');
  const parsed = readEntry(withKnownMonth(text, column.month), shown, culture);
  if (!parsed || !isMeant(parsed, field)) return null;
  // A cell with a format of its own keeps that.
  const isOfColumn = shown === undefined && parsed.format === 'General' && wholeOrDecimal.test(field);
  return { ...parsed, format: (isOfColumn && column.format) || formatWithSeconds(parsed, field, column) };
}

/**
 * What was measured stands in its cell as precisely as in the text. Of what is typed, cells leave out the seconds beside a day, and
 * the hours beside parts of a second.
 */
function formatWithSeconds({ format, value, bDate, bTime }: ParsedText, field: string, column: ColumnKind): string {
  const [, seconds, parts] = (bTime && withSeconds.exec(field)) || [];
  if (!seconds || !(parts || (bDate && column.hasSeconds))) return format;
  const hours = bDate ? format : value < 1 ? 'h:mm' : '[h]:mm';
  return `${hours}:ss${parts ? `.${'0'.repeat(parts.length)}` : ''}`;
}

/** Texts that only look like a number, a day or a time stay what they are. */
function isMeant({ bDate, bTime, format }: ParsedText, field: string): boolean {
  if (bDate) return wholeDate.test(field) && !endsInFigure.test(field);
  if (bTime) return !house.test(field) && !endsInFigure.test(field);
  return !code.test(field.trim()) && !(format === wholeThousands && looseGroups.test(field));
}

/** Spreadsheets write logical values so; in small letters, programs may mean others. */
export const importedLogical = (field: string): boolean | null =>
  field === 'TRUE' ? true : field === 'FALSE' ? false : null;

/** Texts that were to stay texts elsewhere are formulas in files: ="007". */
export const importedText = (field: string): string => /^="([^"]*)"$/.exec(field)?.[1] ?? field;
