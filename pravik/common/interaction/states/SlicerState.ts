/*
 * Reports what the pointer does after a press on a drawing to the surface's optional `useDrawing`,
 * as `move`, `release` or `cancel`. The `isOver` flag ties the ending together: once a release has
 * begun, `cancel` leaves the state without reporting a cancel.
 */
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { UsePhase } from '../DrawingSurface.ts';
import { CDrawingControllerStateBase } from './controllerStates.ts';

/** A button of a drawing was pressed, such as one of a slicer: what it does is known where the drawing stands. */
export class SlicerState extends CDrawingControllerStateBase {
  private isOver = false;

  constructor(
    controller: DrawingObjectsController,
    private readonly drawing: CGraphicObjectBase,
  ) {
    super(controller);
  }

  private use(phase: UsePhase, event: CMouseEventHandler, x: number, y: number): void {
    this.drawingObjects.drawingObjects.useDrawing?.(this.drawing, phase, event, x, y);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    // A move without the button held means the release went unseen, so the press ends here.
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    this.use('move', event, x, y);
    return true;
  }

  override onMouseUp(event: CMouseEventHandler, x: number, y: number): boolean {
    // Must be set before `cancel()`, which would otherwise report `cancel` just ahead of
    // `release`.
    this.isOver = true;
    this.cancel();
    this.use('release', event, x, y);
    return true;
  }

  override cancel(): void {
    if (!this.isOver) this.use('cancel', global_mouseEvent, 0, 0);
    super.cancel();
  }
}
