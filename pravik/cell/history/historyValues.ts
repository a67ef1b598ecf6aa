import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { Range } from '../base/Range.ts';
import { CCellValue } from '../sheet/CCellValue.ts';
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

/** Append, never reorder: a kind's number is its place. Kinds of code elsewhere come with numbers of their own. */
const valueClasses = new Map<number, new () => WrittenValue>(
  [Font, Fill, Border, Num, Align, CellXfs, CCellValue, CMultiTextElem].map((Class, place) => [16 + place, Class]),
);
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
].map((Class, place) => [64 + place, Class]);

/** Lets values of a class travel. The numbers from 128 on are for records of tables, rules, pages and drawings. */
export function registerHistoryValue(kind: number, Class: new () => WrittenValue): void {
  const known = valueClasses.get(kind);
  if (known && known !== Class) throw new Error(`The number ${kind} names ${known.name} already`);
  valueClasses.set(kind, Class);
}

const Kind = { absent: 0, no: 1, yes: 2, number: 3, text: 4, list: 5, range: 6, rgb: 7, theme: 8, record: 9 } as const;

export function writeValue(writer: CMemory, value: unknown): void {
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
    const values = Object.values(value);
    writer.WriteByte(values.length);
    for (const item of values) writeValue(writer, item);
    return;
  }
  for (const [kind, Class] of valueClasses) {
    if (value.constructor !== Class) continue;
    writer.WriteByte(kind);
    (value as WrittenValue).Write_ToBinary2(writer);
    return;
  }
  // Objects of the open document, such as a removed sheet, stay here.
  if (typeof value !== 'object' || value.constructor !== Object) {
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
      return new Range(c1, r1, c2, r2);
    }
    case Kind.rgb: {
      const color = new RgbColor();
      color.Read_FromBinary2(reader);
      return color;
    }
    case Kind.theme:
      return new ThemeColor().Read_FromBinary2AndReplace(reader);
    case Kind.record: {
      const record: Record<string, unknown> = {};
      for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--)
        record[reader.GetString2()] = readValue(reader);
      return record;
    }
  }
  const DataRecord = dataClasses.find(([number]) => number === kind)?.[1];
  if (DataRecord) return new DataRecord(...readList(reader, reader.GetUChar()));
  const Class = valueClasses.get(kind);
  if (!Class) throw new Error(`Nobody knows history values of kind ${kind}`);
  const value = new Class();
  value.Read_FromBinary2(reader);
  return value;
}

function readList(reader: FT_Stream2, count: number): unknown[] {
  const items: unknown[] = [];
  while (items.length < count && reader.cur < reader.size) items.push(readValue(reader));
  return items;
}
