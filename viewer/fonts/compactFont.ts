/*
 * Turns a packed font back into an ordinary font file with a sorted directory and checksums.
 * `unpackFont` decompresses one block, takes over the tables that need no change and leaves the
 * outlines to `readGlyphs`, which builds them and the table of their places together; `writeFont`
 * then joins it all. One `Reader` is shared on the way through the glyphs, and each glyph begins
 * where the one before ended, so a byte read too few or too many spoils what follows.
 */
import { unpackBlock } from './packedBlock.ts';

// Fonts in presentations are packed: their outlines are written in fewer bytes, and then all of it is compressed. Hints for
// coarse screens lie in blocks of their own; they are left out.

const withoutHints = new Set(['cvt ', 'fpgm', 'prep', 'hdmx', 'VDMX', 'LTSH', 'DSIG']);
const hasOwnBox = 0x7fff;

class Reader {
  private readonly view: DataView;
  at = 0;

  constructor(readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }
  byte(): number {
    return this.view.getUint8(this.at++);
  }
  short(): number {
    this.at += 2;
    return this.view.getInt16(this.at - 2);
  }
  long(): number {
    this.at += 4;
    return this.view.getUint32(this.at - 4);
  }
  /** A number that is mostly small. */
  count(): number {
    // One byte serves up to 252. Above that, 253 announces a full 16-bit number, 255 adds 253 to
    // the next byte and 254 adds 506: 255 and 10 give 263, 254 and 10 give 516.
    const first = this.byte();
    if (first === 253) return this.short() & 0xffff;
    return first < 253 ? first : this.byte() + (first === 255 ? 253 : 506);
  }
  copy(length: number): Uint8Array {
    // `subarray` would silently cut a range that is too long, so the end is checked here; the
    // numbers need no such check, since a `DataView` throws by itself.
    if (this.at + length > this.bytes.length) throw new Error('the packed font ends too early');
    this.at += length;
    return this.bytes.subarray(this.at - length, this.at);
  }
}

class Writer {
  private bytes = new Uint8Array(1 << 16);
  length = 0;

  byte(value: number): void {
    if (this.length === this.bytes.length) this.grow(1);
    // The array keeps the low eight bits, so `short` and `long` may pass larger or negative values
    // on.
    this.bytes[this.length++] = value;
  }
  short(value: number): void {
    this.byte(value >> 8);
    this.byte(value);
  }
  long(value: number): void {
    this.short(value >>> 16);
    this.short(value);
  }
  add(bytes: Uint8Array): void {
    if (this.length + bytes.length > this.bytes.length) this.grow(bytes.length);
    this.bytes.set(bytes, this.length);
    this.length += bytes.length;
  }
  pad(to: number): void {
    while (this.length % to) this.byte(0);
  }
  private grow(by: number): void {
    const larger = new Uint8Array(2 * this.bytes.length + by);
    larger.set(this.bytes);
    this.bytes = larger;
  }
  /** What stands in it until more is written. */
  written(): Uint8Array {
    return this.bytes.subarray(0, this.length);
  }
  done(): Uint8Array {
    return this.written().slice();
  }
}

interface Step {
  dx: number;
  dy: number;
}

const signed = (isPositive: number, size: number): number => (isPositive & 1 ? size : -size);

