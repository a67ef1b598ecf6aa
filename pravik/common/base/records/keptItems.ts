import type { CMemory } from '../memory/CMemory.ts';
import type { FT_Stream2 } from '../memory/FT_Stream2.ts';

// Files say more than any model holds. What a record does not know stays on it in the field `kept`, as the bytes of the
// items that it came in, and goes back into the file with it. A list of them is never changed, so that records share it.

export interface KeptItem {
  /** The number of the item, and above its lowest byte that of the list where a record is read by several. */
  readonly item: number;
  readonly bytes: Uint8Array;
}

export type KeptItems = readonly KeptItem[];

/** What came with an object that its own class does not know. */
export interface Keeping {
  kept?: KeptItems | undefined;
}

/** The item in which text of a file travels that no list of the converter takes. All lists leave the number free. */
export const keptText = 255;

export function keepItem(record: object, item: number, bytes: Uint8Array): void {
  const owner = record as Keeping;
  owner.kept = owner.kept ? [...owner.kept, { item, bytes }] : [{ item, bytes }];
}

const nothing: KeptItems = [];
export const keptOf = (record: object): KeptItems => (record as Keeping).kept ?? nothing;

/** What a record keeps under a number. Layout and drawing ask for every run. */
export function keptBytes({ kept }: Keeping, item: number): Uint8Array | undefined {
  if (kept) for (const one of kept) if (one.item === item) return one.bytes;
  return undefined;
}
/** Whether a mark that a record keeps is set. */
export const isKeptOn = (record: Keeping, item: number): boolean => keptBytes(record, item)?.[0] === 1;

/** Of two records that are merged, the newer one decides number by number. */
export function mergeKept(own: KeptItems | undefined, newer: KeptItems): KeptItems {
  const rest = own?.filter(({ item }) => !newer.some((other) => other.item === item));
  return rest?.length ? [...rest, ...newer] : newer;
}

function isSameItem(first: KeptItem, second: KeptItem): boolean {
  if (first === second) return true;
  const { bytes } = first;
  const other = second.bytes;
  if (first.item !== second.item || bytes.length !== other.length) return false;
  for (let i = 0; i < bytes.length; i++) if (bytes[i] !== other[i]) return false;
  return true;
}

/** A text that is the same for the same items only. */
export const hashOfKept = (record: object): string =>
  keptOf(record)
    .map(({ item, bytes }) => `${item}:${bytes.join()}`)
    .join(';');

/** What one record keeps and the other one doesn't, or keeps otherwise. */
export const keptBeyond = (own: KeptItems, given: KeptItems): KeptItems =>
  own.filter((one) => !given.some((other) => isSameItem(one, other)));

export const isSameKept = (first: KeptItems = [], second: KeptItems = []): boolean =>
  first === second || (first.length === second.length && first.every((item, i) => isSameItem(item, second[i]!)));

/** What is kept travels with its record. */
export function writeKept(writer: CMemory, kept: KeptItems): void {
  writer.WriteLong(kept.length);
  for (const { item, bytes } of kept) {
    writer.WriteLong(item);
    writer.WriteLong(bytes.length);
    writer.WriteBuffer(bytes);
  }
}

export function readKept(reader: FT_Stream2): KeptItems {
  const kept: KeptItem[] = [];
  for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
    const [item, size] = [reader.GetLong(), reader.GetLong()];
    kept.push({ item, bytes: reader.data.slice(reader.cur, reader.cur + size) });
    reader.Skip2(size);
  }
  return kept;
}
