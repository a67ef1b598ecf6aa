import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import type { SourceCells } from '../../common/charts/model/data.ts';
import type { SourceSeries } from '../../common/charts/model/series.ts';
import {
  checkKind,
  MAX_POINTS_COUNT,
  MAX_SERIES_COUNT,
  MIN_STOCK_COUNT,
} from '../../common/charts/presets/checkKind.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { firstYear, lastYear } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellFor, sourceOf, usedPart } from './chartCells.ts';
import { linesOf as levelsOf } from './readCells.ts';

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

type Span = readonly [first: number, last: number];

/** The rows or columns of some ranges, in their order: the first and the last of each part that has no gap. */
export function spansOf(ranges: readonly Range[], first: 'r1' | 'c1', last: 'r2' | 'c2'): readonly Span[] {
  const spans: [number, number][] = [];
  for (const range of ranges.toSorted((one, two) => one[first] - two[first])) {
    const before = spans.at(-1);
    if (before && range[first] <= before[1] + 1) before[1] = Math.max(before[1], range[last]);
    else spans.push([range[first], range[last]]);
  }
  return spans;
}

/** The numbers of all these rows or columns. */
const linesOf = (ranges: readonly Range[], first: 'r1' | 'c1', last: 'r2' | 'c2'): number[] =>
  spansOf(ranges, first, last).flatMap(([from, to]) => Array.from({ length: to - from + 1 }, (_, at) => from + at));

/** Whether cells name others: texts and dates do. */
function areNames(ws: Worksheet, rows: readonly number[], columns: readonly number[], isOfTexts = false): boolean {
  let isAny = false;
  for (const row of rows)
    for (const col of columns) {
      const cell = cellFor(ws, row, col, false);
      if (!cell) continue;
      const isDate = !isOfTexts && oNumFormatCache.get(cell.numFormatStr ?? '').isDateTimeFormat();
      let isText = false;
      ws._getCellNoEmpty(row, col, (one) => {
        isText = one?.number === null;
      });
      if (!isText && !isDate) return false;
      isAny = true;
    }
  return isAny;
}

/** Whether cells hold years, one after the other: they name what happened then. */
function areYears(ws: Worksheet, rows: readonly number[], columns: readonly number[]): boolean {
  const years = rows.flatMap((row) =>
    columns.map((col) => {
      const cell = cellFor(ws, row, col, false);
      const isPlain = cell !== null && oNumFormatCache.get(cell.numFormatStr ?? '').isGeneralFormat();
      return isPlain ? ws.getCell3(row, col).ofFirstCell((one) => one.getNumberValue()) : null;
    }),
  );
  const [first, second] = years;
  if (typeof first !== 'number' || typeof second !== 'number' || second === first) return false;
  return years.every((year, place) => {
    const isYear = year !== null && year >= firstYear && year <= lastYear;
    return isYear && year === first + place * (second - first);
  });
}

/**
 * The selected cells that a chart shows as one block: ranges in the same rows or columns, or where some rows and columns meet,
 * as names above and beside what they name. The corner between these may be missing.
 */
export function blockOf(ranges: readonly Range[], active: Range): readonly Range[] {
  const spans = (first: 'r1' | 'c1', last: 'r2' | 'c2'): Map<number, number> =>
    new Map(ranges.map((range) => [range[first], range[last]]));
  const [rows, columns] = [spans('r1', 'r2'), spans('c1', 'c2')];
  const [top, left] = [Math.min(...rows.keys()), Math.min(...columns.keys())];
  const isBlock = [...rows].every(([r1, r2]) =>
    [...columns].every(
      ([c1, c2]) =>
        (ranges.length > 2 && r1 === top && c1 === left) ||
        ranges.some((range) => range.isEqual(new Range(c1, r1, c2, r2))),
    ),
  );
  const isApart = ranges.every((one, place) => ranges.every((two, other) => place >= other || !one.isIntersect(two)));
  return isBlock && isApart ? ranges : [active];
}

/** What is left of some rows or columns from one of them on. */
const fromLine = (spans: readonly Span[], start: number): readonly Span[] =>
  spans.filter(([, last]) => last >= start).map(([first, last]) => [Math.max(first, start), last]);

/**
 * What a chart of some kind shows of a block of cells: which line names the others, and which way the series run. Where
 * nobody says that, there are fewer series than points. Lines between the parts of a block don't count.
 */
