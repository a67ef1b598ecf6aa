import { FormatRecord } from '../format/base/formatRecord.ts';
import type { PptyReader } from '../format/base/ppty.ts';
import { readTable, type StreamTable, type StreamWriter, writeTable } from './streamTable.ts';

/** A value record of document properties, which its table reads and writes. */
export abstract class StreamFormatRecord extends FormatRecord {
  protected abstract readonly streamTable: StreamTable;

  /** Reads the record from its length on. */
  fromStream({ stream }: PptyReader, depth?: number): void {
    readTable(this, this.streamTable, stream, depth);
  }

  /** Writes the body of a record that the owner frames. */
  toStream(writer: StreamWriter): void {
    writeTable(this, this.streamTable, writer);
  }
}
