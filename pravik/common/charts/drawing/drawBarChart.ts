import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { loadedPicture } from '../../images/loadedPicture.ts';
import { PICTURE_FORMAT_STACK, PICTURE_FORMAT_STACK_SCALE } from '../model/constants.ts';
import type { CBarSeries, CSeriesBase } from '../model/series.ts';
import type { CBarChart } from '../model/typedCharts.ts';
import { JointPart } from '../selection/ChartPart.ts';
import type { ChartAxis } from './ChartAxis.ts';
import type { Box, Look } from './ChartPicture.ts';
import type { DrawingTools, Point } from './drawing.ts';
import type { PlottedChart } from './PlottedChart.ts';

const usualGap = 150;
const percent = 100;
const labelGap = 0.4;

/** Puts a label into or beside a bar that grows from one place to another. */
function besideBar(
  isStanding: boolean,
  from: number,
  to: number,
  middle: number,
  usualGrowth: number,
): (position: number, w: number, h: number) => Point {
  const growth = Math.sign(to - from) || usualGrowth;
  return (position, w, h) => {
    const half = (isStanding ? h : w) / 2 + labelGap;
    const along = {
      [Position.outEnd]: to + growth * half,
      [Position.inEnd]: to - growth * half,
      [Position.inBase]: from + growth * half,
    }[position];
    const at = along ?? (from + to) / 2;
    return isStanding ? [middle, at] : [at, middle];
  };
}

/** One bar: where it begins and ends along the axis of values, and the middle of its width along the other one. */
export interface Bar {
  readonly series: CSeriesBase;
  readonly row: number;
  readonly index: number;
  readonly value: number;
  readonly from: number;
  readonly to: number;
  readonly middle: number;
  readonly width: number;
}

/** All bars of a chart. Those of a category stand beside each other, on each other, or one behind the other. */
export function* barsOf(
  plotted: PlottedChart,
  categories: ChartAxis,
  values: ChartAxis,
  isLayered = false,
): Generator<Bar> {
  const { gapWidth, overlap } = plotted.chart as CBarChart;
  const isStacked = plotted.subType !== 'normal';
  const isAlone = isStacked || isLayered;
  const rows = isAlone ? 1 : plotted.series.length;
  const shift = isAlone ? 1 : 1 - (overlap ?? 0) / percent;
  const width = categories.slot / (1 + (rows - 1) * shift + (gapWidth ?? usualGap) / percent);
  const whole = width * (1 + (rows - 1) * shift);
  const direction = categories.to > categories.from ? 1 : -1;
  for (const [row, series] of plotted.series.entries()) {
    const place = (isAlone ? 0 : row) * width * shift + width / 2 - whole / 2;
    for (let index = 0; index < plotted.ptCount; index++) {
      const span = plotted.span(row, index);
      if (!span || !categories.hasPlaceFor(index)) continue;
      const from = isStacked ? values.placeWithin(span.from) : values.base;
      const to = values.placeWithin(span.to);
      const middle = categories.place(categories.category(index)) + direction * place;
      yield { series, row, index, value: plotted.value(row, index)!, from, to, middle, width };
    }
  }
}

/** The lines from the end of each bar to that of the next one of its series. */
function drawSeriesLines(
  { picture, looks }: DrawingTools,
  chart: CBarChart,
  bars: readonly Bar[],
  isStanding: boolean,
): void {
  const pen = looks.axisLine(chart.serLines);
  const part = new JointPart(chart, 'serLines');
  const last = new Map<number, Bar>();
  for (const bar of bars) {
    const before = last.get(bar.row);
    last.set(bar.row, bar);
    if (before?.index !== bar.index - 1) continue;
    const half = (Math.sign(bar.middle - before.middle) * bar.width) / 2;
    const [start, end] = [before.middle + half, bar.middle - half];
    picture.of(part, () => {
      if (isStanding) picture.line(pen, start, before.to, end, bar.to);
      else picture.line(pen, before.to, start, bar.to, end);
    });
  }
}

/** Bars of a series that are nearer to each other, in millimetres, look like one. */
const nearest = 0.1;

/**
 * The bars that people see: one for all of a series at the same place, as long as any of them. Where series stand on each
 * other, those of the last category are in front.
 */
