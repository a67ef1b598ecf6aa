/*
 * Sends each sample on the whole journey undamaged, then five times with general damage and five
 * times with one damaged tag, from the fixed starts 0 to 4, so that a failure comes back on each
 * run.
 */
import { beforeAll, expect, it } from 'vitest';
import { useFontPack } from '../fontPack.ts';
import { damageFile, damageTag, randomFrom } from './damage.ts';
import { travel } from './journey.ts';
import { samples } from './samples.ts';

// A moment of what `npm run fuzz` does for as long as one likes.

beforeAll(useFontPack);

const each = 5;

it.each(samples().map(({ kind, bytes }) => [kind, bytes] as const))(
  'damaged .%s files open or are refused',
  (kind, bytes) => {
    const whole = travel(kind, bytes)!;
    expect(whole).not.toBeNull();
    for (let number = 0; number < each; number++) {
      travel(kind, damageFile(bytes, randomFrom(number), kind === 'rtf'));
      const tagged = damageTag(bytes, randomFrom(number));
      const arrival = tagged && travel(kind, tagged);
      // Null from either call, for no such tag or a refused file, is not compared.
      if (arrival && arrival.letters < whole.letters) expect(arrival.losses).not.toEqual([]);
    }
  },
);
