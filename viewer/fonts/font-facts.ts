/** What an OpenType file's OS/2 table says. */
export interface Os2Facts {
  panose: Uint8Array;
  /** The Unicode-range and the code-page-range words. */
  unicode: readonly number[];
  codePage: readonly number[];
  weight: number;
  width: number;
  familyClass: number;
  avgCharWidth: number;
  /**
   * Like capHeight, this is 0 when the table is below version 2 or shorter than 90 bytes.
   */
  xHeight: number;
  capHeight: number;
}

export interface FontFacts {
  /** The file holds several fonts. */
  collection: boolean;
  bold: boolean;
  italic: boolean;
  fixed: boolean;
  /** The embedding permissions. */
  fsType: number;
  os2?: Os2Facts;
  hhea?: { ascent: number; descent: number; lineGap: number };
  /** The font has every letter of the Vietnamese alphabet, with all tone marks. */
  vietnamese: boolean;
}

/**
 * The code points to look for: accented letters of the older blocks, then the 90 from U+1EA0 to
 * U+1EF9, as 0x1efa itself is left out.
 */
const vietnameseLetters = [
  ...'ÀÁÂÃÈÉÊÌÍÒÓÔÕÙÚÝàáâãèéêìíòóôõùúýĂăĐđĨĩŨũƠơƯư',
  ...Array.from({ length: 0x1efa - 0x1ea0 }, (_, index) => String.fromCodePoint(0x1ea0 + index)),
].map((letter) => letter.codePointAt(0)!);

/**
 * One character for each byte, so binary signatures can be compared as text too. Reading past the
 * end throws, which readFontFacts turns into undefined.
 */
const tagOf = (view: DataView, at: number): string =>
  String.fromCharCode(view.getUint8(at), view.getUint8(at + 1), view.getUint8(at + 2), view.getUint8(at + 3));

const fontSignatures = new Set(['\0\u0001\0\0', 'OTTO', 'true']);

function readTables(bytes: Uint8Array, view: DataView): Map<string, DataView> {
  const tables = new Map<string, DataView>();
  const count = view.getUint16(4);
  for (let i = 0; i < count; i++) {
    const record = 12 + 16 * i;
    const start = view.getUint32(record + 8);
    // A table cut off by the file's end is shortened: with 1000 bytes, a start of 900 and a length
    // of 200 leave 100. A start past the end gives a negative length, and the table is left out.
    const length = Math.min(view.getUint32(record + 12), bytes.length - start);
    if (length > 0) tables.set(tagOf(view, record), new DataView(bytes.buffer, bytes.byteOffset + start, length));
  }
  return tables;
}

type HasCharacter = (code: number) => boolean;

/** Segments of characters, each with a distance to its glyphs or a place in a list of them. */
function segmentMap(map: DataView): HasCharacter {
  const count = map.getUint16(6) / 2;
  return (code) => {
    for (let i = 0; i < count; i++) {
      // End codes stand in rising order, so the first one not below the code marks the only
      // segment that can hold it.
      if (code > map.getUint16(14 + 2 * i)) continue;
      // Four lists of equal length follow one another, with two spare bytes after the first. With
      // 2 segments, the second has its end at 16, start at 22, delta at 26 and offset at 30.
      const startAt = 16 + 2 * count + 2 * i;
      const start = map.getUint16(startAt);
      if (code < start) return false;
      const offsetAt = startAt + 4 * count;
      const offset = map.getUint16(offsetAt);
      const delta = map.getUint16(startAt + 2 * count);
      const glyph = offset === 0 ? code : map.getUint16(offsetAt + offset + 2 * (code - start));
      // The sum wraps at 16 bits: code 0x41 with delta 0xffbf gives glyph 0, which means that the
      // character is missing.
      return glyph !== 0 && ((glyph + delta) & 0xffff) !== 0;
    }
    return false;
  };
}

