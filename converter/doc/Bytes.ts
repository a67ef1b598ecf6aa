// The narrow letters from 128 to 159: some systems take them for control letters instead.
const westernLetters = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';
const narrowLetters = new TextDecoder('latin1');
const wideLetters = new TextDecoder('utf-16le', { ignoreBOM: true });

/** Little-endian numbers among some bytes. Behind their end everything is zero: damaged files ask for anything. */
export class Bytes {
  readonly data: Uint8Array;

  constructor(data: Uint8Array) {
    this.data = data;
  }

  get length(): number {
    return this.data.length;
  }

  u8(at: number): number {
    return this.data[at] ?? 0;
  }

  u16(at: number): number {
    return this.data[at]! | (this.data[at + 1]! << 8);
  }

  i16(at: number): number {
    return (this.u16(at) << 16) >> 16;
  }

  i32(at: number): number {
    return this.u16(at) | (this.u16(at + 2) << 16);
  }

  u32(at: number): number {
    return this.i32(at) >>> 0;
  }

  part(start: number, length = this.length): Bytes {
    const from = Math.min(Math.max(start, 0), this.length);
    return new Bytes(this.data.subarray(from, from + Math.max(length, 0)));
  }

  /** Letters of one byte each, of the Western alphabet. */
  narrowLetters(at: number, count: number): string {
    const text = narrowLetters.decode(this.part(at, count).data);
    return text.replace(/[\x80-\x9f]/g, (letter) => westernLetters[letter.charCodeAt(0) - 128]!);
  }

  /** Letters of two bytes each. */
  letters(at: number, count: number): string {
    return wideLetters.decode(this.part(at, count * 2).data);
  }
}
