import { seriesInOrder } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CSeriesBase } from '../../common/charts/model/series.ts';
import { Range } from '../base/Range.ts';
import type { Reading } from '../dependencies/nodes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { rangesOf } from './chartCells.ts';
import { spansOf } from './seriesOfRange.ts';

const formulasOf = (series: CSeriesBase): string[] =>
  [series.tx, series.getCategories(), series.getNumbers(), series.getSizes()].flatMap(
    (source) => source?.getFormula() || [],
  );

/** The cells that a chart shows: what its rows and columns have in common. None where they are on several sheets. */
export function chartRange(space: CChartSpace, ws: Worksheet): readonly Reading[] {
  const readings = space.getAllSeries().flatMap((series) => formulasOf(series).flatMap((one) => rangesOf(one, ws)));
  const [first] = readings;
  if (!first || readings.some((other) => other.ws !== first.ws)) return [];
  const ranges = readings.map(({ range }) => range);
  const columns = spansOf(ranges, 'c1', 'c2');
  return spansOf(ranges, 'r1', 'r2').flatMap(([r1, r2]) =>
    columns.map(([c1, c2]) => ({ ws: first.ws, range: new Range(c1, r1, c2, r2) })),
  );
}

/** Whether the series of a chart run down the columns. */
export function isInColumns(space: CChartSpace, ws: Worksheet): boolean {
  const all = seriesInOrder(space).map((series) => rangesOf(series.getNumbers()?.getFormula() ?? '', ws));
  const [[first, ...others] = [], [next] = []] = all;
  if (!first) return true;
  const { r1, c1 } = first.range;
  const { r2, c2 } = (others.at(-1) ?? first).range;
  // Those of one point each stand beside each other, or below.
  return r1 === r2 && c1 === c2 && next ? next.range.r1 === r1 : r2 - r1 >= c2 - c1;
}
