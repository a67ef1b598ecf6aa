/*
 * Adds the formula functions for arithmetic, angles, rounding, matrix products and conditional
 * sums to the shared function table, as a side effect of loading. Functions of plain numbers
 * mostly run through one or two, which turn the arguments into numbers first. Those with
 * conditions, except COUNTIF, go through selected: it lines the lists up, keeps the places where
 * all conditions hold, and hands the values there on to be summed, averaged or compared. SUBTOTAL
 * looks its function up in the same table when it is evaluated, after leaving out hidden rows and
 * nested totals.
 */
import { round, towards } from '../../../common/numbers/rounding.ts';
import { isFilteredOut } from '../../tables/filterRows.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, each, functionOf, many, scalars, values } from '../functionTable.ts';
import { placesOf, placesOfWritten, writtenNumber } from '../valueIndex.ts';
import {
  errors,
  Failure,
  FormulaError,
  fail,
  powerOf,
  Reference,
  type Scalar,
  toNumber,
  toText,
  type Value,
} from '../values.ts';
import { hasTotal, totalNames } from './aggregate.ts';
import {
  alignedOf,
  combinations,
  criterion,
  largest,
  largestFactorial,
  listOf,
  meanOf,
  numbersOf,
  numberTyped,
  refuseLost,
  smallest,
  sumOf,
  withoutLogicals,
} from './shared.ts';

const one = (run: (number: number) => number) => scalars(1, 1, (value = null) => run(toNumber(value)));
/**
 * With least at 1 the second argument may be left out, as in ROUND; it then goes through toNumber
 * as null.
 */
const two = (run: (first: number, second: number) => number, least = 2) =>
  scalars(least, 2, (first = null, second = null) => run(toNumber(first), toNumber(second)));

/**
 * The limit is compared with largestFactorial + 1 because the fraction is cut only in the loop, so
 * largestFactorial + 0.5 still passes. 5.9 gives 120; 0 and 1 skip the loop and give 1.
 */
const factorial = (number: number): number => {
  if (number < 0 || number >= largestFactorial + 1) return fail('num');
  let result = 1;
  for (let factor = 2; factor <= Math.trunc(number); factor++) result *= factor;
  return result;
};
/**
 * Euclid's method: 12 and 18 become 18 and 12, then 12 and 6, then 6 and 0, which gives 6. As
 * gcd(0, n) is n, GCD can start its reduce from 0.
 */
const gcd = (a: number, b: number): number => (b ? gcd(b, a % b) : a);
/**
 * Dividing before multiplying keeps the number in between small: for 4 and 6 it is 4 / 2 * 6 = 12.
 * A 0 on either side gives 0, which also keeps gcd(0, 0) from becoming a divisor.
 */
const lcm = (a: number, b: number): number => (a && b ? (a / gcd(a, b)) * b : 0);
/**
 * The quotient is cut to 15 digits before it is stepped, or binary noise would move it by a whole
 * unit: 0.3 / 0.1 is 2.9999999999999996, which Math.floor would turn into 2 instead of 3.
 */
const multiple = (number: number, unit: number, step: (value: number) => number): number =>
  unit === 0 ? 0 : step(Number((number / unit).toPrecision(15))) * unit;
/** A number above 0 has no multiples of one below. */
const signed = (number: number, unit: number, step: (value: number) => number): number =>
  number > 0 && unit < 0 ? fail('num') : multiple(number, unit, step);

/** So many places are looked at as fast as fewer are found. */
const fewPlaces = 20;

