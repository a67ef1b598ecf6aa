import { EDateTimeGroup, c_oKweCustomAutoFilter as Op } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { oGeneralEditFormatCache } from '../../common/numbers/generalFormat.ts';
import { splitSerialDate } from '../../common/numbers/serialDates.ts';
import { getFormatByStandardId } from '../../common/numbers/standardFormats.ts';
import { compareTexts } from '../../common/numbers/textOrder.ts';
import { SoughtPattern } from '../../common/text/SoughtText.ts';
import { type NumberKind, readEntry } from '../../common/textImport/readEntry.ts';
import { wildcard } from '../calculation/functions/shared.ts';
import { compareValues } from '../calculation/values.ts';
import { logicalOf } from '../sheet/cells/errorTexts.ts';
import type { Color } from '../styles/colors.ts';

/** A cell as filters see it. */
export interface FilteredCell {
  /** What it shows. */
  readonly text: string;
  /** The same in files, where every language has another word for it: "TRUE", "#N/A". */
  readonly common?: string | null;
  readonly number: number | null;
  /** The number is shown as a day, with or without a time. */
  readonly isDate: boolean;
  /** What the number is shown as, where that is a time without a day. */
  readonly time: 'time' | 'race' | null;
  readonly fill: Color | null;
  readonly fonts: readonly (Color | null)[];
}

/** What most values of a column are. */
export type ValueKind = 'text' | NumberKind;

/** A number as people write a day or a time: as short as it says all. */
export function writtenAs(kind: ValueKind, number: number): string {
  const day = getFormatByStandardId(14) ?? '';
  const codes = {
    date: [day, `${day} h:mm`, `${day} h:mm:ss`],
    time: ['h:mm', 'h:mm:ss', '[h]:mm:ss'],
    race: ['[m]:ss.00', '[m]:ss.000', '[h]:mm:ss'],
  };
  if (kind === 'text' || kind === 'number') return oGeneralEditFormatCache.format(number);
  const isSame = (text: string): boolean => compareValues(readEntry(text, kind)?.value ?? null, number) === 0;
  const texts = codes[kind].map((code) => oNumFormatCache.get(code)._formatToText(number));
  return texts.find(isSame) ?? oGeneralEditFormatCache.format(number);
}

const plain = (text: string): string => text.trim().toLowerCase();

/**
 * A number with a point before its decimals and blanks between its other digits. Files have the values of a filter as the
 * language of those who chose them writes numbers.
 */
