import type { CLn } from '../../format/lines/CLn.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { boxOf, type Contour, geometryOf, pathOf } from '../../shapes/create/contours.ts';
import { createFreeform } from '../../shapes/create/createShape.ts';
import type { Point } from '../../shapes/geometry/curves.ts';
import type { PathPainter, PathTracer } from '../../shapes/geometry/painter.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { CShapeDrawer } from '../../shapes/painter/CShapeDrawer.ts';
import type { DrawingSurface } from '../DrawingSurface.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { NewDrawingTrack } from './NewDrawingTrack.ts';

/** Who comes back to the start within so many pixels closes the line. */
const closingReach = 8;
const closingReachOfFinger = 22;

/** A line that is drawn point by point. */
export abstract class PointsTrack extends NewDrawingTrack {
  readonly arrPoint: Point[] = [];
  /** The last point follows the pointer. */
  protected isFloating = false;
  private readonly shapeDrawer = new CShapeDrawer();
  private readonly look: CShape;

  constructor(
    surface: DrawingSurface,
    readonly pageIndex: number,
    /** The ink of a pen; without it, the line has the look of shapes. */
    protected readonly ink: CLn | null = null,
  ) {
    super(surface);
    const place = { x: 0, y: 0, width: 1, height: 1 };
    this.look = this.lookOf(() => createFreeform(CreateGeometry('line'), place, { isClosed: false, pen: ink }));
  }

  /** The line as it is now. */
  protected abstract trace(tracer: PathTracer): void;
  /** The line that will stay. */
  abstract get contour(): Contour;

  /** The points that the person has set. */
  get fixedPoints(): readonly Point[] {
    return this.isFloating ? this.arrPoint.slice(0, -1) : this.arrPoint;
  }

  addPoint(x: number, y: number, isTemporary = false): void {
    this.arrPoint.push({ x, y });
    this.isFloating = isTemporary;
  }

  /** The last point goes elsewhere; where there is none, one comes. */
  replaceLastPoint(x: number, y: number, isTemporary = false): void {
    this.arrPoint.pop();
    this.addPoint(x, y, isTemporary);
  }

  /** The last point is where the pointer is, until it is set. */
  followPointer(x: number, y: number): void {
    if (this.isFloating) this.replaceLastPoint(x, y, true);
    else this.addPoint(x, y, true);
  }

  dropFloatingPoint(): void {
    if (this.isFloating) this.arrPoint.pop();
    this.isFloating = false;
  }

  convertPixToMM(pixels: number): number {
    return this.look.convertPixToMM(pixels);
  }

  isNear(point: Point | undefined, x: number, y: number, isFinger: boolean): boolean {
    const reach = this.convertPixToMM(isFinger ? closingReachOfFinger : closingReach);
    return point !== undefined && Math.hypot(point.x - x, point.y - y) <= reach;
  }

  canCreateShape(): boolean {
    const { width, height } = this.box;
    return this.fixedPoints.length > 1 && Math.max(width, height) > 0;
  }

  protected get box() {
    return boxOf([this.contour]);
  }

  getShape(): CShape {
    const { contour, ink: pen, surface } = this;
    const box = boxOf([contour]);
    const { isClosed } = contour;
    const geometry = geometryOf([pathOf([contour], box)]);
    return createFreeform(geometry, box, { isClosed, pen, ...(surface.hasWordShapes && { isWord: true }) });
  }

  draw(painter: CAutoshapeTrack): void {
    if (painter.PageIndex !== this.pageIndex) return;
    // After a tap, nothing follows the finger: the first point is all that there is to see.
    if (this.arrPoint.length < 2) {
      painter.DrawEditWrapPointsPolygon(this.arrPoint, null);
      return;
    }
    const { Graphics: graphics } = painter;
    const { shapeDrawer, look, ink } = this;
    const alpha = graphics.globalAlpha;
    // Ink is wet: it looks as it will.
    if (ink) graphics.put_GlobalAlpha(true, 1);
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    const TransformMatrix = new CMatrix();
    graphics.transform3(TransformMatrix);
    const line = {
      draw: (target: PathPainter): void => {
        target._s();
        this.trace(target);
        target.drawFillStroke(false, 'none', true);
        target._e();
      },
    };
    shapeDrawer.fromShape2({ brush: null, pen: look.pen, extX: 0, extY: 0, TransformMatrix }, graphics, line);
    shapeDrawer.draw(line);
    graphics.RestoreGrState();
    graphics.put_GlobalAlpha(true, alpha);
  }
}
