import { type Contour, type ContourPoint, plainPoint } from '../../shapes/create/contours.ts';
import { fitStroke } from '../../shapes/create/fitStroke.ts';
import type { PathTracer } from '../../shapes/geometry/painter.ts';
import { PointsTrack } from './pointsTrack.ts';

/** How far, in pixels, the curves that stay may stray from the stroke of the hand. */
const tolerance = 1;

/** Lines from point to point, and strokes of the hand between them. */
export class PolyLine extends PointsTrack {
  /** From the point with the first number to that with the second, the hand has drawn. */
  readonly continuousRanges: [first: number, last: number][] = [];
  isClosed = false;

  /** The last point is one of a stroke. */
  get isStroke(): boolean {
    return this.continuousRanges.at(-1)?.[1] === this.arrPoint.length - 1;
  }

  /** Takes a point of a stroke, unless it lies right beside the one before. */
  tryAddPoint(x: number, y: number): void {
    const last = this.arrPoint.at(-1);
    if (last && Math.hypot(last.x - x, last.y - y) < this.convertPixToMM(1)) return;
    const before = this.arrPoint.length - 1;
    this.addPoint(x, y);
    const range = this.continuousRanges.at(-1);
    if (range?.[1] === before) range[1] = before + 1;
    else if (before >= 0) this.continuousRanges.push([before, before + 1]);
  }

  protected trace(tracer: PathTracer): void {
    for (const [index, { x, y }] of this.arrPoint.entries())
      if (index) tracer._l(x, y);
      else tracer._m(x, y);
  }

  get contour(): Contour {
    const { fixedPoints, continuousRanges, isClosed } = this;
    const cornerAt = (index: number): ContourPoint => plainPoint(fixedPoints[index]!.x, fixedPoints[index]!.y);
    const points = [cornerAt(0)];
    const strokes = new Map(continuousRanges);
    for (let index = 0; index < fixedPoints.length - 1; ) {
      const last = strokes.get(index);
      if (last === undefined) points.push(cornerAt(++index));
      else {
        const stroke = fitStroke(fixedPoints.slice(index, last + 1), this.convertPixToMM(tolerance));
        const [first, ...rest] = stroke.points;
        points.at(-1)!.after = first!.after;
        points.push(...rest);
        index = last;
      }
    }
    return { points, isClosed };
  }
}
