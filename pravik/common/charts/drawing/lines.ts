import type { CLn } from '../../format/lines/CLn.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { ChartPath } from './ChartPath.ts';
import type { DrawingTools, Point } from './drawing.ts';

/** Runs from the last point that was reached on through others, bent or straight. */
export function traceThrough(path: ChartPath, points: readonly Point[], isSmooth: boolean): void {
  for (let at = 1; at < points.length; at++) traceSegment(path, points, at, isSmooth);
}

const bend = 1 / 6;
const bendAtEnds = 1 / 3;

/** A bent line leaves each point in the direction from the one before to the one behind. Ends, and turns straight up or down, bend more. */
function traceSegment(path: ChartPath, points: readonly Point[], at: number, isSmooth: boolean): void {
  const [x, y] = points[at]!;
  if (!isSmooth) {
    path.line(x, y);
    return;
  }
  const [x1, y1] = points[at - 1]!;
  const [x0, y0] = points[at - 2] ?? points[at - 1]!;
  const [x3, y3] = points[at + 1] ?? points[at]!;
  // Where the neighbours are far away, a short piece would swing past its points.
  const most = Math.hypot(x - x1, y - y1) / 2;
  const before = most / Math.hypot(x - x0, y - y0);
  const behind = most / Math.hypot(x3 - x1, y3 - y1);
  const limits = [before, behind].filter((limit) => limit <= bend);
  const leaving = limits.length ? (limits.length > 1 ? before : limits[0]!) : x0 === x1 ? bendAtEnds : bend;
  const arriving = limits.length ? limits.at(-1)! : x === x3 ? bendAtEnds : bend;
  path.curve(
    x1 + (x - x0) * leaving,
    y1 + (y - y0) * leaving,
    x - (x3 - x1) * arriving,
    y - (y3 - y1) * arriving,
    x,
    y,
  );
}

export interface Part<T> {
  readonly first: number;
  readonly points: T[];
  /** Where its points stand in the row. */
  readonly places: number[];
}

/** The parts of a row of points between blanks, or all points where lines go on over these. */
export function unbroken<T>(
  points: readonly (T | null)[],
  isSpanned = false,
  order: Iterable<number> = points.keys(),
): Part<T>[] {
  const parts: Part<T>[] = [];
  let isBroken = true;
  for (const index of order) {
    const point = points[index] ?? null;
    if (point === null) {
      isBroken ||= !isSpanned;
      continue;
    }
    if (isBroken) parts.push({ first: index, points: [], places: [] });
    isBroken = false;
    parts.at(-1)!.points.push(point);
    parts.at(-1)!.places.push(index);
  }
  return parts;
}

/** Draws the line of a series. Where points have lines of their own, the part that ends at one looks as it says. */
export function drawSeriesLine(
  { picture, looks }: Pick<DrawingTools, 'picture' | 'looks'>,
  series: CSeriesBase,
  parts: readonly Part<Point>[],
  isSmooth: boolean,
): void {
  const common = looks.seriesLine(series);
  const penOf = (index: number): CLn =>
    series.getDptByIdx(index)?.spPr?.ln || series.isVaryColors() ? looks.seriesLine(series, index) : common;
  for (const { places, points: part } of parts) {
    let at = 1;
    while (at < part.length) {
      const start = at;
      const pen = penOf(places[start]!);
      while (at < part.length && (at === start || penOf(places[at]!) === pen)) at++;
      picture.path({ pen, part: looks.part(series, null) }, (path) => {
        path.move(...part[start - 1]!);
        for (let segment = start; segment < at; segment++) traceSegment(path, part, segment, isSmooth);
      });
    }
  }
}
