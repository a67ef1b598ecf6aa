import { translateManager } from '../../../common/base/translateManager.ts';
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import { CacheDate, type CacheValue, dateOf, isoOf, keyOf, nodeOf, serialOf, valueIn } from '../cache/cacheValues.ts';
import { childOf, makeNode, placeList } from '../records.ts';

// Groups of a field's values: spans of numbers, parts of dates, or what somebody put together by hand.

export const groupedBy = ['range', 'seconds', 'minutes', 'hours', 'days', 'months', 'quarters', 'years'] as const;
export type GroupedBy = (typeof groupedBy)[number];

const numberAt = (node: XmlNode, name: string, usual: number): number => {
  const text = node.getAttribute(name);
  return text === null ? usual : Number(text) || 0;
};
const dateAt = (node: XmlNode, name: string): number => {
  const text = node.getAttribute(name);
  return text === null ? 0 : serialOf(text);
};
const isSet = (node: XmlNode, name: string): boolean => !['0', 'false'].includes(node.getAttribute(name) ?? '1');

/** The days of a year in which there is a 29th of February. */
const dayOfYear = (date: Date): number =>
  Math.round((Date.UTC(2000, date.getUTCMonth(), date.getUTCDate()) - Date.UTC(2000, 0, 1)) / 86_400_000) + 1;

const order = ['rangePr', 'discretePr', 'groupItems'];

export class FieldGroup {
  /** The field whose values are grouped; null for the field itself. */
  readonly base: number | null;
  readonly by: GroupedBy;
  /** The group of each of the values, where somebody has put them together. */
  readonly byHand: readonly number[] | null;
  private readonly range: XmlNode | null;
  items: readonly CacheValue[];
  private start = 0;
  private end = 0;
  private interval = 1;

  constructor(private readonly node: XmlNode) {
    const base = node.getAttribute('base');
    this.base = base === null ? null : Number(base) || 0;
    this.range = childOf(node, 'rangePr');
    const discrete = childOf(node, 'discretePr');
    this.byHand = discrete && [...discrete.elements()].map((one) => Number(one.getAttribute('v')) || 0);
    this.by = (this.range?.getAttribute('groupBy') as GroupedBy | null) ?? 'range';
    this.items = [...(childOf(node, 'groupItems')?.elements() ?? [])].map(valueIn);
    this.readRange();
  }

  /** A field may have its own values, of which others are groups. */
  get isGrouping(): boolean {
    return this.items.length > 0 && (this.range !== null || this.byHand !== null);
  }

  /** The first and the last one are for what lies outside of a range. */
  get hasEdges(): boolean {
    return this.isGrouping && this.byHand === null;
  }

  /** What somebody has settled of the spans; null stands for what follows from the values. */
  get spans(): { readonly interval: number; readonly start: number | null; readonly end: number | null } {
    const { range, interval, by } = this;
    const own = (name: string, edge: number): number | null => (range && !isSet(range, name) ? edge : null);
    return {
      interval,
      start: own('autoStart', this.start),
      end: own('autoEnd', by === 'range' ? this.end : this.end - 1),
    };
  }

  private readRange(): void {
    const { range, by } = this;
    if (!range) return;
    const isDate = by !== 'range';
    this.start = isDate ? dateAt(range, 'startDate') : numberAt(range, 'startNum', 0);
    this.end = isDate ? dateAt(range, 'endDate') : numberAt(range, 'endNum', 0);
    this.interval = numberAt(range, 'groupInterval', 1) || 1;
  }

  /** The place of a value's group among the items: the first one is for all before the range, the last for all behind it. */
  groupOf(value: CacheValue): number {
    const last = this.items.length - 1;
    const number = value instanceof CacheDate ? value.serial : typeof value === 'number' ? value : null;
    if (last < 1) return -1;
    // What is no number has a place, too: nothing is missing in totals.
    if (number === null || number < this.start) return 0;
    if (this.by === 'range') {
      if (number > this.end) return last;
      return Math.min(1 + Math.floor((number - this.start) / this.interval), last - 1);
    }
    if (number >= this.end) return last;
    const date = dateOf(number);
    switch (this.by) {
      case 'years':
        return Math.min(1 + date.getUTCFullYear() - dateOf(this.start).getUTCFullYear(), last);
      case 'quarters':
        return 1 + Math.floor(date.getUTCMonth() / 3);
      case 'months':
        return 1 + date.getUTCMonth();
      case 'days':
        if (this.interval > 1) return Math.min(1 + Math.floor((number - this.start) / this.interval), last - 1);
        return dayOfYear(date);
      case 'hours':
        return 1 + date.getUTCHours();
      case 'minutes':
        return 1 + date.getUTCMinutes();
      default:
        return 1 + date.getUTCSeconds();
    }
  }

