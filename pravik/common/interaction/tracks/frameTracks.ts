import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CBoundsController } from '../../graphics/CBoundsController.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { CSlideBoundsChecker } from '../../graphics/CSlideBoundsChecker.ts';
import type { ConnectedFrame } from '../../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { DrawingFrame } from '../../shapes/objects/objectFrame.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import type { DrawingTrack } from './DrawingTrack.ts';
import { FramePreview } from './FramePreview.ts';

/** What the frame of a drawing counts in: its group, the text that it stands in, or else the page. */
const outerMatrix = (drawing: CGraphicObjectBase): CMatrix | null =>
  drawing.group ? drawing.group.transform : (getParaDrawing(drawing)?.Get_ParentTextTransform() ?? null);

/** The frame of a drawing as it is drawn. */
export function frameOf(drawing: CGraphicObjectBase): DrawingFrame {
  const { x, y, ...rest } = drawing.getTransform();
  return drawing.group ? { ...rest, x, y } : { ...rest, x: x + (drawing.posX ?? 0), y: y + (drawing.posY ?? 0) };
}

/** Writes the size of a group, and with it the frames of its members: from then on, both count alike. */
function writeGroup({ drawing, frame, members }: FramePreview, cx: number, cy: number): void {
  const xfrm = drawing.frameForSize();
  const width = frame.extX / cx;
  const height = frame.extY / cy;
  xfrm.setExtX(width);
  xfrm.setExtY(height);
  xfrm.setChOffX(0);
  xfrm.setChOffY(0);
  xfrm.setChExtX(width);
  xfrm.setChExtY(height);
  for (const member of members) {
    const own = member.drawing.frameForSize();
    own.setOffX(member.frame.x / cx);
    own.setOffY(member.frame.y / cy);
    if (isWrittenGroup(member.drawing)) {
      writeGroup(member, cx, cy);
      continue;
    }
    own.setExtX(member.frame.extX / cx);
    own.setExtY(member.frame.extY / cy);
    // Its items find their places in the new frame.
    if (member.drawing.isSmartArtObject()) member.drawing.ResetParametersWithResize(true);
  }
}

/** A diagram keeps its members as they are: only its own frame is saved. */
const isWrittenGroup = (drawing: CGraphicObjectBase): boolean =>
  drawing instanceof CGroupShape && !drawing.isSmartArtObject() && drawing.spTree.length > 0;

/** A drag that gives a drawing another frame. Members of groups can be dragged as well. */
export abstract class FrameTrack implements DrawingTrack {
  bIsTracked = false;
  /** The frame to be, in what the drawing stands in. */
  protected frame: DrawingFrame;
  protected readonly before: DrawingFrame;
  protected readonly preview: FramePreview;
  /** From the page into what the drawing stands in. */
  protected readonly inverse: CMatrix | null;
  private readonly outer: CMatrix | null;

  constructor(readonly originalObject: CGraphicObjectBase) {
    // Keys may come faster than the page is painted.
    (originalObject.group?.getMainGroup() ?? originalObject).recalculate();
    this.before = frameOf(originalObject);
    this.frame = this.before;
    this.outer = outerMatrix(originalObject);
    this.inverse = this.outer && global_MatrixTransformer.Invert(this.outer);
    this.preview = new FramePreview(originalObject, this.frame, this.outer);
  }

  /** From the frame to be to the page. */
  get transform(): CMatrix {
    return this.preview.matrix;
  }

  /** A point of the page in what the drawing stands in. */
  protected toOuter(x: number, y: number): [x: number, y: number] {
    return this.inverse ? toFrame(this.inverse, x, y) : [x, y];
  }

  /** A way on the page in what the drawing stands in. */
  protected wayInOuter(dx: number, dy: number): [dx: number, dy: number] {
    const [x0, y0] = this.toOuter(0, 0);
    const [x1, y1] = this.toOuter(dx, dy);
    return [x1 - x0, y1 - y0];
  }

  /** Whether what the drawing stands in is mirrored: there, it turns the other way. */
  protected get isOuterMirrored(): boolean {
    const { outer } = this;
    return outer !== null && outer.sx * outer.sy < outer.shx * outer.shy;
  }

  protected setFrame(frame: DrawingFrame): void {
    this.frame = frame;
    this.bIsTracked = true;
    this.preview.setFrame(frame);
  }

  /** What the drag has come to. */
  get newFrame(): DrawingFrame {
    return this.frame;
  }

  find(id: string): ConnectedFrame | null {
    return this.preview.find(id);
  }

  draw(painter: CAutoshapeTrack): void {
    if (this.bIsTracked) this.preview.draw(painter.Graphics);
  }

  getBounds(): CBoundsController {
    const checker = new CSlideBoundsChecker();
    this.preview.draw(checker);
    const { Bounds: bounds } = checker;
    const { extX, extY } = this.frame;
    const { transform } = this;
    for (const [x, y] of [
      [0, 0],
      [extX, 0],
      [extX, extY],
      [0, extY],
    ] as const)
      bounds.CheckPoint(...toFrame(transform, x, y));
    const scale = this.originalObject.getScaleCoefficient();
    const [centerX, centerY] = toFrame(transform, extX / 2, extY / 2);
    bounds.posX = (centerX - extX / 2) / scale;
    bounds.posY = (centerY - extY / 2) / scale;
    bounds.extX = extX / scale;
    bounds.extY = extY / scale;
    return bounds;
  }

