/*
 * Finds and deletes slicers and timelines across the sheets of a workbook, by their own name or by
 * the cache, table or pivot table behind them. A view is tied to its cache by the cache name
 * alone. Deletions of views end in deleteSlicer, which gives setViews the list of the sheet
 * without that view. The list of caches changes here just where a cache loses one of several pivot
 * tables, or where a timeline cache is taken off.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { allPivots, type PlacedPivot } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { filteredPivots, isFilteredBy, withPivots } from './pivotLinks.ts';
import { filteredColumn } from './slicerFace.ts';
import { CT_slicerCacheDefinition } from './slicerRecords.ts';
import {
  allViews,
  type FilterCache,
  type FilterView,
  filterCachesOf,
  replaceFilterCache,
  setFilterCaches,
  setViews,
  slicerCachesOf,
  viewsOf,
} from './slicersOf.ts';
import type { CTimelineCacheDefinition } from './timelineRecords.ts';

/** A slicer or a timeline with its sheet and what it filters. */
export interface OwnFilter {
  readonly ws: Worksheet;
  readonly view: FilterView;
  readonly cache: FilterCache;
}

/**
 * Slicers and timelines by what people and files call them. What deletes some is a part of a step: their drawings, caches and
 * names go at its end.
 */
export const workbookSlicers = methodsOf<Workbook>()({
  // The first view with the name counts. One whose cache can't be found gives null as well, so
  // deleteSlicer leaves it in place and returns false.
  getSlicerByName(name: string): OwnFilter | null {
    const found = allViews(this).find(({ view }) => view.name === name);
    const cache = found && filterCachesOf(this).find((one) => one.name === found.view.cache);
    return cache ? { ...found, cache } : null;
  },
  getSlicerCacheByCacheName(name: string): CT_slicerCacheDefinition | null {
    return slicerCachesOf(this).find((one) => one.name === name) ?? null;
  },
  // A timeline of this name gives null, as its cache is of another class.
  getSlicerCacheByName(name: string): CT_slicerCacheDefinition | null {
    const cache = this.getSlicerByName(name)?.cache;
    return cache instanceof CT_slicerCacheDefinition ? cache : null;
  },
  // Gives null rather than an empty list when no view uses the cache, so callers have to allow for
  // it.
  getSlicersByCacheName(name: string): FilterView[] | null {
    const found = allViews(this).flatMap(({ view }) => (view.cache === name ? view : []));
    return found.length > 0 ? found : null;
  },
  getSlicerCachesByPivotTable(sheetId: string, name: string): FilterCache[] {
    const placed = this.placedPivot(sheetId, name);
    return placed ? filterCachesOf(this).filter((cache) => isFilteredBy(cache, placed)) : [];
  },
  placedPivot(sheetId: string, name: string): PlacedPivot | null {
    return allPivots(this).find(({ ws, pivot }) => ws.getId() === sheetId && pivot.table.name === name) ?? null;
  },

  /** False where nothing has the name. */
  deleteSlicer(name: string): boolean {
    const known = this.getSlicerByName(name);
    if (known)
      setViews(
        known.ws,
        viewsOf(known.ws).filter((view) => view !== known.view),
      );
    return known !== null;
  },
  deleteSlicersOf({ name }: FilterCache): void {
    // The views are gathered before the first one goes, so the loop isn't disturbed by the lists
    // that change under it.
    for (const view of this.getSlicersByCacheName(name) ?? []) this.deleteSlicer(view.name);
  },
  deleteSlicersByTable(name: string): void {
    // Goes through slicer caches alone, and compares the table behind each one by its DisplayName.
    for (const cache of slicerCachesOf(this))
      if (filteredColumn(this, cache)?.table.DisplayName === name) this.deleteSlicersOf(cache);
  },
  /** Slicers that filter other pivot tables, too, stay for these. */
  deleteSlicersByPivotTable(sheetId: string, name: string): void {
    const placed = this.placedPivot(sheetId, name);
    for (const cache of this.getSlicerCachesByPivotTable(sheetId, name)) {
      // With pivot tables A and B behind a cache, deleting A puts a copy with B alone in its place
      // and the slicers stay. With A alone, nothing is left and the slicers go.
      const others = filteredPivots(this, cache).filter(({ pivot }) => pivot !== placed?.pivot);
      if (others.length > 0) replaceFilterCache(this, cache, withPivots(cache, others));
      else this.deleteSlicersOf(cache);
    }
  },
  /** Fields that are no more take their slicers along, whatever else these filter. */
  deleteSlicersByPivotTableAndFields(sheetId: string, name: string, fields: ReadonlySet<string>): void {
    // The field is matched by sourceName. Unlike above, a cache shared with other pivot tables
    // isn't spared.
    for (const cache of this.getSlicerCachesByPivotTable(sheetId, name))
      if (fields.has(cache.sourceName)) this.deleteSlicersOf(cache);
  },
  // Takes just the cache off the list; timelines that name it are not touched here.
  onTimelineCacheDelete(cache: CTimelineCacheDefinition): void {
    setFilterCaches(
      this,
      filterCachesOf(this).filter((one) => one !== cache),
    );
  },
});
