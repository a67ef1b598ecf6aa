import {
  c_oKweCustomAutoFilter,
  DynamicFilterType as Period,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import type { ColumnFilter } from './AutoFilter.ts';
import { CustomFilter, CustomFilters, Top10, type ValueKind } from './columnFilters.ts';
import { DynamicFilter } from './DynamicFilter.ts';

/** A comparison as people choose it: a member of `c_oKweCustomAutoFilter`, and what they type. */
export interface Comparison {
  readonly operator: number;
  readonly text: string;
}

/** A condition for the cells of a column, as people choose it. */
export type FilterRequest =
  | { readonly kind: 'compare'; readonly comparisons: readonly Comparison[]; readonly isAnd: boolean }
  | { readonly kind: 'top'; readonly isHighest: boolean; readonly isPercent: boolean; readonly count: number }
  /** A member of `DynamicFilterType`. */
  | { readonly kind: 'average' | 'period'; readonly type: number };

/** What most values of the column are says how a typed one is meant. */
export function filterOfRequest(request: FilterRequest, valueKind: ValueKind): ColumnFilter {
  if (request.kind === 'top')
    return Object.assign(new Top10(), {
      Top: request.isHighest ? null : false,
      Percent: request.isPercent || null,
      Val: request.count,
    });
  if (request.kind !== 'compare') return Object.assign(new DynamicFilter(), { Type: request.type });
  const filter = new CustomFilters();
  filter.CustomFilters = request.comparisons.map(({ operator, text }) => CustomFilter.of(operator, text, valueKind));
  if (request.isAnd) filter.And = true;
  return filter;
}

/** The condition that a filter is; an open comparison for other filters. */
export function requestOfFilter(filter: ColumnFilter | null, kind: ValueKind): FilterRequest {
  if (filter instanceof Top10)
    return {
      kind: 'top',
      isHighest: filter.Top !== false,
      isPercent: filter.Percent === true,
      count: filter.Val ?? 10,
    };
  if (filter instanceof DynamicFilter) {
    const isAverage = filter.Type === Period.aboveAverage || filter.Type === Period.belowAverage;
    return { kind: isAverage ? 'average' : 'period', type: filter.Type };
  }
  const { contains, equals } = c_oKweCustomAutoFilter;
  const open = { operator: kind === 'text' ? contains : equals, text: '' };
  if (!(filter instanceof CustomFilters)) return { kind: 'compare', comparisons: [open], isAnd: false };
  const comparisons = filter.CustomFilters.map((condition) => condition.forInterface(kind));
  return { kind: 'compare', comparisons, isAnd: filter.And === true };
}
