/*
 * Runs tables of feature queries through `evalSupportsCondition` and compares each answer with a
 * strict boolean. The first two tables hold whole conditions, and the third holds bare selectors
 * that the test wraps in `Selector(...)`. Malformed text and an unmet condition both have to end
 * in plain `false`, so the tables mix the two. A last test bounds the time for very long input.
 */
import { describe, expect, test } from 'vitest';
import { evalSupportsCondition } from './index.ts';

/**
 * `and` and `or` are taken strictly from left to right: `(color: red) AND (position: fixed) or
 * (width: 1px)` is (true and false) or true, hence true. A well-formed feature that is unknown
 * counts as false, so its `not` holds.
 */
const holds = [
  '(color: red)',
  ' ( ( color : red ) ) ',
  '(--x: 1)',
  'not (position: fixed)',
  'NOT (colour: red)',
  '(color: red) and (width: 1px)',
  '(color: red) AND (position: fixed) or (width: 1px)',
  '(not (position: fixed)) and (color: red)',
  '(position: fixed) or ((color: red) and (width: 1px))',
  '(content: ")")',
  "(content: '\\')(')",
  'not font-tech(color-COLRv1)',
  'font-tech(color-COLRv1) or (color: red)',
  'not (nonsense)',
  'not (a b: red)',
];

/**
 * `(color: red) or (color: red) and (position: fixed)` tells the reading order apart: from left to
 * right it is (true or true) and false, while binding `and` first would give true.
 */
const fails = [
  '',
  'color: red',
  '(color: red',
  '(color: red))',
  '(color: red) and',
  '(color: red) nor (color: red)',
  '(color: red) and(width: 1px) x',
  'not (position: fixed) and (color: red)',
  'not not (color: red)',
  '(color: red) or (color: red) and (position: fixed)',
  '((color: red) x)',
  '(: red)',
  '(position: fixed)',
  '(position: \\66ixed)',
  'font-tech(color-COLRv1)',
  'and (color: red)',
];

/**
 * `:constructor(a)` guards against looking names up in a plain object, where inherited members
 * would be found.
 */
const selectors: [string, boolean][] = [
  ['a > .b#c[d^="e" i]:not(:hover, f)::before', true],
  ['ul li:nth-child(2n + 1 of .a):has(> img)', true],
  [':is(:lang(en, "de"), :dir(rtl)) + * ~ &', true],
  ['a:before', true],
  ['a, b', false],
  ['', false],
  ['> a', false],
  ['a >', false],
  ['a > > b', false],
  ['.a*', false],
  ['. a', false],
  ['a: hover', false],
  ['a::before b', false],
  [':unheard-of', false],
  [':is(:unheard-of)', false],
  [':constructor(a)', false],
  [':not()', false],
  [':nth-child(2x)', false],
  ['[a=]', false],
  ['a{}', false],
];

describe('a feature query', () => {
  test.each(holds)('%s holds', (condition) => {
    expect(evalSupportsCondition(condition)).toBe(true);
  });

  test.each(fails)('%s does not hold', (condition) => {
    expect(evalSupportsCondition(condition)).toBe(false);
  });

  test.each(selectors)('selector(%s): %s', (selector, supported) => {
    expect(evalSupportsCondition(`Selector(${selector})`)).toBe(supported);
  });

  test('of huge size is judged quickly', () => {
    const size = 200_000;
    const start = performance.now();
    for (const piece of [
      '(',
      'not (',
      '()',
      'not',
      'a',
      ' ',
      'a(',
      '"',
      'selector(:not(',
      '(a:b)and',
      '((a:b) c) or ',
    ]) {
      // `repeat` drops the fraction of the count: 200,000 / 14 gives 14,285 copies.
      const text = piece.repeat(size / piece.length);
      expect(evalSupportsCondition(text)).toBe(false);
      // One closing parenthesis is added per opening one, so the text is not turned down merely
      // for staying open and the nesting limit is reached.
      expect(evalSupportsCondition(`${text}${')'.repeat(text.split('(').length - 1)}`)).toBe(false);
    }
    // A chain this long must still hold, because `and` is read in a loop and costs no recursion
    // depth.
    expect(evalSupportsCondition(`${'(color: red) and '.repeat(50_000)}(color: red)`)).toBe(true);
    expect(performance.now() - start).toBeLessThan(10_000);
  });
});