  trackEnd(): void {
    if (!this.bIsTracked) return;
    const { originalObject: drawing, frame, before } = this;
    const { group } = drawing;
    const holder = group ? null : getParaDrawing(drawing);
    const scale = drawing.getScaleCoefficient();
    const { cx, cy } = group?.getResultScaleCoefficients() ?? { cx: scale, cy: scale };
    const xfrm = drawing.frameForSize();
    if (frame.rot !== before.rot) xfrm.setRot(frame.rot);
    if (frame.flipH !== before.flipH) xfrm.setFlipH(frame.flipH);
    if (frame.flipV !== before.flipV) xfrm.setFlipV(frame.flipV);
    if (frame.extX !== before.extX || frame.extY !== before.extY) {
      if (isWrittenGroup(drawing)) writeGroup(this.preview, cx, cy);
      else {
        xfrm.setExtX(frame.extX / cx);
        xfrm.setExtY(frame.extY / cy);
      }
      drawing.ResetParametersWithResize();
      holder?.CheckWH();
    }
    if (frame.x === before.x && frame.y === before.y) return;
    // In a document, the text says where a drawing stands.
    if (!holder) {
      xfrm.setOffX(frame.x / cx + (group?.spPr?.xfrm?.chOffX ?? 0));
      xfrm.setOffY(frame.y / cy + (group?.spPr?.xfrm?.chOffY ?? 0));
    } else if (!holder.Is_Inline()) holder.Set_XY(frame.x, frame.y, holder.Get_ParentParagraph(), holder.PageNum, true);
  }
}

export class MoveShapeImageTrack extends FrameTrack {
  /** The upper left corner of the frame to be. */
  get x(): number {
    return this.frame.x;
  }
  get y(): number {
    return this.frame.y;
  }

  track(dx: number, dy: number): void {
    const [x, y] = this.wayInOuter(dx, dy);
    this.setFrame({ ...this.before, x: this.before.x + x, y: this.before.y + y });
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

function sidesOf(length: number, factor: number, isStart: boolean, isAroundMiddle: boolean): [number, number] {
  const [start, end] = isStart ? [length * (1 - factor), length] : [0, length * factor];
  if (!isAroundMiddle) return [start, end];
  return isStart ? [start, length - start] : [length - end, end];
}

export class ResizeTrackShapeImage extends FrameTrack {
  constructor(
    drawing: CGraphicObjectBase,
    readonly numberHandle: number,
  ) {
    super(drawing);
  }

  track(kd1: number, kd2: number, isAroundMiddle = false): void {
    const { originalObject: drawing, numberHandle, before } = this;
    const { extX, extY, transform } = drawing;
    // The side or the corner across from the handle stays where it is, or else moves as far the other way.
    const [left, right] = sidesOf(extX, kd1, leftHandles.includes(numberHandle), isAroundMiddle);
    const [top, bottom] = sidesOf(extY, kd2, upperHandles.includes(numberHandle), isAroundMiddle);
    const isMirrored = right < left || bottom < top;
    if (drawing.isGroup() && isMirrored) {
      // Groups are not mirrored by their handles: beyond the other side, they stay as they were.
      this.setFrame(before);
      this.bIsTracked = false;
      return;
    }
    const [centerX, centerY] = this.toOuter(...toFrame(transform, (left + right) / 2, (top + bottom) / 2));
    const width = Math.abs(right - left);
    const height = Math.abs(bottom - top);
    this.setFrame({
      ...before,
      x: centerX - width / 2,
      y: centerY - height / 2,
      extX: width,
      extY: height,
      flipH: before.flipH !== right < left,
      flipV: before.flipV !== bottom < top,
    });
  }
}

const fullTurn = 2 * Math.PI;

export class RotateTrackShapeImage extends FrameTrack {
  /** Turns the drawing by an angle, clockwise as it is seen. */
  track(angle: number, step: number): void {
    const { rot, ...rest } = this.before;
    const turned = rot + (this.isOuterMirrored ? -angle : angle);
    const stepped = step ? Math.round(turned / step) * step : turned;
    this.setFrame({ ...rest, rot: ((stepped % fullTurn) + fullTurn) % fullTurn });
  }
}

/** Members have moved: the frame of their group becomes the box around them. */
export function settleGroup(group: CGroupShape): void {
  const xfrm = group.spPr?.xfrm;
  const { offX = 0, offY = 0 } = xfrm ?? {};
  group.updateCoordinatesAfterInternalResize();
  const holder = getParaDrawing(group);
  if (!xfrm || !holder) return;
  const [dx, dy] = [(xfrm.offX ?? 0) - offX!, (xfrm.offY ?? 0) - offY!];
  holder.CheckWH();
  if (holder.Is_Inline() || (dx === 0 && dy === 0)) return;
  const scale = group.getScaleCoefficient();
  const [x, y] = [holder.X + dx * scale, holder.Y + dy * scale];
  holder.Set_XY(x, y, holder.Get_ParentParagraph(), holder.PageNum, true);
}
