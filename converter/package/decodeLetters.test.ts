/*
 * Runs raw bytes through decodeLetters, with and without a named encoding, and checks both the
 * text and whether a loss is told. Valid UTF-8 wins over a wrong name.
 */
import { expect, test } from 'vitest';
import { decodeLetters } from './decodeLetters.ts';

const russian = 'cfeee7e4f0e0e2ebffe5ec21';
const western = '436166e9206465206c61205072e96665637475726521';
const utf8 = Buffer.from('Поздравляем!').toString('hex');

test.each([
  ['Unicode that calls itself something else', utf8, 'windows-1251', 'Поздравляем!'],
  ['letters of a system that calls them Unicode', russian, 'utf-8', 'Поздравляем!'],
  ['letters of a system that are named', russian, 'windows-1251', 'Поздравляем!'],
  ['letters of a system without a name', western, undefined, 'Café de la Préfecture!'],
  ['letters of a Japanese mail', '411b2442467c4b5c1b2842', 'iso-2022-jp', 'A日本'],
  ['Unicode that calls itself a Japanese mail', utf8, 'iso-2022-jp', 'Поздравляем!'],
  ['letters of two bytes without a mark', '3c006100', undefined, '<a'],
  ['a text that ends within a letter', '61c3', undefined, 'a'],
])('%s are read', (_what, bytes, named, text) => {
  const losses: string[] = [];
  expect(decodeLetters(Buffer.from(bytes, 'hex'), named, () => losses.push(named ?? ''))).toBe(text);
  // A letter cut off at the end, as in 61c3, is held back by the streaming decode and is no loss.
  expect(losses).toEqual([]);
});

test('a damaged letter among others of Unicode is told', () => {
  const losses: string[] = [];
  // The byte ff never occurs in UTF-8, so strict decoding fails, but the Cyrillic letters still
  // speak for UTF-8.
  expect(decodeLetters(Buffer.from(`${utf8}ff`, 'hex'), undefined, () => losses.push('one'))).toBe(
    'Поздравляем!\ufffd',
  );
  expect(losses).toEqual(['one']);
});
