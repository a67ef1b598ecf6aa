import type { Range } from '../base/Range.ts';
import type { FormulaNode } from '../dependencies/nodes.ts';
import type { Evaluator } from './Evaluator.ts';
import { Endless } from './Patience.ts';
import type { Node } from './parse.ts';
import { errors, type Matrix, Reference, type Scalar, Unsupported, type Value } from './values.ts';

/** Values that one formula can put into cells. */
export const mostFilled = 4_000_000;

/** How a formula stands in its cell: alone, over the cells of an array, or over as many as its result needs. */
export type Filling = 'cell' | 'array' | 'spill';

export const fillingOf = ({ fills, isDynamic }: FormulaNode): Filling =>
  isDynamic ? 'spill' : fills ? 'array' : 'cell';
export const cellsIn = ({ r1, c1, r2, c2 }: Range): number => (r2 - r1 + 1) * (c2 - c1 + 1);

/** What a formula in a cell gives. One that nobody here can read keeps the value that it came with; so does one that fills half a sheet. */
export function resultOf(formula: FormulaNode, evaluator: Evaluator): Matrix {
  const { node, fills, isDynamic } = formula;
  if (!node || (fills && !isDynamic && cellsIn(fills) > mostFilled)) throw new Unsupported('');
  return valuesOf(evaluator, node, fillingOf(formula));
}

/** What a cell of an array has of its values: one row or column goes for all. */
export function valueAt(values: Matrix, row: number, col: number): Scalar {
  const line = values.length === 1 ? values[0] : values[row];
  const value = line && (line.length === 1 ? line[0] : line[col]);
  return value === undefined ? errors.na : value;
}

/** The values that a formula puts into cells. */
export function valuesOf(evaluator: Evaluator, node: Node, filling: Filling): Matrix {
  const value = evaluator.run(node);
  if (filling === 'cell') return [[evaluator.scalar(value)]];
  if (filling === 'array') return evaluator.whole(value, mostFilled);
  const values = wholeMatrix(evaluator, value);
  if (values.length * values[0]!.length > mostFilled) throw new Endless('');
  return values;
}

/** All values of a result: of cells the empty ones at the end, too. */
function wholeMatrix(evaluator: Evaluator, value: Value): Matrix {
  if (!(value instanceof Reference)) {
    const values = evaluator.whole(value);
    return values.length > 0 && values[0]!.length > 0 ? values : [[errors.calc]];
  }
  const values = evaluator.matrix(value);
  const { r1, c1, r2, c2 } = value.range;
  const [height, width] = [r2 - r1 + 1, c2 - c1 + 1];
  if (height * width > mostFilled) throw new Unsupported('');
  if (values.length === height && values[0]?.length === width) return values;
  return Array.from({ length: height }, (_, row) =>
    Array.from({ length: width }, (__, col) => values[row]?.[col] ?? null),
  );
}