function seenBars(bars: readonly Bar[], isStacked: boolean): Bar[] {
  const isUsual = ({ series, index, value }: Bar): boolean =>
    !series.isVaryColors() && !series.getDptByIdx(index) && !(value < 0 && (series as CBarSeries).invertIfNegative);
  const placeOf = ({ middle }: Bar): number => Math.floor(middle / nearest);
  const seen: Bar[] = [];
  for (const bar of bars) {
    const last = seen.at(-1);
    const isSame = last?.series === bar.series && placeOf(last) === placeOf(bar) && isUsual(last) && isUsual(bar);
    if (!isSame) {
      seen.push(bar);
      continue;
    }
    const ends = isStacked ? [bar.from, bar.to] : [last.from, last.to, bar.from, bar.to];
    const middle = (placeOf(bar) + 0.5) * nearest;
    seen[seen.length - 1] = { ...bar, from: Math.min(...ends), to: Math.max(...ends), middle, width: 3 * nearest };
  }
  return seen;
}

const mostPieces = 500;

/** How long the pictures are of which a bar is made; 0 where a single one fills it. */
function pieceOf(series: CBarSeries, index: number, { brush }: Look, width: number, values: ChartAxis): number {
  const { pictureFormat = null, pictureStackUnit = null } =
    series.getDptByIdx(index)?.pictureOptions ?? series.pictureOptions ?? {};
  const source = brush?.fill instanceof CBlipFill ? brush.fill.RasterImageId : null;
  if (!source || !pictureFormat) return 0;
  if (pictureFormat === PICTURE_FORMAT_STACK_SCALE)
    return Math.abs(values.place(pictureStackUnit || 1) - values.place(0));
  const image = loadedPicture(source);
  return pictureFormat === PICTURE_FORMAT_STACK ? width * (image ? image.height / image.width : 1) : 0;
}

/** Pictures one after the other, from where the bar begins. The last one is cut off. */
function drawPieces(
  { picture }: DrawingTools,
  look: Look,
  box: Box,
  upwards: number,
  from: number,
  length: number,
): void {
  const { x, y, w, h } = box;
  const isStanding = upwards !== 0;
  const count = Math.ceil((isStanding ? h : w) / length - 1e-6);
  const isForwards = isStanding ? upwards < 0 : from <= x + w / 2;
  picture.within(box, () => {
    for (let piece = 0; piece < count; piece++) {
      const start = isForwards ? from + piece * length : from - (piece + 1) * length;
      picture.path({ ...look, pen: null }, (path) =>
        isStanding ? path.rectangle(x, start, w, length) : path.rectangle(start, y, length, h),
      );
    }
  });
  if (look.pen) picture.path({ ...look, brush: null }, (path) => path.rectangle(x, y, w, h));
}

/** Columns, and bars that lie. */
export function drawBarChart(
  tools: DrawingTools,
  plotted: PlottedChart,
  categories: ChartAxis,
  values: ChartAxis,
): void {
  const isStanding = !values.isHorizontal;
  const growth = Math.sign(values.to - values.from);
  const usual = plotted.subType === 'normal' ? Position.outEnd : Position.ctr;
  const bars = [...barsOf(plotted, categories, values)];
  const chart = plotted.chart as CBarChart;
  if (chart.serLines && plotted.subType !== 'normal') drawSeriesLines(tools, chart, bars, isStanding);
  for (const { series, index, value, from, to, middle, width } of seenBars(bars, plotted.subType !== 'normal')) {
    const look = tools.looks.signedArea(series as CBarSeries, index, value);
    const [low, size] = [Math.min(from, to), Math.abs(to - from)];
    const box = isStanding
      ? { x: middle - width / 2, y: low, w: width, h: size }
      : { x: low, y: middle - width / 2, w: size, h: width };
    const piece = size > 0 ? pieceOf(series as CBarSeries, index, look, width, values) : 0;
    if (piece > size / mostPieces) drawPieces(tools, look, box, isStanding ? Math.sign(from - to) : 0, from, piece);
    else if (size > 0) tools.picture.path(look, (path) => path.rectangle(box.x, box.y, box.w, box.h));
  }
  for (const { series, index, value, from, to, middle } of bars) {
    const place = besideBar(isStanding, from, to, middle, growth);
    const point: Point = isStanding ? [middle, to] : [to, middle];
    tools.spots.push({ plotted, series, index, value, usual, point, place });
  }
}
