/*
 * Turns a drag of the pointer into a rectangle on the page where it began, and hands it to the
 * document. The start is the one piece of state: pressing sets it, moving and letting go both work
 * out the rectangle from it, and dropping clears it together with the preview. Places are in
 * millimetres until the finished area is passed on in points.
 */
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { PointerMode } from '../../word/document/pointer/pointerModes.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';

/** A smaller area is a press that slipped, in millimetres. */
const smallest = 1;

/** Marks what is to be blacked out: a drag draws an area, and a press on one takes it away. It stays in the hand. */
export class MarkTool implements PointerMode {
  /**
   * Null while no drag is under way; moving then sets just the cursor.
   */
  private start: { x: number; y: number; page: number } | null = null;

  constructor(
    private readonly document: CPDFDoc,
    private readonly onEnd: () => void,
  ) {}

  down(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    this.document.turnToPage(page);
    this.document.leaveText();
    this.start = { x, y, page };
  }

  /** The area from where the drag began, no larger than its page. */
  private area(x: number, y: number, page: number): { x0: number; y0: number; x1: number; y1: number } | null {
    const { start, document } = this;
    const size = start && document.pdfPages[start.page];
    if (!start || !size) return null;
    // The pointer may be over another page by now, so its place is first expressed in the start
    // page's coordinates and then clamped. On a page 210 wide, a drag from x 50 to 230 gives 50 to
    // 210.
    const place = document.DrawingDocument?.ConvertCoordsToAnotherPage(x, y, page, start.page) ?? { X: x, Y: y };
    const inside = (value: number, most: number): number => Math.min(Math.max(0, value), most);
    const [endX, endY] = [inside(place.X, size.width), inside(place.Y, size.height)];
    return {
      x0: Math.min(start.x, endX),
      y0: Math.min(start.y, endY),
      x1: Math.max(start.x, endX),
      y1: Math.max(start.y, endY),
    };
  }

  move(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { DrawingDocument: view } = this.document;
    view?.SetCursorType('crosshair');
    const area = this.area(x, y, page);
    if (area) view?.showFigure({ ...area, page: this.start!.page, isLine: false, isErasing: true });
  }

  up(_event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { document, start } = this;
    const area = this.area(x, y, page);
    // Dropping clears the start, so the area and the start are read before it.
    this.drop();
    if (!area || !start) return;
    const { x0, y0, x1, y1 } = area;
    // Both sides have to be short: 0.4 by 0.3 counts as a press, while 30 by 0.5 still marks a
    // thin strip.
    if (x1 - x0 < smallest && y1 - y0 < smallest) document.removeMarkAt(start.x, start.y, start.page);
    else
      document.markAreas(start.page, [
        [x0 / g_dKoef_pt_to_mm, y0 / g_dKoef_pt_to_mm, x1 / g_dKoef_pt_to_mm, y1 / g_dKoef_pt_to_mm],
      ]);
  }

  drop(): void {
    this.start = null;
    this.document.DrawingDocument?.showFigure(null);
  }

  cancel(): void {
    this.drop();
    this.document.pointerMode = null;
    this.document.DrawingDocument?.SetCursorType('default');
    this.onEnd();
  }
}
