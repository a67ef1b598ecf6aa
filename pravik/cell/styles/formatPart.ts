import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { hashOfKept, type KeptItems, keptOf, readKept, writeKept } from '../../common/base/records/keptItems.ts';
import { given, nullable } from '../../common/base/records/kinds.ts';
import {
  type FieldKind,
  type Fields,
  type GivenField,
  type RecordCode,
  type RecordFields,
  recordCode,
} from '../../common/base/records/record.ts';

/** A field that starts as null, which says nothing. */
export const absent = <T>(kind: FieldKind<T>): GivenField<T | null> => given(nullable(kind), () => null);

/** What the records of cell formatting have in common: they are hashed, shared, and written to change logs. */
export class FormatPart {
  /** The table of the class, as code. `formatPart` puts it on the prototype. */
  declare protected readonly code: RecordCode;
  /** What a file says of the record that no field has. */
  declare kept: KeptItems | undefined;
  private indexNumber: number | undefined;

  /** The number that the style cache gave the record, once it is shared: it must not change from then on. */
  getIndexNumber(): number | undefined {
    return this.indexNumber;
  }

  setIndexNumber(index: number): void {
    this.indexNumber = index;
  }

  /** A copy that nobody shares. */
  clone(): this {
    const copy = new (this.constructor as new () => this)();
    this.code.copyFields(copy, this);
    return copy;
  }

  isEqual(other: this): boolean {
    return this === other || this.code.isEqual(this, other);
  }

  /** A text that is the same for equal records only. */
  getHash(): string {
    let hash = '';
    for (const [name] of this.code.fields) hash += `${hashOf((this as Record<string, unknown>)[name])}|`;
    return hash + hashOfKept(this);
  }

  /** The value of a property by its place in the record's `Properties`. */
  getProperty(id: number): unknown {
    const name = this.code.fields[id]?.[0];
    return name === undefined ? undefined : (this as Record<string, unknown>)[name];
  }

  setProperty(id: number, value: unknown): void {
    const name = this.code.fields[id]?.[0];
    if (name !== undefined) (this as Record<string, unknown>)[name] = value;
  }

  Write_ToBinary2(writer: CMemory): void {
    for (const [name, kind] of this.code.fields) {
      const value = (this as Record<string, unknown>)[name];
      const isSet = value !== null && value !== undefined;
      writer.WriteBool(isSet);
      if (isSet) kind.write(writer, value);
    }
    writeKept(writer, keptOf(this));
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    for (const [name, kind] of this.code.fields) {
      (this as Record<string, unknown>)[name] = reader.GetBool() ? kind.read(reader, this) : null;
    }
    const kept = readKept(reader);
    if (kept.length) this.kept = kept;
  }
}

function hashOf(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (Array.isArray(value)) return `[${value.map(hashOf).join(',')}]`;
  return typeof value === 'object' ? `(${(value as { getHash(): string }).getHash()})` : String(value);
}

/** The base class of a record of cell formatting. */
export function formatPart<Table extends Fields>(table: Table): new () => FormatPart & RecordFields<Table> {
  const code = recordCode(table);
  class Base extends FormatPart {
    constructor() {
      super();
      code.start(this);
    }
  }
  Object.defineProperty(Base.prototype, 'code', { value: code });
  return Base as unknown as new () => FormatPart & RecordFields<Table>;
}

/** The places of a record's properties. */
export const propertiesOf = <const Names extends readonly string[]>(
  ...names: Names
): { readonly [Name in Names[number]]: number } =>
  Object.fromEntries(names.map((name, place) => [name, place])) as { readonly [Name in Names[number]]: number };

/** A part within a record. Copies get a copy. */
export const part = <T extends FormatPart>(Class: () => new () => T): FieldKind<T> => ({
  copy: (value) => value.clone(),
  isEqual: (first, second) => first.isEqual(second),
  write: (writer, value) => value.Write_ToBinary2(writer),
  read(reader) {
    const value = new (Class())();
    value.Read_FromBinary2(reader);
    return value;
  },
});