export function seriesOfRange(
  ws: Worksheet,
  chosen: Range | readonly Range[],
  type: number,
  isInColumns?: boolean,
): SourceSeries[] {
  const parts = [chosen].flat().map((range) => usedPart({ ws, range }));
  const [rows, columns] = [linesOf(parts, 'r1', 'r2'), linesOf(parts, 'c1', 'c2')];
  const [r1, c1, r2, c2] = [rows[0]!, columns[0]!, rows.at(-1)!, columns.at(-1)!];
  const isScatter = scatters.includes(type);
  const isCornerEmpty = r2 > r1 && c2 > c1 && cellFor(ws, r1, c1, false) === null;
  const isTitled = r2 > r1 && c2 > c1 && areNames(ws, [r1], [c1]);
  const nameLines = (inRows: readonly number[], inColumns: readonly number[]): boolean =>
    areNames(ws, inRows, inColumns) || (isTitled && areYears(ws, inRows, inColumns));
  const hasTop = r2 > r1 && (isCornerEmpty || nameLines([r1], c2 > c1 ? columns.slice(1) : columns));
  const hasSide = c2 > c1 && (isCornerEmpty || nameLines(r2 > r1 ? rows.slice(1) : rows, [c1]));
  const across = rows.slice(Number(hasTop));
  // Further texts beside the first ones say more of each row.
  const isLevel = (place: number): boolean =>
    columns[place] === c1 + place && place < columns.length - 1 && areNames(ws, across, [c1 + place], true);
  let sides = Number(hasSide);
  if (hasSide && !isScatter && areNames(ws, across, [c1])) while (isLevel(sides)) sides++;
  const down = columns.slice(sides);
  const [top, left] = [across[0]!, down[0]!];
  // Four lines are the prices of a stock chart, however many days there are.
  const isStock = type === Kind.stock && down.length !== across.length;
  const isOfPrices = (count: number): boolean => isStock && count === MIN_STOCK_COUNT;
  const isUsual = isOfPrices(down.length) || (!isOfPrices(across.length) && across.length >= down.length);
  const [rowSpans, columnSpans] = [
    fromLine(spansOf(parts, 'r1', 'r2'), top),
    fromLine(spansOf(parts, 'c1', 'c2'), left),
  ];
  // A series is no cells that stand apart, unless somebody wants it to run that way.
  const [canGoDown, canGoAcross] = [rowSpans.length === 1, columnSpans.length === 1];
  if (!canGoDown && !canGoAcross && isInColumns === undefined) return seriesOfRange(ws, parts.at(-1)!, type);
  const isDown = isInColumns ?? (canGoDown && (!canGoAcross || isUsual));
  const line = (from: number, to = from): Range[] =>
    isDown
      ? rowSpans.map(([first, last]) => new Range(from, first, to, last))
      : columnSpans.map(([first, last]) => new Range(first, from, last, to));
  const nameAt = (index: number): Range | null => {
    if (isDown) return hasTop ? new Range(index, r1, index, r1) : null;
    return hasSide ? new Range(c1, index, c1 + sides - 1, index) : null;
  };
  const lines = isDown ? down : across;
  const hasNames = isDown ? hasSide : hasTop;
  let names = hasNames ? (isDown ? line(c1, c1 + sides - 1) : line(r1)) : null;
  // Without names beside them, the first numbers say where the others stand.
  if (isScatter && !names && lines.length > 1) names = line(lines.shift()!);
  const arePlaces =
    isScatter && names !== null && !areNames(ws, linesOf(names, 'r1', 'r2'), linesOf(names, 'c1', 'c2'));
  const levels = names?.length === 1 && isDown && sides > 1 ? levelsOf({ ws, range: names[0]! }, true, true) : null;
  const source = (ranges: readonly Range[], isNumber: boolean): SourceCells =>
    sourceOf(
      ranges.map((range) => ({ ws, range })),
      isNumber,
    );
  const series: SourceSeries[] = [];
  // Every second line says how large the points of the one before it are.
  const isSized = type === Kind.bubble && lines.length > 1;
  // One more than a chart can have shows that there are too many.
  for (let place = 0; place < lines.length && series.length <= MAX_SERIES_COUNT; place += isSized ? 2 : 1) {
    const [index, next] = [lines[place]!, lines[place + 1]];
    const cells = line(index);
    for (const part of cells) {
      part.r2 = Math.min(part.r2, part.r1 + MAX_POINTS_COUNT);
      part.c2 = Math.min(part.c2, part.c1 + MAX_POINTS_COUNT);
    }
    const name = nameAt(index);
    series.push({
      Val: source(cells, true),
      Cat: names && { ...source(names, isScatter), arePlaces, lines: levels },
      TxCache: name && sourceOf({ ws, range: name }, false),
      Sizes: isSized && next !== undefined ? source(line(next), true) : null,
    });
  }
  return series;
}

/** Why a kind of chart can't show these series: one of the error numbers, or `No`. */
export const checkSeries = (type: number, series: readonly SourceSeries[]): number =>
  checkKind(type, series.length, Math.max(0, ...series.map(({ Val }) => Val.NumCache.length)));
