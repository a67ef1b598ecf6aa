import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import type { Path2 } from '../geometry/Path2.ts';
import type { PathPainter, PathTracer } from '../geometry/painter.ts';
import { CShapeDrawer } from '../painter/CShapeDrawer.ts';

/** Paths that were recorded: an outline without guides, handles or a text of its own. */
export class RecordedGeometry {
  readonly preset = null;

  constructor(public pathLst: Path2[] = []) {}

  isEmpty(): boolean {
    return this.pathLst.every((path) => path.isEmpty());
  }

  draw(painter: PathPainter): void {
    for (const path of this.pathLst) path.draw(painter);
  }

  check_bounds(tracer: PathTracer): void {
    for (const path of this.pathLst) path.check_bounds(tracer);
  }
}

/** A piece of recorded text: letters, or a band under, through or behind them, with fill and line. */
export class ObjectToDraw {
  readonly TransformMatrix: CMatrix;
  /** The text elements of the spaces behind the piece. */
  SpaceTextElements: object[] = [];
  charIndex = 0;

  constructor(
    public brush: CUniFill | null,
    public pen: CLn | null,
    public extX: number,
    public extY: number,
    public geometry: RecordedGeometry,
    public transform = new CMatrix(),
    /** The run element that the piece stands for. */
    readonly TextElement: object | null = null,
    readonly isBulletSymbol = false,
  ) {
    this.TransformMatrix = transform;
  }

  /** Paints the piece, in the place that the matrix gives its text. */
  draw(graphics: CGraphicsBase, matrix?: CMatrix | null, theme?: CTheme | null, colorMap?: ClrMap | null): void {
    if (this.geometry.isEmpty()) return;
    const transform = matrix ?? this.transform;
    if (theme && colorMap) {
      this.brush?.check(theme, colorMap);
      this.pen?.Fill?.check(theme, colorMap);
    }
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    graphics.transform3(transform);
    const { brush, pen, extX, extY, geometry } = this;
    const painter = new CShapeDrawer();
    painter.fromShape2({ brush, pen, extX, extY, TransformMatrix: transform }, graphics, geometry);
    if (graphics.isBoundsChecker()) painter.bIsNoFillAttack = false;
    painter.bIsNoSmartAttack = true;
    painter.draw(geometry);
    graphics.RestoreGrState();
  }
}
