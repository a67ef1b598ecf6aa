import { expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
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
  const { ws } = makeWorkbook({
    A1: 'Dan',
    A3: 'Bob ',
    A4: 'Ed',
    A5: 'Ann',
    A7: 'Anton',
    A8: '12',
    A9: 'ANN',
    A10: '1st',
  });
  expect(completeEntry(ws, new Range(0, 5, 0, 5), typed)).toBe(expected);
});

test.each([
  ['d', 6, null],
  ['a', 3, 'Accounts'],
  // Only one line stands above.
  ['n', 1, null],
])('a heading is no entry: "%s"', (typed, row, expected) => {
  const { ws } = makeWorkbook({ A1: 'Name', B1: 'Dept', C1: 'Pay', B2: 'Accounts', C2: '3', B3: 'Sales', C3: '4' });
  expect(completeEntry(ws, new Range(row === 1 ? 0 : 1, row, row === 1 ? 0 : 1, row), typed)).toBe(expected);
});
