import { expect, it } from 'vitest';
import { parseTable } from './copiedTable.ts';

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
