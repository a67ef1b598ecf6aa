import { unzlibSync } from 'fflate';
import { type FaxLayout, unpackFax } from './fax.ts';
import { checkSize, PictureError, type Pixels } from './Pixels.ts';

export const isTiff = (bytes: Uint8Array): boolean =>
  (bytes[0] === 0x49 && bytes[1] === 0x49 && bytes[2] === 42 && bytes[3] === 0) ||
  (bytes[0] === 0x4d && bytes[1] === 0x4d && bytes[2] === 0 && bytes[3] === 42);

const Tag = {
  Width: 256,
  Height: 257,
  Depth: 258,
  Compression: 259,
  Photometric: 262,
  FillOrder: 266,
  StripOffsets: 273,
  Channels: 277,
  RowsPerStrip: 278,
  StripLengths: 279,
  ResolutionX: 282,
  ResolutionY: 283,
  Planes: 284,
  FaxOptions: 292,
  ResolutionUnit: 296,
  Predictor: 317,
  Palette: 320,
  TileWidth: 322,
  TileHeight: 323,
  TileOffsets: 324,
  TileLengths: 325,
  ExtraSamples: 338,
  JpegTables: 347,
} as const;

const Compression = {
  None: 1,
  FaxRows: 2,
  Fax3: 3,
  Fax4: 4,
  Lzw: 5,
  Jpeg: 7,
  Deflate: 8,
  PackBits: 32_773,
  OldDeflate: 32_946,
} as const;

const Photometric = { WhiteIsZero: 0, BlackIsZero: 1, Rgb: 2, Palette: 3, Cmyk: 5, YCbCr: 6 } as const;

/** The bytes of a number of each type: byte, text, short, long, fraction, then the same with a sign. */
const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8];
/** No packed picture grows more, but for those of a fax. */
const mostGrowth = 4096;

/** A picture among those of the file: its entries, by their tags. */
class Directory {
  private readonly entries = new Map<number, { type: number; count: number; at: number }>();
  readonly isLittle: boolean;
  private readonly view: DataView;

  constructor(readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.isLittle = bytes[0] === 0x49;
    const start = this.view.getUint32(4, this.isLittle);
    const count = this.view.getUint16(start, this.isLittle);
    for (let i = 0, at = start + 2; i < count; i++, at += 12) {
      const type = this.view.getUint16(at + 2, this.isLittle);
      const length = this.view.getUint32(at + 4, this.isLittle);
      const isHere = (sizes[type] ?? 0) * length <= 4;
      const place = isHere ? at + 8 : this.view.getUint32(at + 8, this.isLittle);
      this.entries.set(this.view.getUint16(at, this.isLittle), { type, count: length, at: place });
    }
  }

  all(tag: number): number[] {
    const entry = this.entries.get(tag);
    if (!entry) return [];
    const { type, at } = entry;
    const size = sizes[type] ?? 0;
    if (size === 0 || at + entry.count * size > this.bytes.length) throw new PictureError('a damaged TIFF picture');
    return Array.from({ length: entry.count }, (_, i) => {
      const place = at + i * size;
      if (size === 1) return this.view.getUint8(place);
      if (size === 2) return this.view.getUint16(place, this.isLittle);
      const number = this.view.getUint32(place, this.isLittle);
      return size === 8 ? number / this.view.getUint32(place + 4, this.isLittle) : number;
    });
  }

  one(tag: number, otherwise: number): number {
    return this.entries.has(tag) ? (this.all(tag)[0] ?? otherwise) : otherwise;
  }

  data(tag: number): Uint8Array | undefined {
    const entry = this.entries.get(tag);
    return entry && this.bytes.subarray(entry.at, entry.at + entry.count);
  }

  /** The pieces in which the picture is stored, from the top left on. */
  blocks(): { data: Uint8Array[]; width: number; height: number; columns: number } {
    const [width, height] = [this.one(Tag.Width, 0), this.one(Tag.Height, 0)];
    const isTiled = this.entries.has(Tag.TileOffsets);
    const offsets = this.all(isTiled ? Tag.TileOffsets : Tag.StripOffsets);
    const lengths = this.all(isTiled ? Tag.TileLengths : Tag.StripLengths);
    const data = offsets.map((at, i) => this.bytes.subarray(at, at + (lengths[i] ?? this.bytes.length)));
    const columnWidth = isTiled ? this.one(Tag.TileWidth, 0) : width;
    const rows = isTiled ? this.one(Tag.TileHeight, 0) : Math.min(this.one(Tag.RowsPerStrip, height), height);
    if (!(columnWidth > 0 && rows > 0) || data.length === 0) throw new PictureError('a damaged TIFF picture');
    return { data, width: columnWidth, height: rows, columns: Math.ceil(width / columnWidth) };
  }
}

