/*
 * Builds a throwaway chart of the asked kind, takes away its frame, title, legend and labels, and
 * turns what is left into a PNG data URL. The result is also null when drawChart has no canvas to
 * paint on.
 */
import { c_oKweTickLabelsPos } from '../../base/codes/charts.ts';
import { CreateNoFillUniFill } from '../../format/fills/createFill.ts';
import { CreateNoFillLine } from '../../format/lines/CLn.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { newChart } from '../presets/newChart.ts';
import { drawChart, lendTheme, plainFrame } from './drawChart.ts';

/** The picture of a kind of chart: what is drawn, without a word. Null for a kind that can't be made. */
export function drawChartKind(type: number, theme: CTheme | null): string | null {
  const draw = (): string | null => {
    const space = newChart(type, plainFrame);
    if (!space) return null;
    const { chart } = space;
    // The chart stands in no document, so a theme must be lent to it before recalculate() lays it
    // out.
    lendTheme(space, () => theme);
    space.spPr!.setFill(CreateNoFillUniFill());
    space.spPr!.setLn(CreateNoFillLine());
    chart!.setAutoTitleDeleted(true);
    chart!.setTitle(null);
    chart!.setLegend(null);
    for (const axis of chart!.plotArea!.axId) axis.setTickLblPos(c_oKweTickLabelsPos.TICK_LABEL_POSITION_NONE);
    for (const one of chart!.plotArea!.charts) one.setDLbls(null);
    space.recalculate();
    return drawChart(space);
  };
  // The chart is built with recorded setters, and none of those changes may reach the undo
  // history.
  return ExecuteNoHistory(draw, null, []);
}
