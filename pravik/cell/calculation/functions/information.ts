/*
 * Registers the functions that ask what kind of value they were given, along with the two that
 * turn a value into a number or a text. The tests built with kind take their argument unevaluated
 * and run it themselves, so that an error arrives as a value to be tested. ISREF and ISFORMULA
 * look at the reference itself and not at what its cells hold.
 */
import { addFunctions, type LazyFunction, lazy, scalars, values } from '../functionTable.ts';
import { errors, FormulaError, Reference, type Scalar, toNumber, Union } from '../values.ts';
import { withoutLogicals } from './shared.ts';

/** Asks for the kind of a value, which may be an error. */
export const kind = (is: (value: Scalar) => Scalar): LazyFunction => ({
  ...lazy(1, 1, (evaluator, [arg]) => {
    const value = arg ? evaluator.run(arg) : null;
    return evaluator.spread([value], ([one = null]) => is(one));
  }),
  isForEach: true,
});

/** Of several cells the first one counts, of several values each. */
const ofFirstCell = (of: (value: Scalar) => Scalar): LazyFunction => ({
  ...lazy(1, 1, (evaluator, [arg]) => {
    const given = arg ? evaluator.evaluate(arg) : null;
    // A union is narrowed to its first part and a reference to its top left cell, so N over A1:B3
    // reads A1. A matrix passes through whole, and spread answers for each of its values.
    const value = given instanceof Union ? given.parts[0]! : given;
    const first = value instanceof Reference ? evaluator.reference(value, 0, 0, 1, 1) : value;
    return evaluator.spread([first], ([one = null]) => of(one));
  }),
  isForEach: true,
});

addFunctions({
  ISBLANK: kind((value) => value === null),
  ISNUMBER: kind((value) => typeof value === 'number'),
  ISTEXT: kind((value) => typeof value === 'string'),
  ISNONTEXT: kind((value) => typeof value !== 'string'),
  ISLOGICAL: kind((value) => typeof value === 'boolean'),
  ISERROR: kind((value) => value instanceof FormulaError),
  ISERR: kind((value) => value instanceof FormulaError && value !== errors.na),
  ISNA: kind((value) => value === errors.na),
  ISEVEN: withoutLogicals(scalars(1, 1, (value = null) => Math.trunc(toNumber(value)) % 2 === 0)),
  ISODD: withoutLogicals(scalars(1, 1, (value = null) => Math.trunc(toNumber(value)) % 2 !== 0)),
  ISREF: values(1, 1, (_evaluator, value) => value instanceof Reference || value instanceof Union),
  ISFORMULA: values(1, 1, (_evaluator, value) => {
    // Stays false for a value that is no reference and for a cell that does not exist. The
    // callback sets it before the return below reads it, and of a range it sees the top left cell
    // alone.
    let isFormula = false;
    if (value instanceof Reference)
      value.ws._getCellNoEmpty(value.range.r1, value.range.c1, (cell) => {
        isFormula = cell?.isFormula() ?? false;
      });
    return isFormula;
  }),
  NA: scalars(0, 0, () => errors.na),
  N: ofFirstCell((value) => (typeof value === 'string' ? 0 : toNumber(value))),
  T: ofFirstCell((value) => (value instanceof FormulaError ? value : typeof value === 'string' ? value : '')),
});
