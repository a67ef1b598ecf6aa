/*
 * Declares the plot area of a chart: the kinds of series, the kinds of charts that hold them, and
 * the axes. `seriesOf` builds a series from common and special members, and `chartOf` builds a
 * chart that takes such a series twice, for the visible ones and for those hidden in an extension.
 * The tables `charts` and `axes` are keyed by element name, and `plotArea` derives from these keys
 * both the fields and the places of the elements. Order matters throughout, since the order of
 * keys becomes the order of fields.
 */
import {
  c_oserct,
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
} from '#pravik/common/base/codes/binary/chartBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { group, List, placeOf } from '../../binary/List.ts';
import { categories, chartText, labelRange, seriesName, values } from './data.ts';
import { withDirection } from './direction.ts';
import {
  dataTable,
  errorBars,
  labels,
  layout,
  lines,
  marker,
  numberFormat,
  pictureOptions,
  point,
  title,
  trendLine,
} from './formats.ts';
import {
  count,
  extension,
  flag,
  list,
  listOf,
  looks,
  type Member,
  membersOf,
  oneOf,
  real,
  whole,
  words,
} from './members.ts';

// The plot: groups of series, each drawn in its own way, and the axes between which they stand.

const T = c_oserct;

/**
 * Ties the keys to the item types of a series, so that a misspelt member does not compile.
 */
type SeriesMembers = Readonly<{ [Key in keyof typeof T.ser]?: Member }>;

/**
 * The common members come first and `labelRange` last, with the special ones between them in the
 * order given. A special member that repeats a common key would replace its kind but keep its
 * early position.
 */
const seriesOf = (members: SeriesMembers): Member =>
  list(
    new List(items, [
      ...membersOf(T.ser, { idx: count, order: count, tx: seriesName, spPr: looks, ...members }),
      labelRange,
    ]),
  );

/**
 * These groups are spread into the series below at the point where their elements belong, so their
 * position within each call matters.
 */
const overCategories = { cat: categories, val: values };
const pointsAndLabels = { dPt: point, dLbls: labels };
const statistics = { trendline: trendLine, errBars: errorBars };
const shape = oneOf(st_shape);

/**
 * `shape` follows the categories and values here, although it describes the bars: moving it up
 * would change the order of the elements written.
 */
const bars = seriesOf({
  invertIfNegative: flag,
  pictureOptions,
  ...pointsAndLabels,
  ...statistics,
  ...overCategories,
  shape,
});
/**
 * `marker` is a list with symbol, size and looks here. The member of the same name in a line chart
 * is a mere flag.
 */
const polylines = seriesOf({ marker, ...pointsAndLabels, ...statistics, ...overCategories, smooth: flag });
const areas = seriesOf({ pictureOptions, ...pointsAndLabels, ...statistics, ...overCategories });
/**
 * Slices have neither trend lines nor error bars, so `statistics` is left out; the same goes for
 * rays and surfaces.
 */
const slices = seriesOf({ explosion: count, ...pointsAndLabels, ...overCategories });
const rays = seriesOf({ marker, ...pointsAndLabels, ...overCategories });
const surfaces = seriesOf(overCategories);
/**
 * The x values use the same kind as categories, under the element `c:xVal`, and the y values the
 * same as `val`. A `Member` gets its name from the key, so nothing else has to differ.
 */
const scattered = seriesOf({
  marker,
  ...pointsAndLabels,
  ...statistics,
  xVal: categories,
  yVal: values,
  smooth: flag,
});
/**
 * `bubbleSize` is a third row of numbers beside x and y, read and written like the y values.
 */
const bubbles = seriesOf({
  invertIfNegative: flag,
  ...pointsAndLabels,
  ...statistics,
  xVal: categories,
  yVal: values,
  bubbleSize: values,
  bubble3D: flag,
});

/**
 * The bars for up and down have nothing but looks, so the kind for lines fits them. A `gapWidth`
 * without a value is written as 150.
 */
const upDownBars = list(listOf(T.updownbars, { gapWidth: whole, upBars: lines, downBars: lines }));
const bands = list(listOf(T.bandfmts, { bandFmt: list(listOf(T.bandfmt, { idx: count, spPr: looks })) }));
/**
 * Lists the points that go to the second plot of a pie, one `c:secondPiePt` for each.
 */
const secondPlot = list(listOf(T.custsplit, { secondPiePt: count }));

/**
 * Without a value this is written as "standard", from the table in `members.ts`.
 */
