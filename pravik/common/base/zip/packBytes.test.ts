/*
 * Packs nine million bytes in each of the two formats, unpacks them with fflate to compare, and
 * counts the signs of life given meanwhile.
 */
import { inflateSync, unzlibSync } from 'fflate';
import { afterEach, expect, it, vi } from 'vitest';
import { setSignOfLife } from '../signOfLife.ts';
import { packBytes, packWithChecksum } from './packBytes.ts';

/** Each look at the clock takes a second. */
let now = 0;

afterEach(() => {
  vi.restoreAllMocks();
  setSignOfLife(null);
});

it.each([
  ['archives', packBytes, inflateSync],
  ['PDF and PNG files', packWithChecksum, unzlibSync],
])('a photo that takes long to pack does not look stuck: %s', (_name, pack, unpack) => {
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 1000));
  const sign = vi.fn();
  setSignOfLife(sign);
  const photo = new Uint8Array(9_000_000).map((_, i) => i >> 8);
  expect(Buffer.compare(unpack(pack(photo, { level: 1 })), photo)).toBe(0);
  // 9,000,000 bytes make three slices of at most 4,194,304, with a sign before each.
  expect(sign).toHaveBeenCalledTimes(3);
});
