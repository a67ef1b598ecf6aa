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
  const whole = Math.max(0, -start) + Math.max(0, end - 100) + 100;
  const marginBefore = (Math.max(0, -start) / whole) * size;
  const marginAfter = (Math.max(0, end - 100) / whole) * size;
  const inner = size - marginBefore - marginAfter;
  const cutBefore = Math.max(0, start);
  const cutAfter = Math.max(0, 100 - end);
  // Nothing of the picture is visible: there is no scale that would show it.
  const scale = cutBefore + cutAfter < 100 ? 100 / (100 - cutBefore - cutAfter) : 1;
  return [
    from + marginBefore - (cutBefore * scale * inner) / 100,
    from + marginBefore + inner + (cutAfter * scale * inner) / 100,
  ];
}
