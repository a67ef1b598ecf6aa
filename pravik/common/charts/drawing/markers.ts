import { historyitem_type_LineChart, historyitem_type_RadarChart } from '../../base/codes/objectTypes.ts';
import { mmPerPoint } from '../../base/units.ts';
import {
  RADAR_STYLE_MARKER,
  SCATTER_STYLE_LINE,
  SCATTER_STYLE_NONE,
  SCATTER_STYLE_SMOOTH,
  SYMBOL_CIRCLE,
  SYMBOL_DASH,
  SYMBOL_DIAMOND,
  SYMBOL_DOT,
  SYMBOL_NONE,
  SYMBOL_PLUS,
  SYMBOL_SQUARE,
  SYMBOL_STAR,
  SYMBOL_TRIANGLE,
  SYMBOL_X,
} from '../model/constants.ts';
import type { CMarker } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { CChartBase, CLineChart, CRadarChart, CScatterChart } from '../model/typedCharts.ts';
import type { ChartPath } from './ChartPath.ts';
import type { Look } from './ChartPicture.ts';
import type { DrawingTools, Point } from './drawing.ts';

/** The symbols that series without one of their own have, in turn. */
const inTurn = [
  SYMBOL_DIAMOND,
  SYMBOL_SQUARE,
  SYMBOL_TRIANGLE,
  SYMBOL_X,
  SYMBOL_STAR,
  SYMBOL_CIRCLE,
  SYMBOL_PLUS,
  SYMBOL_DOT,
  SYMBOL_DASH,
];
const drawnAsLines = [SYMBOL_X, SYMBOL_STAR, SYMBOL_PLUS];
const usualSize = 7;
const sizeOfMarker = 5;
const pointSize = mmPerPoint;

/** Whether the points of a chart have symbols unless a series says otherwise. */
function areMarked(chart: CChartBase): boolean {
  switch (chart.getObjectType()) {
    case historyitem_type_LineChart:
      return (chart as CLineChart).marker === true;
    case historyitem_type_RadarChart:
      return (chart as CRadarChart).radarStyle === RADAR_STYLE_MARKER;
    default: {
      const { scatterStyle } = chart as CScatterChart;
      return ![SCATTER_STYLE_NONE, SCATTER_STYLE_LINE, SCATTER_STYLE_SMOOTH].includes(scatterStyle ?? -1);
    }
  }
}

/** One symbol, so many millimetres wide, around a point. */
export function traceMarker(path: ChartPath, symbol: number, x: number, y: number, size: number): void {
  const r = size / 2;
  const stroke = (dx: number, dy: number): void => {
    path.move(x - dx, y - dy);
    path.line(x + dx, y + dy);
  };
  switch (symbol) {
    case SYMBOL_CIRCLE:
      path.ellipse(x, y, r);
      break;
    case SYMBOL_DIAMOND:
      path.polygon([
        [x, y - r],
        [x + r, y],
        [x, y + r],
        [x - r, y],
      ]);
      break;
    case SYMBOL_TRIANGLE:
      path.polygon([
        [x, y - r],
        [x + r, y + r],
        [x - r, y + r],
      ]);
      break;
    case SYMBOL_DASH:
      path.rectangle(x - r, y - r / 4, size, r / 2);
      break;
    case SYMBOL_DOT:
      path.rectangle(x, y - r / 4, r, r / 2);
      break;
    case SYMBOL_X:
    case SYMBOL_STAR:
      stroke(r, r);
      stroke(r, -r);
      if (symbol === SYMBOL_STAR) stroke(0, r);
      break;
    case SYMBOL_PLUS:
      stroke(r, 0);
      stroke(0, r);
      break;
    default:
      path.rectangle(x - r, y - r, size, size);
  }
}

type Tools = Pick<DrawingTools, 'picture' | 'looks'>;

/** The symbol at a point of a series; null for none. */
export function symbolAt(chart: CChartBase, series: CSeriesBase, index: number): number | null {
  const { marker } = series as { marker?: CMarker | null };
  const own = series.getDptByIdx(index)?.marker;
  if (!marker && !own && !areMarked(chart)) return null;
  const symbol = own?.symbol ?? marker?.symbol ?? inTurn[(series.idx ?? 0) % inTurn.length]!;
  return symbol === SYMBOL_NONE ? null : symbol;
}

/** The symbol that the points of a series have, how wide it is, and what it looks like; null for none. */
function markerOf(
  { looks }: Tools,
  chart: CChartBase,
  series: CSeriesBase,
  index: number,
): { symbol: number; size: number; look: Look } | null {
  const symbol = symbolAt(chart, series, index);
  if (symbol === null) return null;
  const { marker } = series as { marker?: CMarker | null };
  const own = series.getDptByIdx(index)?.marker;
  const size = (own?.size ?? marker?.size ?? (marker ? sizeOfMarker : usualSize)) * pointSize;
  const look = looks.marker(series, index, marker?.spPr, own?.spPr);
  return { symbol, size, look: drawnAsLines.includes(symbol) ? { ...look, brush: null } : look };
}

/** Draws the symbol of a series into its entry of the legend. */
export function drawMarker(
  tools: Tools,
  chart: CChartBase,
  series: CSeriesBase,
  [x, y]: Point,
  mostSize: number,
): void {
  const marker = markerOf(tools, chart, series, -1);
  if (!marker) return;
  const { look, size, symbol } = marker;
  tools.picture.path(look, (path) => traceMarker(path, symbol, x, y, Math.min(mostSize, size)));
}

/** From so many points on nobody sees which symbol covers which: those that look alike are drawn together. */
const crowd = 500;
/** Browsers take the longer for each shape of a path the more it has already. */
const mostTogether = 100;

/** Symbols that are nearer to each other, in millimetres, look like one. */
const nearest = 0.1;

/** Leaves out the points at which another one of them is already. */
function apart<Placed extends { readonly point: Point }>(points: readonly Placed[]): Placed[] {
  const taken = new Set<string>();
  return points.filter(({ point: [x, y] }) => {
    const place = `${Math.round(x / nearest)} ${Math.round(y / nearest)}`;
    return !taken.has(place) && taken.add(place);
  });
}

/** Draws the symbols of the points of a series. */
export function drawMarkers(
  tools: Tools,
  chart: CChartBase,
  series: CSeriesBase,
  points: readonly { readonly index: number; readonly point: Point }[],
): void {
  const varies = series.isVaryColors();
  const common = varies ? null : markerOf(tools, chart, series, -1);
  const isAlike = (index: number): boolean => !varies && !series.getDptByIdx(index);
  const isCrowd = points.length > crowd;
  const line = tools.looks.seriesLine(series);
  const together = isCrowd && common ? apart(points.filter(({ index }) => isAlike(index))) : [];
  for (let from = 0; from < together.length; from += mostTogether)
    tools.picture.path(common!.look, (path) => {
      for (const { point } of together.slice(from, from + mostTogether))
        traceMarker(path, common!.symbol, ...point, common!.size);
    });
  for (const { index, point } of points) {
    const alike = isAlike(index);
    const marker = alike ? common : markerOf(tools, chart, series, index);
    if (!marker && !isCrowd) {
      const pen = series.getDptByIdx(index) ? tools.looks.seriesLine(series, index) : line;
      tools.picture.mark({ pen, part: tools.looks.part(series, index) }, ...point);
    }
    if (marker && !(alike && isCrowd))
      tools.picture.path({ ...marker.look, part: tools.looks.part(series, index) }, (path) =>
        traceMarker(path, marker.symbol, ...point, marker.size),
      );
  }
}
