import { mmPerPoint } from '../base/units.ts';
import type { CGraphicsBase } from '../graphics/CGraphicsBase.ts';

// Shaped glyph clusters. Text keeps a number for each of its letters; here stands what the number draws: one glyph or
// several of a font, with the code points that they stand for. Equal clusters share a number, and none is ever dropped.

export const NO_GRAPHEME = 0;

/** The size in points at which text is shaped; widths are kept per point. */
export const MEASURE_FONTSIZE = 25;

/** Families by number. */
export const FontNameMap = {
  names: [''],
  ids: new Map<string, number>([['', 0]]),

  GetId(name: string): number {
    let id = this.ids.get(name);
    if (id === undefined) {
      id = this.names.push(name) - 1;
      this.ids.set(name, id);
    }
    return id;
  },

  GetName(id: number): string {
    return this.names[id] ?? '';
  },
};

interface Grapheme {
  font: number;
  style: number;
  /** The size of its glyphs as a share of the text's. */
  size: number;
  /** Five numbers a glyph: id, advance x and y, offset x and y, all lengths in 1/64 point at the measuring size. */
  glyphs: readonly number[];
  codePoints: readonly number[];
  /** Millimetres per point of font size. */
  width: number;
}

const perPoint = mmPerPoint / 64 / MEASURE_FONTSIZE;

const graphemes: (Grapheme | null)[] = [null];
/** Most letters are one glyph for one code point: these are found by numbers alone. */
const simple = new Map<number, Map<number, number>>();
const others = new Map<string, number>();

let font = 0;
let style = 0;
let size = 1;
let glyphs: number[] = [];

/** Starts a grapheme; the glyphs follow. */
export function InitGrapheme(fontId: number, fontStyle: number, glyphSize = 1): void {
  font = fontId;
  style = fontStyle;
  size = glyphSize;
  glyphs = [];
}

export function AddGlyphToGrapheme(
  gid: number,
  advanceX: number,
  advanceY: number,
  offsetX: number,
  offsetY: number,
): void {
  glyphs.push(gid, advanceX, advanceY, offsetX, offsetY);
}

/** Gives the code points that a grapheme covers, one by one. */
export interface CodePointSource {
  getCount(): number;
  get(index?: number): number;
}

function add(codePoints: readonly number[]): number {
  let advance = 0;
  for (let i = 1; i < glyphs.length; i += 5) advance += glyphs[i]!;
  return graphemes.push({ font, style, size, glyphs, codePoints, width: advance * perPoint }) - 1;
}

/** The number of the grapheme that was begun and filled last. */
export function GetGrapheme(source: CodePointSource): number {
  const count = source.getCount();
  if (count === 1 && size === 1 && glyphs.length === 5 && !glyphs[2] && !glyphs[3] && !glyphs[4]) {
    const face = font * 4 + style;
    let ofFace = simple.get(face);
    if (!ofFace) simple.set(face, (ofFace = new Map()));
    // A glyph id has 16 bits, a code point 21.
    const key = source.get(0) * 0x10000 + glyphs[0]!;
    const known = ofFace.get(key);
    if (known === undefined) {
      const made = add([source.get(0)]);
      ofFace.set(key, made);
      return made;
    }
    if (graphemes[known]!.glyphs[1] === glyphs[1]) return known;
  }
  return getOther(Array.from({ length: count }, (_, index) => source.get(index)));
}

function getOther(codePoints: readonly number[]): number {
  const key = `${font},${style},${size};${glyphs.join()};${codePoints.join()}`;
  let id = others.get(key);
  if (id === undefined) {
    id = add(codePoints);
    others.set(key, id);
  }
  return id;
}

/** The advance in millimetres per point of font size. */
export const GetGraphemeWidth = (grapheme: number): number => graphemes[grapheme]?.width ?? 0;

export function GetGraphemeFontId(grapheme: number): number {
  return graphemes[grapheme]?.font ?? 0;
}

/** The family and style of the font that draws a grapheme. */
export function GetGraphemeFont(grapheme: number): { name: string; style: number } | null {
  const found = graphemes[grapheme];
  return found ? { name: FontNameMap.GetName(found.font), style: found.style } : null;
}

export const GetGraphemeCodePoints = (grapheme: number): readonly number[] => graphemes[grapheme]?.codePoints ?? [];

/** Draws a grapheme with its origin on the baseline. The first glyph stands for the whole cluster's text. */
export function DrawGrapheme(grapheme: number, context: CGraphicsBase, x: number, y: number, fontSize: number): void {
  const found = graphemes[grapheme];
  if (!found) return;
  context.SetFontInternal(FontNameMap.GetName(found.font), fontSize * found.size, found.style);
  const scale = perPoint * fontSize;
  const list = found.glyphs;
  let penX = x;
  let penY = y;
  for (let i = 0; i < list.length; i += 5) {
    const codePoints = i === 0 ? found.codePoints : null;
    context.tg(list[i]!, penX + list[i + 3]! * scale, penY - list[i + 4]! * scale, codePoints);
    penX += list[i + 1]! * scale;
    penY -= list[i + 2]! * scale;
  }
}
