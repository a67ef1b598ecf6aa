import { isStraight, isTextBoxPreset } from '../../../shapes/create/createShape.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../../view/pointer/mouse.ts';
import { Snapping } from '../../arrange/Snapping.ts';
import { type JoinedPlace, SiteFinder } from '../../connectors/SiteFinder.ts';
import type { DrawingObjectsController } from '../../DrawingObjectsController.ts';
import type { CAutoshapeTrack } from '../../overlay/CAutoshapeTrack.ts';
import { NewShapeTrack } from '../../tracks/newShape.ts';
import { MOVE_DELTA } from '../controllerStates.ts';
import { AddingState } from './AddingState.ts';

/** A finger that taps does not rest on one point. */
const fingerDelta = 3;

/** A shape is drawn out from corner to corner. A press that stays where it is puts in one of the usual size. */
export class StartAddNewShape extends AddingState<NewShapeTrack> {
  private start = { x: 0, y: 0 };
  private isMoved = false;
  private readonly sites: SiteFinder | null;
  private readonly snapping: Snapping;

  constructor(
    controller: DrawingObjectsController,
    readonly preset: string,
  ) {
    super(controller);
    this.sites = isStraight(preset) ? new SiteFinder(controller.drawingObjects) : null;
    this.snapping = new Snapping(controller);
  }

  private siteAt(x: number, y: number, isFinger: boolean): JoinedPlace | null {
    return this.sites?.find(x, y, isFinger) ?? null;
  }

  protected begin(x: number, y: number): NewShapeTrack {
    const start = this.siteAt(x, y, global_mouseEvent.isFinger);
    this.start = { x, y };
    const [startX, startY] = start ? [start.place.x, start.place.y] : this.snapping.stopPoint(global_mouseEvent, x, y);
    return new NewShapeTrack(this.preset, startX, startY, this.drawingObjects.drawingObjects, start);
  }

  /** Before a line begins, the mouse already shows what it can be joined to. */
  override onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const { sites } = this;
    if (sites && !this.isDrawing && !event.isFinger) {
      const { offered: before } = sites;
      sites.find(x, y, false);
      if (sites.offered !== before) this.drawingObjects.updateOverlay();
    }
    return super.onMouseMove(event, x, y, page);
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
    if (!this.isMoved) return;
    const end = this.siteAt(x, y, event.isFinger);
    // In proportion or on a step, the way of the pointer decides.
    const isFree = !end && !event.ShiftKey;
    const [endX, endY] = isFree ? this.snapping.stopPoint(event, x, y) : [end?.place.x ?? x, end?.place.y ?? y];
    track.track(event, endX, endY, end);
  }

  override draw(painter: CAutoshapeTrack): void {
    this.sites?.draw(painter);
    if (this.isDrawing) this.snapping.draw(painter);
  }

  protected release(track: NewShapeTrack): void {
    if (!this.isMoved) track.takeUsualSize();
    // People go on with the text of a box.
    if (this.finish(track) && isTextBoxPreset(this.preset)) this.drawingObjects.startEditTextCurrentShape();
  }
}
