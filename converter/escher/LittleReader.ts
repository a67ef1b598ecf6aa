/** Reads the numbers of older office files, lowest byte first. Beyond the end everything is zero. */
export class LittleReader {
  position: number;
  readonly length: number;
  private readonly view: DataView;

  constructor(bytes: Uint8Array, position = 0) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.length = bytes.length;
    this.position = position;
  }

  get left(): number {
    return Math.max(this.length - this.position, 0);
  }

  skip(size: number): this {
    this.position += size;
    return this;
  }

  /** Where the next value lies; nothing when it is cut off. */
  private take(size: number): number | undefined {
    const at = this.position;
    this.position += size;
    return at >= 0 && at + size <= this.length ? at : undefined;
  }

  u8(): number {
    const at = this.take(1);
    return at === undefined ? 0 : this.view.getUint8(at);
  }

  u16(): number {
    const at = this.take(2);
    return at === undefined ? 0 : this.view.getUint16(at, true);
  }

  i16(): number {
    const at = this.take(2);
    return at === undefined ? 0 : this.view.getInt16(at, true);
  }

  u32(): number {
    const at = this.take(4);
    return at === undefined ? 0 : this.view.getUint32(at, true);
  }

  i32(): number {
    const at = this.take(4);
    return at === undefined ? 0 : this.view.getInt32(at, true);
  }
}

/** Letters of two bytes each, up to the first zero where the text has one. */
export function wideText(bytes: Uint8Array): string {
  const text = new TextDecoder('utf-16le').decode(bytes.subarray(0, bytes.length & ~1));
  const end = text.indexOf('\0');
  return end < 0 ? text : text.slice(0, end);
}
