import { expect, test, vi } from 'vitest';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CPresentation } from '../model/CPresentation.ts';
import { CShowPr } from '../model/CShowPr.ts';
import { SlideShow } from './SlideShow.ts';

/** The numbers of the slides that a show of six goes through from its start until it ends. The second is hidden. */
function numbersOf(settings: Partial<CShowPr>, first = 0): number[] {
  const presentation = new CPresentation();
  setHistory(new CHistory(presentation as never));
  for (let count = 0; count < 6; count++) presentation.addSlide();
  presentation.Slides[1]!.setShow(false);
  presentation.properties = { showPr: Object.assign(new CShowPr(), settings), kept: undefined };
  const onEnd = vi.fn();
  const show = new SlideShow(presentation, first, { onSlide: () => {}, onEnd, onAddress: () => {} });
  const numbers: number[] = [];
  while (!onEnd.mock.calls.length && numbers.length < 8) {
    if (!show.isOver) numbers.push(show.index + 1);
    show.next();
  }
  return numbers;
}

const range = (start: number, end: number): Partial<CShowPr> => ({
  show: { showAll: null, range: { start, end }, custShow: null },
});

test.each([
  ['all but the hidden one', {}, 0, [1, 3, 4, 5, 6]],
  ['those after a hidden one', {}, 1, [3, 4, 5, 6]],
  ['a range', range(2, 4), 0, [3, 4]],
  ['a range, from behind it', range(2, 4), 5, [4]],
  ['all, where a range has no slides', range(9, 12), 0, [1, 3, 4, 5, 6]],
  ['a range again and again', { ...range(4, 6), loop: true }, 0, [4, 5, 6, 4, 5, 6, 4, 5]],
])('a show goes through %s', (_name, settings, first, expected) => {
  expect(numbersOf(settings, first)).toEqual(expected);
});
