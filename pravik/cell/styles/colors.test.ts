/*
 * Checks that a positive tint lightens a colour, a negative one darkens it and null changes
 * nothing.
 */
import { expect, test } from 'vitest';
import { tintedColor } from './colors.ts';

test.each([
  [0x4f81bd, 0.7999816888943144, 'dbe5f1'],
  [0x4f81bd, -0.249977111117893, '376091'],
  [0x4f81bd, null, '4f81bd'],
])('%d with a tint of %f', (rgb, tint, expected) => {
  expect(tintedColor(rgb, tint).getRgb().toString(16)).toBe(expected);
});
