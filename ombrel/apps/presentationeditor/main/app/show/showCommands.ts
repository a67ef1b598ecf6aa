import type { SlideShow } from '#pravik/slide/show/SlideShow.ts';

const steps = ['next', 'previous', 'first', 'last', 'black', 'white', 'end'] as const;
type Step = (typeof steps)[number];
/** What somebody wants of a show: a step, or the slide with a number. */
export type ShowCommand = Step | number;

export const isShowCommand = (value: unknown): value is ShowCommand =>
  Number.isInteger(value) || steps.some((step) => step === value);

/** Pointers that turn slides from afar send the same keys. */
const stepOfKey: Readonly<Record<string, Step | undefined>> = {
  arrowright: 'next',
  arrowdown: 'next',
  pagedown: 'next',
  ' ': 'next',
  enter: 'next',
  arrowleft: 'previous',
  arrowup: 'previous',
  pageup: 'previous',
  backspace: 'previous',
  home: 'first',
  end: 'last',
  b: 'black',
  '.': 'black',
  w: 'white',
  ',': 'white',
  escape: 'end',
};

/** Tells what keys mean to a show, one after the other. */
export class ShowKeys {
  /** The number of a slide, as it is typed. */
  #typed = '';

  commandOf(key: string): ShowCommand | null {
    const typed = this.#typed;
    this.#typed = /^\d$/.test(key) ? typed + key : '';
    return key === 'Enter' && typed ? Number(typed) : (stepOfKey[key.toLowerCase()] ?? null);
  }
}

export function runShowCommand(show: SlideShow, command: ShowCommand, end: () => void): void {
  const runs: Readonly<Record<Step, () => void>> = {
    next: () => show.next(),
    previous: () => show.previous(),
    first: () => show.first(),
    last: () => show.last(),
    black: () => show.toggleCover('black'),
    white: () => show.toggleCover('white'),
    end,
  };
  if (typeof command === 'number') show.show(command - 1);
  else runs[command]();
}
