import { expect, test } from 'vitest';
import { inReadingOrder } from './readingOrder.ts';

/** Puts a line in order, given as the library reads it, with the column of each letter; 0.5 more for a blank that is none. */
function read(text: string, columns: readonly number[]): string {
  const places = columns.flatMap((column) => {
    const left = 10 * Math.ceil(column);
    return [left, 0, column % 1 ? left : left + 10, 12];
  });
  return inReadingOrder(text, Float32Array.from(places)).text;
}

test.each([
  ['letters that are one glyph, the last one first', 'األمم', [4, 3, 3, 2, 1], 'الأمم'],
  ['brackets as they are meant', 'رقم 20)2016(', [12, 11, 10, 9, 7, 8, 6, 2, 3, 4, 5, 1], 'رقم 20(2016)'],
  ['a mark that was drawn later', 'اول. \u064b', [4, 3, 2, 1, 0.5, 4], 'ا\u064bول.'],
  ['a number with a hyphen', 'رقم 10-34', [9, 8, 7, 6, 1, 2, 3, 4, 5], 'رقم 34-10'],
  ['cells with letters of another direction', 'כוח F 5 N', [13, 12, 11, 10.5, 8, 6.5, 4, 2.5, 1], 'כוח F 5 N'],
  ['texts that lie over each other', 'אב ab', [4, 2, 3.5, 1, 3], 'אב ab'],
])('files of other programs are read as people read them: %s', (_, own, columns, text) => {
  expect(read(own, columns)).toBe(text);
});
