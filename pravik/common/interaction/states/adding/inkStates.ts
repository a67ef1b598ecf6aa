/*
 * Draws freehand ink strokes and erases them. The pen state collects points in a polyline track
 * while the button is held, finishes the track on release and then makes itself the current state
 * again, ready for another stroke. The eraser state changes no drawing while it moves: it gathers
 * the strokes it touches, each with a preview that is painted over the page. Only the release
 * removes them, together in one change.
 */
import { historydescription_Spreadsheet_Remove } from '../../../base/codes/historyDescriptions.ts';
import { CreateSolidFillRGBA } from '../../../format/fills/createFill.ts';
import type { CLn } from '../../../format/lines/CLn.ts';
import { ExecuteNoHistory } from '../../../history/ExecuteNoHistory.ts';
import { isInk } from '../../../shapes/create/createShape.ts';
import { withHitDistance } from '../../../shapes/geometry/hit.ts';
import type { CGraphicObjectBase } from '../../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../../shapes/objects/CGroupShape.ts';
import type { CShape } from '../../../shapes/objects/CShape.ts';
import { g_mouse_button_right } from '../../../view/pointer/events.ts';
import type { CMouseEventHandler } from '../../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../../DrawingObjectsController.ts';
import type { CAutoshapeTrack } from '../../overlay/CAutoshapeTrack.ts';
import { OverlayObject } from '../../tracks/OverlayObject.ts';
import { PolyLine } from '../../tracks/polyline.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage } from '../controllerStates.ts';
import { AddingState } from './AddingState.ts';

/** The pen writes stroke after stroke, until it is put away. Each is one step to undo. */
export class CInkDrawState extends AddingState<PolyLine> {
  constructor(
    controller: DrawingObjectsController,
    private readonly pen: CLn,
  ) {
    super(controller);
  }

  protected begin(x: number, y: number, page: number): PolyLine {
    const track = new PolyLine(this.drawingObjects.drawingObjects, page, this.pen);
    track.addPoint(x, y);
    return track;
  }

  /**
   * A press that finds a stroke still in hand ends that stroke. The place of the press is not
   * added to it.
   */
  protected press(track: PolyLine): void {
    this.release(track);
  }

  protected move(track: PolyLine, event: CMouseEventHandler, x: number, y: number): void {
    // A move without the button means that the release was missed, so the stroke ends here and
    // this point is left out.
    if (event.IsLocked) track.tryAddPoint(x, y);
    else this.release(track);
  }

  protected release(track: PolyLine): void {
    const { drawingObjects: controller } = this;
    // A tap leaves a dot.
    const [{ x, y }] = track.arrPoint as [{ x: number; y: number }];
    // The second point, one pixel to the right, gives the path a length.
    if (track.arrPoint.length === 1) track.addPoint(x + track.convertPixToMM(1), y);
    this.finish(track, false);
    // Has to come after finish, so that this state is the current one in the end, whichever state
    // finish leaves behind.
    controller.changeCurrentState(this);
  }
}

/** So far from a stroke, in millimetres, the eraser still takes it. */
const reach = 1;

/** Erased strokes fade, until the eraser is lifted. */
function fade(ink: CShape): OverlayObject {
  // The preview is an opaque white line laid over the stroke. It works on copies of pen and
  // geometry, so the stroke itself keeps its look, and making them leaves nothing to undo. The
  // stroke must have both a pen and a geometry.
  return ExecuteNoHistory(
    () => {
      const pen = ink.pen!.createDuplicate();
      pen.setFill(CreateSolidFillRGBA(255, 255, 255, 255));
      // One point more on either side, so that the white covers the edges of the stroke too: a pen
      // of 12,700 becomes 12,700 + 25,400 = 38,100.
      pen.setW((pen.w ?? 0) + 2 * emuPerPoint);
      return new OverlayObject(ink.getGeometry()!.createDuplicate(), ink.extX, ink.extY, null, pen, ink.transform);
    },
    null,
    [],
  );
}
const emuPerPoint = 12_700;

/** The eraser takes whole strokes; all that it goes over before it is lifted is one step to undo. */
export class CInkEraseState extends CDrawingControllerStateBase {
  /**
   * The strokes touched since the press, with their previews. They are still among the drawings
   * until the release.
   */
  private readonly erased = new Map<CShape, OverlayObject>();
  /**
   * Where the eraser was last, on the page of the press; null while it is lifted.
   */
  private last: { x: number; y: number; page: number } | null = null;

  get isDrawing(): boolean {
    return this.last !== null;
  }

  override onMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (event.Button === g_mouse_button_right) return true;
    this.last = { x, y, page };
    this.eraseAt(x, y);
    return true;
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    const { last } = this;
    if (!last) return true;
    // The button came up unseen: what was gathered so far is removed now.
    if (!event.IsLocked) return this.onMouseUp();
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, last.page);
    // A quick hand leaves gaps between the places that it was seen at.
    const steps = Math.ceil(Math.hypot(x - last.x, y - last.y) / reach);
    // A way of 3.5 mm is tested at 4 places, 0.875 mm apart. Without any movement there are 0
    // steps, and nothing is divided by zero.
    for (let step = 1; step <= steps; step++)
      this.eraseAt(last.x + ((x - last.x) * step) / steps, last.y + ((y - last.y) * step) / steps);
    // The page stays that of the press, since x and y were converted to it.
    this.last = { ...last, x, y };
    return true;
  }

  private eraseAt(x: number, y: number): void {
    const { drawingObjects: controller, erased } = this;
    // The map only grows here, so a greater size means new previews, and only then is the overlay
    // painted again.
    const before = erased.size;
    for (const ink of inksOf(controller.drawingObjects.getDrawingObjects()))
      if (!erased.has(ink) && withHitDistance(reach, () => ink.hitInPath(x, y))) erased.set(ink, fade(ink));
    if (erased.size > before) controller.updateOverlay();
  }

  override draw(painter: CAutoshapeTrack): void {
    if (this.last?.page === painter.PageIndex)
      for (const preview of this.erased.values()) preview.draw(painter.Graphics);
  }

  override onMouseUp(): boolean {
    const { drawingObjects: controller, erased } = this;
    // Copied before drop empties the map.
    const inks = [...erased.keys()];
    this.drop();
    // A pass that touched nothing opens no step to undo.
    if (inks.length)
      controller.changeDrawings(historydescription_Spreadsheet_Remove, () => controller.removeAllInks(inks));
    return true;
  }

  /** What it went over stays; the eraser stays in the hand. */
  drop(): void {
    this.erased.clear();
    this.last = null;
    this.drawingObjects.updateOverlay();
  }
}

/**
 * Goes down into groups at any depth and yields the strokes in them, never the group itself.
 */
function* inksOf(drawings: readonly CGraphicObjectBase[]): Generator<CShape> {
  for (const drawing of drawings)
    if (drawing instanceof CGroupShape) yield* inksOf(drawing.spTree);
    else if (isInk(drawing)) yield drawing;
}
