import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { type KeptItem, keepItem, keptOf } from '../../base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../format/base/ppty.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';

// Every record of drawings is declared once, as the attributes and child records of the object that it holds: the same
// declaration reads the record and writes it. Where a field has a setter, the setter takes what was read. Child records
// that no field takes stay with the object.

// Formatting of text can come from the lists of a document or from these records: the numbers of what is kept say so.
const keptRecord = 1 << 16;
const keptAttribute = 1 << 17;

/** The number under which a child record of that type is kept. */
export const keptChild = (type: number): number => keptRecord | type;

/** The same for an attribute. */
export const keptUnder = (attribute: number): number => keptAttribute | attribute;

/** Keeps the child record whose length the stream stands at. */
export function keepChild(stream: FileStream, into: object, type: number): void {
  const end = recordEnd(stream);
  keepItem(into, keptChild(type), stream.data.slice(stream.cur, end));
  stream.Seek2(end);
}

/** Whether an object keeps something of a record that fills it together with the one around, by that record's number. */
export const keepsWithin = (from: object, within: number): boolean =>
  keptOf(from).some(({ item }) => (item & ~255) === (keptRecord | (within << 8)));

/** Writes what an object keeps of such a record. */
export function writeKeptWithin(writer: CBinaryFileWriter, from: object, within: number): void {
  for (const kept of keptOf(from))
    if ((kept.item & ~255) === (keptRecord | (within << 8))) writeKeptChild(writer, kept);
}

export const writeKeptChild = (writer: CBinaryFileWriter, { item, bytes }: KeptItem): void =>
  writer.WriteRecord1(item & 255, bytes, (value) => writer.WriteBuffer(value));

/** One value in the block of attributes. */
export interface AttributeField<T> {
  readonly index: number;
  read(stream: FileStream, into: T): void;
  write(writer: CBinaryFileWriter, from: T): void;
}

/** Child records of one or more types. The type was taken before one is read. */
export interface ChildField<T> {
  readonly types: readonly number[];
  read(reader: BinaryPPTYLoader, into: T, type: number): void;
  write(writer: CBinaryFileWriter, from: T): void;
}

/** The form of a record. Null stands for one that says nothing. */
export interface RecordForm<Value> {
  /** Reads a record from its length on, and ends at its end. */
  read(reader: BinaryPPTYLoader): Value | null;
  /** Writes the body into a record that is open. */
  write(writer: CBinaryFileWriter, value: Value): void;
}

type Setters = Record<string, ((value: unknown) => void) | undefined>;

function put(into: object, name: PropertyKey, setter: string, value: unknown): void {
  if ((into as Setters)[setter]) (into as Setters)[setter]!(value);
  else Object.assign(into, { [name]: value });
}
const setterOf = (name: PropertyKey): string => {
  const text = String(name);
  return `set${text[0]!.toUpperCase()}${text.slice(1)}`;
};

/** Reads the length of a record and gives its end: nothing inside moves the stream past that of the data. */
export function recordEnd(stream: FileStream): number {
  const length = stream.GetULong();
  return Math.min(stream.cur + length, stream.size);
}

/** Reads child records up to an end. One that the function does not take is skipped by its length. */
export function readChildRecords({ stream }: BinaryPPTYLoader, end: number, take: (type: number) => boolean): void {
  while (stream.cur < end) {
    const type = stream.GetUChar();
    if (!take(type)) stream.SkipRecord();
  }
  stream.Seek2(end);
}

export class DrawingRecord<T extends object> implements RecordForm<T> {
  readonly create: () => T;
  private readonly attributes: readonly AttributeField<T>[] | null;
  private readonly children: readonly ChildField<T>[];
  private readonly byIndex: (AttributeField<T> | undefined)[] = [];
  private readonly byType: (ChildField<T> | undefined)[] = [];
  private readonly within: number;

  /**
   * Records without a block of attributes have null in its place. One that fills the object of the record around it has a
   * number of its own, by which the two know what they keep.
   */
  constructor(
    create: () => T,
    attributes: readonly AttributeField<T>[] | null,
    children: readonly ChildField<T>[] = [],
    within = 0,
  ) {
    this.within = within << 8;
    this.create = create;
    this.attributes = attributes;
    this.children = children;
    for (const attribute of attributes ?? []) this.byIndex[attribute.index] = attribute;
    for (const child of children) for (const type of child.types) this.byType[type] = child;
  }

  read(reader: BinaryPPTYLoader): T {
    return this.readInto(reader, this.create());
  }

  readInto(reader: BinaryPPTYLoader, into: T): T {
    const { stream } = reader;
    const end = recordEnd(stream);
    this.readAttributes(stream, end, into);
    readChildRecords(reader, end, (type) => {
      const child = this.byType[type];
      if (child) child.read(reader, into, type);
      else keepChild(stream, into, this.within | type);
      return true;
    });
    return into;
  }

