import { bDate1904 } from '../base/globals.ts';
import { CellValueType, c_oKweNumFormatType, gc_nMaxDigCount, NumFormatType } from './constants.ts';
import { checkCultureInfoFontPicker, g_oDefaultCultureInfo, ownCurrency, registerCharacters } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';
import { oNumFormatCache } from './formatCache.ts';
import { kwe_CFormatCellsInfo } from './kwe_CFormatCellsInfo.ts';
import { NumFormat } from './NumFormat.ts';
import { round } from './rounding.ts';
import { createFill, type FormatRun, runsToText } from './runs.ts';
import { getFormatCells } from './standardFormats.ts';
import { type FormatObj, numFormat_General, numFormat_Hour, numFormat_Second, numFormat_Text } from './tokens.ts';

/** The runs of values, and all that they depend on beside the value. */
interface FormattedValues {
  nValType: CellValueType | undefined;
  dDigitsCount: number;
  bChart: boolean;
  LCID: number;
  decimal: string;
  group: string;
  is1904: boolean;
  bForceEmpty: boolean;
  runs: Map<number | string, FormatRun[]>;
}

/** Signs of currencies, such as "€" and "R$". */
const currency = /[A-Z]{0,3}\$|\p{Sc}/u;

const plainNumber = /^\s*[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?\s*$/i;

function toNumber(value: number | string): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  return plainNumber.test(value) ? Number(value) : null;
}

/** Splits a code at the semicolons that stand for themselves. */
function splitSections(code: string, formatType: NumFormatType): string[] {
  if (formatType === NumFormatType.WordFieldDate || formatType === NumFormatType.PDFFormDate) return [code];
  const isWord = formatType === NumFormatType.WordFieldNumeric;
  const sections: string[] = [];
  let start = 0;
  for (let i = 0; i < code.length && sections.length < 4; i++) {
    const character = code[i]!;
    if (character === ';') {
      sections.push(code.slice(start, i));
      start = i + 1;
    } else if (isWord ? character === "'" : character === '"' || character === '[') {
      const end = code.indexOf(character === '[' ? ']' : character, i + 1);
      if (end >= 0) i = end;
      else if (character !== '[') break;
    } else if (!isWord && /[\\_*]/.test(character)) i++;
  }
  if (sections.length < 4) sections.push(code.slice(start));
  return sections;
}

function meetsCondition(value: number, { ComporationOperator }: NumFormat): boolean {
  if (!ComporationOperator) return true;
  const limit = ComporationOperator.operatorValue;
  switch (ComporationOperator.operator) {
    case '=':
      return value === limit;
    case '<>':
      return value !== limit;
    case '<':
      return value < limit;
    case '<=':
      return value <= limit;
    case '>':
      return value > limit;
    case '>=':
      return value >= limit;
  }
}

/** Whether a section shows amounts as thousands or a share, or with more words than their currency. */
function saysMore(section: NumFormat | null): boolean {
  const { CurrencySymbol } = g_oDefaultCultureInfo;
  const isWord = ({ type, val }: FormatObj): boolean =>
    type === numFormat_Text && /[\p{L}\p{N}]/u.test(String(val).replace(currency, '').replace(CurrencySymbol, ''));
  return section !== null && (section.nThousandScale > 0 || section.nPercent > 0 || section.aRawFormat.some(isWord));
}

/** A whole number format code. Formats are shared: ask `oNumFormatCache` for them. */
export class CellFormat {
  readonly sFormat: string;
  oPositiveFormat: NumFormat | null = null;
  oNegativeFormat: NumFormat | null = null;
  oNullFormat: NumFormat | null = null;
  oTextFormat: NumFormat | null = null;
  aComporationFormats: NumFormat[] | null = null;
  /** Formatted values, apart for everything that they depend on. */
  readonly formatCache: FormattedValues[] = [];
  /** The sections for numbers among those with conditions. */
  #aNumericFormats: readonly NumFormat[] = [];
  /** A section shows values on charts otherwise than in cells. */
  readonly #bGeneralChart: boolean;

