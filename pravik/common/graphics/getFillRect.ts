import type { CropRect, Rect } from './types.ts';

/**
 * The rectangle into which a whole picture is drawn so that its visible part fills the given one. Edges outside the
 * picture leave an empty margin around it, edges inside crop it: the caller clips to the given rectangle then.
 */
export function getFillRect(x: number, y: number, w: number, h: number, crop: CropRect): Rect {
  const l = crop.l ?? 0;
  const t = crop.t ?? 0;
  const r = crop.r ?? 100;
  const b = crop.b ?? 100;
  const [left, right] = fillSpan(x, w, l, r);
  const [top, bottom] = fillSpan(y, h, t, b);
  return { x: left, y: top, w: right - left, h: bottom - top };
}

function fillSpan(from: number, size: number, start: number, end: number): [number, number] {
  // Nothing of the picture is visible: there is no scale that would show it.
  const scale = size / (end > start ? end - start : 100);
  return [from - start * scale, from + (100 - start) * scale];
}
