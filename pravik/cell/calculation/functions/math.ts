import { isFilteredOut } from '../../tables/filterRows.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, many, scalars, values } from '../functionTable.ts';
import { flatOf, placesOf } from '../valueIndex.ts';
import { errors, Failure, FormulaError, fail, Reference, type Scalar, toNumber, type Value } from '../values.ts';
import { combinations, criterion, largest, largestFactorial, listOf, numbersOf, smallest } from './shared.ts';

const one = (run: (number: number) => number) => scalars(1, 1, (value = null) => run(toNumber(value)));
const two = (run: (first: number, second: number) => number, least = 2) =>
  scalars(least, 2, (first = null, second = null) => run(toNumber(first), toNumber(second)));

/** Rounds half away from zero, as people do; a trace below the half counts as the half. */
export function round(number: number, places = 0): number {
  const factor = 10 ** Math.trunc(places);
  const scaled = Math.abs(number) * factor;
  const rounded = Math.round(Number(scaled.toPrecision(15)));
  return (Math.sign(number) * rounded) / factor;
}
const towards = (step: (value: number) => number) => (number: number, places: number) => {
  const factor = 10 ** Math.trunc(places);
  return (Math.sign(number) * step(Number((Math.abs(number) * factor).toPrecision(15)))) / factor;
};
const factorial = (number: number): number => {
  if (number < 0 || number >= largestFactorial + 1) return fail('num');
  let result = 1;
  for (let factor = 2; factor <= Math.trunc(number); factor++) result *= factor;
  return result;
};
const gcd = (a: number, b: number): number => (b ? gcd(b, a % b) : a);
const sum = (numbers: readonly number[]): number => numbers.reduce((total, number) => total + number, 0);
const mean = (numbers: readonly number[]): number => (numbers.length ? sum(numbers) / numbers.length : fail('div'));
const multiple = (number: number, unit: number, step: (value: number) => number): number =>
  unit === 0 ? 0 : step(Number((number / unit).toPrecision(15))) * unit;

/** Cells that are gone have no values that a condition could be true of. */
function refuseLost(value: Value | undefined): void {
  if (value instanceof FormulaError) throw new Failure(value);
}

/** What lies in the places of a list where all conditions hold. */
function selected(evaluator: Evaluator, source: Value | undefined, pairs: readonly (Value | undefined)[]): Scalar[] {
  const tests: { list: readonly Scalar[]; holds: (value: Scalar) => boolean }[] = [];
  const sizes = [source, ...pairs.filter((_, index) => index % 2 === 0)];
  for (const value of sizes) refuseLost(value);
  // Lists without their empty ends may differ in length.
  const length = Math.max(...sizes.map((value) => evaluator.matrix(value).length));
  const width = Math.max(...sizes.map((value) => evaluator.matrix(value)[0]?.length ?? 1));
  const grid = (value: Value | undefined): readonly Scalar[] => {
    const rows = evaluator.matrix(value);
    if (rows.length === length && rows.every((row) => row.length === width)) return flatOf(rows);
    return Array.from(
      { length: length * width },
      (_, index) => rows[Math.floor(index / width)]?.[index % width] ?? null,
    );
  };
  let places: readonly number[] | null = null;
  for (let index = 0; index + 1 < pairs.length; index += 2) {
    const list = grid(pairs[index]);
    const wanted = evaluator.scalar(pairs[index + 1]);
    tests.push({ list, holds: criterion(wanted) });
    places ??= placesToTry(list, wanted);
  }
  const all = grid(source);
  const holds = (place: number): boolean => tests.every((test) => test.holds(test.list[place]!));
  return places ? places.filter(holds).map((place) => all[place]!) : all.filter((_, place) => holds(place));
}

