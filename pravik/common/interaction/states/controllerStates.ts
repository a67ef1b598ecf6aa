/*
 * Turns presses, moves and releases of the pointer into selecting, moving, resizing and rotating
 * drawings. The controller holds a current state, and a gesture passes from one to the next: a
 * press leads to a waiting state, a sufficient move swaps the prepared tracks in and starts the
 * real drag, and the release commits the tracks or cancels back to the null state. Drags change
 * tracks and the overlay, not the drawings. The shared state is the controller's two track lists,
 * so the swap has to come before a dragging state is built and used.
 */
import {
  historydescription_CommonDrawings_MoveShapes,
  historydescription_CommonDrawings_ResizeShapes,
  historydescription_CommonDrawings_RotateShapes,
} from '../../base/codes/historyDescriptions.ts';
import { editor } from '../../base/globals.ts';
import { isJoined } from '../../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import { Snapping } from '../arrange/Snapping.ts';
import type { DropPoint } from '../controller/controllerTracks.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { canResizeDrawing, canTurnDrawing, heldPlace, rotateHandle } from '../handles.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { MoveShapeImageTrack, ResizeTrackShapeImage, RotateTrackShapeImage } from '../tracks/frameTracks.ts';

/** The millimetres that the pointer travels before a press becomes a drag. */
export const MOVE_DELTA = 1;

interface PagesOnScreen {
  ConvertCoordsToAnotherPage(x: number, y: number, from: number, to: number): { X: number; Y: number };
}

/** A point of one page as the coordinates of another one: a drawing follows the pointer over the edge of its page. */
export function CheckCoordsNeedPage(x: number, y: number, page: number, needed: number): { x: number; y: number } {
  const view = editor?.WordControl?.m_oDrawingDocument as Partial<PagesOnScreen> | null | undefined;
  // Without a view that can convert, or on the same page, the coordinates go back unchanged.
  const point = page === needed ? null : view?.ConvertCoordsToAnotherPage?.(x, y, page, needed);
  return point ? { x: point.X, y: point.Y } : { x, y };
}

/** What the pointer means at the moment. The handlers answer whether they used the event. */
export abstract class CDrawingControllerStateBase {
  constructor(readonly drawingObjects: DrawingObjectsController) {}

  onMouseDown(_event: CMouseEventHandler, _x: number, _y: number, _page: number): boolean {
    // Unless a state overrides a handler, the event counts as not used.
    return false;
  }
  onMouseMove(_event: CMouseEventHandler, _x: number, _y: number, _page: number): boolean {
    return false;
  }
  onMouseUp(_event: CMouseEventHandler, _x: number, _y: number, _page: number): boolean {
    return false;
  }

  /** Paints over a page what only this state knows. */
  draw(_painter: CAutoshapeTrack): void {}

  /** The button was released where nobody saw it. */
  emulateMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    // Goes through the state's own release, so a drag whose release was missed ends just as a
    // normal one does, with the same commit or cancel.
    return this.onMouseUp(event, x, y, page);
  }

  /** Ends with nothing done. */
  cancel(): void {
    const { drawingObjects: controller } = this;
    // Both lists are emptied, so this works before the swap as well as after it, and no leftover
    // track reaches the next gesture.
    controller.clearPreTrackObjects();
    controller.clearTrackObjects();
    controller.changeCurrentState(new NullState(controller));
    controller.updateOverlay();
  }
}

/** Nothing is going on: a press selects a drawing, or takes hold of it. */
export class NullState extends CDrawingControllerStateBase {
  override onMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const { drawingObjects: controller } = this;
    // The state itself decides nothing about the press: the controller finds what lies there and
    // chooses what follows.
    const hit = controller.hitTest(x, y, page, event);
    return controller.pressHit(hit, event, x, y, page);
  }
}

/** A drawing was pressed: it moves once the pointer has travelled far enough. */
export class PreMoveState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly startX: number,
    readonly startY: number,
    private readonly startPage: number,
    readonly majorObject: CGraphicObjectBase,
    /** What a click does, when no drag follows. */
    private readonly click: (release: CMouseEventHandler) => void,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, startX, startY, startPage, majorObject } = this;
    // Measured along each axis, not as a distance: 0.8 across and 0.9 down is still near, though
    // the pointer has gone about 1.2 mm.
    const isNear = Math.abs(x - startX) <= MOVE_DELTA && Math.abs(y - startY) <= MOVE_DELTA;
    // Coordinates of two pages can't be compared, so a change of page counts as far enough. Where
    // no tracks were prepared, the drawing can't be dragged, and the state goes on waiting for the
    // release.
    if ((isNear && page === startPage) || !controller.arrPreTrackObjects.length) return true;
    // The swap comes first because the constructor of MoveState reads arrTrackObjects to learn
    // what is dragged.
    controller.swapTrackObjects();
    controller.changeCurrentState(new MoveState(controller, majorObject, startX, startY, startPage));
    // The same event goes on to the new state, so the drawings catch up with the pointer at once.
    return controller.onMouseMove(event, x, y, page);
  }

  override onMouseUp(event: CMouseEventHandler): boolean {
    // Cancelling comes before the click: a state that the click sets would otherwise be replaced
    // by the null state.
    this.cancel();
    this.click(event);
    this.drawingObjects.updateOverlay();
    return true;
  }
}

