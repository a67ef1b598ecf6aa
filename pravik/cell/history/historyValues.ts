/*
 * Turns the values inside history items into bytes and back, so that a change made in one editor
 * can be replayed in another. writeValue puts one byte for the kind first and then the content,
 * calling itself for what lists, records and data classes hold; readValue takes that byte and
 * picks the matching way back. Both sides must agree on the numbers and on the order of the parts,
 * since the stream holds no names of classes. Classes of other code join through
 * registerHistoryValue, which has to run before their values are written or read.
 */
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { Range } from '../base/Range.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import { Hyperlink } from '../sheet/links/Hyperlink.ts';
import { CMultiTextElem } from '../strings/CMultiTextElem.ts';
import { Align } from '../styles/Align.ts';
import { Border } from '../styles/Border.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { RgbColor, ThemeColor } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';
import { Num } from '../styles/Num.ts';
import * as data from './UndoRedoData.ts';

// Items of the history travel to co-authors. Their values are of many kinds: each stands behind the number of its kind.

interface WrittenValue {
  Write_ToBinary2(writer: CMemory): void;
  Read_FromBinary2(reader: FT_Stream2): void;
}
// biome-ignore lint/suspicious/noExplicitAny: data records are made from the values in their order
type DataClass = new (...values: any[]) => object;

/** How the values of a class travel. */
export interface HistoryValue<T extends object> {
  /**
   * writeValue compares this exactly with the constructor of a value, so an object of a subclass
   * needs a form of its own.
   */
  readonly Class: new (...from: never[]) => T;
  write(writer: CMemory, value: T): void;
  read(reader: FT_Stream2): T;
}

/** For classes whose objects write and read themselves. */
export const ownForm = <T extends WrittenValue>(Class: new () => T): HistoryValue<T> => ({
  Class,
  write: (writer, value) => value.Write_ToBinary2(writer),
  read(reader) {
    const value = new Class();
    value.Read_FromBinary2(reader);
    return value;
  },
});

/** Append, never reorder: a kind's number is its place. Kinds of code elsewhere come with numbers of their own. */
const valueForms = new Map<number, HistoryValue<never>>(
  [Font, Fill, Border, Num, Align, CellXfs, CCellValue, CMultiTextElem, Hyperlink].map((Class, place) => [
    16 + place,
    ownForm(Class as new () => WrittenValue) as HistoryValue<never>,
  ]),
);
/**
 * Numbers start at 64: UndoRedoData_BBox, at place 5, travels as 69. This list, too, may only grow
 * at its end.
 */
const dataClasses: readonly (readonly [number, DataClass])[] = [
  data.UndoRedoData_FromTo,
  data.UndoRedoData_IndexSimpleProp,
  data.UndoRedoData_CellSimpleData,
  data.UndoRedoData_CellValueData,
  data.UndoRedoData_CellData,
  data.UndoRedoData_BBox,
  data.UndoRedoData_Layout,
  data.UndoRedoData_SheetAdd,
  data.UndoRedoData_SheetRemove,
  data.UndoRedoData_SingleProperty,
  data.UndoRedoData_ClrScheme,
  data.UndoRedoData_ArrayFormula,
  data.UndoRedoData_SortState,
  data.UndoRedoData_ShiftCells,
  data.UndoRedoData_SortCells,
  data.UndoRedoData_GrownRows,
].map((Class, place) => [64 + place, Class]);

/** Lets values of a class travel. The numbers from 128 on are for those that cells do not have. */
export function registerHistoryValue<T extends object>(kind: number, form: HistoryValue<T>): void {
  // The kind goes out as one byte, and readValue looks at Kind and dataClasses before this map, so
  // a number has to fit a byte and stay clear of theirs as well.
  if (valueForms.has(kind)) throw new Error(`The number ${kind} is taken`);
  valueForms.set(kind, form as unknown as HistoryValue<never>);
}

const Kind = {
  absent: 0,
  no: 1,
  yes: 2,
  number: 3,
  text: 4,
  list: 5,
  range: 6,
  rgb: 7,
  theme: 8,
  record: 9,
  bytes: 10,
} as const;

