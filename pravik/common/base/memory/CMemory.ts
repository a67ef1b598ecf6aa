import { encodeBase64 } from '../codecs/Base64.ts';
import { addMethods, type MethodsIn } from '../methods.ts';
import { xlsbWriting } from './xlsbWriting.ts';
import { xmlWriting } from './xmlWriting.ts';

const noView = new DataView(new ArrayBuffer(0));
const utf8 = new TextEncoder();
/** Up to this length, browsers take longer to call the encoder than to write plain letters. */
const shortText = 64;

const groups = [xmlWriting, xlsbWriting] as const;

export interface CMemory extends MethodsIn<typeof groups> {}

/**
 * The growable little-endian byte buffer behind every writer: the change log, the document binaries, the print stream
 * and XML parts.
 *
 * What it has written is exactly `data`, `pos` and `len`: another writer can lend its buffer to a CMemory for a while and
 * take it back by these three fields.
 */
export class CMemory {
  data: Uint8Array;
  /** Where the next byte goes. */
  pos = 0;
  /** The capacity of `data`. */
  len: number;
  /** Where the size field and the body of the open spreadsheet record stand; of no meaning between records. */
  recordSizeAt = 0;
  recordBodyAt = 0;
  /** Writes numbers into the buffer that it was made for; others may have come since. */
  private view: DataView = noView;
  private viewed: Uint8Array | null = null;

  /** With `isNoInit` the buffer comes from `Init`, or from another writer. */
  constructor(isNoInit = false) {
    this.len = isNoInit ? 0 : 1024;
    this.data = new Uint8Array(this.len);
  }

  Init(size = 1024 * 1024): void {
    this.data = new Uint8Array(size);
    this.len = size;
    this.pos = 0;
  }

  /** Makes room for `count` more bytes at the write position. */
  CheckSize(count: number): void {
    const needed = this.pos + count;
    if (needed <= this.len) return;
    const data = new Uint8Array(Math.max(needed, this.len * 2, 64));
    data.set(this.data);
    this.data = data;
    this.len = data.length;
  }

  GetCurPosition(): number {
    return this.pos;
  }

  Seek(position: number): void {
    this.pos = position;
  }

  /** Reserves bytes that are written later. */
  Skip(count: number): void {
    this.CheckSize(count);
    this.pos += count;
  }

  WriteByte(value: number): void {
    this.CheckSize(1);
    this.data[this.pos++] = value;
  }

  WriteUChar(value: number): void {
    this.WriteByte(value);
  }

  WriteBool(value: unknown): void {
    this.WriteByte(value ? 1 : 0);
  }

  WriteUShort(value: number): void {
    this.CheckSize(2);
    this.data[this.pos++] = value;
    this.data[this.pos++] = value >>> 8;
  }

  WriteLong(value: number): void {
    this.CheckSize(4);
    const { data, pos } = this;
    data[pos] = value;
    data[pos + 1] = value >>> 8;
    data[pos + 2] = value >>> 16;
    data[pos + 3] = value >>> 24;
    this.pos = pos + 4;
  }

  WriteULong(value: number): void {
    this.WriteLong(value);
  }

  WriteDouble(value: number): void {
    this.WriteDouble2(value);
  }

  WriteDouble2(value: number): void {
    const { pos } = this;
    this.TakeBlock(8).setFloat64(pos, value, true);
  }

  /** Makes room for a block of bytes, which the caller fills in at once from where the write position was. */
  TakeBlock(size: number): DataView {
    this.CheckSize(size);
    const { data } = this;
    if (this.viewed !== data) {
      this.viewed = data;
      this.view = new DataView(data.buffer, data.byteOffset, data.length);
    }
    this.pos += size;
    return this.view;
  }

  /**
   * The 8 bytes that `WriteDouble2` writes, by arithmetic alone, for hosts without float views. The sign of zero is
   * lost, and every NaN has one form.
   */
  _doubleEncodeLE754(value: number): number[] {
    const sign = value < 0 ? 1 : 0;
    const size = Math.abs(value);
    let exponent: number;
    let mantissa: number;
    if (!Number.isFinite(size)) {
      mantissa = Number.isNaN(size) ? 1 : 0;
      exponent = 2047;
    } else {
      exponent = Math.floor(Math.log2(size));
      let scale = 2 ** -exponent;
      if (size * scale < 1) {
        exponent--;
        scale *= 2;
      } else if (size * scale >= 2) {
        exponent++;
        scale /= 2;
      }
      if (exponent + 1023 >= 2047) {
        mantissa = 0;
        exponent = 2047;
      } else if (exponent + 1023 >= 1) {
        mantissa = (size * scale - 1) * 2 ** 52;
        exponent += 1023;
      } else {
        mantissa = size * 2 ** 1022 * 2 ** 52;
        exponent = 0;
      }
    }
    const bytes: number[] = [];
    for (let i = 0; i < 6; i++) {
      bytes.push((mantissa % 256) | 0);
      mantissa = Math.floor(mantissa / 256);
    }
    const top = exponent * 16 + mantissa;
    bytes.push(top & 0xff, (top >> 8) | (sign << 7));
    return bytes;
  }

