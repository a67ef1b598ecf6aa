import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { type CAxisBase, CValAx } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { isPercentType } from '../model/chartTypeTests.ts';
import { BAR_GROUPING_PERCENT_STACKED, BAR_GROUPING_STACKED, RADAR_STYLE_FILLED } from '../model/constants.ts';
import { CreateView3d, sourceFormat } from '../model/createCharts.ts';
import {
  CAreaChart,
  CBarChart,
  type CChartBase,
  CLineChart,
  CRadarChart,
  CScatterChart,
  CSurfaceChart,
} from '../model/typedCharts.ts';
import { g_oChartStyleCache } from './CChartStyleCache.ts';
import { type Plan, plans } from './chartPlans.ts';
import { addWalls } from './chartSpaces.ts';
import { g_oChartStyles } from './presetTables.ts';
import { fitAllLabels, revealSeries } from './seriesLooks.ts';

// Within a family, a chart becomes another one where it stands: its series, its axes, and all that people gave them, stay.

const usualGap = 150;
const wholeOverlap = 100;
export const isStacked = (grouping: number | null): boolean =>
  grouping === BAR_GROUPING_STACKED || grouping === BAR_GROUPING_PERCENT_STACKED;

function changeBars(chart: CBarChart, { grouping, shape }: CBarChart, isDeep: boolean): void {
  const wasStacked = isStacked(chart.grouping);
  chart.setGrouping(grouping);
  if (chart.gapWidth === null) chart.setGapWidth(usualGap);
  chart.set3D(isDeep);
  if (isDeep) {
    chart.setGapDepth(null);
    chart.setOverlap(null);
    if (chart.shape === null) chart.setShape(shape);
    return;
  }
  chart.setShape(null);
  chart.setGapDepth(null);
  if (!isStacked(grouping)) {
    if (wasStacked) chart.setOverlap(null);
  } else if (!wasStacked || chart.overlap === null) chart.setOverlap(wholeOverlap);
}

/** Lets the series of a chart stand beside or upon each other, as they do in another one. */
export function takeGrouping(chart: CChartBase, model: CChartBase, isDeep = false): void {
  if (chart instanceof CBarChart) changeBars(chart, model as CBarChart, isDeep);
  else if (chart instanceof CLineChart || chart instanceof CAreaChart)
    chart.setGrouping((model as CLineChart).grouping);
}

/** What makes the kind, besides how the series look. */
function takeSettings(chart: CChartBase, model: CChartBase, isDeep: boolean): void {
  takeGrouping(chart, model, isDeep);
  if (chart instanceof CLineChart) chart.setMarker((model as CLineChart).marker);
  else if (chart instanceof CRadarChart) chart.setRadarStyle((model as CRadarChart).radarStyle);
  else if (chart instanceof CScatterChart) chart.setScatterStyle((model as CScatterChart).scatterStyle);
  else if (chart instanceof CSurfaceChart) chart.setWireframe((model as CSurfaceChart).wireframe);
}

/** Whether a kind differs from another one only in settings. */
function isNear(chart: CChartBase, model: CChartBase, before: Plan, after: Plan): boolean {
  const flags = ['isLying', 'isInRows', 'isMap'] as const;
  return (
    chart.constructor === model.constructor &&
    flags.every((flag) => Boolean(before[flag]) === Boolean(after[flag])) &&
    ((chart as CRadarChart).radarStyle === RADAR_STYLE_FILLED) ===
      ((model as CRadarChart).radarStyle === RADAR_STYLE_FILLED)
  );
}

/** Gives a chart the depth that its kind has, or takes it away. What people have turned stays as it is. */
export function setDepth(chart: CChart, type: number): void {
  if (!plans[type]?.is3D) {
    chart.setView3D(null);
    chart.setFloor(null);
    chart.setSideWall(null);
    chart.setBackWall(null);
    return;
  }
  const [row] = g_oChartStyles[type] ?? [];
  const usual = row && g_oChartStyleCache.dataOf(row).view3D;
  if (!chart.view3D) chart.setView3D(usual?.createDuplicate() ?? CreateView3d(15, 20, true, 100));
  addWalls(chart);
}

const general = 'General';
const wholePercent = '0%';
/** Shares are written as such along their axes, and numbers as in their cells. */
export function fitNumberFormat(
  { plotArea }: CChart,
  type: number,
  axes: readonly CAxisBase[] = plotArea?.axId ?? [],
): void {
  const isShare = (code: string | null | undefined): boolean => code?.includes('%') === true;
  const isPercent = isPercentType(type);
  if (!isPercent && isShare(plotArea?.charts[0]?.series[0]?.getValSourceNumFormat())) return;
  for (const axis of axes) {
    if (!(axis instanceof CValAx) || isShare(axis.numFmt?.formatCode) === isPercent) continue;
    axis.setNumFmt(sourceFormat(isPercent ? wholePercent : general));
  }
}

/** Shares reach from nothing to the whole, whatever the numbers did, and numbers further than shares. */
export function forgetLimits(axis: CValAx): void {
  const { scaling } = axis;
  scaling?.setMin(null);
  scaling?.setMax(null);
  scaling?.setLogBase(null);
  axis.setMajorUnit(null);
  axis.setMinorUnit(null);
  axis.setDispUnits(null);
  axis.crossAx?.setCrossesAt(null);
}

/** False where a chart must be made anew to be of a kind. */
export function changeInPlace(space: CChartSpace, type: number): boolean {
  const chart = space.chart!;
  const [typed, ...others] = chart.plotArea!.charts;
  const [before, after] = [plans[space.getChartType()], plans[type]];
  if (!typed || others.length || !before || !after) return false;
  const model = ExecuteNoHistory(() => after.chart(), null, []);
  if (!isNear(typed, model, before, after)) return false;
  if (isPercentType(space.getChartType()) !== isPercentType(type))
    for (const axis of typed.axId) if (axis instanceof CValAx) forgetLimits(axis);
  takeSettings(typed, model, after.is3D === true);
  if (Boolean(before.is3D) !== Boolean(after.is3D)) {
    typed.set3D(after.is3D === true);
    setDepth(chart, type);
  }
  for (const series of [...typed.series, ...typed.filteredSeries]) {
    revealSeries(space, series, type);
    after.settle?.(series);
  }
  fitAllLabels(typed);
  fitNumberFormat(chart, type);
  return true;
}
