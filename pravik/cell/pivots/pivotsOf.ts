/*
 * Finds the pivot tables of sheets and the pivot caches of a workbook among the items that each
 * keeps, and resolves what these name by number. A table leads to its cache by the cache's id, and
 * a cell leads to its table by the ranges that the table covers. Number formats are gathered from
 * the XML text of both tables and caches.
 */
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { readOnce } from '../belongings/keptLists.ts';
import { type PivotRecord, readPivotCaches, readPivotTables } from '../binary/pivotItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { Num } from '../styles/Num.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { CT_PivotCacheDefinition } from './cache/CT_PivotCacheDefinition.ts';

/** The pivot tables among the things that a sheet keeps, now or before a change. */
export const pivotsIn = readOnce(SheetItem.PivotTables, readPivotTables);
export const cachesIn = readOnce(BookItem.PivotCaches, readPivotCaches);

export const pivotsOf = (ws: Worksheet): readonly PivotRecord[] => pivotsIn(keptOf(ws));
export const cachesOf = (workbook: Workbook): readonly CT_PivotCacheDefinition[] => cachesIn(keptOf(workbook));
export const cacheOf = (workbook: Workbook, { cacheId }: PivotRecord): CT_PivotCacheDefinition | null =>
  cachesOf(workbook).find(({ id }) => id === cacheId) ?? null;

/**
 * A range takes the column first, the reverse of the parameters here: row 4 and column 2 are asked
 * as contains(2, 4).
 */
export const pivotAt = (ws: Worksheet, row: number, col: number): PivotRecord | null =>
  pivotsOf(ws).find(({ ranges }) => ranges.some((range) => range.contains(col, row))) ?? null;

/** The format that a file knows by a number. */
export function numberFormat(workbook: Workbook, id: number): Num {
  const f = workbook.fileStyles.numbers.get(id);
  // A number that the file's styles don't list goes on as an id alone.
  return f === undefined ? new Num({ id }) : new Num({ f });
}

/** The number formats that pivot tables and their caches name by numbers. */
export function numberFormatsOfPivots(workbook: Workbook): Set<number> {
  const ids = new Set<number>();
  const find = (source: Uint8Array): void => {
    // The set holds a number once, however many elements name it.
    for (const [, id] of new TextDecoder().decode(source).matchAll(/\bnumFmtId="(\d+)"/g)) ids.add(Number(id));
  };
  for (const ws of workbook.aWorksheets) for (const { source } of pivotsOf(ws)) find(source);
  for (const { definition } of cachesOf(workbook)) find(definition);
  return ids;
}
