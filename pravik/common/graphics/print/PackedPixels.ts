import { filterRows } from '../../base/zip/filterRows.ts';
import { packWithChecksum } from '../../base/zip/packBytes.ts';

/**
 * A picture that was painted for a page, in the form in which PDF files hold it: packed rows with the filters of PNG. Or
 * its plain rows: who makes the PDF packs them beside the painting.
 */
export interface PackedPixels {
  readonly width: number;
  readonly height: number;
  /** Red, green and blue of all pixels, as one number; or else rows of three bytes for each pixel. */
  readonly colors: number | Uint8Array;
  readonly alphas: Uint8Array;
  readonly isPlain: boolean;
}

/** A picture that can be packed when a page needs it. */
export interface PixelPicture {
  readonly pixels: number;
  pack(isPlain: boolean): PackedPixels;
}

/** @param color that of all pixels, where they differ in their alphas alone */
export function packPixels(
  { width, height, data }: Pick<ImageData, 'width' | 'height' | 'data'>,
  color: number | null,
  isPlain = false,
): PackedPixels {
  const pack = (samples: Uint8Array, channels: number): Uint8Array =>
    isPlain ? samples : packWithChecksum(filterRows(samples, width * channels, channels), { level: 6 });
  const count = width * height;
  const alphas = new Uint8Array(count);
  for (let i = 0; i < count; i++) alphas[i] = data[4 * i + 3]!;
  const packed = pack(alphas, 1);
  if (color !== null) return { width, height, colors: color, alphas: packed, isPlain };
  const colors = new Uint8Array(3 * count);
  for (let i = 0, from = 0, to = 0; i < count; i++, from++) {
    colors[to++] = data[from++]!;
    colors[to++] = data[from++]!;
    colors[to++] = data[from++]!;
  }
  return { width, height, colors: pack(colors, 3), alphas: packed, isPlain };
}
