/*
 * Turns the stored bytes of slicers, slicer caches, timelines and timeline caches into objects and
 * back. Each exported reader lets entriesIn cut the bytes into the values of one kind of entry;
 * slicer values then pass through readDrawn and a DrawingRecord, timeline values through
 * readRecord and an ItemList. The writers go the other way: writeList frames the entries, and
 * writeDrawn or writeItems fills them. The record and list constants pair a code with a field name
 * for both directions, so a change to one of them changes reading and writing together.
 */
import {
  SlicerCacheAttribute as Cache,
  SlicerCacheChild as CacheChild,
  c_oSer_TimelineCachePivotTable,
  c_oSer_TimelinePivotFilter,
  c_oSer_TimelineRange,
  SlicerItemAttribute as Item,
  SlicerCachePivotTable as Link,
  SlicerAttribute as Slicer,
  c_oSer_TimelineState as State,
  SlicerTableAttribute as Table,
  SlicerTabularAttribute as Tabular,
  c_oSer_TimelineCache as TimelineCache,
  c_oSer_Timeline as View,
} from '../../common/base/codes/binary/spreadsheetPivots.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FileStream, FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import {
  byte,
  child,
  DrawingRecord,
  emu,
  flag,
  int32,
  items as list,
  mark,
  type RecordForm,
  text,
} from '../../common/shapes/binary/DrawingRecord.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import {
  flag as flagItem,
  type ItemField,
  ItemList,
  inner,
  long as longItem,
  text as textItem,
} from '../../word/binary/ItemList.ts';
import {
  CT_slicer,
  CT_slicerCacheDefinition,
  FilteredPivot,
  SlicerItem,
  TableSlicerData,
  TabularSlicerData,
} from '../slicers/slicerRecords.ts';
import {
  CTimeline,
  CTimelineCacheDefinition,
  CTimelinePivotFilter,
  CTimelineRange,
  CTimelineState,
} from '../slicers/timelineRecords.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { readRecord } from './recordBytes.ts';
import { filterItems } from './tableItems.ts';

// Slicers are records of drawings, timelines are lists of items. What no record here names goes back as it came.

const pivotTable = new DrawingRecord<FilteredPivot>(
  () => new FilteredPivot(),
  [int32(Link.TabId, 'tabId'), text(Link.Name, 'name')],
);
const slicerItem = new DrawingRecord<SlicerItem>(
  () => new SlicerItem(),
  [int32(Item.X, 'x'), flag(Item.S, 's'), flag(Item.Nd, 'nd')],
);
/**
 * The items are children, not fields: one function hands over the list to write, the other pushes
 * an item that was read. Pushing keeps them in the order in which they stand in the bytes.
 */
const tabular = new DrawingRecord<TabularSlicerData>(
  () => new TabularSlicerData(),
  [
    int32(Tabular.PivotCacheId, 'pivotCacheId'),
    byte(Tabular.SortOrder, 'sortOrder'),
    flag(Tabular.CustomListSort, 'customListSort'),
    flag(Tabular.ShowMissing, 'showMissing'),
    byte(Tabular.CrossFilter, 'crossFilter'),
  ],
  [
    list(
      0,
      slicerItem,
      (data) => data.items,
      (data, item) => void data.items.push(item),
    ),
  ],
);
/**
 * Unlike the tabular form, this one has no children and no showMissing; it points at its source by
 * tableId and column.
 */
const ofTable = new DrawingRecord<TableSlicerData>(
  () => new TableSlicerData(),
  [
    int32(Table.TableId, 'tableId'),
    int32(Table.Column, 'column'),
    byte(Table.SortOrder, 'sortOrder'),
    flag(Table.CustomListSort, 'customListSort'),
    byte(Table.CrossFilter, 'crossFilter'),
  ],
);
/**
 * Pivot tables may repeat and are pushed one by one, while the other children fill one field each.
 * No fields are listed for hideItemsWithNoData, so all that is kept of it is an empty object that
 * stands for its presence.
 */
