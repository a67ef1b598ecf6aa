import { type FontFace, readFontFaces } from '../../converter/fonts/FontFace.ts';
import { mathFonts, pieceOf } from './characters.ts';
import { boundsOf, cutFont, type Sign } from './cutFont.ts';

/** The place of a glyph in a list of glyphs, or -1. */
function placeIn(coverage: DataView, glyph: number): number {
  const isList = coverage.getUint16(0) === 1;
  for (let i = 0; i < coverage.getUint16(2); i++) {
    const at = 4 + (isList ? 2 : 6) * i;
    const first = coverage.getUint16(at);
    const last = isList ? first : coverage.getUint16(at + 2);
    if (glyph >= first && glyph <= last) return (isList ? i : coverage.getUint16(at + 4)) + glyph - first;
  }
  return -1;
}

/** The glyphs from which a font puts a wide sign together, from left to right. */
function piecesOf(face: FontFace, glyph: number): number[] {
  const math = face.table('MATH')!;
  const from = (table: DataView, at: number): DataView =>
    new DataView(table.buffer, table.byteOffset + at, table.byteLength - at);
  const variants = from(math, math.getUint16(8));
  const place = placeIn(from(variants, variants.getUint16(4)), glyph);
  const vertical = variants.getUint16(6);
  const construction = from(variants, variants.getUint16(10 + 2 * (vertical + place)));
  const assembly = from(construction, construction.getUint16(0));
  return Array.from({ length: assembly.getUint16(4) }, (_, part) => assembly.getUint16(6 + 10 * part));
}

const minus = 0x2212;

function middleOf(face: FontFace, glyph: number): number {
  const [, low, , high] = boundsOf(face, glyph);
  return Math.round((low + high) / 2);
}

/** The fonts that take the places of old math fonts, made of one that has all signs, by their files. */
export function makeMathFonts(source: Uint8Array): {
  files: Record<string, Uint8Array>;
  faces: Record<string, string>;
} {
  const [face] = readFontFaces(source);
  if (!face) throw new Error('the source of the math fonts is no font');
  const signOf = (code: number, character: number): Sign => {
    const whole = face.glyphOf(character & 0xffffff);
    const piece = pieceOf(character);
    const pieces = piece === undefined ? [] : piecesOf(face, whole);
    const glyph = piece === undefined ? whole : pieces[piece];
    if (!glyph) throw new Error(`the source of the math fonts has no U+${character.toString(16)}`);
    // The lines of all braces lie at one height, that of a minus.
    const rise = piece === undefined ? 0 : middleOf(face, face.glyphOf(minus)) - middleOf(face, pieces[1]!);
    return { code, glyph, rise };
  };
  const files: Record<string, Uint8Array> = {};
  const faces: Record<string, string> = {};
  for (const { family, file, faces: names, characters } of mathFonts) {
    files[file] = cutFont(
      face,
      family,
      characters.map(([code, character]) => signOf(code, character)),
    );
    for (const name of names) faces[name] = family;
  }
  return { files, faces };
}
