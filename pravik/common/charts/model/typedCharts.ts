/*
 * Defines a common base for series that are drawn together, and eleven concrete kinds of charts on
 * top of it. The base holds the series, the hidden series and the links to axes, and changes these
 * lists through `addPart` and `removePart`. The type that the interface sees is not stored:
 * `getChartType` works it out at each call from the fields, the series and the plot area. Line,
 * radar and scatter charts first pack markers, hidden lines and smoothing into one number and
 * choose by that. Label positions are likewise worked out on demand, and an empty list means that
 * there is nothing to choose.
 */
import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweChartDataLabelsPos } from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import {
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_BubbleChart,
  historyitem_type_DoughnutChart,
  historyitem_type_LineChart,
  historyitem_type_OfPieChart,
  historyitem_type_PieChart,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_StockChart,
  historyitem_type_SurfaceChart,
} from '../../base/codes/objectTypes.ts';
import { bool, double, given, list, long } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CAxisBase } from './axes.ts';
import type { CChart } from './CChart.ts';
import { chartObject, links, parts, registerParts } from './chartObject.ts';
import {
  BAR_DIR_BAR,
  BAR_GROUPING_CLUSTERED,
  BAR_GROUPING_PERCENT_STACKED,
  BAR_GROUPING_STACKED,
  BAR_GROUPING_STANDARD,
  GROUPING_PERCENT_STACKED,
  GROUPING_STACKED,
  RADAR_STYLE_FILLED,
  RADAR_STYLE_MARKER,
  SCATTER_STYLE_LINE_MARKER,
  SCATTER_STYLE_MARKER,
  SCATTER_STYLE_NONE,
  SCATTER_STYLE_SMOOTH,
  SCATTER_STYLE_SMOOTH_MARKER,
  SYMBOL_NONE,
} from './constants.ts';
import type { CBandFmt, CMarker, CUpDownBars } from './formats.ts';
import type { CSeriesBase } from './series.ts';
import type { CDLbls } from './texts.ts';

// The kinds of charts. A plot area holds one, or several that are drawn over each other.

const notice = 'onChartUpdateType';
/**
 * Fills the place of the type code for the base class; the concrete kinds pass codes of their own.
 */
const commonChart = 0;
/**
 * The field kind for drop lines, high-low lines and series lines, all of which are kept as shape
 * properties.
 */
const lines = ownedObject<CSpPr>();

/** Series that are drawn in one way, between the same axes. */
export class CChartBase extends chartObject(
  commonChart,
  chartChanges.commonChart,
  {
    /** The axes, which the plot area holds. Pies have none. */
    axId: links<CAxisBase>(),
    series: parts<CSeriesBase>(),
    /** Those that people have hidden. */
    filteredSeries: parts<CSeriesBase>(),
    dLbls: ownedObject<CDLbls>(),
    /** Each point has a colour of its own. */
    varyColors: bool,
    /** The chart has depth. */
    b3D: bool,
  },
  notice,
) {
  addSer(series: CSeriesBase, position?: number): void {
    this.addPart('series', series, position);
  }
  /** Puts a series to its place among the others. */
  addSerInOrder(series: CSeriesBase): void {
    // Looks for the first series with a greater `order`, a missing one counting as 0. Among orders
    // 0, 2, 5 a new 2 goes to index 2, behind its equal; a new 7 finds none and is added without a
    // position. This relies on the list being sorted already.
    const next = this.series.findIndex(({ order }) => (order ?? 0) > (series.order ?? 0));
    this.addSer(series, next < 0 ? undefined : next);
  }
  /**
   * The position is an index into `series`, not the `order` of a series.
   */
  removeSeries(position: number): void {
    this.removePart('series', position);
  }
  /**
   * Touches the hidden list only; taking the series out of `series` is a separate call.
   */
  addFilteredSeries(series: CSeriesBase): void {
    this.addPart('filteredSeries', series);
  }
  removeFilteredSeries(position: number): void {
    this.removePart('filteredSeries', position);
  }
  /**
   * The plot area must hold the same axis object, since `isSecondaryAxis` compares by identity.
   */
  addAxId(axis: CAxisBase): void {
    this.addPart('axId', axis);
  }
  /**
   * Writes the stored flag only; `isDeep` does not read it directly but asks the plot area.
   */
  set3D(isDeep: boolean | null): void {
    this.setB3D(isDeep);
  }

  /** Whether the chart is drawn with depth. */
  protected isDeep(): boolean {
    // A chart that is in no plot area counts as flat.
    return this.getPlotArea()?.is3dChart() ?? false;
  }

  /** The kind of chart as the interface knows it: one of `c_oKweChartTypeSettings`. */
  getChartType(): number {
    // The answer for kinds that do not override this method.
    return Kind.unknown;
  }

  /** Where labels can stand, in the order in which the interface offers it. */
  getPossibleDLblsPosition(): number[] {
    return [];
  }

  /** Whether the chart stands between the second pair of axes; no answer for one without axes. */
  isSecondaryAxis(): boolean | undefined {
    if (!this.axId.length) return undefined;
    // The first axis of the plot area stands for the first pair. If the plot area lists axes A, B,
    // C, D, a chart linked to C and D lacks A and is secondary, while one linked to A and B is
    // not. Without any axis in the plot area the answer is false.
    const first = this.getPlotArea()?.axId[0];
    return first ? !this.axId.includes(first) : false;
  }
}

