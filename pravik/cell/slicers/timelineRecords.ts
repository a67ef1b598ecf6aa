import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import type { AutoFilter } from '../tables/AutoFilter.ts';
import type { FilteredPivot } from './slicerRecords.ts';

// Timelines as a file has them. Everybody shares what was read: who changes a record takes a copy.

/** Days, as the texts that a file has for them. */
export class CTimelineRange implements Keeping {
  startDate: string | null = null;
  endDate: string | null = null;
  kept?: KeptItems | undefined;

  clone(): CTimelineRange {
    return Object.assign(new CTimelineRange(), this);
  }
}

export class CTimelineState implements Keeping {
  name: string | null = null;
  singleRangeFilterState: boolean | null = null;
  /** The number by which timelines know the pivot cache. */
  pivotCacheId: number | null = null;
  minimalRefreshVersion: number | null = null;
  lastRefreshVersion: number | null = null;
  filterType: string | null = null;
  /** The chosen days; null for all. */
  selection: CTimelineRange | null = null;
  /** The days that there are. */
  bounds: CTimelineRange | null = null;
  kept?: KeptItems | undefined;

  clone(): CTimelineState {
    const { selection, bounds } = this;
    return Object.assign(new CTimelineState(), this, {
      selection: selection?.clone() ?? null,
      bounds: bounds?.clone() ?? null,
    });
  }
}

export class CTimelinePivotFilter implements Keeping {
  name: string | null = null;
  description: string | null = null;
  useWholeDay: boolean | null = null;
  id: number | null = null;
  fld: number | null = null;
  autoFilter: AutoFilter | null = null;
  kept?: KeptItems | undefined;
}

/** What timelines filter. Several can share it. */
export class CTimelineCacheDefinition implements Keeping {
  name = '';
  /** The name of the field with the dates. */
  sourceName = '';
  uid: string | null = null;
  pivotTables: FilteredPivot[] = [];
  state: CTimelineState | null = null;
  pivotFilter: CTimelinePivotFilter | null = null;
  kept?: KeptItems | undefined;

  with(change: Partial<CTimelineCacheDefinition>): CTimelineCacheDefinition {
    return Object.assign(new CTimelineCacheDefinition(), this, change);
  }
}

/** The units in which timelines count, by the numbers that files have for them. */
export const TimeLevel = { years: 0, quarters: 1, months: 2, days: 3 } as const;
export type TimeLevel = (typeof TimeLevel)[keyof typeof TimeLevel];

/** A timeline on a sheet. */
export class CTimeline implements Keeping {
  name = '';
  cache = '';
  caption: string | null = null;
  /** The day that it is scrolled to. */
  scrollPosition: string | null = null;
  uid: string | null = null;
  level: number | null = null;
  selectionLevel: number | null = null;
  showHeader: boolean | null = null;
  showHorizontalScrollbar: boolean | null = null;
  showSelectionLabel: boolean | null = null;
  showTimeLevel: boolean | null = null;
  style: string | null = null;
  kept?: KeptItems | undefined;

  clone(): CTimeline {
    return Object.assign(new CTimeline(), this);
  }
  with(change: Partial<CTimeline>): CTimeline {
    return Object.assign(this.clone(), change);
  }
}
