import type { CLn } from '../../format/lines/CLn.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { ChartPath } from './ChartPath.ts';
import type { DrawingTools, Point } from './drawing.ts';

/** Runs from the last point that was reached on through others, bent or straight. */
export function traceThrough(path: ChartPath, points: readonly Point[], isSmooth: boolean): void {
  for (let at = 1; at < points.length; at++) traceSegment(path, points, at, isSmooth);
}

/** A bent line leaves each point in the direction from the one before to the one behind. */
function traceSegment(path: ChartPath, points: readonly Point[], at: number, isSmooth: boolean): void {
  const [x, y] = points[at]!;
  if (!isSmooth) {
    path.line(x, y);
    return;
  }
  const [x1, y1] = points[at - 1]!;
  const [x0, y0] = points[at - 2] ?? points[at - 1]!;
  const [x3, y3] = points[at + 1] ?? points[at]!;
  path.curve(x1 + (x - x0) / 6, y1 + (y - y0) / 6, x - (x3 - x1) / 6, y - (y3 - y1) / 6, x, y);
}

/** The parts of a row of points between blanks. */
export function unbroken<T>(points: readonly (T | null)[]): { first: number; points: T[] }[] {
  const parts: { first: number; points: T[] }[] = [];
  for (const [index, point] of points.entries()) {
    if (point === null) continue;
    if (index === 0 || points[index - 1] === null) parts.push({ first: index, points: [] });
    parts.at(-1)!.points.push(point);
  }
  return parts;
}

/** Draws the line of a series. Where points have lines of their own, the part that ends at one looks as it says. */
export function drawSeriesLine(
  { picture, looks }: Pick<DrawingTools, 'picture' | 'looks'>,
  series: CSeriesBase,
  points: readonly (Point | null)[],
  isSmooth: boolean,
): void {
  const common = looks.seriesLine(series);
  const penOf = (index: number): CLn =>
    series.getDptByIdx(index)?.spPr?.ln || series.isVaryColors() ? looks.seriesLine(series, index) : common;
  for (const { first, points: part } of unbroken(points)) {
    let at = 1;
    while (at < part.length) {
      const start = at;
      const pen = penOf(first + start);
      while (at < part.length && (at === start || penOf(first + at) === pen)) at++;
      picture.path({ pen, part: looks.part(series, null) }, (path) => {
        path.move(...part[start - 1]!);
        for (let segment = start; segment < at; segment++) traceSegment(path, part, segment, isSmooth);
      });
    }
  }
}
