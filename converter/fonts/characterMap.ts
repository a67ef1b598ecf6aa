/** The glyph of a character; 0 for one that the font lacks. */
export type CharacterMap = (code: number) => number;

const noCharacters: CharacterMap = () => 0;

function byteMap(map: DataView): CharacterMap {
  return (code) => (code < 256 ? map.getUint8(6 + code) : 0);
}

/** Segments of characters, each with a distance to its glyphs or a place in a list of them. */
function segmentMap(map: DataView): CharacterMap {
  const count = map.getUint16(6) >> 1;
  const ends = 14;
  const starts = ends + 2 * count + 2;
  const deltas = starts + 2 * count;
  const offsets = deltas + 2 * count;
  return (code) => {
    if (code > 0xffff) return 0;
    let low = 0;
    let high = count - 1;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (map.getUint16(ends + 2 * middle) < code) low = middle + 1;
      else high = middle;
    }
    const start = map.getUint16(starts + 2 * low);
    if (code < start || code > map.getUint16(ends + 2 * low)) return 0;
    const delta = map.getUint16(deltas + 2 * low);
    const offsetAt = offsets + 2 * low;
    const offset = map.getUint16(offsetAt);
    if (offset === 0) return (code + delta) & 0xffff;
    const glyph = map.getUint16(offsetAt + offset + 2 * (code - start));
    return glyph === 0 ? 0 : (glyph + delta) & 0xffff;
  };
}

function listMap(map: DataView): CharacterMap {
  const first = map.getUint16(6);
  const count = map.getUint16(8);
  return (code) => (code >= first && code < first + count ? map.getUint16(10 + 2 * (code - first)) : 0);
}

/** Groups of characters whose glyphs follow each other (format 12) or are one and the same (13). */
function groupMap(map: DataView, isSame: boolean): CharacterMap {
  const count = map.getUint32(12);
  return (code) => {
    let low = 0;
    let high = count - 1;
    while (low <= high) {
      const middle = (low + high) >> 1;
      const at = 16 + 12 * middle;
      const start = map.getUint32(at);
      if (code < start) high = middle - 1;
      else if (code > map.getUint32(at + 4)) low = middle + 1;
      else return map.getUint32(at + 8) + (isSame ? 0 : code - start);
    }
    return 0;
  };
}

function readMap(map: DataView): CharacterMap {
  const format = map.getUint16(0);
  if (format === 0) return byteMap(map);
  if (format === 4) return segmentMap(map);
  if (format === 6) return listMap(map);
  if (format === 12 || format === 13) return groupMap(map, format === 13);
  return noCharacters;
}

/** How good a map is, by platform and encoding: whole Unicode, its first plane, symbols, an old code page. */
function rankOf(platform: number, encoding: number): number {
  if (platform === 3 && encoding === 10) return 5;
  if (platform === 0 && encoding !== 5) return encoding >= 4 ? 5 : 3;
  if (platform === 3 && encoding === 1) return 4;
  if (platform === 3 && encoding === 0) return 2;
  return platform === 1 && encoding === 0 ? 1 : 0;
}

/** Reads the table `cmap`: its best map. Symbol fonts keep their characters from U+F000 on, and are asked there too. */
export function readCharacterMap(cmap: DataView): CharacterMap {
  let best = 0;
  let map = noCharacters;
  for (let i = 0; i < cmap.getUint16(2); i++) {
    const record = 4 + 8 * i;
    const rank = rankOf(cmap.getUint16(record), cmap.getUint16(record + 2));
    if (rank <= best) continue;
    const at = cmap.getUint32(record + 4);
    const read = readMap(new DataView(cmap.buffer, cmap.byteOffset + at, cmap.byteLength - at));
    if (read === noCharacters) continue;
    best = rank;
    map = read;
  }
  if (best > 2) return map;
  return (code) =>
    map(code) || (code < 256 ? map(0xf000 + code) : code >= 0xf000 && code < 0xf100 ? map(code - 0xf000) : 0);
}
