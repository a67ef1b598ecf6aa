import { c_oKweChartLegendShowSettings as Place } from '../../base/codes/charts.ts';
import { translateManager } from '../../base/translateManager.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import {
  BAR_DIR_BAR,
  TRENDLINE_TYPE_EXP,
  TRENDLINE_TYPE_LOG,
  TRENDLINE_TYPE_MOVING_AVG,
  TRENDLINE_TYPE_POLY,
  TRENDLINE_TYPE_POWER,
} from '../model/constants.ts';
import type { CTrendLine } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { CLegend } from '../model/texts.ts';
import type { CBarChart } from '../model/typedCharts.ts';
import { LegendEntryPart, LegendPart } from '../selection/ChartPart.ts';
import type { Box, Look } from './ChartPicture.ts';
import { ChartText, type ChartTextStyle, formattingOf } from './ChartText.ts';
import type { DrawingTools } from './drawing.ts';
import { type DrawKey, hasLines, keyGap, lineKey, lineKeyWidth, squareKey, squareKeyShare } from './legendKeys.ts';
import type { PlottedChart } from './PlottedChart.ts';

const entryGap = 3;
const padding = 1.2;
const widestShare = 0.35;
/** The share of the height of a chart that names above or under the plot may take. */
const mostUnder = 0.4;
/** Names in columns have room for a few letters. */
const leastColumn = 10;
/** No chart has room for more names of points. */
const mostPoints = 1000;

const trendNames: Readonly<Record<number, string>> = {
  [TRENDLINE_TYPE_EXP]: 'Exponential',
  [TRENDLINE_TYPE_LOG]: 'Logarithmic',
  [TRENDLINE_TYPE_MOVING_AVG]: 'Moving average',
  [TRENDLINE_TYPE_POLY]: 'Polynomial',
  [TRENDLINE_TYPE_POWER]: 'Power',
};
const trendName = ({ trendlineType }: CTrendLine): string =>
  translateManager.getValue(trendNames[trendlineType ?? -1] ?? 'Linear');

interface Entry {
  text: ChartText;
  readonly isLine: boolean;
  /** Its number among all entries, those that are hidden too. */
  readonly index: number;
  /** Draws what the name stands for. */
  readonly drawKey: DrawKey;
  x: number;
  y: number;
}

/** A band of a surface. */
export interface LegendBand {
  readonly name: string;
  readonly look: Look;
}

/** The names of the series, or of the points, with what they look like. */
export class ChartLegend {
  readonly legend: CLegend;
  private readonly entries: Entry[] = [];
  private readonly space: CChartSpace;
  private readonly tools: Pick<DrawingTools, 'picture' | 'looks'>;
  /** How many entries there are, those that are hidden too. */
  private count = 0;
  box: Box = { x: 0, y: 0, w: 0, h: 0 };

  constructor(
    space: CChartSpace,
    legend: CLegend,
    charts: readonly PlottedChart[],
    style: ChartTextStyle,
    tools: Pick<DrawingTools, 'picture' | 'looks'>,
    bands: readonly LegendBand[],
  ) {
    this.space = space;
    this.legend = legend;
    this.tools = tools;
    const { looks, picture } = tools;
    const square = (look: Look): DrawKey => squareKey(tools, look);
    if (bands.length) {
      for (const { name, look } of bands) this.add(name, style, false, square(look));
      return;
    }
    const isDeep = space.is3dChart();
    for (const plotted of charts) {
      const isLine = hasLines(plotted) && !isDeep;
      for (const [row, series] of plotted.series.entries()) {
        if (!this.hasPoints(series, plotted, charts.length)) {
          const key = isLine ? lineKey(tools, plotted, series) : square(looks.area(series, null));
          this.add(series.getSeriesName(), style, isLine, key);
          continue;
        }
        // The rings of a doughnut have the same points.
        if (row > 0) continue;
        const names = series.getCategories()?.getValues() ?? [];
        for (let index = 0; index < Math.min(plotted.ptCount, mostPoints); index++)
          this.add(names[index] || series.getCatName(index), style, false, square(looks.area(series, index)));
      }
    }
    if (this.isBeside && this.isUpwards(charts)) this.entries.reverse();
    for (const series of charts.flatMap((plotted) => plotted.series))
      for (const line of series.trendlines) {
        const pen = looks.strongLine(line.spPr);
        const drawLine: DrawKey = (x, middle, width) => picture.line(pen, x - width / 2, middle, x + width / 2, middle);
        this.add(line.name || `${trendName(line)} (${series.getSeriesName()})`, style, true, drawLine);
      }
  }

  /** Whether the entries stand for the points of a series: each slice and each bar has a colour of its own. */
  private hasPoints(series: CSeriesBase, { chart, isBar }: PlottedChart, chartCount: number): boolean {
    if (!series.isVaryColors()) return false;
    return chart.axId.length === 0 || (isBar && chartCount === 1 && !series.spPr?.Fill);
  }

  private add(name: string, style: ChartTextStyle, isLine: boolean, drawKey: DrawKey): void {
    const index = this.count++;
    const own = this.legend.legendEntryes.find(({ idx }) => idx === index);
    if (own?.bDelete) return;
    const text = new ChartText(style.with(formattingOf(own?.txPr)), name);
    this.entries.push({ text, isLine, index, drawKey, x: 0, y: 0 });
  }

