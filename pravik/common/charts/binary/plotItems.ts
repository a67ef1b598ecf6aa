/*
 * Reads and writes the plot area: the series, the charts that hold them, the axes, and the area
 * that joins them. Member maps are built first and spread into one form for each kind of series,
 * chart and axis. The area picks among these forms by item number when reading, and by class and
 * depth when writing. Charts and axes refer to axes by number, so reading them only notes the
 * numbers in two lists on the input; plotArea supplies these lists and resolves them once the
 * whole area is read.
 */
import {
  c_oserct,
  c_oserct_chartFiltering,
  c_oserct_filteredSeries,
  st_axpos,
  st_bardir,
  st_bargrouping,
  st_builtinunit,
  st_crossbetween,
  st_crosses,
  st_grouping,
  st_lblalgn,
  st_ofpietype,
  st_orientation,
  st_radarstyle,
  st_scatterstyle,
  st_shape,
  st_sizerepresents,
  st_splittype,
  st_ticklblpos,
  st_tickmark,
  st_timeunit,
} from '../../base/codes/binary/chartBinary.ts';
import type { CBinaryFileWriter } from '../../shapes/binary/CBinaryFileWriter.ts';
import { type CAxisBase, CCatAx, CDateAx, CDispUnits, CScaling, CSerAx, CValAx } from '../model/axes.ts';
import { CPlotArea } from '../model/CPlotArea.ts';
import { CBandFmt, CUpDownBars } from '../model/formats.ts';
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
import { CDLbl } from '../model/texts.ts';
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
} from '../model/typedCharts.ts';
import { categories, chartFiltering, seriesText, values } from './dataItems.ts';
import {
  chartText,
  dLbls,
  dPt,
  dTable,
  errBars,
  lines,
  marker,
  numFmt,
  ownPlace,
  pictureOptions,
  place,
  spPr,
  title,
  trendline,
  txPr,
  valid,
} from './formatItems.ts';
import {
  type ChartInput,
  ChartList,
  count,
  each,
  field,
  flag,
  type ItemField,
  type ItemForm,
  type ItemsOf,
  listOf,
  oneOf,
  real,
  whole,
  writeItem,
} from './ItemForm.ts';

// The plot: charts of series, each drawn in its own way, and the axes between which they stand.

const T = c_oserct;
/**
 * Member names come from the table of numbers, so a series form cannot name an item that has no
 * number there.
 */
type SeriesItem = keyof typeof T.ser;

/** Series are lists with the same numbers; each kind has some of them. */
function seriesOf<Series extends CSeriesBase>(
  create: () => Series,
  members: ItemsOf<NoInfer<Series>, SeriesItem>,
): ChartList<Series> {
  // What every kind of series has. The members of a kind are spread after these, so a kind could
  // replace one of them by using its name.
  const shared: ItemsOf<CSeriesBase, SeriesItem> = { idx: count, order: count, tx: valid('tx', seriesText), spPr };
  // The number of filtering is not in T.ser and is joined to the table here.
  return listOf<Series, SeriesItem | 'filtering'>(create, { ...T.ser, filtering: c_oserct_chartFiltering }, {
    ...(shared as ItemsOf<Series, SeriesItem>),
    ...members,
    filtering: {
      // What is filtered is read straight into the series, not into an object of its own.
      take: (input: ChartInput, length: number, into: Series) => void chartFiltering.readInto(input, length, into),
      give(writer: CBinaryFileWriter, item: number, series: Series) {
        // The item appears only for a series with a range of labels or with kept items.
        if (series.datalabelsRange || chartFiltering.hasKept(series)) writeItem(writer, item, chartFiltering, series);
      },
    },
  } as ItemsOf<Series, SeriesItem | 'filtering'>);
}

/**
 * Sources that are not valid are left out when writing, as valid sees to it.
 */
const sources = {
  cat: valid<CSeriesBase, 'cat'>('cat', categories),
  val: valid<CSeriesBase, 'val'>('val', values),
};
const pointsAndLabels = {
  dPt: each<CSeriesBase, CSeriesBase['dPt'][number]>(
    (series) => series.dPt,
    dPt,
    (into, point) => into.addDPt(point),
  ),
  dLbls,
};
const statistics = {
  trendline: each<CSeriesBase, CSeriesBase['trendlines'][number]>(
    ({ trendlines }) => trendlines,
    trendline,
    (into, line) => into.addTrendline(line),
  ),
  errBars: each<CSeriesBase, CSeriesBase['errBars'][number]>(
    (series) => series.errBars,
    errBars,
    (into, bars) => into.addErrBars(bars),
  ),
};
const shape = oneOf(st_shape);

