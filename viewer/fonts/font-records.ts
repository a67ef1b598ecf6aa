import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import type { FontFacts } from './font-facts.ts';

/** One face of the engine's font-selection list. */
export interface FontRecord {
  name: string;
  names: string[];
  /** The record from the font file's path on. */
  rest: Uint8Array;
}

export interface FontRecordList {
  records: FontRecord[];
  /** What follows the last record. */
  tail: Uint8Array;
}

// Where the fields stand, counted from the end of the path.
const at = {
  italic: 4,
  bold: 8,
  fixed: 12,
  panose: 20,
  unicode: 30,
  codePage: 46,
  weight: 54,
  width: 56,
  familyClass: 58,
  avgCharWidth: 62,
  ascent: 64,
  descent: 66,
  lineGap: 68,
  xHeight: 70,
  capHeight: 72,
  fsType: 74,
};

/** The bits by which a font claims Vietnamese: Latin Extended Additional, and code page 1258. */
const vietnameseRange = 1 << 29;
const vietnameseCodePage = 1 << 8;

const encoder = new TextEncoder();
const decoder = new TextDecoder();
const viewOf = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

function int32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  viewOf(bytes).setInt32(0, value, true);
  return bytes;
}

function textPieces(text: string): Uint8Array[] {
  const bytes = encoder.encode(text);
  return [int32(bytes.length), bytes];
}

export function readRecords(bytes: Uint8Array): FontRecordList {
  const bad = (): Error => new Error('bad record length in g_fonts_selection_bin');
  const view = viewOf(bytes);
  if (bytes.length < 4) throw bad();
  const count = view.getInt32(0, true);
  const records: FontRecord[] = [];
  let start = 4;
  for (let i = 0; i < count; i++) {
    const length = start + 4 <= bytes.length ? view.getInt32(start, true) : 0;
    const end = start + length;
    if (length < 12 || end > bytes.length) throw bad();
    let position = start + 4;
    const readLength = (): number => {
      if (position + 4 > end) throw bad();
      position += 4;
      return view.getInt32(position - 4, true);
    };
    const readText = (): string => {
      const size = readLength();
      if (size < 0 || position + size > end) throw bad();
      position += size;
      return decoder.decode(bytes.subarray(position - size, position));
    };
    const name = readText();
    const names: string[] = [];
    for (let left = readLength(); left > 0; left--) names.push(readText());
    records.push({ name, names, rest: bytes.slice(position, end) });
    start = end;
  }
  return { records, tail: bytes.slice(start) };
}

export function writeRecords(records: readonly FontRecord[], tail: Uint8Array): Uint8Array<ArrayBuffer> {
  const written = records.map(({ name, names, rest }) => {
    const fields = joinBytes([...textPieces(name), int32(names.length), ...names.flatMap(textPieces), rest]);
    return joinBytes([int32(fields.length + 4), fields]);
  });
  return joinBytes([int32(records.length), ...written, tail]);
}

/** A copy of a record's rest with another path. */
export function withPath(rest: Uint8Array, path: string): Uint8Array<ArrayBuffer> {
  return joinBytes([...textPieces(path), rest.subarray(4 + viewOf(rest).getInt32(0, true))]);
}

/** The rest of a record for a font file. What the file does not say stays as the template has it. */
export function recordFor(template: Uint8Array, path: string, facts: FontFacts): Uint8Array<ArrayBuffer> {
  const rest = withPath(template, path);
  const pathEnd = 4 + viewOf(rest).getInt32(0, true);
  const view = new DataView(rest.buffer, pathEnd);
  const word = (position: number, value: number): void => view.setUint32(position, value, true);
  const half = (position: number, value: number): void => view.setUint16(position, value & 0xffff, true);
  word(at.italic, Number(facts.italic));
  word(at.bold, Number(facts.bold));
  word(at.fixed, Number(facts.fixed));
  const { os2, hhea } = facts;
  if (os2) {
    // The engine looks for another font by these bits, so a font claims Vietnamese only with all its letters.
    const claim = (value: number, bit: number): number => (facts.vietnamese ? value | bit : value & ~bit) >>> 0;
    rest.set(os2.panose, pathEnd + at.panose);
    os2.unicode.forEach((value, index) => {
      word(at.unicode + 4 * index, index === 0 ? claim(value, vietnameseRange) : value);
    });
    os2.codePage.forEach((value, index) => {
      word(at.codePage + 4 * index, index === 0 ? claim(value, vietnameseCodePage) : value);
    });
    half(at.weight, os2.weight);
    half(at.width, os2.width);
    half(at.familyClass, os2.familyClass);
    half(at.avgCharWidth, os2.avgCharWidth);
    half(at.xHeight, os2.xHeight);
    half(at.capHeight, os2.capHeight);
    half(at.fsType, facts.fsType);
  }
  if (hhea) {
    half(at.ascent, hhea.ascent);
    half(at.descent, hhea.descent);
    half(at.lineGap, hhea.lineGap);
  }
  return rest;
}
