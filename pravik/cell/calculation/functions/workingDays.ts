import { bDate1904 } from '../../../common/base/globals.ts';
import { isSerialDate } from '../../../common/numbers/serialDates.ts';
import { fail } from '../values.ts';

// Days on which people work, counted by whole weeks: dates may lie thousands of years apart.

/** The days of the week that are free, from Monday on. */
export type Week = readonly boolean[];
export const usualWeek: Week = [false, false, false, false, false, true, true];

const isFree = (week: Week, day: number): boolean => {
  const monday = bDate1904 ? 3 : 2;
  return week[(((day - monday) % 7) + 7) % 7]!;
};

/** How many working days lie between two days, with both of them. */
export function countWorkingDays(first: number, last: number, week: Week, holidays: ReadonlySet<number>): number {
  if (!isSerialDate(first) || !isSerialDate(last)) return fail('num');
  const weeks = Math.floor((last - first + 1) / 7);
  let count = weeks * week.filter((free) => !free).length;
  for (let day = first + weeks * 7; day <= last; day++) if (!isFree(week, day)) count++;
  for (const day of holidays) if (day >= first && day <= last && !isFree(week, day)) count--;
  return count;
}

/** The day that lies so many working days behind another, or before it. */
export function moveWorkingDays(start: number, days: number, week: Week, holidays: ReadonlySet<number>): number {
  const inWeek = week.filter((free) => !free).length;
  if (inWeek === 0) return fail('value');
  const step = Math.sign(days);
  let [day, left] = [start, Math.abs(days)];
  while (left > 0) {
    const weeks = Math.floor((left - 1) / inWeek);
    const next = day + step * (weeks * 7 || 1);
    left -= countWorkingDays(Math.min(next, day + step), Math.max(next, day + step), week, holidays);
    day = next;
  }
  return day;
}