export const barSeries = seriesOf(() => new CBarSeries(), {
  invertIfNegative: flag,
  pictureOptions,
  ...pointsAndLabels,
  ...statistics,
  ...sources,
  shape,
});
export const lineSeries = seriesOf(() => new CLineSeries(), {
  marker,
  ...pointsAndLabels,
  ...statistics,
  ...sources,
  smooth: flag,
});
export const areaSeries = seriesOf(() => new CAreaSeries(), {
  pictureOptions,
  ...pointsAndLabels,
  ...statistics,
  ...sources,
});
export const pieSeries = seriesOf(() => new CPieSeries(), { explosion: count, ...pointsAndLabels, ...sources });
export const radarSeries = seriesOf(() => new CRadarSeries(), { marker, ...pointsAndLabels, ...sources });
export const surfaceSeries = seriesOf(() => new CSurfaceSeries(), sources);
/**
 * Scattered points have xVal and yVal in place of cat and val, but in the same forms: categories
 * for the first, values for the second.
 */
export const scatterSeries = seriesOf(() => new CScatterSeries(), {
  marker,
  ...pointsAndLabels,
  ...statistics,
  xVal: valid('xVal', categories),
  yVal: valid('yVal', values),
  smooth: flag,
});
export const bubbleSeries = seriesOf(() => new CBubbleSeries(), {
  invertIfNegative: flag,
  ...pointsAndLabels,
  ...statistics,
  xVal: valid('xVal', categories),
  yVal: valid('yVal', values),
  bubbleSize: valid('bubbleSize', values),
  bubble3D: flag,
});

// Charts

/** A hidden series stands in a list of its own, as the only member. */
function alone<Series>(form: ItemForm<Series>): ItemForm<Series> {
  const { ser } = T.filteredser;
  return {
    read(input, length) {
      // A list form needs an object to read into, so the series is put in this small box. It stays
      // null if the list has no series, and the last one wins if there are several.
      const found: { one: Series | null } = { one: null };
      const take: ItemField<typeof found> = {
        take(_input, size, into) {
          into.one = form.read(input, size);
        },
        // Nothing is written through this field: the write below puts the single item out
        // directly.
        give() {},
      };
      // The list is made anew for each read, as it is bound to the box of that read.
      return new ChartList(() => found, [[ser, take]]).read(input, length).one;
    },
    write: (writer, one) => writeItem(writer, ser, form, one),
  };
}

const hiddenOnes = 2;
/** The series of a chart: those that are seen, and the others. */
function series<Series extends CSeriesBase>(seriesForm: ItemForm<Series>) {
  // The model keeps the series of a chart under their base type, so the form is widened once here
  // for both lists.
  const form = seriesForm as unknown as ItemForm<CSeriesBase>;
  // Hidden series are read into the chart that owns them, so this list is used through readInto
  // and its maker is never meant to run.
  const hidden = listOf<CChartBase, 'series'>(
    () => {
      throw new Error('hidden series belong to a chart that is read');
    },
    T.filteredseries,
    {
      series: each<CChartBase, CSeriesBase>(
        ({ filteredSeries }) => filteredSeries,
        alone(form),
        (into, one) => into.addFilteredSeries(one),
      ),
    },
    hiddenOnes,
  );
  // Both items are spread into the members of a chart. They use the same series form, but ser
  // holds a series directly, while filtered holds a list whose members are each wrapped by alone.
  return {
    ser: each<CChartBase, CSeriesBase>(
      (chart) => chart.series,
      form,
      (into, one) => into.addSer(one),
    ),
    filtered: {
      take: (input, length, into) => void hidden.readInto(input, length, into),
      give(writer, item, chart) {
        // A chart without hidden series gets no such item, unless there are kept items to write
        // back.
        if (chart.filteredSeries.length || hidden.hasKept(chart)) writeItem(writer, item, hidden, chart);
      },
    } satisfies ItemField<CChartBase>,
  };
}

