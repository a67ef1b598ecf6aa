/*
 * Turns the contents of a cell into a value that formulas count with, and puts a result back as a
 * type together with a text or a number.
 */
import { CellValueType } from '../../common/numbers/constants.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { errorOf, errors, FormulaError, type Scalar } from './values.ts';

// Values of formulas in cells, and out of them.

export function readCell(ws: Worksheet, row: number, col: number): Scalar {
  let value: Scalar = null;
  ws._getCellNoEmpty(row, col, (cell) => {
    // A missing cell and one without text both leave the value null, so callers can't tell them
    // apart.
    if (!cell || cell.isNullText()) return;
    if (cell.type === CellValueType.Error) value = errorOf(cell.getValueWithoutFormat());
    else if (cell.type === CellValueType.Bool) value = cell.number === 1;
    else value = cell.number ?? cell.getValueWithoutFormat();
  });
  return value;
}

/** Gives a cell its result. An empty one counts as 0; numbers without an end are none. */
export function putScalar(cell: Cell, given: Scalar): void {
  const value = typeof given === 'number' && !Number.isFinite(given) ? errors.num : given;
  if (value instanceof FormulaError) {
    cell.setTypeInternal(CellValueType.Error);
    cell.setValueTextInternal(value.text);
  } else if (typeof value === 'string') {
    cell.setTypeInternal(CellValueType.String);
    cell.setValueTextInternal(value);
  } else {
    cell.setTypeInternal(typeof value === 'boolean' ? CellValueType.Bool : CellValueType.Number);
    // Null arrives here too and is stored as the number 0. True becomes 1, which readCell turns
    // back into true; only real numbers pass through asPrecise.
    cell.setValueNumberInternal(typeof value === 'number' ? cell.asPrecise(value) : Number(value ?? 0));
  }
}
