import { systemLongDate } from './calendars.ts';
import { c_oKweNumFormatType } from './constants.ts';
import { g_oDefaultCultureInfo, getShortDateFormat, getShortDateFormat2, getShortDateMonthFormat } from './culture.ts';
import { type CultureInfo, g_aCultureInfos } from './cultureTable.ts';
import { eastAsianFormats } from './eastAsianFormats.ts';
import type { kwe_CFormatCellsInfo } from './kwe_CFormatCellsInfo.ts';
import { thaiFormats } from './thaiFormats.ts';

// The codes that the interface offers, as users of a culture expect them.

export const interfaceFormatPercent = '0.00%';
export const interfaceFormatScientific = '0.00E+00';

const decimals = (count: number) => (count > 0 ? `.${'0'.repeat(count)}` : '');

/** A plain number code: digits, grouped or not, and `fraction` decimal places. */
export function getNumberFormatSimple(isGrouped: boolean, fraction: number): string {
  return (isGrouped ? '#,##0' : '0') + decimals(fraction);
}

/** A number code whose negative section stands in parentheses or behind a sign, as the culture has it. */
export function getNumberFormat(
  culture: CultureInfo | null,
  isGrouped: boolean,
  fraction: number,
  isRed: boolean,
): string {
  const { CurrencyNegativePattern } = culture ?? g_oDefaultCultureInfo;
  const code = getNumberFormatSimple(isGrouped, fraction);
  const red = isRed ? '[Red]' : '';
  if ([0, 4, 14, 15].includes(CurrencyNegativePattern)) return `${code}_);${red}\\(${code}\\)`;
  return `${code}_ ;${red}\\-${code}\\ `;
}

/** The culture's currency symbol as code; with `isBound`, bound to the culture. */
export function getLocaleFormat(culture: CultureInfo, isBound: boolean): string {
  return isBound
    ? `[$${culture.CurrencySymbol}-${culture.LCID.toString(16).toUpperCase()}]`
    : `"${culture.CurrencySymbol}"`;
}

/** A currency symbol of the user's choice as code. */
export function getCurrencyCustomFormat(symbol: string): string {
  return `[$${symbol}]`;
}

const patternsWithSymbolFirst = [0, 1, 14];
const patternsWithSpacedSymbolFirst = [2, 3, 9, 10, 11, 12];
const patternsWithSpacedSymbolLast = [8, 13];

/** An amount, with the symbol or with room for it; red negatives show no sign. */
export function getCurrencyFormatSimple2(
  culture: CultureInfo | null,
  fraction: number,
  withCurrency: boolean,
  currencySymbol: string | null,
  isRed: boolean,
): string {
  const info = culture ?? g_oDefaultCultureInfo;
  const number = getNumberFormatSimple(true, fraction);
  let before = '';
  let spacedBefore = '';
  let after = Array.from(info.CurrencySymbol, (character) => `_${character}`).join('');
  if (withCurrency && currencySymbol) {
    after = getCurrencyCustomFormat(currencySymbol);
    before = `${after}\\ `;
    spacedBefore = before;
  } else if (withCurrency) {
    after = getLocaleFormat(info, true);
    before = after;
    spacedBefore = `${after}\\ `;
  }
  const pattern = info.CurrencyNegativePattern;
  let code = number + after;
  if (patternsWithSymbolFirst.includes(pattern)) code = before + number;
  else if (patternsWithSpacedSymbolFirst.includes(pattern)) code = spacedBefore + number;
  else if (patternsWithSpacedSymbolLast.includes(pattern)) code = `${number}\\ ${after}`;
  return isRed ? `${code};[Red]${code}` : code;
}

/** Where symbol, sign and blank stand in negative amounts, by `CurrencyNegativePattern`. */
const negativePatterns = '($n)|-$n|$-n|$n-|(n$)|-n$|n-$|n$-|-n $|-$ n|n $-|$ n-|$ -n|n- $|($ n)|(n $)'.split('|');

const negativePattern = ({ CurrencyNegativePattern: pattern }: CultureInfo): string =>
  negativePatterns[pattern] ?? negativePatterns[1]!;
/** Whether a culture writes the currency before the number. */
export function isSymbolFirst(culture: CultureInfo): boolean {
  const pattern = negativePattern(culture);
  return pattern.indexOf('$') < pattern.indexOf('n');
}

