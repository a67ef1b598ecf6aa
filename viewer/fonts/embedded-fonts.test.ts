/*
 * Checks from end to end that the fonts inside documents come out as font files. Packages are
 * zipped in memory around a real font or a small packed one, given to `readEmbeddedFonts`, and the
 * results compared with the plain bytes or table by table. Broken files go on to
 * `prepareLocalFonts`, which must leave them out. The real font is read while the module loads, so
 * it has to exist before the tests start.
 */
import { readFileSync } from 'node:fs';
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { readEmbeddedFonts } from './embedded-fonts.ts';
import { prepareLocalFonts } from './local-fonts.ts';

/**
 * The pairs of digits rise by 0x11 from 00 to FF, so byte n of the reversed key is 0xff - 0x11 *
 * n.
 */
const key = '{00112233-4455-6677-8899-AABBCCDDEEFF}';
const plain = readFileSync(`${import.meta.dirname}/../../generated/fontpack/Caladea-Bold.ttf`);
/** The key's bytes from its end, over the first 32 bytes. */
const hidden = plain.map((byte, index) => (index < 32 ? byte ^ (0xff - 0x11 * (index % 16)) : byte));

/**
 * The first font has no file and `r9` has no link, so just the bold one may come out.
 */
const packageWith = (
  fontFile: Uint8Array,
  place = 'word/fonts/font1.odttf',
  target = 'fonts/font1.odttf',
): Uint8Array =>
  zipSync({
    'word/document.xml': strToU8('<w:document/>'),
    'word/fontTable.xml': strToU8(
      `<w:fonts><w:font w:name="Plain"/><w:font w:name="House &amp; Co"><w:embedBold r:id="r1" w:fontKey="${key}"/><w:embedItalic r:id="r9"/></w:font></w:fonts>`,
    ),
    'word/_rels/fontTable.xml.rels': strToU8(
      `<Relationships><Relationship Id="r1" Type="font" Target="${target}"/></Relationships>`,
    ),
    [place]: fontFile,
  });

test('the fonts of a text document are found under its names for them', () => {
  const [font, ...others] = readEmbeddedFonts(packageWith(hidden));
  expect([font?.family, font?.style, others]).toEqual(['House & Co', 'Bold', []]);
  expect(Buffer.from(font!.data as Uint8Array).equals(plain)).toBe(true);
  // The link climbs out of its folder and has an escaped space, and must still reach the entry
  // `fonts/a b.odttf`.
  const elsewhere = readEmbeddedFonts(packageWith(hidden, 'fonts/a b.odttf', '../fonts/a%20b.odttf'));
  expect(elsewhere).toEqual([font]);
  // What is no font is left out, and the document opens without it.
  const { families, skipped } = prepareLocalFonts(readEmbeddedFonts(packageWith(new Uint8Array(40))), {});
  expect([families, skipped]).toEqual([[], ['House & Co: not a font file']]);
});

// Three glyphs, the tables that every font has, and a text with runs and repeats, packed as presentations do.
const packedFont = Buffer.from(
  'A3///wAAsgAAsoAAwqGGw4U0KGycOGwUPKQJ8Nn3cSGKUHAPj+dAV6QKjEH0nFpF51UK4lUiHqp7xHjPvRo1cxXJpoLVZDQclLEqEhPSGU1PGiuQyANpGOijy0xIruLJu9iLMDQWyI/bxuw48awtPshONoJcKYQiHguK4miuBrIeynDvpMskO8Nrmg+iV9lu59G8y877ThGM2+O3MaCQTJjWKYhq4gngKE/HSGvKRZHscA==',
  'base64',
);

/** The font in its envelope, which has some names before it. */
function envelope(font: Uint8Array, flags: number): Uint8Array {
  // The reader finds the font by counting its length back from the end, so the names before it can
  // stay zeros here.
  const bytes = Buffer.alloc(40 + font.length);
  bytes.writeUInt32LE(bytes.length, 0);
  bytes.writeUInt32LE(font.length, 4);
  bytes.writeUInt32LE(flags, 12);
  bytes.set(font, 40);
  return bytes;
}

