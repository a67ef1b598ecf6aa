/*
 * Builds a new pivot cache when items are put into a group by hand or taken out of one. Both
 * operations turn chosen places in the report into places among the cached values, then describe
 * the wanted state as a function from an item to the value of its group. From that function the
 * whole grouping is written anew into a fresh parse of the cache definition, while the records are
 * handed on as they are. If ungrouping leaves each item standing for itself, the group field is
 * dropped instead.
 */
import { translateManager } from '../../../common/base/translateManager.ts';
import { XmlTree } from '../../../common/customxml/XmlTree.ts';
import type { CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { type CacheValue, keyOf, nodeOf } from '../cache/cacheValues.ts';
import type { NewCache } from '../cache/refreshCache.ts';
import { childOf, childrenOf, makeNode, placeChild, placeList } from '../records.ts';
import { dropFields, fieldOrder, fieldsAbove, freeFieldName } from './groupField.ts';

// Items that somebody puts together are a field of their own, whose items are the groups, and all others as they are.

/** The field with the groups of another one's items; -1 where nobody has put any together. */
const groupsOf = ({ fields }: CT_PivotCacheDefinition, base: number): number =>
  fields.findIndex(({ group }) => group !== null && group.byHand !== null && group.base === base);

/** A cache in which each item of a field belongs to one of some groups. Groups stand in the order of the items. */
export function withGroups(
  old: CT_PivotCacheDefinition,
  base: number,
  order: readonly number[],
  groupOf: (item: number) => CacheValue,
): NewCache {
  const tree = XmlTree.parse(new TextDecoder().decode(old.definition))!;
  const nodes = childrenOf(childOf(tree.root, 'cacheFields'), 'cacheField');
  const { items, name } = old.fields[base]!;
  const groups = new Map<string, { readonly value: CacheValue; readonly place: number }>();
  const places = new Array<number>(items.length).fill(0);
  // The set visits each item once, those of the report first, then the ones it doesn't list, so
  // none is left without a group. A group gets its number when its first item comes up: with order
  // 2, 0, 1, where 2 stands alone and 0 and 1 share a group, places become 1, 1, 0.
  for (const item of new Set([...order, ...items.keys()])) {
    const value = groupOf(item);
    const key = keyOf(value);
    if (!groups.has(key)) groups.set(key, { value, place: groups.size });
    places[item] = groups.get(key)!.place;
  }
  const group = makeNode('fieldGroup', { base }, [
    makeNode(
      'discretePr',
      { count: places.length },
      places.map((v) => makeNode('x', { v })),
    ),
    makeNode(
      'groupItems',
      { count: groups.size },
      [...groups.values()].map(({ value }) => nodeOf(value)),
    ),
  ]);
  // Without such a field this is -1, so no node is found and a new field is made below.
  const known = groupsOf(old, base);
  const node = nodes[known];
  if (node) {
    // The new element replaces the old one whole, so the link to a further field has to be carried
    // over.
    const par = childOf(node, 'fieldGroup')?.getAttribute('par');
    if (par) group.putAttribute('par', par);
    placeChild(node, 'fieldGroup', group, fieldOrder);
  } else {
    const own = nodes[base]!;
    const above = childOf(own, 'fieldGroup') ?? makeNode('fieldGroup');
    // Must run before the push: the count of nodes is the place that the new field is about to
    // get, 5 where there are fields 0 to 4. A link that is there already stays.
    if (above.getAttribute('par') === null) above.putAttribute('par', String(nodes.length));
    placeChild(own, 'fieldGroup', above, fieldOrder);
    nodes.push(makeNode('cacheField', { name: freeFieldName(nodes, name), numFmtId: 0, databaseField: 0 }, [group]));
  }
  placeList(tree.root, 'cacheFields', nodes, ['cacheSource', 'cacheFields']);
  const definition = new TextEncoder().encode(tree.toString());
  // A new field goes last, so the old ones keep their places and each maps to itself.
  return { cache: new CT_PivotCacheDefinition(old.id, definition, old.records), fields: old.fields.map((_, at) => at) };
}

/** The cache without groups that nobody needs any more. */
function withoutFields(old: CT_PivotCacheDefinition, gone: readonly number[]): NewCache {
  const tree = XmlTree.parse(new TextDecoder().decode(old.definition))!;
  const { left, fields } = dropFields(childrenOf(childOf(tree.root, 'cacheFields'), 'cacheField'), gone);
  placeList(tree.root, 'cacheFields', left, ['cacheSource', 'cacheFields']);
  const definition = new TextEncoder().encode(tree.toString());
  return { cache: new CT_PivotCacheDefinition(old.id, definition, old.records), fields };
}

/** Puts items of a field into a new group, out of the groups that they were in. */
export function groupItems(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
  field: number,
  places: readonly number[],
): NewCache {
  const { items } = cache.fields[field]!;
  const group = cache.fields[groupsOf(cache, field)]?.group;
  // An item without a group counts as its own value, which makes it a group of one.
  const groupOf = (item: number): CacheValue => group?.items[group.byHand![item] ?? -1] ?? items[item] ?? null;
  const taken = new Set([...items, ...(group?.items ?? [])].map(keyOf));
  const word = translateManager.getValue('Group');
  let number = 1;
  while (taken.has(keyOf(word + number))) number++;
  const order = table.fields[field]!.items.flatMap(({ x }) => x ?? []);
  // Places count the entries of the report, whereas x counts the values of the cache; the two
  // differ once a report is sorted.
  const chosen = new Set(places.map((place) => table.fields[field]!.items[place]?.x));
  return withGroups(cache, field, order, (item) => (chosen.has(item) ? word + number : groupOf(item)));
}

/** Takes groups apart again. With the last one, their field goes. */
export function ungroupItems(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
  field: number,
  places: readonly number[],
): NewCache {
  const { group } = cache.fields[field]!;
  const { items } = cache.fields[group!.base!]!;
  // Here x is the place of a group, not of a base item, since the field is the one that holds the
  // groups.
  const chosen = new Set(places.map((place) => table.fields[field]!.items[place]?.x));
  const groupOf = (item: number): CacheValue => {
    const own = group!.byHand![item] ?? -1;
    return chosen.has(own) ? (items[item] ?? null) : (group!.items[own] ?? null);
  };
  if (items.every((value, item) => keyOf(groupOf(item)) === keyOf(value)))
    return withoutFields(cache, [field, ...fieldsAbove(cache, field)]);
  // The order comes from the base field, because its items are what gets numbered.
  const order = table.fields[group!.base!]!.items.flatMap(({ x }) => x ?? []);
  return withGroups(cache, group!.base!, order, groupOf);
}

/**
 * The loose comparison also covers a field that doesn't exist. Ungrouping relies on both
 * conditions, as it reads the base and the list without checking them.
 */
export const isGroupedByHand = ({ fields }: CT_PivotCacheDefinition, field: number): boolean =>
  fields[field]?.group?.byHand != null && fields[field].group.base !== null;
