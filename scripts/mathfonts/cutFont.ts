/*
 * Builds a TrueType font file that holds only the wanted glyphs of a source font. Each sign is
 * first given a new glyph number, then the outlines are written, and only after that are the glyph
 * counts filled in, since writing can still add the parts of composed glyphs. The map from old to
 * new numbers is the state behind this, and its insertion order is the glyph order of the new
 * font. Character map, names and the table directory with its checksums are made around these
 * outlines.
 */
import { joinBytes } from '../../pravik/common/base/joinBytes.ts';

// Makes a small font of some glyphs of another one, with codes and a name of its own.

const viewOf = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
/**
 * Big-endian, as DataView writes by default and fonts require. The mask turns negative numbers
 * into two's complement: -1 becomes 0xffff.
 */
const words = (...values: number[]): Uint8Array => {
  const bytes = new Uint8Array(2 * values.length);
  for (const [index, value] of values.entries()) viewOf(bytes).setUint16(2 * index, value & 0xffff);
  return bytes;
};
const longs = (...values: number[]): Uint8Array => {
  const bytes = new Uint8Array(4 * values.length);
  for (const [index, value] of values.entries()) viewOf(bytes).setUint32(4 * index, value);
  return bytes;
};

/** The flags of a glyph's part. */
const Part = {
  wordArguments: 1,
  lengths: 2,
  scale: 8,
  more: 0x20,
  xyScale: 0x40,
  matrix: 0x80,
  instructions: 0x100,
} as const;

/** The numbers of raised glyphs are above this. */
const raised = 0x1_0000;

export interface SourceFont {
  table(tag: string): DataView | undefined;
}

/** A glyph under a code, raised by a length. */
export interface Sign {
  /**
   * Below 0x1000, because the map adds 0xf000 to it: 0x24 is found at 0xf024.
   */
  readonly code: number;
  readonly glyph: number;
  /**
   * In font units, negative to lower the glyph; 0 takes it over as it is.
   */
  readonly rise: number;
}

/**
 * Where the outline starts in glyf. The short format stores half the offset, so an entry of 100
 * means byte 200. The entry after a glyph's own is its end, which is how its length is found.
 */
function placeOf(font: SourceFont, glyph: number): number {
  const loca = font.table('loca')!;
  return font.table('head')!.getInt16(50) === 1 ? loca.getUint32(4 * glyph) : 2 * loca.getUint16(2 * glyph);
}

/** The box around a glyph: its left, lower, right and upper side. */
export function boundsOf(font: SourceFont, glyph: number): readonly [number, number, number, number] {
  const glyf = font.table('glyf')!;
  const at = placeOf(font, glyph);
  return [glyf.getInt16(at + 2), glyf.getInt16(at + 4), glyf.getInt16(at + 6), glyf.getInt16(at + 8)];
}

/** Copies outlines under new numbers, with the glyphs that they are made of and without hints. */
class Outlines {
  /**
   * Glyph 0 stays 0, as it is the one shown for missing characters. Every other key gets the size
   * of the map as its number.
   */
  readonly numbers = new Map<number, number>([[0, 0]]);
  private readonly glyf: DataView;

  constructor(private readonly font: SourceFont) {
    this.glyf = font.table('glyf')!;
  }

  numberOf(glyph: number): number {
    const known = this.numbers.get(glyph);
    if (known !== undefined) return known;
    this.numbers.set(glyph, this.numbers.size);
    return this.numbers.size - 1;
  }

  /** A raised glyph is one that has the other as its only part. */
  numberOfSign({ glyph, rise }: Sign): number {
    // Packs glyph and rise into one key, so that the same glyph at two heights gets two numbers.
    // Glyph 5 lowered by 100 is 5 + 0x10000 * 32668; outlineOf gets both back by remainder and
    // division, as the key may be too large for bit operators.
    return this.numberOf(rise ? glyph + raised * (rise + raised / 2) : glyph);
  }

