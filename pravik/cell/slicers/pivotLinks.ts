import type { CT_PivotCacheDefinition } from '../pivots/CT_PivotCacheDefinition.ts';
import { cacheOf, cachesOf, pivotsOf } from '../pivots/pivotsOf.ts';
import type { PlacedPivot } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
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
  const id = pivotCacheIdOf(cache);
  return (id < 0 ? undefined : cachesOf(workbook).find((one) => slicerIdOf(one) === id)) ?? null;
};

/** New sheets get the number that the file will have for them, once something names it. */
function numberOf(ws: Worksheet): number {
  ws.fileId ||= Math.max(0, ...ws.workbook.aWorksheets.map(({ fileId }) => fileId)) + 1;
  return ws.fileId;
}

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
    return known ?? Object.assign(new FilteredPivot(), { tabId: numberOf(placed.ws), name: placed.pivot.table.name });
  });
  return cache.with({ pivotTables }) as Cache;
}

/**
 * The pivot tables that a cache filters, where they are now: some have come to another sheet. Null where one cache is no longer
 * for any.
 */
export function relinked<Cache extends FilterCache>(workbook: Workbook, cache: Cache): Cache | null {
  const { aWorksheets } = workbook;
  if (cache.pivotTables.length === 0) return cache;
  const id = pivotCacheIdOf(cache);
  const found = new Set<Worksheet>();
  const isOn = (ws: Worksheet, name: string): boolean => pivotsOf(ws).some(({ table }) => table.name === name);
  const isOfCache = (ws: Worksheet, name: string): boolean =>
    pivotsOf(ws).some((pivot) => {
      const own = pivot.table.name === name ? cacheOf(workbook, pivot) : null;
      return own !== null && id >= 0 && slicerIdOf(own) === id;
    });
  const pivotTables = cache.pivotTables.flatMap((link) => {
    const { tabId, name } = link;
    const known = aWorksheets.find((ws) => ws.fileId === tabId && isOn(ws, name));
    const now = known ?? aWorksheets.find((ws) => !found.has(ws) && isOfCache(ws, name));
    if (!now) return [];
    found.add(now);
    return known ? link : link.with({ tabId: numberOf(now) });
  });
  if (pivotTables.length === 0) return null;
  const isSame = pivotTables.every((link, at) => link === cache.pivotTables[at]);
  return isSame && pivotTables.length === cache.pivotTables.length ? cache : (cache.with({ pivotTables }) as Cache);
}
