/*
 * Draws error bars, trend lines and the labels of these over the series. drawOverlays groups the
 * spots by series and takes a sample of all values of each: bars start at the spots, while curves
 * are fitted to the sample. Bars and lines are drawn inside picture.within for the plot; labels
 * come back as functions that run after it. All series share one list of taken boxes, through
 * which later labels make way for earlier ones.
 */
import { isRealNumber } from '../../format/base/comparison.ts';
import { oNumFormatCache } from '../../numbers/formatCache.ts';
import { st_errdirX } from '../model/constants.ts';
import type { CErrBars, CTrendLine } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { TrendlineLabelPart, TrendlinePart } from '../selection/ChartPart.ts';
import type { ChartAxis } from './ChartAxis.ts';
import type { Box } from './ChartPicture.ts';
import { ChartText, type ChartTextStyle, formattingOf } from './ChartText.ts';
import type { DrawingTools, LabelSpot, Point } from './drawing.ts';
import { errorAmounts } from './overlayReach.ts';
import type { PlottedChart } from './PlottedChart.ts';
import {
  _getMAline,
  equationText,
  fitTrend,
  isMovingAverage,
  roundedFit,
  roundedTerm,
  type TrendCurve,
} from './trendlines.ts';

// What is drawn over the series: how far the values may be off, and where they lead.

const capReach = 1;
const steps = 80;

interface Axes {
  readonly across: ChartAxis;
  readonly upright: ChartAxis;
}
type Spot = LabelSpot & { readonly point: Point };

/** The points of a series by their numbers, also those that the axes leave out: a curve is fitted to all of them. */
interface Sample {
  /** The numbers of all points in the order of their places, also those of blanks between categories. */
  readonly row: readonly number[];
  readonly xs: ReadonlyMap<number, number>;
  readonly ys: ReadonlyMap<number, number>;
  /** The values themselves, without those of other series that are stacked under them. */
  readonly own: ReadonlyMap<number, number>;
}

/** Categories count from 1. */
function sampleOf(plotted: PlottedChart, series: CSeriesBase, first: ChartAxis): Sample {
  const row = plotted.series.indexOf(series);
  // Where the first axis shows values, points bring their own places; otherwise their category
  // gives the place.
  const places = first.isValues ? plotted.firstCoordinates(series) : null;
  const xs = new Map<number, number>();
  const ys = new Map<number, number>();
  const own = new Map<number, number>();
  for (let index = 0; index < plotted.ptCount; index++) {
    const x = places ? places[index] : first.category(index) + 1;
    const span = plotted.value(row, index) === null ? null : plotted.span(row, index);
    // A point enters all three maps or none, so whoever finds it in one may read the others
    // without asking.
    if (!isRealNumber(x) || !span) continue;
    xs.set(index, x);
    ys.set(index, span.to);
    own.set(index, span.to - span.from);
  }
  // Points with places stay in the order of the series. Categories come in the order of the axis,
  // with blanks, because a moving average counts these as steps.
  return { row: places ? [...xs.keys()] : first.inOrder(plotted.ptCount), xs, ys, own };
}

function drawErrorBars(
  { picture, looks }: DrawingTools,
  bars: CErrBars,
  spots: readonly Spot[],
  { xs, ys, own }: Sample,
  axes: Axes,
): void {
  // Bars along x need values on both axes; on a chart with categories the direction is ignored.
  const isByX = bars.errDir === st_errdirX && axes.across.isValues && axes.upright.isValues;
  // Where the upright axis has the categories, values run across, and so do their bars.
  const isAcross = isByX || !axes.upright.isValues;
  const axis = isAcross ? axes.across : axes.upright;
  const pen = looks.errorLine(bars.spPr);
  const known = isByX ? xs : ys;
  // In a stack, a bar starts from the top of the pile, but its length comes from the value alone.
  const measured = isByX ? xs : own;
  const all = [...measured.values()];
  for (const { index, point } of spots) {
    const value = known.get(index);
    if (value === undefined) continue;
    const [plus, minus] = errorAmounts(bars, all, measured.get(index)!, index);
    // Drops a side of 0, so that bars with one side get one stroke and no cap on the point itself.
    const ends = [plus, -minus].filter(Boolean);
    const [x, y] = point;
    for (const reach of ends) {
      // The end is placed as a value, not as a distance from the point: on a logarithmic axis,
      // equal amounts above and below have different lengths on paper.
      const end = axis.place(value + reach);
      picture.path({ pen }, (path) => {
        path.move(x, y);
        if (isAcross) path.line(end, y);
        else path.line(x, end);
        if (bars.noEndCap) return;
        // The cap crosses the end at a right angle, with capReach to either side.
        path.move(isAcross ? end : x - capReach, isAcross ? y - capReach : end);
        path.line(isAcross ? end : x + capReach, isAcross ? y + capReach : end);
      });
    }
  }
}

