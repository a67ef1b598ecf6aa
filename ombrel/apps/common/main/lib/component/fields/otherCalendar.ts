/** A day as a calendar counts it: months have the place that they have in their year. */
export interface CountedDay {
  readonly day: number;
  readonly year: number;
}

const longestMonth = 32;
const monthsOfYear = 12;

const plusDays = (date: Date, days: number): Date => {
  const result = new Date(date);
  result.setDate(date.getDate() + days);
  return result;
};

/** The months and years of a calendar other than that of the browser's dates, found by what each day is called. */
export class OtherCalendar {
  private readonly figures: Intl.DateTimeFormat;
  private readonly titles: Intl.DateTimeFormat;
  private readonly months: Intl.DateTimeFormat;

  /** `calendar` is its name among those that browsers know. */
  constructor(calendar: string, language: string) {
    const format = (options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat =>
      new Intl.DateTimeFormat(new Intl.Locale(language, { calendar, numberingSystem: 'latn' }), options);
    this.figures = format({ day: 'numeric', month: 'numeric', year: 'numeric' });
    this.titles = format({ month: 'long', year: 'numeric' });
    this.months = format({ month: 'short' });
  }

  count(date: Date): CountedDay {
    const parts = this.figures.formatToParts(date);
    const numberOf = (type: string): number => Number(parts.find((part) => part.type === type)?.value);
    return { day: numberOf('day'), year: numberOf('year') };
  }
  titleOf(date: Date): string {
    return this.titles.format(date);
  }
  monthName(date: Date): string {
    return this.months.format(date);
  }

  startOfMonth(date: Date): Date {
    return plusDays(date, 1 - this.count(date).day);
  }
  /** The same day some months away, or the last day of a shorter month. */
  addMonths(date: Date, months: number): Date {
    const { day } = this.count(date);
    let start = this.startOfMonth(date);
    for (let left = Math.abs(months); left > 0; left--)
      start = this.startOfMonth(plusDays(start, months > 0 ? longestMonth : -1));
    const last = plusDays(this.startOfMonth(plusDays(start, longestMonth)), -1);
    return plusDays(start, Math.min(day, this.count(last).day) - 1);
  }
  /** The first days of the months of a year; some years have thirteen. */
  monthsOfYear(date: Date): Date[] {
    const { year } = this.count(date);
    let start = this.startOfMonth(date);
    for (let before = this.addMonths(start, -1); this.count(before).year === year; before = this.addMonths(start, -1))
      start = before;
    const all: Date[] = [];
    for (; this.count(start).year === year; start = this.addMonths(start, 1)) all.push(start);
    return all;
  }
  toYear(date: Date, year: number): Date {
    let found = this.addMonths(date, monthsOfYear * (year - this.count(date).year));
    for (let own = this.count(found).year; own !== year; own = this.count(found).year)
      found = this.addMonths(found, own < year ? 1 : -1);
    return found;
  }
}
