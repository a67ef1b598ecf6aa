import type { FontLibrary, FontStyle, FoundFont } from '../fonts/FontLibrary.ts';
import type { PlaceGlyph } from '../fonts/TextShaper.ts';
import type { TextFont } from './Surface.ts';

/** The font of a character: the one asked for, else one that has the character. */
export function fontFor(fonts: FontLibrary, wanted: FoundFont, style: FontStyle, code: number): FoundFont {
  return wanted.face.glyphOf(code) !== 0 ? wanted : (fonts.findFor(code, wanted, style) ?? wanted);
}

/**
 * Sets a text's characters one after the other and answers how far they go. Distances that are given replace the font's
 * own, but not in text whose letters join.
 */
export function layText(
  fonts: FontLibrary,
  text: string,
  font: TextFont,
  advances?: readonly number[],
  place?: PlaceGlyph,
): number {
  const wanted = fonts.find(font.name, font);
  if (!wanted) return 0;
  const { size } = font;
  if (fonts.shaper.takes(text)) {
    const draw: PlaceGlyph | undefined =
      place && ((found, glyph, own, at, rise) => place(found, glyph, own, at * size, rise * size));
    return size * fonts.shaper.shape(text, (code) => fontFor(fonts, wanted, font, code), draw);
  }
  let at = 0;
  let unit = 0;
  for (const letter of text) {
    const code = letter.codePointAt(0)!;
    const given = advances?.[unit];
    unit += letter.length;
    // Control characters have no shape.
    if (code < 32) {
      at += given ?? 0;
      continue;
    }
    const found = fontFor(fonts, wanted, font, code);
    const glyph = found.face.glyphOf(code);
    const width = (found.face.widthOf(glyph) * size) / 1000;
    place?.(found, glyph, code, at, 0, given === undefined ? 0 : given - width);
    at += given ?? width;
  }
  return at;
}
