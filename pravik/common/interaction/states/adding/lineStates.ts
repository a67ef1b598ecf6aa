import { historydescription_Presentation_AddDrawing } from '../../../base/codes/historyDescriptions.ts';
import type { CMouseEventHandler } from '../../../view/pointer/mouse.ts';
import type { PointsTrack } from '../../tracks/pointsTrack.ts';
import { PolyLine } from '../../tracks/polyline.ts';
import { Spline } from '../../tracks/spline.ts';
import { AddingState } from './AddingState.ts';

/** A line is drawn in one stroke. One that comes back to its start is closed. */
export class PolyLineAddState extends AddingState<PolyLine> {
  protected begin(x: number, y: number, page: number): PolyLine {
    const track = new PolyLine(this.drawingObjects.drawingObjects, page);
    track.addPoint(x, y);
    return track;
  }

  protected press(): void {
    this.cancel();
  }

  protected move(track: PolyLine, event: CMouseEventHandler, x: number, y: number): void {
    if (event.IsLocked) track.tryAddPoint(x, y);
    else this.release(track, event);
  }

  protected release(track: PolyLine, { isFinger }: CMouseEventHandler): void {
    const { x, y } = track.arrPoint.at(-1)!;
    if (!track.canCreateShape()) this.cancel();
    else {
      track.isClosed = track.arrPoint.length > 2 && track.isNear(track.arrPoint[0], x, y, isFinger);
      this.finish(track);
    }
  }
}

/**
 * A line is drawn point by point. A double click ends it, and so does a press on the last point; one on the first point
 * closes it.
 */
export abstract class PointsAddState<Track extends PointsTrack & { isClosed: boolean }> extends AddingState<Track> {
  protected abstract create(page: number): Track;

  protected begin(x: number, y: number, page: number): Track {
    const track = this.create(page);
    track.addPoint(x, y);
    return track;
  }

  protected press(track: Track, event: CMouseEventHandler, x: number, y: number): void {
    const { ClickCount, isFinger } = event;
    track.dropFloatingPoint();
    const { arrPoint: points } = track;
    const isEnd = ClickCount > 1 || track.isNear(points.at(-1), x, y, isFinger);
    const isClosing = !isEnd && points.length > 2 && track.isNear(points[0], x, y, isFinger);
    if (!isEnd && !isClosing) {
      track.addPoint(x, y);
      return;
    }
    track.isClosed = isClosing;
    if (track.canCreateShape()) this.finish(track);
    else this.cancel();
  }

  protected move(track: Track, event: CMouseEventHandler, x: number, y: number): void {
    if (event.IsLocked) this.drag(track, event, x, y);
    // The finger has left the screen: nothing follows it.
    else if (!event.isFinger) track.followPointer(x, y);
  }

  protected abstract drag(track: Track, event: CMouseEventHandler, x: number, y: number): void;

  protected release(_track: Track, event: CMouseEventHandler): void {
    // Beyond the edge of the window, nobody can set another point.
    if (event.fromWindow) this.complete();
  }

  /** The points that are set become the line; false where they are too few. */
  complete(): boolean {
    const { track } = this;
    if (!track?.canCreateShape()) return false;
    track.dropFloatingPoint();
    this.finish(track);
    return true;
  }
}

/** Corner by corner; with the button held, the hand draws on. */
export class AddPolyLine2State extends PointsAddState<PolyLine> {
  protected create(page: number): PolyLine {
    return new PolyLine(this.drawingObjects.drawingObjects, page);
  }
  protected drag(track: PolyLine, { isFinger }: CMouseEventHandler, x: number, y: number): void {
    // A click that trembles sets a corner.
    if (track.isStroke || !track.isNear(track.arrPoint.at(-1), x, y, isFinger)) track.tryAddPoint(x, y);
  }
}

/** The way that the selected drawings take in the show. */
export class MotionPathState extends AddPolyLine2State {
  protected override readonly isForSelected = true;

  protected override finish({ contour }: PolyLine): null {
    const { drawingObjects: controller } = this;
    const { drawingObjects: surface } = controller;
    this.track = null;
    this.cancel();
    const drawings = new Set(controller.getSelectedArray().map((drawing) => drawing.group?.getMainGroup() ?? drawing));
    controller.changeDrawings(historydescription_Presentation_AddDrawing, () => {
      for (const drawing of drawings) surface.addMotionPath?.(drawing, contour);
    });
    return null;
  }
}

/** A curve through the points. */
export class SplineBezierState extends PointsAddState<Spline> {
  protected create(page: number): Spline {
    return new Spline(this.drawingObjects.drawingObjects, page);
  }
  /** While the button is held, the point that it has set can still be moved; from the first one, another is drawn. */
  protected drag(track: Spline, { isFinger }: CMouseEventHandler, x: number, y: number): void {
    if (track.arrPoint.length > 1) track.replaceLastPoint(x, y);
    else if (!track.isNear(track.arrPoint[0], x, y, isFinger)) track.addPoint(x, y);
  }
}
