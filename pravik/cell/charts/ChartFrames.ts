/*
 * Draws coloured frames around the cells that the chosen chart reads, and gives the chart new
 * series once a frame has been dragged. Each paint compares the chart's formulas with those last
 * shown and rebuilds the frames only if they differ. A drag changes just the blocks held here; the
 * chart changes once, when the drag is applied. In between, the frames stop following the chart,
 * so a new selection can't replace the blocks being dragged.
 */
import { historydescription_CommonDrawings_ChangeChart } from '../../common/base/codes/historyDescriptions.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { Range } from '../base/Range.ts';
import { ReferenceFrames, type TypedReference } from '../view/formulaHelp/ReferenceFrames.ts';
import type { GridMark } from '../view/GridMark.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { WorkbookView } from '../view/WorkbookView.ts';
import { type BlockName, blocksOf, type ChartBlocks, seriesOfBlocks, withBlock } from './chartBlocks.ts';
import type { GuestChart } from './GuestChart.ts';

/** Names and categories lie under the values, which are dragged most. */
const colors: Readonly<Record<BlockName, string>> = { names: '#c8372b', categories: '#7a3fb8', values: '#2a6fdb' };
/**
 * The index of a block goes out as `start` of its reference and comes back with the dragged frame:
 * names 0, categories 1, values 2.
 */
const blockNames = Object.keys(colors) as BlockName[];

/** The cells of the selected chart, in frames. Dragged to others, the chart shows these. */
export class ChartFrames implements GridMark {
  readonly frames: ReferenceFrames;
  private shown: { readonly chart: CChartSpace; readonly key: string } | null = null;
  private blocks: ChartBlocks | null = null;
  private isMoved = false;
  /** The chart of another document that this workbook belongs to. */
  guest: GuestChart | null = null;

  constructor(private readonly view: WorkbookView) {
    this.frames = new ReferenceFrames(
      view,
      ({ part }, range) => this.move(blockNames[part.start]!, range),
      () => this.apply(),
    );
  }

  private get chart(): CChartSpace | null {
    // The guest's chart counts only while nothing is selected; two selected drawings give none.
    const [chart, ...others] = this.view.objectRender.controller.getSelectedArray();
    if (!this.view.canEdit) return null;
    if (!chart) return this.guest?.space ?? null;
    return chart instanceof CChartSpace && !others.length ? chart : null;
  }

  /** Looks whether there is another chart, or it shows other cells. */
  private follow(): void {
    const { chart, view } = this;
    const { sheet } = view;
    if (this.isMoved) return;
    if (!chart || !sheet) {
      if (this.shown) this.frames.show([], -1);
      this.shown = null;
      return;
    }
    const formulas = chart.getAllSeries().flatMap((one) => [one.tx, one.getCategories(), one.getNumbers()]);
    // A missing source leaves an empty place between commas, so the others keep theirs. New values
    // in the same cells don't change the key.
    const key = `${sheet.Id} ${formulas.map((source) => source?.getFormula()).join()}`;
    if (this.shown?.chart === chart && this.shown.key === key) return;
    this.shown = { chart, key };
    this.blocks = blocksOf(chart, sheet);
    this.showBlocks();
  }

  private showBlocks(): void {
    const { blocks } = this;
    const references = blockNames.flatMap((name, start): TypedReference[] => {
      const range = blocks?.[name];
      if (!range) return [];
      const part = { kind: 'reference', start, end: start, text: name } as const;
      return [{ part, sheet: blocks.ws, range, color: colors[name], isFixed: false }];
    });
    this.frames.show(references, blockNames.indexOf('values'));
  }

  private move(name: BlockName, range: Range): void {
    if (!this.blocks) return;
    // The neighbours go along: with series down the columns, values dragged from B2:C5 to B2:D5
    // take names from B1:C1 to B1:D1. So all frames are shown again.
    this.blocks = withBlock(this.blocks, name, range);
    this.isMoved = true;
    this.showBlocks();
  }

  private apply(): void {
    const { blocks, shown, isMoved } = this;
    this.isMoved = false;
    // Makes the next paint read the chart anew, even if nothing was moved. The fields were copied
    // above because they are reset before the chart changes.
    this.shown = null;
    if (!blocks || !shown || !isMoved) return;
    this.view.objectRender.controller.changeDrawings(historydescription_CommonDrawings_ChangeChart, () =>
      setChartSeries(shown.chart, seriesOfBlocks(blocks)),
    );
    this.view.requestPaint();
  }

  paint(context: CanvasRenderingContext2D): void {
    this.follow();
    if (this.shown && this.shown.chart !== this.guest?.space) this.keepOff(context, this.shown.chart);
    this.frames.paint(context);
  }

  /** The chart may stand on its cells: it lies above their frames. */
  private keepOff(context: CanvasRenderingContext2D, chart: CChartSpace): void {
    const { view } = this;
    const scale = view.zoom / mmPerPixel;
    context.beginPath();
    for (const { left, top, width, height, x, y } of view.panes()) {
      const from = view.sideways(left, width);
      // Keeps the chart's edges inside the pane: from 50 with width 400, a chart at 30 to 200 is
      // cut to 50 to 200. One wholly outside shrinks to an empty rectangle; unclamped, it would
      // open an area beyond the pane.
      const within = (at: number, first: number, size: number): number => Math.max(first, Math.min(at, first + size));
      const chartLeft = view.sideways(left - x * view.zoom) + chart.x * scale;
      const chartTop = top - y * view.zoom + chart.y * scale;
      const [x1, x2] = [chartLeft, chartLeft + chart.extX * scale].map((at) => within(at, from, width)) as [
        number,
        number,
      ];
      const [y1, y2] = [chartTop, chartTop + chart.extY * scale].map((at) => within(at, top, height)) as [
        number,
        number,
      ];
      context.rect(from, top, width, height);
      context.rect(x1, y1, x2 - x1, y2 - y1);
    }
    // Points in a pane and the chart count twice and drop out. All panes share one path, since
    // clipping one by one would leave only their intersection.
    context.clip('evenodd');
  }
}
