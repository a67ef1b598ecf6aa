import { generation, heap, inHand, ListId, ListView, native, resultAt } from './engine.ts';
import { type FaceInfo, type FaceName, readFaceInfo, readFaceNames } from './faceInfo.ts';

export const TT_INTERPRETER_VERSION_35 = 35;
export const TT_INTERPRETER_VERSION_40 = 40;

/** How a glyph is loaded: FreeType's flags, added up. */
export const LoadFlag = {
  NoHinting: 0x2,
  NoBitmap: 0x8,
  ForceAutohint: 0x20,
  Monochrome: 0x1000,
  LinearDesign: 0x2000,
  NoAutohint: 0x8000,
  TargetLight: 0x10000,
  TargetMono: 0x20000,
} as const;

/** Hinted by the font's own instructions only, and never from its bitmaps. */
export const LOAD_MODE_HINTING = LoadFlag.NoBitmap | LoadFlag.LinearDesign | LoadFlag.NoAutohint;
/** The outline as it was drawn. */
export const LOAD_MODE_DEFAULT = LOAD_MODE_HINTING | LoadFlag.NoHinting;

/** What `loadGlyph` gives beside the measures, added up. */
export const GlyphPart = { Outline: 1, Grey: 2, Mono: 4 } as const;

/** The steps of an outline, and the number of points that each takes. */
export const OutlineStep = { Move: 0, Line: 1, Conic: 2, Cubic: 3 } as const;
export const outlineStepPoints: readonly number[] = [1, 1, 2, 3];

/** A loaded glyph. Lengths in 1/64 pixel, y upwards, unless they say otherwise. */
export interface LoadedGlyph {
  /** As the load flags make it: whole pixels when hinted. */
  advance: number;
  /** In units of the font, never rounded. */
  linearAdvance: number;
  verticalAdvance: number;
  xMin: number;
  yMin: number;
  xMax: number;
  yMax: number;
  /** How much wider synthetic bold has made the glyph. The advances leave it out. */
  boldExtra: number;
  /** False for a glyph that the font holds as a bitmap of this size. */
  hasOutline: boolean;
  /** The outline: `stepCount` steps, whose points follow each other as x, y in `points`. */
  stepCount: number;
  steps: Uint8Array;
  points: Int32Array;
  /** The bitmap in whole pixels: its left edge from the pen, its top edge above the baseline, its size. */
  left: number;
  top: number;
  width: number;
  rows: number;
  /** Coverage from 0 to 255, row by row from the top, `width` bytes a row. */
  pixels: Uint8Array;
}

/** A font's bytes, of which `size` count. */
export interface FontStream {
  readonly data: Uint8Array;
  readonly size: number;
}

const steps = new ListView(ListId.Ops, Uint8Array);
const points = new ListView(ListId.Points, Int32Array);
const pixels = new ListView(ListId.Pixels, Uint8Array);
const characters = new ListView(ListId.Text, Uint32Array);

const glyph: LoadedGlyph = {
  advance: 0,
  linearAdvance: 0,
  verticalAdvance: 0,
  xMin: 0,
  yMin: 0,
  xMax: 0,
  yMax: 0,
  boldExtra: 0,
  hasOutline: false,
  stepCount: 0,
  steps: new Uint8Array(),
  points: new Int32Array(),
  left: 0,
  top: 0,
  width: 0,
  rows: 0,
  pixels: new Uint8Array(),
};

/** A font file's bytes in the module's memory, shared by all faces that are open on them. */
class Source {
  private static readonly all = new WeakMap<Uint8Array, Source>();

  private place = 0;
  private generation = -1;
  private users = 0;

  private constructor(private readonly data: Uint8Array) {}

  static of(data: Uint8Array): Source {
    let source = Source.all.get(data);
    if (!source) Source.all.set(data, (source = new Source(data)));
    return source;
  }

  /** The place of the bytes, or 0 when there is no room for them. */
  take(size: number): number {
    if (this.generation !== generation) {
      this.users = 0;
      this.generation = generation;
    }
    if (this.users === 0) {
      const bytes = this.data.subarray(0, size);
      this.place = native.source_new(bytes.length);
      if (!this.place) return 0;
      heap.bytes.set(bytes, native.source_bytes(this.place));
    }
    this.users++;
    return this.place;
  }

  give(): void {
    if (this.generation === generation && --this.users === 0) native.source_free(this.place);
  }
}

/** One FreeType library: the faces opened in it share the interpreter of TrueType instructions. */
export class FontLibrary {
  private place = 0;
  private generation = -1;
  private hinting = TT_INTERPRETER_VERSION_40;
  private readonly faces = new Set<FontFace>();

  /** The library's place in the module, made anew after a restart. */
  use(): number {
    if (this.generation !== generation) {
      this.place = native.library_new();
      this.generation = generation;
      if (this.place) native.library_hinting(this.place, this.hinting);
    }
    return this.place;
  }

  setInterpreterVersion(version: number): number {
    const place = this.use();
    const error = place ? native.library_hinting(place, version) : 1;
    if (error === 0) this.hinting = version;
    return error;
  }

  add(face: FontFace): void {
    this.faces.add(face);
  }

  remove(face: FontFace): void {
    this.faces.delete(face);
  }

  /** Closes the library and all its faces. */
  close(): void {
    for (const face of this.faces) face.close();
    if (this.generation === generation && this.place) native.library_free(this.place);
    this.place = 0;
  }
}

/**
 * One face of a font file at one size. Faces of the same file share its bytes, and opening one more size of a face costs
 * little. Results that are lists or `LoadedGlyph` are reused: read them before the next call.
 */
