import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { readFields, writeFields } from '../../base/records/record.ts';
import { FormatRecord } from './formatRecord.ts';

/** A value record whose history form starts with one word of present flags, in place of a flag before each field. */
export class FlagsRecord extends FormatRecord {
  override Write_ToBinary(writer: CMemory): void {
    writeFields(this.code, writer, this);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    readFields(this.code, reader, this);
  }
}
