import { Calendar } from '../../component/fields/Calendar.ts';
import { element, html } from '../../core/markup.ts';
import { actionRow } from './actionRow.ts';
import { controlTexts as t } from './texts.ts';

export interface DateChoiceOptions {
  /** The day that the control shows; null while it shows none. */
  date: Date | null;
  /** It shows something, be it no day. */
  isFilled: boolean;
  /** Of the control: weeks begin as they do there. */
  language: string;
  /** The calendar in which the control counts, by its name among those that browsers know. */
  calendar?: string | undefined;
  /** The control shows a time, too: to the minute or to the second. */
  time?: 'minutes' | 'seconds' | undefined;
  onChoose(date: Date | null): void;
  /** The person would rather type. */
  onType?: (() => void) | undefined;
}

/** The day that weeks begin with: 0 for Sunday. */
function firstDayOf(language: string): number {
  const locale = new Intl.Locale(language) as Intl.Locale & {
    getWeekInfo?(): { firstDay: number };
    weekInfo?: { firstDay: number };
  };
  const { firstDay } = locale.getWeekInfo?.() ?? locale.weekInfo ?? { firstDay: 1 };
  return firstDay % 7;
}

/** A tag that the browser takes for a language; else that of the interface. */
function knownLanguage(language: string): string {
  try {
    return Intl.getCanonicalLocales(language)[0] ?? navigator.language;
  } catch {
    return navigator.language;
  }
}

function isRightToLeft(language: string): boolean {
  const locale = new Intl.Locale(language) as Intl.Locale & {
    getTextInfo?(): { direction: string };
    textInfo?: { direction: string };
  };
  return (locale.getTextInfo?.() ?? locale.textInfo)?.direction === 'rtl';
}

function clockFor(date: Date, hasSeconds: boolean): HTMLInputElement {
  const parts = [date.getHours(), date.getMinutes(), ...(hasSeconds ? [date.getSeconds()] : [])];
  const value = parts.map((part) => String(part).padStart(2, '0')).join(':');
  const input = html`<input type="time" class="form-control" step="${hasSeconds ? 1 : 60}" value="${value}">`;
  return element(input) as HTMLInputElement;
}

/** A calendar with two ways that need none: today, and no day. */
export class DateChoice {
  readonly el = element(html`<div class="choice-date"></div>`);

  constructor({ date, isFilled, language, calendar: counted, time, onChoose, onType }: DateChoiceOptions) {
    const known = knownLanguage(language);
    const clock = time ? clockFor(date ?? new Date(), time === 'seconds') : null;
    const chooseDay = (day: Date): void => {
      const [hours = 0, minutes = 0, seconds = 0] = (clock?.value ?? '').split(':').map(Number);
      const chosen = new Date(day);
      chosen.setHours(hours, minutes, seconds, 0);
      onChoose(chosen);
    };
    const calendar = new Calendar({
      ...(date && { date }),
      language: known,
      firstday: firstDayOf(known),
      enableKeyEvents: true,
      calendar: counted,
    });
    calendar.on('date:click', (_calendar: Calendar, chosen: Date) => chooseDay(chosen));
    calendar.el.dir = isRightToLeft(known) ? 'rtl' : 'ltr';
    this.el.append(calendar.el);
    if (clock) {
      const row = element(html`<label class="choice-time"><span>${t.textTime}</span></label>`);
      row.append(clock);
      this.el.append(row);
      clock.addEventListener('keydown', ({ key }) => key === 'Enter' && chooseDay(calendar.selectedDate ?? new Date()));
    }
    this.el.append(
      actionRow([
        [t.textToday, () => onChoose(new Date())],
        isFilled && [t.textClear, () => onChoose(null)],
        clock !== null && date !== null && [t.textDone, () => chooseDay(date)],
        onType !== undefined && [t.textType, onType],
      ]),
    );
    this.el.addEventListener('mousedown', (event) => event.target !== clock && event.preventDefault());
  }
}
