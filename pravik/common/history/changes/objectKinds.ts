/*
 * Defines how two kinds of value are kept in a change and sent: document objects as an id looked
 * up in the local table, and binary data as a length and its bytes.
 */
import { g_oTableId } from '../../base/globals.ts';
import type { FieldKind } from '../../base/records/record.ts';
import type { ObjectWithId } from '../../base/services.ts';

/** An object of the document, which travels by its id. */
export function objectById<T extends ObjectWithId>(): FieldKind<T | null> {
  return {
    copy: (value) => value,
    isEqual: Object.is,
    write: (writer, value) => writer.WriteString2(value?.Get_Id() ?? ''),
    read: (reader) => g_oTableId.Get_ById<T>(reader.GetString2()),
  };
}

export const bytes: FieldKind<Uint8Array> = {
  // The record keeps its own bytes, whatever later happens to the array.
  copy: (value) => value.slice(),
  isEqual: (first, second) => first.length === second.length && first.every((byte, i) => byte === second[i]),
  write(writer, value) {
    writer.WriteLong(value.length);
    writer.WriteBuffer(value);
  },
  read: (reader) => reader.GetBuffer(Math.max(reader.GetLong(), 0)),
};
