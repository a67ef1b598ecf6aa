import { addMethods, type MethodsIn } from '../base/methods.ts';
import { CellValueType, NumFormatType } from './constants.ts';
import type { CultureInfo } from './cultureTable.ts';
import { g_oLcidIdToNameMap } from './cultureTable.ts';
import { dateFormatting } from './dateFormatting.ts';
import { fieldReading } from './fieldReading.ts';
import { numberFormatting } from './numberFormatting.ts';
import { createRunColor, createRunFont, type FormatRun, type PendingText, type RunFont } from './runs.ts';
import { sectionPreparation } from './sectionPreparation.ts';
import { sectionReading } from './sectionReading.ts';
import { sectionWriting } from './sectionWriting.ts';
import { type DateParts, splitSerialDate } from './serialDates.ts';
import {
  type FormatObj,
  numFormat_Digit,
  numFormat_DigitDrop,
  numFormat_DigitNoDisp,
  numFormat_DigitSpace,
  numFormat_General,
  numFormat_Text,
  numFormat_TextPlaceholder,
} from './tokens.ts';

/** The digits 0 to 9 of the first digit system of Chinese, Japanese and Korean. */
export const dBNum1Numbers = ['〇', '一', '二', '三', '四', '五', '六', '七', '八', '九'];

/** The condition of a section such as "[>=100]0.0". */
export interface ComporationOperator {
  operator: '=' | '<>' | '<' | '<=' | '>' | '>=';
  operatorValue: number;
}

const groups = [
  sectionReading,
  fieldReading,
  sectionPreparation,
  numberFormatting,
  dateFormatting,
  sectionWriting,
] as const;

export interface NumFormat extends MethodsIn<typeof groups> {}

/** One section of a number format code. */
export class NumFormat {
  formatString = '';
  length = 0;
  index = 0;
  readonly EOF = -1;
  aRawFormat: FormatObj[] = [];
  /** What stands up to the decimal point, and what follows it. */
  aDecFormat: FormatObj[] = [];
  aFracFormat: FormatObj[] = [];
  bDateTime = false;
  bDate = false;
  bTime = false;
  bDay = false;
  nPercent = 0;
  bScientific = false;
  bThousandSep = false;
  nThousandScale = 0;
  bTextFormat = false;
  bTimePeriod = false;
  bMillisec = false;
  bSlash = false;
  bWhole = false;
  bCurrency = false;
  bRepeat = false;
  Color = -1;
  ComporationOperator: ComporationOperator | null = null;
  LCID: number | null = null;
  CurrencyString: string | null = null;
  DBNum = 0;
  bGeneralChart = false;
  bAddMinusIfNes: boolean;

  /** The calendar and the digits that the locale mark of the code asks for; 0 for the usual ones. */
  nCalendar = 0;
  nNumerals = 0;
  /** The colour as the code names it. */
  sColor = '';
  bDecimalPoint = false;
  /** How many digit placeholders stand before and after the decimal point, and how many digits always show. */
  nDecPlaces = 0;
  nMinDec = 0;
  nFracPlaces = 0;
  nMinFrac = 0;
  /** The unit that times are rounded to, in milliseconds: seconds, or the part of one that the section shows. */
  nTimeUnit = 1000;
  /** The part of a time that counts beyond its usual end, wherever the section shows it; -1 for none. */
  nElapsedPart = -1;
  /** The text around the number, where a section is nothing but that. */
  oPlain: { prefix: string; suffix: string } | null = null;

  constructor(bAddMinusIfNes: boolean) {
    this.bAddMinusIfNes = bAddMinusIfNes;
  }

