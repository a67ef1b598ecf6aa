import {
  c_oKweChartLegendShowSettings,
  c_oKweTickLabelsPos,
  c_oKweTickMark,
  ORIENTATION_MAX_MIN,
  ORIENTATION_MIN_MAX,
} from '../../base/codes/charts.ts';
import { historyitem_type_DoughnutChart, historyitem_type_PieChart } from '../../base/codes/objectTypes.ts';
import { KweWord } from '../../base/namespaces.ts';
import { CBodyPr } from '../text/CBodyPr.ts';
import {
  type Axis,
  type ChartSpace,
  chartClasses,
  type LabelSettings,
  type Labels,
  type TextPart,
  type Title,
  type TypedChart,
} from './chartParts.ts';

// What scripts change in charts. Everything goes through the setters of the chart's parts, so it can be undone.

/** A title of a text; nothing for an empty one. */
export function builder_CreateChartTitle(
  text: string,
  fontSize: number | null | undefined,
  isBold: boolean,
  drawingDocument: object,
): Title | null {
  if (typeof text !== 'string' || text.length === 0) return null;
  const title = new chartClasses.CTitle();
  const chartText = new chartClasses.CChartText();
  title.setOverlay(false);
  title.setTx(chartText);
  const body = chartClasses.CreateTextBodyFromString(text, drawingDocument, chartText);
  if (typeof fontSize === 'number') {
    body.content?.SetApplyToAll(true);
    body.content?.AddToParagraph(new KweWord.ParaTextPr({ FontSize: fontSize, Bold: isBold }));
    body.content?.SetApplyToAll(false);
  }
  chartText.setRich(body);
  return title;
}

export const builder_CreateTitle = (
  text: string,
  fontSize: number | null | undefined,
  isBold: boolean,
  chartSpace: ChartSpace,
): Title | null => builder_CreateChartTitle(text, fontSize, isBold, chartSpace.getDrawingDocument());

/** The title of the vertical axis; an empty text takes it away. */
export function builder_SetChartVertAxisTitle(
  chartSpace: ChartSpace | null | undefined,
  text: string,
  fontSize?: number | null,
  isBold = false,
): void {
  const axis = chartSpace?.chart.plotArea.getVerticalAxis();
  if (!chartSpace || !axis) return;
  if (typeof text !== 'string' || text.length === 0) {
    axis.setTitle(null);
    return;
  }
  axis.setTitle(builder_CreateTitle(text, fontSize, isBold, chartSpace));
  const { title } = axis;
  if (!title) return;
  if (!title.txPr) title.setTxPr(chartClasses.CreateTextBodyFromString('', chartSpace.getDrawingDocument(), title));
  title.txPr?.setBodyPr(new CBodyPr());
  title.setOverlay(false);
}

function setOrientation(axis: Axis | null | undefined, isMinMax: boolean): void {
  if (!axis) return;
  if (!axis.scaling) axis.setScaling(new chartClasses.CScaling());
  axis.scaling?.setOrientation(isMinMax ? ORIENTATION_MIN_MAX : ORIENTATION_MAX_MIN);
}

export function builder_SetChartVertAxisOrientation(
  chartSpace: ChartSpace | null | undefined,
  isMinMax: boolean,
): void {
  setOrientation(chartSpace?.chart.plotArea.getVerticalAxis(), isMinMax);
}

export function builder_SetChartHorAxisOrientation(chartSpace: ChartSpace | null | undefined, isMinMax: boolean): void {
  setOrientation(chartSpace?.chart.plotArea.getHorizontalAxis(), isMinMax);
}

const legendPositions = {
  left: c_oKweChartLegendShowSettings.left,
  top: c_oKweChartLegendShowSettings.top,
  right: c_oKweChartLegendShowSettings.right,
  bottom: c_oKweChartLegendShowSettings.bottom,
};

const named = <Values extends object>(values: Values, name: string): Values[keyof Values] | undefined =>
  Object.hasOwn(values, name) ? values[name as keyof Values] : undefined;

/** "none" takes the legend away, "left", "top", "right" and "bottom" place it. */
export function builder_SetChartLegendPos(chartSpace: ChartSpace | null | undefined, name: string): void {
  if (!chartSpace) return;
  const { chart } = chartSpace;
  if (name === 'none') {
    if (chart.legend) chart.setLegend(null);
    return;
  }
  const position = named(legendPositions, name);
  if (position === undefined) return;
  if (!chart.legend) chart.setLegend(new chartClasses.CLegend());
  const { legend } = chart;
  if (legend && legend.legendPos !== position) legend.setLegendPos(position);
  if (legend && legend.overlay !== false) legend.setOverlay(false);
  // A place that it was dragged to is seen before the one that is named.
  if (legend?.layout) legend.setLayout(null);
}

