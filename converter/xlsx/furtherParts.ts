import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { SourceLinks, TargetLinks } from '../binary/state.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

// Slicers, timelines and named views stand in parts that a sheet refers to from extensions, and cells that show data in a part
// that nothing in the sheet names. A sheet's record has one list of each kind.

/** Brings what the sheet's further parts hold under its root. */
export function gatherParts(links: SourceLinks, root: XmlElement): void {
  const contents = (relation: string): XmlElement[] =>
    links.idsOf(relation).flatMap((id) => links.open(id)?.readRoot() ?? []);
  const slicers = contents(Types.slicer.relationType).flatMap(({ children }) => children);
  if (slicers.length > 0) root.add(xml('slicers', {}, xml('x14:slicers', {}, slicers)));
  const timelines = contents(Types.timeline.relationType).flatMap(({ children }) => children);
  if (timelines.length > 0) root.add(xml('timelines', {}, timelines));
  const views = contents(Types.namedSheetViews.relationType)[0];
  if (views) root.add(xml('namedViews', {}, views));
  const [cells] = contents(Types.tableSingleCells.relationType);
  if (cells) root.add(cells);
  // Their relationships are made anew.
  root.children = root.children.filter(({ name }) => name !== 'x14:slicerList' && name !== 'x15:timelineRefs');
}

const tableSlicers = '{3A4CF648-6AED-40f4-86FF-DC5316D8AED3}';
const pivotSlicers = '{A8765BA9-456A-4dab-B4F3-ACF838C121DE}';
const timelineList = '{7E03D99C-DC04-49d9-9315-930204A7B6E9}';

/** The way back. Slicers of tables and those of pivot tables are not mixed in a part. */
export function spreadParts(links: TargetLinks, root: XmlElement, isOfTable: (cache: string) => boolean): void {
  const take = (name: string): XmlElement | undefined => {
    const found = root.child(name);
    if (found) root.children = root.children.filter((child) => child !== found);
    return found;
  };
  const slicers = take('slicers')?.children.flatMap(({ children }) => children) ?? [];
  for (const [uri, isWanted] of [
    [pivotSlicers, false],
    [tableSlicers, true],
  ] as const) {
    const some = slicers.filter((slicer) => isOfTable(slicer.get('cache') ?? '') === isWanted);
    if (some.length === 0) continue;
    const id = links.add(Types.slicer, () => xml('x14:slicers', {}, some));
    root.add(xml('ext', { uri }, xml('x14:slicerList', {}, xml('x14:slicer', { 'r:id': id }))));
  }
  const timelines = take('timelines')?.children ?? [];
  if (timelines.length > 0) {
    const id = links.add(Types.timeline, () => xml('x15:timelines', {}, timelines));
    root.add(xml('ext', { uri: timelineList }, xml('x15:timelineRefs', {}, xml('x15:timelineRef', { 'r:id': id }))));
  }
  const views = take('namedViews')?.children[0];
  if (views) links.add(Types.namedSheetViews, () => views);
  const cells = take('singleXmlCells');
  if (cells?.children.length) links.add(Types.tableSingleCells, () => cells);
}

/** The caches behind slicers and timelines, which a workbook refers to from extensions. */
export function gatherCaches(links: SourceLinks, workbook: XmlElement): void {
  const add = (name: string, relation: string): void => {
    const roots = links.idsOf(relation).flatMap((id) => links.open(id)?.readRoot() ?? []);
    if (roots.length > 0) workbook.add(xml(name, {}, roots));
  };
  add('slicerCaches', Types.slicerCache.relationType);
  add('timelineCaches', Types.timelineCache.relationType);
  const references = ['x14:slicerCaches', 'x15:slicerCaches', 'x15:timelineCacheRefs'];
  const furtherPivotCaches = workbook.children.filter(({ name }) => name in ownersOfPivotCaches);
  if (furtherPivotCaches.length > 0)
    workbook.obtain('pivotCaches').children.push(...furtherPivotCaches.flatMap(({ children }) => children));
  workbook.children = workbook.children.filter(
    ({ name }) => !references.includes(name) && !(name in ownersOfPivotCaches),
  );
}

/** Pivot caches without pivot tables stand in lists of their own. Slicers and timelines name them by numbers, which stand here. */
const ownersOfPivotCaches: Readonly<Record<string, readonly [caches: string, ...path: string[]]>> = {
  'x15:timelineCachePivotCaches': ['timelineCaches', 'x15:state'],
  'x14:pivotCaches': ['slicerCaches', 'x14:data', 'x14:tabular'],
};

/**
 * The way back for pivot caches that no pivot table has turned out to need. To be asked before the caches of slicers and
 * timelines leave the workbook; the answer is called with what is known of each pivot cache.
 */
export function spreadPivotCaches(
  workbook: XmlElement,
): (aboutCache: (cacheId: number) => { readonly isUsed: boolean; readonly slicerId: string | null }) => void {
  const owners = Object.entries(ownersOfPivotCaches).map(([list, [caches, ...path]]) => {
    const named = workbook.child(caches)?.children.map((cache) => cache.peek(...path)?.get('pivotCacheId'));
    return { list, named: new Set(named) };
  });
  return (aboutCache) => {
    const all = workbook.child('pivotCaches');
    if (!all) return;
    all.children = all.children.filter((cache) => {
      const { isUsed, slicerId } = aboutCache(Number(cache.get('cacheId')));
      const owner = isUsed || slicerId === null ? undefined : owners.find(({ named }) => named.has(slicerId));
      if (owner) workbook.obtain(owner.list).add(cache);
      return !owner;
    });
  };
}

/** The way back. Answers with the names of the caches that are those of tables. */
export function spreadCaches(links: TargetLinks, workbook: XmlElement): ReadonlySet<string> {
  const ofTables = new Set<string>();
  const extension = (name: string): XmlElement => workbook.child(name) ?? workbook.add(new XmlElement(name));
  for (const cache of workbook.child('slicerCaches')?.children ?? []) {
    const isOfTable = cache.find('x14:extLst', 'ext', 'x15:tableSlicerCache') !== undefined;
    if (isOfTable) ofTables.add(cache.get('name') ?? '');
    const id = links.add(Types.slicerCache, () => cache);
    extension(isOfTable ? 'x15:slicerCaches' : 'x14:slicerCaches').add(
      new XmlElement('x14:slicerCache', { 'r:id': id }),
    );
  }
  for (const cache of workbook.child('timelineCaches')?.children ?? []) {
    const id = links.add(Types.timelineCache, () => cache);
    extension('x15:timelineCacheRefs').add(new XmlElement('x15:timelineCacheRef', { 'r:id': id }));
  }
  workbook.children = workbook.children.filter(({ name }) => name !== 'slicerCaches' && name !== 'timelineCaches');
  return ofTables;
}
