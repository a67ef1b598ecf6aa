import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import type { CellsBeside, ChartFormulas } from '../../common/charts/commands/chartData.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { SourceCells } from '../../common/charts/model/data.ts';
import type { SourceSeries } from '../../common/charts/model/series.ts';
import { createChart } from '../../common/charts/presets/createChart.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { blocksOf, type ChartBlocks, seriesOfBlocks, withBlock } from './chartBlocks.ts';
import { cellsOf, formulaOfAll, rangesOf } from './chartCells.ts';
import { levelsIn } from './readCells.ts';
import { asTexts } from './refreshCharts.ts';
import { regionAround } from './seriesOfRange.ts';

/** All cells of the blocks of a chart. */
const wholeOf = ({ values, names, categories }: ChartBlocks): Range =>
  [names, categories].reduce<Range>((all, block) => (block ? all.union(block) : all), values.clone());

const isSame = (one: ChartBlocks, other: ChartBlocks): boolean =>
  (['values', 'names', 'categories'] as const).every((name) => {
    const [first, second] = [one[name], other[name]];
    return first && second ? first.isEqual(second) : first === second;
  });

/** Without the rows and columns behind the first that neither names nor values fill. */
function filledPart(ws: Worksheet, blocks: ChartBlocks): Range {
  const filled = blocks.values.clone();
  const whole = wholeOf(blocks);
  const isEmpty = (r1: number, c1: number, r2: number, c2: number): boolean =>
    ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((one) => !one.isNullTextString() || undefined) !== true;
  while (filled.c2 > filled.c1 && isEmpty(whole.r1, filled.c2, whole.r2, filled.c2)) filled.c2--;
  while (filled.r2 > filled.r1 && isEmpty(filled.r2, whole.c1, filled.r2, whole.c2)) filled.r2--;
  return filled;
}

/** Cells beside those of all points, one for each, after there came to be more points or fewer. */
function alongPoints(range: Range, { values, isDown }: ChartBlocks, now: Range): Range {
  const [first, last] = isDown ? (['r1', 'r2'] as const) : (['c1', 'c2'] as const);
  const along = range.clone();
  if (range.isOneCell() || range[first] !== values[first] || range[last] !== values[last]) return along;
  [along[first], along[last]] = [now[first], now[last]];
  return along;
}

/** A chart in a text or on a slide, whose data are this workbook. It shows what people add behind its cells, too. */
export class GuestChart {
  /** Stands for it where its cells are marked; null where they can't be moved as a block. */
  readonly space: CChartSpace | null;
  /** Its cells, as long as it shows all that is filled around them. */
  private growing: ChartBlocks | null = null;
  /** What it showed at first, and its cells then. */
  private readonly series: readonly SourceSeries[];
  private readonly opened: ChartBlocks | null = null;
  private readonly arePlaces: boolean;

  constructor(
    private readonly ws: Worksheet,
    formulas: readonly ChartFormulas[],
    private readonly beside: readonly CellsBeside[] = [],
    private readonly isWithHidden = false,
  ) {
    this.series = formulas.map((one) => this.read(one));
    this.arePlaces = formulas.some((one) => one.arePlaces);
    const isSized = formulas.some(({ sizes }) => sizes);
    this.space = isSized ? null : ExecuteNoHistory(() => createChart(Kind.barNormal, this.series, true), null, []);
    if (!this.space) return;
    this.space.worksheet = ws;
    const blocks = blocksOf(this.space, ws);
    const whole = blocks && wholeOf(blocks);
    this.opened = blocks;
    if (whole && regionAround(ws, whole).isEqual(whole) && filledPart(ws, blocks).isEqual(blocks.values))
      this.growing = blocks;
  }

  private read({ name, categories, values, sizes, arePlaces }: ChartFormulas): SourceSeries {
    const cells = (formula: string | null, isNumber: boolean): SourceCells | null =>
      formula ? { Formula: formula, NumCache: cellsOf(rangesOf(formula, this.ws), isNumber, this.isWithHidden) } : null;
    const levels = (formula: string): SourceCells['lines'] => {
      const [numbers] = values ? rangesOf(values, this.ws) : [];
      const isDown = numbers && !numbers.range.isOneCell() ? numbers.range.getWidth() === 1 : undefined;
      return levelsIn(rangesOf(formula, this.ws), this.isWithHidden, isDown)?.map(asTexts);
    };
    // Somebody may have written names over the days.
    const known = cells(categories, false)?.NumCache ?? [];
    const areNumbers = arePlaces && known.every((cell) => !cell || typeof cell.number === 'number');
    return {
      Val: cells(values, true) ?? { Formula: '', NumCache: [] },
      Sizes: cells(sizes, true),
      Cat: categories
        ? { ...cells(categories, areNumbers)!, arePlaces: areNumbers, lines: areNumbers ? null : levels(categories) }
        : null,
      TxCache: cells(name, false),
    };
  }

  /** The cells have changed: there may be more of them, or fewer. Where people have chosen others, these stay. */
  follow(): void {
    const { growing, space, ws } = this;
    const shown = growing && space && blocksOf(space, ws);
    if (!shown || !isSame(shown, growing)) return;
    const { values } = growing;
    const next = filledPart(ws, growing);
    if (next.isEqual(values)) {
      const region = regionAround(ws, values);
      next.r2 = Math.max(values.r1, region.r2);
      next.c2 = Math.max(values.c1, region.c2);
      if (next.isEqual(values)) return;
    }
    this.growing = withBlock(growing, 'values', next);
    const series = seriesOfBlocks(this.growing);
    ExecuteNoHistory(() => setChartSeries(space, series), null, []);
  }

  /** What the chart shows now. */
  readSeries(): SourceSeries[] {
    this.follow();
    const { space, opened, ws } = this;
    const shown = space && blocksOf(space, ws);
    const series = !shown || (opened && isSame(shown, opened)) ? this.series : seriesOfBlocks(shown);
    return series.map(({ Val, Cat, TxCache, Sizes }) =>
      this.read({
        name: TxCache?.Formula || null,
        categories: Cat?.Formula || null,
        values: Val.Formula || null,
        sizes: Sizes?.Formula || null,
        arePlaces: this.arePlaces,
      }),
    );
  }
  /** What else it reads, by the formulas that it had. Call it after `readSeries`: what stood along all points still does. */
  readBeside(): Map<string, SourceCells> {
    const { space, opened, ws } = this;
    const shown = opened && space && blocksOf(space, ws);
    return new Map(
      this.beside.map(({ formula, areNumbers }) => {
        const known = rangesOf(formula, ws);
        const now = known.map((one) =>
          shown ? { ws: one.ws, range: alongPoints(one.range, opened, shown.values) } : one,
        );
        const isSameRange = now.every(({ range }, index) => range.isEqual(known[index]!.range));
        const Formula = isSameRange ? formula : formulaOfAll(now);
        return [formula, { Formula, NumCache: cellsOf(now, areNumbers, this.isWithHidden) }];
      }),
    );
  }
}
