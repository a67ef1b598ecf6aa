/** The value at a place x is `a1 * x + a0`. */
export interface StraightLine {
  readonly a0: number;
  readonly a1: number;
}

/** The straight line that fits points best. Whole numbers keep all their digits, as those of devices and orders must. */
export function fitLine(points: readonly { x: number; y: number }[]): StraightLine {
  const count = points.length;
  const first = points[0]?.y ?? 0;
  const xAvg = points.reduce((sum, { x }) => sum + x, 0) / count;
  const yAvg = points.reduce((sum, { y }) => sum + (y - first), 0) / count;
  const spread = points.reduce((sum, { x }) => sum + (x - xAvg) ** 2, 0);
  const a1 = spread ? points.reduce((sum, { x, y }) => sum + (x - xAvg) * (y - first - yAvg), 0) / spread : 0;
  return { a0: first + (yAvg - a1 * xAvg), a1 };
}

const digits = 14;

/** Sums of fractions end in noise, those of whole numbers don't. */
export const withoutNoise = (value: number): number =>
  Number.isSafeInteger(value) ? value : Number(value.toPrecision(digits));

/** The same of a place on a line. As exact as the line's own numbers are: rates that go down to 0 end there. */
export function valueAt({ a0, a1 }: StraightLine, x: number): number {
  const value = a1 * x + a0;
  const places = digits - 1 - Math.floor(Math.log10(Math.max(Math.abs(a0), Math.abs(a1 * x))));
  const isExact = Number.isSafeInteger(value) || !(places >= 0 && places <= 100);
  return isExact ? withoutNoise(value) : Number(value.toFixed(places)) || 0;
}
