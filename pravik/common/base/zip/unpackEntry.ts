import { inflateSync } from 'fflate';

/** The two ways in which an entry's bytes are kept. */
export const stored = 0;
export const deflated = 8;
/** No deflate stream grows by more than this. */
const maxGrowth = 1032;

/** Whether packed bytes can hold as much as somebody says of them: asked before memory is taken for it. */
export const canUnpackTo = (size: number, packed: Uint8Array): boolean => size <= packed.length * maxGrowth + 64;

/** The content of an archive's entry, checked against the size that the archive promises. */
export function unpackEntry(entry: { name: string; method: number; size: number; packed: Uint8Array }): Uint8Array {
  const { name, method, size, packed } = entry;
  if (method === stored) return packed.slice();
  if (method !== deflated) throw new Error(`${name} is packed by an unknown method`);
  if (!canUnpackTo(size, packed)) throw new Error(`${name} is damaged: its size cannot be right`);
  // One byte more than promised shows an entry that holds more.
  const unpacked = inflateSync(packed, { out: new Uint8Array(size + 1) });
  if (unpacked.length !== size) throw new Error(`${name} is damaged: its size is not what was promised`);
  return unpacked;
}
