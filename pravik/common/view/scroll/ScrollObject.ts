import { KweBrowser } from '../../base/browser.ts';
import { editor } from '../../base/globals.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { isRightToLeftSheet } from '../rightToLeft.ts';
import { CArrowDrawer } from './CArrowDrawer.ts';
import { ScrollListeners } from './ScrollListeners.ts';
import { scrollDrawing } from './scrollDrawing.ts';
import { scrollPointer } from './scrollPointer.ts';
import { AnimationType, ArrowType, defaultScrollSettings, type ScrollSettings } from './settings.ts';

const groups = [scrollDrawing, scrollPointer] as const;

/** What "onscrollvertical" and "onscrollhorizontal" tell. */
export interface ScrollRecord {
  scrollD: number;
  scrollPositionY: number;
  maxScrollY: number;
  scrollPositionX: number;
  maxScrollX: number;
}

/** The thumb, in device pixels. */
export interface ThumbRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

type Axis = 'x' | 'y';

/**
 * A scroll bar on a canvas of its own. It keeps the position of the content in the content's units and tells its owner
 * of every change; `scrollCoeff` turns pixels of the thumb into those units.
 */
export interface ScrollObject extends MethodsIn<typeof groups> {}
export class ScrollObject extends ScrollListeners {
  settings: ScrollSettings;
  readonly canvas: HTMLCanvasElement;
  readonly context: CanvasRenderingContext2D;
  canvasW = 0;
  canvasH = 0;
  canvasOriginalW = 0;
  canvasOriginalH = 0;
  readonly scroller: ThumbRect = { x: 0, y: 0, w: 0, h: 0 };
  scrollVCurrentY = 0;
  scrollHCurrentX = 0;
  /** Where the content ends, and how far the bar goes. */
  maxScrollY = 0;
  maxScrollX = 0;
  maxScrollY2 = 0;
  maxScrollX2 = 0;
  scrollCoeff = 0;
  /** From the canvas edge to the track of the thumb. */
  arrowPosition = 0;
  dragMinY = 0;
  dragMaxY = 0;
  dragMinX = 0;
  dragMaxX = 0;
  /** While one of the three is set, a position that stays as it is tells nobody that the end is reached. */
  reinit = false;
  moveble = false;
  lock = false;
  mouseDown = false;
  /** A drag of the thumb has just ended: the click that follows is none on the track. */
  mouseUp = false;
  mouseDownArrow = false;
  scrollerMouseDown = false;
  /** Where on the thumb it is held. */
  grabOffset = 0;
  animState: AnimationType = AnimationType.NONE;
  lastAnimState: AnimationType = AnimationType.NONE;
  arrowState: ArrowType = ArrowType.NONE;
  lastArrowState: ArrowType = ArrowType.NONE;
  scrollTimeout: ReturnType<typeof setTimeout> | null = null;
  isResizeArrows = false;
  piperImgVert: HTMLCanvasElement | null = null;
  piperImgHor: HTMLCanvasElement | null = null;
  ArrowDrawer: CArrowDrawer;
  onLockMouse: ((event: Event) => void) | null = null;
  offLockMouse: ((event: Event) => void) | null = null;
  /** May replace the distance of a vertical scroll. */
  _correctScrollByYDelta: ((delta: number) => { isChange: boolean; Pos: number }) | null = null;
  /** Whether the owner refuses the vertical scroll that it was just told of. */
  checkDisableCurrentScroll: (() => boolean) | null = null;

  /** The passing from one look to the next. */
  fade: {
    from: readonly number[];
    to: readonly number[];
    step: number;
    timer: ReturnType<typeof setTimeout> | null;
  } | null = null;
  /** The arrow buttons are as long as the bar is broad, unless the owner says how long. */
  readonly isSquareArrows: boolean;
  /** The ratio for which the pictures of the bar were made. */
  pictureRatio = 0;

