/** The straight line that fits points best. Whole numbers keep all their digits, as those of devices and orders must. */
export function fitLine(points: readonly { x: number; y: number }[]): { a0: number; a1: number } {
  const count = points.length;
  const first = points[0]?.y ?? 0;
  const xAvg = points.reduce((sum, { x }) => sum + x, 0) / count;
  const yAvg = points.reduce((sum, { y }) => sum + (y - first), 0) / count;
  const spread = points.reduce((sum, { x }) => sum + (x - xAvg) ** 2, 0);
  const a1 = spread ? points.reduce((sum, { x, y }) => sum + (x - xAvg) * (y - first - yAvg), 0) / spread : 0;
  return { a0: first + (yAvg - a1 * xAvg), a1 };
}

/** Sums of fractions end in noise, those of whole numbers don't. */
export const withoutNoise = (value: number): number =>
  Number.isSafeInteger(value) ? value : Number(value.toPrecision(14));
