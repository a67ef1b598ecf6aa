import { CUniFill } from '../../format/fills/CUniFill.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CheckObjectLine, toFrame } from '../../shapes/objects/objectBounds.ts';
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

/** The frame of a drawing on its page. */
function frameOnPage(drawing: CGraphicObjectBase): DrawingFrame {
  const { x, y, ...rest } = drawing.getTransform();
  return { ...rest, x: x + (drawing.posX ?? 0), y: y + (drawing.posY ?? 0) };
}

/** Stands for a drawing while it is dragged. The drawing itself changes at the end. */
export abstract class FrameTrack {
  bIsTracked = false;
  /** The frame to be, on the page. */
  protected frame: DrawingFrame;
  private readonly previews: readonly OverlayObject[];

  constructor(readonly originalObject: CGraphicObjectBase) {
    this.frame = frameOnPage(originalObject);
    const { spTree } = originalObject as { spTree?: readonly CGraphicObjectBase[] };
    // The members of a group would each need a place of their own: its frame stands for them.
    const geometry = spTree ? null : (originalObject.getTrackGeometry()?.createDuplicate() ?? null);
    const { extX, extY, pen, transform } = originalObject;
    const brush = spTree ? null : brushOf(originalObject);
    this.previews = [new OverlayObject(geometry, extX, extY, brush, spTree ? null : pen, transform)];
  }

  protected setFrame(frame: DrawingFrame): void {
    this.frame = frame;
    this.bIsTracked = true;
    for (const preview of this.previews) {
      preview.TransformMatrix = frameMatrix(frame);
      if (preview.extX !== frame.extX || preview.extY !== frame.extY) preview.resize(frame.extX, frame.extY);
    }
  }

  draw(graphics: CGraphicsBase): void {
    if (this.bIsTracked) for (const preview of this.previews) preview.draw(graphics);
  }

  /** Writes the new frame. A track that was never moved writes nothing. */
  trackEnd(): void {
    if (!this.bIsTracked) return;
    const { originalObject: drawing, frame } = this;
    const before = frameOnPage(drawing);
    const holder = getParaDrawing(drawing);
    const xfrm = drawing.frameForSize();
    if (frame.rot !== before.rot) xfrm.setRot(frame.rot);
    if (frame.flipH !== before.flipH) xfrm.setFlipH(frame.flipH);
    if (frame.flipV !== before.flipV) xfrm.setFlipV(frame.flipV);
    if (frame.extX !== before.extX || frame.extY !== before.extY) {
      xfrm.setExtX(frame.extX);
      xfrm.setExtY(frame.extY);
      drawing.ResetParametersWithResize();
      holder?.CheckWH();
    }
    if (frame.x === before.x && frame.y === before.y) return;
    // In a document, the text says where a drawing stands.
    if (!holder) {
      xfrm.setOffX(frame.x);
      xfrm.setOffY(frame.y);
    } else if (!holder.Is_Inline()) holder.Set_XY(frame.x, frame.y, holder.Get_ParentParagraph(), holder.PageNum, true);
  }
}

export class MoveShapeImageTrack extends FrameTrack {
  track(dx: number, dy: number): void {
    const { x, y, ...rest } = frameOnPage(this.originalObject);
    this.setFrame({ ...rest, x: x + dx, y: y + dy });
  }
}

const leftHandles: readonly number[] = [0, 6, 7];
const rightHandles: readonly number[] = [2, 3, 4];
const upperHandles: readonly number[] = [0, 1, 2];
const lowerHandles: readonly number[] = [4, 5, 6];

/** How much larger a side becomes when one of its ends is dragged to a place on it. */
function factorOf(place: number, length: number, isStart: boolean, isEnd: boolean): number {
  if (length === 0 || !(isStart || isEnd)) return 1;
  return isStart ? (length - place) / length : place / length;
}

/** The factors by which a drag of a handle changes the sides of a drawing's frame; below 0 they mirror it. */
export function getResizeCoefficients(
  drawing: CGraphicObjectBase,
  numberHandle: number,
  x: number,
  y: number,
  isProportional: boolean,
): { kd1: number; kd2: number } {
  const { extX, extY, invertTransform } = drawing;
  if (!invertTransform) return { kd1: 1, kd2: 1 };
  const [px, py] = toFrame(invertTransform, x, y);
  const kd1 = factorOf(px, extX, leftHandles.includes(numberHandle), rightHandles.includes(numberHandle));
  const kd2 = factorOf(py, extY, upperHandles.includes(numberHandle), lowerHandles.includes(numberHandle));
  const isCorner = numberHandle % 2 === 0;
  if (!isCorner || !(isProportional || drawing.isLocked('noChangeAspect'))) return { kd1, kd2 };
  const factor = Math.max(Math.abs(kd1), Math.abs(kd2));
  return { kd1: factor * Math.sign(kd1 || 1), kd2: factor * Math.sign(kd2 || 1) };
}

export class ResizeTrackShapeImage extends FrameTrack {
  constructor(
    drawing: CGraphicObjectBase,
    readonly numberHandle: number,
  ) {
    super(drawing);
  }

  track(kd1: number, kd2: number, x: number, y: number): void {
    const { originalObject: drawing, numberHandle } = this;
    if (CheckObjectLine(drawing)) {
      this.moveEnd(x, y);
      return;
    }
    const { extX, extY, transform } = drawing;
    // The side or the corner across from the handle stays where it is.
    const [left, right] = leftHandles.includes(numberHandle) ? [extX * (1 - kd1), extX] : [0, extX * kd1];
    const [top, bottom] = upperHandles.includes(numberHandle) ? [extY * (1 - kd2), extY] : [0, extY * kd2];
    const [centerX, centerY] = toFrame(transform, (left + right) / 2, (top + bottom) / 2);
    const width = Math.abs(right - left);
    const height = Math.abs(bottom - top);
    const { rot, flipH, flipV } = drawing.getTransform();
    this.setFrame({
      x: centerX - width / 2,
      y: centerY - height / 2,
      extX: width,
      extY: height,
      rot,
      flipH: flipH !== right < left,
      flipV: flipV !== bottom < top,
    });
  }

  /** A line goes from one end to the other, wherever these are. */
  private moveEnd(x: number, y: number): void {
    const { extX, extY, transform } = this.originalObject;
    const isStart = this.numberHandle === 0;
    const [x0, y0] = isStart ? [x, y] : toFrame(transform, 0, 0);
    const [x1, y1] = isStart ? toFrame(transform, extX, extY) : [x, y];
    this.setFrame({
      x: Math.min(x0, x1),
      y: Math.min(y0, y1),
      extX: Math.abs(x1 - x0),
      extY: Math.abs(y1 - y0),
      rot: 0,
      flipH: x1 < x0,
      flipV: y1 < y0,
    });
  }
}

const fullTurn = 2 * Math.PI;

export class RotateTrackShapeImage extends FrameTrack {
  /** Turns the drawing by an angle, clockwise as it is seen. */
  track(angle: number, step: number): void {
    const { rot, ...rest } = frameOnPage(this.originalObject);
    const turned = rot + angle;
    const stepped = step ? Math.round(turned / step) * step : turned;
    this.setFrame({ ...rest, rot: ((stepped % fullTurn) + fullTurn) % fullTurn });
  }
}
