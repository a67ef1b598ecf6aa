import { LittleReader, wideText } from './LittleReader.ts';
import type { OfficeRecord } from './OfficeRecord.ts';

const entrySize = 6;
const arrayHeadSize = 6;
/** Options whose content is a list with a head. Some writers leave the head out of the size that they note. */
const lists = new Set([325, 326, 337, 338, 341, 342, 343, 407, 463, 899, 928]);

const isFlags = (id: number): boolean => (id & 63) === 63;

/** What a drawing says of a shape, with what it falls back to. */
export class ShapeOptions {
  private readonly values = new Map<number, number>();
  private readonly contents = new Map<number, Uint8Array>();
  private readonly fallback: ShapeOptions | undefined;
  private alone?: ShapeOptions;

  constructor(records: readonly OfficeRecord[], fallback?: ShapeOptions) {
    this.fallback = fallback;
    for (const record of records) this.read(record);
    if (!fallback) this.alone = this;
    else this.alone = new ShapeOptions(records);
  }

  /** What is said of the shape itself. */
  get own(): ShapeOptions {
    return this.alone ?? this;
  }

  private read({ data, instance }: OfficeRecord): void {
    const reader = new LittleReader(data);
    const count = Math.min(instance, Math.floor(data.length / entrySize));
    let at = count * entrySize;
    for (let i = 0; i < count; i++) {
      const head = reader.u16();
      const value = reader.u32();
      const id = head & 0x3fff;
      if (head & 0x8000) {
        const size = value + (lists.has(id) && this.lacksHead(data, at, value) ? arrayHeadSize : 0);
        this.contents.set(id, data.subarray(at, at + size));
        at += size;
      } else if (isFlags(id)) {
        const before = this.values.get(id) ?? 0;
        this.values.set(id, ((before & ~(value >>> 16)) | value) >>> 0);
      } else this.values.set(id, value);
    }
  }

  private lacksHead(data: Uint8Array, at: number, size: number): boolean {
    const reader = new LittleReader(data, at);
    const count = reader.u16();
    const each = reader.skip(2).u16();
    return size > 0 && count * (each === 0xfff0 ? 4 : each) === size;
  }

  number(id: number): number | undefined {
    return this.values.get(id) ?? this.fallback?.number(id);
  }

  /** A number that may be below zero. */
  signed(id: number): number | undefined {
    const value = this.number(id);
    return value === undefined ? undefined : value | 0;
  }

  /** A number with 16 binary places behind the point. */
  fixed(id: number): number | undefined {
    const value = this.signed(id);
    return value === undefined ? undefined : value / 65_536;
  }

  flag(id: number): boolean | undefined {
    const last = id | 63;
    const bit = last - id;
    const value = this.values.get(last) ?? 0;
    if ((value >>> (16 + bit)) & 1) return ((value >>> bit) & 1) === 1;
    return this.fallback?.flag(id);
  }

  content(id: number): Uint8Array | undefined {
    return this.contents.get(id) ?? this.fallback?.content(id);
  }

  text(id: number): string | undefined {
    const bytes = this.content(id);
    return bytes && wideText(bytes);
  }

  /** Readers at the items of a list. */
  list(id: number): { size: number; items: LittleReader[] } | undefined {
    const bytes = this.content(id);
    if (!bytes) return undefined;
    const head = new LittleReader(bytes);
    const count = head.u16();
    const noted = head.skip(2).u16();
    const size = noted === 0xfff0 ? 4 : noted;
    const room = size ? Math.floor((bytes.length - arrayHeadSize) / size) : 0;
    const items = Array.from(
      { length: Math.max(Math.min(count, room), 0) },
      (_, index) => new LittleReader(bytes, arrayHeadSize + index * size),
    );
    return { size, items };
  }
}
