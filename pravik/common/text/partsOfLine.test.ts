/*
 * Marks with bars where a line may end and where people read the end of a word, so that each case
 * shows all its cuts at once.
 */
import { expect, test } from 'vitest';
import { partsOfWord } from './partsOfLine.ts';
import { wordEndsIn } from './wholeWords.ts';

test.each([
  ['well-known ', 'well-known '],
  ['ไทยรักสงบ', 'ไทย|รัก|สงบ'],
  ['「日本」は。', '「日|本」|は。'],
  ['iPhone用の', 'iPhone|用|の'],
])('lines may end between the parts of %s', (word, expected) => {
  expect(partsOfWord(word).join('|')).toBe(expected);
});

test.each([
  ['ราคาทัวร์', 'ราคา|ทัวร์'],
  ['900บาทA', '900|บาท|A'],
  ['हिन्दी', 'हिन्दी'],
  ["don't", "don't"],
])('words end within %s where people read their ends', (text, expected) => {
  const isEnd = wordEndsIn(text);
  // Place 0 gets no bar. The index counts code points, which are places in these texts since none
  // has surrogate pairs.
  expect(Array.from(text, (sign, at) => (at > 0 && isEnd(at) ? `|${sign}` : sign)).join('')).toBe(expected);
});
