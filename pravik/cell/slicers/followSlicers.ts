import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { type KeptItem, keptOf } from '../../common/base/records/keptItems.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { freeSlicerName, renamedIn, slicersNamedBy } from '../belongings/slicerNames.ts';
import { listed } from '../binary/drawingItems.ts';
import { changeNames } from '../names/definedNames.ts';
import { allPivots, type PlacedPivot } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { idOfTable } from '../tables/copyTable.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { separateCopies } from './copiedSheets.ts';
import { FilterFrame } from './FilterFrame.ts';
import { relinked } from './pivotLinks.ts';
import { CT_slicerCacheDefinition } from './slicerRecords.ts';
import {
  allViews,
  type FilterCache,
  type FilterView,
  filterCachesOf,
  setFilterCaches,
  setViews,
  viewsOf,
} from './slicersOf.ts';

// A slicer is several things: the drawing that shows it, its record on the sheet, the cache behind it, and the name of that. A
// file in which one of them is missing counts as damaged.

/** A drawing that shows a slicer or a timeline. */
interface Frame {
  readonly ws: Worksheet;
  readonly record: KeptItem;
}
function framesByName(workbook: Workbook): Map<string, Frame[]> {
  const frames = new Map<string, Frame[]>();
  for (const ws of workbook.aWorksheets)
    for (const record of keptOf(ws)) {
      if (record.item !== SheetItem.Drawings) continue;
      for (const name of slicersNamedBy(record)) frames.set(name, [...(frames.get(name) ?? []), { ws, record }]);
    }
  return frames;
}

/** A cache after a step; null for one that has nothing left to filter. */
function followed(workbook: Workbook, cache: FilterCache, isNew: (placed: PlacedPivot) => boolean): FilterCache | null {
  const own = cache instanceof CT_slicerCacheDefinition ? cache.table : null;
  if (!own) return relinked(workbook, cache, isNew);
  const tables = workbook.aWorksheets.flatMap(({ TableParts }) => TableParts);
  const table = tables.find((one) => idOfTable(one) === own.tableId);
  const column = table?.TableColumns.find(({ id }) => id === own.column);
  if (!column) return null;
  const sourceName = column.Name ?? '';
  return sourceName === cache.sourceName ? cache : cache.with({ sourceName });
}

function withoutNames(workbook: Workbook, gone: ReadonlySet<string>): void {
  const { defNames } = workbook.dependencyFormulas;
  const left = defNames.filter(({ Name }) => !gone.has(Name));
  if (left.length < defNames.length) changeNames(workbook, left);
}

function replaceFrames(ws: Worksheet, change: (record: KeptItem) => KeptItem | null): void {
  const kept = keptOf(ws);
  const next = kept.flatMap((record) => (record.item === SheetItem.Drawings ? (change(record) ?? []) : record));
  if (next.length === kept.length && next.every((one, at) => one === kept[at])) return;
  changeBelongings(ws, () => {
    ws.kept = next;
  });
}

/** A drawing without the slicers in it that are no more; null for one that was such a slicer. */
function withoutFrames(ws: Worksheet, record: KeptItem, isLost: (name: string) => boolean): KeptItem | null {
  const drawing = ws.Drawings.find(({ list }) => list === record.bytes);
  const object = drawing?.graphicObject;
  if (!(object instanceof CGroupShape) || object instanceof FilterFrame) return null;
  const take = (group: CGroupShape): void => {
    for (const member of [...group.spTree])
      if (member instanceof FilterFrame) {
        if (isLost(member.name)) group.removeFromSpTree(member.Id);
      } else if (member instanceof CGroupShape) take(member);
  };
  take(object);
  return object.spTree.length > 0 ? { item: record.item, bytes: listed(drawing!.written(true)) } : null;
}

/** Something that people filtered by, and what it filtered. */
interface TakenAway {
  readonly view: FilterView;
  readonly cache: FilterCache;
}
const gone = new WeakMap<Workbook, Map<string, TakenAway>>();
/** What went with its drawing: that may have been cut, to come back elsewhere. */
export const takenAway = (workbook: Workbook, name: string): TakenAway | null => gone.get(workbook)?.get(name) ?? null;

