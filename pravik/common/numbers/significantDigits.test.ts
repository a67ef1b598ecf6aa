/*
 * Checks that numbers equal in their first 15 digits compare as equal, whatever noise follows.
 */
import { expect, it } from 'vitest';
import { compareNumbers, getNumberParts, SignType } from './index.ts';

it('splits a number into its first 15 digits, their power of ten and the sign', () => {
  expect(getNumberParts(0)).toEqual({ mantissa: 0, exponent: -15, sign: SignType.Null });
  expect(getNumberParts(Number.NaN)).toEqual(getNumberParts(0));
  expect(getNumberParts(-1234.5)).toEqual({ mantissa: 123450000000000, exponent: -11, sign: SignType.Negative });
  expect(getNumberParts(1000)).toEqual({ mantissa: 100000000000000, exponent: -11, sign: SignType.Positive });
  // The exponent is -320 - 14; 10 ** -334 itself would be 0.
  expect(getNumberParts(5e-320).exponent).toBe(-334);
});

it.each([
  [0.1 + 0.2, 0.3, 0],
  [0, 0, 0],
  [-1, 0, -1],
  [-2, -1, -1],
  [2, 1, 1],
  [10, 9, 1],
  [-10, -9, -1],
  [1.00000000000001, 1, 1],
])('compares %s with %s as %s', (a, b, expected) => {
  // Only the sign is fixed: 2 against 1 gives a mantissa difference of 100000000000000.
  expect(Math.sign(compareNumbers(a, b))).toBe(expected);
});
