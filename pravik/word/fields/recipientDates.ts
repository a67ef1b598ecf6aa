import { getShortDateFormat } from '../../common/numbers/culture.ts';
import { findCulture } from '../../common/numbers/cultureTable.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/index.ts';
import { type ClockTime, dateText, englishUS } from './dateText.ts';

/** Which figure of a date is the year, the month and the day. */
export type DateOrder = 'ymd' | 'dmy' | 'mdy';

/** Lists that sheets write may have midnight behind the day. */
const figures = /^(\d{1,4})([./-])(\d{1,2})\2(\d{1,4})(?:[ T]0?0:00(?::00(?:\.0+)?)?)?$/;

/**
 * The order in which the dates of a column are written, which the language of its list decides and not that of the letter:
 * all of them together tell. Null for what holds other things; `unsure` where any order would do.
 */
function orderOfDates(values: readonly string[], unsure: DateOrder | null = null): DateOrder | null {
  const dates = values.filter((value) => value.trim()).map((value) => figures.exec(value.trim()));
  if (dates.length === 0 || dates.includes(null)) return null;
  const all = dates as RegExpExecArray[];
  const fits = (first: number, second: number, third: number, isYear: number): boolean =>
    all.every(
      (one) => one[isYear]!.length === 4 && Number(one[first]) <= 31 && Number(one[second]) <= 12 && one[third],
    );
  if (fits(4, 3, 1, 1)) return 'ymd';
  const [isDayFirst, isMonthFirst] = [fits(1, 3, 4, 4), fits(3, 1, 4, 4)];
  if (isDayFirst && isMonthFirst) return all.every(([, , sign]) => sign !== '/') ? 'dmy' : unsure;
  return isDayFirst ? 'dmy' : isMonthFirst ? 'mdy' : null;
}

/** The same for all columns of a list, which writes its dates alike: one of first days of months has the order of the others. */
export function ordersOfDates(columns: readonly (readonly string[])[]): (DateOrder | null)[] {
  const orders = columns.map((values) => orderOfDates(values));
  const known = new Set(orders.filter((order) => order && order !== 'ymd'));
  const [shared] = known.size === 1 ? known : [];
  return columns.map((values, index) => orders[index] ?? orderOfDates(values, shared));
}

/** A date of such a column. */
function readInOrder(value: string, order: DateOrder): ClockTime | null {
  const [, first, , second, third] = figures.exec(value.trim()) ?? [];
  if (!first) return null;
  const partOf = (part: string): number => Number([first, second, third][order.indexOf(part)]);
  return { year: partOf('y'), month: partOf('m') - 1, day: partOf('d'), hours: 0, minutes: 0, seconds: 0 };
}

/** The date as the letter's language writes it in figures; one that is written so already stays as it is. */
export function dateInLanguage(value: string, order: DateOrder, language: number | null | undefined): string {
  const culture = findCulture(language ?? englishUS) ?? g_oDefaultCultureInfo;
  const format = getShortDateFormat(culture);
  const isSame = format.replace(/(.)\1+/g, '$1').replaceAll('/', '') === order && value.includes(culture.DateSeparator);
  const date = isSame ? null : readInOrder(value, order);
  return date ? dateText(format.replaceAll('/', culture.DateSeparator).replaceAll('m', 'M'), date, language) : value;
}
