import { methodsOf } from '../../common/base/methods.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import { kindOfField } from '../pivots/fields/groupField.ts';
import { cacheOf, pivotsOf } from '../pivots/pivotsOf.ts';
import { isFixed, type PlacedPivot, type Refreshing } from '../pivots/refreshPivots.ts';
import { chooseDays, chooseItems } from '../slicers/chooseItems.ts';
import { chooseInColumn, itemsOfColumn } from '../slicers/columnItems.ts';
import { FilterFrame } from '../slicers/FilterFrame.ts';
import { insertPivotSlicer, insertSlicer, insertTimeline, listForSlicers } from '../slicers/newSlicers.ts';
import { filteredPivots, isFilteredBy, withPivots } from '../slicers/pivotLinks.ts';
import { filteredColumn } from '../slicers/slicerFace.ts';
import { CT_slicerCacheDefinition } from '../slicers/slicerRecords.ts';
import { changeSlicer, connectable, type SlicerSettings, settingsOfSlicer } from '../slicers/slicerSettings.ts';
import { replaceFilterCache, replaceView, slicerCachesOf } from '../slicers/slicersOf.ts';
import { type Days, daysOf } from '../slicers/timelineDays.ts';
import { CTimeline, CTimelineCacheDefinition, type TimeLevel } from '../slicers/timelineRecords.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What slicers and timelines can be made for. */
export interface SlicerSource {
  /** The names of the columns or fields. */
  readonly columns: readonly string[];
  /** Those of them that hold days; timelines are for pivot tables alone. */
  readonly dates: readonly string[];
}

