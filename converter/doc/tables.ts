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

/** The time in which changes and comments are kept. */
export function readTime(value: number): string | undefined {
  const month = (value >>> 16) & 15;
  const day = (value >>> 11) & 31;
  if (month < 1 || month > 12 || day < 1) return undefined;
  const two = (number: number): string => String(number).padStart(2, '0');
  const year = 1900 + ((value >>> 20) & 511);
  return `${year}-${two(month)}-${two(day)}T${two((value >>> 6) & 31)}:${two(value & 63)}:00Z`;
}
