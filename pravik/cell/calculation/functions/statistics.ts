/*
 * Works out averages, spread, order statistics and straight-line fits for formulas. Arguments
 * become plain arrays of numbers through the shared helpers, small functions do the arithmetic on
 * them, and addFunctions ties the results to worksheet names. Functions that ask for a place in
 * the order take an ascending list from inOrder, which they index, search by halves or hand to
 * percentile. Errors leave in two ways, as a returned error value or through fail, which never
 * yields a number.
 */
import { percentile } from '../../rules/ConditionalFormats.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, each, lists, many, values } from '../functionTable.ts';
import { flatOf, sortedNumbers } from '../valueIndex.ts';
import {
  areAlike,
  errors,
  Failure,
  FormulaError,
  fail,
  isList,
  isMatrix,
  type Matrix,
  Reference,
  type Scalar,
  toNumber,
  type Value,
} from '../values.ts';
import { isNumeral, largest, listOf, numbersOf, pairsOf, refuseLost, smallest } from './shared.ts';

const mean = (numbers: readonly number[]): number =>
  numbers.length ? numbers.reduce((sum, number) => sum + number, 0) / numbers.length : fail('div');
/**
 * The sum of squared distances from the mean, divided by the count, or by one less for a sample.
 * For 2, 4 and 6 the squares add up to 8, so a sample gives 8 / 2 = 4 and a whole population 8 /
 * 3. A sample of one number leaves a divisor of 0 and fails; an empty list has already failed in
 * mean.
 */
const spread = (numbers: readonly number[], isSample: boolean): number => {
  const average = mean(numbers);
  const count = numbers.length - (isSample ? 1 : 0);
  return count > 0 ? numbers.reduce((sum, number) => sum + (number - average) ** 2, 0) / count : fail('div');
};
/**
 * The compare function is needed, as toSorted would otherwise order numbers as texts, with 10
 * before 9. The given array stays as it was.
 */
const ascending = (numbers: readonly number[]): number[] => numbers.toSorted((a, b) => a - b);
const overNumbers = (run: (numbers: number[]) => Value) =>
  values(1, many, (evaluator, ...given) => run(numbersOf(evaluator, given)));
/** Columns of formulas ask for places in the same cells: their order is found once. */
const inOrder = (evaluator: Evaluator, list: Value | undefined): readonly number[] =>
  (list instanceof Reference ? sortedNumbers(evaluator.matrix(list)) : undefined) ??
  ascending(numbersOf(evaluator, [list]));
/** How many of some numbers in their order are less than one; with the flag, also those that look as great. */
function countBelow(numbers: readonly number[], limit: number, withEqual: boolean): number {
  // Everything before low is counted and everything from high on is not, until both meet. In 1, 2,
  // 2, 5 with the limit 2 the answer is 1 without the flag and 3 with it.
  let [low, high] = [0, numbers.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    // Likeness is asked before order, so a number that areAlike accepts is decided by the flag
    // alone, even where it is a shade smaller than the limit.
    if (areAlike(numbers[middle]!, limit) ? withEqual : numbers[middle]! < limit) low = middle + 1;
    else high = middle;
  }
  return low;
}
const shareOf = (evaluator: Evaluator, list: Value | undefined, share: number): number => {
  const numbers = inOrder(evaluator, list);
  // Both ends belong to the range: 0 asks for the least number and 1 for the greatest. NaN fails
  // both comparisons and so ends as an error too.
  return numbers.length && share >= 0 && share <= 1 ? percentile(numbers, share) : fail('num');
};
const first = (place: number): boolean => place === 0;
const second = (place: number): boolean => place === 1;
const placed = (isSmallest: boolean) =>
  each(
    second,
    values(2, 2, (evaluator, list, place) => {
      const numbers = inOrder(evaluator, list);
      // A broken place is rounded up, so 1.2 asks for the second number.
      const index = Math.ceil(toNumber(evaluator.scalar(place)));
      // In 3, 5, 9 the place 1 reads index 0 for the smallest and index 2 for the largest. Places
      // below 1 or beyond the list read outside the array, and the undefined found there becomes
      // the error.
      return (isSmallest ? numbers[index - 1] : numbers[numbers.length - index]) ?? errors.num;
    }),
  );
