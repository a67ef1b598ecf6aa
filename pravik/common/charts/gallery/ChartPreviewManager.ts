import { CActionOnTimerBase } from '../../base/CActionOnTimerBase.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { CStyleImage } from '../../images/CStyleImage.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { newChart } from '../presets/newChart.ts';
import { g_oChartStyles, type PresetRow } from '../presets/presetTables.ts';
import { drawChart, lendTheme, previewFrame } from './drawChart.ts';

interface Host {
  getTheme(): CTheme | null;
  sendEvent(name: string, ...args: unknown[]): void;
}

/** Draws how a kind of chart looks in each of its styles. */
export class ChartPreviewManager extends CActionOnTimerBase<[type: number, first?: readonly number[] | null]> {
  private ChartType = 0;
  /** The places of the rows in the order in which they are drawn. */
  private StylesIndexes: number[] = [];
  private Index = 0;
  private Buffer: CStyleImage[] = [];
  private readonly chartsByTypes = new Map<number, CChartSpace | null>();
  private readonly drawn = new Map<number, CStyleImage[]>();

  constructor(private readonly host: Host) {
    super();
  }

  /** All styles of a kind, with the pictures that were drawn of them last: they may be of another theme. */
  getPreviews(type: number): readonly CStyleImage[] {
    const known =
      this.drawn.get(type) ?? (g_oChartStyles[type] ?? []).map((_row, at) => new CStyleImage(`${at + 1}`, ''));
    this.drawn.set(type, known);
    return known;
  }

  protected OnBegin(type: number, first?: readonly number[] | null): void {
    const rows = g_oChartStyles[type] ?? [];
    this.ChartType = type;
    this.Index = 0;
    this.Buffer = [];
    // Those that are seen come before the others.
    this.StylesIndexes = [...new Set([...(first ?? []).map((number) => number - 1), ...rows.keys()])];
    if (!rows.length) this.StylesIndexes = [];
    this.host.sendEvent('kwe_onBeginChartStylesPreview', rows.length);
  }

  protected IsContinue(): boolean {
    return this.Index < this.StylesIndexes.length;
  }

  protected DoAction(): void {
    const place = this.StylesIndexes[this.Index++]!;
    const row = g_oChartStyles[this.ChartType]?.[place];
    const chart = row && this.checkChartForPreview(this.ChartType, row);
    const image = chart && drawChart(chart);
    if (!image) return;
    const preview = new CStyleImage(String(place + 1), image);
    this.getPreviews(this.ChartType);
    this.drawn.get(this.ChartType)![place] = preview;
    this.Buffer.push(preview);
  }

  protected override OnEndStep(): void {
    if (this.Buffer.length) this.host.sendEvent('kwe_onAddChartStylesPreview', this.Buffer);
    this.Buffer = [];
  }

  private getChartByType(type: number): CChartSpace | null {
    const known = this.chartsByTypes.get(type);
    if (known !== undefined) return known;
    // Whatever people have combined looks somewhat like columns with a line.
    const chart = newChart(type === Kind.comboCustom ? Kind.comboBarLine : type, previewFrame);
    if (chart) lendTheme(chart, () => this.host.getTheme());
    this.chartsByTypes.set(type, chart);
    return chart;
  }

  /** The chart of a kind in one of its styles. */
  private checkChartForPreview(type: number, row: PresetRow): CChartSpace | null {
    const prepare = (): CChartSpace | null => {
      const chart = this.getChartByType(type);
      chart?.applyChartStyleByIds(row);
      // The theme may be another one than the last time.
      chart?.handleUpdateTheme();
      if (chart) chart.recalcInfo.recalculateReferences = false;
      chart?.recalculate();
      return chart;
    };
    return ExecuteNoHistory(prepare, null, []);
  }
}
