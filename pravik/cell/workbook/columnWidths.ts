// Widths of columns are in characters: in digits of the workbook's usual font, which the view measures. What files have is
// such a width with 5 pixels of room, in steps of 1/256.

/** The width of columns in characters, and the height of rows in points, that a new sheet has. */
export const usualCharCount = 8.43;
export const usualRowHeight = 15;

const steps = 256;
const padding = 5;

/** The pixels of a width at 96 dots to an inch. */
export function colWidthToPixels(width: number, maxDigitWidth: number): number {
  return Math.trunc(((steps * width + Math.trunc(128 / maxDigitWidth)) / steps) * maxDigitWidth);
}

/** The width as files have it of so many characters. */
export function charCountToColWidth(count: number, maxDigitWidth: number): number {
  return Math.trunc(((count * maxDigitWidth + padding) / maxDigitWidth) * steps) / steps;
}

/** The characters for which columns have room where a sheet says nothing of it. */
const usualBaseWidth = 8;
/** The pixels of columns without any width: the room of some characters, in steps of 8. */
export function baseColWidthToPixels(count: number | null, maxDigitWidth: number): number {
  return Math.ceil(((count ?? usualBaseWidth) * maxDigitWidth + padding) / 8) * 8;
}

/** How many characters stand in a column of so many pixels. */
export function pixelsToCharCount(pixels: number, maxDigitWidth: number): number {
  return Math.max(0, Math.trunc(((pixels - padding) / maxDigitWidth) * 100 + 0.5) / 100);
}
