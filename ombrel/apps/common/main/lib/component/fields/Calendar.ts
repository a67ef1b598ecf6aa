/*
 * Draws a calendar that can be widened from the days of a month to the months of a year and the
 * years of a decade, and narrowed again by choosing a cell. The _state field says which of the
 * three is shown, and currentDate is the day that it is drawn around. Arrows, keys and cells all
 * work out a new date or year and pass it to one of the render methods, which store it and redraw
 * the cells through showPeriod. With another calendar system, OtherCalendar does the counting;
 * otherwise the methods of Date do. The chosen day is kept apart, in selectedDate.
 */
import { listen } from '../../core/dom.ts';
import { html, type Markup } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { BaseView, type ControlOptions } from '../BaseView.ts';
import { Button } from '../Button.ts';
import { consume, Keys } from '../keys.ts';
import { OtherCalendar } from './otherCalendar.ts';

/**
 * The order of the entries counts: they are read as a list by getMonth(), which is 0 for January.
 */
const monthTexts = texts('Common.UI.Calendar', {
  textJanuary: 'January',
  textFebruary: 'February',
  textMarch: 'March',
  textApril: 'April',
  textMay: 'May',
  textJune: 'June',
  textJuly: 'July',
  textAugust: 'August',
  textSeptember: 'September',
  textOctober: 'October',
  textNovember: 'November',
  textDecember: 'December',
});
const shortMonthTexts = texts('Common.UI.Calendar', {
  textShortJanuary: 'Jan',
  textShortFebruary: 'Feb',
  textShortMarch: 'Mar',
  textShortApril: 'Apr',
  textShortMay: 'May',
  textShortJune: 'Jun',
  textShortJuly: 'Jul',
  textShortAugust: 'Aug',
  textShortSeptember: 'Sep',
  textShortOctober: 'Oct',
  textShortNovember: 'Nov',
  textShortDecember: 'Dec',
});
/**
 * Sunday stands first, as getDay() counts; renderMonth turns the list round to begin with
 * firstday.
 */
const shortDayTexts = texts('Common.UI.Calendar', {
  textShortSunday: 'Su',
  textShortMonday: 'Mo',
  textShortTuesday: 'Tu',
  textShortWednesday: 'We',
  textShortThursday: 'Th',
  textShortFriday: 'Fr',
  textShortSaturday: 'Sa',
});
const arrowTexts = texts('Common.UI.Calendar', { prev: 'Earlier', next: 'Later' });

export interface CalendarOptions extends ControlOptions {
  date?: Date;
  /** The day that weeks begin with: 0 for Sunday, 6 for Saturday. */
  firstday?: number;
  /** The months and days are called as in this language, not as in the interface. */
  language?: string;
  /** Another calendar, by its name among those that browsers know. */
  calendar?: string | undefined;
  enableKeyEvents?: boolean;
}

/** What the calendar shows: the days of a month, the months of a year, or the years of a decade. */
enum Period {
  Month,
  Year,
  Decade,
}

/**
 * The year that a decade begins with: 2024 gives 2020, and the years 1 to 9 give 0, which
 * renderYears leaves out.
 */
const decadeOf = (year: number): number => year - (year % 10);

/** The same day some months away, or the last day of a shorter month. */
export function addMonths(date: Date, months: number): Date {
  const result = new Date(date);
  // The day goes to 1 before the month changes. Otherwise 31 January plus one month would be 31
  // February, which Date carries over into March.
  result.setDate(1);
  result.setMonth(date.getMonth() + months);
  const last = new Date(result);
  // Day 0 of the following month is the last day of this one. For 31 January 2024 plus one month
  // that is 29, so the result is 29 February.
  last.setMonth(last.getMonth() + 1, 0);
  result.setDate(Math.min(date.getDate(), last.getDate()));
  return result;
}

const longestDayName = 4;

