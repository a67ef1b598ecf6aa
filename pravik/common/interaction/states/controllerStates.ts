import {
  historydescription_CommonDrawings_MoveShapes,
  historydescription_CommonDrawings_ResizeShapes,
  historydescription_CommonDrawings_RotateShapes,
} from '../../base/codes/historyDescriptions.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CheckObjectLine, toFrame } from '../../shapes/objects/objectBounds.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { canResizeDrawing, canTurnDrawing, type Handle, hitToHandles, rotateHandle } from '../handles.ts';
import {
  getResizeCoefficients,
  MoveShapeImageTrack,
  ResizeTrackShapeImage,
  RotateTrackShapeImage,
} from '../tracks/frameTracks.ts';

/** The millimetres that the pointer travels before a press becomes a drag. */
export const MOVE_DELTA = 1;

type Pointer = Pick<CMouseEventHandler, 'ShiftKey' | 'CtrlKey' | 'IsLocked'>;

/** What the pointer means at the moment. The handlers answer whether they used the event. */
export abstract class CDrawingControllerStateBase {
  constructor(readonly drawingObjects: DrawingObjectsController) {}

  onMouseDown(_event: Pointer, _x: number, _y: number, _page: number): boolean {
    return false;
  }
  onMouseMove(_event: Pointer, _x: number, _y: number, _page: number): boolean {
    return false;
  }
  onMouseUp(_event: Pointer, _x: number, _y: number, _page: number): boolean {
    return false;
  }

  /** The button was released where nobody saw it. */
  emulateMouseUp(event: Pointer, x: number, y: number, page: number): boolean {
    return this.onMouseUp(event, x, y, page);
  }
}

/** Nothing is going on: a press selects a drawing, or takes one of its handles. */
export class NullState extends CDrawingControllerStateBase {
  override onMouseDown(event: Pointer, x: number, y: number, page: number): boolean {
    const { drawingObjects: controller } = this;
    for (const drawing of controller.getSelectedArray()) {
      const handle = controller.drawingObjects.canEdit() ? hitToHandles(drawing, x, y) : null;
      if (handle) {
        controller.changeCurrentState(new PreHandleState(controller, drawing, handle));
        return true;
      }
    }
    const drawing = controller.findDrawing(x, y);
    if (!drawing) return false;
    const isSelected = controller.selectedObjects.includes(drawing);
    const isMore = event.ShiftKey || event.CtrlKey;
    if (!isSelected) {
      if (!isMore) controller.resetSelection();
      controller.selectObject(drawing, page);
    }
    if (controller.drawingObjects.canEdit()) controller.checkSelectedObjectsForMove();
    controller.changeCurrentState(new PreMoveState(controller, x, y, isMore, drawing, isSelected));
    controller.updateOverlay();
    return true;
  }
}

/** A drawing was pressed: it moves once the pointer has travelled far enough. */
export class PreMoveState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly startX: number,
    readonly startY: number,
    private readonly isMore: boolean,
    readonly majorObject: CGraphicObjectBase,
    readonly majorObjectIsSelected: boolean,
  ) {
    super(controller);
  }

  override onMouseMove(event: Pointer, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, startX, startY, majorObject } = this;
    if (Math.abs(x - startX) <= MOVE_DELTA && Math.abs(y - startY) <= MOVE_DELTA) return true;
    controller.swapTrackObjects();
    controller.changeCurrentState(new MoveState(controller, majorObject, startX, startY));
    return controller.onMouseMove(event as CMouseEventHandler, x, y, page);
  }

  /** A click leaves one drawing selected; with a key held, it takes the drawing out of the selection or into it. */
  override onMouseUp(_event: Pointer, _x: number, _y: number, page: number): boolean {
    const { drawingObjects: controller, majorObject } = this;
    if (this.majorObjectIsSelected) {
      if (this.isMore) controller.deselectObject(majorObject);
      else if (controller.selectedObjects.length > 1) {
        controller.resetSelection();
        controller.selectObject(majorObject, page);
      }
    }
    controller.clearTracks();
    controller.changeCurrentState(new NullState(controller));
    controller.updateOverlay();
    return true;
  }
}

/** The selected drawings follow the pointer. */
export class MoveState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    readonly startX: number,
    readonly startY: number,
  ) {
    super(controller);
  }

  moveBy(dx: number, dy: number): void {
    for (const track of this.drawingObjects.arrTrackObjects)
      if (track instanceof MoveShapeImageTrack) track.track(dx, dy);
  }

  commit(drop?: { x: number; y: number; page: number }): void {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_MoveShapes, drop);
  }

  override onMouseMove(event: Pointer, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    let dx = x - this.startX;
    let dy = y - this.startY;
    // With the shift key, drawings move along one axis only.
    if (event.ShiftKey) [dx, dy] = Math.abs(dx) > Math.abs(dy) ? [dx, 0] : [0, dy];
    this.moveBy(dx, dy);
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(_event: Pointer, x: number, y: number, page: number): boolean {
    this.commit({ x, y, page });
    return true;
  }
}

/** A handle was pressed: it is dragged from the first move on. */
export class PreHandleState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    private readonly handle: Handle,
  ) {
    super(controller);
  }

  override onMouseMove(event: Pointer, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, majorObject, handle } = this;
    const drawings = controller.getSelectedArray();
    const isTurn = handle.index === rotateHandle;
    const isLine = CheckObjectLine(majorObject);
    controller.arrPreTrackObjects = isTurn
      ? drawings.filter(canTurnDrawing).map((drawing) => new RotateTrackShapeImage(drawing))
      : drawings
          // The end of a line goes where the pointer goes; other drawings change in proportion.
          .filter((drawing) =>
            isLine ? drawing === majorObject : canResizeDrawing(drawing) && !CheckObjectLine(drawing),
          )
          .map((drawing) => new ResizeTrackShapeImage(drawing, handle.index));
    controller.swapTrackObjects();
    controller.changeCurrentState(
      isTurn
        ? new RotateState(controller, majorObject, handle)
        : new ResizeState(controller, majorObject, handle.index),
    );
    return controller.onMouseMove(event as CMouseEventHandler, x, y, page);
  }

  override onMouseUp(): boolean {
    this.drawingObjects.clearTracks();
    this.drawingObjects.changeCurrentState(new NullState(this.drawingObjects));
    return true;
  }
}

export class ResizeState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    readonly handleNum: number,
  ) {
    super(controller);
  }

  override onMouseMove(event: Pointer, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, majorObject, handleNum } = this;
    const { kd1, kd2 } = getResizeCoefficients(majorObject, handleNum, x, y, event.ShiftKey);
    for (const track of controller.arrTrackObjects)
      if (track instanceof ResizeTrackShapeImage) track.track(kd1, kd2, x, y);
    controller.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_ResizeShapes);
    return true;
  }
}

/** With the shift key held, drawings turn in steps. */
const rotationStep = Math.PI / 12;

export class RotateState extends CDrawingControllerStateBase {
  private readonly center: readonly [x: number, y: number];
  private readonly startAngle: number;

  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CGraphicObjectBase,
    handle: Handle,
  ) {
    super(controller);
    this.center = toFrame(majorObject.transform, majorObject.extX / 2, majorObject.extY / 2);
    this.startAngle = this.angleOf(handle.x, handle.y);
  }

  private angleOf(x: number, y: number): number {
    return Math.atan2(y - this.center[1], x - this.center[0]);
  }

  override onMouseMove(event: Pointer, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller } = this;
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
