import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { KeptItems } from '../../base/records/keptItems.ts';
import {
  type Fields,
  type FieldValue,
  type GivenField,
  keepCommonFields,
  overlayFields,
  type RecordCode,
  type RecordFields,
  readOptionalFields,
  recordCode,
  writeOptionalFields,
} from '../../base/records/record.ts';
import { CBaseFormatNoIdObject } from './CBaseObject.ts';

/** What the value records of drawing formatting answer. An absent field says nothing. */
export class FormatRecord extends CBaseFormatNoIdObject {
  /** The table of the class, as code. `formatRecord` puts it on the prototype. */
  declare protected readonly code: RecordCode;
  /** What came with the record that the class does not know. */
  declare kept: KeptItems | undefined;

  /** An independent copy. Value records are copied field by field, without history. */
  createDuplicate(): this {
    const copy = new (this.constructor as new () => this)();
    this.code.copyFields(copy, this);
    return copy;
  }

  /** Lays the fields that are present in the other record over this one. */
  merge(other: this | null | undefined): void {
    if (other) overlayFields(this.code, this, other);
  }

  IsIdentical(other: this | null | undefined): boolean {
    return other ? other.code === this.code && this.code.isEqual(this, other) : false;
  }

  /** A new record with the common part of two; absent when there is no other, or one of another kind. */
  compare(other: this | null | undefined): this | undefined {
    if (other?.code !== this.code) return undefined;
    const common = this.createDuplicate();
    keepCommonFields(this.code, common, other);
    return common;
  }

  Write_ToBinary(writer: CMemory): void {
    writeOptionalFields(this.code, writer, this);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    readOptionalFields(this.code, reader, this);
  }
}

/** A setter for every field: `setAngle` for `angle`. Null unsets. */
export type FieldSetters<Table extends Fields> = {
  [Name in keyof Table & string as `set${Capitalize<Name>}`]: (
    value: Table[Name] extends GivenField<infer T> ? T : FieldValue<Table[Name]> | null,
  ) => void;
};

/**
 * The base class of a value record of drawing formatting: `class GradLin extends formatRecord({ angle: long, … }) {}`.
 * Records that have more in common than a table name the class that they share.
 */
export function formatRecord<Table extends Fields, Shared extends FormatRecord = FormatRecord>(
  table: Table,
  SharedClass: abstract new () => Shared = FormatRecord as unknown as abstract new () => Shared,
): new () => Shared & RecordFields<Table> & FieldSetters<Table> {
  const code = recordCode(table);
  class Base extends (SharedClass as unknown as new () => FormatRecord) {
    constructor() {
      super();
      code.start(this);
    }
  }
  Object.defineProperty(Base.prototype, 'code', { value: code });
  for (const [name, kind] of code.fields) {
    Object.defineProperty(Base.prototype, `set${name[0]!.toUpperCase()}${name.slice(1)}`, {
      writable: true,
      value(this: Record<string, unknown>, value: unknown) {
        this[name] = value === null && !kind.isNullable ? undefined : value;
      },
    });
  }
  return Base as unknown as new () => Shared & RecordFields<Table> & FieldSetters<Table>;
}
