import { PictDrawing } from './PictDrawing.ts';
import { checkSize, isOfDamage, PictureError, type Pixels } from './Pixels.ts';
import { unpackBits } from './packedBytes.ts';
import { encodePng } from './png.ts';

// Pictures that older programs of another system drew: a list of commands. Some draw pixels, others lines and texts.

interface Box {
  readonly top: number;
  readonly left: number;
  readonly width: number;
  readonly height: number;
}

/** Pixels and where in the frame of the picture they stand. */
interface Part {
  readonly pixels: Pixels;
  readonly place: Box;
}

/** Files begin with room for other programs. */
const emptyHead = 512;
const secondVersion = 0x001102ff;
const firstVersion = 0x1101;

function startOf(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const isThere = (at: number): boolean => {
    if (bytes.length < at + 16) return false;
    // The older ones tell their length, too.
    const hasLength = view.getUint16(at) === ((bytes.length - at) & 0xffff);
    return view.getUint32(at + 10) === secondVersion || (hasLength && view.getUint16(at + 10) === firstVersion);
  };
  return [0, emptyHead].find(isThere) ?? -1;
}

export const isPict = (bytes: Uint8Array): boolean => startOf(bytes) >= 0;

/** How many bytes follow the commands up to each of these, or in which form a number says so. */
const sizes = [
  '00:0 01:own 02:8 03:2 04:1 05:2 07:4 08:2 0a:8 0c:4 0d:2 0f:4 10:8 11:1 16:2 19:0 1b:6 1c:0',
  '1d:6 1e:0 1f:6 20:8 21:4 22:6 23:2 2f:word 37:8 3f:0 47:8 4f:0 57:8 5f:0 67:12 6f:4 77:own',
  '7f:0 87:own 8f:0 9f:word a0:2 af:word cf:0 fe:long',
].flatMap((line) =>
  line.split(' ').map((one) => {
    const [last, size] = one.split(':') as [string, string];
    return { last: Number.parseInt(last, 16), size };
  }),
);

class PictReader {
  private readonly view: DataView;
  private at: number;
  readonly frame: Box;
  readonly parts: Part[] = [];
  /** A photograph stands there as its own file. */
  photo: Uint8Array | undefined;
  readonly drawing: PictDrawing;

  constructor(private readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
    this.at = startOf(bytes) + 2;
    this.frame = this.box();
    this.drawing = new PictDrawing(this.frame.left, this.frame.top);
  }

  private readCommands(): void {
    const isFirst = this.view.getUint16(this.at) === firstVersion;
    this.at += isFirst ? 2 : 4;
    while (this.at + 2 <= this.bytes.length) {
      // Newer commands begin at whole words.
      if (!isFirst) this.at += this.at & 1;
      const command = isFirst ? this.view.getUint8(this.at++) : this.word();
      const start = this.at;
      if (command === 0xff || !this.run(command)) break;
      if (command < 0x80) this.drawing.run(command, new DataView(this.view.buffer, this.view.byteOffset + start));
    }
  }

  /** What a damaged picture has before its damage is shown. */
  read(): void {
    try {
      this.readCommands();
    } catch (error) {
      if (!isOfDamage(error)) throw error;
    }
  }

  private word(): number {
    this.at += 2;
    return this.view.getUint16(this.at - 2);
  }
  private long(): number {
    this.at += 4;
    return this.view.getUint32(this.at - 4);
  }
  private box(): Box {
    const [top, left, bottom, right] = [0, 2, 4, 6].map((more) => this.view.getInt16(this.at + more));
    this.at += 8;
    return { top: top!, left: left!, width: right! - left!, height: bottom! - top! };
  }

  /** False where nobody can tell what comes next. */
  private run(command: number): boolean {
    if (command === 0x90 || command === 0x91 || (command >= 0x98 && command <= 0x9b)) this.readPixels(command);
    else if (command >= 0x28 && command <= 0x2b) {
      this.at += [4, 1, 1, 2][command - 0x28]!;
      this.at += 1 + this.view.getUint8(this.at);
    } else if (command >= 0x12 && command <= 0x14) {
      // A pattern with pixels of its own has no length.
      if (this.word() !== 2) return false;
      this.at += 14;
    } else if (command === 0xa1) {
      this.at += 2;
      this.at += 2 + this.view.getUint16(this.at);
    } else if (command === 0x8200) this.readPhoto();
    else if (command > 0xff) {
      if (command >= 0x8100) this.at += 4 + this.view.getUint32(this.at);
      else if (command < 0x8000) this.at += (command >> 8) * 2;
    } else this.skip(command);
    return true;
  }

  private skip(command: number): void {
    const size = sizes.find(({ last }) => command <= last)?.size;
    if (size === 'own') this.at += Math.max(2, this.view.getUint16(this.at));
    else if (size === 'word') this.at += 2 + this.view.getUint16(this.at);
    else if (size === 'long') this.at += 4 + this.view.getUint32(this.at);
    else this.at += Number(size);
  }

  private readPhoto(): void {
    const size = this.long();
    const data = this.bytes.subarray(this.at, this.at + size);
    this.at += size;
    const start = data.findIndex((byte, at) => byte === 0xff && data[at + 1] === 0xd8 && data[at + 2] === 0xff);
    if (start >= 0) this.photo ??= data.slice(start);
  }

