/*
 * Describes the JSON of waterfall, funnel, tree and box charts: their data, their series with
 * labels and layout, and what their axes have in addition. Data are kept apart from the series,
 * and a series carries a dataId where its data would otherwise stand. The tables are put together
 * from small ones, and rows that two kinds share are written once and spread into both. The
 * results are used from outside as codecs for the chart data and the plot area region, and as a
 * bare list of rows for axes.
 */
import {
  st_axisunit,
  st_datalabelpos,
  st_intervalclosed,
  st_numericdimensiontype,
  st_parentlabellayout,
  st_quartilemethod,
  st_regionlabellayout,
  st_serieslayout,
  st_stringdimensiontype,
} from '../../../common/base/codes/binary/chartBinary.ts';
import {
  CChartData,
  CData,
  type CDimension,
  CNumericDimension,
  CStringDimension,
} from '../../../common/charts/model/extendedData.ts';
import {
  type CAxis,
  CAxisUnits,
  CAxisUnitsLabel,
  CBinning,
  CCategoryAxisScaling,
  CDataLabel,
  CDataLabelHidden,
  CDataLabels,
  CDataLabelVisibilities,
  CDataPoint,
  CPlotAreaRegion,
  CPlotSurface,
  CSeries,
  CSeriesElementVisibilities,
  CSeriesLayoutProperties,
  CStatistics,
  CSubtotals,
  CValueAxisScaling,
  type Limit,
} from '../../../common/charts/model/extendedSeries.ts';
import { type Codec, flag, list, number, type Row, rowsOf, text, union, words } from '../base/node.ts';
import { shapeProperties } from '../drawings/shapeProperties.ts';
import { chartNode, partsOf, textBody } from './chartNode.ts';
import { formula, numbers, strings } from './data.ts';
import { chartText, numberFormat } from './parts.ts';

// The charts of newer programs: waterfalls, funnels, trees, boxes. Their data stand beside the chart.

// Data

const dimension = rowsOf<CDimension>();
/**
 * Typed for the base class, so that the same two row objects can go into both kinds of dimension
 * below.
 */
const common = [dimension('f', 'f', formula), dimension('nf', 'nf', text)];
/**
 * The function at the end names the kind for writing: a numeric dimension is `numDim`, and
 * whatever else comes is taken as `strDim`. Both keep their levels under `lvl`, but with different
 * caches, and the key `values` holds the word for the property `type`, not the values themselves.
 */
const dimensions = union<CDimension>(
  {
    numDim: chartNode(
      () => new CNumericDimension(),
      [
        ...common,
        partsOf<CNumericDimension>()('lvl', 'levelData', numbers),
        dimension('values', 'type', words(st_numericdimensiontype)),
      ],
    ),
    strDim: chartNode(
      () => new CStringDimension(),
      [
        ...common,
        partsOf<CStringDimension>()('lvl', 'levelData', strings),
        dimension('values', 'type', words(st_stringdimensiontype)),
      ],
    ),
  },
  (one) => (one instanceof CNumericDimension ? 'numDim' : 'strDim'),
);
/**
 * Nested as data sets, then dimensions, then levels. The id of a data set is a plain number here;
 * nothing in this table checks that it is unique or that a series refers to it.
 */
export const chartData = chartNode(
  () => new CChartData(),
  [
    partsOf<CChartData>()(
      'data',
      'data',
      chartNode(
        () => new CData(),
        [partsOf<CData>()('dimension', 'dimension', dimensions), rowsOf<CData>()('id', 'id', number)],
      ),
    ),
  ],
);

// Series

const limit: Codec<Limit> = {
  // A limit is either a number or the word "auto", and both are valid JSON as they stand, so no
  // conversion is needed.
  write: (value) => value,
  // The word has to be tested first, because number.read is meant for numbers. "auto" stays
  // "auto", while 12 goes on to number.read.
  read: (json, reader) => (json === 'auto' ? json : number.read(json, reader)),
};
const bins = rowsOf<CBinning>();
/**
 * The size and count of bins are plain numbers, whereas the two outer bounds are limits and may
 * also be "auto".
 */
const binning = chartNode(
  () => new CBinning(),
  [
    ...(['binSize', 'binCount'] as const).map((name) => bins(name, name, number)),
    bins('intervalClosed', 'intervalClosed', words(st_intervalclosed)),
    ...(['underflow', 'overflow'] as const).map((name) => bins(name, name, limit)),
  ],
);
const elements = rowsOf<CSeriesElementVisibilities>();
const layoutRows = rowsOf<CSeriesLayoutProperties>();
/**
 * One class holds the settings of all the layouts, so a series uses the few that fit its layoutId.
 * The table does not check that they fit.
 */
const seriesLayout = chartNode(
  () => new CSeriesLayoutProperties(),
  [
    layoutRows('aggregation', 'aggregation', flag),
    layoutRows('binning', 'binning', binning),
    layoutRows('parentLabelLayout', 'parentLabelLayout', words(st_parentlabellayout)),
    layoutRows('regionLabelLayout', 'regionLabelLayout', words(st_regionlabellayout)),
    layoutRows(
      'statistics',
      'statistics',
      chartNode(
        () => new CStatistics(),
        [rowsOf<CStatistics>()('quartileMethod', 'quartileMethod', words(st_quartilemethod))],
      ),
    ),
    layoutRows(
      'subtotals',
      'subtotals',
      chartNode(() => new CSubtotals(), [rowsOf<CSubtotals>()('idx', 'idx', list(number))]),
    ),
    layoutRows(
      'visibility',
      'visibility',
      chartNode(
        () => new CSeriesElementVisibilities(),
        (['connectorLines', 'meanLine', 'meanMarker', 'nonoutliers', 'outliers'] as const).map((name) =>
          elements(name, name, flag),
        ),
      ),
    ),
  ],
);

