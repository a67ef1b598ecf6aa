import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import type { SourceSeries } from '../../common/charts/model/series.ts';
import {
  checkKind,
  MAX_POINTS_COUNT,
  MAX_SERIES_COUNT,
  MIN_STOCK_COUNT,
} from '../../common/charts/presets/checkKind.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellFor, sourceOf, usedPart } from './chartCells.ts';

const scatters: readonly number[] = [
  Kind.scatter,
  Kind.scatterLine,
  Kind.scatterLineMarker,
  Kind.scatterMarker,
  Kind.scatterSmooth,
  Kind.scatterSmoothMarker,
  Kind.bubble,
];

/** The cells around one that are filled without a gap. */
export function regionAround(ws: Worksheet, cell: Range): Range {
  const region = new Range(cell.c1, cell.r1, cell.c2, cell.r2);
  const isFilled = (r1: number, c1: number, r2: number, c2: number): boolean =>
    r1 >= 0 &&
    c1 >= 0 &&
    ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((one) => !one.isNullTextString() || undefined) === true;
  const rowAt = (row: number): boolean => isFilled(row, Math.max(0, region.c1 - 1), row, region.c2 + 1);
  const colAt = (col: number): boolean => isFilled(Math.max(0, region.r1 - 1), col, region.r2 + 1, col);
  // As far as it goes up and down, then to the sides: a long column is looked through a few times, not for each of its rows.
  for (let isGrown = true; isGrown; ) {
    const { r1, c1, r2, c2 } = region;
    while (rowAt(region.r1 - 1)) region.r1--;
    while (rowAt(region.r2 + 1)) region.r2++;
    while (colAt(region.c1 - 1)) region.c1--;
    while (colAt(region.c2 + 1)) region.c2++;
    isGrown = region.r1 !== r1 || region.c1 !== c1 || region.r2 !== r2 || region.c2 !== c2;
  }
  return region;
}

/** Whether cells name others: texts and dates do. */
function areNames(ws: Worksheet, { r1, c1, r2, c2 }: Range): boolean {
  let isAny = false;
  for (let row = r1; row <= r2; row++)
    for (let col = c1; col <= c2; col++) {
      const cell = cellFor(ws, row, col, false);
      if (!cell) continue;
      const isDate = oNumFormatCache.get(cell.numFormatStr ?? '').isDateTimeFormat();
      let isText = false;
      ws._getCellNoEmpty(row, col, (one) => {
        isText = one?.number === null;
      });
      if (!isText && !isDate) return false;
      isAny = true;
    }
  return isAny;
}

/**
 * What a chart of some kind shows of a block of cells: which line names the others, and which way the series run. Where
 * nobody says that, there are fewer series than points.
 */
export function seriesOfRange(ws: Worksheet, chosen: Range, type: number, isInColumns?: boolean): SourceSeries[] {
  const range = usedPart({ ws, range: chosen });
  const { r1, c1, r2, c2 } = range;
  const isCornerEmpty = r2 > r1 && c2 > c1 && cellFor(ws, r1, c1, false) === null;
  const hasTop = r2 > r1 && (isCornerEmpty || areNames(ws, new Range(c2 > c1 ? c1 + 1 : c1, r1, c2, r1)));
  const hasSide = c2 > c1 && (isCornerEmpty || areNames(ws, new Range(c1, r2 > r1 ? r1 + 1 : r1, c1, r2)));
  const [top, left] = [r1 + Number(hasTop), c1 + Number(hasSide)];
  // Four lines are the prices of a stock chart, however many days there are.
  const isStock = type === Kind.stock && c2 - left + 1 !== r2 - top + 1;
  const isOfPrices = (count: number): boolean => isStock && count === MIN_STOCK_COUNT;
  const isUsual = isOfPrices(c2 - left + 1) || (!isOfPrices(r2 - top + 1) && r2 - top >= c2 - left);
  const isDown = isInColumns ?? isUsual;
  const isScatter = scatters.includes(type);
  const line = (index: number): Range =>
    isDown ? new Range(index, top, index, r2) : new Range(left, index, c2, index);
  const nameAt = (index: number): Range | null => {
    if (isDown) return hasTop ? new Range(index, r1, index, r1) : null;
    return hasSide ? new Range(c1, index, c1, index) : null;
  };
  const [first, last] = isDown ? [left, c2] : [top, r2];
  const hasNames = isDown ? hasSide : hasTop;
  let names = hasNames ? (isDown ? new Range(c1, top, c1, r2) : new Range(left, r1, c2, r1)) : null;
  let start = first;
  // Without names beside them, the first numbers say where the others stand.
  if (isScatter && !names && last > first) names = line(start++);
  const series: SourceSeries[] = [];
  // Every second line says how large the points of the one before it are.
  const isSized = type === Kind.bubble && last > start;
  // One more than a chart can have shows that there are too many.
  for (let index = start; index <= last && series.length <= MAX_SERIES_COUNT; index += isSized ? 2 : 1) {
    const cells = line(index);
    if (isDown) cells.r2 = Math.min(cells.r2, cells.r1 + MAX_POINTS_COUNT);
    else cells.c2 = Math.min(cells.c2, cells.c1 + MAX_POINTS_COUNT);
    const name = nameAt(index);
    series.push({
      Val: sourceOf({ ws, range: cells }, true),
      Cat: names && { ...sourceOf({ ws, range: names }, isScatter), arePlaces: isScatter && !areNames(ws, names) },
      TxCache: name && sourceOf({ ws, range: name }, false),
      Sizes: isSized && index < last ? sourceOf({ ws, range: line(index + 1) }, true) : null,
    });
  }
  return series;
}

/** Why a kind of chart can't show these series: one of the error numbers, or `No`. */
export const checkSeries = (type: number, series: readonly SourceSeries[]): number =>
  checkKind(type, series.length, Math.max(0, ...series.map(({ Val }) => Val.NumCache.length)));
