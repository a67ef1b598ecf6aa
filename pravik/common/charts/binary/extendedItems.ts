/*
 * Maps the extended charts between the model and the binary, from formulas and data blocks up to
 * the whole chart space. Each part is a list built from smaller ones, so reading and writing both
 * descend from the space through the chart, plot area and region to the series. Custom fields step
 * in where the model and the binary differ in shape: two items for one field, one model list for
 * two items, or a value told by the mere presence of an item. Members are written in declaration
 * order, so moving one changes the output.
 */
import {
  c_oserct,
  st_axisunit,
  st_datalabelpos,
  st_formuladirection,
  st_intervalclosed,
  st_numericdimensiontype,
  st_parentlabellayout,
  st_posalign,
  st_quartilemethod,
  st_regionlabellayout,
  st_serieslayout,
  st_sidepos,
  st_stringdimensiontype,
  st_tickmarkstype,
} from '../../base/codes/binary/chartBinary.ts';
import { c_oKweTickMark, c_oKweChartLegendShowSettings as LegendPlace } from '../../base/codes/charts.ts';
import { closeItem, items } from '../../base/memory/itemFraming.ts';
import { CChart } from '../model/CChart.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { CPlotArea } from '../model/CPlotArea.ts';
import { CNumericPoint, CNumLit, CStrCache, CStringPoint } from '../model/data.ts';
import { CChartData, CData, CFormula, CNumericDimension, CStringDimension, CTextData } from '../model/extendedData.ts';
import {
  CAxis,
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
} from '../model/extendedSeries.ts';
import { CChartText, CLegend, CTitle } from '../model/texts.ts';
import { lines, numFmt, spPr, txPr } from './formatItems.ts';
import {
  bareByte,
  bareDouble,
  bareFlag,
  bareLong,
  bareOneOf,
  type ChartList,
  each,
  field,
  type ItemField,
  type ItemForm,
  letters,
  listOf,
  numeral,
  writeItem,
} from './ItemForm.ts';
import { spaceLooks, spaceStyles, workbookItems } from './spaceItems.ts';

// The charts of newer programs: waterfalls, funnels, trees, boxes. Their data stand beside the chart.

const T = c_oserct;

// Data

export const formula = listOf(() => new CFormula(), T.chartexformula, {
  CONTENT: field('content', letters),
  dir: bareOneOf(st_formuladirection),
});

/**
 * The number is stored as text and parsed leniently: "1.5" gives 1.5, and a text that is no number
 * gives 0.
 */
const numericValue = listOf(() => new CNumericPoint(), T.chartexpoint, { idx: bareLong, VALUE: field('val', numeral) });
const stringValue = listOf(() => new CStringPoint(), T.chartexpoint, { idx: bareLong, VALUE: field('val', letters) });
/**
 * Points are added without a check for a missing value, unlike in the numeric caches of ordinary
 * charts.
 */
export const numericLevel = listOf(() => new CNumLit(), T.chartexlevel, {
  name: letters,
  ptCount: bareLong,
  pt: each(
    ({ pts }) => pts,
    numericValue,
    (into, point) => into.addPt(point),
  ),
  formatCode: letters,
});
export const stringLevel = listOf(() => new CStrCache(), T.chartexlevel, {
  name: letters,
  ptCount: bareLong,
  pt: each(
    ({ pts }) => pts,
    stringValue,
    (into, point) => into.addPt(point),
  ),
});

/**
 * A type number that the table lacks becomes colorVal, on reading and on writing alike. An item
 * with no bytes leaves the field as the constructor set it.
 */
export const numericDimension = listOf(() => new CNumericDimension(), T.chartexdimension, {
  type: bareOneOf(st_numericdimensiontype, st_numericdimensiontype.colorVal),
  f: formula,
  nf: letters,
  NUMERICLEVEL: each(
    ({ levelData }) => levelData,
    numericLevel,
    (into, level) => into.addLevelData(level),
  ),
});
export const stringDimension = listOf(() => new CStringDimension(), T.chartexdimension, {
  type: bareOneOf(st_stringdimensiontype, st_stringdimensiontype.cat),
  f: formula,
  nf: letters,
  STRINGLEVEL: each(
    ({ levelData }) => levelData,
    stringLevel,
    (into, level) => into.addLevelData(level),
  ),
});

