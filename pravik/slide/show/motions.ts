import { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { lengthOf, type Repeats, repeatsOf, repeatsOfEffect, roundOf } from '../timing/EffectSequences.ts';
import { type Curtain, curtainOf } from './curtains.ts';
import type { Pace } from './paces.ts';
import { type Frame, frameOf, type ParagraphRange, rangeIn } from './showParts.ts';
import { type Tint, tintOf } from './tints.ts';

// What takes its time in a show: drawings and paragraphs that move, turn, grow, come bit by bit or take another color.

type Place = readonly [x: number, y: number];
interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Motion {
  /** The number of the drawing. */
  readonly drawing: number;
  /** Null for all of the drawing. */
  readonly paragraphs: ParagraphRange | null;
  /** Without the text, which comes by itself. */
  readonly isGround: boolean;
  /** Milliseconds from the click until its effect begins. */
  readonly start: number;
  /** Milliseconds from there until it moves itself. */
  readonly delay: number;
  /** Of one way there. */
  readonly duration: number;
  readonly repeats: Repeats;
  /** The whole effect, with what else belongs to it. */
  readonly effect: { readonly duration: number; readonly repeats: Repeats };
  readonly isEndedByClick: boolean;
  /** A way in shares of the slide, from where the drawing stands. */
  readonly way: readonly Place[];
  /** It leads to the place of the drawing, or out of sight: nothing of it is left in the end. */
  readonly isPassing: boolean;
  /** Degrees, clockwise, from where to where. */
  readonly turn: Place;
  /** How wide and how high it is on its way, in shares of itself. */
  readonly sizes: readonly Place[];
  readonly curtain: Curtain | null;
  /** The letters of the text do it one after the other. */
  readonly pace?: Pace;
  readonly tint: Tint | null;
}

const steps = /<p:(animEffect|animClr|animMotion|animRot|animScale|anim|set)\b([^>]*)>([\s\S]*?)<\/p:\1>/g;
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

/** The values that a step gives to something of a drawing, one after the other; empty where it does not speak of that. */
function valuesOf(step: string, name: string, { x, y, extX, extY }: Frame, slide: Size): number[] {
  if (!step.includes(`<p:attrName>${name}</p:attrName>`)) return [];
  const known = {
    '#ppt_x': (x + extX / 2) / slide.width,
    '#ppt_y': (y + extY / 2) / slide.height,
    '#ppt_w': extX / slide.width,
    '#ppt_h': extY / slide.height,
  };
  const values = Array.from(step.matchAll(/<p:(?:str|flt|int)Val\b[^>]*\bval="([^"]*)"/g), ([, text]) =>
    shareOfSlide(text!, known),
  );
  return values.every(Number.isFinite) ? values : [];
}

/** What a step changes from value to value, as flying in does with the place and zooming with the size. */
function changesOfValues(step: string, frame: Frame, slide: Size): Pick<Motion, 'way' | 'turn' | 'sizes'> {
  const of = (name: string): number[] => valuesOf(step, name, frame, slide);
  const { x, y, extX, extY } = frame;
  const [across, down] = [(x + extX / 2) / slide.width, (y + extY / 2) / slide.height];
  const turns = of('style.rotation');
  return {
    way: [...of('ppt_x').map((at): Place => [at - across, 0]), ...of('ppt_y').map((at): Place => [0, at - down])],
    turn: [turns[0] ?? 0, turns.at(-1) ?? 0],
    sizes: [
      ...of('ppt_w').map((width): Place => [(width * slide.width) / (extX || 1), 1]),
      ...of('ppt_h').map((height): Place => [1, (height * slide.height) / (extY || 1)]),
    ],
  };
}

