/*
 * Works out spreadsheet functions that take lists or tables as wholes and answer with a part, a
 * new arrangement, a freshly made block or a text. Tables are rows of cells, so work on columns is
 * mostly done by turning the table with flip, running the code for rows and turning the result
 * back. Arguments arrive unevaluated and may be undefined when left out; small helpers read them
 * as sizes, numbers or whole lists. The helpers that return a function build variants of one body,
 * such as taking and dropping, and the table at the end puts them under their names.
 */
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, many, values } from '../functionTable.ts';
import {
  errors,
  fail,
  type Matrix,
  Reference,
  type Scalar,
  toBoolean,
  toNumber,
  toText,
  type Value,
} from '../values.ts';
import { sortOrder } from './lookup.ts';

// Lists and tables as wholes: parts of them, put together, in another order or shape

type Given = Value | undefined;
/**
 * An argument left out takes the usual value; a given one is cut toward zero, so 2.9 counts as 2
 * and -2.9 as -2.
 */
const whole = (evaluator: Evaluator, value: Given, usual: number): number =>
  value === undefined ? usual : Math.trunc(toNumber(evaluator.scalar(value)));
/**
 * The first row sets the width, so a shorter later row is filled up with null and a table without
 * rows stays empty.
 */
const flip = (rows: Matrix): Scalar[][] => (rows[0] ?? []).map((_, col) => rows.map((row) => row[col] ?? null));
const array = (least: number, most: number, run: (evaluator: Evaluator, ...given: Given[]) => Value) =>
  values(least, most, run, true);
/**
 * Skipping may leave nothing over: TOROW then hands in one empty row and TOCOL no rows, and both
 * become the same error.
 */
const filled = (rows: Matrix): Value => (rows.length && rows[0]!.length ? rows : errors.calc);

/** Rows by their numbers; negative ones count from the end. */
const chosen = (evaluator: Evaluator, rows: Matrix, places: readonly Given[]): Scalar[][] =>
  places
    .flatMap((value) => evaluator.whole(value).flat())
    .map((value) => {
      // Of 5 rows, 2 means index 1 and -1 means index 4. A 0 leads to index 5, past the end, and
      // fails like other places outside the list.
      const place = Math.trunc(toNumber(value));
      // Copying gives a row that is named twice two separate arrays.
      return [...(rows[place > 0 ? place - 1 : rows.length + place] ?? fail('value'))];
    });
/** Where the part begins and ends that is taken from a list, or stays when something is dropped from it. */
type Part = (size: number, count: number) => readonly [start: number, end: number];
/**
 * Of 5 lines, 2 gives [0, 2] and -2 gives [3, 5]; a count beyond the size is held at the whole
 * list.
 */
const taken: Part = (size, count) => (count >= 0 ? [0, Math.min(count, size)] : [Math.max(0, size + count), size]);
/**
 * Of 5 lines, 2 leaves [2, 5] and -2 leaves [0, 3]. Dropping 5 or more makes start and end equal,
 * which cut answers with an error.
 */
const dropped: Part = (size, count) => (count >= 0 ? [Math.min(count, size), size] : [0, Math.max(0, size + count)]);
const cut = (part: Part) =>
  array(2, 3, (evaluator, list, rows, cols) => {
    const { height, width } = evaluator.sizeOf(list);
    const partOf = (size: number, count: Given): readonly [number, number] =>
      count === undefined ? [0, size] : part(size, whole(evaluator, count, 0));
    // A count left out keeps that direction in full, while a 0 is handed on: it takes nothing in
    // TAKE and drops nothing in DROP.
    const [[top, bottom], [left, right]] = [partOf(height, rows), partOf(width, cols)];
    // This stands before both results, so no reference with a height or width of 0 is built.
    if (top === bottom || left === right) return errors.calc;
    // A part of cells is cells.
    if (list instanceof Reference) return evaluator.reference(list, top, left, bottom - top, right - left);
    return evaluator
      .whole(list)
      .slice(top, bottom)
      .map((row) => row.slice(left, right));
  });

