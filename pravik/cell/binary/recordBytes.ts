/*
 * Turns a single record into bytes of its own and back, running the same item list over a stream
 * or a memory made for that one call.
 */
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import type { ItemList } from '../../word/binary/ItemList.ts';

// Sheets keep some records as bytes until somebody asks for them.

export const readRecord = <T extends object>(list: ItemList<T>, bytes: Uint8Array, into: T): T =>
  list.read({ stream: new FT_Stream2(bytes), result: new DocReadResult() }, bytes.length, into);

export function writeRecord<T extends object>(list: ItemList<T>, record: T): Uint8Array {
  const memory = new CMemory();
  list.write({ memory, params: new DocSaveParams() }, record);
  // The slice is a copy, so the caller owns an array of exactly the record's bytes.
  return memory.GetDataUint8().slice();
}
