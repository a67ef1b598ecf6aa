import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import type { CT_pivotTableDefinition } from '../pivots/CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { checkAll, PivotChange } from '../pivots/changePivots.ts';
import { makeItem } from '../pivots/fields/fieldItems.ts';
import { adaptTable } from '../pivots/layout/adaptTable.ts';
import { showItems } from '../pivots/layout/arrangePivot.ts';
import { cacheOf } from '../pivots/pivotsOf.ts';
import { isFixed, type PlacedPivot, type Refreshing } from '../pivots/refreshPivots.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { fieldNamed } from './followItems.ts';
import { filteredPivots } from './pivotLinks.ts';
import type { CT_slicerCacheDefinition } from './slicerRecords.ts';
import type { FilterCache } from './slicersOf.ts';
import { type Days, showDays } from './timelineDays.ts';
import type { CTimelineCacheDefinition } from './timelineRecords.ts';

/** A field that no report shows has items as soon as something filters it. */
export function listItems(table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition, field: number): void {
  const { items } = table.fields[field]!;
  if (items.some(({ t }) => t === null) || cache.fields[field]!.items.length === 0) return;
  items.push(makeItem({ x: 0 }));
  adaptTable(table, cache, { cache, fields: cache.fields.map((_, place) => place) });
}

/** Changes all pivot tables that a cache filters, or some of them. Nothing changes where one of them can't be worked out. */
function changeAll(
  workbook: Workbook,
  cache: FilterCache,
  pivots: readonly PlacedPivot[],
  change: (table: CT_pivotTableDefinition, field: number, own: CT_PivotCacheDefinition) => void,
): Refreshing {
  const changes: PivotChange[] = [];
  for (const { ws, pivot } of pivots) {
    const own = cacheOf(workbook, pivot);
    const field = own ? fieldNamed(own, cache.sourceName) : -1;
    if (!own || field < 0 || isFixed(pivot.table, own))
      return { changes: [], caches: [], error: c_oKweError.ID.No, skipped: c_oKweError.ID.PivotSource };
    const table = pivot.copy();
    change(table, field, own);
    changes.push(new PivotChange(ws, pivot, table, own));
  }
  return { changes, caches: [], error: checkAll(changes), skipped: c_oKweError.ID.No };
}

/** Shows some items of a pivot field alone, by their places in the pivot cache. */
export const chooseItems = (
  workbook: Workbook,
  cache: CT_slicerCacheDefinition,
  chosen: ReadonlySet<number>,
  pivots: readonly PlacedPivot[] = filteredPivots(workbook, cache),
): Refreshing =>
  changeAll(workbook, cache, pivots, (table, field, own) => {
    listItems(table, own, field);
    showItems(table, field, ({ x }) => chosen.has(x!));
  });

/** Shows some days of a pivot field alone; null shows all. */
export const chooseDays = (
  workbook: Workbook,
  cache: CTimelineCacheDefinition,
  days: Days | null,
  pivots: readonly PlacedPivot[] = filteredPivots(workbook, cache),
): Refreshing => changeAll(workbook, cache, pivots, (table, field) => showDays(table, field, days, cache.sourceName));
