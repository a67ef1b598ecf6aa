import { joinBytes } from '#pravik/common/base/joinBytes.ts';

// A JPEG picture is cut without being painted anew. Its data are blocks of 8 by 8 samples, each with the difference of its
// ground to that of the block before it, and with its frequencies. The blocks that stay keep the bits of their frequencies;
// only the differences are written anew, with codes of four bits that hold any of them.

/** Pixels: from the first to behind the last. */
export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

interface Component {
  readonly id: number;
  readonly across: number;
  readonly down: number;
  /** How its samples are scaled. */
  readonly scale: number;
  ground: Uint16Array;
  frequencies: Uint16Array;
  /** The ground of the last block: that was read, and that was written. */
  read: number;
  written: number;
}

const [frameMarker, extendedFrame, tableMarker, restartMarker, scanMarker] = [0xc0, 0xc1, 0xc4, 0xdd, 0xda] as const;
/** The head of the picture, its colours, and how its samples are scaled. Other segments may show all of it. */
const keptMarkers: readonly number[] = [0xe0, 0xe2, 0xee, 0xdb];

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

class DamagedScan extends Error {}

class BitReader {
  private bits = 0;
  private count = 0;

  constructor(
    private readonly bytes: Uint8Array,
    private at: number,
  ) {}

  /** The next bits, at most 16, which stay. Behind the data there are zeros. */
  peek(count: number): number {
    if (this.count < count) this.fill();
    return (this.bits >>> (this.count - count)) & ((1 << count) - 1);
  }
  private fill(): void {
    while (this.count <= 16) {
      const byte = this.bytes[this.at] ?? 0;
      const isEnd = byte === 0xff && this.bytes[this.at + 1] !== 0;
      if (!isEnd) this.at += byte === 0xff ? 2 : 1;
      this.bits = (this.bits << 8) | (isEnd ? 0 : byte);
      this.count += 8;
    }
  }
  skip(count: number): void {
    this.count -= count;
  }
  /** Goes on behind the next mark between blocks. */
  restart(): void {
    this.count = 0;
    const { bytes } = this;
    while (this.at < bytes.length && !(bytes[this.at] === 0xff && (bytes[this.at + 1]! & 0xf8) === 0xd0)) this.at++;
    if (this.at >= bytes.length) throw new DamagedScan();
    this.at += 2;
  }
}

class BitWriter {
  private bytes: Uint8Array;
  private length = 0;
  private bits = 0;
  private count = 0;

  constructor(size: number) {
    this.bytes = new Uint8Array(size);
  }

  write(value: number, count: number): void {
    this.bits = (this.bits << count) | value;
    this.count += count;
    while (this.count >= 8) {
      this.count -= 8;
      this.add((this.bits >>> this.count) & 255);
    }
    this.bits &= (1 << this.count) - 1;
  }
  private add(byte: number): void {
    if (this.length + 2 > this.bytes.length) {
      const longer = new Uint8Array(2 * this.bytes.length + 2);
      longer.set(this.bytes);
      this.bytes = longer;
    }
    this.bytes[this.length++] = byte;
    if (byte === 0xff) this.bytes[this.length++] = 0;
  }
  finish(): Uint8Array {
    if (this.count > 0) this.write((1 << (8 - this.count)) - 1, 8 - this.count);
    return this.bytes.subarray(0, this.length);
  }
}

/** Reads a block, and writes it where there is a writer. */
function copyBlock(reader: BitReader, component: Component, writer: BitWriter | null): void {
  const ground = component.ground[reader.peek(16)]!;
  const size = ground & 255;
  if (!ground || size > 11) throw new DamagedScan();
  reader.skip(ground >> 8);
  const value = size && reader.peek(size);
  reader.skip(size);
  component.read += size && value < 1 << (size - 1) ? value - (1 << size) + 1 : value;
  if (writer) {
    const difference = component.read - component.written;
    const needed = 32 - Math.clz32(Math.abs(difference));
    writer.write(needed, 4);
    if (needed) writer.write(difference < 0 ? difference + (1 << needed) - 1 : difference, needed);
    component.written = component.read;
  }
  for (let at = 1; at < 64; at++) {
    const next = reader.peek(16);
    const found = component.frequencies[next]!;
    if (!found) throw new DamagedScan();
    const length = found >> 8;
    const more = found & 15;
    const all = length + more;
    if (all <= 16) {
      writer?.write(next >>> (16 - all), all);
      reader.skip(all);
    } else {
      writer?.write(next >>> (16 - length), length);
      reader.skip(length);
      writer?.write(reader.peek(more), more);
      reader.skip(more);
    }
    if (!more && (found & 0xf0) !== 0xf0) return;
    at += (found & 0xf0) >> 4;
  }
}

