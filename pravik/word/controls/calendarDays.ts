import { c_oKweCalendarType as Calendar } from '../../common/base/codes/binary/documentControls.ts';

// Days as other calendars count them. What people write there is found by asking for the days of a year, one by one.

/** What browsers call the calendars; all others count as the files do. */
const names: Readonly<Partial<Record<number, string>>> = {
  [Calendar.hebrew]: 'hebrew',
  [Calendar.hijri]: 'islamic-civil',
  [Calendar.japan]: 'japanese',
  // Its years are counted otherwise, its months are not.
  [Calendar.korea]: 'gregory',
  [Calendar.saka]: 'indian',
  [Calendar.taiwan]: 'roc',
  [Calendar.thai]: 'buddhist',
  [Calendar.umalqura]: 'islamic-umalqura',
};
const koreanYears = 2333;
const dayLength = 86_400_000;
const longestYear = 385;
/** Written years of two figures lie in the hundred years that end so many from now. */
const yearsAhead = 20;
const firstJapaneseYear = 1873;

export const hasOwnCalendar = (calendar: number): boolean => names[calendar] !== undefined;
export const nameOfCalendar = (calendar: number): string | undefined => names[calendar];

export interface CalendarDay {
  readonly day: number;
  readonly month: number;
  readonly year: number;
}

const formats = new Map<string, Intl.DateTimeFormat>();

function partOf(time: number, calendar: number, language: string, options: Intl.DateTimeFormatOptions): string {
  const [type, length] = Object.entries(options)[0]! as [keyof Intl.DateTimeFormatPartTypesRegistry, string];
  const key = `${language} ${calendar} ${type} ${length}`;
  let format = formats.get(key);
  if (!format) {
    const locale = new Intl.Locale(language, { calendar: names[calendar]!, numberingSystem: 'latn' });
    // Some languages call a month otherwise beside its day.
    const beside = type === 'month' ? { day: 'numeric' as const } : {};
    format = new Intl.DateTimeFormat(locale, { ...options, ...beside, timeZone: 'UTC' });
    formats.set(key, format);
  }
  return format.formatToParts(time).find((part) => part.type === type)?.value ?? '';
}

const figures = new Map<number, Intl.DateTimeFormat>();

/** A moment of the file as a day of the calendar. */
export function dayInCalendar(time: number, calendar: number): CalendarDay {
  let format = figures.get(calendar);
  if (!format) {
    // In Hebrew, the months of all calendars have numbers.
    const locale = new Intl.Locale('he', { calendar: names[calendar]!, numberingSystem: 'latn' });
    const numeric = 'numeric';
    format = new Intl.DateTimeFormat(locale, { day: numeric, month: numeric, year: numeric, timeZone: 'UTC' });
    figures.set(calendar, format);
  }
  const parts = format.formatToParts(time);
  const numberOf = (type: string): number => Number(parts.find((part) => part.type === type)?.value);
  const year = numberOf('year') + (calendar === Calendar.korea ? koreanYears : 0);
  return { day: numberOf('day'), month: numberOf('month'), year };
}

export const monthName = (time: number, calendar: number, language: string, isShort: boolean): string =>
  partOf(time, calendar, language, { month: isShort ? 'short' : 'long' });
export const eraName = (time: number, calendar: number, language: string): string =>
  partOf(time, calendar, language, { era: 'short' });

/** A year as it is written out. Those that are short anyway have no shorter form. */
export const yearText = (year: number, length: number): string =>
  length < 3 && year > 999 ? String(year % 100).padStart(2, '0') : String(year);

function wholeYear(written: string, calendar: number): number {
  const year = Number(written);
  const now = dayInCalendar(Date.now(), calendar).year;
  if (written.length > 2 || now < 1000) return year;
  const near = now - (now % 100) + year;
  return near > now + yearsAhead ? near - 100 : near;
}

/** The first day of a year. Several in Japan have the same number: then the era counts, or else it is the last one. */
function startOfYear(year: number, calendar: number, era: string, language: string): number | null {
  if (calendar === Calendar.japan) {
    for (let own = new Date().getFullYear() + yearsAhead; own >= firstJapaneseYear; own--) {
      const end = Date.UTC(own, 11, 31);
      const isMeant = dayInCalendar(end, calendar).year === year;
      if (isMeant && (!era || eraName(end, calendar, language) === era)) return Date.UTC(own, 0, 1);
    }
    return null;
  }
  let [before, after] = [Date.UTC(1, 0, 1) / dayLength, Date.UTC(9999, 11, 31) / dayLength];
  while (after - before > 1) {
    const middle = Math.floor((before + after) / 2);
    if (dayInCalendar(middle * dayLength, calendar).year < year) before = middle;
    else after = middle;
  }
  return after * dayLength;
}

export interface WrittenDay {
  readonly day: string;
  /** A number or a name. */
  readonly month: string;
  readonly year: string;
  readonly era: string;
}

/** The moment at which a written day begins; null for one that there is not. */
export function findInCalendar(written: WrittenDay, calendar: number, language: string): number | null {
  const year = wholeYear(written.year, calendar);
  const start = startOfYear(year, calendar, written.era, language);
  if (start === null) return null;
  const wanted = written.month.toLowerCase().replace(/\.$/, '');
  const isMonth = (time: number, month: number): boolean =>
    /^\d+$/.test(wanted)
      ? Number(wanted) === month
      : [true, false].some(
          (isShort) => monthName(time, calendar, language, isShort).toLowerCase().replace(/\.$/, '') === wanted,
        );
  for (let time = start; time < start + longestYear * dayLength; time += dayLength) {
    const own = dayInCalendar(time, calendar);
    if (own.year !== year) return null;
    if (own.day === Number(written.day) && isMonth(time, own.month)) return time;
  }
  return null;
}
