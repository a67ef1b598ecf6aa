/*
 * Describes the JSON of each kind of plot and of the series it holds. Rows common to all series
 * and all plots are written once, and seriesNode and plot add those of the kind. A plot does not
 * find its axes while it is read: it leaves their numbers in namedAxes, and the plot area joins
 * them once both plots and axes exist. The last table pairs each name with a class, so that the
 * right description is found for a plot that is to be written.
 */
import {
  st_bardir,
  st_bargrouping,
  st_grouping,
  st_ofpietype,
  st_radarstyle,
  st_scatterstyle,
  st_shape,
  st_sizerepresents,
  st_splittype,
} from '../../../common/base/codes/binary/chartBinary.ts';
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
} from '../../../common/charts/model/series.ts';
import {
  CAreaChart,
  CBarChart,
  CBubbleChart,
  type CChartBase,
  CDoughnutChart,
  CLineChart,
  COfPieChart,
  CPieChart,
  CRadarChart,
  CScatterChart,
  CStockChart,
  CSurfaceChart,
} from '../../../common/charts/model/typedCharts.ts';
import {
  type Codec,
  flag,
  list,
  listOf,
  type NodeCodec,
  number,
  orNull,
  type Row,
  rowsOf,
  union,
  words,
} from '../base/node.ts';
import { shapeProperties } from '../drawings/shapeProperties.ts';
import { unlessEmpty } from '../text/textProperties.ts';
import { chartNode, partsOf, unlessUnset } from './chartNode.ts';
import { categories, labelsRange, seriesText, values } from './data.ts';
import {
  bandFormat,
  dataLabels,
  dataPoint,
  either,
  errorBars,
  marker,
  pictureOptions,
  trendline,
  upDownBars,
} from './parts.ts';

// Series

const common = rowsOf<CSeriesBase>();
/**
 * Rows made with this hold lists. In reading, items are handed to addPart one by one, and an item
 * that its codec cannot read is left out.
 */
const commonParts = partsOf<CSeriesBase>();
/**
 * Every kind of series starts from these rows, including `cat` and `val`, even where the kind has
 * sources of its own, as scatter and bubble series do with xVal and yVal.
 */
const seriesRows: readonly Row<CSeriesBase>[] = [
  common('cat', 'cat', categories),
  common('dLbls', 'dLbls', dataLabels),
  common('dataLabelsRange', 'datalabelsRange', labelsRange),
  commonParts('dPt', 'dPt', dataPoint),
  commonParts('errBars', 'errBars', errorBars),
  common('idx', 'idx', number),
  common('order', 'order', number),
  common('spPr', 'spPr', shapeProperties),
  commonParts('trendlines', 'trendlines', trendline),
  common('tx', 'tx', seriesText),
  common('val', 'val', values),
];
/** Lists that are unusual in a series of the kind are told only where there is something in them. */
const seriesNode = <T extends CSeriesBase>(
  make: () => T,
  rows: readonly Row<T>[] = [],
  unusual: readonly string[] = [],
): NodeCodec<T> =>
  chartNode(make, [...seriesRows.map((row) => (unusual.includes(row.key) ? unlessEmpty(row) : row)), ...rows]);
/**
 * Keys of rows, not names of properties: seriesNode compares them with row.key, so they have to
 * match the JSON.
 */
const additions = ['errBars', 'trendlines'];

const bar = rowsOf<CBarSeries>();
const line = rowsOf<CLineSeries>();
const area = rowsOf<CAreaSeries>();
const pie = rowsOf<CPieSeries>();
const radar = rowsOf<CRadarSeries>();
const scatter = rowsOf<CScatterSeries>();
const bubble = rowsOf<CBubbleSeries>();
const shape = words(st_shape);
/**
 * Stands outside the `series` table because line charts and stock charts both use it.
 */
const lineSeries = seriesNode(
  () => new CLineSeries(),
  [line('marker', 'marker', marker), line('smooth', 'smooth', flag)],
);
/**
 * Used by pie, doughnut and split pie charts alike, so a row added here reaches all three.
 */
const pieSeries = seriesNode(() => new CPieSeries(), [pie('explosion', 'explosion', number)], additions);
/**
 * Each kind gives its class, its own rows and, where needed, the lists to leave out when empty.
 * Surface series add `dPt` to these lists. A surface series without points, error bars or trend
 * lines thus has none of the three keys, while a bar series has them as empty lists.
 */