const inAnyLanguage = (text: string, decimal: string): string =>
  plain(text).replace(/[.,'’\s]/g, (sign) => (sign === decimal ? '.' : ' '));

const units = ['Year', 'Month', 'Day', 'Hour', 'Minute', 'Second'] as const;
const depths: Readonly<Record<number, number>> = {
  [EDateTimeGroup.datetimegroupYear]: 1,
  [EDateTimeGroup.datetimegroupMonth]: 2,
  [EDateTimeGroup.datetimegroupDay]: 3,
  [EDateTimeGroup.datetimegroupHour]: 4,
  [EDateTimeGroup.datetimegroupMinute]: 5,
  [EDateTimeGroup.datetimegroupSecond]: 6,
};

/** The keys of all units that a moment is in, from its year on. */
export function keysOfDate(serial: number): string[] {
  const { year, month, d, hour, min, sec } = splitSerialDate(serial);
  let key = '';
  return [year, month + 1, d, hour, min, sec].map((part) => {
    key += key ? `-${part}` : part;
    return key;
  });
}

/** A year, a month of a year, or another unit of time. */
export class DateGroupItem {
  DateTimeGrouping: number = EDateTimeGroup.datetimegroupDay;
  Year: number | null = null;
  Month: number | null = null;
  Day: number | null = null;
  Hour: number | null = null;
  Minute: number | null = null;
  Second: number | null = null;

  /** The same for all that is within the unit. */
  get key(): string {
    return units
      .slice(0, depths[this.DateTimeGrouping])
      .map((unit) => this[unit])
      .join('-');
  }
}

/** A year, a month or a day as one number: columns may have a hundred thousand of them. */
const dayCode = (year: number, month: number, day: number): number => year * 1000 + month * 50 + day;

/** The values that a column shows. */
export class Filters {
  Values = new Set<string>();
  Dates: DateGroupItem[] = [];
  Blank: boolean | null = null;
  private lowerCaseValues: ReadonlySet<string> | null = null;
  private common: ReadonlySet<string> | null = null;
  private numbers: ReadonlySet<string> | null = null;
  private shownDates: { days: ReadonlySet<number>; times: ReadonlySet<string> } | null = null;

  private isDateShown(serial: number): boolean {
    if (!this.shownDates) {
      const isOfDays = ({ DateTimeGrouping }: DateGroupItem): boolean => depths[DateTimeGrouping]! <= 3;
      const days = this.Dates.filter(isOfDays).map(({ DateTimeGrouping, Year, Month, Day }) => {
        const depth = depths[DateTimeGrouping]!;
        return dayCode(Year ?? 0, depth > 1 ? (Month ?? 0) : 0, depth > 2 ? (Day ?? 0) : 0);
      });
      const times = this.Dates.filter((item) => !isOfDays(item)).map(({ key }) => key);
      this.shownDates = { days: new Set(days), times: new Set(times) };
    }
    const { days, times } = this.shownDates;
    const { year, month, d } = splitSerialDate(serial);
    if (days.has(dayCode(year, 0, 0)) || days.has(dayCode(year, month + 1, 0)) || days.has(dayCode(year, month + 1, d)))
      return true;
    return times.size > 0 && keysOfDate(serial).some((key) => times.has(key));
  }

  isHideValue(cell: FilteredCell): boolean {
    if (cell.isDate) return !this.isDateShown(cell.number!);
    const value = plain(cell.text);
    if (!value) return !this.Blank;
    this.lowerCaseValues ??= new Set(Array.from(this.Values, plain));
    if (this.lowerCaseValues.has(value)) return false;
    if (cell.common) {
      this.common ??= new Set(Array.from(this.Values, (one) => plain(logicalOf(one))));
      return !this.common.has(plain(cell.common));
    }
    if (cell.number === null) return true;
    const readings = (text: string): string[] => ['.', ','].map((decimal) => inAnyLanguage(text, decimal));
    this.numbers ??= new Set([...this.Values].flatMap(readings));
    return !this.numbers.has(inAnyLanguage(value, g_oDefaultCultureInfo.NumberDecimalSeparator));
  }
}

const wildcardForms: Readonly<Record<number, readonly [stored: number, before: string, behind: string]>> = {
  [Op.beginsWith]: [Op.equals, '', '*'],
  [Op.doesNotBeginWith]: [Op.doesNotEqual, '', '*'],
  [Op.endsWith]: [Op.equals, '*', ''],
  [Op.doesNotEndWith]: [Op.doesNotEqual, '*', ''],
  [Op.contains]: [Op.equals, '*', '*'],
  [Op.doesNotContain]: [Op.doesNotEqual, '*', '*'],
};

/** A comparison with a value. Beginnings, ends and parts of texts are comparisons with a pattern in files. */
export class CustomFilter {
  Operator: number = Op.equals;
  Val = '';

  /** Among texts, "007" and "12-5" are texts, too. */
  static of(Operator: number, typed: string, kind: ValueKind = 'number'): CustomFilter {
    const condition = new CustomFilter();
    const form = wildcardForms[Operator];
    if (form) {
      const [stored, before, behind] = form;
      condition.Operator = stored;
      condition.Val = before + typed + behind;
      return condition;
    }
    condition.Operator = Operator;
    const number = kind === 'text' ? undefined : readEntry(typed, kind)?.value;
    condition.Val = number === undefined ? typed : String(number);
    // A blank stands for nothing at all.
    if (Operator === Op.doesNotEqual && !typed.trim()) condition.Val = ' ';
    return condition;
  }

  /** As people chose it, for a column that has mostly such values. */
  forInterface(kind: ValueKind): { operator: number; text: string } {
    const { Operator, Val } = this;
    const [isFromStart, isToEnd] = [!Val.startsWith('*'), !Val.endsWith('*')];
    if (Val.length > 1 && Val !== '**' && !(isFromStart && isToEnd)) {
      const form = Object.entries(wildcardForms).find(
        ([, [stored, before, behind]]) =>
          (stored === Op.doesNotEqual) === (Operator === Op.doesNotEqual) &&
          !before === isFromStart &&
          !behind === isToEnd,
      )!;
      return { operator: Number(form[0]), text: Val.slice(isFromStart ? 0 : 1, isToEnd ? undefined : -1) };
    }
    const number = Val.trim() && kind !== 'text' ? Number(Val) : Number.NaN;
    return { operator: Operator, text: Number.isFinite(number) ? writtenAs(kind, number) : Val.trim() };
  }

  /** Whether a cell says what a pattern does, as it shows or as people type its number. Nobody knows the number of a day. */
  private isLike({ text, common, number, isDate, time }: FilteredCell): boolean {
    const pattern = new SoughtPattern(wildcard(this.Val.trim()), 'iu');
    if (pattern.test(text.trim()) || plain(text) === plain(this.Val)) return true;
    if (common) return plain(common) === plain(logicalOf(this.Val));
    return number !== null && !isDate && !time && pattern.test(oGeneralEditFormatCache.format(number));
  }

  isHideValue(cell: FilteredCell): boolean {
    const { Operator, Val } = this;
    const { text, number } = cell;
    const wanted = Val.trim() ? Number(Val) : Number.NaN;
    if (Operator === Op.equals || Operator === Op.doesNotEqual) {
      const isNumber = Number.isFinite(wanted) && number !== null;
      const isSame = isNumber ? compareValues(number, wanted) === 0 : this.isLike(cell);
      return isSame === (Operator === Op.doesNotEqual);
    }
    const isComparable = (number !== null) === Number.isFinite(wanted) && text.trim() !== '';
    if (!isComparable) return true;
    const order = number === null ? compareTexts(text, Val) : compareValues(number, wanted);
    if (Operator === Op.isGreaterThan) return !(order > 0);
    if (Operator === Op.isGreaterThanOrEqualTo) return !(order >= 0);
    return Operator === Op.isLessThan ? !(order < 0) : !(order <= 0);
  }
}

/** One or two comparisons. */
export class CustomFilters {
  /** Both must hold; else one is enough. */
  And: boolean | null = null;
  CustomFilters: CustomFilter[] = [];

  isHideValue(cell: FilteredCell): boolean {
    const hidden = this.CustomFilters.slice(0, 2).map((condition) => condition.isHideValue(cell));
    return hidden.length > 0 && (this.And ? hidden.includes(true) : !hidden.includes(false));
  }
}

/** What is high or low of a cell: of a text, the number that it begins with, as in "3 apples". */
export function sizeOf({ number, text }: FilteredCell): number | null {
  const size = number ?? Number.parseFloat(text);
  return Number.isFinite(size) ? size : null;
}

/** The highest or lowest values. */
export class Top10 {
  Top: boolean | null = null;
  Percent: boolean | null = null;
  Val: number | null = null;
  /** The value at which the shown ones end. */
  FilterVal: number | null = null;

  /** Finds the end among the values of a column. */
  init(values: readonly number[]): void {
    const isTop = this.Top !== false;
    const numbers = [...new Set(values)].sort((one, other) => (isTop ? other - one : one - other));
    const wanted = this.Val ?? 10;
    const count = this.Percent ? Math.max(1, Math.trunc((numbers.length * wanted) / 100)) : wanted;
    // Fewer values than asked for are all shown.
    this.FilterVal = numbers[Math.min(count, numbers.length) - 1] ?? this.FilterVal;
  }

  isHideValue(cell: FilteredCell): boolean {
    const { Top, FilterVal } = this;
    const size = sizeOf(cell);
    if (size === null || FilterVal === null) return true;
    return Top === false ? size > FilterVal : size < FilterVal;
  }
}

/** Cells with a colour, or without one. */
export class ColorFilter {
  /** False for the colour of the text. */
  CellColor: boolean | null = null;
  /** The place of a format of the workbook, whose fill has the colour. */
  DxfId: number | null = null;

  isHideValue({ fill, fonts }: FilteredCell, wanted: Color | null): boolean {
    // Black is what texts are without a colour.
    const isSame = (own: Color | null): boolean => (own?.rgb || 0) === (wanted?.rgb || 0);
    return this.CellColor === false ? !fonts.some(isSame) : !isSame(fill);
  }
}
