import { expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { makeWorkbook } from '../testing.ts';
import { completeEntry } from './completeEntry.ts';

test.each([
  ['b', 'Bob'],
  ['BO', 'Bob'],
  ['bob', null],
  // Both Ann and Anton begin so, and the other Ann is the same.
  ['an', null],
  ['ann', null],
  ['ant', 'Anton'],
  // Behind an empty cell, and a number.
  ['d', null],
  ['1', null],
])('"%s" goes on as %s', (typed, expected) => {
  const { ws } = makeWorkbook({ A1: 'Dan', A3: 'Bob', A4: '12', A5: 'Ann', A7: 'Anton', A8: '1st', A9: 'ANN' });
  expect(completeEntry(ws, new Range(0, 5, 0, 5), typed)).toBe(expected);
});