/** Both kinds of dimensions stand in one list: the first of their items writes it. */
const { numDim, strDim } = T.chartexdatablock;
export const data = listOf(() => new CData(), T.chartexdatablock, {
  id: bareLong,
  numDim: {
    // A list's read returns an object even for an empty item, so no check for null is needed.
    take: (input, length, into) => into.addDimension(numericDimension.read(input, length)),
    give(writer, _item, { dimension }) {
      // The item number passed in is ignored, because each dimension picks its own. That keeps the
      // order of the model: text, number, text is written as strDim, numDim, strDim. The strDim
      // entry below must stay silent, or the dimensions would be written twice.
      for (const one of dimension)
        if (one instanceof CNumericDimension) writeItem(writer, numDim, numericDimension, one);
        else writeItem(writer, strDim, stringDimension, one as CStringDimension);
    },
  },
  strDim: { take: (input, length, into) => into.addDimension(stringDimension.read(input, length)), give() {} },
});
export const chartData = listOf(() => new CChartData(), T.chartexdata, {
  data: each(
    (from) => from.data,
    data,
    (into, block) => into.addData(block),
  ),
});

// Texts

const textData = listOf(() => new CTextData(), T.chartextextdata, { f: formula, v: letters });
const textOfChart = listOf(() => new CChartText(), T.chartextext, { rich: txPr, txData: textData });
/**
 * Use this form, not textOfChart, wherever a text belongs to a chart: the list alone creates a
 * text that has not been told its chart.
 */
const text: ItemForm<CChartText> = {
  read(input, length) {
    const value = textOfChart.read(input, length);
    value.setChart(input.chart);
    return value;
  },
  write: (writer, value) => textOfChart.write(writer, value),
};

/**
 * There is no fallback here. An unknown number read from the stream leaves the field alone, and an
 * unknown value in the model writes an item without content, which reads back as nothing.
 */
const align = bareOneOf(st_posalign);
export const chartExTitle = listOf(() => new CTitle(), T.chartextitle, {
  tx: text,
  txPr,
  spPr,
  pos: bareOneOf(st_sidepos),
  align,
  overlay: bareFlag,
});

const side = bareByte;
/**
 * Seven places share four sides, and a search takes the first match, so the plain places must
 * stand before topRight and the overlays. A legend at topRight is written as side r and comes back
 * as right.
 */
const sides: readonly (readonly [place: number, side: number])[] = [
  [LegendPlace.bottom, st_sidepos.b],
  [LegendPlace.right, st_sidepos.r],
  [LegendPlace.left, st_sidepos.l],
  [LegendPlace.top, st_sidepos.t],
  [LegendPlace.topRight, st_sidepos.r],
  [LegendPlace.leftOverlay, st_sidepos.l],
  [LegendPlace.rightOverlay, st_sidepos.r],
];
/**
 * The legend uses the item numbers of the title, so its members must have names from that table.
 */
export const chartExLegend = listOf(() => new CLegend(), T.chartextitle, {
  txPr,
  spPr,
  pos: field('legendPos', {
    read(input, length) {
      const stored = side.read(input, length);
      // An empty item or an unknown side matches no pair and gives top, so this form never returns
      // null.
      return sides.find(([, one]) => one === stored)?.[0] ?? LegendPlace.top;
    },
    write: (writer, value) => side.write(writer, sides.find(([one]) => one === value)?.[1] ?? st_sidepos.t),
  }),
  align,
  overlay: bareFlag,
});

// Series

/** Two items for a field: one that leaves the number to the chart, and one with a number. */
function limits<T extends object, Name extends keyof T & string>(
  name: Name,
): readonly [automatic: ItemField<T>, exact: ItemField<T>] {
  // The field has three states: 'auto', a number, or null for not given. The casts here are
  // unchecked, so the named field must really be a Limit.
  const limitOf = (from: T): Limit | null => from[name] as Limit | null;
  // The item's presence is the whole message, so its content is not looked at. The empty write is
  // never reached, because just the take of this field is used below.
  const set = field<T, Name>(name, { read: () => 'auto' as NonNullable<T[Name]>, write() {} });
  const exact = field<T, Name>(name, bareDouble as unknown as ItemForm<NonNullable<T[Name]>>);
  return [
    {
      take: set.take,
      give(writer, item, from) {
        // The byte 0 is filler that reading ignores.
        if (limitOf(from) === 'auto') writeItem(writer, item, bareByte, 0);
      },
    },
    {
      take: exact.take,
      give(writer, item, from) {
        // The test is by type, so 0 counts as an exact limit. An underflow of 0 writes UNDERVAL
        // alone, 'auto' writes UNDERAUTO alone, and null writes neither.
        if (typeof limitOf(from) === 'number') exact.give(writer, item, from);
      },
    },
  ];
}

/**
 * The automatic field comes first in the pair. Swapping the names would tie each field to the item
 * number of the other.
 */
