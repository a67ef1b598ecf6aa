/*
 * Draws points that have a coordinate on each of two axes, as scatter or as bubble charts.
 * scatterPoints turns the values of a series into places, with null where a coordinate is blank,
 * and both drawing functions build on it. Scatter charts draw their lines first, clipped to the
 * plot, and then the markers; bubble charts size circles against the largest size in the whole
 * chart. Both leave out points beyond the box and hand the others to tools.spots for their labels.
 */
import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import {
  SCATTER_STYLE_MARKER,
  SCATTER_STYLE_NONE,
  SCATTER_STYLE_SMOOTH,
  SCATTER_STYLE_SMOOTH_MARKER,
  SIZE_REPRESENTS_W,
} from '../model/constants.ts';
import type { CBubbleSeries, CScatterSeries } from '../model/series.ts';
import type { CBubbleChart, CScatterChart } from '../model/typedCharts.ts';
import type { ChartAxis } from './ChartAxis.ts';
import { besidePoint, type DrawingTools, type Point } from './drawing.ts';
import { drawSeriesLine, unbroken } from './lines.ts';
import { drawMarkers } from './markers.ts';
import type { PlottedChart } from './PlottedChart.ts';

/** Where the points of a series lie between two axes. Along categories, the first one is at 1. */
export function scatterPoints(
  plotted: PlottedChart,
  row: number,
  across: ChartAxis,
  upright: ChartAxis,
): (Point | null)[] {
  // A coordinate of 1 on a category axis so becomes place(0).
  const start = across.isValues ? 0 : 1;
  return plotted.firstCoordinates(plotted.series[row]!).map((x, index) => {
    const y = plotted.value(row, index);
    return x === null || y === null ? null : [across.place(x - start), upright.place(y)];
  });
}

/**
 * How far lines and points may reach beyond the box, so that a line along its edge is not cut to
 * half its width.
 */
const reach = 1;

export function drawScatterChart(
  tools: DrawingTools,
  plotted: PlottedChart,
  across: ChartAxis,
  upright: ChartAxis,
): void {
  const { scatterStyle } = plotted.chart as CScatterChart;
  const hasLines = scatterStyle !== SCATTER_STYLE_NONE && scatterStyle !== SCATTER_STYLE_MARKER;
  const isSmoothStyle = scatterStyle === SCATTER_STYLE_SMOOTH || scatterStyle === SCATTER_STYLE_SMOOTH_MARKER;
  const { x, y, w, h } = tools.box;
  const rows = plotted.series.map((_series, row) => scatterPoints(plotted, row, across, upright));
  tools.picture.within({ x: x - reach, y: y - reach, w: w + 2 * reach, h: h + 2 * reach }, () => {
    for (const [row, series] of plotted.series.entries())
      if (hasLines || series.spPr?.ln)
        drawSeriesLine(
          tools,
          series,
          unbroken(rows[row]!, plotted.isSpanned),
          (series as CScatterSeries).smooth ?? isSmoothStyle,
        );
  });
  // A loop of its own, so that markers are drawn after the lines of all series. It runs outside
  // the clip, so points beyond the box are sorted out one by one.
  for (const [row, series] of plotted.series.entries()) {
    const shown: { index: number; point: Point }[] = [];
    for (const [index, point] of rows[row]!.entries()) {
      if (
        !point ||
        point[0] < x - reach ||
        point[0] > x + w + reach ||
        point[1] < y - reach ||
        point[1] > y + h + reach
      )
        continue;
      shown.push({ index, point });
      const value = plotted.value(row, index)!;
      tools.spots.push({ plotted, series, index, value, usual: Position.r, point, place: besidePoint(...point) });
    }
    drawMarkers(tools, plotted.chart, series, shown);
  }
}

const largestShare = 0.25;
const percent = 100;
/** What sums of lengths may miss, in millimetres. */
const hair = 0.01;
/** In millimetres, where the file says nothing of sizes. */
const usualRadius = 4;

/** Circles whose areas, or widths, stand to each other as the sizes do. The largest one reaches to the next line of the grid. */
export function drawBubbleChart(
  tools: DrawingTools,
  plotted: PlottedChart,
  across: ChartAxis,
  upright: ChartAxis,
): void {
  const { bubbleScale, showNegBubbles, sizeRepresents } = plotted.chart as CBubbleChart;
  const sizesOf = (row: number): (number | null)[] | null => {
    const sizes = (plotted.series[row] as CBubbleSeries).bubbleSize?.getLit();
    return sizes ? Array.from({ length: plotted.ptCount }, (_, index) => sizes.getPtByIndex(index)?.val ?? null) : null;
  };
  const all = plotted.series.flatMap((_series, row) => sizesOf(row) ?? []).filter(isRealNumber);
  // One measure for all series, so that their bubbles can be compared. radiusOf returns early for
  // a size of 0, so it never divides by a largest size of 0.
  const largest = all.reduce((most, size) => Math.max(most, Math.abs(size)), 0);
  const { x: left, y: top, w, h } = tools.box;
  // Bubbles at the edge are seen whole, and those beyond it not at all.
  const isInside = ([x, y]: Point): boolean =>
    x >= left - hair && x <= left + w + hair && y >= top - hair && y <= top + h + hair;
  const [first, second] = upright.marks;
  // Fewer than two marks give no step; then a quarter of the shorter side decides. A step of 10 in
  // a box of 120 by 80 gives min(10, 20) = 10.
  const step = first && second ? Math.abs(upright.place(second.value) - upright.place(first.value)) : Infinity;
  const scale = (bubbleScale ?? percent) / percent;
  const most = Math.min(step, Math.min(w, h) * largestShare) * scale;
  const radiusOf = (size: number): number => {
    if (size === 0 || (size < 0 && !showNegBubbles)) return 0;
    const share = Math.abs(size) / largest;
    // Sizes 1 and 4 have radii of a half and the whole where areas count, but of a quarter and the
    // whole where widths do.
    return most * (sizeRepresents === SIZE_REPRESENTS_W ? share : Math.sqrt(share));
  };
  for (const [row, series] of plotted.series.entries()) {
    const sizes = sizesOf(row);
    for (const [index, point] of scatterPoints(plotted, row, across, upright).entries()) {
      const radius = sizes ? radiusOf(sizes[index] ?? 0) : usualRadius * scale;
      if (!point || !radius || !isInside(point)) continue;
      const look = tools.looks.signedArea(series as CBubbleSeries, index, sizes?.[index] ?? 0);
      tools.picture.path(look, (path) => path.ellipse(...point, radius));
      // besidePoint knows nothing of the circle, so the label moves on by the radius in the
      // direction it took already. Math.sign gives 0 for a centred one, which stays.
      const place = (position: number, lw: number, lh: number): Point => {
        const [x, y] = besidePoint(...point)(position, lw, lh);
        return [x + Math.sign(x - point[0]) * radius, y + Math.sign(y - point[1]) * radius];
      };
      tools.spots.push({
        plotted,
        series,
        index,
        value: plotted.value(row, index)!,
        usual: Position.r,
        point,
        place,
      });
    }
  }
}
