/*
 * Carries a pivot table over to changed fields, items or values. Each exported function works out
 * lists that lead from old places to new ones, then hands them to one recursive walk over the XML
 * tree, which renumbers what elements refer to and takes out entries about things that are gone.
 * Old numbers are the keys throughout, so lookups have to happen before a number is overwritten.
 * Items and values are matched by object identity, so a copy of one would count as gone.
 */
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import {
  type CT_pivotTableDefinition,
  type DataField,
  dataPlace,
  type PivotField,
  valuesField,
} from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { type CacheValue, keyOf, orderOfValues } from '../cache/cacheValues.ts';
import type { NewCache } from '../cache/refreshCache.ts';
import { makeItem, type PivotItem } from '../fields/fieldItems.ts';
import { rulesOf } from '../fields/pivotFilters.ts';
import { childOf } from '../records.ts';

/** Elements that are about fields and items, and go with these. */
const entries = ['format', 'conditionalFormat', 'chartFormat', 'filter', 'autoSortScope'];
/** Files leave them out where they are empty. */
const lists = ['formats', 'conditionalFormats', 'chartFormats', 'filters'];

/** Where things are now that elements name by number; -1 for what is gone. */
interface Places {
  /**
   * Indexed by the old number: [0, -1, 1] says that field 1 is gone and field 2 is now field 1.
   */
  readonly fields: readonly number[];
  /** By the numbers of fields before. */
  readonly items: ReadonlyMap<number, readonly number[]>;
  /** Elements about what is gone. */
  readonly dropped: Set<XmlNode>;
}

/** Lets what an element says of fields and items follow these. False for one of which something is gone. */
function follow(node: XmlNode, places: Places): boolean {
  // A missing attribute has to stay null, since Number(null) is 0 and would name the first field.
  const number = (name: string): number | null => {
    const text = node.getAttribute(name);
    return text === null ? null : Number(text);
  };
  // Answers the old number if the field is gone, and null otherwise. Callers must compare with
  // null, because a lost field 0 answers 0.
  const move = (name: string): number | null => {
    const before = number(name);
    // Places beyond all fields stand for the values.
    if (before === null || before < 0 || before >= places.fields.length) return null;
    const now = places.fields[before]!;
    if (now >= 0 && now !== before) node.putAttribute(name, String(now));
    return now < 0 ? before : null;
  };
  if (node.name === 'reference') {
    // Looked up under the old field number, so this has to precede the move of the attribute
    // below.
    const items = places.items.get(number('field') ?? -1);
    const gone = new Set<XmlNode | string>();
    let isAnyLeft = false;
    for (const child of node.elements()) {
      const item = child.name === 'x' ? Number(child.getAttribute('v') ?? 0) : null;
      const now = item === null ? undefined : items?.[item];
      if (now !== undefined && now < 0) gone.add(child);
      else if (item !== null) isAnyLeft = true;
      if (now !== undefined && now >= 0 && now !== item) child.putAttribute('v', String(now));
    }
    // With item places [0, -1, 1], a reference to items 1 and 2 keeps one x, now with v 1, while a
    // reference to item 1 alone is given up as a whole.
    if (gone.size > 0) {
      if (!isAnyLeft) return false;
      node.children = node.children.filter((child) => !gone.has(child));
      node.putAttribute('count', String([...node.elements()].length));
    }
    if (move('field') !== null) return false;
  } else if (node.name === 'pivotArea' && move('field') !== null) return false;
  else if (node.name === 'filter') {
    // Places of values are there only when followValues starts the walk; the walk of adaptTable
    // leaves this number as it is.
    const measure = number('iMeasureFld');
    const now = measure === null ? undefined : places.items.get(valuesField)?.[measure];
    if (now !== undefined && now >= 0) node.putAttribute('iMeasureFld', String(now));
    if ((now !== undefined && now < 0) || move('fld') !== null) return false;
  }
  // Children go first, since this fills the set that the next line reads. A loss climbs from a
  // reference through its parents up to the nearest element listed in entries; that one is
  // removed, and the list around it stays.
  followAll(node, places);
  return [...node.elements()].every((child) => !places.dropped.has(child) || entries.includes(child.name));
}

function followAll(parent: XmlNode, places: Places): void {
  const { dropped } = places;
  for (const child of parent.elements()) if (!follow(child, places)) dropped.add(child);
  const isGone = (child: XmlNode | string): boolean => {
    if (typeof child === 'string') return false;
    // The children were followed before this runs, so a list that has just lost its last entry is
    // found empty here.
    if (parent.parent === null && lists.includes(child.name)) return [...child.elements()].length === 0;
    return dropped.has(child) && entries.includes(child.name);
  };
  if (!parent.children.some(isGone)) return;
  parent.children = parent.children.filter((child) => !isGone(child));
  if (parent.getAttribute('count') !== null) parent.putAttribute('count', String([...parent.elements()].length));
}

