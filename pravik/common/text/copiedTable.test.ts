/*
 * Splits copied tables into rows and writes single texts as fields, then reads each written field
 * back to see that nothing is lost.
 */
import { expect, it } from 'vitest';
import { asField, parseTable } from './copiedTable.ts';

it.each([
  [
    'a\tb\nc\td\n',
    '\t',
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  ],
  [
    '"two\nlines"\t"a ""word"""\r\n\t',
    '\t',
    [
      ['two\nlines', 'a "word"'],
      ['', ''],
    ],
  ],
  ['5" pipe\t"x" y', '\t', [['5" pipe', '"x" y']]],
  ['"Smith, Jr.",Ann', ',', [['Smith, Jr.', 'Ann']]],
])('reads the copied table %j with %j between', (text, separator, rows) => {
  expect(parseTable(text, separator)).toEqual(rows);
});

it.each([
  ['"00017";"2428,79"', '"00017";"2428,79"'],
  ['5" pipe', '5" pipe'],
  ['two\n"lines"', '"two\n""lines"""'],
])('writes %j into a copied table as %j', (text, field) => {
  expect(asField(text)).toBe(field);
  // Quotes left single must read back too: no tab follows the second quote of "00017", so the
  // whole field counts as plain.
  expect(parseTable(`${field}\tx`)).toEqual([[text, 'x']]);
});
