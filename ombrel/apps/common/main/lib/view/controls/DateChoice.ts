import { Calendar } from '../../component/Calendar.ts';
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

/** A calendar with two ways that need none: today, and no day. */
export class DateChoice {
  readonly el = element(html`<div class="choice-date"></div>`);

  constructor({ date, isFilled, language, onChoose, onType }: DateChoiceOptions) {
    const known = knownLanguage(language);
    const calendar = new Calendar({
      ...(date && { date }),
      language: known,
      firstday: firstDayOf(known),
      enableKeyEvents: true,
    });
    calendar.on('date:click', (_calendar: Calendar, chosen: Date) => onChoose(chosen));
    calendar.el.dir = isRightToLeft(known) ? 'rtl' : 'ltr';
    this.el.append(
      calendar.el,
      actionRow([
        [t.textToday, () => onChoose(new Date())],
        isFilled && [t.textClear, () => onChoose(null)],
        onType !== undefined && [t.textType, onType],
      ]),
    );
    this.el.addEventListener('mousedown', (event) => event.preventDefault());
  }
}
