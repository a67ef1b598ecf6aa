/*
 * Carries a span of days between its forms: day numbers, the date texts of a timeline range, and
 * the filter rule of a pivot table. showDays writes the rule as XML and shownDays reads it back,
 * while filterOf builds the same limits as records for a timeline cache. Both ends belong to the
 * span, as the rules compare with "or equal". boundsOf works out the outer days from the shared
 * values of a pivot cache.
 */
import { c_oKweCustomAutoFilter as Op } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import type { XmlNode } from '../../common/customxml/XmlTree.ts';
import { Range } from '../base/Range.ts';
import type { CT_pivotTableDefinition } from '../pivots/CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { CacheDate, dateOf, isoOf, serialOf } from '../pivots/cache/cacheValues.ts';
import { childOf, childrenOf, makeNode, placeChild, placeList } from '../pivots/records.ts';
import { AutoFilter, FilterColumn } from '../tables/AutoFilter.ts';
import { CustomFilter, CustomFilters } from '../tables/columnFilters.ts';
import { CTimelinePivotFilter, CTimelineRange } from './timelineRecords.ts';

// Days are counted as cells do, from 1900 on.

/** From the first day to the last one. */
export interface Days {
  readonly first: number;
  readonly last: number;
}

const between = 'dateBetween';
/**
 * Day 0 is 30 December 1899, so 1 March 1900 is day 61, as in cells, which count a 29 February
 * 1900 that never was.
 */
const epoch = Date.UTC(1899, 11, 30);
const dayMs = 86_400_000;
/**
 * Months count from 0, as Date.UTC has them: dayOf(2024, 0) is 1 January 2024, day 45292.
 */
export const dayOf = (year: number, month: number, day = 1): number =>
  Math.round((Date.UTC(year, month, day) - epoch) / dayMs);

/**
 * Times of day are cut off by rounding down. A range that lacks either end gives null, not a
 * half-open span.
 */
export const daysOf = (range: CTimelineRange | null): Days | null =>
  range?.startDate && range.endDate
    ? { first: Math.floor(serialOf(range.startDate)), last: Math.floor(serialOf(range.endDate)) }
    : null;
export const rangeOf = ({ first, last }: Days): CTimelineRange =>
  Object.assign(new CTimelineRange(), { startDate: isoOf(first), endDate: isoOf(last) });

/**
 * A rule without the attribute counts as one about field 0.
 */
const isRuleOf = (node: XmlNode, field: number): boolean => Number(node.getAttribute('fld') ?? 0) === field;

/** The days that a pivot table shows of a field; null for all. */
export function shownDays({ root }: CT_pivotTableDefinition, field: number): Days | null {
  const rule = childrenOf(childOf(root, 'filters'), 'filter').find(
    (node) => isRuleOf(node, field) && node.getAttribute('type') === between,
  );
  const column = childOf(childOf(rule ?? null, 'autoFilter'), 'filterColumn');
  // The limits are taken by position, the first as the start and the second as the end, without a
  // look at their operators. With fewer than two the result is null, as if all days were shown.
  const [first, last] = childrenOf(childOf(column, 'customFilters'), 'customFilter').map((node) => {
    const text = node.getAttribute('val') ?? '';
    // A hyphen marks a date text such as 2024-01-01; without one the text is read as a day number
    // such as 45292.
    return Math.floor(text.includes('-') ? serialOf(text) : Number(text));
  });
  return first !== undefined && last !== undefined ? { first, last } : null;
}

const newerNamespace = 'http://schemas.microsoft.com/office/spreadsheetml/2010/11/main';
const wholeDays = '{0605FD5F-26C8-4aeb-8148-2DB25E43C511}';

/** Lets a pivot table show some days of a field alone; null shows all. Other rules about the field go. */
export function showDays(table: CT_pivotTableDefinition, field: number, days: Days | null, name: string): void {
  const known = childrenOf(childOf(table.root, 'filters'), 'filter');
  // Each rule about this field is dropped, of whatever type, and the rules about other fields keep
  // their order.
  const left = known.filter((node) => !isRuleOf(node, field));
  if (days) {
    const limit = (operator: string, val: number): XmlNode => makeNode('customFilter', { operator, val });
    const limits = [limit('greaterThanOrEqual', days.first), limit('lessThanOrEqual', days.last)];
    const column = makeNode('filterColumn', { colId: 0 }, [makeNode('customFilters', { and: 1 }, limits)]);
    // Counts on from the highest id, that of dropped rules included. Ids 2 and 5 give 6, no rules
    // give 1, and a missing or unreadable id counts as 0.
    const id = Math.max(0, ...known.map((node) => Number(node.getAttribute('id')) || 0)) + 1;
    left.push(
      makeNode('filter', { fld: field, type: between, evalOrder: -1, id, name }, [
        makeNode('autoFilter', { ref: 'A1' }, [column]),
        // The last day counts to its end.
        makeNode('extLst', {}, [
          makeNode('ext', { uri: wholeDays, 'xmlns:x15': newerNamespace }, [
            makeNode('x15:pivotFilter', { useWholeDay: 1 }),
          ]),
        ]),
      ]),
    );
  }
  // With no rule left, null is placed instead of a filters element without children.
  if (left.length > 0) placeList(table.root, 'filters', left, table.order);
  else placeChild(table.root, 'filters', null, table.order);
}

/** The same rule as timelines have it beside their days: programs look there for it, too. */
export function filterOf(days: Days, fld: number, name: string): CTimelinePivotFilter {
  const limit = (Operator: number, day: number): CustomFilter =>
    Object.assign(new CustomFilter(), { Operator, Val: String(day) });
  const limits = Object.assign(new CustomFilters(), {
    And: true,
    CustomFilters: [limit(Op.isGreaterThanOrEqualTo, days.first), limit(Op.isLessThanOrEqualTo, days.last)],
  });
  const column = Object.assign(new FilterColumn(), { ColId: 0, CustomFiltersObj: limits });
  const autoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 0), FilterColumns: [column] });
  return Object.assign(new CTimelinePivotFilter(), { fld, id: 1, name, useWholeDay: true, autoFilter });
}

/** The days of the field that records can have, in whole years; null for a field without any. */
export function boundsOf(cache: CT_PivotCacheDefinition, field: number): Days | null {
  // These starting values leave first above last unless a date is found, which is the test for
  // null below.
  let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of cache.fields[field]?.shared ?? []) {
    if (!(value instanceof CacheDate)) continue;
    first = Math.min(first, value.serial);
    last = Math.max(last, value.serial);
  }
  if (first > last) return null;
  // Dates from 5 March 2023 to 10 July 2024 give 1 January 2023 (44927) to 1 January 2025 (45658).
  return { first: dayOf(dateOf(first).getUTCFullYear(), 0), last: dayOf(dateOf(last).getUTCFullYear() + 1, 0) };
}
