/*
 * Maps the number of each kind of chart to a plan for making it. A plan creates an empty typed
 * chart and single series for it, and its settle step then forces on a series what the kind
 * demands, such as hidden lines or markers. The small factories above the table build plans for
 * families that differ in a few settings. The flags tell other code how a kind is laid out;
 * changeInPlace compares some of them to see whether one kind can become another where it stands.
 */
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import {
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
  SCATTER_STYLE_LINE,
  SCATTER_STYLE_LINE_MARKER,
  SCATTER_STYLE_SMOOTH,
  SCATTER_STYLE_SMOOTH_MARKER,
  SYMBOL_NONE,
} from '../model/constants.ts';
import { CreateTypedBarChart } from '../model/createCharts.ts';
import { CMarker, CUpDownBars } from '../model/formats.ts';
import {
  CAreaSeries,
  CBarSeries,
  CBubbleSeries,
  CLineSeries,
  CPieSeries,
  CRadarSeries,
  CScatterSeries,
  type CSeriesBase,
  CSurfaceSeries,
} from '../model/series.ts';
import {
  CAreaChart,
  CBubbleChart,
  type CChartBase,
  CDoughnutChart,
  CLineChart,
  CPieChart,
  CRadarChart,
  CScatterChart,
  CStockChart,
  CSurfaceChart,
} from '../model/typedCharts.ts';
import { fillNet, hideLine } from './seriesLooks.ts';

/**
 * Not every series has markers, so both members are optional and hideMarkers has to allow for
 * their absence.
 */
type Drawn = CSeriesBase & { marker?: CMarker | null; setMarker?(marker: CMarker | null): void };

/** How a kind of chart is made. */
export interface Plan {
  /**
   * Gives a new chart at each call, so callers may change it or, as changeInPlace does, use it
   * merely as a model to compare with and copy settings from.
   */
  chart(): CChartBase;
  series(): CSeriesBase;
  /** What makes the kind, whatever the look says. */
  settle?(series: Drawn): void;
  /**
   * A flag left out means the same as false. Compare flags through Boolean, as changeInPlace does,
   * or undefined and false would count as different.
   */
  readonly isScatter?: boolean;
  readonly isWithoutAxes?: boolean;
  /** Its series stand one behind the other, along an axis of their own. */
  readonly isInRows?: boolean;
  /** It is seen from right above. */
  readonly isMap?: boolean;
  /** Bars that lie have their categories at the side. */
  readonly isLying?: boolean;
  readonly is3D?: boolean;
}

const bars = (grouping: number, { isLying = false, is3D = false, isInRows = false } = {}): Plan => ({
  chart() {
    const chart = CreateTypedBarChart(grouping, is3D);
    // Only lying bars set a direction; the others keep what CreateTypedBarChart gave them.
    if (isLying) chart.setBarDir(BAR_DIR_BAR);
    return chart;
  },
  series: () => new CBarSeries(),
  isLying,
  is3D,
  isInRows,
});

function hideMarkers(series: Drawn): void {
  // The marker is copied, so its other settings survive and only the symbol changes. A series
  // without one gets a new marker that says "none", because an absent marker would leave the
  // choice to the program that draws it.
  const none = series.marker?.createDuplicate() ?? new CMarker();
  none.setSymbol(SYMBOL_NONE);
  series.setMarker?.(none);
  // Points with a marker of their own would still show it, so these are changed too, in place.
  for (const { marker } of series.dPt) marker?.setSymbol(SYMBOL_NONE);
}

/** New markers look as the style of the chart says, and not as each program draws them by itself. */
const marked = <Series extends { setMarker(marker: CMarker): void }>(series: Series, isMarked: boolean): Series => {
  if (isMarked) series.setMarker(new CMarker());
  return series;
};

/**
 * Depth overrules markers: a deep line chart gets none on its series, whatever isMarked says, and
 * its series stand in rows.
 */
const lines = (grouping: number, isMarked: boolean, is3D = false): Plan => ({
  chart() {
    const chart = new CLineChart();
    if (is3D) chart.set3D(true);
    chart.setGrouping(grouping);
    chart.setVaryColors(false);
    // Set for every flat line chart, marked or not. The kinds without markers differ in their
    // series, which settle deals with.
    if (!is3D) chart.setMarker(true);
    return chart;
  },
  series() {
    const one = new CLineSeries();
    one.setSmooth(false);
    return marked(one, isMarked && !is3D);
  },
  settle(series) {
    // Deep lines are left alone, as they were given no markers to hide.
    if (!isMarked && !is3D) hideMarkers(series);
  },
  is3D,
  isInRows: is3D,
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
  // Of the three styles, only the one with markers gets them here, and only the standard one has
  // them hidden in settle. The filled one is left without either step, but fillNet runs for all
  // three.
  series: () => marked(new CRadarSeries(), style === RADAR_STYLE_MARKER),
  settle(series) {
    if (style === RADAR_STYLE_STANDARD) hideMarkers(series);
    fillNet(series);
  },
});

