import { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';

// Drawings that move, turn or grow in a show, and stay so.

type Place = readonly [x: number, y: number];
interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Motion {
  /** The number of the drawing. */
  readonly drawing: number;
  /** Milliseconds after the click. */
  readonly start: number;
  /** There, and back again if it returns. */
  readonly duration: number;
  readonly isReturning: boolean;
  /** A way in shares of the slide, from where the drawing stands. */
  readonly way: readonly Place[];
  /** It leads to the place of the drawing, or out of sight: nothing of it is left in the end. */
  readonly isPassing: boolean;
  /** Degrees, clockwise. */
  readonly turn: number;
  readonly growth: Place;
}

const steps = /<p:(anim|animMotion|animRot|animScale)\b([^>]*)>([\s\S]*?)<\/p:\1>/g;
const numberIn = (text: string, name: string): number | undefined => {
  const found = new RegExp(`\\b${name}="(-?[\\d.]+)"`).exec(text)?.[1];
  return found === undefined ? undefined : Number(found);
};

/** Curves become this many lines. */
const partsOfCurve = 12;

/** The points of a way that a file describes with the letters M, L, C and Z; small ones count from the point before. */
export function pointsOfWay(path: string): Place[] {
  const points: Place[] = [];
  const last = (): Place => points.at(-1) ?? [0, 0];
  for (const [, letter = '', rest = ''] of path.matchAll(
    /([MLCZmlcz])([^MLCZEmlcz]*(?:[eE][-+]?\d+[^MLCZEmlcz]*)*)/g,
  )) {
    if (/z/i.test(letter) && points[0]) points.push(points[0]);
    const values = (rest.match(/-?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/g) ?? []).map(Number);
    const size = /c/i.test(letter) ? 6 : 2;
    for (let at = 0; at + size <= values.length; at += size) {
      const from = last();
      const isRelative = letter === letter.toLowerCase();
      const place = (index: number): Place => [
        values[at + index]! + (isRelative ? from[0] : 0),
        values[at + index + 1]! + (isRelative ? from[1] : 0),
      ];
      if (size === 2) points.push(place(0));
      else {
        const [a, b, end] = [place(0), place(2), place(4)];
        for (let part = 1; part <= partsOfCurve; part++) {
          const t = part / partsOfCurve;
          const on = (axis: 0 | 1): number =>
            (1 - t) ** 3 * from[axis] +
            3 * (1 - t) ** 2 * t * a[axis] +
            3 * (1 - t) * t * t * b[axis] +
            t ** 3 * end[axis];
          points.push([on(0), on(1)]);
        }
      }
    }
  }
  return points;
}

/** A place or a size that a step names, in shares of the slide: a sum of products, such as "1+#ppt_w/2". */
function shareOfSlide(formula: string, known: Readonly<Record<string, number>>): number {
  const factor = (text: string): number => known[text] ?? (text ? Number(text) : Number.NaN);
  const product = (text: string): number =>
    Array.from(text.matchAll(/([*/]?)([^*/]+)/g)).reduce(
      (result, [, sign, one = '']) => (sign === '/' ? result / factor(one) : result * factor(one)),
      1,
    );
  return Array.from(formula.replace(/\s/g, '').matchAll(/([+-]?)([^+-]+)/g)).reduce(
    (sum, [, sign, one = '']) => (sign === '-' ? sum - product(one) : sum + product(one)),
    0,
  );
}

const sides = ['ppt_x', 'ppt_y'];

/** The way of a step that changes one side of a place, as flying in does. */
function wayOfSide(step: string, drawing: CGraphicObjectBase, slide: Size): Place[] {
  const side = sides.findIndex((name) => step.includes(`<p:attrName>${name}</p:attrName>`));
  if (side < 0) return [];
  const known = {
    '#ppt_x': (drawing.x + drawing.extX / 2) / slide.width,
    '#ppt_y': (drawing.y + drawing.extY / 2) / slide.height,
    '#ppt_w': drawing.extX / slide.width,
    '#ppt_h': drawing.extY / slide.height,
  };
  const places = Array.from(step.matchAll(/<p:strVal\b[^>]*\bval="([^"]*)"/g), ([, text]) =>
    shareOfSlide(text!, known),
  );
  if (!places.every(Number.isFinite)) return [];
  return places.map((place) => (side === 0 ? [place - known['#ppt_x'], 0] : [0, place - known['#ppt_y']]));
}