/** Codes of 9 to 12 bits, each for a string that stands in the output already. */
function unpackLzw(data: Uint8Array, size: number): Uint8Array {
  const [clear, end, longest] = [256, 257, 12];
  const output = new Uint8Array(size);
  const starts = new Uint32Array(1 << longest);
  const lengths = new Uint32Array(1 << longest);
  let next = end + 1;
  let width = 9;
  let [previous, previousLength] = [0, 0];
  let to = 0;
  for (let bit = 0; to < size && bit + width <= 8 * data.length; ) {
    const first = bit >> 3;
    const bits = (data[first]! << 16) | ((data[first + 1] ?? 0) << 8) | (data[first + 2] ?? 0);
    const code = (bits >> (24 - (bit & 7) - width)) & ((1 << width) - 1);
    bit += width;
    if (code === clear) {
      next = end + 1;
      width = 9;
      previousLength = 0;
      continue;
    }
    if (code === end || code > next || (code === next && previousLength === 0)) break;
    const start = to;
    if (code < clear) output[to++] = code;
    else {
      const from = code === next ? previous : starts[code]!;
      const length = code === next ? previousLength + 1 : lengths[code]!;
      for (let i = 0; i < length; i++) output[to++] = output[from + i]!;
    }
    if (previousLength > 0 && next < 1 << longest) {
      starts[next] = previous;
      lengths[next++] = previousLength + 1;
    }
    if (next >= (1 << width) - 1 && width < longest) width++;
    previous = start;
    previousLength = to - start;
  }
  return output;
}

/** Bytes as they are, or one that repeats, behind a byte that counts them. */
function unpackBits(data: Uint8Array, size: number): Uint8Array {
  const output = new Uint8Array(size);
  for (let at = 0, to = 0; at < data.length && to < size; ) {
    const count = data[at++]!;
    if (count < 128) {
      output.set(data.subarray(at, at + Math.min(count + 1, size - to)), to);
      at += count + 1;
      to += count + 1;
    } else if (count > 128) {
      output.fill(data[at++]!, to, to + 257 - count);
      to += 257 - count;
    }
  }
  return output;
}

function inflate(data: Uint8Array, size: number): Uint8Array {
  const output = new Uint8Array(size);
  try {
    unzlibSync(data, { out: output });
  } catch {
    // What a truncated file still gives is shown.
  }
  return output;
}

const reversed = (data: Uint8Array): Uint8Array =>
  data.map((byte) => {
    let result = 0;
    for (let bit = 0; bit < 8; bit++) if (byte & (1 << bit)) result |= 0x80 >> bit;
    return result;
  });

function unpack(packed: Uint8Array, size: number, width: number, height: number, entries: Directory): Uint8Array {
  const compression = entries.one(Tag.Compression, Compression.None);
  const data = entries.one(Tag.FillOrder, 1) === 2 ? reversed(packed) : packed;
  const fax = (coding: FaxLayout['coding'], isAligned = false): Uint8Array =>
    unpackFax(data, { width, height, coding, isAligned });
  switch (compression) {
    case Compression.FaxRows:
      return fax('rows', true);
    case Compression.Fax3:
      return fax(entries.one(Tag.FaxOptions, 0) & 1 ? 'marked' : 'rows');
    case Compression.Fax4:
      return fax('lines');
  }
  if (size > mostGrowth * (data.length + 1)) throw new PictureError('a damaged TIFF picture');
  switch (compression) {
    case Compression.None:
      return data;
    case Compression.Lzw:
      return unpackLzw(data, size);
    case Compression.Deflate:
    case Compression.OldDeflate:
      return inflate(data, size);
    case Compression.PackBits:
      return unpackBits(data, size);
  }
  throw new PictureError('a TIFF picture of an unknown compression');
}

