/*
 * Runs texts through writeEscapes and readEscapes in turn: each must give the expected written
 * form and come back from it unchanged.
 */
import { expect, it } from 'vitest';
import { readEscapes, writeEscapes } from './strings.ts';

it.each([
  ['half a picture, as LEFT cuts it: \ud83d', 'half a picture, as LEFT cuts it: _xd83d_'],
  ['\u0007', '_x0007_'],
  ['_x0041_', '_x005f_x0041_'],
  ['a\tb\n😀 _x', 'a\tb\n😀 _x'],
])('characters that XML cannot hold come back: %j', (text, written) => {
  expect(writeEscapes(text)).toBe(written);
  expect(readEscapes(written)).toBe(text);
});