const segment = (marker: number, ...content: readonly number[]): Uint8Array =>
  Uint8Array.of(0xff, marker, (content.length + 2) >> 8, (content.length + 2) & 255, ...content);
/** Twelve codes of four bits, each of which stands for itself. */
const groundTable = (id: number): Uint8Array =>
  segment(tableMarker, id, 0, 0, 0, 12, ...new Array<number>(12).fill(0), ...Array.from({ length: 12 }, (_, at) => at));

/**
 * The picture without what lies beyond a box, but for the rest of the blocks at its edge; null where it is no JPEG whose
 * blocks follow each other, or is damaged.
 */
export function cropJpeg(bytes: Uint8Array, box: Box): { bytes: Uint8Array; box: Box } | null {
  const tables = new Map<number, Uint16Array>();
  const kept: Uint8Array[] = [];
  let components: Component[] = [];
  let [width, height, interval] = [0, 0, 0];
  let at = 2;
  for (;;) {
    const marker = bytes[at + 1];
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
        return { id, ...size, scale, ground: none, frequencies: none, read: 0, written: 0 };
      });
    } else if (marker > extendedFrame && marker < 0xd0 && marker !== tableMarker) return null;
    else if (marker === restartMarker) interval = (bytes[at + 4]! << 8) | bytes[at + 5]!;
    else if (marker === tableMarker) {
      for (let start = at + 4; start < end; ) {
        const { table, end: next } = readTable(bytes, start);
        tables.set(bytes[start]!, table);
        if (bytes[start]! >= 0x10) kept.push(segment(tableMarker, ...bytes.subarray(start, next)));
        start = next;
      }
    } else if (keptMarkers.includes(marker)) kept.push(bytes.subarray(at, end));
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
    Object.assign(component, { ground, frequencies });
  }
  // The samples of a single component come one block after the other, however they are scaled.
  const isAlone = components.length === 1;
  const across = isAlone ? 8 : 8 * Math.max(...components.map((one) => one.across));
  const down = isAlone ? 8 : 8 * Math.max(...components.map((one) => one.down));
  const [columns, rows] = [Math.ceil(width / across), Math.ceil(height / down)];
  const [left, top] = [Math.floor(box.left / across), Math.floor(box.top / down)];
  const [right, bottom] = [
    Math.min(columns, Math.ceil(box.right / across)),
    Math.min(rows, Math.ceil(box.bottom / down)),
  ];
  const seen = {
    left: left * across,
    top: top * down,
    right: Math.min(width, right * across),
    bottom: Math.min(height, bottom * down),
  };
  const reader = new BitReader(bytes, at + scan.length);
  const writer = new BitWriter(Math.ceil((bytes.length * (right - left) * (bottom - top)) / (columns * rows)));
  try {
    for (let row = 0, count = 0; row < bottom; row++)
      for (let column = 0; column < columns; column++, count++) {
        if (interval && count && count % interval === 0) {
          reader.restart();
          for (const component of components) component.read = 0;
        }
        const isSeen = row >= top && column >= left && column < right;
        for (const component of components)
          for (let block = isAlone ? 1 : component.across * component.down; block > 0; block--)
            copyBlock(reader, component, isSeen ? writer : null);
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
  const grounds = [...tables.keys()].filter((id) => id < 0x10).map(groundTable);
  const parts = [
    Uint8Array.of(0xff, 0xd8),
    ...kept,
    frame,
    ...grounds,
    scan,
    writer.finish(),
    Uint8Array.of(0xff, 0xd9),
  ];
  return { bytes: joinBytes(parts), box: seen };
}