const { ctr, l, t, r, b, inEnd, inBase, outEnd, bestFit } = c_oKweChartDataLabelsPos;
/**
 * These lists are shared by all charts, so the methods return copies; otherwise a caller that
 * changes its list would change later answers too.
 */
const aroundPoints = [ctr, l, t, r, b];
const onSlices = [ctr, inEnd, outEnd, bestFit];

type Drawn = CSeriesBase & { marker?: CMarker | null; smooth?: boolean | null };
/**
 * Only an explicit `SYMBOL_NONE` hides a marker: a missing marker or symbol counts as shown. One
 * such series is enough, and an empty list gives false.
 */
const hasMarkers = (series: readonly Drawn[]): boolean => series.some(({ marker }) => marker?.symbol !== SYMBOL_NONE);
/**
 * True for an empty list as well, so a chart without series counts as one without lines.
 */
const hasNoLines = (series: readonly Drawn[]): boolean => series.every((one) => one.hasNoFillLine());

/** What `getLineParams` adds up. */
const markersShown = 1;
const linesHidden = 2;
const linesSmooth = 4;
/**
 * Each property has its own bit, so the sum stays unambiguous: markers and smoothing give 1 + 4 =
 * 5, and `5 & markersShown` finds the markers again.
 */
const lineParams = (isMarked: boolean, isWithoutLines: boolean, isSmooth: boolean): number =>
  (isMarked ? markersShown : 0) + (isWithoutLines ? linesHidden : 0) + (isSmooth ? linesSmooth : 0);

/** Columns, and bars that lie. Widths and gaps are hundredths of a bar. */
export class CBarChart extends chartObject(
  historyitem_type_BarChart,
  chartChanges.barChart,
  { barDir: long, grouping: long, gapWidth: long, overlap: long, gapDepth: long, shape: long, serLines: lines },
  notice,
  CChartBase,
) {
  override getChartType(): number {
    const isDeep = this.isDeep();
    const isLying = this.barDir === BAR_DIR_BAR;
    switch (this.grouping) {
      case BAR_GROUPING_STACKED:
        if (isLying) return isDeep ? Kind.hBarStacked3d : Kind.hBarStacked;
        return isDeep ? Kind.barStacked3d : Kind.barStacked;
      case BAR_GROUPING_PERCENT_STACKED:
        if (isLying) return isDeep ? Kind.hBarStackedPer3d : Kind.hBarStackedPer;
        return isDeep ? Kind.barStackedPer3d : Kind.barStackedPer;
      // Clustered, standard and unset groupings all end here. Standard is told apart only for
      // upright columns with depth; bars that lie and flat columns ignore the difference.
      default:
        if (isLying) return isDeep ? Kind.hBarNormal3d : Kind.hBarNormal;
        if (!isDeep) return Kind.barNormal;
        return this.grouping === BAR_GROUPING_STANDARD ? Kind.barNormal3dPerspective : Kind.barNormal3d;
    }
  }

  override getPossibleDLblsPosition(): number[] {
    // A chart that has no parent yet, or is drawn with depth, offers no positions.
    if (!this.parent || this.isDeep()) return [];
    // The outer end is offered for clustered bars only.
    return this.grouping === BAR_GROUPING_CLUSTERED ? [ctr, inEnd, inBase, outEnd] : [ctr, inEnd, inBase];
  }
}

