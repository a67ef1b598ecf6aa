/*
 * Reads two further dialects of format code, the field pictures of Word and the date formats of
 * PDF forms, into the same list of items that spreadsheet codes produce. Each parser takes one
 * character at a time until EOF, tries quoted text and special marks first, and keeps as literal
 * text what it doesn't know. The date parsers share one letter reader and differ in their tables
 * and in how they mark half-days. The PDF clean-up works on the finished list, so it has to follow
 * the parsing.
 */
import { methodsOf } from '../base/methods.ts';
import { gc_sFormatDecimalPoint, gc_sFormatThousandSeparator } from './constants.ts';
import type { NumFormat } from './NumFormat.ts';
import {
  FormatObj,
  FormatObjDateVal,
  numFormat_AmPm,
  numFormat_Day,
  numFormat_DayOfWeek,
  numFormat_DecimalPoint,
  numFormat_Digit,
  numFormat_DigitDrop,
  numFormat_DigitSpace,
  numFormat_Hour,
  numFormat_Minus,
  numFormat_Minute,
  numFormat_Month,
  numFormat_MonthMinute,
  numFormat_Plus,
  numFormat_Second,
  numFormat_Text,
  numFormat_Thousand,
  numFormat_Year,
} from './tokens.ts';

/**
 * Letter case doesn't tell months from minutes in this table: both become numFormat_MonthMinute,
 * which is still open between the two.
 */
const wordLetters: Readonly<Record<string, number>> = {
  ...{ Y: numFormat_Year, y: numFormat_Year, M: numFormat_MonthMinute, m: numFormat_MonthMinute },
  ...{ D: numFormat_Day, d: numFormat_Day, H: numFormat_Hour, h: numFormat_Hour },
  ...{ S: numFormat_Second, s: numFormat_Second, a: numFormat_DayOfWeek },
};

/**
 * Here case does decide: "m" is the month and "M" the minute. Capital "Y" and "D" are missing, so
 * "YD" stays text.
 */
const pdfLetters: Readonly<Record<string, number>> = {
  ...{ y: numFormat_Year, m: numFormat_Month, M: numFormat_Minute, d: numFormat_Day },
  ...{ h: numFormat_Hour, H: numFormat_Hour, s: numFormat_Second },
};

/** The most letters that a PDF date format allows for a part. */
const pdfLengths = new Map([
  ...[numFormat_Year, numFormat_Month, numFormat_Day].map((type) => [type, 4] as const),
  ...[numFormat_Hour, numFormat_Minute, numFormat_Second].map((type) => [type, 2] as const),
]);

/** The readers of Word's field pictures and of PDF date formats. */
export const fieldReading = methodsOf<NumFormat>()({
  _parseFormatWordDateTime(): boolean {
    for (let next = this._readChar(); next !== this.EOF; next = this._readChar()) {
      // The half-day mark has to be tried before the letters, because "a" alone stands for a day
      // of the week.
      if (next === "'") this._ReadText("'");
      else if (!this._ReadAmPm(next)) this._readLetter(wordLetters, next);
    }
    return true;
  },

  _parseFormatPDFDateTime(): boolean {
    for (let next = this._readChar(); next !== this.EOF; next = this._readChar()) {
      if (next === "'") this._ReadText("'");
      else if (next === 't') this._ReadAmPmPDF();
      else this._readLetter(pdfLetters, next);
    }
    return true;
  },

  _readLetter(letters: Readonly<Record<string, number>>, next: string): void {
    const type = letters[next];
    // Letters go in one by one with length 1. The lengths that _prepareFormatDatePDF tests, such
    // as 4 for "yyyy", rely on equal neighbours having been joined.
    if (type === undefined) this._addToFormat(numFormat_Text, next);
    else this._addToFormat2(new FormatObjDateVal(type, 1, false));
  },

  /** Removes what PDF date formats don't know, such as a year of three letters. */
  _prepareFormatDatePDF(): void {
    this.aRawFormat = this.aRawFormat.filter((item) => {
      // Types without a limit, such as literal text, stay. So "yyy yyyyy ddddd hhh|dddd" loses
      // four parts but keeps the three spaces and the bar between them.
      const longest = pdfLengths.get(item.type);
      if (longest === undefined) return true;
      return Number(item.val) <= longest && !(item.type === numFormat_Year && item.val === 3);
    });
  },

  _parseFormatWordNumeric(digitSpaceSymbol: string): boolean {
    // The table is built for each call because one of its keys is the caller's symbol. "%" has no
    // entry and stays text, so 5 in "0%" is "5%", not "500%".
    const marks: Readonly<Record<string, readonly [number, number | null]>> = {
      '0': [numFormat_Digit, 0],
      [digitSpaceSymbol]: [numFormat_DigitSpace, null],
      x: [numFormat_DigitDrop, null],
      X: [numFormat_DigitDrop, null],
      [gc_sFormatDecimalPoint]: [numFormat_DecimalPoint, null],
      [gc_sFormatThousandSeparator]: [numFormat_Thousand, 1],
      '+': [numFormat_Plus, null],
      '-': [numFormat_Minus, null],
    };
    for (let next = this._readChar(); next !== this.EOF; next = this._readChar()) {
      const mark = marks[next];
      if (next === "'") this._ReadText("'");
      else if (mark) this._addToFormat(mark[0], mark[1]);
      else this._addToFormat(numFormat_Text, next);
    }
    return true;
  },

  /** Reads "AM/PM" in any letter case, or its Chinese form. */
  _ReadAmPm(next: string): boolean {
    // This only looks ahead. The position moves on a match alone, so after false the caller can
    // still treat the character as a letter or as text.
    const following = this._GetText(4);
    const isLatin = (next === 'A' || next === 'a') && following.toUpperCase() === 'M/PM';
    if (!isLatin && !(next === '上' && following === '午/下午')) return false;
    this._skip(4);
    this.aRawFormat.push(new FormatObj(numFormat_AmPm, next + following));
    // The flag holds for the whole section, so hours written before the mark follow the
    // twelve-hour clock as well.
    this.bTimePeriod = true;
    this.bDateTime = true;
    return true;
  },

  /** Reads "t", one letter for the half of the day, or "tt", all of it. */
  _ReadAmPmPDF(): void {
    const isLong = this._GetText(1) === 't';
    if (isLong) this._skip(1);
    // halfDay shows single letters as written and replaces the long form by the culture's words,
    // so "t" gives "p" and "tt" gives "PM".
    this.aRawFormat.push(new FormatObj(numFormat_AmPm, isLong ? 'am/pm' : 'a/p'));
    this.bTimePeriod = true;
    this.bDateTime = true;
  },
});
