import { cancelFrame, nextFrame } from '../frames.ts';
import { pointerPosition } from '../pointer/events.ts';
import type { ContactEvent, ScrollReport, ViewPoint } from './types.ts';

/** The momentum falls to a third in so many milliseconds: as people know it from their phones. */
const timeConstant = 325;
/** Pixels per millisecond: slower ends the momentum, faster is no finger. */
const slowest = 0.02;
const fastest = 8;
/** The speed at release is that of the last milliseconds; a finger that rested before has none. */
const speedWindow = 100;
const restingTime = 60;
/** A flick this soon after a touch adds to the momentum that the touch caught. */
const flickTime = 250;
/** In pixels: a finger never rests quite still. */
const smallestMove = 5;
/** A move so much longer in one direction scrolls in this direction alone. */
const lockRatio = 1.7;

/** What is scrolled. */
export interface ScrollTarget {
  GetScroll(): { x: number; y: number; maxX: number; maxY: number };
  ScrollTo(report: ScrollReport): void;
}

interface Sample extends ViewPoint {
  readonly time: number;
}

const limit = (value: number, from: number, to: number): number => Math.min(Math.max(value, from), to);

/** Moves a document under one finger, and on with its momentum when the finger leaves. */
export class CTouchScroller {
  private readonly target: ScrollTarget;
  private start: Sample = { X: 0, Y: 0, time: 0 };
  private samples: Sample[] = [];
  private from = { x: 0, y: 0, maxX: 0, maxY: 0 };
  private direction: ScrollReport['directionLocked'] | null = null;
  private speed = { x: 0, y: 0 };
  /** The speed that the finger stopped. */
  private caught = { x: 0, y: 0 };
  private frame: number | null = null;
  /** The contact stopped a document that moved: it is no tap. */
  isCaught = false;

  constructor(target: ScrollTarget) {
    this.target = target;
  }

  get isAnimating(): boolean {
    return this.frame !== null;
  }

  private sample(event: ContactEvent): Sample {
    const point = pointerPosition(event.touches?.[0] ?? event.changedTouches?.[0] ?? event);
    const last = this.samples.at(-1) ?? this.start;
    return { ...(point ?? { X: last.X, Y: last.Y }), time: event.timeStamp || performance.now() };
  }

  touchStart(event: ContactEvent): void {
    this.isCaught = this.isAnimating;
    this.caught = this.isAnimating ? this.speed : { x: 0, y: 0 };
    this.stop();
    this.samples = [];
    this.start = this.sample(event);
    this.samples = [this.start];
    this.from = this.target.GetScroll();
    this.direction = null;
  }

  touchMove(event: ContactEvent): void {
    const now = this.sample(event);
    this.samples.push(now);
    while (this.samples.length > 2 && now.time - this.samples[0]!.time > speedWindow) this.samples.shift();
    const x = now.X - this.start.X;
    const y = now.Y - this.start.Y;
    if (this.direction === null) {
      if (Math.hypot(x, y) < smallestMove) return;
      this.direction = this.directionOf(Math.abs(x), Math.abs(y));
      // The document leaves from where the finger is now: it does not jump.
      this.start = { ...now, time: this.start.time };
      return;
    }
    this.report(this.from.x - x, this.from.y - y, false);
  }

  private directionOf(x: number, y: number): ScrollReport['directionLocked'] {
    if (this.from.maxX <= 0 || y > x * lockRatio) return 'v';
    return x > y * lockRatio ? 'h' : 'n';
  }

  touchEnd(event: ContactEvent): void {
    const last = this.samples.at(-1)!;
    const first = this.samples[0]!;
    const time = event.timeStamp || performance.now();
    const duration = last.time - first.time;
    if (this.direction === null || duration <= 0 || time - last.time > restingTime) return;
    const isFlick = time - this.start.time < flickTime;
    const speedOf = (distance: number, caught: number): number => {
      const speed = -distance / duration;
      return limit(isFlick && speed * caught > 0 ? speed + caught : speed, -fastest, fastest);
    };
    this.speed = {
      x: this.direction === 'v' ? 0 : speedOf(last.X - first.X, this.caught.x),
      y: this.direction === 'h' ? 0 : speedOf(last.Y - first.Y, this.caught.y),
    };
    if (Math.hypot(this.speed.x, this.speed.y) > slowest) this.animate(performance.now());
  }

  private animate(begin: number): void {
    const { x, y, maxX, maxY } = this.target.GetScroll();
    const { x: speedX, y: speedY } = this.speed;
    let left = { x, y };
    const step = (time: number): void => {
      const found = this.target.GetScroll();
      // Somebody has asked for another place meanwhile, and stays there.
      if (found.x !== left.x || found.y !== left.y) {
        this.stop();
        return;
      }
      const decay = Math.exp(-Math.max(0, time - begin) / timeConstant);
      const distance = timeConstant * (1 - decay);
      const wanted = { x: x + speedX * distance, y: y + speedY * distance };
      const isAtEnd = (at: number, end: number, speed: number): boolean => speed === 0 || at <= 0 || at >= end;
      this.speed = { x: speedX * decay, y: speedY * decay };
      const isOver =
        Math.hypot(this.speed.x, this.speed.y) <= slowest ||
        (isAtEnd(wanted.x, maxX, speedX) && isAtEnd(wanted.y, maxY, speedY));
      this.frame = isOver ? null : nextFrame(step);
      // The last report says that the document rests: it is painted anew then.
      this.report(wanted.x, wanted.y, !isOver);
      left = this.target.GetScroll();
    };
    this.frame = nextFrame(step);
  }

  private report(x: number, y: number, isAnimating: boolean): void {
    const { maxX, maxY } = this.from;
    this.target.ScrollTo({
      x: -limit(Math.round(x), 0, maxX),
      y: -limit(Math.round(y), 0, maxY),
      directionLocked: this.direction ?? 'n',
      isAnimating,
    });
  }

  /** Ends the momentum. The document then rests where it is. */
  stop(): void {
    if (this.frame === null) return;
    cancelFrame(this.frame);
    this.frame = null;
    const { x, y } = this.target.GetScroll();
    this.report(x, y, false);
  }
}
