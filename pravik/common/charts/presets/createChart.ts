import { c_oKweTickLabelsPos } from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import type { CAxisBase } from '../model/axes.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CPlotArea } from '../model/CPlotArea.ts';
import { AX_POS_B, AX_POS_L } from '../model/constants.ts';
import {
  CreateDefaultAxes,
  CreateScatterAxis,
  CreateSeriesAxis,
  FillCatAxNumFormat,
  GetNumFormatFromSeries,
} from '../model/createCharts.ts';
import type { CSeriesBase, SourceSeries } from '../model/series.ts';
import type { CChartBase } from '../model/typedCharts.ts';
import { g_oChartStyleCache } from './CChartStyleCache.ts';
import { type Plan, plans } from './chartPlans.ts';
import { createChartSpace, finishChartSpace } from './chartSpaces.ts';
import { placeSeries } from './placeSeries.ts';
import { g_oChartStyles } from './presetTables.ts';
import { takeLooks } from './seriesLooks.ts';

function addAxes(space: CChartSpace, chart: CChartBase, plan: Plan): void {
  const area = space.chart!.plotArea!;
  const { isScatter, isLying } = plan;
  const { catAx, valAx } = isScatter ? CreateScatterAxis() : CreateDefaultAxes('General');
  if (isLying) {
    catAx.setAxPos(AX_POS_L);
    valAx.setAxPos(AX_POS_B);
  }
  const axes: CAxisBase[] = [catAx, valAx];
  if (plan.isInRows) axes.push(CreateSeriesAxis(catAx));
  for (const axis of axes) {
    area.addAxis(axis);
    chart.addAxId(axis);
  }
}

/** Kinds that are two in one: the second half of the series is shown in the second way. */
const combinations: Readonly<Record<number, readonly [first: number, second: number, isSecondary: boolean]>> = {
  [Kind.comboBarLine]: [Kind.barNormal, Kind.lineNormal, false],
  [Kind.comboBarLineSecondary]: [Kind.barNormal, Kind.lineNormal, true],
  [Kind.comboAreaBar]: [Kind.areaStacked, Kind.barNormal, false],
};
export const isCombination = (type: number): boolean => type in combinations;

/** Whether charts of a kind can be made. */
export const canCreateChart = (type: number): boolean => type in plans || isCombination(type);

/** A chart of another kind has the style that people chose, whoever made that. */
function takeStyle(space: CChartSpace, type: number, { chartStyle, chartColors }: CChartSpace): void {
  if (!chartStyle || !chartColors) return;
  const [row] = g_oChartStyles[type] ?? [];
  space.setChartStyle(chartStyle.createDuplicate());
  space.setChartColors(chartColors.createDuplicate());
  space.chart!.applyChartStyle(chartStyle, chartColors, row ? g_oChartStyleCache.dataOf(row) : null, true);
}

/**
 * A new chart with as many series as there is something to fill them with, in the style of another one if there is one. A
 * combination needs two series at least.
 */
function assemble(
  type: number,
  sources: readonly ((series: CSeriesBase) => void)[],
  model?: CChartSpace,
): CChartSpace | null {
  const [first, second, isSecondary] = combinations[type] ?? [type];
  const plan = plans[first];
  if (!plan || (second !== undefined && sources.length < 2)) return null;
  const space = createChartSpace(plan.is3D === true);
  const chart = plan.chart();
  space.chart!.plotArea!.addChart(chart);
  for (const [index, fill] of sources.entries()) {
    const one = plan.series();
    one.setIdx(index);
    one.setOrder(index);
    fill(one);
    chart.addSer(one);
  }
  if (!plan.isWithoutAxes) addAxes(space, chart, plan);
  finishChartSpace(space, type);
  if (model) takeStyle(space, type, model);
  // A map has no height to read.
  if (plan.isMap) space.chart!.plotArea!.getVerticalAxis()?.setTickLblPos(c_oKweTickLabelsPos.TICK_LABEL_POSITION_NONE);
  for (const one of chart.series) plan.settle?.(one);
  if (second !== undefined)
    for (const one of chart.series.slice(Math.ceil(sources.length / 2)))
      placeSeries(space, one, second, isSecondary === true);
  return space;
}

/** A new chart of some kind, one of `c_oKweChartTypeSettings`; null for a kind that can't be made. */
export function createChart(type: number, series: readonly SourceSeries[], isWithCache: boolean): CChartSpace | null {
  const space = assemble(
    type,
    series.map((source) => (one) => one.fillFromKweSeries(source, isWithCache)),
  );
  const { catAx = [], valAx = [] } = space?.chart?.plotArea?.getAxisByTypes() ?? {};
  FillCatAxNumFormat(catAx[0], series);
  if (catAx.length) valAx[0]?.numFmt?.setFormatCode(GetNumFormatFromSeries(series));
  return space;
}

/** A chart space with one pie, or with a ring. */
export const CreatePieChart = (
  series: readonly SourceSeries[],
  isDoughnut: boolean,
  isWithCache: boolean,
  is3D = false,
): CChartSpace => createChart(isDoughnut ? Kind.doughnut : is3D ? Kind.pie3d : Kind.pie, series, isWithCache)!;

/** Axes are called as the ones before them, as long as they show the same. */
function takeAxes(area: CPlotArea, before: CPlotArea): void {
  const old = before.getAxisByTypes();
  const next = area.getAxisByTypes();
  for (const kind of ['catAx', 'valAx'] as const)
    for (const [index, axis] of next[kind].entries()) {
      const title = old[kind].length === next[kind].length ? old[kind][index]?.title : null;
      if (title) axis.setTitle(title.createDuplicate());
    }
}

/** The hidden series go along, as they would be shown now. */
function keepHidden(chart: CChartBase, before: readonly CChartBase[], plan: Plan): void {
  for (const old of before.flatMap(({ filteredSeries }) => filteredSeries)) {
    const one = plan.series();
    one.setIdx(old.idx);
    one.setOrder(old.order);
    one.takeSources(old);
    chart.addFilteredSeries(one);
    takeLooks(one, old);
  }
}

/** Shows what a chart has in another way. What else people have given it stays. False for a kind that can't be made. */
export function changeChartType(space: CChartSpace, type: number): boolean {
  const { chart } = space;
  const series = space.getAllSeries().toSorted((first, second) => (first.order ?? 0) - (second.order ?? 0));
  if (!chart || space.isChartEx() || !series.length) return false;
  const made = assemble(
    type,
    series.map((old) => (one) => {
      one.setIdx(old.idx);
      one.setOrder(old.order);
      one.takeSources(old);
    }),
    space,
  );
  if (!made) return false;
  for (const one of made.getAllSeries()) takeLooks(one, series.find(({ idx }) => idx === one.idx)!);
  keepHidden(made.chart!.plotArea!.charts[0]!, chart.plotArea!.charts, plans[(combinations[type] ?? [type])[0]]!);
  const next = made.chart!;
  takeAxes(next.plotArea!, chart.plotArea!);
  next.setTitle(chart.title?.createDuplicate() ?? null);
  next.setAutoTitleDeleted(chart.autoTitleDeleted);
  if (!chart.legend) next.setLegend(null);
  else if (chart.legend.legendPos !== null) next.legend?.setLegendPos(chart.legend.legendPos);
  next.setDispBlanksAs(chart.dispBlanksAs);
  next.setPlotVisOnly(chart.plotVisOnly);
  space.setChart(next);
  space.setChartStyle(made.chartStyle?.createDuplicate() ?? null);
  space.setChartColors(made.chartColors?.createDuplicate() ?? null);
  return true;
}