export class CLineChart extends chartObject(
  historyitem_type_LineChart,
  chartChanges.lineChart,
  {
    grouping: long,
    /** Whether markers are shown. */
    marker: bool,
    smooth: bool,
    dropLines: lines,
    hiLowLines: lines,
    upDownBars: ownedObject<CUpDownBars>(),
    gapDepth: long,
  },
  notice,
  CChartBase,
) {
  getLineParams(): number {
    const { series, marker } = this;
    // An unset `smooth` counts as smooth here; only an explicit false on some series turns it off.
    // Scatter charts are stricter and ask for true.
    const isSmooth = (series as Drawn[]).every(({ smooth }) => smooth !== false);
    // False in the chart's own `marker` overrules the series; true or null leaves the decision to
    // their symbols.
    return lineParams(marker !== false && hasMarkers(series), hasNoLines(series), isSmooth);
  }

  override getChartType(): number {
    // Only the marker bit matters for the type; hidden lines and smoothing do not change it.
    const isMarked = (this.getLineParams() & markersShown) !== 0;
    // Stacking is tested before depth, so a stacked line chart keeps its stacked type even when
    // the plot area is 3D.
    if (this.grouping === GROUPING_PERCENT_STACKED) return isMarked ? Kind.lineStackedPerMarker : Kind.lineStackedPer;
    if (this.grouping === GROUPING_STACKED) return isMarked ? Kind.lineStackedMarker : Kind.lineStacked;
    if (this.isDeep()) return Kind.line3d;
    return isMarked ? Kind.lineNormalMarker : Kind.lineNormal;
  }

  override getPossibleDLblsPosition(): number[] {
    return this.parent && !this.isDeep() ? [...aroundPoints] : [];
  }
}

export class CAreaChart extends chartObject(
  historyitem_type_AreaChart,
  chartChanges.areaChart,
  { grouping: long, dropLines: lines, gapDepth: long },
  notice,
  CChartBase,
) {
  override getChartType(): number {
    if (this.grouping === GROUPING_PERCENT_STACKED) return Kind.areaStackedPer;
    // Any other grouping, also an unset one, counts as normal, and depth makes no difference.
    return this.grouping === GROUPING_STACKED ? Kind.areaStacked : Kind.areaNormal;
  }
}

export class CPieChart extends chartObject(
  historyitem_type_PieChart,
  chartChanges.pieChart,
  { firstSliceAng: long, againstClock: bool },
  notice,
  CChartBase,
) {
  override getChartType(): number {
    return this.isDeep() ? Kind.pie3d : Kind.pie;
  }
  override getPossibleDLblsPosition(): number[] {
    // Unlike bars and lines, pies offer the same positions with depth.
    return this.parent ? [...onSlices] : [];
  }
}

export class CDoughnutChart extends chartObject(
  historyitem_type_DoughnutChart,
  chartChanges.doughnutChart,
  { firstSliceAng: long, holeSize: long, againstClock: bool },
  notice,
  CChartBase,
) {
  override getChartType(): number {
    return Kind.doughnut;
  }
}

/** A pie of which some slices are shown by a second pie or a bar beside it. */
export class COfPieChart extends chartObject(
  historyitem_type_OfPieChart,
  chartChanges.ofPieChart,
  {
    ofPieType: long,
    gapWidth: long,
    secondPieSize: long,
    splitType: long,
    splitPos: double,
    custSplit: given(list(long), () => []),
    serLines: lines,
  },
  notice,
  CChartBase,
) {
  /** Puts a point into the second plot. */
  addCustSplit(index: number): void {
    // Hands the setter a new array instead of pushing into the old one, which stays unchanged.
    // Duplicates are not filtered: adding 3 to [3] gives [3, 3].
    this.setCustSplit([...this.custSplit, index]);
  }
}

export class CRadarChart extends chartObject(
  historyitem_type_RadarChart,
  chartChanges.radarChart,
  { radarStyle: long },
  notice,
  CChartBase,
) {
  getLineParams(): number {
    const { series, radarStyle } = this;
    // Markers need both the marker style and a series whose symbol is not switched off. Smoothing
    // is never reported for radar charts.
    return lineParams(radarStyle === RADAR_STYLE_MARKER && hasMarkers(series), hasNoLines(series), false);
  }

  override getChartType(): number {
    // The filled style decides at once, whatever the markers are.
    if (this.radarStyle === RADAR_STYLE_FILLED) return Kind.radarFilled;
    return this.getLineParams() & markersShown ? Kind.radarMarker : Kind.radar;
  }
}

