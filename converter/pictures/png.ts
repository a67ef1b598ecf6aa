import { unzlibSync } from 'fflate';
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { filterRows } from '#pravik/common/base/zip/filterRows.ts';
import { packWithChecksum } from '#pravik/common/base/zip/packBytes.ts';
import { canUnpackTo } from '#pravik/common/base/zip/unpackEntry.ts';
import { around, type Box } from './Box.ts';
import { checkSize, PictureError, type Pixels } from './Pixels.ts';

const signature = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

export const isPng = (bytes: Uint8Array): boolean => signature.every((byte, at) => bytes[at] === byte);

const ColorType = { Gray: 0, Rgb: 2, Palette: 3, GrayAlpha: 4, RgbAlpha: 6 } as const;
const channelCounts: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };

export interface Png {
  width: number;
  height: number;
  depth: number;
  colorType: number;
  isInterlaced: boolean;
  palette: Uint8Array;
  /** The alphas of the palette, or the one colour that is transparent. */
  transparency: Uint8Array | undefined;
  density: { x: number; y: number } | undefined;
  /** The packed rows, as they are in the file. */
  packed: Uint8Array;
}

/** Reads what a PNG file says of itself, and finds its packed rows. */
export function readPng(bytes: Uint8Array): Png {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const data: Uint8Array[] = [];
  let png: Png | undefined;
  for (let at = 8; at + 8 <= bytes.length; ) {
    const length = view.getUint32(at);
    const type = String.fromCharCode(...bytes.subarray(at + 4, at + 8));
    const chunk = bytes.subarray(at + 8, at + 8 + length);
    if (type === 'IHDR' && chunk.length >= 13) {
      png = {
        width: view.getUint32(at + 8),
        height: view.getUint32(at + 12),
        depth: chunk[8]!,
        colorType: chunk[9]!,
        isInterlaced: chunk[12] === 1,
        palette: new Uint8Array(),
        transparency: undefined,
        density: undefined,
        packed: chunk,
      };
    } else if (png && type === 'PLTE') png.palette = chunk;
    else if (png && type === 'tRNS') png.transparency = chunk;
    else if (png && type === 'pHYs' && chunk[8] === 1) {
      const [x, y] = [view.getUint32(at + 8) / 1000, view.getUint32(at + 12) / 1000];
      if (x > 0 && y > 0) png.density = { x, y };
    } else if (type === 'IDAT') data.push(chunk);
    else if (type === 'IEND') break;
    at += length + 12;
  }
  if (!png || !(png.colorType in channelCounts) || ![1, 2, 4, 8, 16].includes(png.depth) || data.length === 0) {
    throw new PictureError('a damaged PNG picture');
  }
  if (!(png.width > 0 && png.height > 0)) throw new PictureError('a picture without pixels');
  png.packed = data.length === 1 ? data[0]! : joinBytes(data);
  return png;
}

/** The channels of a pixel as the file holds them. */
export const channelsOf = (png: Png): number => channelCounts[png.colorType]!;

/** What the fourth filter guesses: the neighbour that is nearest to what the three of them lead to. */
function nearest(left: number, up: number, corner: number): number {
  const toLeft = Math.abs(up - corner);
  const toUp = Math.abs(left - corner);
  const toCorner = Math.abs(left + up - 2 * corner);
  if (toLeft <= toUp && toLeft <= toCorner) return left;
  return toUp <= toCorner ? up : corner;
}

/** Turns filtered rows into plain ones, in place. Each has a byte before it that names its filter. */
function unfilter(rows: Uint8Array, start: number, height: number, rowBytes: number, pixelBytes: number): void {
  let above: Uint8Array = new Uint8Array(rowBytes);
  for (let row = 0, at = start; row < height; row++, at += rowBytes + 1) {
    const filter = rows[at]!;
    const line = rows.subarray(at + 1, at + 1 + rowBytes);
    // A pixel without one to its left is only guessed from above.
    const second = Math.min(pixelBytes, rowBytes);
    if (filter === 1) for (let i = second; i < rowBytes; i++) line[i]! += line[i - pixelBytes]!;
    else if (filter === 2) for (let i = 0; i < rowBytes; i++) line[i]! += above[i]!;
    else if (filter === 3) {
      for (let i = 0; i < second; i++) line[i]! += above[i]! >> 1;
      for (let i = second; i < rowBytes; i++) line[i]! += (line[i - pixelBytes]! + above[i]!) >> 1;
    } else if (filter === 4) {
      for (let i = 0; i < second; i++) line[i]! += above[i]!;
      for (let i = second; i < rowBytes; i++)
        line[i]! += nearest(line[i - pixelBytes]!, above[i]!, above[i - pixelBytes]!);
    }
    above = line;
  }
}

