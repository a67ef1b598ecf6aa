import { GradPathKind } from '../../base/codes/drawing.ts';
import type { CGradFill, CGs } from '../../format/fills/fillKinds.ts';
import { type CMatrix, GradientGetAngleNoRotate } from '../../graphics/CMatrix.ts';
import type { BrushGradient, GradientPoints } from '../../graphics/types.ts';

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The ends of a linear gradient that covers a box at an angle. */
export function linearPoints(box: Box, angle: number, isScaled: boolean): GradientPoints {
  const radians = (angle / 60_000 / 180) * Math.PI;
  let dx = Math.cos(radians);
  let dy = Math.sin(radians);
  if (isScaled && box.w > 0 && box.h > 0) {
    // The angle belongs to a square that was stretched to the box: at 45 degrees the colours run corner to corner.
    const length = Math.hypot(dx * box.h, dy * box.w);
    [dx, dy] = [(dx * box.h) / length, (dy * box.w) / length];
  }
  const half = (Math.abs(box.w * dx) + Math.abs(box.h * dy)) / 2;
  const cx = box.x + box.w / 2;
  const cy = box.y + box.h / 2;
  return { x0: cx - dx * half, y0: cy - dy * half, x1: cx + dx * half, y1: cy + dy * half };
}

/** The inner rectangle of a path gradient, where its first colour lies. */
export function innerBox(gradient: CGradFill, { x, y, w, h }: Box): Box {
  const { l, t, r, b } = gradient.path?.rect ?? {};
  const left = Math.min(l ?? 50, 100);
  const top = Math.min(t ?? 50, 100);
  const right = Math.max(r ?? 50, left);
  const bottom = Math.max(b ?? 50, top);
  return {
    x: x + (left * w) / 100,
    y: y + (top * h) / 100,
    w: ((right - left) * w) / 100,
    h: ((bottom - top) * h) / 100,
  };
}

/** One brush and the part of the shape that it fills; without a part, all of it. */
export interface GradientPart {
  points: GradientPoints;
  corners?: readonly (readonly [x: number, y: number])[];
}

/**
 * A gradient as brushes that renderers have: along a line, between two circles, or, for one that runs to the sides of a
 * rectangle, one along a line for each side.
 */
export function gradientParts(
  gradient: CGradFill,
  box: Box,
  transform: CMatrix | null,
  isOpaque = true,
): GradientPart[] {
  const { path, lin } = gradient;
  if (!path) {
    const own = lin?.angle ?? 5_400_000;
    const angle = gradient.rotateWithShape === false && transform ? GradientGetAngleNoRotate(own, transform) : own;
    return [{ points: linearPoints(box, angle, lin?.scale ?? false) }];
  }
  const inner = innerBox(gradient, box);
  const right = box.x + box.w;
  const bottom = box.y + box.h;
  const cx = inner.x + inner.w / 2;
  const cy = inner.y + inner.h / 2;
  if ((path.path ?? GradPathKind.circle) === GradPathKind.circle) {
    const r1 = Math.hypot(Math.max(cx - box.x, right - cx), Math.max(cy - box.y, bottom - cy));
    return [{ points: { x0: cx, y0: cy, x1: cx, y1: cy, r0: 0, r1 } }];
  }
  const innerRight = inner.x + inner.w;
  const innerBottom = inner.y + inner.h;
  const side = (x0: number, y0: number, x1: number, y1: number, corners: GradientPart['corners']): GradientPart => ({
    points: { x0, y0, x1, y1 },
    corners,
  });
  // Opaque parts above and below reach under those beside them: where two only met, a seam would show.
  const under = (edge: number, innerEdge: number): GradientPart['corners'] => [
    [box.x, edge],
    [right, edge],
    isOpaque ? [right, cy] : [innerRight, innerEdge],
    isOpaque ? [box.x, cy] : [inner.x, innerEdge],
  ];
  // Opaque parts lie on a ground of the first colour. Beside others, the middle is a part of its own: it ends where its
  // gradient begins.
  const middle = side(innerRight, cy, innerRight + 1, cy, [
    [inner.x, inner.y],
    [innerRight, inner.y],
    [innerRight, innerBottom],
    [inner.x, innerBottom],
  ]);
  return [
    ...(!isOpaque && inner.w > 0 && inner.h > 0 ? [middle] : []),
    side(cx, inner.y, cx, box.y, under(box.y, inner.y)),
    side(cx, innerBottom, cx, bottom, under(bottom, innerBottom)),
    side(inner.x, cy, box.x, cy, [
      [box.x, box.y],
      [box.x, bottom],
      [inner.x, innerBottom],
      [inner.x, inner.y],
    ]),
    side(innerRight, cy, right, cy, [
      [right, box.y],
      [right, bottom],
      [innerRight, innerBottom],
      [innerRight, inner.y],
    ]),
  ].filter(({ points }) => points.x0 !== points.x1 || points.y0 !== points.y1);
}

/** The stops as renderers take them: in rising order, and never without a colour. */
export function brushGradient(gradient: CGradFill, opacity: number): BrushGradient {
  const colors = [...gradient.colors]
    .filter((stop): stop is CGs & { color: NonNullable<CGs['color']> } => Boolean(stop.color))
    .sort((first, second) => first.pos - second.pos)
    .map(({ pos, color: { RGBA } }) => ({
      pos,
      color: { RGBA: { R: RGBA.R, G: RGBA.G, B: RGBA.B, A: (RGBA.A * opacity) / 255 } },
    }));
  return { colors };
}
