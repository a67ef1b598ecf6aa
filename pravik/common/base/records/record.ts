import type { CMemory } from '../memory/CMemory.ts';
import type { FT_Stream2 } from '../memory/FT_Stream2.ts';
import { isSameKept, type Keeping, mergeKept, readKept, writeKept } from './keptItems.ts';
import { plainCode } from './plainCode.ts';

// Hundreds of records have many optional fields that are copied, compared, merged, written and read. A record declares
// its fields once, in order, and everything else follows from that table. What a file says besides is part of every
// record, as its field `kept`: it is copied, compared and merged like the others.
//
// Character and cell formats are copied hundreds of thousands of times in a layout, and a loop over a table is some
// twenty times slower than `copy.Bold = source.Bold; …`. So each table becomes exactly such code, of `plainCode.ts`.

/** What shared code must know of a field's values. */
export interface FieldKind<T> {
  /** Values that are copied and compared as they stand. */
  readonly isPlain?: boolean;
  /** The value in a fresh record; without it the field starts unset. */
  readonly initial?: () => T;
  /** Null is a value of its own: without this, null counts as unset. */
  readonly isNullable?: boolean;
  /** The kind writes and reads null itself; otherwise a second bit of the history form says that a value is null. */
  readonly writesNull?: boolean;
  /** Null counts as unset, but laid over a value it unsets that: it stands for taking the property away. */
  readonly nullUnsets?: boolean;
  /** The field belongs to the open record alone: it is copied, but never compared, merged or written. */
  readonly isLocal?: boolean;
  /** In a form with present flags this field has none: the kind writes and reads an unset value itself. */
  readonly isBare?: boolean;
  copy(value: T): T;
  isEqual(first: T, second: T): boolean;
  /** The common part of two values, or nothing. By default the value where both are equal. */
  common?(first: T, second: T): T | undefined;
  /** What a set value becomes when another is laid over it. By default a copy of the other. */
  overlay?(own: T, other: T): T;
  write(writer: CMemory, value: T): void;
  /** Reads a value of the given owner, which is the record being filled. */
  read(reader: FT_Stream2, owner: object): T;
  /** The value that a plain object of the same shape stands for; `isAbsentNull` as for records. */
  fromObject?(plain: unknown, isAbsentNull?: boolean): T;
}

/** A field that every record of its class has from the start. */
export interface GivenField<T> extends FieldKind<T> {
  readonly initial: () => T;
}

// biome-ignore lint/suspicious/noExplicitAny: a table holds kinds of every value
export type Fields = Record<string, FieldKind<any>>;

export type FieldValue<Kind> =
  Kind extends GivenField<infer T> ? T : Kind extends FieldKind<infer T> ? T | undefined : never;

/** The fields of a record, as its table declares them. */
export type RecordFields<Table extends Fields> = { -readonly [Name in keyof Table]: FieldValue<Table[Name]> };

type Values = Record<string, unknown>;
export type FieldList = readonly (readonly [name: string, kind: FieldKind<unknown>])[];

/** The operations that follow from a table. They work on any object with these fields. */
export interface RecordCode {
  readonly fields: FieldList;
  start(record: object): void;
  copyFields(target: object, source: object): void;
  overlay(record: object, other: object): void;
  isEqual(first: object, second: object): boolean;
}

const isUnset = (kind: FieldKind<unknown>, value: unknown): boolean =>
  value === undefined || (value === null && !kind.isNullable);

function isFieldEqual(kind: FieldKind<unknown>, first: unknown, second: unknown): boolean {
  if (first === second) return true;
  if (isUnset(kind, first) || isUnset(kind, second)) return isUnset(kind, first) && isUnset(kind, second);
  return first !== null && second !== null && kind.isEqual(first, second);
}

const copyValue = (kind: FieldKind<unknown>, value: unknown): unknown =>
  kind.isPlain || value === undefined || value === null ? value : kind.copy(value);

const overlayValue = (kind: FieldKind<unknown>, own: unknown, value: unknown): unknown =>
  kind.overlay && own !== undefined && own !== null ? kind.overlay(own, value) : kind.copy(value);

