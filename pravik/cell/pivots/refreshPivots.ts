import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type CT_pivotTableDefinition, dataPlace, isShownStrangely } from './CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from './cache/CT_PivotCacheDefinition.ts';
import { dateFormatsOf, findSource, readColumns, readHeaders, type SourceCells } from './cache/readSource.ts';
import { type NewCache, refreshCache } from './cache/refreshCache.ts';
import { type SourceName, withSource } from './cache/sourceNames.ts';
import { applyAll, checkAll, PivotChange, setPivots } from './changePivots.ts';
import { columnsBehind } from './fields/calculatedFields.ts';
import { itemFormulasOf } from './fields/calculatedItems.ts';
import { isKnownRule, rulesOf } from './fields/pivotFilters.ts';
import { adaptTable } from './layout/adaptTable.ts';
import { cacheOf, cachesOf, pivotsOf } from './pivotsOf.ts';
import { childOf } from './records.ts';

const { No, PivotSource, PivotWithoutColumnName } = c_oKweError.ID;

export interface PlacedPivot {
  readonly ws: Worksheet;
  readonly pivot: PivotRecord;
}

export const allPivots = (workbook: Workbook): PlacedPivot[] =>
  workbook.aWorksheets.flatMap((ws) => pivotsOf(ws).map((pivot) => ({ ws, pivot })));

/** Whether all fields that a report names are there. */
function isSound(table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): boolean {
  const { fields, rowFields, colFields, pageFields, dataFields } = table;
  const places = [...rowFields, ...colFields].filter((place) => place !== dataPlace);
  const named = [...places, ...pageFields.map(({ fld }) => fld), ...dataFields.map(({ fld }) => fld)];
  const count = cache.fields.length;
  // Of a damaged file, the end may be missing.
  if (fields.some(({ dataField }, place) => dataField && !dataFields.some(({ fld }) => fld === place))) return false;
  return table.range !== null && fields.length === count && named.every((place) => place >= 0 && place < count);
}

/** Why a report can't be worked out here. */
export type FixedBy = 'source' | 'model' | 'calculatedField' | 'calculatedItem' | 'shownAs' | 'filter' | 'damage';

/** Why a report can't be worked out here, and keeps what it shows; null for one that can. */
export function whyFixed(table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): FixedBy | null {
  const { dataFields } = table;
  const { type, isElsewhere } = cache.source;
  if (type !== 'worksheet') return 'model';
  if (isElsewhere) return 'source';
  if (childOf(cache.root, 'calculatedMembers') || itemFormulasOf(cache, table) === null) return 'calculatedItem';
  if (!isSound(table, cache)) return 'damage';
  if (dataFields.some(({ fld }) => columnsBehind(cache, fld) === null)) return 'calculatedField';
  if (dataFields.some(isShownStrangely)) return 'shownAs';
  return rulesOf(table).every(isKnownRule) ? null : 'filter';
}
export const isFixed = (table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): boolean =>
  whyFixed(table, cache) !== null;

/** Names of columns as a cache has them: no two are the same. */
export function uniqueNames(names: readonly string[]): string[] {
  const taken = new Set<string>();
  return names.map((name) => {
    let own = name;
    for (let number = 2; taken.has(own.toLowerCase()); number++) own = name + number;
    taken.add(own.toLowerCase());
    return own;
  });
}

/** A cache with what its source holds now, or the number of an error. */
function readAgain(
  old: CT_PivotCacheDefinition,
  source: SourceCells,
  tables: readonly CT_pivotTableDefinition[],
): NewCache | number {
  const names = readHeaders(source);
  if (names.includes(null)) return PivotWithoutColumnName;
  const isListed = (_name: string, place: number): boolean =>
    tables.some(({ fields }) => fields[place]?.axis != null || (fields[place]?.items.length ?? 0) > 0);
  return refreshCache(old, uniqueNames(names as string[]), readColumns(source), isListed, dateFormatsOf(source));
}

