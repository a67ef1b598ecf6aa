import { historydescription_CommonDrawings_Crop } from '../../base/codes/historyDescriptions.ts';
import { editor } from '../../base/globals.ts';
import { CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { TRACK_CIRCLE_RADIUS } from '../../graphics/constants.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { Edges } from '../../shapes/objects/objectCrop.ts';
import { g_mouse_button_right } from '../../view/pointer/events.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { cursorOfHandle } from '../handles.ts';
import type { DrawingHit } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../overlay/DrawingMarks.ts';
import { CropState } from './CropState.ts';
import { CropTrack } from './CropTrack.ts';
import {
  dragSides,
  handlePlaces,
  heightOf,
  moveSides,
  type Sides,
  sidesOfAspect,
  stopSides,
  widthOf,
} from './cropSides.ts';
import { drawCrop } from './drawCrop.ts';

/** What of a crop can be dragged: a handle of the frame or of the whole picture, or the picture under the frame. */
export type CropGrip = { readonly of: 'frame' | 'picture'; readonly handle: number } | { readonly of: 'whole' };

// Pixels
const fingerReach = 22;
const stopReach = 5;
/** Shorter sides have handles at their ends only. */
const shortSide = 40;
/** A handle of the picture that lies so near to one of the frame can't be told from that. */
const sameHandle = 14;

const isSame = (first: Sides, second: Sides): boolean =>
  first.left === second.left &&
  first.top === second.top &&
  first.right === second.right &&
  first.bottom === second.bottom;

/** A picture while it is cropped: its frame, and the whole of it behind that. Nothing is written before the end. */
export class CropMarks implements DrawingMarks {
  /** In the drawing's own frame, as that was in the beginning. */
  frame: Sides;
  picture: Sides;
  private readonly before: { readonly frame: Sides; readonly picture: Sides };
  /** The outline in its frame: pictures lie in the box around it. */
  private readonly outline: Edges;

  constructor(
    private readonly controller: DrawingObjectsController,
    readonly drawing: CGraphicObjectBase,
    private readonly whole: CGraphicObjectBase,
  ) {
    const { extX, extY, invertTransform } = drawing;
    const { extX: width, extY: height, transform } = whole;
    const [x, y] = toFrame(invertTransform!, ...toFrame(transform, width / 2, height / 2));
    this.outline = drawing.outlineEdges();
    this.frame = { left: 0, top: 0, right: extX, bottom: extY };
    this.picture = { left: x - width / 2, top: y - height / 2, right: x + width / 2, bottom: y + height / 2 };
    this.before = { frame: this.frame, picture: this.picture };
  }

  /** The box around the outline, for the frame as it is now. */
  private get edges(): Edges {
    const { extX, extY } = this.drawing;
    const [kw, kh] = [widthOf(this.frame) / (extX || 1), heightOf(this.frame) / (extY || 1)];
    const { min_x, min_y, max_x, max_y } = this.outline;
    return { min_x: min_x * kw, min_y: min_y * kh, max_x: max_x * kw, max_y: max_y * kh };
  }

  /** What shows through the frame where the outline is. */
  get seen(): Sides {
    const { left, top } = this.frame;
    const { min_x, min_y, max_x, max_y } = this.edges;
    return { left: left + min_x, top: top + min_y, right: left + max_x, bottom: top + max_y };
  }

  /** From a rectangle to the page. */
  matrixOf({ left, top }: Sides): CMatrix {
    const matrix = new CMatrix();
    global_MatrixTransformer.TranslateAppend(matrix, left, top);
    global_MatrixTransformer.MultiplyAppend(matrix, this.drawing.transform);
    return matrix;
  }

  // Changes

  private show(frame: Sides, picture: Sides): void {
    this.frame = frame;
    this.picture = picture;
    this.controller.updateOverlay();
  }

  drag(grip: CropGrip, from: CropMarks['before'], dx: number, dy: number, isProportional: boolean): void {
    if (grip.of === 'whole') this.show(from.frame, moveSides(from.picture, dx, dy));
    else if (grip.of === 'picture') this.show(from.frame, dragSides(from.picture, grip.handle, dx, dy, true));
    else {
      const dragged = dragSides(from.frame, grip.handle, dx, dy, isProportional);
      const reach = isProportional ? 0 : this.drawing.convertPixToMM(stopReach);
      this.show(stopSides(dragged, from.frame, from.picture, reach), from.picture);
    }
  }

  /** Puts the frame and the picture back to where a drag took them from. */
  restore({ frame, picture }: CropMarks['before']): void {
    this.show(frame, picture);
  }

  /** The frame shows all of the picture, or is covered by it. */
  fit(isFill: boolean): boolean {
    const { left, top, right, bottom } = this.seen;
    const [width, height] = [right - left, bottom - top];
    const part = this.drawing.fittedPart(width, height, isFill);
    if (!part) return false;
    const { l = 0, t = 0, r = 100, b = 100 } = part;
    const [w, h] = [(100 * width) / (r - l), (100 * height) / (b - t)];
    const [x, y] = [left - (l * w) / 100, top - (t * h) / 100];
    this.show(this.frame, { left: x, top: y, right: x + w, bottom: y + h });
    return true;
  }

  setAspect(aspect: number): void {
    this.show(sidesOfAspect(this.picture, aspect), this.picture);
  }

  // The pointer

  /** A point of the page in the drawing's own frame. */
  toOwn(x: number, y: number): [x: number, y: number] {
    return toFrame(this.drawing.invertTransform!, x, y);
  }

  /** The handles that can be told apart, with their places. */
  get grips(): { readonly grip: CropGrip & { handle: number }; readonly x: number; readonly y: number }[] {
    const { frame, picture, drawing } = this;
    const short = drawing.convertPixToMM(shortSide);
    const near = drawing.convertPixToMM(sameHandle);
    const ofFrame = handlePlaces(frame).flatMap(([x, y], handle) => {
      const isAtSide = handle % 2 === 1;
      if (isAtSide && (handle === 1 || handle === 5 ? widthOf(frame) : heightOf(frame)) < short) return [];
      return [{ grip: { of: 'frame' as const, handle }, x, y }];
    });
    const ofPicture = handlePlaces(picture).flatMap(([x, y], handle) =>
      handle % 2 === 1 || ofFrame.some((one) => Math.hypot(one.x - x, one.y - y) < near)
        ? []
        : [{ grip: { of: 'picture' as const, handle }, x, y }],
    );
    return [...ofFrame, ...ofPicture];
  }

  private gripAt(x: number, y: number): CropGrip | null {
    const { frame, picture, drawing } = this;
    const isIn = ({ left, top, right, bottom }: Sides): boolean => x > left && x < right && y > top && y < bottom;
    const near = drawing.convertPixToMM(TRACK_CIRCLE_RADIUS + 3);
    const wide = drawing.convertPixToMM(fingerReach);
    // Within a small frame, a finger still finds the picture.
    const room = Math.min(wide, widthOf(frame) / 4, heightOf(frame) / 4);
    let least = !global_mouseEvent.isFinger ? near : isIn(frame) ? Math.max(near, room) : wide;
    let found: CropGrip | null = null;
    for (const one of this.grips) {
      const distance = Math.hypot(one.x - x, one.y - y);
      if (distance >= least) continue;
      least = distance;
      found = one.grip;
    }
    return found ?? (isIn(frame) || isIn(picture) ? { of: 'whole' } : null);
  }

  hit(x: number, y: number, page: number): Omit<DrawingHit, 'marks'> | null {
    const { drawing } = this;
    const grip = drawing.selectStartPage === page ? this.gripAt(...this.toOwn(x, y)) : null;
    if (!grip) return null;
    const index = grip.of === 'whole' ? -1 : grip.handle;
    const cursor = grip.of === 'whole' ? 'move' : cursorOfHandle(drawing, { index, x, y });
    return { drawing, place: 'point', index, cursor, content: null, link: null };
  }

  press(_hit: DrawingHit, { Button }: CMouseEventHandler, x: number, y: number): void {
    const grip = this.gripAt(...this.toOwn(x, y));
    if (!grip || Button === g_mouse_button_right) return;
    this.controller.changeCurrentState(new CropState(this.controller, this, grip, x, y));
  }

  draw(painter: CAutoshapeTrack, page: number): void {
    if (this.drawing.selectStartPage === page) drawCrop(painter, this);
  }

  // The end

  end(): void {
    const { controller, drawing, frame, picture, before, whole } = this;
    const isMoved = !isSame(frame, before.frame);
    const isChanged = isMoved || !isSame(picture, before.picture);
    controller.selection.cropSelection = null;
    // From here on, commands don't ask for this end any more.
    editor?.sync_CropState?.(null);
    if (isChanged && controller.drawingObjects.hasDrawing(drawing.group?.getMainGroup() ?? drawing)) {
      whole.extX = widthOf(picture);
      whole.extY = heightOf(picture);
      whole.transform = this.matrixOf(picture);
      controller.arrTrackObjects = [new CropTrack(drawing, frame, isMoved, this.edges)];
      controller.commitTracks(historydescription_CommonDrawings_Crop);
    }
    drawing.clearCropObject();
    controller.drawingObjects.sendGraphicObjectProps();
    controller.drawingObjects.showDrawingObjects();
    controller.updateOverlay();
  }
}
