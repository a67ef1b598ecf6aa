import { Inflate, inflateSync } from 'fflate';
import { joinBytes } from '../joinBytes.ts';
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

/** So many packed bytes are unpacked before somebody looks how much they became. */
const pieceLength = 65_536;
/** Pieces that hold damage give nothing: then they are short, but not too many. */
const shortLength = 256;
const mostPieces = 4096;

/** The bytes as far as they can be unpacked; null where they hold more than anybody has room for. */
export function unpackStart(packed: Uint8Array, budget: UnpackBudget, length = pieceLength): Uint8Array | null {
  const pieces: Uint8Array[] = [];
  let hasRoom = true;
  const inflate = new Inflate((piece) => {
    hasRoom &&= budget.take(piece.length);
    if (hasRoom) pieces.push(piece);
  });
  try {
    for (let at = 0; at < packed.length && hasRoom; at += length) inflate.push(packed.subarray(at, at + length));
  } catch {
    // What follows is damaged, or belongs to the entry no more.
    const short = Math.max(shortLength, Math.ceil(packed.length / mostPieces));
    if (length > short) return unpackStart(packed, budget, short);
  }
  return hasRoom ? joinBytes(pieces) : null;
}
