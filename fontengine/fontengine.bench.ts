/*
 * Times glyph loading, character lookup, script lookup, shaping and the opening of faces. The
 * module is loaded before the first library is created, because its functions throw until then.
 * The faces `face` and `arabic` stay open and serve several benchmarks.
 */
import { bench, describe } from 'vitest';
import {
  FT_CreateLibrary,
  FT_Open_Face,
  FT_Set_Char_Size,
  GlyphPart,
  hb_get_script_by_unicode,
  LOAD_MODE_DEFAULT,
  LOAD_MODE_HINTING,
  loadFontEngine,
  shapeCodePoints,
} from './index.ts';
import { arabicFont, hintedFont } from './testing/fonts.ts';

// Each round does a thing a thousand times: milliseconds here are microseconds a piece.

await loadFontEngine();
const library = FT_CreateLibrary()!;
const sans = hintedFont();
const face = FT_Open_Face(library, sans, 0)!;
FT_Set_Char_Size(face, 0, 12 * 64, 96, 96);
const arabic = FT_Open_Face(library, arabicFont(), 0)!;

function thousandGlyphs(flags: number, part: number): void {
  // Runs through glyphs 36 to 635; the first 400 come round a second time within one call.
  for (let i = 0; i < 1000; i++) face.loadGlyph(36 + (i % 600), flags, part);
}

describe('a thousand glyphs', () => {
  bench('measured', () => thousandGlyphs(LOAD_MODE_DEFAULT, 0));
  bench('as outlines', () => thousandGlyphs(LOAD_MODE_DEFAULT, GlyphPart.Outline));
  bench('as pixels', () => thousandGlyphs(LOAD_MODE_DEFAULT, GlyphPart.Grey));
  bench('as hinted pixels', () => thousandGlyphs(LOAD_MODE_HINTING, GlyphPart.Grey));
});

describe('a thousand characters', () => {
  bench('looked up', () => {
    for (let i = 0; i < 1000; i++) face.getGlyph(32 + (i & 255));
  });
  bench('asked for their script', () => {
    for (let i = 0; i < 1000; i++) hb_get_script_by_unicode(32 + (i & 255));
  });
  const latin = [...'office '.repeat(143)].map((text) => text.codePointAt(0)!);
  bench('shaped, Latin, word by word', () => {
    // The text has 7 * 143 = 1001 code points, so this makes 143 calls. Each also passes up to
    // five neighbours on either side to the shaper.
    for (let at = 0; at + 7 <= 1001; at += 7) shapeCodePoints(face, latin, at, at + 7);
  });
  bench('shaped, Latin, at once', () => {
    shapeCodePoints(face, latin);
  });
  const word = [...'السلام '.repeat(143)].map((text) => text.codePointAt(0)!);
  bench('shaped, Arabic, word by word', () => {
    for (let at = 0; at + 7 <= 1001; at += 7) shapeCodePoints(arabic, word, at, at + 7);
  });
});

describe('a thousand faces', () => {
  bench('opened at one more size', () => {
    for (let i = 0; i < 1000; i++) {
      const other = FT_Open_Face(library, sans, 0)!;
      // The height grows by 1/64 point, from 600 to 1599, so no size comes twice in a round.
      FT_Set_Char_Size(other, 0, 600 + i, 96, 96);
      other.close();
    }
  });
});