  constructor(parent: string | HTMLElement, settings: Partial<ScrollSettings> = {}) {
    super();
    this.settings = { ...defaultScrollSettings, ...settings };
    this.isSquareArrows = settings.arrowDim === undefined;
    const element = typeof parent === 'string' ? document.getElementById(parent) : parent;
    if (!element) throw new Error(`The page has no element for the scroll bar: ${String(parent)}`);
    this.canvas = document.createElement('canvas');
    this.canvas.style.cssText = 'position: absolute; left: 0; top: 0; touch-action: none; user-select: none';
    element.append(this.canvas);
    this.context = this.canvas.getContext('2d')!;
    this.ArrowDrawer = new CArrowDrawer(this.settings);
    this.listen();
    this.bind('mouseup.main mouseout', () => this.stopHeldPress());
    this.Repos();
  }

  /** Takes what changed: the size of the bar's element, of the view and of the content, or the looks. */
  Repos(settings: Partial<ScrollSettings> = {}): void {
    Object.assign(this.settings, settings);
    const { settings: now } = this;
    const parent = this.canvas.parentElement!;
    const ratio = KweBrowser.retinaPixelRatio;
    this._setDimension(parent.clientHeight, parent.clientWidth);
    if (this.pictureRatio !== ratio || settings.slimScroll !== undefined || settings.piperColor !== undefined) {
      this.pictureRatio = ratio;
      this._initPiperImg();
    }
    if (settings.arrowColor !== undefined) this.ArrowDrawer = new CArrowDrawer(now);
    this._setScrollerHW();

    const isVertical = now.isVerticalScroll;
    const length = isVertical ? this.canvasH : this.canvasW;
    this.arrowPosition = now.showArrows ? now.arrowDim + this._roundForScale(1) : this._roundForScale(1);
    const track = Math.max(0, length - 2 * this.arrowPosition);
    const [seen, content, beyond] = isVertical
      ? [now.screenH, now.contentH, now.overscrollH]
      : [now.screenW, now.contentW, now.overscrollW];
    const end = Math.max(0, content - seen);
    const last = end + Math.max(0, beyond);
    const share = last > 0 ? seen / (seen + last) : 1;
    const thumb = Math.min(track, Math.max(Math.round(track * share), Math.round(now.scrollerMinLength * ratio)));
    this.scrollCoeff = track > thumb ? last / (track - thumb) : 0;

    this.reinit = true;
    if (isVertical) {
      this.scroller.h = thumb;
      [this.maxScrollY, this.maxScrollY2] = [end, last];
      [this.dragMinY, this.dragMaxY] = [this.arrowPosition, this.arrowPosition + track - thumb];
      this.scroller.y = this.thumbAt(this.scrollVCurrentY, 'y');
      if (this.scrollVCurrentY > last) this.scrollToY(last);
    } else {
      this.scroller.w = thumb;
      [this.maxScrollX, this.maxScrollX2] = [end, last];
      [this.dragMinX, this.dragMaxX] = [this.arrowPosition, this.arrowPosition + track - thumb];
      this.scroller.x = this.thumbAt(this.scrollHCurrentX, 'x');
      if (this.scrollHCurrentX > last) this.scrollToX(last);
    }
    this.reinit = false;
    this._draw();
  }

  /** Removes the bar from the page. */
  Destroy(): void {
    this.stopHeldPress();
    this.stopFade();
    this.canvas.remove();
  }

  /** Where the thumb stands for a position. */
  thumbAt(position: number, axis: Axis, coefficient = this.scrollCoeff || 1): number {
    const isVertical = axis === 'y';
    const [first, last] = isVertical ? [this.dragMinY, this.dragMaxY] : [this.dragMinX, this.dragMaxX];
    const [length, thumb] = isVertical ? [this.canvasH, this.scroller.h] : [this.canvasW, this.scroller.w];
    let at = position / coefficient + this.arrowPosition;
    if (at < first) at = first + 1;
    else if (at > last) at = last;
    const end = length - (this.settings.showArrows ? this.arrowPosition : 0);
    if (at + thumb > end) at -= at + thumb - end;
    return Math.round(at);
  }

