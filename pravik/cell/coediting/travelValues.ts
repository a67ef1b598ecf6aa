/*
 * Turns objects of a workbook into bytes and back, mostly with the readers and writers of the file
 * format. Loading the module registers seven classes as history values, so it has to be loaded
 * before such values are written or read. The exported functions do the same for single fields,
 * formats, table styles and external references. There the array is the whole item list, and its
 * length tells the reader where to stop.
 */
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { ClrScheme, clrScheme } from '../../common/format/theme/ClrScheme.ts';
import { FontScheme } from '../../common/format/theme/FontScheme.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import type { ItemField, ItemInput, ItemList, ItemOutput } from '../../word/binary/ItemList.ts';
import { CellBase } from '../base/CellBase.ts';
import { externalReferences } from '../binary/externalItems.ts';
import { metadataItems } from '../binary/metadataItems.ts';
import { readDxf, writeDxf } from '../binary/StyleTable.ts';
import { filterItems } from '../binary/tableItems.ts';
import { readTableStyle, writeTableStyle } from '../binary/tableStyleItems.ts';
import { type HistoryValue, readValue, registerHistoryValue, writeValue } from '../history/historyValues.ts';
import { CMetadata } from '../metadata/CMetadata.ts';
import { CSheetProtection } from '../protection/CSheetProtection.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import type { CTableStyle } from '../tables/CTableStyle.ts';
import { CWorkbookProtection, type Workbook } from '../workbook/Workbook.ts';

// What changes of workbooks hold besides cells and their formats travels as files have it.

const output = (memory: CMemory): ItemOutput => ({ memory, params: new DocSaveParams() });
/**
 * Each call makes a result of its own, so reading one value leaves nothing behind for the next.
 */
const input = (stream: FT_Stream2): ItemInput => ({ stream, result: new DocReadResult() });

/** Records that a list of items tells. */
const listed = <T extends object>(Class: new () => T, list: ItemList<T>): HistoryValue<T> => ({
  Class,
  write: (writer, value) => void writer.WriteWithLen(null, () => list.write(output(writer), value)),
  // The length that WriteWithLen has put in front must be taken off first: it tells the list how
  // far it may read.
  read: (reader) => list.read(input(reader), reader.GetLong(), new Class()),
});

/** Records of plain fields. */
const plain = <T extends object>(Class: new () => T): HistoryValue<T> => ({
  Class,
  // The spread makes an object without the class, with just the value's own fields.
  write: (writer, value) => writeValue(writer, { ...value }),
  // A field that the bytes don't hold keeps what the constructor gave it.
  read: (reader) => Object.assign(new Class(), readValue(reader)),
});

// Each class has a number of its own. Whoever exchanges such values has to use the same ones, so
// they can't be swapped or used twice.
registerHistoryValue(128, plain(CSheetProtection));
registerHistoryValue(129, plain(CWorkbookProtection));
registerHistoryValue(130, listed(AutoFilter, filterItems));
registerHistoryValue(131, listed(CMetadata, metadataItems));
registerHistoryValue<ClrScheme>(132, {
  Class: ClrScheme,
  // No length is put in front here, so the reader must take exactly what was written.
  write: (writer, value) => clrScheme.write(writer, value),
  read: (reader) => clrScheme.read(reader, {}),
});
registerHistoryValue<FontScheme>(133, {
  Class: FontScheme,
  write: (writer, value) => value.Write_ToBinary(writer),
  read(reader) {
    const scheme = new FontScheme();
    scheme.Read_FromBinary(reader);
    return scheme;
  },
});
registerHistoryValue<CellBase>(134, {
  Class: CellBase,
  write(writer, { row, col }) {
    writer.WriteLong(row);
    writer.WriteLong(col);
  },
  // Arguments are evaluated from left to right, so the row is read first, as it was written first.
  read: (reader) => new CellBase(reader.GetLong(), reader.GetLong()),
});

/** One item of a file, with what it holds of an object. */
export function bytesOfField<T>(field: ItemField<T>, from: T): Uint8Array {
  const memory = new CMemory();
  field.write(output(memory), items, from);
  return memory.GetDataUint8();
}

/**
 * Counterpart of bytesOfField. It fills the object it is given, and items that don't belong to the
 * field change nothing in it.
 */
export function readField<T>(field: ItemField<T>, bytes: Uint8Array, into: T): void {
  const own = input(new FT_Stream2(bytes));
  items.read(own.stream, bytes.length, (item, size) => {
    if (field.items.includes(item)) field.read(own, into, item, size);
  });
}

/** The formats that rules and tables name by their places. */
export function bytesOfDxf(dxf: CellXfs): Uint8Array {
  const memory = new CMemory();
  writeDxf(output(memory), dxf);
  return memory.GetDataUint8();
}
export const dxfOf = (bytes: Uint8Array): CellXfs => readDxf(input(new FT_Stream2(bytes)), bytes.length);

/** The styles that tables have brought along name such formats. */
export function bytesOfTableStyle(style: CTableStyle, workbook: Workbook): Uint8Array {
  const memory = new CMemory();
  writeTableStyle(output(memory), style, workbook);
  return memory.GetDataUint8();
}
/**
 * The style names its formats by their places, so the list must have the order that those places
 * count in.
 */
export const tableStyleOf = (bytes: Uint8Array, formats: readonly CellXfs[]): CTableStyle =>
  readTableStyle(input(new FT_Stream2(bytes)), bytes.length, formats);

export type Links = Pick<Workbook, 'externalReferences'>;
/**
 * The cast is enough because the field is given an object with nothing but the references.
 */
export const bytesOfLinks = (links: Links): Uint8Array => bytesOfField(externalReferences, links as Workbook);
export function linksOf(bytes: Uint8Array): Links['externalReferences'] {
  // Reading goes into an empty holder and touches no workbook. Bytes without references give an
  // empty list.
  const links: Links = { externalReferences: [] };
  readField(externalReferences, bytes, links as Workbook);
  return links.externalReferences;
}