/** The selected drawings follow the pointer. */
export class MoveState extends CDrawingControllerStateBase {
  private readonly snapping: Snapping;

  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    readonly startX: number,
    readonly startY: number,
    private readonly startPage = 0,
  ) {
    super(controller);
    // Taken once, from the tracks that are active now. Tracks added later would be unknown to the
    // snapping.
    this.snapping = new Snapping(controller, draggedOf(controller));
  }

  /**
   * The offsets are counted from the start of the drag, not from the previous move, so calling it
   * twice with the same values doesn't move things twice.
   */
  moveBy(dx: number, dy: number): void {
    for (const track of this.drawingObjects.arrTrackObjects)
      if (track instanceof MoveShapeImageTrack) track.track(dx, dy);
  }

  commit(drop?: DropPoint): void {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_MoveShapes, drop);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    // The start point belongs to startPage, so the pointer must be expressed on that page before
    // the two are subtracted.
    const point = CheckCoordsNeedPage(x, y, page, this.startPage);
    let dx = point.x - this.startX;
    let dy = point.y - this.startY;
    // With the shift key, drawings move along one axis only.
    if (event.ShiftKey) [dx, dy] = Math.abs(dx) > Math.abs(dy) ? [dx, 0] : [0, dy];
    // An axis that shift has set to 0 is closed to snapping too, which could otherwise pull the
    // drawings off their line.
    const axes = { isAcross: !event.ShiftKey || dx !== 0, isDown: !event.ShiftKey || dy !== 0 };
    this.moveBy(...this.snapping.moveBy(event, dx, dy, axes));
    const isCopied = event.CtrlKey && this.drawingObjects.canCopyDragged();
    this.drawingObjects.drawingObjects.showCursor?.(isCopied ? 'copy' : 'move');
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    // The drop point keeps the page under the pointer and is not converted to the start page.
    this.commit({ x, y, page, isCopied: event.CtrlKey });
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    this.snapping.draw(painter);
  }
}

/** What the pointer has taken hold of. Connectors that only go along don't count. */
const draggedOf = ({ arrTrackObjects }: DrawingObjectsController): CGraphicObjectBase[] =>
  arrTrackObjects.flatMap((track) => (track instanceof MoveShapeImageTrack ? [track.originalObject] : []));

/** A handle was pressed: it is dragged from the first move on. */
export class PreHandleState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    readonly handleNum: number,
    private readonly startX: number,
    private readonly startY: number,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, majorObject, handleNum, startX, startY } = this;
    // A handle of a selected drawing drags the whole selection; that of another one drags only its
    // own drawing.
    const drawings = majorObject.selected ? controller.getSelectedArray() : [majorObject];
    // An object can be marked as selected without being in the list itself. Then it is dragged
    // alone.
    const dragged = drawings.includes(majorObject) ? drawings : [majorObject];
    const isTurn = handleNum === rotateHandle;
    // Drawings that can't take the gesture get no track and stay as they are. When resizing, this
    // includes connectors that are joined to something.
    controller.arrPreTrackObjects = isTurn
      ? dragged.filter(canTurnDrawing).map((drawing) => new RotateTrackShapeImage(drawing))
      : dragged
          .filter((drawing) => canResizeDrawing(drawing) && !isJoined(drawing))
          .map((drawing) => new ResizeTrackShapeImage(drawing, handleNum));
    controller.swapTrackObjects();
    controller.changeCurrentState(
      isTurn
        ? new RotateState(controller, majorObject, startX, startY)
        : new ResizeState(controller, majorObject, handleNum, startX, startY),
    );
    return controller.onMouseMove(event, x, y, page);
  }

  override onMouseUp(): boolean {
    // A press on a handle without a drag changes nothing.
    this.cancel();
    return true;
  }
}

/**
 * Resizes the dragged drawings by a handle of the pressed one. That drawing alone yields the two
 * factors, and the resize tracks all receive the same pair, so a selection changes in proportion.
 */
