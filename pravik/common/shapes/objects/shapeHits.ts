import { TYPE_KIND } from '../../base/codes/placeholders.ts';
import { methodsOf } from '../../base/methods.ts';
import { emuPerMM } from '../../base/units.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { TRACK_CIRCLE_RADIUS, TRACK_DISTANCE_ROTATE } from '../../graphics/constants.ts';
import type { Geometry, HandleHit } from '../geometry/Geometry.ts';
import { DIST_HIT_IN_LINE, withHitDistance } from '../geometry/hit.ts';
import type { CShape } from './CShape.ts';
import { canSelectDrawing, toFrame } from './objectBounds.ts';

const defaultPen = 12_700;

/** Lines that handles change. */
export interface AdjustedOutline {
  readonly geometry: Geometry;
  readonly width: number;
  readonly height: number;
  /** From there to the page. */
  readonly matrix: CMatrix;
  readonly isWarp: boolean;
}

interface AdjustmentHit extends HandleHit {
  /** The handle bends the text. */
  warp: boolean;
}
const noHandle: AdjustmentHit = { hit: false, adjPolarFlag: null, adjNum: null, warp: false };

/** Whether a point of the page lies in a rectangle that a transform has put there. */
export function HitToRect(
  x: number,
  y: number,
  inverse: CMatrix,
  left: number,
  top: number,
  width: number,
  height: number,
): boolean {
  const [px, py] = toFrame(inverse, x, y);
  return px >= left && px <= left + width && py >= top && py <= top + height;
}

/** What of a shape lies under the pointer, and where its handles are. */
export const shapeHits = methodsOf<CShape>()({
  /** What has handles that change its lines: the outline, and the curves that bent text follows. */
  getAdjustedOutlines(): AdjustedOutline[] {
    const { extX: width, extY: height, transform: matrix, txWarpStruct, recalcInfo } = this;
    if (this.isLocked('noAdjustHandles') || !canSelectDrawing(this)) return [];
    const geometry = this.getGeometry();
    const outlines: AdjustedOutline[] = geometry ? [{ geometry, width, height, matrix, isWarp: false }] : [];
    const { warpGeometry: warp } = recalcInfo;
    if (!warp || !txWarpStruct?.room || this.isTextEdited()) return outlines;
    const toPage = txWarpStruct.place.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(toPage, matrix);
    const { w, h } = txWarpStruct.room;
    return [...outlines, { geometry: warp, width: w, height: h, matrix: toPage, isWarp: true }];
  },

  /** The handle within the reach of the pointer, which is usually that of a mouse. */
  hitToAdjustment(x: number, y: number, reach = 0): AdjustmentHit {
    const distance = reach || this.convertPixToMM(TRACK_CIRCLE_RADIUS);
    for (const { geometry, matrix, isWarp } of this.getAdjustedOutlines().reverse()) {
      const inverse = global_MatrixTransformer.Invert(matrix);
      const found = inverse && geometry.hitToAdj(...toFrame(inverse, x, y), distance);
      if (found?.hit) return { ...found, warp: isWarp };
    }
    return noHandle;
  },

  hitInPath(x: number, y: number): boolean {
    const { invertTransform, pen } = this;
    if (!this.checkHitToBounds(x, y) || !invertTransform) return false;
    const geometry = this.getGeometry();
    const canvas = this.getCanvasContext();
    if (!geometry || !canvas) return this.hitInBoundingRect(x, y);
    const width = (pen?.w || defaultPen) / emuPerMM;
    return withHitDistance(pen ? Math.max(DIST_HIT_IN_LINE, width) : DIST_HIT_IN_LINE, () =>
      geometry.hitInPath(canvas, ...toFrame(invertTransform, x, y)),
    );
  },

  isFilled(): boolean {
    const isWhole = this.isTextBox() || getParaDrawing(this)?.isFrameOfClosedForm() === true;
    return isWhole || this.brush?.isVisible() === true;
  },

  hitInTextRect(x: number, y: number): boolean {
    if (this.parent?.kind === TYPE_KIND.NOTES) return true;
    if (this.checkHiddenInAnimation() || !canSelectDrawing(this)) return false;
    const isWholeRoomText = this.isEmptyPlaceholder() || (this.isPlaceholder() && this.isTextEdited());
    if (isWholeRoomText && this.hitInTextRectWord(x, y)) return true;
    // Bent text fills its room.
    if (this.txWarpStruct && !this.isTextEdited()) return this.hitInTextRectWord(x, y);
    const { invertTransformText, contentWidth, contentHeight } = this;
    if (!this.getShownText() || !invertTransformText) return false;
    return HitToRect(x, y, invertTransformText, 0, 0, contentWidth, contentHeight) && this.isTextShownAt(x, y);
  },

  /** Text that is longer than its room may be cut off there: what lies below is meant then. */
  isTextShownAt(x: number, y: number): boolean {
    const { clipRect: clip, clipTransform, transform } = this;
    if (!clip || this.isTextEdited()) return true;
    const matrix = clipTransform.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(matrix, transform);
    const inverse = global_MatrixTransformer.Invert(matrix);
    return !inverse || HitToRect(x, y, inverse, clip.x, clip.y, clip.w, clip.h);
  },

  hitToTextRect(x: number, y: number): boolean {
    return this.hitInTextRect(x, y);
  },

  /** The whole room of the text counts, not only what is written. */
  hitInTextRectWord(x: number, y: number): boolean {
    if (!canSelectDrawing(this) || !this.getShownText() || !this.invertTransform) return false;
    const { l, t, r, b } = this.getTextRect();
    return HitToRect(x, y, this.invertTransform, l, t, r - l, b - t);
  },

  /** The place of a handle of the frame: clockwise from the top left corner. */
  getHandlePosByIndex(index: number): { x: number; y: number } | undefined {
    const { extX, extY, transform } = this;
    const places: readonly (readonly [number, number])[] = [
      [0, 0],
      [extX / 2, 0],
      [extX, 0],
      [extX, extY / 2],
      [extX, extY],
      [extX / 2, extY],
      [0, extY],
      [0, extY / 2],
    ];
    const place = places[index];
    return place && { x: transform.TransformPointX(...place), y: transform.TransformPointY(...place) };
  },

  /** How far a drag of the upper handle to a point turns the shape. */
  getRotateAngle(x: number, y: number): number {
    const { extX, extY, transform, invertTransform } = this;
    if (!invertTransform) return 0;
    const center = toFrame(transform, extX / 2, extY / 2);
    const handle = toFrame(transform, extX / 2, -this.convertPixToMM(TRACK_DISTANCE_ROTATE));
    const [ux, uy] = [x - center[0], y - center[1]];
    const [wx, wy] = [handle[0] - center[0], handle[1] - center[1]];
    const angle = Math.atan2(Math.abs(ux * wy - uy * wx), ux * wx + uy * wy);
    const isRight = invertTransform.TransformPointX(x, y) > extX / 2;
    return isRight === (this.getFullFlipH() !== this.getFullFlipV()) ? -angle : angle;
  },
});