const [UNDERAUTO, UNDERVAL] = limits<CBinning, 'underflow'>('underflow');
const [OVERAUTO, OVERVAL] = limits<CBinning, 'overflow'>('overflow');
export const binning = listOf(() => new CBinning(), T.chartexbinning, {
  binSize: bareDouble,
  binCount: bareLong,
  intervalClosed: bareOneOf(st_intervalclosed),
  UNDERAUTO,
  UNDERVAL,
  OVERAUTO,
  OVERVAL,
});

const visibility = listOf(() => new CSeriesElementVisibilities(), T.chartexvisibilities, {
  connectorLines: bareFlag,
  meanLine: bareFlag,
  meanMarker: bareFlag,
  nonoutliers: bareFlag,
  outliers: bareFlag,
});
/**
 * Indexes arrive one item at a time, and each passes through the setter as a new array: items 2
 * and 5 take the field from [] to [2] to [2, 5]. Repeats are not filtered out.
 */
const subtotals = listOf(() => new CSubtotals(), T.chartexsubtotals, {
  idx: each(
    ({ idx }) => idx,
    bareLong,
    (into, index) => into.setIdx([...into.idx, index]),
  ),
});
/**
 * Both label layouts fall back to a default for an unknown number, while the quartile method has
 * none and stays as the constructor left it.
 */
export const layoutPr = listOf(() => new CSeriesLayoutProperties(), T.chartexlayoutpr, {
  parentLabelLayout: bareOneOf(st_parentlabellayout, st_parentlabellayout.overlapping),
  regionLabelLayout: bareOneOf(st_regionlabellayout, st_regionlabellayout.showAll),
  visibility,
  aggregation: bareFlag,
  binning,
  statistics: listOf(() => new CStatistics(), T.chartexstatistics, { quartileMethod: bareOneOf(st_quartilemethod) }),
  subtotals,
});

/**
 * Shared by single labels and by the labels of a whole series. Both lists use the same number
 * table, so a member added here must have a name in it and a field in both model classes.
 */
const labelItems = {
  pos: bareOneOf(st_datalabelpos, st_datalabelpos.t),
  numFmt,
  txPr,
  spPr,
  visibility: listOf(() => new CDataLabelVisibilities(), T.chartexlabelvisibilities, {
    seriesName: bareFlag,
    categoryName: bareFlag,
    value: bareFlag,
  }),
  separator: letters,
};
const dataLabel = listOf(() => new CDataLabel(), T.chartexlabels, { idx: bareLong, ...labelItems });
const dataLabelHidden = listOf(() => new CDataLabelHidden(), T.chartexlabels, { idx: bareLong });
/**
 * The shared settings are written first, then the labels that differ, then the hidden ones, which
 * carry nothing but an index.
 */
export const dataLabels = listOf(() => new CDataLabels(), T.chartexlabels, {
  ...labelItems,
  dataLabel: each(
    (labels) => labels.dataLabel,
    dataLabel,
    (into, label) => into.addDataLabel(label),
  ),
  dataLabelHidden: each(
    (labels) => labels.dataLabelHidden,
    dataLabelHidden,
    (into, label) => into.addDataLabelHidden(label),
  ),
});

const dataPoint = listOf(() => new CDataPoint(), T.chartexdatapoint, { idx: bareLong, spPr });
/**
 * An unknown layout number reads as a waterfall. The data block and the axes are named by plain
 * numbers, and nothing is looked up while the series is read.
 */
export const series = listOf(() => new CSeries(), T.chartexseries, {
  layoutId: bareOneOf(st_serieslayout, st_serieslayout.waterfall),
  hidden: bareFlag,
  ownerIdx: bareLong,
  uniqueId: letters,
  formatIdx: bareLong,
  tx: field('text', text),
  spPr,
  dataPt: each(
    ({ dataPt }) => dataPt,
    dataPoint,
    (into, point) => into.addDataPt(point),
  ),
  dataLabels,
  dataId: bareLong,
  layoutPr,
  axisId: each(
    ({ axisId }) => axisId,
    bareLong,
    (into, id) => into.addAxisId(id),
  ),
});

// Axes

const [MAXAUTO, MAXVAL] = limits<CValueAxisScaling, 'max'>('max');
const [MINAUTO, MINVAL] = limits<CValueAxisScaling, 'min'>('min');
const [MAJUNITAUTO, MAJUNITVAL] = limits<CValueAxisScaling, 'majorUnit'>('majorUnit');
const [MINUNITAUTO, MINUNITVAL] = limits<CValueAxisScaling, 'minorUnit'>('minorUnit');
/**
 * Every limit has a pair of items, of which at most one is written. With max 'auto' and min 0, the
 * output has MAXAUTO with its filler byte and MINVAL with the double 0.
 */
