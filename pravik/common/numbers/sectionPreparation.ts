/*
 * Settles what a section's tokens mean together and stores it on the NumFormat as flags, counts of
 * places and token lists. _prepareFormat is the entry: it notes what single tokens tell, turns
 * unit letters back into text, and then takes either the date path or the number path. The date
 * path replaces aRawFormat with a resolved list, while the number path leaves aRawFormat as it was
 * read and fills aDecFormat and aFracFormat, split at the decimal point. Counts and lists are only
 * added to and nothing here resets them, so a second run over the same fields would count twice.
 */
import { methodsOf } from '../base/methods.ts';
import type { NumFormat } from './NumFormat.ts';
import {
  FormatObj,
  FormatObjDateVal,
  isDatePart,
  isDigitPlaceholder,
  numFormat_AmPm,
  numFormat_BuddhistYear,
  numFormat_Currency,
  numFormat_DateSeparator,
  numFormat_Day,
  numFormat_DecimalFrac,
  numFormat_DecimalPoint,
  numFormat_Digit,
  numFormat_DigitNoDisp,
  numFormat_Era,
  numFormat_EraYear,
  numFormat_General,
  numFormat_Hour,
  numFormat_Millisec,
  numFormat_Minute,
  numFormat_Month,
  numFormat_MonthMinute,
  numFormat_Percent,
  numFormat_Repeat,
  numFormat_Scientific,
  numFormat_Second,
  numFormat_Text,
  numFormat_TextPlaceholder,
  numFormat_Thousand,
  numFormat_TimeSeparator,
} from './tokens.ts';

const currencySign = /\p{Sc}/u;

/** What tokens stand for where they are mere text. */
const plainTexts: Readonly<Record<number, string>> = {
  [numFormat_DecimalPoint]: '.',
  [numFormat_Thousand]: ',',
  [numFormat_Percent]: '%',
  [numFormat_DateSeparator]: '/',
  [numFormat_TimeSeparator]: ':',
};

/**
 * The keys double as the test for an era token in _releaseUnits, so a type added here is also
 * turned into text there.
 */
const eraLetters: Readonly<Record<number, string>> = {
  [numFormat_Era]: 'g',
  [numFormat_EraYear]: 'e',
  [numFormat_BuddhistYear]: 'b',
};

