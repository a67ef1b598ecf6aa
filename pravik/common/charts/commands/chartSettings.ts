import { c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import { titleGrowth } from '../drawing/CChartsDrawer.ts';
import { formattingOf } from '../drawing/ChartText.ts';
import type { CAxisBase } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CreateTextBodyFromString } from '../model/textBodies.ts';
import { CheckObjectTextPr } from '../model/textFormatting.ts';
import { CChartText, CDLbls, CLegend, CTitle } from '../model/texts.ts';
import { changeChartType } from '../presets/createChart.ts';
import { g_oChartStyles } from '../presets/presetTables.ts';
import { styleNew } from '../presets/seriesLooks.ts';

/** What people set of a chart. What isn't said, or differs between several charts, is undefined. */
export interface ChartSettings {
  /** One of `c_oKweChartTypeSettings`. */
  type?: number | undefined;
  /** The place of its look among those that the kind has, from 0 on. A chart can have one of its own. */
  style?: number | undefined;
  /** Empty for a chart without one. */
  title?: string | undefined;
  /** One of `c_oKweChartLegendShowSettings`. */
  legend?: number | undefined;
  /** Whether values stand at the points. */
  hasLabels?: boolean | undefined;
}

export const textOfTitle = (title: CTitle | null | undefined): string =>
  title?.tx?.rich?.content.GetText().trim() ?? title?.tx?.strRef?.getText() ?? '';

/** A title that looks as another one, if there was one, and says a text. */
export function titleWith(before: CTitle | null | undefined, text: string): CTitle {
  const title = before?.createDuplicate() ?? new CTitle();
  const content = new CChartText();
  content.setRich(CreateTextBodyFromString(text, null, content));
  title.setTx(content);
  return title;
}

function readStyle({ chartStyle, chartColors }: CChartSpace, type: number): number | undefined {
  const found = g_oChartStyles[type]?.findIndex(([style, colors]) => {
    return style === chartStyle?.id && colors === chartColors?.id;
  });
  return found === -1 ? undefined : found;
}

export function readChart(space: CChartSpace): ChartSettings {
  const { chart } = space;
  const series = space.getAllSeries();
  const { none, right } = c_oKweChartLegendShowSettings;
  const type = space.getChartType();
  return {
    type,
    style: readStyle(space, type),
    title: textOfTitle(space.chart?.title),
    legend: chart?.legend ? (chart.legend.legendPos ?? right) : none,
    hasLabels: series.length > 0 && series.every(({ dLbls }) => dLbls?.showVal === true && !dLbls.bDelete),
  };
}

/** A new text looks as the style of the chart says, but for what people have changed of all texts. */
export function styleText(space: CChartSpace, part: CTitle | CLegend | CDLbls, growth = 1): void {
  if (!space.chartStyle) return;
  styleNew(space, part);
  const common = formattingOf(space.txPr)?.Copy();
  if (!common) return;
  if (common.FontSize) common.FontSize *= growth;
  CheckObjectTextPr(part, common);
}

/** The title of the chart or of an axis. */
export function setTitle(space: CChartSpace, owner: CChart | CAxisBase, text: string): void {
  const { title: before } = owner;
  owner.setTitle(text ? titleWith(before, text) : null);
  if (!before && owner.title) styleText(space, owner.title, owner === space.chart ? titleGrowth : 1);
}

/** Where a legend stands, and whether it lies over the plot there. */
export function readLegendPlace(chosen: number): [position: number, isOverlay: boolean] {
  const { left, right, leftOverlay, rightOverlay } = c_oKweChartLegendShowSettings;
  if (chosen === leftOverlay) return [left, true];
  return chosen === rightOverlay ? [right, true] : [chosen, false];
}

function setLegend(space: CChartSpace, chart: CChart, chosen: number): void {
  const { legend: before } = chart;
  const [position, isOverlay] = readLegendPlace(chosen);
  if (position === c_oKweChartLegendShowSettings.none) {
    chart.setLegend(null);
    return;
  }
  const legend = before?.createDuplicate() ?? new CLegend();
  legend.setLegendPos(position);
  legend.setOverlay(isOverlay);
  legend.setLayout(null);
  chart.setLegend(legend);
  if (!before) styleText(space, legend);
}

function setLabels(space: CChartSpace, isShown: boolean): void {
  for (const series of space.getAllSeries()) {
    if (!isShown) {
      series.setDLbls(null);
      continue;
    }
    const { dLbls: before } = series;
    const labels = before?.createDuplicate() ?? new CDLbls();
    labels.setDeleteValue(false);
    for (const one of [labels, ...labels.dLbl]) {
      one.setShowVal(true);
      one.correctValues();
    }
    series.setDLbls(labels);
    if (!before) styleText(space, labels);
  }
}

/** Changes what is said. */
export function changeChart(space: CChartSpace, { type, style, title, legend, hasLabels }: ChartSettings): void {
  if (type !== undefined && type !== space.getChartType()) changeChartType(space, type);
  const row = style === undefined ? undefined : g_oChartStyles[space.getChartType()]?.[style];
  if (row) space.applyChartStyleByIds(row);
  const { chart } = space;
  if (chart && title !== undefined) {
    chart.setAutoTitleDeleted(!title);
    setTitle(space, chart, title);
  }
  if (chart && legend !== undefined) setLegend(space, chart, legend);
  if (hasLabels !== undefined) setLabels(space, hasLabels);
}
