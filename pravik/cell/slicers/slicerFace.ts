import { SlicerCrossFilter, SlicerSortOrder } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import type { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { ReportWords, reportTexts } from '../pivots/layout/reportCells.ts';
import { isFixed } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { idOfTable } from '../tables/copyTable.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type ColumnItem, itemsOfColumn } from './columnItems.ts';
import { fieldNamed } from './followItems.ts';
import { filteredPivots, pivotCacheFor } from './pivotLinks.ts';
import type { CT_slicer, CT_slicerCacheDefinition } from './slicerRecords.ts';
import { slicerCachesOf, slicersOf } from './slicersOf.ts';

/** A button of a slicer. */
export interface SlicerButton {
  /** The place of the value: among those of the column, or in the pivot cache. */
  readonly place: number;
  readonly text: string;
  readonly isChosen: boolean;
  readonly hasData: boolean;
}

/** What a slicer shows, as far as that isn't its own. */
export interface SlicerContent {
  readonly buttons: readonly SlicerButton[];
  /** Whether a press does anything: what can't be worked out here only shows. */
  readonly isUsable: boolean;
}
const nothing: SlicerContent = { buttons: [], isUsable: false };

/** The column that a slicer filters. */
export interface FilteredColumn {
  readonly ws: Worksheet;
  readonly table: TablePart;
  readonly colId: number;
}
export function filteredColumn(workbook: Workbook, { table: own }: CT_slicerCacheDefinition): FilteredColumn | null {
  if (!own) return null;
  for (const ws of workbook.aWorksheets)
    for (const table of ws.TableParts) {
      const colId = idOfTable(table) === own.tableId ? table.TableColumns.findIndex(({ id }) => id === own.column) : -1;
      if (colId >= 0) return { ws, table, colId };
    }
  return null;
}

const ofColumn = (
  { table }: FilteredColumn,
  items: readonly ColumnItem[],
  { blank }: { readonly blank: string },
): SlicerContent => ({
  buttons: items.map(({ text, isShown, hasData }, place) => ({
    place,
    text: text || blank,
    isChosen: isShown,
    hasData,
  })),
  isUsable: table.isHeaderRow(),
});

/** What the items of a field are called, by their places in the cache: pivot tables may have names of their own for them. */
function captionsOf(workbook: Workbook, cache: CT_slicerCacheDefinition, own: CT_PivotCacheDefinition): string[] {
  const field = fieldNamed(own, cache.sourceName);
  const table = filteredPivots(workbook, cache)[0]?.pivot.table;
  const { items = [] } = own.fields[field] ?? {};
  if (!table) return items.map(String);
  const texts = reportTexts();
  const words = new ReportWords(own, table, texts, workbook);
  const captions = items.map((item) => (item === null ? texts.blank : words.text(item, field)));
  for (const { x, n } of table.fields[field]?.items ?? []) if (x !== null && n !== null) captions[x] = n;
  return captions;
}

function ofField(workbook: Workbook, cache: CT_slicerCacheDefinition): SlicerContent {
  const { tabular } = cache;
  const own = pivotCacheFor(workbook, cache);
  if (!tabular || !own) return nothing;
  const captions = captionsOf(workbook, cache, own);
  const { group } = own.fields[fieldNamed(own, cache.sourceName)] ?? {};
  // The first and the last group are for what lies beside the others, which is nothing most of the time.
  const isBeside = (x: number): boolean =>
    group?.isGrouping === true && group.byHand === null && (x === 0 || x === captions.length - 1);
  const buttons = tabular.items.flatMap(({ x, s, nd }): SlicerButton[] =>
    captions[x] === undefined || (nd && isBeside(x))
      ? []
      : [{ place: x, text: captions[x], isChosen: s === true, hasData: !nd }],
  );
  return { buttons, isUsable: filteredPivots(workbook, cache).every(({ pivot }) => !isFixed(pivot.table, own)) };
}

/** Puts the buttons into their order. Those without data stand behind the others, unless the file wants it otherwise. */
function ordered(cache: CT_slicerCacheDefinition, { buttons: all, isUsable }: SlicerContent): SlicerContent {
  const { sortOrder, crossFilter } = (cache.table ?? cache.tabular)!;
  // The items of pivot fields stand in their order already.
  const buttons = cache.table && sortOrder === SlicerSortOrder.descending ? all.toReversed() : all;
  if (crossFilter === SlicerCrossFilter.none)
    return { buttons: buttons.map((button) => ({ ...button, hasData: true })), isUsable };
  const isHiding = cache.hideItemsWithNoData !== null;
  if (crossFilter === SlicerCrossFilter.showItemsWithNoData && !isHiding) return { buttons, isUsable };
  const withData = buttons.filter(({ hasData }) => hasData);
  return { buttons: isHiding ? withData : [...withData, ...buttons.filter(({ hasData }) => !hasData)], isUsable };
}

/** What the slicers of caches show, as long as it is made from the same. */
const known = new WeakMap<CT_slicerCacheDefinition, { readonly source: unknown; readonly content: SlicerContent }>();

/** What the slicers of a cache show. */
export function contentOf(workbook: Workbook, cache: CT_slicerCacheDefinition): SlicerContent {
  if (!cache.table && !cache.tabular) return nothing;
  const column = filteredColumn(workbook, cache);
  const items = column && itemsOfColumn(column.ws, column.table, column.colId);
  const source = items ?? filteredPivots(workbook, cache)[0]?.pivot;
  const before = known.get(cache);
  if (before?.source === source && before) return before.content;
  const content = ordered(cache, column ? ofColumn(column, items!, reportTexts()) : ofField(workbook, cache));
  known.set(cache, { source, content });
  return content;
}

export function slicerNamed(
  ws: Worksheet,
  name: string,
): { slicer: CT_slicer; cache: CT_slicerCacheDefinition } | null {
  const slicer = slicersOf(ws).find((one) => one.name === name);
  const cache = slicer && slicerCachesOf(ws.workbook).find((one) => one.name === slicer.cache);
  return cache ? { slicer, cache } : null;
}
