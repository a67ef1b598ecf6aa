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

/** What surrounds several drawings; null without any. */
export function getAbsoluteRectBoundsArr(drawings: readonly Framed[]): RectBounds | null {
  const bounds = drawings.map(getAbsoluteRectBoundsObject);
  if (!bounds.length) return null;
  return {
    minX: Math.min(...bounds.map(({ minX }) => minX)),
    minY: Math.min(...bounds.map(({ minY }) => minY)),
    maxX: Math.max(...bounds.map(({ maxX }) => maxX)),
    maxY: Math.max(...bounds.map(({ maxY }) => maxY)),
  };
}