/** The font size of all text of a part of a chart. */
export function builder_SetObjectFontSize(
  part: TextPart | null | undefined,
  fontSize: number,
  drawingDocument: object,
): void {
  if (!part) return;
  if (!part.txPr) part.setTxPr(new chartClasses.CTextBody());
  const body = part.txPr;
  if (!body) return;
  if (!body.bodyPr) body.setBodyPr(new CBodyPr());
  if (!body.content) {
    body.setContent(new chartClasses.CDrawingDocContent(body, drawingDocument, 0, 0, 100, 500, false, false, true));
  }
  const paragraph = body.content?.Content[0];
  if (!paragraph) return;
  const pr = paragraph.Pr.Copy();
  pr.DefaultRunPr ??= new KweWord.CTextPr();
  pr.DefaultRunPr.FontSize = fontSize;
  paragraph.SetParagraphPr(pr);
}

const isPie = (chart: TypedChart): boolean =>
  [historyitem_type_PieChart, historyitem_type_DoughnutChart].includes(chart.getObjectType());

/** What labels show. Only those of pies can show a share of the whole. */
function showInLabels(
  labels: LabelSettings,
  chart: TypedChart,
  showsSeries: boolean,
  showsCategory: boolean,
  showsValue: boolean,
  showsPercent: boolean,
): void {
  if (labels.bDelete) labels.setDelete(null);
  labels.setSeparator(',');
  labels.setShowSerName(showsSeries);
  labels.setShowCatName(showsCategory);
  labels.setShowVal(showsValue);
  labels.setShowLegendKey(false);
  if (isPie(chart)) labels.setShowPercent(showsPercent);
  labels.setShowBubbleSize(false);
}

/** The settings that a series starts with: those of the chart, or none shown. */
function seriesLabels(chart: TypedChart): Labels {
  if (chart.dLbls) return chart.dLbls.createDuplicate();
  const labels = new chartClasses.CDLbls();
  showInLabels(labels, chart, false, false, false, false);
  return labels;
}

export function builder_SetShowPointDataLabel(
  chartSpace: ChartSpace | null | undefined,
  seriesIndex: number,
  pointIndex: number,
  showsSeries: boolean,
  showsCategory: boolean,
  showsValue: boolean,
  showsPercent: boolean,
): void {
  const all = chartSpace?.chart.plotArea.charts.flatMap((chart) => chart.series.map((series) => ({ chart, series })));
  const { chart, series } = all?.[seriesIndex] ?? {};
  if (!chart || !series) return;
  if (!series.dLbls) series.setDLbls(seriesLabels(chart));
  const labels = series.dLbls;
  if (!labels) return;
  // Where all labels of a series were taken away, a single one would stay hidden too.
  if (labels.bDelete) showInLabels(labels, chart, false, false, false, false);
  let label = labels.findDLblByIdx(pointIndex);
  if (!label) {
    label = new chartClasses.CDLbl();
    label.setIdx(pointIndex);
    if (labels.txPr) label.merge(labels);
    labels.addDLbl(label);
  }
  showInLabels(label, chart, showsSeries, showsCategory, showsValue, showsPercent);
}

export function builder_SetShowDataLabels(
  chartSpace: ChartSpace | null | undefined,
  showsSeries: boolean,
  showsCategory: boolean,
  showsValue: boolean,
  showsPercent: boolean,
): void {
  const showsNothing = !showsSeries && !showsCategory && !showsValue && !showsPercent;
  // A chart may have bars and lines.
  for (const chart of chartSpace?.chart.plotArea.charts ?? []) {
    if (isPie(chart) && showsNothing && chart.dLbls) chart.setDLbls(null);
    if (!chart.dLbls) chart.setDLbls(new chartClasses.CDLbls());
    // What series and points say for themselves is seen in place of it. Single labels may have been taken away by hand.
    const own = chart.series.flatMap(({ dLbls }) =>
      dLbls ? [dLbls, ...dLbls.dLbl.filter((one) => !one.bDelete)] : [],
    );
    for (const labels of chart.dLbls ? [chart.dLbls, ...own] : own)
      showInLabels(labels, chart, showsSeries, showsCategory, showsValue, showsPercent);
  }
}

const labelPositions = {
  high: c_oKweTickLabelsPos.TICK_LABEL_POSITION_HIGH,
  low: c_oKweTickLabelsPos.TICK_LABEL_POSITION_LOW,
  nextTo: c_oKweTickLabelsPos.TICK_LABEL_POSITION_NEXT_TO,
  none: c_oKweTickLabelsPos.TICK_LABEL_POSITION_NONE,
};

/** "high", "low", "nextTo" or "none": where the labels of an axis stand. */
export function builder_SetChartAxisLabelsPos(axis: Axis | null | undefined, name: string): void {
  const position = named(labelPositions, name);
  if (position !== undefined) axis?.setTickLblPos?.(position);
}

const tickMarks = {
  cross: c_oKweTickMark.TICK_MARK_CROSS,
  in: c_oKweTickMark.TICK_MARK_IN,
  none: c_oKweTickMark.TICK_MARK_NONE,
  out: c_oKweTickMark.TICK_MARK_OUT,
};

/** The kind of tick marks of a name: "cross", "in", "none" or "out". */
export const builder_GetTickMark = (name: string): number | undefined => named(tickMarks, name);