export function writeValue(writer: CMemory, value: unknown): void {
  // The stream does not tell undefined from null: both come back as null. Inside lists and data
  // classes the entry still takes its place, so the later ones do not shift.
  if (value === null || value === undefined) {
    writer.WriteByte(Kind.absent);
    return;
  }
  if (typeof value === 'boolean') {
    writer.WriteByte(value ? Kind.yes : Kind.no);
    return;
  }
  if (typeof value === 'number') {
    writer.WriteByte(Kind.number);
    writer.WriteDouble2(value);
    return;
  }
  if (typeof value === 'string') {
    writer.WriteByte(Kind.text);
    writer.WriteString2(value);
    return;
  }
  if (Array.isArray(value)) {
    writer.WriteByte(Kind.list);
    writer.WriteLong(value.length);
    for (const item of value) writeValue(writer, item);
    return;
  }
  if (value instanceof Range) {
    writer.WriteByte(Kind.range);
    for (const bound of [value.r1, value.c1, value.r2, value.c2]) writer.WriteLong(bound);
    return;
  }
  if (value instanceof RgbColor || value instanceof ThemeColor) {
    writer.WriteByte(value instanceof RgbColor ? Kind.rgb : Kind.theme);
    value.Write_ToBinary2(writer);
    return;
  }
  for (const [kind, Class] of dataClasses) {
    if (value.constructor !== Class) continue;
    writer.WriteByte(kind);
    // Fields come in the order in which the constructor sets them, which for these classes is the
    // order of its parameters, and readValue passes them back in that order. A field added
    // anywhere but last would shift the places after it. UndoRedoData_FromTo gives the count 2,
    // then from, then to.
    const values = Object.values(value);
    writer.WriteByte(values.length);
    for (const item of values) writeValue(writer, item);
    return;
  }
  if (value instanceof Uint8Array) {
    writer.WriteByte(Kind.bytes);
    writer.WriteLong(value.length);
    writer.WriteBuffer(value);
    return;
  }
  for (const [kind, form] of valueForms) {
    if (value.constructor !== form.Class) continue;
    writer.WriteByte(kind);
    form.write(writer, value as never);
    return;
  }
  // Objects of the open document, such as a removed sheet, stay here.
  if (typeof value !== 'object' || value.constructor !== Object) {
    // The reader gets null in this place, so what follows in the item can still be read.
    writer.WriteByte(Kind.absent);
    return;
  }
  writer.WriteByte(Kind.record);
  const entries = Object.entries(value);
  writer.WriteLong(entries.length);
  for (const [name, item] of entries) {
    writer.WriteString2(name);
    writeValue(writer, item);
  }
}

export function readValue(reader: FT_Stream2): unknown {
  const kind = reader.GetUChar();
  switch (kind) {
    case Kind.absent:
      return null;
    case Kind.no:
    case Kind.yes:
      return kind === Kind.yes;
    case Kind.number:
      return reader.GetDoubleLE();
    case Kind.text:
      return reader.GetString2();
    case Kind.list:
      return readList(reader, reader.GetLong());
    case Kind.range: {
      const [r1, c1, r2, c2] = [reader.GetLong(), reader.GetLong(), reader.GetLong(), reader.GetLong()];
      // The constructor takes columns first, while the stream holds rows first: 2, 0, 5, 3 becomes
      // new Range(0, 2, 3, 5).
      return new Range(c1, r1, c2, r2);
    }
    case Kind.rgb: {
      const color = new RgbColor();
      color.Read_FromBinary2(reader);
      return color;
    }
    case Kind.theme:
      return new ThemeColor().Read_FromBinary2AndReplace(reader);
    case Kind.bytes: {
      const size = reader.GetLong();
      const bytes = reader.data.slice(reader.cur, reader.cur + size);
      // slice leaves the cursor where it was, so it has to be moved past the bytes.
      reader.Skip2(size);
      return bytes;
    }
    case Kind.record: {
      const record: Record<string, unknown> = {};
      // The name is read before the value, as JavaScript works out the key of an assignment first.
      // The end of the stream also ends the loop, whatever the count says.
      for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--)
        record[reader.GetString2()] = readValue(reader);
      return record;
    }
  }
  const DataRecord = dataClasses.find(([number]) => number === kind)?.[1];
  // A null from the stream reaches the constructor as null and does not bring in a parameter's
  // default.
  if (DataRecord) return new DataRecord(...readList(reader, reader.GetUChar()));
  const form = valueForms.get(kind);
  // Without a form the length of the value is unknown, so nothing after it could be read either.
  if (!form) throw new Error(`Nobody knows history values of kind ${kind}`);
  return form.read(reader);
}

/**
 * Gives fewer items than count when the stream ends early.
 */
function readList(reader: FT_Stream2, count: number): unknown[] {
  const items: unknown[] = [];
  while (items.length < count && reader.cur < reader.size) items.push(readValue(reader));
  return items;
}