  /** Some writers put an empty block where others have none. Behind an attribute that nobody knows nothing can be read. */
  readAttributes(stream: FileStream, end: number, into: T): void {
    if (stream.cur >= end || stream.data[stream.cur] !== g_nodeAttributeStart) return;
    stream.Skip2(1);
    while (stream.cur < end) {
      const index = stream.GetUChar();
      if (index === g_nodeAttributeEnd) return;
      const attribute = this.byIndex[index];
      if (!attribute) {
        stream.Seek2(end);
        return;
      }
      attribute.read(stream, into);
    }
  }

  write(writer: CBinaryFileWriter, from: T): void {
    if (this.attributes) {
      writer.WriteUChar(g_nodeAttributeStart);
      for (const attribute of this.attributes) attribute.write(writer, from);
      writer.WriteUChar(g_nodeAttributeEnd);
    }
    for (const child of this.children) child.write(writer, from);
    for (const kept of keptOf(from))
      if ((kept.item & ~255) === (keptRecord | this.within) && !this.byType[kept.item & 255])
        writeKeptChild(writer, kept);
  }
}

/** The fields of an object that hold such a value. */
type NamesOf<T, Value> = { [K in keyof T]-?: [NonNullable<T[K]>] extends [Value] ? K : never }[keyof T];

// Attributes

/** How a value stands in a block of attributes. */
interface AttributeKind<Value> {
  read(stream: FileStream): Value;
  write(writer: CBinaryFileWriter, index: number, value: Value): void;
}

/** A value that is written where it is set; one that is `always` there has a value to stand for none. */
export const attribute =
  <Value>(kind: AttributeKind<Value>) =>
  <T>(index: number, name: NamesOf<T, Value>, always?: Value): AttributeField<T> => {
    const setter = setterOf(name);
    return {
      index,
      read: (stream, into) => put(into as object, name, setter, kind.read(stream)),
      write(writer, from) {
        const value = (from[name] as Value | null | undefined) ?? always;
        if (value !== undefined) kind.write(writer, index, value);
      },
    };
  };

export const flag = attribute<boolean>({
  read: (stream) => stream.GetUChar() === 1,
  write: (writer, index, value) => writer._WriteBool1(index, value),
});
export const byte = attribute<number>({
  read: (stream) => stream.GetUChar(),
  write: (writer, index, value) => writer._WriteUChar1(index, value),
});
export const int32 = attribute<number>({
  read: (stream) => stream.GetLong(),
  write: (writer, index, value) => writer._WriteInt1(index, value),
});
/** A number that files have without a sign. */
export const uint32 = attribute<number>({
  read: (stream) => stream.GetULong(),
  write: (writer, index, value) => writer._WriteInt1(index, value),
});
export const text = attribute<string>({
  read: (stream) => stream.GetString2(),
  write: (writer, index, value) => writer._WriteString1(index, value),
});
export const double = attribute<number>({
  read: (stream) => stream.GetDouble(),
  write: (writer, index, value) => writer._WriteDoubleReal2(index, value),
});
/** A number that is stored as so many times itself. */
export const scaled = (factor: number) =>
  attribute<number>({
    read: (stream) => stream.GetLong() / factor,
    write: (writer, index, value) => writer._WriteInt4(index, value, factor),
  });
/** Millimetres in the model. */
export const emu = scaled(36_000);

export const keptAttributeOf = (from: object, index: number): Uint8Array | undefined =>
  keptOf(from).find(({ item }) => item === keptUnder(index))?.bytes;

/** A value that the model has no place for: it goes back as it came. */
export const kept = <T extends object>(kind: 'flag' | 'byte' | 'int32' | 'text', index: number): AttributeField<T> => ({
  index,
  read(stream, into) {
    const start = stream.cur;
    if (kind === 'text') stream.GetString2();
    else stream.Skip2(kind === 'int32' ? 4 : 1);
    keepItem(into, keptUnder(index), stream.data.slice(start, stream.cur));
  },
  write(writer, from) {
    const bytes = keptAttributeOf(from, index);
    if (!bytes) return;
    writer.WriteUChar(index);
    writer.WriteBuffer(bytes);
  },
});

/** A number that stands for something else in the model. Nothing is written for undefined. */
export const number = <T>(
  kind: 'byte' | 'long',
  index: number,
  take: (into: T, value: number) => void,
  give: (from: T) => number | undefined,
): AttributeField<T> => ({
  index,
  read: (stream, into) => take(into, readNumber(kind, stream)),
  write(writer, from) {
    const value = give(from);
    if (kind === 'byte') writer._WriteUChar2(index, value);
    else writer._WriteInt2(index, value);
  },
});
const readNumber = (kind: 'byte' | 'long', stream: FileStream): number =>
  kind === 'byte' ? stream.GetUChar() : stream.GetLong();

