/*
 * Draws a small button off the lower right corner of the selection, and opens the fill menu when
 * it is pressed. Painting and pressing both work out the place from the current selection, so the
 * button moves along with it. It is nowhere while the flag is off, no sheet is there or the
 * selection has no box.
 */
import { drawButton, type GridMark, buttonSize as size } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

const gap = 6;

/** The button that stands beside cells which were just filled, and leads to other ways to fill them. */
export class FillButton implements GridMark {
  isShown = false;

  constructor(private readonly view: WorkbookView) {}

  /**
   * The flag counts for presses at once, and for the picture from the paint that is asked for
   * here.
   */
  show(isShown: boolean): void {
    this.isShown = isShown;
    this.view.requestPaint();
  }

  private get place(): { x: number; y: number } | null {
    const { view } = this;
    const box = this.isShown && view.sheet ? view.boxInView(view.selectedRange) : null;
    return box && { x: box.x + box.w + gap, y: box.y + box.h + gap };
  }

  paint(context: CanvasRenderingContext2D): void {
    const { place } = this;
    if (!place) return;
    const { x, y } = place;
    drawButton(context, x, y);
    context.fillRect(x + 4, y + 4, 5, 5);
    context.fillRect(x + 4, y + 10, 5, 2);
    context.beginPath();
    context.moveTo(x + 11, y + 10);
    context.lineTo(x + 16, y + 10);
    context.lineTo(x + 13.5, y + 13);
    context.fill();
  }

  press(x: number, y: number, reach: number): boolean {
    const { place } = this;
    if (
      !place ||
      x < place.x - reach ||
      y < place.y - reach ||
      x > place.x + size + reach ||
      y > place.y + size + reach
    )
      return false;
    this.view.openFillMenu(place.x, place.y + size);
    return true;
  }
}
