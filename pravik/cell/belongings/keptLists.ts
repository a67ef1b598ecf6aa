import type { KeptItems } from '../../common/base/records/keptItems.ts';

// Some of what is kept is read when somebody asks for it, and written as a whole list when it changes.

/** What a list of records holds is read once, and again when there is another list in its place. */
export function readOnce<Entry>(
  item: number,
  read: (bytes: Uint8Array) => Entry[],
): (kept: KeptItems) => readonly Entry[] {
  const known = new WeakMap<Uint8Array, readonly Entry[]>();
  const none: readonly Entry[] = [];
  return (kept) => {
    const record = kept.find((one) => one.item === item);
    if (!record) return none;
    let entries = known.get(record.bytes);
    if (!entries) {
      entries = read(record.bytes);
      known.set(record.bytes, entries);
    }
    return entries;
  };
}

/** Puts a list in the place of the one that there is. Nothing is kept of an empty one. */
export function withItem(kept: KeptItems, item: number, bytes: Uint8Array): KeptItems {
  const at = kept.findIndex((one) => one.item === item);
  if (bytes.length === 0) return kept.filter((one) => one.item !== item);
  return at < 0 ? [...kept, { item, bytes }] : kept.with(at, { item, bytes });
}
