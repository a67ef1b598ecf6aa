import { type XmlNode, XmlTree } from '../../../common/customxml/XmlTree.ts';
import { columnsBehind } from '../fields/calculatedFields.ts';
import { FieldGroup } from '../fields/fieldGroup.ts';
import { childOf, childrenOf, makeNode, placeChild, placeList } from '../records.ts';
import { type CacheField, CT_PivotCacheDefinition } from './CT_PivotCacheDefinition.ts';
import { CacheColumn, writeRecords } from './cacheRecords.ts';
import { CacheDate, type CacheValue, dayInCells, isoOf, isTime, keyOf, nodeOf } from './cacheValues.ts';

// A cache is never changed: refreshing makes another one. Values keep their places in it, so that what names them is still
// right; those that the source doesn't have any more stay, and are marked.

export interface NewCache {
  readonly cache: CT_PivotCacheDefinition;
  /** For each field that there was, its place now; -1 for one that is gone. */
  readonly fields: readonly number[];
}

const longText = 255;
const [shortDate, hoursOfDay, hoursOnAndOn] = ['14', '20', '46'];
/** The number of the format for a new field. Days look as those of the source. */
function dateFormatFor(dates: readonly CacheDate[], ofSource: number | null): string {
  if (!dates.every(isTime)) return String(ofSource ?? shortDate);
  return dates.every(({ serial }) => dayInCells(serial) < 1) ? hoursOfDay : hoursOnAndOn;
}

/** Whether the numbers of a column may be the times of a race, which are parts of a day. */
function isOfRace(values: readonly CacheValue[]): boolean {
  const first = values.find((value) => typeof value === 'number');
  return first !== undefined && first >= 0 && first < 1;
}

/** What the values of a field are, as files tell it. */
function describe(values: readonly CacheValue[]): Record<string, string> {
  let [hasText, hasNumber, hasDate, hasBlank, hasOther, isWhole, isLong] = [
    false,
    false,
    false,
    false,
    false,
    true,
    false,
  ];
  let [least, greatest] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) {
    if (value === null) hasBlank = true;
    else if (typeof value === 'string') {
      hasText = true;
      isLong ||= value.length > longText;
    } else if (typeof value === 'number' || value instanceof CacheDate) {
      const number = typeof value === 'number' ? value : value.serial;
      if (typeof value === 'number') {
        hasNumber = true;
        isWhole &&= Number.isInteger(value);
      } else hasDate = true;
      least = Math.min(least, number);
      greatest = Math.max(greatest, number);
    } else hasOther = true;
  }
  const isText = hasText || hasOther;
  const isMixed = Number(isText) + Number(hasNumber) + Number(hasDate) > 1;
  const set = (name: string, isSet: boolean, value: string): Record<string, string> => (isSet ? { [name]: value } : {});
  return {
    ...set('containsSemiMixedTypes', !isText && !hasBlank, '0'),
    ...set('containsNonDate', !isText && !hasNumber, '0'),
    ...set('containsDate', hasDate, '1'),
    ...set('containsString', !isText, '0'),
    ...set('containsBlank', hasBlank, '1'),
    ...set('containsMixedTypes', isMixed, '1'),
    ...set('containsNumber', hasNumber, '1'),
    ...set('containsInteger', hasNumber && isWhole && !hasDate, '1'),
    ...(hasDate
      ? { minDate: isoOf(Math.floor(least)), maxDate: isoOf(Math.floor(greatest) + 1) }
      : hasNumber
        ? { minValue: String(least), maxValue: String(greatest) }
        : {}),
    ...set('longText', isLong, '1'),
  };
}

const isPlain = (value: CacheValue): boolean =>
  value === null || typeof value === 'number' || value instanceof CacheDate;

/** A field with its new values. Those that labels can show are listed once, and records name them. */
function fillField(
  node: XmlNode,
  known: readonly CacheValue[],
  formulaItems: ReadonlySet<number>,
  values: readonly CacheValue[],
  isListed: boolean,
) {
  const column = new CacheColumn(values.length);
  const items = [...known];
  const used = new Set<number>();
  if (isListed || !values.every(isPlain)) {
    const places = new Map(items.map((item, place) => [keyOf(item), place]));
    for (const [record, value] of values.entries()) {
      const key = keyOf(value);
      let place = places.get(key);
      if (place === undefined) {
        place = items.push(value) - 1;
        places.set(key, place);
      }
      used.add(place);
      column.setItem(record, place);
    }
  } else for (const [record, value] of values.entries()) column.setValue(record, value);
  const list = makeNode('sharedItems', {
    ...describe(items.length > 0 ? items : values),
    count: items.length || null,
  });
  list.children = items.map((item, place) => {
    const own = nodeOf(item);
    if (formulaItems.has(place)) own.putAttribute('f', '1');
    else if (!used.has(place)) own.putAttribute('u', '1');
    return own;
  });
  placeChild(node, 'sharedItems', list, ['sharedItems', 'fieldGroup', 'mpMap', 'extLst']);
  return { column, items };
}

