import { exactSum, lostBy } from '../../calculation/functions/Sum.ts';
import type { DataFunction } from '../CT_pivotTableDefinition.ts';

// What is known of the values in a cell of a report: enough for every way to sum up, and for joining two cells into a total.

const [all, numbers, sum, least, greatest, product, squares, errors] = [0, 1, 2, 3, 4, 5, 6, 7];
/** What adding has rounded away, and how much was added whatever its sign. */
const [lost, size] = [8, 9];
export const statisticSize = 10;
type Statistics = Float64Array;

/** What is known of all cells: for each the values of each data field, one behind the other. Reports have many cells. */
export class CellStatistics {
  all: Statistics = new Float64Array(1024);
  private end = 0;
  private readonly length: number;

  constructor(fields: number) {
    this.length = fields * statisticSize;
  }

  /** Answers where those of a new cell begin. */
  add(): number {
    const start = this.end;
    this.end += this.length;
    if (this.end > this.all.length) {
      const longer = new Float64Array(Math.max(this.end, this.all.length * 2));
      longer.set(this.all);
      this.all = longer;
    }
    for (let at = start; at < this.end; at += statisticSize) {
      this.all[at + least] = Number.POSITIVE_INFINITY;
      this.all[at + greatest] = Number.NEGATIVE_INFINITY;
      this.all[at + product] = 1;
    }
    return start;
  }

  /** Adds what is known of one cell to another one. */
  join(to: number, from: number): void {
    for (let at = 0; at < this.length; at += statisticSize) join(this.all, to + at, from + at);
  }
}

function addToSum(to: Statistics, at: number, value: number): void {
  to[at + lost]! += lostBy(to[at + sum]!, value);
  to[at + sum]! += value;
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
  addToSum(to, at, value);
  to[at + size]! += Math.abs(value);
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

function join(of: Statistics, to: number, from: number): void {
  const [own, other] = [of[to + numbers]!, of[from + numbers]!];
  if (own > 0 && other > 0) {
    const step = of[from + sum]! / other - of[to + sum]! / own;
    of[to + squares]! += (step * step * own * other) / (own + other);
  }
  of[to + squares]! += of[from + squares]!;
  of[to + all]! += of[from + all]!;
  of[to + numbers] = own + other;
  addToSum(of, to, of[from + sum]!);
  of[to + lost]! += of[from + lost]!;
  of[to + size]! += of[from + size]!;
  of[to + least] = Math.min(of[to + least]!, of[from + least]!);
  of[to + greatest] = Math.max(of[to + greatest]!, of[from + greatest]!);
  of[to + product]! *= of[from + product]!;
  if (of[to + errors] === 0) of[to + errors] = of[from + errors]!;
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

export function summed(from: Statistics, at: number, way: DataFunction): Summed {
  const count = from[at + numbers]!;
  const total = exactSum(from[at + sum]!, from[at + lost]!, from[at + size]!);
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
