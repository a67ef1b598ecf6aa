/*
 * Lays a clear layer over the document's canvas and reads the pixel under the pointer when it is
 * released. While that runs, `endEyedropper` holds the function that stops it, which is also how
 * the other methods know of it. Release, a cancelled pointer, Escape and `cancelEyedropper` share
 * one ending, which calls back with three numbers for a colour and with none otherwise.
 */
import { methodsOf } from '../base/methods.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

type Picked = (r?: number, g?: number, b?: number) => void;

/**
 * Without `touch-action:none`, a browser may take a dragging finger for scrolling and send
 * `pointercancel`, which ends the picking.
 */
const style = 'position:absolute;inset:0;z-index:20;cursor:crosshair;touch-action:none';
const swatchSize = 36;
const swatchStyle = `position:absolute;width:${swatchSize}px;height:${swatchSize}px;border-radius:50%;border:3px solid #fff;box-shadow:0 0 4px #0008;pointer-events:none`;

/** The colour of the pages at a point of the window; null beside them. */
function colorAt(pages: HTMLCanvasElement, x: number, y: number): readonly [number, number, number] | null {
  const { left, top, width, height } = pages.getBoundingClientRect();
  // From window pixels to canvas pixels: 100 from the left of a canvas 800 wide on screen with
  // 1600 columns gives column 200.
  const [column, line] = [((x - left) * pages.width) / width, ((y - top) * pages.height) / height];
  // Checked before truncating, which would turn −0.5 into column 0.
  if (column < 0 || line < 0 || column >= pages.width || line >= pages.height) return null;
  const [r = 0, g = 0, b = 0] =
    pages.getContext('2d')?.getImageData(Math.trunc(column), Math.trunc(line), 1, 1).data ?? [];
  return [r, g, b];
}

/** Takes a colour from what is seen of the document. */
export const eyedropperApi = methodsOf<EditorApiBase>()({
  /** The next press on the document picks a colour, which shows beside the pointer. Without one, nothing is picked. */
  kwe_startEyedropper(onPicked: Picked): void {
    const place = document.getElementById(this.elementId);
    const pages = place?.querySelector('canvas');
    if (!place || !pages) {
      onPicked();
      return;
    }
    const layer = document.createElement('div');
    layer.className = 'eyedropper';
    layer.style.cssText = style;
    const swatch = document.createElement('i');
    swatch.style.cssText = swatchStyle;
    swatch.hidden = true;
    layer.append(swatch);
    place.append(layer);
    const ending = new AbortController();
    const { signal } = ending;
    // The field is cleared before the callback, so that a picker started from there keeps its own.
    const end: Picked = (...color) => {
      this.endEyedropper = null;
      ending.abort();
      layer.remove();
      onPicked(...color);
    };
    this.endEyedropper = () => end();
    const show = ({ clientX, clientY }: PointerEvent): void => {
      const { left, top } = layer.getBoundingClientRect();
      swatch.hidden = false;
      swatch.style.left = `${clientX - left - swatchSize / 2}px`;
      // A finger must not cover it.
      swatch.style.top = `${clientY - top - 2 * swatchSize}px`;
      // White shows beside the pages, though a release there picks nothing.
      swatch.style.background = `rgb(${colorAt(pages, clientX, clientY) ?? [255, 255, 255]})`;
    };
    for (const name of ['pointerdown', 'pointermove'] as const) layer.addEventListener(name, show, { signal });
    layer.addEventListener('pointerup', ({ clientX, clientY }) => end(...(colorAt(pages, clientX, clientY) ?? [])), {
      signal,
    });
    layer.addEventListener('pointercancel', () => end(), { signal });
    // Capturing on the window gets Escape before handlers further down, and stops it there.
    window.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Escape') return;
        event.stopPropagation();
        event.preventDefault();
        end();
      },
      { signal, capture: true },
    );
  },
  isEyedropperStarted(): boolean {
    return this.endEyedropper !== null;
  },
  cancelEyedropper(): void {
    this.endEyedropper?.();
  },
});
