/*
 * Reads, builds and compares dates as serial numbers, whose whole part is the day and whose
 * fraction is the time. Arguments are first turned into serials, then split into parts where
 * years, months or days matter, and results are put together again by dateOf, which also checks
 * the range. Months are counted from 0 inside and from 1 in formulas. Both ways of counting days,
 * from 1900 and from 1904, are served through bDate1904. Working days are counted in another
 * module, which gets whole days and a set of days off.
 */
import { bDate1904 } from '../../../common/base/globals.ts';
import { g_oFormatParser } from '../../../common/numbers/FormatParser.ts';
import { dateToSerial, isSerialDate, splitSerialDate } from '../../../common/numbers/serialDates.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, each, scalars, values } from '../functionTable.ts';
import {
  Failure,
  FormulaError,
  fail,
  isMatrix,
  type Scalar,
  toBoolean,
  toNumber,
  toText,
  type Value,
} from '../values.ts';
import { numbersOf, withoutLogicals } from './shared.ts';
import { countWorkingDays, moveWorkingDays, usualWeek } from './workingDays.ts';

/** A date may be written as a text. */
export const serial = (value: Scalar): number => {
  if (typeof value !== 'string') return toNumber(value);
  // Spaces around the text are ignored; a text that does not parse to a number fails with the
  // value error.
  const parsed = g_oFormatParser.parse(value.trim())?.value;
  return typeof parsed === 'number' ? parsed : fail('value');
};
/** What is a date already is no text with one: formulas tell the two apart by that. */
const serialOfText = (value: Scalar): number => {
  // An error is passed on as itself; without this line it would end as the value error below.
  if (value instanceof FormulaError) throw new Failure(value);
  const parsed = typeof value === 'string' ? g_oFormatParser.parse(value) : null;
  return parsed?.bDateTime ? parsed.value : fail('value');
};
const isDate = (number: number): boolean => number >= 0 && isSerialDate(number);
export const partsOf = (value: Scalar): ReturnType<typeof splitSerialDate> => {
  const number = serial(value);
  return splitSerialDate(isDate(number) ? number : fail('num'));
};
/** Months and days beyond their ends lead into other years and months. */
export function dateOf(year: number, month: number, day: number): number {
  // Months count from 0 here. The second remainder is needed because % keeps the sign: month -1 of
  // 2024 gives year 2023 and (-1 + 12) % 12 = 11, December.
  const first = dateToSerial(year + Math.floor(month / 12), ((month % 12) + 12) % 12, 1);
  // Days are simply added to the first of the month, so day 0 is the last day of the month before.
  const date = first === null ? fail('num') : first + day - 1;
  // The added days can lead out of the range even when the first of the month lies in it.
  return isDate(date) ? date : fail('num');
}
/** The count of days from 1900 has a 29 February of that year. */
export const lastDay = (year: number, month: number): number =>
  year === 1900 && month === 1 && !bDate1904 ? 29 : new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
/** 0 is Sunday. */
const weekday = (number: number): number => {
  // In the count from 1900, serial 1 gives (1 + 6) % 7 = 0, a Sunday.
  if (number < 0) return fail('num');
  // 1 January 1904 was a Friday.
  return (Math.floor(number) + (bDate1904 ? 5 : 6)) % 7;
};
/** The day on which a week begins, by the number that a formula gives. */
function firstOfWeek(kind: number): number {
  if (kind === 1 || kind === 2) return kind - 1;
  // Kind 11 gives 1, Monday, and so on up to 16 for Saturday; 17 wraps round to 0, Sunday.
  return kind >= 11 && kind <= 17 ? (kind - 10) % 7 : fail('num');
}
/** A week belongs to the year in which its Thursday lies. */
function weekByThursday(number: number): number {
  // The subtraction leads back to Monday and 3 more days to Thursday. A Sunday is 6 days after its
  // Monday, so its Thursday lies 3 days before it.
  const thursday = number - ((weekday(number) + 6) % 7) + 3;
  // The year is that of the Thursday, which may differ from that of the date around New Year.
  return Math.floor((thursday - dateOf(partsOf(thursday).year, 0, 1)) / 7) + 1;
}
const isLastOfFebruary = ({ year, month, d }: ReturnType<typeof partsOf>): boolean =>
  month === 1 && d === lastDay(year, 1);
/** Days between two dates in years of 360; below 0 where the first one is later. */
function days360(first: Scalar, last: Scalar, isEuropean: boolean): number {
  // Swapping the dates puts them in order, so this calls itself once at most.
  if (serial(first) > serial(last)) return -days360(last, first, isEuropean);
  const [a, b] = [partsOf(first), partsOf(last)];
  let [from, to] = [Math.min(a.d, 30), b.d];
  // Outside the European way, an end on the 31st moves only if the start is at 30: from 30 January
  // to 31 March it is 60 days, from 15 January 76. The European way gives 75 for the latter.
  if (isEuropean || (from === 30 && to === 31)) to = Math.min(to, 30);
  else if (isLastOfFebruary(a)) {
    // The end of February counts as day 30, so from 28 February 2023 to 29 February 2024 it is
    // exactly 360 days.
    from = 30;
    if (isLastOfFebruary(b)) to = 30;
  }
  return (b.year - a.year) * 360 + (b.month - a.month) * 30 + to - from;
}
/** Days off. In a list that stands in the formula they may be written as texts. */
export const daysOff = (evaluator: Evaluator, given: Value | undefined): ReadonlySet<number> => {
  // Empty texts become blanks before the dates are read, as serial would fail on them. Anything
  // but a matrix goes on unchanged.
  const days = isMatrix(given ?? null)
    ? evaluator.matrix(given).map((row) => row.map((day) => (day === '' ? null : serial(day))))
    : given;
  // Times are cut off so that days compare equal, and the set counts a day named twice once.
  return new Set(numbersOf(evaluator, [days]).map(Math.floor));
};
const now = (): number => {
  const date = new Date();
  // The clock is read once, so day and time belong together. Local time is used, and milliseconds
  // are dropped.
  const seconds = date.getHours() * 3600 + date.getMinutes() * 60 + date.getSeconds();
  return dateOf(date.getFullYear(), date.getMonth(), date.getDate()) + seconds / 86_400;
};
const part = (of: (parts: ReturnType<typeof splitSerialDate>) => number) =>
  scalars(1, 1, (value = null) => of(partsOf(value)));