  private raise(glyph: number, rise: number): Uint8Array {
    const [left, low, right, high] = boundsOf(this.font, glyph);
    const part = [Part.wordArguments | Part.lengths, this.numberOf(glyph), 0, rise];
    // A contour count of -1 marks a composed glyph. Its box moves up with the part, while left and
    // right stay.
    return words(-1, left, low + rise, right, high + rise, ...part);
  }

  private outlineOf(glyph: number): Uint8Array {
    const { glyf } = this;
    if (glyph >= raised) return this.raise(glyph % raised, Math.floor(glyph / raised) - raised / 2);
    const start = placeOf(this.font, glyph);
    // A copy, because the steps below write into it and the source font must stay as it is.
    const source = new Uint8Array(glyf.buffer, glyf.byteOffset + start, placeOf(this.font, glyph + 1) - start).slice();
    if (source.length === 0) return source;
    const view = viewOf(source);
    const contours = view.getInt16(0);
    if (contours >= 0) {
      // The length of the hints follows the header of 10 bytes and one end point of 2 bytes for
      // each contour. With 2 contours it stands at 14; if it is 30, the outline goes on at 46.
      const hints = 10 + 2 * contours;
      const length = view.getUint16(hints);
      view.setUint16(hints, 0);
      return joinBytes([source.subarray(0, hints + 2), source.subarray(hints + 2 + length)]);
    }
    let at = 10;
    // Starts with the flag set to enter the loop, then goes from part to part. Numbers are
    // replaced in place, and a part not yet known is queued for write. The end of the last part is
    // where the hints would begin, so cutting there drops them.
    for (let flags: number = Part.more; flags & Part.more; ) {
      flags = view.getUint16(at);
      view.setUint16(at, flags & ~Part.instructions);
      view.setUint16(at + 2, this.numberOf(view.getUint16(at + 2)));
      at += 4 + (flags & Part.wordArguments ? 4 : 2);
      at += flags & Part.matrix ? 8 : flags & Part.xyScale ? 4 : flags & Part.scale ? 2 : 0;
    }
    return source.subarray(0, at);
  }

  /** The tables with all glyphs that were numbered. */
  write(): Record<string, Uint8Array> {
    const [hhea, hmtx] = [this.font.table('hhea')!, this.font.table('hmtx')!];
    const lastMetric = hhea.getUint16(34) - 1;
    const outlines: Uint8Array[] = [];
    const metrics: Uint8Array[] = [];
    const places = [0];
    // Parts of glyphs are numbered on the way, and come behind them.
    for (const key of this.numbers.keys()) {
      const outline = this.outlineOf(key);
      const glyph = key % raised;
      const padded = joinBytes([outline, new Uint8Array(-outline.length & 3)]);
      outlines.push(padded);
      places.push(places.at(-1)! + padded.length);
      // Glyphs behind the last full metric share its width and store only a bearing. With
      // lastMetric 9, the bearing of glyph 12 is at 4 * 10 + 2 * 2 = 44.
      const bearing = glyph <= lastMetric ? 4 * glyph + 2 : 4 * (lastMetric + 1) + 2 * (glyph - lastMetric - 1);
      metrics.push(words(hmtx.getUint16(4 * Math.min(glyph, lastMetric)), hmtx.getUint16(bearing)));
    }
    return { glyf: joinBytes(outlines), loca: longs(...places), hmtx: joinBytes(metrics) };
  }
}

/** A symbol font's map: one segment for each code. */
function writeMap(codes: readonly (readonly [code: number, glyph: number])[]): Uint8Array {
  // Segments must ascend by code, and the format demands a last one at 0xffff; its distance of 1
  // wraps around to glyph 0. Distances count modulo 0x10000: code 0x24 with glyph 1 stores 0x0fdd.
  const sorted = [...codes].sort(([first], [second]) => first - second);
  const segments = [
    ...sorted.map(([code, glyph]) => [0xf000 + code, glyph - (0xf000 + code)] as const),
    [0xffff, 1] as const,
  ];
  const count = segments.length;
  const power = 2 ** Math.floor(Math.log2(count));
  const map = words(
    ...[4, 16 + 8 * count, 0, 2 * count, 2 * power, Math.log2(power), 2 * (count - power)],
    ...segments.map(([code]) => code),
    0,
    ...segments.map(([code]) => code),
    ...segments.map(([, distance]) => distance),
    ...segments.map(() => 0),
  );
  return joinBytes([words(0, 1, 3, 0), longs(12), map]);
}

