import { emuPerMM } from '../../base/units.ts';
import { type Bezier4, type Point, splitBezier4 } from '../geometry/curves.ts';
import { Geometry } from '../geometry/Geometry.ts';
import { Path } from '../geometry/Path.ts';
import type { PathTracer } from '../geometry/painter.ts';

// Outlines as people draw and bend them: points that lines or curves lead through. Lengths are millimetres.

/** So near to each other, two points are one. */
export const samePoint = 0.01;

/** A point of an outline. Where a curve comes in or goes out, a handle says how. */
export interface ContourPoint extends Point {
  before: Point | null;
  after: Point | null;
}

export interface Contour {
  readonly points: ContourPoint[];
  isClosed: boolean;
}

export const plainPoint = (x: number, y: number): ContourPoint => ({ x, y, before: null, after: null });

export const isSamePoint = (first: Point, second: Point, within = samePoint): boolean =>
  Math.hypot(first.x - second.x, first.y - second.y) <= within;

/** The contours of a path as it is computed: arcs and other curves become cubic ones. */
export function contoursOf(path: Pick<Path, 'check_bounds'>): Contour[] {
  const contours: Contour[] = [];
  let contour: Contour | null = null;
  const begin = (x: number, y: number): Contour => {
    contour = { points: [plainPoint(x, y)], isClosed: false };
    contours.push(contour);
    return contour;
  };
  /** After its end, a contour goes on from where it began. */
  const open = (): Contour => {
    if (contour && !contour.isClosed) return contour;
    const { x, y } = contour?.points[0] ?? { x: 0, y: 0 };
    return begin(x, y);
  };
  const tracer: PathTracer = {
    _m: (x, y) => void begin(x, y),
    _l: (x, y) => void open().points.push(plainPoint(x, y)),
    _c2: (x1, y1, x, y) => {
      const { x: x0, y: y0 } = open().points.at(-1)!;
      const third = (from: number, to: number): number => from + (2 / 3) * (to - from);
      tracer._c(third(x0, x1), third(y0, y1), third(x, x1), third(y, y1), x, y);
    },
    _c: (x1, y1, x2, y2, x, y) => {
      const { points } = open();
      points.at(-1)!.after = { x: x1, y: y1 };
      points.push({ x, y, before: { x: x2, y: y2 }, after: null });
    },
    _z: () => {
      const { points } = open();
      contour!.isClosed = true;
      const [first, last] = [points[0]!, points.at(-1)!];
      if (points.length < 2 || !isSamePoint(first, last)) return;
      first.before = last.before;
      points.pop();
    },
  };
  path.check_bounds(tracer);
  return contours.filter(({ points }) => points.length > 1);
}

/** The section behind each point, and where it leads; the last of an open contour has none. */
export function* sectionsOf({ points, isClosed }: Contour): Generator<[from: ContourPoint, to: ContourPoint]> {
  for (const [index, from] of points.entries()) {
    const to = points[index + 1] ?? (isClosed ? points[0] : undefined);
    if (to) yield [from, to];
  }
}

export const curveOf = (from: ContourPoint, to: ContourPoint): Bezier4 => [
  from,
  from.after ?? from,
  to.before ?? to,
  to,
];

const isLine = (from: ContourPoint, to: ContourPoint): boolean => !from.after && !to.before;

