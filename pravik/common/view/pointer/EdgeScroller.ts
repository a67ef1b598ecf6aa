import { cancelFrame, nextFrame } from '../frames.ts';

/** Pixels inside the edge from which on a drag scrolls. */
const zone = 24;
/** So far the pointer must have gone towards an edge: a drag that begins there is not meant to scroll yet. */
const leastTravel = 8;
/** Pixels for each frame and pixel beyond the start of the zone, and at most. */
const pace = 0.25;
const fastest = 40;

export interface ScrollableView {
  /** The part of the view that nothing covers, in pixels of the window. */
  visibleBox(): { left: number; top: number; right: number; bottom: number };
  /** Scrolls by so many pixels; answers whether anything moved. */
  scrollBy(x: number, y: number): boolean;
}

interface Point {
  readonly X: number;
  readonly Y: number;
}

function speedAt(at: number, start: number, from: number, to: number): number {
  const limit = (speed: number): number => Math.max(-fastest, Math.min(fastest, speed * pace));
  if (at < from + zone && at < start - leastTravel) return limit(at - from - zone);
  if (at > to - zone && at > start + leastTravel) return limit(at - to + zone);
  return 0;
}

/**
 * Scrolls a view for as long as something is dragged near its edge or beyond it: faster further out, once a frame, and
 * what is dragged moves along at each step.
 */
export class EdgeScroller {
  private start: Point | null = null;
  private point: Point | null = null;
  private move: () => void = () => {};
  private frame: number | null = null;

  constructor(private readonly view: ScrollableView) {}

  /** The pointer is at a point of the window; `move` drags what it holds to where it is. */
  follow(point: Point, move: () => void): void {
    this.point = { X: point.X, Y: point.Y };
    this.start ??= this.point;
    this.move = move;
    this.frame ??= nextFrame(this.step);
  }

  stop(): void {
    if (this.frame !== null) cancelFrame(this.frame);
    this.frame = this.start = this.point = null;
  }

  private readonly step = (): void => {
    this.frame = null;
    const { start, point, view } = this;
    if (!start || !point) return;
    const { left, top, right, bottom } = view.visibleBox();
    const x = speedAt(point.X, start.X, left, right);
    const y = speedAt(point.Y, start.Y, top, bottom);
    if (!x && !y) return;
    if (view.scrollBy(x, y)) this.move();
    // The move may have ended the drag.
    if (this.point) this.frame ??= nextFrame(this.step);
  };
}
