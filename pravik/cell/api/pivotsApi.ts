import { c_oKweConfirm, c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { getShortDateFormat } from '../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { runsToText } from '../../common/numbers/runs.ts';
import { readEntry } from '../../common/textImport/readEntry.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import { quoted, sheetsIn } from '../calculation/rewriteFormula.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { dayInCache, dayInCells } from '../pivots/cache/cacheValues.ts';
import { type SourceCells, sourceOf } from '../pivots/cache/readSource.ts';
import type { SourceName } from '../pivots/cache/sourceNames.ts';
import { applyAll } from '../pivots/changePivots.ts';
import { fieldButtonsOf, fieldsBeside } from '../pivots/fields/fieldButtons.ts';
import type { GroupedBy } from '../pivots/fields/fieldGroup.ts';
import { isGroupedByHand } from '../pivots/fields/groupByHand.ts';
import { type Grouping, groupingOf, kindOfField } from '../pivots/fields/groupField.ts';
import { type PivotRule, rulesOf } from '../pivots/fields/pivotFilters.ts';
import { noteReaders } from '../pivots/following/movedCells.ts';
import { arrangedAgain } from '../pivots/layout/arrangeAgain.ts';
import {
  arrange,
  type ChosenItems,
  changePivot,
  filterPivotField,
  foldPivotItem,
  groupPivotField,
  groupPivotItems,
  itemsOfField,
  limitPivotField,
  movePivotItems,
  type PivotItemChoice,
  type PivotOrder,
  type PivotSettings,
  settingsOfPivot,
  sortedAt,
  sortPivotField,
} from '../pivots/layout/arrangePivot.ts';
import { foldableAt, isOfLabels, labelAt, labelNear, labelsIn, siblingsAt } from '../pivots/layout/labelAt.ts';
import { addPivot, namelessColumn } from '../pivots/newPivot.ts';
import { cacheOf, pivotAt, pivotsOf } from '../pivots/pivotsOf.ts';
import { allPivots, isFixed, type Refreshing, refreshPivots } from '../pivots/refreshPivots.ts';
import { findPlace } from '../sheet/links/linkPlace.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { chooseItems } from '../slicers/chooseItems.ts';
import { listAround } from '../view/listTotals.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The pivot table that a sheet has by the name of another one, or of the same as it was. */
const pivotNamed = (ws: Worksheet, { table: { name } }: PivotRecord): PivotRecord | null =>
  (ws.workbook.aWorksheets.includes(ws) && pivotsOf(ws).find(({ table }) => table.name === name)) || null;
const fieldsOf = ({ workbook }: Worksheet, pivot: PivotRecord): string =>
  JSON.stringify(cacheOf(workbook, pivot)?.fields.map(({ name }) => name));

/** More records than these take a while. */
const recordsAtOnce = 20_000;
const nothing: Refreshing = { changes: [], caches: [], error: 0, skipped: 0 };

export interface PivotGrouping {
  readonly field: number;
  /** Several items are selected, to be put together. */
  readonly isByHand: boolean;
  readonly canGroup: boolean;
  readonly canUngroup: boolean;
}

/** Pivot tables: reports that sum up the rows of a list. */
export const pivotsApi = methodsOf<kwe_spreadsheet_api>()({
  /** The pivot table with the active cell. */
  activePivot(): PivotRecord | null {
    const { sheet, activeCell } = this.view;
    return sheet && pivotAt(sheet, activeCell.r1, activeCell.c1);
  },
  /** The field whose button a cell of the sheet has; null for other cells. */
  pivotFieldAt(row: number, col: number): number | null {
    const { sheet } = this.view;
    return (sheet && fieldButtonsOf(sheet).find((one) => one.row === row && one.col === col)?.field) ?? null;
  },

  /** Reads the sources again: that of the pivot table with the active cell, or with `isAll` of every one. */
  kwe_refreshPivotTables(isAll = false): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit() || !this.takeTyped()) return;
    const active = this.activePivot();
    const wanted = allPivots(workbook).filter(({ pivot }) => isAll || !active || pivot === active);
    const refresh = (): Refreshing =>
      refreshPivots(
        workbook,
        wanted.flatMap(({ ws, pivot }) => pivotNamed(ws, pivot) ?? []),
      );
    if (wanted.length === 0) return;
    this.layOutPivots(
      wanted.map(({ pivot }) => pivot),
      refresh,
      (found) => this.changePivots(found, () => {}, refresh),
    );
  },

  /** The cells that a text names as a source, or why there can't be a pivot table of them. */
  readPivotSource(text: string): SourceCells | { readonly nameless: string | null } {
    const { sheet } = this.view;
    const place = sheet && findPlace(sheet, text);
    const source = place && sourceOf(place.sheet, place.range);
    const nameless = source && namelessColumn(source);
    return source && !nameless ? source : { nameless };
  },
  /** What a new pivot table could be made from: the table with the active cell, or the cells around this. */
  kwe_getPivotSource(): string {
    this.waitingChanges.run();
    const { sheet, activeCell, selectedRange, hasSeveralCells } = this.view;
    if (!sheet) return '';
    const table = this.activeTable();
    if (table?.DisplayName) return table.DisplayName;
    const range = hasSeveralCells ? selectedRange : listAround(sheet, activeCell.r1, activeCell.c1);
    return `${quoted(sheet.getName())}!${range.getName()}`;
  },
  /** How files name a source. */
  sourceName(text: string, { sheet, range }: SourceCells): SourceName {
    // A table or a name stays the source, whatever becomes of its cells.
    const name = text.slice(text.lastIndexOf('!') + 1).trim();
    if (/[:$]/.test(name) || g_oRangeCache.getKweRange(name)) return { ref: range.getName(), sheet: sheet.getName() };
    const [place] = sheetsIn(text);
    const owner = place === undefined ? this.view.sheet : this.workbook!.getWorksheetByName(place);
    const isOwn = owner && this.workbook!.dependencyFormulas.namesOf(owner).has(name.toLowerCase());
    return isOwn ? { name, sheet: owner.getName() } : { name };
  },
  /** What the pivot table with the active cell is made from, as people write it. */
  kwe_getSourceOfPivot(): string {
    const pivot = this.activePivot();
    const source = pivot && cacheOf(this.workbook!, pivot)?.source;
    if (!source) return '';
    return (source.sheet ? `${quoted(source.sheet)}!` : '') + (source.name ?? source.ref ?? '');
  },
  kwe_setSourceOfPivot(text: string): void {
    if (!this.takeTyped()) return;
    const [pivot, source] = [this.activePivot(), this.readPivotSource(text)];
    if (!pivot || !this.workbook || !this.canEdit() || !('sheet' in source)) return;
    if (this.view.allows(source.sheet.checkSources([source.range])))
      this.changePivots(refreshPivots(this.workbook, [pivot], this.sourceName(text, source)));
  },
  isPivotPlace(text: string): boolean {
    const { sheet } = this.view;
    return sheet !== null && text.trim() !== '' && findPlace(sheet, text) !== null;
  },
  /** Makes a pivot table without fields: at a cell that a text names, or with null on a new sheet. */
  kwe_addPivotTable(text: string, target: string | null = null): boolean {
    const { workbook, view } = this;
    if (!this.takeTyped()) return false;
    const source = this.readPivotSource(text);
    const place = target !== null && view.sheet ? findPlace(view.sheet, target) : null;
    if (!workbook || !this.canEdit() || !('sheet' in source) || (target !== null && !place)) return false;
    if (!view.allows(source.sheet.checkSources([source.range]))) return false;
    const name = this.sourceName(text, source);
    const start = place
      ? new Range(place.range.c1, place.range.r1, place.range.c1, place.range.r1)
      : new Range(0, 2, 0, 2);
    if (place) {
      const { r1, c1 } = start;
      const error = place.sheet.checkPivotReportLocationForError([new Range(c1, r1, c1 + 2, r1 + 17)]);
      if (!view.allows(error)) return false;
    }
    const add = (): void => {
      this.changeSheets(() => {
        const ws = place?.sheet ?? workbook.createWorksheet(view.sheet?.getIndex() ?? null);
        addPivot(ws, start, source, name);
        workbook.setActive(ws.getIndex());
      });
      view.select(start);
      this.onSelection();
    };
    const isCovering = place?.sheet.checkPivotReportLocationForConfirm([
      new Range(start.c1, start.r1, start.c1 + 2, start.r1 + 17),
    ]);
    if (!isCovering) add();
    else
      this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmReplaceRange, (isWanted: boolean) => {
        if (isWanted) add();
      });
    return true;
  },

  /** What the pivot table with the active cell is like; null without one. */
  kwe_getPivotTable(): PivotSettings | null {
    const pivot = this.activePivot();
    return pivot && settingsOfPivot(this.view.sheet!, pivot);
  },
  /**
   * Files may leave out what reports are made from. Before one changes, that is read from its source, as a step of its own.
   * Answers whether all of it is there.
   */
  loadPivotData(pivots: readonly PivotRecord[]): boolean {
    const { workbook } = this;
    const isMissing = (pivot: PivotRecord): boolean => cacheOf(workbook!, pivot)?.records === null;
    const lacking = pivots.filter(isMissing);
    if (!workbook || lacking.length === 0) return true;
    this.changePivots(refreshPivots(workbook, lacking));
    return !lacking.some(isMissing);
  },
  /**
   * Finds what a change makes of pivot tables, and makes it. Where that takes long, a sign says so first, and the page answers in
   * between.
   */
  layOutPivots(pivots: readonly PivotRecord[], find: () => Refreshing, make: (found: Refreshing) => void): void {
    const records = pivots.map((pivot) => cacheOf(this.workbook!, pivot)?.count ?? 0);
    let found: Refreshing | null = null;
    this.changeAfterSign(
      Math.max(...records) > recordsAtOnce,
      // Others may have changed the workbook meanwhile.
      () => make(found?.changes.every((change) => change.isCurrent) ? found : find()),
      () => {
        found = find();
      },
    );
  },
  /**
   * Makes a change of the pivot table with the active cell, which that cell stays in. One that goes by cells of the report
   * means others after somebody else has changed that.
   */
  changeActivePivot(change: (ws: Worksheet, pivot: PivotRecord) => Refreshing, isByCells = false): void {
    const [pivot, { sheet }] = [this.activePivot(), this.view];
    const cache = pivot && sheet && cacheOf(sheet.workbook, pivot);
    if (!pivot || !sheet || !this.canEdit()) return;
    if (!cache || isFixed(pivot.table, cache)) {
      this.view.allows(c_oKweError.ID.PivotSource);
      return;
    }
    const current = this.loadPivotData([pivot]) ? this.activePivot() : null;
    if (!current) return;
    const fields = fieldsOf(sheet, current);
    const repeat = (): Refreshing => {
      const now = pivotNamed(sheet, current);
      return now && fieldsOf(sheet, now) === fields ? change(sheet, now) : nothing;
    };
    const keepCell = (result: Refreshing): void => {
      const own = result.changes.find((one) => one.isOf({ ws: sheet, pivot: current }));
      const { r1, c1 } = this.view.activeCell;
      if (own && !own.ranges.some((range) => range.contains(c1, r1)))
        this.view.select(new Range(own.range.c1, own.range.r1, own.range.c1, own.range.r1));
    };
    this.layOutPivots([current], repeat, (result) =>
      this.changePivots(result, () => keepCell(result), isByCells ? null : repeat),
    );
  },
  kwe_changePivotTable(settings: Partial<PivotSettings>): void {
    const source = this.readPivotSource(this.kwe_getSourceOfPivot());
    const isArranging = [settings.filters, settings.columns, settings.rows, settings.values].some(Boolean);
    if (isArranging && 'sheet' in source && !this.view.allows(source.sheet.checkSources([source.range]))) return;
    const seen = this.kwe_getPivotTable();
    this.changeActivePivot((ws, pivot) => {
      const wanted = seen ? arrangedAgain(settings, seen, settingsOfPivot(ws, pivot)) : settings;
      const numberOf = (code: string): number => ws.workbook.fileStyles.numberOf(code);
      return changePivot(ws, pivot, { change: (table, cache) => arrange(table, cache, wanted, numberOf) });
    });
  },
  /** The items of a field that can be shown alone. */
  kwe_getPivotItems(field: number): PivotItemChoice[] {
    const pivot = this.activePivot();
    return pivot ? itemsOfField(this.view.sheet!, pivot, field) : [];
  },
  kwe_filterPivotField(field: number, shown: readonly number[]): void {
    this.changeActivePivot((ws, pivot) => {
      const slicer = this.slicerOfField({ ws, pivot }, cacheOf(ws.workbook, pivot)!.fields[field]?.name ?? '');
      if (!slicer || shown.length === 0) return filterPivotField(ws, pivot, field, new Set(shown));
      const { items } = pivot.table.fields[field]!;
      return chooseItems(ws.workbook, slicer, new Set(shown.flatMap((place) => items[place]?.x ?? [])));
    });
  },
  /** The fields whose labels stand in the same column, so that one button is for all of them. */
  kwe_getPivotFieldsBeside(field: number): readonly number[] {
    const pivot = this.activePivot();
    return pivot ? fieldsBeside(pivot.table, field) : [];
  },
  /** The rule by which a field shows some of its items. */
  kwe_getPivotRule(field: number): PivotRule | null {
    const pivot = this.activePivot();
    return (pivot && rulesOf(pivot.table).find((rule) => rule.field === field)) ?? null;
  },
  /** Shows the items of a field for which a rule about labels or sums holds; null shows all. */
  kwe_limitPivotField(field: number, rule: Parameters<typeof limitPivotField>[3]): void {
    this.changeActivePivot((ws, pivot) => limitPivotField(ws, pivot, field, rule));
  },
  /** Sorts by labels, or with a place among the values by these. */
  kwe_sortPivotField(field: number, order: PivotOrder, value: number | null = null): void {
    this.changeActivePivot((ws, pivot) => sortPivotField(ws, pivot, field, order, value));
  },
  /** Sorts the field of the active cell's row: by its labels, or by the values in the cell's column. */
  sortActivePivot(order: PivotOrder): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeActivePivot((ws, pivot) => {
      const sorted = sortedAt(pivot, r1, c1);
      return sorted ? sortPivotField(ws, pivot, sorted.field, order, sorted.data) : nothing;
    }, true);
  },
  /** Whether items are below that of the active cell, or of its row, and hidden or not; null without any. */
  kwe_isPivotItemFolded(): boolean | null {
    const [pivot, { r1, c1 }] = [this.activePivot(), this.view.activeCell];
    return (pivot && foldableAt(pivot, r1, c1)?.isFolded) ?? null;
  },
  kwe_foldPivotItem(): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeActivePivot((ws, pivot) => foldPivotItem(ws, pivot, r1, c1), true);
  },
  kwe_getPivotGroups(field: number): readonly GroupedBy[] {
    const pivot = this.activePivot();
    const cache = pivot && cacheOf(this.workbook!, pivot);
    return cache ? groupingOf(cache, field) : [];
  },
  /** How long the groups of a field are, and where they begin and end where somebody has said so, as people read it. */
  kwe_getPivotSpans(field: number): { readonly interval: string; readonly start: string; readonly end: string } {
    const pivot = this.activePivot();
    const group = pivot && cacheOf(this.workbook!, pivot)?.fields[field]?.group;
    const { interval = 1, start = null, end = null } = group?.isGrouping && !group.byHand ? group.spans : {};
    const isOfDays = group != null && group.by !== 'range';
    const format = oNumFormatCache.get(isOfDays ? getShortDateFormat() : 'General');
    const text = (value: number | null): string =>
      value === null ? '' : runsToText(format.format(isOfDays ? dayInCells(value) : value, CellValueType.Number));
    return { interval: String(interval), start: text(start), end: text(end) };
  },
  /** A number or a day that somebody types; null for all else. Days count as in caches, whatever year the workbook begins with. */
  readPivotEdge(text: string): number | null {
    const typed = readEntry(text);
    return typed && (typed.bDate ? dayInCache(typed.value) : typed.value);
  },
  /** Groups the values of a field; nothing to group by shows them for themselves. */
  kwe_groupPivotField(field: number, grouping: Grouping): void {
    this.changeActivePivot((ws, pivot) => groupPivotField(ws, pivot, field, grouping));
  },
  /** The selected labels, if they are of one field. */
  selectedPivotItems(): ChosenItems | null {
    const [pivot, { selectedRange }] = [this.activePivot(), this.view];
    return pivot && labelsIn(pivot, selectedRange);
  },
  /**
   * What can be grouped at the selected labels: several items by hand, or all values of a field of dates or numbers. Null for
   * labels with which neither is possible.
   */
  kwe_getPivotGrouping(): PivotGrouping | null {
    const [chosen, pivot] = [this.selectedPivotItems(), this.activePivot()];
    const cache = pivot && cacheOf(this.workbook!, pivot);
    if (!chosen || !cache || isFixed(pivot.table, cache)) return null;
    const { field, places } = chosen;
    const group = cache.fields[field]?.group ?? null;
    // Further parts of dates are fields of their own.
    const base = group?.isGrouping && !group.byHand ? (group.base ?? field) : field;
    const isByHand = places.length > 1;
    const canGroup = isByHand || kindOfField(cache, base) !== 'texts';
    const canUngroup = group?.isGrouping === true;
    return canGroup || canUngroup ? { field: base, isByHand, canGroup, canUngroup } : null;
  },
  /** Puts the selected items together; with false, takes the selected groups apart. */
  kwe_groupPivotItems(isTogether: boolean): void {
    const chosen = this.selectedPivotItems();
    const grouping = this.kwe_getPivotGrouping();
    if (!chosen || !grouping) return;
    this.changeActivePivot((ws, pivot) => {
      const isByHand = isGroupedByHand(cacheOf(ws.workbook, pivot)!, chosen.field);
      return isTogether || isByHand
        ? groupPivotItems(ws, pivot, chosen, isTogether)
        : groupPivotField(ws, pivot, grouping.field, { by: [] });
    });
  },
  /** Where the item of the active cell can go among those beside it. */
  kwe_getPivotMoves(): { readonly isUp: boolean; readonly isDown: boolean } {
    const [pivot, { r1, c1 }] = [this.activePivot(), this.view.activeCell];
    const place = pivot && labelAt(pivot.table, r1, c1)?.place;
    const siblings = pivot ? siblingsAt(pivot, r1, c1) : [];
    const at = siblings.indexOf(place ?? -1);
    return { isUp: at > 0, isDown: at >= 0 && at < siblings.length - 1 };
  },
  /** Puts the item of the active cell so many places further among those beside it. */
  kwe_movePivotItem(steps: number): void {
    const { r1, c1 } = this.view.activeCell;
    this.changeActivePivot((ws, pivot) => {
      const label = labelAt(pivot.table, r1, c1);
      const siblings = siblingsAt(pivot, r1, c1);
      const at = siblings.indexOf(label?.place ?? -1);
      const target = siblings[Math.max(0, Math.min(at + steps, siblings.length - 1))];
      if (!label || target === undefined || target === label.place) return nothing;
      return movePivotItems(ws, pivot, { field: label.field, places: [label.place] }, target, steps > 0);
    }, true);
  },
  /** Labels that somebody drags to another place of their field change their order. False for all other cells. */
  dragPivotItems(from: Range, to: Range): boolean {
    const { sheet } = this.view;
    const pivot = sheet && pivotAt(sheet, from.r1, from.c1);
    const chosen = pivot && isOfLabels(pivot.table, from) ? labelsIn(pivot, from, true) : null;
    if (!pivot || !chosen) return false;
    const { field, places } = chosen;
    const isForwards = to.r1 > from.r1 || to.c1 > from.c1;
    const target = labelNear(pivot.table, field, isForwards ? to.r2 : to.r1, isForwards ? to.c2 : to.c1);
    if (target === null) return false;
    this.changeActivePivot((ws, own) => movePivotItems(ws, own, { field, places }, target, isForwards));
    return true;
  },
  kwe_removePivotTable(): void {
    const pivot = this.activePivot();
    if (!pivot) return;
    this.changeSheet((sheet) => sheet._deletePivotTable(pivot));
  },

  /**
   * Asks before other cells are covered. "kwe_onConfirmAction" gets a callback for the answer. `repeat` finds the change anew
   * where somebody else has changed the pivot tables at the same moment.
   */
  changePivots(
    { changes, caches, error, skipped, lost }: Refreshing,
    onDone: () => void = () => {},
    repeat: (() => Refreshing) | null = null,
  ): void {
    const { workbook, view } = this;
    if (skipped) view.allows(skipped);
    if (!workbook || !view.allows(error) || changes.length === 0) return;
    const apply = (): void => {
      // Who arranges a report sees what moves in it.
      const findMoved = lost ? noteReaders(changes) : null;
      const isDone = view.edit(() => {
        applyAll(workbook, changes, caches);
        for (const { ws, range } of changes) view.fitColumns(range, true, ws);
        onDone();
      });
      if (isDone && lost?.length)
        this.sendEvent('kwe_onError', c_oKweError.ID.PivotFieldsGone, c_oKweError.Level.NoCritical, lost.join(', '));
      const moved = isDone && findMoved?.();
      if (moved && moved.length > 0) this.warnOfFormulas(c_oKweError.ID.PivotCellsMoved, moved);
      if (isDone && repeat) sheetHistory().Points[sheetHistory().Index]!.again = again;
      this.onSelection();
    };
    const again = (): boolean => {
      const next = repeat!();
      const isPossible = next.changes.length > 0 && !next.error && !next.changes.some(({ isCovering }) => isCovering);
      if (isPossible) this.changePivots(next, () => {}, repeat);
      return isPossible;
    };
    if (!changes.some(({ isCovering }) => isCovering)) apply();
    else
      this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmReplaceRange, (isWanted: boolean) => {
        // Others may have changed the workbook since the question.
        if (isWanted && this.workbook === workbook && changes.every((change) => change.isCurrent)) apply();
      });
  },
});