/** The samples of a picture, each a byte; smaller ones by their number. */
function readSamples(entries: Directory, width: number, height: number, channels: number, depth: number): Uint8Array {
  const samples = new Uint8Array(width * height * channels);
  const blocks = entries.blocks();
  const isPlanar = entries.one(Tag.Planes, 1) === 2;
  const stored = isPlanar ? 1 : channels;
  const hasDifferences = entries.one(Tag.Predictor, 1) === 2;
  const perPlane = blocks.columns * Math.ceil(height / blocks.height);
  const rowBytes = (blocks.width * stored * depth + 7) >> 3;
  const [high, low] = entries.isLittle ? [1, 0] : [0, 1];
  const mask = (1 << Math.min(depth, 8)) - 1;
  const sums = new Uint16Array(stored);
  blocks.data.forEach((packed, index) => {
    const plane = isPlanar ? Math.floor(index / perPlane) : 0;
    const place = index % perPlane;
    const left = (place % blocks.columns) * blocks.width;
    const top = Math.floor(place / blocks.columns) * blocks.height;
    if (plane >= channels || top >= height) return;
    const rows = Math.min(blocks.height, height - top);
    const data = unpack(packed, rowBytes * rows, blocks.width, rows, entries);
    for (let row = 0; row < rows; row++) {
      const from = row * rowBytes;
      let to = ((top + row) * width + left) * channels + plane;
      sums.fill(0);
      for (let column = 0; column < blocks.width; column++) {
        for (let channel = 0; channel < stored; channel++) {
          const sample = column * stored + channel;
          let value: number;
          if (depth === 8) value = data[from + sample] ?? 0;
          else if (depth === 16)
            value = ((data[from + 2 * sample + high] ?? 0) << 8) | (data[from + 2 * sample + low] ?? 0);
          else value = ((data[from + ((sample * depth) >> 3)] ?? 0) >> (8 - depth - ((sample * depth) & 7))) & mask;
          if (hasDifferences) value = sums[channel] = sums[channel]! + value;
          if (left + column < width) samples[to + channel] = depth === 16 ? value >> 8 : value;
        }
        to += channels;
      }
    }
  });
  return samples;
}

function densityOf(entries: Directory): Pixels['density'] {
  const unit = entries.one(Tag.ResolutionUnit, 2);
  const perMillimetre = unit === 2 ? 25.4 : 10;
  const [x, y] = [entries.one(Tag.ResolutionX, 0) / perMillimetre, entries.one(Tag.ResolutionY, 0) / perMillimetre];
  return unit > 1 && x > 0 && y > 0 && Number.isFinite(x + y) ? { x, y } : undefined;
}

/** What a file says of the size of its first picture. */
export function sizeOfTiff(bytes: Uint8Array): { width: number; height: number } {
  const entries = new Directory(bytes);
  return { width: entries.one(Tag.Width, 0), height: entries.one(Tag.Height, 0) };
}

/** Decodes the first picture of a file: what a document shows of it. */
export function decodeTiff(bytes: Uint8Array): Pixels {
  const entries = new Directory(bytes);
  const [width, height] = [entries.one(Tag.Width, 0), entries.one(Tag.Height, 0)];
  checkSize(width, height);
  const depth = entries.one(Tag.Depth, 1);
  const photometric = entries.one(Tag.Photometric, Photometric.BlackIsZero);
  const colorCount = photometric === Photometric.Rgb ? 3 : photometric === Photometric.Cmyk ? 4 : 1;
  const channels = entries.one(Tag.Channels, 1);
  if (![1, 2, 4, 8, 16].includes(depth) || photometric > Photometric.Cmyk || channels < colorCount || channels > 16) {
    throw new PictureError('a TIFF picture of an unknown kind');
  }
  const samples = readSamples(entries, width, height, channels, depth);
  const extra = entries.one(Tag.ExtraSamples, 0);
  const hasAlpha = channels > colorCount && (extra === 1 || extra === 2);
  const count = width * height;
  const result = photometric === Photometric.WhiteIsZero || photometric === Photometric.BlackIsZero ? 1 : 3;
  const colors = new Uint8Array(count * result);
  const alphas = hasAlpha ? new Uint8Array(count) : undefined;
  const most = (1 << Math.min(depth, 8)) - 1;
  const palette = photometric === Photometric.Palette ? entries.all(Tag.Palette) : [];
  const paletteSize = palette.length / 3;
  for (let i = 0, from = 0, to = 0; i < count; i++, from += channels, to += result) {
    const first = samples[from]!;
    if (photometric === Photometric.Palette) {
      for (let channel = 0; channel < 3; channel++) colors[to + channel] = palette[channel * paletteSize + first]! >> 8;
    } else if (photometric === Photometric.Cmyk) {
      const light = 255 - samples[from + 3]!;
      for (let channel = 0; channel < 3; channel++)
        colors[to + channel] = ((255 - samples[from + channel]!) * light) / 255;
    } else if (photometric === Photometric.Rgb) {
      for (let channel = 0; channel < 3; channel++) colors[to + channel] = (samples[from + channel]! * 255) / most;
    } else colors[to] = ((photometric === Photometric.WhiteIsZero ? most - first : first) * 255) / most;
    if (!alphas) continue;
    const alpha = (samples[from + colorCount]! * 255) / most;
    alphas[i] = alpha;
    // The colours may have been mixed with their alpha already.
    if (extra === 1 && alpha > 0)
      for (let channel = 0; channel < result; channel++)
        colors[to + channel] = Math.min(255, (colors[to + channel]! * 255) / alpha);
  }
  return { width, height, channels: result, colors, alphas, density: densityOf(entries) };
}

