/** The words in which the cipher begins: the digits of pi behind its point, 32 bits at a time. */
const wordCount = 18 + 4 * 256;
/**
 * Calculated for the first key and then kept for later ones. The constructor takes copies with
 * slice, because setting up a key overwrites its tables.
 */
let digits: Uint32Array | undefined;

/** Pi is 16 arctan(1/5) − 4 arctan(1/239). */
function digitsOfPi(): Uint32Array {
  // Extra bits below the result take up the rounding of the many whole-number divisions and are
  // shifted away at the end.
  const spare = 64n;
  const bits = BigInt(wordCount * 32);
  const arctan = (divisor: bigint): bigint => {
    const square = divisor * divisor;
    let power = (1n << (bits + spare)) / divisor;
    let sum = power;
    // Adds 1/d - 1/(3d³) + 1/(5d⁵) and so on, scaled to whole numbers, until the power has shrunk
    // to zero.
    for (let n = 3n, sign = -1n; power > 0n; n += 2n, sign = -sign) {
      power /= square;
      sum += (sign * power) / n;
    }
    return sum;
  };
  // The first hexadecimal digit is the 3 before the point; without it, every eight digits make one
  // word.
  const text = ((16n * arctan(5n) - 4n * arctan(239n)) >> spare).toString(16).slice(1);
  return Uint32Array.from({ length: wordCount }, (_, at) => Number.parseInt(text.slice(at * 8, at * 8 + 8), 16));
}

/** The cipher of older open documents. */
export class Blowfish {
  private readonly keys: Uint32Array;
  private readonly boxes: Uint32Array;

  constructor(key: Uint8Array) {
    digits ??= digitsOfPi();
    this.keys = digits.slice(0, 18);
    this.boxes = digits.slice(18);
    for (let at = 0, byte = 0; at < 18; at++) {
      let word = 0;
      for (let i = 0; i < 4; i++, byte++) word = (word << 8) | key[byte % key.length]!;
      this.keys[at]! ^= word;
    }
    // Each encrypted pair is the input for the next and is stored at once, so later pairs already
    // depend on the changed tables. The keys must be filled before the boxes.
    let pair: readonly [number, number] = [0, 0];
    for (const table of [this.keys, this.boxes])
      for (let at = 0; at < table.length; at += 2) {
        pair = this.encrypt(...pair);
        table.set(pair, at);
      }
  }

  private encrypt(left: number, right: number): readonly [number, number] {
    const { keys, boxes } = this;
    let [one, other] = [left, right];
    for (let round = 0; round < 16; round++) {
      one ^= keys[round]!;
      // The four tables of 256 words lie one behind the other. The sums may exceed 32 bits, and
      // the exclusive or that follows cuts them back.
      const sum = (boxes[one >>> 24]! + boxes[256 + ((one >>> 16) & 255)]!) ^ boxes[512 + ((one >>> 8) & 255)]!;
      other ^= sum + boxes[768 + (one & 255)]!;
      [one, other] = [other, one];
    }
    // The halves are returned crosswise, which undoes the swap of the last round; the shift makes
    // them unsigned.
    return [(other ^ keys[17]!) >>> 0, (one ^ keys[16]!) >>> 0];
  }

  /** Decrypts a text of which each block is mixed with the one before, as the cipher changes that. */
  decrypt(bytes: Uint8Array, start: Uint8Array): Uint8Array {
    const result = new Uint8Array(bytes.length);
    const block = new DataView(new ArrayBuffer(8));
    for (let i = 0; i < 8; i++) block.setUint8(i, start[i] ?? 0);
    for (let at = 0; at < bytes.length; at += 8) {
      // The block before is encrypted, not decrypted, to get the bytes that are mixed in; hence
      // the class needs no inverse of encrypt.
      const [left, right] = this.encrypt(block.getUint32(0), block.getUint32(4));
      block.setUint32(0, left);
      block.setUint32(4, right);
      for (let i = 0; i < 8 && at + i < bytes.length; i++) {
        const byte = bytes[at + i]!;
        result[at + i] = byte ^ block.getUint8(i);
        block.setUint8(i, byte);
      }
    }
    return result;
  }
}