/**
 * One link is relative to the presentation's folder, the other starts at the root of the package;
 * both must resolve.
 */
const deckWith = (regular: Uint8Array, bold: Uint8Array): Uint8Array =>
  zipSync({
    'ppt/presentation.xml': strToU8(
      '<p:presentation><p:embeddedFontLst><p:embeddedFont><p:font typeface="House"/><p:regular r:id="r1"/><p:bold r:id="r2"/></p:embeddedFont></p:embeddedFontLst></p:presentation>',
    ),
    'ppt/_rels/presentation.xml.rels': strToU8(
      '<Relationships><Relationship Id="r1" Target="fonts/a.fntdata"/><Relationship Id="r2" Target="/ppt/fonts/b.fntdata"/></Relationships>',
    ),
    'ppt/fonts/a.fntdata': regular,
    'ppt/fonts/b.fntdata': bold,
  });

function tablesOf(font: Uint8Array): Map<string, DataView> {
  const bytes = Buffer.from(font);
  return new Map(
    Array.from({ length: bytes.readUInt16BE(4) }, (_, index) => {
      const at = 12 + 16 * index;
      const start = bytes.readUInt32BE(at + 8);
      // The copy gives each table its own buffer, so that `.buffer` in the test holds nothing
      // else.
      const data = Uint8Array.from(bytes.subarray(start, start + bytes.readUInt32BE(at + 12)));
      return [bytes.toString('latin1', at, at + 4), new DataView(data.buffer)];
    }),
  );
}

test('the fonts of a presentation are unpacked', () => {
  const masked = plain.map((byte) => byte ^ 0x50);
  const [regular, bold] = readEmbeddedFonts(deckWith(envelope(packedFont, 4), envelope(masked, 0x1000_0000)));
  expect([regular!.family, regular!.style, bold!.family, bold!.style]).toEqual(['House', 'regular', 'House', 'bold']);
  expect(Buffer.from(bold!.data as Uint8Array).equals(plain)).toBe(true);

  const tables = tablesOf(regular!.data as Uint8Array);
  expect([...tables.keys()]).toEqual(['glyf', 'head', 'loca', 'maxp', 'name']);
  const repeated = Array.from({ length: 540 }, (_, index) => (index < 240 ? index % 40 : 0));
  expect([...new Uint8Array(tables.get('name')!.buffer)]).toEqual(repeated);
  // Three glyphs have four places, the last being the end. The first glyph is empty, so the second
  // starts at 0 too.
  const places = Array.from({ length: 4 }, (_, index) => tables.get('loca')!.getUint32(4 * index));
  expect([places[0], places[1]]).toEqual([0, 0]);
  // Its steps are of every length. The number of outlines, the box, the last point, and no hints.
  const outline = tables.get('glyf')!;
  expect([0, 2, 4, 6, 8, 10, 12].map((at) => outline.getInt16(at))).toEqual([1, 0, -39, 5412, 5118, 6, 0]);
  // A glyph made of others says so without hints, too.
  const parts = places[2]!;
  // The number of outlines and the box take 10 bytes. The first part takes 8, for its flags, its
  // glyph and two word arguments, so the flags of the second stand at 18.
  expect([0, 10, 18].map((at) => outline.getInt16(parts + at))).toEqual([-1, 0x21, 0x8]);
});

test('a damaged font of a presentation is left out', () => {
  // The first 61 bytes stay whole, so the header is intact and the damage lies in the compressed
  // data. The other file is too short for an envelope.
  const damaged = packedFont.map((byte, index) => (index > 60 ? byte ^ 0xa5 : byte));
  const fonts = readEmbeddedFonts(deckWith(envelope(damaged, 4), new Uint8Array(3)));
  expect(prepareLocalFonts(fonts, {}).families).toEqual([]);
});
