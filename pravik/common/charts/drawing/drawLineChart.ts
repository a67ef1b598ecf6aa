/*
 * Draws line, stock and area charts from the points of their series. `pointsOf` makes a row of
 * points for a series, with null for blanks, and connecting lines, bars, lines and areas read
 * these rows by the index of the category. Both drawing functions first draw clipped to the plot,
 * then go through the points again outside the clip to add marks and to push spots, with the value
 * and place of a point, onto the list in the tools.
 */
import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import type { CLineSeries } from '../model/series.ts';
import type { CAreaChart, CLineChart, CStockChart } from '../model/typedCharts.ts';
import { JointPart } from '../selection/ChartPart.ts';
import type { ChartAxis } from './ChartAxis.ts';
import { besidePoint, type DrawingTools, type Point } from './drawing.ts';
import { drawSeriesLine, traceThrough, unbroken } from './lines.ts';
import { drawMarkers } from './markers.ts';
import type { PlottedChart } from './PlottedChart.ts';

/** The points of a series on the page; null for blanks. */
export function pointsOf(
  plotted: PlottedChart,
  row: number,
  categories: ChartAxis,
  values: ChartAxis,
): (Point | null)[] {
  // Blanks keep their place, so an index means the same category in any row of the chart.
  return Array.from({ length: plotted.ptCount }, (_, index) => {
    const span = plotted.span(row, index);
    // In a normal chart a blank value leaves a gap. In the other subtypes a point with a span
    // stays, so that a blank does not tear a hole into the stack.
    const isShown = span !== null && (plotted.value(row, index) !== null || plotted.subType !== 'normal');
    return isShown ? [categories.place(categories.category(index)), values.place(span.to)] : null;
  });
}

/** What joins all lines at a category: from the highest to the lowest, and down to the axis. */
function drawConnections(
  { picture, looks }: DrawingTools,
  chart: CAreaChart | CLineChart | CStockChart,
  rows: readonly (readonly (Point | null)[])[],
  base: number,
): void {
  const { dropLines, hiLowLines = null } = chart as Pick<CStockChart, 'dropLines'> & Partial<CStockChart>;
  const [drop, high] = [new JointPart(chart, 'dropLines'), new JointPart(chart, 'hiLowLines')];
  for (let index = 0; index < (rows[0]?.length ?? 0); index++) {
    // Blanks of some series are passed over. A category that is blank in all of them gets no
    // lines.
    const points = rows.map((row) => row[index] ?? null).filter((point) => point !== null);
    if (!points.length) continue;
    const [x] = points[0]!;
    const heights = points.map(([, y]) => y);
    const [top, bottom] = [Math.min(...heights), Math.max(...heights)];
    // Starts at the highest point, which is the smallest y, and so passes the points of the other
    // series on its way to the axis.
    if (dropLines) picture.of(drop, () => picture.line(looks.strongLine(dropLines), x, top, x, base));
    if (hiLowLines) picture.of(high, () => picture.line(looks.strongLine(hiLowLines), x, top, x, bottom));
  }
}

const usualGap = 150;
/** Of more points than these, nobody can take hold of one. */
const mostMarks = 500;
const percent = 100;

/** Bars from the first line to the last one: filled otherwise where that lies lower. */
function drawUpDownBars(
  { picture, looks }: DrawingTools,
  chart: CLineChart | CStockChart,
  rows: readonly (readonly (Point | null)[])[],
  slot: number,
): void {
  const { upDownBars } = chart;
  const [first, last] = [rows[0], rows.at(-1)];
  // With a single series the first and the last row are the same, and there is nothing to span.
  if (!upDownBars || !first || first === last) return;
  // The gap is a percentage of the width of a bar: a slot of 100 with a gap of 150 gives 100 / 2.5
  // = 40.
  const width = slot / (1 + (upDownBars.gapWidth ?? usualGap) / percent);
  for (const [index, from] of first.entries()) {
    const to = last![index];
    if (!from || !to) continue;
    // A smaller y is higher on the page, so the last line lying above the first means up. Equal
    // values count as up too.
    const isUp = to[1] <= from[1];
    const look = looks.upDownBar(isUp ? upDownBars.upBars : upDownBars.downBars, isUp);
    const top = Math.min(from[1], to[1]);
    picture.of(new JointPart(chart, isUp ? 'upBars' : 'downBars'), () =>
      picture.path(look, (path) => path.rectangle(from[0] - width / 2, top, width, Math.abs(from[1] - to[1]))),
    );
  }
}

