import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { type FontFace, readFontFaces } from '#converter/fonts/FontFace.ts';

const folder = join(import.meta.dirname, 'math');
const source = join(import.meta.dirname, '../../node_modules/@expo-google-fonts/stix-two-math/400Regular');
const read = (path: string): FontFace => readFontFaces(new Uint8Array(readFileSync(path)))[0]!;
const { files, faces } = JSON.parse(readFileSync(join(folder, 'math-fonts.json'), 'utf8')) as {
  files: string[];
  faces: Record<string, string>;
};

/** Letters of old math fonts, and the signs that they stand for. */
test.each([
  ['mt extra', 'K', '…'],
  ['euclid extra', 'h', 'ℏ'],
  ['euclid math one', 'R', 'ℛ'],
  ['euclid math two', 'R', 'ℝ'],
  ['fences', '{', '{'],
])('%s: %s is drawn as %s', (name, letter, sign) => {
  const all = read(join(source, 'STIXTwoMath_400Regular.ttf'));
  const font = files
    .map((file) => read(join(folder, file)))
    .find((one) => one.families.has(faces[name]!.toLowerCase()))!;
  // Pictures name the characters of such fonts by their bytes, some from U+F000 on.
  for (const code of [0, 0xf000]) {
    const glyph = font.glyphOf(code + letter.charCodeAt(0));
    expect([glyph > 0, font.widthOf(glyph)]).toEqual([true, all.widthOf(all.glyphOf(sign.codePointAt(0)!))]);
  }
});
