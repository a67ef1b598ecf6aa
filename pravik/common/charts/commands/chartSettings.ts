import { c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CreateTextBodyFromString } from '../model/textBodies.ts';
import { CChartText, CDLbls, CLegend, CTitle } from '../model/texts.ts';
import { changeChartType } from '../presets/createChart.ts';
import { g_oChartStyles } from '../presets/presetTables.ts';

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

function setTitle({ chart }: CChartSpace, text: string): void {
  chart?.setAutoTitleDeleted(!text);
  chart?.setTitle(text ? titleWith(chart.title, text) : null);
}

function setLegend({ chart }: CChartSpace, position: number): void {
  if (position === c_oKweChartLegendShowSettings.none) {
    chart?.setLegend(null);
    return;
  }
  const legend = chart?.legend?.createDuplicate() ?? new CLegend();
  legend.setLegendPos(position);
  legend.setOverlay(false);
  legend.setLayout(null);
  chart?.setLegend(legend);
}

function setLabels(space: CChartSpace, isShown: boolean): void {
  for (const series of space.getAllSeries()) {
    if (!isShown) {
      series.setDLbls(null);
      continue;
    }
    const labels = series.dLbls?.createDuplicate() ?? new CDLbls();
    labels.setDelete(null);
    labels.setShowVal(true);
    labels.correctValues();
    series.setDLbls(labels);
  }
}

/** Changes what is said. */
export function changeChart(space: CChartSpace, { type, style, title, legend, hasLabels }: ChartSettings): void {
  if (type !== undefined && type !== space.getChartType()) changeChartType(space, type);
  const row = style === undefined ? undefined : g_oChartStyles[space.getChartType()]?.[style];
  if (row) space.applyChartStyleByIds(row);
  if (title !== undefined) setTitle(space, title);
  if (legend !== undefined) setLegend(space, legend);
  if (hasLabels !== undefined) setLabels(space, hasLabels);
}
