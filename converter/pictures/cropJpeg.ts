import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { around, type Box } from './Box.ts';

// A JPEG picture is cut without being painted anew. Its data are blocks of 8 by 8 samples, each with the difference of its
// ground to that of the block before it, and with its frequencies. The blocks that stay keep the bits of their frequencies;
// only the differences are written anew, with codes of four bits that hold any of them.

interface Component {
  readonly id: number;
  readonly across: number;
  readonly down: number;
  /** How its samples are scaled. */
  readonly scale: number;
  ground: Uint16Array;
  frequencies: Uint16Array;
  /** The first 16 bits that begin with the code for no more frequencies. */
  end: number;
  /** The ground of the last block: that was read, and that was written. */
  read: number;
  written: number;
}

const [frameMarker, extendedFrame, tableMarker, restartMarker, scanMarker] = [0xc0, 0xc1, 0xc4, 0xdd, 0xda] as const;
/** How the samples are scaled, and what programs say of a picture. */
const [scaleMarker, firstNote, lastNote, comment] = [0xdb, 0xe0, 0xef, 0xfe] as const;
const lengthOfHead = 18;

/** The head of the picture and what its colours mean. Other notes may show all of it, as a head with a small picture does. */
function isNoteKept(marker: number, note: Uint8Array): boolean {
  const begins = (text: string): boolean => [...text].every((letter, at) => note[4 + at] === letter.charCodeAt(0));
  if (marker === firstNote) return note.length === lengthOfHead && begins('JFIF\0');
  return (marker === 0xe2 && begins('ICC_PROFILE\0')) || (marker === 0xee && begins('Adobe'));
}

/** For the next 16 bits: the code that they begin with, as its length and what it stands for. */
function readTable(bytes: Uint8Array, at: number): { table: Uint16Array; end: number } {
  const table = new Uint16Array(1 << 16);
  let symbol = at + 17;
  let code = 0;
  for (let length = 1; length <= 16; length++) {
    const width = 1 << (16 - length);
    for (let count = bytes[at + length]!; count > 0; count--) {
      table.fill((length << 8) | bytes[symbol++]!, code, code + width);
      code += width;
    }
  }
  return { table, end: symbol };
}

/** Of a difference between two blocks. */
const mostBits = 11;

class DamagedScan extends Error {}

/** The 16 bits from one on. Behind the data there are zeros. */
function bitsFrom(data: Uint8Array, bit: number): number {
  const at = bit >> 3;
  return (((data[at]! << 16) | (data[at + 1]! << 8) | data[at + 2]!) >> (8 - (bit & 7))) & 0xffff;
}

/** The data of a scan without the zeros that tell them from marks, and where each mark between blocks and the end stood. */
function readScan(bytes: Uint8Array, start: number): { data: Uint8Array; ends: number[] } {
  const data = new Uint8Array(bytes.length - start + 2);
  const ends: number[] = [];
  for (let at = start, length = 0; ; at += 2) {
    const found = bytes.indexOf(0xff, at);
    const end = found < 0 ? bytes.length : found;
    data.set(bytes.subarray(at, end), length);
    length += end - at;
    at = end;
    const next = bytes[at + 1];
    if (next === 0) data[length++] = 0xff;
    else if (ends.push(length) && next !== 0xd0 + ((ends.length - 1) & 7)) return { data, ends };
  }
}

/** The most that a block takes. */
const bytesOfBlock = 256;

class BitWriter {
  private data: Uint8Array;
  private length = 0;
  private bits = 0;
  private count = 0;

  constructor(size: number) {
    this.data = new Uint8Array(size + bytesOfBlock);
  }

  startBlock(): void {
    if (this.length + bytesOfBlock <= this.data.length) return;
    const longer = new Uint8Array(2 * this.data.length);
    longer.set(this.data);
    this.data = longer;
  }

  /** At most 16 bits. */
  write(value: number, count: number): void {
    this.bits = (this.bits << count) | value;
    this.count += count;
    while (this.count >= 8) {
      this.count -= 8;
      this.data[this.length++] = this.bits >>> this.count;
    }
  }

  copy(data: Uint8Array, from: number, to: number): void {
    let at = from;
    for (; to - at >= 16; at += 16) this.write(bitsFrom(data, at), 16);
    if (at < to) this.write(bitsFrom(data, at) >> (16 - to + at), to - at);
  }

