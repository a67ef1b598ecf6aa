import { Path } from '../../drawing/Path.ts';
import type { BlendMode, Picture, Surface } from '../../drawing/Surface.ts';
import { decodeDib, pictureInDib } from '../dib.ts';
import { cutPixels, PictureError, type Pixels } from '../Pixels.ts';
import type { GdiContext } from './GdiContext.ts';

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The raster operations that copy, mix or only fill; what a picture shows through others, paper can't. */
const rasterOperations = {
  copy: 0xcc0020,
  and: 0x8800c6,
  or: 0xee0086,
  exclusiveOr: 0x660046,
  pattern: 0xf00021,
  black: 0x000042,
  white: 0xff0062,
  nothing: 0xaa0029,
} as const;

const blends: Record<number, BlendMode> = {
  [rasterOperations.and]: 'Multiply',
  [rasterOperations.or]: 'Screen',
  [rasterOperations.exclusiveOr]: 'Difference',
};

/** What changes nothing below it. It is left out: where nothing lies below, it would be seen. */
const neutralColors: Record<number, number> = {
  [rasterOperations.and]: 0xffffff,
  [rasterOperations.or]: 0,
  [rasterOperations.exclusiveOr]: 0,
};

function part(pixels: Pixels, { x, y, w, h }: Box): Pixels {
  const left = Math.min(pixels.width - 1, Math.max(0, Math.floor(x)));
  const top = Math.min(pixels.height - 1, Math.max(0, Math.floor(y)));
  const width = Math.min(pixels.width - left, Math.max(1, Math.round(w)));
  const height = Math.min(pixels.height - top, Math.max(1, Math.round(h)));
  if (width === pixels.width && height === pixels.height) return pixels;
  return cutPixels(pixels, [{ left, top, right: left + width, bottom: top + height }]);
}

export interface BitmapSource {
  bytes: Uint8Array;
  headerAt: number;
  pixelsAt?: number | undefined;
  /** The part that is drawn; all of it without one. */
  from?: Box | undefined;
  /** The part's place counts from the bottom, as the rows of a bitmap do. */
  isFromBottom?: boolean;
  usesAlpha?: boolean;
  /** A colour that is left out: red·65536 + green·256 + blue. */
  clearColor?: number | undefined;
}

/** The picture of a bitmap in a record; nothing for one that is damaged. */
export function bitmapPicture(surface: Surface, source: BitmapSource): Picture | undefined {
  const { bytes, headerAt, pixelsAt, from, isFromBottom, usesAlpha, clearColor } = source;
  const file = pictureInDib(bytes, headerAt, pixelsAt);
  if (file) return surface.pictureOfFile(file);
  try {
    let pixels = decodeDib(bytes, headerAt, pixelsAt, usesAlpha);
    // Alphas come multiplied into the colours.
    if (usesAlpha && pixels.alphas) unmultiply(pixels.colors, pixels.alphas);
    if (from) pixels = part(pixels, isFromBottom ? { ...from, y: pixels.height - from.y - from.h } : from);
    if (clearColor !== undefined) pixels.alphas = alphasWithout(pixels, clearColor);
    return surface.pictureOfPixels(pixels);
  } catch (error) {
    if (error instanceof PictureError) return undefined;
    throw error;
  }
}

function unmultiply(colors: Uint8Array, alphas: Uint8Array): void {
  alphas.forEach((alpha, pixel) => {
    if (alpha === 0 || alpha === 255) return;
    for (let at = 3 * pixel; at < 3 * pixel + 3; at++) colors[at] = Math.min(255, (colors[at]! * 255) / alpha);
  });
}

function alphasWithout({ width, height, colors }: Pixels, clear: number): Uint8Array {
  return Uint8Array.from({ length: width * height }, (_, i) => {
    const color = (colors[3 * i]! << 16) | (colors[3 * i + 1]! << 8) | colors[3 * i + 2]!;
    return color === clear ? 0 : 255;
  });
}

/** Copies a bitmap into a box by a raster operation. */
export function drawBitmap(
  context: GdiContext,
  box: Box,
  operation: number,
  source: BitmapSource | undefined,
  alpha = 1,
): void {
  const { surface } = context;
  const path = (): Path => new Path().rectangle(box.x, box.y, box.w, box.h);
  if (operation === rasterOperations.nothing) return;
  if (operation === rasterOperations.black || operation === rasterOperations.white) {
    surface.fill(path(), { kind: 'solid', color: operation === rasterOperations.black ? 0 : 0xffffff, alpha: 1 });
    return;
  }
  if (!source) {
    const brush = context.brushPaint;
    if (brush) surface.fill(path(), brush);
    return;
  }
  const picture = bitmapPicture(surface, { clearColor: neutralColors[operation], ...source });
  if (picture) surface.drawPicture(picture, box.x, box.y, box.w, box.h, alpha, blends[operation]);
}
