/*
 * Finds the box around recorded pieces by tracing their paths; pen widths are not counted.
 */
import type { ObjectToDraw } from './ObjectToDraw.ts';

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The room that the ink of pieces takes. */
export function inkOf(pieces: readonly ObjectToDraw[]): Box | null {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  const check = (x: number, y: number): void => {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x);
    bottom = Math.max(bottom, y);
  };
  const tracer = {
    _m: check,
    _l: check,
    // A curve stays within the hull of its control points, so the box may be too large but never
    // cuts it.
    _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number) {
      check(x1, y1);
      check(x2, y2);
      check(x3, y3);
    },
    _c2(x1: number, y1: number, x2: number, y2: number) {
      check(x1, y1);
      check(x2, y2);
    },
    _z() {},
  };
  for (const { geometry } of pieces) geometry.check_bounds(tracer);
  // Null without pieces, and also for ink with no width or no height.
  return right > left && bottom > top ? { x: left, y: top, w: right - left, h: bottom - top } : null;
}
