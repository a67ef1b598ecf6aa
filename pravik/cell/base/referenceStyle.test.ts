/*
 * Checks that formulas turn from lettered into numbered references and back without loss, for one
 * cell and for a formula shared by several. The mode is global state, so it is set before each
 * test and put back after it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { setR1C1Mode } from '../../common/base/globals.ts';
import { keptFor, shownFor, toKeptReferences, toShownReferences } from './referenceStyle.ts';

beforeEach(() => setR1C1Mode(true));
afterEach(() => setR1C1Mode(false));

/**
 * This is C5 counted from 0, so A1 lies four rows up and two columns left: R[-4]C[-2].
 */
const place = { row: 4, col: 2 };

it.each([
  ['=A1+$A$1', '=R[-4]C[-2]+R1C1'],
  ['=C5*C4', '=RC*R[-1]C'],
  ['=SUM(A$1:$B9)', '=SUM(R1C[-2]:R[4]C2)'],
  ['=SUM(C:C)+SUM($A:$B)', '=SUM(C)+SUM(C1:C2)'],
  ['=SUM(5:5,$1:2)', '=SUM(R,R1:R[-3])'],
  ['=\'C 1\'!D5&"A1"&T[A1]&ROW()', '=\'C 1\'!RC[1]&"A1"&T[A1]&ROW()'],
])('%s is %s in C5', (kept, shown) => {
  expect(toShownReferences(kept, place)).toBe(shown);
  expect(toKeptReferences(shown, place)).toBe(kept);
});

it('cells that the sheet lacks are an error, and nothing changes where references have letters', () => {
  // Row 4 - 9 gives -5, which is above the sheet.
  expect(toKeptReferences('=R[-9]C', place)).toBe('=#REF!');
  setR1C1Mode(false);
  expect([toShownReferences('=A1', place), toKeptReferences('=RC', place)]).toEqual(['=A1', '=RC']);
});

it('puts formulas of several cells into the words of the one that somebody looks at, and back', () => {
  const [first, active] = [
    { row: 1, col: 0 },
    { row: 4, col: 1 },
  ];
  // From A2 to B5 is three rows and one column, so C2 becomes D5, which is RC[2] seen from B5;
  // $D$1 stays.
  expect(shownFor('C2>$D$1', first, active)).toBe('RC[2]>R1C4');
  expect(keptFor('RC[2]>R1C4', first, active)).toBe('C2>$D$1');
  setR1C1Mode(false);
  expect(shownFor('C2>$D$1', first, active)).toBe('D5>$D$1');
  expect(keptFor('D5>$D$1', first, active)).toBe('C2>$D$1');
});
