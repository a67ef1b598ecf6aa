/*
 * Turns a section's tokens back into code, the reverse of reading, and sums the section up for a
 * dialog. toString first writes what is kept in fields, namely digit system, colour, condition and
 * locale, and then one piece for each token of aRawFormat. With a shift it writes a changed copy
 * from _shiftPlaces, so the section itself stays as it is. The user's notation changes only date
 * letters, the word for General and the separators.
 */
import { methodsOf } from '../base/methods.ts';
import { c_oKweNumFormatType } from './constants.ts';
import { g_oDefaultCultureInfo } from './culture.ts';
import { kwe_CFormatCellsInfo } from './kwe_CFormatCellsInfo.ts';
import { commonFormatSymbols, LocaleFormatSymbol } from './localSymbols.ts';
import type { NumFormat } from './NumFormat.ts';
import {
  FormatObj,
  FormatObjDateVal,
  FormatObjDecimalFrac,
  isDigitPlaceholder,
  numFormat_AmPm,
  numFormat_BuddhistYear,
  numFormat_Currency,
  numFormat_DateSeparator,
  numFormat_Day,
  numFormat_DayOfWeek,
  numFormat_DecimalPoint,
  numFormat_Digit,
  numFormat_DigitDrop,
  numFormat_DigitNoDisp,
  numFormat_DigitSpace,
  numFormat_Era,
  numFormat_EraYear,
  numFormat_General,
  numFormat_Hour,
  numFormat_Millisec,
  numFormat_Minus,
  numFormat_Minute,
  numFormat_Month,
  numFormat_Percent,
  numFormat_Plus,
  numFormat_Repeat,
  numFormat_Scientific,
  numFormat_Second,
  numFormat_Skip,
  numFormat_Text,
  numFormat_TextPlaceholder,
  numFormat_Thousand,
  numFormat_TimeSeparator,
  numFormat_Year,
} from './tokens.ts';

/** Tokens that are always written alike. */
const fixedTexts: Readonly<Record<number, string>> = {
  [numFormat_TextPlaceholder]: '@',
  [numFormat_Digit]: '0',
  [numFormat_DigitNoDisp]: '#',
  [numFormat_DigitSpace]: '?',
  [numFormat_DigitDrop]: 'x',
  [numFormat_Percent]: '%',
  [numFormat_Plus]: '+',
  [numFormat_Minus]: '-',
  [numFormat_DateSeparator]: '/',
  [numFormat_TimeSeparator]: ':',
};

/**
 * Gives the name of a symbol and not the letter itself, because the letters differ between the
 * common and the user's notation.
 */
const dateLetters: Readonly<Record<number, 'year' | 'month' | 'day' | 'hour' | 'minute' | 'second'>> = {
  [numFormat_Year]: 'year',
  [numFormat_Month]: 'month',
  [numFormat_Day]: 'day',
  [numFormat_Hour]: 'hour',
  [numFormat_Minute]: 'minute',
  [numFormat_Second]: 'second',
};

/**
 * These letters are the same in both notations.
 */
const otherLetters: Readonly<Record<number, string>> = {
  [numFormat_DayOfWeek]: 'a',
  [numFormat_Era]: 'g',
  [numFormat_EraYear]: 'e',
  [numFormat_BuddhistYear]: 'b',
};

/** Text as a code writes it: characters that mean nothing else stand as they are. */
function quoteText(text: string): string {
  // "kg" is put in quotes, while a single "x" becomes \x and a single "-" stands bare. Text that
  // holds a quotation mark is escaped character by character, since a backslash has no effect
  // between quotes.
  return text.length > 1 && !text.includes('"')
    ? `"${text}"`
    : Array.from(text, (character) => (/^[ $+():-]$/.test(character) ? character : `\\${character}`)).join('');
}

