/*
 * Turns a row of points into a smooth curve of cubic sections. The line on screen runs through all
 * points, the floating one included, and is left open; the contour that stays uses the fixed
 * points alone and may be closed.
 */
import { type Contour, type ContourPoint, curveOf, plainPoint, sectionsOf } from '../../shapes/create/contours.ts';
import type { Point } from '../../shapes/geometry/curves.ts';
import type { PathTracer } from '../../shapes/geometry/painter.ts';
import { PointsTrack } from './pointsTrack.ts';

const moved = ({ x, y }: Point, from: Point, to: Point, share: number): Point => ({
  x: x + (to.x - from.x) * share,
  y: y + (to.y - from.y) * share,
});
const middle = (first: Point, second: Point): Point => moved(first, first, second, 0.5);

/** A curve through points: at each, it runs as the line from the point before to the one behind. */
export function curveThroughPoints(given: readonly Point[], isClosed = false): Contour {
  const points: ContourPoint[] = given.map(({ x, y }) => plainPoint(x, y));
  const count = points.length;
  if (count < 3) return { points, isClosed: false };
  // Wraps around, so that in a closed curve the first and last points are neighbours.
  const at = (index: number): ContourPoint => points[(index + count) % count]!;
  for (const [index, point] of points.entries()) {
    if (!isClosed && (index === 0 || index === count - 1)) continue;
    const [before, behind] = [at(index - 1), at(index + 1)];
    // Both handles lie on one line, which keeps the curve smooth here. With neighbours at x = 0
    // and x = 60, they stand 10 to either side of the point.
    point.before = moved(point, before, behind, -1 / 6);
    point.after = moved(point, before, behind, 1 / 6);
  }
  if (!isClosed) {
    // An end has one neighbour only, so its handle goes halfway to that neighbour's near handle,
    // which the loop must have set.
    const [first, last] = [points[0]!, points.at(-1)!];
    first.after = middle(first, points[1]!.before!);
    last.before = middle(points.at(-2)!.after!, last);
  }
  return { points, isClosed };
}

/** A curve that is drawn point by point. */
export class Spline extends PointsTrack {
  isClosed = false;

  protected trace(tracer: PathTracer): void {
    const contour = curveThroughPoints(this.arrPoint);
    tracer._m(contour.points[0]!.x, contour.points[0]!.y);
    for (const [from, to] of sectionsOf(contour)) {
      const [, first, second, { x, y }] = curveOf(from, to);
      if (contour.points.length < 3) tracer._l(x, y);
      else tracer._c(first.x, first.y, second.x, second.y, x, y);
    }
  }

  get contour(): Contour {
    return curveThroughPoints(this.fixedPoints, this.isClosed);
  }
}