const widestShare = 0.8;
const general = 'General';
/** What the curve is, and how well it meets the points: where people have put it, or before the end of the line. */
function drawTrendlineLabel(
  { box: plot, looks, picture }: DrawingTools,
  line: CTrendLine,
  curve: TrendCurve,
  [x, y]: Point,
  style: ChartTextStyle,
  taken: Box[],
): void {
  const { dispEq, dispRSqr, trendlineLbl: label, trendlineType } = line;
  const code = label?.numFmt?.formatCode || general;
  const write = (value: number, round = roundedTerm): string =>
    oNumFormatCache.get(code).formatToChart(code === general ? round(value) : value);
  const parts = [
    dispEq && equationText(curve, trendlineType, (value) => write(value)),
    dispRSqr && curve.rSquared !== null && `R² = ${write(curve.rSquared, roundedFit)}`,
  ];
  const space = line.getChartSpace();
  // Without a chart space, the room for the label ends at the far edges of the plot.
  const [width, height] = [space?.extX ?? plot.x + plot.w, space?.extY ?? plot.y + plot.h];
  // A text that people wrote replaces the equation and R² as a whole.
  const source = label?.tx?.rich ?? parts.filter(Boolean).join('\n');
  const text = new ChartText(style.with(formattingOf(label?.txPr)), source).fit(widestShare * width);
  const { w, h } = text;
  // The label ends where the line does and stands a little above it, but not above the top of the
  // plot.
  let [left, top] = [x - w, Math.max(plot.y, y - h - capReach)];
  const isCovered = ({ x: otherX, y: otherY, w: otherW, h: otherH }: Box): boolean =>
    left < otherX + otherW && otherX < left + w && top < otherY + otherH && otherY < top + h;
  // isCovered reads `top` anew for each box, so a move counts for the boxes after it. A label at
  // 10 that meets a box from 8 to 12 goes to 12.
  for (const other of taken) if (isCovered(other)) top = other.y + other.h;
  const { layout } = label ?? {};
  // Where a layout gives a place, it comes after the search for free room and so has the last
  // word. Without a chart space, the place found above stays.
  left = space?.calculatePosByLayout(left, layout?.xMode, layout?.x, w, width) ?? left;
  top = space?.calculatePosByLayout(top, layout?.yMode, layout?.y, h, height) ?? top;
  // The outer limit is 0, so a text that is larger than its room keeps its beginning and loses its
  // end.
  text.moveTo(Math.max(0, Math.min(left, width - w)), Math.max(0, Math.min(top, height - h)));
  // Noted after all moves, so that later labels make way for where it really stands.
  taken.push(text.box);
  picture.of(new TrendlineLabelPart(line), () => {
    picture.path(looks.box(label?.spPr), (path) => path.rectangle(text.box.x, text.box.y, w, h));
    picture.text(text);
  });
}

/** Values from one to another, as far from each other on paper as the next ones. */
function placesBetween(axis: ChartAxis, from: number, to: number): number[] {
  // On a logarithmic axis, even steps on paper are equal ratios: halfway from 1 to 100 lies 1 *
  // 100 ** 0.5 = 10. From zero or below there is no such ratio, and the values are spread evenly.
  const isEven = !axis.logBase || from <= 0;
  return Array.from({ length: steps + 1 }, (_, step) =>
    isEven ? from + (step / steps) * (to - from) : from * (to / from) ** (step / steps),
  );
}

