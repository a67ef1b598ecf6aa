import { CChartSpace } from '../model/CChartSpace.ts';
import {
  ERR_BAR_TYPE_BOTH,
  ERR_VAL_TYPE_CUST,
  st_errdirX,
  st_errdirY,
  TRENDLINE_TYPE_LINEAR,
  TRENDLINE_TYPE_MOVING_AVG,
  TRENDLINE_TYPE_POLY,
} from '../model/constants.ts';
import { CErrBars, CTrendLine } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { textOfSource } from '../model/sourceTexts.ts';
import type { CChartBase } from '../model/typedCharts.ts';
import { canCombine, combinableKinds, kindOfSeries, placeSeries } from '../presets/placeSeries.ts';
import { labelTrendline, styleNew } from '../presets/seriesLooks.ts';
import { addSeriesLike, seriesInOrder } from './setChartSeries.ts';

// What people set of one series: how it is shown, and what is drawn over it.

/** What a series shows, as people write it: cells, or the texts and the numbers themselves. */
export interface SeriesTexts {
  name: string;
  values: string;
  categories: string;
  /** How far error bars reach from each point, where each has a number of its own. */
  errors: string;
}

/** A series, seen or hidden, as a dialog shows it. */
export interface SeriesDetails {
  /** Less than 0 for one that isn't there yet. */
  readonly idx: number;
  name: string;
  /** Null where the chart shows no cells of the workbook in hand. */
  texts: SeriesTexts | null;
  isShown: boolean;
  /** One of `c_oKweChartTypeSettings`; null where the series of the chart can't differ in that. */
  kind: number | null;
  isSecondary: boolean;
  /** Whether it can have trend lines and error bars. */
  readonly hasStatistics: boolean;
  /** One of the `TRENDLINE_TYPE_`; null without a line. */
  trendline: number | null;
  /** The highest power of a polynomial, or how many points an average takes in. */
  degree: number;
  hasEquation: boolean;
  /** Whether it says how well the line meets the points. */
  hasRSquared: boolean;
  /** How far the line runs on behind the last point. */
  forward: number;
  /** One of the `ERR_VAL_TYPE_`; null without bars. */
  errorBars: number | null;
  errorAmount: number;
}

export const seriesKinds = combinableKinds;
/** The least power of a polynomial that is no straight line, and the least number of points with an average. */
export const leastDegree = 2;
export const mostPower = 6;

/** All series as people see them one after the other, with the hidden ones. */
function allSeries(space: CChartSpace): { series: CSeriesBase; isShown: boolean }[] {
  const charts = space.chart?.plotArea?.charts ?? [];
  const all = charts.flatMap(({ series, filteredSeries }) => [
    ...series.map((one) => ({ series: one, isShown: true })),
    ...filteredSeries.map((one) => ({ series: one, isShown: false })),
  ]);
  return all.sort((first, second) => (first.series.order ?? 0) - (second.series.order ?? 0));
}

export const hasCellsInHand = (space: CChartSpace): boolean =>
  space.isWorkbookChart() && !space.isChartEx() && !space.pivotSource;

/** What people would write for it, with cells named as they do at the moment. */
function writtenFor(source: Parameters<typeof textOfSource>[0]): string {
  const text = textOfSource(source);
  return text.startsWith('=') ? (CChartSpace.formulaWriter?.(text) ?? text) : text;
}
/** The error bars that people set: points can have some along both axes. */
const barsOf = ({ errBars }: CSeriesBase): CErrBars | undefined =>
  errBars.find(({ errDir }) => errDir !== st_errdirX) ?? errBars[0];
const textsOf = (series: CSeriesBase): SeriesTexts => ({
  name: writtenFor(series.tx),
  values: writtenFor(series.getNumbers()),
  categories: writtenFor(series.getCategories()),
  errors: writtenFor(barsOf(series)?.plus ?? null),
});

export function readSeries(space: CChartSpace): SeriesDetails[] {
  const hasCells = hasCellsInHand(space);
  const isCombinable = canCombine(space);
  return allSeries(space).map(({ series, isShown }) => {
    const chart = series.parent as CChartBase;
    const [line] = series.trendlines;
    const bars = barsOf(series);
    return {
      idx: series.idx ?? 0,
      name: series.getSeriesName(),
      texts: hasCells ? textsOf(series) : null,
      isShown,
      kind: isCombinable ? kindOfSeries(series) : null,
      isSecondary: chart.isSecondaryAxis() === true,
      hasStatistics: series.supportsErrorBars(),
      trendline: line ? (line.trendlineType ?? TRENDLINE_TYPE_LINEAR) : null,
      degree: (line?.trendlineType === TRENDLINE_TYPE_MOVING_AVG ? line.period : line?.order) ?? leastDegree,
      hasEquation: line?.dispEq === true,
      hasRSquared: line?.dispRSqr === true,
      forward: line?.forward ?? 0,
      errorBars: bars ? (bars.errValType ?? ERR_VAL_TYPE_CUST) : null,
      errorAmount: bars?.amount ?? 0,
    };
  });
}