/**
 * Adds the number of the hidden series to the table of a chart. NoInfer lets the maker and the
 * table alone settle the types, so that members are checked against them and do not widen them.
 */
const chartOf = <Chart extends CChartBase, Names extends string>(
  create: () => Chart,
  types: Readonly<Record<Names, number>>,
  members: ItemsOf<NoInfer<Chart>, NoInfer<Names> | 'filtered'>,
): ChartList<Chart> =>
  listOf<Chart, Names | 'filtered'>(
    create,
    { ...types, filtered: c_oserct_filteredSeries } as Readonly<Record<Names | 'filtered', number>>,
    members as never,
  );

/** The axes by their numbers. Some files must have so many of them, where the chart has fewer. */
const axes = (least = 0): ItemField<CChartBase> => ({
  take(input, length, into) {
    const axisId = count.read(input, length);
    // Only the number is noted, because the axis it names may not have been read yet. plotArea
    // turns the notes into axes at the end.
    if (axisId !== null) input.links.push({ chart: into, axisId });
  },
  give(writer, item, { axId }) {
    // Axes without a number are passed over, since nothing could refer to them.
    const ids = axId.flatMap((axis) => (axis.axId === null ? [] : [axis.axId]));
    // Missing axes are filled up with 0. With least 3, axes 10 and 20 are written as 10, 20, 0. A
    // chart without numbered axes gets none at all. When read back, a 0 that no axis bears is
    // dropped by plotArea.
    while (ids.length > 0 && ids.length < least) ids.push(0);
    for (const id of ids) writeItem(writer, item, count, id);
  },
});
/**
 * Used for line and surface charts with depth; bar and area charts with depth write just the axes
 * that they have.
 */
const axesWithDepth = 3;

const common = { varyColors: flag, dLbls };
const grouping = oneOf(st_grouping);
const barItems = {
  barDir: oneOf(st_bardir),
  grouping: oneOf(st_bargrouping),
  varyColors: flag,
  ...series(barSeries),
  dLbls,
  gapWidth: whole,
};
const areaItems = { grouping, varyColors: flag, ...series(areaSeries), dLbls, dropLines: lines };
const lineItems = { grouping, varyColors: flag, ...series(lineSeries), dLbls, dropLines: lines };
const pieItems = { ...common, ...series(pieSeries) };

export const upDownBars = listOf(() => new CUpDownBars(), T.updownbars, {
  gapWidth: whole,
  upBars: lines,
  downBars: lines,
});

export const barChart = chartOf(() => new CBarChart(), T.barchart, {
  ...barItems,
  overlap: whole,
  serLines: lines,
  axId: axes(),
});
/**
 * Flat bars and bars with depth are both a CBarChart. The form alone does not mark the difference:
 * kinds sets it after reading, and looks at it when writing.
 */
export const bar3DChart = chartOf(() => new CBarChart(), T.bar3dchart, {
  ...barItems,
  gapDepth: whole,
  shape,
  axId: axes(),
});
export const areaChart = chartOf(() => new CAreaChart(), T.areachart, { ...areaItems, axId: axes() });
export const area3DChart = chartOf(() => new CAreaChart(), T.area3dchart, {
  ...areaItems,
  gapDepth: whole,
  axId: axes(),
});
export const lineChart = chartOf(() => new CLineChart(), T.linechart, {
  ...lineItems,
  hiLowLines: lines,
  upDownBars,
  marker: flag,
  smooth: flag,
  axId: axes(),
});
export const line3DChart = chartOf(() => new CLineChart(), T.line3dchart, {
  ...lineItems,
  gapDepth: whole,
  axId: axes(axesWithDepth),
});
/**
 * A stock chart has no series of its own kind; its series are lines.
 */
export const stockChart = chartOf(() => new CStockChart(), T.stockchart, {
  ...series(lineSeries),
  dLbls,
  dropLines: lines,
  hiLowLines: lines,
  upDownBars,
  axId: axes(),
});
export const pieChart = chartOf(() => new CPieChart(), T.piechart, {
  ...pieItems,
  firstSliceAng: whole,
  againstClock: flag,
});
export const pie3DChart = chartOf(() => new CPieChart(), T.pie3dchart, { ...pieItems, againstClock: flag });
export const doughnutChart = chartOf(() => new CDoughnutChart(), T.doughnutchart, {
  ...pieItems,
  firstSliceAng: whole,
  holeSize: whole,
  againstClock: flag,
});