const grouping = oneOf(st_grouping);
/**
 * Bars need their own word for a grouping without a value. That table goes by element name and
 * would give "standard" for `c:grouping`; the second argument of `oneOf` comes before it and gives
 * "clustered".
 */
const barMembers = {
  barDir: oneOf(st_bardir),
  grouping: oneOf(st_bargrouping, 'clustered'),
  varyColors: flag,
  ser: bars,
  dLbls: labels,
};
/**
 * `axId` is not among these members, because some charts put others, such as `gapDepth`, before
 * it. Each chart adds it at its end.
 */
const areaMembers = { grouping, varyColors: flag, ser: areas, dLbls: labels, dropLines: lines };
const lineMembers = { grouping, varyColors: flag, ser: polylines, dLbls: labels, dropLines: lines };
const pieMembers = { varyColors: flag, ser: slices, dLbls: labels };
/**
 * Both surface charts have exactly these members, so `axId` can stand here already.
 */
const surfaceMembers = { wireframe: flag, ser: surfaces, bandFmts: bands, axId: count };

/** A chart. Its hidden series stand where older programs don't look. */
const chartOf = <Name extends string>(
  kind: string,
  ser: Member,
  types: Readonly<Record<Name, number>>,
  members: Readonly<{ [Key in NoInfer<Name>]?: Member }>,
  direction?: number,
): List => {
  // For the kind "Bar" this gives `c15:filteredBarSeries` with `c15:ser` in it. The kind names the
  // family of the series and not the chart: stock charts pass "Line" and doughnuts pass "Pie".
  const hidden = group(`c15:filtered${kind}Series`, T.filteredseries.series, listOf(T.filteredser, { ser }, 'c15'));
  const rest = extension('{02D57815-91ED-43cb-92C2-25804820EDAC}', new List(items, [hidden]));
  // The name is empty because `extension` ignores it and answers for `c:extLst`. Where a direction
  // is given, `withDirection` wraps this field instead of standing beside it, so that one field
  // handles both extensions: items of the direction's type go to it, others to the hidden series.
  const further = rest('', c_oserct_filteredSeries);
  return new List(items, [
    ...membersOf(types, members),
    direction === undefined ? further : withDirection(further, direction),
  ]);
};

/**
 * Each key is an element name without its prefix and also a key of `T.plotarea`, from which the
 * item type is taken. A series kind is named twice in a call, as second argument for the hidden
 * series and as `ser` for the visible ones, and the two should agree.
 */
const charts = {
  areaChart: list(chartOf('Area', areas, T.areachart, { ...areaMembers, axId: count })),
  area3DChart: list(chartOf('Area', areas, T.area3dchart, { ...areaMembers, gapDepth: whole, axId: count })),
  lineChart: list(
    chartOf('Line', polylines, T.linechart, {
      ...lineMembers,
      hiLowLines: lines,
      upDownBars,
      marker: flag,
      smooth: flag,
      axId: count,
    }),
  ),
  line3DChart: list(chartOf('Line', polylines, T.line3dchart, { ...lineMembers, gapDepth: whole, axId: count })),
  stockChart: list(
    chartOf('Line', polylines, T.stockchart, {
      ser: polylines,
      dLbls: labels,
      dropLines: lines,
      hiLowLines: lines,
      upDownBars,
      axId: count,
    }),
  ),
  radarChart: list(
    chartOf('Radar', rays, T.radarchart, {
      radarStyle: oneOf(st_radarstyle),
      varyColors: flag,
      ser: rays,
      dLbls: labels,
      axId: count,
    }),
  ),
  scatterChart: list(
    chartOf('Scatter', scattered, T.scatterchart, {
      scatterStyle: oneOf(st_scatterstyle),
      varyColors: flag,
      ser: scattered,
      dLbls: labels,
      axId: count,
    }),
  ),
  pieChart: list(chartOf('Pie', slices, T.piechart, { ...pieMembers, firstSliceAng: whole }, T.piechart.againstClock)),
  pie3DChart: list(chartOf('Pie', slices, T.pie3dchart, pieMembers, T.pie3dchart.againstClock)),
  doughnutChart: list(
    chartOf(
      'Pie',
      slices,
      T.doughnutchart,
      { ...pieMembers, firstSliceAng: whole, holeSize: whole },
      T.doughnutchart.againstClock,
    ),
  ),
  barChart: list(
    chartOf('Bar', bars, T.barchart, { ...barMembers, gapWidth: whole, overlap: whole, serLines: lines, axId: count }),
  ),
  bar3DChart: list(
    chartOf('Bar', bars, T.bar3dchart, { ...barMembers, gapWidth: whole, gapDepth: whole, shape, axId: count }),
  ),
  ofPieChart: list(
    chartOf('Pie', slices, T.ofpiechart, {
      ofPieType: oneOf(st_ofpietype),
      ...pieMembers,
      gapWidth: whole,
      splitType: oneOf(st_splittype),
      splitPos: real,
      custSplit: secondPlot,
      secondPieSize: whole,
      serLines: lines,
    }),
  ),
  surfaceChart: list(chartOf('Surface', surfaces, T.surfacechart, surfaceMembers)),
  surface3DChart: list(chartOf('Surface', surfaces, T.surface3dchart, surfaceMembers)),
  bubbleChart: list(
    chartOf('Bubble', bubbles, T.bubblechart, {
      varyColors: flag,
      ser: bubbles,
      dLbls: labels,
      bubble3D: flag,
      bubbleScale: whole,
      showNegBubbles: flag,
      sizeRepresents: oneOf(st_sizerepresents),
      axId: count,
    }),
  ),
};