const slicerCache = new DrawingRecord<CT_slicerCacheDefinition>(
  () => new CT_slicerCacheDefinition(),
  [text(Cache.Name, 'name'), text(Cache.SourceName, 'sourceName'), text(Cache.Uid, 'uid')],
  [
    list(
      CacheChild.PivotTable,
      pivotTable,
      (cache) => cache.pivotTables,
      (cache, table) => void cache.pivotTables.push(table),
    ),
    child(CacheChild.Tabular, 'tabular', tabular),
    child(CacheChild.Table, 'table', ofTable),
    child(
      CacheChild.HideItemsWithNoData,
      'hideItemsWithNoData',
      mark(() => ({})),
    ),
  ],
);
/**
 * The cache is held as text and is not resolved to a cache object here. The row height goes
 * through emu, where the other numbers go through int32.
 */
const slicer = new DrawingRecord<CT_slicer>(
  () => new CT_slicer(),
  [
    text(Slicer.Name, 'name'),
    text(Slicer.Uid, 'uid'),
    text(Slicer.Cache, 'cache'),
    text(Slicer.Caption, 'caption'),
    int32(Slicer.StartItem, 'startItem'),
    int32(Slicer.ColumnCount, 'columnCount'),
    flag(Slicer.ShowCaption, 'showCaption'),
    int32(Slicer.Level, 'level'),
    text(Slicer.Style, 'style'),
    flag(Slicer.LockedPosition, 'lockedPosition'),
    emu(Slicer.RowHeight, 'rowHeight'),
  ],
);
/**
 * Only a holder for the one record that wraps the slicers: readSlicers unwraps it and writeSlicers
 * builds it, so callers deal in plain arrays.
 */
class SlicerList {
  slicers: CT_slicer[] = [];
}
/**
 * The holder has no fields of its own, hence the null; the slicers are its children.
 */
const slicerList = new DrawingRecord<SlicerList>(() => new SlicerList(), null, [
  list(
    0,
    slicer,
    ({ slicers }) => slicers,
    (own, one) => void own.slicers.push(one),
  ),
]);

/**
 * Framed as properties, while the list that holds it is framed as items. The framing is part of
 * the stored form, so changing it here would make existing bytes unreadable.
 */
const range = new ItemList<CTimelineRange>(properties, [
  textItem(c_oSer_TimelineRange.StartDate, 'startDate'),
  textItem(c_oSer_TimelineRange.EndDate, 'endDate'),
]);
/**
 * Selection and bounds share one description, but each gets a CTimelineRange of its own, so
 * changing one does not move the other.
 */
const state = new ItemList<CTimelineState>(items, [
  textItem(State.Name, 'name'),
  flagItem(State.FilterState, 'singleRangeFilterState'),
  longItem(State.PivotCacheId, 'pivotCacheId'),
  longItem(State.MinimalRefreshVersion, 'minimalRefreshVersion'),
  longItem(State.LastRefreshVersion, 'lastRefreshVersion'),
  textItem(State.FilterType, 'filterType'),
  inner<CTimelineState, CTimelineRange>(State.Selection, 'selection', range, () => new CTimelineRange()),
  inner<CTimelineState, CTimelineRange>(State.Bounds, 'bounds', range, () => new CTimelineRange()),
]);
/**
 * The filter inside is described by the list that tables use as well, so a change to filterItems
 * also changes what timelines read and write.
 */