/** The points of the second plot, each an item of its own. */
const custSplit: ItemField<COfPieChart> = {
  take(input, length, into) {
    const secondPiePt = each<COfPieChart, number>(
      (chart) => chart.custSplit,
      count,
      (chart, index) => chart.addCustSplit(index),
    );
    // The inner list reads into the same chart, so each point is added to custSplit as it comes.
    new ChartList<COfPieChart>(() => into, [[T.custsplit.secondPiePt, secondPiePt]], 1).read(input, length);
  },
  give(writer, item, { custSplit: points }) {
    // This form serves writing alone, as take above does the reading; hence a read that gives
    // null.
    const form: ItemForm<readonly number[]> = {
      read: () => null,
      write(_, indexes) {
        for (const index of indexes) writeItem(writer, T.custsplit.secondPiePt, count, index);
      },
    };
    // Without points of its own choice the chart gets no item, not an empty one.
    if (points.length) writeItem(writer, item, form, points);
  },
};
export const ofPieChart = chartOf(() => new COfPieChart(), T.ofpiechart, {
  ofPieType: oneOf(st_ofpietype),
  ...pieItems,
  gapWidth: whole,
  splitType: oneOf(st_splittype),
  splitPos: real,
  custSplit,
  secondPieSize: whole,
  serLines: lines,
});

export const radarChart = chartOf(() => new CRadarChart(), T.radarchart, {
  radarStyle: oneOf(st_radarstyle),
  varyColors: flag,
  ...series(radarSeries),
  dLbls,
  axId: axes(),
});
/**
 * The ser given after the spread replaces that of series(), while filtered stays as it was. So the
 * step on smooth is taken for seen series only, and hidden ones may keep null.
 */
export const scatterChart = chartOf(() => new CScatterChart(), T.scatterchart, {
  scatterStyle: oneOf(st_scatterstyle),
  varyColors: flag,
  ...series(scatterSeries),
  ser: each<CScatterChart, CSeriesBase>(
    (chart) => chart.series,
    scatterSeries as ItemForm<CSeriesBase>,
    (into, one) => {
      into.addSer(one);
      // Lines between scattered points are straight where nothing is said.
      const scattered = one as CScatterSeries;
      // Only null is replaced; a series that says true or false keeps its word.
      if (scattered.smooth === null) scattered.setSmooth(false);
    },
  ),
  dLbls,
  axId: axes(),
});
export const bubbleChart = chartOf(() => new CBubbleChart(), T.bubblechart, {
  varyColors: flag,
  ...series(bubbleSeries),
  dLbls,
  bubble3D: flag,
  bubbleScale: whole,
  showNegBubbles: flag,
  sizeRepresents: oneOf(st_sizerepresents),
  axId: axes(),
});

export const bandFmt = listOf(() => new CBandFmt(), T.bandfmt, { idx: count, spPr });
/**
 * The model has no object for the list of bands, so the chart itself is read into and written
 * from.
 */
const bands = listOf<CSurfaceChart, 'bandFmt'>(
  () => new CSurfaceChart(),
  T.bandfmts,
  {
    bandFmt: each(
      ({ bandFmts }) => bandFmts,
      bandFmt,
      (into, band) => into.addBandFmt(band),
    ),
  },
  1,
);
const surfaceItems = {
  wireframe: flag,
  ...series(surfaceSeries),
  bandFmts: {
    take: (input, length, into) => void bands.readInto(input, length, into),
    give(writer, item, chart) {
      if (chart.bandFmts.length) writeItem(writer, item, bands, chart);
    },
  } satisfies ItemField<CSurfaceChart>,
};
export const surfaceChart = chartOf(() => new CSurfaceChart(), T.surfacechart, { ...surfaceItems, axId: axes() });
export const surface3DChart = chartOf(() => new CSurfaceChart(), T.surface3dchart, {
  ...surfaceItems,
  axId: axes(axesWithDepth),
});

// Axes

export const scaling = listOf(() => new CScaling(), T.scaling, {
  logBase: real,
  orientation: oneOf(st_orientation),
  max: real,
  min: real,
});

