import type { Rect } from './types.ts';

/** The extent of what was drawn; empty while its lower corner lies above its upper one. */
export class CBoundsController {
  min_x = 0xffff;
  min_y = 0xffff;
  max_x = -0xffff;
  max_y = -0xffff;
  posX = 0;
  posY = 0;
  extX = 0;
  extY = 0;
  /** The page rectangles that were given last. */
  Rects: Rect[] = [];

  /** Empties the record without touching a canvas. */
  ClearNoAttack(): void {
    this.min_x = 0xffff;
    this.min_y = 0xffff;
    this.max_x = -0xffff;
    this.max_y = -0xffff;
    this.extX = 0;
    this.extY = 0;
  }

  CheckPoint(x: number, y: number): void {
    this.min_x = Math.min(this.min_x, x);
    this.min_y = Math.min(this.min_y, y);
    this.max_x = Math.max(this.max_x, x);
    this.max_y = Math.max(this.max_y, y);
    this.extX = this.max_x - this.min_x;
    this.extY = this.max_y - this.min_y;
  }

  CheckRect(x: number, y: number, w: number, h: number): void {
    this.CheckPoint(x, y);
    this.CheckPoint(x + w, y + h);
  }

  /** Widens a record that holds something. */
  Widen(distance: number): void {
    if (this.min_x > this.max_x) return;
    this.CheckRect(this.min_x - distance, this.min_y - distance, this.extX + 2 * distance, this.extY + 2 * distance);
  }

  /** Wipes the recorded area, a pixel more on each side, and empties the record. */
  Clear(context: CanvasRenderingContext2D): void {
    if (this.min_x <= this.max_x && this.min_y <= this.max_y) {
      context.clearRect(this.min_x - 5, this.min_y - 5, this.extX + 10, this.extY + 10);
    }
    this.ClearNoAttack();
  }

  /** Takes new page rectangles; nothing happens while they stay as they are. */
  CheckPageRects(rects: readonly Rect[], context: CanvasRenderingContext2D): void {
    const isSame =
      rects.length === this.Rects.length &&
      rects.every(({ x, y, w, h }, index) => {
        const last = this.Rects[index]!;
        return x === last.x && y === last.y && w === last.w && h === last.h;
      });
    if (isSame) return;
    this.Clear(context);
    this.Rects = rects.map((rect) => ({ ...rect }));
    for (const { x, y, w, h } of rects) this.CheckRect(x, y, w, h);
  }
}
