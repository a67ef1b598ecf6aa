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
 * Whether a number may have a comma behind its thousands, as all English has them, though decimals have it in South Africa and
 * Indonesia. Who has chosen that sign himself means decimals.
 */
export const mayHaveThousands = (
  number: string,
  { Name, NumberDecimalSeparator }: CultureInfo = g_oDefaultCultureInfo,
): boolean =>
  /^en-(?:ID|ZA)$/.test(Name) && NumberDecimalSeparator === ',' && /^[-+]?[1-9]\d{0,2},\d{3}$/.test(number.trim());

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

/** Letters that people write for a sign that few keyboards have. */
const lettersFor: Readonly<Record<string, string | undefined>> = { '₹': 'Rs', '₫': 'đ' };
/** What else people and banks write for the currency of their country, by its sign, or of their language. Abroad, "2 TL" may be spoons. */
const homeLetters: Readonly<Record<string, string | undefined>> = {
  CHF: 'Fr fr SFr Sfr',
  Ksh: 'KES KShs Kshs',
  R: 'ZAR',
  R$: 'BRL',
  RM: 'MYR',
  Rp: 'IDR',
  TSh: 'TZS TShs Tshs',
  USh: 'UGX UShs Ushs',
  zh: '元',
  '¥': '円 元',
  '₦': 'NGN',
  '₩': '원',
  '₱': 'PHP',
  '₹': 'INR',
  '₺': 'TRY TL',
  '₽': 'руб',
  '৳': 'BDT',
  '฿': 'THB',
};

const lettersBeside =
  /^[-+\u2212\u2013(\s]*(\p{L}{2,}\.?)(\s?)[-+\u2212\u2013(\s]*(?!0\d+\)?$)\d|\d\)?\s?(\p{L}+\.?)\)?$/u;
const hasSeparator = /[.,]\d\d\d?$/;
/**
 * The letters before a number or behind it. Drawings and pallets have numbers such as CAD-12, EUR1 and EUR 012: capitals before an
 * amount stand apart, or it has a separator. One letter alone names a street or a room: Đ 5.
 */
function lettersOf(text: string): { letters: string; isBefore: boolean } | null {
  const [, before, gap, behind] = lettersBeside.exec(text) ?? [];
  if (!before) return behind ? { letters: behind, isBefore: false } : null;
  const isApart = gap || before.endsWith('.') || before !== before.toUpperCase() || hasSeparator.test(text);
  return isApart ? { letters: before, isBefore: true } : null;
}

/** People in North Macedonia number the days of a plan so, with the letters of their currency. */
const dayOfPlan = /^ден\s?\d/i;
/**
 * An amount with the currency of its country as the formats have it: people write "Rp. 50.000", "rp 50.000", "500 Rs" and "Kr. 50" as
 * well. What has capitals alone is something else in small letters: 12 km in Bosnia, and "Rm 12" in Malaysia.
 */
function withHomeCurrency(text: string, culture: CultureInfo): string {
  const { CurrencySymbol: symbol } = culture;
  const usual = lettersFor[symbol] ?? symbol.replace('.', '');
  const found = lettersOf(text)?.letters;
  if (!found || usual === usual.toUpperCase() || dayOfPlan.test(text)) return text;
  const letters = found.replace('.', '');
  const isSame = isSymbolFirst(culture)
    ? letters.toLowerCase() === usual.toLowerCase()
    : letters === usual || letters === usual[0]!.toUpperCase() + usual.slice(1);
  return isSame ? text.replace(found, symbol) : text;
}

const currencySign = /\p{Sc}/u;
/** With a day or an hour, "Fr." is a Friday: "Fr. 12", "Fr 12.", "Fr. 12.5", "Fr. 08.00". Fr-33 is a part. */
const friday = /^Fr(?:-.*|\.?\s?(?:0\d.*|(?:[12]?\d|3[01])(?:\.\d?)?))$/;
/** Where the letters of a currency stand, by `CurrencyNegativePattern`: apart from the number, or as in "1,200円". */
const [lettersBehind, lettersBefore, lettersJoined] = [8, 9, 5];

/** The currency of an amount, which may be another than its reader's, and where its letters stand; null where it has none. */
function currencyOf(text: string, culture: CultureInfo, isNumber: boolean): Partial<CultureInfo> | null {
  if (hasOwnLetters(text, culture)) return {};
  const found = lettersOf(text);
  if (!found) {
    const sign = currencySign.exec(text)?.[0];
    return sign ? { CurrencySymbol: sign } : null;
  }
  const { letters, isBefore } = found;
  const home = homeLetters[culture.CurrencySymbol] ?? homeLetters[culture.Name.slice(0, 2)] ?? '';
  const isHome = home.split(' ').includes(letters.replace('.', '')) && (isNumber || !friday.test(text));
  if (!isHome && !currencyCodes.split('|').includes(letters)) return null;
  const behind = isEastAsian(letters.codePointAt(0)!) ? lettersJoined : lettersBehind;
  return { CurrencySymbol: letters, CurrencyNegativePattern: isBefore ? lettersBefore : behind };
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
