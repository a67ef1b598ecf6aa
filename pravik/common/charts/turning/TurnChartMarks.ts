/*
 * Offers a handle at the centre of a chart and turns the chart while that handle is dragged. A hit
 * on the handle leads to a press, which puts the controller into a state that holds a fresh track.
 * Moves feed the track and redraw the overlay, and the release commits the controller's tracks
 * under one history description.
 */
import { historydescription_CommonDrawings_ChangeAdj } from '../../base/codes/historyDescriptions.ts';
import type { DrawingObjectsController } from '../../interaction/DrawingObjectsController.ts';
import { handleReach } from '../../interaction/handles.ts';
import type { DrawingHit } from '../../interaction/hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../../interaction/overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../../interaction/overlay/DrawingMarks.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage } from '../../interaction/states/controllerStates.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { Chart3dAdjustTrack } from './Chart3dAdjustTrack.ts';

/** A chart with depth turns with the pointer. */
class TurnChartState extends CDrawingControllerStateBase {
  private readonly track: Chart3dAdjustTrack;

  constructor(
    controller: DrawingObjectsController,
    private readonly space: CChartSpace,
    x: number,
    y: number,
  ) {
    super(controller);
    this.track = new Chart3dAdjustTrack(space, x, y);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    // A move with the pointer no longer locked means that the release went by unnoticed, so the
    // drag is ended here as if it had just come.
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const { drawingObjects: controller, space, track } = this;
    // Converts the position to the page on which the chart was selected, since the pointer may
    // have moved on to another one.
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, space.selectStartPage);
    // The track is handed to the controller only on a move, so a mere click on the handle leaves
    // this one out of the commit.
    controller.arrTrackObjects = [track];
    track.track(x, y);
    controller.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_ChangeAdj);
    return true;
  }
}

/** The handle in the middle of a selected chart with depth, by which it turns. */
export class TurnChartMarks implements DrawingMarks {
  constructor(
    private readonly controller: DrawingObjectsController,
    private readonly space: CChartSpace,
  ) {}

  draw(painter: CAutoshapeTrack): void {
    const { transform, extX, extY } = this.space;
    // The centre is given in the chart's own frame, together with the transform that places it on
    // the page.
    painter.DrawAdjustment(transform, extX / 2, extY / 2, false);
  }

  hit(x: number, y: number): Omit<DrawingHit, 'marks'> | null {
    const { space } = this;
    // Here the centre is brought to the page instead, because the pointer is given in page
    // coordinates. Both methods must use the same point, or the handle would be seen in one place
    // and grabbed in another.
    const [left, top] = toFrame(space.transform, space.extX / 2, space.extY / 2);
    if (Math.hypot(x - left, y - top) > handleReach(space, x, y)) return null;
    return { drawing: space, place: 'chartPart', index: 0, cursor: 'grab', content: null, link: null };
  }

  press(_hit: DrawingHit, _event: CMouseEventHandler, x: number, y: number): void {
    const { controller, space } = this;
    // Each press makes a new state, so its track starts from the view the chart has at that
    // moment, including earlier turns.
    controller.changeCurrentState(new TurnChartState(controller, space, x, y));
  }
}
