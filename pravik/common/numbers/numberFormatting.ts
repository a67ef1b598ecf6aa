/*
 * Turns a number into the runs of text that one section of a format code shows. _formatNumber
 * takes a short way for plain sections and for "General"; otherwise it first splits the number
 * into strings of digits and then walks the tokens before and after the point, which draw on these
 * strings. Text gathers in a pending buffer until a run with a font of its own, or the end,
 * commits it. Fractions keep their numerator and denominator on the token itself, so the splitting
 * has to come before the walk.
 */
import { methodsOf } from '../base/methods.ts';
import { toNativeDigits } from './calendars.ts';
import { type CellValueType, gc_nMaxDigCountView } from './constants.ts';
import type { CultureInfo } from './cultureTable.ts';
import { oNumFormatCache } from './formatCache.ts';
import { DecodeGeneralFormat } from './generalFormat.ts';
import type { NumFormat } from './NumFormat.ts';
import { createRunColor, createRunFont, type FormatRun, type PendingText } from './runs.ts';
import { decimalDigits, scaledDigits } from './significantDigits.ts';
import {
  type FormatObj,
  FormatObjDecimalFrac,
  isDigitPlaceholder,
  numFormat_Currency,
  numFormat_DecimalFrac,
  numFormat_Digit,
  numFormat_DigitDrop,
  numFormat_General,
  numFormat_Minus,
  numFormat_Plus,
  numFormat_Repeat,
  numFormat_Scientific,
  numFormat_Skip,
  numFormat_Text,
  numFormat_TextPlaceholder,
} from './tokens.ts';

/** A number split for a fraction: the whole part and the rest, from 0 up to 1. */
export interface ParsedNumber {
  /**
   * Goes up by one when the fraction rounds to a whole, so it is final only after
   * _formatDecimalFrac.
   */
  dec: number;
  fraction: number;
}

/** What the tokens of a section show of one number. */
interface ShownNumber {
  /**
   * Keeps its sign and isn't scaled; the tokens for plus and minus look at it.
   */
  value: number;
  /** The digits before and after the point. */
  integer: string;
  /**
   * Zeros at the end that the format doesn't demand are already cut, so it may be shorter than the
   * row of placeholders.
   */
  fraction: string;
  exponent: number;
  isFractionEmpty: boolean;
  /**
   * The type, the count of digits and the chart flag are only handed on to _applyGeneralFormat,
   * for "General" or a text placeholder among other tokens.
   */
  nValType: CellValueType | undefined;
  dDigitsCount: number;
  cultureInfo: CultureInfo;
  bChart: boolean;
}

/** Whether a group separator stands before the last `count` digits. */
function isGroupEnd(count: number, sizes: readonly number[]): boolean {
  let rest = count;
  for (let i = 0; rest > 0; i = Math.min(i + 1, sizes.length - 1)) {
    const size = sizes[i]!;
    // The last size repeats, and a last size of 0 ends the grouping. With sizes 3 and 2, a count
    // of 5 leaves 2 after the first group, so a separator stands there; a count of 4 leaves 1, so
    // none does.
    if (i === sizes.length - 1) return size > 0 && rest % size === 0;
    rest -= size;
  }
  return count > 0 && rest === 0;
}

/**
 * Cuts groups off from the right: "1234567" with sizes 3 and 2 becomes "12,34,567" where the
 * separator is a comma.
 */
function groupDigits(digits: string, { NumberGroupSeparator, NumberGroupSizes }: CultureInfo): string {
  let text = '';
  let end = digits.length;
  for (let i = 0; ; i = Math.min(i + 1, NumberGroupSizes.length - 1)) {
    const start = end - NumberGroupSizes[i]!;
    // Stopping at 0 keeps a separator from standing before the first digit. A size of 0 leaves
    // start equal to end and would otherwise loop forever.
    if (start <= 0 || start === end) return digits.slice(0, end) + text;
    text = NumberGroupSeparator + digits.slice(start, end) + text;
    end = start;
  }
}

