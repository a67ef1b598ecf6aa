/*
 * Builds small property streams byte by byte and checks what readSummary and readOwnProperties
 * make of them. The helper section lays out a whole summary stream, with places counted from byte
 * 48, where its section starts. Both tests also read their streams cut short at every seventh
 * length; those calls pass as long as nothing throws.
 */
import { expect, test } from 'vitest';
import { readOwnProperties, readSummary } from './summary.ts';

/**
 * Negative numbers work too, since the shifts see 32 bits: -7 becomes 249, 255, 255, 255.
 */
const u32 = (...values: readonly number[]): number[] =>
  values.flatMap((value) => [value & 255, (value >>> 8) & 255, (value >>> 16) & 255, value >>> 24]);
const section = (codePage: number, title: readonly number[]): Uint8Array =>
  Uint8Array.from([
    ...new Array(44).fill(0),
    ...u32(48),
    // Three values behind the list of their places: the code page, the title and a time.
    ...u32(0, 3, 1, 32, 12, 40, 2, 52),
    ...u32(2, codePage),
    // 2024-05-06, 07:08:09 in tenths of a microsecond.
    ...[64, 0, 0, 0, ...timeBytes],
    ...u32(30, title.length),
    ...title,
  ]);
/**
 * The count is about 1.3e17, more than a double holds exactly, hence BigInt.
 */
const ticks = (BigInt(Date.UTC(2024, 4, 6, 7, 8, 9)) - BigInt(Date.UTC(1601, 0, 1))) * 10_000n;
const timeBytes = Array.from({ length: 8 }, (_, at) => Number((ticks >> BigInt(8 * at)) & 255n));

test.each([
  [1252, [0x63, 0x61, 0x66, 0xe9, 0], 'café'],
  [1251, [0xcf, 0xf0, 0], 'Пр'],
  [65001, [0xc3, 0xa9, 0], 'é'],
  [1200, [0xe9, 0, 0x42, 0, 0, 0], 'éB'],
])('a summary in the code page %d', (codePage, title, expected) => {
  expect(readSummary(section(codePage, title))).toEqual({ title: expected, created: '2024-05-06T07:08:09Z' });
  for (let length = 0; length < 100; length += 7) readSummary(section(codePage, title).subarray(0, length));
});

test('what people say under names of their own has a section for itself', () => {
  const letters = (text: string): number[] => Array.from(text, (letter) => letter.charCodeAt(0));
  const names = [...u32(2, 2, 5), ...letters('Cost\0'), ...u32(3, 5), ...letters('_own\0')];
  // Size, count and three pairs take 32 bytes, so the names stand at 32. The first value follows
  // them and takes 8 bytes, which puts the second at 40 plus the length of the names.
  const values = [...u32(3, 0, 32, 2, 32 + names.length, 3, 40 + names.length), ...names, ...u32(3, -7, 11, 1)];
  const bytes = [...new Array<number>(24).fill(0), ...u32(2), ...new Array<number>(36).fill(0), ...u32(68), ...u32(0)];
  const stream = Uint8Array.from([...bytes, ...values]);
  expect(readOwnProperties(stream)).toEqual([{ name: 'Cost', type: 'i4', value: '-7' }]);
  for (let length = 0; length < stream.length; length += 7) readOwnProperties(stream.subarray(0, length));
});