export class ResizeState extends CDrawingControllerStateBase {
  /** From the pointer to the place that it drags: a finger seldom comes down right on that. */
  private readonly offset: readonly [x: number, y: number];
  private readonly snapping: Snapping;

  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    readonly handleNum: number,
    startX: number,
    startY: number,
  ) {
    super(controller);
    const [x, y] = heldPlace(majorObject, handleNum);
    // With the handle at (50, 20) and the press at (51, 19) the offset is (-1, 1). A pointer at
    // (61, 19) then asks for (60, 20), and the drawing doesn't jump on the first move.
    this.offset = [x - startX, y - startY];
    this.snapping = new Snapping(controller, controller.getSelectedArray());
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const { drawingObjects: controller, majorObject, handleNum, offset } = this;
    const point = CheckCoordsNeedPage(pageX, pageY, page, majorObject.selectStartPage);
    const [x, y] = [point.x + offset[0], point.y + offset[1]];
    // Snapping has its say on the place of the handle, not on that of the pointer, so the offset
    // must be added before.
    const { kd1, kd2 } = this.snapping.stopSize(event, majorObject, handleNum, x, y);
    for (const track of controller.arrTrackObjects)
      if (track instanceof ResizeTrackShapeImage) track.track(kd1, kd2, event.CtrlKey);
    controller.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_ResizeShapes);
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    this.snapping.draw(painter);
  }
}

/** With the shift key held, drawings turn in steps. */
const rotationStep = Math.PI / 12;

/**
 * Turns the dragged drawings by the angle that the pointer has swept around the middle of the
 * pressed one. The tracks get an angle counted from the press, not from the previous move.
 */
export class RotateState extends CDrawingControllerStateBase {
  private readonly center: readonly [x: number, y: number];
  private readonly startAngle: number;

  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    startX: number,
    startY: number,
  ) {
    super(controller);
    this.center = toFrame(majorObject.transform, majorObject.extX / 2, majorObject.extY / 2);
    // Needs the center, which angleOf reads, so it can't be set earlier.
    this.startAngle = this.angleOf(startX, startY);
  }

  private angleOf(x: number, y: number): number {
    return Math.atan2(y - this.center[1], x - this.center[0]);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const { drawingObjects: controller, majorObject } = this;
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, majorObject.selectStartPage);
    // Each angle lies between -π and π, so the difference can jump by a full turn: from 170° to
    // -170° it is -340°, which is the same position as 20°.
    const angle = this.angleOf(x, y) - this.startAngle;
    for (const track of controller.arrTrackObjects)
      if (track instanceof RotateTrackShapeImage) track.track(angle, event.ShiftKey ? rotationStep : 0);
    controller.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_RotateShapes);
    return true;
  }
}

/** On empty ground, the mouse draws a frame: it selects what lies in it. */
export class SelectionFrameState extends CDrawingControllerStateBase {
  /**
   * Null until the pointer has gone far enough. Width and height are negative when it goes left or
   * up from the start.
   */
  private frame: { x: number; y: number; w: number; h: number; page: number } | null = null;

  constructor(
    controller: DrawingObjectsController,
    private readonly startX: number,
    private readonly startY: number,
    private readonly before: readonly CGraphicObjectBase[],
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, startX, startY } = this;
    // The threshold counts only until there is a frame. After that the frame may shrink to nothing
    // again and still remains one.
    if (!this.frame && Math.hypot(x - startX, y - startY) <= MOVE_DELTA) return true;
    this.frame = { x: startX, y: startY, w: x - startX, h: y - startY, page };
    controller.updateOverlay();
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    const { frame } = this;
    // Painting is asked for page by page, and the frame belongs to one of them.
    if (frame?.page === painter.PageIndex) painter.DrawTrackSelectShapes(frame.x, frame.y, frame.w, frame.h);
  }

  override onMouseUp(): boolean {
    const { drawingObjects: controller, frame, before } = this;
    this.cancel();
    // A mere click has no frame and selects nothing here.
    if (!frame) return true;
    // Puts the edges in order for a frame drawn backwards: x 50 with w -30 gives left 20 and right
    // 50.
    const [left, right] = [Math.min(frame.x, frame.x + frame.w), Math.max(frame.x, frame.x + frame.w)];
    const [top, bottom] = [Math.min(frame.y, frame.y + frame.h), Math.max(frame.y, frame.y + frame.h)];
    for (const drawing of controller.drawingObjects.getDrawingObjects()) {
      // This track serves only to measure the drawing. It is never given to the controller, so
      // nothing is dragged or written.
      const { min_x, min_y, max_x, max_y } = new MoveShapeImageTrack(drawing).getBounds();
      // The drawing must lie wholly inside; touching the edge still counts, overlapping it does
      // not.
      const isInside = min_x >= left && max_x <= right && min_y >= top && max_y <= bottom;
      // The drawings handed over as before are selected wherever they lie, so a frame can add to
      // them.
      if (isInside || before.includes(drawing)) controller.selectObject(drawing, frame.page);
    }
    // Sent once after the loop, when the selection is complete, rather than for each drawing.
    controller.drawingObjects.sendGraphicObjectProps();
    controller.updateOverlay();
    return true;
  }
}
