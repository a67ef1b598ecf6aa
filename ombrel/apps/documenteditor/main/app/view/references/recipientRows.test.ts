/*
 * Checks that writing rows and reading them back changes nothing.
 */
import { expect, it } from 'vitest';
import { readRows, writeRows } from './recipientRows.ts';

// The cells cover quotes around a whole text, quotes inside one, and a line break.
it('reads recipients as they were written, with all quotes of their own', () => {
  const rows = [
    ['Name', 'Street'],
    ['"Evi"', 'Hof 3\nback yard'],
    ['Ann "Nan" Lee', '5" lane'],
  ];
  expect(readRows(writeRows(rows))).toEqual(rows);
});