const seen = rowsOf<CDataLabelVisibilities>();
/**
 * The type covers a single label and the whole set, so a row made with it must name a property
 * that both classes have.
 */
const label = rowsOf<CDataLabel | CDataLabels>();
/**
 * Shared by the set of labels and by each single label. chartNode sorts a mapped copy, so this
 * list keeps its order and can be spread again.
 */
const labelRows = [
  label('numFmt', 'numFmt', numberFormat),
  label('pos', 'pos', words(st_datalabelpos)),
  label('separator', 'separator', text),
  label('spPr', 'spPr', shapeProperties),
  label('txPr', 'txPr', textBody),
  label(
    'visibility',
    'visibility',
    chartNode(
      () => new CDataLabelVisibilities(),
      (['categoryName', 'seriesName', 'value'] as const).map((name) => seen(name, name, flag)),
    ),
  ),
];
/**
 * Settings for the whole series stand beside two lists of exceptions: labels with settings of
 * their own, and hidden ones, of which nothing but the idx is kept.
 */
const labels = chartNode(
  () => new CDataLabels(),
  [
    ...labelRows,
    partsOf<CDataLabels>()(
      'dataLabel',
      'dataLabel',
      chartNode(() => new CDataLabel(), [...labelRows, rowsOf<CDataLabel>()('idx', 'idx', number)]),
    ),
    partsOf<CDataLabels>()(
      'dataLabelHidden',
      'dataLabelHidden',
      chartNode(() => new CDataLabelHidden(), [rowsOf<CDataLabelHidden>()('idx', 'idx', number)]),
    ),
  ],
);

const point = rowsOf<CDataPoint>();
const one = rowsOf<CSeries>();
/**
 * A series knows its axes by bare numbers in axisId, not by objects. That is why the plot area
 * does not hand out new axis numbers itself when it has a region: a series with axisId 1 would no
 * longer match its axis.
 */
const series = chartNode(
  () => new CSeries(),
  [
    one('axisId', 'axisId', list(number)),
    ...(['dataId', 'formatIdx', 'ownerIdx'] as const).map((name) => one(name, name, number)),
    one('dataLabels', 'dataLabels', labels),
    partsOf<CSeries>()(
      'dataPt',
      'dataPt',
      chartNode(() => new CDataPoint(), [point('idx', 'idx', number), point('spPr', 'spPr', shapeProperties)]),
    ),
    one('hidden', 'hidden', flag),
    one('layoutId', 'layoutId', words(st_serieslayout)),
    one('layoutPr', 'layoutPr', seriesLayout),
    one('spPr', 'spPr', shapeProperties),
    one('tx', 'text', chartText),
    one('uniqueId', 'uniqueId', text),
  ],
);
/**
 * When this part is present, the plot area takes another path after reading and calls
 * initializeChartAxes.
 */
export const plotAreaRegion = chartNode(
  () => new CPlotAreaRegion(),
  [
    rowsOf<CPlotAreaRegion>()(
      'plotSurface',
      'plotSurface',
      chartNode(() => new CPlotSurface(), [rowsOf<CPlotSurface>()('spPr', 'spPr', shapeProperties)]),
    ),
    partsOf<CPlotAreaRegion>()('series', 'series', series),
  ],
);

// Axes

const range = rowsOf<CValueAxisScaling>();
const unitLabel = rowsOf<CAxisUnitsLabel>();
const units = rowsOf<CAxisUnits>();
/**
 * The rows made with this are exported as a list without a factory, so they cannot read an axis
 * alone and have to be put into a table that makes one.
 */
const axis = rowsOf<CAxis>();
/** What an axis has beside what all axes have. */
export const extendedAxisRows: readonly Row<CAxis>[] = [
  axis(
    'catScaling',
    'catScaling',
    chartNode(() => new CCategoryAxisScaling(), [rowsOf<CCategoryAxisScaling>()('gapWidth', 'gapWidth', limit)]),
  ),
  axis('tickLabels', 'tickLabels', flag),
  axis(
    'units',
    'units',
    chartNode(
      () => new CAxisUnits(),
      [
        units('unit', 'unit', words(st_axisunit)),
        units(
          'unitsLabel',
          'unitsLabel',
          chartNode(
            () => new CAxisUnitsLabel(),
            [
              unitLabel('spPr', 'spPr', shapeProperties),
              unitLabel('tx', 'tx', chartText),
              unitLabel('txPr', 'txPr', textBody),
            ],
          ),
        ),
      ],
    ),
  ),
  axis(
    'valScaling',
    'valScaling',
    chartNode(
      () => new CValueAxisScaling(),
      (['majorUnit', 'max', 'min', 'minorUnit'] as const).map((name) => range(name, name, limit)),
    ),
  ),
];
