import type { SlicerCrossFilter, SlicerSortOrder } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';

// Slicers as a file has them. Everybody shares what was read: who changes a record takes a copy.

type CodeOf<Codes> = Codes[keyof Codes];

/** A pivot table that a cache filters: the number that the file has for its sheet, and its name there. */
export class FilteredPivot implements Keeping {
  tabId = 0;
  name = '';
  kept?: KeptItems | undefined;

  with(change: Partial<FilteredPivot>): FilteredPivot {
    return Object.assign(new FilteredPivot(), this, change);
  }
}

/** A value of a pivot field, by its place in the pivot cache. */
export class SlicerItem implements Keeping {
  x = 0;
  /** It is chosen. */
  s: boolean | null = null;
  /** No record with it passes the other filters. */
  nd: boolean | null = null;
  kept?: KeptItems | undefined;
}

/** What a slicer shows of a pivot field. */
export class TabularSlicerData implements Keeping {
  /** The number by which slicers know the pivot cache. */
  pivotCacheId = 0;
  sortOrder: CodeOf<typeof SlicerSortOrder> | null = null;
  customListSort: boolean | null = null;
  showMissing: boolean | null = null;
  crossFilter: CodeOf<typeof SlicerCrossFilter> | null = null;
  items: SlicerItem[] = [];
  kept?: KeptItems | undefined;

  with(change: Partial<TabularSlicerData>): TabularSlicerData {
    return Object.assign(new TabularSlicerData(), this, change);
  }
}

/** The column of a table that a slicer filters, by the numbers that the file has for both. */
export class TableSlicerData implements Keeping {
  tableId = 0;
  column = 0;
  sortOrder: CodeOf<typeof SlicerSortOrder> | null = null;
  customListSort: boolean | null = null;
  crossFilter: CodeOf<typeof SlicerCrossFilter> | null = null;
  kept?: KeptItems | undefined;

  with(change: Partial<TableSlicerData>): TableSlicerData {
    return Object.assign(new TableSlicerData(), this, change);
  }
}

/** What slicers filter. Several can share it. */
export class CT_slicerCacheDefinition implements Keeping {
  name = '';
  /** The name of the column or the field. */
  sourceName = '';
  uid: string | null = null;
  pivotTables: FilteredPivot[] = [];
  tabular: TabularSlicerData | null = null;
  table: TableSlicerData | null = null;
  hideItemsWithNoData: object | null = null;
  kept?: KeptItems | undefined;

  with(change: Partial<CT_slicerCacheDefinition>): CT_slicerCacheDefinition {
    return Object.assign(new CT_slicerCacheDefinition(), this, change);
  }
}

/** Buttons are no lower than that, in millimetres: people choose by them. */
export const leastRowHeight = 2;

/** A slicer on a sheet. */
export class CT_slicer implements Keeping {
  name = '';
  uid: string | null = null;
  cache = '';
  caption: string | null = null;
  startItem: number | null = null;
  columnCount: number | null = null;
  showCaption: boolean | null = null;
  level: number | null = null;
  style: string | null = null;
  lockedPosition: boolean | null = null;
  /** In millimetres. */
  rowHeight: number | null = null;
  kept?: KeptItems | undefined;

  with(change: Partial<CT_slicer>): CT_slicer {
    return Object.assign(new CT_slicer(), this, change);
  }
}