/** What lies in the places of a list where all conditions hold. */
function selected(
  evaluator: Evaluator,
  source: Value | undefined,
  looked: readonly (Value | undefined)[],
  wanted: readonly (Value | undefined)[],
): Scalar[] {
  refuseLost(source, ...looked);
  // The source is lined up together with the looked-at lists so that one place number means the
  // same cell in all of them. From here on, lists[index] belongs to wanted[index].
  const [all, ...lists] = alignedOf(evaluator, [source, ...looked]) ?? fail('value');
  const asked = wanted.map((value) => evaluator.scalar(value));
  const tests = asked.map(criterion);
  // The rarest of the plain values leaves least to look at.
  const places = asked.reduce<readonly number[] | null>((fewest, value, index) => {
    // With conditions that find 500, 12 and 3 places, the 12 replace the 500 and the third is not
    // looked up any more. The result stays null when no condition is a plain value, and then every
    // place is tested.
    if (fewest && fewest.length <= fewPlaces) return fewest;
    const own = placesToTry(lists[index]!, value);
    return own && (!fewest || own.length < fewest.length) ? own : fewest;
  }, null);
  // The places found are only candidates from one condition, so all tests still run on them.
  const holds = (place: number): boolean => tests.every((test, index) => test(lists[index]![place]!));
  if (evaluator.onUse) {
    // Places count row by row, so the width turns them back into cells: place 7 at width 3 is row
    // 2, column 1, both counted from 0.
    const width = Math.max(...[source, ...looked].map((value) => evaluator.matrix(value)[0]?.length ?? 0));
    for (const place of places ?? all!.keys())
      if (holds(place)) evaluator.useFound(source, Math.floor(place / width), place % width);
  }
  return places ? places.filter(holds).map((place) => all![place]!) : all!.filter((_, place) => holds(place));
}