/** Reads how far a point lies from the one before. The kind of the step says how many bits each way has. */
function readStep(input: Reader, kind: number, step: Step): void {
  const first = input.byte();
  if (kind < 10) {
    step.dx = 0;
    step.dy = signed(kind, ((kind & 14) << 7) + first);
  } else if (kind < 20) {
    step.dx = signed(kind, (((kind - 10) & 14) << 7) + first);
    step.dy = 0;
  } else if (kind < 84) {
    // From here on the two low bits of the kind are the signs; 20 and 84 divide by four, so the
    // subtraction leaves them alone. Kind 47 has start 27: with the byte 0x25, dx is 1 + 16 + 2 =
    // 19 and dy is 1 + 32 + 5 = 38.
    const start = kind - 20;
    step.dx = signed(kind, 1 + (start & 0x30) + (first >> 4));
    step.dy = signed(kind >> 1, 1 + ((start & 0x0c) << 2) + (first & 15));
  } else if (kind < 120) {
    const start = kind - 84;
    step.dx = signed(kind, 1 + (Math.floor(start / 12) << 8) + first);
    step.dy = signed(kind >> 1, 1 + (((start % 12) >> 2) << 8) + input.byte());
  } else {
    const second = input.byte();
    const third = input.byte();
    const isShort = kind < 124;
    step.dx = signed(kind, isShort ? (first << 4) + (second >> 4) : (first << 8) + second);
    step.dy = signed(kind >> 1, isShort ? ((second & 15) << 8) + third : (third << 8) + input.byte());
  }
}

/** Writes the step of one direction, and gives the flags that say how; `short` and `same` are those of the direction. */
function packStep(out: Writer, step: number, short: number, same: number): number {
  // `same` alone means that no bytes follow, but beside `short` it means a positive step: 7 gives
  // both flags, -7 gives just `short`, and both write the byte 7.
  if (step === 0) return same;
  if (step > 255 || step < -255) {
    out.short(step);
    return 0;
  }
  out.byte(Math.abs(step));
  return step > 0 ? short | same : short;
}

/** A font has tens of thousands of points, and is unpacked once: nothing is allocated for one of them. */
class GlyphWriter {
  /**
   * The input mixes the directions point by point, while the output wants all flags, then all
   * steps across, then all upwards. So each gets a buffer, which is emptied and reused for the
   * next glyph.
   */
  private readonly flags = new Writer();
  private readonly across = new Writer();
  private readonly upwards = new Writer();
  private readonly step: Step = { dx: 0, dy: 0 };

  constructor(
    private readonly input: Reader,
    private readonly out: Writer,
  ) {}

  write(contours: number, ownBox: readonly number[] | null): void {
    const { input, out, flags, across, upwards, step } = this;
    const ends = new Uint16Array(contours);
    let last = 0;
    for (let i = 0; i < contours; i++) {
      // The first count is the index of a last point, the later ones are numbers of points: 3 and
      // 4 give the ends 3 and 7, so 8 points.
      last += input.count();
      ends[i] = last;
    }
    const kinds = input.copy(last + 1);
    flags.length = across.length = upwards.length = 0;
    let [x, y, left, bottom, right, top] = [0, 0, Infinity, Infinity, -Infinity, -Infinity];
    for (const kind of kinds) {
      readStep(input, kind & 127, step);
      flags.byte((kind & 128 ? 0 : 1) | packStep(across, step.dx, 2, 16) | packStep(upwards, step.dy, 4, 32));
      x += step.dx;
      y += step.dy;
      if (x < left) left = x;
      if (y < bottom) bottom = y;
      if (x > right) right = x;
      if (y > top) top = y;
    }
    // Both numbers are read just to step over them, as the next glyph begins right behind.
    input.count();
    input.count();
    out.short(contours);
    for (const side of ownBox ?? [left, bottom, right, top]) out.short(side);
    for (const end of ends) out.short(end);
    // It has no hints.
    out.short(0);
    for (const part of [flags, across, upwards]) out.add(part.written());
  }
}

const wordArguments = 0x1;
const oneScale = 0x8;
const moreParts = 0x20;
const twoScales = 0x40;
const fullMatrix = 0x80;
const hasHints = 0x100;

function compositeGlyph(input: Reader, out: Writer): void {
  out.short(-1);
  out.add(input.copy(8));
  let flags = 0;
  let isHinted = false;
  do {
    flags = input.short();
    isHinted ||= (flags & hasHints) !== 0;
    // The flag goes, because no hints are written behind the last part.
    out.short(flags & ~hasHints);
    const scales = flags & fullMatrix ? 8 : flags & twoScales ? 4 : flags & oneScale ? 2 : 0;
    out.add(input.copy(2 + (flags & wordArguments ? 4 : 2) + scales));
  } while (flags & moreParts);
  if (!isHinted) return;
  input.count();
  input.count();
}

