import { bDate1904 } from '../../../common/base/globals.ts';
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import { compareTexts } from '../../../common/numbers/textOrder.ts';
import { shownDigits } from '../../calculation/values.ts';
import { calendarOrder } from '../../fill/timePeriods.ts';
import { CT_Error } from '../itemRecords.ts';
import { makeNode } from '../records.ts';

// What a cell of a pivot table's source held.

/** A day, with its time, counted as cells do. */
export class CacheDate {
  constructor(readonly serial: number) {}
}
/** Null stands for an empty cell. */
export type CacheValue = string | number | boolean | CT_Error | CacheDate | null;

const day = 86_400_000;
const epoch = Date.UTC(1899, 11, 30);

/** Files write dates as dates, whatever year the workbook counts from. */
export function serialOf(iso: string): number {
  const time = Date.parse(/[zZ]|[+-]\d\d:\d\d$/.test(iso) ? iso : `${iso}${iso.includes('T') ? '' : 'T00:00:00'}Z`);
  return Number.isNaN(time) ? 0 : (time - epoch) / day;
}
export const isoOf = (serial: number): string =>
  new Date(Math.round((epoch + serial * day) / 1000) * 1000).toISOString().slice(0, 19);
/** Days from 1900 to 1904. */
const days1904 = 1462;
/** Caches count days from 1900 on, cells from the year of their workbook. */
export const dayInCells = (serial: number): number => (bDate1904 ? serial - days1904 : serial);
export const dayInCache = (number: number): number => (bDate1904 ? number + days1904 : number);
/** Hours of less than a year are no day: nobody counts them from 1900 on. */
export const isTime = (value: CacheValue): boolean => value instanceof CacheDate && dayInCells(value.serial) < 366;
/** The calendar of a day. */
export const dateOf = (serial: number): Date => new Date(Math.round((epoch + serial * day) / 1000) * 1000);

/** The value of an element in a list of them. */
export const valueIn = (node: XmlNode): CacheValue =>
  node.name === 'e' ? CT_Error.of(node) : readValue(node.name, node.getAttribute('v') ?? '');

/** The value of an element by its name: a letter for its type. */
export function readValue(kind: string, text: string): CacheValue {
  switch (kind) {
    case 'n':
      return Number(text) || 0;
    case 's':
      return text;
    case 'b':
      return text === '1' || text === 'true';
    case 'd':
      return new CacheDate(serialOf(text));
    case 'e':
      return new CT_Error(text);
    default:
      return null;
  }
}

export function kindAndText(value: CacheValue): readonly [kind: string, text: string | null] {
  if (value === null) return ['m', null];
  if (value instanceof CacheDate) return ['d', isoOf(value.serial)];
  if (value instanceof CT_Error) return ['e', value.name];
  if (typeof value === 'boolean') return ['b', value ? '1' : '0'];
  return [typeof value === 'number' ? 'n' : 's', String(value)];
}

export function nodeOf(value: CacheValue): XmlNode {
  const [kind, text] = kindAndText(value);
  return makeNode(kind, { v: text }, value instanceof CT_Error ? value.toNodes() : []);
}

/** The same for values that count as one: texts do so whatever their case, and numbers that look alike. */
export function keyOf(value: CacheValue): string {
  const [kind, text] = kindAndText(typeof value === 'number' ? shownDigits(value) : value);
  return kind + (text ?? '').toLowerCase();
}

const rankOf = (value: CacheValue): number => {
  if (typeof value === 'number' || value instanceof CacheDate) return 0;
  if (typeof value === 'string') return 1;
  if (typeof value === 'boolean') return 2;
  return value === null ? 4 : 3;
};
const numberOf = (value: CacheValue): number => (value instanceof CacheDate ? value.serial : Number(value));

/** Numbers come first, then texts, logical values, errors and what is empty. */
export function compareValues(one: CacheValue, other: CacheValue): number {
  const byRank = rankOf(one) - rankOf(other);
  if (byRank !== 0) return byRank;
  if (typeof one === 'string') return compareTexts(one, other as string);
  return one instanceof CT_Error || one === null ? 0 : numberOf(one) - numberOf(other);
}

/** How the values of a field follow each other. Names of months and days can have the order of the calendar. */
export function orderOfValues(values: readonly CacheValue[], isByCalendar: boolean): typeof compareValues {
  const order = isByCalendar ? calendarOrder(values.filter((value) => typeof value === 'string')) : null;
  if (!order) return compareValues;
  return (one, other) =>
    (typeof one === 'string' && typeof other === 'string' && order(one, other)) || compareValues(one, other);
}
