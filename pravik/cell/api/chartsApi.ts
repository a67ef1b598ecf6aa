import type { DrawingSize } from '../../common/api/diagramApi.ts';
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { historydescription_CommonDrawings_ChangeChart } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CellsBeside, ChartFormulas } from '../../common/charts/commands/chartData.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { SourceCells } from '../../common/charts/model/data.ts';
import type { SourceSeries } from '../../common/charts/model/series.ts';
import { CPivotSource } from '../../common/charts/model/spaceRecords.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { Range } from '../base/Range.ts';
import { toKeptReferences, toShownReferences } from '../base/referenceStyle.ts';
import { cellsIn } from '../calculation/results.ts';
import { turnedSeries } from '../charts/chartBlocks.ts';
import { cellsNamed, formulaOf, hasNumbers, rangesOf, usedPart } from '../charts/chartCells.ts';
import { chartRange, isInColumns } from '../charts/chartRange.ts';
import { GuestChart } from '../charts/GuestChart.ts';
import { blockOf, checkSeries, regionAround, seriesOfRange } from '../charts/seriesOfRange.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { nameOfPivot, seriesOfPivot } from '../pivots/following/pivotCharts.ts';
import { withoutTitle } from '../view/listHeadings.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The size of a new chart, in millimetres, and how far it stands from its cells. */
const size = { width: 127, height: 76, gap: 5 };

interface Place {
  readonly x: number;
  readonly y: number;
}

/** Kinds that show places on two axes, or days of trading, have no use for labels. */
const others = Object.entries(c_oKweChartTypeSettings).flatMap(([name, type]) =>
  /^(?:scatter|bubble|stock)/i.test(name) ? type : [],
);
const ofPivots = (type: number): boolean => !(others as readonly number[]).includes(type);

/** A chart of more cells than these takes a while. */
const cellsAtOnce = 20_000;

