/*
 * Lets the user edit the outline that text follows around a drawing: points can be moved, added
 * and removed. WrapOutlineMarks finds what lies under the pointer, first by the polygon's own test
 * and then, for a finger, by a wider search. A press hands the part found to WrapOutlineState,
 * which waits for what the pointer does next. Movement beyond a small distance starts a track that
 * is committed on release, while a release without it may remove a point.
 */
import { historydescription_Document_EditWrapOutline } from '../../common/base/codes/historyDescriptions.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { DrawingHit } from '../../common/interaction/hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../../common/interaction/overlay/DrawingMarks.ts';
import {
  CDrawingControllerStateBase,
  CheckCoordsNeedPage,
  MOVE_DELTA,
} from '../../common/interaction/states/controllerStates.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import type { ArrayWrapPoint } from './CWrapPolygon.ts';
import { WRAP_HIT_TYPE_POINT, type WrapPolygonHit } from './drawingTextWrap.ts';
import type { ParaDrawing } from './ParaDrawing.ts';
import {
  type EditedObject,
  placesOfPoint,
  TrackNewPointWrapPolygon,
  TrackPointWrapPointWrapPolygon,
} from './wrapPolygonTracks.ts';

type OutlineHit = Extract<WrapPolygonHit, { hit: true }>;

/** So near, in pixels, a finger takes a point; the line between two of them offers less. */
const fingerReach = 22;
/**
 * A share of fingerReach: 0.6 of 22 pixels lets a finger take a line from less than 13.2 pixels
 * away.
 */
const lineShare = 0.6;
/** Fewer points make no outline. */
const fewest = 3;

/** The outline that text follows around a drawing, while its points are offered. */
export class WrapOutlineMarks implements DrawingMarks {
  constructor(
    private readonly controller: DrawingObjectsController,
    readonly drawing: CGraphicObjectBase,
    private readonly holder: ParaDrawing,
  ) {}

  /**
   * Read from the polygon at each use, so an outline that has been replaced is never edited by its
   * old points.
   */
  get points(): ArrayWrapPoint {
    return this.holder.wrappingPolygon.calculatedPoints;
  }

  findPart(x: number, y: number): OutlineHit | null {
    const hit = this.holder.hitToWrapPolygonPoint(x, y);
    if (hit.hit) return hit;
    return global_mouseEvent.isFinger ? this.findNear(x, y, this.drawing.convertPixToMM(fingerReach)) : null;
  }

  private findNear(x: number, y: number, reach: number): OutlineHit | null {
    const { points } = this;
    const distances = points.map((point) => Math.hypot(point.x - x, point.y - y));
    // Without points the minimum is Infinity and the index -1; the comparison below then fails, no
    // line is found either, and the result is null.
    const pointNum = distances.indexOf(Math.min(...distances));
    // Near a corner the lines that meet there are at least as near as the point itself, so the
    // point has to be tried first.
    if (distances[pointNum]! < reach) return { hit: true, hitType: WRAP_HIT_TYPE_POINT, pointNum };
    // The first entry is paired with the last one through at(-1), which closes the outline. The
    // first line within reach is taken, not the nearest.
    const pointNum2 = points.findIndex(
      (to, index) => distanceToLine({ x, y }, points.at(index - 1)!, to) < lineShare * reach,
    );
    // The line starts one entry before its end: an end of 3 gives 2, and an end of 0 among 5
    // points gives 5 - 1 = 4.
    const pointNum1 = (pointNum2 || points.length) - 1;
    return pointNum2 < 0 ? null : { hit: true, hitType: 1, pointNum1, pointNum2 };
  }

  hit(x: number, y: number, page: number): Omit<DrawingHit, 'marks'> | null {
    const { drawing, holder } = this;
    const hit = holder.PageNum === page ? this.findPart(x, y) : null;
    if (!hit) return null;
    const index = hit.hitType === WRAP_HIT_TYPE_POINT ? hit.pointNum : -1;
    return { drawing, place: 'point', index, cursor: 'crosshair', content: null, link: null };
  }

  press(_hit: DrawingHit, _event: CMouseEventHandler, x: number, y: number): void {
    const part = this.findPart(x, y);
    // The part is looked up again, because a DrawingHit has only -1 for a line and cannot tell
    // which points it runs between.
    if (part) this.controller.changeCurrentState(new WrapOutlineState(this.controller, this, part, x, y));
  }

