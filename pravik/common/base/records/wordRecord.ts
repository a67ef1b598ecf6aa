import type { CMemory } from '../memory/CMemory.ts';
import type { FT_Stream2 } from '../memory/FT_Stream2.ts';
import type { KeptItems } from './keptItems.ts';
import {
  areFieldsUnset,
  dropEqualFields,
  type Fields,
  keepCommonFields,
  overlayFields,
  type RecordCode,
  type RecordFields,
  readFields,
  recordCode,
  setFieldsFromObject,
  writeFields,
} from './record.ts';

/** What every record of text documents answers. */
export class WordValue {
  /** The table of the class, as code. `wordRecord` puts it on the prototype. */
  declare protected readonly code: RecordCode;
  /** What came with the record that the class does not know. */
  declare kept: KeptItems | undefined;

  /** A copy that shares no nested record. */
  Copy(): this {
    const copy = new (this.constructor as new () => this)();
    this.code.copyFields(copy, this);
    return copy;
  }

  /** Lays the fields that are set in the other record over this one. */
  Merge(other: this | null | undefined): void {
    if (other) overlayFields(this.code, this, other);
  }

  /** Unsets what another record says as well: it is inherited from there. */
  DropGiven(given: this): void {
    dropEqualFields(this.code, this, given);
  }

  Is_Equal(other: this | null | undefined): boolean {
    return other ? this.code.isEqual(this, other) : false;
  }

  IsEqual(other: this | null | undefined): boolean {
    return this.Is_Equal(other);
  }

  Is_Empty(): boolean {
    return areFieldsUnset(this.code, this, (value) => (value as WordRecord).Is_Empty());
  }

  /** Takes the values of a plain object; a field that it lacks becomes unset or, with `isAbsentNull`, null. */
  Set_FromObject(plain?: object | null, isAbsentNull = false): void {
    setFieldsFromObject(this.code, this, plain ?? {}, isAbsentNull);
  }

  Write_ToBinary(writer: CMemory): void {
    writeFields(this.code, writer, this);
  }

  Read_FromBinary(reader: FT_Stream2): void {
    readFields(this.code, reader, this);
  }

  WriteToBinary(writer: CMemory): void {
    this.Write_ToBinary(writer);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Read_FromBinary(reader);
  }
}

/** A record of properties: of characters, of a paragraph, of a table. */
export class WordRecord extends WordValue {
  /** Keeps what both records agree on, for the formatting of a selection. */
  Compare(other: this): this {
    keepCommonFields(this.code, this, other);
    return this;
  }
}

/**
 * The base class of a record of text documents: `class CInd extends wordRecord({ Left: double, … }) {}`. Records that
 * have more in common than a table name the class that they share.
 */
export function wordRecord<Table extends Fields, Shared extends WordValue = WordRecord>(
  table: Table,
  SharedClass: abstract new () => Shared = WordRecord as unknown as abstract new () => Shared,
): new () => Shared & RecordFields<Table> {
  const code = recordCode(table);
  class Base extends (SharedClass as unknown as new () => WordValue) {
    constructor() {
      super();
      code.start(this);
    }
  }
  Object.defineProperty(Base.prototype, 'code', { value: code });
  return Base as unknown as new () => Shared & RecordFields<Table>;
}
