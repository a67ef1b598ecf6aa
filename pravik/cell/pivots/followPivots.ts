import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  historyitem_Cell_ChangeArrayValueFormat,
  historyitem_Cell_ChangeValue,
  historyitem_Cell_Num,
  historyitem_Worksheet_RemoveCell,
  historyitem_Worksheet_SortCells,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { c_oSerWorkbookTypes as T } from '../../common/base/codes/spreadsheetWorkbook.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import type { SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { CT_PivotCacheDefinition } from './CT_PivotCacheDefinition.ts';
import { dataPlace } from './CT_pivotTableDefinition.ts';
import { setCaches, setPivots } from './changePivots.ts';
import { cachesOf, pivotsOf } from './pivotsOf.ts';
import { relinkSlicers, slicerIdOf } from './slicerLinks.ts';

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
    return changes.some(
      ({ SheetId, Type, Range: cells }) =>
        SheetId === id && cells !== null && valueChanges.includes(Type) && locked.some((one) => one.isIntersect(cells)),
    );
  });
}

/** The number format that all values of a data field have; null where there are several. */
function formatOfValues(ws: Worksheet, { table }: PivotRecord, data: number): string | null {
  const { range, location, rowItems, colItems, rowFields } = table;
  const isOnRows = rowFields.includes(dataPlace);
  let code: string | null = null;
  for (const [row, item] of rowItems.entries())
    for (const [col, other] of colItems.entries()) {
      if ((isOnRows ? item.i : other.i) !== data) continue;
      let own: string | null = null;
      ws._getCellNoEmpty(range!.r1 + location.firstDataRow + row, range!.c1 + location.firstDataCol + col, (cell) => {
        if (cell && !cell.isNullText()) own = cell.getNumFormatStr();
      });
      if (own === null || own === code) continue;
      if (code !== null) return null;
      code = own;
    }
  return code;
}

/** A number format that all values of a field were given is the field's own: other programs ask there. */
function keepNumberFormats(ws: Worksheet, changes: readonly SpreadsheetHistoryItem[]): void {
  const pivots = pivotsOf(ws);
  if (pivots.length === 0) return;
  const id = ws.getId();
  const formatted = changes.flatMap(({ SheetId, Type, Range: cells }) =>
    SheetId === id && Type === historyitem_Cell_Num && cells ? cells : [],
  );
  if (formatted.length === 0) return;
  const { fileStyles } = ws.workbook;
  const next = pivots.map((pivot) => {
    if (!formatted.some((cells) => pivot.table.range?.isIntersect(cells))) return pivot;
    const formats = pivot.table.dataFields.map((_, data) => formatOfValues(ws, pivot, data));
    const ids = formats.map((code) => (code === null ? null : fileStyles.numberOf(code)));
    const isSame = pivot.table.dataFields.every(({ numFmtId }, at) => ids[at] === null || ids[at] === (numFmtId ?? 0));
    if (isSame) return pivot;
    const table = pivot.copy();
    for (const [at, field] of table.dataFields.entries()) field.numFmtId = ids[at] ?? field.numFmtId;
    return pivot.with(table);
  });
  if (next.some((one, at) => one !== pivots[at])) setPivots(ws, next);
}

/**
 * Looks at the pivot tables before a step. The function that it answers is called at the end of the step: nothing is left of
 * those that went with their cells or sheets, neither their data nor what only they had slicers for. It answers a member of
 * `c_oKweError.ID`: why the step can't be.
 */
export function followPivots(workbook: Workbook): (changes: readonly SpreadsheetHistoryItem[]) => number {
  const before = usedCaches(workbook);
  const pivots = new Set(workbook.aWorksheets.flatMap(pivotsOf));
  return (changes) => {
    if (before.size === 0) return No;
    for (const ws of workbook.aWorksheets) dropEmptyPivots(ws);
    if (changesReports(workbook, pivots, changes)) return LockedCellPivot;
    for (const ws of workbook.aWorksheets) keepNumberFormats(ws, changes);
    relinkSlicers(workbook);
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
