import { bytesOfLetters } from '../codecs/plainBase64.ts';

const noView = new DataView(new ArrayBuffer(0));
/** Texts of more bytes are quicker read by the decoder, which takes a while to begin. */
const longText = 800;
const utf16 = new TextDecoder('utf-16le', { ignoreBOM: true });

/** The fields by which one reader goes on where another stands. */
export interface StreamPosition {
  obj: unknown;
  data: Uint8Array;
  size: number;
  pos: number;
  cur: number;
}

/**
 * Reads what `CMemory` wrote. `cur` is where the next byte is read, `pos` the start of the frame that was entered last.
 * Past the end every read gives 0 or an empty text and still moves on, so that loops over damaged data end.
 */
export class FT_Stream2 implements StreamPosition {
  data: Uint8Array;
  size: number;
  pos = 0;
  cur = 0;
  /** The owner of `data`, where a host lends the memory. */
  obj: unknown = null;
  /** Reads numbers from the data that it was made for; others may have come since. */
  private view: DataView = noView;
  private viewed: Uint8Array | null = null;

  /** The data may also be a text whose character codes stand for bytes. */
  constructor(data: Uint8Array | string = new Uint8Array(), size: number = data.length) {
    this.data = typeof data === 'string' ? bytesOfLetters(data) : data;
    this.size = Math.min(size, this.data.length);
  }

  /** Goes on where another reader of the same bytes stands. */
  FromStream(other: StreamPosition): void {
    this.obj = other.obj;
    this.data = other.data;
    this.size = other.size;
    this.pos = other.pos;
    this.cur = other.cur;
  }

  Seek(position: number): void {
    this.pos = position;
    this.cur = position;
  }

  Seek2(position: number): void {
    this.cur = position;
  }

  Skip(count: number): void {
    this.cur += count;
  }

  Skip2(count: number): void {
    this.cur += count;
  }

  EnterFrame(position: number): void {
    this.pos = position;
    this.cur = position;
  }

  GetCurPos(): number {
    return this.cur;
  }

  GetUChar(): number {
    const at = this.cur++;
    return at < this.size ? this.data[at]! : 0;
  }

  GetByte(): number {
    return this.GetUChar();
  }

  GetBool(): boolean {
    return this.GetUChar() !== 0;
  }

  GetUShortLE(): number {
    return this.GetUChar() | (this.GetUChar() << 8);
  }

  GetLong(): number {
    const at = this.cur;
    this.cur = at + 4;
    if (at + 4 > this.size) return 0;
    const { data } = this;
    return data[at]! | (data[at + 1]! << 8) | (data[at + 2]! << 16) | (data[at + 3]! << 24);
  }

  GetLongLE(): number {
    return this.GetLong();
  }

  GetULong(): number {
    return this.GetLong() >>> 0;
  }

  GetULongLE(): number {
    return this.GetLong() >>> 0;
  }

  GetDouble(): number {
    return this.GetDoubleLE();
  }

  GetDoubleLE(): number {
    const at = this.cur;
    this.cur = at + 8;
    if (at + 8 > this.size) return 0;
    const { data } = this;
    if (this.viewed !== data) {
      this.viewed = data;
      this.view = new DataView(data.buffer, data.byteOffset, data.length);
    }
    return this.view.getFloat64(at, true);
  }

  /** A text behind its byte count. */
  GetString2(): string {
    return this.GetString2LE(this.GetLong());
  }

  GetString(): string {
    return this.GetString2();
  }

  /** The next `length` bytes as UTF-16 units. */
  GetString2LE(length: number): string {
    const from = this.cur;
    const to = Math.min(from + Math.max(length, 0), this.size);
    this.cur = from + Math.max(length, 0);
    if (to - from > longText) {
      const text = utf16.decode(this.data.subarray(from, to - ((to - from) & 1)));
      // The decoder replaces lone surrogates, which a text may hold: such a text is read unit by unit.
      if (!text.includes('\ufffd')) return text;
    }
    let text = '';
    for (let start = from; start + 1 < to; start += longText)
      text += this.textBetween(start, Math.min(start + longText, to));
    return text;
  }

  private textBetween(from: number, to: number): string {
    const { data } = this;
    const units = new Array<number>((to - from) >> 1);
    for (let at = 0; at < units.length; at++) units[at] = data[from + 2 * at]! | (data[from + 2 * at + 1]! << 8);
    return String.fromCharCode(...units);
  }

  /** The next `length` bytes as an array of their own. */
  GetBuffer(length: number): Uint8Array<ArrayBuffer> {
    const from = this.cur;
    this.cur = from + length;
    return this.data.slice(from, Math.min(from + length, this.size)) as Uint8Array<ArrayBuffer>;
  }

  XlsbReadRecordType(): number {
    const low = this.GetUChar();
    return low < 0x80 ? low : (low & 0x7f) | ((this.GetUChar() & 0x7f) << 7);
  }

  XlsbReadRecordLength(): number {
    let length = 0;
    for (let shift = 0; shift < 28; shift += 7) {
      const byte = this.GetUChar();
      length |= (byte & 0x7f) << shift;
      if (byte < 0x80) break;
    }
    return length;
  }

  /** Reads a record's size and moves past its body. */
  XlsbSkipRecord(): void {
    this.Skip2(this.XlsbReadRecordLength());
  }

  /** A reader of presentation records over the same bytes, standing at the same byte. */
  ToFileStream(): FileStream {
    const stream = new FileStream();
    stream.FromStream(this);
    return stream;
  }

  FromFileStream(stream: FileStream): void {
    this.pos = stream.pos;
    this.cur = stream.cur;
  }
}

/** Reads the records of the presentation binary: a type byte, a 32-bit length, the body. */
export class FileStream extends FT_Stream2 {
  /** Moves past a record whose type was just read. */
  SkipRecord(): void {
    const length = this.GetULong();
    this.Skip2(length);
  }

  GetString2A(): string {
    return this.GetString2();
  }

  /** A text in thousandths of a percent, as percent. */
  GetPercentage(): number {
    return (Number.parseInt(this.GetString2(), 10) || 0) / 1000;
  }
}
