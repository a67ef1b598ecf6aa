/*
 * Paints an outline with a fill and a line at a place that can change between draws. The
 * constructor settles the look once and computes the outline for the first size; resize computes
 * it again, and draw reads the current size and matrix. The geometry is recalculated in place, so
 * its other holders see the change too.
 */
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGBA } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import { CShapeDrawer } from '../../shapes/painter/CShapeDrawer.ts';

/** What drawings that show nothing themselves look like while they are dragged. */
export const CreatePenBrushForChartTrack = (): { brush: CUniFill; pen: CLn } =>
  ExecuteNoHistory(
    () => {
      const pen = new CLn();
      pen.setFill(CreateSolidFillRGBA(0, 0, 0, 255));
      return { brush: CreateSolidFillRGBA(255, 255, 255, 255), pen };
    },
    null,
    [],
  );

/** The preview of a drawing that is being dragged: its outline, its fill and its line in another place. */
export class OverlayObject {
  readonly brush: CUniFill | null;
  readonly pen: CLn | null;
  private readonly shapeDrawer = new CShapeDrawer();

  constructor(
    readonly geometry: Geometry | null,
    public extX: number,
    public extY: number,
    brush: CUniFill | null,
    pen: CLn | null,
    public TransformMatrix: CMatrix,
  ) {
    // One visible part is enough to keep both as given: a null brush with a visible pen stays
    // unfilled. If neither shows, both are replaced.
    const isSeen = brush?.isVisible() === true || pen?.isVisible() === true;
    const look = isSeen ? { brush, pen } : CreatePenBrushForChartTrack();
    geometry?.Recalculate(extX, extY);
    this.brush = look.brush;
    this.pen = look.pen;
  }

  /** The outline is computed for another size. */
  resize(extX: number, extY: number): void {
    // Only sizes are compared: after a changed adjust value at the same size, the caller has to
    // recalculate the geometry itself.
    if (this.extX === extX && this.extY === extY) return;
    this.extX = extX;
    this.extY = extY;
    this.geometry?.Recalculate(extX, extY);
  }

  draw(graphics: CGraphicsBase): void {
    const { geometry, shapeDrawer, brush, pen, extX, extY, TransformMatrix } = this;
    // Paired with the restore at the end, so that the matrix does not carry over to later drawing.
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    graphics.transform3(TransformMatrix);
    shapeDrawer.fromShape2({ brush, pen, extX, extY, TransformMatrix }, graphics, geometry);
    shapeDrawer.draw(geometry);
    graphics.RestoreGrState();
  }
}
