import { c_oSerWorkbookTypes as T } from '../../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { keptOf } from '../../../common/base/records/keptItems.ts';
import { XmlTree } from '../../../common/customxml/XmlTree.ts';
import { changeKept } from '../../belongings/followers.ts';
import { writePivotCaches } from '../../binary/pivotItems.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import { cachesOf } from '../pivotsOf.ts';
import { childOf } from '../records.ts';
import { CT_PivotCacheDefinition } from './CT_PivotCacheDefinition.ts';

/** What a cache is made from: a table or a name, which may be that of a sheet, or cells. */
export type SourceName =
  { readonly name: string; readonly sheet?: string | null } | { readonly ref: string; readonly sheet: string };

/** The same cache with another source, whose values it doesn't have yet. */
export function withSource(cache: CT_PivotCacheDefinition, source: SourceName): CT_PivotCacheDefinition {
  const tree = XmlTree.parse(new TextDecoder().decode(cache.definition));
  const cells = childOf(childOf(tree?.root ?? null, 'cacheSource'), 'worksheetSource');
  if (!tree || !cells) return cache;
  for (const key of ['name', 'ref', 'sheet'] as const)
    cells.putAttribute(key, (source as Partial<Record<typeof key, string | null>>)[key] ?? null);
  return new CT_PivotCacheDefinition(cache.id, new TextEncoder().encode(tree.toString()), cache.records);
}

/** Lets pivot tables follow a table or a name that is called otherwise, or is no more. Sheets may have others that are called so. */
export function renamePivotSource(
  workbook: Workbook,
  name: string,
  source: SourceName,
  isMeant: (sheet: string | null) => boolean = () => true,
): void {
  const isOf = ({ source: { isElsewhere, name: known, sheet } }: CT_PivotCacheDefinition): boolean =>
    !isElsewhere && known?.toLowerCase() === name.toLowerCase() && isMeant(sheet);
  const caches = cachesOf(workbook);
  if (!caches.some(isOf)) return;
  const follow = (cache: CT_PivotCacheDefinition): CT_PivotCacheDefinition =>
    withSource(cache, 'name' in source ? { ...source, sheet: cache.source.sheet } : source);
  const bytes = writePivotCaches(caches.map((cache) => (isOf(cache) ? follow(cache) : cache)));
  changeKept(
    workbook,
    keptOf(workbook).map((one) => (one.item === T.PivotCaches ? { item: one.item, bytes } : one)),
  );
}
