import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import type { CPieSeries, CSeriesBase } from '../model/series.ts';
import type { CDoughnutChart, CPieChart } from '../model/typedCharts.ts';
import type { ChartPath } from './ChartPath.ts';
import type { DrawingTools, Point } from './drawing.ts';
import type { PlottedChart } from './PlottedChart.ts';

const turn = 2 * Math.PI;
const percent = 100;
const usualHole = 50;
const labelGap = 1;
/** How much of the room a pie takes that has labels around it. */
const labelledShare = 0.8;
/** The same where one side has more labels than lines. */
const crowdedShare = 0.65;
const lineHeight = 4;
/** How soon the labels of slices that look to the front stand wholly below the edge. */
const steepness = 3;

export interface Slice {
  readonly index: number;
  readonly value: number;
  readonly share: number;
  /** Clockwise from the right, in radians. */
  readonly start: number;
  readonly sweep: number;
}

/** Deals a full turn out to values, clockwise or the other way round. */
export function dealOut(values: readonly number[], first: number, isAgainstClock = false): Slice[] {
  const sum = values.reduce((total, value) => total + value, 0);
  let start = first;
  return values.map((value, index) => {
    const share = sum > 0 ? value / sum : 0;
    const sweep = share * turn;
    if (isAgainstClock) start -= sweep;
    const slice = { index, value, share, start, sweep };
    if (!isAgainstClock) start += sweep;
    return slice;
  });
}

/** The slices of a series, from an angle on that counts in degrees from the top. */
export const slicesOf = (plotted: PlottedChart, row: number, firstAngle: number): Slice[] =>
  dealOut(
    Array.from({ length: plotted.ptCount }, (_, index) => Math.abs(plotted.value(row, index) ?? 0)),
    ((firstAngle - 90) / 360) * turn,
    (plotted.chart as { againstClock?: boolean | null }).againstClock === true,
  );

export function traceSlice(
  path: ChartPath,
  [x, y]: Point,
  radius: number,
  tilt: number,
  { start, sweep }: Slice,
): void {
  if (sweep > turn - 1e-9) {
    path.ellipse(x, y, radius, radius * tilt);
    return;
  }
  path.move(x, y);
  path.line(x + radius * Math.cos(start), y + radius * Math.sin(start) * tilt);
  path.arc(x, y, radius, radius * tilt, start, sweep);
  path.close();
}

/** Whether a line from the middle of a pie goes through a box around a point. Both count from that middle. */
function crossesBox([x, y]: Point, w: number, h: number, [ex, ey]: Point): boolean {
  let [from, to] = [0, 1];
  for (const [length, low, high] of [
    [ex, x - w / 2, x + w / 2],
    [ey, y - h / 2, y + h / 2],
  ] as const) {
    if (length === 0) {
      if (low > 0 || high < 0) return false;
      continue;
    }
    from = Math.max(from, Math.min(low / length, high / length));
    to = Math.min(to, Math.max(low / length, high / length));
  }
  return from < to;
}

/** The place of a label on, in or beside a slice. */
export function besideSlice(
  [x, y]: Point,
  radius: number,
  tilt: number,
  { start, sweep }: Slice,
): (position: number, w: number, h: number) => Point {
  const angle = start + sweep / 2;
  const [c, s] = [Math.cos(angle), Math.sin(angle)];
  const at = (distance: number): Point => [x + distance * c, y + distance * s * tilt];
  /** How far from the middle a label stands that touches the rim from within or from outside; null where it has no room. */
  const touching = (w: number, h: number, isOutside: boolean): number | null => {
    const [halfW, halfH] = [w / 2, h / 2 / tilt];
    const rim = radius + (isOutside ? labelGap : -labelGap);
    const [beside, under] = [(rim + halfW) / Math.abs(c), (rim + halfH) / Math.abs(s)];
    // One of its sides touches the rim, else a corner does.
    if (isOutside && beside * Math.abs(s) <= halfH) return beside;
    if (isOutside && under * Math.abs(c) <= halfW) return under;
    const along = Math.abs(c) * halfW + Math.abs(s) * halfH;
    const left = Math.sqrt(Math.max(0, along ** 2 + rim ** 2 - halfW ** 2 - halfH ** 2));
    const distance = isOutside ? left + along : left - along;
    return distance > 0 ? distance : null;
  };
  const isInSlice = (distance: number, w: number, h: number): boolean =>
    sweep > turn - 1e-9 ||
    [start, start + sweep].every((edge) => {
      const rim: Point = [radius * Math.cos(edge), radius * Math.sin(edge) * tilt];
      return !crossesBox([distance * c, distance * s * tilt], w, h, rim);
    });
  return (position, w, h) => {
    if (position === Position.ctr) return at(radius / 2);
    const inside = touching(w, h, false);
    if (position === Position.inEnd) return at(inside ?? radius / 2);
    if (position === Position.bestFit && inside !== null && isInSlice(inside, w, h)) return at(inside);
    return at(touching(w, h, true)!);
  };
}