const series = {
  bar: seriesNode(
    () => new CBarSeries(),
    [
      bar('invertIfNegative', 'invertIfNegative', flag),
      bar('pictureOptions', 'pictureOptions', pictureOptions),
      orNull(bar('shape', 'shape', shape)),
    ],
  ),
  area: seriesNode(() => new CAreaSeries(), [area('pictureOptions', 'pictureOptions', pictureOptions)]),
  radar: seriesNode(() => new CRadarSeries(), [radar('marker', 'marker', marker)], additions),
  surface: seriesNode(() => new CSurfaceSeries(), [], [...additions, 'dPt']),
  scatter: seriesNode(
    () => new CScatterSeries(),
    [
      scatter('marker', 'marker', marker),
      scatter('smooth', 'smooth', flag),
      scatter('xVal', 'xVal', categories),
      scatter('yVal', 'yVal', values),
    ],
  ),
  bubble: seriesNode(
    () => new CBubbleSeries(),
    [
      bubble('bubble3D', 'bubble3D', flag),
      bubble('bubbleSize', 'bubbleSize', values),
      bubble('invertIfNegative', 'invertIfNegative', flag),
      bubble('xVal', 'xVal', categories),
      bubble('yVal', 'yVal', values),
    ],
  ),
};

// Charts

const chart = rowsOf<CChartBase>();
/** The numbers of the axes of charts that have just been read: the plot area finds them. */
export const namedAxes = new WeakMap<CChartBase, readonly unknown[]>();
/**
 * Writing and reading are not mirror images here: the model holds axis objects, while the JSON
 * holds their numbers.
 */
const axes: Row<CChartBase> = {
  key: 'axId',
  // A plot without axes, such as a pie, gives undefined and not an empty list. Two axes numbered
  // 11 and 12 give [11, 12].
  write: ({ axId }) => (axId.length ? axId.map((axis) => axis.axId) : undefined),
  // The numbers are put aside because the axis objects cannot be looked up from here. As the map
  // is weak, an entry does not keep its plot in memory after reading.
  read: (json, into) => void namedAxes.set(into, listOf(json)),
};

/**
 * Builds the description of one kind of plot. The same series codec serves `ser` and
 * `filteredSer`, so filtered series keep as much as visible ones, but their list is told only when
 * it has something in it. b3D and varyColors are marked as not plain and so do not become null
 * when unset.
 */
const plot = <T extends CChartBase, S extends CSeriesBase>(
  make: () => T,
  ownSeries: Codec<S>,
  rows: readonly Row<T>[],
): NodeCodec<T> =>
  chartNode(make, [
    axes,
    unlessUnset(chart('b3D', 'b3D', flag)),
    chart('dLbls', 'dLbls', dataLabels),
    partsOf<CChartBase>()('ser', 'series', ownSeries),
    unlessEmpty(partsOf<CChartBase>()('filteredSer', 'filteredSeries', ownSeries)),
    unlessUnset(chart('varyColors', 'varyColors', flag)),
    ...rows,
  ]);

/**
 * Shared by line and area charts; bar charts have a table of words of their own.
 */
const grouping = words(st_grouping);
const ofBars = rowsOf<CBarChart>();
const ofLines = rowsOf<CLineChart>();
const ofAreas = rowsOf<CAreaChart>();
const ofPies = rowsOf<CPieChart>();
const ofRings = rowsOf<CDoughnutChart>();
const ofSplitPies = rowsOf<COfPieChart>();
const ofStocks = rowsOf<CStockChart>();
const ofPoints = rowsOf<CScatterChart>();
const ofBubbles = rowsOf<CBubbleChart>();
const ofSurfaces = rowsOf<CSurfaceChart>();
const ofWebs = rowsOf<CRadarChart>();

/**
 * The keys are the names of the kinds and have to agree with those of `classes` below. Rows that
 * stand as bare objects replace the writing of the usual row, so that an unset value is told as a
 * word too.
 */
