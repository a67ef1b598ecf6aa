import { beforeAll, expect, it } from 'vitest';
import { useFontPack } from '../fontPack.ts';
import { damageFile, randomFrom } from './damage.ts';
import { travel } from './journey.ts';
import { samples } from './samples.ts';

// A moment of what `npm run fuzz` does for as long as one likes.

beforeAll(useFontPack);

const each = 5;

it.each(samples().map(({ kind, bytes }) => [kind, bytes] as const))(
  'damaged .%s files open or are refused',
  (kind, bytes) => {
    expect(travel(kind, bytes)).toBe(true);
    for (let number = 0; number < each; number++) travel(kind, damageFile(bytes, randomFrom(number), kind === 'rtf'));
  },
);
