/*
 * Brings the records of slicers and timelines into line with pivot tables that have changed.
 * followItems finds the caches linked to a changed table, has itemsOf or followDays work out what
 * they should say, and stores the list once at the end. Records that come out the same are handed
 * back as the same objects, and the comparisons by identity rely on this to avoid needless
 * changes. What is shown comes from a cache's first table, while data in any of its tables marks
 * an item.
 */
import type { CT_pivotTableDefinition } from '../pivots/CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { sortedPlaces } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import type { PlacedPivot } from '../pivots/refreshPivots.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { filteredPivots, pivotCacheFor } from './pivotLinks.ts';
import { itemsWithData, shownItems } from './recordsPassing.ts';
import { SlicerItem, type TabularSlicerData } from './slicerRecords.ts';
import { type FilterCache, filterCachesOf, setFilterCaches } from './slicersOf.ts';
import { boundsOf, filterOf, rangeOf, shownDays } from './timelineDays.ts';
import { CTimelineCacheDefinition, CTimelineState } from './timelineRecords.ts';

/**
 * Letter case doesn't matter; the result is -1 where no field has the name.
 */
export const fieldNamed = ({ fields }: CT_PivotCacheDefinition, name: string): number =>
  fields.findIndex((field) => field.name.toLowerCase() === name.toLowerCase());

/** The items of a slicer. Those that it has keep their order, unless that is the usual one. */
function itemsOf(
  data: TabularSlicerData,
  cache: CT_PivotCacheDefinition,
  field: number,
  shown: Uint8Array | null,
  marks: Uint8Array,
): SlicerItem[] {
  const { items: values, group } = cache.fields[field]!;
  const all = values.map((_, place) => place);
  const usual = group?.isGrouping ? all : sortedPlaces(values, all, data.customListSort !== false);
  if (data.sortOrder === 1) usual.reverse();
  const rank = new Map(usual.map((x, place) => [x, place]));
  // Items whose place lies beyond the field's present values are dropped.
  const known = data.items.map(({ x }) => x).filter((x) => x < values.length);
  // True if the ranks of the known items rise from each to the next. With the usual order 2, 0, 1,
  // known items 0, 1 fit it, and 2 is sorted in before them. Known items 1, 0 don't, so they stay
  // in front and the result is 1, 0, 2.
  const isUsual = known.every((x, at) => at === 0 || rank.get(known[at - 1]!)! < rank.get(x)!);
  const before = new Map(data.items.map((item) => [item.x, item]));
  const order = isUsual ? usual : [...known, ...usual.filter((x) => !before.has(x))];
  return order.map((x) => {
    // Both marks are true or null, never false. Without a list of shown items, each one counts as
    // shown.
    const [s, nd] = [!shown || shown[x] === 1 || null, marks[x] ? null : true];
    const own = before.get(x);
    // An unchanged item stays the same object, which isSame depends on.
    return own && own.s === s && own.nd === nd ? own : Object.assign(new SlicerItem(), { x, s, nd, kept: own?.kept });
  });
}

const isSame = (one: readonly SlicerItem[], other: readonly SlicerItem[]): boolean =>
  one.length === other.length && one.every((item, at) => item === other[at]);

/**
 * Lets slicers and timelines say what pivot tables show that have just changed. Those whose field is no more go: the tables share
 * what they filter.
 */
export function followItems(workbook: Workbook, isChanged: (placed: PlacedPivot) => boolean): void {
  // Marks are kept per table during one call, so several slicers on a table don't have its records
  // gone through again.
  const marks = new Map<CT_pivotTableDefinition, ReadonlyMap<number, Uint8Array>>();
  const caches = filterCachesOf(workbook);
  const linked = caches.map((cache) => {
    const pivots = filteredPivots(workbook, cache);
    const tables = pivots.map(({ pivot }) => pivot.table);
    return pivots.some(isChanged) ? { tables, own: pivotCacheFor(workbook, cache) } : null;
  });
  const marksOf = (table: CT_pivotTableDefinition, own: CT_PivotCacheDefinition): ReadonlyMap<number, Uint8Array> => {
    const known = marks.get(table);
    if (known) return known;
    // The fields of all slicers linked to the table are gathered, so one pass marks them together.
    // Timelines are left out, as they use no marks.
    const fields = caches.flatMap((cache, at) => {
      const field = linked[at]?.tables.includes(table) ? fieldNamed(own, cache.sourceName) : -1;
      return field >= 0 && !(cache instanceof CTimelineCacheDefinition) ? field : [];
    });
    const found = itemsWithData(own, table, [...new Set(fields)]);
    marks.set(table, found);
    return found;
  };
  const next = caches.flatMap((cache, at): FilterCache[] => {
    const { tables, own } = linked[at] ?? {};
    // Caches without a changed table, or without a pivot cache, stay as they are.
    if (!tables?.[0] || !own) return [cache];
    const field = fieldNamed(own, cache.sourceName);
    if (field < 0) return [];
    if (cache instanceof CTimelineCacheDefinition) return [followDays(cache, tables[0], own, field)];
    const { tabular } = cache;
    if (!tabular) return [cache];
    const count = own.fields[field]!.items.length;
    const hasData = new Uint8Array(count);
    // An item has data if at least one of the linked tables has data for it.
    for (const table of tables)
      for (const [x, mark] of marksOf(table, own).get(field)?.entries() ?? []) if (mark) hasData[x] = 1;
    const items = itemsOf(tabular, own, field, shownItems(tables[0], field, count), hasData);
    if (isSame(items, tabular.items)) return [cache];
    return [cache.with({ tabular: tabular.with({ items }) })];
  });
  // The list is stored only if a cache was dropped or replaced.
  if (next.length < caches.length || next.some((cache, at) => cache !== caches[at])) setFilterCaches(workbook, next);
}

function followDays(
  cache: CTimelineCacheDefinition,
  table: CT_pivotTableDefinition,
  own: CT_PivotCacheDefinition,
  field: number,
): CTimelineCacheDefinition {
  const [days, bounds] = [shownDays(table, field), boundsOf(own, field)];
  // Work goes on in a clone, so the old state stays intact for the comparison below.
  const state = cache.state?.clone() ?? new CTimelineState();
  state.selection = days && rangeOf(days);
  // Where no bounds can be found, the earlier ones stay.
  if (bounds) state.bounds = rangeOf(bounds);
  state.singleRangeFilterState = days ? true : null;
  state.filterType = days ? 'dateBetween' : 'unknown';
  // The clone is a new object even if nothing changed, so contents are compared. Returning the old
  // cache then lets followItems see that there is nothing to store.
  if (JSON.stringify(state) === JSON.stringify(cache.state)) return cache;
  return cache.with({ state, pivotFilter: days && filterOf(days, field, cache.sourceName) });
}