/** A number of which the model knows fewer: the file's own goes back while the model's is the one that it stood for. */
export const fewer = <T extends object>(
  kind: 'byte' | 'long',
  index: number,
  create: () => T,
  take: (into: T, value: number) => void,
  give: (from: T) => number | undefined,
): AttributeField<T> => {
  const field = number(kind, index, take, give);
  const own = kept<T>(kind === 'byte' ? 'byte' : 'int32', index);
  return {
    index,
    read(stream, into) {
      const start = stream.cur;
      const value = readNumber(kind, stream);
      take(into, value);
      if (give(into) === value) return;
      stream.Seek2(start);
      own.read(stream, into);
    },
    write(writer, from) {
      const bytes = keptAttributeOf(from, index);
      const before = bytes && create();
      if (before) take(before, readNumber(kind, new FileStream(bytes)));
      (before && give(before) === give(from) ? own : field).write(writer, from);
    },
  };
};

// Children

/** A child record that holds the value of a field. It is written where the field is set, or always, then maybe empty. */
export const child = <T, Value>(
  type: number,
  name: NamesOf<T, Value>,
  form: RecordForm<Value>,
  isAlways = false,
): ChildField<T> => {
  const setter = setterOf(name);
  return {
    types: [type],
    read(reader, into) {
      const value = form.read(reader);
      if (value !== null) put(into as object, name, setter, value);
    },
    write(writer, from) {
      const value = from[name] as Value | null | undefined;
      const isSet = value !== null && value !== undefined;
      if (!isSet && !isAlways) return;
      writer.StartRecord(type);
      if (isSet) form.write(writer, value);
      writer.EndRecord();
    },
  };
};

/** Child records of one type, each an item of a list. */
export const items = <T, Value>(
  type: number,
  form: RecordForm<Value>,
  listOf: (owner: T) => Iterable<Value>,
  add: (owner: T, value: Value) => void,
): ChildField<T> => ({
  types: [type],
  read(reader, into) {
    const value = form.read(reader);
    if (value !== null) add(into, value);
  },
  write(writer, from) {
    for (const value of listOf(from)) writer.WriteRecord1(type, value, () => form.write(writer, value));
  },
});

/** The number of values, then a record for each. */
export const arrayOf = <Value>(form: RecordForm<Value>, element = 0): RecordForm<Value[]> => ({
  read(reader) {
    const { stream } = reader;
    const end = recordEnd(stream);
    const values: Value[] = [];
    for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
      stream.Skip2(1);
      const value = form.read(reader);
      if (value !== null) values.push(value);
    }
    stream.Seek2(end);
    return values;
  },
  write(writer, values) {
    writer.WriteULong(values.length);
    for (const value of values) writer.WriteRecord1(element, value, () => form.write(writer, value));
  },
});

/** A record around another one, which is all that it holds: the place tells what that is, not its type. */
export const within = <Value>(type: number, form: RecordForm<Value>): RecordForm<Value> => ({
  read(reader) {
    const { stream } = reader;
    const end = recordEnd(stream);
    if (stream.cur >= end) return null;
    stream.Skip2(1);
    const value = form.read(reader);
    stream.Seek2(end);
    return value;
  },
  write: (writer, value) => writer.WriteRecord1(type, value, () => form.write(writer, value)),
});

/** A record whose object is another one than that of the model. */
export const converted = <Stored, Value>(
  form: RecordForm<Stored>,
  fromStored: (stored: Stored, reader: BinaryPPTYLoader) => Value | null,
  toStored: (value: Value, writer: CBinaryFileWriter) => Stored,
): RecordForm<Value> => ({
  read(reader) {
    const stored = form.read(reader);
    return stored === null ? null : fromStored(stored, reader);
  },
  write: (writer, value) => form.write(writer, toStored(value, writer)),
});

/** One of several kinds of records, of which the type tells the kind. */
export const oneOf = <Value>(
  forms: Readonly<Record<number, RecordForm<Value>>>,
  typeOf: (value: Value) => number,
): RecordForm<Value> => ({
  read(reader) {
    const end = recordEnd(reader.stream);
    let value: Value | null = null;
    readChildRecords(reader, end, (type) => {
      const form = forms[type];
      if (form) value = form.read(reader);
      return form !== undefined;
    });
    return value;
  },
  write(writer, value) {
    const type = typeOf(value);
    const form = forms[type];
    if (form) writer.WriteRecord1(type, value, () => form.write(writer, value));
  },
});

/** An object that reads and writes itself. */
interface SelfWritten {
  fromPPTY(reader: BinaryPPTYLoader): void;
  toPPTY(writer: CBinaryFileWriter): void;
}
export const selfWritten = <Value extends SelfWritten>(create: () => Value): RecordForm<Value> => ({
  read(reader) {
    const value = create();
    value.fromPPTY(reader);
    return value;
  },
  write: (writer, value) => value.toPPTY(writer),
});

/** A record of which only its being there counts. */
export const mark = <Value>(create: () => Value): RecordForm<Value> => ({
  read(reader) {
    reader.stream.SkipRecord();
    return create();
  },
  write() {},
});
