import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { ChartLooks } from './ChartLooks.ts';
import type { Box, ChartPicture } from './ChartPicture.ts';
import type { PlottedChart } from './PlottedChart.ts';

export type Point = readonly [x: number, y: number];

/** A point that can have a label: where the middle of a label of a size stands for each position. */
export interface LabelSpot {
  readonly plotted: PlottedChart;
  readonly series: CSeriesBase;
  readonly index: number;
  readonly value: number;
  /** The point itself, where the chart has axes. */
  readonly point?: Point;
  /** The part of the whole that the point is, where the chart shows that. */
  readonly share?: number;
  /** Where the line begins that leads to a label that was moved away. */
  readonly rim?: Point;
  /** The pie that the point is a slice of: its middle, and how far it reaches across and up. */
  readonly pie?: { readonly x: number; readonly y: number; readonly rx: number; readonly ry: number };
  /** How far the side of the pie reaches down where a label would stand beside its top. */
  readonly edge?: number;
  /** The position of labels that name none. */
  readonly usual: number;
  place(position: number, w: number, h: number): Point;
}

/** What the drawers of all kinds of charts draw with. */
export interface DrawingTools {
  readonly picture: ChartPicture;
  readonly looks: ChartLooks;
  /** The room of the plot. */
  readonly box: Box;
  /** Somebody has placed the plot: it fills its room, whatever stands around it. */
  readonly isPlaced: boolean;
  readonly spots: LabelSpot[];
}

const distance = 1.3;

/** Beside a point. */
export const besidePoint =
  (x: number, y: number) =>
  (position: number, w: number, h: number): Point => {
    switch (position) {
      case Position.b:
        return [x, y + distance + h / 2];
      case Position.t:
      case Position.outEnd:
        return [x, y - distance - h / 2];
      case Position.l:
        return [x - distance - w / 2, y];
      case Position.r:
        return [x + distance + w / 2, y];
      default:
        return [x, y];
    }
  };
