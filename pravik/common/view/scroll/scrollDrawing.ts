/*
 * Paints a scroll bar onto its canvas: background, arrow buttons, thumb and grip, in device
 * pixels. The sizes and pictures live on the scroll bar object and have to be ready before a
 * paint, so `Repos` sets the canvas size first, makes the grips anew if the pixel ratio or their
 * looks changed, sizes the thumb and arrows, and calls `_draw` last. `_draw` paints from the
 * current state and asks `thumbColor` for the fill. While a colour is still passing, `thumbColor`
 * sets a timer that calls `_draw` again, so the two keep each other going until the fade is over.
 */
import { KweBrowser } from '../../base/browser.ts';
import { editor } from '../../base/globals.ts';
import { RgbaHexToRGBA } from '../../base/hexColor.ts';
import { methodsOf } from '../../base/methods.ts';
import { isRightToLeftSheet } from '../rightToLeft.ts';
import type { ScrollObject } from './ScrollObject.ts';
import { AnimationType, ArrowType } from './settings.ts';

/**
 * The most lines on a grip at a ratio of 1 or more. At 1.25 the picture is 16 pixels long with a
 * line at every second pixel, which would make eight without this limit.
 */
const gripLines = 7;
/**
 * With the default delay of 20 milliseconds a change of colour takes about 100.
 */
const fadeSteps = 5;

const channels = (color: string): readonly number[] => {
  const { R, G, B } = RgbaHexToRGBA(color);
  return [R, G, B];
};

