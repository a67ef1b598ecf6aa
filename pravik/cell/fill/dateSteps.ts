import { dateToSerial, splitSerialDate } from '../../common/numbers/serialDates.ts';

const lastDayOf = (year: number, month: number): number => new Date(Date.UTC(year, month + 1, 0)).getUTCDate();

/** A date so many months later, on the same day (or on that of another date) or, where the month has none, on its last. */
export function addMonths(serial: number, count: number, dayOf = serial): number {
  const { year, month } = splitSerialDate(serial);
  const { d: day } = splitSerialDate(dayOf);
  const months = year * 12 + month + count;
  const [y, m] = [Math.floor(months / 12), ((months % 12) + 12) % 12];
  const first = dateToSerial(y, m, 1);
  return first === null ? -1 : first + Math.min(day, lastDayOf(y, m)) - 1 + (serial - Math.floor(serial));
}

/** The days from Monday to Friday alone count. */
export function addWeekdays(serial: number, count: number): number {
  const step = Math.sign(count);
  let date = serial;
  for (let left = Math.abs(count); left > 0; ) {
    date += step;
    const { dayWeek } = splitSerialDate(date);
    if (dayWeek !== 0 && dayWeek !== 6) left--;
  }
  return date;
}

/** Whether a step by months ends in a February that lacks the day, and that month's last day. */
export function checkNextMonthIsFeb(
  nCurrentExcelDate: number,
  nStep: number,
): { nextMonthIsFeb: boolean; lastDayOfFeb: number } {
  const { year, month, d: day } = splitSerialDate(nCurrentExcelDate);
  const next = splitSerialDate(addMonths(nCurrentExcelDate, nStep));
  const lastDayOfFeb = lastDayOf(next.year, 1);
  const isFebruary = (((month + nStep) % 12) + 12) % 12 === 1;
  return { nextMonthIsFeb: isFebruary && lastDayOfFeb < day && day < lastDayOf(year, month), lastDayOfFeb };
}
