/*
 * Turns a press on an outline into a click or a drag. The first state waits with what was hit
 * until the pointer has moved more than `MOVE_DELTA` along either axis, then hands over to the
 * second. Both change the one outline that `editing` holds, and the shape gets it when `commit()`
 * writes it as a step to undo. Cancelling a drag drops the outline instead.
 */
import type { CMouseEventHandler } from '../../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../../DrawingObjectsController.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage, MOVE_DELTA } from '../controllerStates.ts';
import type { CGeometryEditSelection, GeometryHit } from './CGeometryEditSelection.ts';

/** An outline was pressed, at a point or between two. */
export class PreGeometryEditState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    private readonly editing: CGeometryEditSelection,
    private readonly hit: GeometryHit,
    private readonly startX: number,
    private readonly startY: number,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (!event.IsLocked) return this.onMouseUp(event);
    const { drawingObjects: controller, editing, hit, startX, startY } = this;
    if (Math.abs(x - startX) <= MOVE_DELTA && Math.abs(y - startY) <= MOVE_DELTA) return true;
    // From a place between two points, a new one is drawn out.
    const point = hit.section ? editing.getOutline().addPoint(hit.section) : hit.point!;
    editing.setGmEditPointIdx(point);
    // The start of the press is passed on, not the present place, so the grip is measured from
    // where the button went down.
    controller.changeCurrentState(new GeometryEditState(controller, editing, { ...hit, point }, startX, startY));
    // The same move goes to the new state, so the distance already covered is not lost.
    return controller.onMouseMove(event, x, y, page);
  }

  /** A click takes a point. A double click, or one with the control key, removes it, or puts a new one on a line. */
  override onMouseUp({ CtrlKey, ClickCount }: CMouseEventHandler): boolean {
    const { editing, hit } = this;
    const outline = editing.getOutline();
    this.cancel();
    const isChange = CtrlKey || ClickCount > 1;
    if (hit.section) {
      // A plain click between two points changes nothing, not even the selected point.
      if (!isChange) return true;
      editing.setGmEditPointIdx(outline.addPoint(hit.section));
      editing.commit();
    } else if (isChange && !hit.side) {
      // When the outline refuses the removal, nothing is written and no step is made.
      if (!outline.deletePoint(hit.point!)) return true;
      editing.setGmEditPointIdx(null);
      editing.commit();
    } else editing.setGmEditPointIdx(hit.point);
    return true;
  }
}

/** A point or one of its handles follows the pointer. */
export class GeometryEditState extends CDrawingControllerStateBase {
  /** From the pointer to what it drags. */
  private readonly offset: readonly [x: number, y: number];

  constructor(
    controller: DrawingObjectsController,
    private readonly editing: CGeometryEditSelection,
    private readonly hit: GeometryHit & { readonly point: number },
    startX: number,
    startY: number,
  ) {
    super(controller);
    const outline = editing.getOutline();
    const point = outline.gmEditList[hit.point]!;
    // Without such a handle, the point itself is the reference.
    const at = (hit.side && outline.handleOf(point, hit.side)) || point;
    const [x, y] = editing.toShape(startX, startY);
    // Keeps the grip: a point at 10 pressed at 12 gives -2, so a pointer at 30 puts it at 28,
    // without a jump.
    this.offset = [at.x - x, at.y - y];
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.onMouseUp();
    const { editing, hit, offset } = this;
    const point = CheckCoordsNeedPage(pageX, pageY, page, editing.shape.selectStartPage);
    const [x, y] = editing.toShape(point.x, point.y);
    const place = [x + offset[0], y + offset[1]] as const;
    if (hit.side) editing.getOutline().moveHandle(hit.point, hit.side, ...place);
    else editing.getOutline().movePoint(hit.point, ...place);
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    // `cancel()` must not come before this: it would forget the moved outline, and the unchanged
    // one would be written.
    this.editing.commit();
    return true;
  }

  override cancel(): void {
    super.cancel();
    // The next `getOutline()` then reads the points from the shape again.
    this.editing.forget();
  }
}
