/*
 * Checks that CharacterTable maps places to codes and back across gaps, and gives -1 for what it
 * lacks.
 */
import { expect, test } from 'vitest';
import { CharacterTable } from './CharacterTable.ts';

test('places and characters of a font with gaps lead to each other', () => {
  // The numbers are pairs of first and last code, both included: 3, 1 and 2 codes make six places,
  // 0 to 5.
  const table = new CharacterTable([0x20, 0x22, 0x41, 0x41, 0x1f600, 0x1f601]);
  const codes = [0x20, 0x21, 0x22, 0x41, 0x1f600, 0x1f601];
  expect(table.count).toBe(codes.length);
  expect(codes.map((_, place) => table.getCodeByLinearIndex(place))).toEqual(codes);
  expect(codes.map((code) => table.getLinearIndexByCode(code))).toEqual([0, 1, 2, 3, 4, 5]);
  expect([0x1f, 0x23, 0x42, 0x1f602].map((code) => table.getLinearIndexByCode(code))).toEqual([-1, -1, -1, -1]);
  expect([-1, 6].map((place) => table.getCodeByLinearIndex(place))).toEqual([-1, -1]);
  expect([table.firstWithin(0x21, 0x30), table.firstWithin(0x23, 0x50), table.firstWithin(0x42, 0xff)]).toEqual([
    0x21, 0x41, -1,
  ]);
});
