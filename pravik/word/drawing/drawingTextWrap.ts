/*
 * Gives a drawing the methods that work on its wrapping polygon: finding where lines of text must
 * make way, storing an outline drawn by hand, and telling which corner or edge lies under a point.
 * They share wrappingPolygon and do nothing where it is missing. A new outline arrives in page
 * coordinates and is made relative before it is stored, while hits are measured against
 * calculatedPoints as they are.
 */
import { WRAPPING_TYPE_THROUGH, WRAPPING_TYPE_TIGHT } from '../../common/base/codes/binary/documentDrawings.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { TRACK_CIRCLE_RADIUS } from '../../common/graphics/constants.ts';
import { type HitCanvas, HitInLine } from '../../common/shapes/geometry/hit.ts';
import type { ArrayWrapPoint, CWrapPolygon, WrappedDrawing } from './CWrapPolygon.ts';
import type { WrapBand } from './wrapBands.ts';

export const WRAP_HIT_TYPE_POINT = 0;
export const WRAP_HIT_TYPE_SECTION = 1;

/** The reach of a point where no view tells how large it is. */
const unseenRadius = 1;

/**
 * The numbers are indexes into calculatedPoints. For an edge, pointNum1 is the corner before
 * pointNum2, so the edge that closes an outline of four corners is 3 and 0.
 */
export type WrapPolygonHit =
  | { hit: false }
  | { hit: true; hitType: typeof WRAP_HIT_TYPE_POINT; pointNum: number }
  | { hit: true; hitType: typeof WRAP_HIT_TYPE_SECTION; pointNum1: number; pointNum2: number };

/** A drawing in text with its outline. */
export interface DrawingWithOutline extends WrappedDrawing {
  readonly wrappingPolygon: CWrapPolygon | null;
  Set_WrappingType(type: number): void;
  readonly drawingDocument: { readonly CanvasHitContext: HitCanvas | null; GetMMPerDot(pixels: number): number } | null;
}

/** How text goes around a drawing, and how the mouse finds its outline. */
export const drawingTextWrap = methodsOf<DrawingWithOutline>()({
  getArrayWrapIntervals(
    x0: number,
    y0: number,
    x1: number,
    y1: number,
    Y0Sp: number,
    Y1Sp: number,
    LeftField: number,
    RightField: number,
    ret: WrapBand[],
    bMathWrap?: boolean,
  ): WrapBand[] {
    const { wrappingPolygon, wrappingType } = this;
    if (!wrappingPolygon) return ret;
    const isOutline = wrappingType === WRAPPING_TYPE_THROUGH || wrappingType === WRAPPING_TYPE_TIGHT;
    // Tight and through wrapping take their vertical limits from Y0Sp and Y1Sp, the other types
    // from y0 and y1. The horizontal limits are the same for both.
    const [top, bottom] = isOutline ? [Y0Sp, Y1Sp] : [y0, y1];
    wrappingPolygon.wordGraphicObject = this;
    return wrappingPolygon.getArrayWrapIntervals(x0, top, x1, bottom, LeftField, RightField, ret, bMathWrap);
  },

  /** Text follows an outline that somebody has drawn on the page. */
  setWrapOutline(points: ArrayWrapPoint): void {
    const { wrappingPolygon: polygon, GraphicObj: object, wrappingType } = this;
    if (!polygon || !object) return;
    const [left, top] = [polygon.posX ?? 0, polygon.posY ?? 0];
    // With the polygon at 20, a point at 35 on the page becomes 15 before it is made relative to
    // the object.
    const own = points.map(({ x, y }) => ({ x: x - left, y: y - top }));
    // Text beside a frame sees nothing of the outline.
    if (wrappingType !== WRAPPING_TYPE_TIGHT && wrappingType !== WRAPPING_TYPE_THROUGH)
      this.Set_WrappingType(WRAPPING_TYPE_TIGHT);
    polygon.setEdited(true);
    polygon.setArrRelPoints(polygon.calculateAbsToRel(object, own));
    polygon.refresh();
  },

  hitToWrapPolygonPoint(x: number, y: number): WrapPolygonHit {
    const { wrappingPolygon, drawingDocument } = this;
    if (!wrappingPolygon?.arrPoints.length) return { hit: false };
    const points = wrappingPolygon.calculatedPoints;
    const radius = drawingDocument?.GetMMPerDot(TRACK_CIRCLE_RADIUS) ?? unseenRadius;
    // Corners come before edges: a point on a corner also touches the two edges that meet there.
    const pointNum = points.findIndex((point) => Math.hypot(point.x - x, point.y - y) < radius);
    if (pointNum !== -1) return { hit: true, hitType: WRAP_HIT_TYPE_POINT, pointNum };
    for (let i = 0; i < points.length; i++) {
      const before = i === 0 ? points.length - 1 : i - 1;
      const [from, to] = [points[before]!, points[i]!];
      // Two neighbouring corners on one spot make an edge without length or direction.
      if (from.x === to.x && from.y === to.y) continue;
      if (HitInLine(drawingDocument?.CanvasHitContext ?? null, x, y, from.x, from.y, to.x, to.y))
        return { hit: true, hitType: WRAP_HIT_TYPE_SECTION, pointNum1: before, pointNum2: i };
    }
    return { hit: false };
  },
});
