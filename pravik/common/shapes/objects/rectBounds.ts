import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { toFrame } from './objectBounds.ts';

/** What a frame takes of the page, in millimetres. */
export interface RectBounds {
  readonly minX: number;
  readonly minY: number;
  readonly maxX: number;
  readonly maxY: number;
}

type Framed = Pick<CGraphicObjectBase, 'transform' | 'extX' | 'extY'>;

/** The box around the turned frame of a drawing. */
export function getAbsoluteRectBoundsObject({ transform, extX, extY }: Framed): RectBounds {
  const corners = [
    toFrame(transform, 0, 0),
    toFrame(transform, extX, 0),
    toFrame(transform, extX, extY),
    toFrame(transform, 0, extY),
  ];
  const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
  return { minX: Math.min(...xs), minY: Math.min(...ys), maxX: Math.max(...xs), maxY: Math.max(...ys) };
}

/** The boxes of several drawings, in their order; what surrounds them all; and the sums of their widths and heights. */
export interface JoinedBounds extends RectBounds {
  readonly arrBounds: readonly RectBounds[];
  readonly summWidth: number;
  readonly summHeight: number;
}

/** Null without any drawings. */
export function getAbsoluteRectBoundsArr(drawings: readonly Framed[]): JoinedBounds | null {
  const arrBounds = drawings.map(getAbsoluteRectBoundsObject);
  if (!arrBounds.length) return null;
  return {
    arrBounds,
    minX: Math.min(...arrBounds.map(({ minX }) => minX)),
    minY: Math.min(...arrBounds.map(({ minY }) => minY)),
    maxX: Math.max(...arrBounds.map(({ maxX }) => maxX)),
    maxY: Math.max(...arrBounds.map(({ maxY }) => maxY)),
    summWidth: arrBounds.reduce((sum, { minX, maxX }) => sum + maxX - minX, 0),
    summHeight: arrBounds.reduce((sum, { minY, maxY }) => sum + maxY - minY, 0),
  };
}
