import { browserTag } from './cultureTable.ts';
import type { DateParts } from './serialDates.ts';

// A locale mark in a format code such as [$-2060401] holds four things: the language (two lower bytes), the calendar
// and the digits. Other calendars than the Gregorian one are the platform's to count.

const calendars: Readonly<Record<number, string>> = {
  3: 'japanese',
  4: 'roc',
  6: 'islamic-civil',
  7: 'buddhist',
  23: 'islamic-umalqura',
};

/** The highest bit of a calendar tells how dates are typed, not how they are shown. */
const calendarBits = 0x7f;

/** The digit zero of each system of digits. */
const zeros: Readonly<Record<number, number>> = {
  2: 0x660,
  3: 0x6f0,
  4: 0x966,
  5: 0x9e6,
  6: 0xa66,
  7: 0xae6,
  8: 0xb66,
  9: 0xbe6,
  10: 0xc66,
  11: 0xce6,
  12: 0xd66,
  13: 0xe50,
  14: 0xed0,
  15: 0xf20,
  16: 0x1040,
  18: 0x17e0,
  19: 0x1810,
};

/** The locale mark that asks for the full date of the user's own culture, whatever the code says. */
export const systemLongDate = 0xf800;
export const hijriCalendar = 6;
const japaneseCalendar = 3;
const taiwanCalendar = 4;

/** The calendar of the year of the era, "e", in a language; 0 where it is the year as usual. */
export function eraCalendar(lcid: number | null): number {
  if (lcid === 0x411) return japaneseCalendar;
  return lcid === 0x404 ? taiwanCalendar : 0;
}

export interface CalendarDate {
  year: number;
  /** Counted from 1. */
  month: number;
  d: number;
  monthName: string;
  shortMonthName: string;
  era: string;
  shortEra: string;
}

const formatters = new Map<string, readonly Intl.DateTimeFormat[]>();

function formattersOf(calendar: string, language: string): readonly Intl.DateTimeFormat[] {
  const key = `${calendar} ${language}`;
  let found = formatters.get(key);
  if (!found) {
    const options = { calendar, numberingSystem: 'latn', timeZone: 'UTC' } as const;
    found = [
      new Intl.DateTimeFormat('en', { ...options, year: 'numeric', month: 'numeric', day: 'numeric', era: 'narrow' }),
      new Intl.DateTimeFormat(language, { ...options, year: 'numeric', month: 'long', day: 'numeric', era: 'short' }),
      new Intl.DateTimeFormat(language, { ...options, year: 'numeric', month: 'short', day: 'numeric' }),
    ];
    formatters.set(key, found);
  }
  return found;
}

/** The date in another calendar, or null where the calendar isn't known. */
export function toCalendar(date: DateParts, calendar: number, language: string): CalendarDate | null {
  const name = calendars[calendar & calendarBits];
  if (!name) return null;
  const day = new Date(0);
  day.setUTCFullYear(date.year, date.month, date.d);
  const [figures, long, short] = formattersOf(name, browserTag(language)).map((formatter) =>
    formatter.formatToParts(day),
  );
  const part = (parts: Intl.DateTimeFormatPart[] | undefined, type: string) =>
    parts?.find((candidate) => candidate.type === type)?.value ?? '';
  return {
    year: Number(part(figures, 'year')),
    month: Number(part(figures, 'month')),
    d: Number(part(figures, 'day')),
    monthName: part(long, 'month'),
    shortMonthName: part(short, 'month'),
    era: part(long, 'era'),
    shortEra: part(figures, 'era'),
  };
}

export function toNativeDigits(text: string, system: number): string {
  const zero = zeros[system];
  if (!zero) return text;
  return text.replace(/[0-9]/g, (digit) => String.fromCharCode(zero + Number(digit)));
}
