/*
 * Turns the bytes of a device-independent bitmap, alone or behind the header of a BMP file, into
 * the common form for pixels. A header reader finds the size, the depth, the masks, the palette
 * and the place behind them, both for decoding and for finding a picture of another format held
 * inside. Decoding first unpacks runs into one index for each pixel, then fills an RGBA buffer row
 * by row, through the palette or through the masks. Reads beyond the bytes either count as 0 or
 * throw a RangeError, which decodeDib turns into a PictureError.
 */
import { checkSize, PictureError, type Pixels, pixelsOfRgba } from './Pixels.ts';

/**
 * More than 26 bytes: the file header takes 14 and the smallest bitmap header 12.
 */
export const isBmp = (bytes: Uint8Array): boolean => bytes[0] === 0x42 && bytes[1] === 0x4d && bytes.length > 26;

const Compression = { None: 0, Rle8: 1, Rle4: 2, BitFields: 3, Jpeg: 4, Png: 5, AlphaBitFields: 6 } as const;

interface DibHeader {
  width: number;
  height: number;
  isTopDown: boolean;
  depth: number;
  compression: number;
  /** Blue, green, red and a fourth byte, or three bytes each. */
  palette: Uint8Array;
  colorSize: number;
  /**
   * For red, green, blue and alpha, in this order; a mask of 0 makes its channel 255 everywhere.
   */
  masks: readonly [number, number, number, number];
  /** Where the pixels start when they follow the header. */
  end: number;
}

function readHeader(view: DataView, at: number): DibHeader {
  const size = view.getUint32(at, true);
  // The header of 12 bytes has sizes of 16 bits and neither a compression nor a count of colours,
  // so those fields must not be read from it.
  const isCore = size === 12;
  const width = isCore ? view.getUint16(at + 4, true) : view.getInt32(at + 4, true);
  const height = isCore ? view.getInt16(at + 6, true) : view.getInt32(at + 8, true);
  const depth = view.getUint16(at + (isCore ? 10 : 14), true);
  const compression = isCore ? Compression.None : view.getUint32(at + 16, true);
  const colorSize = isCore ? 3 : 4;
  const hasFields = compression === Compression.BitFields || compression === Compression.AlphaBitFields;
  // Without masks of its own, a pixel of 16 bits has five bits for each colour, and one of 32 bits
  // has eight.
  let masks: DibHeader['masks'] = depth === 16 ? [0x7c00, 0x3e0, 0x1f, 0] : [0xff0000, 0xff00, 0xff, 0];
  if (hasFields) {
    const mask = (index: number): number => view.getUint32(at + 40 + 4 * index, true);
    // A fourth mask ends at byte 56 of the header, so a shorter one has it only where the
    // compression says so.
    const hasAlpha = size >= 56 || compression === Compression.AlphaBitFields;
    masks = [mask(0), mask(1), mask(2), hasAlpha ? mask(3) : 0];
  }
  // The masks of the oldest header with them stand behind it.
  let end = at + size + (hasFields && size === 40 ? (compression === Compression.BitFields ? 12 : 16) : 0);
  const used = isCore ? 0 : view.getUint32(at + 32, true);
  // A count of 0 means a full palette, 256 colours at 8 bits. Deeper pixels do not use the
  // palette, but its length still moves the start of the pixels.
  const colors = depth <= 8 ? Math.min(used || 1 << depth, 1 << depth) : used;
  // A palette that is cut off becomes shorter here, and its missing colours are read as 0. A
  // header that ends behind the bytes gives a negative length, which throws a RangeError.
  const palette = new Uint8Array(
    view.buffer,
    view.byteOffset + end,
    Math.min(colors * colorSize, view.byteLength - end),
  );
  end += colors * colorSize;
  return { width, height: Math.abs(height), isTopDown: height < 0, depth, compression, palette, colorSize, masks, end };
}

/** Unpacks runs of equal pixels into one byte for each pixel. */
function unpackRuns(data: Uint8Array, width: number, height: number, isNibbles: boolean): Uint8Array {
  // Pixels that the runs jump over keep index 0.
  const indices = new Uint8Array(width * height);
  let [x, y] = [0, 0];
  // What goes beyond the right edge is dropped, not carried into the next row, but x still counts
  // it.
  const put = (index: number): void => {
    if (x < width && y < height) indices[y * width + x] = index;
    x++;
  };
  for (let at = 0; at + 1 < data.length && y < height; ) {
    const count = data[at++]!;
    const value = data[at++]!;
    // The upper half of a byte comes first: a run of 3 with the byte 0x12 gives 1, 2, 1.
    const sample = (byte: number, i: number): number => (isNibbles ? (i & 1 ? byte & 15 : byte >> 4) : byte);
    if (count > 0) for (let i = 0; i < count; i++) put(sample(value, i));
    else if (value === 0) {
      x = 0;
      y++;
    } else if (value === 1) break;
    else if (value === 2) {
      // A jump to the right and onwards by rows, from where the last run ended.
      x += data[at++] ?? 0;
      y += data[at++] ?? 0;
    } else {
      for (let i = 0; i < value; i++) put(sample(data[at + (isNibbles ? i >> 1 : i)] ?? 0, i));
      // Pixels that are listed singly fill an even number of bytes: 5 nibbles take 3 bytes and one
      // more to skip.
      const bytes = isNibbles ? (value + 1) >> 1 : value;
      at += bytes + (bytes & 1);
    }
  }
  return indices;
}

