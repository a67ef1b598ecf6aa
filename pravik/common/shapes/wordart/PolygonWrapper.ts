import { getLineLength, type Point, partition_bezier3, partition_bezier4 } from '../geometry/curves.ts';
import type { PathTracer } from '../geometry/painter.ts';
import type { WarpPolygon } from '../geometry/warp.ts';

/** A polyline that knows how far each of its points lies from the first, along the line. */
export class PolygonWrapper implements WarpPolygon {
  readonly oPolygon: readonly Point[];
  readonly aLength: number[] = [0];
  readonly dLen: number;
  readonly nPointsCount: number;

  constructor(polygon: readonly Point[]) {
    this.oPolygon = polygon;
    this.nPointsCount = polygon.length;
    for (let i = 1; i < polygon.length; i++)
      this.aLength.push(this.aLength[i - 1]! + getLineLength(polygon[i - 1]!, polygon[i]!));
    this.dLen = this.aLength.at(-1)!;
  }

  /** The point at a fraction of the whole length, with the edge that it lies on when that is asked for. */
  getPointOnPolygon(fraction: number, withEdge = false): Point & { oP1?: Point; oP2?: Point } {
    const { oPolygon: points, aLength } = this;
    const first = points[0]!;
    if (points.length < 2 || this.dLen === 0) return withEdge ? { ...first, oP1: first, oP2: first } : { ...first };
    const at = Math.min(1, Math.max(0, fraction)) * this.dLen;
    let [low, high] = [0, points.length - 1];
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (aLength[middle]! <= at) low = middle;
      else high = middle;
    }
    const [from, to] = [points[low]!, points[high]!];
    const share = (at - aLength[low]!) / (aLength[high]! - aLength[low]! || 1);
    const point = { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
    return withEdge ? { ...point, oP1: from, oP2: to } : point;
  }
}

/** The course of a path as a polyline whose edges are no longer than epsilon where the path is curved. */
export function polygonOf(path: { check_bounds(tracer: PathTracer): void }, epsilon: number): PolygonWrapper {
  const points: Point[] = [];
  let last: Point = { x: 0, y: 0 };
  const add = (point: Point): void => {
    // Points in one place make edges without a direction.
    if (!points.length || getLineLength(last, point) > epsilon * 1e-3) points.push(point);
    last = points.at(-1)!;
  };
  path.check_bounds({
    _m: (x, y) => add({ x, y }),
    _l: (x, y) => add({ x, y }),
    _c(x1, y1, x2, y2, x3, y3) {
      const cut = partition_bezier4(last.x, last.y, x1, y1, x2, y2, x3, y3, epsilon);
      for (let i = 3; i < cut.length; i += 4) add(cut[i]!);
    },
    _c2(x1, y1, x2, y2) {
      const cut = partition_bezier3(last.x, last.y, x1, y1, x2, y2, epsilon);
      for (let i = 2; i < cut.length; i += 3) add(cut[i]!);
    },
    _z: () => add(points[0]!),
  });
  return new PolygonWrapper(points.length ? points : [last]);
}
