/*
 * Walks down a chart and gives its parts the fills, lines and texts that a chart's style holds for
 * them. Control goes from `applyChartStyle` to the styler registered for the object type, which
 * has entries applied by `applyStyleEntry` and hands the same look on to the parts below by
 * `pass`. Colours come from a palette that is asked for a number of colours and then read by the
 * index of a series or a point. The stylers are registered while the module loads, so a kind of
 * part without one is left as it is. Settings are replaced before the children are read, so that
 * new children are styled too.
 */
import {
  historyitem_type_AreaChart,
  historyitem_type_AreaSeries,
  historyitem_type_BarChart,
  historyitem_type_BarSeries,
  historyitem_type_BubbleChart,
  historyitem_type_BubbleSeries,
  historyitem_type_CatAx,
  historyitem_type_Chart,
  historyitem_type_ChartWall,
  historyitem_type_DateAx,
  historyitem_type_DLbl,
  historyitem_type_DLbls,
  historyitem_type_DoughnutChart,
  historyitem_type_DPt,
  historyitem_type_DTable,
  historyitem_type_ErrBars,
  historyitem_type_Legend,
  historyitem_type_LineChart,
  historyitem_type_LineSeries,
  historyitem_type_Marker,
  historyitem_type_OfPieChart,
  historyitem_type_PieChart,
  historyitem_type_PieSeries,
  historyitem_type_PlotArea,
  historyitem_type_RadarChart,
  historyitem_type_RadarSeries,
  historyitem_type_ScatterChart,
  historyitem_type_ScatterSer,
  historyitem_type_SerAx,
  historyitem_type_StockChart,
  historyitem_type_SurfaceChart,
  historyitem_type_SurfaceSeries,
  historyitem_type_Title,
  historyitem_type_TrendLine,
  historyitem_type_ValAx,
} from '../../base/codes/objectTypes.ts';
import { methodsOf } from '../../base/methods.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import { CStyleColor } from '../../format/colors/colorKinds.ts';
import { CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { FontRef, StyleRef } from '../../format/theme/StyleRef.ts';
import { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { CAxisBase } from './axes.ts';
import type { CAdditionalStyleData } from './CAdditionalStyleData.ts';
import type { CBaseChartObject } from './CBaseChartObject.ts';
import type { CChart } from './CChart.ts';
import type { CChartColors } from './CChartColors.ts';
import type { CChartStyle, CStyleEntry } from './CChartStyle.ts';
import type { CPlotArea } from './CPlotArea.ts';
import type { CDPt, CMarker, CTrendLine } from './formats.ts';
import type { CSeriesBase } from './series.ts';
import { CreateTextBodyFromString } from './textBodies.ts';
import type { CChartText, CDLbls, CTitle } from './texts.ts';
import type { CBarChart, CChartBase, CStockChart } from './typedCharts.ts';

/** The colour that a reference stands for: its own, or that of the series or the point. */
function colorOf(reference: StyleRef | FontRef | null, colors: readonly CUniColor[], index: number): CUniColor | null {
  // A reference without a colour gives null, and callers then choose a fallback. A colour that is
  // no style colour is returned itself, not as a copy.
  const own = reference?.Color;
  if (!own?.color) return null;
  if (!(own.color instanceof CStyleColor)) return own;
  const { bAuto, val } = own.color;
  // An automatic colour, or one without a number, takes the index of the caller; a number picks
  // from the palette by itself. With val 2 the third colour is taken, whatever the index; a number
  // past the end gives null. The copy keeps the palette unchanged when modifiers are added below.
  const chosen = colors[bAuto || val === undefined ? index : val]?.createDuplicate() ?? null;
  // The modifiers of the reference come after those that the palette colour already has.
  if (chosen && own.Mods?.Mods.length) {
    chosen.Mods ??= new CColorModifiers();
    chosen.Mods.Mods.push(...own.Mods.createDuplicate().Mods);
  }
  return chosen;
}

/**
 * What is handed down unchanged from part to part. `isReset` has three states: true replaces looks
 * and takes the additional settings, null replaces looks but leaves those settings out, and false
 * only fills in looks that are missing.
 */
interface Look {
  readonly style: CChartStyle;
  readonly colors: CChartColors;
  readonly additional: CAdditionalStyleData | null;
  readonly isReset: boolean | null;
}

/**
 * The fields that a part may have, seen without knowing its class. Whether a setter exists decides
 * what `applyStyleEntry` does with the part.
 */
interface Formatted {
  spPr?: CSpPr | null;
  txPr?: CTextBody | null;
  tx?: CChartText | null;
  setSpPr?(looks: CSpPr): void;
  setTxPr?(body: CTextBody): void;
}

/** What parts take from a chart's style, and how they pass it on. */
export const chartStyling = methodsOf<CBaseChartObject>()({
  /** The fill and the line of an entry, in the colour of a series or a point. */
  getSpPrFormStyleEntry(entry: CStyleEntry, colors: readonly CUniColor[], index: number): CSpPr {
    // The entry's own fill and line win over those that its references pick from the theme. They
    // are duplicated, because one entry serves many parts and the colour is put into the copy.
    const theme = this.getTheme();
    const { fillRef, lnRef, spPr: own, lineWidthScale } = entry;
    // The fill falls back to the palette colour at the index. The line has no such fallback:
    // without a colour in its reference it gets null.
    const color = colorOf(fillRef, colors, index) ?? colors[index] ?? null;
    const fill = own?.Fill?.createDuplicate() ?? theme?.getFillStyle(fillRef?.idx ?? 0, color) ?? null;
    if (own?.Fill) fill?.checkPhColor(color);
    const lineColor = colorOf(lnRef, colors, index);
    const line = own?.ln?.createDuplicate() ?? theme?.getLnStyle(lnRef?.idx ?? 0, lineColor) ?? null;
    if (own?.ln) line?.Fill?.checkPhColor(lineColor);
    // The scale multiplies the width that was found: a width of 9525 with a scale of 3 becomes
    // 28575. Without both numbers the width stays.
    if (line && isRealNumber(line.w) && isRealNumber(lineWidthScale)) line.w *= lineWidthScale;
    const looks = new CSpPr();
    looks.setFill(fill);
    looks.setLn(line);
    return looks;
  },

  /** The text body of the part, with the formatting of an entry. */
  getTxPrFormStyleEntry(entry: CStyleEntry, colors: readonly CUniColor[], index: number): CTextBody {
    // Builds the text properties in layers: the font reference first, then the entry's run
    // properties merged over it, so that the latter win.
    const { fontRef, defRPr, bodyPr } = entry;
    const textPr = new CTextPr();
    textPr.RFonts.SetFontStyle(fontRef?.idx ?? 0);
    const color = colorOf(fontRef, colors, index);
    if (color) textPr.Unifill = CreateUniFillByUniColor(color);
    if (defRPr) {
      textPr.Merge(defRPr);
      // This has to follow the merge, since the fill that came with the run properties may need
      // the colour as well.
      textPr.Unifill?.checkPhColor(color);
    }
    const paraPr = new CParaPr();
    paraPr.DefaultRunPr = textPr;
    // A body that the part already has is changed in place and returned; only a part without one
    // gets a new, empty body.
    const body = (this as Formatted).txPr ?? CreateTextBodyFromString('', null, this);
    if (bodyPr) body.setBodyPr(bodyPr.createDuplicate());
    body.content.GetFirstParagraph()?.SetParagraphPr(paraPr);
    return body;
  },

  /** Gives the part the formatting of an entry. Without a reset it keeps the fill and the line that it has. */
  applyStyleEntry(
    entry: CStyleEntry | null,
    colors: readonly CUniColor[],
    index: number,
    isReset: boolean | null = true,
  ): void {
    const part = this as Formatted;
    // A style may lack an entry for this part: then nothing changes, even with a reset.
    if (!entry) return;
    if (part.setSpPr) {
      const looks = this.getSpPrFormStyleEntry(entry, colors, index);
      const { spPr } = part;
      if (!spPr) part.setSpPr(looks);
      else {
        // Fill and line are judged apart. Without a reset, a part that has a fill but no line
        // keeps its fill and gets the line of the style. Null counts as a reset here.
        if (isReset !== false || !spPr.Fill) spPr.setFill(looks.Fill);
        if (isReset !== false || !spPr.ln) spPr.setLn(looks.ln);
      }
    }
    if (!part.setTxPr) return;
    // The body must be set before its first paragraph is read below, because the written text
    // copies its run properties from there.
    part.setTxPr(this.getTxPrFormStyleEntry(entry, colors, index));
    // Of a text that was written, other programs read nothing but its own formatting.
    const look = part.txPr?.content.GetFirstParagraph()?.Pr.DefaultRunPr;
    for (const paragraph of part.tx?.rich?.content.GetAllParagraphs({ All: true }) ?? []) {
      paragraph.Clear_TextFormatting();
      const paraPr = paragraph.Pr.Copy();
      // Every paragraph gets a copy of its own, so that a later change to one doesn't reach the
      // others.
      paraPr.DefaultRunPr = look?.Copy();
      paragraph.SetParagraphPr(paraPr);
    }
  },

  /** Gives the part, and all within it, the formatting of a chart's style. */
  applyChartStyle(
    style: CChartStyle,
    colors: CChartColors,
    additional: CAdditionalStyleData | null = null,
    isReset: boolean | null = true,
  ): void {
    // A part without a parent is skipped: several stylers read the parent to tell which entry
    // fits.
    if (this.parent) stylers.get(this.getObjectType())?.(this, { style, colors, additional, isReset });
  },
});

type Styler<Part> = (part: Part, look: Look) => void;
/**
 * Keyed by object type. A second registration for the same type would replace the first.
 */
const stylers = new Map<number, Styler<CBaseChartObject>>();
/**
 * The cast drops the class of the part, so the compiler can't check that the types listed belong
 * to `Part`: whoever registers a styler has to see to it.
 */
function styled<Part extends CBaseChartObject>(types: readonly number[], style: Styler<Part>): void {
  for (const type of types) stylers.set(type, style as unknown as Styler<CBaseChartObject>);
}

/**
 * Sends parts back through `applyChartStyle`, so that each finds its own styler. Null stands for a
 * part that the chart doesn't have.
 */
const pass = (parts: readonly (CBaseChartObject | null)[], { style, colors, additional, isReset }: Look): void => {
  for (const part of parts) part?.applyChartStyle(style, colors, additional, isReset);
};
/**
 * For parts that belong to no series: they take the first colour of a palette of one.
 */
const plain = (part: CBaseChartObject, entry: CStyleEntry | null, { colors, isReset }: Look): void =>
  part.applyStyleEntry(entry, colors.generateColors(1), 0, isReset);

// The chart

styled<CChart>([historyitem_type_Chart], (chart, look) => {
  const { additional, isReset } = look;
  // Both conditions are needed: without additional data there is nothing to put in place of the
  // view and the legend. If the data is there but has no legend, the legend is set to undefined.
  if (isReset && additional) {
    chart.setView3D(additional.view3D?.createDuplicate());
    chart.setLegend(additional.legend?.createDuplicate());
  }
  // Read only after the setters above, so that the legend styled is the new one.
  const { backWall, floor, legend, plotArea, sideWall, title } = chart;
  pass([backWall, floor, legend, plotArea, sideWall, title], look);
});
// Walls and the floor share one object type; only being the very object that the chart holds as
// its floor tells them apart.
styled<CBaseChartObject>([historyitem_type_ChartWall], (wall, look) =>
  plain(wall, (wall.parent as CChart).floor === (wall as object) ? look.style.floor : look.style.wall, look),
);
styled<CBaseChartObject>([historyitem_type_Legend], (legend, look) => plain(legend, look.style.legend, look));
styled<CBaseChartObject>([historyitem_type_DTable], (table, look) => plain(table, look.style.dataTable, look));
styled<CPlotArea>([historyitem_type_PlotArea], (area, look) => {
  const { plotArea, plotArea3D } = look.style;
  // A chart with a 3D view takes the entry for three dimensions.
  plain(area, (area.parent as CChart).getView3d?.() ? plotArea3D : plotArea, look);
  pass([...area.charts, area.dTable, ...area.axId], look);
});

/**
 * Joins the fields of several kinds of chart as optional ones, so that one function can serve them
 * all: a chart that lacks a field is passed over.
 */
type Joined = CChartBase &
  Partial<Pick<CStockChart, 'hiLowLines' | 'dropLines' | 'upDownBars'>> &
  Partial<Pick<CStockChart, 'setHiLowLines' | 'setDropLines'>> &
  Partial<Pick<CBarChart, 'serLines' | 'setSerLines'>>;

/**
 * Bar charts aren't among these, because they have a styler of their own that ends in the same
 * `styleChart`.
 */
const typedCharts = [
  historyitem_type_AreaChart,
  historyitem_type_BubbleChart,
  historyitem_type_DoughnutChart,
  historyitem_type_LineChart,
  historyitem_type_OfPieChart,
  historyitem_type_PieChart,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_StockChart,
  historyitem_type_SurfaceChart,
];
/** The lines and the bars that join the series of a chart. Without a reset, those that look somehow stay so. */
function styleJoints(chart: Joined, { style, colors, isReset }: Look): void {
  // Gives null where nothing is to be set: the chart has no such joint, the style has no entry, or
  // without a reset the joint already has a line or a fill. So a style doesn't add joints to a
  // chart.
  const looksOf = (entry: CStyleEntry | null, own: CSpPr | null | undefined): CSpPr | null =>
    own && entry && (isReset !== false || !(own.ln || own.Fill))
      ? chart.getSpPrFormStyleEntry(entry, colors.generateColors(1), 0)
      : null;
  const [high, drop, series] = [
    looksOf(style.hiLoLine, chart.hiLowLines),
    looksOf(style.dropLine, chart.dropLines),
    looksOf(style.seriesLine, chart.serLines),
  ];
  if (high) chart.setHiLowLines?.(high);
  if (drop) chart.setDropLines?.(drop);
  if (series) chart.setSerLines?.(series);
  const { upDownBars: bars } = chart;
  const [up, down] = [looksOf(style.upBar, bars?.upBars), looksOf(style.downBar, bars?.downBars)];
  // The bars can't be null here: looks are made only for up or down bars that were found on them.
  if (up) bars!.setUpBars(up);
  if (down) bars!.setDownBars(down);
}

const styleChart: Styler<CChartBase> = (chart, look) => {
  // Labels are exchanged before `pass` reads them, so the new ones get the formatting of the
  // style.
  if (look.isReset && look.additional) chart.setDLbls(look.additional.dLbls?.createDuplicate());
  styleJoints(chart, look);
  pass([...chart.series, chart.dLbls], look);
};
styled<CChartBase>(typedCharts, styleChart);
styled<CBarChart>([historyitem_type_BarChart], (chart, look) => {
  const { gapWidth = null, overlap = null, gapDepth = null } = look.additional ?? {};
  // A combination can have bars of any kind: its presets say nothing of them.
  if (look.isReset && gapWidth !== null) {
    // The gap width decides for all three: when it is given, an overlap or a depth that is missing
    // is set to null rather than kept.
    chart.setGapWidth(gapWidth);
    chart.setOverlap(overlap);
    chart.setGapDepth(gapDepth);
  }
  styleChart(chart, look);
});

// Series

/** The same colours, made once for all points of a series: there may be thousands. */
function keptColors(colors: CChartColors): CChartColors {
  // Keyed by the number of colours asked for. Callers get the same array again, so it must not be
  // changed.
  const made = new Map<number, CUniColor[]>();
  const generateColors = (count: number): CUniColor[] => {
    const known = made.get(count) ?? colors.generateColors(count);
    made.set(count, known);
    return known;
  };
  // The new object inherits the rest from the real colours and covers only `generateColors`; the
  // original stays untouched.
  return Object.assign(Object.create(colors) as CChartColors, { generateColors });
}

/**
 * The highest index, not the number of series, since indices can have gaps. Without a plot area or
 * series it is 0.
 */
const maxIndex = (part: CBaseChartObject): number =>
  Math.max(0, ...(part.getPlotArea()?.getAllSeries() ?? []).map(({ idx }) => idx ?? 0));

/** The colours among which a series or a point has its own, and which one it is. */
function colorsOf(series: CSeriesBase, point: CDPt | null, { colors }: Look): [colors: CUniColor[], index: number] {
  // Where colours vary, a point picks by its own index from as many colours as the series has
  // values.
  if (point && series.isVaryColors()) return [colors.generateColors(series.getValuesCount()), point.idx ?? 0];
  // Otherwise a point shares the colour of its series. With series 0, 1 and 4 the highest index is
  // 4, so 6 colours are made and the last series takes the fifth.
  return [colors.generateColors(maxIndex(series) + 2), series.idx ?? 0];
}

styled<CSeriesBase>(
  [
    historyitem_type_AreaSeries,
    historyitem_type_BarSeries,
    historyitem_type_BubbleSeries,
    historyitem_type_LineSeries,
    historyitem_type_PieSeries,
    historyitem_type_RadarSeries,
    historyitem_type_ScatterSer,
    historyitem_type_SurfaceSeries,
  ],
  (series, look) => {
    // Taken before the entry is applied, which may set a fill. Only without a reset is there an
    // old fill to return to; otherwise it is null.
    const own = look.isReset === false ? (series.spPr?.Fill ?? null) : null;
    series.applyStyleEntry(look.style.getDataEntry(series), ...colorsOf(series, null, look), look.isReset);
    if (series.isVaryColors()) {
      // Points that come later have colours of their own, too.
      series.spPr?.setFill(own);
      // Has to come before `dPt` is read below, or the added points would miss the style.
      series.addMissingPoints();
    }
    const { marker } = series as { marker?: CMarker | null };
    const { dPt, dLbls, errBars, trendlines } = series;
    const colors = keptColors(look.colors);
    pass([marker ?? null, ...dPt, dLbls, ...errBars, ...trendlines], { ...look, colors });
  },
);
/** Gives a series, not what belongs to it, the fill and the line of a style where it has none. */
export function fillLooks(series: CSeriesBase, style: CChartStyle, colors: CChartColors): void {
  // Calls `applyStyleEntry` directly and not the styler, so points, markers and labels aren't
  // reached.
  const look: Look = { style, colors, additional: null, isReset: false };
  series.applyStyleEntry(style.getDataEntry(series), ...colorsOf(series, null, look), false);
}
styled<CDPt>([historyitem_type_DPt], (point, look) => {
  const series = point.parent as CSeriesBase;
  // A point has no entry of its own: it takes that of its series, but with its own colour where
  // colours vary.
  point.applyStyleEntry(look.style.getDataEntry(series), ...colorsOf(series, point, look), look.isReset);
  pass([point.marker], look);
});
styled<CMarker>([historyitem_type_Marker], (marker, look) => {
  const owner = marker.parent as CBaseChartObject;
  // A marker belongs to a point or straight to a series; from a point it is one step further up to
  // the series, which has the entry and the indices.
  const point = owner.getObjectType() === historyitem_type_DPt ? (owner as CDPt) : null;
  const series = (point ? point.parent : owner) as CSeriesBase | null;
  if (!series) return;
  if ('dPt' in series)
    marker.applyStyleEntry(look.style.dataPointMarker, ...colorsOf(series, point, look), look.isReset);
  // Symbol and size come from the style's marker layout, apart from the entry. What isn't a number
  // there leaves the marker's own value.
  const { symbol, size } = look.style.markerLayout ?? {};
  if (isRealNumber(symbol)) marker.setSymbol(symbol);
  if (isRealNumber(size)) marker.setSize(size);
});
styled<CDLbls>([historyitem_type_DLbls], (labels, look) => {
  plain(labels, look.style.dataLabel, look);
  pass(labels.dLbl, look);
});
styled<CBaseChartObject>([historyitem_type_DLbl], (label, look) => {
  // Labels of trendlines and of data share one object type, so the parent decides which entry
  // applies.
  const isOfTrendline = (label.parent as CBaseChartObject).getObjectType() === historyitem_type_TrendLine;
  plain(label, isOfTrendline ? look.style.trendlineLabel : look.style.dataLabel, look);
});
styled<CBaseChartObject>([historyitem_type_ErrBars], (bars, look) => plain(bars, look.style.errorBar, look));
styled<CTrendLine>([historyitem_type_TrendLine], (line, look) => {
  // A trendline takes the colour of the series it belongs to.
  line.applyStyleEntry(look.style.trendline, ...colorsOf(line.parent as CSeriesBase, null, look), look.isReset);
  pass([line.trendlineLbl], look);
});

// Axes and titles

/** The gallery says how the first pair of axes stands: a second one has places of its own. */
const isOfGallery = (axis: CAxisBase, { isReset }: Look): boolean =>
  isReset === true &&
  !axis.getPlotArea()?.charts.some((chart) => chart.axId.includes(axis) && chart.isSecondaryAxis() === true);

/**
 * What all kinds of axes have in common. Gridlines are styled only where the axis has them, so a
 * style doesn't switch them on.
 */
function styleAxis(axis: CAxisBase, look: Look): void {
  const { style, colors } = look;
  const one = colors.generateColors(1);
  const { gridlineMajor, gridlineMinor } = style;
  if (axis.majorGridlines && gridlineMajor) axis.setMajorGridlines(axis.getSpPrFormStyleEntry(gridlineMajor, one, 0));
  if (axis.minorGridlines && gridlineMinor) axis.setMinorGridlines(axis.getSpPrFormStyleEntry(gridlineMinor, one, 0));
  pass([axis.title], look);
}
styled<CAxisBase>([historyitem_type_CatAx, historyitem_type_DateAx], (axis, look) => {
  // The settings come first, so that the looks are given to the axis as they leave it.
  if (isOfGallery(axis, look)) axis.applyAdditionalSettings(look.additional?.catAx);
  plain(axis, look.style.categoryAxis, look);
  styleAxis(axis, look);
});
styled<CAxisBase>([historyitem_type_ValAx], (axis, look) => {
  if (isOfGallery(axis, look)) axis.applyAdditionalSettings(look.additional?.valAx);
  plain(axis, look.style.valueAxis, look);
  styleAxis(axis, look);
});
styled<CAxisBase>([historyitem_type_SerAx], (axis, look) => {
  // The additional data is not consulted for a series axis: it gets looks only.
  plain(axis, look.style.seriesAxis, look);
  styleAxis(axis, look);
});

const axisTypes = [historyitem_type_ValAx, historyitem_type_CatAx, historyitem_type_DateAx, historyitem_type_SerAx];
styled<CTitle>([historyitem_type_Title], (title, look) => {
  // Titles of charts and of axes share one type as well. A title under any other parent is left
  // alone.
  const type = (title.parent as CBaseChartObject).getObjectType();
  if (type === historyitem_type_Chart) plain(title, look.style.title, look);
  else if (axisTypes.includes(type)) plain(title, look.style.axisTitle, look);
});
