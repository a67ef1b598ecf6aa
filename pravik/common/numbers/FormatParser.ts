import { c_oKweNumFormatType } from './constants.ts';
import { g_oDefaultCultureInfo } from './culture.ts';
import { type CultureInfo, mainCulture } from './cultureTable.ts';
import { withLatinDigits } from './latinDigits.ts';
import {
  getCurrencyFormatSimple2,
  getNumberFormatSimple,
  interfaceFormatPercent,
  interfaceFormatScientific,
} from './standardFormats.ts';
import { parseTypedDate } from './typedDates.ts';

/** What a typed text stands for. */
export interface ParsedText {
  value: number;
  /** The format code that the text implies. */
  format: string;
  bDateTime: boolean;
  bDate: boolean;
  bTime: boolean;
  bPercent: boolean;
  bCurrency: boolean;
}

export interface SymbolCount {
  before: number;
  after: number;
  all: number;
}
type SymbolCounts = Map<string, SymbolCount>;

/** No number or date that a person types is longer; anything else is text. */
const longestEntry = 255;
const leadingSymbols = ' +-%$€£¥(';
const trailingSymbols = ' %)';
const ruble = 'р.';
/** "3.2026", where numbers and dates have the same dot: no group of digits is as long. */
const monthOfYear = /^\d{1,2}\D\d{4}$/;

const escapeRegExp = (text: string) => text.replace(/[.*+?^${}()|[\]\\/-]/g, '\\$&');

/** A currency symbol as an alternative of a pattern; "" where the other symbols cover it, for a pattern that can read
 * a text in two ways takes forever over some. */
function symbolAlternative(symbol: string, covered: string): string {
  const isCovered = symbol === ruble || Array.from(symbol).every((character) => covered.includes(character));
  return isCovered ? '' : `|${escapeRegExp(symbol)}`;
}

const isPlainDigits = (text: string) => /^\d+$/.test(text);

const grouped = /(?<!\d)\d{1,3}(?:\.\d{3})+,\d/;
/** Four parts would be the address of a computer. */
const groupedWhole = /^\D*[1-9]\d{0,2}(?:\.\d{3}){1,2}\D*$/;

/**
 * Whether dots stand between the groups of a number whose culture has blanks there. Decimals leave no doubt; without them it is so
 * where most others write dots in that language, as in Austria and Portugal.
 */
const hasDots = (text: string, { LCID }: CultureInfo): boolean =>
  grouped.test(text) || (groupedWhole.test(text) && mainCulture(LCID)?.NumberGroupSeparator === '.');

