import type { CMemory } from '../memory/CMemory.ts';
import type { FT_Stream2 } from '../memory/FT_Stream2.ts';
import type { FieldKind, GivenField } from './record.ts';

function plain<T>(write: (writer: CMemory, value: T) => void, read: (reader: FT_Stream2) => T): FieldKind<T> {
  return { isPlain: true, copy: (value) => value, isEqual: Object.is, write, read };
}

export const bool = plain<boolean>(
  (writer, value) => writer.WriteBool(value),
  (reader) => reader.GetBool(),
);

/** A 32-bit integer. */
export const long = plain<number>(
  (writer, value) => writer.WriteLong(value),
  (reader) => reader.GetLong(),
);

export const byte = plain<number>(
  (writer, value) => writer.WriteByte(value),
  (reader) => reader.GetByte(),
);

export const double = plain<number>(
  (writer, value) => writer.WriteDouble(value),
  (reader) => reader.GetDouble(),
);

export const text = plain<string>(
  (writer, value) => writer.WriteString2(value),
  (reader) => reader.GetString2(),
);

/** Anything that JSON can hold. Who changes it makes a new one. */
export const json = <T>(): FieldKind<T> =>
  plain<T>(
    (writer, value) => writer.WriteString2(JSON.stringify(value)),
    (reader) => JSON.parse(reader.GetString2()),
  );

/** A value of an enumeration whose numbers are below 256. */
export const choice = <T extends number>(): FieldKind<T> => byte as unknown as FieldKind<T>;

/** Where null is a value of its own, apart from unset. */
export function nullable<T>(kind: FieldKind<T>): FieldKind<T | null> {
  return { ...(kind as unknown as FieldKind<T | null>), isNullable: true };
}

/** A property that a record can also take away: null in a record that is laid over another unsets it there. */
export function removable<T>(kind: FieldKind<T>): FieldKind<T> {
  return { ...kind, nullUnsets: true };
}

/** A field that every fresh record has. */
export function given<T>(kind: FieldKind<T>, initial: () => T): GivenField<T> {
  return { ...kind, initial };
}

/** A field that is copied, but never compared, merged or written. */
export function local<T>(kind: FieldKind<T>): FieldKind<T> {
  return { ...kind, isLocal: true };
}

/** A field without a present flag of its own, in a form that has one for every other field: a list with its count. */
export function bare<T>(kind: FieldKind<T>): FieldKind<T> {
  return { ...kind, isBare: true };
}

/** What shared code asks of a record inside a record, under one of the two sets of names. */
export type NestedRecord =
  | {
      Copy(): unknown;
      Is_Equal(other: unknown): boolean;
      Write_ToBinary(writer: CMemory): void;
      Read_FromBinary(reader: FT_Stream2): void;
      Set_FromObject?(plain?: object | null, isAbsentNull?: boolean): void;
    }
  | {
      createDuplicate(): unknown;
      IsIdentical(other: unknown): boolean;
      Write_ToBinary(writer: CMemory): void;
      Read_FromBinary(reader: FT_Stream2): void;
    };

/** A record of a class. The class is named by a function, since it may be declared further down or refer back. */
export function nested<T extends NestedRecord>(Class: () => new () => T): FieldKind<T> {
  const copy = (value: T): T => ('Copy' in value ? value.Copy() : value.createDuplicate()) as T;
  return {
    copy,
    isEqual: (first, second) => ('Is_Equal' in first ? first.Is_Equal(second) : first.IsIdentical(second)),
    write: (writer, value) => value.Write_ToBinary(writer),
    read(reader) {
      const value = new (Class())();
      value.Read_FromBinary(reader);
      return value;
    },
    fromObject(plain, isAbsentNull) {
      if (plain instanceof Class()) return copy(plain);
      const value = new (Class())();
      if ('Set_FromObject' in value) value.Set_FromObject?.(plain as object | null, isAbsentNull);
      else Object.assign(value, plain);
      return value;
    },
  };
}

/**
 * A record of the very class that holds it, such as the formatting before a tracked change. The class narrows the type
 * by a declaration: `declare PrChange: CTextPr | undefined`.
 */
export function ownKind<T extends NestedRecord>(): FieldKind<T> {
  const kind = nested<T>(() => {
    throw new Error('the class is that of the owner');
  });
  return {
    ...kind,
    read(reader, owner) {
      const value = new (owner.constructor as new () => T)();
      value.Read_FromBinary(reader);
      return value;
    },
    fromObject: undefined,
  };
}

/** A list of values of one kind, in order. */
export function list<T>(kind: FieldKind<T>): FieldKind<T[]> {
  return {
    copy: (items) => items.map((item) => (kind.isPlain ? item : kind.copy(item))),
    isEqual: (first, second) =>
      first.length === second.length && first.every((item, i) => item === second[i] || kind.isEqual(item, second[i]!)),
    write(writer, items) {
      writer.WriteLong(items.length);
      for (const item of items) kind.write(writer, item);
    },
    read(reader) {
      const items: T[] = [];
      // A damaged count ends with the data.
      for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--)
        items.push(kind.read(reader, items));
      return items;
    },
    fromObject: (plain) => (plain as unknown[]).map((item) => (kind.fromObject ? kind.fromObject(item) : (item as T))),
  };
}