const pivotFilter = new ItemList<CTimelinePivotFilter>(items, [
  textItem(c_oSer_TimelinePivotFilter.Name, 'name'),
  textItem(c_oSer_TimelinePivotFilter.Description, 'description'),
  flagItem(c_oSer_TimelinePivotFilter.UseWholeDay, 'useWholeDay'),
  longItem(c_oSer_TimelinePivotFilter.Id, 'id'),
  longItem(c_oSer_TimelinePivotFilter.Fld, 'fld'),
  inner<CTimelinePivotFilter, AutoFilter>(
    c_oSer_TimelinePivotFilter.AutoFilter,
    'autoFilter',
    filterItems,
    () => new AutoFilter(),
  ),
]);
const timelinePivot = new ItemList<FilteredPivot>(properties, [
  textItem(c_oSer_TimelineCachePivotTable.Name, 'name'),
  longItem(c_oSer_TimelineCachePivotTable.TabId, 'tabId'),
]);
/**
 * Written by hand because the pivot tables stand two levels deep: one PivotTables item holds a
 * PivotTable item for each of them. Two pivot tables thus give one outer item with two inner ones.
 */
const timelinePivots: ItemField<CTimelineCacheDefinition> = {
  items: [TimelineCache.PivotTables],
  read(input, into, _item, length) {
    const found: FilteredPivot[] = [];
    items.read(input.stream, length, (item, size) => {
      // Inner items of another kind are passed over here and are not collected.
      if (item === TimelineCache.PivotTable) found.push(timelinePivot.read(input, size, new FilteredPivot()));
    });
    // The list is replaced, not added to, so a second PivotTables item in the same cache would win
    // over the first.
    into.pivotTables = found;
  },
  write(out, framing, { pivotTables }) {
    // Without pivot tables not even the outer item is written.
    if (pivotTables.length === 0) return;
    const opened = framing.open(out.memory, TimelineCache.PivotTables);
    for (const one of pivotTables) {
      // The outer item follows the framing of the list that owns this field, but the inner ones
      // are framed as items, because read walks them with items.read.
      const place = items.open(out.memory, TimelineCache.PivotTable);
      timelinePivot.write(out, one);
      // Each inner item has to be closed before the next one opens, and the outer one after them
      // all.
      closeItem(out.memory, place);
    }
    closeItem(out.memory, opened);
  },
};
const timelineCache = new ItemList<CTimelineCacheDefinition>(items, [
  textItem(TimelineCache.Name, 'name'),
  textItem(TimelineCache.SourceName, 'sourceName'),
  textItem(TimelineCache.Uid, 'uid'),
  timelinePivots,
  inner<CTimelineCacheDefinition, CTimelinePivotFilter>(
    TimelineCache.PivotFilter,
    'pivotFilter',
    pivotFilter,
    () => new CTimelinePivotFilter(),
  ),
  inner<CTimelineCacheDefinition, CTimelineState>(TimelineCache.State, 'state', state, () => new CTimelineState()),
]);
const timeline = new ItemList<CTimeline>(items, [
  textItem(View.Name, 'name'),
  textItem(View.Cache, 'cache'),
  textItem(View.Caption, 'caption'),
  textItem(View.ScrollPosition, 'scrollPosition'),
  textItem(View.Uid, 'uid'),
  longItem(View.Level, 'level'),
  longItem(View.SelectionLevel, 'selectionLevel'),
  flagItem(View.ShowHeader, 'showHeader'),
  flagItem(View.ShowHorizontalScrollbar, 'showHorizontalScrollbar'),
  flagItem(View.ShowSelectionLabel, 'showSelectionLabel'),
  flagItem(View.ShowTimeLevel, 'showTimeLevel'),
  textItem(View.Style, 'style'),
]);

/** The values of a list's entries, each by itself. */
function entriesIn(bytes: Uint8Array, entry: number): Uint8Array[] {
  const found: Uint8Array[] = [];
  const stream = new FT_Stream2(bytes);
  // The callback leaves the stream where it is, so stepping to the next entry is up to items.read
  // and the length it has found.
  items.read(stream, bytes.length, (item, length) => {
    // While the callback runs, stream.cur is the start of the value: 10 bytes at place 5 become
    // subarray(5, 15). A subarray shares its memory with bytes, so changing the source later would
    // change the entries too.
    if (item === entry) found.push(bytes.subarray(stream.cur, stream.cur + length));
  });
  return found;
}
function writeList<Entry>(
  entry: number,
  entries: readonly Entry[],
  write: (memory: CMemory, entry: Entry) => void,
): Uint8Array {
  const memory = new CMemory();
  // Entries keep the order of the array. An empty array opens no item at all.
  for (const one of entries) {
    const opened = items.open(memory, entry);
    // The write callback must only append to this memory, since the item opened above is still
    // waiting to be closed.
    write(memory, one);
    closeItem(memory, opened);
  }
  return memory.GetDataUint8();
}

