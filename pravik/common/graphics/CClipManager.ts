/*
 * Keeps nested rectangular clips and hands their intersection to BaseObject as one clip. Adding
 * narrows the current intersection; removing drops the newest rectangle and intersects the
 * remaining ones afresh, since a narrowed result can't be widened back. A clip already set is
 * removed before its replacement is given.
 */
import type { Rect } from './types.ts';

export class _rect implements Rect {
  x = 0;
  y = 0;
  w = 0;
  h = 0;
}

/** A stack of clip rectangles; their intersection is the clip in force. */
export class CClipManager {
  clipRects: Rect[] = [];
  curRect: Rect = new _rect();
  BaseObject: { SetClip(rect: Rect): void; RemoveClip(): void } | null = null;

  AddRect(x: number, y: number, w: number, h: number): void {
    const rect = { x, y, w, h };
    const isFirst = this.clipRects.length === 0;
    if (!isFirst) this.BaseObject?.RemoveClip();
    this.clipRects.push(rect);
    this.curRect = isFirst ? { ...rect } : this.IntersectRect(this.curRect, rect);
    this.BaseObject?.SetClip(this.curRect);
  }

  RemoveRect(): void {
    if (this.clipRects.length === 0) return;
    this.clipRects.pop();
    this.BaseObject?.RemoveClip();
    if (this.clipRects.length === 0) return;
    this.curRect = this.clipRects.reduce((first, second) => this.IntersectRect(first, second));
    this.BaseObject?.SetClip(this.curRect);
  }

  IntersectRect(first: Rect, second: Rect): Rect {
    const x = Math.max(first.x, second.x);
    const y = Math.max(first.y, second.y);
    // Rectangles that don't meet give size 0, not a negative one: spans 0 to 10 and 20 to 30 give
    // x 20 and w 0.
    return {
      x,
      y,
      w: Math.max(0, Math.min(first.x + first.w, second.x + second.w) - x),
      h: Math.max(0, Math.min(first.y + first.h, second.y + second.h) - y),
    };
  }
}
