import { c_oKweChartTypeSettings } from '../../base/codes/chartTypes.ts';
import { historyitem_type_StockChart } from '../../base/codes/objectTypes.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { isPercentType } from '../model/chartTypeTests.ts';
import { sourceFormat } from '../model/createCharts.ts';
import type { CSeriesBase, SourceSeries } from '../model/series.ts';
import type { CChartBase } from '../model/typedCharts.ts';
import { changeChartType } from '../presets/createChart.ts';
import { hasColour, isLined, keepKind, styleNew } from '../presets/seriesLooks.ts';
import { orderSeries, seriesFor } from './keepLooks.ts';

/** The series of a chart as people see them one after the other. */
export const seriesInOrder = (space: CChartSpace): CSeriesBase[] =>
  space.getAllSeries().toSorted((first, second) => (first.order ?? 0) - (second.order ?? 0));

/** Files with stock charts of fewer or more prices are damaged. */
const lacksPrices = (chart: CChartBase): boolean =>
  chart.getObjectType() === historyitem_type_StockChart && (chart.series.length < 3 || chart.series.length > 4);

const firstCell = (formula: string | null | undefined): string => formula?.replace(/:.*$/, '') ?? '';

/** Whether series follow each other as their cells do: people may have moved some in the chart. */
const areAsCells = (series: readonly CSeriesBase[]): boolean =>
  series
    .map((one) => firstCell(one.getNumbers()?.getFormula()))
    .every(
      (cell, at, { [at - 1]: before = '' }) =>
        before.length < cell.length || (before.length === cell.length && before <= cell),
    );

/** A name that is no cell stays with its values, also where there come to be more of them. */
const keepsName = (series: CSeriesBase, { Val, TxCache }: SourceSeries): boolean =>
  !TxCache?.Formula &&
  !series.tx?.getFormula() &&
  firstCell(series.getNumbers()?.getFormula()) === firstCell(Val.Formula);

/** Other programs read from an axis, not from the data, how its numbers look. */
function tellFormats(space: CChartSpace): void {
  if (isPercentType(space.getChartType())) return;
  for (const axis of space.chart!.plotArea!.getAxisByTypes().valAx) {
    const code = axis.getSourceFormatCode();
    if (axis.numFmt?.sourceLinked && axis.numFmt.formatCode !== code) axis.setNumFmt(sourceFormat(code));
  }
}

/** Adds a series that looks like another one and shows the same, until it is told what it shows. */
export function addSeriesLike(space: CChartSpace, model: CSeriesBase, chart: CChartBase): CSeriesBase {
  const series = model.createDuplicate();
  space.setNewSeriesIdxAndOrder(series);
  chart.addSer(series);
  // What was said of some points, or of how far they may be off, isn't true of others. Slices keep the colours of their names.
  if (hasColour(series)) {
    for (const name of ['dPt', 'errBars', 'trendlines'] as const)
      while (series[name].length) series.removePart(name, 0);
    series.dLbls?.removeAllDLbls();
  }
  keepKind(space, () => {
    // Its own colour comes from its number.
    series.setSpPr(null);
    if (isLined(series)) series.marker?.setSpPr(null);
    styleNew(space, series);
  });
  return series;
}

/** Lets a chart show other cells. Its series keep their looks, in their order. */
export function setChartSeries(space: CChartSpace, sources: readonly SourceSeries[]): boolean {
  const former = seriesInOrder(space);
  const [model] = former;
  if (!model || !sources.length || space.isChartEx()) return false;
  const isAsCells = areAsCells(former);
  const known = seriesFor(space, sources, former);
  const { charts } = space.chart!.plotArea!;
  const last = charts.at(-1)!;
  const shown: CSeriesBase[] = [];
  for (const [index, source] of sources.entries()) {
    // One that comes between others looks like the one before it.
    const like = known.slice(index).some(Boolean) ? (shown.at(-1) ?? model) : (last.series.at(-1) ?? model);
    const series = known[index] ?? addSeriesLike(space, like, like.parent as CChartBase);
    shown.push(series);
    if (!keepsName(series, source)) series.setTx(null);
    if (!source.Cat?.Formula) series.setCategorySource(null);
    series.fillFromKweSeries(source, true);
  }
  for (const series of known.slice(sources.length)) if (series) space.chart!.plotArea!.removeSeries(series);
  if (isAsCells) orderSeries(shown);
  if (charts.some(lacksPrices)) changeChartType(space, c_oKweChartTypeSettings.lineNormal);
  tellFormats(space);
  return true;
}