/** All values one behind the other, without blanks (1), errors (2) or both (3). */
function inOneRow(evaluator: Evaluator, list: Given, skipped: Given, byColumn: Given): Scalar[] {
  const rows = evaluator.whole(list);
  const skip = whole(evaluator, skipped, 0);
  const isByColumn = byColumn !== undefined && toBoolean(evaluator.scalar(byColumn));
  // Turning first makes flat run down the columns: [[1, 2], [3, 4]] gives 1, 3, 2, 4 instead of 1,
  // 2, 3, 4.
  return (isByColumn ? flip(rows) : rows)
    .flat()
    .filter((value) => !((skip & 1 && value === null) || (skip & 2 && typeof value === 'object' && value !== null)));
}
const wrapped = (isByRow: boolean) =>
  array(2, 3, (evaluator, list, size, filler) => {
    const wanted = whole(evaluator, size, 1);
    const all = evaluator.whole(list);
    if (wanted < 1) return errors.num;
    // One row or one column is accepted; a table with several of both has no single order to wrap.
    if (all.length > 1 && all[0]!.length > 1) return errors.value;
    const flat = all.flat();
    // A list that fits into one line is that line.
    const width = Math.min(wanted, flat.length);
    const empty = filler === undefined ? errors.na : evaluator.scalar(filler);
    // The size is announced before the rows are built: 7 values in lines of 3 need 3 lines of 3.
    evaluator.takeRoom(Math.ceil(flat.length / width), width);
    const rows = Array.from({ length: Math.ceil(flat.length / width) }, (_, row) =>
      Array.from({ length: width }, (__, col) => {
        // Undefined means past the end of the list, as a blank cell is null and stays blank. With
        // 7 values in lines of 3, places 7 and 8 get the filler.
        const value = flat[row * width + col];
        return value === undefined ? empty : value;
      }),
    );
    return isByRow ? rows : flip(rows);
  });
const stacked = (isDown: boolean) =>
  array(1, many, (evaluator, ...given) => {
    // Parts that go side by side are turned, so both directions share the stacking below; the
    // result is turned back at the end.
    const parts = given.map((value) => (isDown ? evaluator.whole(value) : flip(evaluator.whole(value))));
    const width = Math.max(...parts.map((rows) => rows[0]?.length ?? 0));
    evaluator.takeRoom(
      parts.reduce((sum, part) => sum + part.length, 0),
      width,
    );
    // Parts narrower than the widest one are filled up at their ends with the error for missing
    // values.
    const rows = parts.flatMap((part) =>
      part.map((row) => Array.from({ length: width }, (_, col) => (col < row.length ? row[col]! : errors.na))),
    );
    return isDown ? rows : flip(rows);
  });
/**
 * Fractions are kept here, unlike in whole, because a start or step may have them; callers cut the
 * sizes themselves.
 */
const numbers = (evaluator: Evaluator, ...given: [Given, number][]): number[] =>
  given.map(([value, usual]) => (value === undefined ? usual : toNumber(evaluator.scalar(value))));
const mostValues = 1_000_000;

