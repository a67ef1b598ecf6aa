/*
 * Turns the bytes of a font file into faces that answer names, styles, glyph numbers and widths.
 * `readFontFaces` finds where each font starts and builds a `FontFace` there, whose constructor
 * first splits the file into tables and then reads everything else from them. The tables are views
 * into the same bytes, not copies, so the bytes must stay unchanged as long as a face is in use. A
 * read beyond a view throws a `RangeError`, and during construction that drops this one font and
 * not the others.
 */
import { type CharacterMap, readCharacterMap } from './characterMap.ts';

const signatures = new Set([0x00010000, 0x4f54544f /* OTTO */, 0x74727565 /* true */]);
const collection = 0x74746366; /* ttcf */

const utf16 = new TextDecoder('utf-16be');
const roman = new TextDecoder('macintosh');

const nameIds = { family: 1, fullName: 4, postScriptName: 6, typographicFamily: 16 } as const;

/** The tables of the font that starts at a byte of the file. */
export function readTables(bytes: Uint8Array, start = 0): Map<string, DataView> {
  const tables = new Map<string, DataView>();
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let i = 0, record = start + 12; i < view.getUint16(start + 4); i++, record += 16) {
    const tag = String.fromCharCode(...bytes.subarray(record, record + 4));
    // Offsets count from the start of the file, not from `start`, so the fonts of a collection can
    // share a table.
    const at = view.getUint32(record + 8);
    // A table that runs past the end is cut: offset 900 and length 300 in a file of 1000 bytes
    // leave 100. An offset beyond the end gives a negative length, and the table is left out.
    const length = Math.min(view.getUint32(record + 12), bytes.length - at);
    if (length > 0) tables.set(tag, new DataView(bytes.buffer, bytes.byteOffset + at, length));
  }
  return tables;
}

/** A font that a file holds: its names and styles at once, its characters and widths when they are asked for. */
export class FontFace {
  readonly tables: ReadonlyMap<string, DataView>;
  /** Names of the family and of the font, in lower case. */
  readonly families = new Set<string>();
  readonly fullNames = new Set<string>();
  readonly postScriptName: string;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly weight: number;
  readonly width: number;
  readonly familyClass: number;
  readonly isFixedWidth: boolean;
  readonly unitsPerEm: number;
  readonly glyphCount: number;

  private readonly characters: CharacterMap;
  private readonly glyphs = new Map<number, number>();
  private readonly metrics: DataView | undefined;
  private readonly metricCount: number;
  readonly ascent: number;
  readonly descent: number;

  constructor(
    readonly bytes: Uint8Array,
    /** The font's place in a collection. */
    readonly index: number,
    start: number,
  ) {
    this.tables = readTables(bytes, start);
    const [head, maxp, cmap] = [this.needed('head'), this.needed('maxp'), this.needed('cmap')];
    // Widths are divided by this, so zero must not get through.
    this.unitsPerEm = head.getUint16(18) || 1000;
    this.glyphCount = maxp.getUint16(4);
    this.characters = readCharacterMap(cmap);

    const os2 = this.tables.get('OS/2');
    const selection = os2?.getUint16(62);
    const macStyle = head.getUint16(44);
    this.isBold = selection === undefined ? (macStyle & 1) !== 0 : (selection & 0x20) !== 0;
    // Either bit will do, italic (0x1) or oblique (0x200).
    this.isItalic = selection === undefined ? (macStyle & 2) !== 0 : (selection & 0x201) !== 0;
    this.weight = os2?.getUint16(4) ?? (this.isBold ? 700 : 400);
    this.width = os2?.getUint16(6) ?? 5;
    this.familyClass = os2?.getUint8(30) ?? 0;
    const post = this.tables.get('post');
    // The flag takes bytes 12 to 15; a shorter table counts as proportional instead of failing the
    // font.
    this.isFixedWidth = post !== undefined && post.byteLength >= 16 && post.getUint32(12) !== 0;

    const hhea = this.tables.get('hhea');
    this.ascent = hhea?.getInt16(4) ?? this.unitsPerEm * 0.8;
    this.descent = hhea?.getInt16(6) ?? this.unitsPerEm * -0.2;
    this.metrics = this.tables.get('hmtx');
    this.metricCount = hhea?.getUint16(34) ?? 0;
    // This also fills `families` and `fullNames`, and needs `tables` to be set.
    this.postScriptName = this.readNames();
  }