const rank = each(
  first,
  values(2, 3, (evaluator, number, list, order) => {
    const value = toNumber(evaluator.scalar(number));
    const numbers = inOrder(evaluator, list);
    // The two counts enclose all numbers like the value. In 1, 2, 2, 5 the value 2 gives 1 and 3,
    // so it ranks 1 + 4 - 3 = 2 from the top and 1 + 1 = 2 from the bottom. Equal numbers thus
    // share the best rank.
    const [less, upTo] = [countBelow(numbers, value, false), countBelow(numbers, value, true)];
    // Equal counts mean that no number in the list is like the value, so it has no rank.
    if (less === upTo) return errors.na;
    return 1 + (toNumber(evaluator.scalar(order)) === 0 ? numbers.length - upTo : less);
  }),
);
const share = each(
  second,
  values(2, 2, (evaluator, list, part) => shareOf(evaluator, list, toNumber(evaluator.scalar(part)))),
);
/**
 * The quarter loses its fraction before the division: 1.9 becomes 1 and asks for the share 0.25. A
 * quarter of 5 makes 1.25, which shareOf refuses.
 */
const quarter = each(
  second,
  values(2, 2, (evaluator, list, part) => shareOf(evaluator, list, Math.trunc(toNumber(evaluator.scalar(part))) / 4)),
);
/** Whether a value that was given itself counts as a number. */
function isNumeric(value: Scalar): boolean {
  try {
    return !(value instanceof FormulaError) && Number.isFinite(toNumber(value));
  } catch (error) {
    // Only a Failure means that the value is no number; other exceptions must go on, or real
    // faults would pass as "not counted".
    if (error instanceof Failure) return false;
    throw error;
  }
}
const slope = (
  points: readonly (readonly [x: number, y: number])[],
): [slope: number, start: number, fit: number | null] => {
  // Sums are taken over distances from the means. For the points (1, 2), (2, 4) and (3, 6) the
  // means are 2 and 4, xy is 4, xx is 2 and yy is 8: slope 2, start 0 and fit 4 / √16 = 1.
  const [meanX, meanY] = [mean(points.map(([x]) => x)), mean(points.map(([, y]) => y))];
  const sum = (of: (x: number, y: number) => number): number =>
    points.reduce((total, [x, y]) => total + of(x - meanX, y - meanY), 0);
  const [xy, xx, yy] = [sum((x, y) => x * y), sum((x) => x * x), sum((_, y) => y * y)];
  // If all x are equal there is no slope, so it fails. If all y are equal the line is level and
  // usable, but the fit is null, which CORREL and RSQ turn into a division error.
  return xx ? [xy / xx, meanY - (xy / xx) * meanX, yy ? xy / Math.sqrt(xx * yy) : null] : fail('div');
};
/** Texts in cells count as 0 here, and logical values as 1 and 0. */
const allValues = (evaluator: Evaluator, given: readonly (Value | undefined)[]): number[] =>
  given.flatMap((value) =>
    listOf(evaluator, value).flatMap((one) => {
      if (one === null) return [];
      // Only a text from a list is 0 unread; a text written straight into the formula goes through
      // toNumber.
      return typeof one === 'string' && isList(value) ? 0 : toNumber(one);
    }),
  );

/** How many of the values that a formula has made are of a kind. */
function countMade(evaluator: Evaluator, rows: Matrix, isCounted: (value: Scalar) => boolean): number {
  const { below, times } = evaluator.tailOf(rows);
  // The rows below repeat, so they are looked at once and multiplied: 3 hits above and 1 below
  // with 10 times make 13.
  return flatOf(rows).filter(isCounted).length + below.filter(isCounted).length * times;
}