/** The seven passes of an interlaced picture: first column and row, steps to the next ones. */
const passes = [
  [0, 0, 8, 8],
  [4, 0, 8, 8],
  [0, 4, 4, 8],
  [2, 0, 4, 4],
  [0, 2, 2, 4],
  [1, 0, 2, 2],
  [0, 1, 1, 2],
] as const;

/** Unpacks all samples: bytes as they are, the high byte of 16 bits, and smaller ones by their number. */
function readSamples(png: Png): Uint8Array {
  const { width, height, depth, packed } = png;
  checkSize(width, height);
  const channels = channelsOf(png);
  const bits = channels * depth;
  const layout = (png.isInterlaced ? passes : [[0, 0, 1, 1] as const]).map(([x, y, stepX, stepY]) => {
    const columns = Math.max(0, Math.ceil((width - x) / stepX));
    const rows = columns > 0 ? Math.max(0, Math.ceil((height - y) / stepY)) : 0;
    return { x, y, stepX, stepY, columns, rows, rowBytes: Math.ceil((columns * bits) / 8) };
  });
  const size = layout.reduce((sum, { rows, rowBytes }) => sum + rows * (rowBytes + 1), 0);
  if (!canUnpackTo(size, packed)) throw new PictureError('a damaged PNG picture');
  const data = new Uint8Array(size);
  try {
    unzlibSync(packed, { out: data });
  } catch {
    // What a truncated file still gives is shown.
  }
  const samples = new Uint8Array(width * height * channels);
  const pixelBytes = Math.max(1, bits >> 3);
  const mask = (1 << Math.min(depth, 8)) - 1;
  let start = 0;
  for (const { x, y, stepX, stepY, columns, rows, rowBytes } of layout) {
    unfilter(data, start, rows, rowBytes, pixelBytes);
    for (let row = 0; row < rows; row++) {
      const from = start + row * (rowBytes + 1) + 1;
      let to = ((y + row * stepY) * width + x) * channels;
      if (depth === 8 && stepX === 1) {
        samples.set(data.subarray(from, from + columns * channels), to);
        continue;
      }
      for (let column = 0; column < columns; column++, to += stepX * channels) {
        for (let channel = 0; channel < channels; channel++) {
          const sample = column * channels + channel;
          if (depth === 8) samples[to + channel] = data[from + sample]!;
          else if (depth === 16) samples[to + channel] = data[from + 2 * sample]!;
          else {
            const bit = sample * depth;
            samples[to + channel] = (data[from + (bit >> 3)]! >> (8 - depth - (bit & 7))) & mask;
          }
        }
      }
    }
    start += rows * (rowBytes + 1);
  }
  return samples;
}

/** Whether each pixel is one number: that of a colour of the palette, or a shade of grey. */
export const isOfNumbers = (png: Png): boolean => channelsOf(png) === 1 && png.depth <= 8;

/** Parts of such a picture, with numbers of as many bits, and zeros between them. */
export function cropPng(png: Png, boxes: readonly Box[]): Png {
  const { depth } = png;
  const samples = readSamples(png);
  const all = around(boxes);
  const [width, height] = [all.right - all.left, all.bottom - all.top];
  const rowBytes = Math.ceil((width * depth) / 8);
  const rows = new Uint8Array(rowBytes * height);
  for (const { left, top, right, bottom } of boxes) {
    for (let y = top; y < bottom; y++) {
      const start = (y - all.top) * rowBytes;
      for (let x = left; x < right; x++) {
        const bit = (x - all.left) * depth;
        rows[start + (bit >> 3)]! |= samples[y * png.width + x]! << (8 - depth - (bit & 7));
      }
    }
  }
  const packed = packWithChecksum(filterRows(rows, rowBytes, 1), { level: 6 });
  return { ...png, width, height, isInterlaced: false, packed };
}

