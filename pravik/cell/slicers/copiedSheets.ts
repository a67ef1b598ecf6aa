import { pivotsOf } from '../pivots/pivotsOf.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { idOfTable } from '../tables/copyTable.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { addCacheName, nameOfCache } from './cacheNames.ts';
import { isFilteredBy, withPivots } from './pivotLinks.ts';
import { filteredColumn } from './slicerFace.ts';
import { CT_slicerCacheDefinition } from './slicerRecords.ts';
import { type FilterCache, type FilterView, filterCachesOf, setFilterCaches, setViews, viewsOf } from './slicersOf.ts';

/** The same for what is on a copy of the sheet; null where it has nothing of what a cache filters. */
function cacheOnCopy(workbook: Workbook, cache: FilterCache, copy: Worksheet): FilterCache | null {
  if (cache instanceof CT_slicerCacheDefinition && cache.table) {
    const column = filteredColumn(workbook, cache);
    const ref = column?.table.Ref;
    const own = ref && column.ws !== copy ? copy.TableParts.find(({ Ref }) => Ref?.isEqual(ref)) : null;
    const id = own?.TableColumns[column!.colId]?.id ?? null;
    return own && id !== null ? cache.with({ table: cache.table.with({ tableId: idOfTable(own), column: id }) }) : null;
  }
  const pivots = pivotsOf(copy).flatMap((pivot) =>
    cache.pivotTables.some(({ name }) => name === pivot.table.name) ? { ws: copy, pivot } : [],
  );
  return pivots.length > 0 && !pivots.some((own) => isFilteredBy(cache, own)) ? withPivots(cache, pivots) : null;
}

/** Lets the slicers and timelines of a copied sheet filter what is on that sheet, and no longer what is on the other one. */
export function separateCopies(workbook: Workbook, copy: Worksheet): void {
  const made = new Map<string, string>();
  for (const cache of filterCachesOf(workbook)) {
    const own = viewsOf(copy).some((view) => view.cache === cache.name) ? cacheOnCopy(workbook, cache, copy) : null;
    if (!own) continue;
    const prefix = cache instanceof CT_slicerCacheDefinition ? 'Slicer' : 'NativeTimeline';
    const name = nameOfCache(workbook, prefix, cache.sourceName);
    made.set(cache.name, name);
    setFilterCaches(workbook, [...filterCachesOf(workbook), own.with({ name, uid: null }) as FilterCache]);
    addCacheName(workbook, name);
  }
  if (made.size === 0) return;
  const views = viewsOf(copy).map((view) => view.with({ cache: made.get(view.cache) ?? view.cache }) as FilterView);
  setViews(copy, views);
}
