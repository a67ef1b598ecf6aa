import { TYPE_KIND } from '../../base/codes/placeholders.ts';
import { methodsOf } from '../../base/methods.ts';
import { emuPerMM } from '../../base/units.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { CSlideBoundsChecker } from '../../graphics/CSlideBoundsChecker.ts';
import { TRACK_DISTANCE_ROTATE } from '../../graphics/constants.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { HitCanvas } from '../geometry/hit.ts';
import { HitInLine } from '../geometry/hit.ts';
import type { PathTracer } from '../geometry/painter.ts';
import { CGraphicBounds } from './CGraphicBounds.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

/** A drawing can be hit this much beside what it paints. */
const slack = 3;

/** Whether the user may select a drawing at all. */
export const canSelectDrawing = (drawing: CGraphicObjectBase): boolean =>
  !drawing.isLocked('noSelect') && drawing.getCNvProps()?.isHidden !== true;

const linePreset = /^(line|straightConnector1|(bent|curved)Connector\d)$/;

/** Whether a drawing is nothing but a line: it has ends, and no frame. */
export const CheckObjectLine = (drawing: CGraphicObjectBase): boolean =>
  linePreset.test(drawing.getGeometry()?.preset ?? '');

/** A point in the frame of a drawing. */
export const toFrame = (matrix: CMatrix, x: number, y: number): [x: number, y: number] => [
  matrix.TransformPointX(x, y),
  matrix.TransformPointY(x, y),
];