/** What an effect does to drawings besides showing and hiding them. `start` is when the effect begins. */
export function motionsOf(
  effect: string,
  start: number,
  slide: Size,
  find: (number: number) => CGraphicObjectBase | undefined,
): Motion[] {
  return Array.from(effect.matchAll(steps), ([, kind, own = '', inner = '']) => {
    const number = numberIn(inner, 'spid') ?? -1;
    const drawing = find(number);
    const ways: Readonly<Record<string, () => Place[]>> = {
      animMotion: () => pointsOfWay(/\bpath="([^"]*)"/.exec(own)?.[1] ?? ''),
      anim: () => (drawing ? wayOfSide(inner, drawing, slide) : []),
    };
    const timing = /<p:cTn\b[^>]*>/.exec(inner)?.[0] ?? '';
    const size = /<p:(?:by|to)\b[^>]*>/.exec(inner)?.[0] ?? '';
    const grow = (name: string): number => (kind === 'animScale' ? (numberIn(size, name) ?? 100_000) / 100_000 : 1);
    return {
      drawing: number,
      start: start + (numberIn(/<p:cond\b[^>]*>/.exec(inner)?.[0] ?? '', 'delay') ?? 0),
      duration: Math.max(1, numberIn(timing, 'dur') ?? 1),
      isReturning: /\bautoRev="(?:1|true)"/.test(timing),
      way: ways[kind!]?.() ?? [],
      isPassing: kind === 'anim',
      turn: kind === 'animRot' ? (numberIn(own, 'by') ?? 0) / 60_000 : 0,
      growth: [grow('x'), grow('y')],
    };
  });
}

export const endOf = ({ start, duration, isReturning }: Motion): number => start + duration * (isReturning ? 2 : 1);

/** How much of a motion there is at a time: from 0 to 1, and back to 0 if it returns. */
function shareAt({ start, duration, isReturning }: Motion, time: number): number {
  const share = Math.max(0, (time - start) / duration);
  if (isReturning) return Math.max(0, share > 1 ? 2 - share : share);
  return Math.min(1, share);
}

/** The point at a share of a way's length. */
function placeOn(way: readonly Place[], share: number): Place {
  const lengths = way.slice(1).map(([x, y], index) => Math.hypot(x - way[index]![0], y - way[index]![1]));
  let left = share * lengths.reduce((sum, one) => sum + one, 0);
  for (const [index, length] of lengths.entries()) {
    const [from, to] = [way[index]!, way[index + 1]!];
    const part = length > 0 ? Math.min(1, left / length) : 1;
    if (left <= length) return [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part];
    left -= length;
  }
  return way.at(-1) ?? [0, 0];
}

/** Where motions have brought a drawing: a transform of the slide, on which it is drawn as if it had never moved. */
export function poseAt(
  drawing: CGraphicObjectBase,
  slide: Size,
  motions: readonly (readonly [motion: Motion, time: number])[],
): CMatrix {
  let [dx, dy, turn, across, down] = [0, 0, 0, 1, 1];
  for (const [motion, time] of motions) {
    if (motion.isPassing && time >= endOf(motion)) continue;
    const share = shareAt(motion, time);
    if (motion.way.length) {
      const [x, y] = placeOn(motion.way, share);
      dx += x * slide.width;
      dy += y * slide.height;
    }
    turn += (motion.turn * share * Math.PI) / 180;
    across *= 1 + (motion.growth[0] - 1) * share;
    down *= 1 + (motion.growth[1] - 1) * share;
  }
  const [x, y] = [drawing.x + drawing.extX / 2, drawing.y + drawing.extY / 2];
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  const pose = new CMatrix();
  pose.SetValues(across * cos, across * sin, -down * sin, down * cos, 0, 0);
  pose.tx = x + dx - pose.sx * x - pose.shx * y;
  pose.ty = y + dy - pose.shy * x - pose.sy * y;
  return pose;
}
