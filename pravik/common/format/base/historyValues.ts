import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';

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

export const readLong = reader((stream) => stream.GetLong());
export const readDouble = reader((stream) => stream.GetDouble());
export const readBool = reader((stream) => stream.GetBool());
export const readString = reader((stream) => stream.GetString2());

/** A nested record behind its present flag. */
export const writeObject = writer<{ Write_ToBinary(memory: CMemory): void }>((memory, value) =>
  value.Write_ToBinary(memory),
);

export function readObject<T extends { Read_FromBinary(stream: FT_Stream2): void }>(
  stream: FT_Stream2,
  Class: new () => T,
): T | undefined {
  if (!stream.GetBool()) return undefined;
  const value = new Class();
  value.Read_FromBinary(stream);
  return value;
}