const jpegMarker = { start: 0xd8, end: 0xd9, frame: 0xc0, scan: 0xda, restart: 0xd0, interval: 0xdd, adobe: 0xee };

interface JpegStrip {
  /** What stands before the scan, without the start of the file. */
  head: Uint8Array;
  scan: Uint8Array;
  /** Where the frame stands in the head. */
  frame: number;
}

function splitJpeg(bytes: Uint8Array): JpegStrip {
  let frame = -1;
  for (let at = 2; at + 4 < bytes.length; at += 2 + ((bytes[at + 2]! << 8) | bytes[at + 3]!)) {
    const marker = bytes[at + 1]!;
    if (bytes[at] !== 0xff) break;
    if (marker >= jpegMarker.frame && marker <= jpegMarker.frame + 2) frame = at - 2;
    if (marker !== jpegMarker.scan || frame < 0) continue;
    const end = bytes.at(-1) === jpegMarker.end && bytes.at(-2) === 0xff ? bytes.length - 2 : bytes.length;
    return { head: bytes.subarray(2, at), scan: bytes.subarray(at, end), frame };
  }
  throw new PictureError('a damaged TIFF picture');
}

/**
 * The JPEG picture that a file holds instead of pixels; nothing where it holds none. Its strips become one picture with
 * a restart between them.
 */
export function jpegInTiff(bytes: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  const entries = new Directory(bytes);
  if (entries.one(Tag.Compression, 0) !== Compression.Jpeg) return undefined;
  const { data, height, columns } = entries.blocks();
  const [width, fullHeight] = [entries.one(Tag.Width, 0), entries.one(Tag.Height, 0)];
  const isRgb = entries.one(Tag.Photometric, Photometric.YCbCr) === Photometric.Rgb;
  if (columns > 1 || entries.one(Tag.Planes, 1) === 2 || (isRgb && entries.one(Tag.Channels, 3) > 3)) {
    throw new PictureError('a TIFF picture of an unknown kind');
  }
  const strips = data.map(splitJpeg);
  const { head, frame } = strips[0]!;
  const ownHead = head.slice();
  ownHead.set([fullHeight >> 8, fullHeight & 255], frame + 5);
  // The first colour has the most samples: it tells how many pixels are stored together.
  const [sizeX, sizeY] = head[frame + 9]! > 1 ? [8 * (head[frame + 11]! >> 4), 8 * (head[frame + 11]! & 15)] : [8, 8];
  const interval = Math.ceil(width / sizeX) * Math.ceil(height / sizeY);
  if (strips.length > 1 && (interval > 0xffff || height % sizeY > 0)) {
    throw new PictureError('a TIFF picture of an unknown kind');
  }
  const tables = entries.data(Tag.JpegTables);
  const adobe = [0xff, jpegMarker.adobe, 0, 14, ...new TextEncoder().encode('Adobe'), 0, 100, 0, 0, 0, 0, 0];
  const parts: ArrayLike<number>[] = [
    [0xff, jpegMarker.start],
    isRgb ? adobe : [],
    tables && tables.length > 4 ? tables.subarray(2, -2) : [],
    ownHead,
    strips.length > 1 ? [0xff, jpegMarker.interval, 0, 4, interval >> 8, interval & 255] : [],
  ];
  strips.forEach(({ scan }, index) => {
    const scanHead = 2 + ((scan[2]! << 8) | scan[3]!);
    if (index > 0) parts.push([0xff, jpegMarker.restart + ((index - 1) & 7)]);
    parts.push(index > 0 ? scan.subarray(scanHead) : scan);
  });
  parts.push([0xff, jpegMarker.end]);
  const jpeg = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    jpeg.set(part, at);
    at += part.length;
  }
  return jpeg;
}