const plainUnitsLabel = listOf(() => new CDLbl(), T.dispunitslbl, { layout: place, tx: chartText, spPr, txPr });
export const dispUnitsLbl: ItemForm<CDLbl> = {
  read(input, length) {
    // Like the labels of series, this one may correct its values only after all its items are
    // read.
    const label = plainUnitsLabel.read(input, length);
    label.correctValues();
    return label;
  },
  write: (writer, label) => plainUnitsLabel.write(writer, label),
};
export const dispUnits = listOf(() => new CDispUnits(), T.dispunits, {
  builtInUnit: oneOf(st_builtinunit),
  custUnit: real,
  dispUnitsLbl,
});

const tickMark = oneOf(st_tickmark);
const timeUnit = oneOf(st_timeunit);
/**
 * Shared by the four kinds of axes, which add their own members after these.
 */
const axisItems = {
  axId: count,
  scaling,
  delete: field<CAxisBase, 'bDelete'>('bDelete', flag),
  axPos: oneOf(st_axpos),
  majorGridlines: lines,
  minorGridlines: lines,
  title,
  numFmt,
  majorTickMark: tickMark,
  minorTickMark: tickMark,
  tickLblPos: oneOf(st_ticklblpos),
  spPr,
  txPr,
  crossAx: {
    take(input, length, into) {
      const axisId = count.read(input, length);
      // The other axis may come later in the area, so its number is noted and looked up by
      // plotArea.
      if (axisId !== null) input.crossings.push({ axis: into, axisId });
    },
    give(writer, item, { crossAx }) {
      // The number is that of the other axis. Without such an axis, or without a number on it,
      // nothing is written.
      if (crossAx && crossAx.axId !== null) writeItem(writer, item, count, crossAx.axId);
    },
  } satisfies ItemField<CAxisBase>,
  /** A file has one of the two. */
  crosses: {
    take: field<CAxisBase, 'crosses'>('crosses', oneOf(st_crosses)).take,
    give(writer, item, axis) {
      // An exact crossing goes first: with crossesAt 5, or even 0, crosses is left out, and only
      // crossesAt is written. Reading takes whichever comes.
      if (axis.crossesAt === null) writeItem(writer, item, oneOf(st_crosses), axis.crosses);
    },
  } satisfies ItemField<CAxisBase>,
  crossesAt: real,
};

export const catAx = listOf(() => new CCatAx(), T.catax, {
  ...axisItems,
  auto: flag,
  lblAlgn: oneOf(st_lblalgn),
  lblOffset: whole,
  noMultiLvlLbl: flag,
  tickLblSkip: count,
  tickMarkSkip: count,
});
export const valAx = listOf(() => new CValAx(), T.valax, {
  ...axisItems,
  crossBetween: oneOf(st_crossbetween),
  majorUnit: real,
  minorUnit: real,
  dispUnits,
});
export const dateAx = listOf(() => new CDateAx(), T.dateax, {
  ...axisItems,
  auto: flag,
  lblOffset: whole,
  baseTimeUnit: timeUnit,
  majorUnit: real,
  majorTimeUnit: timeUnit,
  minorUnit: real,
  minorTimeUnit: timeUnit,
});
export const serAx = listOf(() => new CSerAx(), T.serax, { ...axisItems, tickLblSkip: count, tickMarkSkip: count });

// The area

type AreaItem = keyof typeof T.plotarea;
/**
 * The class finds the form for a part when writing. The last member marks a form for charts with
 * depth, and leaving it out means a flat one.
 */
type Form<Value> = readonly [name: AreaItem, form: ItemForm<Value>, Class: abstract new () => Value, isDeep?: boolean];
/**
 * Where a class has two forms, the flat one stands first. The fallback in kinds takes the first
 * fitting form, so this order must be kept.
 */