/** An amount whose negative section is written as the culture has it. */
function getCurrencyFormat(culture: CultureInfo, fraction: number, symbol: string, isRed: boolean): string {
  const number = getNumberFormatSimple(true, fraction);
  const pattern = negativePattern(culture);
  const write = (text: string) =>
    Array.from(text, (mark) => (mark === '$' ? symbol : mark === 'n' ? number : `\\${mark}`)).join('');
  const isBracketed = pattern[0] === '(';
  // Where only the sign parts the symbol from the number, a blank does without it.
  const plain = pattern === '$-n' || pattern === '$n-' ? '$ n' : pattern.replace(/[()-]/g, '').trim();
  const positive = write(plain) + (isBracketed ? '_)' : '_ ');
  return `${positive};${isRed ? '[Red]' : ''}${write(pattern)}${isBracketed ? '' : '\\ '}`;
}

/** An amount whose symbol and digits stand in line down a column. */
function getAccountingFormat(culture: CultureInfo, fraction: number, symbol: string): string {
  const number = getNumberFormatSimple(true, fraction);
  const pattern = negativePattern(culture);
  const isBracketed = pattern[0] === '(';
  const isFirst = isSymbolFirst(culture);
  const [open, close] = isBracketed ? ['_(', '_)'] : ['_-', '_-'];
  const before = isFirst ? symbol : '';
  const after = isFirst || !symbol ? '' : `\\ ${symbol}`;
  const line = (start: string, shown: string, end: string) => `${start}${before}* ${shown}${after}${end}`;
  return [
    line(open, number, close),
    isBracketed ? line(open, `\\(${number}`, '\\)') : line('\\-', number, close),
    line(open, `"-"${'?'.repeat(fraction)}`, close),
    `${open}@${close}`,
  ].join(';');
}

/** Dates of another culture keep its separator, whoever reads them. */
function ownSeparators(code: string, { LCID, DateSeparator }: CultureInfo): string {
  if (LCID === g_oDefaultCultureInfo.LCID) return code;
  return code.replaceAll('/', Array.from(DateSeparator, (mark) => `\\${mark}`).join(''));
}

function getDateFormats(culture: CultureInfo): string[] {
  const locale = `[$-${culture.LCID.toString(16).toUpperCase()}]`;
  const shortest = ownSeparators(getShortDateFormat2(1, 1, 2, culture), culture);
  return [
    ownSeparators(getShortDateFormat(culture), culture),
    getLongDateFormat(culture),
    'yyyy\\-mm\\-dd;@',
    `${ownSeparators(getShortDateFormat2(1, 1, 0, culture), culture)};@`,
    `${shortest};@`,
    `${ownSeparators(getShortDateFormat2(2, 2, 2, culture), culture)};@`,
    ...[
      getShortDateMonthFormat(true, false, culture),
      getShortDateMonthFormat(true, true, culture),
      getShortDateMonthFormat(false, true, culture),
      'mmmm\\ yyyy',
      getFullDatePattern(culture),
      `${shortest}\\ h:mm\\ AM/PM`,
    ].map((code) => `${locale}${code};@`),
    `${shortest}\\ h:mm;@`,
  ];
}

