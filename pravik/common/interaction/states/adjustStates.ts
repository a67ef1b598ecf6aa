/*
 * Drags an adjustment handle of a shape's outline in two stages. The press alone changes nothing;
 * the first move with the button held creates the track, switches to the second state and hands it
 * that same move. From then on moves only update the track, and the release commits it.
 */
import { historydescription_CommonDrawings_ChangeAdj } from '../../base/codes/historyDescriptions.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DrawingHit } from '../hits/DrawingHit.ts';
import { AdjustmentTrack } from '../tracks/adjustTracks.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage } from './controllerStates.ts';

/** A handle of an outline was pressed. */
export class PreChangeAdjState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CShape,
    private readonly hit: DrawingHit,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, x, y, page);
    const { drawingObjects: controller, majorObject } = this;
    controller.arrPreTrackObjects = [new AdjustmentTrack(majorObject, this.hit)];
    // The next state reads arrTrackObjects, so the prepared track must be swapped in before the
    // move is passed on.
    controller.swapTrackObjects();
    controller.changeCurrentState(new ChangeAdjState(controller, majorObject));
    return controller.onMouseMove(event, x, y, page);
  }

  override onMouseUp(): boolean {
    // Released without a drag: the outline stays as it was.
    this.cancel();
    return true;
  }
}

/** The outline follows the pointer. */
export class ChangeAdjState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    readonly majorObject: CShape,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    // The shape may have been left for another page, while the track reckons on the shape's own.
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, this.majorObject.selectStartPage);
    for (const track of this.drawingObjects.arrTrackObjects) if (track instanceof AdjustmentTrack) track.track(x, y);
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    // The place of the release is not read: the last move has already set the result.
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_ChangeAdj);
    return true;
  }
}
