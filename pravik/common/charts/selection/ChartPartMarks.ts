/*
 * Shows and handles the pointer marks of a selected chart: the frame of its selected part, or the
 * turning marks of a chart with depth while no part is selected. A hit records in its index which
 * of the two was met, and the press reads that index to pass control on. For a part, the press
 * starts a state that gathers the drag as an offset in the chart's own frame. Only the release
 * changes the model; until then the overlay shows a shifted box.
 */
import { historydescription_CommonDrawings_ChangeChart } from '../../base/codes/historyDescriptions.ts';
import type { DrawingObjectsController } from '../../interaction/DrawingObjectsController.ts';
import type { DrawingHit } from '../../interaction/hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../../interaction/overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../../interaction/overlay/DrawingMarks.ts';
import {
  CDrawingControllerStateBase,
  CheckCoordsNeedPage,
  MOVE_DELTA,
} from '../../interaction/states/controllerStates.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import { g_mouse_button_right } from '../../view/pointer/events.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { TurnChartMarks } from '../turning/TurnChartMarks.ts';

/** The selected part was pressed: it follows the pointer, and without a drag the press selects on. */
class MovePartState extends CDrawingControllerStateBase {
  /**
   * Null until the pointer has gone farther than MOVE_DELTA, which is how the release tells a drag
   * from a plain press.
   */
  private way: readonly [x: number, y: number] | null = null;
  private readonly start: readonly [x: number, y: number];

  constructor(
    controller: DrawingObjectsController,
    private readonly space: CChartSpace,
    private readonly startX: number,
    private readonly startY: number,
  ) {
    super(controller);
    // Kept in the chart's frame, while startX and startY stay in page coordinates for the
    // threshold, the cursor and the renewed press.
    this.start = toFrame(space.invertTransform!, startX, startY);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const { drawingObjects: controller, space, start, startX, startY } = this;
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, space.selectStartPage);
    // The threshold counts only until the drag has begun, so going back near the start still moves
    // the box.
    if (!this.way && Math.hypot(x - startX, y - startY) <= MOVE_DELTA) return true;
    const [px, py] = toFrame(space.invertTransform!, x, y);
    // From 20, 10 to 26, 13 in the chart's frame this gives 6, 3, measured from the start and not
    // from the last event, so nothing adds up.
    this.way = [px - start[0], py - start[1]];
    controller.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    const { drawingObjects: controller, space, startX, startY, way } = this;
    this.cancel();
    // The whole drag becomes one change, and move keeps the box within the chart, which the
    // preview doesn't.
    if (way) controller.changeDrawings(historydescription_CommonDrawings_ChangeChart, () => space.parts.move(...way));
    else if (space.parts.canWrite) {
      controller.startWritingPart(space);
      controller.drawingObjects.placeCursor(startX, startY, space.selectStartPage);
    } else {
      // Pressing again at the same place goes one level down, such as from a series to its point.
      space.parts.press(startX, startY);
      controller.drawingObjects.sendGraphicObjectProps();
    }
    controller.updateOverlay();
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    const { space, way } = this;
    const box = space.parts.getMovable();
    if (box && way && painter.PageIndex === space.selectStartPage)
      painter.drawParts(space.transform, [{ ...box, x: box.x + way[0], y: box.y + way[1] }], []);
  }
}

const turning = 0;
const moving = 1;

/** What a selected chart shows of its parts: which one is selected, and by what a chart with depth turns. */
export class ChartPartMarks implements DrawingMarks {
  private readonly turn: TurnChartMarks | null;

  constructor(
    private readonly controller: DrawingObjectsController,
    private readonly space: CChartSpace,
  ) {
    // Decided once, here: a later selection doesn't alter the turning marks of this object.
    const isDeep = space.chart?.getView3d() && !space.parts.isSelected;
    this.turn = isDeep ? new TurnChartMarks(controller, space) : null;
  }

  draw(painter: CAutoshapeTrack): void {
    const { space } = this;
    this.turn?.draw(painter);
    const marks = space.parts.getMarks();
    if (marks) painter.drawParts(space.transform, marks.boxes, marks.points);
  }

  hit(x: number, y: number): Omit<DrawingHit, 'marks'> | null {
    const { space, turn } = this;
    const handle = turn?.hit(x, y);
    // Turning marks go first, and their own index gives way to the one that press tells apart.
    if (handle) return { ...handle, index: turning };
    // While a text has the cursor there is nothing to drag, so this gives no hit inside its frame.
    const box = space.parts.text ? null : space.parts.getMovable();
    if (!box || !space.invertTransform) return null;
    const [px, py] = toFrame(space.invertTransform, x, y);
    if (px < box.x || px > box.x + box.w || py < box.y || py > box.y + box.h) return null;
    return { drawing: space, place: 'chartPart', index: moving, cursor: 'move', content: null, link: null };
  }

  press(hit: DrawingHit, event: CMouseEventHandler, x: number, y: number): void {
    const { controller, space, turn } = this;
    if (event.Button === g_mouse_button_right) return;
    if (hit.index === turning) turn?.press(hit, event, x, y);
    else controller.changeCurrentState(new MovePartState(controller, space, x, y));
  }
}
