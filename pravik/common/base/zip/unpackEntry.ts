import { inflateSync } from 'fflate';
import { signOfLongWork } from '../signOfLife.ts';

/** The two ways in which an entry's bytes are kept. */
export const stored = 0;
export const deflated = 8;
/** No deflate stream grows by more than this. */
const maxGrowth = 1032;

/** Whether packed bytes can hold as much as somebody says of them: asked before memory is taken for it. */
export const canUnpackTo = (size: number, packed: Uint8Array): boolean => size <= packed.length * maxGrowth + 64;

/** How many bytes all entries of one archive may hold together: far more than real documents do. */
const mostUnpacked = 2 ** 30;

/** What may still be unpacked, counted together: many small files can hold as much as one that is too large. */
export class UnpackBudget {
  private left: number;
  constructor(most = mostUnpacked) {
    this.left = most;
  }

  /** Answers whether there is room for so many bytes more. */
  take(size: number): boolean {
    if (!(size <= this.left)) return false;
    this.left -= size;
    return true;
  }
}

/** Whether packed entries of one file lie over each other: only an archive made to swell does that. */
export function shareBytes(entries: readonly { start: number; length: number }[]): boolean {
  let end = 0;
  for (const { start, length } of entries.filter((entry) => entry.length > 0).sort((a, b) => a.start - b.start)) {
    if (start < end) return true;
    end = start + length;
  }
  return false;
}

/**
 * The content of an archive's entry, checked against the size that the archive promises. One that is only read can share
 * the archive's memory.
 */
export function unpackEntry(
  entry: { name: string; method: number; size: number; packed: Uint8Array },
  isShared = false,
): Uint8Array {
  const { name, method, size, packed } = entry;
  signOfLongWork();
  if (method === stored) return isShared ? packed : packed.slice();
  if (method !== deflated) throw new Error(`${name} is packed by an unknown method`);
  if (!canUnpackTo(size, packed)) throw new Error(`${name} is damaged: its size cannot be right`);
  // One byte more than promised shows an entry that holds more.
  const unpacked = inflateSync(packed, { out: new Uint8Array(size + 1) });
  if (unpacked.length !== size) throw new Error(`${name} is damaged: its size is not what was promised`);
  return unpacked;
}
