/*
 * Checks how typed widths and addresses are read, how a side gives way to its ratio, and how a
 * drag thins out its values.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DragPreview } from './DragPreview.ts';
import { fitSides } from './fitSides.ts';
import { readLineWidth } from './readLineWidth.ts';
import { readPictureAddress } from './readPictureAddress.ts';

// The drag test puts in a false clock, which would otherwise stay for the tests after it.
afterEach(() => void vi.useRealTimers());

test.each([
  ['2', 2],
  ['2,5', 2.5],
  ['٢٫٥', 2.5],
  [' .5 pt ', 0.5],
  ['1584 pt', 1584],
  ['1584.5', null],
  ['2.', null],
  ['-1', null],
  ['2.5 cm', null],
  ['thin', null],
])('a line of the width %j', (text, width) => expect(readLineWidth(text, 'pt')).toBe(width));

test('with constant proportions no side gets longer than it may', () => {
  // 300 at a ratio of 1/2 would make the other side 150; that may only be 100, so the own side
  // falls to 200.
  expect(fitSides(300, 1 / 2, { own: 500, other: 100 })).toEqual({ own: 200, other: 100 });
  expect(fitSides(30, 2, { own: 500, other: 100 })).toEqual({ own: 30, other: 60 });
});

test.each([
  [' https://example.org/a picture.png ', 'https://example.org/a%20picture.png'],
  ['javascript:alert(1)', null],
  ['picture.png', null],
  ['', null],
])('the address %j of a picture', (text, address) => expect(readPictureAddress(text)).toBe(address));

test('a drag applies at most ten values in a second, the last one in any case, as one step', () => {
  vi.useFakeTimers();
  const log: unknown[] = [];
  const preview = new DragPreview(() => ({
    setStartPointHistory: () => log.push('start'),
    setEndPointHistory: () => log.push('end'),
  }));
  // Moves come 9 ms apart: 11 is the latest value at 100 ms, 22 at 200 ms, and `end` brings out
  // 29.
  for (let value = 0; value < 30; value++) {
    preview.move(() => log.push(value));
    vi.advanceTimersByTime(9);
  }
  preview.end();
  expect(log).toEqual(['start', 0, 11, 22, 29, 'end']);
  expect(preview.end()).toBe(false);
  // No timer that is left over may apply a value after the end.
  vi.runAllTimers();
  expect(log).toHaveLength(6);
});
