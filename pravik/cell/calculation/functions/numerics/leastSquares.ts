import { Endless } from '../../Patience.ts';
import { fail } from '../../values.ts';

/** The line (or what it is with more dimensions) that lies nearest to some points. */
export interface Line {
  readonly factors: number[];
  /** Its value where all that it depends on is 0. */
  readonly start: number;
  /** How uncertain the start and each factor are. The start has none where it is given. */
  readonly errorsOf: (number | undefined)[];
  /** How much of the differences it explains, from 0 to 1. */
  readonly fit: number;
  readonly error: number;
  readonly ratio: number;
  readonly freedom: number;
  readonly explained: number;
  readonly rest: number;
}

const small = 1e-13;
/** Some seconds' worth. */
const mostSteps = 300_000_000;
const lengthOf = (numbers: readonly number[]): number =>
  Math.sqrt(numbers.reduce((sum, number) => sum + number * number, 0));

/** Finds the line by reflections (Householder), which keep more digits than sums of squares do. */
export function leastSquares(y: readonly number[], x: readonly (readonly number[])[], hasStart: boolean): Line {
  const count = y.length;
  const rows = x.map((point) => (hasStart ? [1, ...point] : [...point]));
  const width = rows[0]?.length ?? 0;
  if (!count || !width || count < width) return fail('num');
  if (count * width ** 2 > mostSteps) throw new Endless('');
  const right = [...y];
  const sizes = Array.from({ length: width }, (_, col) => lengthOf(rows.map((row) => row[col]!)));
  let rank = 0;
  const diagonal: number[] = [];
  const places: number[] = [];
  for (let col = 0; col < width; col++) {
    const norm = lengthOf(rows.slice(rank).map((row) => row[col]!));
    // What depends on others before it adds nothing.
    if (norm <= small * sizes[col]! || norm === 0) continue;
    const head = rows[rank]![col]!;
    const alpha = head > 0 ? -norm : norm;
    const mirror = rows.slice(rank).map((row, index) => (index ? row[col]! : head - alpha));
    const length = mirror.reduce((sum, part) => sum + part * part, 0);
    const reflect = (read: (row: number) => number, write: (row: number, value: number) => void): void => {
      const factor = (2 * mirror.reduce((sum, part, index) => sum + part * read(rank + index), 0)) / length;
      for (const [index, part] of mirror.entries()) write(rank + index, read(rank + index) - factor * part);
    };
    for (let other = col; other < width; other++)
      reflect(
        (row) => rows[row]![other]!,
        (row, value) => {
          rows[row]![other] = value;
        },
      );
    reflect(
      (row) => right[row]!,
      (row, value) => {
        right[row] = value;
      },
    );
    diagonal.push(alpha);
    places.push(col);
    rank++;
  }
  const solution = new Array<number>(width).fill(0);
  for (let step = rank - 1; step >= 0; step--) {
    let value = right[step]!;
    for (let later = step + 1; later < rank; later++) value -= rows[step]![places[later]!]! * solution[places[later]!]!;
    solution[places[step]!] = value / diagonal[step]!;
  }
  // The inverse of the triangle says how uncertain each part is.
  const spread = new Array<number>(width).fill(0);
  for (let unit = 0; unit < rank; unit++) {
    const column = new Array<number>(rank).fill(0);
    for (let step = unit; step >= 0; step--) {
      let value = step === unit ? 1 : 0;
      for (let later = step + 1; later <= unit; later++) value -= rows[step]![places[later]!]! * column[later]!;
      column[step] = value / diagonal[step]!;
      spread[places[step]!]! += column[step]! ** 2;
    }
  }
  const rest = right.slice(rank).reduce((sum, value) => sum + value * value, 0);
  const mean = hasStart ? y.reduce((sum, value) => sum + value, 0) / count : 0;
  const all = y.reduce((sum, value) => sum + (value - mean) ** 2, 0);
  const explained = Math.max(0, all - rest);
  const freedom = count - rank;
  const used = rank - (hasStart ? 1 : 0);
  const deviation = freedom > 0 ? Math.sqrt(rest / freedom) : 0;
  const uncertain = spread.map((value) => deviation * Math.sqrt(value));
  return {
    factors: hasStart ? solution.slice(1) : solution,
    start: hasStart ? solution[0]! : 0,
    errorsOf: hasStart ? uncertain : [undefined, ...uncertain],
    fit: all ? explained / all : 1,
    error: deviation,
    ratio: freedom > 0 && rest > 0 ? explained / used / (rest / freedom) : Number.NaN,
    freedom,
    explained,
    rest,
  };
}
