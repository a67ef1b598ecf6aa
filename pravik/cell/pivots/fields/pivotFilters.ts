/*
 * Reads the filter rules kept in a pivot table's definition, turns them into tests on records, and
 * writes new rules back. Both tests start from rulesOf: labelTest judges the listed values of a
 * field once and then looks up each record's place among them, while sumTest needs finished totals
 * and hides nodes of the row and column axes. Either answers null when it holds nothing back.
 * setRule goes the other way and stores a request in the same elements and attributes that rulesOf
 * reads, so a change to one side has to be matched in the other.
 */
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import { compareTexts } from '../../../common/numbers/textOrder.ts';
import type { CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { CacheDate, type CacheValue, serialOf } from '../cache/cacheValues.ts';
import type { AxisNode, PivotTotals } from '../layout/PivotTotals.ts';
import { childOf, childrenOf, makeNode, placeChild, placeList } from '../records.ts';

// Rules by which a field shows some of its items: by their labels, or by their sums.

export interface PivotRule {
  readonly field: number;
  readonly type: string;
  /** The data field whose sums count. */
  readonly measure: number;
  /**
   * What the label or sum is compared with, kept as text even for numbers and days; orderOf
   * decides whether it is read as a number. For Between and NotBetween this is the lower bound and
   * the next one the upper.
   */
  readonly first: string;
  readonly second: string;
  readonly top: { readonly isTop: boolean; readonly limit: number } | null;
}

/**
 * A missing node, a missing attribute and text that is no number all give 0, so a filter without a
 * field number counts as one for field 0.
 */
const numberOf = (node: XmlNode | null, name: string): number => Number(node?.getAttribute(name) ?? 0) || 0;

/**
 * The operands come from the filter's own string attributes first, and from the custom filter
 * values where those are missing. An attribute that is there but empty still wins, since the
 * fallback looks for null alone.
 */
export function rulesOf({ root }: CT_pivotTableDefinition): PivotRule[] {
  return childrenOf(childOf(root, 'filters'), 'filter').map((node) => {
    const column = childOf(childOf(node, 'autoFilter'), 'filterColumn');
    const top = childOf(column, 'top10');
    const values = childrenOf(childOf(column, 'customFilters'), 'customFilter').map(
      (one) => one.getAttribute('val') ?? '',
    );
    return {
      field: numberOf(node, 'fld'),
      type: node.getAttribute('type') ?? '',
      measure: numberOf(node, 'iMeasureFld'),
      first: node.getAttribute('stringValue1') ?? values[0] ?? '',
      second: node.getAttribute('stringValue2') ?? values[1] ?? '',
      top: top && { isTop: top.getAttribute('top') !== '0', limit: numberOf(top, 'val') },
    };
  });
}

/**
 * The order function tells how the tested value stands to an operand: negative when the value is
 * lower, 0 when equal, positive when higher.
 */
type Compare = (order: (with1: string) => number, first: string, second: string) => boolean;
/**
 * Between takes in both bounds and NotBetween is its exact opposite, so a value equal to a bound
 * passes the first and fails the second.
 */
const comparisons: Readonly<Record<string, Compare>> = {
  Equal: (order, first) => order(first) === 0,
  NotEqual: (order, first) => order(first) !== 0,
  GreaterThan: (order, first) => order(first) > 0,
  GreaterThanOrEqual: (order, first) => order(first) >= 0,
  LessThan: (order, first) => order(first) < 0,
  LessThanOrEqual: (order, first) => order(first) <= 0,
  Between: (order, first, second) => order(first) >= 0 && order(second) <= 0,
  NotBetween: (order, first, second) => order(first) < 0 || order(second) > 0,
};
/**
 * Case and negation are left to passesLabel, which lowers both texts and strips a leading Not
 * before it looks here.
 */
const parts: Readonly<Record<string, (label: string, part: string) => boolean>> = {
  BeginsWith: (label, part) => label.startsWith(part),
  EndsWith: (label, part) => label.endsWith(part),
  Contains: (label, part) => label.includes(part),
};
const topKinds = ['count', 'percent', 'sum'];

/** Of days, other words say the same. */
const dateComparisons: Readonly<Record<string, string>> = {
  dateEqual: 'Equal',
  dateNotEqual: 'NotEqual',
  dateOlderThan: 'LessThan',
  dateOlderThanOrEqual: 'LessThanOrEqual',
  dateNewerThan: 'GreaterThan',
  dateNewerThanOrEqual: 'GreaterThanOrEqual',
  dateBetween: 'Between',
  dateNotBetween: 'NotBetween',
};

/** Whether rules of a kind are known here: those about days that pass aren't. */
export const isKnownRule = ({ type, top }: PivotRule): boolean =>
  (topKinds.includes(type) && top !== null) ||
  dateComparisons[type] !== undefined ||
  /^(?:value|caption)(?:(?:Not)?(?:Equal|Between)|(?:Greater|Less)Than(?:OrEqual)?)$/.test(type) ||
  /^caption(?:Not)?(?:BeginsWith|EndsWith|Contains)$/.test(type);

/**
 * Compares as numbers when both sides are numbers, so 10 against "9" gives 1. An empty operand has
 * to be ruled out first, because Number('') is 0 and a blank would otherwise equal zero.
 */
const orderOf =
  (value: CacheValue) =>
  (other: string): number => {
    const number = value instanceof CacheDate ? value.serial : value;
    if (typeof number === 'number' && other.trim() !== '' && !Number.isNaN(Number(other)))
      return number - Number(other);
    return compareTexts(String(number ?? ''), other);
  };

/**
 * The comparisons are looked up before Not is cut off, as NotEqual and NotBetween have entries of
 * their own. For captionNotContains with "west", the label "Northwest" contains the part, true
 * equals isNot, and the item fails. A kind found in neither table lets every label pass.
 */
function passesLabel({ type, first, second }: PivotRule, label: CacheValue): boolean {
  const name = type.slice('caption'.length);
  const compare = comparisons[name];
  if (compare) return compare(orderOf(label), first, second);
  const isNot = name.startsWith('Not');
  const part = parts[isNot ? name.slice(3) : name];
  return part ? part(String(label ?? '').toLowerCase(), first.toLowerCase()) !== isNot : true;
}

/** A day as cells count it, however the file writes it. */
const dayOf = (text: string): string => (text.includes('-') ? String(Math.floor(serialOf(text))) : text);

/** The records that rules about labels let through; null where there are none. */
export function labelTest(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
): ((record: number) => boolean) | null {
  // Each rule becomes a list of places by record and a list of verdicts by place, so the
  // comparison runs once for an item however many records share it.
  const tests = rulesOf(table).flatMap((rule) => {
    const name = dateComparisons[rule.type];
    const column = name === undefined ? undefined : cache.columnOf(rule.field);
    if (name !== undefined && column?.items) {
      // Groups of days are told by these.
      const isShown = (value: CacheValue): boolean =>
        value instanceof CacheDate &&
        comparisons[name]!(orderOf(Math.floor(value.serial)), dayOf(rule.first), dayOf(rule.second));
      // The time of day is dropped before comparing: a serial of 45000.75 passes dateEqual for
      // 45000. Values that aren't dates fail here, even under dateNotEqual.
      return { places: column.items, shown: (cache.fields[rule.field]?.shared ?? []).map(isShown) };
    }
    if (!rule.type.startsWith('caption')) return [];
    const captions = new Map(table.fields[rule.field]?.items.map(({ x, n }) => [x, n] as const));
    const shown = (cache.fields[rule.field]?.items ?? []).map((value, x) =>
      passesLabel(rule, captions.get(x) ?? value),
    );
    // The verdicts stand in the order of the field's items, and the places must count in that same
    // order.
    return { places: cache.placesOf(rule.field), shown };
  });
  if (tests.length === 0) return null;
  // A record has to pass all rules. A place without a verdict is undefined, not false, and so
  // doesn't hide its record.
  return (record) => tests.every(({ places, shown }) => shown[places[record]!] !== false);
}

/** Of the items below a node, those that a rule about sums lets through. */
function shownBy(
  { type, top, first, second }: PivotRule,
  children: readonly AxisNode[],
  sumOf: (node: AxisNode) => number,
) {
  const name = type.startsWith('value') ? type.slice('value'.length) : '';
  if (name) return children.filter((node) => comparisons[name]?.(orderOf(sumOf(node)), first, second) ?? true);
  const { isTop, limit } = top!;
  // Sorting a copy keeps the caller's order; the sign puts the highest sums first for top rules
  // and the lowest first for bottom ones.
  const sorted = children.toSorted((one, other) => (sumOf(other) - sumOf(one)) * (isTop ? 1 : -1));
  if (type === 'count') {
    // Items with the same sum as the last one are as good.
    const last = sorted[Math.min(limit, sorted.length) - 1];
    // With sums 9, 7, 7, 3 and a limit of 2, the last one within the limit has 7, so three items
    // stay. A limit of 0 or no children leaves no last item, and nothing is shown.
    return last ? sorted.filter((node, at) => at < limit || sumOf(node) === sumOf(last)) : [];
  }
  const all = children.reduce((total, node) => total + sumOf(node), 0);
  const wanted = type === 'percent' ? (all * limit) / 100 : limit;
  let reached = 0;
  // The item that crosses the goal is still kept, because the check comes before its sum is added.
  // With sums 50, 30, 20 and 60 percent, the goal is 60: 50 is kept at 0, 30 at 50, and 20 is
  // dropped at 80. This relies on filter visiting the items in sorted order.
  return sorted.filter((node) => {
    const isNeeded = reached < wanted;
    reached += sumOf(node);
    return isNeeded;
  });
}

/** The records that rules about sums let through, by the sums without these rules; null where there are none. */
export function sumTest(table: CT_pivotTableDefinition, totals: PivotTotals): ((record: number) => boolean) | null {
  const hidden = new Set<AxisNode>();
  const rules = rulesOf(table).filter(({ type }) => topKinds.includes(type) || type.startsWith('value'));
  const axes = [totals.rows, totals.cols];
  for (const rule of rules) {
    const axis = axes.find(({ fields }) => fields.includes(rule.field));
    // A field on neither axis has no nodes to hide, so its rule has no effect.
    if (!axis) continue;
    const depth = axis.fields.indexOf(rule.field);
    // An item is measured against the root of the other axis, so its sum runs over that whole
    // axis; a missing total counts as 0.
    const sumOf = (node: AxisNode): number =>
      (axis === totals.rows
        ? totals.at(node, totals.cols.root, rule.measure)
        : totals.at(totals.rows.root, node, rule.measure)
      )?.value ?? 0;
    // Items compete with their siblings alone: a top 2 on an inner field keeps two under each
    // parent, not two in the whole report.
    for (const parent of axis.nodes.filter((node) => node.depth === depth)) {
      const children = Array.from(parent.places, (place) => parent.child(place)!);
      const shown = new Set(shownBy(rule, children, sumOf));
      for (const child of children) if (!shown.has(child)) hidden.add(child);
    }
  }
  if (hidden.size === 0) return null;
  return (record) =>
    axes.every((axis) => {
      // Hiding a node hides all below it, so the walk goes from the record's leaf up through its
      // parents, on both axes.
      for (let node = axis.leafOf(record); node; node = node.parent) if (hidden.has(node)) return false;
      return true;
    });
}

/** What a rule asks for: the highest or lowest sums, or a comparison of labels or sums. */
export type RuleRequest =
  | { readonly count: number; readonly value: number; readonly isTop: boolean }
  | { readonly type: string; readonly value: number; readonly first: string; readonly second: string };

/**
 * Equal has no operator because a custom filter without one means equality. The flag marks the
 * condition that takes the second operand.
 */
const operators: Readonly<Record<string, readonly (readonly [operator: string | null, isSecond?: boolean])[]>> = {
  Equal: [[null]],
  NotEqual: [['notEqual']],
  GreaterThan: [['greaterThan']],
  GreaterThanOrEqual: [['greaterThanOrEqual']],
  LessThan: [['lessThan']],
  LessThanOrEqual: [['lessThanOrEqual']],
  Between: [['greaterThanOrEqual'], ['lessThanOrEqual', true]],
  NotBetween: [['lessThan'], ['greaterThan', true]],
};

/** The comparison as filters of tables have it. Parts of labels are told by signs for any letters. */
function customFilters(type: string, first: string, second: string): XmlNode {
  const name = type.replace(/^(?:caption|value)/, '');
  const part = /^(Not)?(BeginsWith|EndsWith|Contains)$/.exec(name);
  if (part) {
    // The asterisk stands on the sides where other letters may follow: "st" becomes "st*" for
    // BeginsWith, "*st" for EndsWith and "*st*" for Contains.
    const [start, end] = [part[2] === 'BeginsWith' ? '' : '*', part[2] === 'EndsWith' ? '' : '*'];
    const filter = makeNode('customFilter', { operator: part[1] ? 'notEqual' : null, val: start + first + end });
    return makeNode('customFilters', {}, [filter]);
  }
  const filters = (operators[name] ?? []).map(([operator, isSecond]) =>
    makeNode('customFilter', { operator, val: isSecond ? second : first }),
  );
  // Between needs both conditions at once, while for NotBetween either one is enough.
  return makeNode('customFilters', { and: name === 'Between' ? 1 : null }, filters);
}

/** Lets a rule decide which items of a field are shown, in place of others; null shows all. */
export function setRule(table: CT_pivotTableDefinition, field: number, rule: RuleRequest | null): void {
  const known = childrenOf(childOf(table.root, 'filters'), 'filter');
  const left = known.filter((node) => numberOf(node, 'fld') !== field);
  // A request for the highest or lowest has no type and counts as a rule about sums, as does any
  // type that doesn't start with caption.
  const isOfSums = rule !== null && !('type' in rule && rule.type.startsWith('caption'));
  table.fields[field]!.node.putAttribute('measureFilter', isOfSums ? '1' : null);
  if (rule) {
    // Counted over all known filters, including those just replaced: ids 1 and 4 give 5, and with
    // none the first is 1.
    const id = Math.max(0, ...known.map((node) => numberOf(node, 'id'))) + 1;
    const content =
      'type' in rule
        ? customFilters(rule.type, rule.first, rule.second)
        : makeNode('top10', { top: rule.isTop ? null : 0, val: rule.count, filterVal: rule.count });
    const filter = makeNode('autoFilter', { ref: 'A1' }, [makeNode('filterColumn', { colId: 0 }, [content])]);
    // Label rules keep their plain operands in the string attributes, since the custom filter may
    // have asterisks added. Rules that compare sums are read back from the custom filter values
    // instead.
    const isOfLabels = 'type' in rule && !isOfSums;
    const attributes = {
      fld: field,
      type: 'type' in rule ? rule.type : 'count',
      evalOrder: -1,
      id,
      iMeasureFld: isOfSums ? rule.value : null,
      stringValue1: isOfLabels ? rule.first : null,
      stringValue2: isOfLabels ? rule.second || null : null,
    };
    left.push(makeNode('filter', attributes, [filter]));
  }
  // When the last rule goes, the whole list element goes with it instead of staying behind empty.
  if (left.length > 0) placeList(table.root, 'filters', left, table.order);
  else placeChild(table.root, 'filters', null, table.order);
}
