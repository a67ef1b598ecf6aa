import { filterRows } from '../../base/zip/filterRows.ts';
import { packWithChecksum } from '../../base/zip/packBytes.ts';

/** A picture that was painted for a page, in the form in which PDF files hold it: packed rows with the filters of PNG. */
export interface PackedPixels {
  readonly width: number;
  readonly height: number;
  /** Red, green and blue of all pixels, as one number; or else rows of three bytes for each pixel. */
  readonly colors: number | Uint8Array;
  readonly alphas: Uint8Array;
}

/** A picture that can be packed when a page needs it. */
export interface PixelPicture {
  pack(): PackedPixels;
}

const pack = (samples: Uint8Array, width: number, channels: number): Uint8Array =>
  packWithChecksum(filterRows(samples, width * channels, channels), { level: 6 });

/** @param color that of all pixels, where they differ in their alphas alone */
export function packPixels(
  { width, height, data }: Pick<ImageData, 'width' | 'height' | 'data'>,
  color: number | null,
): PackedPixels {
  const count = width * height;
  const alphas = new Uint8Array(count);
  for (let i = 0; i < count; i++) alphas[i] = data[4 * i + 3]!;
  const packed = pack(alphas, width, 1);
  if (color !== null) return { width, height, colors: color, alphas: packed };
  const colors = new Uint8Array(3 * count);
  for (let i = 0, from = 0, to = 0; i < count; i++, from++) {
    colors[to++] = data[from++]!;
    colors[to++] = data[from++]!;
    colors[to++] = data[from++]!;
  }
  return { width, height, colors: pack(colors, width, 3), alphas: packed };
}
