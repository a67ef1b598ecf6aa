/*
 * Reads the slicers, timelines and their caches out of the kept items of a sheet or workbook, and
 * writes changed lists back into them. The setters take one mixed list, split it by class and
 * rewrite just the item whose list differs from what is there. Records are compared by identity,
 * so a change must arrive as a new object in the place of the old one. The replace functions do
 * this on top of the setters.
 */
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { changeBelongings, changeKept } from '../belongings/followers.ts';
import { readOnce, withItem } from '../belongings/keptLists.ts';
import {
  readSlicerCaches,
  readSlicers,
  readTimelineCaches,
  readTimelines,
  writeSlicerCaches,
  writeSlicers,
  writeTimelineCaches,
  writeTimelines,
} from '../binary/slicerItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CT_slicer, CT_slicerCacheDefinition } from './slicerRecords.ts';
import { CTimeline, CTimelineCacheDefinition } from './timelineRecords.ts';

/** Something on a sheet by which people filter, and what it filters. */
export type FilterView = CT_slicer | CTimeline;
export type FilterCache = CT_slicerCacheDefinition | CTimelineCacheDefinition;

/**
 * Views and caches are matched with === further down, which needs repeated reads of unchanged kept
 * items to give the same record objects.
 */
const slicersIn = readOnce(SheetItem.Slicers, readSlicers);
const timelinesIn = readOnce(SheetItem.TimelinesList, readTimelines);
const slicerCachesIn = readOnce(BookItem.SlicerCaches, readSlicerCaches);
const timelineCachesIn = readOnce(BookItem.TimelineCaches, readTimelineCaches);

export const slicersOf = (ws: Worksheet): readonly CT_slicer[] => slicersIn(keptOf(ws));
export const timelinesOf = (ws: Worksheet): readonly CTimeline[] => timelinesIn(keptOf(ws));
export const slicerCachesOf = (workbook: Workbook): readonly CT_slicerCacheDefinition[] =>
  slicerCachesIn(keptOf(workbook));
export const timelineCachesOf = (workbook: Workbook): readonly CTimelineCacheDefinition[] =>
  timelineCachesIn(keptOf(workbook));

/**
 * Slicers come first. The setters split the list by class again, so order matters within a kind
 * but not between the two kinds.
 */
export const viewsOf = (ws: Worksheet): readonly FilterView[] => [...slicersOf(ws), ...timelinesOf(ws)];
export const filterCachesOf = (workbook: Workbook): readonly FilterCache[] => [
  ...slicerCachesOf(workbook),
  ...timelineCachesOf(workbook),
];

export interface PlacedView {
  readonly ws: Worksheet;
  readonly view: FilterView;
}
export const allViews = (workbook: Workbook): PlacedView[] =>
  workbook.aWorksheets.flatMap((ws) => viewsOf(ws).map((view) => ({ ws, view })));

/**
 * Order counts and content doesn't: a record edited in place passes as the same and would not be
 * written, while two swapped records count as a change.
 */
const isSame = <Entry>(one: readonly Entry[], other: readonly Entry[]): boolean =>
  one.length === other.length && one.every((entry, at) => entry === other[at]);

/** Gives a sheet other slicers and timelines, as a part of the step that is under way. */
export function setViews(ws: Worksheet, views: readonly FilterView[]): void {
  const slicers = views.filter((view) => view instanceof CT_slicer);
  const timelines = views.filter((view) => view instanceof CTimeline);
  let kept = keptOf(ws);
  // Both items are gathered in one local value, so that a change of slicers and timelines together
  // is a single change of the sheet.
  if (!isSame(slicers, slicersOf(ws))) kept = withItem(kept, SheetItem.Slicers, writeSlicers(slicers));
  if (!isSame(timelines, timelinesOf(ws))) kept = withItem(kept, SheetItem.TimelinesList, writeTimelines(timelines));
  // If neither list differed, kept is still what was read, and no change is made.
  if (kept !== keptOf(ws))
    changeBelongings(ws, () => {
      ws.kept = kept;
    });
}

/** The same for what they filter. */
export function setFilterCaches(workbook: Workbook, caches: readonly FilterCache[]): void {
  const slicers = caches.filter((cache) => cache instanceof CT_slicerCacheDefinition);
  const timelines = caches.filter((cache) => cache instanceof CTimelineCacheDefinition);
  let kept = keptOf(workbook);
  if (!isSame(slicers, slicerCachesOf(workbook)))
    kept = withItem(kept, BookItem.SlicerCaches, writeSlicerCaches(slicers));
  if (!isSame(timelines, timelineCachesOf(workbook)))
    kept = withItem(kept, BookItem.TimelineCaches, writeTimelineCaches(timelines));
  if (kept !== keptOf(workbook)) changeKept(workbook, kept);
}

/**
 * If old isn't on the sheet, the mapped list holds the same objects as before and setViews writes
 * nothing.
 */
export function replaceView(ws: Worksheet, old: FilterView, next: FilterView): void {
  setViews(
    ws,
    viewsOf(ws).map((view) => (view === old ? next : view)),
  );
}
export function replaceFilterCache(workbook: Workbook, old: FilterCache, next: FilterCache): void {
  setFilterCaches(
    workbook,
    filterCachesOf(workbook).map((cache) => (cache === old ? next : cache)),
  );
}