  constructor(format: string, formatType: NumFormatType = NumFormatType.Excel) {
    this.sFormat = format;
    const isExcel = formatType === NumFormatType.Excel;
    const sections = splitSections(format || (isExcel ? 'General' : ''), formatType).map((text, index) => {
      const section = new NumFormat(index === 0);
      section.setFormat(text, formatType);
      return section;
    });
    this.#bGeneralChart = sections.some(({ bGeneralChart }) => bGeneralChart);
    if (sections.length === 4) sections[3]!.bTextFormat = true;
    if (sections.some(({ ComporationOperator }) => ComporationOperator)) this.#setComparison(sections);
    else this.#setSections(sections);
  }

  #setSections(sections: NumFormat[]): void {
    const first = sections[0]!;
    const last = sections[sections.length - 1]!;
    const hasText = sections.length > 1 && last.bTextFormat;
    const numeric = hasText ? sections.slice(0, -1) : sections;
    this.oPositiveFormat = first;
    this.oNegativeFormat = numeric[1] ?? first;
    this.oNullFormat = numeric[2] ?? first;
    this.oTextFormat = hasText ? last : first;
  }

  #setComparison(sections: NumFormat[]): void {
    this.aComporationFormats = sections;
    const numeric = sections.filter(({ bTextFormat }) => !bTextFormat);
    this.#aNumericFormats = numeric;
    numeric.forEach((section, index) => {
      const condition = section.ComporationOperator;
      const before = numeric[index - 1]?.ComporationOperator;
      // A section for exactly the numbers below 0 writes its own sign, or leaves it out.
      const isForNegative = condition
        ? condition.operatorValue === 0 && condition.operator.startsWith('<') && condition.operator !== '<>'
        : index === 1 && (numeric.length > 2 || (before?.operatorValue === 0 && before.operator.startsWith('>')));
      section.bAddMinusIfNes = !isForNegative;
    });
  }

  /** The section for a number, or null where no condition holds. */
  getFormatByValue(value: number): NumFormat | null {
    if (!this.aComporationFormats) {
      if (value > 0) return this.oPositiveFormat;
      return value < 0 ? this.oNegativeFormat : this.oNullFormat;
    }
    const numeric = this.#aNumericFormats;
    const found = numeric.find((section, index) => {
      if (section.ComporationOperator || index === numeric.length - 1) return meetsCondition(value, section);
      // A section without a condition keeps the numbers that it has in other codes.
      if (index === 0) return numeric.length === 2 ? value >= 0 : value > 0;
      return value < 0;
    });
    return found ?? null;
  }

  getTextFormat(): NumFormat | null {
    if (!this.aComporationFormats) return this.oTextFormat?.bTextFormat ? this.oTextFormat : null;
    return this.aComporationFormats.find((section) => !section.ComporationOperator && section.bTextFormat) ?? null;
  }

  /** The runs that show a value. They are shared: callers must not change them. */
  format(
    value: number | string,
    nValType?: CellValueType,
    dDigitsCount: number = gc_nMaxDigCount,
    bChart = false,
    cultureInfo: CultureInfo | null = null,
    bNoCache = false,
    bForceEmpty = false,
  ): FormatRun[] {
    const culture = cultureInfo ?? g_oDefaultCultureInfo;
    if (bNoCache) return this.#format(value, nValType, dDigitsCount, bChart, culture, bForceEmpty);
    const known = this.#getKnown(nValType, dDigitsCount, bChart && this.#bGeneralChart, culture, bForceEmpty);
    let runs = known.get(value);
    if (!runs) {
      runs = this.#format(value, nValType, dDigitsCount, bChart, culture, bForceEmpty);
      known.set(value, runs);
    }
    return runs;
  }

  #getKnown(
    nValType: CellValueType | undefined,
    dDigitsCount: number,
    bChart: boolean,
    { LCID, NumberDecimalSeparator: decimal, NumberGroupSeparator: group }: CultureInfo,
    bForceEmpty: boolean,
  ): Map<number | string, FormatRun[]> {
    for (const known of this.formatCache) {
      if (
        known.nValType === nValType &&
        known.dDigitsCount === dDigitsCount &&
        known.bChart === bChart &&
        known.LCID === LCID &&
        known.decimal === decimal &&
        known.group === group &&
        known.is1904 === bDate1904 &&
        known.bForceEmpty === bForceEmpty
      ) {
        return known.runs;
      }
    }
    const runs = new Map<number | string, FormatRun[]>();
    const setting = { nValType, dDigitsCount, bChart, LCID, decimal, group, is1904: bDate1904, bForceEmpty };
    this.formatCache.push({ ...setting, runs });
    return runs;
  }

  #format(
    value: number | string,
    nValType: CellValueType | undefined,
    dDigitsCount: number,
    bChart: boolean,
    culture: CultureInfo,
    bForceEmpty: boolean,
  ): FormatRun[] {
    const number = nValType === CellValueType.String ? null : toNumber(value);
    const section = number === null ? this.getTextFormat() : this.getFormatByValue(number);
    if (section) {
      return section.format(number ?? String(value), nValType, dDigitsCount, culture, bChart, bForceEmpty);
    }
    if (number === null || !this.aComporationFormats) return [{ text: String(value) }];
    // One condition alone says nothing of all other numbers.
    const isAlone = this.aComporationFormats.length === 1;
    return isAlone
      ? oNumFormatCache.get('General').format(number, nValType, dDigitsCount, bChart, culture)
      : createFill();
  }

  _formatToText(
    value: number | string,
    nValType?: CellValueType,
    dDigitsCount: number = gc_nMaxDigCount,
    bChart = false,
    cultureInfo: CultureInfo | null = null,
    bForceEmpty = false,
  ): string {
    return runsToText(this.format(value, nValType, dDigitsCount, bChart, cultureInfo, false, bForceEmpty));
  }

  /** The text of a chart label. */
  formatToChart(value: number | string): string {
    return this._formatToText(value, CellValueType.Number, gc_nMaxDigCount, true);
  }

  /** The text of a field result. */
  formatToWord(value: number, dDigitsCount: number = gc_nMaxDigCount, cultureInfo: CultureInfo | null = null): string {
    return this._formatToText(value, CellValueType.Number, dDigitsCount, false, cultureInfo);
  }

  toString(nShift = 0, useLocaleFormat = false): string {
    if (this.aComporationFormats) {
      return this.aComporationFormats.map((section) => section.toString(nShift, useLocaleFormat)).join(';');
    }
    const first = this.oPositiveFormat;
    return [first, this.oNegativeFormat, this.oNullFormat, this.oTextFormat]
      .filter((section, index) => section && (index === 0 || section !== first))
      .map((section) => section!.toString(nShift, useLocaleFormat))
      .join(';');
  }

  /** A number without what the format hides of it. General formats, days and fractions hide nothing that counts. */
  roundAsShown(value: number): number {
    const section = this.getFormatByValue(value);
    const { aRawFormat = [], nDecPlaces = 0, nFracPlaces = 0, nPercent = 0, nThousandScale = 0 } = section ?? {};
    const isGeneral = aRawFormat.some(({ type }) => type === numFormat_General);
    if (!section || isGeneral || section.bDateTime || section.bSlash || section.bTextFormat) return value;
    if (nDecPlaces + nFracPlaces === 0) return value;
    if (section.bScientific) return nDecPlaces === 1 ? Number(value.toExponential(nFracPlaces)) : value;
    return round(value, nFracPlaces + 2 * nPercent - 3 * nThousandScale);
  }

  /** Puts the code with more or fewer decimal places into `output`; false where the format has no decimals. */
  shiftFormat(output: { format?: string }, nShift: number): boolean {
    const section = this.#getFirstSection();
    if (!section || section.isGeneral() || section.bDateTime || section.bSlash || section.bTextFormat) return false;
    if (section.nDecPlaces === 0) return false;
    output.format = this.toString(nShift);
    return true;
  }

  #getFirstSection(): NumFormat | null {
    return this.oPositiveFormat ?? this.aComporationFormats?.[0] ?? null;
  }

  isGeneralFormat(): boolean {
    return Boolean(this.oPositiveFormat?.isGeneral()) && this.oPositiveFormat === this.oNegativeFormat;
  }

  isDateTimeFormat(): boolean {
    return Boolean(this.#getFirstSection()?.bDateTime);
  }

  isDateFormat(): boolean {
    return Boolean(this.#getFirstSection()?.bDate);
  }

  isTimeFormat(): boolean {
    return Boolean(this.#getFirstSection()?.bTime);
  }

  /** Whether times have parts of a second, as those of races. */
  hasPartsOfSeconds(): boolean {
    return Boolean(this.#getFirstSection()?.bMillisec);
  }

  /** Whether times are shown as minutes and seconds. */
  isWithoutHours(): boolean {
    const tokens = this.#getFirstSection()?.aRawFormat ?? [];
    const shows = (part: number): boolean => tokens.some(({ type }) => type === part);
    return shows(numFormat_Second) && !shows(numFormat_Hour);
  }

  /** Whether numbers are shown as percentages or fractions, whatever else the code says. */
  isPercentFormat(): boolean {
    return (this.#getFirstSection()?.nPercent ?? 0) > 0;
  }

  isFractionFormat(): boolean {
    return Boolean(this.#getFirstSection()?.bSlash);
  }

  isTextFormat(): boolean {
    return Boolean(this.#getFirstSection()?.bTextFormat);
  }

  getType(): c_oKweNumFormatType {
    return this.getTypeInfo().kwe_getType();
  }

  getTypeInfo(): kwe_CFormatCellsInfo {
    const section = this.#getFirstSection();
    if (!section) {
      const info = new kwe_CFormatCellsInfo();
      info.kwe_setType(c_oKweNumFormatType.General);
      info.kwe_setDecimalPlaces(0);
      return info;
    }
    const info = section.getFormatCellsInfo();
    info.kwe_setType(this._getType(section));
    if (info.kwe_getCurrencySymbol() !== null) return info;
    // The usual currency stands in codes as a text, and so do those of other countries in their files.
    const { CurrencySymbol, LCID } = g_oDefaultCultureInfo;
    const texts = section.aRawFormat.flatMap(({ type, val }) => (type === numFormat_Text ? String(val).trim() : []));
    const isOwn = texts.includes(CurrencySymbol);
    if (isOwn && ownCurrency() === null) info.kwe_setSymbol(LCID);
    else if (isOwn) info.kwe_setCurrencySymbol(CurrencySymbol);
    else info.kwe_setCurrencySymbol(texts.find((text) => currency.exec(text)?.[0] === text) ?? null);
    return info;
  }

  _getType(section: NumFormat): c_oKweNumFormatType {
    const types = c_oKweNumFormatType;
    if (section.isGeneral()) return types.General;
    if (section.bDateTime) return section.bDate ? types.Date : types.Time;
    // Conditions, and other words for 0, are nothing that a category has fields for.
    const isUsual = !this.aComporationFormats && ![this.oNegativeFormat, this.oNullFormat].some(saysMore);
    if (this.isMoney() && isUsual) return section.bRepeat ? types.Accounting : types.Currency;
    const info = section.getFormatCellsInfo();
    const categories = [types.Text, types.Percent, types.Scientific, types.Number, types.Fraction];
    for (const type of [...categories, types.Currency, types.Accounting]) {
      info.kwe_setType(type);
      if (getFormatCells(info).includes(this.sFormat)) return type;
    }
    return types.Custom;
  }

  /** Whether numbers are amounts in a currency, and no prices such as "€/m²". */
  isMoney(): boolean {
    const section = this.#getFirstSection();
    if (!section || saysMore(section)) return false;
    // Many symbols are letters, which only those who pay with them take for one.
    const { CurrencySymbol } = g_oDefaultCultureInfo;
    return (
      section.bCurrency ||
      section.aRawFormat.some(({ val }) => typeof val === 'string' && val.trim() === CurrencySymbol)
    );
  }

  /** Has the fonts loaded for what the code and the cultures it names may show. */
  checkCultureInfoFontPicker(): void {
    registerCharacters(this.sFormat);
    const sections = [this.oPositiveFormat, this.oNegativeFormat, this.oNullFormat, this.oTextFormat];
    for (const section of [...sections, ...(this.aComporationFormats ?? [])]) {
      if (section && section.LCID !== null) checkCultureInfoFontPicker(section.LCID);
    }
  }
}

oNumFormatCache.setFormatClass(CellFormat);
