import type { CSurfaceChart } from '../model/typedCharts.ts';
import type { ChartAxis } from './ChartAxis.ts';
import type { ChartLooks } from './ChartLooks.ts';
import type { Look } from './ChartPicture.ts';
import type { ChartView, Place } from './ChartView.ts';
import type { DrawingTools } from './drawing.ts';
import type { PlottedChart } from './PlottedChart.ts';

/** The length in which the axis of a surface is scaled: its bands do not depend on the room that the chart has. */
export const surfaceScale = 50;

const wireWidth = 9525;

/** What a band of a surface between two marks of the axis looks like. A net of wires has the colours in its lines. */
export function bandLook(looks: ChartLooks, chart: CSurfaceChart, band: number, count: number): Look {
  const { brush, pen } = looks.own(chart.bandFmts.find(({ idx }) => idx === band)?.spPr);
  const usual = looks.fill(looks.styleFill(band, count));
  if (!chart.isWireframe()) return { brush: brush ?? usual, pen: pen ?? null };
  return { brush: pen?.Fill ?? usual, pen: pen ?? looks.line(wireWidth, usual) };
}

/** The part of an outline above a height, or below it. */
function cut(outline: readonly Place[], height: number, isAbove: boolean): Place[] {
  const sign = isAbove ? 1 : -1;
  return outline.flatMap((place, index) => {
    const next = outline[(index + 1) % outline.length]!;
    const [here, there] = [(place[1] - height) * sign, (next[1] - height) * sign];
    const kept = here >= 0 ? [place] : [];
    if (here * there >= 0) return kept;
    const share = here / (here - there);
    const between = (axis: 0 | 2): number => place[axis] + share * (next[axis] - place[axis]);
    return [...kept, [between(0), height, between(2)] as const];
  });
}

/** The values of all series as a surface over categories and series, coloured by height. */
export function drawSurface(
  { picture, looks }: DrawingTools,
  view: ChartView,
  chart: CSurfaceChart,
  plotted: PlottedChart,
  categories: ChartAxis,
  values: ChartAxis,
): void {
  const rows = plotted.series.length;
  const heights = values.marks.map(({ value }) => values.place(value)).sort((one, other) => one - other);
  const point = (row: number, index: number): Place => [
    categories.place(categories.category(index)),
    values.placeWithin(plotted.value(row, index) ?? 0),
    rows > 1 ? (row / (rows - 1)) * view.d : 0,
  ];
  const cells = Array.from({ length: Math.max(0, rows - 1) }, (_, row) =>
    Array.from({ length: Math.max(0, plotted.ptCount - 1) }, (_none, index) => [
      point(row, index),
      point(row, index + 1),
      point(row + 1, index + 1),
      point(row + 1, index),
    ]),
  ).flat();
  const bands = heights.slice(1).map((_top, band) => bandLook(looks, chart, band, heights.length - 1));
  /** An outline, or a line, in the colours of the heights that it passes. */
  const drawInBands = (outline: readonly Place[]): void => {
    for (const [band, { brush, pen }] of bands.entries()) {
      const piece = cut(cut(outline, heights[band]!, true), heights[band + 1]!, false);
      if (piece.length < Math.min(outline.length, 3)) continue;
      const look = chart.isWireframe() ? { pen } : { brush, pen };
      picture.path(look, (path) => path.polygon(piece.map((place) => view.project(place))));
    }
  };
  const corner = ([x, , z]: Place): Place => [x, 0, z];
  for (const cell of cells.sort(([one], [other]) => view.order(corner(one!), corner(other!)))) {
    if (chart.isWireframe()) for (const [at, place] of cell.entries()) drawInBands([place, cell[(at + 1) % 4]!]);
    else drawInBands(cell);
  }
}
