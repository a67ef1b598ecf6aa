import type { Range } from '../base/Range.ts';
import type { Hit } from './viewPlaces.ts';
import type { WorkbookView } from './WorkbookView.ts';

type Point = Pick<PointerEvent, 'clientX' | 'clientY'>;

/** So far within a corner lies the cell that it belongs to, in pixels. */
const depth = 10;
/** On a way outwards of so many pixels the finger comes over the corner. */
const approach = 40;

/** Where a finger points that began so far from the corner's own cell. */
function aimOf(finger: number, start: number, distance: number): number {
  const way = finger - start;
  // On its way inwards the finger comes to that cell by itself.
  if (way * distance > 0) return Math.abs(way) < Math.abs(distance) ? start + distance : finger;
  return finger + distance * Math.max(0, 1 - Math.abs(way) / approach);
}

/**
 * A corner of some cells that is dragged. It is taken from beside: that begins in the corner's own cell, so that a drag along
 * a row stays in that row. Further on a finger means the cell that it lies on; a mouse goes on holding the corner.
 */
export class HeldCorner {
  private start = { x: 0, y: 0 };
  private distance = { x: 0, y: 0 };
  isHeld = false;
  private isMouse = false;

  constructor(private readonly view: WorkbookView) {}

  /** `corner` is its place in the view, `cells` are those that it belongs to. */
  take({ clientX, clientY }: Point, corner: { x: number; y: number } | null, cells: Range, isMouse = false): void {
    const { view } = this;
    this.isHeld = true;
    this.isMouse = isMouse;
    const box = view.boxInView(cells);
    this.start = { x: clientX, y: clientY };
    this.distance = { x: 0, y: 0 };
    if (!corner || !box) return;
    const { left, top } = view.grid.getBoundingClientRect();
    const inwards = (middle: number): number => Math.max(-depth, Math.min(middle, depth));
    this.distance = {
      x: corner.x + inwards(box.x + box.w / 2 - corner.x) - (clientX - left),
      y: corner.y + inwards(box.y + box.h / 2 - corner.y) - (clientY - top),
    };
  }

  /** What the corner has come to. */
  hitAt({ clientX, clientY }: Point): Hit | null {
    const { start, distance, view, isMouse } = this;
    if (!this.isHeld) return null;
    const point = {
      clientX: isMouse ? clientX + distance.x : aimOf(clientX, start.x, distance.x),
      clientY: isMouse ? clientY + distance.y : aimOf(clientY, start.y, distance.y),
    };
    return view.hitAt(point, true);
  }
}
