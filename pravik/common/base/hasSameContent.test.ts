/*
 * Runs hasSameContent over pairs of values, with the expected answer and, in one case, a tolerance
 * for numbers.
 */
import { expect, test } from 'vitest';
import { hasSameContent } from './hasSameContent.ts';

/**
 * Two calls give two distinct rings, so the comparison descends until its depth limit of 12
 * answers false.
 */
function ring(): object {
  const own: { next?: object } = {};
  own.next = own;
  return own;
}

// Without a tolerance `near` is 0; the last case passes as 0.001 is less than 0.01.
test.each([
  ['equal settings', { fill: { color: [1, 2] } }, { fill: { color: [1, 2] } }, true],
  ['another part deep within', { fill: { color: [1, 2] } }, { fill: { color: [1, 3] } }, false],
  ['a part more', { fill: 1 }, { fill: 1, line: undefined }, false],
  ['nothing and an empty part', { fill: null }, { fill: {} }, false],
  ['what shows nothing of its content', { shown: new Set([1]) }, { shown: new Set([2]) }, false],
  ['what leads back to itself, and has no end', ring(), ring(), false],
  ['lengths that look the same', { width: 1 }, { width: 1.001 }, true, 0.01],
])('%s', (_name, first, second, isSame, near = 0) => expect(hasSameContent(first, second, near)).toBe(isSame));