addFunctions({
  CHOOSEROWS: array(2, many, (evaluator, list, ...places) => chosen(evaluator, evaluator.whole(list), places)),
  CHOOSECOLS: array(2, many, (evaluator, list, ...places) =>
    flip(chosen(evaluator, flip(evaluator.whole(list)), places)),
  ),
  TAKE: cut(taken),
  DROP: cut(dropped),
  EXPAND: array(2, 4, (evaluator, list, rows, cols, filler) => {
    const all = evaluator.whole(list);
    const [height, width] = [whole(evaluator, rows, all.length), whole(evaluator, cols, all[0]!.length)];
    // A list can't be made smaller here: a wanted size below its own is an error, just like too
    // many values.
    if (height < all.length || width < all[0]!.length || height * width > mostValues) return errors.value;
    const empty = filler === undefined ? errors.na : evaluator.scalar(filler);
    return Array.from({ length: height }, (_, row) =>
      Array.from({ length: width }, (__, col) => {
        const value = all[row]?.[col];
        return value === undefined ? empty : value;
      }),
    );
  }),
  HSTACK: stacked(false),
  VSTACK: stacked(true),
  TOROW: array(1, 3, (evaluator, list, skip, by) => filled([inOneRow(evaluator, list, skip, by)])),
  TOCOL: array(1, 3, (evaluator, list, skip, by) =>
    filled(inOneRow(evaluator, list, skip, by).map((value) => [value])),
  ),
  WRAPROWS: wrapped(true),
  WRAPCOLS: wrapped(false),
  SEQUENCE: array(1, 4, (evaluator, rows, cols, start, step) => {
    const [height, width, first, by] = numbers(evaluator, [rows, 1], [cols, 1], [start, 1], [step, 1]) as [
      number,
      number,
      number,
      number,
    ];
    const [down, right] = [Math.trunc(height), Math.trunc(width)];
    if (down < 0 || right < 0) return errors.value;
    if (!down || !right || down * right > mostValues) return errors.calc;
    // Each value comes from its place, not from the one before, so rounding does not add up. With
    // 3 columns, start 10 and step 5, the second row begins at 10 + 3 * 5 = 25.
    return Array.from({ length: down }, (_, row) =>
      Array.from({ length: right }, (__, col) => first + (row * right + col) * by),
    );
  }),
  RANDARRAY: array(0, 5, (evaluator, rows, cols, least, most, isWhole) => {
    const [height, width, low, high] = numbers(evaluator, [rows, 1], [cols, 1], [least, 0], [most, 1]) as [
      number,
      number,
      number,
      number,
    ];
    const [down, right] = [Math.trunc(height), Math.trunc(width)];
    if (down < 1 || right < 1 || down * right > mostValues || high < low) return errors.value;
    const hasWhole = isWhole !== undefined && toBoolean(evaluator.scalar(isWhole));
    // Whole numbers stay within the limits: 1.5 to 4.2 leaves 2, 3 and 4, as the count is 4 - 2 +
    // 1 = 3 and the lowest is 2.
    const one = (): number =>
      hasWhole
        ? Math.floor(Math.random() * (Math.floor(high) - Math.ceil(low) + 1)) + Math.ceil(low)
        : low + Math.random() * (high - low);
    return Array.from({ length: down }, () => Array.from({ length: right }, one));
  }),
  SORTBY: array(2, many, (evaluator, list, ...keys) => {
    const all = evaluator.whole(list);
    const orders: { by: Scalar[]; direction: number }[] = [];
    for (let index = 0; index < keys.length; index += 2)
      orders.push({
        by: evaluator.whole(keys[index]).flat(),
        direction: whole(evaluator, keys[index + 1], 1) < 0 ? -1 : 1,
      });
    const first = evaluator.whole(keys[0]);
    // The shape of the first key alone decides whether columns are sorted instead of rows; a
    // single value counts as one for rows.
    const isWide = first.length === 1 && first[0]!.length > 1;
    const rows = isWide ? flip(all) : all;
    if (orders.some(({ by }) => by.length !== rows.length)) return errors.value;
    // Places are sorted instead of rows, so that each comparison can look up the keys by the
    // original place. A later key counts only where the earlier ones tie.
    const places = rows
      .map((_, index) => index)
      .toSorted((a, b) => {
        for (const { by, direction } of orders) {
          const order = sortOrder(by[a]!, by[b]!, direction);
          if (order) return order;
        }
        return a - b;
      });
    const sorted = places.map((place) => rows[place]!);
    return isWide ? flip(sorted) : sorted;
  }),
  ARRAYTOTEXT: array(1, 2, (evaluator, list, format) => {
    const isStrict = whole(evaluator, format, 0) === 1;
    const rows = evaluator.whole(list);
    const shown = (value: Scalar): string =>
      value !== null && typeof value === 'object'
        ? value.text
        : isStrict && typeof value === 'string'
          ? `"${value.replaceAll('"', '""')}"`
          : toText(value);
    // The strict form keeps the shape, as in {1,"a";2,"b"}; the plain one runs through the rows
    // and gives 1, a, 2, b.
    return isStrict ? `{${rows.map((row) => row.map(shown).join(',')).join(';')}}` : rows.flat().map(shown).join(', ');
  }),
});