const explosionOf = (series: CSeriesBase, index: number): number =>
  (series.getDptByIdx(index)?.explosion ?? (series as CPieSeries).explosion ?? 0) / percent;

/** How a pie that is seen from above at an angle looks: flatter, with an edge. */
export interface PieDepth {
  readonly tilt: number;
  /** The height of the edge for a radius. */
  readonly edge: number;
  /** By how many degrees the first slice is turned from the top. */
  readonly turn: number;
}

/** How many lines the labels around a pie have: it must leave room for them. */
function linesAround({ chart, series }: PlottedChart): number {
  const lines = series.map((one) => {
    const { bDelete, dLblPos, showCatName, showPercent, showVal } = one.dLbls ?? chart.dLbls ?? {};
    const isShown = !bDelete && (showVal || showPercent || showCatName);
    if (!isShown || ![Position.outEnd, Position.bestFit].includes((dLblPos ?? Position.bestFit) as 0)) return 0;
    return showPercent && showCatName ? 2 : 1;
  });
  return Math.max(0, ...lines);
}

/** How many slices look to the side that has more of them. */
function mostBeside(slices: readonly Slice[]): number {
  const shown = slices.filter(({ sweep }) => sweep > 0);
  const left = shown.filter(({ start, sweep }) => Math.cos(start + sweep / 2) < 0).length;
  return Math.max(left, shown.length - left);
}

/** A pie of the first series that has values. */
export function drawPieChart(tools: DrawingTools, plotted: PlottedChart, depth?: PieDepth): void {
  const {
    edge,
    tilt,
    turn: first,
  } = depth ?? {
    tilt: 1,
    edge: 0,
    turn: (plotted.chart as CPieChart).firstSliceAng ?? 0,
  };
  const row = Math.max(
    0,
    plotted.series.findIndex((series) => series.getValLit()?.pts.length),
  );
  const series = plotted.series[row];
  if (!series) return;
  const { box, isPlaced, looks, picture } = tools;
  const slices = slicesOf(plotted, row, first);
  const farthest = Math.max(0, ...slices.map(({ index }) => explosionOf(series, index)));
  const room = Math.min(box.w, box.h / (tilt + edge / 2)) / 2;
  const lines = isPlaced ? 0 : linesAround(plotted);
  const share = mostBeside(slices) * lines * lineHeight > box.h ? crowdedShare : labelledShare;
  const labelled = Math.max(room / 2, Math.min(room * share, box.h / (2 * tilt + edge) - lines * lineHeight));
  const radius = (lines ? labelled : room) / (1 + farthest);
  const height = radius * edge;
  const middleX = box.x + box.w / 2;
  const middleY = box.y + (box.h - height) / 2;
  const centreOf = ({ index, start, sweep }: Slice): Point => {
    const distance = explosionOf(series, index) * radius;
    const angle = start + sweep / 2;
    return [middleX + distance * Math.cos(angle), middleY + distance * Math.sin(angle) * tilt];
  };
  if (height > 0) drawEdges(tools, series, slices, centreOf, radius, tilt, height);
  for (const slice of slices) {
    const centre = centreOf(slice);
    if (slice.sweep > 0)
      picture.path(looks.area(series, slice.index), (path) => traceSlice(path, centre, radius, tilt, slice));
    const middle = slice.start + slice.sweep / 2;
    tools.spots.push({
      plotted,
      series,
      index: slice.index,
      rim: [centre[0] + radius * Math.cos(middle), centre[1] + radius * tilt * Math.sin(middle)],
      pie: { x: middleX, y: middleY, rx: radius * (1 + farthest), ry: radius * (1 + farthest) * tilt },
      value: plotted.value(row, slice.index) ?? 0,
      share: slice.share,
      usual: Position.bestFit,
      place: besideSlice(centre, radius, tilt, slice),
      edge: height * Math.max(0, Math.min(1, steepness * Math.sin(middle))),
    });
  }
}

