import { c_oKweError } from '../base/codes/editorNotices.ts';
import { historydescription_CommonDrawings_ChangeChart } from '../base/codes/historyDescriptions.ts';
import type { kwe_CExternalReference } from '../base/ExternalReferenceBase.ts';
import { methodsOf } from '../base/methods.ts';
import { viewerPage } from '../base/viewerPage.ts';
import { readChartData, unlinkChart, writeChartData } from '../charts/commands/chartData.ts';
import { ChartDetails } from '../charts/commands/chartDetails.ts';
import { linksOfCharts } from '../charts/commands/chartLinks.ts';
import { type ChartSettings, changeChart, readChart } from '../charts/commands/chartSettings.ts';
import { ChartPreviewManager } from '../charts/gallery/ChartPreviewManager.ts';
import { drawChartKind } from '../charts/gallery/drawChartKind.ts';
import { CChartSpace } from '../charts/model/CChartSpace.ts';
import { checkKind } from '../charts/presets/checkKind.ts';
import { canCreateChart } from '../charts/presets/createChart.ts';
import type { CStyleImage } from '../images/CStyleImage.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** The selected charts, the same for texts, slides and sheets. */
export const chartApi = methodsOf<EditorApiBase>()({
  getSelectedCharts(): CChartSpace[] {
    const selected = this.getGraphicController()?.getSelectedArray() ?? [];
    return selected.filter((drawing) => drawing instanceof CChartSpace);
  },

  /** Whether there can be a new chart of some kind: one of `c_oKweChartTypeSettings`. */
  kwe_canInsertChart: (type: number): boolean => canCreateChart(type),
  /** The looks that a kind of chart has to choose from. Those without a picture yet get one by the next call. */
  kwe_getChartPreviews(type: number): readonly CStyleImage[] {
    this.chartPreviews ??= new ChartPreviewManager(this);
    return this.chartPreviews.getPreviews(type);
  },
  /**
   * Draws the looks of a kind, those with the given numbers first. "kwe_onBeginChartStylesPreview" tells how many there are,
   * "kwe_onAddChartStylesPreview" brings the pictures of some.
   */
  kwe_generateChartPreviews(type: number, first?: readonly number[] | null): void {
    this.chartPreviews ??= new ChartPreviewManager(this);
    this.chartPreviews.Begin(type, first);
  },
  /** Draws pictures of kinds of charts, one after the other. */
  async kwe_drawChartKinds(
    types: readonly number[],
    show: (type: number, picture: { imageUrl: string }) => void,
  ): Promise<void> {
    for (const type of types) {
      const imageUrl = drawChartKind(type, this.getTheme());
      if (imageUrl) show(type, { imageUrl });
      await new Promise((resolve) => setTimeout(resolve));
    }
  },

  /** What the selected charts have in common; null without one. */
  kwe_getChartSettings(): ChartSettings | null {
    const [first, ...others] = this.getSelectedCharts().map(readChart);
    if (!first) return null;
    const names = Object.keys(first) as (keyof ChartSettings)[];
    const shared = names.filter((name) => others.every((other) => other[name] === first[name]));
    return Object.fromEntries(shared.map((name) => [name, first[name]]));
  },
  /** The cells that the selected chart shows. Only charts on sheets have some; null for the others. */
  kwe_getChartRange: (): string | null => null,
  kwe_setChartRange: (_range: string): boolean => false,
  /** Makes series of what were points. */
  kwe_switchChartData(): void {},

  /** The labels and the axes of the selected chart, for a dialog; null where it isn't one alone. */
  kwe_getChartDetails(): ChartDetails | null {
    const charts = this.getSelectedCharts();
    return charts.length === 1 ? new ChartDetails(charts[0]!) : null;
  },

  /** Changes what is said of all selected charts, as one step to undo. */
  kwe_setChartSettings(settings: ChartSettings): void {
    const charts = this.getSelectedCharts();
    if (!charts.length) return;
    const { type } = settings;
    const errors = charts.map((chart) => {
      const isNew = type !== undefined && type !== chart.getChartType();
      return isNew ? checkKind(type, chart.getAllSeries().length) : c_oKweError.ID.No;
    });
    const error = errors.find((one) => one !== c_oKweError.ID.No);
    if (error) {
      this.sendEvent('kwe_onError', error, c_oKweError.Level.NoCritical);
      return;
    }
    this.getGraphicController()?.changeDrawings(historydescription_CommonDrawings_ChangeChart, () => {
      for (const chart of charts) changeChart(chart, settings);
    });
  },

  /** Whether the numbers of the selected chart can be edited: those in texts and on slides have a workbook of their own. */
  kwe_canEditChartData(): boolean {
    const [chart, ...others] = this.getSelectedCharts();
    const canEdit = chart && !others.length && this.kwe_getChartRange() === null && viewerPage()?.editChartData;
    return Boolean(canEdit && readChartData(chart));
  },
  /** The workbook elsewhere that the selected chart of a text or slide is linked to; null for other charts. */
  kwe_getChartLink(): kwe_CExternalReference | null {
    const charts = this.getSelectedCharts();
    const [link] = charts.length === 1 && this.kwe_getChartRange() === null ? linksOfCharts(charts) : [];
    return link?.getKweLink() ?? null;
  },
  /** Leaves a chart what it shows, and forgets where that came from. */
  kwe_removeChartLink(): void {
    const [chart] = this.getSelectedCharts();
    if (chart && this.kwe_getChartLink() !== null)
      this.getGraphicController()?.changeDrawings(historydescription_CommonDrawings_ChangeChart, () =>
        unlinkChart(chart),
      );
  },
  /** Opens that workbook. What comes of it is one step to undo. */
  async kwe_editChartData(): Promise<void> {
    const [chart] = this.getSelectedCharts();
    const data = chart && readChartData(chart);
    const editing = data && viewerPage()?.editChartData?.(data, () => readChartData(chart));
    if (!editing) return;
    await this.editNested(
      editing,
      async (edited) => (edited.series.length ? edited : null),
      (edited) =>
        this.getGraphicController()?.changeDrawings(historydescription_CommonDrawings_ChangeChart, () =>
          writeChartData(chart, edited),
        ),
    );
  },
});
