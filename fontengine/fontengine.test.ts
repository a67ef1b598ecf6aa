/*
 * Runs the engine on real fonts and compares hinting, pixels, font facts, shaping and formula data
 * with fixed numbers. It then feeds the engine damaged fonts, makes the module trap on purpose and
 * watches the size of its memory. All tests share one loaded module, so a trap in one voids the
 * places that faces of other tests hold, and these must open themselves again. Two helpers at the
 * end build a collection and a symbol font from the bytes of the ordinary fonts.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { generation, heap, native } from './engine.ts';
import {
  type FontFace,
  type FontStream,
  FT_CreateLibrary,
  FT_Done_Library,
  FT_Open_Face,
  FT_Set_Char_Size,
  FT_Set_TrueType_HintProp,
  fontFeatures,
  GlyphPart,
  HB_DIRECTION,
  HB_SCRIPT,
  HB_Shape,
  hb_get_script_by_unicode,
  hb_get_script_horizontal_direction,
  LOAD_MODE_DEFAULT,
  LoadFlag,
  loadFontEngine,
  MathTable,
  shapeCodePoints,
} from './index.ts';
import { arabicFont, hintedFont, mathFont, postScriptFont } from './testing/fonts.ts';

/**
 * These are filled by `beforeAll`, which runs after the tables of `test.each` are built. The
 * tables therefore hold functions such as `() => sans`; the bare variable would still be undefined
 * there.
 */
let sans: FontStream;
let serif: FontStream;
let arabic: FontStream;
let math: FontStream;

beforeAll(async () => {
  await loadFontEngine();
  sans = hintedFont();
  serif = postScriptFont();
  math = mathFont();
  arabic = arabicFont();
});

/**
 * Each call makes a new library, so a hinting version set on one does not reach the faces of
 * another test.
 */
const library = () => FT_CreateLibrary()!;
const open = (font: FontStream, index = 0) => FT_Open_Face(library(), font, index)!;
const letter = (text: string) => text.codePointAt(0)!;

/** One number for the measures and pixels of all glyphs of a face. */
function fingerprint(face: FontFace, flags: number, part: number): string {
  // The start value and the factor are those of the 32-bit FNV-1a hash.
  let hash = 0x811c9dc5;
  const mix = (value: number) => {
    // Takes the four bytes of a number, lowest first; a negative one works too, as -1 gives 255
    // four times. `Math.imul` keeps the low 32 bits exact, which a plain product would lose to
    // rounding.
    for (let shift = 0; shift < 32; shift += 8) hash = Math.imul(hash ^ ((value >> shift) & 255), 0x01000193);
  };
  for (let id = 0; id < face.info.num_glyphs; id++) {
    const glyph = face.loadGlyph(id, flags, part);
    if (!glyph) continue;
    const { advance, linearAdvance, xMin, yMin, xMax, yMax, left, top, width, rows, pixels } = glyph;
    for (const value of [advance, linearAdvance, xMin, yMin, xMax, yMax, left, top, width, rows]) mix(value);
    for (let at = 0; at < width * rows; at++) mix(pixels[at]!);
  }
  // The hash is a signed number until `>>> 0`. Leading zeros are not printed, so an expected text
  // may have seven digits, such as 'fa63d61'.
  return (hash >>> 0).toString(16);
}