/** The box around contours. */
export function boxOf(contours: Iterable<Contour>): { x: number; y: number; width: number; height: number } {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  const take = ({ x, y }: Point): void => {
    left = Math.min(left, x);
    right = Math.max(right, x);
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
  };
  for (const contour of contours) {
    for (const point of contour.points) take(point);
    for (const [from, to] of sectionsOf(contour))
      if (!isLine(from, to)) for (const point of turnsOf(from, to)) take(point);
  }
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** Where a curve turns back, across or down. */
function* turnsOf(from: ContourPoint, to: ContourPoint): Generator<Point> {
  const curve = curveOf(from, to);
  for (const axis of ['x', 'y'] as const) {
    const [p0, p1, p2, p3] = curve.map((point) => point[axis]) as [number, number, number, number];
    const [a, b, c] = [p3 - 3 * p2 + 3 * p1 - p0, 2 * (p2 - 2 * p1 + p0), p1 - p0];
    const root = Math.sqrt(Math.max(0, b * b - 4 * a * c));
    const places = Math.abs(a) < 1e-9 ? [-c / b] : [(-b + root) / (2 * a), (-b - root) / (2 * a)];
    for (const t of places) if (t > 0 && t < 1) yield splitBezier4(curve, [t])[0]![3];
  }
}

/** Puts a point on the section behind another one: the outline stays as it is. */
export function splitSection(contour: Contour, index: number, t: number): ContourPoint {
  const { points } = contour;
  const from = points[index]!;
  const to = points[index + 1] ?? points[0]!;
  const [first, second] = splitBezier4(curveOf(from, to), [t]) as [Bezier4, Bezier4];
  const point = plainPoint(first[3].x, first[3].y);
  if (!isLine(from, to)) {
    from.after = first[1];
    point.before = first[2];
    point.after = second[1];
    to.before = second[2];
  }
  points.splice(index + 1, 0, point);
  return point;
}

/** How a path of an outline is painted. */
export type PathLook = Pick<Path, 'fill' | 'stroke' | 'extrusionOk'>;
const usualLook: PathLook = { fill: 'norm', stroke: true, extrusionOk: false };

/** Writes contours as a path that begins at a place and counts in a box of a size. */
export function pathOf(
  contours: readonly Contour[],
  box: { x: number; y: number; width: number; height: number },
  { fill, stroke, extrusionOk } = usualLook,
): Path {
  const path = new Path();
  const size = (length: number): number => Math.max(1, Math.round(length * emuPerMM));
  path.setPathW(size(box.width));
  path.setPathH(size(box.height));
  path.setFill(fill);
  path.setStroke(stroke);
  path.setExtrusionOk(extrusionOk);
  const texts = (...points: readonly Point[]): string[] =>
    points.flatMap(({ x, y }) => [x - box.x, y - box.y].map((value) => String(Math.round(value * emuPerMM))));
  for (const contour of contours) {
    path.moveTo(...(texts(contour.points[0]!) as [string, string]));
    for (const [from, to] of sectionsOf(contour)) {
      const isEnd = contour.isClosed && to === contour.points[0];
      if (!isLine(from, to))
        path.cubicBezTo(...(texts(...curveOf(from, to).slice(1)) as [string, string, string, string, string, string]));
      else if (!isEnd) path.lnTo(...(texts(to) as [string, string]));
    }
    if (contour.isClosed) path.close();
  }
  return path;
}

/** An outline of one's own, with text in all of it. */
export function geometryOf(paths: readonly Path[]): Geometry {
  const geometry = new Geometry();
  for (const path of paths) geometry.AddPath(path);
  geometry.AddRect('l', 't', 'r', 'b');
  return geometry;
}

const samples = 24;

/** The place on a curve that lies nearest to a point. */
export function nearestPlace(curve: Bezier4, { x, y }: Point): { t: number; distance: number } {
  const [p0, p1, p2, p3] = curve;
  const distanceAt = (t: number): number => {
    const s = 1 - t;
    const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
    return Math.hypot(a * p0.x + b * p1.x + c * p2.x + d * p3.x - x, a * p0.y + b * p1.y + c * p2.y + d * p3.y - y);
  };
  let best = { t: 0, distance: distanceAt(0) };
  const tryAt = (t: number): void => {
    const distance = distanceAt(t);
    if (distance < best.distance) best = { t, distance };
  };
  for (let sample = 1; sample <= samples; sample++) tryAt(sample / samples);
  for (let step = 0.5 / samples; step > 1e-4; step /= 2) {
    const { t } = best;
    tryAt(Math.max(0, t - step));
    tryAt(Math.min(1, t + step));
  }
  return best;
}
