/*
 * Registers the truth values, the functions that combine them and those that choose among their
 * arguments. The choosing functions get their arguments unevaluated, so that a branch which is not
 * wanted need not run; IF, IFS and SWITCH share decide for this. AND, OR and XOR first collect all
 * their truths and then judge them, so none of them stops at the first value that would settle the
 * answer.
 */
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, lazy, many, scalars, values } from '../functionTable.ts';
import { flatOf, writtenNumber } from '../valueIndex.ts';
import {
  compareValues,
  errors,
  FormulaError,
  fail,
  isList,
  isMatrix,
  Reference,
  type Scalar,
  toBoolean,
  toNumber,
  type Value,
} from '../values.ts';
import { listOf } from './shared.ts';

function truths(evaluator: Evaluator, given: readonly (Value | undefined)[]): boolean[] {
  const found = given.flatMap((value) => {
    // A place that is left empty is FALSE.
    if (value === undefined) return false;
    // A tail that repeats 5 times is added once and one that repeats 4 times twice, which XOR
    // needs and which changes nothing for AND and OR.
    const { below, times } = evaluator.tailOf(value);
    // What repeats itself counts once, or twice for those who ask whether its number is even.
    const rest = times === 0 ? [] : times % 2 ? below : [...below, ...below];
    // In a list, empty cells and texts are skipped. Outside a list only what writtenNumber can
    // read as a number is dropped, and other texts go on to toBoolean.
    const all = [...(isMatrix(value) ? flatOf(value) : listOf(evaluator, value)), ...rest].filter(
      // A text of digits says neither.
      (one) => (isList(value) ? one !== null && typeof one !== 'string' : writtenNumber(one) === null),
    );
    return all.map(toBoolean);
  });
  // Without this, AND over a range of texts would be true, as every is for an empty list.
  return found.length ? found : fail('value');
}

const isEqual = (one: Scalar, other: Scalar): boolean => compareValues(one, other) === 0;

/** Works out the one or the other; where there are many answers, both, and takes from each what it is for. */
function decide(evaluator: Evaluator, test: Value, yes: () => Value, no: () => Value): Value {
  // With a single test just the chosen branch runs, which also ends the recursion of IFS and
  // SWITCH at the first match.
  if (!evaluator.isMany(test)) return toBoolean(evaluator.scalar(test)) ? yes() : no();
  return evaluator.spread([test, yes(), no()], ([condition = null, first = null, second = null]) =>
    toBoolean(condition) ? first : second,
  );
}

/** Something else in place of some errors, for each of many values. */
const insteadOf = (is: (value: Scalar) => boolean) =>
  lazy(2, 2, (evaluator, [first, second]) => {
    const value = first ? evaluator.run(first) : null;
    // Called only once an error to replace has turned up, so the second argument costs nothing
    // otherwise.
    const other = (): Value => (second ? evaluator.evaluate(second) : 0);
    if (!evaluator.isMany(value)) {
      const one = evaluator.scalar(value);
      // A reference that needs no replacement is passed on as a reference, not as the value of its
      // cell.
      return is(one) ? other() : value instanceof Reference ? value : one;
    }
    const isFree = !listOf(evaluator, value).some(is);
    return isFree ? value : evaluator.spread([value, other()], ([one = null, next = null]) => (is(one) ? next : one));
  });

// In IF, a third argument that is there but empty is null and gives 0, as in IF(FALSE,2,), while
// one left out is undefined and gives false.
addFunctions({
  TRUE: scalars(0, 0, () => true),
  FALSE: scalars(0, 0, () => false),
  NOT: scalars(1, 1, (value = null) => !toBoolean(value)),
  AND: values(1, many, (evaluator, ...given) => truths(evaluator, given).every(Boolean)),
  OR: values(1, many, (evaluator, ...given) => truths(evaluator, given).some(Boolean)),
  XOR: values(1, many, (evaluator, ...given) => truths(evaluator, given).filter(Boolean).length % 2 === 1),
  IF: lazy(2, 3, (evaluator, [test, yes, no]) =>
    decide(
      evaluator,
      test ? evaluator.evaluate(test) : null,
      () => (yes ? evaluator.run(yes) : 0),
      () => (no ? evaluator.run(no) : no === null ? 0 : false),
    ),
  ),
  IFS: lazy(2, many, (evaluator, args) => {
    // Tries the pairs from left to right. When they run out the answer is errors.na, and so it is
    // for a last test without a partner.
    const from = (index: number): Value =>
      index + 1 < args.length
        ? decide(
            evaluator,
            args[index] ? evaluator.evaluate(args[index]) : null,
            () => (args[index + 1] ? evaluator.run(args[index + 1]!) : 0),
            () => from(index + 2),
          )
        : errors.na;
    return from(0);
  }),
  IFERROR: insteadOf((value) => value instanceof FormulaError),
  IFNA: insteadOf((value) => value === errors.na),
  CHOOSE: lazy(2, many, (evaluator, [place, ...choices]) => {
    const value = place ? evaluator.evaluate(place) : null;
    // Choices count from 1 and fractions are cut off, so 2.9 takes the second. An empty choice
    // gives 0, a number outside the choices fails.
    const choiceAt = (index: number): Value => {
      const choice = choices[Math.trunc(index) - 1];
      return choice ? evaluator.evaluate(choice) : choice === null ? 0 : fail('value');
    };
    if (!evaluator.isMany(value)) return choiceAt(toNumber(evaluator.scalar(value)));
    // Whole columns put side by side: "CHOOSE({1,2},B:B,A:A)".
    const all = choices.map((_, index) => choiceAt(index + 1));
    // All choices are worked out beforehand here, because different values of the index may take
    // different ones.
    return evaluator.spread([value, ...all], ([index = null, ...found]) => {
      const chosen = found[Math.trunc(toNumber(index)) - 1];
      return chosen === undefined ? fail('value') : chosen;
    });
  }),
  SWITCH: lazy(3, many, (evaluator, [subject, ...cases]) => {
    const value = subject ? evaluator.evaluate(subject) : null;
    const resultOf = (index: number): Value => (cases[index] ? evaluator.run(cases[index]) : 0);
    const from = (index: number): Value => {
      // A single argument left at the end is the default: SWITCH(2,1,"a","b") finds no match for
      // 1, comes to index 2 of 3 cases and gives "b". With nothing left the answer is errors.na.
      if (index + 1 >= cases.length) return index < cases.length ? resultOf(index) : errors.na;
      const isSame = evaluator.spread([value, resultOf(index)], ([one = null, other = null]) => isEqual(one, other));
      return decide(
        evaluator,
        isSame,
        () => resultOf(index + 1),
        () => from(index + 2),
      );
    };
    return from(0);
  }),
});
