/*
 * Turns what the pointer does on the canvas into scrolling and into the look of the bar. A press
 * is sorted by `evt_mousedown`: an arrow starts repeated steps, the thumb starts a drag, and the
 * track waits for the click that follows. Flags on the scroll bar object carry that choice over to
 * the move, release and leave handlers. Movement ends in the `scrollBy` methods, or for a drag in
 * `applyY` and `applyX` directly, which keep the position and tell the owner. Places are compared
 * in device pixels of the canvas, as `getMousePosition` gives them.
 */
import { g_kwe_plugins } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { WheelInput } from '../pointer/mouse.ts';
import type { ScrollObject } from './ScrollObject.ts';
import { AnimationType, ArrowType } from './settings.ts';

/**
 * The `wheelDelta` that counts as one whole notch.
 */
const deltaOfNotch = 120;

interface Point {
  readonly x: number;
  readonly y: number;
}

/** The pointer on a scroll bar: its thumb, its arrows, its track and the wheel. */
export const scrollPointer = methodsOf<ScrollObject>()({
  listen(): void {
    const { canvas } = this;
    // Set as properties: while the mouse is captured, the editor calls them by these names.
    canvas.onmousedown = (event) => this.evt_mousedown(event);
    canvas.onmousemove = (event) => this.evt_mousemove(event);
    canvas.onmouseup = (event) => this.evt_mouseup(event);
    canvas.onmouseout = (event) => this.evt_mouseout(event);
    canvas.onclick = (event) => this.evt_click(event);
    // The handler prevents the page from scrolling, which browsers ignore in a passive listener.
    canvas.addEventListener('wheel', (event) => this.evt_mousewheel(event), { passive: false });
    // The bar then hears of the pointer outside the window too.
    canvas.onpointerdown = (event) => canvas.setPointerCapture(event.pointerId);
  },

  // Across the bar the test begins at the canvas edge and not at the thumb, so the narrow gap
  // beside the thumb still counts as the thumb.
  isOverThumb({ x, y }: Point): boolean {
    const { scroller } = this;
    const right = scroller.x + scroller.w;
    const bottom = scroller.y + scroller.h;
    if (this.settings.isVerticalScroll) return x >= 0 && x <= right && y >= scroller.y && y <= bottom;
    return x >= scroller.x && x <= right && y >= 0 && y <= bottom;
  },

  // On a bar 200 long with arrows of 13, places 0 to 13 are the first arrow and 187 to 200 the
  // last. Where a very short bar makes them overlap, the first one wins. Whether arrows are shown
  // is left to `shownArrowAt`.
  arrowAt({ x, y }: Point): ArrowType {
    const { arrowDim, isVerticalScroll } = this.settings;
    const [at, length] = isVerticalScroll ? [y, this.canvasH] : [x, this.canvasW];
    if (at >= 0 && at <= arrowDim) return isVerticalScroll ? ArrowType.ARROW_TOP : ArrowType.ARROW_LEFT;
    if (at >= length - arrowDim && at <= length) {
      return isVerticalScroll ? ArrowType.ARROW_BOTTOM : ArrowType.ARROW_RIGHT;
    }
    return ArrowType.NONE;
  },

  shownArrowAt(point: Point): ArrowType {
    return this.settings.showArrows ? this.arrowAt(point) : ArrowType.NONE;
  },

  // A negative number goes up or left.
  scrollBySteps(steps: number): void {
    if (this.settings.isVerticalScroll) this.scrollByY(steps * this.settings.vscrollStep);
    else this.scrollByX(steps * this.settings.hscrollStep);
  },

  /** Scrolls by what is seen at once; the last of it stays in sight. */
  scrollByScreens(screens: number): void {
    const { isVerticalScroll, screenH, screenW, vscrollStep, hscrollStep } = this.settings;
    // With 400 units in sight and a step of 10 this moves by 390. The larger of the two keeps a
    // view smaller than a step from moving by nothing or backwards.
    if (isVerticalScroll) this.scrollByY(screens * Math.max(vscrollStep, screenH - vscrollStep));
    else this.scrollByX(screens * Math.max(hscrollStep, screenW - hscrollStep));
  },

  evt_mousedown(event: MouseEvent): void {
    if (event.button !== 0) return;
    event.preventDefault();
    const point = this.getMousePosition(event);
    const arrow = this.shownArrowAt(point);
    // Set for a press on the track too: until the release, `evt_mousemove` then leaves the look
    // alone.
    this.mouseDown = true;
    // A drag whose release brought no click leaves this set, and it would swallow the next click
    // on the track.
    this.mouseUp = false;
    if (arrow !== ArrowType.NONE) {
      this.mouseDownArrow = true;
      this.arrowState = arrow;
      this.animState = AnimationType.ARROW_HOVER;
      this._draw();
      this.holdArrow(arrow === ArrowType.ARROW_BOTTOM || arrow === ArrowType.ARROW_RIGHT ? 1 : -1);
    } else if (this.isOverThumb(point)) {
      this.scrollerMouseDown = true;
      // Keeps the held point under the pointer. A thumb at 40 pressed at 52 gives 12, so a move to
      // 60 puts the thumb at 48.
      this.grabOffset = this.settings.isVerticalScroll ? point.y - this.scroller.y : point.x - this.scroller.x;
      this.animState = AnimationType.SCROLL_ACTIVE;
      this._draw();
      if (this.onLockMouse && this.offLockMouse) this.onLockMouse(event);
    }
  },

  /** Scrolls at once, and again and again while the button stays down. */
  holdArrow(direction: number): void {
    const repeat = (delay: number): void => {
      // By default the second step comes after 300 milliseconds and the later ones 50 apart.
      this.scrollTimeout = setTimeout(() => {
        // Leaving a pressed arrow clears `mouseDown`, and the repetition ends here even if the
        // timer was not cleared.
        if (!this.mouseDown) return;
        // The next turn is set before the scroll, so a `stopHeldPress` called while the owner is
        // being told of the scroll cancels that one as well.
        repeat(this.settings.arrowRepeatFreq);
        this.scrollBySteps(direction);
      }, delay);
    };
    // `scrollTimeout` holds one timer. An older one has to go first, since once overwritten it
    // could no longer be cleared.
    this.stopHeldPress();
    repeat(this.settings.initialDelay);
    this.scrollBySteps(direction);
  },

  evt_mousemove(event: MouseEvent): void {
    const point = this.getMousePosition(event);
    if (this.scrollerMouseDown) {
      this.dragThumb((this.settings.isVerticalScroll ? point.y : point.x) - this.grabOffset);
      return;
    }
    if (!this.mouseDown) this.showHover(point);
  },

  /** Moves the content so that the thumb, which is held, stands at a place. */
  dragThumb(place: number): void {
    const isVertical = this.settings.isVerticalScroll;
    const [first, last, end] = isVertical
      ? [this.dragMinY, this.dragMaxY, this.maxScrollY2]
      : [this.dragMinX, this.dragMaxX, this.maxScrollX2];
    const thumb = Math.round(Math.min(Math.max(place, first), last));
    // With the track starting at 14 and a coefficient of 10, a thumb at 64 means position 500. The
    // last place takes the end itself, because the product of rounded pixels and a fraction might
    // miss it slightly.
    const position = thumb === last ? end : Math.min(end, (thumb - first) * this.scrollCoeff);
    // Holding the thumb still at the end would otherwise report the end again with each move of
    // the pointer.
    this.moveble = true;
    // The thumb goes in as it was dragged and is not worked out again from the position, so it
    // stays with the pointer.
    if (isVertical) this.applyY(position, thumb);
    else this.applyX(position, thumb);
    this.moveble = false;
  },

  /** Takes the look for what lies under the pointer. */
  showHover(point: Point): void {
    const arrow = this.shownArrowAt(point);
    if (arrow !== ArrowType.NONE) {
      this.lastArrowState = this.arrowState;
      this.arrowState = arrow;
      this.animState = AnimationType.ARROW_HOVER;
    } else {
      this.arrowState = ArrowType.NONE;
      this.animState = this.isOverThumb(point) ? AnimationType.SCROLL_HOVER : AnimationType.NONE;
    }
    this._draw();
  },

  evt_mouseup(event: MouseEvent): void {
    this.handleEvents('onmouseup', event);
    g_kwe_plugins?.enablePointerEvents();
    event.preventDefault();
    this.mouseDown = false;
    this.stopHeldPress();
    const point = this.getMousePosition(event);
    if (this.scrollerMouseDown) {
      // The browser sends a click after this release; `evt_click` sees the flag, clears it and
      // does nothing else.
      this.mouseUp = true;
      this.scrollerMouseDown = false;
      this.lastAnimState = AnimationType.SCROLL_ACTIVE;
    }
    this.mouseDownArrow = false;
    // Comes after the flags are cleared, because the paint takes the colour of a pressed arrow
    // from `mouseDownArrow`.
    this.showHover(point);
    if (this.onLockMouse && this.offLockMouse) this.offLockMouse(event);
  },

  evt_mouseout(event: MouseEvent): void {
    if (this.settings.showArrows) {
      // Leaving an arrow ends its press. A drag of the thumb goes on outside the bar, so its flags
      // stay.
      if (this.mouseDownArrow) this.mouseDown = false;
      this.mouseDownArrow = false;
      this.handleEvents('onmouseout', event);
    }
    this.arrowState = ArrowType.NONE;
    this.animState = this.scrollerMouseDown ? AnimationType.SCROLL_ACTIVE : AnimationType.NONE;
    this._draw();
  },

  /** A click on the track scrolls towards it. */
  evt_click(event: MouseEvent): void {
    if (this.mouseUp) {
      this.mouseUp = false;
      return;
    }
    const point = this.getMousePosition(event);
    const isVertical = this.settings.isVerticalScroll;
    const [at, length] = isVertical ? [point.y, this.canvasH] : [point.x, this.canvasW];
    // The arrows, and the pixel of margin next to them, are not track. Without arrows only the
    // margin is left out.
    if (at <= this.arrowPosition || at >= length - this.arrowPosition) return;
    const start = isVertical ? this.scroller.y : this.scroller.x;
    const size = isVertical ? this.scroller.h : this.scroller.w;
    // A click on the thumb itself meets neither condition. With a thumb from 60 to 100, a click at
    // 150 goes one screen forward and one at 80 does nothing.
    if (start > at) this.scrollByScreens(-1);
    else if (start + size < at) this.scrollByScreens(1);
  },

  /** A notch of the wheel is so many steps; a touch pad sends parts of a notch, which scroll as much less. */
  evt_mousewheel(event: Event & WheelInput): void {
    // A horizontal bar returns before `preventDefault`, so the wheel keeps its usual effect there.
    if (!this.settings.isVerticalScroll) return;
    event.preventDefault();
    const { wheelDelta, detail = 0 } = event;
    // The two measures have opposite signs: a positive `wheelDelta` is up, a positive `detail` is
    // down.
    const isUp = wheelDelta === undefined ? detail <= 0 : wheelDelta > 0;
    // A delta of 60 is half a notch: with a step of 10 and one line it scrolls 5 units. Anything
    // above 120 still counts as one notch, and an event without `wheelDelta` as a whole one.
    const part = wheelDelta ? Math.min(1, Math.abs(wheelDelta) / deltaOfNotch) : 1;
    const { vscrollStep, wheelScrollLines } = this.settings;
    const distance = vscrollStep * wheelScrollLines * part;
    this.scrollByY(isUp ? -distance : distance);
  },
});