/** For a condition that is a plain value, the places where that may stand. */
function placesToTry(list: readonly Scalar[], wanted: Scalar): readonly number[] | null {
  if (typeof wanted === 'number') return placesOf(list, wanted);
  if (typeof wanted !== 'string' || !/^[^<>=#*?~]+$/.test(wanted) || /^(?:true|false)$/i.test(wanted)) return null;
  const number = Number(wanted.trim().replace(/%$/, ''));
  if (Number.isFinite(number)) return null;
  return placesOf(list, wanted);
}
const numbersIn = (list: readonly Scalar[]): number[] => {
  const error = list.find((value) => value instanceof FormulaError);
  if (error instanceof FormulaError) return numbersOf({ matrix: () => [[error]] } as unknown as Evaluator, [[[error]]]);
  return list.filter((value): value is number => typeof value === 'number');
};
/** The cells that SUMIF adds begin where its last argument does, and are as many as those that it looks at. */
const beside = (evaluator: Evaluator, looked: Value | undefined, added: Value | undefined): Value | undefined => {
  if (!(added instanceof Reference) || !(looked instanceof Reference)) return added ?? looked;
  const { r1, r2, c1, c2 } = looked.range;
  return evaluator.reference(added, 0, 0, r2 - r1 + 1, c2 - c1 + 1);
};

function subtotal(evaluator: Evaluator, code: number, given: readonly (Value | undefined)[]): Value {
  const seen = given.map((value): Value | undefined => {
    if (!(value instanceof Reference)) return value;
    const { ws, range } = value;
    const rows = evaluator.matrix(value).map((row, place) => {
      const index = range.r1 + place;
      // Rows that a filter hides never count; those that a person hid only do where the code says so.
      if (ws.getRowHidden(index) && (code > 100 || isFilteredOut(ws, index))) return [];
      return row.filter((_, col) => {
        let isTotal = false;
        // Totals of the same kind are not counted twice.
        ws._getCellNoEmpty(index, range.c1 + col, (cell) => {
          isTotal = /^SUBTOTAL\(|^AGGREGATE\(/i.test(cell?.getFormula() ?? '');
        });
        return !isTotal;
      });
    });
    return [rows.flat()];
  });
  const numbers = (): number[] => numbersOf(evaluator, seen);
  switch (code % 100) {
    case 1:
      return mean(numbers());
    case 2:
      return numbers().length;
    case 3:
      return seen.flatMap((value) => listOf(evaluator, value)).filter((value) => value !== null).length;
    case 4:
      return numbers().length ? largest(numbers()) : 0;
    case 5:
      return numbers().length ? smallest(numbers()) : 0;
    case 6:
      return numbers().reduce((product, number) => product * number, 1);
    case 9:
      return sum(numbers());
    default:
      return errors.value;
  }
}

addFunctions({
  PI: scalars(0, 0, () => Math.PI),
  RAND: scalars(0, 0, () => Math.random()),
  RANDBETWEEN: two((low, high) => Math.floor(Math.random() * (Math.floor(high) - Math.ceil(low) + 1)) + Math.ceil(low)),
  ABS: one(Math.abs),
  SIGN: one(Math.sign),
  INT: one((number) => Math.floor(Number(number.toPrecision(15)))),
  SQRT: one((number) => (number < 0 ? fail('num') : Math.sqrt(number))),
  EXP: one(Math.exp),
  LN: one((number) => (number <= 0 ? fail('num') : Math.log(number))),
  LOG10: one((number) => (number <= 0 ? fail('num') : Math.log10(number))),
  LOG: scalars(1, 2, (number = null, base = 10) => {
    const value = toNumber(number);
    return value <= 0 ? fail('num') : Math.log(value) / Math.log(toNumber(base));
  }),
  SIN: one(Math.sin),
  COS: one(Math.cos),
  TAN: one(Math.tan),
  ASIN: one(Math.asin),
  ACOS: one(Math.acos),
  ATAN: one(Math.atan),
  ATAN2: two((x, y) => Math.atan2(y, x)),
  SINH: one(Math.sinh),
  COSH: one(Math.cosh),
  TANH: one(Math.tanh),
  DEGREES: one((angle) => (angle * 180) / Math.PI),
  RADIANS: one((angle) => (angle * Math.PI) / 180),
  FACT: one(factorial),
  COMBIN: two((count, chosen) => combinations(Math.trunc(count), Math.trunc(chosen))),
  EVEN: one((number) => Math.sign(number) * 2 * Math.ceil(Math.abs(number) / 2)),
  ODD: one((number) => (number < 0 ? -1 : 1) * (2 * Math.ceil((Math.abs(number) + 1) / 2) - 1)),
  POWER: two((base, exponent) => base ** exponent),
  MOD: two((number, divisor) => (divisor === 0 ? fail('div') : number - divisor * Math.floor(number / divisor))),
  QUOTIENT: two((number, divisor) => (divisor === 0 ? fail('div') : Math.trunc(number / divisor))),
  ROUND: two(round, 1),
  ROUNDUP: two(towards(Math.ceil), 1),
  ROUNDDOWN: two(towards(Math.floor), 1),
  TRUNC: two(towards(Math.floor), 1),
  MROUND: two((number, unit) => multiple(number, unit, Math.round)),
  CEILING: two((number, unit) => multiple(number, unit, Math.ceil)),
  FLOOR: two((number, unit) => multiple(number, unit, Math.floor)),
  // Below 0 the last argument turns the direction round.
  'CEILING.MATH': scalars(1, 3, (number = null, unit = 1, mode = 0) => {
    const value = toNumber(number);
    return multiple(value, Math.abs(toNumber(unit)), value < 0 && toNumber(mode) ? Math.floor : Math.ceil);
  }),
  'FLOOR.MATH': scalars(1, 3, (number = null, unit = 1, mode = 0) => {
    const value = toNumber(number);
    return multiple(value, Math.abs(toNumber(unit)), value < 0 && toNumber(mode) ? Math.ceil : Math.floor);
  }),
  GCD: values(1, many, (evaluator, ...given) => numbersOf(evaluator, given).reduce(gcd, 0)),
  LCM: values(1, many, (evaluator, ...given) => numbersOf(evaluator, given).reduce((a, b) => (a * b) / gcd(a, b), 1)),
  SUMSQ: values(1, many, (evaluator, ...given) => sum(numbersOf(evaluator, given).map((number) => number ** 2))),
  PRODUCT: values(1, many, (evaluator, ...given) => {
    const numbers = numbersOf(evaluator, given);
    return numbers.length ? numbers.reduce((product, number) => product * number, 1) : 0;
  }),
  SUMPRODUCT: values(
    1,
    many,
    (evaluator, ...given) => {
      const lists = given.map((value) => listOf(evaluator, value));
      numbersIn(lists.flat());
      return sum(
        lists[0]!.map((_, place) =>
          lists.reduce((product, list) => product * (typeof list[place] === 'number' ? (list[place] as number) : 0), 1),
        ),
      );
    },
    true,
  ),
  SUMIF: values(2, 3, (evaluator, looked, test, added) =>
    sum(numbersIn(selected(evaluator, beside(evaluator, looked, added), [looked, test]))),
  ),
  AVERAGEIF: values(2, 3, (evaluator, looked, test, added) =>
    mean(numbersIn(selected(evaluator, beside(evaluator, looked, added), [looked, test]))),
  ),
  COUNTIF: values(2, 2, (evaluator, looked, test) => {
    refuseLost(looked);
    const wanted = evaluator.scalar(test);
    const [list, holds] = [listOf(evaluator, looked), criterion(wanted)];
    const places = placesToTry(list, wanted);
    return places ? places.filter((place) => holds(list[place]!)).length : list.filter(holds).length;
  }),
  SUMIFS: values(3, many, (evaluator, added, ...pairs) => sum(numbersIn(selected(evaluator, added, pairs)))),
  AVERAGEIFS: values(3, many, (evaluator, added, ...pairs) => mean(numbersIn(selected(evaluator, added, pairs)))),
  COUNTIFS: values(2, many, (evaluator, ...pairs) => selected(evaluator, pairs[0], pairs).length),
  MAXIFS: values(3, many, (evaluator, source, ...pairs) => {
    const numbers = numbersIn(selected(evaluator, source, pairs));
    return numbers.length ? largest(numbers) : 0;
  }),
  MINIFS: values(3, many, (evaluator, source, ...pairs) => {
    const numbers = numbersIn(selected(evaluator, source, pairs));
    return numbers.length ? smallest(numbers) : 0;
  }),
  SUBTOTAL: values(2, many, (evaluator, code, ...given) =>
    subtotal(evaluator, toNumber(evaluator.scalar(code)), given),
  ),
  MMULT: values(
    2,
    2,
    (evaluator, first, second) => {
      const [a, b] = [evaluator.matrix(first), evaluator.matrix(second)];
      if (a[0]?.length !== b.length) return errors.value;
      return a.map((row) =>
        b[0]!.map((_, col) => {
          evaluator.take(row.length);
          return sum(row.map((value, at) => toNumber(value) * toNumber(b[at]![col]!)));
        }),
      );
    },
    true,
  ),
});
