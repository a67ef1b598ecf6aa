import { CUniFill } from '../../format/fills/CUniFill.ts';
import { IsHiddenObj } from '../../format/shape/nonVisual.ts';
import { checkNormalRotate } from '../../format/shape/rotation.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import type { ConnectedFrame } from '../../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { type DrawingFrame, frameMatrix } from '../../shapes/objects/objectFrame.ts';
import { OverlayObject } from './OverlayObject.ts';

/** The brush of a picture is the picture. */
function brushOf(drawing: CGraphicObjectBase): CUniFill | null {
  const picture = drawing.getBlipFill();
  if (!picture) return drawing.brush;
  const brush = new CUniFill();
  brush.fill = picture;
  return brush;
}

/** A drawing in the frame that a drag gives it, with all of its members. */
export class FramePreview {
  readonly members: readonly FramePreview[];
  private readonly preview: OverlayObject | null;

  constructor(
    readonly drawing: CGraphicObjectBase,
    public frame: DrawingFrame,
    private readonly outer: CMatrix | null,
  ) {
    const { extX, extY, pen, transform } = drawing;
    // Hidden members go along: somebody may show them again.
    this.members =
      drawing instanceof CGroupShape
        ? drawing.spTree.map((member) => new FramePreview(member, member.getTransform(), transform))
        : [];
    const geometry = drawing.getTrackGeometry()?.createDuplicate() ?? null;
    this.preview = this.members.length
      ? null
      : new OverlayObject(geometry, extX, extY, brushOf(drawing), pen, transform);
  }

  /** From the frame to the page. */
  get matrix(): CMatrix {
    return this.matrixIn(this.outer);
  }

  private matrixIn(outer: CMatrix | null): CMatrix {
    const matrix = frameMatrix(this.frame);
    if (outer) global_MatrixTransformer.MultiplyAppend(matrix, outer);
    return matrix;
  }

  /** Gives the drawing another frame. Members keep their share of it. */
  setFrame(frame: DrawingFrame, outer = this.outer): void {
    const { extX, extY } = this.drawing;
    this.frame = frame;
    const matrix = this.matrixIn(outer);
    if (this.preview) {
      this.preview.TransformMatrix = matrix;
      this.preview.resize(frame.extX, frame.extY);
    }
    const kw = extX ? frame.extX / extX : 1;
    const kh = extY ? frame.extY / extY : 1;
    for (const member of this.members) {
      const { x, y, extX: w, extY: h, ...rest } = member.drawing.getTransform();
      // A member on its side becomes higher where its group becomes wider.
      const [width, height] = checkNormalRotate(rest.rot) ? [w * kw, h * kh] : [w * kh, h * kw];
      const own = {
        ...rest,
        x: (x + w / 2) * kw - width / 2,
        y: (y + h / 2) * kh - height / 2,
        extX: width,
        extY: height,
      };
      member.setFrame(own, matrix);
    }
  }

  /** What the drag makes of a drawing here, by its id. */
  find(id: string): ConnectedFrame | null {
    const { preview } = this;
    if (this.drawing.Id === id && preview)
      return { geometry: preview.geometry, extX: preview.extX, extY: preview.extY, matrix: preview.TransformMatrix };
    for (const member of this.members) {
      const found = member.find(id);
      if (found) return found;
    }
    return null;
  }

  draw(graphics: CGraphicsBase): void {
    this.preview?.draw(graphics);
    for (const member of this.members) if (!IsHiddenObj(member.drawing)) member.draw(graphics);
  }
}
