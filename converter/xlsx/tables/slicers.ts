/*
 * Converts slicers, timelines, their caches and the frames that place them on a sheet, between XML
 * and binary form. The slicer tables are built of Record, which takes attributes and children
 * apart, and the timeline tables of List, which takes them together. The pieces find each other by
 * name: a frame names a slicer or timeline, and that names its cache, which in turn says what is
 * filtered. All these names go through escapedText, and they have to stay alike on both sides, or
 * a name with an escaped character would no longer match.
 */
import { GraphicFrameChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import {
  SlicerCacheAttribute as Cache,
  SlicerCacheChild as CacheChild,
  c_oSer_Timeline,
  c_oSer_TimelineCachePivotTable,
  c_oSer_TimelinePivotFilter,
  c_oSer_TimelineRange,
  c_oSer_TimelineState,
  FramedSlicerAttribute,
  SlicerCachePivotTable,
  SlicerCrossFilter,
  SlicerItemAttribute,
  SlicerSortOrder,
  SlicerTableAttribute,
  SlicerTabularAttribute,
  SlicerAttribute as T,
  c_oSer_TimelineCache as TimelineCache,
} from '#pravik/common/base/codes/binary/spreadsheetPivots.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, mark } from '../../binary/List.ts';
import { Record, within } from '../../binary/Record.ts';
import { keptElements } from '../../package/source.ts';
import { choice, onOff, text, unsigned } from '../../xml/scalars.ts';
import { escapedText } from '../strings.ts';
import { attributesOf, bracket } from './fields.ts';
import { autoFilter } from './filters.ts';

// Slicers and timelines: buttons by which a person filters tables and pivot tables. What they filter is in a cache, which
// several of them can share.

const pivotTable = new Record([
  [SlicerCachePivotTable.TabId, 'tabId', unsigned],
  [SlicerCachePivotTable.Name, 'name', escapedText],
]);
const slicerItem = new Record([
  [SlicerItemAttribute.X, 'x', unsigned],
  [SlicerItemAttribute.S, 's', onOff],
  [SlicerItemAttribute.Nd, 'nd', onOff],
]);
/**
 * This and the next converter serve caches of pivot tables and of tables alike. The words have the
 * same codes in both, though the attributes that hold them are numbered by separate tables.
 */
const sortOrder = choice(SlicerSortOrder);
const crossFilter = choice(SlicerCrossFilter);
/**
 * For a slicer on a pivot table. The call of bracket names two elements, x14:items and x14:i, but
 * only one number: the stream has no number for the outer element.
 */
const tabular = new Record(
  [
    [SlicerTabularAttribute.PivotCacheId, 'pivotCacheId', unsigned],
    [SlicerTabularAttribute.SortOrder, 'sortOrder', sortOrder],
    [SlicerTabularAttribute.CustomListSort, 'customListSort', onOff],
    [SlicerTabularAttribute.ShowMissing, 'showMissing', onOff],
    [SlicerTabularAttribute.CrossFilter, 'crossFilter', crossFilter],
  ],
  [bracket('x14:items', 'x14:i', 0, slicerItem)],
);
/**
 * For a slicer on an ordinary table, which is found by the number of the table and of its column.
 * There is no list of items, unlike in the tabular form.
 */
const ofTable = new Record([
  [SlicerTableAttribute.TableId, 'tableId', unsigned],
  [SlicerTableAttribute.Column, 'column', unsigned],
  [SlicerTableAttribute.SortOrder, 'sortOrder', sortOrder],
  [SlicerTableAttribute.CustomListSort, 'customListSort', onOff],
  [SlicerTableAttribute.CrossFilter, 'crossFilter', crossFilter],
]);

/** The root of a cache's part, with what extensions hold as children like others. */
export const slicerCache = within(
  0,
  new Record(
    [
      [Cache.Name, 'name', escapedText],
      [Cache.SourceName, 'sourceName', escapedText],
      [Cache.Uid, 'xr10:uid', text],
    ],
    [
      bracket('x14:pivotTables', 'x14:pivotTable', CacheChild.PivotTable, pivotTable),
      bracket('x14:data', 'x14:tabular', CacheChild.Tabular, tabular),
      group('x15:tableSlicerCache', CacheChild.Table, ofTable),
      mark('x15:slicerCacheHideItemsWithNoData', CacheChild.HideItemsWithNoData),
      keptElements(CacheChild.Source, 'ext'),
    ],
  ),
);

/**
 * Cache holds the name of a slicer cache, not a number, so renaming a cache means changing this
 * attribute in every slicer that uses it.
 */
const slicer = new Record([
  [T.Name, 'name', escapedText],
  [T.Uid, 'xr10:uid', text],
  [T.Cache, 'cache', escapedText],
  [T.Caption, 'caption', escapedText],
  [T.StartItem, 'startItem', unsigned],
  [T.ColumnCount, 'columnCount', unsigned],
  [T.ShowCaption, 'showCaption', onOff],
  [T.Level, 'level', unsigned],
  [T.Style, 'style', escapedText],
  [T.LockedPosition, 'lockedPosition', onOff],
  [T.RowHeight, 'rowHeight', unsigned],
]);
/**
 * The root has no attributes, hence null, and slicers are its one kind of child.
 */
export const slicers = within(0, new Record(null, [group('x14:slicer', 0, slicer)]));

/**
 * Dates stay text and are never parsed, so neither their form nor a time zone can change them.
 * Both the selected span and the bounds use this list.
 */
const range = new List(properties, attributesOf(c_oSer_TimelineRange, { StartDate: text, EndDate: text }));
/**
 * The first attribute is named by hand because its code is called only FilterState. FilterType is
 * text and not a choice, so an unfamiliar word is kept.
 */
const state = new List(items, [
  attribute('singleRangeFilterState', c_oSer_TimelineState.FilterState, onOff),
  ...attributesOf(c_oSer_TimelineState, {
    Name: escapedText,
    PivotCacheId: unsigned,
    MinimalRefreshVersion: unsigned,
    LastRefreshVersion: unsigned,
    FilterType: text,
  }),
  group('x15:selection', c_oSer_TimelineState.Selection, range),
  group('x15:bounds', c_oSer_TimelineState.Bounds, range),
]);
/**
 * The filter within is the list that filters.ts defines, here under the x15 prefix.
 */
const pivotFilter = new List(items, [
  ...attributesOf(c_oSer_TimelinePivotFilter, {
    Name: escapedText,
    Description: escapedText,
    UseWholeDay: onOff,
    Id: unsigned,
    Fld: unsigned,
  }),
  group('x15:autoFilter', c_oSer_TimelinePivotFilter.AutoFilter, autoFilter),
]);
/**
 * Says the same as the pivot table entry of a slicer cache, but is framed as properties and has
 * numbers of its own, so the two are not interchangeable.
 */
const timelinePivotTable = new List(properties, [
  attribute('tabId', c_oSer_TimelineCachePivotTable.TabId, unsigned),
  attribute('name', c_oSer_TimelineCachePivotTable.Name, escapedText),
]);
/**
 * Unlike in a slicer cache, the pivot tables have two numbers, one for the container and one for
 * each entry. So two groups are nested here where bracket would have left out the outer number.
 */
export const timelineCache = new List(items, [
  ...attributesOf(TimelineCache, { Name: escapedText, SourceName: escapedText }),
  attribute('xr10:uid', TimelineCache.Uid, text),
  group(
    'x15:pivotTables',
    TimelineCache.PivotTables,
    new List(items, [group('x15:pivotTable', TimelineCache.PivotTable, timelinePivotTable)], true),
  ),
  group('x15:state', TimelineCache.State, state),
  group('x15:pivotFilter', TimelineCache.PivotFilter, pivotFilter),
]);

/**
 * ScrollPosition is kept as text, like the dates of the range, while the levels are numbers.
 */
export const timeline = new List(items, [
  ...attributesOf(c_oSer_Timeline, {
    Name: escapedText,
    Cache: escapedText,
    Caption: escapedText,
    ShowHeader: onOff,
    ShowSelectionLabel: onOff,
    ShowTimeLevel: onOff,
    ShowHorizontalScrollbar: onOff,
    Level: unsigned,
    SelectionLevel: unsigned,
    ScrollPosition: text,
    Style: escapedText,
  }),
  attribute('xr10:uid', c_oSer_Timeline.Uid, text),
]);

/**
 * One record for three kinds of frame, since the name is all that is stored. The element name and
 * its number tell a slicer, a slicer of the later extension and a timeline apart.
 */
const framed = new Record([[FramedSlicerAttribute.Name, 'name', escapedText]]);
/** What a frame on a sheet shows of them: it is found by its name. */
export const framedSlicers: readonly Field[] = [
  group('sle:slicer', GraphicFrameChild.Slicer, framed),
  group('sle15:slicer', GraphicFrameChild.SlicerExtension, framed),
  group('tsle:timeslicer', GraphicFrameChild.TimeSlicer, framed),
];
