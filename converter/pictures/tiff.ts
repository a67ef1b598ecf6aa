/*
 * Decodes the first picture of a TIFF file into grey or RGB bytes with an optional alpha plane.
 * The directory is read and its kind and size are checked first; then each strip or tile is
 * unpacked and its samples are put into one array, interleaved by channel whatever their order in
 * the file. A last pass turns these samples into colours according to the photometric kind.
 * Samples of 16 bits keep only their high byte, while those below 8 bits keep their small numbers
 * until that last pass scales them.
 */
import { signOfLongWork } from '#pravik/common/base/signOfLife.ts';
import { type FaxLayout, unpackFax } from './fax.ts';
import { checkSize, PictureError, type Pixels } from './Pixels.ts';
import { inflate, unpackBits, unpackLzw } from './packedBytes.ts';
import { Compression, Photometric, Tag, TiffDirectory } from './TiffDirectory.ts';

/**
 * Two letters for the byte order, followed by the number 42 written in that order.
 */
export const isTiff = (bytes: Uint8Array): boolean =>
  (bytes[0] === 0x49 && bytes[1] === 0x49 && bytes[2] === 42 && bytes[3] === 0) ||
  (bytes[0] === 0x4d && bytes[1] === 0x4d && bytes[2] === 0 && bytes[3] === 42);

/** No packed picture grows more, but for those of a fax. */
const mostGrowth = 4096;

const reversed = (data: Uint8Array): Uint8Array =>
  data.map((byte) => {
    let result = 0;
    // Mirrors the bits of a byte: 0x06 becomes 0x60.
    for (let bit = 0; bit < 8; bit++) if (byte & (1 << bit)) result |= 0x80 >> bit;
    return result;
  });

