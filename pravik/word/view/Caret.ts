import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CDocumentColor } from '../properties/CDocumentColor.ts';

/** The element that the text input follows. */
export const caretId = 'id_target_cursor';

const blink = [{ opacity: 1 }, { opacity: 1, offset: 0.5 }, { opacity: 0, offset: 0.5 }, { opacity: 0 }];
const blinkTime = 1060;

/** The caret: a thin element over the pages, which blinks without anything being painted. */
export class Caret {
  readonly element = document.createElement('div');
  /** The place on its page, in millimetres. */
  place: { X: number; Y: number; Height: number; page: number } | null = null;
  matrix: CMatrix | null = null;
  isShown = false;

  constructor(parent: HTMLElement) {
    const { element } = this;
    element.id = caretId;
    element.style.cssText =
      'position:absolute;left:0;top:0;display:none;background:#000;transform-origin:0 0;pointer-events:none;z-index:1';
    parent.append(element);
  }

  /** Shows it without a pause: what moves must be seen. */
  restart(): void {
    for (const animation of this.element.getAnimations()) animation.cancel();
    if (this.isShown) this.element.animate(blink, { duration: blinkTime, iterations: Number.POSITIVE_INFINITY });
  }

  setShown(isShown: boolean): void {
    this.isShown = isShown;
    this.restart();
  }

  setColor({ r, g, b }: CDocumentColor): void {
    this.element.style.background = `rgb(${r},${g},${b})`;
  }

  /** Puts the element where its page is now. `origin` is the corner of the page in the view. */
  follow(origin: { left: number; top: number } | null, scale: number): void {
    const { element, place, matrix } = this;
    const isSeen = this.isShown && origin !== null && place !== null;
    element.style.display = isSeen ? 'block' : 'none';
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