/** The full date without the day of the week and what joins it to the rest. */
export const getFullDatePattern = ({ LongDatePattern }: CultureInfo): string =>
  LongDatePattern.replace(/^dddd(?:"[^"]*"|[\s,])*|(?:"،"|[\s,])*dddd$/, '');

/** The full date; of the current culture, one that follows the culture of whoever reads it. */
function getLongDateFormat({ LCID, LongDatePattern }: CultureInfo): string {
  return `[$-${(LCID === g_oDefaultCultureInfo.LCID ? systemLongDate : LCID).toString(16).toUpperCase()}]${LongDatePattern}`;
}

function getTimeFormats(culture: CultureInfo): string[] {
  const locale = `[$-${culture.LCID.toString(16).toUpperCase()}]`;
  return [
    'h:mm;@',
    `${locale}h:mm\\ AM/PM;@`,
    'h:mm:ss;@',
    `${locale}h:mm:ss\\ AM/PM;@`,
    'mm:ss.0;@',
    '[h]:mm:ss;@',
    `${ownSeparators(getShortDateFormat2(1, 1, 2, culture), culture)}\\ h:mm;@`,
  ];
}

const fractionFormats = ['?/?', '??/??', '???/???', '?/2', '?/4', '?/8', '??/16', '?/10', '??/100'].map(
  (fraction) => `# ${fraction}`,
);

/** The codes of a category, the usual one first. */
export function getFormatCells(info: kwe_CFormatCellsInfo): string[] {
  const types = c_oKweNumFormatType;
  const symbol = info.kwe_getSymbol();
  const named = typeof symbol === 'number' ? g_aCultureInfos[symbol] : undefined;
  const culture = named ?? g_oDefaultCultureInfo;
  const places = info.kwe_getDecimalPlaces();
  const ownSymbol = info.kwe_getCurrencySymbol();
  const hasSymbol = Boolean(ownSymbol || named);
  const symbolCode = ownSymbol ? getCurrencyCustomFormat(ownSymbol) : hasSymbol ? getLocaleFormat(culture, true) : '';
  switch (info.kwe_getType()) {
    case types.General:
      return ['General'];
    case types.Text:
      return ['@'];
    case types.Percent:
      return [`0${decimals(places)}%`];
    case types.Scientific:
      return [`0${decimals(places)}E+00`];
    case types.Fraction:
      return [...fractionFormats];
    case types.Number: {
      const isGrouped = info.kwe_getSeparator();
      const plain = getNumberFormatSimple(isGrouped, places);
      return [
        plain,
        `${plain};[Red]${plain}`,
        getNumberFormat(culture, isGrouped, places, false),
        getNumberFormat(culture, isGrouped, places, true),
      ];
    }
    case types.Currency:
      return [
        getCurrencyFormatSimple2(culture, places, hasSymbol, ownSymbol, false),
        getCurrencyFormatSimple2(culture, places, hasSymbol, ownSymbol, true),
        getCurrencyFormat(culture, places, symbolCode, false),
        getCurrencyFormat(culture, places, symbolCode, true),
      ];
    case types.Accounting:
      return [getAccountingFormat(culture, places, symbolCode)];
    case types.Date:
      return getDateFormats(culture);
    case types.LongDate:
      return [getLongDateFormat(culture)];
    case types.Time:
      return getTimeFormats(culture);
    case types.Custom:
      return getCustomFormats(culture);
  }
}

function getCustomFormats(culture: CultureInfo): string[] {
  const currency = getLocaleFormat(culture, false);
  return [
    ...['General', '0', '0.00', '#,##0', '#,##0.00'],
    ...[0, 2].flatMap((places) => [false, true].map((isRed) => getNumberFormat(culture, true, places, isRed))),
    ...[0, 2].flatMap((places) => [false, true].map((isRed) => getCurrencyFormat(culture, places, currency, isRed))),
    ...['0%', '0.00%', '0.00E+00', '##0.0E+0', '# ?/?', '# ??/??'],
    ...[getShortDateFormat(culture), 'd-mmm-yy', 'd-mmm', 'mmm-yy', 'h:mm AM/PM', 'h:mm:ss AM/PM', 'h:mm', 'h:mm:ss'],
    ...[`${getShortDateFormat(culture)} h:mm`, 'mm:ss', 'mm:ss.0', '@', '[h]:mm:ss'],
    ...[0, 2].map((places) => getAccountingFormat(culture, places, currency)),
  ];
}

/** The built-in identifiers of dates that programs call by a name in their pages and clipboards. */
export const namedDates: ReadonlyMap<string, number> = new Map([
  ['Short Date', 14],
  ['General Date', 22],
]);

/** The codes of the built-in identifiers that look different from culture to culture. */
const formatsById: Readonly<Record<number, (culture: CultureInfo) => string>> = {
  5: (culture) => getCurrencyFormat(culture, 0, getLocaleFormat(culture, false), false),
  6: (culture) => getCurrencyFormat(culture, 0, getLocaleFormat(culture, false), true),
  7: (culture) => getCurrencyFormat(culture, 2, getLocaleFormat(culture, false), false),
  8: (culture) => getCurrencyFormat(culture, 2, getLocaleFormat(culture, false), true),
  14: (culture) => getShortDateFormat(culture),
  22: (culture) => `${getShortDateFormat(culture)} h:mm`,
  37: (culture) => getNumberFormat(culture, true, 0, false),
  38: (culture) => getNumberFormat(culture, true, 0, true),
  39: (culture) => getNumberFormat(culture, true, 2, false),
  40: (culture) => getNumberFormat(culture, true, 2, true),
  41: (culture) => getAccountingFormat(culture, 0, ''),
  42: (culture) => getAccountingFormat(culture, 0, getLocaleFormat(culture, false)),
  43: (culture) => getAccountingFormat(culture, 2, ''),
  44: (culture) => getAccountingFormat(culture, 2, getLocaleFormat(culture, false)),
  ...eastAsianFormats,
  ...thaiFormats,
};

export function canGetFormatByStandardId(id: number): boolean {
  return id in formatsById;
}

export function getFormatByStandardId(id: number, culture: CultureInfo = g_oDefaultCultureInfo): string | null {
  return formatsById[id]?.(culture) ?? null;
}
