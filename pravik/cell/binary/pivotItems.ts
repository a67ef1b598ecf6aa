import { c_oSer_PivotTypes as Pivot } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import type { Range } from '../base/Range.ts';
import { CT_pivotTableDefinition } from '../pivots/CT_pivotTableDefinition.ts';
import { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';

// Pivot tables and what they are made from stay texts, and are read when somebody asks. One that nobody has changed goes back
// to the letter.

const utf8 = new TextDecoder();

/** A pivot table of a sheet. */
export class PivotRecord {
  private read: CT_pivotTableDefinition | null = null;
  private places: readonly Range[] | null = null;

  constructor(
    /** The number of the cache that it is made from. */
    readonly cacheId: number,
    readonly source: Uint8Array,
  ) {}

  /** The definition, which everybody shares: who changes one takes a copy. */
  get table(): CT_pivotTableDefinition {
    this.read ??= this.copy();
    return this.read;
  }
  /** The cells that the report fills, with the fields above it. */
  get ranges(): readonly Range[] {
    this.places ??= this.table.getReportRanges();
    return this.places;
  }
  copy(): CT_pivotTableDefinition {
    return new CT_pivotTableDefinition(utf8.decode(this.source));
  }
  /** The same with another definition, which nobody changes from here on. */
  with(table: CT_pivotTableDefinition): PivotRecord {
    const record = new PivotRecord(this.cacheId, new TextEncoder().encode(table.toXml()));
    record.read = table;
    return record;
  }
}

function eachEntry(list: Uint8Array, entry: number, action: (stream: FT_Stream2, length: number) => void): void {
  const stream = new FT_Stream2(list);
  items.read(stream, list.length, (item, length) => {
    if (item === entry) action(stream, length);
  });
}
const valueOfItem = (stream: FT_Stream2, length: number): Uint8Array =>
  stream.data.subarray(stream.cur, stream.cur + length);

// What is in a list that was written here is known, and may be long.
const writtenTables = new WeakMap<Uint8Array, readonly PivotRecord[]>();
const writtenCaches = new WeakMap<Uint8Array, readonly CT_PivotCacheDefinition[]>();

export function readPivotTables(list: Uint8Array): PivotRecord[] {
  const known = writtenTables.get(list);
  if (known) return [...known];
  const tables: PivotRecord[] = [];
  eachEntry(list, SheetItem.PivotTable, (stream, length) => {
    let cacheId = -1;
    let source: Uint8Array | null = null;
    items.read(stream, length, (item, size) => {
      if (item === Pivot.cacheId) cacheId = stream.GetLong();
      else if (item === Pivot.table) source = valueOfItem(stream, size);
    });
    if (source) tables.push(new PivotRecord(cacheId, source));
  });
  return tables;
}

function writeEntries<Entry>(list: readonly Entry[], entry: number, write: (memory: CMemory, one: Entry) => void) {
  const memory = new CMemory();
  for (const one of list) {
    const mark = items.open(memory, entry);
    write(memory, one);
    closeItem(memory, mark);
  }
  return memory.GetDataUint8();
}

export function writePivotTables(tables: readonly PivotRecord[]): Uint8Array {
  const list = writeEntries(tables, SheetItem.PivotTable, (memory, { cacheId, source }) => {
    items.long(memory, Pivot.cacheId, cacheId);
    items.bytes(memory, Pivot.table, source);
  });
  writtenTables.set(list, tables);
  return list;
}

export function readPivotCaches(list: Uint8Array): CT_PivotCacheDefinition[] {
  const known = writtenCaches.get(list);
  if (known) return [...known];
  const caches: CT_PivotCacheDefinition[] = [];
  eachEntry(list, BookItem.PivotCache, (stream, length) => {
    let id = 0;
    let source = new Uint8Array();
    let records: Uint8Array | null = null;
    items.read(stream, length, (item, size) => {
      if (item === Pivot.id) id = stream.GetLong();
      else if (item === Pivot.cache) source = valueOfItem(stream, size).slice();
      else if (item === Pivot.record) records = valueOfItem(stream, size);
    });
    caches.push(new CT_PivotCacheDefinition(id, source, records));
  });
  return caches;
}

export function writePivotCaches(caches: readonly CT_PivotCacheDefinition[]): Uint8Array {
  const list = writeEntries(caches, BookItem.PivotCache, (memory, { id, definition, records }) => {
    items.long(memory, Pivot.id, id);
    items.bytes(memory, Pivot.cache, definition);
    if (records) items.bytes(memory, Pivot.record, records);
  });
  writtenCaches.set(list, caches);
  return list;
}