  /** A point goes. */
  removePoint(index: number): void {
    const { holder, points } = this;
    const places = placesOfPoint(points, index);
    // The places of the first point are left out of the count. If it is stored at both ends, a
    // square has 5 - 2 = 3 and may lose a corner, but a triangle has 4 - 2 = 2 and stays whole.
    if (points.length - placesOfPoint(points, 0).length < fewest) return;
    this.controller.changeDrawings(historydescription_Document_EditWrapOutline, () =>
      holder.setWrapOutline(points.filter((_point, at) => !places.includes(at))),
    );
  }

  draw(painter: CAutoshapeTrack, page: number): void {
    if (this.holder.PageNum === page) painter.DrawEditWrapPointsPolygon(this.points, null);
  }

  end(): void {
    this.controller.selection.wrapPolygonSelection = null;
    this.controller.updateOverlay();
  }
}

function distanceToLine(at: { x: number; y: number }, from: { x: number; y: number }, to: typeof from): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const length = dx * dx + dy * dy;
  // The share is clamped so that the distance is to the stretch between the ends, not to the
  // endless line: from (0, 0) to (10, 0), the point (13, 4) gives 1.3, cut to 1, and a distance of
  // 5. Two ends in one place would divide by zero, so the share is 0 there.
  const share = length ? Math.min(1, Math.max(0, ((at.x - from.x) * dx + (at.y - from.y) * dy) / length)) : 0;
  return Math.hypot(from.x + share * dx - at.x, from.y + share * dy - at.y);
}

/** The outline was pressed: a point moves, and from between two points a new one is drawn out. */
class WrapOutlineState extends CDrawingControllerStateBase {
  /**
   * Decides what a release means: a commit of the track, or a mere click.
   */
  private isDragged = false;

  constructor(
    controller: DrawingObjectsController,
    private readonly marks: WrapOutlineMarks,
    private readonly part: OutlineHit,
    private readonly startX: number,
    private readonly startY: number,
  ) {
    super(controller);
  }

  private startTrack(): void {
    const { part, drawingObjects: controller } = this;
    const edited = this.marks.drawing as EditedObject & CGraphicObjectBase;
    controller.arrTrackObjects = [
      part.hitType === WRAP_HIT_TYPE_POINT
        ? new TrackPointWrapPointWrapPolygon(edited, part.pointNum)
        : new TrackNewPointWrapPolygon(edited, part.pointNum1),
    ];
    this.isDragged = true;
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    // The button is no longer held, so the release is made up for here.
    if (!event.IsLocked) return this.onMouseUp(event);
    const { drawingObjects: controller, startX, startY, marks, part } = this;
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, marks.drawing.selectStartPage);
    // The threshold counts only until the drag begins; after that the point also follows the
    // smallest movement, even back to its start.
    if (!this.isDragged && Math.abs(x - startX) <= MOVE_DELTA && Math.abs(y - startY) <= MOVE_DELTA) return true;
    if (!this.isDragged) this.startTrack();
    // A finger seldom comes down right on a point.
    const from = part.hitType === WRAP_HIT_TYPE_POINT ? marks.points[part.pointNum]! : { x: startX, y: startY };
    // The movement since the press is added to the point's own place, so it does not jump to the
    // pointer: a point at 50, pressed at 52 and dragged to 60, goes to 58. For a line the start
    // cancels out and the new point is at the pointer.
    for (const track of controller.arrTrackObjects)
      if (track instanceof TrackPointWrapPointWrapPolygon || track instanceof TrackNewPointWrapPolygon)
        track.track(x + from.x - startX, y + from.y - startY);
    controller.updateOverlay();
    return true;
  }

  /** A double click, or one with the control key, removes a point. */
  override onMouseUp({ CtrlKey, ClickCount }: CMouseEventHandler): boolean {
    const { drawingObjects: controller, marks, part } = this;
    if (this.isDragged) {
      controller.commitTracks(historydescription_Document_EditWrapOutline);
      return true;
    }
    // The state is left before a point goes, since the part it holds is numbered by the outline as
    // it was.
    this.cancel();
    if (part.hitType === WRAP_HIT_TYPE_POINT && (CtrlKey || ClickCount > 1)) marks.removePoint(part.pointNum);
    return true;
  }
}
