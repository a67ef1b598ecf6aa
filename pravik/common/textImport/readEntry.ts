import { g_oDefaultCultureInfo } from '../numbers/culture.ts';
import { type CultureInfo, g_aCultureInfos } from '../numbers/cultureTable.ts';
import { g_oFormatParser, type ParsedText } from '../numbers/FormatParser.ts';
import { oNumFormatCache } from '../numbers/formatCache.ts';
import { withLatinDigits } from '../numbers/latinDigits.ts';
import { isSymbolFirst } from '../numbers/standardFormats.ts';
import { readYear, withColons, withMinutes } from '../numbers/typedDates.ts';
import { isEastAsian } from '../text/scripts.ts';
import { currencyCodes, currencyIn, otherSign, separatorsIn } from './guessSeparators.ts';

// What a text means as a number, an amount, a percentage, a day or a time, wherever it comes from.

/** What numbers are shown as. The times of a race have no hours. */
export type NumberKind = 'number' | 'date' | 'time' | 'race';

export function kindOfFormat(code: string): NumberKind {
  const format = oNumFormatCache.get(code);
  if (format.isDateFormat()) return 'date';
  if (!format.isTimeFormat()) return 'number';
  return format.isWithoutHours() ? 'race' : 'time';
}

/** With all its figures: programs write 0001 where they have no date. */
export const wholeYear = (text: string): string => String(readYear(text)).padStart(4, '0');

const dottedDay = /^(\d{1,2})\.(\d{1,2})\.(\d{4})(?=\s|$)/;
const shortDottedDay = /^(\d\d)\.(\d\d)\.(\d\d)(?=\s|$)/;

/** With dots, the day comes first in every country. Where decimals have a comma, a year may be short. */
function withYearFirst(text: string, { NumberDecimalSeparator }: CultureInfo): string {
  const [found, day, month, year] =
    dottedDay.exec(text) ?? (NumberDecimalSeparator === ',' ? shortDottedDay.exec(text) : null) ?? [];
  return found ? `${wholeYear(year!)}-${month}-${day}${text.slice(found.length)}` : text;
}

/** As Korean offices write days. The last dot tells one from a version such as 2027.1.2. */
const officialDay = /^(\d{4})\. ?(\d{1,2})\. ?(\d{1,2})\.$/;

function readOfficialDay(text: string, culture: CultureInfo): ParsedText | null {
  const figures = officialDay.exec(text)?.slice(1);
  const read = figures ? g_oFormatParser.parse(figures.join('-'), culture) : null;
  return read && { ...read, format: text.includes(' ') ? 'yyyy\\. m\\. d\\.' : 'yyyy\\.m\\.d\\.' };
}

const hoursAndMinutes = /^([+-]?\d{1,3})[.,]([0-5]\d)$/;
const dayAndMonth = /^(?:0?[1-9]|[12]\d|3[01])\.(?:0?[1-9]|1[0-2])$/;

/** An entry among days or times, which may be written like a number. */
function withClearSigns(entry: string, kind: NumberKind | undefined, culture: CultureInfo): string {
  if (kind === 'race') return withMinutes(withColons(entry, culture));
  if (kind === 'time') return withColons(entry.replace(hoursAndMinutes, '$1:$2'), culture);
  return kind === 'date' && culture.DateSeparator === '.' ? entry.replace(dayAndMonth, '$&.') : entry;
}

const digits = /[.,]?\d(?:.*\d)?/s;
const oneSign = /^\d*([.,])\d+(?:e[+-]?\d+)?$/i;
const thousandOrFraction = /^[1-9]\d{0,2}[.,]\d{3}$/;

/**
 * Whether a number may have a comma behind its thousands as all English has them, though its reader's country writes decimals so: South
 * Africa.
 */
export const mayHaveThousands = (
  number: string,
  { Name, NumberDecimalSeparator }: CultureInfo = g_oDefaultCultureInfo,
): boolean =>
  NumberDecimalSeparator === ',' &&
  Name.startsWith('en') &&
  number.includes(',') &&
  thousandOrFraction.test(number.trim().replace(/^[-+]/, ''));

/** The price of a litre, as people write it where it has three decimals. */
const toTheThousandth = /^\D*[$£¥]\s?\d+\.|,\d+\s?€\D*$/;

/**
 * The sign for decimals in an amount of money that has only one sign, and three digits behind it: most such amounts are thousands.
 * People read their own currency as they write it.
 */
function decimalOfMoney(text: string, currency: string, sign: string, culture: CultureInfo): string {
  if (sign === culture.NumberGroupSeparator) return otherSign(sign);
  const home = g_aCultureInfos[culture.LCID];
  const isFirst = text.indexOf(currency) < text.search(/\d/);
  // Many countries have euros and dollars, and some write them otherwise. Letters such as "kr" are from here.
  const isOwn = home?.CurrencySymbol === currency && (isSymbolFirst(home) === isFirst || !currencyIn(currency));
  const hasThousands = mayHaveThousands(digits.exec(text)![0], home ?? culture);
  if (isOwn && !hasThousands) return home.NumberDecimalSeparator;
  return toTheThousandth.test(text) ? sign : otherSign(sign);
}

