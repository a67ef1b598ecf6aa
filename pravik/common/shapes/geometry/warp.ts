import type { Point } from './curves.ts';

/** A polyline on which a point is found by a fraction of its length. */
export interface WarpPolygon {
  getPointOnPolygon(fraction: number, withEdge?: boolean): Point & { oP1?: Point; oP2?: Point };
}

/** The height of laid-out text. */
export interface TextBounds {
  min_y: number;
  max_y: number;
}

/** Maps a point of a text's box between two lines: each column runs from the upper line to the lower one. */
export function CheckPointByPaths(
  x: number,
  y: number,
  width: number,
  height: number,
  minX: number,
  minY: number,
  upper: WarpPolygon,
  lower: WarpPolygon,
): Point {
  const along = Math.min(1, Math.max(0, (x - minX) / width));
  const down = (y - minY) / height;
  const top = upper.getPointOnPolygon(along);
  const bottom = lower.getPointOnPolygon(along);
  return { x: top.x + down * (bottom.x - top.x), y: top.y + down * (bottom.y - top.y) };
}

/**
 * Maps a point of text that runs along one line. The text stands on the line, or, with `hangs`, it hangs below it.
 */
export function transformPointPolygon(
  x: number,
  y: number,
  polygon: WarpPolygon,
  hangs: boolean,
  xLimit: number,
  contentHeight: number,
  factor: number,
  bounds?: TextBounds | null,
): Point {
  const fromTop = bounds ? y - bounds.min_y : y;
  const textHeight = bounds ? bounds.max_y - bounds.min_y : contentHeight * factor;
  const distance = hangs ? fromTop : textHeight - fromTop;
  const point = polygon.getPointOnPolygon(x / xLimit, true);
  const { oP1 = point, oP2 = point } = point;
  const sign = hangs ? -1 : 1;
  const dX = sign * (oP2.x - oP1.x);
  const dY = sign * (oP2.y - oP1.y);
  const length = Math.hypot(dX, dY);
  // An edge without length has no normal: the point stays on the line.
  if (length === 0) return { x: point.x, y: point.y };
  return { x: point.x + (distance * dY) / length, y: point.y - (distance * dX) / length };
}
