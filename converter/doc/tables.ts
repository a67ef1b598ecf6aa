import type { Bytes } from './Bytes.ts';

/** A table of places in the text with a record for each stretch between two of them. */
export interface Places {
  readonly count: number;
  /** The place where a stretch begins; that of the count is the end of the last. */
  place(index: number): number;
  record(index: number): Bytes;
}

export function readPlaces(table: Bytes, recordSize: number): Places {
  const count = Math.max(Math.floor((table.length - 4) / (4 + recordSize)), 0);
  const records = (count + 1) * 4;
  return {
    count,
    place: (index) => table.u32(index * 4),
    record: (index) => table.part(records + index * recordSize, recordSize),
  };
}

/** A table of names of two-byte letters, each with some bytes more. */
export function readNames(table: Bytes): { name: string; further: Bytes }[] {
  if (table.u16(0) !== 0xffff) return [];
  const count = table.u16(2);
  const furtherSize = table.u16(4);
  const names: { name: string; further: Bytes }[] = [];
  let at = 6;
  for (let i = 0; i < count && at < table.length; i++) {
    const length = table.u16(at);
    const behind = at + 2 + length * 2;
    names.push({ name: table.letters(at + 2, length), further: table.part(behind, furtherSize) });
    at = behind + furtherSize;
  }
  return names;
}

/** The time in which changes and comments are kept; nothing for what is none. */
export function readTime(value: number): string | undefined {
  const [year, month, day] = [1900 + ((value >>> 20) & 511), (value >>> 16) & 15, (value >>> 11) & 31];
  const [hour, minute] = [(value >>> 6) & 31, value & 63];
  const time = new Date(Date.UTC(year, month - 1, day, hour, minute));
  const isTime = time.getUTCMonth() === month - 1 && time.getUTCDate() === day && hour < 24 && minute < 60;
  return isTime ? `${time.toISOString().slice(0, 19)}Z` : undefined;
}
