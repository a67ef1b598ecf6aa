import {
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_LineChart,
  historyitem_type_StockChart,
} from '../../base/codes/objectTypes.ts';
import type { CAxisBase } from '../model/axes.ts';
import {
  BAR_GROUPING_PERCENT_STACKED,
  BAR_GROUPING_STACKED,
  DISP_BLANKS_AS_SPAN,
  DISP_BLANKS_AS_ZERO,
  GROUPING_PERCENT_STACKED,
  GROUPING_STACKED,
} from '../model/constants.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { CChartBase } from '../model/typedCharts.ts';

export type Grouping = 'normal' | 'stacked' | 'stackedPer';

const percent = 100;
/** The sums of larger numbers may be none any more. */
const most = 1e306;
const within = (value: number): number => Math.max(-most, Math.min(most, value));

/** How the series of a chart stand to each other. */
function getChartGrouping(chart: CChartBase): Grouping {
  const { grouping } = chart as { grouping?: number | null };
  const isBar = chart.getObjectType() === historyitem_type_BarChart;
  const isStackable = isBar || [historyitem_type_AreaChart, historyitem_type_LineChart].includes(chart.getObjectType());
  if (!isStackable) return 'normal';
  if (grouping === (isBar ? BAR_GROUPING_PERCENT_STACKED : GROUPING_PERCENT_STACKED)) return 'stackedPer';
  return grouping === (isBar ? BAR_GROUPING_STACKED : GROUPING_STACKED) ? 'stacked' : 'normal';
}

/** The values of one of the charts in a plot area, series by series. Percentages count from 0 to 100. */
export class PlottedChart {
  readonly chart: CChartBase;
  readonly series: readonly CSeriesBase[];
  readonly subType: Grouping;
  readonly ptCount: number;
  readonly isBar: boolean;
  /** Lines go on over blanks. */
  readonly isSpanned: boolean;
  private readonly values: readonly (readonly (number | null)[])[];
  /** For each point what all series have there together, without signs. */
  private readonly sums: readonly number[];

  constructor(chart: CChartBase, dispBlanksAs: number | null = null) {
    this.chart = chart;
    this.isBar = chart.getObjectType() === historyitem_type_BarChart;
    this.series = chart.series.filter(({ isHidden }) => !isHidden);
    this.subType = getChartGrouping(chart);
    this.isSpanned = dispBlanksAs === DISP_BLANKS_AS_SPAN || chart.getObjectType() === historyitem_type_StockChart;
    this.ptCount = Math.max(0, ...this.series.map((one) => one.getValuesCount()));
    const blank = dispBlanksAs === DISP_BLANKS_AS_ZERO && !this.isBar ? 0 : null;
    this.values = this.series.map((one) => {
      const row = Array<number | null>(this.ptCount).fill(blank);
      for (const { idx, val } of one.getValLit()?.pts ?? [])
        if (idx !== null && idx < row.length && val !== null && Number.isFinite(val)) row[idx] = within(val);
      return row;
    });
    this.sums = Array.from({ length: this.ptCount }, (_, index) =>
      this.values.reduce((sum, row) => sum + Math.abs(row[index]!), 0),
    );
  }

  /** The axis of the chart that lies or stands. */
  axis(isHorizontal: boolean): CAxisBase | null {
    return this.chart.axId.find((axis) => axis.isHorizontal() === isHorizontal) ?? null;
  }

  value(series: number, index: number): number | null {
    return this.values[series]?.[index] ?? null;
  }

  /** A value as it is drawn, without those under it. */
  private share(series: number, index: number): number {
    const value = this.value(series, index) ?? 0;
    if (this.subType !== 'stackedPer') return value;
    return this.sums[index] ? (value / this.sums[index]!) * percent : 0;
  }

  /** From where to where a value reaches along the axis; null for a blank. Bars stack up and down from the axis. */
  span(series: number, index: number): { from: number; to: number } | null {
    const value = this.value(series, index);
    if (this.subType === 'normal') return value === null ? null : { from: 0, to: value };
    if (value === null && this.isBar) return null;
    let from = 0;
    for (let below = 0; below < series; below++) {
      const share = this.share(below, index);
      if (!this.isBar || share < 0 === (value ?? 0) < 0) from += share;
    }
    return { from, to: from + this.share(series, index) };
  }

  /** The least and the greatest value that is drawn. */
  extremes(): { min: number; max: number } | null {
    let [min, max] = [Infinity, -Infinity];
    for (let series = 0; series < this.series.length; series++) {
      for (let index = 0; index < this.ptCount; index++) {
        const span = this.span(series, index);
        if (!span) continue;
        min = Math.min(min, span.to);
        max = Math.max(max, span.to);
      }
    }
    return min <= max ? { min, max } : null;
  }

  /** The first coordinates of a series of points: their places where the file names no number for any. */
  firstCoordinates(series: CSeriesBase): (number | null)[] {
    const categories = series.getCategories();
    const known = categories?.getNumbers();
    // Of deleted cells, files keep a single number that nobody has written.
    const isLost = known?.pts.length === 1 && categories!.getFormula().includes('#REF!');
    const numbers = isLost ? null : known;
    const values = series.getValLit();
    return Array.from({ length: values?.ptCount ?? 0 }, (_, index) => {
      if (numbers?.pts.length) return numbers.getPtByIndex(index)?.val ?? null;
      return !numbers || values!.getPtByIndex(index) ? index + 1 : null;
    });
  }
}
