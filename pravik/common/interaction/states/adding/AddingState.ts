import { historydescription_Presentation_AddDrawing } from '../../../base/codes/historyDescriptions.ts';
import type { CShape } from '../../../shapes/objects/CShape.ts';
import { g_mouse_button_right } from '../../../view/pointer/events.ts';
import type { CMouseEventHandler } from '../../../view/pointer/mouse.ts';
import type { NewDrawingTrack } from '../../tracks/NewDrawingTrack.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage } from '../controllerStates.ts';

/** The pointer draws something new. From the first press on, that stays on its page. */
export abstract class AddingState<Track extends NewDrawingTrack> extends CDrawingControllerStateBase {
  protected track: Track | null = null;
  private page = 0;
  /** What is drawn is meant for the selected drawings. */
  protected readonly isForSelected: boolean = false;

  /** Something has begun. */
  get isDrawing(): boolean {
    return this.track !== null;
  }

  protected abstract begin(x: number, y: number, page: number): Track;
  /** The button goes down again, while something is being drawn. */
  protected abstract press(track: Track, event: CMouseEventHandler, x: number, y: number): void;
  protected abstract move(track: Track, event: CMouseEventHandler, x: number, y: number): void;
  protected abstract release(track: Track, event: CMouseEventHandler): void;

  override onMouseDown(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    const { drawingObjects: controller, track } = this;
    if (event.Button === g_mouse_button_right) return true;
    if (track) {
      const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, this.page);
      this.press(track, event, x, y);
    } else {
      this.page = page;
      this.track = this.begin(pageX, pageY, page);
      if (!this.isForSelected) controller.resetSelection();
      controller.arrPreTrackObjects = [this.track];
      controller.swapTrackObjects();
    }
    controller.updateOverlay();
    return true;
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    const { track } = this;
    if (!track) return true;
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, this.page);
    this.move(track, event, x, y);
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(event: CMouseEventHandler): boolean {
    if (this.track) this.release(this.track, event);
    return true;
  }

  /** Drops what has begun; the tool stays in the hand. */
  drop(): void {
    this.track = null;
    this.drawingObjects.clearTrackObjects();
    this.drawingObjects.updateOverlay();
  }

  /** What was drawn comes onto the page, as one step to undo. Unless it is selected, the text keeps the cursor. */
  protected finish(track: Track, isSelected = true): CShape | null {
    const { drawingObjects: controller, page } = this;
    this.track = null;
    controller.commitTracks(historydescription_Presentation_AddDrawing);
    if (track.added && isSelected) {
      controller.selectAlone(track.added, page);
      controller.drawingObjects.sendGraphicObjectProps();
    }
    return track.added;
  }
}