/** Settles what the tokens of a section mean together. */
export const sectionPreparation = methodsOf<NumFormat>()({
  _prepareFormat(): void {
    for (const { type, val } of this.aRawFormat) {
      if (type === numFormat_TextPlaceholder) this.bTextFormat = true;
      else if (type === numFormat_General) this.bGeneralChart = true;
      else if (type === numFormat_Repeat) this.bRepeat = true;
      else if (type === numFormat_Text && currencySign.test(String(val))) this.bCurrency = true;
    }
    // Has to run before the choice below, which a lone era letter would decide: the "g" of "0 kg"
    // would make the section a date.
    this._releaseUnits();
    if (this.aRawFormat.some(isDatePart)) this._prepareDate();
    else this._prepareNumber();
  },

  /** The rare letters of eras are a unit when they stand behind digits, as in "0 kg". */
  _releaseUnits(): void {
    const isEra = ({ type }: FormatObj) => type in eraLetters;
    if (!this.aRawFormat.some(isEra) || !this.aRawFormat.some(isDigitPlaceholder)) return;
    // Any other date part shows that a date is meant, so in "d g 0" the "g" stays an era.
    if (this.aRawFormat.some((token) => isDatePart(token) && !isEra(token))) return;
    this.aRawFormat = this.aRawFormat.map((token) =>
      isEra(token) ? new FormatObj(numFormat_Text, eraLetters[token.type]!.repeat(Number(token.val))) : token,
    );
  },

  // Works in two passes, because an "m" can depend on the part behind it as well as on the one
  // before it.
  _prepareDate(): void {
    this.bDateTime = true;
    const tokens = this.aRawFormat;
    // For each index, the type of the nearest date part behind it, or -1. AM/PM is passed over
    // here and in "previous", so in "h AM/PM mm" the "mm" still counts as following the hour.
    const following = new Array<number>(tokens.length);
    for (let i = tokens.length - 1, next = -1; i >= 0; i--) {
      following[i] = next;
      if (isDatePart(tokens[i]!) && tokens[i]!.type !== numFormat_AmPm) next = tokens[i]!.type;
    }
    const prepared: FormatObj[] = [];
    let previous = -1;
    for (let i = 0; i < tokens.length; i++) {
      const token = tokens[i]!;
      if (token.type === numFormat_MonthMinute) {
        // An "m" next to hours or seconds counts minutes.
        const isByTime =
          previous === numFormat_Hour || previous === numFormat_Second || following[i] === numFormat_Second;
        // "mm" is minutes in "h:mm" by the hour before it and in "mm:ss" by the seconds behind it.
        // Three letters or more stay a month, even next to an hour.
        const isMinute = Number(token.val) <= 2 && isByTime;
        token.type = isMinute ? numFormat_Minute : numFormat_Month;
      }
      if (isDatePart(token)) {
        prepared.push(token);
        if (token.type !== numFormat_AmPm) previous = token.type;
      } else if (token.type === numFormat_DecimalPoint && previous === numFormat_Second) {
        // Takes the point and its zeros as one token: "ss.000" gives a Millisec of 3. A point
        // without zeros is plain text.
        let end = i + 1;
        while (tokens[end]?.type === numFormat_Digit) end++;
        const count = end - i - 1;
        prepared.push(count ? new FormatObj(numFormat_Millisec, count) : new FormatObj(numFormat_Text, '.'));
        // The loop's own step then goes to the token behind the last zero.
        i = end - 1;
      } else if (isDigitPlaceholder(token)) {
        prepared.push(new FormatObj(numFormat_Text, token.type === numFormat_Digit ? '0' : '#'));
      } else if (
        token.type === numFormat_DecimalPoint ||
        token.type === numFormat_Thousand ||
        token.type === numFormat_Percent
      ) {
        prepared.push(new FormatObj(numFormat_Text, plainTexts[token.type]!));
      } else if (token.type !== numFormat_DecimalFrac && token.type !== numFormat_Scientific) {
        prepared.push(token);
      }
    }
    // From here on toString writes the resolved tokens, so an "m" must have become a month or a
    // minute by now.
    this.aRawFormat = prepared;
    this._noteDateParts();
  },

  _noteDateParts(): void {
    for (const token of this.aRawFormat) {
      const { type } = token;
      if (type === numFormat_Millisec) {
        this.bMillisec = true;
        // The unit in milliseconds that the zeros can show: one zero gives 100, two give 10, three
        // or more give 1.
        this.nTimeUnit = 10 ** Math.max(3 - Number(token.val), 0);
      } else if (type === numFormat_Hour || type === numFormat_Minute || type === numFormat_Second) {
        this.bTime = true;
        if (token instanceof FormatObjDateVal && token.bElapsed) this.nElapsedPart = type;
      } else if (type === numFormat_AmPm) {
        this.bTime = true;
      } else if (token instanceof FormatObjDateVal) {
        this.bDate = true;
        // Only "d" and "dd" count here; longer runs set bDate alone.
        if (type === numFormat_Day && token.val <= 2) this.bDay = true;
      }
    }
  },

  // Tokens go to aDecFormat up to the first decimal point and to aFracFormat behind it. A second
  // point is no longer special and ends up as the text ".".
  _prepareNumber(): void {
    let list = this.aDecFormat;
    const tokens = this.aRawFormat;
    for (let i = 0; i < tokens.length; i++) {
      const token = tokens[i]!;
      if (isDigitPlaceholder(token)) {
        this._notePlaceholder(token.type);
        list.push(new FormatObj(token.type));
      } else if (token.type === numFormat_DecimalPoint && !this.bDecimalPoint) {
        this.bDecimalPoint = true;
        list = this.aFracFormat;
      } else if (token.type === numFormat_Thousand) {
        // A run of commas is judged as a whole by its neighbours: "#,##0" groups thousands, "0,,"
        // adds 2 to nThousandScale, and commas with no digit before them are text.
        let end = i + 1;
        while (tokens[end]?.type === numFormat_Thousand) end++;
        const isAfterDigit = i > 0 && isDigitPlaceholder(tokens[i - 1]!);
        const isBeforeDigit = end < tokens.length && isDigitPlaceholder(tokens[end]!);
        // Pictures of fields may begin with it: ",0.00".
        if (isBeforeDigit && (isAfterDigit || token.val === 1)) this.bThousandSep = true;
        else if (isAfterDigit) this.nThousandScale += end - i;
        else list.push(new FormatObj(numFormat_Text, ','.repeat(end - i)));
        i = end - 1;
      } else {
        if (token.type === numFormat_Percent) this.nPercent++;
        else if (token.type === numFormat_Scientific) this.bScientific = true;
        else if (token.type === numFormat_DecimalFrac) {
          this.bSlash = true;
          // The reader has already moved the numerator into the fraction token, so places counted
          // by now belong to a whole part: true for "# ?/?", false for "?/?".
          this.bWhole = this.nDecPlaces > 0;
        }
        const text = plainTexts[token.type];
        list.push(text ? new FormatObj(numFormat_Text, text) : token);
      }
    }
    // A number needs a place before the point, also where the code gives it none.
    if (this.nDecPlaces === 0 && this.nFracPlaces > 0) {
      // Goes behind any text already in the list, next to the point. ".00" is thus handled like
      // "#.00", and nMinDec stays 0.
      this.aDecFormat.push(new FormatObj(numFormat_DigitNoDisp));
      this.nDecPlaces = 1;
    }
    this._findPlainForm();
  },

  _notePlaceholder(type: number): void {
    if (this.bDecimalPoint) {
      this.nFracPlaces++;
      // The position of the last "0", not the number of zeros: "0.0#0#" has 4 places and an
      // nMinFrac of 3.
      if (type === numFormat_Digit) this.nMinFrac = this.nFracPlaces;
    } else {
      this.nDecPlaces++;
      // From the first "0" on, each place counts whatever its kind, so "#0#" gives 2.
      if (type === numFormat_Digit || this.nMinDec > 0) this.nMinDec++;
    }
  },

  /** Most sections are a number with text around it, which is quick to write. */
  _findPlainForm(): void {
    // oPlain is left unset for whatever the short way can't write.
    if (this.Color !== -1 || this.DBNum || this.nNumerals || this.nDecPlaces === 0) return;
    if (this.bScientific || this.bSlash) return;
    let prefix = '';
    let suffix = '';
    let digits = 0;
    for (const { type, val } of [...this.aDecFormat, ...this.aFracFormat]) {
      if (type === numFormat_Digit || type === numFormat_DigitNoDisp) {
        // Digits after text, as in "000-00", have text in their middle, which a prefix and a
        // suffix can't hold.
        if (suffix !== '') return;
        digits++;
      } else if (type === numFormat_Text || type === numFormat_Currency) {
        if (digits === 0) prefix += val;
        else suffix += val;
      } else return;
    }
    // Text between the last digit and the point is rare enough to go the long way.
    if (this.bDecimalPoint && this.nFracPlaces === 0 && suffix !== '') return;
    this.oPlain = { prefix, suffix };
  },
});
