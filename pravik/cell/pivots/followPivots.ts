import { c_oSerWorkbookTypes as T } from '../../common/base/codes/spreadsheetWorkbook.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { CT_PivotCacheDefinition } from './CT_PivotCacheDefinition.ts';
import { setCaches, setPivots } from './changePivots.ts';
import { cachesOf, pivotsOf } from './pivotsOf.ts';
import { relinkSlicers, slicerIdOf } from './slicerLinks.ts';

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

/**
 * Looks at the pivot tables before a step. The function that it answers is called at the end of the step: nothing is left of
 * those that went with their cells or sheets, neither their data nor what only they had slicers for.
 */
export function followPivots(workbook: Workbook): () => void {
  const before = usedCaches(workbook);
  return () => {
    if (before.size === 0) return;
    for (const ws of workbook.aWorksheets) dropEmptyPivots(ws);
    relinkSlicers(workbook);
    const now = usedCaches(workbook);
    const caches = cachesOf(workbook);
    const hasSlicers = keptOf(workbook).some(({ item }) => item === T.SlicerCaches || item === T.TimelineCaches);
    const isLeft = (cache: CT_PivotCacheDefinition): boolean =>
      now.has(cache.id) || !before.has(cache.id) || (hasSlicers && slicerIdOf(cache) >= 0);
    const left = caches.filter(isLeft);
    if (left.length < caches.length) setCaches(workbook, left);
  };
}
