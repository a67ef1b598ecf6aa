/** A glyph within a joined one, at its place in the font's units. */
export interface GlyphPart {
  readonly glyph: number;
  readonly x: number;
  readonly y: number;
}

/** Several glyphs that are one. */
export interface JoinedGlyph {
  readonly parts: readonly GlyphPart[];
  /**
   * Used only when the font gives every glyph a width of its own. Otherwise the joined glyph takes
   * the last width in the metrics table, as TrueType lets trailing glyphs do.
   */
  readonly width: number;
}

/** Parts of a glyph: places are in two bytes, as they stand, and more parts follow. */
const partFlags = 0x1 | 0x2 | 0x1000;
const moreFollow = 0x20;

/**
 * Rounds up to a multiple of four: 5 becomes 8, and 8 stays 8.
 */
const aligned = (length: number): number => (length + 3) & ~3;

/** A copy of a table with room behind it. */
function longer(table: DataView, more: number): DataView<ArrayBuffer> {
  // The copy has its own buffer, so later writes never reach the caller's table. The added bytes
  // are zero, and with no room asked for this is a plain copy.
  const bytes = new Uint8Array(table.byteLength + more);
  bytes.set(new Uint8Array(table.buffer, table.byteOffset, table.byteLength));
  return new DataView(bytes.buffer);
}

/** The sum of a table's numbers of four bytes, as a font's directory has it. */
function sumOf(view: DataView, start: number, length: number): number {
  let sum = 0;
  // Cutting to 32 bits at each step keeps the sum exact in a large font. The length must be a
  // multiple of four, so callers pass the padded one.
  for (let at = start; at < start + length; at += 4) sum = (sum + view.getUint32(at)) | 0;
  return sum >>> 0;
}

/** A font file of its tables. */
function fontOf(tables: ReadonlyMap<string, DataView>): Uint8Array<ArrayBuffer> {
  // A font's directory must list its tables in ascending order of their names, because readers may
  // search it by halves.
  const names = [...tables.keys()].sort();
  const start = 12 + 16 * names.length;
  const length = names.reduce((sum, name) => sum + aligned(tables.get(name)!.byteLength), start);
  const bytes = new Uint8Array(length);
  const view = new DataView(bytes.buffer);
  // These fields help that search. With 10 tables the power is 3, the range 16 << 3 = 128, and the
  // rest 160 - 128 = 32.
  const power = Math.floor(Math.log2(names.length));
  view.setUint32(0, 0x00010000);
  view.setUint16(4, names.length);
  view.setUint16(6, 16 << power);
  view.setUint16(8, power);
  view.setUint16(10, 16 * names.length - (16 << power));
  let at = start;
  let head = 0;
  names.forEach((name, index) => {
    const table = tables.get(name)!;
    bytes.set(new Uint8Array(table.buffer, table.byteOffset, table.byteLength), at);
    if (name === 'head') {
      head = at;
      // The sums of this table and of the whole file are defined with this field at zero. The real
      // value can only be written after the loop, when every record and table is in place.
      view.setUint32(head + 8, 0);
    }
    const record = 12 + 16 * index;
    for (let i = 0; i < 4; i++) bytes[record + i] = name.charCodeAt(i);
    view.setUint32(record + 4, sumOf(view, at, aligned(table.byteLength)));
    view.setUint32(record + 8, at);
    view.setUint32(record + 12, table.byteLength);
    at += aligned(table.byteLength);
  });
  if (head) view.setUint32(head + 8, 0xb1b0afba - sumOf(view, 0, length));
  return bytes;
}

/**
 * A TrueType font with further glyphs behind its own: each is several of them at once. A font without room for them
 * answers with nothing.
 */
