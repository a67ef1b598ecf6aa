import { historydescription_CommonDrawings_ChangeAdj } from '../../common/base/codes/historyDescriptions.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import {
  CDrawingControllerStateBase,
  CheckCoordsNeedPage,
  MOVE_DELTA,
} from '../../common/interaction/states/controllerStates.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CPdfAnnot } from './CPdfAnnot.ts';

interface Place {
  readonly x: number;
  readonly y: number;
}

/** A point of the line that leads from a text, in millimetres. */
export interface CalloutEnd extends Place {
  readonly figure: CPdfAnnot;
  /** Its number, from the far end on. */
  readonly index: number;
}

/** So far from its text the end of a line is put that was dragged into it. */
const leastWay = 10;

const placesOf = (callout: readonly number[]): Place[] =>
  Array.from({ length: Math.floor(callout.length / 2) }, (_, at) => ({
    x: callout[2 * at]! * g_dKoef_pt_to_mm,
    y: callout[2 * at + 1]! * g_dKoef_pt_to_mm,
  }));

/** The far end of the line, and its knee. The other end belongs to the text. */
export const endsOfCallout = (figure: CPdfAnnot): CalloutEnd[] =>
  placesOf(figure.GetCallout() ?? [])
    .slice(0, -1)
    .map((place, index) => ({ ...place, figure, index }));

/**
 * Where a point of the line may go. The far end stays out of the text. The knee stays in line with where the line leaves the
 * text.
 */
function placeOf({ figure, index }: CalloutEnd, { x, y }: Place): Place {
  const { l, t, r, b } = figure.getRectBounds();
  if (index === 0) {
    const isInside = x > l && x < r && y > t && y < b;
    return isInside ? { x, y: y < (t + b) / 2 ? t - leastWay : b + leastWay } : { x, y };
  }
  const [knee, exit] = placesOf(figure.GetCallout() ?? []).slice(index);
  if (!knee || !exit) return { x, y };
  const isSideways = Math.abs(knee.x - exit.x) > Math.abs(knee.y - exit.y);
  return isSideways ? { x, y: knee.y } : { x: knee.x, y };
}

/** An end of the line that leads from a text follows the pointer; the text stays. */
export class DragCalloutState extends CDrawingControllerStateBase {
  private place: Place | null = null;

  constructor(
    controller: DrawingObjectsController,
    private readonly end: CalloutEnd,
    private readonly page: number,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const pointer = CheckCoordsNeedPage(pageX, pageY, page, this.page);
    const { end } = this;
    if (!this.place && Math.hypot(pointer.x - end.x, pointer.y - end.y) <= MOVE_DELTA) return true;
    this.place = placeOf(end, pointer);
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    const { drawingObjects: controller, end, place } = this;
    this.cancel();
    if (!place) return true;
    const callout = [...(end.figure.GetCallout() ?? [])];
    callout.splice(2 * end.index, 2, place.x / g_dKoef_pt_to_mm, place.y / g_dKoef_pt_to_mm);
    controller.changeDrawings(historydescription_CommonDrawings_ChangeAdj, () => end.figure.SetCallout(callout));
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    const { end, place } = this;
    if (!place || painter.PageIndex !== this.page) return;
    const places = placesOf(end.figure.GetCallout() ?? []);
    places[end.index] = place;
    painter.DrawEditWrapPointsTrackLines(places, null);
  }
}