/** Formulas of items name these by the places of their fields. Those of a field that is gone go with it. */
function followFields(root: XmlNode, places: readonly number[]): void {
  const formulas = childrenOf(childOf(root, 'calculatedItems'), 'calculatedItem');
  const isLeft = (formula: XmlNode): boolean => {
    const references = childrenOf(childOf(childOf(formula, 'pivotArea'), 'references'), 'reference');
    const now = references.map((reference) => places[Number(reference.getAttribute('field'))] ?? -1);
    for (const [at, reference] of references.entries()) reference.putAttribute('field', String(now[at]));
    return !now.includes(-1);
  };
  const left = formulas.filter(isLeft);
  if (formulas.length > 0) placeList(root, 'calculatedItems', left, ['cacheSource', 'cacheFields', 'calculatedItems']);
}

const now = (): number => (Date.now() - Date.UTC(1899, 11, 30)) / 86_400_000;

/**
 * The cache for new columns of the source. `isListed` tells the fields, by their places before, whose values labels show;
 * a new one has none. `formatOf` tells how the dates of a column look.
 */
export function refreshCache(
  old: CT_PivotCacheDefinition,
  names: readonly string[],
  columns: readonly (readonly CacheValue[])[],
  isListed: (name: string, before: number) => boolean,
  formatOf: (place: number) => number | null = () => null,
): NewCache {
  const tree = XmlTree.parse(new TextDecoder().decode(old.definition))!;
  const { root } = tree;
  const before = new Map<string, number>();
  for (const [place, field] of old.fields.entries())
    if (field.isInRecords && !before.has(field.name.toLowerCase())) before.set(field.name.toLowerCase(), place);
  const oldNodes = [...(childOf(root, 'cacheFields')?.elements() ?? [])];
  const places = old.fields.map(() => -1);
  const filled = names.map((name, place) => {
    const known = before.get(name.toLowerCase()) ?? -1;
    if (known >= 0) places[known] = place;
    const node = oldNodes[known] ?? makeNode('cacheField', { name, numFmtId: 0 });
    node.putAttribute('name', name);
    const dates = known < 0 ? columns[place]!.filter((value) => value instanceof CacheDate) : [];
    const hasFormat = (Number(node.getAttribute('numFmtId')) || 0) > 0;
    const ofRace = !hasFormat && isOfRace(columns[place]!) ? formatOf(place) : null;
    if (dates.length > 0) node.putAttribute('numFmtId', dateFormatFor(dates, formatOf(place)));
    else if (ofRace !== null) node.putAttribute('numFmtId', String(ofRace));
    const field: CacheField | undefined = old.fields[known];
    const shared = field?.shared ?? [];
    return {
      node,
      values: columns[place]!,
      ...fillField(
        node,
        shared,
        field?.formulaItems ?? new Set(),
        columns[place]!,
        shared.length > 0 || isListed(name, known),
      ),
    };
  });
  const nodes = filled.map(({ node }) => node);
  // Fields that are worked out stand behind those of the source, as long as there is what they are made from.
  for (const [place, field] of old.fields.entries()) {
    const base = field.group?.base ?? null;
    const columns = field.isCalculated ? columnsBehind(old, place) : base === null ? [] : [base];
    const isWhole = columns?.every((column) => places[column]! >= 0) ?? true;
    if (!field.isInRecords && isWhole) places[place] = nodes.push(oldNodes[place]!) - 1;
  }
  const groupOf = (place: number): FieldGroup | null => {
    const group = childOf(nodes[place] ?? null, 'fieldGroup');
    return group && new FieldGroup(group);
  };
  for (const [place, node] of nodes.entries()) {
    const group = childOf(node, 'fieldGroup');
    if (!group) continue;
    for (const name of ['base', 'par']) {
      const now = places[Number(group.getAttribute(name) ?? -1)];
      if (now !== undefined) group.putAttribute(name, now < 0 ? null : String(now));
    }
    const own = new FieldGroup(group);
    const at = own.base ?? place;
    const base = filled[at];
    if (own.byHand) {
      const inner = at === place ? null : groupOf(at);
      const items = inner?.isGrouping ? inner.items : base?.items;
      if (items) own.follow(old.fields[places.indexOf(at)]?.items ?? [], items, inner?.hasEdges === true);
    } else if (own.isGrouping && base) own.cover(base.values);
  }
  placeList(root, 'cacheFields', nodes, ['cacheSource', 'cacheFields']);
  followFields(root, places);
  const count = columns[0]?.length ?? 0;
  root.putAttribute('recordCount', String(count));
  root.putAttribute('refreshedDate', String(now()));
  for (const name of ['saveData', 'invalid']) root.putAttribute(name, null);
  const definition = new TextEncoder().encode(tree.toString());
  const written = filled.map(({ column }) => column);
  const records = writeRecords(count, written);
  return { cache: new CT_PivotCacheDefinition(old.id, definition, records, written), fields: places };
}