addFunctions({
  AVERAGEA: values(1, many, (evaluator, ...given) => mean(allValues(evaluator, given))),
  MAXA: values(1, many, (evaluator, ...given) => {
    const all = allValues(evaluator, given);
    return all.length ? largest(all) : 0;
  }),
  MINA: values(1, many, (evaluator, ...given) => {
    const all = allValues(evaluator, given);
    return all.length ? smallest(all) : 0;
  }),
  COUNT: values(1, many, (evaluator, ...given) =>
    given.reduce<number>((count, value) => {
      if (value !== undefined && isMatrix(value)) return count + countMade(evaluator, value, isNumeral);
      // In a list only real numbers count, while a value given by itself also counts if it can be
      // read as a number, such as the text "12".
      const isCounted = isList(value) ? (one: Scalar) => typeof one === 'number' : isNumeric;
      return count + listOf(evaluator, value).filter(isCounted).length;
    }, 0),
  ),
  COUNTA: values(1, many, (evaluator, ...given) =>
    given.reduce<number>((count, value) => {
      if (value !== undefined && isMatrix(value)) return count + countMade(evaluator, value, () => true);
      // An argument left out between commas counts as one value, but an empty cell doesn't.
      return count + (value === undefined ? 1 : listOf(evaluator, value).filter((one) => one !== null).length);
    }, 0),
  ),
  COUNTBLANK: values(1, 1, (evaluator, list) => {
    refuseLost(list);
    const filled = listOf(evaluator, list).filter((one) => one !== null && one !== '').length;
    if (!(list instanceof Reference)) return 0;
    const { r1, r2, c1, c2 } = list.range;
    // Blanks are what remains of the whole area, so it makes no difference whether listOf hands
    // out empty cells: 2 columns of 10 rows with 13 filled cells have 7.
    return (r2 - r1 + 1) * (c2 - c1 + 1) - filled;
  }),
  MEDIAN: overNumbers((numbers) => (numbers.length ? percentile(ascending(numbers), 0.5) : errors.num)),
  STDEV: overNumbers((numbers) => Math.sqrt(spread(numbers, true))),
  'STDEV.S': overNumbers((numbers) => Math.sqrt(spread(numbers, true))),
  STDEVP: overNumbers((numbers) => Math.sqrt(spread(numbers, false))),
  'STDEV.P': overNumbers((numbers) => Math.sqrt(spread(numbers, false))),
  VAR: overNumbers((numbers) => spread(numbers, true)),
  'VAR.S': overNumbers((numbers) => spread(numbers, true)),
  VARP: overNumbers((numbers) => spread(numbers, false)),
  'VAR.P': overNumbers((numbers) => spread(numbers, false)),
  GEOMEAN: overNumbers((numbers) =>
    numbers.some((number) => number <= 0) ? errors.num : Math.exp(mean(numbers.map(Math.log))),
  ),
  LARGE: placed(false),
  SMALL: placed(true),
  RANK: rank,
  'RANK.EQ': rank,
  PERCENTILE: share,
  'PERCENTILE.INC': share,
  QUARTILE: quarter,
  'QUARTILE.INC': quarter,
  CORREL: lists(2, 2, (evaluator, y, x) => slope(pairsOf(evaluator, x, y))[2] ?? errors.div),
  RSQ: lists(2, 2, (evaluator, y, x) => (slope(pairsOf(evaluator, x, y))[2] ?? fail('div')) ** 2),
  SLOPE: lists(2, 2, (evaluator, y, x) => slope(pairsOf(evaluator, x, y))[0]),
  INTERCEPT: lists(2, 2, (evaluator, y, x) => slope(pairsOf(evaluator, x, y))[1]),
  FORECAST: each(
    first,
    lists(3, 3, (evaluator, at, y, x) => {
      // The formula names y before x, but pairsOf takes x first; swapping them would fit the other
      // line.
      const [factor, start] = slope(pairsOf(evaluator, x, y));
      return start + factor * toNumber(evaluator.scalar(at));
    }),
  ),
});
