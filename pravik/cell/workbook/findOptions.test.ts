import { expect, it } from 'vitest';
import { kwe_CFindOptions, textMatcher, textReplacer } from './findOptions.ts';

it.each([
  ["ann's", 'Ann’s', '_'],
  ['10 €', '10\u00a0€', '_'],
  ['a+b', 'x a+b', 'x _'],
  ['é', 'cafe\u0301s', 'caf_s'],
  ['محمد', 'مُحَمَّدٌ x', '_ x'],
])('finds and replaces %s in %s', (findWhat, text, expected) => {
  const options = Object.assign(new kwe_CFindOptions(), { findWhat });
  expect(textMatcher(options)(text)).toBe(true);
  expect(textReplacer(options, '_')(text)).toBe(expected);
});
