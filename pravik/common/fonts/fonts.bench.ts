/*
 * Times measuring and shaping, with the font pack loaded and Arial 12 set beforehand.
 */
import { bench } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { g_oTextMeasurer } from '../base/globals.ts';
import { StringShaper } from './StringShaper.ts';

await useFontPack();
g_oTextMeasurer.SetFontInternal('Arial', 12, 0);

bench('measure 1,000 known characters', () => {
  // The codes run from 65 to 96 and start over, so 32 characters repeat.
  for (let i = 0; i < 1000; i++) g_oTextMeasurer.MeasureCode(65 + (i & 31));
});

const words = Array.from({ length: 200 }, () => Array.from('quick', (letter) => letter.codePointAt(0)!));
const shaper = new StringShaper();
bench('shape 200 words of 5 letters', () => {
  for (const word of words) shaper.Shape(word);
});