describe('glyphs', () => {
  test.each([
    [35, 640, 576],
    [40, 640, 557],
  ])('are hinted as the interpreter %i does it', (version, advance, xMax) => {
    const own = library();
    FT_Set_TrueType_HintProp(own, version);
    const face = FT_Open_Face(own, sans, 0)!;
    expect(FT_Set_Char_Size(face, 0, 12 * 64, 96, 96)).toBe(0);
    // Lengths are in 1/64 pixel: the advance of 640 is 10 pixels under both versions. The right
    // edge tells them apart: 576 is 9 whole pixels, 557 lies between two.
    expect(face.loadGlyph(face.getGlyph(letter('g')), 0)).toMatchObject({ advance, xMax });
  });

  // The expected numbers come from a native build of FreeType 2.12.1.
  test.each([
    ['TrueType, interpreter 35', () => sans, 35, 768, 0, '6ba9ec94'],
    ['TrueType, interpreter 40', () => sans, 40, 768, 0, 'd7ae5402'],
    ['TrueType, not hinted', () => sans, 40, 1500, LOAD_MODE_DEFAULT, '7e208d90'],
    ['TrueType, black and white', () => sans, 35, 640, LoadFlag.TargetMono, 'fa63d61'],
    ['CFF, hinted', () => serif, 40, 768, 0, '3bcadba'],
    ['CFF, not hinted', () => serif, 40, 1500, LOAD_MODE_DEFAULT, '22ef911a'],
    ['CFF, black and white', () => serif, 35, 640, LoadFlag.TargetMono, 'cd5944ee'],
  ])('have the pixels of a native build: %s', (_, font, version, size, flags, expected) => {
    const own = library();
    FT_Set_TrueType_HintProp(own, version);
    const face = FT_Open_Face(own, font(), 0)!;
    FT_Set_Char_Size(face, 0, size, 96, 96);
    expect(fingerprint(face, flags, flags === LoadFlag.TargetMono ? GlyphPart.Mono : GlyphPart.Grey)).toBe(expected);
  });

  // At 72 dpi a point is a pixel, so the sizes are 10 and 20 pixels. The small face is measured
  // again after the large one, which would show a size left behind in the library or font they
  // share. Closing one must not take anything from the other.
  test('of one face at two sizes do not disturb each other', () => {
    const own = library();
    const [small, large] = [10, 20].map((size) => {
      const face = FT_Open_Face(own, sans, 0)!;
      FT_Set_Char_Size(face, 0, size * 64, 72, 72);
      return face;
    }) as [FontFace, FontFace];
    const width = (face: FontFace) => face.loadGlyph(face.getGlyph(letter('M')), 0)!.advance;
    expect([width(small), width(large), width(small)]).toEqual([9 * 64, 17 * 64, 9 * 64]);
    small.close();
    expect(width(large)).toBe(17 * 64);
  });

  test('give their outline, thickened and slanted', () => {
    const face = open(sans);
    // The font has 2048 units per em, so at this size one pixel is one unit, and dividing the
    // points by 64 gives font units.
    FT_Set_Char_Size(face, 0, 2048 * 64, 72, 72);
    const bar = () => {
      const { stepCount, steps, points } = face.loadGlyph(
        face.getGlyph(letter('|')),
        LOAD_MODE_DEFAULT,
        GlyphPart.Outline,
      )!;
      return {
        steps: [...steps.subarray(0, stepCount)],
        points: [...points.subarray(0, 8)].map((value) => value / 64),
      };
    };
    expect(bar()).toEqual({ steps: [0, 1, 1, 1, 1], points: [430, 1565, 430, -483, 260, -483, 260, 1565] });
    // Slants by adding a quarter of y to x: the corner (430, 1565) moves to 430 + 391.25 = 821.25,
    // and (430, -483) to 430 - 120.75 = 309.25.
    face.setStyle(false, 1, 0.25, 0, 1);
    expect(bar().points).toEqual([821.25, 1565, 309.25, -483, 139.25, -483, 651.25, 1565]);
    face.setStyle(true);
    // The corners come in the same order as above. Thickening leaves the left and bottom edges in
    // place and moves the right and top ones by about 85 units.
    const [right, top, , bottom, left] = bar().points as [number, number, number, number, number];
    expect([left, bottom, top, right].map(Math.round)).toEqual([260, -483, 1565 + 85, 430 + 85]);
  });
});

describe('facts', () => {
  test('come from the tables of the font', () => {
    const { info } = open(sans);
    // `os2_ulUnicodeRange1` has its highest bit set, so it would come out negative if it were not
    // read as unsigned.
    expect(info).toMatchObject({
      family_name: 'DejaVu Sans',
      style_name: 'Book',
      units_per_EM: 2048,
      hhea_Ascender: 1901,
      hhea_lineGap: 0,
      os2_usWinDescent: 483,
      os2_ulUnicodeRange1: 0xe7006eff,
      os2_panose: [2, 11, 6, 3, 3, 8, 4, 2, 2, 4],
      isUnicode: true,
      isSymbol: false,
      isBold: false,
    });
  });

  test('include the names in all languages', () => {
    const names = open(arabic).getNames();
    expect(names).toContainEqual({ platformId: 3, encodingId: 1, languageId: 0x409, nameId: 1, text: 'Amiri' });
  });

  test('of a collection are those of the face asked for', () => {
    const collection = collectionOf(sans, serif);
    expect([0, 1].map((index) => open(collection, index).info.family_name)).toEqual([
      'DejaVu Sans',
      'Source Serif Pro',
    ]);
    expect(open(collection).info.num_faces).toBe(2);
    expect(FT_Open_Face(library(), collection, 2)).toBeNull();
  });

  test('a symbol font answers to its codes and to their low bytes', () => {
    const face = open(symbolFontOf(sans));
    expect(face.info).toMatchObject({ isUnicode: false, isSymbol: true });
    // U+F041 lies 33 codes after U+F020, which is glyph 3, and so gives 36. The low byte 0x41
    // finds the same glyph, while 0x3b1 is more than a byte and finds none.
    expect([0xf041, 0x41, 0x3b1].map((code) => face.getGlyph(code))).toEqual([36, 36, 0]);
    expect(HB_Shape({ m_pFace: face }, 'A', null, 0, 0, '')).toMatchObject([{ glyph: 36 }]);
  });
});

