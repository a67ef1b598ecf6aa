/*
 * Computes statistics of samples and registers them as worksheet functions: measures of spread and
 * shape, ranks and shares, tests of significance, and lines or curves fitted by least squares.
 * Small wrappers gather the numbers or pairs from the arguments and pass them to a plain
 * calculation, while functions with options read their arguments themselves. Measures of spread
 * build on moment and variance, and the tests turn their statistic into a probability with the
 * distribution functions. LINEST, LOGEST, TREND and GROWTH share the step that arranges the
 * points; the curves fit logarithms and are turned back with exp. Bad input ends in a returned
 * error value or in fail.
 */
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, each, lists, many, values } from '../functionTable.ts';
import {
  areAlike,
  errors,
  fail,
  type Matrix,
  type Scalar,
  shownDigits,
  toBoolean,
  toNumber,
  type Value,
} from '../values.ts';
import { betaShare, gammaShare, normalShare } from './numerics/gamma.ts';
import { leastSquares } from './numerics/leastSquares.ts';
import { largest, listOf, meanOf, numbersOf, numeric, pairsOf, sumOf } from './shared.ts';

// What samples say: how they are spread, whether they differ, and which line they lie on.

const ascending = (numbers: readonly number[]): number[] => numbers.toSorted((a, b) => a - b);
/**
 * Adapts a calculation on a plain list to a function that takes one argument or more.
 */
const over = (run: (numbers: number[]) => Value) =>
  values(1, many, (evaluator, ...given) => run(numbersOf(evaluator, given)));
const overPairs = (run: (pairs: [number, number][]) => number) =>
  lists(2, 2, (evaluator, first, second) => run(pairsOf(evaluator, first, second)));
/** The sum of a power of the distances from the mean. */
const moment = (numbers: readonly number[], power: number): number => {
  const mean = meanOf(numbers);
  return sumOf(numbers.map((number) => (number - mean) ** power));
};
/**
 * The squares for 1, 2, 3, 4 add up to 5: as a sample that gives 5 / 3, as a whole population 5 /
 * 4. A sample of one number has nothing to divide by and fails.
 */
const variance = (numbers: readonly number[], isSample = true): number => {
  const count = numbers.length - (isSample ? 1 : 0);
  return count > 0 ? moment(numbers, 2) / count : fail('div');
};
/** Texts count as 0, and logical values as 1 and 0. */
const withTexts = (evaluator: Evaluator, given: readonly (Value | undefined)[]): number[] =>
  given.flatMap((value) =>
    listOf(evaluator, value).flatMap((one) => (one === null ? [] : typeof one === 'string' ? 0 : toNumber(one))),
  );
const overAll = (run: (numbers: number[]) => number) =>
  values(1, many, (evaluator, ...given) => run(withTexts(evaluator, given)));
/**
 * The usual value stands in only for an argument that is left out, not for one that is there but
 * empty.
 */
const number = (evaluator: Evaluator, value: Value | undefined, usual = 0): number =>
  value === undefined ? usual : toNumber(evaluator.scalar(value));

const covariance = (isSample: boolean) =>
  overPairs((pairs) => {
    // For the pairs (1, 2) and (3, 6) the means are 2 and 4 and the products add up to 4, so the
    // result is 2 for a population and 4 for a sample.
    const [meanX, meanY] = [meanOf(pairs.map(([x]) => x)), meanOf(pairs.map(([, y]) => y))];
    const count = pairs.length - (isSample ? 1 : 0);
    return count > 0 ? sumOf(pairs.map(([x, y]) => (x - meanX) * (y - meanY))) / count : fail('div');
  });