/** What a language calls the months, or the days from Sunday on. */
function namesOf(language: string, count: number, format: Intl.DateTimeFormatOptions): string[] {
  // The dates below are midnights in UTC, so they must be named in UTC too: in a zone west of it,
  // each would still be the evening before.
  const names = new Intl.DateTimeFormat(language, { ...format, timeZone: 'UTC' });
  // The first of October 2023 was a Sunday.
  return Array.from({ length: count }, (_, index) =>
    names.format(count === 7 ? Date.UTC(2023, 9, index + 1) : Date.UTC(2023, index, 1)),
  );
}

/** As they fit above the days: some languages write long what they call short. */
function shortDaysOf(language: string): string[] {
  const names = namesOf(language, 7, { weekday: 'short' });
  // One long name is enough to switch all seven to the narrow form, so that the heads stay alike.
  const isLong = names.some((name) => name.length > longestDayName);
  return isLong ? namesOf(language, 7, { weekday: 'narrow' }) : names;
}

/**
 * Compares the local day and leaves the time out. Without a second date the answer is false.
 */
const isSameDay = (first: Date, second: Date | null): boolean => first.toDateString() === second?.toDateString();

export class Calendar extends BaseView<CalendarOptions> {
  readonly monthNames: readonly string[];
  readonly monthShortNames: readonly string[];
  readonly dayNamesShort: readonly string[];
  readonly firstday: number;
  private readonly other: OtherCalendar | null;
  /** Some languages say the year first. */
  private readonly titles: Intl.DateTimeFormat | null;
  /** The first day of the month that is shown. */
  private firstDate = new Date();
  /**
   * Also decides what data-value means in a cell: days from firstDate, a month's place in its
   * year, or a year.
   */
  _state: Period | undefined;
  currentDate: Date;
  selectedDate: Date | null;
  btnPrev!: Button;
  btnNext!: Button;

  constructor(options: CalendarOptions = {}) {
    super(options);
    this.firstday = options.firstday ?? 0;
    const { language, calendar } = options;
    this.other = calendar ? new OtherCalendar(calendar, language ?? 'en') : null;
    // Overrides a calendar or digits that the language would bring along, so that the title agrees
    // with the plain numbers from getDate() in the cells.
    const plain = { calendar: 'gregory', numberingSystem: 'latn' };
    this.titles = language
      ? new Intl.DateTimeFormat(new Intl.Locale(language, plain), { month: 'long', year: 'numeric' })
      : null;
    this.monthNames = language ? namesOf(language, 12, { month: 'long' }) : Object.values<string>(monthTexts);
    this.monthShortNames = language
      ? namesOf(language, 12, { month: 'short' })
      : Object.values<string>(shortMonthTexts);
    this.dayNamesShort = language ? shortDaysOf(language) : Object.values<string>(shortDayTexts);
    this.selectedDate = options.date ?? null;
    // A copy, because renderYears changes currentDate in place and the caller's date must stay as
    // it is.
    this.currentDate = new Date(options.date ?? Date.now());
    // Comes last, since drawing the first month needs the names, firstday and both dates.
    this.render();
  }

  render(): this {
    this.setContent(html`<div class="calendar">
      <div class="calendar-header">
        <span class="prev-arrow"></span><button type="button" class="calendar-title"></button><span class="next-arrow"></span>
      </div>
      <div class="calendar-content" role="grid"></div>
    </div>`);
    const arrow = (name: 'prev' | 'next', icon: string, answer: () => void): Button => {
      const button = new Button({
        parentEl: this.find(`.${name}-arrow`),
        scaling: false,
        iconCls: `arrow-${name} img-commonctrl icon-rtl ${icon}`,
        ariaLabel: arrowTexts[name],
      });
      button.on('click', answer);
      return button;
    };
    this.btnPrev = arrow('prev', 'btn-arrow-left', () => this.onClickPrev());
    this.btnNext = arrow('next', 'btn-arrow-right', () => this.onClickNext());
    this.find('.calendar-title')!.addEventListener('click', (event) => {
      consume(event);
      this.showWider();
    });
    listen(this.el, 'click', '.calendar-cell', (event: MouseEvent, cell) => {
      // Choosing redraws the cells, so a listener further out would get a click from a cell that
      // is no longer in the page.
      event.stopPropagation();
      this.choose(cell);
    });
    this.el.addEventListener('keydown', (event) => {
      // Listeners hear the key first; one that prevents its default keeps the calendar from
      // answering it.
      this.trigger('calendar:keydown', this, event);
      if (this.options.enableKeyEvents && !event.defaultPrevented) this.onKeyDown(event);
    });
    this.renderMonth(this.currentDate);
    this.trigger('render:after', this);
    return this;
  }