  private readPixels(command: number): void {
    const isDirect = command >= 0x9a;
    if (isDirect) this.at += 4;
    const own = this.word();
    const isColored = isDirect || (own & 0x8000) !== 0;
    const rowSize = own & 0x3fff;
    const { width, height } = this.box();
    checkSize(width, height);
    let [packing, depth, parts] = [0, 1, 1];
    if (isColored) {
      packing = this.view.getUint16(this.at + 2);
      depth = this.view.getUint16(this.at + 18);
      parts = this.view.getUint16(this.at + 20);
      this.at += 36;
    }
    const palette = isDirect ? [] : isColored ? this.palette() : [0xffffff, 0];
    this.at += 8;
    const place = this.box();
    this.at += 2;
    // The odd ones cut the pixels out with a shape.
    if (command & 1) this.at += Math.max(2, this.view.getUint16(this.at));
    const colors = new Uint8Array(width * height * 3);
    const isPacked = command >= 0x98 && rowSize >= 8 && packing !== 1 && packing !== 2;
    const size = isDirect && packing === 2 ? width * 3 : rowSize;
    for (let row = 0; row < height; row++) {
      const data = isPacked ? this.packedRow(rowSize, depth === 16) : this.bytes.subarray(this.at, this.at + size);
      if (!isPacked) this.at += size;
      if (data.length === 0) throw new PictureError('its pixels end early');
      const step = packing === 2 ? 3 : 4;
      for (let x = 0, to = row * width * 3; x < width; x++, to += 3) {
        let color = 0;
        if (depth === 16) {
          const value = (data[x * 2]! << 8) | data[x * 2 + 1]!;
          color = [10, 5, 0].reduce((all, shift) => (all << 8) | Math.round((((value >> shift) & 31) * 255) / 31), 0);
        } else if (depth > 16) {
          // Packed rows hold all reds, then all greens: those with a fourth value have it first.
          const from = isPacked ? x + (parts - 3) * width : x * step + step - 3;
          const next = isPacked ? width : 1;
          color = (data[from]! << 16) | (data[from + next]! << 8) | data[from + 2 * next]!;
        } else {
          const bit = x * depth;
          color = palette[(data[bit >> 3]! >> (8 - depth - (bit & 7))) & ((1 << depth) - 1)] ?? 0;
        }
        colors.set([color >> 16, (color >> 8) & 255, color & 255], to);
      }
    }
    this.parts.push({ pixels: { width, height, channels: 3, colors }, place });
  }

  private palette(): number[] {
    const colors: number[] = [];
    const isInOrder = (this.view.getUint16(this.at + 4) & 0x8000) !== 0;
    this.at += 6;
    const count = this.word() + 1;
    for (let index = 0; index < count; index++) {
      const [value, red, green, blue] = [this.word(), this.word(), this.word(), this.word()];
      colors[isInOrder ? index : value] = ((red >> 8) << 16) | (green & 0xff00) | (blue >> 8);
    }
    return colors;
  }

  private packedRow(rowSize: number, isByWords: boolean): Uint8Array {
    const size = rowSize > 250 ? this.word() : this.view.getUint8(this.at++);
    const data = this.bytes.subarray(this.at, this.at + size);
    this.at += size;
    return isByWords ? unpackWords(data, rowSize) : unpackBits(data, rowSize);
  }
}

function unpackWords(data: Uint8Array, size: number): Uint8Array {
  const output = new Uint8Array(size);
  for (let at = 0, to = 0; at < data.length && to < size; ) {
    const count = data[at++]!;
    if (count === 128) continue;
    const isRepeated = count > 128;
    for (let left = isRepeated ? 257 - count : count + 1; left > 0; left--) {
      output[to++] = data[at]!;
      output[to++] = data[at + 1]!;
      if (!isRepeated) at += 2;
    }
    if (isRepeated) at += 2;
  }
  return output;
}

/** How much larger than its pixels a picture can be. */
const mostRoom = 16;

/** Pictures were often drawn in strips. */
function join(frame: Box, parts: readonly Part[]): Pixels {
  const [first] = parts;
  if (parts.length === 1) return first!.pixels;
  const scale = first!.pixels.width / Math.max(1, first!.place.width);
  const [width, height] = [Math.round(frame.width * scale), Math.round(frame.height * scale)];
  const drawn = parts.reduce((sum, { pixels }) => sum + pixels.width * pixels.height, 0);
  // A frame of hardly anything but room is damaged.
  if (!(width > 0 && height > 0 && width * height <= drawn * mostRoom)) return first!.pixels;
  const colors = new Uint8Array(width * height * 3).fill(255);
  for (const { pixels, place } of parts) {
    const [left, top] = [place.left - frame.left, place.top - frame.top].map((one) => Math.round(one * scale)) as [
      number,
      number,
    ];
    const [wide, high] = [Math.round(place.width * scale), Math.round(place.height * scale)];
    for (let y = Math.max(0, top); y < Math.min(height, top + high); y++) {
      const row = Math.floor(((y - top) * pixels.height) / high) * pixels.width;
      for (let x = Math.max(0, left); x < Math.min(width, left + wide); x++) {
        const from = (row + Math.floor(((x - left) * pixels.width) / wide)) * 3;
        colors.set(pixels.colors.subarray(from, from + 3), (y * width + x) * 3);
      }
    }
  }
  return { width, height, channels: 3, colors };
}

/** Where what such a picture draws with lines lies for pages to show. */
export const nameOfDrawnPict = (name: string): string => `${name}.svg`;

/** The picture as a file that every program shows: its pixels, or else the lines and texts that it has instead. */
export function shownPict(bytes: Uint8Array): Uint8Array | undefined {
  const reader = new PictReader(bytes);
  reader.read();
  const { frame, parts, photo, drawing } = reader;
  return parts.length > 0 ? encodePng(join(frame, parts)) : (photo ?? drawing.finish(frame.width, frame.height));
}
