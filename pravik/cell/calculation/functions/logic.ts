import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, lazy, many, scalars, values } from '../functionTable.ts';
import { compareValues, errors, FormulaError, isMatrix, Reference, toBoolean, type Value } from '../values.ts';
import { listOf } from './shared.ts';

function truths(evaluator: Evaluator, given: readonly (Value | undefined)[]): boolean[] {
  return given.flatMap((value) => {
    if (value === undefined) return [];
    const isList = value instanceof Reference || isMatrix(value);
    const all = listOf(evaluator, value).filter((one) => !isList || (one !== null && typeof one !== 'string'));
    return all.map(toBoolean);
  });
}

const isError = (value: Value): value is FormulaError => value instanceof FormulaError;
/** What IF and its like ask of the first argument. */
const single = (evaluator: Evaluator, value: Value): Value => (isMatrix(value) ? value : evaluator.scalar(value));

addFunctions({
  TRUE: scalars(0, 0, () => true),
  FALSE: scalars(0, 0, () => false),
  NOT: scalars(1, 1, (value = null) => !toBoolean(value)),
  AND: values(1, many, (evaluator, ...given) => truths(evaluator, given).every(Boolean)),
  OR: values(1, many, (evaluator, ...given) => truths(evaluator, given).some(Boolean)),
  XOR: values(1, many, (evaluator, ...given) => truths(evaluator, given).filter(Boolean).length % 2 === 1),
  IF: lazy(2, 3, (evaluator, [test, yes, no]) => {
    const value = test ? evaluator.evaluate(test) : null;
    const isMany = isMatrix(value) || (evaluator.isArray && value instanceof Reference && !value.range.isOneCell());
    if (isMany) {
      const all = [value, yes ? evaluator.evaluate(yes) : true, no ? evaluator.evaluate(no) : false];
      return evaluator.spread(all, ([condition = null, first = null, second = null]) =>
        toBoolean(condition) ? first : second,
      );
    }
    const branch = toBoolean(evaluator.scalar(value)) ? yes : no;
    if (branch) return evaluator.evaluate(branch);
    return branch === null ? 0 : branch === yes && yes === undefined;
  }),
  IFS: lazy(2, many, (evaluator, args) => {
    for (let index = 0; index + 1 < args.length; index += 2)
      if (toBoolean(evaluator.scalar(evaluator.evaluate(args[index]!)))) return evaluator.evaluate(args[index + 1]!);
    return errors.na;
  }),
  IFERROR: lazy(2, 2, (evaluator, [first, second]) => {
    const value = single(evaluator, first ? evaluator.run(first) : null);
    return isError(value) ? (second ? evaluator.evaluate(second) : 0) : value;
  }),
  IFNA: lazy(2, 2, (evaluator, [first, second]) => {
    const value = single(evaluator, first ? evaluator.run(first) : null);
    return value === errors.na ? (second ? evaluator.evaluate(second) : 0) : value;
  }),
  CHOOSE: lazy(2, many, (evaluator, [place, ...choices]) => {
    const index = Math.trunc(Number(evaluator.scalar(evaluator.evaluate(place!))));
    const choice = choices[index - 1];
    return choice ? evaluator.evaluate(choice) : errors.value;
  }),
  SWITCH: lazy(3, many, (evaluator, [subject, ...cases]) => {
    const value = evaluator.scalar(evaluator.evaluate(subject!));
    for (let index = 0; index + 1 < cases.length; index += 2)
      if (compareValues(value, evaluator.scalar(evaluator.evaluate(cases[index]!))) === 0)
        return evaluator.evaluate(cases[index + 1]!);
    return cases.length % 2 ? evaluator.evaluate(cases.at(-1)!) : errors.na;
  }),
});