  private showPeriod(period: Period, title: string, columns: number, cells: Markup): void {
    this._state = period;
    this.find('.calendar-title')!.textContent = title;
    const content = this.find('.calendar-content')!;
    // Must be asked before the cells are replaced, because the focused cell disappears with them.
    // The focus then goes to the new current cell, and the keys go on working.
    const hadFocus = content.contains(document.activeElement);
    content.style.setProperty('--columns', String(columns));
    content.innerHTML = cells.text;
    if (hadFocus) this.focus();
  }

  private cell(value: number, text: string | number, isCurrent: boolean, cls = ''): Markup {
    // Just the current cell can be reached with Tab; from there the arrow keys move on.
    return html`<button type="button" class="calendar-cell ${isCurrent && 'current'} ${cls}" data-value="${value}" tabindex="${isCurrent ? 0 : -1}">${text}</button>`;
  }

  private yearOf(date: Date): number {
    return this.other?.count(date).year ?? date.getFullYear();
  }
  private addMonths(date: Date, months: number): Date {
    return this.other?.addMonths(date, months) ?? addMonths(date, months);
  }

  renderMonth(date: Date): void {
    const { other } = this;
    this.currentDate = date;
    // In another calendar a month may begin on any day of the Gregorian one, so the first day is
    // not simply day 1.
    const first = other?.startOfMonth(date) ?? new Date(date);
    if (!other) first.setDate(1);
    this.firstDate = first;
    const end = this.addMonths(first, 1);
    // The number of days shown ahead of the first. With weeks from Monday (1) and a month that
    // begins on a Sunday (0), it is (0 - 1 + 7) % 7 = 6.
    const before = (first.getDay() - this.firstday + 7) % 7;
    const names = [...this.dayNamesShort.slice(this.firstday), ...this.dayNamesShort.slice(0, this.firstday)];
    const today = new Date();
    // Six full weeks: 6 days ahead and a month of 31 make 37, too many for five rows of 7. The
    // grid thus keeps its height from month to month.
    const days = Array.from({ length: 42 }, (_, index) => {
      const day = new Date(first);
      // Date carries numbers below 1 or past the month's end into the neighbouring months.
      day.setDate(first.getDate() - before + index);
      const isOutside = day < first || day >= end;
      const marks = `${isOutside ? 'outside' : ''} ${isSameDay(day, today) ? 'today' : ''} ${isSameDay(day, this.selectedDate) ? 'selected' : ''}`;
      const number = other?.count(day).day ?? day.getDate();
      // The value counts from the first of the month: 0 is the first itself, and days ahead of it
      // are negative. The method choose adds it to firstDate.
      return this.cell(index - before, number, isSameDay(day, date), marks);
    });
    const heads = names.map((name) => html`<span class="calendar-day-name">${name}</span>`);
    this.showPeriod(
      Period.Month,
      other?.titleOf(date) ?? this.titles?.format(date) ?? `${this.monthNames[date.getMonth()]} ${date.getFullYear()}`,
      7,
      html`${heads}${days}`,
    );
  }

  /** The place of a month in its year. */
  private monthOf(date: Date): number {
    // The last month to begin on or before the date is the one that holds it. Both ways of
    // counting start at 0.
    return this.other?.monthsOfYear(date).findLastIndex((month) => month <= date) ?? date.getMonth();
  }

  renderMonths(date: Date): void {
    this.currentDate = date;
    const current = this.monthOf(date);
    const names = this.other?.monthsOfYear(date).map((month) => this.other!.monthName(month)) ?? this.monthShortNames;
    const cells = names.map((name, month) => this.cell(month, name, month === current));
    this.showPeriod(Period.Year, String(this.yearOf(date)), 4, html`${cells}`);
  }

