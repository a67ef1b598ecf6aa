import { numbered } from './numbered.ts';

// Pivot tables, slicers and timelines: the caches in the workbook table of a spreadsheet's binary, and what stands on sheets.

/**
 * A pivot cache and a pivot table. `id` and `cacheId` are the same number; it is not an id within the XML. `cache`,
 * `record` and `table` are parts of the file as XML in UTF-8, without a declaration; the attribute "r:id" of `cache` says
 * "rId1" where there are records. An "r:id" further inside holds, in place of an id, the relation and the address to which it led.
 */
export const c_oSer_PivotTypes = numbered('id', 'cache', 'record', 'cacheId', 'table');

/** What a value of a pivot table can be compared with, in place of an item: the one before, and the one after it. */
export const PivotNeighbour = { before: 1048828, after: 1048829 } as const;

/**
 * A slicer cache, as the value of the record of type 0 in a `SlicerCache` item: attributes, then child records. `PivotTable`
 * has the attributes `SlicerCachePivotTable`. `TabId` is the id of a sheet, `TableId` that of a table in its `Table` record.
 * `Source` is a text behind its length in bytes: an element of the file, as XML, that no record tells.
 */
export const SlicerCacheAttribute = numbered('Name', 'SourceName', 'Uid');
export const SlicerCacheChild = numbered('PivotTable', 'Tabular', 'Table', 'HideItemsWithNoData', 'Source');
export const SlicerCachePivotTable = numbered('TabId', 'Name');
/**
 * The slicer of a pivot field. `PivotCacheId` is the id that the XML of the pivot cache gives itself in an extension. Its
 * children of type 0 are the items.
 */
export const SlicerTabularAttribute = numbered(
  'PivotCacheId',
  'SortOrder',
  'CustomListSort',
  'ShowMissing',
  'CrossFilter',
);
/** `X` is the place of the value among the shared items of the field, `S` whether it is chosen, `Nd` whether it has no data. */
export const SlicerItemAttribute = numbered('X', 'S', 'Nd');
/** The slicer of a table's column. */
export const SlicerTableAttribute = numbered('TableId', 'Column', 'SortOrder', 'CustomListSort', 'CrossFilter');
export const SlicerSortOrder = numbered('ascending', 'descending');
export const SlicerCrossFilter = numbered('none', 'showItemsWithDataAtTop', 'showItemsWithNoData');

/** A sheet's slicers: child records of type 0 in the record of type 0 in a `Slicer` item. */
export const SlicerAttribute = numbered(
  'Name',
  'Uid',
  'Cache',
  'Caption',
  'StartItem',
  'ColumnCount',
  'ShowCaption',
  'Level',
  'Style',
  'LockedPosition',
  // In units of drawings: `c_dScalePPTXSizes` of them are a millimetre.
  'RowHeight',
);

export const c_oSer_TimelineCache = numbered(
  'Name',
  'SourceName',
  'Uid',
  'PivotTables',
  'PivotTable',
  'PivotFilter',
  'State',
);
/** Properties. */
export const c_oSer_TimelineCachePivotTable = numbered('Name', 'TabId');
export const c_oSer_TimelineState = numbered(
  'Name',
  'FilterState',
  'PivotCacheId',
  'MinimalRefreshVersion',
  'LastRefreshVersion',
  'FilterType',
  'Selection',
  'Bounds',
);
/** Properties. */
export const c_oSer_TimelineRange = numbered('StartDate', 'EndDate');
/** `AutoFilter` is a list of `c_oSer_AutoFilter`. */
export const c_oSer_TimelinePivotFilter = numbered('Name', 'Description', 'UseWholeDay', 'Id', 'Fld', 'AutoFilter');

/** The style is the name of one. */
export const c_oSer_Timeline = numbered(
  'Name',
  'Cache',
  'Caption',
  'ScrollPosition',
  'Uid',
  'Level',
  'SelectionLevel',
  'ShowHeader',
  'ShowHorizontalScrollbar',
  'ShowSelectionLabel',
  'ShowTimeLevel',
  'Style',
);

/** What a graphic frame shows of a slicer or a timeline: the attribute of the record of its kind in `GraphicFrameChild`. */
export const FramedSlicerAttribute = numbered('Name');
