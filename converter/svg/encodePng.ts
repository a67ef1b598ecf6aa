/*
 * Writes pixels with eight bits a channel as a PNG file. Colours and alphas, which come in
 * separate arrays, are woven into rows, compressed as one block and wrapped in chunks.
 */
import { zlibSync } from 'fflate';
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import type { Pixels } from '../pictures/Pixels.ts';

const colorTypes = { grey: 0, rgb: 2, greyAlpha: 4, rgba: 6 } as const;

/**
 * The 12 extra bytes are length, type and checksum, four each. The length counts the data alone,
 * while the checksum covers the type as well.
 */
function chunk(type: string, data: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(data.length + 12);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, data.length);
  for (let i = 0; i < 4; i++) bytes[4 + i] = type.charCodeAt(i);
  bytes.set(data, 8);
  view.setUint32(data.length + 8, crc32(bytes.subarray(4, data.length + 8)));
  return bytes;
}

/** Pixels as a PNG file. */
export function encodePng({ width, height, channels, colors, alphas }: Pixels): Uint8Array {
  const size = channels + (alphas ? 1 : 0);
  const rows = new Uint8Array(height * (width * size + 1));
  let at = 0;
  for (let y = 0, pixel = 0; y < height; y++) {
    // Skips the byte that names the filter of the row; left at zero, it means none.
    at++;
    for (let x = 0; x < width; x++, pixel++) {
      for (let channel = 0; channel < channels; channel++) rows[at++] = colors[pixel * channels + channel]!;
      if (alphas) rows[at++] = alphas[pixel]!;
    }
  }
  const header = new Uint8Array(13);
  const view = new DataView(header.buffer);
  view.setUint32(0, width);
  view.setUint32(4, height);
  // Eight bits a channel. The last three bytes stay zero: deflate, the standard set of filters, no
  // interlacing.
  header[8] = 8;
  if (channels === 1) header[9] = alphas ? colorTypes.greyAlpha : colorTypes.grey;
  else header[9] = alphas ? colorTypes.rgba : colorTypes.rgb;
  return joinBytes([
    Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a),
    chunk('IHDR', header),
    chunk('IDAT', zlibSync(rows)),
    chunk('IEND', new Uint8Array()),
  ]);
}
