import { g_oDefaultCultureInfo } from '../numbers/culture.ts';
import { type CultureInfo, g_aCultureInfos } from '../numbers/cultureTable.ts';
import { g_oFormatParser, type ParsedText } from '../numbers/FormatParser.ts';
import { isSymbolFirst } from '../numbers/standardFormats.ts';
import { readYear } from '../numbers/typedDates.ts';
import { currencyCodes, currencyIn, otherSign, type ShownSeparators, separatorsIn } from './guessSeparators.ts';
import type { kwe_CTextOptions } from './kwe_CTextOptions.ts';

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
const dottedDate = /^(\d{1,2})\.(\d{1,2})\.(\d{4}|\d\d)(?=\s|$)/;
/** With dots, the day comes first in every country. With a year of two figures, it may be a version or a chapter. */
export const withYearFirst = (field: string, hasShortYears = false): string =>
  field.replace(dottedDate, (date, day: string, month: string, year: string) =>
    year.length === 4 || hasShortYears ? `${readYear(year)}-${month}-${day}` : date,
  );

/** Many write half past seven as 7.30. */
export const withColon = (text: string): string => text.replace(/^([01]?\d|2[0-3])\.([0-5]\d)$/, '$1:$2');

/** What numbers are shown as. */
export type NumberKind = 'number' | 'date' | 'time';

/** A typed value with which others are compared: "5.3" is a day in March only among days, and "7.30" a time among times. */
export function comparedValue(typed: string, kind: NumberKind): number | undefined {
  const text = withYearFirst(typed.trim());
  if (kind === 'date') return g_oFormatParser.parse(text)?.value;
  return g_oFormatParser.parseAmount(kind === 'time' ? withColon(text) : text)?.value;
}

/** Instruments and programs write a T between the day and the time. */
const timeBehindDay = /^(\d{4}-\d\d-\d\d)T(?=\d\d:)/;
/** Programs for accounts write the minus of an amount behind it. */
const minusBehind = /^(\d[\d.,]*[.,]\d+) ?[-\u2212\u2013]$/;
const withMinusBefore = (field: string): string => field.replace(minusBehind, '-$1');
/** A date says its year: "3-4" and "MAR1" are no dates, whoever reads them. */
const wholeDate = /\d{4}|\d\D+\d+\D+\d|\d[\s./-]+\p{L}+\.?[\s./-]+\d\d(?![\d:])/u;
/** Nobody writes minutes or, behind a day, a year in one figure: these are results, parts and versions. */
const endsInFigure = /^\s*(?:\d+:|\d{1,2}([.-])\d{1,2}\1|\d\/\d{1,2}\/)\d\s*$/;
const saysYear = (field: string): boolean => wholeDate.test(field) && !endsInFigure.test(field);

const currencySign = /\p{Sc}/u;
/** Drawings and pallets have numbers such as CAD-12 and EUR1: letters that begin an amount stand apart, or it has its cents. */
const currencyBeside = new RegExp(
  String.raw`^[-+\u2212(\s]*(${currencyCodes})(?:\s[-+\u2212\s]*|[-+\u2212]?(?=\d[\d.,]*[.,]\d\d$))(?!0\d)\d|\d\)?\s?(${currencyCodes})\)?$`,
);
const leadingZero = /^0\d+$/;
/** A day in figures, with the year at its end or in two figures. */
const dateInFigures = /^(\d{1,2})([/-])(\d{1,2})\2(\d{4}|\d\d)(?=\s|$)/;
const [slash, dash] = [0x2f, 0x2d];
const isSignOfDate = (code: number): boolean => code === slash || code === dash;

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

/** What the fields of a column tell of each other. */
export interface ColumnKind {
  /**
   * Codes, such as those of towns, have so many digits: where some begin with a zero and are texts, the others are texts, too.
   * Else they would be sorted and found apart.
   */
  digits?: number;
  /**
   * Which part of dates like 1/2/2026 is the month: one that is never above 12, while the other is. A text writes all its dates
   * alike: a column of first days of months has that from the others. 0: none of them is a date. 'own': they are of both kinds, so
   * that each stands for itself.
   */
  month?: 0 | 1 | 2 | 'own';
  /** Its times are no whole minutes. */
  hasSeconds?: boolean;
  /** Its times are spans, of which some go below 0: overtime, say. */
  hasSpans?: boolean;
  /** The sign in results or versions, such as 3:2 and 1.10.2: where some are there, 3:12 is no time, and 1.10.12 no day. */
  codeSign?: string;
  /** How its amounts are written, by their currency: offers of several countries may stand in one list. Null: in several ways. */
  amounts?: Map<string, ShownSeparators | null>;
}

