import type { PivotRecord } from '../binary/pivotItems.ts';
import type { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { cacheOf, cachesOf, pivotsOf } from '../pivots/pivotsOf.ts';
import type { PlacedPivot } from '../pivots/refreshPivots.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { FilteredPivot } from './slicerRecords.ts';
import type { FilterCache } from './slicersOf.ts';
import { CTimelineCacheDefinition } from './timelineRecords.ts';

// Slicers and timelines name pivot tables by the numbers of their sheets and by their names there, and pivot caches by numbers
// of their own.

/** The number by which slicers name a pivot cache; -1 for one without. */
export const slicerIdOf = ({ definition }: CT_PivotCacheDefinition): number => {
  // It stands in the last element, behind the values of all fields.
  const end = new TextDecoder().decode(definition.subarray(-extensionLength));
  return Number(/\bpivotCacheId="(\d+)"/.exec(end)?.[1] ?? -1);
};
const extensionLength = 4000;

/** The number by which a cache of slicers or timelines names its pivot cache; -1 without one. */
export const pivotCacheIdOf = (cache: FilterCache): number =>
  (cache instanceof CTimelineCacheDefinition ? cache.state?.pivotCacheId : cache.tabular?.pivotCacheId) ?? -1;

export const pivotCacheFor = (workbook: Workbook, cache: FilterCache): CT_PivotCacheDefinition | null => {
  // Some files have a cache without records for each timeline, beside that of the pivot tables.
  const pivot = filteredPivots(workbook, cache)[0]?.pivot;
  const own = pivot && cacheOf(workbook, pivot);
  if (own) return own;
  const id = pivotCacheIdOf(cache);
  return (id < 0 ? undefined : cachesOf(workbook).find((one) => slicerIdOf(one) === id)) ?? null;
};

const isLinked = ({ ws, pivot }: PlacedPivot, { tabId, name }: FilteredPivot): boolean =>
  ws.fileId === tabId && tabId > 0 && pivot.table.name === name;

/** The pivot tables that a cache filters. */
export const filteredPivots = (workbook: Workbook, { pivotTables }: FilterCache): PlacedPivot[] =>
  workbook.aWorksheets.flatMap((ws) =>
    pivotsOf(ws).flatMap((pivot) => (pivotTables.some((link) => isLinked({ ws, pivot }, link)) ? { ws, pivot } : [])),
  );

export const isFilteredBy = ({ pivotTables }: FilterCache, placed: PlacedPivot): boolean =>
  pivotTables.some((link) => isLinked(placed, link));

/** Lets a cache filter some pivot tables and no others. */
export function withPivots<Cache extends FilterCache>(cache: Cache, pivots: readonly PlacedPivot[]): Cache {
  const pivotTables = pivots.map((placed) => {
    const known = cache.pivotTables.find((link) => isLinked(placed, link));
    return known ?? Object.assign(new FilteredPivot(), { tabId: placed.ws.fileId, name: placed.pivot.table.name });
  });
  return cache.with({ pivotTables }) as Cache;
}

/**
 * The pivot tables that a cache filters, where they are now: a step may have brought some to another sheet, where they have another
 * name if theirs was taken. Null where one cache is no longer for any.
 */
export function relinked<Cache extends FilterCache>(
  workbook: Workbook,
  cache: Cache,
  isNew: (placed: PlacedPivot) => boolean,
): Cache | null {
  if (cache.pivotTables.length === 0) return cache;
  const all = workbook.aWorksheets.flatMap((ws) => pivotsOf(ws).map((pivot): PlacedPivot => ({ ws, pivot })));
  const found = new Set<PivotRecord>();
  const id = pivotCacheIdOf(cache);
  const idOf = ({ pivot }: PlacedPivot): number => {
    const source = cacheOf(workbook, pivot);
    return source ? slicerIdOf(source) : -1;
  };
  // Timelines may name a cache of their own.
  const isOfPivots = all.some((one) => idOf(one) === id);
  const isMoved = ({ ws, pivot }: PlacedPivot, name: string): boolean => {
    const own = pivot.table.name;
    const isNamed = own === name || (own.startsWith(`${name} `) && /^\d+$/.test(own.slice(name.length + 1)));
    if (!isNamed || found.has(pivot) || !isNew({ ws, pivot })) return false;
    if (isOfPivots) return id >= 0 && idOf({ ws, pivot }) === id;
    return cacheOf(workbook, pivot)?.fields.some((field) => field.name === cache.sourceName) === true;
  };
  const pivotTables = cache.pivotTables.flatMap((link) => {
    const known = all.find((one) => isLinked(one, link));
    const now = known ?? all.find((one) => isMoved(one, link.name));
    if (!now) return [];
    found.add(now.pivot);
    return known ? link : link.with({ tabId: now.ws.fileId, name: now.pivot.table.name });
  });
  if (pivotTables.length === 0) return null;
  const isSame = pivotTables.every((link, at) => link === cache.pivotTables[at]);
  return isSame && pivotTables.length === cache.pivotTables.length ? cache : (cache.with({ pivotTables }) as Cache);
}
