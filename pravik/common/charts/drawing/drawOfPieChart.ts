/*
 * Splits the first series into two groups of points and draws them as two plots side by side. The
 * first plot is a pie in which one extra slice, dealt out last, stands for the whole second group;
 * the second plot, a pie or a stacked bar, divides that group up again. secondPoints picks the
 * group, while dealOut and traceSlice of the plain pie do the angles and paths. Places for labels
 * go to tools.spots along the way.
 */
import { st_ofpietype } from '../../base/codes/binary/chartBinary.ts';
import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import { SPLIT_TYPE_CUST, SPLIT_TYPE_PERCENT, SPLIT_TYPE_VAL } from '../model/constants.ts';
import type { COfPieChart } from '../model/typedCharts.ts';
import { JointPart } from '../selection/ChartPart.ts';
import type { Look } from './ChartPicture.ts';
import { besidePoint, type DrawingTools, type Point } from './drawing.ts';
import { besideSlice, dealOut, traceSlice } from './drawPieChart.ts';
import type { PlottedChart } from './PlottedChart.ts';

const usualSize = 75;
const usualGap = 100;
const percent = 100;
const third = 3;
/**
 * A share of the second plot's own radius, where a second pie would take 2.
 */
const barWidth = 0.6;

/** The points that are shown by the second plot. */
export function secondPoints(
  { custSplit, splitPos, splitType }: COfPieChart,
  values: readonly number[],
): ReadonlySet<number> {
  const total = values.reduce((sum, value) => sum + value, 0);
  const places = values.map((_value, index) => index);
  const limit = splitPos ?? 0;
  if (splitType === SPLIT_TYPE_CUST) return new Set(custSplit);
  if (splitType === SPLIT_TYPE_VAL) return new Set(places.filter((index) => values[index]! < limit));
  if (splitType === SPLIT_TYPE_PERCENT)
    return new Set(places.filter((index) => (values[index]! / total) * percent < limit));
  // Without a position the last third goes over, rounded up: 7 points give 3. A count beyond the
  // number of points takes them all.
  const count = splitPos && splitPos > 0 ? Math.round(splitPos) : Math.ceil(values.length / third);
  return new Set(places.slice(-count));
}

/** A pie of which one slice is divided up by a second pie, or by a bar, beside it. */
export function drawOfPieChart(tools: DrawingTools, plotted: PlottedChart): void {
  const { box, looks, picture } = tools;
  const chart = plotted.chart as COfPieChart;
  const [series] = plotted.series;
  if (!series) return;
  // Negative values count by their amount and blanks as 0, so that no sweep is negative; spot
  // reads the signed value again for the label.
  const values = Array.from({ length: plotted.ptCount }, (_, index) => Math.abs(plotted.value(0, index) ?? 0));
  const total = values.reduce((sum, value) => sum + value, 0);
  const inSecond = secondPoints(chart, values);
  const indexes = (isSecond: boolean): number[] =>
    values.map((_value, index) => index).filter((index) => inSecond.has(index) === isSecond);
  const [first, second] = [indexes(false), indexes(true)];
  const rest = second.reduce((sum, index) => sum + values[index]!, 0);
  const size = (chart.secondPieSize ?? usualSize) / percent;
  const isBar = chart.ofPieType === st_ofpietype.bar;
  const gap = (chart.gapWidth ?? usualGap) / percent / 2;
  // The width counts in radii: first pie, gap and second plot. With the usual sizes a second pie
  // makes 2 + 0.5 + 1.5 = 4, so a box of 120 by 80 gives min(40, 30) = 30.
  const radius = Math.min(box.h / 2, box.w / (2 + gap + (isBar ? barWidth : 2) * size));
  const [x, y] = [box.x + (box.w - radius * (2 + gap + (isBar ? barWidth : 2) * size)) / 2 + radius, box.y + box.h / 2];
  // The divided slice looks to the second plot.
  const share = total > 0 ? rest / total : 0;
  // The start is half the angle of the rest, so that the rest, dealt last, is centred on the
  // right. A share of 0.25 starts at 45° and leaves 315° to 405° for it.
  const slices = dealOut([...first.map((index) => values[index]!), rest], Math.PI * share);
  const spot = (index: number, place: (position: number, w: number, h: number) => Point): void => {
    const value = plotted.value(0, index) ?? 0;
    const part = total > 0 ? values[index]! / total : 0;
    tools.spots.push({ plotted, series, index, value, share: part, usual: Position.bestFit, place });
  };
  // The list of first points is one shorter than the slices, so the divided slice comes without an
  // index and takes a fill one past the real points.
  const lookOf = (index: number | undefined): Look =>
    index === undefined
      ? { ...looks.area(series, null), brush: looks.fill(looks.styleFill(plotted.ptCount, plotted.ptCount + 1)) }
      : looks.area(series, index);
  for (const [at, slice] of slices.entries()) {
    const index = first[at];
    picture.path(lookOf(index), (path) => traceSlice(path, [x, y], radius, 1, slice));
    if (index !== undefined) spot(index, besideSlice([x, y], radius, 1, slice));
  }
  // Also keeps the heights below from being divided by 0.
  if (!second.length || !rest) return;
  const own = radius * size;
  const left = x + radius * (1 + gap);
  const pen = looks.axisLine(chart.serLines);
  const [dx, dy] = [radius * Math.cos(Math.PI * share), radius * Math.sin(Math.PI * share)];
  picture.of(new JointPart(chart, 'serLines'), () => {
    for (const side of [-1, 1]) picture.line(pen, x + dx, y + side * dy, isBar ? left : left + own, y + side * own);
  });
  if (isBar) {
    let top = y - own;
    for (const index of second) {
      const height = (values[index]! / rest) * 2 * own;
      const at = top;
      picture.path(looks.area(series, index), (path) => path.rectangle(left, at, own * barWidth, height));
      const middle: Point = [left + (own * barWidth) / 2, top + height / 2];
      spot(index, (position, w, h) =>
        besidePoint(...middle)(position === Position.outEnd ? Position.ctr : position, w, h),
      );
      top += height;
    }
    return;
  }
  const centre: Point = [left + own, y];
  for (const [at, slice] of dealOut(
    second.map((index) => values[index]!),
    -Math.PI / 2,
  ).entries()) {
    // slice.index counts within the second group here; the number of the point itself comes from
    // second.
    const index = second[at]!;
    picture.path(looks.area(series, index), (path) => traceSlice(path, centre, own, 1, slice));
    spot(index, besideSlice(centre, own, 1, slice));
  }
}
