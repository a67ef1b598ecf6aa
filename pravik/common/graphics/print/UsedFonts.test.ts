/*
 * Checks which font files the text of a picture asks for, with the fonts of a test pack set up
 * before the tests run.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { UsedFonts } from './UsedFonts.ts';

beforeAll(useFontPack);

test('what a picture writes needs the best font that there is, and one for each letter that this lacks', () => {
  const text = { fonts: ['arial', 'arimo', 'carlito'], bold: true, italic: false };
  const filesFor = (letters: string, fonts = text.fonts) => {
    const used = new UsedFonts();
    used.addPictureText({ ...text, fonts, letters });
    return used.getFiles() && [...used.getFiles()!.keys()];
  };
  expect(filesFor('abc')).toEqual(['Arimo-Bold.ttf']);
  // Three letters need one file besides Arimo; any name will do for it, as long as it is a TTF.
  expect(filesFor('aא漢')).toEqual(['Arimo-Bold.ttf', expect.stringContaining('.ttf')]);
  // Nobody knows which.
  expect(filesFor('abc', ['unheard of'])).toBeNull();
});
