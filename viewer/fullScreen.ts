import { emit } from './host.ts';

let isFull = false;

/** A document wants all of the screen, or gives it back: the host can hide what stands around the viewer. */
export function askFullScreen(isWanted: boolean): void {
  if (isWanted === isFull) return;
  isFull = isWanted;
  emit('fullscreen', { fullscreen: isFull });
}