/** Charts of cells. */
export const chartsApi = methodsOf<kwe_spreadsheet_api>()({
  /**
   * Puts a chart of the selected cells beside them; of a single cell, all that is filled around it counts. In a pivot table it
   * is one of that, without totals, and follows it.
   */
  kwe_insertChart(type: number): void {
    this.settleCells();
    const { sheet, selectedRange, hasSeveralCells } = this.view;
    if (!sheet || !this.canEdit()) return;
    const range = hasSeveralCells ? selectedRange : regionAround(sheet, selectedRange);
    this.changeAfterSign(cellsIn(usedPart({ ws: sheet, range })) > cellsAtOnce, () => this.addChart(type));
  },
  addChart(type: number): void {
    const { view } = this;
    const { sheet, selectedRange, metrics, objectRender } = view;
    if (!sheet || !metrics || !this.canEdit()) return;
    const pivot = ofPivots(type) ? this.activePivot() : null;
    const ofPivot = pivot ? seriesOfPivot(sheet, pivot) : [];
    const block = view.hasSeveralCells
      ? blockOf(sheet.selectionRange.ranges, selectedRange)
      : [withoutTitle(sheet, regionAround(sheet, selectedRange))];
    const around = block.reduce((all, part) => all.union(part));
    const cells = (ofPivot.length > 0 && pivot?.table.range) || around;
    const series = ofPivot.length > 0 ? ofPivot : seriesOfRange(sheet, block, type);
    if (!hasNumbers({ ws: sheet, range: cells })) {
      view.allows(c_oKweError.ID.NoChartData);
      return;
    }
    if (!view.allows(checkSeries(type, series)) || !view.allows(sheet.checkSources(block))) return;
    objectRender.texts.addToSheet(() => {
      const { x, y, w, h } = metrics.boxOf(cells);
      const corner = [x * mmPerPixel, y * mmPerPixel] as const;
      const region = metrics.boxOf(regionAround(sheet, cells));
      const end = {
        x: Math.max(x + w, region.x + region.w) * mmPerPixel,
        y: Math.max(y + h, region.y + region.h) * mmPerPixel,
      };
      const place = this.placeNewChart(...corner, w * mmPerPixel, h * mmPerPixel, end);
      // The sheet keeps the whole chart: of a long list, noting each name and number would take seconds.
      const chart = ExecuteNoHistory(newChart, null, [type, place, series], true);
      if (chart && pivot && ofPivot.length > 0) {
        const source = new CPivotSource();
        source.setName(nameOfPivot({ ws: sheet, pivot }, this.document.title ?? ''));
        source.setFmtId(0);
        chart.setPivotSource(source);
      }
      return chart ? [chart] : [];
    });
  },

  /**
   * Beside its cells and what stands with them, such as their sum; where it would not be seen there, below these; and over
   * them before it is out of sight. Other drawings stay free, as long as there is room around them.
   */
  placeNewChart(
    x: number,
    y: number,
    w: number,
    h: number,
    end: Readonly<Record<'x' | 'y', number>>,
  ): Parameters<typeof newChart>[1] {
    const seen = this.view.objectRender.getVisibleBox();
    const { width, height } = this.fitNewDrawing(size);
    const [right, bottom] = [seen.x + seen.w - width, seen.y + seen.h - height];
    const beside = end.x + size.gap;
    const isBeside = seen.w === 0 || beside <= right;
    const [left, top] = isBeside ? [beside, y] : [x, end.y + size.gap];
    if (seen.w === 0) return { x: left, y: top, width, height };
    const within = (place: number, least: number, most: number): number => Math.max(least, Math.min(place, most));
    const usual = { x: within(left, seen.x, right), y: within(top, seen.y, bottom) };
    const drawn = this.view.objectRender.drawnRoom;
    const taken = [...drawn, { x, y, w, h }];
    // It is enough to see the most of it.
    const isFree = (place: Place): boolean =>
      [place.x >= seen.x, place.x <= right + width / 2, place.y >= seen.y, place.y <= bottom + height / 2].every(
        Boolean,
      ) &&
      taken.every(
        (one) =>
          place.x >= one.x + one.w || place.x + width <= one.x || place.y >= one.y + one.h || place.y + height <= one.y,
      );
    const around = drawn.flatMap((one): Place[] => [
      { x: one.x, y: one.y + one.h + size.gap },
      { x: one.x + one.w + size.gap, y: one.y },
    ]);
    return { ...([usual, ...around].find(isFree) ?? usual), width, height };
  },

  /** On a phone, a drawing is narrower than what is seen of the sheet: its handles stay in reach. */
  fitNewDrawing({ width, height }: DrawingSize): DrawingSize {
    const { w } = this.view.objectRender.getVisibleBox();
    const scale = w > 0 ? Math.min(1, (0.85 * w) / width) : 1;
    return { width: width * scale, height: height * scale };
  },
  /** In the middle of what is seen of the sheet. */
  placeNewDrawing(make: () => CGraphicObjectBase | null, width: number, height: number, onPlaced?: () => void): void {
    const { objectRender } = this.view;
    if (!this.canEdit()) return;
    objectRender.texts.addToSheet(() => {
      const drawing = make();
      const { x, y, w, h } = objectRender.getVisibleBox();
      drawing?.spPr?.xfrm?.setOffX(x + Math.max(0, (w - width) / 2));
      drawing?.spPr?.xfrm?.setOffY(y + Math.max(0, (h - height) / 2));
      return drawing ? [drawing] : [];
    });
    onPlaced?.();
  },

  /** The chart that is selected alone, if it shows cells of this workbook. */
  getChartOfCells(): CChartSpace | null {
    const [chart, ...others] = this.getSelectedCharts();
    return chart && !others.length && !chart.isChartEx() && !chart.pivotSource ? chart : null;
  },
  kwe_getChartRange(): string | null {
    const { sheet } = this.view;
    const chart = this.getChartOfCells();
    if (!chart || !sheet) return null;
    return toShownReferences(chartRange(chart, sheet).map(formulaOf).join(','), this.activePlace);
  },
  /** False where the text names no cells that the chart could show. */
  kwe_setChartRange(range: string): boolean {
    this.settleCells();
    const { sheet } = this.view;
    const cells = sheet ? cellsNamed(toKeptReferences(range, this.activePlace), sheet) : [];
    const ranges = cells.map((one) => one.range);
    const isBlock = cells.every(({ ws }) => ws === cells[0]!.ws) && blockOf(ranges, ranges[0]!) === ranges;
    if (!cells.length || !isBlock) {
      this.view.allows(c_oKweError.ID.InvalidName);
      return false;
    }
    if (cells.some(hasNumbers)) return this.showCells(cells);
    this.view.allows(c_oKweError.ID.NoChartData);
    return false;
  },
  kwe_switchChartData(): void {
    this.settleCells();
    const { sheet } = this.view;
    const chart = this.getChartOfCells();
    if (!chart || !sheet) return;
    const cells = chartRange(chart, sheet);
    const turned = cells[0] && turnedSeries(chart, cells[0].ws);
    this.showCells(cells, !isInColumns(chart, sheet), turned);
  },
  showCells(cells: readonly Reading[], isDown?: boolean, known?: readonly SourceSeries[] | null): boolean {
    const chart = this.getChartOfCells();
    const ws = cells[0]?.ws;
    if (!chart || !ws || !this.canEdit()) return false;
    const type = chart.getChartType();
    const ranges = cells.map(({ range }) => range);
    const series = known ?? seriesOfRange(ws, ranges, type, isDown);
    if (!this.view.allows(checkSeries(type, series))) return false;
    if (!this.view.allows(ws.checkSources(ranges))) return false;
    let isDone = false;
    this.getGraphicController()?.changeDrawings(historydescription_CommonDrawings_ChangeChart, () => {
      // What were points are series now: a legend has other names, and another size.
      if (isDown !== undefined) for (const one of chart.getAllSeries()) one.setTx(null);
      isDone = setChartSeries(chart, series);
      if (isDone && isDown !== undefined) chart.checkLegendLayoutSize();
    });
    return isDone;
  },

  // For a chart in a text or on a slide, whose data are this workbook

  /** Goes to the cells of the chart, and marks them: people can drag them to others. */
  kwe_startChartData(
    series: readonly ChartFormulas[],
    beside: readonly CellsBeside[] = [],
    isWithHidden = false,
  ): void {
    const ws = this.workbook?.getWorksheet(0);
    const { view } = this;
    view.chartFrames.guest = ws ? new GuestChart(ws, series, beside, isWithHidden) : null;
    const [first] = ws ? rangesOf(series[0]?.values ?? '', ws) : [];
    if (first) {
      const { r1, c1 } = first.range;
      if (first.ws !== view.sheet) view.showSheet(first.ws.getIndex());
      view.select(new Range(c1, r1, c1, r1));
      view.reveal(first.range);
    }
    view.requestPaint();
  },
  /** What the chart shows now; nothing where the workbook is as it was. */
  kwe_readChartSeries(): SourceSeries[] {
    // The person may go on with it.
    this.kwe_finishTyping();
    return (sheetHistory().Can_Undo() && this.view.chartFrames.guest?.readSeries()) || [];
  },
  kwe_readCellsBeside(): Map<string, SourceCells> {
    return this.view.chartFrames.guest?.readBeside() ?? new Map();
  },
});
