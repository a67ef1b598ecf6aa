/*
 * Decodes the first frame of a GIF picture into pixels of the size of the whole screen. decodeGif
 * walks through the blocks, remembers the palette and the transparent index that come before the
 * frame, has the indices unpacked, and places each stored line at its row. What the frame leaves
 * uncovered stays transparent.
 */
import { checkSize, PictureError, type Pixels, pixelsOfRgba } from './Pixels.ts';

export const isGif = (bytes: Uint8Array): boolean =>
  bytes[0] === 0x47 && bytes[1] === 0x49 && bytes[2] === 0x46 && bytes[3] === 0x38;

/** Unpacks the indices of a frame. A stream that ends early leaves the rest at 0. */
function unpackIndices(data: Uint8Array, start: number, count: number): Uint8Array {
  const indices = new Uint8Array(count);
  const smallest = data[start]!;
  // Codes are one bit wider than this and have at most 12 bits, so that they fit the tables of
  // 4096.
  if (smallest < 1 || smallest > 11) throw new PictureError('a damaged GIF picture');
  const clear = 1 << smallest;
  // Each code is the string of an earlier one with one more index behind it.
  const prefixes = new Uint16Array(4096);
  const lasts = new Uint8Array(4096);
  const lengths = new Uint16Array(4096);
  for (let code = 0; code < clear; code++) {
    lasts[code] = code;
    lengths[code] = 1;
  }
  let width = smallest + 1;
  // The code behind the clearing one ends the data, so new strings begin at clear + 2.
  let next = clear + 2;
  let previous = -1;
  let at = start + 1;
  let blockEnd = at;
  let bits = 0;
  let bitCount = 0;
  for (let to = 0; to < count; ) {
    while (bitCount < width) {
      // The data come in blocks with their size in front, and codes run on across them; a size of
      // 0 ends them.
      if (at === blockEnd) {
        const size = data[at++];
        if (!size) return indices;
        blockEnd = at + size;
      }
      if (at >= data.length) return indices;
      bits |= data[at++]! << bitCount;
      bitCount += 8;
    }
    const code = bits & ((1 << width) - 1);
    bits >>>= width;
    bitCount -= width;
    if (code === clear) {
      width = smallest + 1;
      next = clear + 2;
      previous = -1;
      continue;
    }
    // The next code, not yet in the table, is allowed only after another code, since its string is
    // built from that one.
    if (code === clear + 1 || code > next || (code === next && previous < 0)) return indices;
    if (previous >= 0 && next < 4096) {
      // A code that is just being made stands for the previous string and that string's own first
      // index.
      let first = code === next ? previous : code;
      while (lengths[first]! > 1) first = prefixes[first]!;
      prefixes[next] = previous;
      lasts[next] = lasts[first]!;
      lengths[next] = lengths[previous]! + 1;
      next++;
      // With a smallest size of 2, codes have 3 bits until entry 7 is made, then 4. A full table
      // stays as it is until it is cleared.
      if (next === 1 << width && width < 12) width++;
    }
    const length = lengths[code]!;
    // The prefixes lead from the end of a string to its start, so it is written backwards.
    for (let place = to + length - 1, part = code; place >= to; place--, part = prefixes[part]!) {
      if (place < count) indices[place] = lasts[part]!;
    }
    to += length;
    previous = code;
  }
  return indices;
}

const interlacedRows = [
  [0, 8],
  [4, 8],
  [2, 4],
  [1, 2],
] as const;

/**
 * For 10 interlaced rows the order is 0, 8, 4, 2, 6, 1, 3, 5, 7, 9.
 */
function rowOrder(height: number, isInterlaced: boolean): number[] {
  const order: number[] = [];
  for (const [start, step] of isInterlaced ? interlacedRows : [[0, 1] as const]) {
    for (let row = start; row < height; row += step) order.push(row);
  }
  return order;
}

/** The first frame of a GIF picture: what paper can show of it. */
export function decodeGif(bytes: Uint8Array): Pixels {
  const short = (at: number): number => (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8);
  // The low three bits give the count of colours: 0 means 2 colours in 6 bytes, 7 means 256 in
  // 768.
  const colorsOf = (flags: number): number => 3 * (2 << (flags & 7));
  const [width, height] = [short(6), short(8)];
  checkSize(width, height);
  const flags = bytes[10]!;
  let at = 13;
  let palette = bytes.subarray(at, at + colorsOf(flags));
  if (flags & 0x80) at += colorsOf(flags);
  let clear = -1;
  while (at < bytes.length) {
    const block = bytes[at++];
    if (block === 0x21) {
      // The transparent index counts only where the lowest flag is set; otherwise clear stays -1,
      // which no index equals.
      if (bytes[at] === 0xf9 && bytes[at + 2]! & 1) clear = bytes[at + 5]!;
      at++;
      // Steps over the blocks of an extension by their sizes, up to the 0 that ends them.
      while (bytes[at]) at += bytes[at]! + 1;
      at++;
    } else if (block === 0x2c) {
      const [left, top, columns, rows] = [short(at), short(at + 2), short(at + 4), short(at + 6)];
      const frameFlags = bytes[at + 8]!;
      at += 9;
      if (frameFlags & 0x80) {
        palette = bytes.subarray(at, at + colorsOf(frameFlags));
        at += colorsOf(frameFlags);
      }
      checkSize(columns, rows);
      const indices = unpackIndices(bytes, at, columns * rows);
      const rgba = new Uint8Array(width * height * 4);
      rowOrder(rows, (frameFlags & 0x40) !== 0).forEach((row, line) => {
        // Parts of the frame beyond the screen are left out.
        for (let column = 0; column < columns && left + column < width && top + row < height; column++) {
          const index = indices[line * columns + column]!;
          if (index === clear) continue;
          const to = 4 * ((top + row) * width + left + column);
          rgba.set(palette.subarray(3 * index, 3 * index + 3), to);
          rgba[to + 3] = 255;
        }
      });
      return pixelsOfRgba(width, height, rgba);
    } else break;
  }
  throw new PictureError('a GIF picture without a frame');
}