  /** All of it, with zeros that tell it from marks. */
  finish(): Uint8Array {
    if (this.count > 0) this.write((1 << (8 - this.count)) - 1, 8 - this.count);
    const data = this.data.subarray(0, this.length);
    const parts: Uint8Array[] = [];
    let start = 0;
    for (let at = data.indexOf(0xff); at >= 0; at = data.indexOf(0xff, start)) {
      parts.push(data.subarray(start, at + 1), Uint8Array.of(0));
      start = at + 1;
    }
    return joinBytes([...parts, data.subarray(start)]);
  }
}

/** Reads the block that begins at a bit, and writes it where there is a writer; answers where it ends. */
function copyBlock(data: Uint8Array, start: number, component: Component, writer: BitWriter | null): number {
  const { ground, frequencies } = component;
  const found = ground[bitsFrom(data, start)]!;
  const size = found & 255;
  if (!found || size > mostBits) throw new DamagedScan();
  let bit = start + (found >> 8);
  if (size) {
    const value = bitsFrom(data, bit) >> (16 - size);
    component.read += value < 1 << (size - 1) ? value - (1 << size) + 1 : value;
    bit += size;
  }
  const startOfFrequencies = bit;
  for (let at = 1; at < 64; at++) {
    const next = frequencies[bitsFrom(data, bit)]!;
    if (!next) throw new DamagedScan();
    bit += (next >> 8) + (next & 15);
    const zeros = (next >> 4) & 15;
    if (!(next & 15) && zeros < 15) break;
    at += zeros;
  }
  if (writer) {
    const difference = component.read - component.written;
    const needed = 32 - Math.clz32(Math.abs(difference));
    if (needed > mostBits) throw new DamagedScan();
    writer.startBlock();
    writer.write(needed, 4);
    if (needed) writer.write(difference < 0 ? difference + (1 << needed) - 1 : difference, needed);
    writer.copy(data, startOfFrequencies, bit);
    component.written = component.read;
  }
  return bit;
}

/** Writes a block of one colour, that of the last one. */
function writeEmptyBlock({ frequencies, end }: Component, writer: BitWriter): void {
  if (end < 0) throw new DamagedScan();
  const length = frequencies[end]! >> 8;
  writer.startBlock();
  writer.write(0, 4);
  writer.write(end >> (16 - length), length);
}

const segment = (marker: number, ...content: readonly number[]): Uint8Array =>
  Uint8Array.of(0xff, marker, (content.length + 2) >> 8, (content.length + 2) & 255, ...content);
/** Twelve codes of four bits, each of which stands for itself. */
const groundTable = (id: number): Uint8Array =>
  segment(tableMarker, id, 0, 0, 0, 12, ...new Array<number>(12).fill(0), ...Array.from({ length: 12 }, (_, at) => at));

interface Head {
  readonly width: number;
  readonly height: number;
  /** So many units stand between two marks; 0 without marks. */
  readonly interval: number;
  readonly components: readonly Component[];
  /** What a part of the picture needs, too. */
  readonly kept: readonly Uint8Array[];
  /** What says how the data are to be read, and where these begin. */
  readonly scan: Uint8Array;
  readonly start: number;
}

/** All that stands before the data; null where these are no blocks that follow each other. */
function readHead(bytes: Uint8Array): Head | null {
  const tables = new Map<number, Uint16Array>();
  const kept: Uint8Array[] = [];
  let components: Component[] = [];
  let [width, height, interval] = [0, 0, 0];
  let at = 2;
  for (;;) {
    const marker = bytes[at + 1];
    if (marker === 0xff) {
      at++;
      continue;
    }
    const end = at + 2 + (bytes[at + 2]! << 8) + bytes[at + 3]!;
    if (bytes[at] !== 0xff || marker === undefined || !(end <= bytes.length)) return null;
    if (marker === scanMarker) break;
    if (marker === frameMarker || marker === extendedFrame) {
      if (bytes[at + 4] !== 8) return null;
      height = (bytes[at + 5]! << 8) | bytes[at + 6]!;
      width = (bytes[at + 7]! << 8) | bytes[at + 8]!;
      components = Array.from({ length: bytes[at + 9]! }, (_, index) => {
        const [id, sampling, scale] = bytes.subarray(at + 10 + 3 * index) as unknown as [number, number, number];
        const none = new Uint16Array();
        const size = { across: sampling >> 4, down: sampling & 15 };
        return { id, ...size, scale, ground: none, frequencies: none, end: -1, read: 0, written: 0 };
      });
    } else if (marker === restartMarker) interval = (bytes[at + 4]! << 8) | bytes[at + 5]!;
    else if (marker === tableMarker) {
      for (let start = at + 4; start < end; ) {
        const { table, end: next } = readTable(bytes, start);
        tables.set(bytes[start]!, table);
        if (bytes[start]! >= 0x10) kept.push(segment(tableMarker, ...bytes.subarray(start, next)));
        start = next;
      }
    } else if (marker === scaleMarker) kept.push(bytes.subarray(at, end));
    else if ((marker >= firstNote && marker <= lastNote) || marker === comment) {
      if (isNoteKept(marker, bytes.subarray(at, end))) kept.push(bytes.subarray(at, end));
    } else return null;
    at = end;
  }
  const scan = bytes.subarray(at, at + 2 + (bytes[at + 2]! << 8) + bytes[at + 3]!);
  if (!components.length || scan[4] !== components.length || !width || !height) return null;
  for (const [index, component] of components.entries()) {
    const [ground, frequencies] = [
      tables.get(scan[6 + 2 * index]! >> 4),
      tables.get(0x10 | (scan[6 + 2 * index]! & 15)),
    ];
    if (scan[5 + 2 * index] !== component.id || !ground || !frequencies) return null;
    const end = frequencies.findIndex((found) => found > 0 && (found & 255) === 0);
    Object.assign(component, { ground, frequencies, end });
  }
  const grounds = [...tables.keys()].filter((id) => id < 0x10).map(groundTable);
  return { width, height, interval, components, kept: [...kept, ...grounds], scan, start: at + scan.length };
}