/** The value below which a share of the numbers lies, without the ends. */
const exclusive = (numbers: number[], share: number): number => {
  // Places are counted from 1. For 1, 2, 3, 4 and a share of 0.3 the place is 1.5, halfway between
  // the first two, which gives 1.5. Shares below 0.2 or above 0.8 would fall outside these four
  // and fail.
  const place = share * (numbers.length + 1);
  if (!numbers.length || place < 1 || place > numbers.length) return fail('num');
  const sorted = ascending(numbers);
  const index = Math.floor(place);
  const value = sorted[index - 1]!;
  // At the last place there is no next number; the value itself steps in, so nothing is added.
  return value + (place - index) * ((sorted[index] ?? value) - value);
};
const shareBelow = (isExclusive: boolean) =>
  values(2, 3, (evaluator, list, wanted, digits) => {
    const sorted = ascending(numbersOf(evaluator, [list]));
    const value = number(evaluator, wanted);
    const places = Math.trunc(number(evaluator, digits, 3));
    if (!sorted.length || places < 1) return fail('num');
    const isOutside = value < sorted[0]! || value > sorted.at(-1)!;
    // A value that misses an end only by rounding still counts as that end.
    if (isOutside && !areAlike(value, sorted[0]!) && !areAlike(value, sorted.at(-1)!)) return errors.na;
    // This finds a place in any case, since the value is now at most the last number or alike to
    // it.
    const above = sorted.findIndex((one) => one >= value || areAlike(one, value));
    const next = sorted[above]!;
    const before = sorted[above - 1] ?? next;
    // A value between two numbers gets a place between theirs, counted from 0. For 3 in 1, 2, 4 it
    // is 1 + 1 / 2 = 1.5, so the share is 1.5 / 2 = 0.75 with the ends and 2.5 / 4 = 0.625 without
    // them.
    const place = areAlike(next, value) ? above : above - 1 + (value - before) / (next - before);
    const share = isExclusive
      ? (place + 1) / (sorted.length + 1)
      : sorted.length === 1
        ? 1
        : place / (sorted.length - 1);
    // Digits are cut off, not rounded: 2 / 3 gives 0.666. Going through 15 digits first keeps a
    // product such as 0.29 * 100, which is 28.999999999999996, from losing a whole step.
    return Math.floor(Number((share * 10 ** places).toPrecision(15))) / 10 ** places;
  });
/**
 * Gives the most frequent numbers in the order in which they first appear, as a Map keeps it: 3,
 * 1, 1, 3 gives 3 and 1, of which MODE takes the 3. If no number comes twice, the list is empty
 * and the callers answer #N/A.
 */
function modes(evaluator: Evaluator, given: readonly (Value | undefined)[]): number[] {
  // A text is no number here, whatever it says.
  if (given.some((one) => typeof one === 'string')) return fail('value');
  const numbers = numbersOf(evaluator, given);
  const counts = new Map<number, number>();
  // Numbers are counted by their shown digits, so that tiny differences from rounding don't split
  // a group.
  for (const one of numbers.map(shownDigits)) counts.set(one, (counts.get(one) ?? 0) + 1);
  const most = largest([0, ...counts.values()]);
  return most > 1 ? [...counts].flatMap(([one, count]) => (count === most ? one : [])) : [];
}
const mode = lists(1, many, (evaluator, ...given) => modes(evaluator, given)[0] ?? errors.na);

const chiTest = lists(2, 2, (evaluator, seen, expected) => {
  const [a, b] = [evaluator.matrix(seen), evaluator.matrix(expected)];
  const [rows, cols] = [a.length, a[0]?.length ?? 0];
  // Both tables need the same shape and more than one cell, or no degree of freedom would be left.
  if (rows !== b.length || cols !== b[0]?.length || rows * cols <= 1) return errors.na;
  const sum = sumOf(pairsOf(evaluator, a, b).map(([x, y]) => (y ? (x - y) ** 2 / y : fail('div'))));
  // A table of 2 rows and 3 columns has 1 * 2 = 2 degrees of freedom, a single row of 4 cells has
  // 3.
  const freedom = rows > 1 && cols > 1 ? (rows - 1) * (cols - 1) : rows * cols - 1;
  return gammaShare(freedom / 2, sum / 2).upper;
});
const ratioTest = lists(2, 2, (evaluator, first, second) => {
  const [a, b] = [numbersOf(evaluator, [first]), numbersOf(evaluator, [second])];
  const [x, y] = [variance(a), variance(b)];
  // Without spread in one of the samples the ratio says nothing or can't be formed.
  if (!x || !y) return errors.div;
  const [m, n] = [a.length - 1, b.length - 1];
  const ratio = x / y;
  const { lower, upper } = betaShare(m / 2, n / 2, (m * ratio) / (m * ratio + n));
  // Twice the smaller tail makes the test two-sided, so it doesn't matter which sample comes
  // first.
  return 2 * Math.min(lower, upper);
});
/**
 * Type 1 compares pairs, type 2 two samples with a common variance, type 3 two samples with a
 * variance each. Each branch only sets t and the degrees of freedom; the probability is worked out
 * once at the end.
 */
