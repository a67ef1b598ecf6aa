import { codeBits, faxTables } from './faxCodes.ts';

/** How the rows of a fax picture follow each other. */
export interface FaxLayout {
  width: number;
  height: number;
  /** Rows say how they differ from the one above: none, all, or those that are marked so. */
  coding: 'rows' | 'lines' | 'marked';
  /** Each row begins with a byte of its own. */
  isAligned: boolean;
}

class BitReader {
  private at = 0;

  constructor(private readonly data: Uint8Array) {}

  get isAtEnd(): boolean {
    return this.at >= 8 * this.data.length;
  }

  /** The next bits, without going on. */
  peek(count: number): number {
    const first = this.at >> 3;
    const { data } = this;
    const bits = ((data[first] ?? 0) << 16) | ((data[first + 1] ?? 0) << 8) | (data[first + 2] ?? 0);
    return (bits >> (24 - (this.at & 7) - count)) & ((1 << count) - 1);
  }

  skip(count: number): void {
    this.at += count;
  }

  align(): void {
    this.at = (this.at + 7) & ~7;
  }

  /** The number of the next code; -1 where there is none. */
  read(table: Uint16Array): number {
    const entry = table[this.peek(codeBits)]!;
    this.at += entry & 15;
    return entry === 0 ? -1 : entry >> 4;
  }

  /** The length of a run; -1 where the data are damaged. */
  readRun(table: Uint16Array): number {
    for (let run = 0; ; ) {
      const code = this.read(table);
      if (code < 0) return -1;
      if (code < 64) return run + code;
      run += 64 * (code - 63);
    }
  }
}

const endOfLine = { bits: 12, code: 1 } as const;
const pass = 7;
const horizontal = 8;

/** Where the colour of a row changes, from white on; nothing for a damaged one. */
function readRuns(bits: BitReader, width: number): number[] | undefined {
  const { white, black } = faxTables();
  const changes: number[] = [];
  for (let at = 0; at < width; ) {
    const run = bits.readRun(changes.length % 2 ? black : white);
    if (run < 0) return undefined;
    at += run;
    changes.push(at);
  }
  return changes;
}

/** The same for a row that says how it differs from the one above. */
function readDifferences(bits: BitReader, above: readonly number[], width: number): number[] | undefined {
  const { white, black, modes } = faxTables();
  const changes: number[] = [];
  let at = -1;
  let next = 0;
  while (at < width) {
    // The next change above to the colour that this row has not.
    const isBlack = changes.length % 2;
    while (next > 0 && above[next - 1]! > at) next--;
    while (next < above.length && (above[next]! <= at || next % 2 !== isBlack)) next++;
    const mode = bits.read(modes);
    if (mode < 0) return undefined;
    if (mode === pass) at = above[next + 1] ?? width;
    else if (mode === horizontal) {
      const first = bits.readRun(isBlack ? black : white);
      const second = bits.readRun(isBlack ? white : black);
      if (first < 0 || second < 0) return undefined;
      const middle = Math.max(at, 0) + first;
      at = middle + second;
      changes.push(middle, at);
    } else {
      const place = (above[next] ?? width) + (mode < 4 ? mode : 3 - mode);
      if (place < at) return undefined;
      at = place;
      changes.push(at);
    }
  }
  return changes;
}

/** Unpacks a fax picture: rows of bits, 1 for black. What lies behind damaged data stays white. */
export function unpackFax(data: Uint8Array, { width, height, coding, isAligned }: FaxLayout): Uint8Array {
  const rowBytes = (width + 7) >> 3;
  const rows = new Uint8Array(rowBytes * height);
  const bits = new BitReader(data);
  let changes: number[] | undefined = [];
  for (let row = 0; row < height && !bits.isAtEnd; row++) {
    if (isAligned) bits.align();
    let isDifference = coding === 'lines';
    if (coding !== 'lines') {
      while (bits.peek(endOfLine.bits) === 0 && !bits.isAtEnd) bits.skip(1);
      if (bits.peek(endOfLine.bits) === endOfLine.code) {
        bits.skip(endOfLine.bits);
        if (coding === 'marked') {
          isDifference = bits.peek(1) === 0;
          bits.skip(1);
        }
      }
    }
    changes = isDifference ? readDifferences(bits, changes, width) : readRuns(bits, width);
    if (!changes) break;
    for (let i = 0; i < changes.length; i += 2) {
      const end = Math.min(changes[i + 1] ?? width, width);
      for (let x = changes[i]!; x < end; x++) rows[row * rowBytes + (x >> 3)]! |= 0x80 >> (x & 7);
    }
  }
  return rows;
}
