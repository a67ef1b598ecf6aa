import { areAlike, FormulaError, type Matrix, type Scalar, shownDigits } from './values.ts';

// Values in one row, and where each stands among them. The values of cells stay the same list while formulas are worked
// out: thousands of searches in one column go through it once.

const flats = new WeakMap<Matrix, readonly Scalar[]>();
const widths = new WeakMap<Matrix, number>();
const columns = new WeakMap<Matrix, (readonly Scalar[])[]>();
const kinds = new WeakMap<readonly Scalar[], Map<string, number[]>>();
/** Null where a list was searched once: most of those that formulas make never are again. */
type Index = WeakMap<readonly Scalar[], Map<Scalar, number[]> | null>;
const places: Index = new WeakMap();
const writtenPlaces: Index = new WeakMap();
/** A shorter list is searched as fast as it is indexed. */
const leastIndexed = 50;
const none: readonly number[] = [];

/** All values, row by row. */
export function flatOf(matrix: Matrix): readonly Scalar[] {
  let flat = flats.get(matrix);
  if (!flat) {
    // `flat` takes many times as long.
    const all: Scalar[] = [];
    for (const row of matrix) for (const value of row) all.push(value);
    flat = all;
    flats.set(matrix, flat);
  }
  return flat;
}

/** How long all rows of a matrix are; -1 where they differ. */
export function evenWidth(matrix: Matrix): number {
  let width = widths.get(matrix);
  if (width === undefined) {
    const first = matrix[0]?.length ?? 0;
    width = matrix.every((row) => row.length === first) ? first : -1;
    widths.set(matrix, width);
  }
  return width;
}

export function columnOf(matrix: Matrix, index: number): readonly Scalar[] {
  let known = columns.get(matrix);
  if (!known) {
    known = [];
    columns.set(matrix, known);
  }
  known[index] ??= matrix.map((row) => row[index] ?? null);
  return known[index];
}

/** Where values of one kind stand: numbers, texts or logical ones. */
export function placesOfKind(list: readonly Scalar[], kind: string): readonly number[] {
  let known = kinds.get(list);
  if (!known) {
    known = new Map();
    for (const [place, one] of list.entries()) {
      if (one === null || typeof one === 'object') continue;
      const found = known.get(typeof one);
      if (found) found.push(place);
      else known.set(typeof one, [place]);
    }
    kinds.set(list, known);
  }
  return known.get(kind) ?? none;
}

const keyOf = (value: Scalar): Scalar =>
  typeof value === 'string' ? value.toLowerCase() : typeof value === 'number' ? shownDigits(value) : value;

/**
 * The whole number that a text writes, with zeros before it or without. Longer ones are codes, of which a number would lose
 * the last digits.
 */
export const writtenNumber = (value: Scalar): number | null =>
  typeof value === 'string' && /^-?0*\d{1,15}$/.test(value) ? Number(value) : null;

function placesBy(
  key: (value: Scalar) => Scalar,
  known: Index,
  list: readonly Scalar[],
  wanted: Scalar,
  isWanted = (value: Scalar): boolean => key(value) === wanted,
): readonly number[] {
  let index = known.get(list);
  if (index === undefined || list.length < leastIndexed) {
    known.set(list, null);
    const found: number[] = [];
    for (let place = 0; place < list.length; place++) if (isWanted(list[place]!)) found.push(place);
    return found;
  }
  if (!index) {
    index = new Map();
    for (const [place, one] of list.entries()) {
      const own = key(one);
      const found = index.get(own);
      if (found) found.push(place);
      else index.set(own, [place]);
    }
    known.set(list, index);
  }
  return index.get(wanted) ?? none;
}

/** Where a value stands in such a list, whatever the case of its letters, and what sums leave behind the last digit. */
export function placesOf(list: readonly Scalar[], value: Scalar): readonly number[] {
  // To write all digits of each number takes long.
  const isSame =
    typeof value === 'number' ? (one: Scalar) => typeof one === 'number' && areAlike(one, value) : undefined;
  return placesBy(keyOf, places, list, keyOf(value), isSame);
}

/** Where texts stand that write a number. */
export const placesOfWritten = (list: readonly Scalar[], number: number): readonly number[] =>
  placesBy(writtenNumber, writtenPlaces, list, number);

const sorted = new WeakMap<Matrix, readonly number[]>();

/** The numbers among some values, from the least to the greatest; undefined where one of the values is an error. */
export function sortedNumbers(matrix: Matrix): readonly number[] | undefined {
  let numbers = sorted.get(matrix);
  if (!numbers) {
    const flat = flatOf(matrix);
    if (flat.some((value) => value instanceof FormulaError)) return undefined;
    numbers = Array.from(Float64Array.from(flat.filter((value) => typeof value === 'number')).sort());
    sorted.set(matrix, numbers);
  }
  return numbers;
}
