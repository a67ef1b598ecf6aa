import { DynamicFilterType as Type } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { dateToSerial, splitSerialDate } from '../../common/numbers/serialDates.ts';
import { compareValues } from '../calculation/values.ts';
import type { FilteredCell } from './columnFilters.ts';

const daysInWeek = 7;

/** The days of a period around a day: the first one, and the first one behind it. */
function periodOf(type: number, today: number): readonly [from: number, to: number] | null {
  const { year, month, dayWeek } = splitSerialDate(today);
  const startOf = (months: number): number => {
    const count = year * 12 + months;
    return dateToSerial(Math.floor(count / 12), ((count % 12) + 12) % 12, 1) ?? 0;
  };
  const around = (step: number, length: number, first: number): readonly [number, number] => [
    startOf(first + step * length),
    startOf(first + (step + 1) * length),
  ];
  const days = (step: number, length: number, first: number): readonly [number, number] => [
    first + step * length,
    first + (step + 1) * length,
  ];
  const quarter = month - (month % 3);
  const sunday = today - dayWeek;
  const periods: Readonly<Record<number, readonly [number, number]>> = {
    [Type.yesterday]: days(-1, 1, today),
    [Type.today]: days(0, 1, today),
    [Type.tomorrow]: days(1, 1, today),
    [Type.lastWeek]: days(-1, daysInWeek, sunday),
    [Type.thisWeek]: days(0, daysInWeek, sunday),
    [Type.nextWeek]: days(1, daysInWeek, sunday),
    [Type.lastMonth]: around(-1, 1, month),
    [Type.thisMonth]: around(0, 1, month),
    [Type.nextMonth]: around(1, 1, month),
    [Type.lastQuarter]: around(-1, 3, quarter),
    [Type.thisQuarter]: around(0, 3, quarter),
    [Type.nextQuarter]: around(1, 3, quarter),
    [Type.lastYear]: around(-1, 12, 0),
    [Type.thisYear]: around(0, 12, 0),
    [Type.nextYear]: around(1, 12, 0),
    [Type.yearToDate]: [startOf(0), today + 1],
  };
  return periods[type] ?? null;
}

/** The months of a rule that holds in every year: a quarter or a month. */
function monthsOf(type: number): readonly number[] | null {
  if (type >= Type.Q1 && type <= Type.Q4) return [0, 1, 2].map((month) => (type - Type.Q1) * 3 + month);
  return type >= Type.M1 && type <= Type.M12 ? [type - Type.M1] : null;
}

/** A rule that depends on the other cells or on the day. */
export class DynamicFilter {
  Type: number = Type.null;
  /** The average, or the first day. */
  Val: number | null = null;
  /** The first day behind the period. */
  MaxVal: number | null = null;

  /** Works out what the rule comes to now. */
  init(values: readonly number[], now = new Date()): void {
    const period = periodOf(this.Type, dateToSerial(now.getFullYear(), now.getMonth(), now.getDate()) ?? 0);
    if (period) [this.Val, this.MaxVal] = period;
    else if (this.Type === Type.aboveAverage || this.Type === Type.belowAverage)
      this.Val = values.length ? values.reduce((sum, value) => sum + value, 0) / values.length : null;
  }

  isHideValue({ number }: FilteredCell): boolean {
    const { Val, MaxVal } = this;
    if (number === null) return true;
    const months = monthsOf(this.Type);
    if (months) return !months.includes(splitSerialDate(number).month);
    if (Val === null) return false;
    if (this.Type === Type.aboveAverage) return !(compareValues(number, Val) > 0);
    if (this.Type === Type.belowAverage) return !(compareValues(number, Val) < 0);
    return number < Val || (MaxVal !== null && number >= MaxVal);
  }
}
