import { generation, heap, inHand, ListId, ListView, native } from './engine.ts';
import type { FontFace } from './FontFace.ts';
import { HB_DIRECTION, tagOf } from './scripts.ts';

/** OpenType features in the shaper's own form, made once by `fontFeatures`. */
export type FontFeatures = Uint32Array;

/**
 * Shaped glyphs in visual order, `count` of them, all lengths in units of the font with y upwards. One object, refilled
 * by every call.
 */
export interface ShapedText {
  count: number;
  glyphs: Uint32Array;
  /** The index of the first code point behind each glyph; equal for glyphs that belong together. */
  clusters: Uint32Array;
  advancesX: Int32Array;
  advancesY: Int32Array;
  offsetsX: Int32Array;
  offsetsY: Int32Array;
}

/** One glyph of a shaped text; `cluster` is an index of its UTF-16 units. */
export interface ShapedGlyph {
  glyph: number;
  cluster: number;
  advanceX: number;
  advanceY: number;
  offsetX: number;
  offsetY: number;
}

const mostFeatures = 32;
/** How far the shaper looks beyond the piece it shapes. */
const contextLength = 5;

const text = new ListView(ListId.Text, Uint32Array);
const glyphs = new ListView(ListId.Glyphs, Uint32Array);
const clusters = new ListView(ListId.Clusters, Uint32Array);
const advancesX = new ListView(ListId.AdvancesX, Int32Array);
const advancesY = new ListView(ListId.AdvancesY, Int32Array);
const offsetsX = new ListView(ListId.OffsetsX, Int32Array);
const offsetsY = new ListView(ListId.OffsetsY, Int32Array);

const shaped: ShapedText = {
  count: 0,
  glyphs: new Uint32Array(),
  clusters: new Uint32Array(),
  advancesX: new Int32Array(),
  advancesY: new Int32Array(),
  offsetsX: new Int32Array(),
  offsetsY: new Int32Array(),
};

/** Turns `{ liga: 0, ss01: 1 }` into the form that shaping takes. */
export function fontFeatures(values: Readonly<Record<string, number>>): FontFeatures {
  const wholeText = [0, 0xffffffff];
  const entries = Object.entries(values).slice(0, mostFeatures);
  return Uint32Array.from(entries.flatMap(([tag, value]) => [tagOf(tag), value, ...wholeText]));
}

const languages = new Map<string, number>();
let languagesOf = -1;

/** The module's place for a language tag such as "en-US"; 0 for none. */
function languagePlace(tag: string): number {
  if (!tag) return 0;
  if (languagesOf !== generation) languages.clear();
  languagesOf = generation;
  let place = languages.get(tag);
  if (place === undefined) {
    const ascii = tag.slice(0, 64);
    if (!native.reserve(ListId.Ops, 64)) return 0;
    const at = new ListView(ListId.Ops, Uint8Array).get();
    for (let index = 0; index < ascii.length; index++) at[index] = ascii.charCodeAt(index);
    place = native.language(at.byteOffset, ascii.length);
    languages.set(tag, place);
  }
  return place;
}

/**
 * Shapes the code points from `start` to `end`; those around them only decide how letters join. A script or direction
 * of 0 is taken from the text. Null when the face cannot be used.
 */
export function shapeCodePoints(
  face: FontFace,
  codePoints: ArrayLike<number>,
  start = 0,
  end = codePoints.length,
  features: FontFeatures | null = null,
  script = 0,
  direction = 0,
  language = '',
): ShapedText | null {
  const place = face.use();
  const from = Math.max(0, start - contextLength);
  const to = Math.min(codePoints.length, end + contextLength);
  if (!place || !native.reserve(ListId.Text, 4 * (to - from))) return null;
  const languageAt = languagePlace(language);
  const input = text.get();
  for (let index = from; index < to; index++) input[index - from] = codePoints[index]!;
  if (features) heap.words.set(features, native.features_place() >> 2);
  const count = native.face_shape(
    place,
    to - from,
    start - from,
    end - start,
    script,
    direction,
    languageAt,
    features ? features.length >> 2 : 0,
  );
  if (count < 0) return null;
  shaped.count = count;
  shaped.glyphs = glyphs.get();
  shaped.clusters = clusters.get();
  shaped.advancesX = advancesX.get();
  shaped.advancesY = advancesY.get();
  shaped.offsetsX = offsetsX.get();
  shaped.offsetsY = offsetsY.get();
  if (from > 0) for (let index = 0; index < count; index++) shaped.clusters[index]! += from;
  return shaped;
}

/** Shapes a text in the font of a font file and returns glyphs that can be kept; none when it cannot be shaped. */
export function HB_Shape(
  fontFile: { readonly m_pFace: FontFace | null },
  text: string,
  features: FontFeatures | null,
  script: number,
  direction: number,
  language: string,
): ShapedGlyph[] {
  const codePoints: number[] = [];
  const unitAt: number[] = [];
  for (let index = 0; index < text.length; index++) {
    const codePoint = text.codePointAt(index)!;
    codePoints.push(codePoint);
    unitAt.push(index);
    if (codePoint > 0xffff) index++;
  }
  const face = fontFile.m_pFace;
  const result = face && shapeCodePoints(face, codePoints, 0, codePoints.length, features, script, direction, language);
  if (!result) return [];
  return Array.from({ length: result.count }, (_, index) => ({
    glyph: result.glyphs[index]!,
    cluster: unitAt[result.clusters[index]!]!,
    advanceX: result.advancesX[index]!,
    advanceY: result.advancesY[index]!,
    offsetX: result.offsetsX[index]!,
    offsetY: result.offsetsY[index]!,
  }));
}

/** The script of a character: a value of `HB_SCRIPT`. */
export function hb_get_script_by_unicode(codePoint: number): number {
  inHand.face = undefined;
  return native.script_of(codePoint) >>> 0;
}

/** The direction in which a script is written in lines: a value of `HB_DIRECTION`, invalid for scripts written both ways. */
export function hb_get_script_horizontal_direction(script: number): number {
  inHand.face = undefined;
  return native.direction_of(script);
}

/** Whether a direction runs against the order of the text. */
export function isBackward(direction: number): boolean {
  return direction === HB_DIRECTION.HB_DIRECTION_RTL || direction === HB_DIRECTION.HB_DIRECTION_BTT;
}
