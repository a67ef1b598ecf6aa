/*
 * Draws the keys of a legend in two steps: squareKey and lineKey first bind the look or the
 * series, and the function they return then draws at whatever place and width it gets. hasLines
 * tells by chart type and radar style whether a series shows as a line.
 */
import {
  historyitem_type_LineChart,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_StockChart,
} from '../../base/codes/objectTypes.ts';
import { RADAR_STYLE_FILLED } from '../model/constants.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { CRadarChart } from '../model/typedCharts.ts';
import type { Look } from './ChartPicture.ts';
import type { DrawingTools } from './drawing.ts';
import { drawMarker } from './markers.ts';
import type { PlottedChart } from './PlottedChart.ts';

// What a name stands for: a piece of the line of a series, or a square that looks like its bars.

type KeyTools = Pick<DrawingTools, 'picture' | 'looks'>;
/** Draws a key around a point. */
export type DrawKey = (x: number, middle: number, width: number) => void;

const drawnAsLines = [
  historyitem_type_LineChart,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_StockChart,
];

export const lineKeyWidth = 7;
export const squareKeyShare = 0.5;
export const keyGap = 1;

/**
 * The cast does nothing at run time: a chart without radarStyle gives undefined here, so the type
 * alone decides.
 */
export const hasLines = ({ chart }: PlottedChart): boolean =>
  drawnAsLines.includes(chart.getObjectType()) && (chart as CRadarChart).radarStyle !== RADAR_STYLE_FILLED;

export const squareKey =
  ({ picture }: KeyTools, look: Look): DrawKey =>
  (x, middle, width) =>
    picture.path(look, (path) => path.rectangle(x - width / 2, middle - width / 2, width, width));

export const lineKey =
  (tools: KeyTools, { chart }: PlottedChart, series: CSeriesBase): DrawKey =>
  (x, middle, width) => {
    tools.picture.line(tools.looks.seriesLine(series), x - width / 2, middle, x + width / 2, middle);
    // Comes after the line, so that the symbol lies over it. It gets at most half the key: of a
    // width of 7, no more than 3.5.
    drawMarker(tools, chart, series, [x, middle], width / 2);
  };
