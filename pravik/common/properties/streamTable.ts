import type { FileStream } from '../base/memory/FT_Stream2.ts';
import { keepItem, keptOf } from '../base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart, type PptyReader, type PptyWriter } from '../format/base/ppty.ts';
import { dateOfText, dateText } from './dates.ts';

// The records of document properties, declared once for reader and writer: which field stands under which index.

/** How a value stands in a record, behind its index. */
interface StreamValue<T> {
  read(stream: FileStream): T;
  write(writer: PptyWriter, index: number, value: T | null | undefined): void;
}

export const streamText: StreamValue<string> = {
  read: (stream) => stream.GetString2(),
  write: (writer, index, value) => writer._WriteString2(index, value),
};
export const streamBool: StreamValue<boolean> = {
  read: (stream) => stream.GetBool(),
  write: (writer, index, value) => writer._WriteBool2(index, value),
};
export const streamByte: StreamValue<number> = {
  read: (stream) => stream.GetUChar(),
  write: (writer, index, value) => writer._WriteUChar2(index, value),
};
export const streamInt: StreamValue<number> = {
  read: (stream) => stream.GetLong(),
  write: (writer, index, value) => writer._WriteInt2(index, value),
};
export const streamUInt: StreamValue<number> = {
  read: (stream) => stream.GetULong(),
  write: (writer, index, value) => writer._WriteUInt2(index, value),
};
export const streamDouble: StreamValue<number> = {
  read: (stream) => stream.GetDouble(),
  write: (writer, index, value) => writer._WriteDoubleReal2(index, value),
};
export const streamDate: StreamValue<Date | null> = {
  read: (stream) => dateOfText(stream.GetString2()),
  write: (writer, index, value) => writer._WriteString2(index, value && dateText(value)),
};

export interface StreamWriter extends PptyWriter {
  WriteBuffer(bytes: Uint8Array): void;
}

/** A record that reads itself from its length on, and writes its body. */
export interface StreamRecord {
  fromStream(reader: PptyReader, depth?: number): void;
  toStream(writer: StreamWriter): void;
}

// biome-ignore lint/suspicious/noExplicitAny: a table holds fields of every value
type StreamField = readonly [name: string, value: StreamValue<any>];
type RecordClass = () => new () => StreamRecord;

export interface StreamTable {
  attributes?: Record<number, StreamField>;
  /** Values behind the attributes: an index and the value, without a length. */
  items?: Record<number, StreamField>;
  records?: Record<number, readonly [name: string, Class: RecordClass]>;
  lists?: Record<number, readonly [name: string, Class: RecordClass]>;
  /** A record whose fields are those of the owner. */
  parts?: Record<number, StreamTable>;
}

type Values = Record<string, unknown>;

/** Values hold values: damaged data must not hold them without end. */
const maxDepth = 100;

function readRecord(stream: FileStream, Class: RecordClass, depth: number): StreamRecord {
  const record = new (Class())();
  record.fromStream({ stream }, depth + 1);
  return record;
}

function readList(stream: FileStream, Class: RecordClass, depth: number): StreamRecord[] {
  const end = Math.min(stream.GetULong() + stream.cur, stream.size);
  const list: StreamRecord[] = [];
  for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
    stream.Skip2(1);
    list.push(readRecord(stream, Class, depth));
  }
  stream.Seek2(end);
  return list;
}

function readBytes(stream: FileStream, end: number): Uint8Array {
  const length = stream.GetULong();
  const start = stream.cur;
  stream.Seek2(Math.min(start + length, end));
  return stream.data.slice(start, stream.cur);
}

/** Reads the attribute block. False where it holds an unknown index, behind which nothing can be found. */
function readAttributes(
  owner: Values,
  stream: FileStream,
  attributes: StreamTable['attributes'],
  end: number,
): boolean {
  if (stream.cur >= end || stream.data[stream.cur] !== g_nodeAttributeStart) return true;
  stream.Skip2(1);
  while (stream.cur < end) {
    const index = stream.GetUChar();
    if (index === g_nodeAttributeEnd) return true;
    const field = attributes?.[index];
    if (!field) return false;
    owner[field[0]] = field[1].read(stream);
  }
  return true;
}

/** What is kept of a part of the owner has a number above that of what is kept of the owner itself. */
const scopeOf = (part: number): number => (part + 1) << 8;

/**
 * Reads a record from its length on, and ends at its end whatever it holds. The owner keeps the children that the table
 * does not know.
 */
export function readTable(owner: object, table: StreamTable, stream: FileStream, depth = 0, scope = 0): void {
  const values = owner as Values;
  const end = Math.min(stream.GetULong() + stream.cur, stream.size);
  if (depth < maxDepth && readAttributes(values, stream, table.attributes, end)) {
    while (stream.cur < end) {
      const index = stream.GetUChar();
      const { [index]: item } = table.items ?? {};
      const { [index]: record } = table.records ?? {};
      const { [index]: list } = table.lists ?? {};
      const { [index]: part } = table.parts ?? {};
      if (item) values[item[0]] = item[1].read(stream);
      else if (record) values[record[0]] = readRecord(stream, record[1], depth);
      else if (list) values[list[0]] = readList(stream, list[1], depth);
      else if (part) readTable(owner, part, stream, depth + 1, scopeOf(index));
      else keepItem(owner, scope | index, readBytes(stream, end));
    }
  }
  stream.Seek2(end);
}

const entries = <T>(fields: Record<number, T> | undefined): [index: number, field: T][] =>
  Object.entries(fields ?? {}).map(([index, field]) => [Number(index), field]);

function writeRecord(writer: StreamWriter, type: number, record: StreamRecord): void {
  writer.StartRecord(type);
  record.toStream(writer);
  writer.EndRecord();
}

/** Writes the body of a record: what is present. */
export function writeTable(owner: object, table: StreamTable, writer: StreamWriter, scope = 0): void {
  const values = owner as Values;
  writer.WriteUChar(g_nodeAttributeStart);
  for (const [index, [name, value]] of entries(table.attributes)) value.write(writer, index, values[name]);
  writer.WriteUChar(g_nodeAttributeEnd);
  for (const [index, [name, value]] of entries(table.items)) value.write(writer, index, values[name]);
  for (const [index, [name]] of entries(table.records)) {
    const record = values[name] as StreamRecord | null | undefined;
    if (record) writeRecord(writer, index, record);
  }
  for (const [index, [name]] of entries(table.lists)) {
    const list = (values[name] as StreamRecord[] | undefined) ?? [];
    writer.StartRecord(index);
    writer.WriteULong(list.length);
    for (const record of list) writeRecord(writer, 0, record);
    writer.EndRecord();
  }
  for (const [index, part] of entries(table.parts)) {
    writer.StartRecord(index);
    writeTable(owner, part, writer, scopeOf(index));
    writer.EndRecord();
  }
  for (const { item, bytes } of keptOf(owner)) {
    if (item >> 8 !== scope >> 8) continue;
    writer.StartRecord(item & 255);
    writer.WriteBuffer(bytes);
    writer.EndRecord();
  }
}

export function writeMainTable(owner: object, table: StreamTable, writer: StreamWriter, id: number): void {
  writer.StartRecord(id);
  writeTable(owner, table, writer);
  writer.EndRecord();
}