/** Lets orders, rules and formats follow the values that they are about, when these have come, gone or changed places. */
export function followValues(table: CT_pivotTableDefinition, before: readonly DataField[]): void {
  const { fields, root, dataFields } = table;
  // Values A, B, C that became C, A give [1, -1, 0].
  const places = before.map((one) => dataFields.indexOf(one));
  // Values added behind the old ones move nothing, so there is nothing to follow.
  if (places.every((to, from) => to === from)) return;
  const scopeOf = ({ node }: PivotField): XmlNode | null => childOf(node, 'autoSortScope');
  // Noted before the walk, which may take a sort scope out. A field that loses its scope has no
  // value left to sort by and falls back to ascending order.
  const sorted = fields.filter(scopeOf);
  followAll(root, { fields: fields.map((_, at) => at), items: new Map([[valuesField, places]]), dropped: new Set() });
  for (const field of sorted) if (!scopeOf(field)) field.sortType = 'ascending';
  const ruled = new Set(rulesOf(table).map(({ field }) => field));
  for (const [place, { node }] of fields.entries()) if (!ruled.has(place)) node.putAttribute('measureFilter', null);
}

/** Gives the items of a field another order. What names them by their places follows. */
export function reorderItems(table: CT_pivotTableDefinition, place: number, items: readonly PivotItem[]): void {
  const field = table.fields[place]!;
  // Old place to new place: a, b, c put in the order c, a, b gives [1, 2, 0], so a page that had
  // chosen item 2 now has item 0. The new list must hold the same item objects.
  const places = field.items.map((item) => items.indexOf(item));
  field.items = [...items];
  for (const page of table.pageFields)
    if (page.fld === place && page.item !== null) page.item = places[page.item] ?? page.item;
  // A base item beyond the list has no entry in places and keeps its number.
  for (const data of table.dataFields)
    if (data.baseField === place) data.baseItem = places[data.baseItem] ?? data.baseItem;
  const fields = table.fields.map((_, at) => at);
  followAll(table.root, { fields, items: new Map([[place, places]]), dropped: new Set() });
}

/** Puts new items where the order of the field has them. Answers where those are that it had. */
function updateItems(
  table: CT_pivotTableDefinition,
  field: PivotField,
  place: number,
  before: number,
  old: CT_PivotCacheDefinition,
  cache: CT_PivotCacheDefinition,
): number[] {
  const { items: values, group, shared, formulaItems } = cache.fields[place]!;
  const known = field.items;
  const wasGrouping = old.fields[before]?.group?.isGrouping === true;
  // Indexes into groups mean nothing among plain values. With -1 these items fail the range check
  // below, and each value gets a new item instead.
  if (group?.isGrouping !== true && wasGrouping) for (const item of known) item.x = item.x === null ? null : -1;
  if (group?.isGrouping && before >= 0) {
    // Spans of numbers and years may have come before the known ones.
    const last = values.length - 1;
    // Spans of numbers are known by their beginnings: the last one may have had another end.
    const keyOfGroup = (value: CacheValue): string =>
      group.by === 'range' && group.byHand === null ? keyOf(value).replace(/(?<=\d)-.*$/, '') : keyOf(value);
    // The lookbehind cuts only at a minus that follows a digit: 10-19 becomes 10, and -10--1
    // becomes -10.
    const byKey = new Map(values.map((value, at) => [keyOfGroup(value), at]));
    const previous = old.fields[before]?.items ?? [];
    for (const item of known) {
      const value = item.x === null ? undefined : previous[item.x];
      if (value === undefined) continue;
      // The first and last groups of an automatic grouping are matched by position, not by key:
      // when 6 groups become 8, index 5 turns into 7.
      const isEdge = wasGrouping && group.byHand === null && (item.x === 0 || item.x === previous.length - 1);
      item.x = isEdge ? (item.x === 0 ? 0 : last) : (byKey.get(keyOfGroup(value)) ?? -1);
    }
  }
  const unused = new Set<number>();
  if (!group?.isGrouping)
    for (const [at, node] of cache.sharedNodes(place).entries()) if (node.getAttribute('u') === '1') unused.add(at);
  const rank = (x: number | null): number => x ?? 0;
  const compareValues = orderOfValues(shared, table.options.customListSort);
  const compare = (one: number | null, other: number | null): number =>
    group?.isGrouping
      ? rank(one) - rank(other)
      : compareValues(shared[rank(one)] ?? null, shared[rank(other)] ?? null) || rank(one) - rank(other);
  // Without grouping x has not been translated, so known items count on their values having kept
  // their indexes in the new cache.
  const data = known.filter(({ t, x }) => t === null && x !== null && x >= 0 && x < values.length);
  const subtotals = known.filter(({ t }) => t !== null);
  // The usual subtotal is an entry of its own, but for fields above the report.
  const hasSubtotal = field.defaultSubtotal && subtotals.some(({ t }) => t === 'default');
  if (field.defaultSubtotal && !hasSubtotal) subtotals.push(makeItem({ t: 'default' }));
  else if (!field.defaultSubtotal)
    subtotals.splice(0, subtotals.length, ...subtotals.filter(({ t }) => t !== 'default'));
  // Items that formulas work out stand behind the others.
  const isLast = ({ x }: PivotItem): number => Number(formulaItems.has(rank(x)));
  const compareItems = (one: PivotItem, other: PivotItem, sign: number): number =>
    isLast(one) - isLast(other) || compare(one.x, other.x) * sign;
  const isSorted = (sign: number): boolean =>
    data.every((item, at) => at === 0 || compareItems(data[at - 1]!, item, sign) <= 0);
  // A manual order that happens to be sorted is kept sorted: c, b, a with a new d becomes d, c, b,
  // a, while b, a, c gets d at its end. A single item is sorted both ways and must not count as
  // descending. This has to be judged before new items are added.
  const isDescending =
    field.sortType === 'descending' || (field.sortType === 'manual' && data.length > 1 && isSorted(-1));
  const isOrdered = field.sortType !== 'manual' || isDescending || isSorted(1);
  // Where some items are hidden, new ones start hidden too, unless the field asks to include them.
  const isFiltered = data.some(({ h }) => h) && !field.includeNewItemsInFilter;
  const used = new Set(data.map(({ x }) => x));
  for (let x = 0; x < values.length; x++) {
    if (used.has(x)) continue;
    data.push(makeItem({ x, h: isFiltered }));
  }
  for (const item of data) item.m = unused.has(item.x!);
  if (isOrdered) data.sort((one, other) => compareItems(one, other, isDescending ? -1 : 1));
  field.items = [...data, ...subtotals];
  // The old array was replaced, not altered, so its order still gives the old places; items that
  // were filtered out answer -1.
  const now = new Map(field.items.map((item, at) => [item, at]));
  return known.map((item) => now.get(item) ?? -1);
}