function readGlyphs(input: Reader, count: number): { glyf: Uint8Array; loca: Uint8Array } {
  const glyphs = new Writer();
  const places = new Writer();
  const simple = new GlyphWriter(input, glyphs);
  for (let glyph = 0; glyph < count; glyph++) {
    // An empty glyph writes nothing, so its place equals the next one. The entry after the loop
    // closes the last glyph, which makes `count` + 1 places.
    places.long(glyphs.length);
    let contours = input.short();
    if (contours < 0) compositeGlyph(input, glyphs);
    else {
      let box: number[] | null = null;
      if (contours === hasOwnBox) {
        contours = input.short();
        box = [input.short(), input.short(), input.short(), input.short()];
      }
      if (contours > 0) simple.write(contours, box);
    }
    glyphs.pad(4);
  }
  places.long(glyphs.length);
  return { glyf: glyphs.done(), loca: places.done() };
}

/** The font file that was packed. What is no packed font throws. */
export function unpackFont(packed: Uint8Array): Uint8Array {
  const header = new DataView(packed.buffer, packed.byteOffset, 10);
  const end = (header.getUint16(4) << 8) | header.getUint8(6);
  const input = new Reader(unpackBlock(packed.subarray(10, end), header.getUint8(0) !== 1));
  const kind = input.long();
  const tables = new Map<string, Uint8Array>();
  const count = input.short();
  input.at = 12;
  let outlines = 0;
  for (let i = 0; i < count; i++) {
    const name = String.fromCharCode(...input.copy(4));
    input.long();
    const [start, length] = [input.long(), input.long()];
    // `slice` gives a table its own buffer that starts at 0, and the write into `head.buffer`
    // below relies on that. The old places are dropped, as `readGlyphs` makes new ones.
    if (name === 'glyf') outlines = start;
    else if (name !== 'loca' && !withoutHints.has(name)) tables.set(name, input.bytes.slice(start, start + length));
  }
  const [head, sizes] = [tables.get('head'), tables.get('maxp')];
  if (!outlines || !head || !sizes || head.length < 54 || sizes.length < 6)
    throw new Error('the packed font lacks tables');
  input.at = outlines;
  const { glyf, loca } = readGlyphs(input, (sizes[4]! << 8) | sizes[5]!);
  tables.set('glyf', glyf).set('loca', loca);
  // Places have four bytes each.
  new DataView(head.buffer).setInt16(50, 1);
  return writeFont(kind, tables);
}

function writeFont(kind: number, tables: ReadonlyMap<string, Uint8Array>): Uint8Array {
  const out = new Writer();
  const power = Math.floor(Math.log2(tables.size));
  out.long(kind);
  // For 5 tables this writes 5, 64, 2 and 16: the number, 16 times the largest power of two within
  // it, the exponent, and the rest of the directory's 80 bytes.
  for (const value of [tables.size, 16 << power, power, 16 * tables.size - (16 << power)]) out.short(value);
  const sorted = [...tables].sort(([one], [other]) => (one < other ? -1 : 1));
  let start = 12 + 16 * tables.size;
  for (const [name, data] of sorted) {
    for (const letter of name) out.byte(letter.charCodeAt(0));
    for (const value of [checksum(data), start, data.length]) out.long(value);
    // This must round as the padding below does, or the directory no longer points at the data: a
    // table of 5 bytes takes up 8, though its stated length stays 5.
    start += (data.length + 3) & ~3;
  }
  for (const [, data] of sorted) {
    out.add(data);
    out.pad(4);
  }
  return out.done();
}

function checksum(data: Uint8Array): number {
  let sum = 0;
  // Adds up big-endian words of four bytes; a short last word counts as if zeros filled it, and `|
  // 0` keeps the sum to 32 bits.
  for (let i = 0; i < data.length; i++) sum = (sum + (data[i]! << (24 - 8 * (i & 3)))) | 0;
  return sum;
}
