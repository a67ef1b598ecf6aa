/*
 * Turns a slicer or a timeline into the plain settings that people see, and writes changed
 * settings back. Reading gathers values from the view, from its cache and from the styles of the
 * workbook, and puts defaults where the records hold null. Writing makes changed copies of the
 * records and hands them over in place of the old ones, the view first and then the cache. The
 * connected pivot tables are told on reading but aren't written here.
 */
import { SlicerSortOrder } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import { cacheOf } from '../pivots/pivotsOf.ts';
import { allPivots, type PlacedPivot } from '../pivots/refreshPivots.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { isFilteredBy, pivotCacheIdOf, slicerIdOf } from './pivotLinks.ts';
import { CT_slicer, CT_slicerCacheDefinition, leastRowHeight } from './slicerRecords.ts';
import { slicerStylesOf } from './slicerStyles.ts';
import { type FilterCache, replaceFilterCache, replaceView } from './slicersOf.ts';
import { timelineStylesOf } from './timelineStyles.ts';
import type { OwnFilter } from './workbookSlicers.ts';

/** What people settle of a slicer or a timeline. */
export interface SlicerSettings {
  readonly isTimeline: boolean;
  readonly caption: string;
  readonly hasHeader: boolean;
  readonly columns: number;
  /** Of buttons, in millimetres. */
  readonly rowHeight: number;
  readonly isDescending: boolean;
  readonly hidesEmpty: boolean;
  readonly style: string;
  readonly styles: readonly string[];
  /** The pivot tables that it can filter. */
  readonly pivots: readonly { readonly name: string; readonly sheet: string; readonly isConnected: boolean }[];
}

/** The pivot tables with the same data as those that are filtered. */
export function connectable(workbook: Workbook, cache: FilterCache): PlacedPivot[] {
  // A negative id matches nothing, whatever the pivot caches hold: the list is empty then.
  const id = pivotCacheIdOf(cache);
  return allPivots(workbook).filter(({ pivot }) => {
    const own = cacheOf(workbook, pivot);
    return id >= 0 && own !== null && slicerIdOf(own) === id;
  });
}

export function settingsOfSlicer(workbook: Workbook, { view, cache }: OwnFilter): SlicerSettings {
  // A timeline leaves both of these null, which picks its styles and its defaults below: one
  // column, a row height of 0, ascending order and no hiding.
  const slicer = view instanceof CT_slicer ? view : null;
  const own = cache instanceof CT_slicerCacheDefinition ? cache : null;
  const styles = slicer ? slicerStylesOf(workbook) : timelineStylesOf(workbook);
  // A header counts as shown unless the record says false, so null means shown.
  return {
    isTimeline: slicer === null,
    caption: view.caption ?? view.name,
    hasHeader: (slicer ? slicer.showCaption : 'showHeader' in view && view.showHeader) !== false,
    columns: slicer?.columnCount ?? 1,
    rowHeight: slicer?.rowHeight ?? 0,
    isDescending: (own?.table ?? own?.tabular)?.sortOrder === SlicerSortOrder.descending,
    hidesEmpty: own?.hideItemsWithNoData != null,
    style: view.style ?? styles.usual,
    styles: styles.names,
    pivots: connectable(workbook, cache).map((placed) => ({
      name: placed.pivot.table.name,
      sheet: placed.ws.getName(),
      isConnected: isFilteredBy(cache, placed),
    })),
  };
}

/** Settles what is given but for the pivot tables, as a part of a step. */
export function changeSlicer(workbook: Workbook, name: string, settings: Partial<SlicerSettings>): void {
  const known = workbook.getSlicerByName(name);
  if (!known) return;
  const { ws, view, cache } = known;
  const { caption, hasHeader, columns, rowHeight, style, isDescending, hidesEmpty } = settings;
  // What wasn't given must not become a key: the copying by Object.assign would write undefined
  // over the present value. The spreads below keep to the same rule.
  const shared = { ...(caption !== undefined && { caption }), ...(style !== undefined && { style }) };
  // A row height of 1 is raised to 2, the least. Columns and row height have no effect on a
  // timeline.
  const next =
    view instanceof CT_slicer
      ? view.with({
          ...shared,
          ...(hasHeader !== undefined && { showCaption: hasHeader }),
          ...(columns !== undefined && { columnCount: columns }),
          ...(rowHeight !== undefined && { rowHeight: Math.max(leastRowHeight, rowHeight) }),
        })
      : view.with({ ...shared, ...(hasHeader !== undefined && { showHeader: hasHeader }) });
  replaceView(ws, view, next);
  if (!(cache instanceof CT_slicerCacheDefinition)) return;
  let changed = cache;
  if (isDescending !== undefined) {
    // A table's column needs the new order alone, as its buttons are reversed when they are shown.
    // The items of a pivot field are shown as they stand, so they are turned round here: places 0,
    // 1, 2 become 2, 1, 0.
    const sortOrder = isDescending ? SlicerSortOrder.descending : SlicerSortOrder.ascending;
    const { table, tabular } = cache;
    // The items stand in their order.
    const items = tabular && tabular.sortOrder !== sortOrder ? tabular.items.toReversed() : tabular?.items;
    changed = changed.with({
      table: table?.with({ sortOrder }) ?? null,
      tabular: tabular?.with({ sortOrder, items: items! }) ?? null,
    });
  }
  // An object that is there means hiding, even an empty one. Off has to be null and not undefined,
  // as readers compare with null.
  if (hidesEmpty !== undefined) changed = changed.with({ hideItemsWithNoData: hidesEmpty ? {} : null });
  // Both changes gather in one copy, so the cache is replaced once, or not at all if neither was
  // given.
  if (changed !== cache) replaceFilterCache(workbook, cache, changed);
}
