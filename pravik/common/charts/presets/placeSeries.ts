import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { historyitem_type_ValAx } from '../../base/codes/objectTypes.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CPlotArea } from '../model/CPlotArea.ts';
import { AX_POS_L, AX_POS_R, CROSSES_AUTO_ZERO, CROSSES_MAX, SYMBOL_NONE } from '../model/constants.ts';
import { CreateDefaultAxes } from '../model/createCharts.ts';
import { CLineSeries, type CSeriesBase } from '../model/series.ts';
import { type CChartBase, CLineChart } from '../model/typedCharts.ts';
import { plans } from './chartPlans.ts';
import { styleNew, takeLooks } from './seriesLooks.ts';

// Several kinds of charts between the same axes, or between two pairs of them.

/** The kinds that can stand together. Those with depth, pies and bars that lie share their place with no other. */
export const combinableKinds: readonly number[] = [
  Kind.barNormal,
  Kind.barStacked,
  Kind.barStackedPer,
  Kind.lineNormal,
  Kind.lineNormalMarker,
  Kind.lineStacked,
  Kind.lineStackedPer,
  Kind.lineStackedMarker,
  Kind.lineStackedPerMarker,
  Kind.areaNormal,
  Kind.areaStacked,
  Kind.areaStackedPer,
];

/** Whether the series of a chart can be of several kinds. */
export const canCombine = (space: CChartSpace): boolean =>
  !space.isChartEx() &&
  !space.is3dChart() &&
  (space.chart?.plotArea?.charts.every((chart) => combinableKinds.includes(chart.getChartType())) ?? false);

const markedLines: readonly (readonly [plain: number, marked: number])[] = [
  [Kind.lineNormal, Kind.lineNormalMarker],
  [Kind.lineStacked, Kind.lineStackedMarker],
  [Kind.lineStackedPer, Kind.lineStackedPerMarker],
];

/** How one series is shown: among lines, each has markers or none. */
export function kindOfSeries(series: CSeriesBase): number {
  const chart = series.parent as CChartBase;
  const type = chart.getChartType();
  const pair = markedLines.find((kinds) => kinds.includes(type));
  if (!pair || !(series instanceof CLineSeries) || !(chart instanceof CLineChart)) return type;
  return pair[chart.marker !== false && series.marker?.symbol !== SYMBOL_NONE ? 1 : 0];
}

type Grouped = CChartBase & { readonly grouping?: number | null };
const isLike = (chart: Grouped, model: Grouped): boolean =>
  chart.getObjectType() === model.getObjectType() && chart.grouping === model.grouping;

/** The axes on the other side of the plot: that of the categories is not seen, for it says the same. */
function addSecondAxes(space: CChartSpace, area: CPlotArea, chart: CChartBase): void {
  const { catAx, valAx } = CreateDefaultAxes('General');
  catAx.setDelete(true);
  valAx.setAxPos(area.getVerticalAxis()?.axPos === AX_POS_R ? AX_POS_L : AX_POS_R);
  valAx.setCrosses(CROSSES_MAX);
  valAx.setMajorGridlines(null);
  for (const axis of [catAx, valAx]) {
    area.addAxis(axis);
    chart.addAxId(axis);
    styleNew(space, axis);
  }
}

/** The second pair of axes stands where the first one did, once that has gone. */
function straightenAxes({ axId }: CPlotArea): void {
  for (const axis of axId) {
    axis.setDelete(false);
    if (axis.getObjectType() !== historyitem_type_ValAx) continue;
    axis.setAxPos(AX_POS_L);
    axis.setCrosses(CROSSES_AUTO_ZERO);
    axis.setMajorGridlines(new CSpPr());
  }
}

/** Shows one series in another way, or between the other pair of axes. False where it can't be. */
export function placeSeries(space: CChartSpace, series: CSeriesBase, type: number, isSecondary: boolean): boolean {
  const area = space.chart?.plotArea;
  const from = series.parent as CChartBase | null;
  if (!area || !from || !combinableKinds.includes(type) || !canCombine(space)) return false;
  const plan = plans[type]!;
  const model = plan.chart();
  const isThere = (chart: CChartBase): boolean => chart.isSecondaryAxis() === isSecondary;
  if (isThere(from) && kindOfSeries(series) === type) return true;
  // With all of its series on the other side, a chart would have no first pair of axes.
  if (isSecondary && area.charts.every((chart) => chart === from || !isThere(chart)) && area.getAllSeries().length < 2)
    return false;
  let target = area.charts.find((chart) => isThere(chart) && isLike(chart, model));
  if (!target) {
    target = model;
    const neighbour = area.charts.find(isThere);
    area.addChart(target);
    if (neighbour) for (const axis of neighbour.axId) target.addAxId(axis);
    else addSecondAxes(space, area, target);
  }
  const one = plan.series();
  one.setIdx(series.idx);
  one.setOrder(series.order);
  one.takeSources(series);
  target.addSerInOrder(one);
  styleNew(space, one);
  takeLooks(one, series);
  plan.settle?.(one);
  const hadFirstAxes = area.charts.some((chart) => !chart.isSecondaryAxis());
  from.removeSeries(from.series.indexOf(series));
  // Hidden series belong to a chart, too: it stays for them.
  if (from.series.length || from.filteredSeries.length) return true;
  const [firstAxis] = area.axId;
  area.removeChartByPos(area.charts.indexOf(from));
  if (hadFirstAxes && firstAxis && !area.axId.includes(firstAxis)) straightenAxes(area);
  return true;
}
