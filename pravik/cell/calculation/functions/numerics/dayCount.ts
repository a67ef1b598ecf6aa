import { fail } from '../../values.ts';
import { dateOf, lastDay, partsOf } from '../dates.ts';

// How securities count days: by months of 30, or by the calendar; years of 360 or 365 days, or as they are.

export const Basis = { us30: 0, actual: 1, actual360: 2, actual365: 3, european30: 4 } as const;
export const checkBasis = (given = 0): number => {
  const basis = Math.trunc(given);
  return basis >= 0 && basis <= Basis.european30 ? basis : fail('num');
};

const isLastOfFebruary = ({ year, month, d }: ReturnType<typeof partsOf>): boolean =>
  month === 1 && d === lastDay(year, 1);

/** Days between two dates where every month has 30. */
export function days30(first: number, last: number, isUS: boolean): number {
  const [a, b] = [partsOf(first), partsOf(last)];
  let [from, to] = [a.d, b.d];
  if (isUS) {
    if (isLastOfFebruary(a)) {
      if (isLastOfFebruary(b)) to = 30;
      from = 30;
    }
    if (to === 31 && a.d >= 30) to = 30;
    if (from === 31) from = 30;
  } else [from, to] = [Math.min(from, 30), Math.min(to, 30)];
  return (b.year - a.year) * 360 + (b.month - a.month) * 30 + to - from;
}

export const daysBetween = (first: number, last: number, basis: number): number =>
  basis === Basis.us30 || basis === Basis.european30 ? days30(first, last, basis === Basis.us30) : last - first;

const isLeap = (year: number): boolean => lastDay(year, 1) === 29;

/** The days that a year has for the time between two dates. */
export function daysOfYear(first: number, last: number, basis: number): number {
  if (basis === Basis.actual365) return 365;
  if (basis !== Basis.actual) return 360;
  const [a, b] = [partsOf(first), partsOf(last)];
  const isWithinYear =
    a.year === b.year || (b.year === a.year + 1 && (b.month < a.month || (b.month === a.month && b.d <= a.d)));
  if (!isWithinYear) {
    let days = 0;
    for (let { year } = a; year <= b.year; year++) days += isLeap(year) ? 366 : 365;
    return days / (b.year - a.year + 1);
  }
  const leapDays = [a.year, b.year].filter(isLeap).map((year) => dateOf(year, 1, 29));
  return (a.year === b.year && isLeap(a.year)) || leapDays.some((day) => first <= day && day <= last) ? 366 : 365;
}

export function yearFraction(given: number, other: number, basis: number): number {
  const [first, last] = given <= other ? [given, other] : [other, given];
  return daysBetween(first, last, basis) / daysOfYear(first, last, basis);
}

/** So many months from a date; a coupon that is due at the end of its month always is. */
export function monthsFrom(date: number, months: number, isAtEnd: boolean): number {
  const { year, month, d } = partsOf(date);
  const whole = month + months;
  const [y, m] = [year + Math.floor(whole / 12), ((whole % 12) + 12) % 12];
  return dateOf(y, m, isAtEnd ? lastDay(y, m) : Math.min(d, lastDay(y, m)));
}
export const isMonthEnd = (date: number): boolean => {
  const { year, month, d } = partsOf(date);
  return d === lastDay(year, month);
};

/** Where a date lies among the dates on which interest is due. */
export interface CouponPeriod {
  readonly before: number;
  readonly next: number;
  /** How many are due after the date, the last one included. */
  readonly count: number;
  /** Days of the whole period, up to the date, and from it on. */
  readonly days: number;
  readonly past: number;
  readonly left: number;
}

export const daysOfPeriod = (before: number, next: number, frequency: number, basis: number): number => {
  if (basis === Basis.actual) return next - before;
  return (basis === Basis.actual365 ? 365 : 360) / frequency;
};

export function couponPeriod(date: number, maturity: number, frequency: number, basis: number): CouponPeriod {
  if (date >= maturity || ![1, 2, 4].includes(frequency)) return fail('num');
  const isAtEnd = isMonthEnd(maturity);
  const step = 12 / frequency;
  const dueAt = (index: number): number => monthsFrom(maturity, -index * step, isAtEnd);
  const [a, b] = [partsOf(date), partsOf(maturity)];
  let count = Math.max(0, Math.floor(((b.year - a.year) * 12 + b.month - a.month) / step) - 1);
  while (dueAt(count) > date) count++;
  const [before, next] = [dueAt(count), dueAt(count - 1)];
  const days = daysOfPeriod(before, next, frequency, basis);
  const past = daysBetween(before, date, basis);
  const isBy30 = basis === Basis.us30 || basis === Basis.european30;
  return { before, next, count, days, past, left: isBy30 ? days - past : next - date };
}
