import { type CultureInfo, findCulture } from '../../common/numbers/cultureTable.ts';
import { findMonth, readYear } from '../../common/numbers/typedDates.ts';
import { englishUS } from '../fields/dateText.ts';

const escaped = (text: string): string => text.replace(/[^\w\s]/g, '\\$&');

/** One of several names, the longest first: one may be the start of another. */
function oneOf(...lists: readonly string[][]): string {
  const names = new Set(lists.flat().map((name) => name.replace(/\.$/, '')));
  const found = [...names].filter(Boolean).toSorted((first, second) => second.length - first.length);
  return `(${found.map(escaped).join('|')})\\.?`;
}

/** The pattern of a part of a format, and what it stands for: "d", "M", "y" or "w", a day of the week. */
function patternOf(part: string, culture: CultureInfo): [pattern: string, kind?: string] {
  const { length } = part;
  if (/^\s/.test(part)) return ['\\s+'];
  if (part.startsWith("'")) return [escaped(part.slice(1, -1))];
  if (part[0] === 'y') return ['(\\d{4}|\\d{2})', 'y'];
  if (part[0] === 'd' && length > 2) return [oneOf(culture.DayNames, culture.AbbreviatedDayNames), 'w'];
  if (part[0] === 'M' && length > 2) {
    const { MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames } = culture;
    return [oneOf(MonthNames, MonthGenitiveNames, AbbreviatedMonthNames, AbbreviatedMonthGenitiveNames), 'M'];
  }
  return /^[dM]/.test(part) ? ['(\\d{1,2})', part[0]] : [escaped(part)];
}

/** The day that a text means which is written in a format of a language; null for any other text. */
export function readDay(written: string, format: string, language: number | null | undefined): Date | null {
  const culture = findCulture(language ?? englishUS) ?? findCulture(englishUS)!;
  const parts = (format.match(/'[^']*'|d+|M+|y+|\s+|./gs) ?? []).map((part) => patternOf(part, culture));
  const kinds = parts.flatMap(([, kind]) => kind ?? []);
  if (!/^Mdw?y$/.test(kinds.toSorted().join(''))) return null;
  const found = new RegExp(`^\\s*${parts.map(([pattern]) => pattern).join('')}\\s*$`, 'i').exec(written);
  if (!found) return null;
  const [day, month, year] = ['d', 'M', 'y'].map((kind) => found[kinds.indexOf(kind) + 1]!) as [string, string, string];
  const monthIndex = /^\d+$/.test(month) ? Number(month) - 1 : findMonth(month, culture);
  const date = new Date(Date.UTC(readYear(year) ?? 0, monthIndex, Number(day)));
  return date.getUTCDate() === Number(day) && date.getUTCMonth() === monthIndex ? date : null;
}
