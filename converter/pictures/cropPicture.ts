import { type Box, cropJpeg } from './cropJpeg.ts';
import { decodeBmp, isBmp } from './dib.ts';
import { decodeGif, isGif } from './gif.ts';
import { isJpeg, readJpeg } from './jpeg.ts';
import { PictureError, type Pixels } from './Pixels.ts';
import { decodePng, encodePng, isPng, readPng } from './png.ts';
import { decodeTiff, isTiff } from './tiff.ts';

/** Edges as parts of the whole picture: 0 at its left and its top, 1 at its right and its bottom. */
export interface PartOfPicture {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

function decode(file: Uint8Array): Pixels | null {
  if (isPng(file)) return decodePng(readPng(file));
  if (isGif(file)) return decodeGif(file);
  if (isBmp(file)) return decodeBmp(file);
  return isTiff(file) ? decodeTiff(file) : null;
}

function cutRows(rows: Uint8Array, width: number, { left, top, right, bottom }: Box, channels: number): Uint8Array {
  const length = (right - left) * channels;
  const cut = new Uint8Array(length * (bottom - top));
  for (let row = top; row < bottom; row++) {
    const start = (row * width + left) * channels;
    cut.set(rows.subarray(start, start + length), (row - top) * length);
  }
  return cut;
}

function boxOf({ width, height }: { width: number; height: number }, part: PartOfPicture): Box | null {
  const box = {
    left: Math.max(0, Math.floor(part.left * width)),
    top: Math.max(0, Math.floor(part.top * height)),
    right: Math.min(width, Math.ceil(part.right * width)),
    bottom: Math.min(height, Math.ceil(part.bottom * height)),
  };
  return box.right > box.left && box.bottom > box.top ? box : null;
}

/**
 * A file with what is seen of a cropped picture, and which part that is; null where the picture stays whole: one of lines,
 * one that is damaged, and photos that become clearer while they load.
 */
export function cropPicture(file: Uint8Array, part: PartOfPicture): { file: Uint8Array; part: PartOfPicture } | null {
  const partOf = ({ left, top, right, bottom }: Box, { width, height }: { width: number; height: number }) => ({
    left: left / width,
    top: top / height,
    right: right / width,
    bottom: bottom / height,
  });
  try {
    if (isJpeg(file)) {
      const frame = readJpeg(file);
      const box = boxOf(frame, part);
      const cut = box && cropJpeg(file, box);
      return cut && { file: cut.bytes, part: partOf(cut.box, frame) };
    }
    const pixels = decode(file);
    const box = pixels && boxOf(pixels, part);
    if (!box) return null;
    const { width, channels, colors, alphas } = pixels;
    const cut: Pixels = {
      width: box.right - box.left,
      height: box.bottom - box.top,
      channels,
      colors: cutRows(colors, width, box, channels),
      alphas: alphas && cutRows(alphas, width, box, 1),
    };
    return { file: encodePng(cut), part: partOf(box, pixels) };
  } catch (error) {
    // Whoever draws the whole picture says what is the matter with it.
    if (error instanceof PictureError || error instanceof RangeError) return null;
    throw error;
  }
}