/** The general code, which tells what that of a table must do. */
export function loops(fields: FieldList): RecordCode {
  return {
    fields,
    start(record) {
      for (const [name, kind] of fields) (record as Values)[name] = kind.initial?.();
      (record as Keeping).kept = undefined;
    },
    copyFields(target, source) {
      for (const [name, kind] of fields) (target as Values)[name] = copyValue(kind, (source as Values)[name]);
      (target as Keeping).kept = (source as Keeping).kept;
    },
    overlay(record, other) {
      for (const [name, kind] of fields) {
        const value = (other as Values)[name];
        if (kind.isLocal || value === undefined) continue;
        if (value !== null) (record as Values)[name] = overlayValue(kind, (record as Values)[name], value);
        else if (kind.isNullable) (record as Values)[name] = null;
        else if (kind.nullUnsets) (record as Values)[name] = undefined;
      }
      const { kept } = other as Keeping;
      if (kept) (record as Keeping).kept = mergeKept((record as Keeping).kept, kept);
    },
    isEqual(first, second) {
      return (
        isSameKept((first as Keeping).kept, (second as Keeping).kept) &&
        fields.every(
          ([name, kind]) => kind.isLocal || isFieldEqual(kind, (first as Values)[name], (second as Values)[name]),
        )
      );
    },
  };
}

/** What the code of a table asks of the general one. */
const shared = { same: isFieldEqual, put: overlayValue, mergeKept, isSameKept };
export type SharedCode = typeof shared;

const traits = ['initial', 'isPlain', 'isNullable', 'nullUnsets', 'isLocal'] as const;

/** All that the code of a table depends on. */
function shapeOf(fields: FieldList): string {
  const traitsOf = (kind: FieldKind<unknown>): number =>
    traits.reduce((bits, trait, i) => (kind[trait] ? bits | (1 << i) : bits), 0);
  return fields.map(([name, kind]) => `${name}:${traitsOf(kind)}`).join();
}

export function recordCode(table: Fields): RecordCode {
  const fields = Object.entries(table);
  return plainCode(shapeOf(fields), fields, shared) ?? loops(fields);
}

/** Lays the set fields of `other` over those of `record`. */
export function overlayFields({ overlay }: RecordCode, record: object, other: object): void {
  overlay(record, other);
}

/** Unsets in `record` what `other` has just the same. */
export function dropEqualFields({ fields }: RecordCode, record: object, other: object): void {
  for (const [name, kind] of fields) {
    const [own, given] = [(record as Values)[name], (other as Values)[name]];
    if (!kind.isLocal && !isUnset(kind, own) && isFieldEqual(kind, own, given))
      (record as Values)[name] = kind.initial?.();
  }
}

/** Leaves in `record` what it has in common with `other`, and unsets the rest. */
export function keepCommonFields({ fields }: RecordCode, record: object, other: object): void {
  for (const [name, kind] of fields) {
    if (kind.isLocal) continue;
    const own = (record as Values)[name];
    const value = (other as Values)[name];
    if (isFieldEqual(kind, own, value)) continue;
    const hasBoth = own !== undefined && own !== null && value !== undefined && value !== null;
    (record as Values)[name] = hasBoth ? kind.common?.(own, value) : undefined;
  }
  if (!isSameKept((record as Keeping).kept, (other as Keeping).kept)) (record as Keeping).kept = undefined;
}

/** Whether no field is set. Fields that every record has are asked by `isEmpty`. */
export function areFieldsUnset({ fields }: RecordCode, record: object, isEmpty: (value: unknown) => boolean): boolean {
  if ((record as Keeping).kept) return false;
  for (const [name, kind] of fields) {
    const value = (record as Values)[name];
    if (value === undefined || kind.isLocal || isUnset(kind, value)) continue;
    if (kind.initial === undefined || !isEmpty(value)) return false;
  }
  return true;
}

/**
 * Gives a record the values of a plain object of the same shape. A field that the object lacks becomes what a fresh
 * record has or, with `isAbsentNull`, null.
 */
export function setFieldsFromObject({ fields }: RecordCode, record: object, plain: object, isAbsentNull = false): void {
  for (const [name, kind] of fields) {
    if (kind.isLocal) continue;
    let value = (plain as Values)[name];
    if (value === undefined && isAbsentNull) value = kind.initial && kind.fromObject ? {} : null;
    (record as Values)[name] =
      value === undefined
        ? kind.initial?.()
        : value === null || !kind.fromObject
          ? value
          : kind.fromObject(value, isAbsentNull);
  }
  (record as Keeping).kept = (plain as Keeping).kept;
}

/** A part of a record that stands behind its fields in the history form, and has the bit after theirs. */
export interface TrailingPart {
  readonly isSet: boolean;
  write(): void;
}

