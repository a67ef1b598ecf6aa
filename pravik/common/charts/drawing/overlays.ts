import { isRealNumber } from '../../format/base/comparison.ts';
import { ERR_BAR_TYPE_MINUS, ERR_BAR_TYPE_PLUS, st_errdirX } from '../model/constants.ts';
import type { CErrBars } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { TrendlinePart } from '../selection/ChartPart.ts';
import type { ChartAxis } from './ChartAxis.ts';
import { ChartText, type ChartTextStyle, formattingOf } from './ChartText.ts';
import type { DrawingTools, LabelSpot, Point } from './drawing.ts';
import { errorAmounts } from './overlayReach.ts';
import { _getMAline, equationText, fitTrend, isMovingAverage } from './trendlines.ts';

// What is drawn over the series: how far the values may be off, and where they lead.

const capReach = 1;
const steps = 80;

interface Axes {
  readonly across: ChartAxis;
  readonly upright: ChartAxis;
}
type Spot = LabelSpot & { readonly point: Point };

function drawErrorBars({ picture, looks }: DrawingTools, bars: CErrBars, spots: readonly Spot[], axes: Axes): void {
  const isAcross = axes.upright.isValues ? bars.errDir === st_errdirX && axes.across.isValues : true;
  const axis = isAcross ? axes.across : axes.upright;
  const pen = looks.strongLine(bars.spPr);
  const at = spots.map(({ point }) => axis.valueAt(point[isAcross ? 0 : 1]));
  for (const [position, { index, point }] of spots.entries()) {
    const value = at[position]!;
    const [plus, minus] = errorAmounts(bars, at, value, index);
    const ends = [
      bars.errBarType === ERR_BAR_TYPE_MINUS ? 0 : plus,
      bars.errBarType === ERR_BAR_TYPE_PLUS ? 0 : -minus,
    ].filter(Boolean);
    const [x, y] = point;
    for (const reach of ends) {
      const end = axis.place(value + reach);
      picture.path({ pen }, (path) => {
        path.move(x, y);
        if (isAcross) path.line(end, y);
        else path.line(x, end);
        if (bars.noEndCap) return;
        path.move(isAcross ? end : x - capReach, isAcross ? y - capReach : end);
        path.line(isAcross ? end : x + capReach, isAcross ? y + capReach : end);
      });
    }
  }
}

/** Gives what draws the labels of the lines: they may stand beside the plot. */
function drawTrendlines(
  { picture, looks }: DrawingTools,
  series: CSeriesBase,
  spots: readonly Spot[],
  { across, upright }: Axes,
  style: ChartTextStyle,
): (() => void)[] {
  const labels: (() => void)[] = [];
  const isLying = !upright.isValues;
  const [first, second] = isLying ? [upright, across] : [across, upright];
  // Categories count from 1.
  const shift = first.isValues ? 0 : 1;
  const xs = spots.map(({ index, point }) =>
    first.isValues ? first.valueAt(point[0]) : first.category(index) + shift,
  );
  const ys = spots.map(({ point }) => second.valueAt(point[isLying ? 0 : 1]));
  const put = (x: number, y: number): Point => {
    const [a, b] = [first.place(x - shift), second.place(y)];
    return isLying ? [b, a] : [a, b];
  };
  for (const line of series.trendlines) {
    const pen = looks.strongLine(line.spPr);
    const curve = isMovingAverage(line) ? null : fitTrend(xs, ys, line);
    const from = xs.reduce((least, x) => Math.min(least, x), Infinity) - (line.backward ?? 0);
    const to = xs.reduce((most, x) => Math.max(most, x), -Infinity) + (line.forward ?? 0);
    const points = curve
      ? Array.from({ length: steps + 1 }, (_, step) => from + (step / steps) * (to - from))
          .map((x) => put(x, curve.valueAt(x)))
          .filter(([x, y]) => isRealNumber(x) && isRealNumber(y))
      : isMovingAverage(line)
        ? _getMAline(
            xs.map((_x, index) => (first.isValues ? index + 1 : xs[index]!)),
            ys,
            spots.at(-1)!.index + 1,
            line.period ?? 2,
          ).map(([place, y]) => (first.isValues ? put(xs[place - 1]!, y) : put(place, y)))
        : [];
    if (points.length < 2) continue;
    picture.path({ pen, part: new TrendlinePart(line) }, (path) => {
      path.move(...points[0]!);
      for (const point of points.slice(1)) path.line(...point);
    });
    if (!curve || (!line.dispEq && !line.dispRSqr)) continue;
    labels.push(() => {
      const label = line.trendlineLbl;
      const parts = [
        line.dispEq && equationText(curve, line.trendlineType),
        line.dispRSqr && curve.rSquared !== null && `R² = ${Number(curve.rSquared.toPrecision(4))}`,
      ];
      const source = label?.tx?.rich ?? parts.filter(Boolean).join('\n');
      const text = new ChartText(style.with(formattingOf(label?.txPr)), source);
      const [x, y] = points.at(-1)!;
      picture.text(text.centre(x - text.w / 2, Math.max(text.h / 2, y - text.h / 2 - capReach)));
    });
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
  for (const series of new Set(withPoint.map((spot) => spot.series))) {
    if (!series.errBars.length && !series.trendlines.length) continue;
    const own = withPoint.filter((spot) => spot.series === series);
    let labels: (() => void)[] = [];
    tools.picture.within(tools.box, () => {
      for (const bars of series.errBars) drawErrorBars(tools, bars, own, axes);
      labels = drawTrendlines(tools, series, own, axes, style);
    });
    for (const draw of labels) draw();
  }
}
