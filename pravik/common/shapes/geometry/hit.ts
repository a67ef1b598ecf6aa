import type { PathTracer } from './painter.ts';

/** What hit tests need of a canvas context: they build a path on it and ask whether a point lies inside. */
export interface HitCanvas {
  beginPath(): void;
  moveTo(x: number, y: number): void;
  lineTo(x: number, y: number): void;
  quadraticCurveTo(x1: number, y1: number, x2: number, y2: number): void;
  bezierCurveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void;
  closePath(): void;
  isPointInPath(x: number, y: number): boolean;
}

/** Whether a point lies within a path that is traced on the canvas. */
export function isInPath(canvas: HitCanvas, x: number, y: number, trace: (tracer: PathTracer) => void): boolean {
  canvas.beginPath();
  trace({
    _m: (toX, toY) => canvas.moveTo(toX, toY),
    _l: (toX, toY) => canvas.lineTo(toX, toY),
    _c2: (x1, y1, x2, y2) => canvas.quadraticCurveTo(x1, y1, x2, y2),
    _c: (x1, y1, x2, y2, x3, y3) => canvas.bezierCurveTo(x1, y1, x2, y2, x3, y3),
    _z: () => canvas.closePath(),
  });
  return canvas.isPointInPath(x, y);
}

/** How near a point must be to a line to touch it, in millimetres. */
export let DIST_HIT_IN_LINE = 1.5;

/** Runs one test with another reach, such as that of a thick line. */
export function withHitDistance<Result>(distance: number, test: () => Result): Result {
  const usual = DIST_HIT_IN_LINE;
  DIST_HIT_IN_LINE = distance;
  try {
    return test();
  } finally {
    DIST_HIT_IN_LINE = usual;
  }
}

function distanceToSegment(px: number, py: number, x1: number, y1: number, x2: number, y2: number): number {
  const dx = x2 - x1;
  const dy = y2 - y1;
  const length = dx * dx + dy * dy;
  const along = length === 0 ? 0 : Math.min(1, Math.max(0, ((px - x1) * dx + (py - y1) * dy) / length));
  return Math.hypot(px - x1 - along * dx, py - y1 - along * dy);
}

/** Whether a point touches a segment. */
export const HitInLine = (
  _canvas: HitCanvas | null,
  px: number,
  py: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
): boolean => distanceToSegment(px, py, x1, y1, x2, y2) <= DIST_HIT_IN_LINE;

/** Whether a point touches a cubic curve. */
export function HitInBezier4(
  canvas: HitCanvas | null,
  px: number,
  py: number,
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  x3: number,
  y3: number,
): boolean {
  // The curve lies within its control points: most curves are ruled out by their box.
  const reach = DIST_HIT_IN_LINE;
  if (px < Math.min(x0, x1, x2, x3) - reach || px > Math.max(x0, x1, x2, x3) + reach) return false;
  if (py < Math.min(y0, y1, y2, y3) - reach || py > Math.max(y0, y1, y2, y3) + reach) return false;
  const length = Math.hypot(x1 - x0, y1 - y0) + Math.hypot(x2 - x1, y2 - y1) + Math.hypot(x3 - x2, y3 - y2);
  const steps = Math.min(64, Math.max(4, Math.ceil(length / reach)));
  let fromX = x0;
  let fromY = y0;
  for (let step = 1; step <= steps; step++) {
    const t = step / steps;
    const s = 1 - t;
    const a = s * s * s;
    const b = 3 * s * s * t;
    const c = 3 * s * t * t;
    const d = t * t * t;
    const x = a * x0 + b * x1 + c * x2 + d * x3;
    const y = a * y0 + b * y1 + c * y2 + d * y3;
    if (HitInLine(canvas, px, py, fromX, fromY, x, y)) return true;
    fromX = x;
    fromY = y;
  }
  return false;
}

export const HitInBezier3 = (
  canvas: HitCanvas | null,
  px: number,
  py: number,
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
): boolean =>
  HitInBezier4(
    canvas,
    px,
    py,
    x0,
    y0,
    x0 + (2 / 3) * (x1 - x0),
    y0 + (2 / 3) * (y1 - y0),
    x2 + (2 / 3) * (x1 - x2),
    y2 + (2 / 3) * (y1 - y2),
    x2,
    y2,
  );
