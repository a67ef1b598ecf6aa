/*
 * Checks LCS through its two ways of reporting: the segments told by compute and the index pairs
 * told by forEachCommonSymbol. Fixed cases pin exact paths, random words are compared with a
 * separate quadratic table, and long rows exercise the cut-off that gives up the shortest way.
 */
import { expect, test } from 'vitest';
import { LCS } from './LCS.ts';

const segmentsOf = (first: string, second: string): { distance: number; segments: string[] } => {
  const segments: string[] = [];
  const distance = new LCS([...first], [...second]).compute((from, to) => {
    // Written out at once because compute reuses its points; x - k is the place in the second
    // sequence.
    segments.push(`${from.x},${from.x - from.k}>${to.x},${to.x - to.k}`);
  });
  return { distance, segments };
};

const commonOf = (first: string, second: string): string => {
  let common = '';
  let last = [-1, -1];
  new LCS([...first], [...second]).forEachCommonSymbol((x, y) => {
    expect(first[x]).toBe(second[y]);
    // Both places must grow strictly, so no symbol is paired twice or out of order.
    expect(x > last[0]! && y > last[1]!).toBe(true);
    last = [x, y];
    common += first[x];
  });
  return common;
};

/** By the plain table of lengths. */
function lengthOfCommon(first: string, second: string): number {
  // row[n] holds the length for the letters so far against the first n of second; the extra zero
  // stands for an empty prefix.
  let row = new Array<number>(second.length + 1).fill(0);
  for (const letter of first) {
    const next = [0];
    for (let y = 0; y < second.length; y++)
      next.push(letter === second[y] ? row[y]! + 1 : Math.max(row[y + 1]!, next[y]!));
    row = next;
  }
  return row.at(-1)!;
}

test('the segments of plain cases', () => {
  expect(segmentsOf('abc', 'abc')).toEqual({ distance: 0, segments: ['0,0>3,3'] });
  expect(segmentsOf('ab', '')).toEqual({ distance: 2, segments: ['0,0>1,0', '1,0>2,0'] });
  expect(segmentsOf('', 'ab')).toEqual({ distance: 2, segments: ['0,0>0,1', '0,1>0,2'] });
  expect(segmentsOf('abd', 'abcd').distance).toBe(1);
  // Distance 1 tells at most three segments: before, across and behind the middle.
  expect(segmentsOf('abd', 'abcd').segments.length).toBeLessThanOrEqual(3);
  expect(segmentsOf('', '')).toEqual({ distance: 0, segments: [] });
});

test('any two sequences have the longest part in common', () => {
  // A fixed seed repeats the same words on each run.
  let seed = 7;
  const random = (count: number): number => {
    seed = (seed * 1103515245 + 12345) % 2 ** 31;
    return Math.floor((seed / 2 ** 31) * count);
  };
  const word = (): string => Array.from({ length: random(12) }, () => 'abcd'[random(4)]).join('');
  for (let count = 0; count < 3000; count++) {
    const [first, second] = [word(), word()];
    expect(commonOf(first, second), `${first} ${second}`).toHaveLength(lengthOfCommon(first, second));
  }
});

test('long sequences with little in common come to an end, and keep what they share', () => {
  const row = (from: number): number[] =>
    Array.from({ length: 10_000 }, (_, place) => (place % 100 ? from + place : place));
  let common = 0;
  new LCS(row(1e6), row(2e6)).forEachCommonSymbol((x, y) => {
    expect(x % 100 === 0 && x === y).toBe(true);
    common++;
  });
  // The rows share the 100 multiples of 100, but beyond 1000 steps the search settles for the
  // furthest place and may miss some.
  expect(common).toBeGreaterThan(80);
});