export function withJoinedGlyphs(
  tables: ReadonlyMap<string, DataView>,
  joined: readonly JoinedGlyph[],
): Uint8Array<ArrayBuffer> | undefined {
  const [oldHead, oldMaxp, oldHhea, oldMetrics, oldPlaces, outlines] = [
    'head',
    'maxp',
    'hhea',
    'hmtx',
    'loca',
    'glyf',
  ].map((name) => tables.get(name));
  if (!oldHead || !oldMaxp || !oldHhea || !oldMetrics || !oldPlaces || !outlines) return undefined;
  const count = oldMaxp.getUint16(4);
  // The glyph count has two bytes. The fields at 28 and 30 that are raised further down exist only
  // in the 32-byte form of this table.
  if (count + joined.length > 0xffff || oldMaxp.byteLength < 32) return undefined;

  // Short places are stored halved: 50 means byte 100. The new table is always written in the long
  // form, which is why the head's field is set to 1 below.
  const isLong = oldHead.getInt16(50) !== 0;
  const placeOf = (glyph: number): number =>
    isLong ? oldPlaces.getUint32(4 * glyph) : 2 * oldPlaces.getUint16(2 * glyph);
  const places = new DataView(new ArrayBuffer(4 * (count + joined.length + 1)));
  for (let glyph = 0; glyph <= count; glyph++) places.setUint32(4 * glyph, placeOf(glyph));

  const metricCount = oldHhea.getUint16(34);
  // If so, an entry is four bytes, width and left bearing, and the count in hhea has to grow too.
  // If not, glyphs at the end have only a two-byte bearing.
  const hasOwnWidths = metricCount === count;
  const metrics = longer(oldMetrics, (hasOwnWidths ? 4 : 2) * joined.length);
  let metric = oldMetrics.byteLength;

  const start = placeOf(count);
  // Ten bytes of header and eight for each part, so three parts need 34. Parts that are dropped
  // below leave spare bytes at the end, which no place points to.
  const room = joined.reduce((sum, { parts }) => sum + 10 + 8 * parts.length, 0);
  const glyphs = new DataView(new ArrayBuffer(start + room));
  new Uint8Array(glyphs.buffer).set(new Uint8Array(outlines.buffer, outlines.byteOffset, start));
  let at = start;
  joined.forEach((whole, index) => {
    // A glyph without an outline, such as a space, has no box to read. Numbers from count upwards
    // are dropped too, so a joined glyph never refers to another joined one.
    const parts = whole.parts.filter(({ glyph }) => glyph < count && placeOf(glyph + 1) > placeOf(glyph));
    if (parts.length > 0) {
      // Sides 0 to 3 are the least x, least y, greatest x and greatest y of a part's box. A part
      // whose box starts at 50 and is placed at x 600 counts as 650.
      const edge = (side: number): number[] =>
        parts.map(({ glyph, x, y }) => outlines.getInt16(placeOf(glyph) + 2 + 2 * side) + (side % 2 === 0 ? x : y));
      const left = Math.min(...edge(0));
      glyphs.setInt16(at, -1);
      [left, Math.min(...edge(1)), Math.max(...edge(2)), Math.max(...edge(3))].forEach((value, side) => {
        glyphs.setInt16(at + 2 + 2 * side, value);
      });
      parts.forEach(({ glyph, x, y }, i) => {
        const part = at + 10 + 8 * i;
        glyphs.setUint16(part, partFlags | (i < parts.length - 1 ? moreFollow : 0));
        glyphs.setUint16(part + 2, glyph);
        glyphs.setInt16(part + 4, x);
        glyphs.setInt16(part + 6, y);
      });
      metrics.setInt16(metric + (hasOwnWidths ? 2 : 0), left);
      at += 10 + 8 * parts.length;
    }
    if (hasOwnWidths) metrics.setUint16(metric, whole.width);
    metric += hasOwnWidths ? 4 : 2;
    // A place marks where the glyph before it ends. If no part was left, it equals the previous
    // place, which makes the glyph empty though it keeps its entry in the metrics.
    places.setUint32(4 * (count + index + 1), at);
  });

  const head = longer(oldHead, 0);
  head.setInt16(50, 1);
  const hhea = longer(oldHhea, 0);
  if (hasOwnWidths) hhea.setUint16(34, count + joined.length);
  const maxp = longer(oldMaxp, 0);
  maxp.setUint16(4, count + joined.length);
  const most = Math.max(...joined.map(({ parts }) => parts.length));
  // Points and contours of a joined glyph, then its parts and how deep they lie.
  for (const at of [10, 12])
    maxp.setUint16(at, Math.min(0xffff, Math.max(maxp.getUint16(at), maxp.getUint16(at - 4)) * most));
  maxp.setUint16(28, Math.max(maxp.getUint16(28), most));
  // A part may itself be made of parts, so the nesting can become one level deeper than before.
  maxp.setUint16(30, maxp.getUint16(30) + 1);
  return fontOf(
    new Map([
      ...tables,
      ['head', head],
      ['hhea', hhea],
      ['maxp', maxp],
      ['hmtx', metrics],
      ['loca', places],
      ['glyf', glyphs],
    ]),
  );
}
