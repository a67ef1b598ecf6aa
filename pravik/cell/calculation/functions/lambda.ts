/*
 * Registers the functions that bind names or take a function as an argument. LET, LAMBDA and
 * ISOMITTED get unevaluated nodes, because a name must be read from its node and not worked out.
 * The others get values, take the function from the last argument and call it for each item, row,
 * column or position. Lists are cut up by partsOf and linesOf, and single reduces a result to what
 * one cell can hold; REDUCE alone hands its result on whole.
 */
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, lazy, many, values } from '../functionTable.ts';
import type { Node } from '../parse.ts';
import { errors, FunctionValue, fail, type Matrix, Reference, type Scalar, toNumber, type Value } from '../values.ts';

// Names and functions that a formula makes for itself

const nameOf = (node: Node | null | undefined): string => (node?.kind === 'name' ? node.name : fail('value'));
/**
 * Anything but a function in this place fails with the value error before a list is walked.
 */
const functionIn = (value: Value | undefined): FunctionValue =>
  value instanceof FunctionValue ? value : fail('value');

/** One value: what a function gives for a cell has room for no more. */
const single = (evaluator: Evaluator, value: Value): Scalar => {
  // An empty matrix gives null, a matrix of one value gives that value, and one of 1 by 2 or 2 by
  // 1 already gives errors.calc.
  const rows = evaluator.matrix(value);
  return rows.length > 1 || (rows[0]?.length ?? 0) > 1 ? errors.calc : (rows[0]?.[0] ?? null);
};
/**
 * The first row sets the width and gaps become null: [[1,2],[3,4]] turns into [[1,3],[2,4]].
 */
const columnsOf = (rows: Matrix): Scalar[][] => (rows[0] ?? []).map((_, col) => rows.map((row) => row[col] ?? null));

/** Each value of a list. Cells stay cells: what is worked out for each may ask where it is. */
function partsOf(evaluator: Evaluator, list: Value | undefined): Value[][] {
  // For a reference these values serve as the shape only; each is replaced by a reference to its
  // one cell.
  const rows = evaluator.whole(list);
  return rows.map((row, r) =>
    row.map((value, c) => (list instanceof Reference ? evaluator.reference(list, r, c, 1, 1) : value)),
  );
}
/** The rows of a list, or its columns. */
function linesOf(evaluator: Evaluator, list: Value | undefined, isDown: boolean): Value[] {
  const rows = evaluator.whole(list);
  const lines = isDown ? columnsOf(rows) : rows;
  return lines.map((line, index) => {
    // A column of plain values is stood upright, [1,2] becoming [[1],[2]], so that the function
    // meets a column here as it does with a reference.
    if (!(list instanceof Reference)) return isDown ? line.map((one) => [one]) : [line];
    return isDown ? evaluator.reference(list, 0, index, null, 1) : evaluator.reference(list, index, 0, 1, null);
  });
}

addFunctions({
  LET: lazy(3, many, (evaluator, args) => {
    // Takes a name and its value at index and goes on with the next pair inside that binding, so
    // later values can use earlier names: LET(a,1,b,a+1,a*b) binds a to 1, then b to 2, and gives
    // 2. The last argument has nothing behind it and is the body.
    const bind = (index: number): Value => {
      const next = args[index + 1];
      if (next === undefined) return args[index] ? evaluator.evaluate(args[index]) : null;
      const value = next ? evaluator.run(next) : null;
      return evaluator.withNames([[nameOf(args[index]), value]], () => bind(index + 2));
    };
    // Pairs and one body make an odd count.
    if (args.length % 2 === 0) return errors.value;
    const { isArray } = evaluator;
    // Values and body are worked out as arrays. The flag belongs to the evaluator and outlives
    // this call, so finally restores it even when something throws.
    evaluator.isArray = true;
    try {
      return bind(0);
    } finally {
      evaluator.isArray = isArray;
    }
  }),
  LAMBDA: lazy(1, many, (evaluator, args) => {
    const body = args.at(-1);
    // All arguments but the last must be bare names, since nameOf fails on anything else.
    return body ? evaluator.makeFunction(args.slice(0, -1).map(nameOf), body) : errors.value;
  }),
  ISOMITTED: lazy(1, 1, (evaluator, [arg]) => {
    const name = nameOf(arg);
    return evaluator.isBound(name) && evaluator.isOmitted(name);
  }),
  MAP: values(
    2,
    many,
    (evaluator, ...given) => {
      const run = functionIn(given.at(-1));
      const lists = given.slice(0, -1);
      const grids = lists.map((value) => partsOf(evaluator, value));
      const sizes = lists.map((value) => evaluator.sizeOf(value));
      const height = Math.max(...grids.map((grid) => grid.length));
      const width = Math.max(...grids.map((grid) => grid[0]?.length ?? 0));
      const at = (index: number, row: number, col: number): Value => {
        // Lists may differ in size. With lists of 3 and 2 rows, the third call gets errors.na for
        // the second list, while a place inside the list's size that its grid does not hold counts
        // as empty.
        const { height, width } = sizes[index]!;
        return row < height && col < width ? (grids[index]![row]?.[col] ?? null) : errors.na;
      };
      return Array.from({ length: height }, (_, row) =>
        Array.from({ length: width }, (__, col) =>
          single(evaluator, run.call(grids.map((_grid, index) => at(index, row, col)))),
        ),
      );
    },
    true,
  ),
  REDUCE: values(
    3,
    3,
    (evaluator, start, list, step) => {
      const run = functionIn(step);
      // Cells are taken row by row. An empty list gives the start value back without a call.
      return partsOf(evaluator, list)
        .flat()
        .reduce<Value>((value, one) => run.call([value, one]), start ?? null);
    },
    true,
  ),
  SCAN: values(
    3,
    3,
    (evaluator, start, list, step) => {
      const run = functionIn(step);
      let value: Value = start ?? null;
      return partsOf(evaluator, list).map((row) =>
        row.map((one) => {
          // The running value goes on from the end of one row to the start of the next. It is kept
          // whole, even where the cell shows errors.calc for it.
          value = run.call([value, one]);
          return single(evaluator, value);
        }),
      );
    },
    true,
  ),
  BYROW: values(
    2,
    2,
    (evaluator, list, each) => {
      const run = functionIn(each);
      return linesOf(evaluator, list, false).map((row) => [single(evaluator, run.call([row]))]);
    },
    true,
  ),
  BYCOL: values(
    2,
    2,
    (evaluator, list, each) => {
      const run = functionIn(each);
      return [linesOf(evaluator, list, true).map((column) => single(evaluator, run.call([column])))];
    },
    true,
  ),
  MAKEARRAY: values(
    3,
    3,
    (evaluator, rows, cols, each) => {
      const run = functionIn(each);
      const [height, width] = [rows, cols].map((value) => Math.trunc(toNumber(evaluator.scalar(value)))) as [
        number,
        number,
      ];
      // Checked before anything is built: 1000 by 1000 passes, 1001 by 1000 does not.
      if (height < 1 || width < 1 || height * width > 1_000_000) return errors.value;
      return Array.from({ length: height }, (_, row) =>
        Array.from({ length: width }, (__, col) => single(evaluator, run.call([row + 1, col + 1]))),
      );
    },
    true,
  ),
});