/**
 * With no options, points are marked and joined by straight lines; each kind names only what
 * differs from that.
 */
const scatter = ({ isLined = true, isMarked = true, isSmooth = false } = {}): Plan => ({
  chart() {
    const chart = new CScatterChart();
    const [plain, withMarkers] = isSmooth
      ? [SCATTER_STYLE_SMOOTH, SCATTER_STYLE_SMOOTH_MARKER]
      : [SCATTER_STYLE_LINE, SCATTER_STYLE_LINE_MARKER];
    // The style tells smooth from straight and marked from plain, but knows nothing of isLined.
    // Kind.scatter therefore gets SCATTER_STYLE_LINE_MARKER, and its lines vanish only when settle
    // hides them on each series.
    chart.setScatterStyle(isMarked ? withMarkers : plain);
    chart.setVaryColors(false);
    return chart;
  },
  series() {
    const one = new CScatterSeries();
    one.setSmooth(isSmooth);
    return marked(one, isMarked);
  },
  settle(series) {
    if (!isLined) hideLine(series);
    if (!isMarked) hideMarkers(series);
  },
  isScatter: true,
});

/** Circles at the points: series without sizes have circles of one size. */
const bubbles: Plan = {
  chart() {
    const chart = new CBubbleChart();
    chart.setVaryColors(false);
    chart.setBubbleScale(100);
    chart.setShowNegBubbles(false);
    return chart;
  },
  series() {
    const one = new CBubbleSeries();
    one.setInvertIfNegative(false);
    one.setBubble3D(false);
    return one;
  },
  isScatter: true,
};

/** A surface over categories and series: as a landscape, or as a map of it. */
const surface = (isWireframe: boolean, isMap = false): Plan => ({
  // Both forms are built alike, maps included: isMap is only a flag on the plan, so whoever uses
  // the plan has to set the view from above.
  chart() {
    const chart = new CSurfaceChart();
    chart.set3D(true);
    chart.setWireframe(isWireframe);
    return chart;
  },
  series: () => new CSurfaceSeries(),
  is3D: true,
  isMap,
  isInRows: true,
});

/** Prices of a day: a line from the lowest to the highest, and a bar from the first to the last. */
const stock: Plan = {
  // The drawing comes from the chart and not from its series: the high-low lines show the range,
  // and the up and down bars show first against last.
  chart() {
    const chart = new CStockChart();
    chart.setHiLowLines(new CSpPr());
    const bars = new CUpDownBars();
    bars.setGapWidth(150);
    bars.setUpBars(new CSpPr());
    bars.setDownBars(new CSpPr());
    chart.setUpDownBars(bars);
    return chart;
  },
  series() {
    const one = new CLineSeries();
    one.setSmooth(false);
    return one;
  },
  // The series are ordinary lines that only carry the prices. Without this step they would be
  // drawn across the bars.
  settle(series) {
    hideLine(series);
    hideMarkers(series);
  },
};

const pie = (isRing: boolean, is3D = false): Plan => ({
  chart() {
    const chart = isRing ? new CDoughnutChart() : new CPieChart();
    if (is3D) chart.set3D(true);
    // Colours vary by point here, unlike in the other plans that set this, because a pie tells its
    // slices apart by colour within one series.
    chart.setVaryColors(true);
    chart.setFirstSliceAng(0);
    // Only a ring has a hole; the test also narrows the type, as a plain pie has no such setter.
    if (chart instanceof CDoughnutChart) chart.setHoleSize(75);
    return chart;
  },
  series: () => new CPieSeries(),
  isWithoutAxes: true,
  is3D,
});

const lying = { isLying: true };
const deep = { is3D: true };
/**
 * A number that is not listed gives undefined, so look before use; changeInPlace then answers
 * false. Kind.scatter and Kind.scatterMarker have equal plans, and so differ in number only.
 */
export const plans: Readonly<Record<number, Plan>> = {
  [Kind.barNormal]: bars(BAR_GROUPING_CLUSTERED),
  [Kind.barStacked]: bars(BAR_GROUPING_STACKED),
  [Kind.barStackedPer]: bars(BAR_GROUPING_PERCENT_STACKED),
  [Kind.barNormal3d]: bars(BAR_GROUPING_CLUSTERED, deep),
  [Kind.barStacked3d]: bars(BAR_GROUPING_STACKED, deep),
  [Kind.barStackedPer3d]: bars(BAR_GROUPING_PERCENT_STACKED, deep),
  [Kind.barNormal3dPerspective]: bars(BAR_GROUPING_STANDARD, { ...deep, isInRows: true }),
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
  [Kind.bubble]: bubbles,
  [Kind.surfaceNormal]: surface(false),
  [Kind.surfaceWireframe]: surface(true),
  [Kind.contourNormal]: surface(false, true),
  [Kind.contourWireframe]: surface(true, true),
};
