const utf8 = new TextEncoder();

/** Powers of ten up to the digits that a number is written with. */
const scales = [1, 10, 100, 1000, 10_000, 100_000, 1_000_000];

/** Bytes that grow at their end: the text of PDF objects, written without making strings of numbers. */
export class ByteSink {
  private bytes: Uint8Array<ArrayBuffer>;
  length = 0;

  constructor(capacity = 4096) {
    this.bytes = new Uint8Array(capacity);
  }

  private reserve(count: number): void {
    if (this.length + count <= this.bytes.length) return;
    const bytes = new Uint8Array(Math.max(this.length + count, this.bytes.length * 2));
    bytes.set(this.bytes.subarray(0, this.length));
    this.bytes = bytes;
  }

  byte(value: number): this {
    if (this.length === this.bytes.length) this.reserve(1);
    this.bytes[this.length++] = value;
    return this;
  }

  raw(bytes: Uint8Array): this {
    this.reserve(bytes.length);
    this.bytes.set(bytes, this.length);
    this.length += bytes.length;
    return this;
  }

  text(text: string): this {
    this.reserve(text.length * 3);
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i);
      if (unit > 127) {
        this.length += utf8.encodeInto(text.slice(i), this.bytes.subarray(this.length)).written;
        return this;
      }
      this.bytes[this.length++] = unit;
    }
    return this;
  }

  /** The last digits of a number below 2³¹, so many of them. */
  private lastDigits(value: number, count: number): void {
    const { bytes } = this;
    const start = this.length;
    let rest = value | 0;
    for (let at = start + count - 1; at >= start; at--) {
      const tens = (rest / 10) | 0;
      bytes[at] = 48 + rest - 10 * tens;
      rest = tens;
    }
    this.length = start + count;
  }

  private digits(value: number): void {
    if (value < 2 ** 31) {
      let count = 1;
      for (let power = 10; power <= value; power *= 10) count++;
      this.lastDigits(value, count);
      return;
    }
    let power = 1;
    while (power * 10 <= value) power *= 10;
    for (let rest = value; power >= 1; power /= 10) {
      const digit = Math.floor(rest / power);
      this.bytes[this.length++] = 48 + digit;
      rest -= digit * power;
    }
  }

  /** A number with a space behind it. What PDF has no number for becomes 0. */
  number(value: number, decimals = 3): this {
    this.reserve(32);
    const scale = scales[decimals]!;
    let scaled = Math.round(value * scale);
    if (!(Math.abs(scaled) < 1e15)) scaled = 0;
    if (scaled < 0) {
      this.bytes[this.length++] = 45;
      scaled = -scaled;
    }
    const whole = Math.floor(scaled / scale);
    let fraction = scaled - whole * scale;
    if (whole > 0 || fraction === 0) this.digits(whole);
    if (fraction > 0) {
      this.bytes[this.length++] = 46;
      let places = decimals;
      for (; fraction % 10 === 0; fraction /= 10) places--;
      this.lastDigits(fraction, places);
    }
    this.bytes[this.length++] = 32;
    return this;
  }

  numbers(...values: number[]): this {
    for (const value of values) this.number(value);
    return this;
  }

  /** What was written, as a view. */
  view(): Uint8Array<ArrayBuffer> {
    return this.bytes.subarray(0, this.length);
  }

  clear(): void {
    this.length = 0;
  }

  /** Takes back all that was written after a length. */
  truncate(length: number): void {
    this.length = length;
  }
}
