export type Surface = HTMLCanvasElement | OffscreenCanvas;
export type SurfaceContext = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Another one each time that a device has taken away what was on all surfaces: those that are kept are painted anew. */
export let surfacesAge = 0;

/** Milliseconds within which a device gives back the next one. */
const restoreTime = 100;

/**
 * Lets a view be painted anew where a device that was short of memory has emptied all surfaces. It gives them back one after
 * the other, and what is painted on one before its turn is lost.
 */
export function onSurfacesLost(repaint: () => void): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const onRestored = (): void => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      surfacesAge++;
      repaint();
    }, restoreTime);
  };
  document.addEventListener('contextrestored', onRestored, { capture: true });
}

/** A drawing surface with its context; null where there is none, as outside a browser. */
export function createSurface(width: number, height: number): { canvas: Surface; context: SurfaceContext } | null {
  if (typeof document !== 'undefined') {
    const canvas = document.createElement('canvas');
    canvas.width = width;
    canvas.height = height;
    const context = canvas.getContext('2d');
    return context && { canvas, context };
  }
  if (typeof OffscreenCanvas === 'undefined') return null;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  return context && { canvas, context };
}
