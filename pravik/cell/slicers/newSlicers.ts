/*
 * Adds the records of slicers and timelines to a workbook: a view on a sheet and, unless a fitting
 * one exists, the cache behind it. Tables and pivot caches are first given the numbers by which
 * such a cache names them. For a table, insertSlicer does both in one go. For a pivot table, what
 * listForSlicers answers has to be in place before insertPivotSlicer or insertTimeline reads the
 * number. All three inserting functions end in addView, which writes to the lists that the
 * workbook and its sheets hold and answers the name that the view got.
 */
import { c_oSer_TablePart } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { XmlTree } from '../../common/customxml/XmlTree.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { writeLong } from '../belongings/itemBytes.ts';
import { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { listFields } from '../pivots/fields/groupField.ts';
import { freeNumber } from '../pivots/freeNumbers.ts';
import { changePivot } from '../pivots/layout/arrangePivot.ts';
import { cacheOf, cachesOf } from '../pivots/pivotsOf.ts';
import { childOf, childrenOf, makeNode, placeChild } from '../pivots/records.ts';
import type { PlacedPivot, Refreshing } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { idOfTable } from '../tables/copyTable.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { addCacheName, freeName, inSmallLetters, nameOfCache } from './cacheNames.ts';
import { listItems } from './chooseItems.ts';
import { fieldNamed, followItems } from './followItems.ts';
import { isFilteredBy, slicerIdOf, withPivots } from './pivotLinks.ts';
import { CT_slicer, CT_slicerCacheDefinition, TableSlicerData, TabularSlicerData } from './slicerRecords.ts';
import {
  allViews,
  type FilterCache,
  type FilterView,
  filterCachesOf,
  setFilterCaches,
  setViews,
  slicerCachesOf,
  timelineCachesOf,
  viewsOf,
} from './slicersOf.ts';
import { CTimeline, CTimelineCacheDefinition, CTimelineState, TimeLevel } from './timelineRecords.ts';

/** Puts something new on a sheet that people filter by, with a cache that is new, too, or one that others have. */
export function addView(ws: Worksheet, cache: FilterCache, view: FilterView): string {
  const { workbook } = ws;
  // Caches are told apart by name alone. One that came from the workbook is found here and stays
  // as it is, so several views can share it; only a new one is appended and gets its name
  // registered.
  if (!filterCachesOf(workbook).some(({ name }) => name === cache.name)) {
    setFilterCaches(workbook, [...filterCachesOf(workbook), cache]);
    addCacheName(workbook, cache.name);
  }
  // View names have to be unique in the whole workbook, not just on this sheet, because drawings
  // refer to slicers by name.
  const taken = inSmallLetters(allViews(workbook).map((one) => one.view.name));
  const name = freeName(view.name || cache.sourceName, taken, ' ');
  const caption = view.caption ?? cache.sourceName;
  // The view is stored under its final name and tied to its cache by name, so whatever cache name
  // the caller left in it is overwritten.
  setViews(ws, [...viewsOf(ws), view.with({ name, cache: cache.name, caption }) as FilterView]);
  return name;
}
/** What other programs give new ones, in millimetres. */
const usualRowHeight = 241_300 / 36_000;
/**
 * A function rather than a constant, so that each slicer starts from its own record; the row
 * height comes to about 6.7 millimetres.
 */
const newSlicer = (): CT_slicer => new CT_slicer().with({ rowHeight: usualRowHeight });

// Of tables

/** Slicers know tables and columns by numbers, which old tables may lack. */
function numberTable(ws: Worksheet, table: TablePart): TablePart {
  // One column without an id is enough to need a copy. A table that has all its numbers is
  // answered as it is, and the sheet isn't touched.
  const isWhole = idOfTable(table) > 0 && table.TableColumns.every(({ id }) => id !== null);
  if (isWhole) return table;
  const all = ws.workbook.aWorksheets.flatMap(({ TableParts }) => TableParts);
  const copy = table.clone();
  // A number that the table already has is kept, since caches may refer to it. Otherwise the new
  // one is chosen against the tables of all sheets.
  const id = idOfTable(table) || freeNumber([0, ...all.map(idOfTable)]);
  // The old id record is dropped before the new one is added, so that the table never carries two.
  const others = keptOf(table).filter(({ item }) => item !== c_oSer_TablePart.Id);
  copy.kept = [...others, { item: c_oSer_TablePart.Id, bytes: writeLong(id) }];
  // New column ids go on from the highest one there, and existing ids don't change: null, 3, null
  // becomes 4, 3, 5. The counter moves only where an id is missing.
  let last = Math.max(0, ...copy.TableColumns.map((column) => column.id ?? 0));
  for (const column of copy.TableColumns) column.id ??= ++last;
  // The copy takes the place of the very object that was passed in, at the same position in the
  // list.
  changeBelongings(ws, () => {
    ws.TableParts = ws.TableParts.map((one) => (one === table ? copy : one));
  });
  return copy;
}

/** Adds the record of a slicer for a column of a table, as a part of a step. Answers its name. */
export function insertSlicer(ws: Worksheet, owner: Worksheet, part: TablePart, colId: number): string {
  const { workbook } = ws;
  // An earlier call may have put a numbered copy in the place of the part that the caller still
  // holds, so the table is looked up by name again.
  const table = numberTable(owner, owner.getTableByName(part.DisplayName) ?? part);
  // Here colId is a position among the columns, whereas the cache stores the column's id, which
  // numberTable has made sure of.
  const { Name, id } = table.TableColumns[colId]!;
  const data = Object.assign(new TableSlicerData(), { tableId: idOfTable(table), column: id! });
  // A second slicer for the same column shares the cache of the first, so both show one and the
  // same choice.
  const known = slicerCachesOf(workbook).find(
    (one) => one.table?.tableId === data.tableId && one.table.column === data.column,
  );
  const sourceName = Name ?? '';
  const name = nameOfCache(workbook, 'Slicer', sourceName);
  const cache = known ?? new CT_slicerCacheDefinition().with({ name, sourceName, table: data });
  return addView(ws, cache, newSlicer());
}

// Of pivot tables

const cacheExtension = '{725AE2AE-9491-48be-B2B4-4EB974FC3084}';
const newerNamespace = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
/**
 * With laterParts this gives the order of the elements in a cache definition. The extension list
 * comes last, and slicerIdOf relies on that: it searches only the end of the bytes.
 */
const cacheOrder = ['cacheSource', 'cacheFields', 'cacheHierarchies', 'kpis', 'tupleCache', 'calculatedItems'];
const laterParts = ['calculatedMembers', 'dimensions', 'measureGroups', 'maps', 'extLst'];

/** A pivot cache with a number by which slicers can name it. */
function withSlicerId(workbook: Workbook, cache: CT_PivotCacheDefinition): CT_PivotCacheDefinition {
  if (slicerIdOf(cache) >= 0) return cache;
  const { root } = XmlTree.parse(new TextDecoder().decode(cache.definition))!;
  const id = freeNumber([0, ...cachesOf(workbook).map(slicerIdOf)]);
  const extensions = childOf(root, 'extLst') ?? makeNode('extLst');
  // Other extensions are kept. One with the same uri but no readable number is replaced, not
  // doubled.
  const others = childrenOf(extensions, 'ext').filter((one) => one.getAttribute('uri') !== cacheExtension);
  const own = makeNode('ext', { uri: cacheExtension, 'xmlns:x14': newerNamespace }, [
    makeNode('x14:pivotCacheDefinition', { pivotCacheId: id }),
  ]);
  extensions.children = [...others, own];
  placeChild(root, 'extLst', extensions, [...cacheOrder, ...laterParts]);
  // The given cache isn't changed: the new one has the same id and records, and only its
  // definition differs.
  return new CT_PivotCacheDefinition(cache.id, new TextEncoder().encode(root.toString()), cache.records);
}

/** Makes a pivot table ready to be filtered by some fields. Nothing changes where it is. */
export const listForSlicers = ({ ws, pivot }: PlacedPivot, names: readonly string[]): Refreshing => {
  const own = cacheOf(ws.workbook, pivot)!;
  const places = names.map((name) => fieldNamed(own, name));
  // Ready means that the cache has a number and that each field lists at least one item without a
  // type. A field that isn't found or has no items fails this.
  const isReady =
    slicerIdOf(own) >= 0 &&
    places.every((field) => pivot.table.fields[field]?.items.some(({ t }) => t === null) === true);
  if (isReady) return { changes: [], caches: [], error: 0, skipped: 0 };
  return changePivot(ws, pivot, {
    renew(cache, table) {
      const { rowFields, colFields, pageFields } = table;
      // The fields that the table already uses are listed along with the wanted ones. The number
      // is added to the renewed cache, not to the one read above.
      const next = listFields(cache, [...rowFields, ...colFields, ...pageFields.map(({ fld }) => fld), ...places]);
      return { ...next, cache: withSlicerId(ws.workbook, next.cache) };
    },
    finish(table, { cache, fields }) {
      for (const place of places) listItems(table, cache, fields[place]!);
    },
  });
};

/** Adds the record of a slicer for a field of a pivot table that is ready for it. Answers its name. */
export function insertPivotSlicer(ws: Worksheet, placed: PlacedPivot, sourceName: string): string {
  const { workbook } = ws;
  // Without the preparation by listForSlicers this would be -1, and the new cache would name no
  // pivot cache.
  const pivotCacheId = slicerIdOf(cacheOf(workbook, placed.pivot)!);
  // The same pivot cache and field aren't enough: two pivot tables can share a cache and yet be
  // filtered apart, so the found one must also be linked to this table.
  const known = slicerCachesOf(workbook).find(
    (one) => one.tabular?.pivotCacheId === pivotCacheId && one.sourceName === sourceName && isFilteredBy(one, placed),
  );
  if (known) return addView(ws, known, newSlicer());
  const name = nameOfCache(workbook, 'Slicer', sourceName);
  const tabular = new TabularSlicerData().with({ pivotCacheId });
  const cache = withPivots(new CT_slicerCacheDefinition().with({ name, sourceName, tabular }), [placed]);
  const view = addView(ws, cache, newSlicer());
  // This comes after addView, which puts the new cache into the workbook, and is limited to the
  // one pivot table by its sheet and name.
  followItems(workbook, (one) => one.ws === placed.ws && one.pivot.table.name === placed.pivot.table.name);
  return view;
}

/** Programs of that version know timelines. */
const knownSince = 6;

/** The same for a timeline. */
export function insertTimeline(ws: Worksheet, placed: PlacedPivot, sourceName: string): string {
  const { workbook } = ws;
  const pivotCacheId = slicerIdOf(cacheOf(workbook, placed.pivot)!);
  const view = new CTimeline().with({ level: TimeLevel.months, selectionLevel: TimeLevel.months });
  const known = timelineCachesOf(workbook).find(
    (one) => one.state?.pivotCacheId === pivotCacheId && one.sourceName === sourceName && isFilteredBy(one, placed),
  );
  // A shared cache is already linked to this pivot table, so only the view is added.
  if (known) return addView(ws, known, view);
  const name = nameOfCache(workbook, 'NativeTimeline', sourceName);
  const state = Object.assign(new CTimelineState(), {
    pivotCacheId,
    minimalRefreshVersion: knownSince,
    lastRefreshVersion: knownSince,
    filterType: 'unknown',
  });
  const cache = withPivots(new CTimelineCacheDefinition().with({ name, sourceName, state }), [placed]);
  const added = addView(ws, cache, view);
  followItems(workbook, (one) => one.ws === placed.ws && one.pivot.table.name === placed.pivot.table.name);
  return added;
}