  renderYears(year: number): void {
    if (this.other) this.currentDate = this.other.toYear(this.currentDate, year);
    else this.currentDate.setFullYear(year);
    const start = decadeOf(year);
    // There is no year 0 here: the first decade has nine cells and the title "1-9".
    const years = Array.from({ length: 10 }, (_, index) => start + index).filter((value) => value > 0);
    const cells = years.map((value) => this.cell(value, value, value === year));
    this.showPeriod(Period.Decade, `${years[0]}-${start + 9}`, 4, html`${cells}`);
  }

  private showWider(): void {
    if (this._state === Period.Month) this.renderMonths(this.currentDate);
    else if (this._state === Period.Year) this.renderYears(this.yearOf(this.currentDate));
  }

  private step(direction: 1 | -1): void {
    const date = this.currentDate;
    const year = this.yearOf(date);
    if (this._state === Period.Decade) {
      // Lands on the nearest year of the next decade: from 2024, forward to 2030 or back to 2019.
      // From the first decade, going back gives -1 and nothing happens.
      const target = direction > 0 ? decadeOf(year) + 10 : decadeOf(year) - 1;
      if (target >= 1) this.renderYears(target);
      return;
    }
    const next = this.addMonths(date, this._state === Period.Year ? 12 * direction : direction);
    if (next.getFullYear() < 1) return;
    if (this._state === Period.Year) this.renderMonths(next);
    else this.renderMonth(next);
  }

  onClickPrev(): void {
    this.step(-1);
  }

  onClickNext(): void {
    this.step(1);
  }

  private choose(cell: HTMLElement): void {
    const value = Number(cell.dataset['value']);
    if (this._state === Period.Decade) {
      // Puts the year into currentDate, from which the months are then drawn.
      this.renderYears(value);
      this.renderMonths(this.currentDate);
    } else if (this._state === Period.Year) {
      // Moves by the difference, so the day is kept where the month has it: with May (4) current,
      // a click on February (1) goes back 3 months.
      this.renderMonth(this.addMonths(this.currentDate, value - this.monthOf(this.currentDate)));
    } else {
      const date = new Date(this.firstDate);
      date.setDate(date.getDate() + value);
      this.setDate(date);
      // Sent after the new day is selected and drawn. A call of setDate from outside does not send
      // it.
      this.trigger('date:click', this, date);
    }
  }

  setDate(date: Date): void {
    this.selectedDate = date;
    // Draws from a copy, or leafing through the years would change selectedDate along with
    // currentDate.
    this.renderMonth(new Date(date));
  }

  focus(): void {
    this.find('.calendar-cell.current')?.focus({ preventScroll: true });
  }

  private onKeyDown(event: KeyboardEvent): void {
    const { keyCode } = event;
    // From right to left the next cell lies on the left, so the two sideways keys change places.
    const sideways = getComputedStyle(this.el).direction === 'rtl' ? -1 : 1;
    // Must match the columns that the render methods give to showPeriod, or up and down would
    // leave the column.
    const columns = this._state === Period.Month ? 7 : 4;
    const steps: Readonly<Record<number, number>> = {
      [Keys.LEFT]: -sideways,
      [Keys.RIGHT]: sideways,
      [Keys.UP]: -columns,
      [Keys.DOWN]: columns,
    };
    const way = steps[keyCode];
    if (way !== undefined) this.moveBy(way);
    else if (keyCode === Keys.PAGEUP) this.onClickPrev();
    else if (keyCode === Keys.PAGEDOWN) this.onClickNext();
    else return;
    consume(event);
  }

  private moveBy(count: number): void {
    const date = new Date(this.currentDate);
    // The day may run into the next month, which is then drawn: down from 28 January leads to 4
    // February.
    if (this._state === Period.Month) date.setDate(date.getDate() + count);
    const next = this._state === Period.Year ? this.addMonths(date, count) : date;
    const year = this.yearOf(next) + (this._state === Period.Decade ? count : 0);
    // Stops at year 1, as step does for the arrows.
    if (year < 1) return;
    if (this._state === Period.Month) this.renderMonth(next);
    else if (this._state === Period.Year) this.renderMonths(next);
    else this.renderYears(year);
  }
}