const shiftMonths = (value: Scalar, months: Scalar, toEnd: boolean): number => {
  const { year, month, d: day } = partsOf(value);
  const whole = month + Math.trunc(toNumber(months));
  const [y, m] = [year + Math.floor(whole / 12), ((whole % 12) + 12) % 12];
  // The day is held within the month, since dateOf would otherwise run on into the next: one month
  // after 31 January is the last day of February.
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
  const holidays = daysOff(evaluator, free);
  // The count is made from the earlier to the later day, and the sign is put on afterwards.
  const count = countWorkingDays(Math.min(from, to), Math.max(from, to), usualWeek, holidays);
  return from <= to ? count : -count;
}

/** Of working days, each pair of a date and another, or a number, is an answer of its own. */
export const isDay = (place: number): boolean => place < 2;

addFunctions({
  NOW: scalars(0, 0, now),
  TODAY: scalars(0, 0, () => Math.floor(now())),
  DATE: scalars(3, 3, (year = null, month = null, day = null) => {
    // Years below 1900 are added to it, so 124 means 2024.
    const given = Math.trunc(toNumber(year));
    return dateOf(given < 1900 ? given + 1900 : given, Math.trunc(toNumber(month)) - 1, Math.trunc(toNumber(day)));
  }),
  TIME: scalars(3, 3, (...given) => {
    const [hours = 0, minutes = 0, seconds = 0] = given.map((value) => Math.trunc(toNumber(value)));
    // Only the sum has to be 0 or more: 1 hour and -30 minutes is half an hour. Whole days fall
    // away, so 25 hours is 1 in the morning.
    const time = (hours * 3600 + minutes * 60 + seconds) / 86_400;
    return time < 0 ? fail('num') : time % 1;
  }),
  DATEVALUE: scalars(1, 1, (value = null) => Math.floor(serialOfText(value))),
  TIMEVALUE: scalars(1, 1, (value = null) => serialOfText(value) % 1),
  YEAR: part(({ year }) => year),
  MONTH: part(({ month }) => month + 1),
  DAY: part(({ d }) => d),
  HOUR: part(({ hour }) => hour),
  MINUTE: part(({ min }) => min),
  SECOND: part(({ sec }) => sec),
  WEEKDAY: scalars(1, 2, (value = null, kind = 1) => {
    const day = weekday(serial(value));
    const type = Math.trunc(toNumber(kind));
    // Type 3 counts from 0 for Monday, the others from 1. A Wednesday is 3 with weeks from Monday
    // and 4 with weeks from Sunday.
    return type === 3 ? (day + 6) % 7 : ((day - firstOfWeek(type) + 7) % 7) + 1;
  }),
  WEEKNUM: scalars(1, 2, (value = null, kind = 1) => {
    const [number, type] = [Math.floor(serial(value)), Math.trunc(toNumber(kind))];
    if (type === 21) return weekByThursday(number);
    const start = dateOf(partsOf(number).year, 0, 1);
    // This is how many days of the first week lie before 1 January. If that is a Wednesday and
    // weeks begin on Sunday, it is 3, and week 2 begins on 5 January.
    const offset = (weekday(start) - firstOfWeek(type) + 7) % 7;
    return Math.floor((number - start + offset) / 7) + 1;
  }),
  ISOWEEKNUM: scalars(1, 1, (value = null) => weekByThursday(Math.floor(serial(value)))),
  EDATE: withoutLogicals(scalars(2, 2, (value = null, months = null) => shiftMonths(value, months, false))),
  EOMONTH: withoutLogicals(scalars(2, 2, (value = null, months = null) => shiftMonths(value, months, true))),
  DAYS: scalars(2, 2, (last = null, first = null) => Math.floor(serial(last)) - Math.floor(serial(first))),
  DAYS360: scalars(2, 3, (first = null, last = null, isEuropean = false) =>
    days360(first, last, toBoolean(isEuropean)),
  ),
  DATEDIF: scalars(3, 3, (first = null, last = null, unit = null) => {
    const [a, b] = [partsOf(first), partsOf(last)];
    if (serial(first) > serial(last)) return fail('num');
    // A month counts only once its day is reached: 15 January to 10 March is 2 - 1 = 1 month.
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
      // Days since the last whole month, or year.
      case 'MD':
        // From 15 January to 10 March 2023, the one whole month leads to 15 February, which leaves
        // 23 days.
        return Math.floor(serial(last)) - shiftMonths(first, months, false);
      case 'YD':
        return Math.floor(serial(last)) - shiftMonths(first, months - (months % 12), false);
      default:
        return fail('num');
    }
  }),
  NETWORKDAYS: each(isDay, values(2, 3, workdays)),
  WORKDAY: each(
    isDay,
    values(2, 3, (evaluator, start, days, free) => {
      const holidays = daysOff(evaluator, free);
      const day = Math.floor(serial(evaluator.scalar(start)));
      return moveWorkingDays(day, Math.trunc(toNumber(evaluator.scalar(days))), usualWeek, holidays);
    }),
  ),
});
