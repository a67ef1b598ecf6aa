/*
 * Computes loans, savings and returns on the rule that present value, payments and future value,
 * all brought to the same moment, add up to 0. Money received and money paid therefore have
 * opposite signs. Payment, futureValue and presentOf each solve this rule for one unknown, and
 * interest combines them to find the debt of a single period. Where a rate is the unknown there is
 * no closed form, so solve tries rates, first by secants and then by halving.
 */
import { addFunctions, many, scalars, values } from '../functionTable.ts';
import { fail, type Scalar, toNumber } from '../values.ts';
import { numbersOf } from './shared.ts';

/**
 * Fills left-out arguments at the end with 0, so callers can take a fixed number of them apart by
 * position.
 */
const numbers = (given: readonly (Scalar | undefined)[], count: number): number[] =>
  Array.from({ length: count }, (_, index) => toNumber(given[index] ?? 0));

/** By how much 1 grows. Rates next to 0 keep their digits. */
const growthOf = (rate: number, periods: number): number =>
  Math.abs(rate) < 1e-3 ? Math.expm1(periods * Math.log1p(rate)) : (1 + rate) ** periods - 1;

export function payment(rate: number, periods: number, present: number, future: number, isDue: number): number {
  if (periods === 0) return fail('num');
  // Without interest the formula below would be 0 / 0.
  if (rate === 0) return -(present + future) / periods;
  const growth = growthOf(rate, periods);
  // 1 + growth is what 1 becomes after all periods. A payment at the start of its period earns one
  // more period, hence the factor with isDue, which has to be 0 or 1.
  return (-rate * (present * (1 + growth) + future)) / (growth * (1 + rate * isDue));
}
export function futureValue(rate: number, periods: number, paid: number, present: number, isDue: number): number {
  if (rate === 0) return -(present + paid * periods);
  const growth = growthOf(rate, periods);
  return -(present * (1 + growth) + (paid * (1 + rate * isDue) * growth) / rate);
}
/** What payments and a last amount are worth before the first of them. Rates next to 0 keep their digits. */
function presentOf(rate: number, periods: number, paid: number, future: number, isDue: number): number {
  if (rate === 0) return -(future + paid * periods);
  // This is the discount factor less 1, so it is negative for positive rates. log1p exists only
  // above -1; lower rates take the plain power.
  const change = rate > -1 ? Math.expm1(-periods * Math.log1p(rate)) : (1 + rate) ** -periods - 1;
  return (paid * (1 + rate * isDue) * change) / rate - future * (1 + change);
}

/** Follows secants from a guess. They may lead nowhere. */
function bySecants(of: (rate: number) => number, guess: number): number | null {
  let [a, b] = [guess, guess + 0.01];
  let [fa, fb] = [of(a), of(b)];
  for (let round = 0; round < 100; round++) {
    // The lower bound keeps 1 + rate above 0. NaN passes through Math.max and ends the search in
    // the check below, after which solve goes on to byHalves.
    const next = fb === 0 ? b : Math.max(b - (fb * (b - a)) / (fb - fa), -0.999_999);
    if (!Number.isFinite(next)) return null;
    const size = 1 + Math.abs(next);
    if (Math.abs(next - b) < 1e-11 * size) {
      // Small steps alone don't prove a zero, so the function must change sign around the place or
      // be 0 there. The distance is at most half of that to -1: at -0.999999 it is 5e-7, which
      // stays inside the allowed rates.
      const near = Math.min(1e-6 * size, (1 + next) / 2);
      return of(next - near) * of(next + near) <= 0 ? next : null;
    }
    [a, fa, b] = [b, fb, next];
    fb = of(b);
  }
  return null;
}
/** Looks farther and farther from a guess for a change of sign, and halves the way to it. Rates grow as powers do. */
function byHalves(of: (rate: number) => number, guess: number): number | null {
  // Searching the logarithm of 1 + rate keeps each tried rate above -1 without a bound.
  const at = (power: number): number => of(Math.expm1(power));
  const between = (from: number, to: number, start: number): number => {
    let [low, high] = [from, to];
    for (let round = 0; round < 60; round++) {
      const middle = (low + high) / 2;
      // Low keeps the sign found at the start, so this also works when the search went down and
      // from is larger than to.
      if (at(middle) * start > 0) low = middle;
      else high = middle;
    }
    return Math.expm1((low + high) / 2);
  };
  const start = Math.log1p(guess);
  // One end moves up and one down in turns, each remembering its last power and value, so that a
  // change of sign lies between two neighbouring places.
  const ends = [1, -1].map((direction) => ({ direction, power: start, value: at(start) }));
  for (let step = 0.05; step < 20; step *= 1.1)
    for (const end of ends) {
      const power = end.power + end.direction * step;
      const value = at(power);
      if (value * end.value <= 0) return between(end.power, power, end.value);
      [end.power, end.value] = [power, value];
    }
  return null;
}
/** The rate next to a guess at which something is 0. */
export const solve = (of: (rate: number) => number, guess: number): number =>
  guess > -1 ? (bySecants(of, guess) ?? byHalves(of, guess) ?? fail('num')) : fail('num');