/** A channel's place in a pixel, as a function that gives it as a byte. */
function channelReader(mask: number): (pixel: number) => number {
  if (mask === 0) return () => 255;
  // The lowest set bit gives the shift: 0x3e0 has 5, so the most is 31, and a value of 16 becomes
  // 132.
  const shift = 31 - Math.clz32(mask & -mask);
  const most = mask >>> shift;
  return (pixel) => Math.round((((pixel & mask) >>> shift) * 255) / most);
}

/**
 * Decodes a device-independent bitmap: its header at `headerAt`, its pixels behind it or at `pixelsAt`. `usesAlpha` takes
 * the fourth byte of a pixel for its alpha, which most writers leave at nothing.
 */
export function decodeDib(bytes: Uint8Array, headerAt: number, pixelsAt?: number, usesAlpha = false): Pixels {
  try {
    return decode(bytes, headerAt, pixelsAt, usesAlpha);
  } catch (error) {
    if (error instanceof RangeError) throw new PictureError('a damaged bitmap');
    throw error;
  }
}

/** The picture of another format that a bitmap can hold instead of pixels. */
export function pictureInDib(bytes: Uint8Array, headerAt: number, pixelsAt?: number): Uint8Array | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // The compression and the count of colours lie within the first 40 bytes, so a shorter header is
  // turned away before they are read.
  if (headerAt + 40 > bytes.length || view.getUint32(headerAt, true) < 40) return undefined;
  const { compression, end } = readHeader(view, headerAt);
  const isOther = compression === Compression.Jpeg || compression === Compression.Png;
  return isOther ? bytes.subarray(pixelsAt ?? end) : undefined;
}

function decode(bytes: Uint8Array, headerAt: number, pixelsAt: number | undefined, usesAlpha: boolean): Pixels {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const { width, height, isTopDown, depth, compression, palette, colorSize, masks, end } = readHeader(view, headerAt);
  // Comes before the buffers below, whose lengths are products of these numbers.
  checkSize(width, height);
  if (![1, 2, 4, 8, 16, 24, 32].includes(depth)) throw new PictureError('a bitmap of an unknown depth');
  const start = pixelsAt ?? end;
  const data = bytes.subarray(start);
  const isPacked = compression === Compression.Rle4 || compression === Compression.Rle8;
  const runs = isPacked ? unpackRuns(data, width, height, compression === Compression.Rle4) : undefined;
  // Rows are filled up to whole groups of four bytes: 10 pixels of 24 bits need 30 bytes and take
  // 32.
  const rowBytes = ((width * depth + 31) >> 5) << 2;
  // Up to four rows may be missing at the end; their bytes are read as 0.
  if (!runs && rowBytes * height > data.length + 4 * rowBytes) throw new PictureError('a damaged bitmap');
  const readers = masks.map(channelReader);
  const hasAlpha = usesAlpha && depth === 32;
  const rgba = new Uint8Array(width * height * 4).fill(255);
  for (let row = 0; row < height; row++) {
    const from = row * rowBytes;
    // Rows are stored from the bottom up unless the height was negative, so the first one stored
    // goes to the last line.
    let to = 4 * width * (isTopDown ? row : height - 1 - row);
    for (let column = 0; column < width; column++, to += 4) {
      if (depth <= 8) {
        const bit = column * depth;
        // The leftmost pixel has the highest bits: at a depth of 4, column 1 begins at bit 4 and
        // is shifted by 0.
        const index = runs
          ? runs[row * width + column]!
          : ((data[from + (bit >> 3)] ?? 0) >> (8 - depth - (bit & 7))) & ((1 << depth) - 1);
        const color = index * colorSize;
        rgba[to] = palette[color + 2] ?? 0;
        rgba[to + 1] = palette[color + 1] ?? 0;
        rgba[to + 2] = palette[color] ?? 0;
      } else if (depth === 24) {
        const at = from + 3 * column;
        rgba[to] = data[at + 2] ?? 0;
        rgba[to + 1] = data[at + 1] ?? 0;
        rgba[to + 2] = data[at] ?? 0;
      } else {
        const at = from + column * (depth >> 3);
        let pixel = (data[at] ?? 0) | ((data[at + 1] ?? 0) << 8);
        // The fourth byte can make the number negative; the readers therefore shift without a
        // sign.
        if (depth === 32) pixel |= ((data[at + 2] ?? 0) << 16) | ((data[at + 3] ?? 0) << 24);
        rgba[to] = readers[0]!(pixel);
        rgba[to + 1] = readers[1]!(pixel);
        rgba[to + 2] = readers[2]!(pixel);
        rgba[to + 3] = hasAlpha ? (pixel >>> 24) & 255 : readers[3]!(pixel);
      }
    }
  }
  const pixels = pixelsOfRgba(width, height, rgba);
  // Where no pixel can be seen, the writer left the fourth byte alone.
  if (pixels.alphas?.every((alpha) => alpha === 0)) pixels.alphas = undefined;
  return pixels;
}

/** Decodes a BMP file: a bitmap behind a header that tells where its pixels are. */
export function decodeBmp(bytes: Uint8Array): Pixels {
  const pixelsAt = bytes[10]! | (bytes[11]! << 8) | (bytes[12]! << 16) | (bytes[13]! << 24);
  // An offset within the file header, or one that became negative, is ignored: the pixels then
  // follow the bitmap header.
  return decodeDib(bytes, 14, pixelsAt > 14 ? pixelsAt : undefined);
}
