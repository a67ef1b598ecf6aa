import type { ViewPoint } from '../touch/types.ts';

/** What one browser makes of a pinch. No other has the type. */
interface GestureEvent extends UIEvent {
  readonly scale: number;
  readonly clientX: number;
  readonly clientY: number;
}

/**
 * Trackpads are pinched, too. Most browsers turn a wheel with Ctrl for that; one has events of its own, and zooms the
 * whole page unless somebody answers them. It sends them for fingers on a screen as well, whom others follow.
 */
export function followTrackpad(element: HTMLElement, zoomBy: (factor: number, point: ViewPoint) => void): void {
  let fingers = 0;
  let scale = 1;
  for (const name of ['touchstart', 'touchend', 'touchcancel'] as const)
    element.addEventListener(name, ({ touches }) => (fingers = touches.length), { capture: true, passive: true });
  const on = (name: string, run: (event: GestureEvent) => void): void =>
    element.addEventListener(name, (event) => {
      event.preventDefault();
      if (fingers === 0) run(event as GestureEvent);
    });
  on('gesturestart', () => (scale = 1));
  on('gesturechange', (event) => {
    if (!(event.scale > 0)) return;
    zoomBy(event.scale / scale, { X: event.clientX, Y: event.clientY });
    scale = event.scale;
  });
}