/** Lets a pivot table be about another cache, in which fields and items may have come or gone. */
export function adaptTable(table: CT_pivotTableDefinition, old: CT_PivotCacheDefinition, next: NewCache): void {
  const { cache, fields: places } = next;
  const before = table.fields;
  const fields = cache.fields.map((_, place) => {
    const own = places.indexOf(place);
    return before[own] ?? table.makeField();
  });
  const items = new Map<number, number[]>();
  // Keyed by the old field number, as the tree, pages and values still use it at this point.
  for (const [place, field] of fields.entries()) {
    const own = places.indexOf(place);
    if (field.items.length > 0 || field.axis !== null)
      items.set(own, updateItems(table, field, place, own, old, cache));
  }
  const move = (list: readonly number[]): number[] =>
    list.flatMap((field) => (field === dataPlace ? field : (places[field] ?? -1) >= 0 ? places[field]! : []));
  table.fields = fields;
  table.rowFields = move(table.rowFields);
  table.colFields = move(table.colFields);
  table.pageFields = table.pageFields.filter(({ fld }) => (places[fld] ?? -1) >= 0);
  for (const page of table.pageFields) {
    // Reads the old field number, which is replaced two lines on. If the chosen item is gone, the
    // page is left with no choice.
    const moved = page.item === null ? undefined : items.get(page.fld)?.[page.item];
    if (moved !== undefined) page.item = moved < 0 ? null : moved;
    page.fld = places[page.fld]!;
  }
  // The full old list is kept for followValues, which compares it with the filtered one.
  const values = table.dataFields;
  table.dataFields = values.filter(({ fld }) => (places[fld] ?? -1) >= 0);
  for (const data of table.dataFields) {
    const moved = items.get(data.baseField)?.[data.baseItem];
    if (moved !== undefined && moved >= 0) data.baseItem = moved;
    data.baseField = places[data.baseField] ?? data.baseField;
    data.fld = places[data.fld]!;
  }
  // The place for values on an axis is of use only with two or more of them.
  if (table.dataFields.length < 2) {
    table.rowFields = table.rowFields.filter((field) => field !== dataPlace);
    table.colFields = table.colFields.filter((field) => field !== dataPlace);
  }
  // Fields or items added at the end leave all old places as they were, and the walk can be
  // skipped.
  const isSame =
    places.every((place, own) => place === own) &&
    [...items.values()].every((list) => list.every((to, from) => to === from));
  if (!isSame) followAll(table.root, { fields: places, items, dropped: new Set() });
  // Comes last because it takes field numbers in the tree to be the new ones already.
  followValues(table, values);
}