/** What refreshing does: nothing has changed before it is applied. */
export interface Refreshing {
  readonly changes: readonly PivotChange[];
  readonly caches: readonly CT_PivotCacheDefinition[];
  /** Why nothing can change: a member of `c_oKweError.ID`. */
  readonly error: number;
  /** Why some of the pivot tables stay as they are. */
  readonly skipped: number;
  /** Fields that pivot tables have shown and lose, since no column of the source is called so any more. */
  readonly lost?: readonly string[];
}

/** The names of the fields that a pivot table shows. */
function shownFields({ fields, dataFields }: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): string[] {
  const isShown = (place: number): boolean =>
    fields[place]?.axis != null || dataFields.some(({ fld }) => fld === place);
  return cache.fields.flatMap(({ name }, place) => (isShown(place) ? name : []));
}

/** Reads the sources of pivot tables again, or another one. All tables that share a cache follow. */
export function refreshPivots(
  workbook: Workbook,
  wanted: readonly PivotRecord[],
  instead: SourceName | null = null,
): Refreshing {
  const changes: PivotChange[] = [];
  const caches: CT_PivotCacheDefinition[] = [];
  const lost = new Set<string>();
  let skipped: number = No;
  for (const known of cachesOf(workbook)) {
    const old = instead ? withSource(known, instead) : known;
    const own = allPivots(workbook).filter(({ pivot }) => pivot.cacheId === old.id);
    if (!own.some(({ pivot }) => wanted.includes(pivot))) continue;
    const source = findSource(workbook, old.source);
    const isAnyFixed = own.some(({ pivot }) => isFixed(pivot.table, old));
    const next =
      source && !isAnyFixed
        ? readAgain(
            old,
            source,
            own.map(({ pivot }) => pivot.table),
          )
        : PivotSource;
    if (typeof next === 'number') {
      skipped = next;
      continue;
    }
    caches.push(next.cache);
    for (const { ws, pivot } of own) {
      const isLost = (name: string): boolean => next.fields[old.fields.findIndex((one) => one.name === name)]! < 0;
      for (const name of shownFields(pivot.table, old).filter(isLost)) lost.add(name);
      const table = pivot.copy();
      adaptTable(table, old, next);
      changes.push(new PivotChange(ws, pivot, table, next.cache));
    }
  }
  return { changes, caches, error: checkAll(changes), skipped, lost: [...lost] };
}

/** Finds out what stands in the rows and columns of reports whose file doesn't say it. Their cells stay as they are. */
function readUnknownRows(workbook: Workbook): void {
  for (const ws of workbook.aWorksheets) {
    const known = pivotsOf(ws);
    const read = known.map((pivot) => {
      const { table } = pivot;
      const cache = cacheOf(workbook, pivot);
      const isUnknown = table.rowItems.length + table.colItems.length === 0;
      if (!isUnknown || !cache?.records || !table.range || isFixed(table, cache)) return pivot;
      return new PivotChange(ws, pivot, pivot.copy(), cache).asShown() ?? pivot;
    });
    if (read.some((pivot, at) => pivot !== known[at])) setPivots(ws, read);
  }
}

/** The pivot tables of a new file that are to be worked out at once: it asks for that, or has no cells for them. */
export function refreshOnOpening(workbook: Workbook): void {
  readUnknownRows(workbook);
  const wanted = allPivots(workbook).filter(({ ws, pivot }) => {
    const cache = cacheOf(workbook, pivot);
    const { range, rowFields, dataFields } = pivot.table;
    if (!cache || !range || rowFields.length + dataFields.length === 0) return false;
    const { r1, c1, r2, c2 } = range;
    const isWritten = ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => !cell.isNullText() || undefined);
    return (cache.isRefreshedOnLoad || !isWritten) && findSource(workbook, cache.source) !== null;
  });
  for (const { pivot } of wanted) {
    // What was refreshed together with another one is there by now.
    if (!allPivots(workbook).some((one) => one.pivot === pivot)) continue;
    const { changes, caches, error } = refreshPivots(workbook, [pivot]);
    if (error === No && !changes.some(({ isCovering }) => isCovering)) applyAll(workbook, changes, caches);
  }
}
