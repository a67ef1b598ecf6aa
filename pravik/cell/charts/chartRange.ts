import { seriesInOrder } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CSeriesBase } from '../../common/charts/model/series.ts';
import type { Range } from '../base/Range.ts';
import type { Reading } from '../dependencies/nodes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { rangesOf } from './chartCells.ts';

const formulasOf = (series: CSeriesBase): string[] =>
  [series.tx, series.getCategories(), series.getNumbers(), series.getSizes()].flatMap(
    (source) => source?.getFormula() || [],
  );

/** The block of cells that a chart shows; null where its cells stand apart. */
export function chartRange(space: CChartSpace, ws: Worksheet): Reading | null {
  const readings = space.getAllSeries().flatMap((series) => formulasOf(series).flatMap((one) => rangesOf(one, ws)));
  const [first, ...others] = readings;
  if (!first || others.some((other) => other.ws !== first.ws)) return null;
  return { ws: first.ws, range: others.reduce<Range>((all, { range }) => all.union(range), first.range.clone()) };
}

/** Whether the series of a chart run down the columns. */
export function isInColumns(space: CChartSpace, ws: Worksheet): boolean {
  const [first] = seriesInOrder(space).flatMap((series) => rangesOf(series.getNumbers()?.getFormula() ?? '', ws));
  return !first || first.range.r2 - first.range.r1 >= first.range.c2 - first.range.c1;
}
