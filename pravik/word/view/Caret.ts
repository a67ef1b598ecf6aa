import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { darkModeCorrectColor2 } from '../../common/graphics/darkMode.ts';
import { Blinking } from '../../common/view/carets/Blinking.ts';

/** The element that the text input follows. */
export const caretId = 'id_target_cursor';

/** The caret: a thin element over the pages, which blinks without anything being painted. */
export class Caret {
  readonly element = document.createElement('div');
  /** The place on its page, in millimetres. */
  place: { X: number; Y: number; Height: number; page: number } | null = null;
  matrix: CMatrix | null = null;
  isShown = false;
  private color: { readonly r: number; readonly g: number; readonly b: number } = { r: 0, g: 0, b: 0 };
  private isOnDark = false;
  private readonly blinking = new Blinking(this.element);

  constructor(parent: HTMLElement) {
    const { element } = this;
    element.id = caretId;
    element.hidden = true;
    element.style.cssText =
      'position:absolute;left:0;top:0;background:#000;transform-origin:0 0;pointer-events:none;z-index:1;will-change:opacity';
    parent.append(element);
  }

  /** Shows it without a pause: what moves must be seen. Every key does that several times. */
  restart(): void {
    if (!this.element.hidden) this.blinking.restart();
  }

  setColor(color: CDocumentColor): void {
    this.color = color;
    this.paint();
  }

  /** On dark pages it is as light as the text. */
  set isDark(isDark: boolean) {
    this.isOnDark = isDark;
    this.paint();
  }

  private paint(): void {
    const { r, g, b } = this.color;
    const { R, G, B } = this.isOnDark ? darkModeCorrectColor2(r, g, b) : { R: r, G: g, B: b };
    this.element.style.background = `rgb(${R},${G},${B})`;
  }

  /** Puts the element where its page is now. `origin` is the corner of the page in the view. */
  follow(origin: { left: number; top: number } | null, scale: number): void {
    const { element, place, matrix } = this;
    const isSeen = this.isShown && origin !== null && place !== null;
    if (isSeen && element.hidden) this.blinking.restart();
    element.hidden = !isSeen;
    if (!isSeen) return;
    const width = Math.max(1, Math.round(scale / 4));
    element.style.width = `${width}px`;
    element.style.height = `${place.Height * scale}px`;
    const x = matrix ? matrix.TransformPointX(place.X, place.Y) : place.X;
    const y = matrix ? matrix.TransformPointY(place.X, place.Y) : place.Y;
    const turn = matrix ? `matrix(${matrix.sx},${matrix.shy},${matrix.shx},${matrix.sy},0,0)` : '';
    element.style.transform = `translate(${origin.left + x * scale}px,${origin.top + y * scale}px) ${turn}`;
  }
}
