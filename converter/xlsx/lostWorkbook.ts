import type { OpenXmlPart } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { SourcePackage } from '../package/SourcePackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** Filters have it; people don't know of it. */
const ownName = /_FilterDatabase$/;

interface Noted {
  readonly sheets: readonly string[];
  /** The names for cells. Nothing where the file does not tell which of its titles they are. */
  readonly names: readonly string[] | undefined;
}

/**
 * What a file notes of its sheets and names for programs that show no more than that: the kinds of sheets that it has come
 * first.
 */
function notedTitles(file: SourcePackage, kindsOfSheets: number): Noted {
  const part = file.parts.getPart('/docProps/app.xml');
  const root = part && file.readRoot(part);
  const titles = root?.find('ep:TitlesOfParts', 'vt:vector')?.children.map(({ text }) => text) ?? [];
  const heads = root?.find('ep:HeadingPairs', 'vt:vector')?.children ?? [];
  const counts = heads.flatMap((head) => Number(head.child('vt:i4')?.text) || []);
  if (counts.length === 0) return { sheets: titles, names: undefined };
  const count = counts.slice(0, kindsOfSheets).reduce((sum, one) => sum + one, 0);
  return { sheets: titles.slice(0, count), names: titles.slice(count).filter((name) => !ownName.test(name)) };
}

/** The caches of pivot tables, by the numbers that these have for them. */
function pivotCaches(ids: readonly string[], file: SourcePackage, main: OpenXmlPart): XmlElement[] {
  const caches = new Map(ids.map((id) => [main.getRelationship(id)?.targetFullName, id]));
  return file.numbered(Types.pivotTable).flatMap((table) => {
    const cache = file.related(table, 'pivotCacheDefinition', true)?.uri;
    const id = caches.get(cache);
    const cacheId = file.readRoot(table)?.get('cacheId');
    if (!id || !cacheId) return [];
    caches.delete(cache);
    return xml('pivotCache', { cacheId, 'r:id': id });
  });
}

const mostNamed = 10;

/** A workbook of the sheets that are still there. */
export function makeWorkbook(
  idsOf: (kind: string) => readonly string[],
  file: SourcePackage,
  main: OpenXmlPart,
): XmlElement | undefined {
  const kinds = ['worksheet', 'chartsheet', 'dialogsheet', 'xlMacrosheet'].map(idsOf).filter((ids) => ids.length > 0);
  const ids = kinds.flat();
  if (ids.length === 0) return undefined;
  const noted = notedTitles(file, kinds.length);
  const sheets = ids.map((id, index) => {
    const name = (noted.sheets.length >= ids.length && noted.sheets[index]) || `Sheet${index + 1}`;
    return xml('sheet', { name, sheetId: index + 1, 'r:id': id });
  });
  // Nothing else says which cells they mean.
  if (!noted.names) file.log('names of cells and print areas are lost, if there were any');
  else if (noted.names.length > 0) {
    const more = noted.names.length > mostNamed ? '…' : '';
    file.log(`the names of cells are lost: ${noted.names.slice(0, mostNamed).join(', ')}${more}`);
  }
  const books = idsOf('externalLink').map((id) => xml('externalReference', { 'r:id': id }));
  const caches = pivotCaches(idsOf('pivotCacheDefinition'), file, main);
  return xml(
    'workbook',
    {},
    xml('sheets', {}, sheets),
    books.length > 0 ? xml('externalReferences', {}, books) : undefined,
    caches.length > 0 ? xml('pivotCaches', {}, caches) : undefined,
  );
}