/** Lines, and the lines of prices, through the values of categories. */
export function drawLineChart(
  tools: DrawingTools,
  plotted: PlottedChart,
  categories: ChartAxis,
  values: ChartAxis,
): void {
  const chart = plotted.chart as CLineChart | CStockChart;
  const rows = plotted.series.map((_series, row) => pointsOf(plotted, row, categories, values));
  const { x, y, w, h } = tools.box;
  // One unit wider on each side, so that lines running along the edge are not cut. Connections and
  // bars come first and lie beneath the lines.
  tools.picture.within({ x: x - 1, y: y - 1, w: w + 2, h: h + 2 }, () => {
    drawConnections(tools, chart, rows, values.base);
    drawUpDownBars(tools, chart, rows, categories.slot);
    const order = categories.inOrder(plotted.ptCount);
    for (const [row, series] of plotted.series.entries()) {
      const parts = unbroken(rows[row]!, plotted.isSpanned, order);
      drawSeriesLine(tools, series, parts, (series as CLineSeries).smooth === true);
    }
  });
  for (const [row, series] of plotted.series.entries()) {
    const shown: { index: number; point: Point }[] = [];
    for (const [index, point] of rows[row]!.entries()) {
      // The clip has ended here, so points above or below the plot have to be left out by hand,
      // with the same tolerance of one unit. Marks near the edge stay whole that way.
      if (!point || point[1] < y - 1 || point[1] > y + h + 1 || !categories.hasPlaceFor(index)) continue;
      shown.push({ index, point });
      const value = plotted.value(row, index) ?? 0;
      tools.spots.push({ plotted, series, index, value, usual: Position.r, point, place: besidePoint(...point) });
    }
    drawMarkers(tools, chart, series, shown);
  }
}

/** Areas under lines. Stacked ones begin where the one below ends. */
export function drawAreaChart(
  tools: DrawingTools,
  plotted: PlottedChart,
  categories: ChartAxis,
  values: ChartAxis,
): void {
  const isStacked = plotted.subType !== 'normal';
  const rows = plotted.series.map((_series, row) => pointsOf(plotted, row, categories, values));
  tools.picture.within(tools.box, () => {
    const order = categories.inOrder(plotted.ptCount);
    for (const [row, series] of plotted.series.entries()) {
      // The first row has none below it, and its areas stand on the base of the axis.
      const below = isStacked ? rows[row - 1] : undefined;
      for (const { places, points } of unbroken(rows[row]!, plotted.isSpanned, order)) {
        // `places` leads from a point of this piece back to its category, to find the height below
        // it. A blank there falls back to the base. The reversal lets the outline go out along the
        // line and return along the floor.
        const floor = points.map(([x], at): Point => [x, below?.[places[at]!]?.[1] ?? values.base]).reverse();
        tools.picture.path(tools.looks.area(series, null), (path) => {
          path.move(...points[0]!);
          traceThrough(path, points, false);
          path.line(...floor[0]!);
          traceThrough(path, floor, false);
          path.close();
        });
      }
    }
    // Drawn last, since the areas would cover the drop lines.
    drawConnections(tools, plotted.chart as CAreaChart, rows, values.base);
  });
  for (const [row, series] of plotted.series.entries()) {
    const look = tools.looks.area(series, null);
    for (const [index, point] of rows[row]!.entries()) {
      if (!point || !categories.hasPlaceFor(index)) continue;
      const floor = (isStacked ? rows[row - 1]?.[index]?.[1] : undefined) ?? values.base;
      // The place of the label is halfway between line and floor: for a point at 40 over a floor
      // at 100, it is 70.
      const place = besidePoint(point[0], (point[1] + floor) / 2);
      // Beyond the limit the marks are left out, but the spots are still recorded.
      if (plotted.ptCount <= mostMarks)
        tools.picture.mark({ ...look, part: tools.looks.part(series, index) }, ...point);
      tools.spots.push({ plotted, series, index, value: plotted.value(row, index) ?? 0, usual: Position.ctr, place });
    }
  }
}