const plots = {
  barChart: plot(() => new CBarChart(), series.bar, [
    {
      ...ofBars('barDir', 'barDir', either(st_bardir, 'col')),
      // Anything but the code for bars, null included, is written as "col", which matches the
      // fallback used in reading.
      write: ({ barDir }) => (barDir === st_bardir.bar ? 'bar' : 'col'),
    },
    ...(['gapWidth', 'overlap'] as const).map((name) => ofBars(name, name, number)),
    unlessUnset(ofBars('gapDepth', 'gapDepth', number)),
    ofBars('grouping', 'grouping', words(st_bargrouping)),
    ofBars('serLines', 'serLines', shapeProperties),
    orNull(ofBars('shape', 'shape', shape)),
  ]),
  lineChart: plot(() => new CLineChart(), lineSeries, [
    ...(['dropLines', 'hiLowLines'] as const).map((name) => ofLines(name, name, shapeProperties)),
    unlessUnset(ofLines('gapDepth', 'gapDepth', number)),
    ofLines('grouping', 'grouping', grouping),
    ofLines('marker', 'marker', flag),
    ofLines('smooth', 'smooth', flag),
    ofLines('upDownBars', 'upDownBars', upDownBars),
  ]),
  pieChart: plot(() => new CPieChart(), pieSeries, [
    ofPies('firstSliceAng', 'firstSliceAng', number),
    unlessUnset(ofPies('againstClock', 'againstClock', flag)),
  ]),
  doughnutChart: plot(() => new CDoughnutChart(), pieSeries, [
    ofRings('firstSliceAng', 'firstSliceAng', number),
    ofRings('holeSize', 'holeSize', number),
    unlessUnset(ofRings('againstClock', 'againstClock', flag)),
  ]),
  ofPieChart: plot(() => new COfPieChart(), pieSeries, [
    ...(['gapWidth', 'secondPieSize', 'splitPos'] as const).map((name) => ofSplitPies(name, name, number)),
    ofSplitPies('custSplit', 'custSplit', list(number)),
    ofSplitPies('ofPieType', 'ofPieType', words(st_ofpietype)),
    ofSplitPies('serLines', 'serLines', shapeProperties),
    ofSplitPies('splitType', 'splitType', words(st_splittype)),
  ]),
  areaChart: plot(() => new CAreaChart(), series.area, [
    ofAreas('dropLines', 'dropLines', shapeProperties),
    unlessUnset(ofAreas('gapDepth', 'gapDepth', number)),
    ofAreas('grouping', 'grouping', grouping),
  ]),
  stockChart: plot(() => new CStockChart(), lineSeries, [
    ...(['dropLines', 'hiLowLines'] as const).map((name) => ofStocks(name, name, shapeProperties)),
    ofStocks('upDownBars', 'upDownBars', upDownBars),
  ]),
  scatterChart: plot(() => new CScatterChart(), series.scatter, [
    ofPoints('scatterStyle', 'scatterStyle', words(st_scatterstyle)),
  ]),
  bubbleChart: plot(() => new CBubbleChart(), series.bubble, [
    ...(['bubble3D', 'showNegBubbles'] as const).map((name) => ofBubbles(name, name, flag)),
    ofBubbles('bubbleScale', 'bubbleScale', number),
    {
      ...ofBubbles('sizeRepresents', 'sizeRepresents', either(st_sizerepresents, 'w')),
      // Bubbles of files that don't say it are as large as their numbers.
      write: ({ sizeRepresents }) => (sizeRepresents === st_sizerepresents.w ? 'w' : 'area'),
    },
  ]),
  surfaceChart: plot(() => new CSurfaceChart(), series.surface, [
    partsOf<CSurfaceChart>()('bandFmts', 'bandFmts', bandFormat),
    ofSurfaces('wireframe', 'wireframe', flag),
  ]),
  radarChart: plot(() => new CRadarChart(), series.radar, [ofWebs('radarStyle', 'radarStyle', words(st_radarstyle))]),
};

/**
 * The compiler demands an entry for each key of `plots`, so a new kind cannot be forgotten here.
 * In writing, the first class of which the plot is an instance decides: a CPieChart gives
 * "pieChart". If one of these classes extends another, the derived one has to stand first, or its
 * plots are taken for the base kind. A plot of none of them gives undefined.
 */
const classes = {
  barChart: CBarChart,
  lineChart: CLineChart,
  pieChart: CPieChart,
  doughnutChart: CDoughnutChart,
  ofPieChart: COfPieChart,
  areaChart: CAreaChart,
  stockChart: CStockChart,
  scatterChart: CScatterChart,
  bubbleChart: CBubbleChart,
  surfaceChart: CSurfaceChart,
  radarChart: CRadarChart,
} satisfies Record<keyof typeof plots, unknown>;

/** Series that are drawn in one way. */
export const plotNode: Codec<CChartBase> = union<CChartBase>(
  plots,
  (one) => Object.entries(classes).find(([, Class]) => one instanceof Class)?.[0],
);