/**
 * Looks at the slicers and timelines before a step. The function that it answers is called at the end of the step: it lets them
 * follow what they filter and what shows them, and leaves nothing over of those that have lost one or the other.
 */
export function followSlicers(workbook: Workbook): () => void {
  const shownBefore = framesByName(workbook);
  const before = allViews(workbook);
  const namesBefore = new Set(before.map(({ view }) => view.name));
  const usedBefore = new Set(before.map(({ view }) => view.cache));
  const known = filterCachesOf(workbook);
  const cachesBefore = new Set(known.map(({ name }) => name));
  const lostBefore = new Set(known.flatMap((cache) => (followed(workbook, cache, () => false) ? [] : cache.name)));
  const placeOf = ({ ws, pivot }: PlacedPivot): string => `${ws.getId()} ${pivot.table.name}`;
  const pivotsBefore = new Set(allPivots(workbook).map(placeOf));
  const sheetsBefore = new Set(workbook.aWorksheets);
  return () => {
    for (const ws of workbook.aWorksheets) if (!sheetsBefore.has(ws)) separateCopies(workbook, ws);
    const frames = framesByName(workbook);
    // What a file lacks from the start isn't missed now.
    const caches = filterCachesOf(workbook).flatMap(
      (cache) =>
        followed(workbook, cache, (placed) => !pivotsBefore.has(placeOf(placed))) ??
        (lostBefore.has(cache.name) ? cache : []),
    );
    const there = new Set(caches.map(({ name }) => name));
    const isWhole = ({ name, cache }: FilterView): boolean =>
      (there.has(cache) || !cachesBefore.has(cache)) && (frames.has(name) || !shownBefore.has(name));
    const views = new Map<Worksheet, FilterView[]>(workbook.aWorksheets.map((ws) => [ws, []]));
    const taken = new Set(allViews(workbook).map(({ view }) => view.name.toLowerCase()));
    const renamed = new Map<KeptItem, Map<string, string>>();
    for (const { ws, view } of allViews(workbook)) {
      if (!isWhole(view)) continue;
      const own = frames.get(view.name) ?? [];
      const first = own.find((frame) => frame.ws === ws) ?? own[0];
      views.get(first?.ws ?? ws)!.push(view);
      // Others are copies, which came with cells or drawings.
      for (const frame of own) {
        if (frame === first) continue;
        const name = freeSlicerName(view.name, taken);
        renamed.set(frame.record, (renamed.get(frame.record) ?? new Map()).set(view.name, name));
        views.get(frame.ws)!.push(view.with({ name, uid: null }) as FilterView);
      }
    }
    const all = [...views.values()].flat();
    const left = new Set(all.map(({ name }) => name));
    const used = new Set(all.map(({ cache }) => cache));
    const isLost = (name: string): boolean => !left.has(name) && (namesBefore.has(name) || !shownBefore.has(name));
    if (frames.size > 0)
      for (const ws of workbook.aWorksheets)
        replaceFrames(ws, (record) => {
          const names = renamed.get(record);
          if (names) return renamedIn(record, (name) => names.get(name) ?? name);
          return slicersNamedBy(record).some(isLost) ? withoutFrames(ws, record, isLost) : record;
        });
    for (const { view } of before) {
      const cache = left.has(view.name) ? null : caches.find(({ name }) => name === view.cache);
      if (cache) gone.set(workbook, (gone.get(workbook) ?? new Map()).set(view.name, { view, cache }));
    }
    for (const [ws, own] of views) if (own.length > 0 || viewsOf(ws).length > 0) setViews(ws, own);
    const next = caches.filter(({ name }) => used.has(name) || !usedBefore.has(name));
    if (next.length > 0 || cachesBefore.size > 0) setFilterCaches(workbook, next);
    const stay = new Set(next.map(({ name }) => name));
    const over = new Set([...cachesBefore].filter((name) => !stay.has(name)));
    if (over.size > 0) withoutNames(workbook, over);
  };
}