const hasLetter = /\p{L}/u;
const hasCentsOrThousands = /[.,]\d\d\D*$|,\d{3}\D*$/;
/**
 * Whether an amount has the currency of its reader in letters, and no others: "EUR 12" has no rands, whose letter is R. That of
 * Brazil has a sign of others in it: R$. Rooms and parts have numbers such as R1.2: with one letter, an amount has its cents,
 * or thousands.
 */
const hasOwnLetters = (text: string, { CurrencySymbol }: CultureInfo): boolean =>
  hasLetter.test(CurrencySymbol) &&
  text.includes(CurrencySymbol) &&
  !hasLetter.test(text.replace(CurrencySymbol, '')) &&
  (CurrencySymbol.length > 1 || hasCentsOrThousands.test(text));

/** The culture with the signs that a number is written with. An amount is no day: it has the sign for decimals that it shows. */
function withSignsOf(text: string, culture: CultureInfo, isAmount: boolean): CultureInfo {
  const number = digits.exec(text)?.[0] ?? '';
  const currency = hasOwnLetters(text, culture) ? culture.CurrencySymbol : currencyIn(text);
  const sign = oneSign.exec(number)?.[1];
  let shown = separatorsIn(number);
  // Parts have numbers such as 102.030.040.
  if (!isAmount && shown?.group === '.' && !number.includes(',')) shown = null;
  if (isAmount && sign) {
    const isUnclear = thousandOrFraction.test(number);
    if (isUnclear && !currency) return culture;
    const decimal = isUnclear ? decimalOfMoney(text, currency, sign, culture) : sign;
    shown = { decimal, group: otherSign(decimal) };
  }
  if (!shown) return culture;
  return { ...culture, NumberDecimalSeparator: shown.decimal, NumberGroupSeparator: shown.group };
}

/** Drawings and pallets have numbers such as CAD-12 and EUR1: letters that begin an amount stand apart, or it has a separator. */
const lettersBeside = (letters: string): RegExp =>
  new RegExp(
    String.raw`^[-+\u2212\u2013(\s]*(${letters})(?:\s[-+\u2212\u2013\s]*|[-+\u2212\u2013]?(?=\d[\d.,'’]*[.,]\d\d\d?$))(?!0\d)\d|\d\)?\s?(${letters})\)?$`,
  );