  /** Lets the range of the groups cover new values, unless somebody has set it. New groups have no items yet. */
  cover(values: readonly CacheValue[], isNew = false): void {
    const { range, by } = this;
    if (!range) return;
    let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
    let [hasOthers, isWhole] = [false, true];
    for (const value of values) {
      const number = value instanceof CacheDate ? value.serial : typeof value === 'number' ? value : null;
      hasOthers ||= number === null;
      if (number === null) continue;
      isWhole &&= Number.isInteger(number);
      low = Math.min(low, number);
      high = Math.max(high, number);
    }
    if (low > high) return;
    /** The name of the group for all that comes before the others. */
    const before = (start: number, text: string): string =>
      hasOthers && low >= start ? translateManager.getValue('(blank)') : `<${text}`;
    if (by === 'range') this.coverNumbers(range, { low, high, isWhole }, isNew, before);
    else {
      const start = isSet(range, 'autoStart') ? Math.floor(low) : this.start;
      const end = isSet(range, 'autoEnd') ? Math.floor(high) + 1 : this.end;
      if (start === this.start && end === this.end && !isNew) return;
      range.putAttribute('startDate', isoOf(start));
      range.putAttribute('endDate', isoOf(end));
      this.readRange();
      const day = (serial: number): string => {
        const date = dateOf(serial);
        return `${date.getUTCMonth() + 1}/${date.getUTCDate()}/${date.getUTCFullYear()}`;
      };
      let within = this.items.slice(1, -1);
      if (by === 'years') {
        const [first, last] = [dateOf(start).getUTCFullYear(), dateOf(end - 1).getUTCFullYear()];
        within = Array.from({ length: last - first + 1 }, (_, at) => String(first + at));
      } else if (by === 'days' && this.interval > 1)
        within = Array.from({ length: Math.ceil((end - start) / this.interval) }, (_, at) => {
          const from = start + at * this.interval;
          return `${day(from)} - ${day(Math.min(from + this.interval, end) - 1)}`;
        });
      this.setItems([before(start, day(start)), ...within, `>${day(end)}`]);
    }
  }

  /**
   * Lets groups that somebody has put together follow the values that there are now. Those that nobody has put into one are
   * groups of their own. The edges of ranges have other names when these grow.
   */
  follow(before: readonly CacheValue[], now: readonly CacheValue[], hasEdges: boolean): void {
    const { byHand } = this;
    if (!byHand) return;
    const places = new Map(before.map((value, at) => [keyOf(value), at]));
    const placeOf = (value: CacheValue, at: number): number => {
      if (hasEdges && at === 0) return 0;
      return hasEdges && at === now.length - 1 ? before.length - 1 : (places.get(keyOf(value)) ?? -1);
    };
    const items = [...this.items];
    const groups = now.map((value, at) => byHand[placeOf(value, at)] ?? items.push(value) - 1);
    if (groups.length === byHand.length && groups.every((group, at) => group === byHand[at])) return;
    this.setItems(items);
    placeList(
      this.node,
      'discretePr',
      groups.map((v) => makeNode('x', { v })),
      order,
    );
  }

  private coverNumbers(
    range: XmlNode,
    { low, high, isWhole }: { readonly low: number; readonly high: number; readonly isWhole: boolean },
    isNew: boolean,
    before: (start: number, text: string) => string,
  ): void {
    const { interval } = this;
    const start = isSet(range, 'autoStart') && low < this.start ? low : this.start;
    const end = isSet(range, 'autoEnd') && high > this.end ? high : this.end;
    if (start === this.start && end === this.end && !isNew) return;
    range.putAttribute('startNum', String(start));
    range.putAttribute('endNum', String(end));
    this.readRange();
    const isApart = isWhole && Number.isInteger(start) && Number.isInteger(interval);
    // The end alone is no group: it belongs to the last one.
    const count = Math.max(1, Math.ceil((end - start) / interval - 1e-9));
    const within = Array.from({ length: count }, (_, at) => {
      const from = start + at * interval;
      const to = from + interval;
      return `${from}-${isApart && to !== end ? to - 1 : to}`;
    });
    this.setItems([before(start, String(start)), ...within, `>${start + count * interval}`]);
  }

  private setItems(items: readonly CacheValue[]): void {
    this.items = items;
    placeList(this.node, 'groupItems', items.map(nodeOf), order);
  }
}
