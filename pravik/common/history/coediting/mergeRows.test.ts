/*
 * Runs mergeRows and withoutSameEnds on whole texts written as short strings, one sign for each
 * line or letter. rowOf turns such a string into objects, and the signs of the result are joined
 * again to be compared with the wanted string. The cases share one store of things, so a sign
 * means the same object in each row. No sign may stand twice in a row, since places are looked up
 * by object.
 */
import { expect, test } from 'vitest';
import { mergeRows, withoutSameEnds } from './mergeRows.ts';

/** Figures are lines, from 7 on in a table; all other signs are the letters in them. */
const things = new Map<string, object>();
const page = {};
/**
 * joinLines only asks whether a holder has CellsInfo, so an empty list is enough to make a table
 * of it.
 */
const cell = { Parent: page, CellsInfo: [] };
const rowOf = (text: string): object[] =>
  Array.from(text, (sign) => {
    // Rows are matched by identity, not by sign: a second object for "a" would count as a new
    // letter, and the former one as taken away.
    const thing = things.get(sign) ?? { sign, IsParagraph: () => /\d/.test(sign), Parent: sign < '7' ? page : cell };
    things.set(sign, thing);
    return thing;
  });

/** One person has written all of these. */
const isOneWord = (...letters: object[]): boolean => letters.every((letter) => rowOf('xyz').includes(letter));

// With 1abcd, 1acd and 1abd, b falls out of the others' row because the person no longer has it,
// which leaves 1ad. Then c is skipped, as it was in the former row and the others lack it. In the
// last case, a would go behind y, but z goes on with the word x and y belong to, so a is put
// behind z and b follows it.
test.each<[what: string, former: string, own: string, foreign: string, there: string, wanted: string]>([
  ['letters stand where they were written, though others part the line', '1abc', '1abxc', '1a2bc', '1a2bcx', '1a2bxc'],
  [
    'the words of two at one place stay whole, in the order that they have',
    '1ab',
    '1axyb',
    '1auvb',
    '1auxyvb',
    '1auxyvb',
  ],
  ['what others write in words that go stays', '1abcd', '1ad', '1abxcd', '1ad', '1axd'],
  ['what both have not left is gone', '1abcd', '1acd', '1abd', '1abcd', '1ad'],
  ['who writes before words that others take away stays before the next ones', '1abc', '1axbc', '1c', '1cx', '1xc'],
  ['a line that the person begins stands behind what is before it', '1ab3c', '1a2b3c', '1ab3cx', '1ab3cx2', '1a2b3cx'],
  ['a line that others join to the one before keeps its words', '1ab2cd', '1ab2cxd', '1abcd', '1abcdx', '1abcxd'],
  ['what both have moved is where the others have put it', '1abcd', '1bcda', '1bcad', '1bcad', '1bcad'],
  ['a line comes back with what was written in it', '1a2b3c', '1a2bx3c', '1a3c', '1a2x3c', '1a2x3c'],
  ['what an own undo has not found again comes back to its line', '1ab2', '1axb2', '1b2', '1b2', '1xb2'],
  ['what was written in a line that is gone goes with it', '1ab2c', '1ab2xc', '1ab', '1ab', '1ab'],
  [
    'what was written in a line that is gone stays with its words, where these go on',
    '12ab',
    '12axb',
    '1ab',
    '1',
    '1axb',
  ],
  ['words that others join to a line stay with it beside a new table', '2ab', '782b', '1cbd', '1cbd78', '1cbd78'],
  [
    'words below a new table stay there in the line that has them by now',
    '1a3b',
    '1a783bx2',
    '1ab',
    '1a782bx',
    '1a782bx',
  ],
  [
    'words below a new table stay in the line that others have given them',
    '12ab',
    '1782ab',
    '13axb',
    '1783axb',
    '1783axb',
  ],
  [
    'words below a table stay together in a line that the person begins there, though others join what was above',
    '8p2ae3bc',
    '8pq2a4c',
    '1xe83bcd',
    '1x4cd8q',
    '1x8q4cd',
  ],
  [
    'words go to a line that others have begun, not to a text of its own below',
    '1ab2cd',
    '1axd',
    '1ab3yd',
    '1axd3y4',
    '1ax3yd4',
  ],
  [
    'a new line keeps the words before which it was begun, behind an empty one of others',
    '1a2b',
    '1a3b',
    '1a42b',
    '1a3b4',
    '1a43b',
  ],
  [
    'words stay together that others have joined, though the person joins one of them to the line above a table',
    '1a7b2cd3e',
    '1ad7b43e',
    '1a7b2cdex',
    '1adex7b4',
    '1adex7b4',
  ],
  ['what comes back stands behind a word with which somebody goes on', '1xy', '1xyab', '1xyz', '1xyabz', '1xyzab'],
])('%s', (_what, former, own, foreign, there, wanted) => {
  // Without areApart, new letters that stand next to each other in the own row count as written at
  // one place.
  const rows = {
    former: rowOf(former),
    own: rowOf(own),
    foreign: rowOf(foreign),
    there: rowOf(there),
    isOneWord,
  };
  expect(
    mergeRows(rows)
      .map((thing) => (thing as { sign: string }).sign)
      .join(''),
  ).toBe(wanted);
});

test.each([
  [
    ['1abcdefg2hi', '1abcdxefg2hi', '1abcdfg2hi'],
    ['1def2', '1dxef2', '1df2'],
  ],
  // What follows a new line stands in another one.
  [
    ['1abcdef2gh', '1ab3cdef2gh'],
    ['1bcdef2', '1b3cdef2'],
  ],
])('only letters near those that differ are compared, and all that are in another line: %s', (rows, near) => {
  const found = withoutSameEnds(rows.map(rowOf), () => false);
  expect(found.map((row) => row.map((thing) => (thing as { sign: string }).sign).join(''))).toEqual(near);
});

test('all letters are compared of a line that may go elsewhere', () => {
  // This gives the very object that stands for 2 in the rows below, so the check by identity finds
  // it. Were 2 not needed, b, c and d would be cut off as a common end.
  const [line] = rowOf('2');
  const found = withoutSameEnds(['1ax2bcd3e', '1ay2bcd3e'].map(rowOf), (thing) => thing === line);
  expect(found.map((row) => row.map((thing) => (thing as { sign: string }).sign).join(''))).toEqual([
    '1ax2bcd3',
    '1ay2bcd3',
  ]);
});