/**
 * The picture without what lies beyond some boxes, but for the rest of the blocks at their edges; null where it is no JPEG whose
 * blocks follow each other, or is damaged.
 */
export function cropJpeg(bytes: Uint8Array, boxes: readonly Box[]): { bytes: Uint8Array; box: Box } | null {
  const head = readHead(bytes);
  if (!head) return null;
  const { width, height, interval, components, kept, scan, start } = head;
  // The samples of a single component come one block after the other, however they are scaled.
  const isAlone = components.length === 1;
  const across = isAlone ? 8 : 8 * Math.max(...components.map((one) => one.across));
  const down = isAlone ? 8 : 8 * Math.max(...components.map((one) => one.down));
  const [columns, rows] = [Math.ceil(width / across), Math.ceil(height / down)];
  const shown = boxes.map((box) => ({
    left: Math.floor(box.left / across),
    top: Math.floor(box.top / down),
    right: Math.min(columns, Math.ceil(box.right / across)),
    bottom: Math.min(rows, Math.ceil(box.bottom / down)),
  }));
  const { left, top, right, bottom } = around(shown);
  const seen = {
    left: left * across,
    top: top * down,
    right: Math.min(width, right * across),
    bottom: Math.min(height, bottom * down),
  };
  const { data, ends } = readScan(bytes, start);
  const writer = new BitWriter(Math.ceil((bytes.length * (right - left) * (bottom - top)) / (columns * rows)));
  try {
    for (let row = 0, count = 0, bit = 0, part = 0; row < bottom; row++)
      for (let column = 0; column < columns; column++, count++) {
        if (interval && count && count % interval === 0) {
          const end = 8 * ends[part++]!;
          if (!(bit <= end && bit > end - 8) || part === ends.length) throw new DamagedScan();
          bit = end;
          for (const component of components) component.read = 0;
        }
        const isWithin = row >= top && column >= left && column < right;
        const isSeen =
          isWithin &&
          shown.some((box) => row >= box.top && row < box.bottom && column >= box.left && column < box.right);
        for (const component of components)
          for (let block = isAlone ? 1 : component.across * component.down; block > 0; block--) {
            bit = copyBlock(data, bit, component, isSeen ? writer : null);
            if (isWithin && !isSeen) writeEmptyBlock(component, writer);
          }
        if (bit > 8 * ends[part]!) throw new DamagedScan();
      }
  } catch (error) {
    if (error instanceof DamagedScan) return null;
    throw error;
  }
  const [newWidth, newHeight] = [seen.right - seen.left, seen.bottom - seen.top];
  const frame = segment(
    frameMarker,
    ...[8, newHeight >> 8, newHeight & 255, newWidth >> 8, newWidth & 255, components.length],
    ...components.flatMap(({ id, across: h, down: v, scale }) => [id, (h << 4) | v, scale]),
  );
  const parts = [Uint8Array.of(0xff, 0xd8), ...kept, frame, scan, writer.finish(), Uint8Array.of(0xff, 0xd9)];
  return { bytes: joinBytes(parts), box: seen };
}
