import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import {
  type Fields,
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
    return other ? other.constructor === this.constructor && this.code.isEqual(this, other) : false;
  }

  /** A new record with the common part of two; absent when there is no other, or one of another kind. */
  compare(other: this | null | undefined): this | undefined {
    if (!other || other.constructor !== this.constructor) return undefined;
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

/** The base class of a value record of drawing formatting: `class CSrcRect extends formatRecord({ l: double, … }) {}`. */
export function formatRecord<Table extends Fields>(table: Table): new () => FormatRecord & RecordFields<Table> {
  const code = recordCode(table);
  class Base extends FormatRecord {
    constructor() {
      super();
      code.start(this);
    }
  }
  Object.defineProperty(Base.prototype, 'code', { value: code });
  return Base as unknown as new () => FormatRecord & RecordFields<Table>;
}