  /** Scrolls by a distance in content units. */
  scrollByY(delta: number, force = false): void {
    if (!this.settings.isVerticalScroll) return;
    const correction = this._correctScrollByYDelta?.(delta);
    let target = this.scrollVCurrentY + (correction?.isChange ? correction.Pos : delta);
    const isPastEnd = target > this.maxScrollY2;
    if (target < 0) target = 0;
    if (isPastEnd) {
      this.handleEvents('onscrollVEnd', target - this.maxScrollY);
      target = this.maxScrollY2;
    }
    this.moveble = isPastEnd;
    this.applyY(target, this.thumbAt(target, 'y'), force);
    this.moveble = false;
  }

  scrollByX(delta: number): void {
    if (!this.settings.isHorizontalScroll) return;
    let target = this.scrollHCurrentX + delta;
    const isPastEnd = target > this.maxScrollX2;
    if (target < 0) target = 0;
    if (isPastEnd) {
      this.handleEvents('onscrollHEnd', target - this.maxScrollX);
      target = this.maxScrollX2;
    }
    this.moveble = isPastEnd;
    this.applyX(target, this.thumbAt(target, 'x'));
    this.moveble = false;
  }

  /** Scrolls to a position in content units. */
  scrollToY(position: number): void {
    if (!this.settings.isVerticalScroll) return;
    const target = Math.min(Math.max(0, position), this.maxScrollY2);
    this.applyY(target, this.thumbAt(target, 'y', Math.max(1, this.scrollCoeff)));
  }

  scrollToX(position: number): void {
    if (!this.settings.isHorizontalScroll) return;
    const target = Math.min(Math.max(0, position), this.maxScrollX2);
    this.applyX(target, this.thumbAt(target, 'x', Math.max(1, this.scrollCoeff)));
  }

  private record(): ScrollRecord {
    const { scrollVCurrentY, scrollHCurrentX, maxScrollY, maxScrollX } = this;
    return {
      scrollD: this.settings.isVerticalScroll ? scrollVCurrentY : scrollHCurrentX,
      scrollPositionY: scrollVCurrentY,
      maxScrollY,
      scrollPositionX: scrollHCurrentX,
      maxScrollX,
    };
  }

  /** Whether a position that stays as it is tells the owner that the end is reached. */
  private isEndTold(position: number): boolean {
    return position > 0 && !this.reinit && !this.moveble && !this.lock;
  }

  applyY(position: number, thumb: number, force = false): void {
    const previous = { position: this.scrollVCurrentY, thumb: this.scroller.y };
    if (position === previous.position && !force) {
      if (this.isEndTold(position)) this.handleEvents('onscrollVEnd', { ...this.record(), pos: position });
      return;
    }
    this.scrollVCurrentY = position;
    this.scroller.y = thumb;
    this.handleEvents('onscrollvertical', this.record());
    if (this.checkDisableCurrentScroll?.()) {
      this.scrollVCurrentY = previous.position;
      this.scroller.y = previous.thumb;
      return;
    }
    this._draw();
  }

  applyX(position: number, thumb: number): void {
    if (position === this.scrollHCurrentX) {
      if (this.isEndTold(position)) this.handleEvents('onscrollHEnd', { ...this.record(), pos: position });
      return;
    }
    this.scrollHCurrentX = position;
    this.scroller.x = thumb;
    this._draw();
    this.handleEvents('onscrollhorizontal', this.record());
  }

  /** The position of the pointer in the canvas's device pixels. */
  getMousePosition(event: { readonly clientX: number; readonly clientY: number }): { x: number; y: number } {
    let left = 0;
    let top = 0;
    let element: HTMLElement | null = this.canvas;
    while (element && element !== document.body) {
      left += element.offsetLeft;
      top += element.offsetTop;
      element = element.offsetParent as HTMLElement | null;
    }
    const ratio = KweBrowser.retinaPixelRatio;
    const x = (Math.trunc(event.clientX * KweBrowser.zoom) - left + window.scrollX) * ratio;
    const y = (Math.trunc(event.clientY * KweBrowser.zoom) - top + window.scrollY) * ratio;
    return { x: isRightToLeftSheet(editor) ? this.canvasW - x : x, y };
  }

  stopHeldPress(): void {
    if (this.scrollTimeout !== null) clearTimeout(this.scrollTimeout);
    this.scrollTimeout = null;
  }
}

addMethods(ScrollObject, groups);
