import { g_oFormatParser } from '../../../common/numbers/FormatParser.ts';
import { dateToSerial, splitSerialDate } from '../../../common/numbers/serialDates.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, scalars, values } from '../functionTable.ts';
import { fail, type Scalar, toNumber, toText, type Value } from '../values.ts';
import { numbersOf } from './shared.ts';
import { countWorkingDays, moveWorkingDays, usualWeek } from './workingDays.ts';

/** A date may be written as a text. */
export const serial = (value: Scalar): number => {
  if (typeof value !== 'string') return toNumber(value);
  const parsed = g_oFormatParser.parse(value.trim())?.value;
  return typeof parsed === 'number' ? parsed : fail('value');
};
export const partsOf = (value: Scalar): ReturnType<typeof splitSerialDate> => {
  const number = serial(value);
  return number < 0 ? fail('num') : splitSerialDate(number);
};
/** Months and days beyond their ends lead into other years and months. */
export function dateOf(year: number, month: number, day: number): number {
  const first = dateToSerial(year + Math.floor(month / 12), ((month % 12) + 12) % 12, 1);
  return first === null ? fail('num') : first + day - 1;
}
export const lastDay = (year: number, month: number): number => new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
const weekday = (number: number): number => (Math.floor(number) + 6) % 7;
const now = (): number => {
  const date = new Date();
  const seconds = date.getHours() * 3600 + date.getMinutes() * 60 + date.getSeconds();
  return dateOf(date.getFullYear(), date.getMonth(), date.getDate()) + seconds / 86_400;
};
const part = (of: (parts: ReturnType<typeof splitSerialDate>) => number) =>
  scalars(1, 1, (value = null) => of(partsOf(value)));
const shiftMonths = (value: Scalar, months: Scalar, toEnd: boolean): number => {
  const { year, month, d: day } = partsOf(value);
  const whole = month + Math.trunc(toNumber(months));
  const [y, m] = [year + Math.floor(whole / 12), ((whole % 12) + 12) % 12];
  return dateOf(y, m, toEnd ? lastDay(y, m) : Math.min(day, lastDay(y, m)));
};

function workdays(
  evaluator: Evaluator,
  first: Value | undefined,
  last: Value | undefined,
  free: Value | undefined,
): number {
  const [from, to] = [serial(evaluator.scalar(first)), serial(evaluator.scalar(last))].map(Math.floor) as [
    number,
    number,
  ];
  const holidays = new Set(numbersOf(evaluator, [free]).map(Math.floor));
  const count = countWorkingDays(Math.min(from, to), Math.max(from, to), usualWeek, holidays);
  return from <= to ? count : -count;
}

addFunctions({
  NOW: scalars(0, 0, now),
  TODAY: scalars(0, 0, () => Math.floor(now())),
  DATE: scalars(3, 3, (year = null, month = null, day = null) => {
    const given = Math.trunc(toNumber(year));
    return dateOf(given < 1900 ? given + 1900 : given, Math.trunc(toNumber(month)) - 1, Math.trunc(toNumber(day)));
  }),
  TIME: scalars(
    3,
    3,
    (hour = null, minute = null, second = null) =>
      ((toNumber(hour) * 3600 + toNumber(minute) * 60 + toNumber(second)) / 86_400) % 1,
  ),
  DATEVALUE: scalars(1, 1, (value = null) => Math.floor(serial(toText(value)))),
  TIMEVALUE: scalars(1, 1, (value = null) => serial(toText(value)) % 1),
  YEAR: part(({ year }) => year),
  MONTH: part(({ month }) => month + 1),
  DAY: part(({ d }) => d),
  HOUR: part(({ hour }) => hour),
  MINUTE: part(({ min }) => min),
  SECOND: part(({ sec }) => sec),
  WEEKDAY: scalars(1, 2, (value = null, kind = 1) => {
    const day = weekday(serial(value));
    const type = toNumber(kind);
    if (type === 1 || type === 17) return day + 1;
    if (type === 3) return (day + 6) % 7;
    const start = type === 2 ? 1 : type - 10;
    return ((day - start + 7) % 7) + 1;
  }),
  WEEKNUM: scalars(1, 2, (value = null, kind = 1) => {
    const number = Math.floor(serial(value));
    const start = dateOf(partsOf(number).year, 0, 1);
    const offset = (weekday(start) - (toNumber(kind) === 1 ? 0 : 1) + 7) % 7;
    return Math.floor((number - start + offset) / 7) + 1;
  }),
  ISOWEEKNUM: scalars(1, 1, (value = null) => {
    const number = Math.floor(serial(value));
    const thursday = number - ((weekday(number) + 6) % 7) + 3;
    return Math.floor((thursday - dateOf(partsOf(thursday).year, 0, 1)) / 7) + 1;
  }),
  EDATE: scalars(2, 2, (value = null, months = null) => shiftMonths(value, months, false)),
  EOMONTH: scalars(2, 2, (value = null, months = null) => shiftMonths(value, months, true)),
  DAYS: scalars(2, 2, (last = null, first = null) => Math.floor(serial(last)) - Math.floor(serial(first))),
  DAYS360: scalars(2, 3, (first = null, last = null) => {
    const [a, b] = [partsOf(first), partsOf(last)];
    const from = Math.min(a.d, 30);
    return (b.year - a.year) * 360 + (b.month - a.month) * 30 + (b.d === 31 && from === 30 ? 30 : b.d) - from;
  }),
  DATEDIF: scalars(3, 3, (first = null, last = null, unit = null) => {
    const [a, b] = [partsOf(first), partsOf(last)];
    if (serial(first) > serial(last)) return fail('num');
    const months = (b.year - a.year) * 12 + b.month - a.month - (b.d < a.d ? 1 : 0);
    switch (toText(unit).toUpperCase()) {
      case 'Y':
        return Math.floor(months / 12);
      case 'M':
        return months;
      case 'D':
        return Math.floor(serial(last)) - Math.floor(serial(first));
      case 'YM':
        return months % 12;
      case 'MD':
        return b.d >= a.d ? b.d - a.d : b.d + lastDay(b.year, b.month - 1) - a.d;
      default:
        return fail('num');
    }
  }),
  NETWORKDAYS: values(2, 3, workdays),
  WORKDAY: values(2, 3, (evaluator, start, days, free) => {
    const holidays = new Set(numbersOf(evaluator, [free]).map(Math.floor));
    const day = Math.floor(serial(evaluator.scalar(start)));
    return moveWorkingDays(day, Math.trunc(toNumber(evaluator.scalar(days))), usualWeek, holidays);
  }),
});
