import type { DataFunction } from './CT_pivotTableDefinition.ts';

// What is known of the values in a cell of a report: enough for every way to sum up, and for joining two cells into a total.

const [all, numbers, sum, least, greatest, product, squares, errors] = [0, 1, 2, 3, 4, 5, 6, 7];
export const statisticSize = 8;
/** Values of each data field, one behind the other. */
export type Statistics = Float64Array;

export function makeStatistics(fields: number): Statistics {
  const statistics = new Float64Array(fields * statisticSize);
  for (let at = 0; at < statistics.length; at += statisticSize) {
    statistics[at + least] = Number.POSITIVE_INFINITY;
    statistics[at + greatest] = Number.NEGATIVE_INFINITY;
    statistics[at + product] = 1;
  }
  return statistics;
}

export function addNumber(to: Statistics, at: number, value: number): void {
  const count = to[at + numbers]!;
  // Deviations are about the mean of the values so far: their squares alone would lose all digits.
  if (count > 0) {
    const step = value - to[at + sum]! / count;
    to[at + squares]! += (step * step * count) / (count + 1);
  }
  to[at + all]!++;
  to[at + numbers] = count + 1;
  to[at + sum]! += value;
  if (value < to[at + least]!) to[at + least] = value;
  if (value > to[at + greatest]!) to[at + greatest] = value;
  to[at + product]! *= value;
}
export function addOther(to: Statistics, at: number, error: number): void {
  to[at + all]!++;
  if (error > 0 && to[at + errors] === 0) to[at + errors] = error;
}

/** Adds what a way to sum up has come to elsewhere, so that it comes to the same here, and in totals. */
export function addSummed(to: Statistics, at: number, value: number, way: DataFunction): void {
  addNumber(to, at, value);
  if (way !== 'count' && way !== 'countNums') return;
  to[at + all]! += value - 1;
  to[at + numbers]! += value - 1;
}

export function join(to: Statistics, from: Statistics): void {
  for (let at = 0; at < to.length; at += statisticSize) {
    const [own, other] = [to[at + numbers]!, from[at + numbers]!];
    if (own > 0 && other > 0) {
      const step = from[at + sum]! / other - to[at + sum]! / own;
      to[at + squares]! += (step * step * own * other) / (own + other);
    }
    to[at + squares]! += from[at + squares]!;
    to[at + all]! += from[at + all]!;
    to[at + numbers] = own + other;
    to[at + sum]! += from[at + sum]!;
    to[at + least] = Math.min(to[at + least]!, from[at + least]!);
    to[at + greatest] = Math.max(to[at + greatest]!, from[at + greatest]!);
    to[at + product]! *= from[at + product]!;
    if (to[at + errors] === 0) to[at + errors] = from[at + errors]!;
  }
}

/** A division by nothing. */
export const noQuotient = -1;
export interface Summed {
  readonly value: number | null;
  /** The number of an error that a value had, or `noQuotient`. */
  readonly error: number;
}
const plain = (value: number | null): Summed => ({ value, error: 0 });
const divided = (value: number, by: number): Summed =>
  by > 0 ? plain(value / by) : { value: null, error: noQuotient };

export function summed(from: Statistics, field: number, way: DataFunction): Summed {
  const at = field * statisticSize;
  const [count, total] = [from[at + numbers]!, from[at + sum]!];
  if (way === 'count') return plain(from[at + all] || null);
  if (way === 'countNums') return plain(count);
  if (from[at + errors]! > 0) return { value: null, error: from[at + errors]! };
  // Nothing but empty cells shows as nothing.
  if (from[at + all] === 0) return plain(null);
  switch (way) {
    case 'sum':
      return plain(total);
    case 'average':
      return divided(total, count);
    case 'max':
      return plain(count ? from[at + greatest]! : 0);
    case 'min':
      return plain(count ? from[at + least]! : 0);
    case 'product':
      return plain(count ? from[at + product]! : 0);
    default: {
      const isOfAll = way === 'stdDevp' || way === 'varp';
      const variance = divided(from[at + squares]!, isOfAll ? count : count - 1);
      const isRoot = way === 'stdDev' || way === 'stdDevp';
      return isRoot && variance.value !== null ? plain(Math.sqrt(variance.value)) : variance;
    }
  }
}