const [firstFigure, lastFigure] = [0x30, 0x39];
const isFigure = (code: number): boolean => code >= firstFigure && code <= lastFigure;
const isBare = (field: string): boolean =>
  isFigure(field.charCodeAt(0)) && isFigure(field.charCodeAt(field.length - 1));
/**
 * Whether a field may show how amounts are written. Most numbers of long files have one sign among their digits, and tell no more
 * than those before them.
 */
function mayTellSigns(field: string, known: string): boolean {
  const [comma, point] = [field.indexOf(','), field.indexOf('.')];
  if (comma < 0 && point < 0) return false;
  return !isBare(field) || (comma >= 0 && point >= 0) || !known.includes(field[Math.max(comma, point)]!);
}

/** Whether a number tells how others are written. Without thousands and a currency, it may be a version or a chapter. */
const isTelling = ({ group }: ShownSeparators, currency: string): boolean => group !== '' || currency !== '';

/** Three digits behind the only sign of a number, and no formula. */
const thousandOrFraction = /^[^\d=]*[1-9]\d{0,2}([.,])\d{3}\D*$/;
/** Where $950 stands beside $1,200, these are no fractions. */
const hundreds = /^\D{0,5}[1-9]\d\d\D{0,5}$/;

/** How the amounts of a column are written. */
class Amounts {
  readonly byCurrency = new Map<string, ShownSeparators | null>();
  /** The signs in numbers that don't tell how others are written, but may show that these are not all written alike. */
  private signs = '';
  /** The currencies of whole hundreds. */
  private readonly whole = new Set<string>();
  /** The sign in amounts that may be thousands, by their currency; empty where there are both. */
  private readonly unclear = new Map<string, string>();

  note(field: string): void {
    if (!isBare(field) && hundreds.test(field)) this.whole.add(currencyIn(field));
    if (!mayTellSigns(field, this.signs)) return;
    const found = separatorsIn(field);
    const currency = currencyIn(field);
    if (!found) {
      const sign = currency && thousandOrFraction.exec(field)?.[1];
      if (sign) this.unclear.set(currency, (this.unclear.get(currency) ?? sign) === sign ? sign : '');
      return;
    }
    if (!isTelling(found, currency)) {
      if (!this.signs.includes(found.decimal)) this.signs += found.decimal;
      return;
    }
    const known = this.byCurrency.get(currency);
    if (known === undefined) this.byCurrency.set(currency, found);
    else if (known?.decimal !== found.decimal) this.byCurrency.set(currency, null);
    else {
      known.group ||= found.group;
      known.hasThousandths ||= found.hasThousandths;
    }
  }
  finish(): Map<string, ShownSeparators | null> | null {
    const plain = this.byCurrency.get('');
    if (plain && this.signs && this.signs !== plain.decimal) this.byCurrency.set('', null);
    for (const [currency, group] of this.unclear)
      if (group && this.whole.has(currency) && !this.byCurrency.has(currency))
        this.byCurrency.set(currency, { decimal: otherSign(group), group, hasThousandths: false });
    return this.byCurrency.size ? this.byCurrency : null;
  }
}

/** 12.5 may be a day as well, but not among amounts. */
const shortFraction = /^\D*\d+[.,]\d{1,2}\D*$/;

/** The culture of a number: that of its text, unless it shows another itself, or others of its column and currency do. */
function cultureOfAmount(field: string, culture: CultureInfo, { amounts }: ColumnKind): CultureInfo {
  if (!amounts) return culture;
  const found = separatorsIn(field);
  const currency = currencyIn(field);
  const shown = found && isTelling(found, currency) ? found : amounts.get(currency);
  const { decimal, group, hasThousandths } = shown ?? {};
  // Three digits behind the sign for decimals may be thousands all the same: one of 1,250.00 among many like 1.250 is a slip.
  const isUnclear = !found && !hasThousandths && decimal && field.includes(decimal) && !shortFraction.test(field);
  if (!decimal || isUnclear) return culture;
  // Some countries write the same decimals, but 1.250 in place of 1 250.
  const hasOwnThousands =
    group !== otherSign(decimal) || group === culture.NumberGroupSeparator || !field.includes(group);
  if (decimal === culture.NumberDecimalSeparator && hasOwnThousands) return culture;
  return { ...culture, NumberDecimalSeparator: decimal, NumberGroupSeparator: group || otherSign(decimal) };
}

/** Whether an amount has its currency where the culture has it, and the sign that is for decimals there. */
function isWrittenAtHome(field: string, { LCID, CurrencySymbol: own }: CultureInfo, sign: string): boolean {
  const home = g_aCultureInfos[LCID];
  const at = field.indexOf(own);
  return home?.NumberDecimalSeparator === sign && at >= 0 && isSymbolFirst(home) === at < field.search(/\d/);
}

