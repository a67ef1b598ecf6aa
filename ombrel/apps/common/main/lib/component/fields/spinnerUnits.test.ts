/*
 * Runs unitOf and convertUnit together on typed texts, with parseFloat taking the number in front.
 */
import { expect, test } from 'vitest';
import { convertUnit, unitOf } from './spinnerUnits.ts';

test.each<[string, string, number]>([
  ['1"', 'cm', 2.54],
  ['12 pt', 'cm', 0.423333],
  ['5 mm', 'pt', 14.173],
  ['1 PC', 'pt', 12],
  ['3 см', 'мм', 30],
  ['2 s', 'ms', 2000],
  ['250ms', 's', 0.25],
  ['5 px', 'cm', 5],
  ['5 mm ', 'cm', 0.5],
  ['12 pt. ', 'cm', 0.423333],
  ['1”', 'cm', 2.54],
  ['2 in', 'cm', 5.08],
  ['50 %', 'pt', 50],
])('%s typed into a field of %s gives %s', (text, unit, expected) => {
  // toBe wants exact equality, so expected values carry the target's rounding: six decimals for
  // cm, three for pt.
  expect(convertUnit(Number.parseFloat(text), unitOf(text)!, unit)).toBe(expected);
});

test('a word that only looks like a unit is none', () => {
  expect([unitOf('5 feet'), unitOf('5 min')]).toEqual([undefined, undefined]);
});