/** The room that a drawing takes, and whether a point touches it. */
export const objectBounds = methodsOf<CGraphicObjectBase>()({
  getGeometry(): Geometry | null {
    return this.calcGeometry ?? this.spPr?.geometry ?? null;
  },

  getTrackGeometry(): Geometry | null {
    return this.getGeometry();
  },

  /** The outline that the drawing has itself, or else the nearest placeholder, computed for the size. */
  recalculateGeometry(): void {
    this.calcGeometry = this.spPr?.geometry ?? this.inheritedGeometry();
    this.calcGeometry?.Recalculate(this.extX, this.extY);
  },

  /** Traces what the drawing paints, in its own frame. */
  check_bounds(tracer: PathTracer): void {
    const geometry = this.getGeometry();
    if (geometry && !geometry.isEmpty()) geometry.check_bounds(tracer);
    else this.traceFrame(tracer);
  },

  traceFrame(tracer: PathTracer): void {
    const { extX, extY } = this;
    tracer._m(0, 0);
    tracer._l(extX, 0);
    tracer._l(extX, extY);
    tracer._l(0, extY);
    tracer._z();
  },

  /** The box of the drawing under a transform: its frame, unless its outline is known to leave that. */
  getGeometryBounds(transform: CMatrix): CGraphicBounds {
    const checker = new CSlideBoundsChecker();
    checker.transform3(transform);
    const geometry = this.getGeometry();
    if (!geometry || geometry.isEmpty() || !checker.IsShapeNeedBounds(geometry.preset)) this.traceFrame(checker);
    else geometry.check_bounds(checker);
    return boundsOf(checker);
  },

  recalculateBounds(): void {
    const checker = new CSlideBoundsChecker();
    checker.transform3(this.localTransform);
    this.check_bounds(checker);
    this.bounds = boundsOf(checker);
    if (this.pen?.isVisible()) this.bounds.widen(this.pen.getWidthMM() / 2);
  },

  /** What must be painted again when the drawing changes; for the morph of slides only what it paints. */
  getBoundsByDrawing(isMorph = false): CGraphicBounds {
    const bounds = this.bounds.copy();
    for (const thrown of [this.shdwSp, this.reflectionSp]) {
      if (!thrown) continue;
      thrown.recalculateBounds();
      bounds.checkByOther(thrown.bounds);
    }
    bounds.widen((this.effects?.glow?.rad ?? 0) / emuPerMM);
    bounds.widen(isMorph ? (this.pen?.getWidthMM() ?? 0) / 2 : slack);
    return bounds;
  },

  /** Adds the corners and the centre of the frame to the places at which others snap. */
  calculateSnapArrays(snapArrayX: number[], snapArrayY: number[], given?: CMatrix | null): void {
    const { extX, extY } = this;
    const transform = given ?? this.transform;
    for (const [x, y] of [
      [0, 0],
      [extX, 0],
      [extX / 2, extY / 2],
      [extX, extY],
      [0, extY],
    ] as const) {
      snapArrayX.push(transform.TransformPointX(x, y));
      snapArrayY.push(transform.TransformPointY(x, y));
    }
  },

  /** Where outlines are tested for hits. */
  getCanvasContext(): HitCanvas | null {
    return this.getDrawingDocument()?.CanvasHitContext ?? null;
  },

  /** The coarse test that comes before every finer one. */
  checkHitToBounds(x: number, y: number): boolean {
    if (this.parent?.Get_ParentTextTransform?.()) return true;
    if (this.checkHiddenInAnimation() || !canSelectDrawing(this)) return false;
    const { posX, posY, bounds, pen } = this;
    const isPlaced = isRealNumber(posX) && isRealNumber(posY);
    const fromLeft = x - bounds.x - (isPlaced ? posX : 0);
    const fromTop = y - bounds.y - (isPlaced ? posY : 0);
    const reach = slack + (isRealNumber(pen?.w) ? pen.w / emuPerMM : 0);
    if (fromLeft < -reach || fromLeft > bounds.w + reach || fromTop < -reach || fromTop > bounds.h + reach)
      return false;
    const clip = this.getClipRect();
    return !clip || (x >= clip.x && x <= clip.x + clip.w && y >= clip.y && y <= clip.y + clip.h);
  },

  /** Whether a point touches the frame, or the stem of the handle that turns it. */
  hitInBoundingRect(x: number, y: number): boolean {
    const { extX, extY, invertTransform } = this;
    if (this.parent?.kind === TYPE_KIND.NOTES || !canSelectDrawing(this) || !invertTransform) return false;
    if (CheckObjectLine(this)) return false;
    const canvas = this.getCanvasContext();
    const point = toFrame(invertTransform, x, y);
    const touches = (x1: number, y1: number, x2: number, y2: number): boolean =>
      HitInLine(canvas, ...point, x1, y1, x2, y2);
    return (
      touches(0, 0, extX, 0) ||
      touches(extX, 0, extX, extY) ||
      touches(extX, extY, 0, extY) ||
      touches(0, extY, 0, 0) ||
      (this.canRotate() && touches(extX / 2, 0, extX / 2, -this.convertPixToMM(TRACK_DISTANCE_ROTATE)))
    );
  },

  /** Whether a point touches the outline. */
  hitInPath(x: number, y: number): boolean {
    const { invertTransform } = this;
    if (!this.checkHitToBounds(x, y) || !invertTransform) return false;
    const canvas = this.getCanvasContext();
    const geometry = this.getGeometry();
    if (!geometry || !canvas) return this.hitInBoundingRect(x, y);
    return geometry.hitInPath(canvas, ...toFrame(invertTransform, x, y));
  },

  /** Whether a point lies on what is filled. */
  hitInInnerArea(x: number, y: number): boolean {
    const { invertTransform, extX, extY } = this;
    if (!this.isFilled() || !this.checkHitToBounds(x, y) || !invertTransform) return false;
    const point = toFrame(invertTransform, x, y);
    const canvas = this.getCanvasContext();
    const geometry = this.getGeometry();
    if (geometry?.pathLst.length && canvas) return geometry.hitInInnerArea(canvas, ...point);
    return point[0] > 0 && point[0] < extX && point[1] > 0 && point[1] < extY;
  },

  isFilled(): boolean {
    return this.brush?.isVisible() === true || Boolean(this.getBlipFill());
  },

  hit(x: number, y: number): boolean {
    return this.hitInInnerArea(x, y) || this.hitInPath(x, y);
  },
});

export function boundsOf({ Bounds: { min_x, min_y, max_x, max_y } }: CSlideBoundsChecker): CGraphicBounds {
  return min_x > max_x ? new CGraphicBounds() : new CGraphicBounds(min_x, min_y, max_x, max_y);
}