/** For a condition that is a plain value, the places where that may stand. */
function placesToTry(list: readonly Scalar[], wanted: Scalar): readonly number[] | null {
  if (typeof wanted === 'number') return placesOfEither(list, wanted, toText(wanted));
  // Text with comparison signs or wildcards, and the words true and false, cannot be found by
  // plain equality. Null makes the caller test every place instead.
  if (typeof wanted !== 'string' || !/^[^<>=#*?~]+$/.test(wanted) || /^(?:true|false)$/i.test(wanted)) return null;
  const typed = numberTyped(wanted);
  return typed ? placesOfEither(list, typed.number, wanted) : placesOf(list, wanted);
}
/** Numbers may stand among others as texts. */
function placesOfEither(list: readonly Scalar[], number: number, text: string): readonly number[] {
  const numbers = placesOf(list, number);
  // The text itself is looked up only if it does not read as a number; otherwise placesOfWritten
  // already covers it, and a place listed twice would be counted twice by COUNTIF.
  const texts = [...placesOfWritten(list, number), ...(writtenNumber(text) === null ? placesOf(list, text) : [])];
  // Both lists are merged back into the order of the cells: 2, 7 and 4 become 2, 4, 7.
  return texts.length ? [...numbers, ...texts].sort((a, b) => a - b) : numbers;
}
const refuseErrors = (list: readonly Scalar[]): void => {
  for (const value of list) if (value instanceof FormulaError) throw new Failure(value);
};
/**
 * Texts, logicals and empty cells drop out, but an error among the values is thrown. As selected
 * runs first, an error in a cell that no condition picked does no harm.
 */
const numbersIn = (list: readonly Scalar[]): number[] => {
  refuseErrors(list);
  return list.filter((value): value is number => typeof value === 'number');
};
/** The cells that SUMIF adds begin where its last argument does, and are as many as those that it looks at. */
const beside = (evaluator: Evaluator, looked: Value | undefined, added: Value | undefined): Value | undefined => {
  // Without a third argument the looked-at cells themselves are added. Resizing needs two
  // references; a computed list is taken as it is.
  if (!(added instanceof Reference) || !(looked instanceof Reference)) return added ?? looked;
  const { r1, r2, c1, c2 } = looked.range;
  // If A1:A5 is looked at and C1 is given, C1:C5 is added, since both ends of a range count.
  return evaluator.reference(added, 0, 0, r2 - r1 + 1, c2 - c1 + 1);
};

function subtotal(evaluator: Evaluator, code: number, given: readonly (Value | undefined)[]): Value {
  // Codes above 100 name the same functions as those 100 lower: 9 and 109 both lead to index 8.
  const entry = functionOf(totalNames[(code > 100 ? code - 100 : code) - 1] ?? '');
  if (!entry || !('values' in entry)) return errors.value;
  refuseLost(...given);
  const seen = given.map((value): Value | undefined => {
    if (!(value instanceof Reference)) return value;
    const { ws, range } = value;
    const rows = evaluator.matrix(value).map((row, place) => {
      const index = range.r1 + place;
      // Rows that a filter hides never count; those that a person hid only do where the code says so.
      if (code > 100 ? ws.getRowHidden(index) : isFilteredOut(ws, index)) return [];
      // Cells that already hold a total are left out, so that a grand total does not count its
      // parts twice. The filter's col is still the place in the full row, which the column number
      // depends on.
      return row.filter((one, col) => one !== null && !hasTotal(ws, index, range.c1 + col));
    });
    // The rows now differ in length, so they are joined into a single one to remain a proper grid.
    return [rows.flat()];
  });
  return entry.values(evaluator, seen);
}

/** Tables that are multiplied hold numbers alone. */
const factor = (value: Scalar): number =>
  typeof value === 'number' || value instanceof FormulaError ? toNumber(value) : fail('value');

/** Numbers without what stands behind their point; none may be below 0. */
const wholeNumbers = (evaluator: Evaluator, given: readonly (Value | undefined)[]): number[] =>
  numbersOf(evaluator, given).map((number) => (number < 0 ? fail('num') : Math.trunc(number)));
/** In functions of several conditions, lists and what is asked of them take turns. */
const conditions =
  (first: number) =>
  (place: number): boolean =>
    place > first && (place - first) % 2 === 1;
/**
 * After the source, lists and conditions alternate, so the conditions stand at places 2, 4, 6 of
 * all arguments. Within pairs, where the source is gone, lists are even and conditions odd.
 */
const ofSelected = (run: (values: Scalar[]) => Value) =>
  each(
    conditions(1),
    values(3, many, (evaluator, source, ...pairs) =>
      run(selected(evaluator, source, pairs.filter(isEven), pairs.filter(isOdd))),
    ),
  );
const isEven = (_: unknown, place: number): boolean => place % 2 === 0;
const isOdd = (_: unknown, place: number): boolean => place % 2 === 1;
const ofOneList = (run: (values: Scalar[]) => Value) =>
  each(
    (place) => place === 1,
    values(2, 3, (evaluator, looked, test, added) =>
      run(selected(evaluator, beside(evaluator, looked, added), [looked], [test])),
    ),
  );

addFunctions({
  PI: scalars(0, 0, () => Math.PI),
  RAND: scalars(0, 0, () => Math.random()),
  RANDBETWEEN: two((low, high) => {
    // Both bounds move inwards: 1.2 and 3.9 allow 2 and 3, while 1.2 and 1.8 leave no whole number
    // and fail. The + 1 below makes the last number reachable, as Math.random stays under 1.
    const [first, last] = [Math.ceil(low), Math.floor(high)];
    return last < first ? fail('num') : Math.floor(Math.random() * (last - first + 1)) + first;
  }),
  ABS: one(Math.abs),
  SIGN: one(Math.sign),
  INT: one((number) => Math.floor(Number(number.toPrecision(15)))),
  SQRT: one((number) => (number < 0 ? fail('num') : Math.sqrt(number))),
  EXP: one(Math.exp),
  LN: one((number) => (number <= 0 ? fail('num') : Math.log(number))),
  LOG10: one((number) => (number <= 0 ? fail('num') : Math.log10(number))),
  LOG: scalars(1, 2, (number = null, base = 10) => {
    const [value, root] = [toNumber(number), toNumber(base)];
    if (value <= 0 || root <= 0) return fail('num');
    // Base 1 has the logarithm 0 and would divide by it. Rounding to 15 digits makes the logarithm
    // of 1000 to base 10 exactly 3 instead of 2.9999999999999996.
    return root === 1 ? fail('div') : Number((Math.log(value) / Math.log(root)).toPrecision(15));
  }),
  SIN: one(Math.sin),
  COS: one(Math.cos),
  TAN: one(Math.tan),
  ASIN: one(Math.asin),
  ACOS: one(Math.acos),
  ATAN: one(Math.atan),
  ATAN2: two((x, y) => (x || y ? Math.atan2(y, x) : fail('div'))),
  SINH: one(Math.sinh),
  COSH: one(Math.cosh),
  TANH: one(Math.tanh),
  DEGREES: one((angle) => (angle * 180) / Math.PI),
  RADIANS: one((angle) => (angle * Math.PI) / 180),
  FACT: one(factorial),
  COMBIN: two((count, chosen) => combinations(Math.trunc(count), Math.trunc(chosen))),
  EVEN: one((number) => Math.sign(number) * 2 * Math.ceil(Math.abs(number) / 2)),
  ODD: one((number) => (number < 0 ? -1 : 1) * (2 * Math.ceil((Math.abs(number) + 1) / 2) - 1)),
  POWER: two(powerOf),
  MOD: two((number, divisor) => (divisor === 0 ? fail('div') : number - divisor * Math.floor(number / divisor))),
  QUOTIENT: withoutLogicals(two((number, divisor) => (divisor === 0 ? fail('div') : Math.trunc(number / divisor)))),
  ROUND: two(round, 1),
  ROUNDUP: two(towards(Math.ceil), 1),
  ROUNDDOWN: two(towards(Math.floor), 1),
  TRUNC: two(towards(Math.floor), 1),
  MROUND: withoutLogicals(
    two((number, unit) => (number * unit < 0 ? fail('num') : multiple(number, unit, Math.round))),
  ),
  CEILING: two((number, unit) => signed(number, unit, Math.ceil)),
  FLOOR: two((number, unit) => (number && !unit ? fail('div') : signed(number, unit, Math.floor))),
  // Below 0 the last argument turns the direction round.
  'CEILING.MATH': scalars(1, 3, (number = null, unit = 1, mode = 0) => {
    // The sign of the unit plays no part. For -5.5 and unit 2 the quotient -2.75 goes up to -2,
    // giving -4; turned round it goes down to -3, giving -6.
    const [value, isTurned] = [toNumber(number), toNumber(mode) !== 0];
    return multiple(value, Math.abs(toNumber(unit)), value < 0 && isTurned ? Math.floor : Math.ceil);
  }),
  'FLOOR.MATH': scalars(1, 3, (number = null, unit = 1, mode = 0) => {
    const [value, isTurned] = [toNumber(number), toNumber(mode) !== 0];
    return multiple(value, Math.abs(toNumber(unit)), value < 0 && isTurned ? Math.ceil : Math.floor);
  }),
  GCD: values(1, many, (evaluator, ...given) => wholeNumbers(evaluator, given).reduce(gcd, 0)),
  LCM: values(1, many, (evaluator, ...given) => wholeNumbers(evaluator, given).reduce(lcm, 1)),
  SUMSQ: values(1, many, (evaluator, ...given) => sumOf(numbersOf(evaluator, given).map((number) => number ** 2))),
  PRODUCT: values(1, many, (evaluator, ...given) => {
    const numbers = numbersOf(evaluator, given);
    // Without this case the reduce would give its starting value 1 when there are no numbers.
    return numbers.length ? numbers.reduce((product, number) => product * number, 1) : 0;
  }),
  SUMPRODUCT: values(
    1,
    many,
    (evaluator, ...given) => {
      const lists = alignedOf(evaluator, given) ?? fail('value');
      // Errors must be caught before the products are made, because there whatever is not a number
      // counts as 0 and would hide them.
      for (const list of lists) refuseErrors(list);
      const products = lists[0]!.map((_, place) => {
        let product = 1;
        for (const list of lists) {
          const value = list[place];
          // One text or empty cell makes the whole product 0: the lists 2, 3 and 4, "x" give 8 +
          // 0.
          product *= typeof value === 'number' ? value : 0;
        }
        return product;
      });
      return sumOf(products);
    },
    true,
  ),
  SUMIF: ofOneList((found) => sumOf(numbersIn(found))),
  AVERAGEIF: ofOneList((found) => meanOf(numbersIn(found))),
  COUNTIF: each(
    (place) => place === 1,
    values(2, 2, (evaluator, looked, test) => {
      refuseLost(looked);
      const wanted = evaluator.scalar(test);
      const [list, holds] = [listOf(evaluator, looked), criterion(wanted)];
      const places = placesToTry(list, wanted);
      if (places) return places.filter((place) => holds(list[place]!)).length;
      const { height, width } = evaluator.sizeOf(looked);
      // The list can be shorter than the range. If the condition accepts empty cells, the cells
      // that the list lacks count too: 10 cells with 4 in the list add 6.
      const empty = looked instanceof Reference && holds(null) ? height * width - list.length : 0;
      return list.filter(holds).length + empty;
    }),
  ),
  SUMIFS: ofSelected((found) => sumOf(numbersIn(found))),
  AVERAGEIFS: ofSelected((found) => meanOf(numbersIn(found))),
  COUNTIFS: each(
    conditions(0),
    values(2, many, (evaluator, ...pairs) => {
      const [looked, wanted] = [pairs.filter(isEven), pairs.filter(isOdd)];
      const found = selected(evaluator, pairs[0], looked, wanted).length;
      // Empty cells at the end of all lists may be what is asked for.
      const { height, width } = evaluator.sizeOf(pairs[0]);
      const grids = looked.map((value) => evaluator.matrix(value));
      // The largest height times the largest width is the area that the grids cover. Of a column
      // of 100 cells with 40 covered, the other 60 are added, but only if every condition accepts
      // an empty cell.
      const kept =
        Math.max(...grids.map((rows) => rows.length)) * Math.max(...grids.map((rows) => rows[0]?.length ?? 0));
      const areEmpty = wanted.every((value) => criterion(evaluator.scalar(value))(null));
      return found + (areEmpty ? height * width - kept : 0);
    }),
  ),
  MAXIFS: ofSelected((found) => {
    // When nothing numeric is found the answer is 0, not an error; MINIFS does the same.
    const numbers = numbersIn(found);
    return numbers.length ? largest(numbers) : 0;
  }),
  MINIFS: ofSelected((found) => {
    const numbers = numbersIn(found);
    return numbers.length ? smallest(numbers) : 0;
  }),
  SUBTOTAL: each(
    (place) => place === 0,
    values(2, many, (evaluator, code, ...given) => subtotal(evaluator, toNumber(evaluator.scalar(code)), given)),
  ),
  MMULT: values(
    2,
    2,
    (evaluator, first, second) => {
      const [a, b] = [evaluator.matrix(first), evaluator.matrix(second)];
      // Each row of the first table must be as long as the second is high, or the sum below would
      // read past the rows of b.
      if (a[0]?.length !== b.length) return errors.value;
      return a.map((row) =>
        b[0]!.map((_, col) => {
          evaluator.take(row.length);
          // Row 1, 2 against column 3, 4 gives 1 * 3 + 2 * 4 = 11. Unlike in SUMPRODUCT, a text or
          // empty cell here fails the whole result.
          return sumOf(row.map((value, at) => factor(value) * factor(b[at]![col]!)));
        }),
      );
    },
    true,
  ),
});