function writeNames(family: string): Uint8Array {
  const texts = [family, 'Regular', family, family.replaceAll(' ', '')];
  const ids = [1, 2, 4, 6];
  const units = texts.map((text) => words(...Array.from(text, (letter) => letter.charCodeAt(0))));
  let at = 0;
  // Here text is the encoded name, so length and offset are in bytes, two for each letter.
  const records = units.map((text, index) => {
    const record = words(3, 0, 0x409, ids[index]!, text.length, at);
    at += text.length;
    return record;
  });
  return joinBytes([words(0, texts.length, 6 + 12 * texts.length), ...records, ...units]);
}

/**
 * Needs a length that is a multiple of 4, or the last read would throw; callers pad first.
 */
function sumOf(bytes: Uint8Array): number {
  let sum = 0;
  for (let at = 0; at < bytes.length; at += 4) sum = (sum + viewOf(bytes).getUint32(at)) >>> 0;
  return sum;
}

function writeFont(tables: Readonly<Record<string, Uint8Array>>): Uint8Array {
  const tags = Object.keys(tables).sort();
  const power = 2 ** Math.floor(Math.log2(tags.length));
  let at = 12 + 16 * tags.length;
  const padded = tags.map((tag) => joinBytes([tables[tag]!, new Uint8Array(-tables[tag]!.length & 3)]));
  const records = tags.map((tag, index) => {
    // The directory states the true length, while sum and offset go by the padded table.
    const record = joinBytes([new TextEncoder().encode(tag), longs(sumOf(padded[index]!), at, tables[tag]!.length)]);
    at += padded[index]!.length;
    return record;
  });
  const head = words(tags.length, 16 * power, Math.log2(power), 16 * (tags.length - power));
  const font = joinBytes([longs(0x10000), head, ...records, ...padded]);
  const adjustment =
    12 + 16 * tags.length + padded.slice(0, tags.indexOf('head')).reduce((sum, { length }) => sum + length, 8);
  // The adjustment lies 8 bytes into head and must be zero while the whole font is summed, which
  // cutFont sees to. It can only come last, since it depends on every other byte.
  viewOf(font).setUint32(adjustment, (0xb1b0afba - sumOf(font)) >>> 0);
  return font;
}

/** A font that has the signs under their codes. */
export function cutFont(font: SourceFont, family: string, signs: readonly Sign[]): Uint8Array {
  const copy = (tag: string): Uint8Array => {
    const table = font.table(tag)!;
    return new Uint8Array(table.buffer, table.byteOffset, table.byteLength).slice();
  };
  const outlines = new Outlines(font);
  const map = signs.map((sign) => [sign.code, outlines.numberOfSign(sign)] as const);
  const tables = outlines.write();
  const [head, hhea, maxp, os2] = [copy('head'), copy('hhea'), copy('maxp'), copy('OS/2')];
  viewOf(head).setUint32(8, 0);
  // Says that loca has 32-bit offsets, as write makes them, whatever the source had.
  viewOf(head).setInt16(50, 1);
  // Read after write, when the parts are counted as well. Each glyph has a full metric there, so
  // both counts are the same.
  viewOf(hhea).setUint16(34, outlines.numbers.size);
  viewOf(maxp).setUint16(4, outlines.numbers.size);
  const post = joinBytes([longs(0x30000), new Uint8Array(28)]);
  return writeFont({ ...tables, head, hhea, maxp, 'OS/2': os2, post, cmap: writeMap(map), name: writeNames(family) });
}
