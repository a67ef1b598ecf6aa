import { translateManager } from '../../../common/base/translateManager.ts';
import { type XmlNode, XmlTree } from '../../../common/customxml/XmlTree.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { type CacheValue, isoOf, nodeOf } from '../cache/cacheValues.ts';
import { type NewCache, refreshCache } from '../cache/refreshCache.ts';
import { childOf, childrenOf, makeNode, placeChild, placeList } from '../records.ts';
import { FieldGroup, type GroupedBy, groupedBy } from './fieldGroup.ts';

/** How the values of a field are put together: dates by one or several of their parts, numbers by spans. */
export interface Grouping {
  readonly by: readonly GroupedBy[];
  /** How long a span is, of numbers or of days. */
  readonly interval?: number;
  /** Where the groups begin and end, if not with the values: numbers, or days as cells count them. */
  readonly start?: number | null;
  readonly end?: number | null;
}

const two = (number: number): string => String(number).padStart(2, '0');
const count = (length: number, name: (at: number) => string): string[] => Array.from({ length }, (_, at) => name(at));

/** The groups of dates whose number is always the same. */
function fixedItems(by: GroupedBy): string[] {
  const months = g_oDefaultCultureInfo.AbbreviatedMonthNames;
  switch (by) {
    case 'quarters':
      return count(4, (at) => `Qtr${at + 1}`);
    case 'months':
      return count(12, (at) => months[at]!);
    case 'days':
      return count(366, (at) => {
        const date = new Date(Date.UTC(2000, 0, at + 1));
        return `${date.getUTCDate()}-${months[date.getUTCMonth()]}`;
      });
    case 'hours':
      return count(24, (at) => `${at % 12 || 12} ${at < 12 ? 'AM' : 'PM'}`);
    case 'minutes':
    case 'seconds':
      return count(60, (at) => `:${two(at)}`);
    default:
      return [];
  }
}

export const fieldOrder = ['sharedItems', 'fieldGroup', 'mpMap', 'extLst'];
const groupNames: Readonly<Record<GroupedBy, string>> = {
  range: 'Groups',
  seconds: 'Seconds',
  minutes: 'Minutes',
  hours: 'Hours',
  days: 'Days',
  months: 'Months',
  quarters: 'Quarters',
  years: 'Years',
};

/** Fields whose values labels can show: in records, these name a list. */
export function listFields(cache: CT_PivotCacheDefinition, listed: readonly number[]): NewCache {
  const identity = cache.fields.map((_, place) => place);
  const isMissing = (place: number): boolean => {
    const field = cache.fields[place];
    return field?.isInRecords === true && field.shared.length === 0 && !field.group?.isGrouping && cache.count > 0;
  };
  if (!listed.some(isMissing)) return { cache, fields: identity };
  const places = identity.filter((place) => cache.fields[place]!.isInRecords);
  const columns = places.map((place) => {
    const [column, { shared }] = [cache.columnOf(place)!, cache.fields[place]!];
    return Array.from({ length: cache.count }, (_, record) => column.valueAt(record, shared));
  });
  const names = places.map((place) => cache.fields[place]!.name);
  return refreshCache(cache, names, columns, (_name, place) => listed.includes(place));
}

/** The kinds of groups that a field has now, the longest last. */
export const groupingOf = ({ fields }: CT_PivotCacheDefinition, field: number): GroupedBy[] =>
  fields.flatMap(({ group }, place) =>
    group?.isGrouping && !group.byHand && (place === field || group.base === field) ? group.by : [],
  );

/** A name that no field has. */
export function freeFieldName(fields: readonly XmlNode[], wanted: string): string {
  const names = new Set(fields.map((node) => node.getAttribute('name')?.toLowerCase()));
  let name = wanted;
  for (let number = 2; names.has(name.toLowerCase()); number++) name = wanted + number;
  return name;
}

/** The fields whose items are groups of another one's, or groups of these. */
export const fieldsAbove = (cache: CT_PivotCacheDefinition, place: number): number[] =>
  cache.fields.flatMap(({ group }, at) =>
    at !== place && group?.base === place ? [at, ...fieldsAbove(cache, at)] : [],
  );

