import { c_oKweTickLabelsPos } from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { historyitem_type_DateAx } from '../../base/codes/objectTypes.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { type CAxisBase, CCatAx, CDateAx, CValAx } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CPlotArea } from '../model/CPlotArea.ts';
import { isPercentType } from '../model/chartTypeTests.ts';
import { AX_POS_B, AX_POS_L, CROSS_BETWEEN_MID_CAT } from '../model/constants.ts';
import {
  CreateDateAxes,
  CreateDefaultAxes,
  CreateScatterAxis,
  CreateSeriesAxis,
  FillCatAxNumFormat,
  GetNumFormatFromSeries,
} from '../model/createCharts.ts';
import type { CSeriesBase, SourceSeries } from '../model/series.ts';
import { CLayout, type CTitle } from '../model/texts.ts';
import {
  CAreaChart,
  CBarChart,
  type CChartBase,
  CDoughnutChart,
  CPieChart,
  CSurfaceChart,
} from '../model/typedCharts.ts';
import { g_oChartStyleCache } from './CChartStyleCache.ts';
import { changeInPlace, fitNumberFormat, forgetLimits, isStacked, setDepth } from './changeInPlace.ts';
import { type Plan, plans } from './chartPlans.ts';
import { createChartSpace, finishChartSpace } from './chartSpaces.ts';
import { convertTitle, extendedSources } from './extendedSources.ts';
import { placeSeries } from './placeSeries.ts';
import { g_oChartStyles } from './presetTables.ts';
import { takeLooks } from './seriesLooks.ts';

function addAxes(space: CChartSpace, chart: CChartBase, plan: Plan, areDates: boolean): void {
  const area = space.chart!.plotArea!;
  const { isScatter, isLying } = plan;
  const create = isScatter ? CreateScatterAxis : areDates ? CreateDateAxes : CreateDefaultAxes;
  const { catAx, valAx } = create('General');
  if (isLying) {
    catAx.setAxPos(AX_POS_L);
    valAx.setAxPos(AX_POS_B);
  }
  // Areas and surfaces begin at the axis.
  if (chart instanceof CAreaChart || chart instanceof CSurfaceChart) valAx.setCrossBetween(CROSS_BETWEEN_MID_CAT);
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
  const areDates = model?.chart?.plotArea?.getAxisByTypes().catAx[0]?.getObjectType() === historyitem_type_DateAx;
  if (!plan.isWithoutAxes) addAxes(space, chart, plan, areDates && !plan.isInRows);
  finishChartSpace(space, type);
  // Other programs would give it the name of its only series.
  if (!space.chart!.title) space.chart!.setAutoTitleDeleted(true);
  if (model) takeStyle(space, type, model);
  if (plan.isMap) labelHeights(space.chart!.plotArea!, false);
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
  if (space) fitNumberFormat(space.chart!, type);
  return space;
}

/** A chart space with one pie, or with a ring. */
export const CreatePieChart = (
  series: readonly SourceSeries[],
  isDoughnut: boolean,
  isWithCache: boolean,
  is3D = false,
): CChartSpace => createChart(isDoughnut ? Kind.doughnut : is3D ? Kind.pie3d : Kind.pie, series, isWithCache)!;

/** The first axes of a chart: that which tells what its points stand for, and that of their values. */
function rolesOf({ charts }: CPlotArea): readonly [names: CAxisBase | undefined, values: CAxisBase | undefined] {
  const { axId = [] } = charts.find((one) => !one.isSecondaryAxis()) ?? {};
  const ofValues = axId.filter((axis) => axis instanceof CValAx);
  const named = axId.find((axis) => axis instanceof CCatAx || axis instanceof CDateAx);
  const names = named ?? ofValues.find((axis) => axis.isHorizontal());
  return [names, ofValues.find((axis) => axis !== names)];
}

const isMap = (type: number): boolean => plans[type]?.isMap === true;
/** A map has no height to read, everything else has. */
function labelHeights(area: CPlotArea, isLabelled: boolean): void {
  const { TICK_LABEL_POSITION_NEXT_TO: beside, TICK_LABEL_POSITION_NONE: none } = c_oKweTickLabelsPos;
  rolesOf(area)[1]?.setTickLblPos(isLabelled ? beside : none);
}

/** What is written along an axis stays as it is, but isn't turned any more. */
function straighten(text: CTextBody | null | undefined): void {
  if (typeof text?.bodyPr?.rot !== 'number') return;
  const straight = text.bodyPr.createDuplicate();
  delete straight.rot;
  text.setBodyPr(straight);
}

/** A title goes along to the other side of the plot, and is read there as titles are. */
function turnTitle(title: CTitle | null): void {
  title?.setLayout(null);
  straighten(title?.tx?.rich);
  straighten(title?.txPr);
}