const currencyBeside = lettersBeside(currencyCodes);
/** How banks, and people, write the currency of their country, by its sign. Abroad, some are words. */
const homeCodes: ReadonlyMap<string, RegExp> = new Map(
  Object.entries({
    Ksh: String.raw`KES|K[Ss]hs?\.?`,
    R: 'ZAR',
    R$: 'BRL',
    RM: 'MYR',
    Rp: 'IDR',
    TSh: 'TZS',
    USh: 'UGX',
    '₦': 'NGN',
    '₱': 'PHP',
    '₹': 'INR',
    '₺': 'TRY',
    '৳': 'BDT',
    '฿': 'THB',
  }).map(([sign, letters]) => [sign, lettersBeside(letters)]),
);
const currencySign = /\p{Sc}/u;
/** How people write the currency of their own country in place of its sign, or of their language. Abroad, "2 TL" may be spoons. */
const homeLetters: Readonly<Record<string, RegExp | undefined>> = {
  '₺': /\d\)?\s?(TL)\)?$/,
  '₽': /\d\)?\s?(руб\.?)\)?$/,
  '₩': /\d\)?\s?(원)\)?$/,
  '¥': /\d\)?\s?([円元])\)?$/,
  zh: /\d\)?\s?(元)\)?$/,
  CHF: /\d\)?\s?(S?[Ff]r\.?)\)?$|^[-+\u2212\u2013(\s]*(S?Fr(?:\.|(?=\s|\d[\d.,'’]*[.,]\d\d$)))[-+\u2212\u2013\s]*\d/,
};
/** With a day or an hour, "Fr." is a Friday: "Fr. 12", "Fr 12.", "Fr. 12.5", "Fr. 08.00". */
const friday = /^Fr\.?\s?(?:0\d.*|(?:[12]?\d|3[01])(?:\.\d?)?)$/;
/** Where the letters of a currency stand, by `CurrencyNegativePattern`: apart from the number, or as in "1,200円". */
const [lettersBehind, lettersBefore, lettersJoined] = [8, 9, 5];

/** Letters that people write for a sign that few keyboards have. */
const lettersFor: Readonly<Record<string, string | undefined>> = { '₹': 'Rs', '₫': 'đ' };
const lettersFirst = /^([-+\u2212\u2013(\s]*)(\p{L}{1,3})(\.?\s?)(?=[-+\u2212\u2013(]?\d)/u;
const lettersLast = /(?<=\d\)?\s?)(\p{L}{1,3})\.?(?=\)?$)/u;

/**
 * An amount with the currency of its country as the formats have it: people write "Rp. 50.000", "rp 50.000", "Rs. 500" and "50 Kr."
 * as well. Parts have numbers such as RP12. What has capitals alone is something else in small letters: 12 km in Bosnia, and "Rm 12"
 * in Malaysia.
 */
function withHomeCurrency(text: string, culture: CultureInfo): string {
  const { CurrencySymbol: symbol } = culture;
  const letters = lettersFor[symbol] ?? symbol.replace(/\.$/, '');
  if (!/^\p{L}+$/u.test(letters) || letters === letters.toUpperCase()) return text;
  if (!isSymbolFirst(culture))
    return text.replace(lettersLast, (found, own: string) =>
      own === letters || own === letters[0]!.toUpperCase() + letters.slice(1) ? symbol : found,
    );
  return text.replace(lettersFirst, (found, before: string, own: string, gap: string) => {
    const isOwn = own.toLowerCase() === letters.toLowerCase() && (gap !== '' || own !== own.toUpperCase());
    return isOwn ? before + symbol : found;
  });
}

/** The currency of an amount, which may be another than its reader's, and where its letters stand; null where it has none. */
function currencyOf(text: string, culture: CultureInfo, isNumber: boolean): Partial<CultureInfo> | null {
  if (hasOwnLetters(text, culture)) return {};
  const mayBeHome = isNumber || !friday.test(text);
  const home = mayBeHome && (homeLetters[culture.CurrencySymbol] ?? homeLetters[culture.Name.slice(0, 2)])?.exec(text);
  const [, homeBehind, homeBefore] = home || [];
  const [, before = homeBefore, behind = homeBehind] =
    currencyBeside.exec(text) ?? homeCodes.get(culture.CurrencySymbol)?.exec(text) ?? [];
  const letters = before ?? behind;
  if (letters) {
    const behindNumber = isEastAsian(letters.codePointAt(0)!) ? lettersJoined : lettersBehind;
    return { CurrencySymbol: letters, CurrencyNegativePattern: before ? lettersBefore : behindNumber };
  }
  const sign = currencySign.exec(text)?.[0];
  return sign ? { CurrencySymbol: sign } : null;
}

const codeWithLetters = /\p{L}\D*0\d+$|^\p{L}-\d+$/u;
const letterBehind = /\d\s?\p{L}$/u;
/**
 * Rooms and parts have numbers such as R-12 and R007. Where a currency of one letter stands before its amounts, as in Honduras,
 * "40 L" are litres.
 */
const isCodeOrMeasure = (text: string, culture: CultureInfo): boolean =>
  codeWithLetters.test(text) ||
  (letterBehind.test(text) && text.endsWith(culture.CurrencySymbol) && isSymbolFirst(culture));

const hasFigure = /\p{Nd}/u;
const noCents = /(?<=(?<!\.\d?)\d([.,]))[-\u2013\u2014]{1,2}(?=\D*$)/;
/** Where people pay with rupees or shillings, "500/-" and "500/=" have no smaller coins. */
const noCoins = /(?<=\d)\/[-=](?=\)?$)/;
const hasNoCoins = /^(?:Rs|[KTU][Ss]h|₹|৳)$/;
/**
 * Prices have a dash in place of cents that are none: "CHF 50.–". Behind a point, it is one only with a currency, or where days
 * have dots: elsewhere people number their lists so.
 */
const withCents = (entry: string, culture: CultureInfo): string =>
  (hasNoCoins.test(culture.CurrencySymbol) ? entry.replace(noCoins, '') : entry).replace(
    noCents,
    (dash: string, sign: string) => (sign === ',' || culture.DateSeparator === '.' || currencyIn(entry) ? '00' : dash),
  );

/**
 * Reads an entry as the culture writes it; null for a text. Besides,
 * - a day with dots and its whole year is one in every culture, as is "2027. 1. 2.",
 * - so is a number such as 1,234.50, whose signs leave no doubt,
 * - "12.5" is no day in May among numbers, with a currency or with a percent sign,
 * - "R-12", "R007" and "40 L" are amounts only among numbers,
 * - among times, 7.30 is half past seven,
 * - among those of a race, 59.87 are seconds, and 1:30 has minutes,
 * - and among days, 24.12 is one where days have dots, though decimals may have them, too.
 * Where no kind is known, what can be a day is one.
 */
export function readEntry(
  typed: string,
  kind?: NumberKind,
  culture: CultureInfo = g_oDefaultCultureInfo,
): ParsedText | null {
  if (!hasFigure.test(typed)) return null;
  const entry = withClearSigns(withLatinDigits(typed.trim()), kind, culture);
  const text = withHomeCurrency(withCents(entry, culture), culture);
  const currency = currencyOf(text, culture, kind === 'number');
  const isAmount = kind === 'number' || text !== entry || text.includes('%') || currency !== null;
  const read = g_oFormatParser.parse(text, { ...withSignsOf(text, culture, isAmount), ...currency });
  if (read) return read.bCurrency && kind !== 'number' && isCodeOrMeasure(text, culture) ? null : read;
  const day = withYearFirst(text, culture);
  return day === text ? readOfficialDay(text, culture) : g_oFormatParser.parse(day, culture);
}
