/*
 * Reads the first directory of a TIFF file. The constructor only notes where the values of each
 * entry lie; all, one and data fetch them on demand, and blocks combines several tags into the
 * stored strips or tiles. Damaged input ends in a PictureError, or in the RangeError that a
 * DataView throws when read past its end.
 */
import { PictureError } from './Pixels.ts';

export const Tag = {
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

export const Compression = {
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

export const Photometric = { WhiteIsZero: 0, BlackIsZero: 1, Rgb: 2, Palette: 3, Cmyk: 5, YCbCr: 6 } as const;

/** The bytes of a number of each type: byte, text, short, long, fraction, then the same with a sign. */
const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8];
/** A picture among those of the file: its entries, by their tags. */
export class TiffDirectory {
  /**
   * count is a number of values, not of bytes, and at is where the first value lies.
   */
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
      // Values of up to 4 bytes stand in the entry itself, longer ones elsewhere: two shorts fit,
      // three do not. An unknown type has size 0 and is refused only when all reads it.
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
    // Checked before the array is made, so that a damaged count cannot ask for a huge one.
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
    // The other value serves for a missing tag or an empty entry; a damaged entry still throws.
    return this.entries.has(tag) ? (this.all(tag)[0] ?? otherwise) : otherwise;
  }

  /**
   * Takes count as a number of bytes and gives a view of the file, not a copy.
   */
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
    // A strip or tile without a length reaches to the end of the file, where subarray stops by
    // itself.
    const data = offsets.map((at, i) => this.bytes.subarray(at, at + (lengths[i] ?? this.bytes.length)));
    const columnWidth = isTiled ? this.one(Tag.TileWidth, 0) : width;
    // A strip may claim more rows than the picture has, so the height limits it.
    const rows = isTiled ? this.one(Tag.TileHeight, 0) : Math.min(this.one(Tag.RowsPerStrip, height), height);
    if (!(columnWidth > 0 && rows > 0) || data.length === 0) throw new PictureError('a damaged TIFF picture');
    // A width of 1000 in tiles of 256 makes 4 columns, the last one partly filled; strips make
    // one.
    return { data, width: columnWidth, height: rows, columns: Math.ceil(width / columnWidth) };
  }
}
