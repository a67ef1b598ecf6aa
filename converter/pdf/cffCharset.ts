/*
 * Works out which code a PDF writes for each glyph of a CFF font. It walks the table from the
 * header over the name index to the first font's dictionary, and from there to the charset. Fonts
 * without character numbers of their own keep the glyph number as the code.
 */
import type { FontFace } from '../fonts/FontFace.ts';

const charsetOperator = 15;
/** The two-byte operator that only fonts with character numbers have. */
const rosOperator = 0x0c00 | 30;

/** Where the items of an index start, and where it ends. */
function readIndex(cff: DataView, at: number): { offsets: number[]; end: number } {
  const count = cff.getUint16(at);
  if (count === 0) return { offsets: [], end: at + 2 };
  const size = cff.getUint8(at + 2);
  // Offsets count from the byte before the data: with count 2 and size 1 the data starts at at +
  // 6, and base is at + 5.
  const base = at + 2 + (count + 1) * size;
  const offsets = Array.from({ length: count + 1 }, (_, item) => {
    let offset = 0;
    for (let i = 0; i < size; i++) offset = offset * 256 + cff.getUint8(at + 3 + item * size + i);
    return base + offset;
  });
  return { offsets, end: offsets[count]! };
}

/** The last whole number before each operator. */
function readDict(cff: DataView, start: number, end: number): Map<number, number> {
  const operands = new Map<number, number>();
  let operand = 0;
  for (let at = start; at < end; ) {
    const byte = cff.getUint8(at++);
    if (byte <= 21) {
      operands.set(byte === 12 ? 0x0c00 | cff.getUint8(at++) : byte, operand);
    } else if (byte === 28) {
      operand = cff.getInt16(at);
      at += 2;
    } else if (byte === 29) {
      operand = cff.getInt32(at);
      at += 4;
    } else if (byte === 30) {
      // A real number ends at the first half byte that is 15, and leaves operand as it was.
      while ((cff.getUint8(at) & 15) !== 15 && cff.getUint8(at) >> 4 !== 15) at++;
      at++;
    } else if (byte < 247) operand = byte - 139;
    else if (byte < 251) operand = (byte - 247) * 256 + cff.getUint8(at++) + 108;
    else operand = -(byte - 251) * 256 - cff.getUint8(at++) - 108;
  }
  return operands;
}

/** The codes by which a PDF draws the glyphs of a PostScript font: its own character numbers, or those of the glyphs. */
export function cidsOfGlyphs(face: FontFace): (glyph: number) => number {
  const same = (glyph: number): number => glyph;
  const cff = face.table('CFF ');
  if (!cff) return same;
  try {
    const names = readIndex(cff, cff.getUint8(2));
    const [start, end] = readIndex(cff, names.end).offsets;
    const dict = readDict(cff, start!, end!);
    const charset = dict.get(charsetOperator) ?? 0;
    // Charsets 0 to 2 are predefined ones, not places in the table.
    if (!dict.has(rosOperator) || charset < 3) return same;
    const cids = new Uint16Array(face.glyphCount);
    const format = cff.getUint8(charset);
    // The charset leaves out glyph 0, which keeps number 0.
    for (let glyph = 1, at = charset + 1; glyph < cids.length; ) {
      const first = cff.getUint16(at);
      // Formats 1 and 2 hold runs: first 100 with left 2 gives 100, 101 and 102.
      const left = format === 0 ? 0 : format === 1 ? cff.getUint8(at + 2) : cff.getUint16(at + 2);
      at += 2 + format;
      for (let i = 0; i <= left && glyph < cids.length; i++) cids[glyph++] = first + i;
    }
    return (glyph) => cids[glyph] ?? 0;
  } catch (error) {
    // DataView throws this when a broken table leads past its end.
    if (error instanceof RangeError) return same;
    throw error;
  }
}