export class CScatterChart extends chartObject(
  historyitem_type_ScatterChart,
  chartChanges.scatterChart,
  { scatterStyle: long },
  notice,
  CChartBase,
) {
  getLineParams(): number {
    const { scatterStyle: style } = this;
    const series = this.series as Drawn[];
    const isSmoothStyle = style === SCATTER_STYLE_SMOOTH || style === SCATTER_STYLE_SMOOTH_MARKER;
    // This style settles everything without asking the series: the result is 2, which
    // `getChartType` turns into `Kind.scatter`.
    if (style === SCATTER_STYLE_NONE) return lineParams(false, true, false);
    // Lines count as hidden whatever the series say, so the result is 2 or 3.
    if (style === SCATTER_STYLE_MARKER) return lineParams(hasMarkers(series), true, false);
    const isMarked = style === SCATTER_STYLE_LINE_MARKER || style === SCATTER_STYLE_SMOOTH_MARKER;
    const isWithoutLines = hasNoLines(series);
    // Smoothing needs a smooth style and `smooth` set to true on every series; where no series has
    // a visible line, the style alone is enough.
    const isSmooth = isSmoothStyle && (isWithoutLines || series.every(({ smooth }) => smooth === true));
    return lineParams(isMarked, isWithoutLines, isSmooth);
  }

  override getChartType(): number {
    // Compares the whole sum, not single bits. Marked smooth lines give 1 + 4 = 5 and so
    // `scatterSmoothMarker`, while any sum that contains `linesHidden` (2, 3, 6 or 7) falls
    // through to the plain scatter type.
    switch (this.getLineParams()) {
      case 0:
        return Kind.scatterLine;
      case markersShown:
        return Kind.scatterLineMarker;
      case linesSmooth:
        return Kind.scatterSmooth;
      case markersShown + linesSmooth:
        return Kind.scatterSmoothMarker;
      default:
        return Kind.scatter;
    }
  }

  override getPossibleDLblsPosition(): number[] {
    return this.parent && !this.isDeep() ? [...aroundPoints] : [];
  }
}

export class CBubbleChart extends chartObject(
  historyitem_type_BubbleChart,
  chartChanges.bubbleChart,
  { bubble3D: bool, bubbleScale: long, showNegBubbles: bool, sizeRepresents: long },
  notice,
  CChartBase,
) {
  override getChartType(): number {
    return Kind.bubble;
  }
}

/** The lines of a stock chart: the highest, lowest and last prices, maybe the first ones before them. */
export class CStockChart extends chartObject(
  historyitem_type_StockChart,
  chartChanges.stockChart,
  { dropLines: lines, hiLowLines: lines, upDownBars: ownedObject<CUpDownBars>() },
  notice,
  CChartBase,
) {
  override getChartType(): number {
    return Kind.stock;
  }
}

export class CSurfaceChart extends chartObject(
  historyitem_type_SurfaceChart,
  chartChanges.surfaceChart,
  { wireframe: bool, bandFmts: parts<CBandFmt>() },
  notice,
  CChartBase,
) {
  addBandFmt(band: CBandFmt): void {
    this.addPart('bandFmts', band);
  }
  isWireframe(): boolean {
    // An unset flag counts as a filled surface.
    return this.wireframe === true;
  }

  /** A surface that is seen from straight above is a map. */
  override getChartType(): number {
    // Without a plot area, chart or 3D view the four values are undefined, so the test below fails
    // and the type is a surface.
    const { rotX, rotY, rAngAx, perspective } = (this.getPlotArea()?.parent as CChart | null)?.view3D ?? {};
    // All four values must match exactly; an unset angle or perspective is not taken for 0.
    const isMap = rotX === 90 && rotY === 0 && rAngAx === false && perspective === 0;
    if (isMap) return this.isWireframe() ? Kind.contourWireframe : Kind.contourNormal;
    return this.isWireframe() ? Kind.surfaceWireframe : Kind.surfaceNormal;
  }
}

// `CChartBase` is not in this list, as it only serves as the parent of the kinds that are.
registerParts(
  CBarChart,
  CLineChart,
  CAreaChart,
  CPieChart,
  CDoughnutChart,
  COfPieChart,
  CRadarChart,
  CScatterChart,
  CBubbleChart,
  CStockChart,
  CSurfaceChart,
);