/** What an effect does to drawings besides showing and hiding them. `start` is when the effect begins. */
export function motionsOf(
  effect: string,
  start: number,
  slide: Size,
  find: (number: number) => CGraphicObjectBase | undefined,
): Motion[] {
  return Array.from(effect.matchAll(steps)).flatMap(([step, kind, own = '', inner = '']) => {
    const number = numberIn(inner, 'spid') ?? -1;
    const drawing = find(number);
    if (!drawing) return [];
    const paragraphs = rangeIn(inner);
    const values = kind === 'anim' ? changesOfValues(inner, frameOf(drawing, paragraphs), slide) : null;
    const timing = /<p:cTn\b[^>]*>/.exec(inner)?.[0] ?? '';
    const size = /<p:(?:by|to)\b[^>]*>/.exec(inner)?.[0] ?? '';
    const grown = (name: string): number => (numberIn(size, name) ?? 100_000) / 100_000;
    const delay = numberIn(/<p:cond\b[^>]*>/.exec(inner)?.[0] ?? '', 'delay') ?? 0;
    const duration = Math.max(1, numberIn(timing, 'dur') ?? 1);
    const repeats = repeatsOf(timing);
    const round = Math.max(roundOf(effect), delay + lengthOf(duration, repeats));
    const curtain = curtainOf(step);
    const motion: Motion = {
      drawing: number,
      paragraphs,
      isGround: inner.includes('<p:bg/>'),
      start,
      delay,
      duration,
      repeats,
      effect: { duration: round, repeats: repeatsOfEffect(effect) },
      isEndedByClick: /\bevt="onNext"/.test(effect),
      way: kind === 'animMotion' ? pointsOfWay(/\bpath="([^"]*)"/.exec(own)?.[1] ?? '') : (values?.way ?? []),
      isPassing: values !== null || (curtain !== null && curtain.rest === null),
      turn: kind === 'animRot' ? [0, (numberIn(own, 'by') ?? 0) / 60_000] : (values?.turn ?? [0, 0]),
      sizes:
        kind === 'animScale'
          ? [
              [1, 1],
              [grown('x'), grown('y')],
            ]
          : (values?.sizes ?? []),
      curtain,
      tint: kind === 'animClr' || kind === 'set' ? tintOf(inner, drawing) : null,
    };
    return isMoving(motion) || motion.curtain || motion.tint ? [motion] : [];
  });
}

/** It changes where something stands, or how large it is. */
export const isMoving = ({ way, turn, sizes }: Motion): boolean =>
  way.length > 0 || turn.some((angle) => angle !== 0) || sizes.some((size) => size.some((one) => one !== 1));

export const endOf = ({ start, effect }: Motion): number => start + lengthOf(effect.duration, effect.repeats);

/** It goes on while more of the slide comes. */
export const isLasting = (motion: Motion): boolean => !motion.isEndedByClick && !Number.isFinite(endOf(motion));

/** Where on its one way there something is that may go it several times, and back. */
function timeOnWay(way: number, repeats: Repeats, time: number): number {
  if (time <= 0) return time;
  const round = lengthOf(way, { ...repeats, count: 1 });
  const passed = Math.min(time, round * repeats.count);
  // What never ends stands in its end where nobody watches it move.
  const inRound = Number.isFinite(passed) ? passed % round || round : round;
  return inRound > way ? round - inRound : inRound;
}

/** How much of a motion there is at a time: from 0 to 1, and back to 0 if it returns. */
export function shareAt({ start, delay, duration, repeats, effect }: Motion, time: number): number {
  const inEffect = timeOnWay(effect.duration, effect.repeats, time - start);
  return Math.min(1, Math.max(0, timeOnWay(duration, repeats, inEffect - delay) / duration));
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

/** Where motions have brought something: a transform of the slide, on which it is drawn as if it had never moved. */
export function poseAt(
  { x: left, y: top, extX, extY }: Frame,
  slide: Size,
  motions: readonly (readonly [motion: Motion, time: number])[],
): CMatrix {
  let [dx, dy, angle, across, down] = [0, 0, 0, 1, 1];
  for (const [motion, time] of motions) {
    if (motion.isPassing && time >= endOf(motion)) continue;
    const share = shareAt(motion, time);
    if (motion.way.length) {
      const [x, y] = placeOn(motion.way, share);
      dx += x * slide.width;
      dy += y * slide.height;
    }
    const [from, to] = motion.turn;
    angle += ((from + (to - from) * share) * Math.PI) / 180;
    if (motion.sizes.length) {
      const [width, height] = placeOn(motion.sizes, share);
      across *= width;
      down *= height;
    }
  }
  const [x, y] = [left + extX / 2, top + extY / 2];
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const pose = new CMatrix();
  pose.SetValues(across * cos, across * sin, -down * sin, down * cos, 0, 0);
  pose.tx = x + dx - pose.sx * x - pose.shx * y;
  pose.ty = y + dy - pose.shy * x - pose.sy * y;
  return pose;
}