/** The part of a section that shows numbers. */
export const numberFormatting = methodsOf<NumFormat>()({
  _formatNumber(
    value: number,
    nValType: CellValueType | undefined,
    dDigitsCount: number,
    cultureInfo: CultureInfo,
    bChart: boolean,
  ): FormatRun[] {
    if (this.oPlain) return [{ text: this._formatPlain(value, cultureInfo) }];
    if (this.isGeneral()) {
      // Where the section doesn't add a minus by itself, the number is shown without its sign.
      const shown = this.bAddMinusIfNes ? value : Math.abs(value);
      return this._applyGeneralFormat(shown, nValType, dDigitsCount, bChart, cultureInfo);
    }
    const shown: ShownNumber = {
      ...{ value, integer: '', fraction: '', exponent: 0, isFractionEmpty: false },
      ...{ nValType, dDigitsCount, cultureInfo, bChart },
    };
    // One of the three fills the strings of digits that _addInteger and _addFraction read. For
    // 0.256 in "0.00%" there are two places and a shift of 2, so the digits are "2560", split into
    // "25" and "60".
    if (this.bSlash) this._splitForFraction(shown);
    else if (this.bScientific) this._splitForExponent(shown);
    else this._splitDigits(shown, scaledDigits(Math.abs(value), this.nFracPlaces + this._getShift()));

    const res: FormatRun[] = [];
    const oCurText: PendingText = { text: '' };
    const hasSign = this.aDecFormat.some(({ type }) => type === numFormat_Plus || type === numFormat_Minus);
    // A sign token before the point writes the minus itself; without this check it would appear
    // twice.
    if (value < 0 && this.bAddMinusIfNes && !hasSign) oCurText.text = '-';
    this._addInteger(res, oCurText, shown);
    if (this.bDecimalPoint) oCurText.text += cultureInfo.NumberDecimalSeparator;
    this._addFraction(res, oCurText, shown);
    // Whatever still waits in the buffer after the last token becomes a run only here.
    this._CommitText(res, oCurText, '', null);
    return res;
  },

  /** By how many powers of ten percent signs and scaling commas move the number. */
  _getShift(): number {
    // Callers add this to the count of decimal places, so scaling and rounding happen in one step.
    // Two scaling commas give -6: 1500000 with one decimal place then has the digits "15" and
    // shows 1.5.
    return 2 * this.nPercent - 3 * this.nThousandScale;
  },

  _formatPlain(value: number, cultureInfo: CultureInfo): string {
    const { prefix, suffix } = this.oPlain!;
    const places = this.nFracPlaces;
    // Padding makes sure that there are enough digits to cut the decimals from: 0.05 with two
    // places has only "5", which becomes "05" with an empty whole part.
    const digits = scaledDigits(value < 0 ? -value : value, places + this._getShift()).padStart(places, '0');
    const point = digits.length - places;
    let integer = digits.slice(0, point);
    if (integer.length < this.nMinDec) integer = integer.padStart(this.nMinDec, '0');
    if (this.bThousandSep) integer = groupDigits(integer, cultureInfo);
    // The minus goes before the prefix, not between it and the digits.
    let text = value < 0 && this.bAddMinusIfNes ? `-${prefix}${integer}` : prefix + integer;
    if (this.bDecimalPoint) {
      let end = digits.length;
      // 48 is the character code of "0". Only zeros beyond the demanded decimals go: 1.5 in
      // "0.0##" has the digits "1500" and shows 1.5. The separator stays even when no decimal is
      // left.
      while (end > point + this.nMinFrac && digits.charCodeAt(end - 1) === 48) end--;
      text += cultureInfo.NumberDecimalSeparator + digits.slice(point, end);
    }
    return text + suffix;
  },

  // Expects the digits already scaled and rounded, the last nFracPlaces of them being decimals.
  // Follows the same rules as _formatPlain, but leaves the grouping to _addInteger.
  _splitDigits(shown: ShownNumber, digits: string): void {
    const all = digits.padStart(this.nFracPlaces, '0');
    const point = all.length - this.nFracPlaces;
    let end = all.length;
    while (end > point + this.nMinFrac && all.charCodeAt(end - 1) === 48) end--;
    shown.integer = all.slice(0, point).padStart(this.nMinDec, '0');
    shown.fraction = all.slice(point, end);
  },

  /** The exponent is a multiple of the count of places before the point, as engineers write it. */
  _splitForExponent(shown: ShownNumber): void {
    const value = Math.abs(shown.value);
    const places = Math.max(this.nDecPlaces, 1);
    const shift = this._getShift();
    // Zero has no leading digit to count from and keeps the exponent 0. For 12345 in "##0.0E+0",
    // the power 4 goes down to 3, a multiple of the three places, and the result is 12.3E+3.
    if (value !== 0) shown.exponent = Math.floor((decimalDigits(value).exponent + shift) / places) * places;
    let digits = scaledDigits(value, this.nFracPlaces + shift - shown.exponent);
    // Rounding can carry into one more digit: 9.996 in "0.00E+00" gives "1000", so the exponent
    // rises and the digits are taken anew from the value as "100", which shows 1.00E+01.
    if (digits.length > places + this.nFracPlaces) {
      shown.exponent += places;
      digits = scaledDigits(value, this.nFracPlaces + shift - shown.exponent);
    }
    this._splitDigits(shown, digits);
  },

  _splitForFraction(shown: ShownNumber): void {
    const { digits, exponent } = decimalDigits(Math.abs(shown.value));
    const point = exponent + 1 + this._getShift();
    // Both parts are cut from the decimal digits, since subtracting the whole part would leave
    // noise: 2.1 - 2 isn't exactly 0.1. A negative point puts zeros in front, so 0.05 stays 0.05.
    // The limit of 400 zeros loses nothing, as so small a double is zero anyway.
    const parsed: ParsedNumber = {
      dec: Number(`${digits.slice(0, Math.max(point, 0)) || 0}e${Math.max(point - digits.length, 0)}`),
      fraction: Number(`0.${'0'.repeat(Math.min(Math.max(-point, 0), 400))}${digits.slice(Math.max(point, 0))}`),
    };
    // Has to run before the whole part is read, because it may raise it: 2.99 in "# ?/?" becomes 3
    // with an empty fraction.
    shown.isFractionEmpty = this._formatDecimalFrac(parsed);
    // Without a whole part, the numerator has taken it in and the string stays empty.
    if (!this.bWhole) return;
    shown.integer = scaledDigits(parsed.dec, 0).padStart(this.nMinDec, '0');
    // A zero without a fraction is still a zero.
    if (shown.isFractionEmpty) shown.integer ||= '0';
  },

  /** Finds numerator and denominator of every fraction; true when there is nothing to show of it. */
  _formatDecimalFrac(oParsedNumber: ParsedNumber): boolean {
    let isEmpty = false;
    for (const item of this.aRawFormat) {
      if (!(item instanceof FormatObjDecimalFrac)) continue;
      const { fraction } = oParsedNumber;
      let numerator = 0;
      let denominator = 0;
      // A denominator written in the code is kept and never reduced: 0.3 in "?/8" gives 2/8.
      // Otherwise the count of places bounds it, so two places allow up to 99.
      if (item.bNumRight) {
        denominator = Number(item.aRight[0]!.val);
        numerator = Math.round(denominator * fraction);
      } else if (fraction > 0) {
        [numerator, denominator] = closestFraction(fraction, 10 ** Math.min(item.aRight.length, 7));
      }
      if (numerator <= 0) {
        numerator = 0;
        // Beside a whole number, 0/0 marks a fraction with nothing to show. Alone, it must still
        // be a number and becomes 0/1, or 0 over the written denominator.
        if (this.bWhole) denominator = 0;
        else if (denominator <= 0) denominator = 1;
      }
      if (!this.bWhole) {
        // 2.5 in "?/?" finds 1/2 first and then adds 2 * 2 to the numerator, giving 5/2.
        numerator += denominator * oParsedNumber.dec;
      } else if (numerator === denominator && denominator !== 0) {
        oParsedNumber.dec++;
        numerator = 0;
        denominator = 0;
      }
      if (numerator === 0 && denominator === 0) isEmpty = true;
      // Stays on the token for _addDecimalFrac and is overwritten by the next number.
      item.numerator = numerator;
      item.denominator = denominator;
    }
    return isEmpty;
  },

  _addInteger(res: FormatRun[], oCurText: PendingText, shown: ShownNumber): void {
    const { integer, cultureInfo } = shown;
    let place = this.nDecPlaces;
    for (const item of this.aDecFormat) {
      if (!isDigitPlaceholder(item)) {
        this._addNumberToken(res, oCurText, item, shown);
        continue;
      }
      // The first place takes all digits that have no place of their own, unless it drops them.
      const isFirst = place === this.nDecPlaces && item.type !== numFormat_DigitDrop;
      // Counts digits from the right. With 8 digits in "000-0000", the first of the seven places
      // writes two of them and each other place one. A dropping placeholder in front starts at its
      // own place and so leaves the surplus out.
      let digit = isFirst ? integer.length : place;
      place--;
      if (integer.length <= place) {
        this._AddDigItem(res, oCurText, item);
        continue;
      }
      for (; digit > place; digit--) {
        oCurText.text += this._showDigits(integer[integer.length - digit]!);
        // The digit just written has digit - 1 others behind it, so the last one never gets a
        // separator.
        if (this.bThousandSep && isGroupEnd(digit - 1, cultureInfo.NumberGroupSizes)) {
          oCurText.text += cultureInfo.NumberGroupSeparator;
        }
      }
    }
  },

  _addFraction(res: FormatRun[], oCurText: PendingText, shown: ShownNumber): void {
    let place = 0;
    for (const item of this.aFracFormat) {
      // Digits fill the placeholders from the left; those beyond the last digit are shown as empty
      // ones.
      if (!isDigitPlaceholder(item)) this._addNumberToken(res, oCurText, item, shown);
      else if (place < shown.fraction.length) oCurText.text += this._showDigits(shown.fraction[place++]!);
      else this._AddDigItem(res, oCurText, item);
    }
  },

  _addNumberToken(res: FormatRun[], oCurText: PendingText, item: FormatObj, shown: ShownNumber): void {
    switch (item.type) {
      case numFormat_General:
      case numFormat_TextPlaceholder: {
        const { value, nValType, dDigitsCount, bChart, cultureInfo } = shown;
        // The sign is written elsewhere, so the absolute value goes in. Only the texts of the runs
        // are kept, not their fonts.
        for (const run of this._applyGeneralFormat(Math.abs(value), nValType, dDigitsCount, bChart, cultureInfo)) {
          oCurText.text += run.text;
        }
        break;
      }
      case numFormat_Scientific: {
        const sign = shown.exponent < 0 ? '-' : '+';
        // The token is taken apart by characters: "E+00" is the letter, the sign and two places,
        // so an exponent of 5 shows as E+05. With "E-00" a positive exponent has no sign and shows
        // as E05. Places before the first "0" don't count for the padding.
        const [letter, written, ...places] = String(item.val);
        const length = places.length - Math.max(places.indexOf('0'), 0);
        const digits = String(Math.abs(shown.exponent)).padStart(length, '0');
        oCurText.text += `${letter}${sign === '-' || written === '+' ? sign : ''}${this._showDigits(digits)}`;
        break;
      }
      case numFormat_DecimalFrac:
        this._addDecimalFrac(res, oCurText, item as FormatObjDecimalFrac, shown.isFractionEmpty);
        break;
      case numFormat_Plus:
        // Zero gets a blank, which keeps the room of the sign.
        oCurText.text += shown.value === 0 ? ' ' : shown.value > 0 ? '+' : '-';
        break;
      case numFormat_Minus:
        oCurText.text += shown.value < 0 ? '-' : ' ';
        break;
      default:
        this._addLiteral(res, oCurText, item);
    }
  },

  _addDecimalFrac(res: FormatRun[], oCurText: PendingText, item: FormatObjDecimalFrac, isEmpty: boolean): void {
    const written = item.bNumRight ? String(item.aRight[0]!.val) : '';
    if (isEmpty) {
      // The fraction leaves its room, so that the whole numbers of a column stand in line.
      const blank = createRunFont();
      blank.skip = true;
      const width = written.length || item.aRight.length;
      // The zeros only measure the width: "??/16" leaves the room of "00/00".
      this._CommitText(res, oCurText, `${'0'.repeat(item.aLeft.length)}/${'0'.repeat(width)}`, blank);
      return;
    }
    // A zero numerator gives no digits by itself and needs the "0". String would write very large
    // numerators with an exponent.
    this._addPlaces(res, oCurText, item.aLeft, scaledDigits(item.numerator, 0) || '0', true);
    oCurText.text += '/';
    const denominator = String(item.denominator);
    if (written) oCurText.text += this._showDigits(denominator);
    else this._addPlaces(res, oCurText, item.aRight, denominator, item.aRight[0]!.type === numFormat_Digit);
  },

  /** Digits in their placeholders, the empty ones before or behind them. */
  _addPlaces(
    res: FormatRun[],
    oCurText: PendingText,
    places: readonly FormatObj[],
    digits: string,
    isRightAligned: boolean,
  ): void {
    // More digits than places leave nothing missing, and all of them are shown. Otherwise the
    // surplus placeholders are taken from the side where the digits don't stand.
    const missing = Math.max(places.length - digits.length, 0);
    if (!isRightAligned) oCurText.text += this._showDigits(digits);
    for (const item of isRightAligned ? places.slice(0, missing) : places.slice(places.length - missing)) {
      this._AddDigItem(res, oCurText, item);
    }
    if (isRightAligned) oCurText.text += this._showDigits(digits);
  },

  _addLiteral(res: FormatRun[], oCurText: PendingText, { type, val }: FormatObj): void {
    if (type === numFormat_Text || type === numFormat_Currency) {
      oCurText.text += val;
    } else if (type === numFormat_Skip || type === numFormat_Repeat) {
      const font = createRunFont();
      if (type === numFormat_Skip) font.skip = true;
      else font.repeat = true;
      // Skipped and repeated characters need a font of their own, so they can't join the pending
      // text as ordinary texts do. Tokens of other types add nothing here.
      this._CommitText(res, oCurText, String(val), font);
    }
  },

  _showDigits(text: string): string {
    // Native numerals win over DBNum when a section has both.
    if (this.nNumerals) return toNativeDigits(text, this.nNumerals);
    return this.DBNum ? this._replaceDBNumDigit(text) : text;
  },

  /** The runs of a number in "General". */
  _applyGeneralFormat(
    number: number,
    nValType: CellValueType | undefined,
    dDigitsCount: number,
    bChart: boolean,
    cultureInfo: CultureInfo,
  ): FormatRun[] {
    const digits = bChart ? Math.min(dDigitsCount, gc_nMaxDigCountView) : dDigitsCount;
    // The number picks a format code for itself, and the cached format of that code does the work.
    // Without a code, or when no run comes back, the plain JavaScript string stands in, so the
    // result isn't empty.
    const code = DecodeGeneralFormat(number, nValType, digits);
    const format = code === null ? null : oNumFormatCache.get(code);
    let res = format?.format(number, nValType, digits, bChart, cultureInfo, true) ?? [];
    if (res.length === 0) res = [{ text: String(number) }];
    // -1 stands for no colour. A colour of the section replaces that of the inner runs, while the
    // rest of their font stays.
    if (this.Color !== -1) {
      for (const run of res) {
        run.format ??= createRunFont();
        run.format.c = createRunColor(this.Color);
      }
    }
    return res;
  },
});

/** The last convergent of the continued fraction whose denominator stays below the bound. */
function closestFraction(fraction: number, bound: number): [numerator: number, denominator: number] {
  // Each step takes the whole part of the reciprocal of the rest. 0.75 goes from 0/1 over 1/1 to
  // 3/4 and stops there when the next denominator is too large.
  let [p, q, previousP, previousQ] = [Math.floor(fraction), 1, 1, 0];
  let rest = fraction - p;
  while (rest !== 0) {
    const whole = Math.floor(1 / rest);
    rest = 1 / rest - whole;
    const nextQ = whole * q + previousQ;
    // Checked before p and q change, so the last fraction that fits is returned. 0.001 with a
    // bound of 10 would need 1000 at once and stays 0/1. The negated form also stops on NaN.
    if (!(nextQ < bound)) break;
    [p, previousP] = [whole * p + previousP, p];
    [q, previousQ] = [nextQ, q];
  }
  return [p, q];
}
