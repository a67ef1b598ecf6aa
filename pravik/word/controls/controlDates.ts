import { browserTag, type CultureInfo, findCulture, g_oLcidIdToNameMap } from '../../common/numbers/cultureTable.ts';
import { findMonth, readYear } from '../../common/numbers/typedDates.ts';
import { dateText, englishUS, universalTime, withoutBackslashes } from '../fields/dateText.ts';
import {
  dayInCalendar,
  eraName,
  findInCalendar,
  hasOwnCalendar,
  monthName,
  type WrittenDay,
  yearText,
} from './calendarDays.ts';

// Dates in controls, as a format, a language and a calendar want them written.

export interface DateLook {
  readonly format: string;
  readonly language: number;
  readonly calendar: number;
}

const partsOf = (format: string): string[] =>
  withoutBackslashes(format).match(/'[^']*'|[aA][mM]\/[pP][mM]|d+|M+|y+|g+|e+|[hH]+|m+|s+|\s+|./gsu) ?? [];

/** How much of the time a format shows. */
export function shownTime(format: string): 'minutes' | 'seconds' | undefined {
  const parts = partsOf(format);
  if (parts.some((part) => part.startsWith('s'))) return 'seconds';
  return parts.some((part) => /^[hHm]/.test(part)) ? 'minutes' : undefined;
}

const nameOf = (language: number): string => browserTag(g_oLcidIdToNameMap[language] ?? 'en-US');
const quoted = (text: string): string => `'${text.replaceAll("'", '’')}'`;

/** The day and the time as people read them. */
export function writeDate(date: Date, { format, language, calendar }: DateLook): string {
  if (!hasOwnCalendar(calendar)) return dateText(format, universalTime(date), language);
  const time = date.getTime();
  const own = dayInCalendar(time, calendar);
  const locale = nameOf(language);
  // What the calendar says stands in the format as it is; days of the week and times are the same everywhere.
  const parts = partsOf(format).map((part) => {
    const { length } = part;
    if (/^M/.test(part))
      return quoted(
        length > 2 ? monthName(time, calendar, locale, length === 3) : String(own.month).padStart(length, '0'),
      );
    if (/^d/.test(part) && length < 3) return quoted(String(own.day).padStart(length, '0'));
    if (/^[ye]/.test(part)) return quoted(yearText(own.year, part[0] === 'e' ? 4 : length));
    return part.startsWith('g') ? quoted(eraName(time, calendar, locale)) : part;
  });
  return dateText(parts.join(''), universalTime(date), language);
}

const escaped = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** One of several names, the longest first: one may be the start of another. */
function oneOf(...lists: readonly string[][]): string {
  const names = new Set(lists.flat().map((name) => name.replace(/\.$/, '')));
  const found = [...names].filter(Boolean).toSorted((first, second) => second.length - first.length);
  return `(${found.map(escaped).join('|')})\\.?`;
}

/** What a part of a format stands for: a day of the week counts for nothing, `a` is the half of the day. */
type Kind = 'd' | 'M' | 'y' | 'g' | 'w' | 'h' | 'm' | 's' | 'a';

/** The pattern of a part of a format, and what it stands for. */
function patternOf(part: string, culture: CultureInfo, isOwnCalendar: boolean): [pattern: string, kind?: Kind] {
  const { length } = part;
  if (/^\s/.test(part)) return ['\\s+'];
  if (part.startsWith("'")) return [escaped(part.slice(1, -1))];
  if (/^a/i.test(part) && length > 1) return [oneOf(['AM', 'PM'], [culture.AMDesignator, culture.PMDesignator]), 'a'];
  if (/^[hms]/i.test(part) && part[0] !== 'M') return ['(\\d{1,2})', part[0]!.toLowerCase() as Kind];
  if (/^[ye]/.test(part)) return [isOwnCalendar ? '(\\d{1,4})' : '(\\d{4}|\\d{2})', 'y'];
  if (part[0] === 'd' && length > 2) return [oneOf(culture.DayNames, culture.AbbreviatedDayNames), 'w'];
  if (part[0] === 'M' && length > 2) {
    if (isOwnCalendar) return ['(\\p{L}[^\\d]*?)', 'M'];
    const { MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames } = culture;
    return [oneOf(MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames), 'M'];
  }
  if (part[0] === 'g') return ['([^\\d\\s]+)', 'g'];
  return /^[dM]/.test(part) ? ['(\\d{1,2})', part[0] as Kind] : [escaped(part)];
}

/** Figures of other scripts are those of ours. */
const inOurFigures = (text: string): string =>
  text.replace(/\p{Nd}/gu, (figure) => {
    const code = figure.codePointAt(0)!;
    // All scripts have theirs in a row, from zero on.
    let zero = code;
    while (code - zero < 9 && /\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
    return String(code - zero);
  });

const mostTimes = { h: 23, m: 59, s: 59 } as const;

/** Milliseconds from midnight; null for a time that there is not. */
function readTime(of: (kind: Kind) => string, { AMDesignator, PMDesignator }: CultureInfo): number | null {
  const nameOfHalf = (text: string): string => text.toLowerCase().replace(/\.$/, '');
  const half = nameOfHalf(of('a'));
  const isLate = half === 'pm' || (half === nameOfHalf(PMDesignator) && half !== nameOfHalf(AMDesignator));
  const [hours, minutes, seconds] = (['h', 'm', 's'] as const).map((kind) => Number(of(kind) || 0)) as [
    number,
    number,
    number,
  ];
  if (hours > (half ? 12 : mostTimes.h) || minutes > mostTimes.m || seconds > mostTimes.s) return null;
  const own = half ? (hours % 12) + (isLate ? 12 : 0) : hours;
  return ((own * 60 + minutes) * 60 + seconds) * 1000;
}

/** The start of a written day, as the calendar of the files counts. */
function readGregorian({ day, month, year }: WrittenDay, culture: CultureInfo): number | null {
  const index = /^\d+$/.test(month) ? Number(month) - 1 : findMonth(month, culture);
  const date = new Date(Date.UTC(readYear(year) ?? 0, index, Number(day)));
  return date.getUTCDate() === Number(day) && date.getUTCMonth() === index ? date.getTime() : null;
}

/** The day and the time that a text means which is written as the control would write it; null for any other text. */
export function readDate(written: string, { format, language, calendar }: DateLook): Date | null {
  const culture = findCulture(language) ?? findCulture(englishUS)!;
  const isOwn = hasOwnCalendar(calendar);
  const parts = partsOf(format).map((part) => patternOf(part, culture, isOwn));
  const kinds = parts.flatMap(([, kind]) => kind ?? []);
  // Each part stands there once, and the day is one.
  if (new Set(kinds).size !== kinds.length || !(['d', 'M', 'y'] as const).every((kind) => kinds.includes(kind)))
    return null;
  const pattern = new RegExp(`^\\s*${parts.map(([one]) => one).join('')}\\s*$`, 'iu');
  const found = pattern.exec(inOurFigures(written));
  if (!found) return null;
  const of = (kind: Kind): string => (kinds.includes(kind) ? found[kinds.indexOf(kind) + 1]! : '');
  const time = readTime(of, culture);
  const own = { day: of('d'), month: of('M'), year: of('y'), era: of('g') };
  const day = isOwn ? findInCalendar(own, calendar, nameOf(language)) : readGregorian(own, culture);
  return day === null || time === null ? null : new Date(day + time);
}
