import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { historyitem_type_ValAx } from '../../base/codes/objectTypes.ts';
import { type CAxisBase, CValAx } from '../model/axes.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CPlotArea } from '../model/CPlotArea.ts';
import {
  AX_POS_B,
  AX_POS_L,
  AX_POS_R,
  AX_POS_T,
  CROSS_BETWEEN_BETWEEN,
  CROSSES_MAX,
  SYMBOL_NONE,
} from '../model/constants.ts';
import { CreateDefaultAxes, CreateScatterAxis } from '../model/createCharts.ts';
import { CLineSeries, CScatterSeries, type CSeriesBase } from '../model/series.ts';
import { CBarChart, type CChartBase, CLineChart } from '../model/typedCharts.ts';
import { fitNumberFormat, takeGrouping } from './changeInPlace.ts';
import { plans } from './chartPlans.ts';
import { fitAllLabels, styleNew, takeLooks } from './seriesLooks.ts';

// Several kinds of charts between the same axes, or between two pairs of them.

/** Their series each have places of their own along both axes. */
export const scatterKinds: readonly number[] = [
  Kind.scatter,
  Kind.scatterLine,
  Kind.scatterLineMarker,
  Kind.scatterSmooth,
  Kind.scatterSmoothMarker,
];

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
  ...scatterKinds,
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

/** How one series of points is shown: each has lines and markers of its own. */
function kindOfPoints({ marker, smooth, spPr }: CScatterSeries): number {
  const isMarked = marker?.symbol !== SYMBOL_NONE;
  if (spPr?.ln?.isNoFillLine()) return Kind.scatter;
  if (smooth) return isMarked ? Kind.scatterSmoothMarker : Kind.scatterSmooth;
  return isMarked ? Kind.scatterLineMarker : Kind.scatterLine;
}

/** How one series is shown: among lines, each has markers or none. */
export function kindOfSeries(series: CSeriesBase): number {
  const chart = series.parent as CChartBase;
  const type = chart.getChartType();
  if (series instanceof CScatterSeries && type !== Kind.scatter) return kindOfPoints(series);
  const pair = markedLines.find((kinds) => kinds.includes(type));
  if (!pair || !(series instanceof CLineSeries) || !(chart instanceof CLineChart)) return type;
  return pair[chart.marker !== false && series.marker?.symbol !== SYMBOL_NONE ? 1 : 0];
}

type Grouped = CChartBase & { readonly grouping?: number | null };

/** Points can stand along categories; nothing else can stand along numbers. */
const hasCategories = (chart: CChartBase): boolean =>
  chart.axId.some((axis) => axis.getObjectType() !== historyitem_type_ValAx);

/** A pair of axes for a chart: the first one, or one on the other side of the plot. */
function addAxes(space: CChartSpace, area: CPlotArea, chart: CChartBase, isScatter: boolean, isSecond: boolean): void {
  const [lying, upright] = [area.getHorizontalAxis(), area.getVerticalAxis()];
  const { catAx, valAx } = isScatter ? CreateScatterAxis() : CreateDefaultAxes('General');
  if (isSecond) {
    // That along the series is not seen: all of them stand along the first one.
    catAx.setDelete(true);
    if (isScatter) catAx.setAxPos(lying?.axPos === AX_POS_T ? AX_POS_B : AX_POS_T);
    valAx.setAxPos(upright?.axPos === AX_POS_R ? AX_POS_L : AX_POS_R);
    valAx.setCrosses(CROSSES_MAX);
    if (isScatter) catAx.setCrosses(CROSSES_MAX);
    valAx.setMajorGridlines(null);
  }
  for (const [index, axis] of [catAx, valAx].entries()) {
    area.addAxis(axis, isSecond ? undefined : index);
    chart.addAxId(axis);
    styleNew(space, axis);
  }
}

/**
 * Shows one series in another way, or between the other pair of axes; where it can't stand among those on its side, on the
 * other one. False where it can't be.
 */
export function placeSeries(space: CChartSpace, series: CSeriesBase, type: number, isSecondary: boolean): boolean {
  const area = space.chart?.plotArea;
  const from = series.parent as CChartBase | null;
  if (!area || !from || !combinableKinds.includes(type) || !canCombine(space)) return false;
  const isThere = (chart: CChartBase): boolean => chart.isSecondaryAxis() === isSecondary;
  if (isThere(from) && kindOfSeries(series) === type) return true;
  const isScatter = scatterKinds.includes(type);
  // A chart whose only series goes will be gone, too. Hidden series belong to a chart: it stays for them.
  const isLast = from.series.length + from.filteredSeries.length < 2;
  const others = area.charts.filter((chart) => chart !== from || !isLast);
  const neighbour = others.find(isThere);
  const fits = (chart: CChartBase | undefined): boolean => !chart || isScatter || hasCategories(chart);
  if (!fits(neighbour)) {
    const beyond = others.find((chart) => !isThere(chart));
    return fits(beyond) && placeSeries(space, series, type, !isSecondary);
  }
  // With all of its series on the other side, a chart would have no first pair of axes.
  if (isSecondary && !others.some((chart) => !isThere(chart))) return false;
  const plan = plans[type]!;
  const model = plan.chart();
  const isLike = (chart: CChartBase): boolean => isThere(chart) && chart.getObjectType() === model.getObjectType();
  let target: Grouped | undefined = isLike(from) ? from : others.find(isLike);
  if (!target) {
    target = model;
    // Legends name what stands between the first axes first, and what stands between the second ones is drawn over it.
    const beyond = isSecondary ? -1 : area.charts.findIndex((chart) => !isThere(chart));
    area.addChart(target, beyond < 0 ? undefined : beyond);
    const shared = neighbour ?? (isThere(from) && hasCategories(from) !== isScatter ? from : null);
    if (shared) for (const axis of shared.axId) target.addAxId(axis);
    else addAxes(space, area, target, isScatter, isSecondary);
  }
  // All bars between the same axes stand in one way, and so do lines and areas: the others follow this one.
  const isOtherGrouping = target.grouping !== (model as Grouped).grouping;
  if (isOtherGrouping) takeGrouping(target, model);
  // Bars need room where areas begin at the axis.
  if (target instanceof CBarChart)
    for (const axis of target.axId) if (axis instanceof CValAx) axis.setCrossBetween(CROSS_BETWEEN_BETWEEN);
  const one = plan.series();
  one.setIdx(series.idx);
  one.setOrder(series.order);
  one.takeSources(series);
  target.addSerInOrder(one);
  styleNew(space, one);
  takeLooks(one, series);
  plan.settle?.(one);
  area.removeSeries(series);
  if (isOtherGrouping) {
    fitAllLabels(target);
    const isShared = (axis: CAxisBase): boolean =>
      area.charts.some((chart) => chart !== target && chart.axId.includes(axis));
    fitNumberFormat(
      space.chart!,
      type,
      target.axId.filter((axis) => !isShared(axis)),
    );
  }
  return true;
}
