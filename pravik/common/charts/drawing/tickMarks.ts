import { c_oKweTickMark } from '../../base/codes/charts.ts';
import type { ChartAxis } from './ChartAxis.ts';

const pixel = 25.4 / 96;
export const longMark = 5 * pixel;
const shortMark = 3 * pixel;

type Reach = readonly [from: number, to: number];

/** From where to where a mark reaches beside its axis; null where the axis has none. */
export function reachOfMark(kind: number | null, length: number, outwards: 1 | -1): Reach | null {
  if (kind === null || kind === c_oKweTickMark.TICK_MARK_NONE) return null;
  const from = kind === c_oKweTickMark.TICK_MARK_OUT ? 0 : -length * outwards;
  return [from, kind === c_oKweTickMark.TICK_MARK_IN ? 0 : length * outwards];
}

/** Hands over the marks of an axis: where they stand along it, and how far they reach beside it. */
export function eachMark(axis: ChartAxis, outwards: 1 | -1, mark: (place: number, ...reach: Reach) => void): void {
  const { majorTickMark, minorTickMark } = axis.axis;
  const long = reachOfMark(majorTickMark, longMark, outwards);
  const short = reachOfMark(minorTickMark, shortMark, outwards);
  if (long) for (const value of axis.borders) mark(axis.place(value), ...long);
  if (short) for (const value of axis.minorMarks) mark(axis.place(value), ...short);
}
