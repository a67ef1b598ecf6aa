/*
 * Checks that a mention needs a mark with no letter before it, and that the mark is dropped.
 */
import { expect, test } from 'vitest';
import { mentionsIn } from './mentions.ts';

test.each([
  ['@ann@example.org, and +bob@x.example.', ['ann@example.org', 'bob@x.example']],
  ['(see @a.b+c@d-e.io)', ['a.b+c@d-e.io']],
  ['mail ann@example.org or x@ann@example.org', []],
  ['', []],
])('%j mentions %j', (text, addresses) => {
  expect(mentionsIn(text)).toEqual(addresses);
});