function unpack(packed: Uint8Array, size: number, width: number, height: number, entries: TiffDirectory): Uint8Array {
  const compression = entries.one(Tag.Compression, Compression.None);
  const data = entries.one(Tag.FillOrder, 1) === 2 ? reversed(packed) : packed;
  // The fax codings come before the growth check below, since blank fax pages may shrink beyond
  // that limit.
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
  // Refuses an absurd size before anything is unpacked: 10 packed bytes may claim at most 4096 *
  // 11 = 45056. The added 1 leaves some room for an empty block.
  if (size > mostGrowth * (data.length + 1)) throw new PictureError('a damaged TIFF picture');
  switch (compression) {
    // Raw data may be shorter than size; readSamples takes missing bytes as 0.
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
function readSamples(
  entries: TiffDirectory,
  width: number,
  height: number,
  channels: number,
  depth: number,
): Uint8Array {
  const samples = new Uint8Array(width * height * channels);
  const blocks = entries.blocks();
  const isPlanar = entries.one(Tag.Planes, 1) === 2;
  // Channels held together in one block: all of them, or one where each plane has its own blocks.
  const stored = isPlanar ? 1 : channels;
  const hasDifferences = entries.one(Tag.Predictor, 1) === 2;
  // Planes follow each other as whole sets of blocks. With 2 columns of 64 by 64 tiles and a
  // height of 100, a plane has 4 blocks, so block 5 lies in plane 1 at left 64, top 0.
  const perPlane = blocks.columns * Math.ceil(height / blocks.height);
  // Each row starts on a full byte: 10 samples of 1 bit take 2 bytes.
  const rowBytes = (blocks.width * stored * depth + 7) >> 3;
  const [high, low] = entries.isLittle ? [1, 0] : [0, 1];
  const mask = (1 << Math.min(depth, 8)) - 1;
  const sums = new Uint16Array(stored);
  blocks.data.forEach((packed, index) => {
    signOfLongWork();
    const plane = isPlanar ? Math.floor(index / perPlane) : 0;
    const place = index % perPlane;
    const left = (place % blocks.columns) * blocks.width;
    const top = Math.floor(place / blocks.columns) * blocks.height;
    // Surplus blocks, beyond the last channel or below the picture, are passed over without
    // unpacking.
    if (plane >= channels || top >= height) return;
    const rows = Math.min(blocks.height, height - top);
    const data = unpack(packed, rowBytes * rows, blocks.width, rows, entries);
    for (let row = 0; row < rows; row++) {
      const from = row * rowBytes;
      // Index of the row's first sample in the interleaved array; a separate plane starts at the
      // slot of its channel.
      let to = ((top + row) * width + left) * channels + plane;
      // Differences start anew in each row.
      sums.fill(0);
      for (let column = 0; column < blocks.width; column++) {
        for (let channel = 0; channel < stored; channel++) {
          const sample = column * stored + channel;
          let value: number;
          // Samples below 8 bits are packed from the high bit down: at depth 4, sample 0 is
          // shifted by 4 and sample 1 by 0. Samples of 16 bits follow the byte order of the file.
          if (depth === 8) value = data[from + sample] ?? 0;
          else if (depth === 16)
            value = ((data[from + 2 * sample + high] ?? 0) << 8) | (data[from + 2 * sample + low] ?? 0);
          else value = ((data[from + ((sample * depth) >> 3)] ?? 0) >> (8 - depth - ((sample * depth) & 7))) & mask;
          // Each sample is stored as its difference from the same channel one column before. Sums
          // wrap: at 8 bits, 250 + 10 is stored as 4.
          if (hasDifferences) value = sums[channel] = sums[channel]! + value;
          // A tile may reach over the right edge; its extra columns would otherwise land in the
          // next row.
          if (left + column < width) samples[to + channel] = depth === 16 ? value >> 8 : value;
        }
        // Steps by all channels even if only one is stored here, which leaves gaps for the other
        // planes.
        to += channels;
      }
    }
  });
  return samples;
}

function densityOf(entries: TiffDirectory): Pixels['density'] {
  const unit = entries.one(Tag.ResolutionUnit, 2);
  // Unit 2 counts per inch and 3 per centimetre, so 300 per inch becomes about 11.8 per
  // millimetre. Unit 1 has no absolute measure and gives no density, nor does a missing or endless
  // value.
  const perMillimetre = unit === 2 ? 25.4 : 10;
  const [x, y] = [entries.one(Tag.ResolutionX, 0) / perMillimetre, entries.one(Tag.ResolutionY, 0) / perMillimetre];
  return unit > 1 && x > 0 && y > 0 && Number.isFinite(x + y) ? { x, y } : undefined;
}

/** What a file says of the size of its first picture. */
export function sizeOfTiff(bytes: Uint8Array): { width: number; height: number } {
  const entries = new TiffDirectory(bytes);
  return { width: entries.one(Tag.Width, 0), height: entries.one(Tag.Height, 0) };
}

/** Decodes the first picture of a file: what a document shows of it. */
export function decodeTiff(bytes: Uint8Array): Pixels {
  const entries = new TiffDirectory(bytes);
  const [width, height] = [entries.one(Tag.Width, 0), entries.one(Tag.Height, 0)];
  // Has to come before the arrays below are sized by width and height.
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
  // Channels beyond the colours are alpha only if the file says so: 1 means already mixed into the
  // colours, 2 means kept apart.
  const hasAlpha = channels > colorCount && (extra === 1 || extra === 2);
  const count = width * height;
  const result = photometric === Photometric.WhiteIsZero || photometric === Photometric.BlackIsZero ? 1 : 3;
  const colors = new Uint8Array(count * result);
  const alphas = hasAlpha ? new Uint8Array(count) : undefined;
  // The largest sample value: 15 at depth 4, where a sample of 5 becomes 85. At 16 bits it is 255,
  // as only the high byte was kept.
  const most = (1 << Math.min(depth, 8)) - 1;
  const palette = photometric === Photometric.Palette ? entries.all(Tag.Palette) : [];
  const paletteSize = palette.length / 3;
  for (let i = 0, from = 0, to = 0; i < count; i++, from += channels, to += result) {
    const first = samples[from]!;
    if (photometric === Photometric.Palette) {
      // The palette lists all reds, then all greens, then all blues, in 16 bits: with 256 entries,
      // colour 3 is found at 3, 259 and 515. An index past the end gives 0.
      for (let channel = 0; channel < 3; channel++) colors[to + channel] = palette[channel * paletteSize + first]! >> 8;
    } else if (photometric === Photometric.Cmyk) {
      // Black dims the other inks: cyan 55 and black 155 give a red of 200 * 100 / 255, stored as
      // 78.
      const light = 255 - samples[from + 3]!;
      for (let channel = 0; channel < 3; channel++)
        colors[to + channel] = ((255 - samples[from + channel]!) * light) / 255;
    } else if (photometric === Photometric.Rgb) {
      for (let channel = 0; channel < 3; channel++) colors[to + channel] = (samples[from + channel]! * 255) / most;
    } else colors[to] = ((photometric === Photometric.WhiteIsZero ? most - first : first) * 255) / most;
    if (!alphas) continue;
    // Kept unrounded for the division below: a mixed colour of 64 at alpha 128 comes back as 127.
    // Alpha 0 is left out, as nothing could be divided by it.
    const alpha = (samples[from + colorCount]! * 255) / most;
    alphas[i] = alpha;
    // The colours may have been mixed with their alpha already.
    if (extra === 1 && alpha > 0)
      for (let channel = 0; channel < result; channel++)
        colors[to + channel] = Math.min(255, (colors[to + channel]! * 255) / alpha);
  }
  return { width, height, channels: result, colors, alphas, density: densityOf(entries) };
}
