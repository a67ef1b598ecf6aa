/*
 * Lets people choose and drag the figures of a PDF page's notes. FigureMarks finds the figure
 * under the pointer; a press on it adds ChosenFigures to the controller's marks and passes the
 * same press on, so one gesture both chooses and drags. A drag state then draws a preview on the
 * overlay and changes the figures only on release, within changeDrawings. An index links a hit to
 * its press, so both must count the same list in the same order.
 */
import { historydescription_CommonDrawings_MoveShapes } from '../../common/base/codes/historyDescriptions.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { type DrawingHit, plainPointer } from '../../common/interaction/hits/DrawingHit.ts';
import { hitSelected, hitSurface } from '../../common/interaction/hits/hitTest.ts';
import type { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../../common/interaction/overlay/DrawingMarks.ts';
import {
  CDrawingControllerStateBase,
  CheckCoordsNeedPage,
  MOVE_DELTA,
} from '../../common/interaction/states/controllerStates.ts';
import { HitInLine, withHitDistance } from '../../common/shapes/geometry/hit.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import type { CPDFPage } from '../model/CPDFPage.ts';
import type { CPdfAnnot } from './CPdfAnnot.ts';
import { type CalloutEnd, DragCalloutState, endsOfCallout } from './DragCalloutState.ts';

/** So near to the line of a figure, in pixels, the pointer takes hold of it. */
const [reach, fingerReach] = [5, 14];

/**
 * Turns the reach from pixels into millimetres. Where the page offers no scale, it reckons with 96
 * pixels to the inch: 5 pixels give 5 * 25.4 / 96, about 1.32 mm.
 */
function reachOf(page: CPDFPage): number {
  const pixels = global_mouseEvent.isFinger ? fingerReach : reach;
  return page.presentation?.DrawingDocument?.GetMMPerDot(pixels) ?? (pixels * 25.4) / 96;
}

type Hit = Omit<DrawingHit, 'marks'>;
const hitOf = (index: number): Hit => ({
  drawing: null,
  place: 'point',
  index,
  cursor: 'move',
  content: null,
  link: null,
});

/** Figures follow the pointer, all that are chosen together. */
class MoveFiguresState extends CDrawingControllerStateBase {
  /**
   * Null until the pointer has gone farther than MOVE_DELTA; a release before that changes
   * nothing. Afterwards the threshold no longer counts, so the figures can be brought back close
   * to where they began.
   */
  private way: readonly [x: number, y: number] | null = null;

  constructor(
    controller: DrawingObjectsController,
    private readonly figures: readonly CPdfAnnot[],
    private readonly startX: number,
    private readonly startY: number,
    private readonly page: number,
  ) {
    super(controller);
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    // The start was measured on this.page, so the pointer is converted to that page before the two
    // are subtracted.
    const { x, y } = CheckCoordsNeedPage(pageX, pageY, page, this.page);
    const [dx, dy] = [x - this.startX, y - this.startY];
    if (!this.way && Math.hypot(dx, dy) <= MOVE_DELTA) return true;
    // With the shift key, they move along one axis only.
    if (event.ShiftKey) this.way = Math.abs(dx) > Math.abs(dy) ? [dx, 0] : [0, dy];
    else this.way = [dx, dy];
    this.drawingObjects.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    const { drawingObjects: controller, figures, way } = this;
    this.cancel();
    if (!way) return true;
    controller.changeDrawings(historydescription_CommonDrawings_MoveShapes, () => {
      // The way is in millimetres and Move takes points, hence the division.
      for (const figure of figures) figure.Move(way[0] / g_dKoef_pt_to_mm, way[1] / g_dKoef_pt_to_mm);
    });
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    const { figures, way } = this;
    if (way && painter.PageIndex === this.page) for (const figure of figures) drawFigure(painter, figure, ...way);
  }
}

function isWithin(figure: CPdfAnnot, x: number, y: number): boolean {
  const { l, t, r, b } = figure.getRectBounds();
  return x >= l && x <= r && y >= t && y <= b;
}

function drawFigure(painter: CAutoshapeTrack, figure: CPdfAnnot, dx = 0, dy = 0): void {
  for (const line of figure.getLines()) {
    const points = line.map(({ x, y }) => ({ x: x + dx, y: y + dy }));
    painter.DrawEditWrapPointsTrackLines(points, null);
  }
}

/** The figures that somebody has taken, until a press beside them. */
class ChosenFigures implements DrawingMarks {
  constructor(
    private readonly page: CPDFPage,
    private readonly controller: DrawingObjectsController,
    readonly figures: readonly CPdfAnnot[],
  ) {}

  draw(painter: CAutoshapeTrack): void {
    for (const figure of this.figures) drawFigure(painter, figure);
    const ends = this.ends.map(({ x, y }) => [x, y] as const);
    if (ends.length) painter.drawParts(null, [], ends);
  }

  /** What people can drag of the lines that lead from texts. */
  private get ends(): readonly CalloutEnd[] {
    // Worked out anew at each access, so the ends follow a figure that has moved.
    return this.figures.flatMap(endsOfCallout);
  }

  /** The ends come behind the figures. */
  hit(x: number, y: number): Hit | null {
    const limit = reachOf(this.page);
    // Ends are tested before figures, since a figure beneath would otherwise take the hit. Their
    // indexes follow on: with 2 figures, 0 and 1 are the figures and 2 is the first end.
    const end = this.ends.findIndex((one) => Math.hypot(one.x - x, one.y - y) <= limit);
    if (end >= 0) return { ...hitOf(this.figures.length + end), cursor: 'crosshair' };
    const index = this.figures.findIndex((figure) => isWithin(figure, x, y));
    return index < 0 ? null : hitOf(index);
  }

  press({ index }: Pick<DrawingHit, 'index'>, event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { controller, figures } = this;
    if (event.Button === g_mouse_button_right) return;
    // For the index of a figure the difference is negative and finds no end, so all chosen figures
    // move, whichever was hit. With 2 figures, index 1 looks up -1, and index 3 the second end.
    const end = this.ends[index - figures.length];
    controller.changeCurrentState(
      end ? new DragCalloutState(controller, end, page) : new MoveFiguresState(controller, figures, x, y, page),
    );
  }

  end(): void {}
}

/** The figures that notes have drawn on a page. They lie in the page: drawings over it, and their handles, come first. */
export class FigureMarks implements DrawingMarks {
  constructor(private readonly page: CPDFPage) {}

  draw(): void {}

  hit(x: number, y: number, index: number): Hit | null {
    const { page } = this;
    const figures = page.getFigures();
    if (!figures.length) return null;
    const limit = reachOf(page);
    const isOn = (line: readonly { x: number; y: number }[]): boolean =>
      line.slice(1).some((to, at) => HitInLine(null, x, y, line[at]!.x, line[at]!.y, to.x, to.y));
    // A text is hit anywhere in its box, other figures only near their lines, so a press in the
    // middle of a large square is no hit.
    const isOnLine = (figure: CPdfAnnot): boolean =>
      (figure.isFilled && isWithin(figure, x, y)) || figure.getLines().some(isOn);
    // HitInLine is given no limit here, so the search runs inside withHitDistance. Where figures
    // overlap, the last in the list wins.
    const found = withHitDistance(limit, () => figures.findLastIndex(isOnLine));
    if (found < 0 || hitSurface(page, x, y, index, plainPointer)) return null;
    return page.graphicObjects.getSelectedArray().some((drawing) => hitSelected(drawing, x, y)) ? null : hitOf(found);
  }

  /** With a key held, those that were taken before stay so. */
  press(hit: DrawingHit, event: CMouseEventHandler, x: number, y: number, index: number): void {
    const { graphicObjects: controller } = this.page;
    const figure = this.page.getFigures()[hit.index];
    if (!figure) return;
    const chosen = [...controller.marks].find((marks) => marks instanceof ChosenFigures);
    const others = (event.ShiftKey || event.CtrlKey) && chosen ? chosen.figures : [];
    controller.resetSelection();
    const next = new ChosenFigures(this.page, controller, [...others, figure]);
    controller.addMarks(next);
    // Index 0 is a figure, as the list has at least one, so this starts a move and not the drag of
    // an end. With the right button, the figures are chosen but no drag starts.
    next.press({ index: 0 }, event, x, y, index);
  }
}