  /** Names beside the plot are in the order of the bars, from the top: of columns on each other, or bars side by side. */
  private isUpwards(charts: readonly PlottedChart[]): boolean {
    return charts.every(({ chart, isBar, subType }) => {
      const isLying = isBar && (chart as CBarChart).barDir === BAR_DIR_BAR;
      if (isLying) return subType === 'normal' && !chart.axId.some((axis) => !axis.isHorizontal() && axis.isReversed());
      return subType !== 'normal';
    });
  }

  get isBeside(): boolean {
    const { legendPos } = this.legend;
    return legendPos !== Place.bottom && legendPos !== Place.top;
  }

  private keyWidth({ isLine, text }: Entry): number {
    return isLine ? lineKeyWidth : text.lineHeight * squareKeyShare;
  }

  /**
   * Arranges the names in a room: in one column beside the plot, in rows above or below it. Where they need more than the
   * chart has for them, they stand in further columns, and are shortened for that.
   * @param widest the room of one column beside the plot, and of all of them elsewhere
   */
  arrange(
    room: { w: number; h: number },
    isBeside = this.isBeside,
    most = this.mostHeight(room.h),
    widest = isBeside ? Math.min(room.w, widestShare * this.space.extX) : room.w,
  ): void {
    this.arrangeWhole(widest - 2 * padding, isBeside);
    if (this.box.h > most + padding)
      this.pack(isBeside ? Math.max(room.w, this.space.extX) / 2 : room.w, most, isBeside);
  }

  private mostHeight(height: number): number {
    return this.isBeside ? height : mostUnder * this.space.extY;
  }

  /** As few columns as there must be for all names to have a line each. The last ones are left out if even so there is no room. */
  private pack(width: number, height: number, isBeside: boolean): void {
    const { entries } = this;
    const line = Math.max(...entries.map(({ text }) => text.lineHeight));
    const key = Math.max(...entries.map((entry) => this.keyWidth(entry))) + keyGap;
    const mostRows = Math.max(1, Math.floor((height - 2 * padding) / line));
    const room = width - 2 * padding + entryGap;
    const mostColumns = Math.max(1, Math.floor(room / (leastColumn + key + entryGap)));
    const columns = Math.min(mostColumns, Math.ceil(entries.length / mostRows));
    const rows = Math.min(mostRows, Math.ceil(entries.length / columns));
    entries.splice(rows * columns);
    const share = Math.min(room / columns, isBeside ? widestShare * this.space.extX : room);
    const widest = Math.max(leastColumn, share - key - entryGap);
    for (const entry of entries) entry.text = entry.text.within(widest);
    const step = Math.max(...entries.map(({ text }) => text.w)) + key + entryGap;
    for (const [index, entry] of entries.entries()) {
      const [column, row] = isBeside
        ? [Math.floor(index / rows), index % rows]
        : [index % columns, Math.floor(index / columns)];
      Object.assign(entry, { x: padding + column * step, y: padding + row * line });
    }
    this.box = { x: 0, y: 0, w: columns * step - entryGap + 2 * padding, h: rows * line + 2 * padding };
  }

  private arrangeWhole(most: number, isBeside: boolean): void {
    for (const entry of this.entries) entry.text.fit(most - this.keyWidth(entry) - keyGap);
    const widths = this.entries.map((entry) => this.keyWidth(entry) + keyGap + entry.text.w);
    const widest = Math.max(0, ...widths);
    const total = widths.reduce((sum, width) => sum + width + entryGap, -entryGap);
    const isOneRow = total <= most;
    const columns = isBeside ? 1 : Math.max(1, Math.floor((most + entryGap) / (widest + entryGap)));
    let [x, y, right, bottom, height] = [padding, padding, 0, padding, 0];
    for (const [index, entry] of this.entries.entries()) {
      if (index > 0 && (isBeside || (!isOneRow && index % columns === 0))) {
        y += height;
        [x, height] = [padding, 0];
      }
      Object.assign(entry, { x, y });
      right = Math.max(right, x + widths[index]!);
      height = Math.max(height, entry.text.h);
      bottom = y + height;
      x += (isOneRow && !isBeside ? widths[index]! : widest) + entryGap;
    }
    this.box = { x: 0, y: 0, w: right + padding, h: bottom + padding };
  }

  put(x: number, y: number): void {
    this.box = { ...this.box, x, y };
  }

  draw(): void {
    if (!this.entries.length) return;
    const { picture, looks } = this.tools;
    const { x, y, w, h } = this.box;
    const chart = this.space.chart!;
    picture.of(new LegendPart(chart), () =>
      picture.path(looks.box(this.legend.spPr), (path) => path.rectangle(x, y, w, h)),
    );
    picture.within({ x: 0, y: 0, w: this.space.extX, h: this.space.extY }, () => {
      for (const entry of this.entries) {
        const { text } = entry;
        const [left, top] = [x + entry.x, y + entry.y];
        const width = this.keyWidth(entry);
        picture.of(new LegendEntryPart(chart, entry.index), () => {
          entry.drawKey(left + width / 2, top + text.lineHeight / 2, width);
          picture.text(text.centre(left + width + keyGap + text.w / 2, top + text.h / 2));
        });
      }
    });
  }
}