export const valueScaling = listOf(() => new CValueAxisScaling(), T.chartexvalscaling, {
  MAXAUTO,
  MAXVAL,
  MINAUTO,
  MINVAL,
  MAJUNITAUTO,
  MAJUNITVAL,
  MINUNITAUTO,
  MINUNITVAL,
});
const [GAPAUTO, GAPVAL] = limits<CCategoryAxisScaling, 'gapWidth'>('gapWidth');
const categoryScaling = listOf(() => new CCategoryAxisScaling(), T.chartexcatscaling, { GAPAUTO, GAPVAL });

const unitsLabel = listOf(() => new CAxisUnitsLabel(), T.dispunitslbl, { tx: text, spPr, txPr });
const units = listOf(() => new CAxisUnits(), T.chartexunits, {
  unitsLabel,
  unit: bareOneOf(st_axisunit, st_axisunit.percentage),
});

/** Marks have the numbers of other charts in the model. */
const marks: readonly (readonly [mark: number, stored: number])[] = [
  [c_oKweTickMark.TICK_MARK_IN, st_tickmarkstype.in],
  [c_oKweTickMark.TICK_MARK_OUT, st_tickmarkstype.out],
  [c_oKweTickMark.TICK_MARK_CROSS, st_tickmarkstype.cross],
];
/**
 * The absence of a mark has no stored number, so it is written as no item at all. An axis read
 * without the item keeps the value that its constructor gave.
 */
function tickMarks(name: 'majorTickMark' | 'minorTickMark'): ItemField<CAxis> {
  const form: ItemForm<number> = {
    read(input, length) {
      const stored = bareByte.read(input, length);
      // A stored number outside the table is taken as no mark, not as an error.
      return marks.find(([, one]) => one === stored)?.[0] ?? c_oKweTickMark.TICK_MARK_NONE;
    },
    // The assertion holds because give below calls this form only for marks found in the table.
    // Writing through the form directly with another mark would throw.
    write: (writer, mark) => bareByte.write(writer, marks.find(([one]) => one === mark)![1]),
  };
  return {
    take: field<CAxis, typeof name>(name, form).take,
    give(writer, item, axis) {
      if (marks.some(([mark]) => mark === axis[name])) writeItem(writer, item, form, axis[name]);
    },
  };
}

export const axis = listOf(() => new CAxis(), T.chartexaxis, {
  id: field('axId', bareLong),
  hidden: field('bDelete', bareFlag),
  catScaling: categoryScaling,
  valScaling: valueScaling,
  title: chartExTitle,
  units,
  majorGridlines: lines,
  minorGridlines: lines,
  majorTickMarks: tickMarks('majorTickMark'),
  minorTickMarks: tickMarks('minorTickMark'),
  tickLabels: {
    // Presence alone turns the labels on. False cannot be stored, so an axis without the item
    // keeps its initial setting.
    take: (_input, _length, into) => into.setTickLabels(true),
    give(writer, item, { tickLabels }) {
      // Opened and closed at once, the item has a number and a length but no content.
      if (tickLabels) closeItem(writer, items.open(writer, item));
    },
  },
  numFmt,
  spPr,
  txPr,
});

// The chart

const plotSurface = listOf(() => new CPlotSurface(), T.chartlines, { spPr });
export const plotAreaRegion = listOf(() => new CPlotAreaRegion(), T.chartexregion, {
  plotSurface,
  series: each(
    (region) => region.series,
    series,
    (into, one) => into.addSeries(one),
  ),
});
/**
 * The cast is unchecked: a plot area given to this list must hold extended axes, since each one is
 * written with the axis list above.
 */
const plainArea = listOf(() => new CPlotArea(), T.chartexplotarea, {
  plotAreaRegion,
  axis: each(
    ({ axId }) => axId as CAxis[],
    axis,
    (into, one) => into.addAxis(one),
  ),
  spPr,
});
export const chartExPlotArea: ItemForm<CPlotArea> = {
  read(input, length) {
    const area = plainArea.read(input, length);
    // This has to wait for the whole list. The region with its series is written before the axes,
    // so while the series are read the axes are not yet in the area.
    area.initializeChartAxes();
    return area;
  },
  write: (writer, area) => plainArea.write(writer, area),
};
export const chartEx: ChartList<CChart> = listOf(() => new CChart(), T.chartexchart, {
  plotArea: chartExPlotArea,
  title: chartExTitle,
  legend: chartExLegend,
});

/**
 * The frame of a chart fills a space that it made itself, through readInto, so the factory here
 * serves a plain read. The spread groups keep their places in the output: workbook items come
 * first and styles last, with the data written before the chart that refers to them.
 */
export const chartExSpace = listOf(() => new CChartSpace(), T.chartexspace, {
  ...workbookItems,
  chartData,
  chart: chartEx,
  spPr: spaceLooks,
  txPr,
  ...spaceStyles,
});