export class FontFace {
  /** Set when the font's data made the libraries fall over; the face then has no glyphs. */
  isDamaged = false;

  private place = 0;
  private generation = -1;
  private isOpen = true;
  private readonly source: Source;
  private size: readonly [number, number, number, number] | undefined;
  private style: readonly [number, number, number, number, number] | undefined;
  private facts: FaceInfo | undefined;

  constructor(
    readonly library: FontLibrary,
    private readonly stream: FontStream,
    readonly index: number,
  ) {
    this.source = Source.of(stream.data);
    library.add(this);
  }

  /** The face's place in the module, opened again after a restart; 0 when it cannot be used. */
  use(): number {
    inHand.face = this;
    if (this.generation === generation) return this.place;
    this.place = 0;
    this.generation = generation;
    if (!this.isOpen || this.isDamaged) return 0;
    const library = this.library.use();
    const source = library && this.source.take(this.stream.size);
    if (!source) return 0;
    const place = native.face_new(library, source, this.index);
    if (!place) {
      this.source.give();
      return 0;
    }
    this.place = place;
    if (this.size) native.face_size(place, ...this.size);
    if (this.style) native.face_style(place, ...this.style);
    return place;
  }

  close(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    if (this.generation === generation && this.place) {
      native.face_free(this.place);
      this.source.give();
    }
    this.place = 0;
    this.library.remove(this);
  }

  /** What the font says about itself. */
  get info(): FaceInfo {
    return (this.facts ??= readFaceInfo(this.use()));
  }

  /** The records of the name table, in all languages. */
  getNames(): FaceName[] {
    return readFaceNames(this.use());
  }

  /** Sets the size in 1/64 point (width 0: as the height) at a resolution. Returns 0 or an error. */
  setSize(width: number, height: number, dpiX: number, dpiY: number): number {
    const place = this.use();
    if (!place) return 1;
    const error = native.face_size(place, width, height, dpiX, dpiY);
    if (error === 0) this.size = [width, height, dpiX, dpiY];
    return error;
  }

  /**
   * Thickens glyphs when `bold` is set, then applies the matrix: x' = xx·x + xy·y, y' = yx·x + yy·y. Bitmaps that the
   * font itself holds stay as they are, and so do all advances.
   */
  setStyle(bold: boolean, xx = 1, xy = 0, yx = 0, yy = 1): void {
    const place = this.use();
    const fixed = (value: number) => Math.round(value * 0x10000);
    this.style = [Number(bold), fixed(xx), fixed(xy), fixed(yx), fixed(yy)];
    if (place) native.face_style(place, ...this.style);
  }

  /** The glyph of a character, or 0. Symbol fonts answer to the codes from 0 to 255 too. */
  getGlyph(codePoint: number): number {
    const place = this.use();
    return place && native.face_glyph(place, codePoint);
  }

  /** All characters that the face has, in rising order. */
  getCharacters(): Uint32Array {
    const place = this.use();
    const count = place && native.face_characters(place);
    return characters.get().slice(0, count);
  }

  /** The advance of a glyph in units of the font, from its metrics table alone. */
  getAdvance(glyphId: number): number {
    const place = this.use();
    return place && native.face_advance(place, glyphId);
  }

  /** Loads a glyph at the face's size; null when that fails. `parts` adds up what is wanted of `GlyphPart`. */
  loadGlyph(glyphId: number, flags: number, parts = 0): LoadedGlyph | null {
    const place = this.use();
    if (!place || native.face_load(place, glyphId, flags, parts) !== 0) return null;
    const { ints } = heap;
    const at = resultAt;
    glyph.advance = ints[at]!;
    glyph.linearAdvance = ints[at + 1]!;
    glyph.verticalAdvance = ints[at + 2]!;
    glyph.xMin = ints[at + 3]!;
    glyph.yMin = ints[at + 4]!;
    glyph.xMax = ints[at + 5]!;
    glyph.yMax = ints[at + 6]!;
    glyph.boldExtra = ints[at + 7]!;
    glyph.hasOutline = ints[at + 8] !== 0;
    glyph.stepCount = ints[at + 10]!;
    glyph.left = ints[at + 11]!;
    glyph.top = ints[at + 12]!;
    glyph.width = ints[at + 13]!;
    glyph.rows = ints[at + 14]!;
    if (parts & GlyphPart.Outline) {
      glyph.steps = steps.get();
      glyph.points = points.get();
    }
    if (parts & (GlyphPart.Grey | GlyphPart.Mono)) glyph.pixels = pixels.get();
    return glyph;
  }
}

export function FT_CreateLibrary(): FontLibrary | null {
  const library = new FontLibrary();
  return library.use() ? library : null;
}

export function FT_Done_Library(library: FontLibrary): void {
  library.close();
}

/** Chooses how TrueType instructions are read: as for black and white (35) or as for sub-pixels (40). */
export function FT_Set_TrueType_HintProp(library: FontLibrary, version: number): number {
  return library.setInterpreterVersion(version);
}

/** Opens a face of a font file; null when the data are no font or damaged. */
export function FT_Open_Face(library: FontLibrary, stream: FontStream, faceIndex: number): FontFace | null {
  const face = new FontFace(library, stream, faceIndex);
  if (face.use()) return face;
  face.close();
  return null;
}

export function FT_Done_Face(face: FontFace): void {
  face.close();
}

export function FT_Set_Char_Size(face: FontFace, width: number, height: number, dpiX: number, dpiY: number): number {
  return face.setSize(width, height, dpiX, dpiY);
}
