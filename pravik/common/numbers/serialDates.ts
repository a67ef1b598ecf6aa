import { bDate1904 } from '../base/globals.ts';

// Serial dates count days. Day 1 is 1 January 1900, and the count holds a 29 February 1900 that never was, as the first
// spreadsheets had it; day 0 is shown as the 0th of January. In workbooks that count from 1904, day 0 is 1 January 1904.

const daysTo1904 = 1462;
/** The day after 31 December 9999, where dates end. */
const endOfDates = 2958466;
const msPerDay = 86_400_000;
/** 31 December 1899 in days since 1970. */
const dayZero = -25568;

export interface DateParts {
  year: number;
  /** Counted from 0. */
  month: number;
  d: number;
  hour: number;
  min: number;
  sec: number;
  ms: number;
  /** 0 is Sunday. */
  dayWeek: number;
  /** The whole days of the serial value. */
  countDay: number;
}

/** Whether the serial value lies in the time that dates can show. */
export function isSerialDate(serial: number): boolean {
  return bDate1904 ? Math.abs(serial) < endOfDates - daysTo1904 : serial >= 0 && serial < endOfDates;
}

/**
 * Splits a serial date. The time is rounded to the unit that is shown last (in milliseconds), so that what hardly
 * misses a full hour is that hour.
 */
export function splitSerialDate(serial: number, unit = 1000): DateParts {
  let countDay = Math.floor(serial);
  let time = Math.round(((serial - countDay) * msPerDay) / unit) * unit;
  if (time >= msPerDay) {
    time -= msPerDay;
    countDay++;
  }
  const day = bDate1904 ? countDay + daysTo1904 : countDay;
  const parts: DateParts = {
    year: 1900,
    month: 0,
    d: 0,
    hour: Math.floor(time / 3_600_000),
    min: Math.floor(time / 60_000) % 60,
    sec: Math.floor(time / 1000) % 60,
    ms: time % 1000,
    dayWeek: (((day + 6) % 7) + 7) % 7,
    countDay,
  };
  if (day === 60) {
    parts.month = 1;
    parts.d = 29;
  } else if (day !== 0) {
    setCalendarDate(parts, dayZero + (day > 60 ? day - 1 : day));
  }
  return parts;
}

/** The Gregorian date of a day counted from 1 January 1970, by whole cycles of 400 years from 1 March of year 0. */
function setCalendarDate(parts: DateParts, days: number): void {
  const shifted = days + 719468;
  const era = Math.floor(shifted / 146097);
  const dayOfEra = shifted - era * 146097;
  const yearOfEra = Math.floor(
    (dayOfEra - Math.floor(dayOfEra / 1460) + Math.floor(dayOfEra / 36524) - Math.floor(dayOfEra / 146096)) / 365,
  );
  const dayOfYear = dayOfEra - (365 * yearOfEra + Math.floor(yearOfEra / 4) - Math.floor(yearOfEra / 100));
  const marchMonth = Math.floor((5 * dayOfYear + 2) / 153);
  parts.d = dayOfYear - Math.floor((153 * marchMonth + 2) / 5) + 1;
  parts.month = (marchMonth + 2) % 12;
  parts.year = yearOfEra + era * 400 + (marchMonth >= 10 ? 1 : 0);
}

/** The serial value of a date (the month counted from 0), or null for a day that the calendar or the count lacks. */
export function dateToSerial(year: number, month: number, day: number): number | null {
  if (year === 1900 && month === 1 && day === 29) return bDate1904 ? null : 60;
  const date = new Date(0);
  date.setUTCFullYear(year, month, day);
  if (date.getUTCMonth() !== month || date.getUTCDate() !== day) return null;
  const days = date.getTime() / msPerDay - dayZero;
  const serial = (days >= 60 ? days + 1 : days) - (bDate1904 ? daysTo1904 : 0);
  return serial >= (bDate1904 ? 0 : 1) && isSerialDate(serial) ? serial : null;
}
