import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CreateNoFillLine } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CAxisBase } from '../model/axes.ts';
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
  CRadarSeries,
  CScatterSeries,
  type CSeriesBase,
  type SourceSeries,
} from '../model/series.ts';
import {
  CAreaChart,
  type CChartBase,
  CLineChart,
  CRadarChart,
  CScatterChart,
  CStockChart,
} from '../model/typedCharts.ts';
import { CreatePieChart, createChartSpace, finishChartSpace } from './createPieChart.ts';

/** How a kind of chart is made. */
interface Plan {
  chart(): CChartBase;
  series(): CSeriesBase;
  readonly isScatter?: boolean;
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

function marker(): CMarker {
  const none = new CMarker();
  none.setSymbol(SYMBOL_NONE);
  return none;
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
    if (!isMarked && !is3D) one.setMarker(marker());
    one.setSmooth(false);
    return one;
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
  series() {
    const one = new CRadarSeries();
    if (style === RADAR_STYLE_STANDARD) one.setMarker(marker());
    return one;
  },
});

function withoutLine(): CSpPr {
  const look = new CSpPr();
  look.setLn(CreateNoFillLine());
  return look;
}

const scatter = ({ isLined = true, isMarked = true, isSmooth = false } = {}): Plan => ({
  chart() {
    const chart = new CScatterChart();
    chart.setScatterStyle(isSmooth ? SCATTER_STYLE_SMOOTH_MARKER : SCATTER_STYLE_LINE_MARKER);
    chart.setVaryColors(false);
    return chart;
  },
  series() {
    const one = new CScatterSeries();
    if (!isLined) one.setSpPr(withoutLine());
    if (!isMarked) one.setMarker(marker());
    one.setSmooth(isSmooth);
    return one;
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
    one.setSpPr(withoutLine());
    one.setMarker(marker());
    one.setSmooth(false);
    return one;
  },
};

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

function addAxes(space: CChartSpace, chart: CChartBase, plan: Plan, series: readonly SourceSeries[]): void {
  const area = space.chart!.plotArea!;
  const add = (axes: readonly CAxisBase[]): void => {
    for (const axis of axes) {
      area.addAxis(axis);
      chart.addAxId(axis);
    }
  };
  if (plan.isScatter) {
    const { catAx, valAx } = CreateScatterAxis();
    add([catAx, valAx]);
    return;
  }
  const { catAx, valAx } = CreateDefaultAxes(GetNumFormatFromSeries(series));
  FillCatAxNumFormat(catAx, series);
  if (plan.isLying) {
    catAx.setAxPos(AX_POS_L);
    valAx.setAxPos(AX_POS_B);
  }
  add([catAx, valAx]);
}

/** Whether charts of a kind can be made. */
export const canCreateChart = (type: number): boolean =>
  type in plans || type === Kind.pie || type === Kind.pie3d || type === Kind.doughnut;

/** A new chart of some kind, one of `c_oKweChartTypeSettings`; null for a kind that can't be made. */
export function createChart(type: number, series: readonly SourceSeries[], isWithCache: boolean): CChartSpace | null {
  if (type === Kind.pie || type === Kind.pie3d || type === Kind.doughnut)
    return CreatePieChart(
      series.slice(0, type === Kind.doughnut ? undefined : 1),
      type === Kind.doughnut,
      isWithCache,
      type === Kind.pie3d,
    );
  const plan = plans[type];
  if (!plan) return null;
  const space = createChartSpace(plan.is3D === true);
  const chart = plan.chart();
  space.chart!.plotArea!.addChart(chart);
  for (const [index, source] of series.entries()) {
    const one = plan.series();
    one.setIdx(index);
    one.setOrder(index);
    one.fillFromKweSeries(source, isWithCache);
    chart.addSer(one);
  }
  addAxes(space, chart, plan, series);
  finishChartSpace(space, type);
  return space;
}
