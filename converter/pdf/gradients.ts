/*
 * Turns a gradient into the text of PDF shadings, one for the colours and, where the alphas
 * differ, a grey one for them. The stops are first brought into order from 0 to 1, then repeated
 * over the given corners if the gradient has a spread, and ordered again. Both shadings are built
 * from the same stops and coordinates, so that they line up.
 */
import type { GradientPaint, GradientStop } from '../drawing/Surface.ts';

/**
 * No turn before -50 or past 50 is written out, which bounds the number of stops.
 */
const most = 50;

/** The colours as a PDF function of the way from start to end. */
function colorFunction(stops: readonly GradientStop[], colorsOf: (stop: GradientStop) => string): string {
  const part = (from: GradientStop, to: GradientStop): string =>
    `<</FunctionType 2/Domain[0 1]/C0[${colorsOf(from)}]/C1[${colorsOf(to)}]/N 1>>`;
  if (stops.length === 2) return part(stops[0]!, stops[1]!);
  const parts = stops.slice(1).map((stop, index) => part(stops[index]!, stop));
  // Only the inner stops are bounds: stops at 0, 0.5 and 1 give two parts and the one bound 0.5.
  // Six decimals keep stops apart that differ by 1e-5.
  const bounds = stops.slice(1, -1).map(({ position }) => position.toFixed(6));
  return `<</FunctionType 3/Domain[0 1]/Functions[${parts.join('')}]/Bounds[${bounds.join(' ')}]/Encode[${parts.map(() => '0 1').join(' ')}]>>`;
}

/** Stops in rising order from 0 to 1, no two at one place. */
function orderedStops(stops: readonly GradientStop[]): GradientStop[] {
  const ordered = [...stops].sort((one, other) => one.position - other.position);
  // Of several stops at or before 0 the last one counts, and below the first at or after 1.
  // Without any stops, the result is transparent black.
  const first = ordered.findLast(({ position }) => position <= 0) ?? ordered[0] ?? { color: 0, alpha: 0 };
  const last = ordered.find(({ position }) => position >= 1) ?? ordered.at(-1) ?? first;
  const result: GradientStop[] = [{ ...first, position: 0 }];
  for (const stop of ordered) {
    // Two stops at 0.5 become 0.5 and 0.50001, which still looks like a hard edge. What reaches 1
    // is dropped here, as the last stop is added after the loop.
    const position = Math.max(stop.position, result.at(-1)!.position + 1e-5);
    if (stop.position > 0 && position < 1) result.push({ ...stop, position });
  }
  result.push({ ...last, position: 1 });
  return result;
}

/** The same gradient with its colours repeated so often that they cover a rectangle of its coordinates. */
function repeated(paint: GradientPaint, corners: readonly { x: number; y: number }[]): GradientPaint {
  const { from, to, spread, stops } = paint;
  if (!spread) return paint;
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const square = dx * dx + dy * dy;
  const size = Math.abs(to.r - from.r);
  const isLinear = paint.kind === 'linear';
  if (isLinear ? square === 0 : size === 0) return paint;
  // Places are counted in turns: for a linear gradient, 0 is at from and 1 at to.
  const places = corners.map(({ x, y }) =>
    isLinear ? ((x - from.x) * dx + (y - from.y) * dy) / square : Math.hypot(x - from.x, y - from.y) / size,
  );
  const start = isLinear ? Math.max(-most, Math.floor(Math.min(...places))) : 0;
  const end = Math.min(most, Math.max(start + 1, Math.ceil(Math.max(...places))));
  const count = end - start;
  const all: GradientStop[] = [];
  for (let turn = start; turn < end; turn++) {
    // Odd turns run backwards: in turn -1 a stop at 0.25 lands at 0.75. Math.abs is needed because
    // -1 % 2 is -1.
    const isBack = spread === 'reflect' && Math.abs(turn) % 2 === 1;
    const ordered = isBack ? [...stops].reverse() : stops;
    for (const stop of ordered) {
      const place = isBack ? 1 - stop.position : stop.position;
      all.push({ ...stop, position: (turn - start + place) / count });
    }
  }
  // The ends move out with the stops, so each turn keeps its length: turns -1 to 2 of a line from
  // 0 to 10 run from -10 to 20.
  const along = (turns: number) => ({
    x: from.x + dx * turns,
    y: from.y + dy * turns,
    r: from.r + (to.r - from.r) * turns,
  });
  return { ...paint, stops: all, from: along(start), to: along(end) };
}

export interface Shading {
  colors: string;
  /** The alphas as shades of grey, where they differ. */
  alphas: string | undefined;
  /** The alpha of the whole, where it is one. */
  alpha: number;
}

const channel = (value: number): string => String(Number(((value & 255) / 255).toFixed(4)));
const rgb = ({ color }: GradientStop): string => `${channel(color >> 16)} ${channel(color >> 8)} ${channel(color)}`;

/** The PDF shadings of a gradient that covers these corners (in the gradient's coordinates). */
export function shadingOf(paint: GradientPaint, corners: readonly { x: number; y: number }[]): Shading {
  const { from, to, kind, stops } = repeated({ ...paint, stops: orderedStops(paint.stops) }, corners);
  // Where one turn ends the next begins, so repeated stops can share a place and have to be moved
  // apart again.
  const ordered = orderedStops(stops);
  const ends =
    kind === 'linear'
      ? [from.x, from.y, to.x, to.y]
      : [from.x, from.y, Math.max(0, from.r), to.x, to.y, Math.max(0, to.r)];
  const coordinates = ends.map((value) => Number(value.toFixed(5))).join(' ');
  const shading = (space: string, colorsOf: (stop: GradientStop) => string): string =>
    `<</ShadingType ${kind === 'linear' ? 2 : 3}/ColorSpace/${space}/Coords[${coordinates}]/Extend[true true]` +
    `/Function${colorFunction(ordered, colorsOf)}>>`;
  const alpha = ordered[0]!.alpha;
  const isEven = ordered.every((stop) => Math.abs(stop.alpha - alpha) < 0.002);
  return {
    colors: shading('DeviceRGB', rgb),
    alphas: isEven ? undefined : shading('DeviceGray', (stop) => String(Number(stop.alpha.toFixed(4)))),
    alpha: isEven ? alpha : 1,
  };
}
