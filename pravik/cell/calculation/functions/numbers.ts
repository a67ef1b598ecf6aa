/*
 * Adds functions for hyperbolic and reciprocal angles, rounding to multiples, factorials, numerals
 * and bases, series, paired sums and square matrices to the function table as soon as the module
 * loads. Each entry passes its calculation to a wrapper such as numeric, scalars, values or lists,
 * along with the fewest and most arguments it takes. Arguments out of range end in fail or a
 * returned error, and counts, sizes and bases with a fraction are truncated.
 */
import { addUp, romanNumerals } from '../../../word/numbering/formats/numerals.ts';
import { addFunctions, lists, many, type ScalarFunction, scalars, values } from '../functionTable.ts';
import { errors, fail, toNumber, toText, type Value } from '../values.ts';
import { aggregate } from './aggregate.ts';
import { determinant, invert } from './numerics/matrices.ts';
import { combinations, largestFactorial, listOf, numbersOf, numeric, pairsOf, sumOf } from './shared.ts';

// Angles, other ways to write numbers, matrices and sums

const one = (run: (x: number) => number): ScalarFunction => numeric(1, 1, run);
/** A function that has no value where another one is 0. */
const over = (below: (x: number) => number, above: (x: number) => number = () => 1): ScalarFunction =>
  one((x) => (below(x) === 0 ? fail('div') : above(x) / below(x)));

/** Shorter forms take larger steps from a letter down: "IC" for 99. */
const shorter: readonly (readonly [form: number, value: number, letters: string])[] = [
  [1, 950, 'LM'],
  [1, 450, 'LD'],
  [1, 95, 'VC'],
  [1, 45, 'VL'],
  [2, 990, 'XM'],
  [2, 490, 'XD'],
  [2, 99, 'IC'],
  [2, 49, 'IL'],
  [3, 995, 'VM'],
  [3, 495, 'VD'],
  [4, 999, 'IM'],
  [4, 499, 'ID'],
];
/**
 * Forms add up: form 2 also gets the pairs of form 1, so 99 has both 95 (VC) and 99 (IC) to draw
 * on. Sorting from the largest value down puts IC ahead of VC and XC.
 */
function roman(number: number, form: number): string {
  const more = shorter.flatMap(([from, value, letters]) => (form >= from ? [[value, letters] as const] : []));
  return addUp(
    number,
    [...romanNumerals, ...more].sort(([a], [b]) => b - a),
  );
}
const letterValues: Readonly<Record<string, number>> = { M: 1000, D: 500, C: 100, L: 50, X: 10, V: 5, I: 1 };
/**
 * A letter smaller than the one right after it is subtracted, so MCMXC gives 1000 − 100 + 1000 −
 * 10 + 100 = 1990. Order is not checked otherwise, which lets short forms such as VM (995) be read
 * back.
 */
function arabic(text: string): number {
  const isNegative = text.startsWith('-');
  const numbers = Array.from(isNegative ? text.slice(1) : text, (letter) => letterValues[letter] ?? fail('value'));
  const sum = sumOf(numbers.map((value, index) => (value < (numbers[index + 1] ?? 0) ? -value : value)));
  return isNegative ? -sum : sum;
}

/**
 * The sign of the unit is dropped, so rounding goes towards positive infinity: −4.3 by 2 or by −2
 * gives −4. A unit of 0 gives 0 instead of a division by zero.
 */
const ceilingUp = numeric(1, 2, (number, unit = 1) => {
  const size = Math.abs(unit);
  return size && number ? Math.ceil(number / size) * size : 0;
});
/**
 * The counterpart towards negative infinity: −4.3 by 2 gives −6.
 */
const floorDown = numeric(1, 2, (number, unit = 1) => {
  const size = Math.abs(unit);
  return size && number ? Math.floor(number / size) * size : 0;
});
/**
 * Takes only a square block in which each cell is a number; a blank, text or logical cell fails
 * the whole matrix. The rows are copied, so a caller may overwrite them without touching the
 * evaluator's own.
 */
const matrix = (evaluator: Parameters<typeof listOf>[0], value: Value | undefined): number[][] => {
  const rows = evaluator.matrix(value);
  if (rows.some((row) => row.some((cell) => typeof cell !== 'number'))) return fail('value');
  return rows.length === rows[0]!.length ? (rows as number[][]).map((row) => [...row]) : fail('value');
};
const pairSum = (of: (x: number, y: number) => number) =>
  lists(2, 2, (evaluator, first, second) => {
    // The full lists are compared before pairs are formed, so a difference in length is reported
    // as such and not hidden by the pairing.
    if (listOf(evaluator, first).length !== listOf(evaluator, second).length) return errors.na;
    const pairs = pairsOf(evaluator, first, second);
    return pairs.length > 0 ? sumOf(pairs.map(([x, y]) => of(x, y))) : errors.div;
  });

