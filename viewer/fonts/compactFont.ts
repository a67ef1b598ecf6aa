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
    const first = this.byte();
    if (first === 253) return this.short() & 0xffff;
    return first < 253 ? first : this.byte() + (first === 255 ? 253 : 506);
  }
  copy(length: number): Uint8Array {
    if (this.at + length > this.bytes.length) throw new Error('the packed font ends too early');
    this.at += length;
    return this.bytes.subarray(this.at - length, this.at);
  }
}

class Writer {
  private bytes = new Uint8Array(1 << 16);
  length = 0;

  put(...values: number[]): void {
    if (this.length + values.length > this.bytes.length) this.grow(values.length);
    for (const value of values) this.bytes[this.length++] = value;
  }
  short(...values: number[]): void {
    for (const value of values) this.put((value >> 8) & 255, value & 255);
  }
  long(...values: number[]): void {
    for (const value of values) this.short(value >>> 16, value);
  }
  add(bytes: Uint8Array): void {
    if (this.length + bytes.length > this.bytes.length) this.grow(bytes.length);
    this.bytes.set(bytes, this.length);
    this.length += bytes.length;
  }
  pad(to: number): void {
    while (this.length % to) this.put(0);
  }
  private grow(by: number): void {
    const larger = new Uint8Array(2 * this.bytes.length + by);
    larger.set(this.bytes);
    this.bytes = larger;
  }
  done(): Uint8Array {
    return this.bytes.slice(0, this.length);
  }
}

/** How far a point lies from the one before. The kind of the step says how many bits each way has. */
function readStep(input: Reader, kind: number): [dx: number, dy: number] {
  const signed = (isPositive: number, size: number): number => (isPositive & 1 ? size : -size);
  const first = input.byte();
  if (kind < 10) return [0, signed(kind, ((kind & 14) << 7) + first)];
  if (kind < 20) return [signed(kind, (((kind - 10) & 14) << 7) + first), 0];
  if (kind < 84) {
    const start = kind - 20;
    return [
      signed(kind, 1 + (start & 0x30) + (first >> 4)),
      signed(kind >> 1, 1 + ((start & 0x0c) << 2) + (first & 15)),
    ];
  }
  const second = input.byte();
  if (kind < 120) {
    const start = kind - 84;
    return [
      signed(kind, 1 + (Math.floor(start / 12) << 8) + first),
      signed(kind >> 1, 1 + (((start % 12) >> 2) << 8) + second),
    ];
  }
  const third = input.byte();
  if (kind < 124) return [signed(kind, (first << 4) + (second >> 4)), signed(kind >> 1, ((second & 15) << 8) + third)];
  return [signed(kind, (first << 8) + second), signed(kind >> 1, (third << 8) + input.byte())];
}

/** Writes the steps of one direction; `short` and `same` are the flags that say how. */
function packSteps(steps: readonly number[], flags: number[], short: number, same: number): number[] {
  return steps.flatMap((step, index) => {
    if (step === 0) {
      flags[index]! |= same;
      return [];
    }
    if (Math.abs(step) > 255) return [(step >> 8) & 255, step & 255];
    flags[index]! |= step > 0 ? short | same : short;
    return [Math.abs(step)];
  });
}

function simpleGlyph(input: Reader, out: Writer, contours: number, ownBox: readonly number[] | null): void {
  const ends: number[] = [];
  for (let i = 0; i < contours; i++) ends.push((ends.at(-1) ?? 0) + input.count());
  const kinds = input.copy(ends.at(-1)! + 1);
  const flags = Array.from(kinds, (kind) => (kind & 128 ? 0 : 1));
  const [xs, ys]: [number[], number[]] = [[], []];
  const box = [Infinity, Infinity, -Infinity, -Infinity];
  let [x, y] = [0, 0];
  for (const kind of kinds) {
    const [dx, dy] = readStep(input, kind & 127);
    xs.push(dx);
    ys.push(dy);
    x += dx;
    y += dy;
    box[0] = Math.min(box[0]!, x);
    box[1] = Math.min(box[1]!, y);
    box[2] = Math.max(box[2]!, x);
    box[3] = Math.max(box[3]!, y);
  }
  input.count();
  input.count();
  out.short(contours, ...(ownBox ?? box), ...ends, 0);
  const across = packSteps(xs, flags, 2, 16);
  const upwards = packSteps(ys, flags, 4, 32);
  for (const values of [flags, across, upwards]) out.add(Uint8Array.from(values));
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
  for (let glyph = 0; glyph < count; glyph++) {
    places.long(glyphs.length);
    let contours = input.short();
    if (contours < 0) compositeGlyph(input, glyphs);
    else {
      let box: number[] | null = null;
      if (contours === hasOwnBox) {
        contours = input.short();
        box = [input.short(), input.short(), input.short(), input.short()];
      }
      if (contours > 0) simpleGlyph(input, glyphs, contours, box);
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
  out.short(tables.size, 16 << power, power, 16 * tables.size - (16 << power));
  const sorted = [...tables].sort(([one], [other]) => (one < other ? -1 : 1));
  let start = 12 + 16 * tables.size;
  for (const [name, data] of sorted) {
    out.put(...Array.from(name, (letter) => letter.charCodeAt(0)));
    out.long(checksum(data), start, data.length);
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
  for (let i = 0; i < data.length; i++) sum = (sum + (data[i]! << (24 - 8 * (i % 4)))) | 0;
  return sum;
}
