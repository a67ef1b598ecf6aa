import { around, type Box } from './Box.ts';

/** A decoded picture: rows of pixels from the top, each channel a byte. */
export interface Pixels {
  width: number;
  height: number;
  /** Grey (1) or red, green and blue (3). */
  channels: 1 | 3;
  colors: Uint8Array;
  /** A byte for each pixel; none where all are opaque. */
  alphas?: Uint8Array | undefined;
  /** Pixels per millimetre, where the picture says so. */
  density?: { x: number; y: number } | undefined;
}

/** The most pixels that are decoded: more than any page can show. */
const mostPixels = 1 << 27;

/** The bytes are no whole picture of their format, or one that nobody can hold. */
export class PictureError extends Error {}

/** Whatever a damaged file makes a reader reach for lies out of range. */
export const isOfDamage = (error: unknown): boolean => error instanceof PictureError || error instanceof RangeError;

export function checkSize(width: number, height: number): void {
  if (!(width > 0 && height > 0)) throw new PictureError('a picture without pixels');
  if (width * height > mostPixels) throw new PictureError(`a picture of ${width} by ${height} pixels is too large`);
}

function cutRows(rows: Uint8Array, width: number, boxes: readonly Box[], channels: number): Uint8Array {
  const all = around(boxes);
  const length = (all.right - all.left) * channels;
  const cut = new Uint8Array(length * (all.bottom - all.top));
  for (const { left, top, right, bottom } of boxes) {
    for (let row = top; row < bottom; row++) {
      const start = row * width * channels;
      const pixels = rows.subarray(start + left * channels, start + right * channels);
      cut.set(pixels, (row - all.top) * length + (left - all.left) * channels);
    }
  }
  return cut;
}

/** Parts of a picture, where they stand in it, with nothing between them. */
export function cutPixels({ width, channels, colors, alphas }: Pixels, boxes: readonly Box[]): Pixels {
  const { left, top, right, bottom } = around(boxes);
  return {
    width: right - left,
    height: bottom - top,
    channels,
    colors: cutRows(colors, width, boxes, channels),
    alphas: alphas && cutRows(alphas, width, boxes, 1),
  };
}

/** Splits pixels of red, green, blue and alpha. */
export function pixelsOfRgba(width: number, height: number, rgba: Uint8Array): Pixels {
  const count = width * height;
  const colors = new Uint8Array(count * 3);
  const alphas = new Uint8Array(count);
  let all = 255;
  for (let i = 0, from = 0, to = 0; i < count; i++, from += 4, to += 3) {
    colors[to] = rgba[from]!;
    colors[to + 1] = rgba[from + 1]!;
    colors[to + 2] = rgba[from + 2]!;
    const alpha = rgba[from + 3]!;
    alphas[i] = alpha;
    all &= alpha;
  }
  return { width, height, channels: 3, colors, alphas: all === 255 ? undefined : alphas };
}