/** How many bits of the history form a field takes: a value that may be null takes one more to say so. */
const bitsOf = (kind: FieldKind<unknown>): number => (kind.isNullable && !kind.writesNull ? 2 : 1);

const wordBits = 32;

interface WrittenFields {
  readonly written: FieldList;
  readonly bitCount: number;
}
const writtenFields = new WeakMap<FieldList, WrittenFields>();

/** What the history form has of a table. Each change of a format asks for it. */
function writtenOf(fields: FieldList): WrittenFields {
  const known = writtenFields.get(fields);
  if (known) return known;
  const written = fields.filter(([, kind]) => !kind.isLocal);
  const found = { written, bitCount: written.reduce((count, [, kind]) => count + bitsOf(kind), 0) };
  writtenFields.set(fields, found);
  return found;
}

/**
 * The history form of a record: 32-bit words with a bit for each set field, then the set fields in order. A field that
 * may be null takes a second bit, which says that it is. What is kept comes last and has the last bit.
 */
export function writeFields({ fields }: RecordCode, writer: CMemory, record: object, last?: TrailingPart): void {
  const { written, bitCount } = writtenOf(fields);
  const start = writer.GetCurPosition();
  const words = new Array<number>(Math.ceil((bitCount + (last ? 2 : 1)) / wordBits)).fill(0);
  writer.Skip(words.length * 4);
  let bit = 0;
  for (const [name, kind] of written) {
    const value = (record as Values)[name];
    if (value === undefined) {
      bit += bitsOf(kind);
      continue;
    }
    const isSet = !isUnset(kind, value);
    if (isSet) words[bit >> 5]! |= 1 << (bit & 31);
    bit++;
    if (bitsOf(kind) === 2) {
      if (value === null) words[bit >> 5]! |= 1 << (bit & 31);
      bit++;
    }
    if (isSet && (value !== null || kind.writesNull)) kind.write(writer, value);
  }
  if (last?.isSet) {
    words[bit >> 5]! |= 1 << (bit & 31);
    last.write();
  }
  const { kept } = record as Keeping;
  if (kept) {
    if (last) bit++;
    words[bit >> 5]! |= 1 << (bit & 31);
    writeKept(writer, kept);
  }
  const end = writer.GetCurPosition();
  writer.Seek(start);
  for (const word of words) writer.WriteLong(word);
  writer.Seek(end);
}

/** The other history form: a present flag before each field. */
export function writeOptionalFields({ fields }: RecordCode, writer: CMemory, record: object): void {
  for (const [name, kind] of fields) {
    if (kind.isLocal) continue;
    const value = (record as Values)[name];
    const isSet = value !== undefined && value !== null;
    if (!kind.isBare) writer.WriteBool(isSet);
    if (isSet || kind.isBare) kind.write(writer, value);
  }
  const { kept } = record as Keeping;
  writer.WriteBool(Boolean(kept));
  if (kept) writeKept(writer, kept);
}

/**
 * Reads what `writeOptionalFields` wrote; a cleared flag reads back as what a fresh record has: unset, as a rule, and
 * never 0, false or an empty text.
 */
export function readOptionalFields({ fields }: RecordCode, reader: FT_Stream2, record: object): void {
  for (const [name, kind] of fields) {
    if (kind.isLocal) continue;
    (record as Values)[name] = kind.isBare || reader.GetBool() ? kind.read(reader, record) : kind.initial?.();
  }
  if (reader.GetBool()) (record as Keeping).kept = readKept(reader);
}

/** Reads what `writeFields` wrote into a fresh record: a field that was unset stays as it is. */
export function readFields({ fields }: RecordCode, reader: FT_Stream2, record: object, readLast?: () => void): void {
  const { written, bitCount } = writtenOf(fields);
  const length = Math.ceil((bitCount + (readLast ? 2 : 1)) / wordBits);
  const words = Array.from({ length }, () => reader.GetLong());
  let bit = 0;
  const next = (): boolean => {
    const isOn = (words[bit >> 5]! >>> (bit & 31)) & 1;
    bit++;
    return isOn === 1;
  };
  for (const [name, kind] of written) {
    const isSet = next();
    const isNull = bitsOf(kind) === 2 && next();
    if (isSet) (record as Values)[name] = isNull ? null : kind.read(reader, record);
  }
  if (readLast && next()) readLast();
  if (next()) (record as Keeping).kept = readKept(reader);
}