function groupMap(map: DataView): HasCharacter {
  const count = map.getUint32(12);
  return (code) => {
    for (let i = 0; i < count; i++) {
      const at = 16 + 12 * i;
      if (code > map.getUint32(at + 4)) continue;
      // A group holds its first code, last code and first glyph; later glyphs follow by counting.
      // A group that begins at glyph 0 lacks just its first character.
      return code >= map.getUint32(at) && map.getUint32(at + 8) + code - map.getUint32(at) !== 0;
    }
    return false;
  };
}

function hasCharacter(cmap: DataView): HasCharacter {
  const maps: HasCharacter[] = [];
  for (let i = 0; i < cmap.getUint16(2); i++) {
    const record = 4 + 8 * i;
    const platform = cmap.getUint16(record);
    const encoding = cmap.getUint16(record + 2);
    // Only platform 0, or platform 3 with encoding 1 or 10, counts. Formats other than 4 and 12
    // are passed over below, and without a usable map every character is missing.
    if (platform !== 0 && !(platform === 3 && (encoding === 1 || encoding === 10))) continue;
    const at = cmap.getUint32(record + 4);
    const map = new DataView(cmap.buffer, cmap.byteOffset + at, cmap.byteLength - at);
    if (map.getUint16(0) === 4) maps.push(segmentMap(map));
    else if (map.getUint16(0) === 12) maps.push(groupMap(map));
  }
  return (code) => maps.some((has) => has(code));
}

function readOs2(os2: DataView): Os2Facts {
  const words = (...offsets: number[]): number[] =>
    offsets.map((at) => (at + 4 <= os2.byteLength ? os2.getUint32(at) : 0));
  const hasHeights = os2.getUint16(0) >= 2 && os2.byteLength >= 90;
  return {
    panose: new Uint8Array(os2.buffer, os2.byteOffset + 32, 10).slice(),
    unicode: words(42, 46, 50, 54),
    codePage: os2.getUint16(0) >= 1 ? words(78, 82) : [0, 0],
    weight: os2.getUint16(4),
    width: os2.getUint16(6),
    familyClass: os2.getInt16(30),
    avgCharWidth: os2.getInt16(2),
    xHeight: hasHeights ? os2.getInt16(86) : 0,
    capHeight: hasHeights ? os2.getInt16(88) : 0,
  };
}

/** What a font file says of itself, or nothing when the bytes are no font. */
export function readFontFacts(bytes: Uint8Array): FontFacts | undefined {
  const plain: FontFacts = {
    collection: false,
    bold: false,
    italic: false,
    fixed: false,
    fsType: 0,
    vietnamese: false,
  };
  try {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    const signature = tagOf(view, 0);
    // Tested before the signatures, so prepareLocalFonts can tell a collection from a file that is
    // no font.
    if (signature === 'ttcf') return { ...plain, collection: true };
    if (!fontSignatures.has(signature)) return undefined;
    const tables = readTables(bytes, view);
    const [head, cmap, os2, hhea, post] = ['head', 'cmap', 'OS/2', 'hhea', 'post'].map((name) => tables.get(name));
    if (!head || !cmap) return undefined;
    // Where there is an OS/2 table, its selection bits decide on bold and italic; the style bits
    // of head count only without it.
    const selection = os2?.getUint16(62);
    const style = head.getUint16(44);
    return {
      ...plain,
      bold: selection === undefined ? (style & 1) !== 0 : (selection & 0x20) !== 0,
      italic: selection === undefined ? (style & 2) !== 0 : (selection & 1) !== 0,
      fixed: post !== undefined && post.getUint32(12) !== 0,
      fsType: os2?.getUint16(8) ?? 0,
      ...(os2 && { os2: readOs2(os2) }),
      ...(hhea && { hhea: { ascent: hhea.getInt16(4), descent: hhea.getInt16(6), lineGap: hhea.getInt16(8) } }),
      vietnamese: vietnameseLetters.every(hasCharacter(cmap)),
    };
  } catch {
    // A table that ends too early: no program could use the file.
    return undefined;
  }
}