addFunctions({
  ASINH: one(Math.asinh),
  ACOSH: one((x) => (x >= 1 ? Math.acosh(x) : fail('num'))),
  ATANH: one((x) => (Math.abs(x) < 1 ? Math.atanh(x) : fail('num'))),
  ACOT: one((x) => Math.PI / 2 - Math.atan(x)),
  ACOTH: one((x) => (Math.abs(x) > 1 ? Math.atanh(1 / x) : fail('num'))),
  COT: over(Math.tan),
  COTH: over(Math.tanh),
  CSC: over(Math.sin),
  CSCH: over(Math.sinh),
  SEC: over(Math.cos),
  SECH: over(Math.cosh),
  SQRTPI: one((x) => (x >= 0 ? Math.sqrt(x * Math.PI) : fail('num'))),
  FACTDOUBLE: one((x) => {
    // −1 is let through and gives 1, the empty product. The range is tested before truncation, so
    // −1.5 fails.
    if (x < -1 || x > largestFactorial * 2) return fail('num');
    let product = 1;
    // Every second factor is taken: 7 gives 7 · 5 · 3 = 105.
    for (let factor = Math.trunc(x); factor > 1; factor -= 2) product *= factor;
    return product;
  }),
  COMBINA: numeric(2, 2, (all, chosen) => {
    const [n, k] = [Math.trunc(all), Math.trunc(chosen)];
    if (n < 0 || k < 0 || (n === 0 && k > 0)) return errors.num;
    // Choosing with repetition: 3 out of 4 is combinations(6, 3) = 20. The early 1 for k = 0 keeps
    // n = 0 from asking for combinations(−1, 0).
    return k === 0 ? 1 : combinations(n + k - 1, k);
  }),
  MULTINOMIAL: values(1, many, (evaluator, ...given) => {
    const numbers = numbersOf(evaluator, given).map(Math.trunc);
    if (numbers.some((number) => number < 0)) return errors.num;
    let [count, product] = [0, 1];
    for (const number of numbers) {
      count += number;
      // A product of binomials replaces the factorial of the total, which would overflow sooner:
      // 2, 3, 4 gives 1 · 10 · 126 = 1260.
      product *= combinations(count, number);
    }
    return product;
  }),
  'CEILING.PRECISE': ceilingUp,
  'ISO.CEILING': ceilingUp,
  'ECMA.CEILING': ceilingUp,
  'FLOOR.PRECISE': floorDown,
  ROMAN: scalars(1, 2, (number = null, form = 0) => {
    const value = Math.trunc(toNumber(number));
    // Logical values are sorted out before number conversion: true means the classic form 0, false
    // the shortest form 4.
    const kind = typeof form === 'boolean' ? (form ? 0 : 4) : Math.trunc(toNumber(form));
    return value >= 0 && value <= 3999 && kind >= 0 && kind <= 4 ? roman(value, kind) : errors.value;
  }),
  ARABIC: scalars(1, 1, (text = null) => arabic(toText(text).trim().toUpperCase())),
  BASE: numeric(2, 3, (number, base, width = 0) => {
    const [value, radix, least] = [Math.trunc(number), Math.trunc(base), Math.trunc(width)];
    // Below 2 ** 53 whole numbers are exact, and 36 is the largest base toString accepts.
    const isRight = value >= 0 && value < 2 ** 53 && radix >= 2 && radix <= 36 && least >= 0 && least <= 255;
    return isRight ? value.toString(radix).toUpperCase().padStart(least, '0') : errors.num;
  }),
  DECIMAL: scalars(2, 2, (text = null, base = null) => {
    const radix = Math.trunc(toNumber(base));
    if (radix < 2 || radix > 36) return errors.num;
    const letters = '0123456789abcdefghijklmnopqrstuvwxyz'.slice(0, radix);
    const digits = toText(text).trim().toLowerCase();
    // Only base 16 sheds a leading 0x or x, or else a final h; in higher bases these can be
    // digits. Just one of them goes, so "0xFFh" still fails on its h.
    const plain = radix === 16 ? digits.replace(/^0?x|h$/, '') : digits;
    let number = 0;
    for (const digit of plain) {
      const value = letters.indexOf(digit);
      if (value < 0) return errors.num;
      // Each digit moves the earlier ones up a place: FF gives 15, then 15 · 16 + 15 = 255. Empty
      // text stays 0.
      number = number * radix + value;
    }
    return number;
  }),
  SERIESSUM: values(4, 4, (evaluator, x, start, step, factors) => {
    const [base, first, by] = [x, start, step].map((value) => toNumber(evaluator.scalar(value))) as [
      number,
      number,
      number,
    ];
    // Exponents begin at first and grow by the step: x = 2, start 1, step 2 and factors 3, 4 give
    // 3 · 2 + 4 · 8 = 38.
    return sumOf(listOf(evaluator, factors).map((factor, index) => toNumber(factor) * base ** (first + index * by)));
  }),
  SUMX2MY2: pairSum((x, y) => x * x - y * y),
  SUMX2PY2: pairSum((x, y) => x * x + y * y),
  SUMXMY2: pairSum((x, y) => (x - y) ** 2),
  MDETERM: values(
    1,
    1,
    (evaluator, value) => determinant(matrix(evaluator, value), (steps) => evaluator.take(steps)),
    true,
  ),
  MINVERSE: values(
    1,
    1,
    (evaluator, value) => invert(matrix(evaluator, value), (steps) => evaluator.take(steps)) ?? errors.num,
    true,
  ),
  AGGREGATE: lists(3, many, aggregate),
  MUNIT: values(
    1,
    1,
    (evaluator, value) => {
      const size = Math.trunc(toNumber(evaluator.scalar(value)));
      if (size < 1) return errors.value;
      // The room is claimed before any row is built; afterwards the memory would already be spent.
      evaluator.takeRoom(size, size);
      return Array.from({ length: size }, (_, row) => Array.from({ length: size }, (__, col) => (row === col ? 1 : 0)));
    },
    true,
  ),
});
