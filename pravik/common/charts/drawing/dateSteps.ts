import { bDate1904 } from '../../base/globals.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CAxisBase, CDateAx } from '../model/axes.ts';
import { TIME_UNIT_DAYS, TIME_UNIT_MONTHS, TIME_UNIT_YEARS } from '../model/constants.ts';
import type { CNumLit } from '../model/data.ts';

const dayLength = 86_400_000;
const firstDay = (): number => (bDate1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 30));
const monthsOfYear = 12;
const mostMarks = 400;
/** Points that are as far apart as the shortest month or year are counted in these. */
const shortestMonth = 28;
const shortestYear = 365;

const dateOf = (serial: number): Date => new Date(firstDay() + Math.floor(serial) * dayLength);
const serialOf = (year: number, month: number): number => (Date.UTC(year, month, 1) - firstDay()) / dayLength;

/** As many days as nobody has to count: whole weeks, months or years. */
export function wholeDays(days: number): number {
  if (days <= 2) return days;
  const unit = days < 21 ? 7 : days < 341 ? 31 : 366;
  return Math.ceil(days / unit) * unit;
}

/** How many steps forecasts run on before the first date and behind the last one. */
interface Forecasts {
  readonly behind: number;
  readonly ahead: number;
}

/** The days, months or years along an axis, counted from the first date. */
export class DateSteps {
  /** Where the axis begins and ends. */
  readonly from: number;
  readonly to: number;
  private readonly unit: number;
  private readonly first: number;
  private readonly serials: ReadonlyMap<number, number>;
  private readonly axis: CDateAx;

  constructor(axis: CAxisBase, { pts }: CNumLit, { behind, ahead }: Forecasts = { behind: 0, ahead: 0 }) {
    this.axis = axis as CDateAx;
    this.serials = new Map(pts.flatMap(({ idx, val }) => (idx === null || val === null ? [] : [[idx, val] as const])));
    const sorted = [...new Set(this.serials.values())].sort((one, other) => one - other);
    const least = sorted.slice(1).reduce((gap, serial, index) => Math.min(gap, serial - sorted[index]!), Infinity);
    const found =
      sorted.length < 2 || least < shortestMonth
        ? TIME_UNIT_DAYS
        : least < shortestYear
          ? TIME_UNIT_MONTHS
          : TIME_UNIT_YEARS;
    this.unit = this.axis.baseTimeUnit ?? found;
    const { min, max } = axis.scaling ?? {};
    this.first = this.steps(sorted[0] ?? 0);
    this.from = isRealNumber(min) ? this.stepOf(min) : -behind;
    this.to = Math.max(this.from, isRealNumber(max) ? this.stepOf(max) : this.stepOf(sorted.at(-1) ?? 0) + ahead);
  }

  /** The place of a date. */
  stepOf(serial: number): number {
    return this.steps(serial) - this.first;
  }

  private steps(serial: number): number {
    if (this.unit === TIME_UNIT_DAYS) return Math.floor(serial);
    const date = dateOf(serial);
    const year = date.getUTCFullYear();
    return this.unit === TIME_UNIT_YEARS ? year : year * monthsOfYear + date.getUTCMonth();
  }

  private serial(step: number): number {
    if (this.unit === TIME_UNIT_DAYS) return step;
    if (this.unit === TIME_UNIT_YEARS) return serialOf(step, 0);
    return serialOf(Math.floor(step / monthsOfYear), step % monthsOfYear);
  }

  place(index: number): number {
    const serial = this.serials.get(index);
    return serial === undefined ? index : this.stepOf(serial);
  }

  /** Every day has a mark: nobody has said otherwise. */
  get isDaily(): boolean {
    return this.unit === TIME_UNIT_DAYS && !this.axis.majorUnit;
  }

  /** The days that are marked: each one, or those that the file asks for. */
  marks(): { value: number; date: number }[] {
    const { majorUnit, majorTimeUnit } = this.axis;
    const inMonths = { [TIME_UNIT_MONTHS]: 1, [TIME_UNIT_YEARS]: monthsOfYear }[majorTimeUnit ?? this.unit];
    const given = majorUnit && majorUnit > 0 ? majorUnit : 1;
    const [start, last] = [this.first + this.from, this.first + this.to];
    const marks: { value: number; date: number }[] = [];
    if (this.unit === TIME_UNIT_DAYS && inMonths) {
      const day = dateOf(start);
      for (let months = 0; marks.length < mostMarks; months += Math.max(1, Math.round(given * inMonths))) {
        const [month, next] = [0, 1].map((more) => serialOf(day.getUTCFullYear(), day.getUTCMonth() + months + more));
        // Not each month has a 31st.
        const date = Math.min(month! + day.getUTCDate(), next!) - 1;
        if (date > last) break;
        marks.push({ value: date - this.first, date });
      }
      return marks;
    }
    const isCoarser = this.unit === TIME_UNIT_MONTHS && majorTimeUnit === TIME_UNIT_YEARS;
    const wanted = Math.max(1, Math.round(given * (isCoarser ? monthsOfYear : 1)));
    const step = Math.max(wanted, Math.ceil((last - start + 1) / mostMarks));
    for (let at = start; at <= last; at += step) marks.push({ value: at - this.first, date: this.serial(at) });
    return marks;
  }
}