describe('shaping', () => {
  // Writes each glyph as glyph=cluster@x,y+advance, leaving out an offset of zero, to match the
  // form of the expected texts. Glyphs stand in visual order, so the clusters of Arabic text fall
  // from left to right, and marks share the cluster of their letter.
  const shape = (font: FontStream, text: string, features: Record<string, number> = {}) =>
    HB_Shape({ m_pFace: open(font) }, text, fontFeatures(features), 0, 0, 'en')
      .map(({ glyph, cluster, advanceX, offsetX, offsetY }) => {
        const offset = offsetX || offsetY ? `@${offsetX},${offsetY}` : '';
        return `${glyph}=${cluster}${offset}+${advanceX}`;
      })
      .join('|');

  // The expected texts are what hb-shape of HarfBuzz 6.0.0 prints.
  test.each([
    ['kerning', () => sans, 'AVATAR', {}, '36=0+1270|57=1+1270|36=2+1242|55=3+1092|36=4+1401|53=5+1423'],
    ['no kerning', () => sans, 'AV', { kern: 0 }, '36=0+1401|57=1+1401'],
    ['ligatures', () => serif, 'office', {}, '42=0+549|419=1+920|30=4+488|32=5+510'],
    [
      'no ligatures',
      () => serif,
      'office',
      { liga: 0, kern: 0 },
      '42=0+549|33=1+354|33=2+354|36=3+298|30=4+488|32=5+510',
    ],
    [
      'joined letters with marks',
      () => arabic,
      'السَّلام لا',
      {},
      '2460=10+340|2455=9+302|1=8+292|85=7+452|3020=6+446|3015=5+245|1400=2@236,51+0|97=2@36,0+0|1872=2+568|1785=1+175|55=0+217',
    ],
  ])('%s', (_, font, text, features, expected) => expect(shape(font(), text, features)).toBe(expected));

  test('looks at the letters around the piece', () => {
    const face = open(arabic);
    const word = [...'ببببببببب'].map(letter);
    const glyphAt = (start: number, codePoints: number[]) => {
      // The result is one object that the next call refills, so the numbers are taken out at once.
      const { count, glyphs, clusters } = shapeCodePoints(face, codePoints, start, start + 1)!;
      return [count, glyphs[0], clusters[0]];
    };
    const [alone, joined] = [56, 1594];
    expect(glyphAt(0, [word[0]!])).toEqual([1, alone, 0]);
    // For the letter at 7 the shaper gets the text from 7 - 5 = 2 on and counts it as 5; adding 2
    // again must give cluster 7.
    expect(glyphAt(7, word)).toEqual([1, joined, 7]);
  });

  test('counts clusters in the units of the text', () => {
    // The hieroglyph is one code point but two UTF-16 units, so the A after it has cluster 2, not
    // 1. The font has no glyph for the hieroglyph, hence the 0.
    expect(shape(sans, '𓀀A')).toMatch(/^0=0\+\d+\|36=2\+1401$/);
  });

  test('knows scripts and their directions', () => {
    const { HB_SCRIPT_LATIN, HB_SCRIPT_ARABIC, HB_SCRIPT_INHERITED, HB_SCRIPT_COMMON } = HB_SCRIPT;
    expect(['a', 'ب', '\u0301', '1'].map((text) => hb_get_script_by_unicode(letter(text)))).toEqual([
      HB_SCRIPT_LATIN,
      HB_SCRIPT_ARABIC,
      HB_SCRIPT_INHERITED,
      HB_SCRIPT_COMMON,
    ]);
    expect(hb_get_script_horizontal_direction(HB_SCRIPT_ARABIC)).toBe(HB_DIRECTION.HB_DIRECTION_RTL);
    expect(hb_get_script_horizontal_direction(HB_SCRIPT_LATIN)).toBe(HB_DIRECTION.HB_DIRECTION_LTR);
  });
});