/**
 * An `orientation` without a value is written as "minMax". `max` and `min` are plain numbers, and
 * a limit left to the chart is told by the absence of its element.
 */
const scaling = listOf(T.scaling, { logBase: real, orientation: oneOf(st_orientation), max: real, min: real });
/**
 * Without a value a tick mark is written as "cross", and a time unit as "days".
 */
const tickMark = oneOf(st_tickmark);
const timeUnit = oneOf(st_timeunit);
/**
 * Axes refer to each other by number: a category axis with `axId` 1 and `crossAx` 2 belongs to a
 * value axis with `axId` 2 and `crossAx` 1, and charts name both in their own `axId` members. The
 * numbers pass through unchecked, so changing one means changing each reference to it.
 */
const axisMembers = {
  axId: count,
  scaling: list(scaling),
  delete: flag,
  axPos: oneOf(st_axpos),
  majorGridlines: lines,
  minorGridlines: lines,
  title,
  numFmt: numberFormat,
  majorTickMark: tickMark,
  minorTickMark: tickMark,
  tickLblPos: oneOf(st_ticklblpos),
  spPr: looks,
  txPr: words,
  crossAx: count,
  crosses: oneOf(st_crosses),
  crossesAt: real,
};
const unitsLabel = listOf(T.dispunitslbl, { layout, tx: chartText, spPr: looks, txPr: words });

/**
 * The common members are spread first, so those of one kind of axis follow them. `majorUnit` is a
 * number on value and date axes, and on the latter `majorTimeUnit` says in what it is counted.
 */
const axes = {
  valAx: list(
    listOf(T.valax, {
      ...axisMembers,
      crossBetween: oneOf(st_crossbetween),
      majorUnit: real,
      minorUnit: real,
      dispUnits: list(
        listOf(T.dispunits, { custUnit: real, builtInUnit: oneOf(st_builtinunit), dispUnitsLbl: list(unitsLabel) }),
      ),
    }),
  ),
  catAx: list(
    listOf(T.catax, {
      ...axisMembers,
      auto: flag,
      lblAlgn: oneOf(st_lblalgn),
      lblOffset: whole,
      tickLblSkip: count,
      tickMarkSkip: count,
      noMultiLvlLbl: flag,
    }),
  ),
  dateAx: list(
    listOf(T.dateax, {
      ...axisMembers,
      auto: flag,
      lblOffset: whole,
      baseTimeUnit: timeUnit,
      majorUnit: real,
      majorTimeUnit: timeUnit,
      minorUnit: real,
      minorTimeUnit: timeUnit,
    }),
  ),
  serAx: list(listOf(T.serax, { ...axisMembers, tickLblSkip: count, tickMarkSkip: count })),
};

/**
 * Turns `{ valAx, catAx }` into "c:valAx" and "c:catAx". The prefix has to match the default of
 * `membersOf`, or the places would be claimed for names that no field has. As places and fields
 * come from the same tables, a chart added to `charts` gets both at once.
 */
const elementsOf = (members: object): string[] => Object.keys(members).map((name) => `c:${name}`);

/** Charts, and axes, keep the order that they have among each other. */
export const plotArea = list(
  new List(items, [
    placeOf('c:layout'),
    placeOf(...elementsOf(charts)),
    placeOf(...elementsOf(axes)),
    ...membersOf(T.plotarea, { layout, ...charts, ...axes, dTable: dataTable, spPr: looks }),
  ]),
);