/** Takes fields out of a cache's list. Those that are left name each other by their places; the answer has these. */
export function dropFields(
  nodes: readonly XmlNode[],
  gone: readonly number[],
): { left: XmlNode[]; fields: readonly number[] } {
  const left = nodes.filter((_, at) => !gone.includes(at));
  const fields = nodes.map((node) => left.indexOf(node));
  for (const node of gone.length > 0 ? left : []) {
    const group = childOf(node, 'fieldGroup');
    if (!group) continue;
    for (const name of ['base', 'par']) {
      const now = fields[Number(group.getAttribute(name) ?? -1)];
      if (now !== undefined) group.putAttribute(name, now < 0 ? null : String(now));
    }
    // Nothing else was to be said.
    if (group.children.length === 0 && group.getAttribute('par') === null)
      placeChild(node, 'fieldGroup', null, fieldOrder);
  }
  return { left, fields };
}

/** Groups the values of a field, or with nothing to group by, shows them for themselves again. */
export function groupField(old: CT_PivotCacheDefinition, place: number, grouping: Grouping): NewCache {
  const { by, interval = 1 } = grouping;
  const listed = listFields(old, [place]).cache;
  const tree = XmlTree.parse(new TextDecoder().decode(listed.definition))!;
  const list = childOf(tree.root, 'cacheFields');
  const nodes = childrenOf(list, 'cacheField');
  // Further groups of the same field are fields of their own, behind all others.
  const { left, fields: places } = dropFields(nodes, fieldsAbove(old, place));
  const { shared } = listed.fields[place]!;
  const kinds = groupedBy.filter((kind) => by.includes(kind));
  const own = left[places[place]!]!;
  placeChild(own, 'fieldGroup', null, fieldOrder);
  for (const [at, kind] of kinds.entries()) {
    const group = makeNode('fieldGroup', { base: places[place]! });
    const range = makeNode('rangePr', { groupBy: kind === 'range' ? null : kind });
    if (interval !== 1 && (kind === 'range' || kind === 'days')) range.putAttribute('groupInterval', String(interval));
    placeChild(group, 'rangePr', range, ['rangePr']);
    const edges: CacheValue[] = ['<', ...fixedItems(kind), '>'];
    placeList(group, 'groupItems', edges.map(nodeOf), ['rangePr', 'groupItems']);
    setStart(range, kind, shared, grouping);
    new FieldGroup(group).cover(shared, true);
    if (at === 0) placeChild(own, 'fieldGroup', group, fieldOrder);
    else {
      const name = freeFieldName(left, translateManager.getValue(groupNames[kind]));
      left.push(makeNode('cacheField', { name, numFmtId: 0, databaseField: 0 }, [group]));
      if (at === 1) childOf(own, 'fieldGroup')!.putAttribute('par', String(left.length - 1));
    }
  }
  placeList(tree.root, 'cacheFields', left, ['cacheSource', 'cacheFields']);
  const definition = new TextEncoder().encode(tree.toString());
  return { cache: new CT_PivotCacheDefinition(old.id, definition, listed.records), fields: places };
}

/** Where groups begin and end. Without a wish, that can't be where the values do: the group works it out. */
function setStart(
  range: XmlNode,
  kind: GroupedBy,
  values: readonly CacheValue[],
  { start = null, end = null }: Grouping,
): void {
  if (start !== null) range.putAttribute('autoStart', '0');
  if (end !== null) range.putAttribute('autoEnd', '0');
  if (kind !== 'range') {
    range.putAttribute('startDate', isoOf(start ?? 0));
    // The last day belongs to the groups.
    range.putAttribute('endDate', isoOf(end === null ? 0 : end + 1));
    return;
  }
  const numbers = values.filter((value) => typeof value === 'number');
  const least = numbers.reduce((low, value) => Math.min(low, value), Number.POSITIVE_INFINITY);
  const first = start ?? (Number.isFinite(least) ? Math.floor(least) : 0);
  range.putAttribute('startNum', String(first));
  range.putAttribute('endNum', String(end ?? first - 1));
}

/** Whether all values of a field are dates, times or numbers: others have no groups of that kind. */
export function kindOfField(cache: CT_PivotCacheDefinition, place: number): 'dates' | 'times' | 'numbers' | 'texts' {
  if (cache.fields[place]?.isCalculated) return 'numbers';
  const node = childOf(cache.fields[place]?.node ?? null, 'sharedItems');
  const is = (name: string): boolean => node?.getAttribute(name) === '1';
  if (is('containsDate') && !is('containsMixedTypes')) return cache.fields[place]!.isOfTimes ? 'times' : 'dates';
  const isNumber = is('containsNumber') && !is('containsMixedTypes');
  return isNumber ? 'numbers' : 'texts';
}