  /** The text's UTF-16 units behind their 32-bit byte count. */
  WriteString2(text: string): void {
    this.WriteLong(text.length * 2);
    this.WriteString3(text);
  }

  WriteString(text: string): void {
    this.WriteString2(text);
  }

  /** The text's UTF-16 units alone: the length is framed around them. */
  WriteString3(text: string): void {
    this.CheckSize(text.length * 2);
    const { data } = this;
    let { pos } = this;
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i);
      data[pos++] = unit;
      data[pos++] = unit >>> 8;
    }
    this.pos = pos;
  }

  /** One code point: a 16-bit count of UTF-16 units, then the units. */
  WriteStringBySymbol(code: number): void {
    if (code <= 0xffff) {
      this.WriteUShort(1);
      this.WriteUShort(code);
      return;
    }
    const offset = code - 0x10000;
    this.CheckSize(6);
    this.WriteUShort(2);
    this.WriteUShort(0xd800 | (offset >> 10));
    this.WriteUShort(0xdc00 | (offset & 0x3ff));
  }

  WriteUtf8Char(code: number): void {
    this.CheckSize(6);
    if (code < 0x80) {
      this.data[this.pos++] = code;
    } else if (code < 0x800) {
      this.data[this.pos++] = 0xc0 | (code >> 6);
      this.data[this.pos++] = 0x80 | (code & 0x3f);
    } else if (code < 0x10000) {
      this.data[this.pos++] = 0xe0 | (code >> 12);
      this.data[this.pos++] = 0x80 | ((code >> 6) & 0x3f);
      this.data[this.pos++] = 0x80 | (code & 0x3f);
    } else {
      const continued = code < 0x1fffff ? 3 : code < 0x3ffffff ? 4 : code < 0x7fffffff ? 5 : 0;
      if (continued === 0) return;
      const lead = [0xf0, 0xf8, 0xfc][continued - 3]!;
      this.data[this.pos++] = lead | (code >> (continued * 6));
      for (let shift = (continued - 1) * 6; shift >= 0; shift -= 6) {
        this.data[this.pos++] = 0x80 | ((code >> shift) & 0x3f);
      }
    }
  }

  /** The text as UTF-8; a lone surrogate becomes the replacement character. */
  WriteUtf8String(text: string): void {
    const { length } = text;
    this.CheckSize(length * 3);
    if (length <= shortText) {
      const { data, pos } = this;
      let count = 0;
      for (; count < length; count++) {
        const code = text.charCodeAt(count);
        if (code > 127) break;
        data[pos + count] = code;
      }
      if (count === length) {
        this.pos += count;
        return;
      }
    }
    this.pos += utf8.encodeInto(text, this.data.subarray(this.pos)).written;
  }

  WriteBuffer(bytes: ArrayLike<number>, start = 0, count = bytes.length - start): void {
    this.CheckSize(count);
    if (bytes instanceof Uint8Array) {
      this.data.set(start === 0 && count === bytes.length ? bytes : bytes.subarray(start, start + count), this.pos);
    } else {
      for (let i = 0; i < count; i++) this.data[this.pos + i] = bytes[start + i]!;
    }
    this.pos += count;
  }

  /**
   * A block behind its 32-bit length, which counts the block alone. Returns the position after the block, counted from
   * the start of the length field.
   */
  WriteWithLen<T>(owner: T, write: (this: T, writer: CMemory) => void): number {
    const start = this.pos;
    this.Skip(4);
    write.call(owner, this);
    const end = this.pos;
    this.pos = start;
    this.WriteLong(end - start - 4);
    this.pos = end;
    return end - start;
  }

  /** The bytes written, as a view: they change with the buffer. */
  GetData(): Uint8Array {
    return this.data.subarray(0, this.pos);
  }

  /** A copy of a span. */
  GetDataUint8(start = 0, length = this.pos - start): Uint8Array<ArrayBuffer> {
    return this.data.slice(start, start + length) as Uint8Array<ArrayBuffer>;
  }

  GetBase64Memory2(start: number, length: number): string {
    return encodeBase64(this.data, start, length);
  }

  GetBase64Memory(): string {
    return encodeBase64(this.data, 0, this.pos);
  }
}

addMethods(CMemory, groups);
