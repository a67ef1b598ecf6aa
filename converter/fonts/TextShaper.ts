import {
  FT_CreateLibrary,
  FT_Done_Library,
  FT_Open_Face,
  HB_DIRECTION,
  hb_get_script_by_unicode,
  isFontEngineLoaded,
  type FontFace as ShapingFace,
  type FontLibrary as ShapingLibrary,
  shapeCodePoints,
} from '#fontengine/index.ts';
import { resolveLevels, visualOrder } from '#pravik/common/text/bidiLevels.ts';
import { FLAG, getType } from '#pravik/common/text/KweBidi.ts';
import type { FontFace } from './FontFace.ts';
import type { FoundFont } from './FontLibrary.ts';

/**
 * Takes a glyph with the text it stands for, how far along the line it lies and how far above it, and how much room is to
 * be behind it.
 */
export type PlaceGlyph = (
  font: FoundFont,
  glyph: number,
  text: number | string,
  at: number,
  rise: number,
  room?: number,
) => void;

/**
 * Letters that join, marks that find their places, and text that runs right to left. All others stand one after the
 * other.
 */
const complexText =
  /\u200d|[\u0300-\u036f\u0590-\u109f\u1100-\u11ff\u1780-\u18af\u1900-\u1cff\u200e\u200f\u202a-\u202e\u2066-\u2069\ua800-\uabff\ud7b0-\ud7ff\ufb1d-\ufdff\ufe70-\ufeff\u{10800}-\u{11fff}\u{1e800}-\u{1efff}]/u;

/** Scripts that every text holds: spaces, digits, punctuation and the marks on letters. */
const sharedScripts = new Set(
  ['Zyyy', 'Zinh', 'Zzzz'].map((tag) => [...tag].reduce((sum, letter) => sum * 256 + letter.charCodeAt(0), 0)),
);

interface Piece {
  start: number;
  end: number;
  level: number;
  font: FoundFont;
}

/** Shapes text by the font engine, which is loaded only when some text needs it. */
export class TextShaper {
  /** Text was met that the engine should have shaped. */
  isMissed = false;
  private library: ShapingLibrary | null = null;
  private readonly faces = new Map<FontFace, ShapingFace | null>();

  /** Whether a text goes to `shape`. Without the engine it doesn't, and the shaper remembers that it was missed. */
  takes(text: string): boolean {
    if (!complexText.test(text)) return false;
    this.isMissed ||= !isFontEngineLoaded();
    return isFontEngineLoaded();
  }

  private faceOf(face: FontFace): ShapingFace | null {
    let opened = this.faces.get(face);
    if (opened === undefined) {
      this.library ??= FT_CreateLibrary();
      opened = this.library && FT_Open_Face(this.library, { data: face.bytes, size: face.bytes.length }, face.index);
      this.faces.set(face, opened);
    }
    return opened;
  }

  close(): void {
    if (this.library) FT_Done_Library(this.library);
    this.library = null;
    this.faces.clear();
  }

  /** Sets a text in a font of size 1 and answers how far it goes. `fontFor` finds the font of a character. */
  shape(text: string, fontFor: (code: number) => FoundFont, place?: PlaceGlyph): number {
    const codes = Array.from(text, (letter) => letter.codePointAt(0)!);
    const types = codes.map(getType);
    const strong = types.find((type) => (type & (FLAG.STRONG | FLAG.LETTER)) === (FLAG.STRONG | FLAG.LETTER)) ?? 0;
    const levels = resolveLevels(types, codes, (strong & FLAG.RTL) !== 0);
    const pieces = this.piecesOf(codes, levels, fontFor);
    let at = 0;
    for (const index of visualOrder(Uint8Array.from(pieces, ({ level }) => level))) {
      at += this.shapePiece(codes, pieces[index]!, at, place);
    }
    return at;
  }

  /** Splits where the direction, the font or the script changes. */
  private piecesOf(codes: readonly number[], levels: Uint8Array, fontFor: (code: number) => FoundFont): Piece[] {
    const pieces: Piece[] = [];
    let script = 0;
    codes.forEach((code, index) => {
      const own = hb_get_script_by_unicode(code);
      const isShared = sharedScripts.has(own);
      const last = pieces.at(-1);
      const level = levels[index]!;
      const font = isShared && last && last.font.face.glyphOf(code) !== 0 ? last.font : fontFor(code);
      const isNewScript = !isShared && script !== 0 && own !== script;
      if (last && last.level === level && last.font.face === font.face && !isNewScript) last.end = index + 1;
      else {
        pieces.push({ start: index, end: index + 1, level, font });
        script = 0;
      }
      if (!isShared) script = own;
    });
    return pieces;
  }

  private shapePiece(
    codes: readonly number[],
    { start, end, level, font }: Piece,
    from: number,
    place?: PlaceGlyph,
  ): number {
    const face = this.faceOf(font.face);
    const direction = level & 1 ? HB_DIRECTION.HB_DIRECTION_RTL : HB_DIRECTION.HB_DIRECTION_LTR;
    const shaped = face && shapeCodePoints(face, codes, start, end, null, 0, direction);
    if (!shaped) return 0;
    const em = font.face.unitsPerEm;
    let width = 0;
    // Each cluster ends where the next one of the text begins.
    const starts = [...new Set(shaped.clusters.subarray(0, shaped.count)), end].sort((one, other) => one - other);
    let previous = -1;
    for (let i = 0; i < shaped.count; i++) {
      const cluster = shaped.clusters[i]!;
      if (place) {
        const next = starts[starts.indexOf(cluster) + 1] ?? end;
        const text = cluster === previous ? '' : String.fromCodePoint(...codes.slice(cluster, next));
        place(font, shaped.glyphs[i]!, text, from + width + shaped.offsetsX[i]! / em, shaped.offsetsY[i]! / em);
      }
      previous = cluster;
      width += shaped.advancesX[i]! / em;
    }
    return width;
  }
}
