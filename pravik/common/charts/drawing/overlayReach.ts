/*
 * Finds the lowest and the highest value that error bars and forecasts of a chart reach.
 * overlayRange goes through the series, lists the points that have values, and feeds each end of a
 * bar and each sampled value of a trend line into one running range. errorAmounts holds the rules
 * for the length of a bar, and the drawing of the bars uses it too, so that the room and the
 * strokes agree.
 */
import { historyitem_type_DateAx } from '../../base/codes/objectTypes.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import {
  ERR_BAR_TYPE_MINUS,
  ERR_BAR_TYPE_PLUS,
  ERR_VAL_TYPE_CUST,
  ERR_VAL_TYPE_PERCENTAGE,
  ERR_VAL_TYPE_STD_DEV,
  ERR_VAL_TYPE_STD_ERR,
  st_errdirX,
} from '../model/constants.ts';
import type { CErrBars, CTrendLine } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { DateSteps } from './dateSteps.ts';
import type { PlottedChart } from './PlottedChart.ts';
import { fitTrend, isMovingAverage } from './trendlines.ts';

// What is drawn over the series wants room, too.

const percent = 100;
const steps = 10;

/** How far the bars reach up and down from a point. */
export function errorAmounts(
  bars: CErrBars,
  values: readonly number[],
  at: number,
  index: number,
): [plus: number, minus: number] {
  // Both sides are worked out first; a side that the bars don't have becomes 0, so that callers
  // can add and subtract without asking.
  const [plus, minus] = wholeAmounts(bars, values, at, index);
  return [bars.errBarType === ERR_BAR_TYPE_MINUS ? 0 : plus, bars.errBarType === ERR_BAR_TYPE_PLUS ? 0 : minus];
}

function wholeAmounts(
  bars: CErrBars,
  values: readonly number[],
  at: number,
  index: number,
): [plus: number, minus: number] {
  const { amount: size } = bars;
  // An empty list would make this NaN. overlayRange passes a list that holds the point itself, so
  // there is at least one value.
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
  // The sample variance, divided by one less than the count; a single value gives 0 / 1 and so no
  // spread. For 2, 4 and 6 the mean is 4 and the spread 8 / 2 = 4: a standard deviation of 2, and
  // a standard error of √(4 / 3), about 1.15.
  const spread = values.reduce((sum, value) => sum + (value - mean) ** 2, 0) / Math.max(1, values.length - 1);
  const customs = [bars.plus, bars.minus].map((source) => {
    const lit = source?.getLit();
    // A list of one amount holds for all points. In a longer one, a point without an entry gets 0.
    return (lit?.getPtByIndex(index) ?? (lit?.pts.length === 1 ? lit.pts[0] : null))?.val ?? 0;
  });
  switch (bars.errValType) {
    case ERR_VAL_TYPE_CUST:
      return [customs[0]!, customs[1]!];
    case ERR_VAL_TYPE_PERCENTAGE:
      // The share is taken of the distance from zero, so a value of -50 with 10 percent reaches 5
      // to both sides, not -5.
      return [(Math.abs(at) * size) / percent, (Math.abs(at) * size) / percent];
    case ERR_VAL_TYPE_STD_DEV:
      return [size * Math.sqrt(spread), size * Math.sqrt(spread)];
    case ERR_VAL_TYPE_STD_ERR: {
      // The size that the bars carry plays no part here.
      const error = Math.sqrt(spread / values.length);
      return [error, error];
    }
    default:
      return [size, size];
  }
}

interface Range {
  readonly min: number;
  readonly max: number;
}

/** The values at the ends of a trend line, and some between them. */
function* valuesAlong(line: CTrendLine, xs: readonly number[], ys: readonly number[]): Generator<number> {
  const curve = isMovingAverage(line) ? null : fitTrend(xs, ys, line);
  // A line without a forecast yields nothing, and neither does a moving average or a fit that
  // failed.
  if (!curve || !(line.forward || line.backward)) return;
  const from = xs.reduce((least, x) => Math.min(least, x), Infinity) - (line.backward ?? 0);
  const to = xs.reduce((most, x) => Math.max(most, x), -Infinity) + (line.forward ?? 0);
  // Both ends are included, which makes eleven values: from 1 to 6 they are 0.5 apart. A curve may
  // turn on its way, so its ends alone would not show how far it reaches.
  for (let step = 0; step <= steps; step++) yield curve.valueAt(from + (step / steps) * (to - from));
}

/** The days at which the points of a series stand, where they do. */
function datesOf({ chart }: PlottedChart, series: CSeriesBase): DateSteps | null {
  const axis = chart.axId.find((one) => one.getObjectType() === historyitem_type_DateAx);
  const numbers = axis && series.getCategories()?.getNumbers();
  return numbers ? new DateSteps(axis, numbers) : null;
}

/**
 * From where to where error bars and forecasts of a chart reach; null without any. Points that have places beside their values
 * have bars along both.
 */
export function overlayRange(plotted: PlottedChart, hasPlaces: boolean, isOfPlaces = false): Range | null {
  // Starts the wrong way round, so that the first value sets both ends. If none comes, min stays
  // above max and the result is null.
  let [min, max] = [Infinity, -Infinity];
  const take = (value: number): void => {
    // A single NaN or infinite value would spoil the range for good.
    if (isRealNumber(value) && Number.isFinite(value)) [min, max] = [Math.min(min, value), Math.max(max, value)];
  };
  for (const [row, series] of plotted.series.entries()) {
    if (!series.errBars.length && !series.trendlines.length) continue;
    const places = hasPlaces ? plotted.firstCoordinates(series) : null;
    // The lists made from this one run parallel to it: in the loops below, `at` is a place in
    // them, and `index` the number of the point in the series.
    const shown = Array.from({ length: plotted.ptCount }, (_, index) => index).filter(
      (index) => plotted.value(row, index) !== null && (!places || isRealNumber(places[index])),
    );
    const dates = places ? null : datesOf(plotted, series);
    // Without places of their own, points count from 1, as the drawn trend lines do: index 0
    // stands at 1.
    const xs = shown.map((index) => places?.[index] ?? (dates?.place(index) ?? index) + 1);
    const spans = shown.map((index) => plotted.span(row, index)!);
    const ends = isOfPlaces ? xs : spans.map(({ to }) => to);
    // Of a stack, each value has its own.
    const measured = isOfPlaces ? xs : spans.map(({ from, to }) => to - from);
    // With places beside the values, one call looks at the bars of one direction. Without them,
    // the direction doesn't matter.
    for (const bars of series.errBars.filter(({ errDir }) => !hasPlaces || (errDir === st_errdirX) === isOfPlaces))
      for (const [at, index] of shown.entries()) {
        const [plus, minus] = errorAmounts(bars, measured, measured[at]!, index);
        // In a stack, a value of 20 on top of 30 ends at 50; bars of 10 percent are 2 long and
        // reach from 48 to 52.
        take(ends[at]! + plus);
        take(ends[at]! - minus);
      }
    // Trend lines give values, not places, and count where series are neither stacked nor shown as
    // shares.
    if (isOfPlaces || plotted.subType !== 'normal') continue;
    const ys = shown.map((index) => plotted.value(row, index)!);
    for (const line of series.trendlines) for (const value of valuesAlong(line, xs, ys)) take(value);
  }
  return min <= max ? { min, max } : null;
}
