/*
 * Reads the code of one section from formatString into the tokens of aRawFormat, and sets fields
 * such as the colour, the condition and the locale on the way. _parseFormat takes one character at
 * a time and offers it first to the placeholders, then to _readMark, then to _readDateLetter; what
 * none of them takes becomes literal text. The steps share index as their position: they look
 * ahead with _GetText and move on only once they are sure of a match. A step that returns false
 * must therefore leave index and the tokens as they were, or the fallback to text would lose
 * characters. What depends on neighbouring tokens, such as whether "m" is a month, is left open
 * here.
 */
import { methodsOf } from '../base/methods.ts';
import { hijriCalendar, systemLongDate } from './calendars.ts';
import { g_oLcidNameToIdMap } from './cultureTable.ts';
import type { ComporationOperator, NumFormat } from './NumFormat.ts';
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
  numFormat_DigitNoDisp,
  numFormat_DigitSpace,
  numFormat_Era,
  numFormat_EraYear,
  numFormat_General,
  numFormat_Hour,
  numFormat_Minute,
  numFormat_MonthMinute,
  numFormat_Percent,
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

/**
 * Keys are in lower case because _readBracket lowers the name before it looks it up.
 */
const colors: Readonly<Record<string, number>> = {
  black: 0x000000,
  blue: 0x0000ff,
  cyan: 0x00ffff,
  green: 0x00ff00,
  magenta: 0xff00ff,
  red: 0xff0000,
  white: 0xffffff,
  yellow: 0xffff00,
};

/** The colours "[Color1]" to "[Color56]". */
const palette = (
  '000000 FFFFFF FF0000 00FF00 0000FF FFFF00 FF00FF 00FFFF 800000 008000 000080 808000 800080 008080 C0C0C0 808080 ' +
  '9999FF 993366 FFFFCC CCFFFF 660066 FF8080 0066CC CCCCFF 000080 FF00FF FFFF00 00FFFF 800080 800000 008080 0000FF ' +
  '00CCFF CCFFFF CCFFCC FFFF99 99CCFF FF99CC CC99FF FFCC99 3366FF 33CCCC 99CC00 FFCC00 FF9900 FF6600 666699 969696 ' +
  '003366 339966 003300 333300 993300 993366 333399 333333'
)
  .split(' ')
  .map((color) => Number.parseInt(color, 16));

const placeholders: Readonly<Record<string, number>> = {
  '0': numFormat_Digit,
  '#': numFormat_DigitNoDisp,
  '?': numFormat_DigitSpace,
};

/**
 * "m" stays undecided between month and minute here, since what follows it has not been read yet.
 */
const dateLetters: Readonly<Record<string, number>> = {
  y: numFormat_Year,
  m: numFormat_MonthMinute,
  d: numFormat_Day,
  h: numFormat_Hour,
  s: numFormat_Second,
  e: numFormat_EraYear,
  g: numFormat_Era,
  b: numFormat_BuddhistYear,
};

/**
 * Unlike in dateLetters, "m" is plainly minutes: brackets ask for elapsed time.
 */
const elapsedLetters: Readonly<Record<string, number>> = {
  h: numFormat_Hour,
  m: numFormat_Minute,
  s: numFormat_Second,
};

/** The locale behind a currency: a language tag, or a number in hexadecimal digits. */
const localeMark = /-(?:([a-z]{2}|[a-z]{1,3}(?:-[a-z0-9]+)+)|([0-9a-f]{1,8}))(?:,\d+)?$/i;

/** Colours, digit systems and languages without anything that they are for. */
const looksAlone = /^(?:\[[^\]<>=]+\])+$/;

/** The number of a language; the last parts of its tag may be variants that have none. */
function findLanguage(tag: string): number | null {
  // Cuts one part off the end each time: "ja-JP-x-a" is tried whole, then as "ja-JP-x", "ja-JP"
  // and "ja". The loop ends when lastIndexOf finds no further hyphen and gives -1.
  for (let end = tag.length; end > 0; end = tag.lastIndexOf('-', end - 1)) {
    const lcid = g_oLcidNameToIdMap[tag.slice(0, end)];
    if (lcid !== undefined) return lcid;
  }
  return null;
}