/**
 * Most money is counted in hundredths. So where the sign for decimals has three digits behind it, an amount is from a country
 * that writes its thousands so: it stays a text, unless others of its column and currency tell. Written as people here write the
 * price of a litre, it is one.
 */
export function isUnclearMoney(field: string, culture: CultureInfo, kind: ColumnKind): boolean {
  const sign = thousandOrFraction.exec(field)?.[1];
  const currency = currencyIn(field);
  if (!sign || !currency || kind.amounts?.get(currency)?.hasThousandths) return false;
  if (isWrittenAtHome(field, culture, sign)) return false;
  return sign === cultureOfAmount(field, culture, kind).NumberDecimalSeparator;
}

/** A day with a short year, or the number of a version. */
const shortDay = /^\d+([./-])\d+\1\d\d$/;

/**
 * Whether values such as 1/2/6 are slips among days, and no codes that say what the others are: versions have no slashes, and are
 * not written like 05.08.26.
 */
class Slips {
  private codes = 0;
  private days = 0;
  private padded = 0;

  addCode(): void {
    this.codes++;
  }
  addDay(field: string): void {
    this.days++;
    if (/^0|[./-]0\d[./-]/.test(field)) this.padded++;
  }
  areAll(sign: string): boolean {
    return this.codes < (sign === '/' ? this.days : this.padded);
  }
}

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
  const dated = new Set<number>();
  /** Those with times like 12:05: no result is written so, and a 7:5 among them is a slip. */
  const timed = new Set<number>();
  /** Those with times by the sign before them. */
  const [plain, signed, withPlus] = [new Set<number>(), new Set<number>(), new Set<number>()];
  const amounts: Amounts[] = [];
  const slips = new Map<number, Slips>();
  const slipsOf = (column: number): Slips => {
    const known = slips.get(column) ?? new Slips();
    slips.set(column, known);
    return known;
  };
  const kindOf = (column: number): ColumnKind => {
    const kind = kinds.get(column) ?? {};
    kinds.set(column, kind);
    return kind;
  };
  for (const fields of rows)
    for (let column = 0; column < fields.length; column++) {
      const field = fields[column]!;
      (amounts[column] ??= new Amounts()).note(field);
      if (field.charCodeAt(0) === 0x30 && leadingZero.test(field)) kindOf(column).digits ??= field.length;
      const sign = field.at(-2);
      if (sign && ':./-'.includes(sign) && endsInFigure.test(field)) {
        kindOf(column).codeSign ??= sign;
        slipsOf(column).addCode();
      } else if (shortDay.test(field)) slipsOf(column).addDay(field);
      if (sign === '0' && field.at(-3) === ':') timed.add(column);
      if (field.at(-3) === ':') (field.startsWith('+') ? withPlus : field.startsWith('-') ? signed : plain).add(column);
      if (field.length > longestMinutes && Number(withSeconds.exec(field)?.[1]) > 0) kindOf(column).hasSeconds = true;
      if (!isSignOfDate(field.charCodeAt(1)) && !isSignOfDate(field.charCodeAt(2))) continue;
      const date = dateInFigures.exec(field);
      const months = date && monthsIn(date, isYearFirst);
      if (!months) continue;
      dated.add(column);
      const [month = 0] = months;
      const known = kinds.get(column)?.month;
      if (month === 0) kindOf(column).month = month;
      else if (months.length === 1 && known !== 0) kindOf(column).month = (known ?? month) === month ? month : 'own';
    }
  for (const [column, all] of amounts.entries()) {
    const found = all.finish();
    if (found) kindOf(column).amounts = found;
  }
  for (const column of timed) if (kinds.get(column)?.codeSign === ':') delete kinds.get(column)!.codeSign;
  for (const [column, all] of slips) {
    const kind = kinds.get(column);
    if (kind?.codeSign && kind.codeSign !== ':' && all.areAll(kind.codeSign)) delete kind.codeSign;
  }
  for (const column of signed) if (plain.has(column) && !withPlus.has(column)) kindOf(column).hasSpans = true;
  const months = new Set([...dated].flatMap((column) => kinds.get(column)?.month || []));
  const [month] = months;
  if (month && months.size === 1) for (const column of dated) kindOf(column).month ??= month;
  return kinds;
}

const plainNumber = /^-?(?:0|[1-9]\d{0,14})(\.\d+)?$/;

/** The number in most fields of long files, which need no look at dates, currencies and codes; null for any other field. */
export function plainValue(field: string, culture: CultureInfo, kind: ColumnKind = {}): number | null {
  const plain = plainNumber.exec(field);
  const hasPoint = (): boolean => cultureOfAmount(field, culture, kind).NumberDecimalSeparator === '.';
  const isNumber = plain && (plain[1] ? hasPoint() : field.length !== kind.digits);
  return isNumber ? Number(field) : null;
}