const studentTest = lists(4, 4, (evaluator, first, second, tails, kind) => {
  const [sides, type] = [Math.trunc(number(evaluator, tails)), Math.trunc(number(evaluator, kind))];
  if ((sides !== 1 && sides !== 2) || type < 1 || type > 3) return errors.num;
  let [t, freedom] = [0, 0];
  if (type === 1) {
    if (listOf(evaluator, first).length !== listOf(evaluator, second).length) return errors.na;
    // Pairs are reduced to their differences, which are then tested against a mean of 0.
    const steps = pairsOf(evaluator, first, second).map(([x, y]) => x - y);
    t = meanOf(steps) / Math.sqrt(variance(steps) / steps.length);
    freedom = steps.length - 1;
  } else {
    const [a, b] = [numbersOf(evaluator, [first]), numbersOf(evaluator, [second])];
    const [x, y] = [variance(a), variance(b)];
    const [m, n] = [a.length, b.length];
    const step = meanOf(a) - meanOf(b);
    if (type === 2) {
      freedom = m + n - 2;
      // The two variances are merged, weighted by their degrees of freedom.
      t = step / Math.sqrt((((m - 1) * x + (n - 1) * y) / freedom) * (1 / m + 1 / n));
    } else {
      const [u, v] = [x / m, y / n];
      // Welch's formula: the degrees of freedom are usually no whole number and are used
      // unrounded.
      freedom = (u + v) ** 2 / (u ** 2 / (m - 1) + v ** 2 / (n - 1));
      t = step / Math.sqrt(u + v);
    }
  }
  // Samples without any spread divide by 0, which makes t infinite or NaN.
  if (!Number.isFinite(t)) return errors.div;
  // The beta share is the probability for both sides, so one side takes half of it. With t = 0 the
  // result is 1 for two sides and 0.5 for one. The sign of t plays no part, as only its square is
  // used.
  return (betaShare(freedom / 2, 0.5, freedom / (freedom + t * t)).lower * sides) / 2;
});
const normalTest = values(2, 3, (evaluator, list, mean, deviation) => {
  const numbers = numbersOf(evaluator, [list]);
  // If no deviation is given, that of the sample itself is used, which takes at least two numbers.
  const spread = deviation === undefined ? Math.sqrt(variance(numbers)) : number(evaluator, deviation);
  return normalShare((meanOf(numbers) - number(evaluator, mean)) / (spread / Math.sqrt(numbers.length))).upper;
});

// Lines and curves through points

const numbersIn = (rows: Matrix): number[][] =>
  rows.map((row) => row.map((value) => (typeof value === 'number' ? value : fail('value'))));
/**
 * Swaps rows and columns. The first row sets the width, so the others have to be as long.
 */
const flip = (rows: readonly (readonly number[])[]): number[][] =>
  (rows[0] ?? []).map((_, index) => rows.map((row) => row[index]!));

/** The points as lists of what they depend on; several series stand beside each other, or below. */
function seriesOf(
  evaluator: Evaluator,
  y: Value | undefined,
  x: Value | undefined,
): { y: number[]; x: number[][]; isDown: boolean } {
  const given = numbersIn(evaluator.matrix(y));
  // One column of y values means that points lie below each other; a single cell counts as such a
  // column, too.
  const isDown = (given[0]?.length ?? 0) === 1;
  const wanted = given.flat();
  // Without x the points are numbered 1, 2, 3 and so on.
  if (x === undefined) return { y: wanted, x: wanted.map((_, index) => [index + 1]), isDown };
  const known = numbersIn(evaluator.matrix(x));
  const isSameShape = known.length === given.length && known[0]?.length === given[0]?.length;
  // In equal shapes each cell of x is a point with one variable. Otherwise a point is a row of x
  // if y is a column, and a column of x if not: 5 y values in a column with 5 rows of 2 cells give
  // 5 points with 2 variables.
  const points = isSameShape ? known.flat().map((one) => [one]) : isDown ? known : flip(known);
  return points.length === wanted.length ? { y: wanted, x: points, isDown } : fail('ref');
}
const isYes = (evaluator: Evaluator, value: Value | undefined, usual: boolean): boolean =>
  value === undefined ? usual : toBoolean(evaluator.scalar(value));

