/*
 * Runs the drag of one guide, from the press until the button is released. The place under way is
 * kept here in millimetres, and the presentation gets a new list of guides just once, at the end.
 * Moves pass through the snapping, update the place, tell the interface and redraw the overlay.
 */
import { editor } from '../../common/base/globals.ts';
import { Snapping } from '../../common/interaction/arrange/Snapping.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import {
  CDrawingControllerStateBase,
  CheckCoordsNeedPage,
  MOVE_DELTA,
} from '../../common/interaction/states/controllerStates.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { Slide } from '../model/Slide.ts';
import { CSlideGuide, GdPosToMm, MmToGdPos } from './ViewProperties.ts';

/** A place as people read it, in tenths of a millimetre. */
const rounded = (place: number): number => Math.trunc(place * 10 + 0.5) / 10;

/** A guide follows the pointer. Dragged off the slide, it goes. */
export class TrackGuideState extends CDrawingControllerStateBase {
  /**
   * Once set it stays set, so a guide brought back to where it started is still being dragged.
   * GuideMarks reads it to know who draws the guide.
   */
  tracked = false;
  /** Where it stands, in millimetres. */
  private place: number;
  private readonly page: number;
  private readonly snapping: Snapping;

  constructor(
    controller: DrawingObjectsController,
    private readonly slide: Slide,
    readonly guide: CSlideGuide,
    private readonly startX: number,
    private readonly startY: number,
  ) {
    // The place and the page have to be set before the first call of tell, which reads both.
    super(controller);
    this.place = GdPosToMm(guide.pos);
    this.page = slide.presentation!.Slides.indexOf(slide);
    this.snapping = new Snapping(controller);
    this.tell(startX, startY);
  }

  /** Tells the interface where to show how far from the edge the guide stands. */
  private tell(x: number, y: number): void {
    const view = this.slide.presentation!.DrawingDocument;
    const point = view?.ConvertCoordsToCursorWR(x, y, this.page);
    if (point) editor?.sendEvent('kwe_onTrackGuide', rounded(this.place), point.X, point.Y);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    // A move without the button held means that its release was missed, so the drag ends here.
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, this.page);
    const isHorizontal = this.guide.isHorizontal();
    // Movement along the guide does not count: a horizontal one dragged from (40, 95.3) to (60,
    // 95.8) has moved 0.5, not 20.
    this.tracked ||= Math.abs(isHorizontal ? y - this.startY : x - this.startX) > MOVE_DELTA;
    if (!this.tracked) return true;
    // A horizontal guide can go just up and down, so snapping looks at that direction alone and
    // the other coordinate stays with the pointer.
    const axes = { isAcross: !isHorizontal, isDown: isHorizontal };
    const [stopX, stopY] = this.snapping.stopPoint(event, x, y, axes);
    this.place = isHorizontal ? stopY : stopX;
    this.tell(isHorizontal ? x : stopX, isHorizontal ? stopY : y);
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    const { guide, place, tracked, slide } = this;
    const presentation = slide.presentation!;
    // The values needed below were taken beforehand, and the drag is ended before the guides
    // change. A mere click stops after this and leaves no change behind.
    this.cancel();
    if (!tracked) return true;
    const isHorizontal = guide.isHorizontal();
    // Both edges still belong to the slide: 0 keeps the guide, -4 removes it.
    const isOnSlide = place >= 0 && place <= (isHorizontal ? presentation.Height : presentation.Width);
    const moved = isOnSlide ? [new CSlideGuide(MmToGdPos(place), isHorizontal)] : [];
    // The guide is found by identity and replaced at its own index, so the order stays. Its place
    // is rounded to a whole step: 120 mm becomes 2721, which reads back as about 119.99 mm.
    presentation.changeGuides(presentation.getGuides().flatMap((one) => (one === guide ? moved : [one])));
    return true;
  }

  override cancel(): void {
    super.cancel();
    editor?.sendEvent('kwe_onTrackGuide');
  }

  override draw(painter: CAutoshapeTrack): void {
    if (this.tracked && painter.PageIndex === this.page) painter.drawGuide(this.guide.isHorizontal(), this.place);
    this.snapping.draw(painter);
  }
}
