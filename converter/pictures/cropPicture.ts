import { addJpeg, addPixels, addPng } from '../pdf/images.ts';
import type { PdfDocument } from '../pdf/PdfDocument.ts';
import type { PdfPicture } from '../pdf/PdfPicture.ts';
import { around, type Box } from './Box.ts';
import { cropJpeg } from './cropJpeg.ts';
import { decodeBmp, isBmp } from './dib.ts';
import { decodeGif, isGif } from './gif.ts';
import { isJpeg, readJpeg } from './jpeg.ts';
import { jpegInTiff } from './jpegInTiff.ts';
import { cutPixels, isOfDamage, type Pixels } from './Pixels.ts';
import { cropPng, decodePng, isOfNumbers, isPng, readPng } from './png.ts';
import { decodeTiff, isTiff } from './tiff.ts';

/** Edges as parts of the whole picture: 0 at its left and its top, 1 at its right and its bottom. */
export interface PartOfPicture {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

interface CroppedPicture {
  readonly picture: PdfPicture;
  readonly part: PartOfPicture;
}

/** Whether a file is of pixels: a part of them can be had alone. */
export const hasPixels = (file: Uint8Array): boolean =>
  [isJpeg, isPng, isGif, isBmp, isTiff].some((isOfKind) => isOfKind(file));

/** The pixels of parts, and those around them, whose colours run into them; null for all of the picture. */
function boxesOf({ width, height }: Size, parts: readonly PartOfPicture[]): Box[] | null {
  const boxes = parts.map(({ left, top, right, bottom }) => ({
    left: Math.max(0, Math.floor(left * width) - 1),
    top: Math.max(0, Math.floor(top * height) - 1),
    right: Math.min(width, Math.ceil(right * width) + 1),
    bottom: Math.min(height, Math.ceil(bottom * height) + 1),
  }));
  const isAll = ({ left, top, right, bottom }: Box): boolean => !left && !top && right === width && bottom === height;
  return boxes.some(isAll) ? null : boxes;
}

const partOf = ({ left, top, right, bottom }: Box, { width, height }: Size): PartOfPicture => ({
  left: left / width,
  top: top / height,
  right: right / width,
  bottom: bottom / height,
});

function cropPhoto(document: PdfDocument, photo: Uint8Array, parts: readonly PartOfPicture[]): CroppedPicture | null {
  const frame = readJpeg(photo);
  const boxes = boxesOf(frame, parts);
  const cut = boxes && cropJpeg(photo, boxes);
  return cut && { picture: addJpeg(document, readJpeg(cut.bytes), cut.bytes), part: partOf(cut.box, frame) };
}

function decode(file: Uint8Array): Pixels {
  if (isGif(file)) return decodeGif(file);
  return isBmp(file) ? decodeBmp(file) : decodeTiff(file);
}

/**
 * What is seen of a cropped picture, with nothing between several parts, and where that stands in the whole; null where the
 * picture stays whole: one that is damaged, and photos that become clearer while they load.
 */
export function cropPicture(
  document: PdfDocument,
  file: Uint8Array,
  parts: readonly PartOfPicture[],
): CroppedPicture | null {
  try {
    const photo = isJpeg(file) ? file : isTiff(file) && jpegInTiff(file);
    if (photo) return cropPhoto(document, photo, parts);
    const png = isPng(file) ? readPng(file) : null;
    const whole = png ?? decode(file);
    const boxes = boxesOf(whole, parts);
    if (!boxes) return null;
    const picture =
      png && isOfNumbers(png)
        ? addPng(document, cropPng(png, boxes))
        : addPixels(document, cutPixels(png ? decodePng(png) : (whole as Pixels), boxes));
    return { picture, part: partOf(around(boxes), whole) };
  } catch (error) {
    // Whoever draws the whole picture says what is the matter with it.
    if (isOfDamage(error)) return null;
    throw error;
  }
}
