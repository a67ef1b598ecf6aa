import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CreateNoFillLine } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import {
  AX_POS_B,
  AX_POS_L,
  BAR_DIR_BAR,
  BAR_GROUPING_CLUSTERED,
  BAR_GROUPING_PERCENT_STACKED,
  BAR_GROUPING_STACKED,
  BAR_GROUPING_STANDARD,
  GROUPING_PERCENT_STACKED,
  GROUPING_STACKED,
  GROUPING_STANDARD,
  RADAR_STYLE_FILLED,
  RADAR_STYLE_MARKER,
  RADAR_STYLE_STANDARD,
  SCATTER_STYLE_LINE_MARKER,
  SCATTER_STYLE_SMOOTH_MARKER,
  SYMBOL_NONE,
} from '../model/constants.ts';
import {
  CreateDefaultAxes,
  CreateScatterAxis,
  CreateTypedBarChart,
  FillCatAxNumFormat,
  GetNumFormatFromSeries,
} from '../model/createCharts.ts';
import { CMarker } from '../model/formats.ts';
import {
  CAreaSeries,
  CBarSeries,
  CLineSeries,
  CPieSeries,
  CRadarSeries,
  CScatterSeries,
  type CSeriesBase,
  type SourceSeries,
} from '../model/series.ts';
import {
  CAreaChart,
  type CChartBase,
  CDoughnutChart,
  CLineChart,
  CPieChart,
  CRadarChart,
  CScatterChart,
  CStockChart,
} from '../model/typedCharts.ts';
import { createChartSpace, finishChartSpace } from './chartSpaces.ts';

type Drawn = CSeriesBase & { setMarker?(marker: CMarker | null): void };

/** How a kind of chart is made. */
interface Plan {
  chart(): CChartBase;
  series(): CSeriesBase;
  /** What makes the kind, whatever the look says. */
  settle?(series: Drawn): void;
  readonly isScatter?: boolean;
  readonly isWithoutAxes?: boolean;
  /** Bars that lie have their categories at the side. */
  readonly isLying?: boolean;
  readonly is3D?: boolean;
}

const bars = (grouping: number, { isLying = false, is3D = false } = {}): Plan => ({
  chart() {
    const chart = CreateTypedBarChart(grouping, is3D);
    if (isLying) chart.setBarDir(BAR_DIR_BAR);
    return chart;
  },
  series: () => new CBarSeries(),
  isLying,
  is3D,
});

function hideMarkers(series: Drawn): void {
  const none = new CMarker();
  none.setSymbol(SYMBOL_NONE);
  series.setMarker?.(none);
}

function hideLine(series: Drawn): void {
  const look = series.spPr?.createDuplicate() ?? new CSpPr();
  look.setLn(CreateNoFillLine());
  series.setSpPr(look);
}

const lines = (grouping: number, isMarked: boolean, is3D = false): Plan => ({
  chart() {
    const chart = new CLineChart();
    if (is3D) chart.set3D(true);
    chart.setGrouping(grouping);
    chart.setVaryColors(false);
    if (!is3D) chart.setMarker(true);
    return chart;
  },
  series() {
    const one = new CLineSeries();
    one.setSmooth(false);
    return one;
  },
  settle(series) {
    if (!isMarked && !is3D) hideMarkers(series);
  },
  is3D,
});

const areas = (grouping: number): Plan => ({
  chart() {
    const chart = new CAreaChart();
    chart.setGrouping(grouping);
    chart.setVaryColors(false);
    return chart;
  },
  series: () => new CAreaSeries(),
});

const radar = (style: number): Plan => ({
  chart() {
    const chart = new CRadarChart();
    chart.setRadarStyle(style);
    chart.setVaryColors(false);
    return chart;
  },
  series: () => new CRadarSeries(),
  settle(series) {
    if (style === RADAR_STYLE_STANDARD) hideMarkers(series);
  },
});

const scatter = ({ isLined = true, isMarked = true, isSmooth = false } = {}): Plan => ({
  chart() {
    const chart = new CScatterChart();
    chart.setScatterStyle(isSmooth ? SCATTER_STYLE_SMOOTH_MARKER : SCATTER_STYLE_LINE_MARKER);
    chart.setVaryColors(false);
    return chart;
  },
  series() {
    const one = new CScatterSeries();
    one.setSmooth(isSmooth);
    return one;
  },
  settle(series) {
    if (!isLined) hideLine(series);
    if (!isMarked) hideMarkers(series);
  },
  isScatter: true,
});

/** Prices of a day: lines from the lowest to the highest, and a mark for the last. */
const stock: Plan = {
  chart() {
    const chart = new CStockChart();
    chart.setHiLowLines(new CSpPr());
    return chart;
  },
  series() {
    const one = new CLineSeries();
    one.setSmooth(false);
    return one;
  },
  settle(series) {
    hideLine(series);
    hideMarkers(series);
  },
};

