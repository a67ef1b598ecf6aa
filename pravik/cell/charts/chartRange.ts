import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CSeriesBase, SourceSeries } from '../../common/charts/model/series.ts';
import type { Range } from '../base/Range.ts';
import type { Reading } from '../dependencies/nodes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { rangesOf } from './chartCells.ts';
import { seriesOfRange } from './seriesOfRange.ts';

const formulasOf = (series: CSeriesBase): string[] =>
  [series.tx?.getFormula(), series.getCategories()?.getFormula(), series.getNumbers()?.getFormula()].flatMap(
    (formula) => formula || [],
  );

const inOrder = (space: CChartSpace): CSeriesBase[] =>
  space.getAllSeries().toSorted((first, second) => (first.order ?? 0) - (second.order ?? 0));

/** The block of cells that a chart shows; null where its cells stand apart. */
export function chartRange(space: CChartSpace, ws: Worksheet): Reading | null {
  const readings = space.getAllSeries().flatMap((series) => formulasOf(series).flatMap((one) => rangesOf(one, ws)));
  const [first, ...others] = readings;
  if (!first || others.some((other) => other.ws !== first.ws)) return null;
  return { ws: first.ws, range: others.reduce<Range>((all, { range }) => all.union(range), first.range.clone()) };
}

/** Whether the series of a chart run down the columns. */
export function isInColumns(space: CChartSpace, ws: Worksheet): boolean {
  const [first] = inOrder(space).flatMap((series) => rangesOf(series.getNumbers()?.getFormula() ?? '', ws));
  return !first || first.range.r2 - first.range.r1 >= first.range.c2 - first.range.c1;
}

/** Lets a chart show other cells. Its series keep their looks, in their order. */
export function setChartCells(space: CChartSpace, { ws, range }: Reading, isDown?: boolean): boolean {
  const sources = seriesOfRange(ws, range, space.getChartType(), isDown);
  const known = inOrder(space);
  const [model] = known;
  if (!model || !sources.length || space.isChartEx()) return false;
  const fill = (series: CSeriesBase, source: SourceSeries): void => {
    series.setTx(null);
    series.fillFromKweSeries(source, true);
  };
  const { charts } = space.chart!.plotArea!;
  const last = charts.at(-1)!;
  for (const [index, source] of sources.entries()) {
    let series = known[index];
    if (!series) {
      series = (last.series.at(-1) ?? model).createDuplicate();
      space.setNewSeriesIdxAndOrder(series);
      // Its own colour comes from its number.
      series.setSpPr(null);
      last.addSer(series);
    }
    fill(series, source);
  }
  for (const series of known.slice(sources.length))
    for (const chart of charts) if (chart.series.includes(series)) chart.removeSeries(chart.series.indexOf(series));
  return true;
}