/** A date that its column tells the month of, or that leaves no doubt, as everybody reads it. */
const withKnownMonth = (field: string, month: ColumnKind['month']): string =>
  month
    ? field.replace(dateInFigures, (date, first: string, _sign, second: string, year: string) => {
        if (month === 'own' && Number(first) <= 12 && Number(second) <= 12) return date;
        const isMonthFirst = month === 'own' ? Number(second) > 12 : month === 1;
        return [readYear(year), ...(isMonthFirst ? [first, second] : [second, first])].join('-');
      })
    : field;

/** A time, or a day with a short year. */
const mayBeCode = /^\d+:\d+$|^\d+([./-])\d+\1\d\d$/;

/** Whether the other fields of its column say that a field is a code, though it may be read as a number or a day. */
export const isCodeOfColumn = (field: string, { digits, month, codeSign }: ColumnKind): boolean =>
  (field.length === digits && !/\D/.test(field)) ||
  (month === 0 && dateInFigures.test(field)) ||
  (codeSign !== undefined && field.includes(codeSign) && mayBeCode.test(field));

/** Where the letters of a currency stand apart, by `CurrencyNegativePattern`. */
const [lettersBehind, lettersBefore] = [8, 9];

/** Amounts may be of another country than their reader. */
function withCurrencyOf(text: string, culture: CultureInfo): CultureInfo {
  const [, before, behind] = currencyBeside.exec(text) ?? [];
  const letters = before ?? behind;
  const CurrencySymbol = letters ?? currencySign.exec(text)?.[0] ?? culture.CurrencySymbol;
  if (CurrencySymbol === culture.CurrencySymbol) return culture;
  const own = { ...culture, CurrencySymbol };
  return letters ? { ...own, CurrencyNegativePattern: before ? lettersBefore : lettersBehind } : own;
}

/** The number that a field holds, and its format; null for a text. */
export function importedValue(field: string, ofText: CultureInfo, kind: ColumnKind = {}): ParsedText | null {
  if (!/\d/.test(field) || isCodeOfColumn(field, kind) || isUnclearMoney(field, ofText, kind)) return null;
  const culture = cultureOfAmount(field, ofText, kind);
  const hasShortYears = culture.NumberDecimalSeparator === ',';
  let text = withMinusBefore(withYearFirst(field.trim(), hasShortYears).replace(timeBehindDay, '$1 '));
  text = withKnownMonth(text, kind.month);
  const parsed = g_oFormatParser.parse(text, withCurrencyOf(text, culture));
  return parsed && isMeant(parsed, field, kind) ? { ...parsed, format: formatWithSeconds(parsed, field, kind) } : null;
}

/**
 * What was measured stands in its cell as precisely as in the text. Of what is typed, cells leave out the seconds beside a day, and
 * the hours beside parts of a second.
 */
function formatWithSeconds({ format, value, bDate, bTime }: ParsedText, field: string, kind: ColumnKind): string {
  const [, seconds, parts] = (bTime && withSeconds.exec(field)) || [];
  if (!seconds || !(parts || (bDate && kind.hasSeconds))) return format;
  const hours = bDate ? format : value < 1 ? 'h:mm' : '[h]:mm';
  return `${hours}:ss${parts ? `.${'0'.repeat(parts.length)}` : ''}`;
}

/** "+05:30" is how far a place is from Greenwich, and "12 a" a house. */
const noTime = /^\s*[+-]|^\s*\d+\s+\p{L}\s*$/u;
const belowZero = /^\s*-/;

function isMeant({ bDate, bTime }: ParsedText, field: string, { hasSpans }: ColumnKind = {}): boolean {
  if (bDate) return saysYear(field);
  if (!bTime) return !code.test(field.trim());
  return (!noTime.test(field) || (hasSpans === true && belowZero.test(field))) && !endsInFigure.test(field);
}

/** What somebody means who types a text that is a code or a score where another program has it; null for any other text. */
export function typedMeaning(field: string): 'day' | 'number' | null {
  if (!/\d/.test(field) || plainValue(field, g_oDefaultCultureInfo) !== null) return null;
  // Most others need no reading: whatever comes of them is meant.
  if (saysYear(field) && !code.test(field.trim())) return null;
  const parsed = g_oFormatParser.parse(field);
  if (!parsed || isMeant(parsed, field)) return null;
  return parsed.bDateTime ? 'day' : 'number';
}

/** Spreadsheets write logical values so; in small letters, programs may mean others. */
export const importedLogical = (field: string): boolean | null =>
  field === 'TRUE' ? true : field === 'FALSE' ? false : null;

/** Texts that were to stay texts elsewhere are formulas in files: ="007". */
export const importedText = (field: string): string => /^="([^"]*)"$/.exec(field)?.[1] ?? field;