export const scrollDrawing = methodsOf<ScrollObject>()({
  /** Takes the size of the canvas in view pixels. */
  _setDimension(height: number, width: number): void {
    const ratio = KweBrowser.retinaPixelRatio;
    const canvasH = Math.round(height * ratio);
    const canvasW = Math.round(width * ratio);
    // Compared in device pixels, so a new pixel ratio counts as a new size even when the element
    // kept its own.
    this.isResizeArrows = canvasH !== this.canvasH || canvasW !== this.canvasW;
    // Assigning a canvas its width or height clears it, even with the same number, so an unchanged
    // size must not get that far.
    if (!this.isResizeArrows) return;
    this.canvasOriginalH = height;
    this.canvasOriginalW = width;
    this.canvasH = this.canvas.height = canvasH;
    this.canvasW = this.canvas.width = canvasW;
    this.canvas.style.height = `${height}px`;
    this.canvas.style.width = `${width}px`;
  },

  /** Whole device pixels for a length: never more than it takes, so that the far side keeps its room. */
  _roundForScale(length: number): number {
    return Math.floor(length * KweBrowser.retinaPixelRatio);
  },

  /** Sizes what does not follow the content: the breadth of the thumb and the arrows. */
  _setScrollerHW(): void {
    const { settings, scroller } = this;
    const ratio = KweBrowser.retinaPixelRatio;
    // Half a view pixel rounded down: 0 at a ratio of 1, and 1 at a ratio of 2.
    const offset = this._roundForScale(0.5);
    const isVertical = settings.isVerticalScroll;
    // One view pixel of the breadth stays free. A bar 14 wide at a ratio of 2 gets a thumb of 26
    // device pixels that starts at 1, which leaves one pixel on either side of the 28.
    const breadth = Math.round(((isVertical ? this.canvasOriginalW : this.canvasOriginalH) - 1) * ratio);
    if (isVertical) [scroller.x, scroller.w] = [offset, breadth];
    else [scroller.y, scroller.h] = [offset, breadth];
    // This writes into the settings themselves. `Repos` reads `arrowDim` for the track only after
    // this call, so square buttons and the track agree.
    if (settings.slimScroll || this.isSquareArrows) settings.arrowSizeW = settings.arrowSizeH = breadth;
    if (this.isSquareArrows) settings.arrowDim = breadth;
    if (!settings.showArrows) return;
    // The drawer takes width before height. On a horizontal bar the two settings change places,
    // since there the first one lies along the other axis.
    if (isVertical) this.ArrowDrawer.InitSize(settings.arrowSizeW, settings.arrowSizeH, ratio);
    else this.ArrowDrawer.InitSize(settings.arrowSizeH, settings.arrowSizeW, ratio);
  },

  /** The grips on the thumbs: lines across them. */
  _initPiperImg(): void {
    const ratio = KweBrowser.retinaPixelRatio;
    const breadth = this.settings.slimScroll ? 3 : 5;
    const line = Math.max(1, Math.floor(ratio));
    // From the start of one line to the start of the next: the line and a gap of about one view
    // pixel. At a ratio of 2 that is 2 + 2 = 4 device pixels.
    const spacing = (ratio < 0.5 ? Math.ceil(ratio) : Math.round(ratio)) + line;
    const grip = (width: number, height: number, isVertical: boolean): HTMLCanvasElement => {
      const canvas = document.createElement('canvas');
      canvas.width = Math.round(width * ratio);
      canvas.height = Math.round(height * ratio);
      const context = canvas.getContext('2d')!;
      context.fillStyle = this.settings.piperColor;
      const length = isVertical ? canvas.height : canvas.width;
      // Below a ratio of 1 the lines are not counted and simply fill the length of the picture.
      for (let at = 0, count = 0; at < length && (ratio < 1 || count < gripLines); at += spacing, count++) {
        if (isVertical) context.fillRect(0, at, canvas.width, line);
        else context.fillRect(at, 0, line, canvas.height);
      }
      return canvas;
    };
    this.piperImgVert = grip(breadth, 13, true);
    this.piperImgHor = grip(13, breadth, false);
  },

  // Only lays the path; the caller fills and strokes it. The corners are quadratic curves with the
  // corner of the rectangle as control point.
  roundRect(x: number, y: number, width: number, height: number, radius = 1): void {
    const { context } = this;
    const right = x + width;
    const bottom = y + height;
    context.beginPath();
    context.moveTo(x + radius, y);
    context.lineTo(right - radius, y);
    context.quadraticCurveTo(right, y, right, y + radius);
    context.lineTo(right, bottom - radius);
    context.quadraticCurveTo(right, bottom, right - radius, bottom);
    context.lineTo(x + radius, bottom);
    context.quadraticCurveTo(x, bottom, x, bottom - radius);
    context.lineTo(x, y + radius);
    context.quadraticCurveTo(x, y, x + radius, y);
    context.closePath();
  },

  /** The colour of the thumb now: it passes from that of the last state to that of the next in a few steps. */
  thumbColor(): string {
    const { settings, animState } = this;
    const look =
      animState === AnimationType.SCROLL_ACTIVE
        ? settings.scrollerActiveColor
        : animState === AnimationType.SCROLL_HOVER
          ? settings.scrollerHoverColor
          : settings.scrollerColor;
    const to = channels(look);
    // The first call starts with the fade already finished, so the thumb appears in its colour at
    // once and no timer is set.
    const fade = (this.fade ??= { from: to, to, step: fadeSteps, timer: null });
    // From 255 to 233, the default passing from rest to hover, step 2 of 5 gives 255 - 8.8,
    // rounded to 246.
    const shown = fade.to.map((value, index) => {
      const from = fade.from[index]!;
      return Math.round(from + ((value - from) * fade.step) / fadeSteps);
    });
    // A new target starts from the colour on show, even halfway through another fade, so nothing
    // jumps. This paint still returns `shown`; the first change comes with the timer.
    if (to.some((value, index) => value !== fade.to[index])) {
      fade.from = shown;
      fade.to = to;
      fade.step = 0;
    }
    // Steps advance in the timer only, and one timer waits at a time. Paints for other reasons,
    // such as a scroll, therefore do not speed up the fade.
    if (fade.step < fadeSteps && fade.timer === null) {
      fade.timer = setTimeout(() => {
        fade.timer = null;
        fade.step++;
        this._draw();
      }, settings.fadeInFadeOutDelay);
    }
    return `rgb(${shown.join(', ')})`;
  },

  // Clears the waiting timer, which would otherwise paint again after `Destroy`. With the fade
  // forgotten, a later paint would begin in its target colour.
  stopFade(): void {
    if (this.fade?.timer) clearTimeout(this.fade.timer);
    this.fade = null;
  },

  _draw(): void {
    const { context, settings, scroller, canvasW, canvasH } = this;
    if (canvasW === 0 || canvasH === 0) return;
    const ratio = KweBrowser.retinaPixelRatio;
    const isVertical = settings.isVerticalScroll;
    // The mirroring below stays set when a paint ends, so each paint has to begin by undoing it.
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.fillStyle = settings.backgroundColor;
    context.fillRect(0, 0, canvasW, canvasH);
    // Mirrors a horizontal bar: what is drawn at x appears at `canvasW - x`. `getMousePosition`
    // turns the pointer's x round in the same way, so hit tests can use the unmirrored numbers.
    if (!isVertical && isRightToLeftSheet(editor)) context.setTransform(-1, 0, 0, 1, canvasW, 0);
    if (settings.showArrows) this.drawArrows();
    // When the content fits there is nothing to scroll, and the bar shows its background and
    // arrows without a thumb.
    if ((isVertical ? this.maxScrollY2 : this.maxScrollX2) <= 0) return;

    const line = Math.max(1, Math.floor(ratio));
    // A stroke lies half on each side of its path. Drawing the path half a line further in keeps
    // the border inside the thumb's rectangle and, for a line of one pixel, on whole pixels.
    this.roundRect(
      scroller.x + line / 2,
      scroller.y + line / 2,
      scroller.w - line,
      scroller.h - line,
      Math.round(2 * ratio),
    );
    context.fillStyle = this.thumbColor();
    context.fill();
    context.strokeStyle = settings.borderColor;
    context.lineWidth = line;
    context.stroke();

    const grip = isVertical ? this.piperImgVert : this.piperImgHor;
    const length = isVertical ? scroller.h : scroller.w;
    const gripLength = grip ? (isVertical ? grip.height : grip.width) : 0;
    // The grip needs some room around it: at a ratio of 1 a thumb shorter than 13 + 10 = 23 pixels
    // goes without.
    if (!grip || length < gripLength + Math.round(10 * ratio)) return;
    // Whole pixels, since a picture drawn at a fraction would be blurred.
    const x = Math.floor(scroller.x + (scroller.w - grip.width) / 2);
    const y = Math.floor(scroller.y + (scroller.h - grip.height) / 2);
    context.drawImage(grip, x, y);
  },

  drawArrows(): void {
    const { context, settings, scroller, canvasW, canvasH, ArrowDrawer: drawer } = this;
    const ratio = KweBrowser.retinaPixelRatio;
    const isVertical = settings.isVerticalScroll;
    const arrows = isVertical
      ? [ArrowType.ARROW_TOP, ArrowType.ARROW_BOTTOM]
      : [ArrowType.ARROW_LEFT, ArrowType.ARROW_RIGHT];
    for (const [index, arrow] of arrows.entries()) {
      // A drawer without a picture for this arrow leaves its place empty.
      const image = drawer.image(arrow);
      if (!image) continue;
      // Index 0 puts the picture at the near end of the bar and index 1 flush with the far end.
      // Across the bar it is centred on the thumb.
      const x = isVertical ? scroller.x + Math.round((scroller.w - image.width) / 2) : index * (canvasW - image.width);
      const y = isVertical
        ? index * (canvasH - image.height)
        : scroller.y + Math.round((scroller.h - image.height) / 2);
      const isHover = this.animState === AnimationType.ARROW_HOVER && this.arrowState === arrow;
      // The plate behind the arrow has to be painted before the picture, which goes on top of it.
      if (isHover || drawer.IsDrawBorderInNoneMode) {
        const line = Math.max(1, Math.floor(ratio));
        this.roundRect(x + line / 2, y + line / 2, image.width - line, image.height - line, Math.round(ratio));
        context.fillStyle = this.mouseDownArrow ? settings.scrollerActiveColor : settings.scrollerHoverColor;
        context.fill();
        if (drawer.IsDrawBorders) {
          context.strokeStyle = settings.borderColor;
          context.lineWidth = line;
          context.stroke();
        }
      }
      context.drawImage(image, x, y);
    }
  },
});