/** The reader of spreadsheet codes, and the steps that all readers share. */
export const sectionReading = methodsOf<NumFormat>()({
  // Reads by code point, so a character made of two UTF-16 units is kept whole and moves index by
  // 2. At the end it returns EOF and index stays.
  _readChar(): string | -1 {
    if (this.index >= this.length) return this.EOF;
    const next = String.fromCodePoint(this.formatString.codePointAt(this.index)!);
    this.index += next.length;
    return next;
  },

  /** The next characters, without moving. */
  _GetText(count: number): string {
    return this.formatString.slice(this.index, this.index + count);
  },

  _skip(count: number): void {
    this.index += count;
  },

  /** Literal text up to the closing character, or to the end where there is none. */
  _ReadText(endChar: string): void {
    const found = this.formatString.indexOf(endChar, this.index);
    const end = found < 0 ? this.length : found;
    this._addToFormat(numFormat_Text, this.formatString.slice(this.index, end));
    // Without a closing character index ends at length + 1, which _readChar still takes for the
    // end because it tests with ">=".
    this.index = end + 1;
  },

  /** Adds a token; text joins the text before it. */
  _addToFormat(type: number, val: string | number | null = null): void {
    // Joining keeps literals that were read one character at a time in a single token. Empty text
    // adds none, so "" leaves the list empty.
    const last = this.aRawFormat[this.aRawFormat.length - 1];
    if (type === numFormat_Text && last?.type === numFormat_Text) last.val = `${last.val}${val}`;
    else if (type !== numFormat_Text || val !== '') this.aRawFormat.push(new FormatObj(type, val));
  },

  /** Adds a part of a date; letters of the same kind make one part. */
  _addToFormat2(item: FormatObjDateVal): void {
    // Each letter arrives with a val of 1, so "yyyy" ends as one token with 4. An elapsed part
    // takes in no more letters: "[h]h" stays two tokens.
    const last = this.aRawFormat[this.aRawFormat.length - 1];
    if (last instanceof FormatObjDateVal && last.type === item.type && !last.bElapsed) last.val += item.val;
    else this.aRawFormat.push(item);
  },

  // Nothing makes reading fail: unknown characters turn into text, and the result is true in any
  // case.
  _parseFormat(): boolean {
    for (let next = this._readChar(); next !== this.EOF; next = this._readChar()) {
      if (next in placeholders) this._addToFormat(placeholders[next]!);
      else if (!this._readMark(next) && !this._readDateLetter(next)) this._addToFormat(numFormat_Text, next);
    }
    // They say how a number is written, and hide none, as "" does.
    if (this.aRawFormat.length === 0 && looksAlone.test(this.formatString)) this._addToFormat(numFormat_General);
    return true;
  },

  // Returns false if the character isn't a mark, and also for a "[" that is never closed, which
  // then becomes text.
  _readMark(next: string): boolean {
    switch (next) {
      case '"':
        this._ReadText('"');
        return true;
      case '[':
        return this._readBracket();
      case '\\':
      case '_':
      case '*': {
        // These three marks take the next character with them, whatever it is. At the end of the
        // code there is none, and the mark is dropped without a token.
        const literal = this._readChar();
        if (literal === this.EOF) return true;
        if (next === '\\') this._addToFormat(numFormat_Text, literal);
        else this._addToFormat(next === '_' ? numFormat_Skip : numFormat_Repeat, literal);
        return true;
      }
      case '.':
        this._addToFormat(numFormat_DecimalPoint);
        return true;
      case ',':
        this._addToFormat(numFormat_Thousand);
        return true;
      case '%':
        this._addToFormat(numFormat_Percent);
        return true;
      case '@':
        this._addToFormat(numFormat_TextPlaceholder);
        return true;
      case ':':
        this._addToFormat(numFormat_TimeSeparator);
        return true;
      case '/':
        // A "/" is tried as a fraction first: in "?/?" placeholders stand on both sides, while in
        // "d/m" neither side has them.
        if (!this._readFraction()) this._addToFormat(numFormat_DateSeparator);
        return true;
    }
    return false;
  },

  /** Reads the letters of dates, of exponents and of "General". */
  _readDateLetter(next: string): boolean {
    const letter = next.toLowerCase();
    // Has to come before dateLetters, where the "g" would start an era and the "e" behind it an
    // era year.
    if (letter === 'g' && this._GetText(6).toLowerCase() === 'eneral') {
      this._skip(6);
      this._addToFormat(numFormat_General);
      return true;
    }
    if (letter === 'e') {
      // The places of the exponent are taken into the token, as in "E+00", so they are not counted
      // as places of the number. An "e" without a sign and places goes on as an era year.
      const exponent = /^[+-][0#?]+/.exec(this._GetText(32))?.[0];
      if (exponent) {
        this._skip(exponent.length);
        this._addToFormat(numFormat_Scientific, next + exponent);
        return true;
      }
    }
    if (this._ReadAmPm(next)) return true;
    if (letter === 'a') return this._readAfterA(next);
    if (letter === 'b' && /^[12]/.test(this._GetText(1))) {
      // "B2" before the date asks for the Hijri calendar, "B1" for the Gregorian one.
      this.nCalendar = this._GetText(1) === '2' ? hijriCalendar : 0;
      this._skip(1);
      return true;
    }
    const type = dateLetters[letter];
    if (type === undefined) return false;
    this._addToFormat2(new FormatObjDateVal(type, 1, false));
    return true;
  },

  /** Reads "A/P" and the days of the week, "aaa" and "aaaa". */
  _readAfterA(next: string): boolean {
    if (this._GetText(2).toUpperCase() === '/P') {
      // Built from the characters as written, so "a/p" keeps its lower case.
      this.aRawFormat.push(new FormatObj(numFormat_AmPm, next + this._GetText(2)));
      this._skip(2);
      this.bTimePeriod = true;
      this.bDateTime = true;
      return true;
    }
    // The first "a" is already read, so "aaa" leaves a rest of 2 and gives 3. For "a" or "aa"
    // there is no match, and the letter becomes text.
    const rest = /^a{2,3}/i.exec(this._GetText(3))?.[0];
    if (!rest) return false;
    this._skip(rest.length);
    this._addToFormat2(new FormatObjDateVal(numFormat_DayOfWeek, rest.length + 1, false));
    return true;
  },

  /** Reads the denominator after a "/", if the placeholders of a numerator stand before it. */
  _readFraction(): boolean {
    // A denominator is either a fixed number, as in "/16", or placeholders, as in "/??". A leading
    // 0 makes it the latter.
    const written = /^[1-9][0-9]{0,15}/.exec(this._GetText(16))?.[0];
    const empty = written ? undefined : /^[0#?]+/.exec(this._GetText(64))?.[0];
    // Walks back over the placeholders directly before the "/": in "# ?/?" only the "?" is the
    // numerator, and the "#" behind the blank is left for the whole part.
    let start = this.aRawFormat.length;
    while (start > 0 && isDigitPlaceholder(this.aRawFormat[start - 1]!)) start--;
    const numerator = this.aRawFormat.slice(start);
    if (numerator.length === 0 || !(written || empty)) return false;
    // The numerator now lives in the fraction token. Left in the list, its places would be counted
    // a second time as digits of the number.
    this.aRawFormat.length = start;
    this._skip((written ?? empty)!.length);
    const denominator = written
      ? [new FormatObj(numFormat_Text, Number(written))]
      : Array.from(empty!, (character) => new FormatObj(placeholders[character]!));
    this.aRawFormat.push(new FormatObjDecimalFrac(numerator, denominator, Boolean(written)));
    return true;
  },

  /** Reads what stands in brackets: a colour, a condition, a locale or currency, a digit system, elapsed time. */
  _readBracket(): boolean {
    const end = this.formatString.indexOf(']', this.index);
    // Returns before index moves, so the "[" can still be read as text.
    if (end < 0) return false;
    const text = this.formatString.slice(this.index, end);
    this.index = end + 1;
    const name = text.trim().toLowerCase();
    if (/^(h+|m+|s+)$/.test(name)) {
      // Pushed directly, because _addToFormat2 would merge it into letters of the same kind before
      // it and lose the mark of elapsed time.
      this.aRawFormat.push(new FormatObjDateVal(elapsedLetters[name[0]!]!, name.length, true));
    } else if (text[0] === '$') {
      this._readLocale(text.slice(1));
    } else if (/^dbnum[0-9]$/.test(name)) {
      this.DBNum = Number(name.slice(5));
    } else {
      const condition = /^(<>|<=|>=|<|>|=)\s*([+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)$/.exec(name);
      // Without a match this is NaN, and palette[NaN] is undefined. "color0" and "color57" fall
      // outside the 56 entries in the same way.
      const number = Number(/^color\s*(\d{1,2})$/.exec(name)?.[1]);
      if (condition) {
        const operator = condition[1] as ComporationOperator['operator'];
        this.ComporationOperator = { operator, operatorValue: Number(condition[2]) };
      } else if (Object.hasOwn(colors, name) || palette[number - 1] !== undefined) {
        // "??" and not "||", since black is 0. "Color3" takes palette[2], 0xFF0000.
        this.Color = colors[name] ?? palette[number - 1]!;
        // Kept as written, for toString to put back between the brackets.
        this.sColor = text.trim();
      }
    }
    // Brackets with unknown content are consumed as well, and leave neither token nor text.
    return true;
  },

  /** Reads "€-407", "-409", "USD", "-ja-JP" or "€-x-euro2". */
  _readLocale(text: string): void {
    const mark = text.length < 64 ? localeMark.exec(text) : null;
    const symbol = mark ? text.slice(0, mark.index) : text;
    const [, name, number] = mark ?? [];
    if (number) {
      // One number holds three fields: "2010401" gives the language 0x0401, the calendar 1 and the
      // digits 2. The unsigned shifts keep the result positive when all 8 digits are used.
      const locale = Number.parseInt(number, 16);
      this.LCID = locale & 0xffff;
      this.nCalendar = (locale >>> 16) & 0xff;
      this.nNumerals = locale >>> 24;
    } else if (name) {
      this.LCID = name.toLowerCase() === 'x-sysdate' ? systemLongDate : findLanguage(name);
    }
    // "-409" has no symbol: it sets the language but adds no token and makes no currency of the
    // section.
    if (symbol !== '') {
      this.CurrencyString = symbol;
      this.bCurrency = true;
      this._addToFormat(numFormat_Currency, symbol);
    }
  },
});
