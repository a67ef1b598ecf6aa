/*
 * Makes a new pivot table without fields over a block of source cells and applies it to the
 * workbook. The cache comes first, because the XML of the table has to name its number: either the
 * refreshed one of the tables that stand on the same source, or a new one with a free number,
 * filled from the cells. Then the table is written as XML, read by way of a record and fitted to
 * the cache. At the end one call applies it, together with the refreshed tables if the cache is
 * shared.
 */
import { CollaborativeEditing } from '../../common/base/globals.ts';
import type { Range } from '../base/Range.ts';
import { PivotRecord } from '../binary/pivotItems.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CT_PivotCacheDefinition } from './cache/CT_PivotCacheDefinition.ts';
import { dateFormatsOf, findSource, readColumns, readHeaders, type SourceCells } from './cache/readSource.ts';
import { refreshCache } from './cache/refreshCache.ts';
import type { SourceName } from './cache/sourceNames.ts';
import { applyAll, PivotChange } from './changePivots.ts';
import { freeNumber } from './freeNumbers.ts';
import { adaptTable } from './layout/adaptTable.ts';
import { cachesOf } from './pivotsOf.ts';
import { makeNode } from './records.ts';
import { allPivots, refreshPivots, uniqueNames } from './refreshPivots.ts';

const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);

/** A cache for cells, which a table or a name may stand for. */
function makeCache(id: number, source: SourceName): CT_PivotCacheDefinition {
  // Starts with no fields and no records; addPivot sends it through refreshCache, which gets the
  // names and columns of the source, before a table uses it.
  const root = makeNode('pivotCacheDefinition', { createdVersion: 6, refreshedVersion: 6, minRefreshableVersion: 3 }, [
    makeNode('cacheSource', { type: 'worksheet' }, [makeNode('worksheetSource', { ...source })]),
    makeNode('cacheFields', { count: 0 }),
  ]);
  return new CT_PivotCacheDefinition(id, bytesOf(root.toString()), null);
}

const unchangedLook = Object.fromEntries(
  ['Number', 'Border', 'Font', 'Pattern', 'Alignment'].map((part) => [`apply${part}Formats`, 0]),
);
function emptyTable(name: string, cacheId: number, start: Range, style: string): string {
  const root = makeNode(
    'pivotTableDefinition',
    {
      name,
      cacheId,
      ...unchangedLook,
      applyWidthHeightFormats: 1,
      dataCaption: 'Values',
      updatedVersion: 6,
      minRefreshableVersion: 3,
      useAutoFormatting: 1,
      itemPrintTitles: 1,
      createdVersion: 6,
      indent: 0,
      outline: 1,
      outlineData: 1,
      multipleFieldFilters: 0,
    },
    [
      makeNode('location', { ref: start.getName(), firstHeaderRow: 0, firstDataRow: 0, firstDataCol: 0 }),
      makeNode('pivotTableStyleInfo', {
        name: style,
        showRowHeaders: 1,
        showColHeaders: 1,
        showRowStripes: 0,
        showColStripes: 0,
        showLastColumn: 1,
      }),
    ],
  );
  return root.toString();
}

/** In a session, each of those who are there has numbers of his own for names. */
function freeName(workbook: Workbook): string {
  const taken = new Set(allPivots(workbook).map(({ pivot }) => pivot.table.name.toLowerCase()));
  // With place 1 and count 3 the numbers tried are 2, 5, 8, so two people who add a table at the
  // same moment can't take the same name. Alone it is 1, 2, 3.
  const { place, count } = CollaborativeEditing?.ownTurn ?? { place: 0, count: 1 };
  let number = 1 + place;
  while (taken.has(`pivottable${number}`)) number += count;
  return `PivotTable${number}`;
}

/** The first cell of the source whose column has no name. */
export function namelessColumn(source: SourceCells): string | null {
  const place = readHeaders(source).indexOf(null);
  const { sheet, range } = source;
  return place < 0 ? null : `${quoted(sheet.getName())}!${sheet.getCell3(range.r1, range.c1 + place).getName()}`;
}

/** A pivot table without fields. Those that there are of the same source share the cache, and are refreshed. */
export function addPivot(ws: Worksheet, start: Range, source: SourceCells, name: SourceName): PivotChange {
  const { workbook } = ws;
  const isSame = (cache: CT_PivotCacheDefinition): boolean => {
    const own = findSource(workbook, cache.source);
    return own?.sheet === source.sheet && own.range.isEqual(source.range) && !cache.isFixed;
  };
  const known = cachesOf(workbook).find(isSame);
  // Without a known cache the number compared is undefined, so the list stays empty and no refresh
  // is tried.
  const sharing = allPivots(workbook).flatMap(({ pivot }) => (pivot.cacheId === known?.id ? pivot : []));
  const refreshing = sharing.length > 0 ? refreshPivots(workbook, sharing) : null;
  // A null for refreshing fails here, too, as undefined is not 0. If one of the others fails, is
  // skipped or has isCovering set, the new table gets its own cache and their changes are dropped.
  const isShared =
    refreshing?.error === 0 && refreshing.skipped === 0 && !refreshing.changes.some((one) => one.isCovering);
  let cache = isShared ? refreshing.caches[0]! : null;
  if (!cache) {
    const id = freeNumber(cachesOf(workbook).map((one) => one.id));
    const names = uniqueNames(readHeaders(source).map((text) => text ?? ''));
    cache = refreshCache(makeCache(id, name), names, readColumns(source), () => false, dateFormatsOf(source)).cache;
  }
  const style = workbook.TableStyles.getUsual(true);
  const draft = new PivotRecord(cache.id, bytesOf(emptyTable(freeName(workbook), cache.id, start, style)));
  const table = draft.copy();
  // Each field keeps its place, as [0, 1, 2] for three columns, since nothing was arranged before.
  adaptTable(table, cache, { cache, fields: cache.fields.map((_, place) => place) });
  const change = new PivotChange(ws, null, table, cache, draft);
  applyAll(workbook, [...(isShared ? refreshing.changes : []), change], [cache]);
  return change;
}
