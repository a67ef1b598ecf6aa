import type { Bezier4, Point } from '../geometry/curves.ts';
import { type Contour, type ContourPoint, plainPoint } from './contours.ts';

// A stroke of the hand comes as thousands of points that lie within a hair of each other, and trembles. It becomes a few
// curves: one is laid through all points from end to end by least squares, with the directions of the stroke at its ends.
// Where it strays too far, the stroke is cut at the worst place, and each part gets a curve of its own.

/** How often the places of the points on a curve are corrected before the stroke is cut. */
const corrections = 4;

const minus = (first: Point, second: Point): Point => ({ x: first.x - second.x, y: first.y - second.y });
const dot = (first: Point, second: Point): number => first.x * second.x + first.y * second.y;
const along = (point: Point, way: Point, length: number): Point => ({
  x: point.x + way.x * length,
  y: point.y + way.y * length,
});
function unit({ x, y }: Point): Point {
  const length = Math.hypot(x, y) || 1;
  return { x: x / length, y: y / length };
}

/** How much each of the four points counts at a place of a curve. */
function weights(t: number): [number, number, number, number] {
  const s = 1 - t;
  return [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
}

function pointAt(curve: Bezier4, t: number): Point {
  const shares = weights(t);
  let [x, y] = [0, 0];
  for (const [index, share] of shares.entries()) {
    x += share * curve[index]!.x;
    y += share * curve[index]!.y;
  }
  return { x, y };
}

/** Where a point lies on its way between the ends, by the length of the stroke. */
function placesOf(points: readonly Point[]): number[] {
  const places = [0];
  for (let index = 1; index < points.length; index++) {
    const { x, y } = minus(points[index]!, points[index - 1]!);
    places.push(places[index - 1]! + Math.hypot(x, y));
  }
  const length = places.at(-1) || 1;
  return places.map((place) => place / length);
}

/** The curve that leaves and arrives in given directions and comes nearest to the points. */
function nearestCurve(points: readonly Point[], places: readonly number[], start: Point, end: Point): Bezier4 {
  const [first, last] = [points[0]!, points.at(-1)!];
  let [c00, c01, c11, x0, x1] = [0, 0, 0, 0, 0];
  for (const [index, point] of points.entries()) {
    const [b0, b1, b2, b3] = weights(places[index]!);
    const a0 = { x: start.x * b1, y: start.y * b1 };
    const a1 = { x: end.x * b2, y: end.y * b2 };
    c00 += dot(a0, a0);
    c01 += dot(a0, a1);
    c11 += dot(a1, a1);
    const rest = {
      x: point.x - first.x * (b0 + b1) - last.x * (b2 + b3),
      y: point.y - first.y * (b0 + b1) - last.y * (b2 + b3),
    };
    x0 += dot(a0, rest);
    x1 += dot(a1, rest);
  }
  const determinant = c00 * c11 - c01 * c01;
  const { x, y } = minus(last, first);
  const distance = Math.hypot(x, y);
  const least = 1e-6 * distance;
  let [before, after] = determinant
    ? [(x0 * c11 - x1 * c01) / determinant, (c00 * x1 - c01 * x0) / determinant]
    : [0, 0];
  // Where the sums say nothing of use, handles of a third of the way do.
  if (!(before > least && after > least)) before = after = distance / 3;
  return [first, along(first, start, before), along(last, end, after), last];
}

/** Moves a place on the curve to where the curve is nearest to a point: one step of Newton's method. */
function correct(curve: Bezier4, point: Point, t: number): number {
  const s = 1 - t;
  const ways = [0, 1, 2].map((index) => minus(curve[index + 1]!, curve[index]!)) as [Point, Point, Point];
  const speed = (axis: 'x' | 'y'): number =>
    3 * (s * s * ways[0][axis] + 2 * s * t * ways[1][axis] + t * t * ways[2][axis]);
  const bend = (axis: 'x' | 'y'): number =>
    6 * (s * (ways[1][axis] - ways[0][axis]) + t * (ways[2][axis] - ways[1][axis]));
  const off = minus(pointAt(curve, t), point);
  const first = { x: speed('x'), y: speed('y') };
  const slope = dot(first, first) + dot(off, { x: bend('x'), y: bend('y') });
  return slope ? Math.min(1, Math.max(0, t - dot(off, first) / slope)) : t;
}

function worstOf(points: readonly Point[], places: readonly number[], curve: Bezier4): { at: number; off: number } {
  let worst = { at: points.length >> 1, off: 0 };
  for (let index = 1; index < points.length - 1; index++) {
    const { x, y } = minus(pointAt(curve, places[index]!), points[index]!);
    const off = Math.hypot(x, y);
    if (off > worst.off) worst = { at: index, off };
  }
  return worst;
}

function layCurves(points: readonly Point[], start: Point, end: Point, tolerance: number, curves: Bezier4[]): void {
  const [first, last] = [points[0]!, points.at(-1)!];
  if (points.length === 2) {
    const { x, y } = minus(last, first);
    const third = Math.hypot(x, y) / 3;
    curves.push([first, along(first, start, third), along(last, end, third), last]);
    return;
  }
  let places = placesOf(points);
  let curve = nearestCurve(points, places, start, end);
  let worst = worstOf(points, places, curve);
  for (let round = 0; round < corrections && worst.off > tolerance && worst.off < 4 * tolerance; round++) {
    places = places.map((t, index) => correct(curve, points[index]!, t));
    curve = nearestCurve(points, places, start, end);
    worst = worstOf(points, places, curve);
  }
  if (worst.off <= tolerance) {
    curves.push(curve);
    return;
  }
  const { at } = worst;
  const way = unit(minus(points[at - 1]!, points[at + 1]!));
  layCurves(points.slice(0, at + 1), start, way, tolerance, curves);
  layCurves(points.slice(at), { x: -way.x, y: -way.y }, end, tolerance, curves);
}

/** Leaves out points that lie nearer to the one before than a distance; the last one stays. */
export function thinPoints(points: readonly Point[], distance: number): Point[] {
  const thinned: Point[] = [];
  for (const point of points) {
    const last = thinned.at(-1);
    if (!last || Math.hypot(point.x - last.x, point.y - last.y) >= distance) thinned.push({ x: point.x, y: point.y });
  }
  const end = points.at(-1);
  if (end && thinned.length > 1) thinned[thinned.length - 1] = { x: end.x, y: end.y };
  return thinned;
}

/** The few curves that a stroke of the hand amounts to. They stray from it no further than the tolerance. */
export function fitStroke(points: readonly Point[], tolerance: number): Contour {
  const thinned = thinPoints(points, tolerance);
  if (thinned.length < 3) return { points: thinned.map(({ x, y }) => plainPoint(x, y)), isClosed: false };
  const curves: Bezier4[] = [];
  const start = unit(minus(thinned[1]!, thinned[0]!));
  const end = unit(minus(thinned.at(-2)!, thinned.at(-1)!));
  layCurves(thinned, start, end, tolerance, curves);
  const fitted: ContourPoint[] = [plainPoint(thinned[0]!.x, thinned[0]!.y)];
  for (const [, after, before, { x, y }] of curves) {
    fitted.at(-1)!.after = after;
    fitted.push({ x, y, before, after: null });
  }
  return { points: fitted, isClosed: false };
}
