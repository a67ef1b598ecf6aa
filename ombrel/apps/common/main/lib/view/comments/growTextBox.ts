const pixels = (text: string): number => Number.parseInt(text, 10) || 0;

/** What a box adds to the height of its text, so that the last line is not cut: a quarter of a line. */
export const spareOf = (box: HTMLElement): number => Math.floor(pixels(getComputedStyle(box).lineHeight) / 4);

/** Calls back now, and whenever the text of a box changes. */
export function followText(box: HTMLTextAreaElement, update: () => void): void {
  update();
  for (const name of ['input', 'propertychange']) box.addEventListener(name, update);
}

/** So high a box is without much text. */
export const leastHeight = 55;

/**
 * Fits a box to its text, up to the height that its style allows: beyond that the text scrolls inside. Answers whether the
 * box has another height now, and whether it is lower.
 */
export function fitBox(box: HTMLTextAreaElement): 'grown' | 'shrunk' | null {
  const spare = spareOf(box);
  if (box.scrollHeight > box.clientHeight) {
    const most = Number.parseFloat(getComputedStyle(box).maxHeight) || Number.POSITIVE_INFINITY;
    if (box.clientHeight + 2 >= most) return null;
    box.style.height = `${box.scrollHeight + spare}px`;
    return 'grown';
  }
  if (box.clientHeight < leastHeight) return null;
  box.style.height = `${leastHeight}px`;
  if (box.scrollHeight > box.clientHeight) box.style.height = `${Math.max(box.scrollHeight + spare, leastHeight)}px`;
  return 'shrunk';
}
