import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, many, values } from '../functionTable.ts';
import { Failure, FormulaError, fail, Reference, type Value } from '../values.ts';
import { Sum } from './Sum.ts';
import { isNumeral, numbersOf } from './shared.ts';

/** What can be said of some numbers without keeping them. */
export interface Total {
  /** Nobody adds to it. */
  readonly sum: Sum;
  readonly count: number;
  readonly least: number;
  readonly greatest: number;
  readonly error: FormulaError | null;
}

const nothing: Total = {
  sum: new Sum(),
  count: 0,
  least: Number.POSITIVE_INFINITY,
  greatest: Number.NEGATIVE_INFINITY,
  error: null,
};

/** Goes on with a total over further cells. */
function totalFrom(start: Total, evaluator: Evaluator, cells: Reference): Total {
  let { count, least, greatest, error } = start;
  const sum = start.sum.copy();
  evaluator.eachNumber(cells, (value) => {
    if (value instanceof FormulaError) error ??= value;
    else {
      sum.add(value);
      count++;
      if (value < least) least = value;
      if (value > greatest) greatest = value;
    }
  });
  return { sum, count, least, greatest, error };
}

/** A total with further numbers, each of them so many times. */
function withNumbers(start: Total, numbers: readonly number[], times = 1): Total {
  let { count, least, greatest } = start;
  const sum = start.sum.copy();
  for (const number of numbers) {
    sum.add(number * times);
    count += times;
    least = Math.min(least, number);
    greatest = Math.max(greatest, number);
  }
  return { sum, count, least, greatest, error: null };
}

/** The total of all that a function was given. */
function totalOf(evaluator: Evaluator, given: readonly (Value | undefined)[]): Total {
  let total = nothing;
  for (const value of given) {
    let next: Total;
    if (value instanceof Reference)
      next = evaluator.keepTotal(value, (known, rest) => totalFrom(known ?? nothing, evaluator, rest));
    else {
      // An argument that is left out between commas counts as 0. What repeats itself is counted at once.
      const { below, times } = evaluator.tailOf(value);
      const kept = Array.isArray(value) && times ? value.slice() : (value ?? 0);
      next = withNumbers(nothing, numbersOf(evaluator, [kept]));
      if (times) next = withNumbers(next, below.filter(isNumeral).map(Number), times);
    }
    if (next.error) throw new Failure(next.error);
    total = {
      sum: total.sum.with(next.sum),
      count: total.count + next.count,
      least: Math.min(total.least, next.least),
      greatest: Math.max(total.greatest, next.greatest),
      error: null,
    };
  }
  return total;
}

const ofTotal = (run: (total: Total) => number) =>
  values(1, many, (evaluator, ...given) => run(totalOf(evaluator, given)));

addFunctions({
  SUM: ofTotal(({ sum }) => sum.value),
  AVERAGE: ofTotal(({ sum, count }) => (count ? sum.value / count : fail('div'))),
  MIN: ofTotal(({ least, count }) => (count ? least : 0)),
  MAX: ofTotal(({ greatest, count }) => (count ? greatest : 0)),
});