/** A record of drawings as the value of an item: its type comes first. */
export function readDrawn<Value>(form: RecordForm<Value>, bytes: Uint8Array): Value | null {
  const reader = new BinaryPPTYLoader();
  reader.stream = new FileStream(bytes);
  // Passes over the type byte that writeDrawn puts in front. Its value is not checked, so the
  // caller must know from the kind of entry which form fits.
  reader.stream.Skip2(1);
  return form.read(reader);
}
function writeDrawn<Value>(memory: CMemory, form: RecordForm<Value>, value: Value): void {
  // The record is built in a writer of its own and then appended as a block to the item that the
  // caller has open.
  const writer = new CBinaryFileWriter();
  writer.WriteRecord1(0, value, () => form.write(writer, value));
  memory.WriteBuffer(writer.GetDataUint8());
}

/**
 * A record that reads as null is dropped, since flatMap adds nothing for an empty array: three
 * entries of which one is null give two caches.
 */
export const readSlicerCaches = (bytes: Uint8Array): CT_slicerCacheDefinition[] =>
  entriesIn(bytes, BookItem.SlicerCache).flatMap((one) => readDrawn(slicerCache, one) ?? []);
export const writeSlicerCaches = (caches: readonly CT_slicerCacheDefinition[]): Uint8Array =>
  writeList(BookItem.SlicerCache, caches, (memory, cache) => writeDrawn(memory, slicerCache, cache));

/**
 * Slicers from several entries are joined in order. Entries with two and one slicers are read as
 * three, and writeSlicers then puts all three into a single entry.
 */
export const readSlicers = (bytes: Uint8Array): CT_slicer[] =>
  entriesIn(bytes, SheetItem.Slicer).flatMap((one) => readDrawn(slicerList, one)?.slicers ?? []);
/** All slicers of a sheet stand in one record. */
export const writeSlicers = (slicers: readonly CT_slicer[]): Uint8Array =>
  writeList(
    SheetItem.Slicer,
    slicers.length > 0 ? [Object.assign(new SlicerList(), { slicers: [...slicers] })] : [],
    (memory, own) => writeDrawn(memory, slicerList, own),
  );

/**
 * Adapts an ItemList to the callback that writeList expects. Each value gets fresh DocSaveParams,
 * so no saving state passes from one entry to the next.
 */
const writeItems =
  <T extends object>(form: ItemList<T>) =>
  (memory: CMemory, value: T): void =>
    form.write({ memory, params: new DocSaveParams() }, value);

/**
 * Each entry gives exactly one cache, read into a new object; there is no null to drop as there is
 * with slicer caches.
 */
export const readTimelineCaches = (bytes: Uint8Array): CTimelineCacheDefinition[] =>
  entriesIn(bytes, BookItem.TimelineCache).map((one) => readRecord(timelineCache, one, new CTimelineCacheDefinition()));
export const writeTimelineCaches = (caches: readonly CTimelineCacheDefinition[]): Uint8Array =>
  writeList(BookItem.TimelineCache, caches, writeItems(timelineCache));

/**
 * One entry stands for one timeline, in reading and in writing, whereas slicers share an entry.
 */
export const readTimelines = (bytes: Uint8Array): CTimeline[] =>
  entriesIn(bytes, SheetItem.Timelines).map((one) => readRecord(timeline, one, new CTimeline()));
export const writeTimelines = (timelines: readonly CTimeline[]): Uint8Array =>
  writeList(SheetItem.Timelines, timelines, writeItems(timeline));
