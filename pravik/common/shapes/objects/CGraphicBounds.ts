/*
 * Keeps a rectangle as four edges together with the position and size derived from them. Changes
 * to the box go through reset, which ends in checkWH, so both forms agree as long as nobody
 * assigns an edge directly. The box can grow, be tested against another and be carried through a
 * matrix, and it can paint a fill of its own size.
 */
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import { CShapeDrawer } from '../painter/CShapeDrawer.ts';

/** The box around what a drawing paints. */
export class CGraphicBounds {
  l = 0;
  t = 0;
  r = 0;
  b = 0;
  x = 0;
  y = 0;
  w = 0;
  h = 0;

  constructor(l = 0, t = 0, r = 0, b = 0) {
    this.reset(l, t, r, b);
  }

  /** Brings the place and the size into line with the edges. */
  checkWH(): void {
    this.x = this.l;
    this.y = this.t;
    this.w = this.r - this.l;
    this.h = this.b - this.t;
  }

  /**
   * With edges 10, 20, 40, 30 the place becomes 10, 20 and the size 30 by 10.
   */
  reset(l: number, t: number, r: number, b: number): void {
    this.l = l;
    this.t = t;
    this.r = r;
    this.b = b;
    this.checkWH();
  }

  fromOther({ l, t, r, b }: CGraphicBounds): void {
    this.reset(l, t, r, b);
  }

  copy(): CGraphicBounds {
    return new CGraphicBounds(this.l, this.t, this.r, this.b);
  }

  /** Moves every edge out. */
  widen(distance: number): void {
    this.reset(this.l - distance, this.t - distance, this.r + distance, this.b + distance);
  }

  /** Grows until the other box fits as well. */
  checkByOther({ l, t, r, b }: CGraphicBounds): void {
    this.reset(Math.min(this.l, l), Math.min(this.t, t), Math.max(this.r, r), Math.max(this.b, b));
  }

  /**
   * Boxes that merely touch count as intersecting, since the comparisons include equality.
   */
  isIntersect(l: number, t: number, r: number, b: number): boolean {
    return l <= this.r && r >= this.l && t <= this.b && b >= this.t;
  }

  /**
   * All four corners are needed because a rotation can make any of them the outermost: a 4 by 2
   * box turned by 90 degrees becomes 2 by 4. Without a matrix the box stays as it is.
   */
  transform(matrix?: CMatrix | null): void {
    if (!matrix) return;
    const { l, t, r, b } = this;
    const corners = [
      [l, t],
      [r, t],
      [l, b],
      [r, b],
    ] as const;
    const xs = corners.map(([x, y]) => matrix.TransformPointX(x, y));
    const ys = corners.map(([x, y]) => matrix.TransformPointY(x, y));
    this.reset(Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys));
  }

  /** Paints a fill over a rectangle of the box's size at the renderer's origin. */
  drawFillTexture(graphics: CGraphicsBase, fill: CUniFill): void {
    const { w, h } = this;
    // The rectangle serves this one painting, so building it must leave nothing to undo.
    const geometry = ExecuteNoHistory(CreateGeometry, undefined, ['rect']);
    geometry.Recalculate(w, h);
    const TransformMatrix = new CMatrix();
    graphics.SaveGrState();
    graphics.transform3(TransformMatrix);
    const painter = new CShapeDrawer();
    painter.fromShape2({ brush: fill, pen: null, extX: w, extY: h, TransformMatrix }, graphics, geometry);
    painter.draw(geometry);
    graphics.RestoreGrState();
  }
}
