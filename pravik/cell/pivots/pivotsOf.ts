import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/spreadsheetWorkbook.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { type PivotRecord, readPivotCaches, readPivotTables } from '../binary/pivotItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { CT_PivotCacheDefinition } from './CT_PivotCacheDefinition.ts';

/** What a list of records holds is read once, and again when there is another list in its place. */
function readOnce<Entry>(item: number, read: (bytes: Uint8Array) => Entry[]): (kept: KeptItems) => readonly Entry[] {
  const known = new WeakMap<Uint8Array, readonly Entry[]>();
  const none: readonly Entry[] = [];
  return (kept) => {
    const record = kept.find((one) => one.item === item);
    if (!record) return none;
    let entries = known.get(record.bytes);
    if (!entries) {
      entries = read(record.bytes);
      known.set(record.bytes, entries);
    }
    return entries;
  };
}
/** The pivot tables among the things that a sheet keeps, now or before a change. */
export const pivotsIn = readOnce(SheetItem.PivotTables, readPivotTables);
const cachesIn = readOnce(BookItem.PivotCaches, readPivotCaches);

export const pivotsOf = (ws: Worksheet): readonly PivotRecord[] => pivotsIn(keptOf(ws));
export const cachesOf = (workbook: Workbook): readonly CT_PivotCacheDefinition[] => cachesIn(keptOf(workbook));
export const cacheOf = (workbook: Workbook, { cacheId }: PivotRecord): CT_PivotCacheDefinition | null =>
  cachesOf(workbook).find(({ id }) => id === cacheId) ?? null;

export const pivotAt = (ws: Worksheet, row: number, col: number): PivotRecord | null =>
  pivotsOf(ws).find(({ ranges }) => ranges.some((range) => range.contains(col, row))) ?? null;

/** The number formats that pivot tables and their caches name by numbers. */
export function numberFormatsOfPivots(workbook: Workbook): Set<number> {
  const ids = new Set<number>();
  const find = (source: Uint8Array): void => {
    for (const [, id] of new TextDecoder().decode(source).matchAll(/\bnumFmtId="(\d+)"/g)) ids.add(Number(id));
  };
  for (const ws of workbook.aWorksheets) for (const { source } of pivotsOf(ws)) find(source);
  for (const { definition } of cachesOf(workbook)) find(definition);
  return ids;
}