const sideShade = 65_000;

/** The sides of the slices that are seen from the front: those behind first. */
function drawEdges(
  { picture, looks }: DrawingTools,
  series: CSeriesBase,
  slices: readonly Slice[],
  centreOf: (slice: Slice) => Point,
  radius: number,
  tilt: number,
  height: number,
): void {
  const sides = slices.flatMap((slice) => {
    if (slice.sweep <= 0) return [];
    const [x, y] = centreOf(slice);
    const look = looks.shade(looks.area(series, slice.index), sideShade);
    const rim = (angle: number): Point => [x + radius * Math.cos(angle), y + radius * Math.sin(angle) * tilt];
    const { start, sweep } = slice;
    const cuts =
      explosionOf(series, slice.index) > 0
        ? [start, start + sweep].map((angle) => {
            const [rx, ry] = rim(angle);
            const draw = (): void =>
              picture.path(look, (path) =>
                path.polygon([
                  [x, y],
                  [rx, ry],
                  [rx, ry + height],
                  [x, y + height],
                ]),
              );
            return { depth: (y + ry) / 2, draw };
          })
        : [];
    // What of the rim looks to the front: the half from the right over the bottom to the left.
    const fronts = [-turn, 0, turn].flatMap((whole) => {
      const from = Math.max(start, whole);
      const to = Math.min(start + sweep, whole + Math.PI);
      if (to <= from) return [];
      const draw = (): void =>
        picture.path(look, (path) => {
          path.move(...rim(from));
          path.arc(x, y, radius, radius * tilt, from, to - from);
          const [ex, ey] = rim(to);
          path.line(ex, ey + height);
          path.arc(x, y + height, radius, radius * tilt, to, from - to);
          path.close();
        });
      return { depth: y + radius * tilt * Math.sin((from + to) / 2), draw };
    });
    return [...cuts, ...fronts];
  });
  for (const { draw } of sides.sort((one, other) => one.depth - other.depth)) draw();
}

/** A ring for each series, the first one inside. */
export function drawDoughnutChart(tools: DrawingTools, plotted: PlottedChart): void {
  const { box, looks, picture } = tools;
  const { firstSliceAng, holeSize } = plotted.chart as CDoughnutChart;
  // Only the outer ring can come apart: the others have no room.
  const outside = plotted.series.at(-1);
  const pulledOut = (series: CSeriesBase, index: number): number =>
    series === outside ? explosionOf(series, index) : 0;
  const farthest = Array.from({ length: plotted.ptCount }, (_, index) => (outside ? pulledOut(outside, index) : 0));
  const radius = Math.min(box.w, box.h) / 2 / (1 + Math.max(0, ...farthest));
  const hole = (radius * (holeSize ?? usualHole)) / percent;
  const ring = (radius - hole) / Math.max(1, plotted.series.length);
  for (const [row, series] of plotted.series.entries()) {
    const inner = hole + row * ring;
    const outer = inner + ring;
    for (const slice of slicesOf(plotted, row, firstSliceAng ?? 0)) {
      const { index, share, start, sweep } = slice;
      if (sweep <= 0) continue;
      const end = start + sweep;
      const distance = pulledOut(series, index) * radius;
      const x = box.x + box.w / 2 + distance * Math.cos(start + sweep / 2);
      const y = box.y + box.h / 2 + distance * Math.sin(start + sweep / 2);
      picture.path(looks.area(series, index), (path) => {
        path.move(x + inner * Math.cos(start), y + inner * Math.sin(start));
        path.line(x + outer * Math.cos(start), y + outer * Math.sin(start));
        path.arc(x, y, outer, outer, start, sweep);
        path.line(x + inner * Math.cos(end), y + inner * Math.sin(end));
        path.arc(x, y, inner, inner, end, -sweep);
        path.close();
      });
      const middle = (inner + outer) / 2;
      const angle = start + sweep / 2;
      const place = (): Point => [x + middle * Math.cos(angle), y + middle * Math.sin(angle)];
      const value = plotted.value(row, index) ?? 0;
      tools.spots.push({ plotted, series, index, value, share, usual: Position.ctr, place });
    }
  }
}