const pie = (isRing: boolean, is3D = false): Plan => ({
  chart() {
    const chart = isRing ? new CDoughnutChart() : new CPieChart();
    chart.setVaryColors(true);
    chart.setFirstSliceAng(0);
    if (chart instanceof CDoughnutChart) chart.setHoleSize(75);
    return chart;
  },
  series: () => new CPieSeries(),
  isWithoutAxes: true,
  is3D,
});

const lying = { isLying: true };
const deep = { is3D: true };
const plans: Readonly<Record<number, Plan>> = {
  [Kind.barNormal]: bars(BAR_GROUPING_CLUSTERED),
  [Kind.barStacked]: bars(BAR_GROUPING_STACKED),
  [Kind.barStackedPer]: bars(BAR_GROUPING_PERCENT_STACKED),
  [Kind.barNormal3d]: bars(BAR_GROUPING_CLUSTERED, deep),
  [Kind.barStacked3d]: bars(BAR_GROUPING_STACKED, deep),
  [Kind.barStackedPer3d]: bars(BAR_GROUPING_PERCENT_STACKED, deep),
  [Kind.barNormal3dPerspective]: bars(BAR_GROUPING_STANDARD, deep),
  [Kind.hBarNormal]: bars(BAR_GROUPING_CLUSTERED, lying),
  [Kind.hBarStacked]: bars(BAR_GROUPING_STACKED, lying),
  [Kind.hBarStackedPer]: bars(BAR_GROUPING_PERCENT_STACKED, lying),
  [Kind.hBarNormal3d]: bars(BAR_GROUPING_CLUSTERED, { ...lying, ...deep }),
  [Kind.hBarStacked3d]: bars(BAR_GROUPING_STACKED, { ...lying, ...deep }),
  [Kind.hBarStackedPer3d]: bars(BAR_GROUPING_PERCENT_STACKED, { ...lying, ...deep }),
  [Kind.lineNormal]: lines(GROUPING_STANDARD, false),
  [Kind.lineStacked]: lines(GROUPING_STACKED, false),
  [Kind.lineStackedPer]: lines(GROUPING_PERCENT_STACKED, false),
  [Kind.lineNormalMarker]: lines(GROUPING_STANDARD, true),
  [Kind.lineStackedMarker]: lines(GROUPING_STACKED, true),
  [Kind.lineStackedPerMarker]: lines(GROUPING_PERCENT_STACKED, true),
  [Kind.line3d]: lines(GROUPING_STANDARD, false, true),
  [Kind.areaNormal]: areas(GROUPING_STANDARD),
  [Kind.areaStacked]: areas(GROUPING_STACKED),
  [Kind.areaStackedPer]: areas(GROUPING_PERCENT_STACKED),
  [Kind.pie]: pie(false),
  [Kind.pie3d]: pie(false, true),
  [Kind.doughnut]: pie(true),
  [Kind.radar]: radar(RADAR_STYLE_STANDARD),
  [Kind.radarMarker]: radar(RADAR_STYLE_MARKER),
  [Kind.radarFilled]: radar(RADAR_STYLE_FILLED),
  [Kind.scatter]: scatter({ isLined: false }),
  [Kind.scatterMarker]: scatter({ isLined: false }),
  [Kind.scatterLine]: scatter({ isMarked: false }),
  [Kind.scatterLineMarker]: scatter(),
  [Kind.scatterSmooth]: scatter({ isMarked: false, isSmooth: true }),
  [Kind.scatterSmoothMarker]: scatter({ isSmooth: true }),
  [Kind.stock]: stock,
};

function addAxes(space: CChartSpace, chart: CChartBase, plan: Plan): void {
  const area = space.chart!.plotArea!;
  const { isScatter, isLying } = plan;
  const { catAx, valAx } = isScatter ? CreateScatterAxis() : CreateDefaultAxes('General');
  if (isLying) {
    catAx.setAxPos(AX_POS_L);
    valAx.setAxPos(AX_POS_B);
  }
  for (const axis of [catAx, valAx]) {
    area.addAxis(axis);
    chart.addAxId(axis);
  }
}

/** Whether charts of a kind can be made. */
export const canCreateChart = (type: number): boolean => type in plans;

/** A new chart with as many series as there is something to fill them with. */
function assemble(type: number, sources: readonly ((series: CSeriesBase) => void)[]): CChartSpace | null {
  const plan = plans[type];
  if (!plan) return null;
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
  for (const one of chart.series) plan.settle?.(one);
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

/** Shows what a chart has in another way. What else people have given it stays. False for a kind that can't be made. */
export function changeChartType(space: CChartSpace, type: number): boolean {
  const { chart } = space;
  const series = space.getAllSeries().toSorted((first, second) => (first.order ?? 0) - (second.order ?? 0));
  if (!chart || space.isChartEx() || !series.length) return false;
  const made = assemble(
    type,
    series.map((old) => (one) => one.takeSources(old)),
  );
  if (!made) return false;
  const next = made.chart!;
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