  private needed(tag: string): DataView {
    const table = this.tables.get(tag);
    if (!table) throw new RangeError(`the font lacks the table ${tag}`);
    return table;
  }

  /** The outlines are PostScript curves. */
  get isCff(): boolean {
    return this.tables.has('CFF ');
  }

  table(tag: string): DataView | undefined {
    return this.tables.get(tag);
  }

  private readNames(): string {
    const table = this.tables.get('name');
    if (!table) return '';
    let postScriptName = '';
    const texts = table.getUint16(4);
    for (let i = 0, record = 6; i < table.getUint16(2); i++, record += 12) {
      const platform = table.getUint16(record);
      const id = table.getUint16(record + 6);
      const length = table.getUint16(record + 8);
      const at = texts + table.getUint16(record + 10);
      // A name that points out of the table costs only itself, not the whole font.
      if (at + length > table.byteLength) continue;
      const bytes = new Uint8Array(table.buffer, table.byteOffset + at, length);
      const text = (platform === 1 ? roman : utf16).decode(bytes).trim();
      if (!text) continue;
      if (id === nameIds.family || id === nameIds.typographicFamily) this.families.add(text.toLowerCase());
      if (id === nameIds.fullName) this.fullNames.add(text.toLowerCase());
      // The last such record wins, and its case is kept, unlike the names gathered above.
      if (id === nameIds.postScriptName) postScriptName = text;
    }
    return postScriptName;
  }

  glyphOf(code: number): number {
    const known = this.glyphs.get(code);
    if (known !== undefined) return known;
    let glyph = 0;
    try {
      glyph = this.characters(code);
    } catch {
      // A map that points out of its table knows no such character.
    }
    // Callers take 0 as a missing character, so a number the font has no glyph for becomes 0 too.
    if (glyph >= this.glyphCount) glyph = 0;
    this.glyphs.set(code, glyph);
    return glyph;
  }

  /** A glyph's width in thousandths of the font size. */
  widthOf(glyph: number): number {
    const { metrics, metricCount } = this;
    if (!metrics || metricCount === 0) return 1000;
    // Glyphs past the last entry share its width: with 3 entries, glyph 10 reads at byte 8. An
    // advance of 1024 in 2048 units gives 500.
    const at = 4 * Math.min(glyph, metricCount - 1);
    return at + 2 <= metrics.byteLength ? (metrics.getUint16(at) * 1000) / this.unitsPerEm : 0;
  }
}

/** The fonts of a file. One that cannot be read is left out: another font stands in for it. */
export function readFontFaces(bytes: Uint8Array): FontFace[] {
  if (bytes.length < 12) return [];
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const starts: number[] = [];
  if (view.getUint32(0) === collection) {
    // No more offsets are read than fit behind the header: 40 bytes hold at most 7.
    const count = Math.min(view.getUint32(8), (bytes.length - 12) >> 2);
    for (let i = 0; i < count; i++) starts.push(view.getUint32(12 + 4 * i));
  } else if (signatures.has(view.getUint32(0))) starts.push(0);
  // `index` stays the place in the collection even when an earlier font is dropped, as the font
  // engine opens the face by it.
  return starts.flatMap((start, index) => {
    try {
      return [new FontFace(bytes, index, start)];
    } catch (error) {
      if (error instanceof RangeError) return [];
      throw error;
    }
  });
}
