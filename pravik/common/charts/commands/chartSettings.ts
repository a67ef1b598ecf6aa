import { c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import { titleGrowth } from '../drawing/CChartsDrawer.ts';
import type { CAxisBase } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { writeOwnText } from '../model/textFormatting.ts';
import { CLegend, CTitle } from '../model/texts.ts';
import { changeChartType } from '../presets/createChart.ts';
import { g_oChartStyles } from '../presets/presetTables.ts';
import { showsValues, showValues } from './labelSettings.ts';
import { styleText } from './styleText.ts';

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

/** What a title says, also one that nobody has written. Its lines end as in the fields where people write it. */
export const textOfTitle = (title: CTitle | null | undefined): string =>
  title?.tx?.rich?.content.GetText({ ParaSeparator: '\n', NewLineSeparator: '\n' }).trim() ??
  title?.getDefaultTextForTxBody() ??
  '';

/** A title that looks as another one, if there was one, and says a text. */
export function titleWith(before: CTitle | null | undefined, text: string): CTitle {
  const title = before?.createDuplicate() ?? new CTitle();
  writeOwnText(title, text);
  return title;
}

function readStyle({ chartStyle, chartColors }: CChartSpace, type: number): number | undefined {
  const found = g_oChartStyles[type]?.findIndex(([style, colors]) => {
    return style === chartStyle?.id && colors === chartColors?.id;
  });
  return found === -1 ? undefined : found;
}

function legendPlace(legend: CLegend | null | undefined): number {
  const { none, right, left, leftOverlay, rightOverlay } = c_oKweChartLegendShowSettings;
  if (!legend) return none;
  const place = legend.legendPos ?? right;
  if (!legend.overlay) return place;
  return place === left ? leftOverlay : place === right ? rightOverlay : place;
}

export function readChart(space: CChartSpace): ChartSettings {
  const { chart } = space;
  const type = space.getChartType();
  return {
    type,
    style: readStyle(space, type),
    title: textOfTitle(space.chart?.title),
    legend: legendPlace(chart?.legend),
    hasLabels: showsValues(space),
  };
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
  if (hasLabels !== undefined) showValues(space, hasLabels);
}
