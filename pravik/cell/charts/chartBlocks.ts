import { seriesInOrder } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { SourceSeries } from '../../common/charts/model/series.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { rangesOf, sourceOf } from './chartCells.ts';
import { levelsIn } from './readCells.ts';

// The cells of a chart as people see them on the sheet: a block of numbers, with the names beside it.

export type BlockName = 'values' | 'names' | 'categories';

export interface ChartBlocks {
  readonly ws: Worksheet;
  readonly values: Range;
  readonly names: Range | null;
  readonly categories: Range | null;
  /** Series run down the columns. */
  readonly isDown: boolean;
  /** The categories are numbers: places along the axis. */
  readonly arePlaces: boolean;
}

const areaOf = (range: Range): number => range.getWidth() * range.getHeight();

/** The block that the cells of some formulas fill without a gap. Null for none; undefined where they stand apart. */
function blockOf(formulas: readonly (string | null | undefined)[], ws: Worksheet): Range | null | undefined {
  const named = formulas.filter(Boolean);
  if (named.length === 0) return null;
  const readings = named.flatMap((formula) => rangesOf(formula!, ws));
  const [first, ...others] = readings;
  if (!first || readings.length < formulas.length || readings.some((one) => one.ws !== ws)) return undefined;
  const block = others.reduce((all, { range }) => all.union(range), first.range.clone());
  return areaOf(block) === readings.reduce((sum, { range }) => sum + areaOf(range), 0) ? block : undefined;
}

/** Null for a chart whose cells aren't blocks of this sheet. */
export function blocksOf(space: CChartSpace, ws: Worksheet): ChartBlocks | null {
  const series = seriesInOrder(space);
  const [first] = series;
  if (!first || space.isChartEx() || space.pivotSource || series.some((one) => one.getSizes())) return null;
  const values = blockOf(
    series.map((one) => one.getNumbers()?.getFormula()),
    ws,
  );
  const names = blockOf(
    series.map((one) => one.tx?.getFormula()),
    ws,
  );
  const shared = new Set(series.map((one) => one.getCategories()?.getFormula()));
  const categories = shared.size === 1 ? blockOf([...shared], ws) : undefined;
  if (!values || names === undefined || categories === undefined) return null;
  const line = blockOf([first.getNumbers()?.getFormula()], ws)!;
  const isDown = line.isOneCell() ? values.getWidth() >= values.getHeight() : line.getHeight() >= line.getWidth();
  return { ws, values, names, categories, isDown, arePlaces: first.getCategories()?.numRef !== null };
}

/** The series of a chart with rows for columns. Null where not both have names: which cells are names has to be found then. */
export function turnedSeries(space: CChartSpace, ws: Worksheet): SourceSeries[] | null {
  const blocks = space.getAllSeries().some((one) => 'xVal' in one) ? null : blocksOf(space, ws);
  if (!blocks?.names || !blocks.categories) return null;
  const { names, categories, isDown } = blocks;
  return seriesOfBlocks({ ...blocks, names: categories, categories: names, isDown: !isDown, arePlaces: false });
}

/** The columns of one range and the rows of another. */
const crossing = (columns: Range, rows: Range): Range => new Range(columns.c1, rows.r1, columns.c2, rows.r2);

/** The blocks after one of them was changed: the others go along. */
export function withBlock(blocks: ChartBlocks, name: BlockName, range: Range): ChartBlocks {
  const { isDown } = blocks;
  const along = (block: Range | null, other: Range, isBesideRows: boolean): Range | null =>
    block && (isBesideRows ? crossing(block, other) : crossing(other, block));
  let { values } = blocks;
  if (name === 'values') values = range;
  else values = (name === 'categories') === isDown ? crossing(values, range) : crossing(range, values);
  return {
    ...blocks,
    values,
    names: name === 'names' ? range : along(blocks.names, values, !isDown),
    categories: name === 'categories' ? range : along(blocks.categories, values, isDown),
  };
}

export function seriesOfBlocks({ ws, values, names, categories, isDown, arePlaces }: ChartBlocks): SourceSeries[] {
  const lines = categories && !arePlaces ? levelsIn([{ ws, range: categories }], true, isDown) : null;
  const cat = categories && { ...sourceOf({ ws, range: categories }, arePlaces), arePlaces, lines };
  const [first, last] = isDown ? [values.c1, values.c2] : [values.r1, values.r2];
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const at = first + index;
    const across = isDown ? new Range(at, 0, at, 0) : new Range(0, at, 0, at);
    const lineIn = (block: Range): Range => (isDown ? crossing(across, block) : crossing(block, across));
    return {
      Val: sourceOf({ ws, range: lineIn(values) }, true),
      Cat: cat,
      TxCache: names && sourceOf({ ws, range: lineIn(names) }, false),
    };
  });
}
