import { textBoxPreset } from '../../../shapes/create/createShape.ts';
import type { CMouseEventHandler } from '../../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../../DrawingObjectsController.ts';
import { NewShapeTrack } from '../../tracks/newShape.ts';
import { MOVE_DELTA } from '../controllerStates.ts';
import { AddingState } from './AddingState.ts';

/** A finger that taps does not rest on one point. */
const fingerDelta = 3;

/** A shape is drawn out from corner to corner. A press that stays where it is puts in one of the usual size. */
export class StartAddNewShape extends AddingState<NewShapeTrack> {
  private start = { x: 0, y: 0 };
  private isMoved = false;

  constructor(
    controller: DrawingObjectsController,
    readonly preset: string,
  ) {
    super(controller);
  }

  protected begin(x: number, y: number): NewShapeTrack {
    this.start = { x, y };
    return new NewShapeTrack(this.preset, x, y, this.drawingObjects.drawingObjects);
  }

  /** The release was lost: this is a new attempt. */
  protected press(): void {
    this.cancel();
  }

  protected move(track: NewShapeTrack, event: CMouseEventHandler, x: number, y: number): void {
    if (!event.IsLocked) {
      this.release(track);
      return;
    }
    const delta = event.isFinger ? fingerDelta : MOVE_DELTA;
    this.isMoved ||= Math.abs(x - this.start.x) > delta || Math.abs(y - this.start.y) > delta;
    if (this.isMoved) track.track(event, x, y);
  }

  protected release(track: NewShapeTrack): void {
    if (!this.isMoved) track.takeUsualSize();
    // People go on with the text of a box.
    if (this.finish(track) && this.preset === textBoxPreset) this.drawingObjects.startEditTextCurrentShape();
  }
}
