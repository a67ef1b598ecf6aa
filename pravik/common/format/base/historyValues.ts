import { g_oTableId } from '../../base/globals.ts';
import { createObject } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { ObjectWithId } from '../../base/services.ts';

// Optional values in the history form of drawing records: a present flag, then the value when there is one. A cleared
// flag reads back as absent, never as 0, false or an empty text.

type Maybe<T> = T | null | undefined;

const writer =
  <T>(write: (memory: CMemory, value: T) => void) =>
  (memory: CMemory, value: Maybe<T>): void => {
    const isPresent = value !== null && value !== undefined;
    memory.WriteBool(isPresent);
    if (isPresent) write(memory, value);
  };

const reader =
  <T>(read: (stream: FT_Stream2) => T) =>
  (stream: FT_Stream2): T | undefined =>
    stream.GetBool() ? read(stream) : undefined;

export const writeLong = writer<number>((memory, value) => memory.WriteLong(value));
export const writeDouble = writer<number>((memory, value) => memory.WriteDouble(value));
export const writeBool = writer<boolean>((memory, value) => memory.WriteBool(value));
export const writeString = writer<string>((memory, value) => memory.WriteString2(value));

export const writeBytes = writer<Uint8Array>((memory, value) => {
  memory.WriteLong(value.length);
  memory.WriteBuffer(value);
});

export const readLong = reader((stream) => stream.GetLong());
export const readDouble = reader((stream) => stream.GetDouble());
export const readBool = reader((stream) => stream.GetBool());
export const readString = reader((stream) => stream.GetString2());
export const readBytes = reader((stream) => {
  const length = stream.GetLong();
  const bytes = stream.data.slice(stream.cur, stream.cur + length);
  stream.Skip2(length);
  return bytes;
});

export { readDouble as readDouble2, writeDouble as writeDouble2 };

/** An object with an id, by that id. */
export const writeObject = writer<ObjectWithId>((memory, value) => memory.WriteString2(value.Get_Id()));
/** The object that is known under the id that was written; nothing where none was, or where it is gone. */
export const readObject = <T extends object>(stream: FT_Stream2): T | undefined =>
  stream.GetBool() ? (g_oTableId.Get_ById<T>(stream.GetString2()) ?? undefined) : undefined;

/** A record without an id, by its value; the reader knows its class. */
export const writeObjectNoIdNoType = writer<{ Write_ToBinary(memory: CMemory): void }>((memory, value) =>
  value.Write_ToBinary(memory),
);

export function readObjectNoIdNoType<T extends { Read_FromBinary(stream: FT_Stream2): void }>(
  stream: FT_Stream2,
  Class: new () => T,
): T | undefined {
  if (!stream.GetBool()) return undefined;
  const value = new Class();
  value.Read_FromBinary(stream);
  return value;
}

/** The same with the number of its class, for a place that can hold records of several classes. */
export const writeObjectNoId = writer<{ getObjectType(): number; Write_ToBinary(memory: CMemory): void }>(
  (memory, value) => {
    memory.WriteLong(value.getObjectType());
    value.Write_ToBinary(memory);
  },
);

/** A new record of the class that was written; nothing where none was, or where the class is unknown here. */
export function readObjectNoId<T extends { Read_FromBinary(stream: FT_Stream2): void }>(
  stream: FT_Stream2,
): T | undefined {
  if (!stream.GetBool()) return undefined;
  const value = createObject(stream.GetLong()) as T | null;
  value?.Read_FromBinary(stream);
  return value ?? undefined;
}
