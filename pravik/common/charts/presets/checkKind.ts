import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { c_oKweError } from '../../base/codes/editorNotices.ts';
import { isCombination } from './createChart.ts';

/** The first, the highest, the lowest and the last price. */
export const MIN_STOCK_COUNT = 4;
/** More than these nobody can tell apart, and files can't have. */
export const MAX_SERIES_COUNT = 255;
export const MAX_POINTS_COUNT = 32_000;

/** Why a kind of chart can't show so many series, the longest of so many points: one of the error numbers, or `No`. */
export function checkKind(type: number, seriesCount: number, pointCount = 0): number {
  const { No, ComboSeriesError, MaxDataPointsError, MaxDataSeriesError, StockChartError } = c_oKweError.ID;
  if (type === Kind.stock) return seriesCount === MIN_STOCK_COUNT ? No : StockChartError;
  if (isCombination(type) && seriesCount < 2) return ComboSeriesError;
  if (seriesCount > MAX_SERIES_COUNT) return MaxDataSeriesError;
  return pointCount > MAX_POINTS_COUNT ? MaxDataPointsError : No;
}