test('mathematics fonts say how formulas are set', () => {
  expect(MathTable.of(open(serif))).toBeNull();
  const face = open(math);
  const table = MathTable.of(face)!;
  const bracket = face.getGlyph(letter('('));
  expect(table.constants).toMatchObject({ axisHeight: 258, radicalDegreeBottomRaisePercent: 55 });
  expect(table.getVariants(bracket, true).map(({ size }) => size)).toEqual([
    933, 1187, 1427, 1667, 1907, 2145, 2385, 2625, 2865, 3101, 3341, 3581, 3821,
  ]);
  // The middle part may be repeated to reach any height. With an overlap of at least 100, each
  // repeat adds at most 1252 - 100 = 1152 units.
  expect(table.getAssembly(bracket, true)).toMatchObject({
    minOverlap: 100,
    parts: [{ isExtender: false }, { size: 1252, startConnector: 1000, isExtender: true }, { isExtender: false }],
  });
  expect(table.getAssembly(face.getGlyph(letter('a')), true)).toBeNull();
});

describe('damage', () => {
  /** Uses everything a face offers. */
  function exercise(face: FontFace): void {
    FT_Set_Char_Size(face, 0, 12 * 64, 96, 96);
    face.getNames();
    face.getCharacters();
    // Odd glyphs are loaded with flags 0, even ones with the default mode, while `id & 7` goes
    // through all values of the lowest three bits for the parts.
    for (let id = 0; id < 50; id++) face.loadGlyph(id, id & 1 ? 0 : LOAD_MODE_DEFAULT, id & 7);
    shapeCodePoints(face, [...'AV السلام'].map(letter));
    MathTable.of(face)?.getVariants(9, true);
  }

  test('gives an error or a face that can be used', () => {
    // A fixed seed damages the fonts in the same way on every run, so a failure can be repeated.
    let seed = 1;
    const random = (below: number) => {
      seed = (Math.imul(seed, 1103515245) + 12345) >>> 0;
      return Math.floor((seed / 0x100000000) * below);
    };
    const own = library();
    for (let round = 0; round < 200; round++) {
      const whole = [sans, arabic, math][round % 3]!.data;
      // Odd rounds cut the file at a random length. As the fonts change every three rounds, each
      // font is met both cut and whole.
      const data = whole.slice(0, round & 1 ? random(whole.length) : whole.length);
      // Byte 5 is the low byte of the table count, and an entry of the table directory takes 16
      // bytes. A file cut before that byte counts as having no tables.
      const tables = (data[5] ?? 0) * 16;
      for (let flips = 0; flips < 40; flips++) {
        const entry = 12 + 16 * random(tables / 16);
        // The table's place is read from the undamaged font, since the cut copy may end before the
        // entry.
        const table = new DataView(whole.buffer).getUint32(entry + 8);
        // Writing past the end of a typed array does nothing, so tables beyond the cut need no
        // check.
        data[table + random(300)] = random(256);
      }
      const face = FT_Open_Face(own, { data, size: data.length }, 0);
      // Null and a face are both good outcomes here; the test fails when something throws.
      if (face) exercise(face);
      face?.close();
    }
    for (const data of [new Uint8Array(), new Uint8Array(100), sans.data.slice(0, 1000)])
      expect(FT_Open_Face(own, { data, size: data.length }, 0)).toBeNull();
  });

  test('that makes the module trap costs one face and no more', () => {
    const good = open(sans);
    const bad = open(sans);
    FT_Set_Char_Size(good, 0, 10 * 64, 72, 72);
    const before = { ...good.loadGlyph(36, 0)! };
    // Puts this face in hand, so that the trap below is blamed on it and not on `good`.
    bad.use();
    const started = generation;
    // The place lies far outside the module's memory, so reading there traps. The guard turns this
    // into the failure answer 1.
    expect(native.face_load(0x7ffffff0, 36, 0, 0)).not.toBe(0);
    expect(generation).toBe(started + 1);
    expect([bad.isDamaged, bad.getGlyph(65), bad.loadGlyph(36, 0)]).toEqual([true, 0, null]);
    // The restart voided this face's place as well; the same measures show that it opened itself
    // again and got its size back.
    expect(good.loadGlyph(36, 0)).toMatchObject({ advance: before.advance, xMax: before.xMax });
    expect(HB_Shape({ m_pFace: good }, 'AV', null, 0, 0, 'en')).toHaveLength(2);
  });

  test('uses the same memory again after each trap', () => {
    const face = open(sans);
    const sizes = Array.from({ length: 5 }, () => {
      // Another face takes the blame for the trap, so `face` stays undamaged and can load its
      // glyph in every round.
      open(sans).use();
      native.face_load(0x7ffffff0, 36, 0, 0);
      expect(face.loadGlyph(36, 0)).not.toBeNull();
      return heap.bytes.length;
    });
    // Module memory can grow but not shrink, so one single size means that no round needed more
    // than the first.
    expect(new Set(sizes).size).toBe(1);
  });
});

