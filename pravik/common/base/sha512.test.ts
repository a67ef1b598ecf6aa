/*
 * Checks `sha512` against Node's own digest around the padding edge: 111 bytes still fit one
 * block, 112 need two.
 */
import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { sha512 } from './sha512.ts';

it.each([0, 3, 111, 112, 128, 1000])('hashes %i bytes as everybody does', (length) => {
  const bytes = Uint8Array.from({ length }, (_, place) => (place * 37) & 255);
  expect(Buffer.from(sha512(bytes)).toString('hex')).toBe(createHash('sha512').update(bytes).digest('hex'));
});
