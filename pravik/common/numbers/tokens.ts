// The tokens of a format section.

export const numFormat_Text = 0;
/** The place of the cell's own text, "@". */
export const numFormat_TextPlaceholder = 1;
export const numFormat_General = 2;
export const numFormat_Digit = 3;
export const numFormat_DigitNoDisp = 4;
export const numFormat_DigitSpace = 5;
export const numFormat_DigitDrop = 6;
export const numFormat_DecimalPoint = 7;
export const numFormat_Thousand = 8;
export const numFormat_Percent = 9;
/** The exponent: its sign and placeholders as written, such as "+00". */
export const numFormat_Scientific = 10;
export const numFormat_DecimalFrac = 11;
export const numFormat_Plus = 12;
export const numFormat_Minus = 13;
/** A blank as wide as a character. */
export const numFormat_Skip = 14;
/** A character that fills the cell. */
export const numFormat_Repeat = 15;
export const numFormat_Currency = 16;
export const numFormat_DateSeparator = 17;
export const numFormat_TimeSeparator = 18;
export const numFormat_AmPm = 19;
export const numFormat_Year = 20;
export const numFormat_Month = 21;
export const numFormat_MonthMinute = 22;
export const numFormat_Day = 23;
export const numFormat_DayOfWeek = 24;
export const numFormat_Hour = 25;
export const numFormat_Minute = 26;
export const numFormat_Second = 27;
/** Fractions of a second; the value counts their digits. */
export const numFormat_Millisec = 28;
/** The name of the era and the year in it, of calendars that count by eras. */
export const numFormat_Era = 29;
export const numFormat_EraYear = 30;
export const numFormat_BuddhistYear = 31;

export class FormatObj {
  type: number;
  val: string | number | null;

  constructor(type: number, val: string | number | null = null) {
    this.type = type;
    this.val = val;
  }
}

/** A part of a date or time; `val` counts its letters. */
export class FormatObjDateVal extends FormatObj {
  declare val: number;
  /** The part holds all the time there is, as "[h]" shows hours beyond a day. */
  bElapsed: boolean;

  constructor(type: number, nCount: number, bElapsed: boolean) {
    super(type, nCount);
    this.bElapsed = bElapsed;
  }
}

export class FormatObjDecimalFrac extends FormatObj {
  aLeft: FormatObj[];
  aRight: FormatObj[];
  /** The denominator is written in the code. */
  bNumRight: boolean;
  numerator = 0;
  denominator = 0;

  constructor(aLeft: FormatObj[], aRight: FormatObj[], bNumRight: boolean) {
    super(numFormat_DecimalFrac);
    this.aLeft = aLeft;
    this.aRight = aRight;
    this.bNumRight = bNumRight;
  }
}

export function isDigitPlaceholder({ type }: FormatObj): boolean {
  return type >= numFormat_Digit && type <= numFormat_DigitDrop;
}

export function isDatePart({ type }: FormatObj): boolean {
  return type >= numFormat_AmPm && type <= numFormat_BuddhistYear;
}
