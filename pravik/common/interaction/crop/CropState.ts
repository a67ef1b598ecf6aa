/*
 * Passes the movement of the pointer on to the marks of a crop. The sides and the pointer's place
 * are kept from the press, and each move hands over the whole distance since then, so rounding
 * can't add up. A release only ends the drag: the crop stays open and nothing is written yet.
 */
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage, NullState } from '../states/controllerStates.ts';
import type { CropGrip, CropMarks } from './CropMarks.ts';

/** The frame of a crop, or the picture behind it, follows the pointer. */
export class CropState extends CDrawingControllerStateBase {
  private readonly from: { readonly frame: CropMarks['frame']; readonly picture: CropMarks['picture'] };
  private readonly start: readonly [x: number, y: number];

  constructor(
    controller: DrawingObjectsController,
    private readonly marks: CropMarks,
    private readonly grip: CropGrip,
    startX: number,
    startY: number,
  ) {
    super(controller);
    this.from = { frame: marks.frame, picture: marks.picture };
    this.start = marks.toOwn(startX, startY);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    // A move that arrives unlocked ends the drag just as a release does.
    if (!event.IsLocked) return this.onMouseUp();
    const { marks, grip, from, start } = this;
    // Brings the point to the drawing's page first, so a pointer that has strayed onto another
    // page is still measured from the same origin.
    const point = CheckCoordsNeedPage(pageX, pageY, page, marks.drawing.selectStartPage);
    const [x, y] = marks.toOwn(point.x, point.y);
    marks.drag(grip, from, x - start[0], y - start[1], event.ShiftKey);
    return true;
  }

  override onMouseUp(): boolean {
    this.drawingObjects.changeCurrentState(new NullState(this.drawingObjects));
    return true;
  }

  override cancel(): void {
    // Undoes this drag alone; what earlier drags did to the crop remains.
    this.marks.restore(this.from);
    super.cancel();
  }
}
