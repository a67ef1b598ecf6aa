/*
 * Makes the field for an item that may occur many times in a record: reading appends one entry per
 * occurrence to the owner's array, and writing walks that array in order. `eachOf` builds on
 * `each` and frames every entry as an item of its own.
 */
import { closeItem, type Framing } from '../../common/base/memory/itemFraming.ts';
import type { ItemField, ItemInput, ItemList, ItemOutput } from '../../word/binary/ItemList.ts';

/** One of several items of a kind. */
export const each = <T, Entry>(
  item: number,
  listOf: (of: T) => Entry[],
  read: (input: ItemInput, length: number) => Entry | null,
  write: (out: ItemOutput, framing: Framing, entry: Entry) => void,
): ItemField<T> => ({
  items: [item],
  read(input, into, _item, length) {
    const entry = read(input, length);
    // Null alone is dropped, so an empty text or a zero still becomes an entry.
    if (entry !== null) listOf(into).push(entry);
  },
  write(out, framing, from) {
    for (const entry of listOf(from)) write(out, framing, entry);
  },
});
/** The same for records with a list of their own. */
export const eachOf = <T, Entry extends object>(
  item: number,
  listOf: (of: T) => Entry[],
  list: ItemList<Entry>,
  create: () => Entry,
): ItemField<T> =>
  each(
    item,
    listOf,
    (input, length) => list.read(input, length, create()),
    (out, framing, entry) => {
      const place = framing.open(out.memory, item);
      list.write(out, entry);
      closeItem(out.memory, place);
    },
  );
