import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { Framing } from '../../common/base/memory/itemFraming.ts';

/** What the value of an item becomes. Nothing is left of one that is null; one that did not change is the same. */
export type ItemChange = (value: Uint8Array) => Uint8Array | null;

/** Short lists come by the thousand: all are written into the same bytes first. */
const shortList = 16_384;
const scratch = new CMemory();
/** The bytes before the value of an item, at most. */
const mostFraming = 6;

/** Changes values in a list of items that stays bytes. A list that can't be read to its end stays as it is. */
export function changeItems(
  list: Uint8Array,
  framing: Framing,
  change: (item: number, value: Uint8Array) => Uint8Array | null,
): Uint8Array {
  const stream = new FT_Stream2(list);
  const changed: [item: number, value: Uint8Array][] = [];
  let isSame = true;
  let end = 0;
  const take = (item: number, size: number): void => {
    end = stream.cur + size;
    const value = list.subarray(stream.cur, end);
    const next = change(item, value);
    isSame &&= next === value;
    if (next) changed.push([item, next]);
  };
  // What nobody here knows of a record stands among its items, too.
  framing.read(stream, list.length, take, take);
  if (isSame || end !== list.length) return list;
  const isShort = list.length < shortList;
  const memory = isShort ? scratch : new CMemory(true);
  memory.Seek(0);
  // A long one, such as a chart with all its points, gets the room that it needs: nothing is copied twice.
  if (!isShort) memory.Init(changed.reduce((sum, [, value]) => sum + value.length + mostFraming, 0));
  for (const [item, value] of changed) framing.bytes(memory, item, value);
  return isShort ? memory.GetDataUint8() : memory.GetData();
}

const utf16 = new TextDecoder('utf-16le', { ignoreBOM: true });

export const readText = (value: Uint8Array): string => utf16.decode(value);

export function writeText(text: string): Uint8Array {
  const letters = Uint16Array.from({ length: text.length }, (_, place) => text.charCodeAt(place));
  return new Uint8Array(letters.buffer);
}

/** Changes a text that is all that an item holds. */
export const changeText =
  (change: (text: string) => string | null): ItemChange =>
  (value) => {
    const text = readText(value);
    const next = change(text);
    if (next === text) return value;
    return next === null ? null : writeText(next);
  };

const view = (value: Uint8Array): DataView => new DataView(value.buffer, value.byteOffset, value.byteLength);

export const readLong = (value: Uint8Array): number => (value.length === 4 ? view(value).getInt32(0, true) : 0);

export function writeLong(number: number): Uint8Array {
  const value = new Uint8Array(4);
  view(value).setInt32(0, number, true);
  return value;
}

export const readDouble = (value: Uint8Array): number => (value.length === 8 ? view(value).getFloat64(0, true) : 0);

export function writeDouble(number: number): Uint8Array {
  const value = new Uint8Array(8);
  view(value).setFloat64(0, number, true);
  return value;
}