/** Buttons and bars on a sheet by which people filter tables and pivot tables. */
export const slicersApi = methodsOf<kwe_spreadsheet_api>()({
  /** What the table or the pivot table with the active cell offers; null without one. */
  kwe_getSlicerSource(): SlicerSource | null {
    const [pivot, table] = [this.activePivot(), this.activeTable()];
    if (pivot) {
      const fields = this.filterableFields(pivot);
      const dates = fields.filter(({ hasDays }) => hasDays);
      return fields.length ? { columns: fields.map(({ name }) => name), dates: dates.map(({ name }) => name) } : null;
    }
    if (!table?.isHeaderRow()) return null;
    return { columns: table.TableColumns.map(({ Name }) => Name ?? ''), dates: [] };
  },
  /** The fields of a pivot table that have values of their own, with the names that the source has for them. */
  filterableFields(pivot: PivotRecord): { name: string; source: string; hasDays: boolean }[] {
    const own = cacheOf(this.workbook!, pivot);
    if (!own || isFixed(pivot.table, own)) return [];
    return own.fields.flatMap((field, place) => {
      const hasDays = kindOfField(own, place) === 'dates';
      const name = pivot.table.fields[place]?.name || field.name;
      return field.isCalculated ? [] : { name, source: field.name, hasDays };
    });
  },

  /** Puts slicers for some columns or fields of the active table onto the sheet, by their places among those offered. */
  kwe_addSlicers(places: readonly number[]): void {
    this.addFilters(places, false);
  },
  /** The same for timelines, by places among the fields with days. */
  kwe_addTimelines(places: readonly number[]): void {
    this.addFilters(places, true);
  },
  addFilters(places: readonly number[], isTimeline: boolean): void {
    const [{ sheet, objectRender }, pivot, table] = [this.view, this.activePivot(), this.activeTable()];
    if (!sheet || places.length === 0 || !this.canEdit()) return;
    const show = (names: readonly string[]): void => objectRender.addSlicers(names, isTimeline);
    if (!pivot) {
      if (table) this.view.edit(() => show(places.map((colId) => insertSlicer(sheet, sheet, table, colId))));
      objectRender.revealSelected();
      objectRender.sendGraphicObjectProps();
      return;
    }
    const fields = this.filterableFields(pivot).filter(({ hasDays }) => hasDays || !isTimeline);
    const sources = places.flatMap((place) => fields[place]?.source ?? []);
    if (sources.length === 0) return;
    const insert = isTimeline ? insertTimeline : insertPivotSlicer;
    this.applyFilter(listForSlicers({ ws: sheet, pivot }, sources), () => {
      // Each of them may have changed the table.
      const now = (): PlacedPivot => ({
        ws: sheet,
        pivot: pivotsOf(sheet).find((one) => one.table.name === pivot.table.name)!,
      });
      show(sources.map((source) => insert(sheet, now(), source)));
    });
    objectRender.revealSelected();
    objectRender.sendGraphicObjectProps();
  },

  /** Changes pivot tables, and does what follows from that in the same step. */
  applyFilter(refreshing: Refreshing, follow: () => void = () => {}): void {
    if (refreshing.changes.length > 0 || refreshing.error || refreshing.skipped) this.changePivots(refreshing, follow);
    else this.view.edit(follow);
  },

  // Choosing

  kwe_chooseInSlicer(name: string, places: readonly number[]): void {
    const { workbook, view } = this;
    const cache = workbook?.getSlicerByName(name)?.cache;
    if (!(cache instanceof CT_slicerCacheDefinition) || !this.canEdit() || !this.takeTyped()) return;
    const column = filteredColumn(workbook!, cache);
    if (column) {
      this.settleCells();
      const { ws, table, colId } = column;
      const items = itemsOfColumn(ws, table, colId);
      const shown = places.length > 0 ? items.filter((_, place) => places.includes(place)) : items;
      view.edit(() => chooseInColumn(ws, table, colId, shown));
      this.tellRowsLeft((placed) => placed.table?.DisplayName === table.DisplayName, ws);
      return;
    }
    const all = cache.tabular?.items.map(({ x }) => x) ?? [];
    if (this.loadPivotData(filteredPivots(workbook!, cache).map(({ pivot }) => pivot)))
      this.changePivots(chooseItems(workbook!, cache, new Set(places.length > 0 ? places : all)));
  },

  kwe_chooseDays(name: string, days: Days | null): void {
    const { workbook } = this;
    const cache = workbook?.getSlicerByName(name)?.cache;
    if (!(cache instanceof CTimelineCacheDefinition) || !this.canEdit() || !this.takeTyped()) return;
    if (this.loadPivotData(filteredPivots(workbook!, cache).map(({ pivot }) => pivot)))
      this.changePivots(chooseDays(workbook!, cache, days));
  },

  kwe_setTimeLevel(name: string, level: TimeLevel): void {
    const { workbook, view } = this;
    const known = workbook?.getSlicerByName(name) ?? null;
    if (!known || !(known.view instanceof CTimeline) || !this.canEdit()) return;
    const next = known.view.with({ level, selectionLevel: level, scrollPosition: null });
    view.edit(() => replaceView(known.ws, known.view, next));
  },

  // Settings

  /** The name of the one selected slicer or timeline. */
  selectedSlicer(): string | null {
    const [selected, ...others] = this.getGraphicController()?.getSelectedArray() ?? [];
    return selected instanceof FilterFrame && others.length === 0 ? selected.name : null;
  },
  /** What it is like; null where none is selected. */
  kwe_getSlicer(): SlicerSettings | null {
    const { workbook } = this;
    const known = workbook?.getSlicerByName(this.selectedSlicer() ?? '') ?? null;
    return known && settingsOfSlicer(workbook!, known);
  },
  kwe_changeSlicer({ pivots, ...settings }: Partial<SlicerSettings>): void {
    const { workbook } = this;
    const name = this.selectedSlicer();
    if (!workbook || name === null || !this.canEdit()) return;
    if (pivots) this.connectSlicer(name, pivots);
    else this.view.edit(() => changeSlicer(workbook, name, settings));
    this.onSelection();
  },
  /** Lets a slicer filter other pivot tables: new ones show what is chosen, others keep what they show. */
  connectSlicer(name: string, pivots: SlicerSettings['pivots']): void {
    const workbook = this.workbook!;
    const cache = workbook?.getSlicerByName(name)?.cache;
    if (!cache) return;
    const wanted = connectable(workbook, cache).filter(({ ws, pivot }) =>
      pivots.some((one) => one.isConnected && one.name === pivot.table.name && one.sheet === ws.getName()),
    );
    if (wanted.length === 0) return;
    const added = wanted.filter((placed) => !isFilteredBy(cache, placed));
    const refreshing = this.chosenFor(name, added);
    const link = (): void => {
      const now = workbook.getSlicerByName(name)!.cache;
      const isWanted = ({ ws, pivot }: PlacedPivot): boolean =>
        wanted.some((one) => one.ws === ws && one.pivot.table.name === pivot.table.name);
      replaceFilterCache(workbook, now, withPivots(now, connectable(workbook, now).filter(isWanted)));
    };
    this.applyFilter(refreshing, link);
  },
  /** What pivot tables become that show the choice of a slicer, too. */
  chosenFor(name: string, added: readonly PlacedPivot[]): Refreshing {
    const workbook = this.workbook!;
    const cache = workbook.getSlicerByName(name)!.cache;
    if (cache instanceof CTimelineCacheDefinition)
      return chooseDays(workbook, cache, daysOf(cache.state?.selection ?? null), added);
    const chosen = new Set(cache.tabular?.items.flatMap(({ x, s }) => (s ? x : [])));
    return chooseItems(workbook, cache, chosen, added);
  },
  /** Whether a slicer decides what a field of a pivot table shows: then all that it filters follow. */
  slicerOfField(placed: PlacedPivot, field: string): CT_slicerCacheDefinition | null {
    const { workbook } = this;
    const isOf = (cache: CT_slicerCacheDefinition): boolean =>
      cache.sourceName === field && filteredPivots(workbook!, cache).length > 1 && isFilteredBy(cache, placed);
    return (workbook && slicerCachesOf(workbook).find(isOf)) ?? null;
  },
});
