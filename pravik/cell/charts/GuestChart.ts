import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import type { ChartFormulas } from '../../common/charts/commands/chartData.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { SourceCells } from '../../common/charts/model/data.ts';
import type { SourceSeries } from '../../common/charts/model/series.ts';
import { createChart } from '../../common/charts/presets/createChart.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { blocksOf, type ChartBlocks, seriesOfBlocks, withBlock } from './chartBlocks.ts';
import { cellsOf, rangesOf } from './chartCells.ts';
import { regionAround } from './seriesOfRange.ts';

/** All cells of the blocks of a chart. */
const wholeOf = ({ values, names, categories }: ChartBlocks): Range =>
  [names, categories].reduce<Range>((all, block) => (block ? all.union(block) : all), values.clone());

/** A chart in a text or on a slide, whose data are this workbook. It shows what people add behind its cells, too. */
export class GuestChart {
  /** Stands for it where its cells are marked; null where they can't be moved as a block. */
  readonly space: CChartSpace | null;
  /** Its cells, as long as it shows all that is filled around them. */
  private growing: ChartBlocks | null = null;
  private series: readonly SourceSeries[];

  constructor(
    private readonly ws: Worksheet,
    formulas: readonly ChartFormulas[],
  ) {
    this.series = formulas.map((one) => this.read(one));
    const isSized = formulas.some(({ sizes }) => sizes);
    this.space = isSized ? null : ExecuteNoHistory(() => createChart(Kind.barNormal, this.series, true), null, []);
    if (!this.space) return;
    this.space.worksheet = ws;
    const blocks = blocksOf(this.space, ws);
    const whole = blocks && wholeOf(blocks);
    if (whole && regionAround(ws, whole).isEqual(whole)) this.growing = blocks;
  }

  private read({ name, categories, values, sizes, arePlaces }: ChartFormulas): SourceSeries {
    const cells = (formula: string | null, isNumber: boolean): SourceCells | null =>
      formula ? { Formula: formula, NumCache: cellsOf(rangesOf(formula, this.ws), isNumber) } : null;
    return {
      Val: cells(values, true) ?? { Formula: '', NumCache: [] },
      Sizes: cells(sizes, true),
      Cat: categories ? { ...cells(categories, arePlaces)!, arePlaces } : null,
      TxCache: cells(name, false),
    };
  }

  private show(series: readonly SourceSeries[]): void {
    this.series = series;
    const { space } = this;
    if (space) ExecuteNoHistory(() => setChartSeries(space, series), null, []);
  }

  /** The cells have changed: there may be more of them, or fewer. */
  follow(): void {
    const { growing, ws } = this;
    if (!growing) return;
    const { values } = growing;
    const region = regionAround(ws, values);
    const next = values.clone();
    next.r2 = Math.max(values.r1, region.r2);
    next.c2 = Math.max(values.c1, region.c2);
    if (next.isEqual(values)) return;
    this.growing = withBlock(growing, 'values', next);
    this.show(seriesOfBlocks(this.growing));
  }

  /** People have chosen other cells: the chart shows these alone. */
  choose(series: readonly SourceSeries[]): void {
    this.growing = null;
    this.show(series);
  }

  /** What the chart shows now. */
  readSeries(): SourceSeries[] {
    this.follow();
    return this.series.map(({ Val, Cat, TxCache, Sizes }) =>
      this.read({
        name: TxCache?.Formula || null,
        categories: Cat?.Formula || null,
        values: Val.Formula || null,
        sizes: Sizes?.Formula || null,
        arePlaces: Cat?.arePlaces === true,
      }),
    );
  }
}