/** Signs that people type for those of their culture: Arabic ones, another apostrophe, dots where groups stand apart. */
function withOwnSigns(text: string, culture: CultureInfo): string {
  const { NumberDecimalSeparator: decimal, NumberGroupSeparator: group, CurrencySymbol: symbol } = culture;
  let own = text.replaceAll('٫', decimal).replaceAll('٬', group);
  if (group === '’' || group === "'") own = own.replace(/(\d)['’](?=\d{3})/g, `$1${group}`);
  else if (decimal === ',' && group !== '.' && hasDots(own, culture))
    own = own.replace(/(\d)\.(?=\d{3})/g, `$1${group}`);
  // Keyboards in Japan and Korea have the backslash in the place of the currency's sign, and fonts there show it as one.
  if (/^(?:ja|ko)/.test(culture.Name)) own = own.replace(/^([-+(]*)\\(?=-?\d)/, `$1${symbol}`);
  // "5 kr" for "5 kr."
  return symbol.endsWith('.') && own.endsWith(symbol.slice(0, -1)) ? `${own}.` : own;
}

/** So many percent. A division leaves noise: 0.14 % would not be the 0.0014 that people look for. */
export function hundredth(value: number): number {
  const moved = Number(`${value}e-2`);
  return Number.isNaN(moved) ? value / 100 : moved;
}

/** Reads typed text as a number or date. */
export class FormatParser {
  _numberRegexCache: Record<string, RegExp> | null = null;

  /** The pattern of numbers: symbols before, the number, symbols after. */
  _getNumberRegex(cultureInfo: CultureInfo): RegExp {
    const { NumberGroupSeparator, NumberDecimalSeparator, CurrencySymbol } = cultureInfo;
    const key = [NumberGroupSeparator, NumberDecimalSeparator, CurrencySymbol].join('|');
    this._numberRegexCache ??= {};
    let regex = this._numberRegexCache[key];
    if (!regex) {
      const group = escapeRegExp(NumberGroupSeparator);
      const point = escapeRegExp(NumberDecimalSeparator);
      const before = `(?:[${escapeRegExp(leadingSymbols)}]${symbolAlternative(CurrencySymbol, leadingSymbols)})*`;
      const after = `(?:[${escapeRegExp(trailingSymbols)}]|${escapeRegExp(ruble)}${symbolAlternative(CurrencySymbol, trailingSymbols)})*`;
      const number = `(?:\\d+(?:${group}\\d+)*(?:${point}\\d*)?)?(?:\\s*\\d+\\/\\d+)?`;
      regex = new RegExp(`^(${before})(${number})(${after})$`);
      this._numberRegexCache[key] = regex;
    }
    return regex;
  }

  isLocaleNumber(val: string, cultureInfo: CultureInfo = g_oDefaultCultureInfo): boolean {
    return this.#toPlainNumber(val, cultureInfo) !== null;
  }

  /** The value of a plain number in the culture's notation; NaN for any other text. */
  parseLocaleNumber(val: string, cultureInfo: CultureInfo = g_oDefaultCultureInfo): number {
    return Number(this.#toPlainNumber(val, cultureInfo) ?? Number.NaN);
  }

  #toPlainNumber(val: string, { NumberDecimalSeparator }: CultureInfo): string | null {
    const text = val.trim();
    const isForeign = NumberDecimalSeparator !== '.' && text.includes('.');
    const plain = text.replace(NumberDecimalSeparator, '.');
    return !isForeign && /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i.test(plain) && Number.isFinite(Number(plain))
      ? plain
      : null;
  }

  /** Reads a typed text; null for what is no number and no date. */
  parse(value: string, cultureInfo: CultureInfo = g_oDefaultCultureInfo): ParsedText | null {
    if (value.length > longestEntry) {
      return this.isLocaleNumber(value, cultureInfo)
        ? createResult(this.parseLocaleNumber(value, cultureInfo), 'General')
        : null;
    }
    const text = withOwnSigns(withLatinDigits(value.trim()), cultureInfo);
    if (text === '') return null;
    if (this.isLocaleNumber(text, cultureInfo)) {
      const format = /e/i.test(text) ? interfaceFormatScientific : 'General';
      return createResult(this.parseLocaleNumber(text, cultureInfo), format);
    }
    const { NumberGroupSeparator, DateSeparator } = cultureInfo;
    const isMonth = NumberGroupSeparator === DateSeparator && monthOfYear.test(text);
    const month = isMonth ? parseTypedDate(text, cultureInfo) : null;
    return month ?? this.#parseNumber(text, cultureInfo) ?? parseTypedDate(text, cultureInfo);
  }

  #parseNumber(value: string, cultureInfo: CultureInfo): ParsedText | null {
    const { NumberGroupSeparator, NumberDecimalSeparator, CurrencySymbol } = cultureInfo;
    // Where groups stand apart by a blank of some kind, people type a plain one.
    const typed = /\s/.test(NumberGroupSeparator)
      ? value.replace(/(\d)[ \u00a0\u202f](?=\d{3}(?!\d|\s*\/))/g, `$1${NumberGroupSeparator}`)
      : value;
    // "$.5" and ".5%" have a 0 that nobody types. The point in "B/.5" belongs to the symbol.
    const before = /^[^\d.,]*/.exec(typed)![0].length;
    const symbol = CurrencySymbol ? typed.indexOf(CurrencySymbol) : -1;
    const start = symbol >= 0 && symbol < before ? Math.max(before, symbol + CurrencySymbol.length) : before;
    const isShort = typed.startsWith(NumberDecimalSeparator, start) && /^\d/.test(typed.slice(start + 1));
    const text = isShort ? `${typed.slice(0, start)}0${typed.slice(start)}` : typed;
    const match = this._getNumberRegex(cultureInfo).exec(text);
    if (!match?.[2]) return null;
    const counts: SymbolCounts = new Map();
    this._parseStringLetters(match[1]!, CurrencySymbol, true, counts);
    this._parseStringLetters(match[3]!, CurrencySymbol, false, counts);
    const sign = readSign(counts);
    if (sign === null) return null;
    const percents = counts.get('%')?.all ?? 0;
    const currencies = [...new Set(['$', '€', '£', '¥', ruble, CurrencySymbol])].filter((symbol) => counts.has(symbol));
    const currencyCount = currencies.reduce((sum, symbol) => sum + counts.get(symbol)!.all, 0);
    if (percents > 1 || currencyCount > 1 || percents + currencyCount > 1) return null;

    const fraction = /^(.*\d)\s+(\d+)\/(\d+)$/.exec(match[2]);
    // "1/2" without a whole number is a date, and nothing can be divided by 0.
    if ((!fraction && match[2].includes('/')) || Number(fraction?.[3] ?? 1) === 0) return null;
    const number = this._parseThouthand(
      fraction?.[1] ?? match[2],
      fraction?.[2] ?? '',
      fraction?.[3] ?? '',
      cultureInfo,
    );
    if (!number) return null;
    const places = fraction || match[2].includes(NumberDecimalSeparator) ? 2 : 0;
    let format = 'General';
    if (fraction) {
      const code = this._selectFractionFormat(
        fraction[2]!,
        fraction[3]!,
        false,
        false,
        c_oKweNumFormatType.General,
        '',
      );
      if (code === null) return null;
      format = code;
    }
    if (percents) {
      format = places ? interfaceFormatPercent : '0%';
    } else if (currencyCount) {
      const symbol = currencies[0] === CurrencySymbol ? null : currencies[0]!;
      // Who brackets negative amounts as in "(5 $)" writes the blank before the symbol in all of them.
      const isSpaced = cultureInfo.CurrencyNegativePattern === 15;
      const culture = isSpaced ? { ...cultureInfo, CurrencyNegativePattern: 8 } : cultureInfo;
      format = getCurrencyFormatSimple2(culture, places, true, symbol, false);
    } else if (number.thouthand && !fraction) {
      format = getNumberFormatSimple(true, places);
    }
    const result = createResult(sign * (percents ? hundredth(number.number) : number.number), format);
    result.bPercent = percents > 0;
    result.bCurrency = currencyCount > 0;
    return result;
  }

  /** Whether a typed value leaves the cell its format. */
  _shouldPreserveFormat(nCurrentType: c_oKweNumFormatType, sCurrentFormat: string): boolean {
    switch (nCurrentType) {
      case c_oKweNumFormatType.Number:
      case c_oKweNumFormatType.Currency:
      case c_oKweNumFormatType.Accounting:
      case c_oKweNumFormatType.Date:
      case c_oKweNumFormatType.Time:
      case c_oKweNumFormatType.LongDate:
        return true;
      case c_oKweNumFormatType.Fraction:
        return !sCurrentFormat.includes('/?');
      case c_oKweNumFormatType.Percent:
        return sCurrentFormat !== interfaceFormatPercent;
      case c_oKweNumFormatType.Scientific:
        return sCurrentFormat !== interfaceFormatScientific;
      default:
        return false;
    }
  }

  /** Counts the symbols and characters beside the number. */
  _parseStringLetters(val: string, currencySymbol: string, bBefore: boolean, oRes: SymbolCounts): void {
    const add = (symbol: string, count: number) => {
      let counts = oRes.get(symbol);
      if (!counts) {
        counts = { before: 0, after: 0, all: 0 };
        oRes.set(symbol, counts);
      }
      if (bBefore) counts.before += count;
      else counts.after += count;
      counts.all += count;
    };
    let text = val;
    for (const symbol of [ruble, currencySymbol]) {
      let count = 0;
      if (symbol) for (let found = text.indexOf(symbol); found >= 0; found = text.indexOf(symbol, found + 1)) count++;
      if (count === 0) continue;
      text = text.replaceAll(symbol, '');
      add(symbol, count);
    }
    for (const character of text) add(character, 1);
  }

  /** The code for a typed fraction, or null for one that is none. */
  _selectFractionFormat(
    sNumerator: string,
    sDenominator: string,
    bKeep: boolean,
    bDateOverride: boolean,
    nCurrentType: c_oKweNumFormatType,
    sCurrentFormat: string,
  ): string | null {
    if ((bKeep && !bDateOverride) || nCurrentType === c_oKweNumFormatType.Fraction) return sCurrentFormat;
    if (sNumerator.length > 3 || sDenominator.length > 3) return null;
    return sDenominator.length <= 1 ? '# ?/?' : '# ??/??';
  }

  /** The number with its group separators checked, or null for groups that are too short. */
  _parseThouthand(
    val: string,
    sNumerator: string,
    sDenominator: string,
    cultureInfo: CultureInfo,
  ): { number: number; thouthand: boolean } | null {
    const { NumberGroupSeparator: separator, NumberGroupSizes: sizes } = cultureInfo;
    let end = val.length;
    let found = val.lastIndexOf(separator, end - 1);
    let text = val;
    let thouthand = false;
    for (let group = 0; found >= 0 && end > 0; group++) {
      if (end - found - 1 < sizes[Math.min(group, sizes.length - 1)]!) return null;
      end = found;
      found = found > 0 ? val.lastIndexOf(separator, found - 1) : -1;
      if (found < 0 && end > 0 && isPlainDigits(val.slice(0, end)) && Number(val.slice(0, end)) > 0) {
        text = val.replaceAll(separator, '');
        thouthand = true;
      }
    }
    if (!this.isLocaleNumber(text, cultureInfo)) return null;
    const number = this.parseLocaleNumber(text, cultureInfo);
    if (!sNumerator || !sDenominator) return { number, thouthand };
    if (!Number.isInteger(number) || Number(sDenominator) === 0) return null;
    return { number: number + Number(sNumerator) / Number(sDenominator), thouthand };
  }
}

/** 1 or -1 as sign or parentheses say; null where they contradict each other. */
function readSign(counts: SymbolCounts): number | null {
  const count = (symbol: string) => counts.get(symbol)?.all ?? 0;
  const open = count('(');
  const signs = count('+') + count('-');
  if (open !== count(')') || open + signs > 1) return null;
  return open || count('-') ? -1 : 1;
}

function createResult(value: number, format: string): ParsedText {
  return { value, format, bDateTime: false, bDate: false, bTime: false, bPercent: false, bCurrency: false };
}

export const g_oFormatParser = new FormatParser();