function setTrendline(space: CChartSpace, series: CSeriesBase, wanted: SeriesDetails): void {
  const { trendline, hasEquation, hasRSquared, forward, degree } = wanted;
  if (trendline === null) {
    series.removeTrendlines(0, series.trendlines.length);
    return;
  }
  const [known] = series.trendlines;
  const line = known ?? new CTrendLine();
  if (!known) series.addTrendline(line);
  const isAverage = trendline === TRENDLINE_TYPE_MOVING_AVG;
  line.setTrendlineType(trendline);
  line.setOrder(trendline === TRENDLINE_TYPE_POLY ? Math.min(mostPower, degree) : null);
  line.setPeriod(isAverage ? degree : null);
  line.setForward(isAverage || !(forward > 0) ? null : forward);
  line.setDispEq(hasEquation && !isAverage);
  line.setDispRSqr(hasRSquared && !isAverage);
  if (!known) styleNew(space, line);
  labelTrendline(space, line);
}

function setErrorBars(space: CChartSpace, series: CSeriesBase, wanted: SeriesDetails): void {
  const { errorBars, errorAmount, texts } = wanted;
  if (errorBars === null) {
    while (series.errBars.length) series.removePart('errBars', 0);
    return;
  }
  let bars = barsOf(series);
  if (!bars) {
    bars = new CErrBars();
    bars.setErrDir(st_errdirY);
    bars.setErrBarType(ERR_BAR_TYPE_BOTH);
    bars.setNoEndCap(false);
    series.addErrBars(bars);
    styleNew(space, bars);
  }
  bars.setErrValType(errorBars);
  if (errorBars !== ERR_VAL_TYPE_CUST) {
    bars.setVal(errorAmount);
    bars.setPlus(null);
    bars.setMinus(null);
  } else if (texts) series.setReach(bars, texts.errors);
}

/** Hides a series, or shows it again. A chart keeps its last one. */
function showSeries(space: CChartSpace, series: CSeriesBase, isShown: boolean): void {
  const chart = series.parent as CChartBase;
  if (isShown) {
    chart.removeFilteredSeries(chart.filteredSeries.indexOf(series));
    chart.addSerInOrder(series);
  } else if (space.getAllSeries().length > 1) {
    chart.removeSeries(chart.series.indexOf(series));
    chart.addFilteredSeries(series);
  }
}

const isHiddenIn = (space: CChartSpace, series: CSeriesBase): boolean => !space.getAllSeries().includes(series);

/** Changes what differs from how the series are now. Their places are those in the list. */
export function applySeries(space: CChartSpace, details: readonly SeriesDetails[]): void {
  const find = (idx: number): CSeriesBase | undefined =>
    allSeries(space).find(({ series }) => series.idx === idx)?.series;
  const addSeries = (): CSeriesBase | null => {
    const last = seriesInOrder(space).at(-1);
    const series = last ? addSeriesLike(space, last, last.parent as CChartBase) : null;
    series?.setTx(null);
    return series;
  };
  // A new one that was told no numbers would show nothing.
  const wanted = details
    .filter(({ idx, texts }) => idx >= 0 || texts?.values)
    .flatMap((one): SeriesDetails[] => {
      const idx = one.idx < 0 ? addSeries()?.idx : one.idx;
      return typeof idx === 'number' ? [{ ...one, idx }] : [];
    });
  if (!wanted.length) return;
  for (const { series } of allSeries(space))
    if (!wanted.some(({ idx }) => idx === series.idx) && (isHiddenIn(space, series) || space.getAllSeries().length > 1))
      space.chart!.plotArea!.removeSeries(series);
  const now = new Map(readSeries(space).map((one) => [one.idx, one]));
  const differs = (one: SeriesDetails, ...names: (keyof SeriesDetails)[]): boolean => {
    const before = now.get(one.idx);
    return before !== undefined && names.some((name) => one[name] !== before[name]);
  };
  for (const { idx, texts } of wanted) {
    const before = now.get(idx)?.texts;
    const series = find(idx);
    if (!texts || !before || !series) continue;
    if (texts.values !== before.values) series.kwe_setValues(texts.values);
    if (texts.categories !== before.categories) series.kwe_setXValues(texts.categories);
    if (texts.name === before.name) continue;
    if (texts.name) series.kwe_setName(texts.name);
    else series.setTx(null);
  }
  const toggle = (isShown: boolean): void => {
    for (const one of wanted) {
      const series = one.isShown === isShown && differs(one, 'isShown') && find(one.idx);
      if (series) showSeries(space, series, isShown);
    }
  };
  // One is there all the time.
  toggle(true);
  // Some series stand between the first axes all the time: those that come there come first.
  for (const one of wanted.toSorted((first, second) => Number(first.isSecondary) - Number(second.isSecondary))) {
    const series = find(one.idx);
    if (series && one.isShown && one.kind !== null && differs(one, 'kind', 'isSecondary'))
      placeSeries(space, series, one.kind, one.isSecondary);
    const placed = find(one.idx);
    if (!placed) continue;
    if (differs(one, 'trendline', 'degree', 'hasEquation', 'hasRSquared', 'forward')) setTrendline(space, placed, one);
    const hasOtherReach = one.texts?.errors !== now.get(one.idx)?.texts?.errors;
    if (differs(one, 'errorBars', 'errorAmount') || hasOtherReach) setErrorBars(space, placed, one);
  }
  toggle(false);
  const orders = allSeries(space).map(({ series }) => series.order);
  if (allSeries(space).every(({ series }, at) => series.idx === wanted[at]?.idx)) return;
  for (const [at, { idx }] of wanted.entries()) find(idx)?.setOrder(orders[at] ?? at);
  space.sortSeries();
}