/** Gives what draws the labels of the lines: they may stand beside the plot. */
function drawTrendlines(
  tools: DrawingTools,
  series: CSeriesBase,
  sample: Sample,
  { across, upright }: Axes,
  style: ChartTextStyle,
  taken: Box[],
): (() => void)[] {
  const { picture, looks, box } = tools;
  const labels: (() => void)[] = [];
  const isLying = !upright.isValues;
  const [first, second] = isLying ? [upright, across] : [across, upright];
  // Samples count categories from 1, but the axis places them from 0.
  const shift = first.isValues ? 0 : 1;
  const xs = [...sample.xs.values()];
  const ys = [...sample.ys.values()];
  const put = (x: number, y: number): Point => {
    const [a, b] = [first.place(x - shift), second.place(y)];
    return isLying ? [b, a] : [a, b];
  };
  const averages = (period: number): Point[] => {
    const { row, xs: known, ys: values } = sample;
    // Places in the row count from 1 and leave gaps for blanks: with values at the first and third
    // of three categories, they are 1 and 3.
    const places = row.flatMap((index, at) => (values.has(index) ? at + 1 : []));
    const shown = places.map((place) => values.get(row[place - 1]!)!);
    return _getMAline(places, shown, places.at(-1) ?? 0, period).map(([place, y]) => {
      // Turns a place back into the number of its point.
      const index = row[place - 1]!;
      // An averaged place may fall on a blank, which has no x in the sample; its category gives
      // one.
      return [known.get(index) ?? first.category(index) + 1, y];
    });
  };
  for (const line of series.trendlines) {
    const pen = looks.strongLine(line.spPr);
    const curve = isMovingAverage(line) ? null : fitTrend(xs, ys, line);
    const from = xs.reduce((least, x) => Math.min(least, x), Infinity) - (line.backward ?? 0);
    const to = xs.reduce((most, x) => Math.max(most, x), -Infinity) + (line.forward ?? 0);
    // A fit that failed leaves no points, so neither line nor label is drawn.
    const along = curve
      ? placesBetween(first, from, to).map((x): Point => [x, curve.valueAt(x)])
      : isMovingAverage(line)
        ? averages(line.period ?? 2)
        : [];
    // A logarithmic axis has no place for zero or less. Such points drop out, and those around
    // them are joined straight.
    const points = along.filter(([, y]) => isRealNumber(y) && (!second.logBase || y > 0)).map((point) => put(...point));
    if (points.length < 2) continue;
    picture.path({ pen, part: new TrendlinePart(line) }, (path) => {
      path.move(...points[0]!);
      for (const point of points.slice(1)) path.line(...point);
    });
    if (!curve || (!line.dispEq && !line.dispRSqr)) continue;
    const isSeen = ([x, y]: Point): boolean => x <= box.x + box.w && y >= box.y && y <= box.y + box.h;
    // A forecast can leave the plot, so the label goes to the last point that is still seen, or to
    // the very last if none is.
    const end = points.findLast(isSeen) ?? points.at(-1)!;
    // Put off until the clipped drawing is over, because a label may reach out of the plot.
    labels.push(() => drawTrendlineLabel(tools, line, curve, end, style, taken));
  }
  return labels;
}

/** Draws the error bars and the trend lines of all series whose points are known. */
export function drawOverlays(
  tools: DrawingTools,
  spots: readonly LabelSpot[],
  axes: Axes,
  style: ChartTextStyle,
): void {
  const withPoint = spots.filter((spot): spot is Spot => spot.point !== undefined);
  const taken: Box[] = [];
  for (const series of new Set(withPoint.map((spot) => spot.series))) {
    if (!series.errBars.length && !series.trendlines.length) continue;
    const own = withPoint.filter((spot) => spot.series === series);
    // Each series here comes from a spot with a point, so there is a first one. The axis passed on
    // is the one that doesn't carry the values, or the one across if both do.
    const sample = sampleOf(own[0]!.plotted, series, axes.upright.isValues ? axes.across : axes.upright);
    // Filled inside the callback and read after it, so `within` has to run its callback at once.
    let labels: (() => void)[] = [];
    tools.picture.within(tools.box, () => {
      for (const bars of series.errBars) drawErrorBars(tools, bars, own, sample, axes);
      labels = drawTrendlines(tools, series, sample, axes, style, taken);
    });
    for (const draw of labels) draw();
  }
}