  /** Reads a section in one of the dialects. */
  setFormat(text: string, type: NumFormatType = NumFormatType.Excel): void {
    this.formatString = text;
    this.length = text.length;
    this.index = 0;
    if (type === NumFormatType.WordFieldDate) {
      this._parseFormatWordDateTime();
      this._prepareFormat();
    } else if (type === NumFormatType.WordFieldNumeric) {
      this._parseFormatWordNumeric('#');
      this._prepareFormat();
    } else if (type === NumFormatType.PDFFormDate) {
      this._parseFormatPDFDateTime();
      this._prepareFormatDatePDF();
      this._prepareFormat();
    } else {
      this._parseFormat();
      this._prepareFormat();
    }
  }

  /** The section is "General" and nothing else. */
  isGeneral(): boolean {
    return this.aRawFormat.length === 1 && this.aRawFormat[0]!.type === numFormat_General;
  }

  /**
   * The runs that show a value. With `bForceEmpty`, a zero shows nothing, as in sheets that hide their zeros.
   */
  format(
    value: number | string,
    nValType: CellValueType | undefined,
    dDigitsCount: number,
    cultureInfo: CultureInfo,
    bChart: boolean,
    bForceEmpty = false,
  ): FormatRun[] {
    if (typeof value === 'string') return this._formatText(value, nValType);
    if (bForceEmpty && value === 0) return [];
    if (this.bDateTime) return this._formatDateTime(value, cultureInfo);
    return this._formatNumber(value, nValType, dDigitsCount, cultureInfo, bChart);
  }

  _formatText(value: string, nValType: CellValueType | undefined): FormatRun[] {
    const res: FormatRun[] = [];
    if (nValType === CellValueType.Error) {
      this._CommitText(res, null, value, null);
      return res;
    }
    const oCurText: PendingText = { text: '' };
    for (const token of this.aRawFormat) {
      if (token.type === numFormat_TextPlaceholder || token.type === numFormat_General) oCurText.text += value;
      else this._addLiteral(res, oCurText, token);
    }
    this._CommitText(res, oCurText, '', null);
    return res;
  }

  /** Splits a serial date. */
  parseDate(serial: number): DateParts {
    return splitSerialDate(serial);
  }

  /** The text with its digits in the section's digit system. */
  _replaceDBNumDigit(text: string): string {
    if (this.DBNum !== 1 || this.LCID === null) return text;
    const language = g_oLcidIdToNameMap[this.LCID]?.slice(0, 2);
    if (language !== 'zh' && language !== 'ja' && language !== 'ko') return text;
    return text.replace(/[0-9]/g, (digit) => dBNum1Numbers[Number(digit)]!);
  }

  /** Adds a text to the runs, after the plain text that is still pending. */
  _CommitText(res: FormatRun[], oCurText: PendingText | null, textVal: string, format: RunFont | null): void {
    if (oCurText && oCurText.text !== '') {
      const pending = oCurText.text;
      oCurText.text = '';
      this._CommitText(res, null, pending, null);
    }
    if (!textVal) return;
    let font = format;
    if (this.Color !== -1) {
      font ??= createRunFont();
      font.c = createRunColor(this.Color);
    }
    const last = res[res.length - 1];
    const isSame = last && (last.format && font ? last.format.isEqual(font) : !last.format && !font);
    if (isSame) last.text += textVal;
    else res.push(font ? { text: textVal, format: font } : { text: textVal });
  }

  /** Shows a placeholder for which the number has no digit. */
  _AddDigItem(res: FormatRun[], oCurText: PendingText, item: FormatObj): void {
    const following = typeof item.val === 'string' ? item.val : '';
    switch (item.type) {
      case numFormat_Digit:
        oCurText.text += `0${following}`;
        break;
      case numFormat_Text:
      case numFormat_DigitNoDisp:
        oCurText.text += following;
        break;
      case numFormat_DigitSpace:
      case numFormat_DigitDrop: {
        const blank = createRunFont();
        blank.skip = true;
        this._CommitText(res, oCurText, '0', blank);
        oCurText.text += following;
        break;
      }
    }
  }
}
addMethods(NumFormat, groups);