const estimate = (isCurve: boolean) =>
  values(
    1,
    4,
    (evaluator, known, given, hasStart, isFull) => {
      const { y, x } = seriesOf(evaluator, known, given);
      // The curve start * factor ** x becomes a line once logarithms are taken, which is why each
      // y has to be above 0.
      const targets = isCurve ? y.map((one) => (one > 0 ? Math.log(one) : fail('num'))) : y;
      const { factors, start, errorsOf, fit, error, ratio, freedom, explained, rest } = leastSquares(
        targets,
        x,
        isYes(evaluator, hasStart, true),
      );
      const shown = (one: number): number => (isCurve ? Math.exp(one) : one);
      // The factors stand in the reverse order of what they belong to.
      const first = [...factors.toReversed().map(shown), shown(start)];
      if (!isYes(evaluator, isFull, false)) return [first];
      // The lower rows have two values, but the table is as wide as the first row, so the rest is
      // filled with #N/A.
      const fill = (row: Scalar[]): Scalar[] => [
        ...row,
        ...Array.from({ length: first.length - row.length }, () => errors.na),
      ];
      // The first error belongs to the start and goes last, the others are reversed to stand below
      // their factors. For curves, errors and the figures below them stay in terms of logarithms;
      // only the first row is turned back.
      return [
        first,
        [...errorsOf.slice(1).toReversed(), errorsOf[0]].map((one) => one ?? errors.na),
        fill([fit, error]),
        fill([ratio, freedom]),
        fill([explained, rest]),
      ];
    },
    true,
  );
const goOn = (isCurve: boolean) =>
  values(
    1,
    4,
    (evaluator, known, given, next, hasStart) => {
      const { y, x, isDown } = seriesOf(evaluator, known, given);
      const targets = isCurve ? y.map((one) => (one > 0 ? Math.log(one) : fail('num'))) : y;
      const { factors, start } = leastSquares(targets, x, isYes(evaluator, hasStart, true));
      const valueAt = (point: readonly number[]): number => {
        // With a start of 1 and factors 2 and 3 the point (1, 1) gives 1 + 2 + 3 = 6. A variable
        // the point lacks counts as 0.
        const value = start + sumOf(factors.map((factor, index) => factor * (point[index] ?? 0)));
        return isCurve ? Math.exp(value) : value;
      };
      if (next === undefined) {
        // Without new points the fitted values at the known ones are given, in the direction in
        // which y lies.
        const all = x.map(valueAt);
        return isDown ? all.map((one) => [one]) : [all];
      }
      const wanted = numbersIn(evaluator.matrix(next));
      // With one variable each cell is a point of its own, so the result keeps the shape of the
      // new values. With several, a point is a whole row or column, as it was for the known ones.
      if (factors.length === 1) return wanted.map((row) => row.map((one) => valueAt([one])));
      return isDown ? wanted.map((point) => [valueAt(point)]) : [flip(wanted).map(valueAt)];
    },
    true,
  );

/**
 * Arguments are counted from 0 here; these tell each which of them it concerns.
 */
const isFirst = (place: number): boolean => place === 0;
const isSecond = (place: number): boolean => place === 1;

