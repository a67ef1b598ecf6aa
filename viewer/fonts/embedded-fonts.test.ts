import { readFileSync } from 'node:fs';
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { readEmbeddedFonts } from './embedded-fonts.ts';
import { prepareLocalFonts } from './local-fonts.ts';

const key = '{00112233-4455-6677-8899-AABBCCDDEEFF}';
const plain = readFileSync(`${import.meta.dirname}/../../generated/fontpack/Caladea-Bold.ttf`);
/** The key's bytes from its end, over the first 32 bytes. */
const hidden = plain.map((byte, index) => (index < 32 ? byte ^ (0xff - 0x11 * (index % 16)) : byte));

const packageWith = (fontFile: Uint8Array): Uint8Array =>
  zipSync({
    'word/document.xml': strToU8('<w:document/>'),
    'word/fontTable.xml': strToU8(
      `<w:fonts><w:font w:name="Plain"/><w:font w:name="House &amp; Co"><w:embedBold r:id="r1" w:fontKey="${key}"/><w:embedItalic r:id="r9"/></w:font></w:fonts>`,
    ),
    'word/_rels/fontTable.xml.rels': strToU8(
      '<Relationships><Relationship Id="r1" Type="font" Target="fonts/font1.odttf"/></Relationships>',
    ),
    'word/fonts/font1.odttf': fontFile,
  });

test('the fonts of a text document are found under its names for them', () => {
  const [font, ...others] = readEmbeddedFonts(packageWith(hidden));
  expect([font?.family, font?.style, others]).toEqual(['House & Co', 'Bold', []]);
  expect(Buffer.from(font!.data as Uint8Array).equals(plain)).toBe(true);
  // What is no font is left out, and the document opens without it.
  const { families, skipped } = prepareLocalFonts(readEmbeddedFonts(packageWith(new Uint8Array(40))), {});
  expect([families, skipped]).toEqual([[], ['House & Co: not a font file']]);
});
