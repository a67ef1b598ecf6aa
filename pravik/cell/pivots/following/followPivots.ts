import { c_oSerWorkbookTypes as T } from '../../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import {
  historyitem_Cell_ChangeArrayValueFormat,
  historyitem_Cell_ChangeValue,
  historyitem_Worksheet_RemoveCell,
  historyitem_Worksheet_SortCells,
} from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { keptOf } from '../../../common/base/records/keptItems.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import { cellsOf, type SpreadsheetHistoryItem } from '../../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { followSlicers } from '../../slicers/followSlicers.ts';
import { slicerIdOf } from '../../slicers/pivotLinks.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { setCaches, setPivots } from '../changePivots.ts';
import { keepFormats } from '../formats/keepFormats.ts';
import { cachesOf, pivotsOf } from '../pivotsOf.ts';

const { No, LockedCellPivot } = c_oKweError.ID;

/** A pivot table whose cells somebody has emptied is no more. */
function dropEmptyPivots(ws: Worksheet): void {
  const pivots = pivotsOf(ws);
  const isLeft = ({ table, ranges }: PivotRecord): boolean => {
    if (table.rowFields.length + table.colFields.length + table.dataFields.length === 0) return true;
    return ranges.some(({ r1, c1, r2, c2 }) =>
      ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => !cell.isNullText() || undefined),
    );
  };
  const left = pivots.filter(isLeft);
  if (left.length < pivots.length) setPivots(ws, left);
}

const usedCaches = ({ aWorksheets }: Workbook): Set<number> =>
  new Set(aWorksheets.flatMap((ws) => pivotsOf(ws).map(({ cacheId }) => cacheId)));

const valueChanges: readonly number[] = [
  historyitem_Cell_ChangeValue,
  historyitem_Cell_ChangeArrayValueFormat,
  historyitem_Worksheet_RemoveCell,
  historyitem_Worksheet_SortCells,
];

/** Whether a step changes cells of reports that are the same as before: these change with the pivot table alone. */
function changesReports(
  workbook: Workbook,
  before: ReadonlySet<PivotRecord>,
  changes: readonly SpreadsheetHistoryItem[],
): boolean {
  return workbook.aWorksheets.some((ws) => {
    const locked = pivotsOf(ws).flatMap((pivot) => (before.has(pivot) ? pivot.ranges : []));
    if (locked.length === 0) return false;
    const id = ws.getId();
    return changes.some((change) => {
      const cells = change.SheetId === id && valueChanges.includes(change.Type) ? cellsOf(change) : null;
      return cells !== null && locked.some((one) => one.isIntersect(cells));
    });
  });
}

/**
 * Looks at the pivot tables before a step. The function that it answers is called at the end of the step: nothing is left of
 * those that went with their cells or sheets, neither their data nor what only they had slicers for. It answers a member of
 * `c_oKweError.ID`: why the step can't be.
 */
export function followPivots(workbook: Workbook): (changes: readonly SpreadsheetHistoryItem[]) => number {
  const before = usedCaches(workbook);
  const pivots = new Set(workbook.aWorksheets.flatMap(pivotsOf));
  const settleSlicers = followSlicers(workbook);
  return (changes) => {
    if (before.size === 0) {
      settleSlicers();
      return No;
    }
    for (const ws of workbook.aWorksheets) dropEmptyPivots(ws);
    if (changesReports(workbook, pivots, changes)) return LockedCellPivot;
    for (const ws of workbook.aWorksheets) {
      const known = pivotsOf(ws);
      // What a refreshed report looks like follows from what was noted before.
      const formatted = known.map((pivot) => (pivots.has(pivot) ? keepFormats(ws, pivot, changes) : pivot));
      if (formatted.some((pivot, at) => pivot !== known[at])) setPivots(ws, formatted);
    }
    settleSlicers();
    const now = usedCaches(workbook);
    const caches = cachesOf(workbook);
    const hasSlicers = keptOf(workbook).some(({ item }) => item === T.SlicerCaches || item === T.TimelineCaches);
    const isLeft = (cache: CT_PivotCacheDefinition): boolean =>
      now.has(cache.id) || !before.has(cache.id) || (hasSlicers && slicerIdOf(cache) >= 0);
    const left = caches.filter(isLeft);
    if (left.length < caches.length) setCaches(workbook, left);
    return No;
  };
}