addFunctions({
  AVEDEV: over((numbers) => {
    if (numbers.length === 0) return errors.num;
    const mean = meanOf(numbers);
    return meanOf(numbers.map((one) => Math.abs(one - mean)));
  }),
  DEVSQ: over((numbers) => (numbers.length > 0 ? moment(numbers, 2) : errors.num)),
  HARMEAN: over((numbers) =>
    numbers.some((one) => one <= 0) ? errors.num : 1 / meanOf(numbers.map((one) => 1 / one)),
  ),
  KURT: over((numbers) => {
    const { length: n } = numbers;
    // The formula divides by n - 3, so fewer than four numbers are turned into 0 here and end in
    // #DIV/0!, just as numbers without spread do.
    const square = n > 3 ? variance(numbers) ** 2 : 0;
    if (!square) return errors.div;
    const scale = (n * (n + 1)) / ((n - 1) * (n - 2) * (n - 3));
    return (scale * moment(numbers, 4)) / square - (3 * (n - 1) ** 2) / ((n - 2) * (n - 3));
  }),
  SKEW: over((numbers) => {
    const { length: n } = numbers;
    // The variance to the power of 1.5 is the cube of the deviation. Three numbers are needed
    // because of the divisor n - 2.
    const cube = n > 2 ? variance(numbers) ** 1.5 : 0;
    return cube ? (n * moment(numbers, 3)) / ((n - 1) * (n - 2) * cube) : errors.div;
  }),
  'SKEW.P': over((numbers) => {
    const cube = numbers.length > 2 ? variance(numbers, false) ** 1.5 : 0;
    return cube ? moment(numbers, 3) / (numbers.length * cube) : errors.div;
  }),
  COVAR: covariance(false),
  'COVARIANCE.P': covariance(false),
  'COVARIANCE.S': covariance(true),
  PEARSON: overPairs((pairs) => {
    const [meanX, meanY] = [meanOf(pairs.map(([x]) => x)), meanOf(pairs.map(([, y]) => y))];
    const sum = (of: (x: number, y: number) => number): number =>
      sumOf(pairs.map(([x, y]) => of(x - meanX, y - meanY)));
    // Dividing by the count would cancel out, so plain sums are enough. The scale is 0 if either
    // side doesn't vary.
    const scale = Math.sqrt(sum((x) => x * x) * sum((_, y) => y * y));
    return scale ? sum((x, y) => x * y) / scale : fail('div');
  }),
  STEYX: lists(2, 2, (evaluator, y, x) => {
    const pairs = pairsOf(evaluator, y, x);
    // A line uses up two degrees of freedom, so two points would leave none for the error.
    if (pairs.length < 3) return errors.div;
    return leastSquares(
      pairs.map(([one]) => one),
      pairs.map(([, one]) => [one]),
      true,
    ).error;
  }),
  'FORECAST.LINEAR': each(
    isFirst,
    lists(3, 3, (evaluator, at, y, x) => {
      // The y values come first in each pair, as they do in the arguments.
      const pairs = pairsOf(evaluator, y, x);
      const { factors, start } = leastSquares(
        pairs.map(([one]) => one),
        pairs.map(([, one]) => [one]),
        true,
      );
      return start + factors[0]! * number(evaluator, at);
    }),
  ),
  STDEVA: overAll((numbers) => Math.sqrt(variance(numbers))),
  STDEVPA: overAll((numbers) => Math.sqrt(variance(numbers, false))),
  VARA: overAll((numbers) => variance(numbers)),
  VARPA: overAll((numbers) => variance(numbers, false)),
  MODE: mode,
  'MODE.SNGL': mode,
  'MODE.MULT': values(
    1,
    many,
    (evaluator, ...given) => {
      const found = modes(evaluator, given);
      // One row for each number makes the result a column.
      return found.length ? found.map((one) => [one]) : errors.na;
    },
    true,
  ),
  'PERCENTILE.EXC': each(
    isSecond,
    values(2, 2, (evaluator, list, share) => exclusive(numbersOf(evaluator, [list]), number(evaluator, share))),
  ),
  'QUARTILE.EXC': each(
    isSecond,
    values(2, 2, (evaluator, list, part) =>
      exclusive(numbersOf(evaluator, [list]), Math.trunc(number(evaluator, part)) / 4),
    ),
  ),
  PERCENTRANK: shareBelow(false),
  'PERCENTRANK.INC': shareBelow(false),
  'PERCENTRANK.EXC': shareBelow(true),
  'RANK.AVG': each(
    isFirst,
    values(2, 3, (evaluator, wanted, list, order) => {
      const value = number(evaluator, wanted);
      const numbers = numbersOf(evaluator, [list]);
      // Numbers alike to the wanted one are set apart first, so that rounding can't count them as
      // before it.
      const others = numbers.filter((one) => !areAlike(one, value));
      const same = numbers.length - others.length;
      const isAscending = number(evaluator, order) !== 0;
      const before = others.filter((one) => (isAscending ? one < value : one > value)).length;
      // Equal numbers share the mean of their ranks: for 3 in 5, 3, 3, 1 one number is before it
      // and two are the same, so the rank is 1 + 3 / 2 = 2.5.
      return same ? before + (same + 1) / 2 : errors.na;
    }),
  ),
  TRIMMEAN: values(2, 2, (evaluator, list, share) => {
    const part = number(evaluator, share);
    if (part < 0 || part >= 1) return errors.num;
    const sorted = ascending(numbersOf(evaluator, [list]));
    // The share covers both ends together and is rounded down for each: 10 numbers with 0.3 lose
    // floor(1.5) = 1 at either end. As the share is below 1, a list that isn't empty keeps at
    // least one number.
    const cut = Math.floor((sorted.length * part) / 2);
    return meanOf(sorted.slice(cut, sorted.length - cut));
  }),
  FREQUENCY: values(
    2,
    2,
    (evaluator, list, limits) => {
      const numbers = numbersOf(evaluator, [list]);
      const bounds = numbersOf(evaluator, [limits]);
      // The search needs sorted limits, but the counts go back in the order given, so each limit
      // remembers its index.
      const sorted = bounds.map((bound, index) => ({ bound, index })).toSorted((a, b) => a.bound - b.bound);
      const counts = new Array<number>(bounds.length + 1).fill(0);
      for (const one of numbers) {
        // Halves the range until first is the lowest limit that isn't below the number. With the
        // limits 10 and 5, a 7 stops at 10 and raises the count at index 0. A number equal to a
        // limit belongs to it.
        let [first, last] = [0, sorted.length];
        while (first < last) {
          const middle = (first + last) >> 1;
          if (one <= sorted[middle]!.bound || areAlike(one, sorted[middle]!.bound)) last = middle;
          else first = middle + 1;
        }
        // Numbers above the last limit go into the extra count at the end. Of equal limits the one
        // given first gets the numbers, and the others stay at 0.
        counts[sorted[first]?.index ?? bounds.length]!++;
      }
      return counts.map((count) => [count]);
    },
    true,
  ),
  PROB: lists(3, 4, (evaluator, x, chances, low, high) => {
    const pairs = pairsOf(evaluator, x, chances);
    if (listOf(evaluator, x).length !== listOf(evaluator, chances).length) return errors.na;
    if (pairs.some(([, chance]) => chance <= 0 || chance > 1)) return errors.num;
    // Chances such as thirds don't add up to exactly 1, so a small difference is let through.
    if (Math.abs(sumOf(pairs.map(([, chance]) => chance)) - 1) > 1e-7) return errors.num;
    // Without an upper limit only values equal to the lower one count.
    const [from, to] = [number(evaluator, low), number(evaluator, high ?? low)];
    return sumOf(pairs.map(([one, chance]) => (one >= from && one <= to ? chance : 0)));
  }),
  PERMUT: numeric(2, 2, (all, chosen) => {
    const [n, k] = [Math.trunc(all), Math.trunc(chosen)];
    if (n <= 0 || k < 0 || k > n) return errors.num;
    let product = 1;
    // Multiplies the k largest factors: 5 and 2 give 5 * 4 = 20, and k = 0 leaves 1. Once the
    // product is infinite it can't change any more, so huge counts don't keep the loop going.
    for (let factor = n; factor > n - k && product < Number.POSITIVE_INFINITY; factor--) product *= factor;
    return product;
  }),
  PERMUTATIONA: numeric(2, 2, (all, chosen) =>
    all < 0 || chosen < 0 ? errors.num : Math.trunc(all) ** Math.trunc(chosen),
  ),
  'CHISQ.TEST': chiTest,
  CHITEST: chiTest,
  'F.TEST': ratioTest,
  FTEST: ratioTest,
  'T.TEST': studentTest,
  TTEST: studentTest,
  'Z.TEST': normalTest,
  ZTEST: normalTest,
  LINEST: estimate(false),
  LOGEST: estimate(true),
  TREND: goOn(false),
  GROWTH: goOn(true),
});
