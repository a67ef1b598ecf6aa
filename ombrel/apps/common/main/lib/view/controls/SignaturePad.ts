/*
 * Collects what is drawn on a canvas as strokes of points and turns it into a PNG when the person
 * is done. The points are the only lasting record: pointer events add to them, and fit repaints
 * the whole canvas from them after each change of size or content. The same paint method draws the
 * picture, at a higher scale and moved to its corner.
 */
import { element, html } from '../../core/markup.ts';
import { actionRow } from './actionRow.ts';
import { controlTexts as t } from './texts.ts';

export interface SignaturePadOptions {
  /** What was written, as a picture on clear ground. */
  onSign(picture: Blob): void;
  /** A picture of the device takes its place. */
  onPicture(): void;
}

/** Dots for each pixel: a signature is printed larger than it is seen. */
const density = 3;
const lineWidth = 2.5;
/**
 * In the same unit as the points. It must stay above half the line width, 1.25, or the outermost
 * strokes would be cut off in the picture.
 */
const margin = 4;

interface Stroke {
  x: number;
  y: number;
}

/** A place to write one's name on, with a finger, a pen or the mouse. */
export class SignaturePad {
  readonly el = element(html`<div class="choice-signature"><canvas aria-label="${t.textSign}"></canvas></div>`);
  private readonly canvas = this.el.querySelector('canvas')!;
  /**
   * Points count in CSS pixels from the canvas corner, so they hold for the screen and the picture
   * alike.
   */
  private readonly strokes: Stroke[][] = [];

  constructor({ onSign, onPicture }: SignaturePadOptions) {
    const { canvas } = this;
    this.el.append(
      actionRow([
        [t.textPicture, onPicture],
        [t.textClear, () => this.clear()],
        [t.textDone, () => this.strokes.length && this.toPicture().then(onSign)],
      ]),
    );
    canvas.addEventListener('pointerdown', (event) => {
      // With capture, the moves still arrive when the pointer leaves the canvas in the middle of a
      // stroke.
      canvas.setPointerCapture(event.pointerId);
      this.strokes.push([]);
      this.add([event]);
    });
    canvas.addEventListener('pointermove', (event) => {
      // Without a pressed button a mouse only hovers. The coalesced events bring back points that
      // the browser joined into one move.
      if (event.buttons) this.add(event.getCoalescedEvents?.() ?? [event]);
    });
    new ResizeObserver(() => this.fit()).observe(canvas);
  }

  private fit(): void {
    // Setting the width empties a canvas and resets its context, so the strokes must be painted
    // again each time. With no strokes left, this is what clears it.
    this.canvas.width = this.canvas.clientWidth * devicePixelRatio;
    this.canvas.height = this.canvas.clientHeight * devicePixelRatio;
    this.paint(this.canvas, devicePixelRatio);
  }

  private clear(): void {
    this.strokes.length = 0;
    this.fit();
  }

  private add(events: readonly PointerEvent[]): void {
    const { left, top } = this.canvas.getBoundingClientRect();
    this.strokes.at(-1)?.push(...events.map(({ clientX, clientY }) => ({ x: clientX - left, y: clientY - top })));
    this.fit();
  }

  /** Through the middles between the points a line is round. */
  private paint(canvas: HTMLCanvasElement, scale: number, dx = 0, dy = 0): void {
    const context = canvas.getContext('2d')!;
    context.setTransform(scale, 0, 0, scale, -dx * scale, -dy * scale);
    Object.assign(context, { lineWidth, lineCap: 'round', lineJoin: 'round', strokeStyle: '#12255c' });
    context.beginPath();
    for (const [first, ...others] of this.strokes) {
      if (!first) continue;
      context.moveTo(first.x, first.y);
      // Each point bends the curve, which ends halfway to the next one. From (0, 0) by (10, 0) and
      // (20, 10) it first reaches (15, 5); the last point is its own next, so the line ends on it.
      for (const [index, point] of others.entries()) {
        const next = others[index + 1] ?? point;
        context.quadraticCurveTo(point.x, point.y, (point.x + next.x) / 2, (point.y + next.y) / 2);
      }
      // A mere tap has one point: a line of no length with round caps shows as a dot.
      if (!others.length) context.lineTo(first.x, first.y);
    }
    context.stroke();
  }

  /** What was written, with little room around it. */
  private toPicture(): Promise<Blob> {
    // Needs at least one point, since the minimum of nothing is Infinity; the button checks for
    // strokes first. For x from 50 to 150, left is 46 and the width (150 + 4 - 46) * 3 = 324.
    // Paint then puts x = 50 at 150 - 138 = 12, which is the margin at this density.
    const points = this.strokes.flat();
    const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
    const [left, top] = [Math.min(...xs) - margin, Math.min(...ys) - margin];
    const picture = document.createElement('canvas');
    picture.width = (Math.max(...xs) + margin - left) * density;
    picture.height = (Math.max(...ys) + margin - top) * density;
    this.paint(picture, density, left, top);
    return new Promise((resolve) => picture.toBlob((blob) => resolve(blob!), 'image/png'));
  }
}