const chartForms = [
  ['barChart', barChart, CBarChart],
  ['bar3DChart', bar3DChart, CBarChart, true],
  ['areaChart', areaChart, CAreaChart],
  ['area3DChart', area3DChart, CAreaChart, true],
  ['lineChart', lineChart, CLineChart],
  ['line3DChart', line3DChart, CLineChart, true],
  ['stockChart', stockChart, CStockChart],
  ['radarChart', radarChart, CRadarChart],
  ['scatterChart', scatterChart, CScatterChart],
  ['pieChart', pieChart, CPieChart],
  ['pie3DChart', pie3DChart, CPieChart, true],
  ['doughnutChart', doughnutChart, CDoughnutChart],
  ['ofPieChart', ofPieChart, COfPieChart],
  ['surfaceChart', surfaceChart, CSurfaceChart],
  ['surface3DChart', surface3DChart, CSurfaceChart, true],
  ['bubbleChart', bubbleChart, CBubbleChart],
] as unknown as readonly Form<CChartBase>[];
const axisForms = [
  ['valAx', valAx, CValAx],
  ['catAx', catAx, CCatAx],
  ['dateAx', dateAx, CDateAx],
  ['serAx', serAx, CSerAx],
] as unknown as readonly Form<CAxisBase>[];

/** Parts of several kinds in one list: each has the item of its kind, and they keep their order. */
function kinds<Value extends CChartBase | CAxisBase>(
  forms: readonly Form<Value>[],
  list: (area: CPlotArea) => readonly Value[],
  add: (area: CPlotArea, value: Value) => void,
): [item: number, field: ItemField<CPlotArea>][] {
  // Every kind gets a field under its own number, so reading needs no search: the number has
  // already chosen the form.
  return forms.map(([name, form, , isDeep], index) => [
    T.plotarea[name],
    {
      take(input, length, into) {
        const value = form.read(input, length)!;
        // The item alone tells that a chart has depth, so the chart must be told here, or it would
        // later be written as a flat one.
        if (isDeep) (value as CChartBase).set3D(true);
        add(into, value);
      },
      give(writer, _item, from) {
        // The first field writes all the parts, and the others write none. Were each to write its
        // own kind, a line chart followed by a bar chart would come out in the order of the table.
        // As it is, the field of barChart writes both as they stand in the model, and the other
        // fifteen do nothing.
        if (index > 0) return;
        for (const value of list(from)) {
          const fitting = forms.filter(([, , Class]) => value instanceof Class);
          // An axis has no b3D, which counts as flat and suits the axis forms.
          const isWithDepth = (value as CChartBase).b3D === true;
          // A CBarChart with b3D true fits two forms and gets bar3DChart. A radar chart has one
          // form only, so it gets radarChart whatever its b3D says.
          const found = fitting.find((one) => (one[3] ?? false) === isWithDepth) ?? fitting[0];
          // A part whose class is in no row is left out.
          if (found) writeItem(writer, T.plotarea[found[0]], found[1], value);
        }
      },
    },
  ]);
}

const plainArea = new ChartList<CPlotArea>(
  () => new CPlotArea(),
  [
    [T.plotarea.layout, ownPlace],
    ...kinds(
      chartForms,
      ({ charts }) => charts,
      (area, chart) => area.addChart(chart),
    ),
    ...kinds(
      axisForms,
      ({ axId }) => axId,
      (area, axis) => area.addAxis(axis),
    ),
    [T.plotarea.dTable, field<CPlotArea, 'dTable'>('dTable', dTable)],
    [T.plotarea.spPr, field<CPlotArea, 'spPr'>('spPr', spPr)],
  ],
);

/** Axes are named by numbers: when all are read, charts and other axes get them themselves. */
export const plotArea: ItemForm<CPlotArea> = {
  read(input, length) {
    // A copy of the input with two empty lists of its own, so that the numbers noted here cannot
    // mix with those of an outer reading.
    const own = { ...input, links: [], crossings: [] } as ChartInput;
    const area = plainArea.read(own, length);
    const axisOf = (id: number): CAxisBase | undefined => area.axId.find((axis) => axis.axId === id);
    for (const { chart, axisId } of own.links) {
      const axis = axisOf(axisId);
      // A number that no axis bears is passed over, which also removes the zeros that axes() fills
      // in.
      if (axis) chart.addAxId(axis);
    }
    // Unlike the links of charts, an unknown number is not passed over here: the axis is told that
    // it crosses none.
    for (const { axis, axisId } of own.crossings) axis.setCrossAx(axisOf(axisId) ?? null);
    return area;
  },
  write: (writer, area) => plainArea.write(writer, area),
};
