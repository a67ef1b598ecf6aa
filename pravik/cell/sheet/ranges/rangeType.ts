/*
 * Tells whole columns, whole rows and the whole sheet from plain blocks by comparing a range's
 * corners with the sheet's limits.
 */
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import type { Range } from '../../base/Range.ts';

/** What a range consists of. */
export const c_oRangeType = { Range: 0, Col: 1, Row: 2, All: 3 } as const;
export type c_oRangeType = (typeof c_oRangeType)[keyof typeof c_oRangeType];

export function rangeTypeOf({ r1, c1, r2, c2 }: Range): c_oRangeType {
  const hasAllRows = r1 === 0 && r2 === gc_nMaxRow0;
  const hasAllCols = c1 === 0 && c2 === gc_nMaxCol0;
  // Spanning every row means whole columns: r1 = 0, r2 = gc_nMaxRow0, c1 = 2, c2 = 3 gives Col.
  if (hasAllRows) return hasAllCols ? c_oRangeType.All : c_oRangeType.Col;
  return hasAllCols ? c_oRangeType.Row : c_oRangeType.Range;
}
