/*
 * Times the shaper on text that Arial serves and on ideographs, and the measurer when it changes
 * fonts.
 */
import { beforeAll, bench } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { g_oTextMeasurer } from '../../base/globals.ts';
import { CTextFontInfo } from '../CTextFontInfo.ts';
import { StringShaper } from '../StringShaper.ts';

beforeAll(useFontPack);

const shaper = new StringShaper();
const textPr = { GetFontInfo: () => new CTextFontInfo('Arial', 0, 10) };
/**
 * Both texts are ten letters long, so a hundred rounds shape 1000 letters.
 */
const texts = ['The quick ', '漢字漢字漢字漢字漢字'].map((text) =>
  Array.from(text, (letter) => letter.codePointAt(0)!),
);

bench('1000 letters in their own font', () => {
  for (let i = 0; i < 100; i++) shaper.Shape(texts[0]!, textPr);
});

bench('1000 letters that another font must serve', () => {
  for (let i = 0; i < 100; i++) shaper.Shape(texts[1]!, textPr);
});

// Odd and even rounds name different fonts, so each call is a real change.
bench('1000 changes between two fonts', () => {
  for (let i = 0; i < 1000; i++) g_oTextMeasurer.SetFontInternal(i % 2 ? 'Arial' : 'Georgia', 10, 0);
});
