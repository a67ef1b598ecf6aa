/*
 * Checks both codecs against known texts and, for base64, by a round trip. The cases are mostly
 * about the edges: missing fill characters, foreign characters, wrong lengths and odd digits.
 */
import { expect, test } from 'vitest';
import { Base64 } from './Base64.ts';
import { Hex } from './Hex.ts';

const abc = Uint8Array.of(0x61, 0x62, 0x63);

test('base64 text with and without its prefix', () => {
  expect(Base64.encode(abc)).toBe('YWJj');
  expect(Base64.encode(abc, 0, 3, true)).toBe('3;YWJj');
  expect(Base64.encode(abc, 0, 1)).toBe('YQ==');
  expect(Base64.encode(abc, 1, 2)).toBe('YmM=');
  expect(Base64.encode(new Uint8Array())).toBe('');
});

// In the last row nothing follows the semicolon, so the whole text is taken as data.
test.each([
  ['3;YWJj', true, [0x61, 0x62, 0x63]],
  ['YWJj', true, [0x61, 0x62, 0x63]],
  ['YW Jj\n', false, [0x61, 0x62, 0x63]],
  ['YQ', false, [0x61]],
  ['YWJjY', false, [0x61, 0x62, 0x63]],
  ['YWJjYWJjYWJj;', true, [0x61, 0x62, 0x63, 0x61, 0x62, 0x63, 0x61, 0x62, 0x63]],
])('base64 %j with prefix %j', (text, hasPrefix, bytes) => {
  expect([...Base64.decode(text, hasPrefix)]).toEqual(bytes);
});

test('base64 data that is longer than promised is refused, shorter data is returned as it is', () => {
  // Three bytes do not fit into the two that were promised.
  expect(() => Base64.decode('2;YWJj', true)).toThrow();
  // Room is made for five bytes here, not for the promised number, and three are returned.
  expect([...Base64.decode('999999999;YWJj', true)]).toEqual([...abc]);
});

test('any bytes survive base64 at any length', () => {
  for (let length = 0; length < 70; length++) {
    const bytes = Uint8Array.from({ length }, (_, i) => (i * 89 + length * 31) & 255);
    // The exact length leaves no spare room in the output.
    expect([...Base64.decode(Base64.encode(bytes), false, length)]).toEqual([...bytes]);
  }
});

test('hex digits', () => {
  expect(Hex.encode([0x0a, 0xff])).toBe('0aff');
  expect(Hex.encode([0x0a, 0xff], true)).toBe('0AFF');
  // Five characters make two bytes; the "z" has no partner.
  expect([...Hex.decode('0aFfz')]).toEqual([0x0a, 0xff]);
  expect([...Hex.decode('zz')]).toEqual([0]);
});