/** Decodes a picture of any kind. */
export function decodePng(png: Png): Pixels {
  const { width, height, depth, colorType, palette, transparency, density } = png;
  const samples = readSamples(png);
  const count = width * height;
  if (colorType === ColorType.Palette) {
    const colors = new Uint8Array(count * 3);
    for (let i = 0, to = 0; i < count; i++) {
      const from = 3 * samples[i]!;
      for (let channel = 0; channel < 3; channel++) colors[to++] = palette[from + channel] ?? 0;
    }
    const alphas = transparency && samples.map((index) => transparency[index] ?? 255);
    return { width, height, channels: 3, colors, alphas, density };
  }
  if (depth < 8) {
    const scale = 255 / ((1 << depth) - 1);
    const clear = transparency?.[1];
    const alphas = clear === undefined ? undefined : samples.map((value) => (value === clear ? 0 : 255));
    return { width, height, channels: 1, colors: samples.map((value) => value * scale), alphas, density };
  }
  const hasAlpha = colorType === ColorType.GrayAlpha || colorType === ColorType.RgbAlpha;
  const channels = colorType === ColorType.Gray || colorType === ColorType.GrayAlpha ? 1 : 3;
  if (!hasAlpha) {
    const clear =
      transparency && Array.from({ length: channels }, (_, i) => transparency[2 * i + (depth === 16 ? 0 : 1)]);
    const alphas = clear && new Uint8Array(count).fill(255);
    if (alphas) {
      for (let i = 0; i < count; i++) if (clear.every((value, c) => samples[i * channels + c] === value)) alphas[i] = 0;
    }
    return { width, height, channels, colors: samples, alphas, density };
  }
  const colors = new Uint8Array(count * channels);
  const alphas = new Uint8Array(count);
  for (let i = 0, from = 0, to = 0; i < count; i++) {
    for (let channel = 0; channel < channels; channel++) colors[to++] = samples[from++]!;
    alphas[i] = samples[from++]!;
  }
  return { width, height, channels, colors, alphas, density };
}

function chunk(type: string, data: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(data.length + frameOfChunk);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, data.length);
  bytes.set(new TextEncoder().encode(type), 4);
  bytes.set(data, 8);
  view.setUint32(data.length + 8, crc32(bytes.subarray(4, data.length + 8)));
  return bytes;
}

/** Makes a file of pixels that pages can show: quickly, for it is kept nowhere. */
export function encodePng({ width, height, channels, colors, alphas }: Pixels): Uint8Array<ArrayBuffer> {
  const samples = channels + (alphas ? 1 : 0);
  const rows = new Uint8Array(height * (width * samples + 1));
  for (let row = 0, pixel = 0, to = 0; row < height; row++) {
    to++;
    for (const end = pixel + width; pixel < end; pixel++) {
      for (let channel = 0; channel < channels; channel++) rows[to++] = colors[pixel * channels + channel]!;
      if (alphas) rows[to++] = alphas[pixel]!;
    }
  }
  const colorType = (channels === 3 ? ColorType.Rgb : ColorType.Gray) + (alphas ? ColorType.GrayAlpha : 0);
  const head = new Uint8Array(13);
  new DataView(head.buffer).setUint32(0, width);
  new DataView(head.buffer).setUint32(4, height);
  head.set([8, colorType], 8);
  const data = chunk('IDAT', packWithChecksum(rows, { level: 1 }));
  return joinBytes([Uint8Array.from(signature), chunk('IHDR', head), data, chunk('IEND', new Uint8Array())]);
}

const headOfPng = 8;
/** What stands around the data of a chunk: its length and kind before it, its checksum behind. */
const frameOfChunk = 12;
/** "IEND" */
const endOfPng = 0x49454e44;
/** The bit that tells chunks that a picture can do without. */
const isSpare = 0x20;

/** Whether bytes of a picture have been lost or changed on its way: each chunk of it carries a checksum. */
export function isDamagedPng(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  for (let at = headOfPng; at + frameOfChunk <= bytes.length; ) {
    const end = at + frameOfChunk + view.getUint32(at);
    if (end > bytes.length) return true;
    const kind = view.getUint32(at + 4);
    if (!(bytes[at + 4]! & isSpare) && crc32(bytes.subarray(at + 4, end - 4)) !== view.getUint32(end - 4)) return true;
    if (kind === endOfPng) return false;
    at = end;
  }
  return false;
}
