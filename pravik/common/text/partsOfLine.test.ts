import { expect, test } from 'vitest';
import { partsOfWord } from './partsOfLine.ts';

test.each([
  ['well-known ', 'well-known '],
  ['ไทยรักสงบ', 'ไทย|รัก|สงบ'],
  ['「日本」は。', '「日|本」|は。'],
  ['iPhone用の', 'iPhone|用|の'],
])('lines may end between the parts of %s', (word, expected) => {
  expect(partsOfWord(word).join('|')).toBe(expected);
});