test('closing gives the memory back', () => {
  const cycle = () => {
    const own = library();
    const data = sans.data.slice();
    for (const size of [10, 11, 12]) {
      const face = FT_Open_Face(own, { data, size: data.length }, 0)!;
      FT_Set_Char_Size(face, 0, size * 64, 96, 96);
      face.loadGlyph(36, 0, GlyphPart.Grey);
      shapeCodePoints(face, [65]);
      // The other two faces stay open on purpose: closing the library has to free them.
      if (size === 10) face.close();
    }
    FT_Done_Library(own);
  };
  // The first cycle may let the memory grow to what the work needs; the 200 after it must get by
  // with that.
  cycle();
  const size = heap.bytes.length;
  for (let round = 0; round < 200; round++) cycle();
  expect(heap.bytes.length).toBe(size);
});

/** A font collection of two fonts: each keeps its tables, whose places are counted from the file's start. */
function collectionOf(...fonts: FontStream[]): FontStream {
  // A header of 12 bytes, a 4-byte place for each font, then the fonts, each rounded up to a
  // multiple of four: 1001 bytes take 1004.
  const data = new Uint8Array(12 + 4 * fonts.length + fonts.reduce((sum, { size }) => sum + ((size + 3) & ~3), 0));
  const view = new DataView(data.buffer);
  data.set(new TextEncoder().encode('ttcf'));
  view.setUint32(4, 0x10000);
  view.setUint32(8, fonts.length);
  let at = 12 + 4 * fonts.length;
  fonts.forEach((font, index) => {
    view.setUint32(12 + 4 * index, at);
    data.set(font.data, at);
    for (let table = 0; table < view.getUint16(at + 4); table++) {
      const place = at + 12 + 16 * table + 8;
      // Places in a single font count from its own start, so the font's position in the collection
      // is added. Only the copy changes, and the font passed in stays usable.
      view.setUint32(place, view.getUint32(place) + at);
    }
    at += (font.size + 3) & ~3;
  });
  return { data, size: data.length };
}

/** The font with one character map, of symbols: its ASCII glyphs lie from U+F020 on. */
function symbolFontOf(font: FontStream): FontStream {
  // Works on a copy, as the other tests use the same font.
  const data = font.data.slice();
  const view = new DataView(data.buffer);
  const tables = Array.from({ length: view.getUint16(4) }, (_, index) => 12 + 16 * index);
  const cmap = view.getUint32(tables.find((at) => view.getUint32(at) === 0x636d6170)! + 8);
  // Version 0 and one map, for platform 3 with encoding 0, which marks symbols. It starts at byte
  // 12, written as two halves of 16 bits.
  const header = [0, 1, 3, 0, 0, 12];
  // Ends, padding, starts, deltas and range offsets of two segments: U+F020 to U+F07E, and the
  // closing one at 0xffff that format 4 demands. The delta is negative and is stored modulo 65536,
  // so that U+F020 gives glyph 3.
  const segments = [0xf07e, 0xffff, 0, 0xf020, 0xffff, 3 - 0xf020, 1, 0, 0];
  // A format 4 map of 32 bytes: these seven numbers and the nine of the segments, two bytes each.
  const values = [...header, 4, 32, 0, 4, 4, 1, 0, ...segments];
  for (const [index, value] of values.entries()) view.setUint16(cmap + 2 * index, value);
  return { data, size: data.length };
}