export const interest = (
  rate: number,
  period: number,
  periods: number,
  present: number,
  future: number,
  isDue: number,
): number => {
  const paid = payment(rate, periods, present, future, isDue);
  // Long loans at high rates: what is left is told from their end, as the first debt would outgrow its digits.
  const left =
    rate > 0
      ? -presentOf(rate, periods - period + 1, paid, future, isDue)
      : futureValue(rate, period - 1, paid, present, isDue);
  const due = left * rate;
  // A payment at the start of a period contains the interest of the period before, so the first
  // has none. The debt already includes that interest, and dividing by 1 + rate takes it out of
  // the base.
  return isDue ? (period === 1 ? 0 : due / (1 + rate)) : due;
};
/** The same for a period that somebody asks for: there may be none of that number. */
const interestOf: typeof interest = (rate, period, periods, ...rest) =>
  period < 1 || period >= periods + 1 ? fail('num') : interest(rate, period, periods, ...rest);

addFunctions({
  PMT: scalars(3, 5, (...given) => payment(...(numbers(given, 5) as [number, number, number, number, number]))),
  FV: scalars(3, 5, (...given) => futureValue(...(numbers(given, 5) as [number, number, number, number, number]))),
  PV: scalars(3, 5, (...given) => {
    const [rate, periods, paid, future, isDue] = numbers(given, 5) as [number, number, number, number, number];
    return presentOf(rate, periods, paid, future, isDue);
  }),
  NPER: scalars(3, 5, (...given) => {
    const [rate, paid, present, future, isDue] = numbers(given, 5) as [number, number, number, number, number];
    if (rate === 0) return -(present + future) / paid;
    const due = (paid * (1 + rate * isDue)) / rate;
    // The rule solved for the number of periods, with log1p taking the growth less 1. Rate 0.1,
    // payment -100 and present 500 make due -1000 and the growth 1, so the debt lasts log 2 / log
    // 1.1, about 7.27 periods.
    return Math.log1p(-(future + present) / (present + due)) / Math.log1p(rate);
  }),
  RATE: scalars(3, 6, (...given) => {
    const [periods, paid, present, future, isDue] = numbers(given, 5) as [number, number, number, number, number];
    // Looks for the rate at which the payments are worth exactly the given present value.
    return solve((rate) => presentOf(rate, periods, paid, future, isDue) - present, toNumber(given[5] ?? 0.1));
  }),
  IPMT: scalars(4, 6, (...given) =>
    interestOf(...(numbers(given, 6) as [number, number, number, number, number, number])),
  ),
  PPMT: scalars(4, 6, (...given) => {
    const [rate, period, periods, present, future, isDue] = numbers(given, 6) as [
      number,
      number,
      number,
      number,
      number,
      number,
    ];
    // What a payment doesn't spend on interest pays back the debt.
    return payment(rate, periods, present, future, isDue) - interestOf(rate, period, periods, present, future, isDue);
  }),
  NPV: values(2, many, (evaluator, rate, ...given) => {
    const factor = 1 + toNumber(evaluator.scalar(rate));
    // The first amount is already one period away: 110 at rate 0.1 counts as 100. IRR below leaves
    // its first amount undiscounted.
    return numbersOf(evaluator, given).reduce((sum, number, index) => sum + number / factor ** (index + 1), 0);
  }),
  IRR: values(1, 2, (evaluator, given, guess) => {
    const flows = numbersOf(evaluator, [given]);
    return solve(
      (rate) => {
        // Each tried rate goes through all flows again, so their number is reported per trial and
        // not once.
        evaluator.take(flows.length);
        return flows.reduce((sum, flow, index) => sum + flow / (1 + rate) ** index, 0);
      },
      guess === undefined ? 0.1 : toNumber(evaluator.scalar(guess)),
    );
  }),
  SLN: scalars(
    3,
    3,
    (cost = null, salvage = null, life = null) =>
      (toNumber(cost) - toNumber(salvage)) / (toNumber(life) || fail('div')),
  ),
});
