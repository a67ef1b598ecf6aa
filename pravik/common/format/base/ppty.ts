import type { FileStream } from '../../base/memory/FT_Stream2.ts';

// The framing of presentation-binary records: a type byte (the caller's), a 32-bit length, an optional attribute block
// of index and value pairs between two markers, then child records.

export const g_nodeAttributeStart = 0xfa;
export const g_nodeAttributeEnd = 0xfb;

/** The reader of presentation records, as a record sees it. */
export interface PptyReader {
  readonly stream: FileStream;
}

/** The writer of presentation records, as a record sees it. */
export interface PptyWriter {
  StartRecord(type: number): void;
  EndRecord(): void;
  WriteUChar(value: number): void;
  WriteULong(value: number): void;
  _WriteString2(index: number, value: string | null | undefined): void;
  _WriteBool2(index: number, value: boolean | null | undefined): void;
  _WriteInt2(index: number, value: number | null | undefined, scale?: number): void;
  _WriteUInt2(index: number, value: number | null | undefined): void;
  _WriteUChar2(index: number, value: number | null | undefined): void;
  _WriteDoubleReal2(index: number, value: number | null | undefined): void;
}

/** What reads a record: both hooks are optional, so that an ad-hoc object can read one too. */
export interface PptyRecordReader {
  /** Reads the value of an attribute. */
  readAttribute?(index: number, reader: PptyReader): void;
  /** Reads a child record whose type byte was taken; true when it did. */
  readChild?(type: number, reader: PptyReader): boolean;
}

export function readAttributes(record: PptyRecordReader, reader: PptyReader, end: number): void {
  const { stream } = reader;
  if (stream.cur >= end || stream.data[stream.cur] !== g_nodeAttributeStart) return;
  stream.Skip2(1);
  while (stream.cur < end) {
    const index = stream.GetUChar();
    if (index === g_nodeAttributeEnd) return;
    // Attributes carry no length: where nobody reads them, the children behind them cannot be found either.
    if (!record.readAttribute) {
      stream.Seek2(end);
      return;
    }
    record.readAttribute(index, reader);
  }
}

/** Reads the children up to `end`; one that nobody reads is skipped by its length. */
export function readChildren(record: PptyRecordReader, reader: PptyReader, end: number): void {
  const { stream } = reader;
  while (stream.cur < end) {
    const type = stream.GetUChar();
    const childAt = stream.cur;
    if (record.readChild?.(type, reader)) continue;
    stream.Seek2(childAt);
    stream.SkipRecord();
  }
}

/** Reads a record from its length on, and ends at its end whatever it holds. */
export function fromPPTY(record: PptyRecordReader, reader: PptyReader): void {
  const { stream } = reader;
  const length = stream.GetULong();
  const end = Math.min(stream.cur + length, stream.size);
  readAttributes(record, reader, end);
  readChildren(record, reader, end);
  stream.Seek2(end);
}

/** What writes itself as a record's body. */
export interface PptyRecordWriter {
  toPPTY(writer: PptyWriter): void;
  privateWriteAttributes(writer: PptyWriter): void;
  writeChildren(writer: PptyWriter): void;
}

/** Writes a present child as a record of the given type, and nothing for an absent one. */
export function writeRecord2(
  writer: PptyWriter,
  type: number,
  child: Pick<PptyRecordWriter, 'toPPTY'> | null | undefined,
): void {
  if (!child) return;
  writer.StartRecord(type);
  child.toPPTY(writer);
  writer.EndRecord();
}