/** New axes look and reach as those before them, as long as they show the same. */
function takeAxes(
  area: CPlotArea,
  before: CPlotArea,
  isTurned: boolean,
  wasPercent: boolean,
  isPercent: boolean,
): void {
  const [old, next] = [rolesOf(before), rolesOf(area)];
  const hasOtherSide = area.charts.some((one) => one.isSecondaryAxis());
  for (const role of [0, 1] as const) {
    const [from, to] = [old[role], next[role]];
    if (!from || !to) continue;
    const isSameKind = from.getObjectType() === to.getObjectType();
    if (isSameKind) takeSettings(to, from, wasPercent === isPercent, hasOtherSide);
    else if (from.title) to.setTitle(from.title.createDuplicate());
    to.setTxPr(from.txPr?.createDuplicate());
    if (isTurned || !isSameKind) straighten(to.txPr);
    if (isTurned) turnTitle(to.title);
  }
}

function takeSettings(to: CAxisBase, from: CAxisBase, isSameMeasure: boolean, hasOtherSide: boolean): void {
  const { crosses, crossesAt } = to;
  const crossBetween = to instanceof CValAx ? to.crossBetween : null;
  to.merge(from);
  // On the other side there may be an axis of other series.
  if (hasOtherSide) {
    to.setCrosses(crosses);
    to.setCrossesAt(crossesAt);
  }
  to.setSpPr(from.spPr?.createDuplicate());
  if (!(to instanceof CValAx)) return;
  to.setMajorGridlines(from.majorGridlines?.createDuplicate());
  to.setCrossBetween(crossBetween);
  if (!isSameMeasure) forgetLimits(to);
}

/** Bars are as far from each other whichever way they lie, and slices begin where they did. */
function takeSpacing(to: CChartBase, from: CChartBase): void {
  if (to instanceof CBarChart && from instanceof CBarChart && !to.b3D === !from.b3D) {
    to.setGapWidth(from.gapWidth);
    if (isStacked(to.grouping) === isStacked(from.grouping)) to.setOverlap(from.overlap);
  }
  if (isOfSlices(to) && isOfSlices(from)) to.setFirstSliceAng(from.firstSliceAng);
}
const isOfSlices = (chart: CChartBase): chart is CPieChart | CDoughnutChart =>
  chart instanceof CPieChart || chart instanceof CDoughnutChart;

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

/** Puts charts and axes into the place of those before them. What stands around them stays. */
function replacePlot(chart: CChart, next: CChart, type: number, wasMap: boolean): void {
  const area = chart.plotArea!;
  const isRound = ({ axId }: CPlotArea): boolean => axId.length === 0;
  const isOtherForm = isRound(area) !== isRound(next.plotArea!);
  const { charts, axId } = next.plotArea!;
  while (area.charts.length) area.removeChartByPos(0);
  while (area.axId.length) area.removeAxis(area.axId[0]!);
  area.setPlotAreaRegion(null);
  for (const axis of axId) area.addAxis(axis);
  for (const one of charts) area.addChart(one);
  if (isMap(type)) chart.setView3D(next.view3D?.createDuplicate());
  else {
    // Nothing that stands is seen from right above.
    if (wasMap) chart.setView3D(null);
    setDepth(chart, type);
  }
  if (!isOtherForm) return;
  // Slices have no axes to stand around, and are named one by one.
  area.setLayout(new CLayout());
  if (isRound(area)) area.setDTable(null);
  const { legend } = chart;
  legend?.setLayout(new CLayout());
  while (legend?.legendEntryes.length) legend.removePart('legendEntryes', 0);
}

/** Shows what a chart has in another way. What else people have given it stays. False for a kind that can't be made. */
export function changeChartType(space: CChartSpace, type: number): boolean {
  const { chart } = space;
  const isNewer = space.isChartEx();
  const series = isNewer ? [] : space.getAllSeries().sort((one, other) => (one.order ?? 0) - (other.order ?? 0));
  const sources = isNewer
    ? extendedSources(space)
    : series.map((old) => (one: CSeriesBase) => {
        one.setIdx(old.idx);
        one.setOrder(old.order);
        one.takeSources(old);
      });
  if (!chart || !sources.length) return false;
  if (!isNewer && changeInPlace(space, type)) return true;
  const made = assemble(type, sources, space);
  if (!made) return false;
  const [before, next] = [chart.plotArea!, made.chart!.plotArea!];
  const [first] = combinations[type] ?? [type];
  const wasMap = isMap(space.getChartType());
  if (isNewer) {
    convertTitle(chart);
    for (const [role, { title }] of before.axId.entries()) {
      const axis = title && rolesOf(next)[role];
      if (!axis) continue;
      axis.setTitle(title.createDuplicate());
      convertTitle(axis);
    }
  } else {
    for (const one of made.getAllSeries()) takeLooks(one, series.find(({ idx }) => idx === one.idx)!);
    takeSpacing(next.charts[0]!, before.charts[0]!);
    keepHidden(next.charts[0]!, before.charts, plans[first]!);
    const isTurned =
      (before.getVerticalAxis() === before.getAxisByTypes().catAx[0]) !== (plans[first]!.isLying === true);
    takeAxes(next, before, isTurned, isPercentType(space.getChartType()), isPercentType(type));
    if (wasMap !== isMap(first)) labelHeights(next, wasMap);
  }
  replacePlot(chart, made.chart!, first, wasMap);
  fitNumberFormat(chart, type);
  if (space.chartData) space.setChartData(null);
  space.setChartStyle(made.chartStyle?.createDuplicate() ?? null);
  space.setChartColors(made.chartColors?.createDuplicate() ?? null);
  return true;
}