/** Writes a section back as code, and describes it for the interface. */
export const sectionWriting = methodsOf<NumFormat>()({
  /** The section's code, with more or (below 0) fewer decimal places; in the user's notation if asked. */
  toString(nShift = 0, useLocaleFormat = false): string {
    const tokens = nShift ? this._shiftPlaces(nShift) : this.aRawFormat;
    const symbols = useLocaleFormat ? LocaleFormatSymbol : commonFormatSymbols;
    let code = this.DBNum ? `[DBNum${this.DBNum}]` : '';
    // The test is against -1 because 0 is black.
    if (this.Color !== -1) code += `[${this.sColor}]`;
    if (this.ComporationOperator) {
      const { operator, operatorValue } = this.ComporationOperator;
      const limit = String(operatorValue);
      code += `[${operator}${useLocaleFormat ? limit.replace('.', g_oDefaultCultureInfo.NumberDecimalSeparator) : limit}]`;
    }
    const locale = this._getLocaleMark();
    // With a currency the locale is written inside the brackets of its token instead, as in
    // "[$€-407]", so it must not appear here too.
    if (locale && this.CurrencyString === null) code += `[$-${locale}]`;
    const isDigitAt = (index: number): boolean => index in tokens && isDigitPlaceholder(tokens[index]!);
    for (const [index, token] of tokens.entries()) {
      const { type, val } = token;
      const letter = dateLetters[type];
      if (fixedTexts[type]) code += fixedTexts[type];
      else if (letter && token instanceof FormatObjDateVal) {
        const letters = symbols[letter].repeat(token.val);
        code += token.bElapsed ? `[${letters}]` : letters;
      } else if (otherLetters[type]) code += otherLetters[type].repeat(Number(val));
      // People write thousands with such a blank, too.
      else if (useLocaleFormat && val === ' ' && isDigitAt(index - 1) && isDigitAt(index + 1)) code += '\\ ';
      else if (type === numFormat_Text) code += quoteText(String(val));
      else if (type === numFormat_General) code += symbols.general;
      else if (type === numFormat_Scientific || type === numFormat_AmPm) code += val;
      else if (type === numFormat_Skip) code += `_${val}`;
      else if (type === numFormat_Repeat) code += `*${val}`;
      else if (type === numFormat_Currency) code += `[$${val}${locale ? `-${locale}` : ''}]`;
      else if (type === numFormat_Thousand) code += useLocaleFormat ? g_oDefaultCultureInfo.NumberGroupSeparator : ',';
      else if (type === numFormat_DecimalPoint || type === numFormat_Millisec) {
        // A Millisec token took in the point during preparation, so it writes the point and its
        // zeros together: 3 gives ".000".
        code += useLocaleFormat ? g_oDefaultCultureInfo.NumberDecimalSeparator : '.';
        if (type === numFormat_Millisec) code += '0'.repeat(Number(val));
      } else if (token instanceof FormatObjDecimalFrac) {
        // A fixed denominator is a text token that holds a number, so it has no entry in
        // fixedTexts and is written by its value, without quotes.
        const write = (item: FormatObj) => fixedTexts[item.type] ?? String(item.val);
        code += `${token.aLeft.map(write).join('')}/${token.aRight.map(write).join('')}`;
      }
    }
    return code;
  },

  /** Language, calendar and digits as one number in hexadecimal digits; "" for none. */
  _getLocaleMark(): string {
    // The layout that _readLocale takes apart: digits 2, calendar 1 and language 0x401 give
    // "2010401". Products are used because a shift by 24 bits would turn negative from 128 on.
    const mark = this.nNumerals * 0x1000000 + this.nCalendar * 0x10000 + (this.LCID ?? 0);
    return mark ? mark.toString(16).toUpperCase() : '';
  },

  /** The tokens with a changed number of decimal places. */
  _shiftPlaces(nShift: number): readonly FormatObj[] {
    // A copy, because the splices below would otherwise change the section.
    const tokens = [...this.aRawFormat];
    // Dates, fractions and text have no decimal places to change and are written as they are.
    if (this.bDateTime || this.bSlash || this.bTextFormat) return tokens;
    let last = tokens.length - 1;
    const exponent = tokens.findIndex(({ type }) => type === numFormat_Scientific);
    // Text and places behind the exponent are out of reach: "0.00E+00" changes before the "E".
    if (exponent >= 0) last = exponent - 1;
    while (last >= 0 && !isDigitPlaceholder(tokens[last]!)) last--;
    if (last < 0) return tokens;
    let point = tokens.findIndex(({ type }) => type === numFormat_DecimalPoint);
    if (point < 0 && !tokens.some(({ type }) => type === numFormat_Digit || type === numFormat_DigitNoDisp)) {
      // Blanks alone, as in "-"??, only keep the width of the decimals that other sections show.
      point = last + 1;
      // Finds the token before the blanks and treats it as the point. For "-"?? the list has 3
      // tokens and last is 2, so point goes from 3 down to 1 and then to 0, which leaves 2 places
      // behind it.
      while (point > 0 && tokens[point - 1]!.type === numFormat_DigitSpace) point--;
      point--;
    }
    if (nShift > 0) {
      // New places copy the kind of the last one, so "0.0#" grows to "0.0##". Built before last
      // may move to the point, which is no placeholder.
      const added = Array.from(
        { length: nShift },
        () => new FormatObj(point < 0 ? numFormat_Digit : tokens[last]!.type),
      );
      // "0" gets a point along with its places, so a shift of 2 gives "0.00". In "0." the last
      // digit stands before the point, so last moves there and the places land behind it.
      if (point < 0) added.unshift(new FormatObj(numFormat_DecimalPoint));
      else if (last < point) last = point;
      tokens.splice(last + 1, 0, ...added);
      return tokens;
    }
    if (point < 0) return tokens;
    // No more is taken away than there is: "0.00" shifted by -5 loses 2 places.
    const count = Math.min(-nShift, last - point);
    const isBare = count === last - point && tokens[point]?.type === numFormat_DecimalPoint;
    tokens.splice(last - count + 1, count);
    if (isBare) tokens.splice(point, 1);
    return tokens;
  },

  // Decimal places and separator are what _prepareNumber counted, so the section has to be
  // prepared first. The type is Custom whatever the section holds.
  getFormatCellsInfo(): kwe_CFormatCellsInfo {
    const info = new kwe_CFormatCellsInfo();
    info.kwe_setType(c_oKweNumFormatType.Custom);
    info.kwe_setDecimalPlaces(this.nFracPlaces);
    info.kwe_setSeparator(this.bThousandSep);
    info.kwe_setSymbol(this.LCID);
    info.kwe_setCurrencySymbol(this.CurrencyString);
    return info;
  },
});
