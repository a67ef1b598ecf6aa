/*
 * Adds the formula functions for loans, interest rates, dated payments and depreciation to the
 * shared function table when it is loaded. Arguments outside their range end a calculation through
 * check or come back as an error value. DDB and VDB both take the difference of two running totals
 * from lostUntil, while XNPV and XIRR share datedFlows and presentValue, XIRR searching for its
 * rate with solve.
 */
import { addFunctions, values } from '../functionTable.ts';
import { errors, fail, toNumber, type Value } from '../values.ts';
import { serial } from './dates.ts';
import { interest, payment, solve } from './financial.ts';
import { listOf, numbersOf, numeric } from './shared.ts';

// Loans, investments, and what things lose in value

const check = (isRight: boolean): void => {
  // Callers go straight on after a check, so they rely on fail throwing.
  if (!isRight) fail('num');
};
/** Periods are counted one by one: who has more of them counts in longer ones. */
export const mostPeriods = 100_000;

const cumulated = (isInterest: boolean) =>
  numeric(6, 6, (rate, periods, present, first, last, due) => {
    // Only whole periods inside the span count: 1.5 to 4.5 covers 2, 3 and 4.
    const [from, to] = [Math.ceil(first), Math.floor(last)];
    check(to < mostPeriods);
    check(
      rate > 0 && periods > 0 && present > 0 && from >= 1 && to >= from && to <= periods && (due === 0 || due === 1),
    );
    // The payment is the same in every period, so what is not interest in it is principal. One
    // loop thus serves both CUMIPMT and CUMPRINC.
    const paid = payment(rate, periods, present, 0, due);
    let sum = 0;
    for (let period = from; period <= to; period++) {
      const part = interest(rate, period, periods, present, 0, due);
      sum += isInterest ? part : paid - part;
    }
    return sum;
  });

/** What is lost up to a time when every period takes a part of what is left; at the end, if wanted, the same each time. */
function lostUntil(
  time: number,
  cost: number,
  salvage: number,
  life: number,
  factor: number,
  isLevelling: boolean,
): number {
  check(time < mostPeriods);
  let [left, lost, level] = [cost, 0, 0];
  for (let period = 0; period < time; period++) {
    // The second bound keeps the value from falling below salvage. Cost 1000, salvage 100, life 5
    // and factor 2 lose 400, 240, 144 and 86.4, then only 29.6 instead of 51.84.
    const falling = Math.min((left * factor) / life, Math.max(0, left - salvage));
    const even = (left - salvage) / (life - period);
    // Once spreading the rest evenly takes more, that amount stays fixed; level 0 means not
    // switched yet. With cost 1000, salvage 0, life 5 and factor 2, 216 are left after three
    // periods: 108 beats 86.4, so both last periods lose 108.
    if (isLevelling && !level && even > falling) level = even;
    const step = level || falling;
    // A time of 2.5 counts two full steps and half of the third. Taking the full step off left
    // does no harm, as a partial period is the last one.
    lost += step * Math.min(1, time - period);
    left -= step;
  }
  return lost;
}

/**
 * The power of ten that has room for the unit: 8 gives 10, 16 gives 100.
 */
const fractionDigits = (unit: number): number => 10 ** Math.ceil(Math.log10(unit));

addFunctions({
  CUMIPMT: cumulated(true),
  CUMPRINC: cumulated(false),
  ISPMT: numeric(4, 4, (rate, period, periods, present) => -present * rate * (1 - period / periods)),
  EFFECT: numeric(2, 2, (rate, periods) => {
    const count = Math.trunc(periods);
    return rate > 0 && count >= 1 ? (1 + rate / count) ** count - 1 : errors.num;
  }),
  NOMINAL: numeric(2, 2, (rate, periods) => {
    // Undoes EFFECT: 0.1 in 2 periods is 0.1025 there, and 0.1025 leads back to 0.1 here.
    const count = Math.trunc(periods);
    return rate > 0 && count >= 1 ? count * ((1 + rate) ** (1 / count) - 1) : errors.num;
  }),
  RRI: numeric(3, 3, (periods, present, future) =>
    periods > 0 && present !== 0 ? (future / present) ** (1 / periods) - 1 : errors.num,
  ),
  PDURATION: numeric(3, 3, (rate, present, future) =>
    rate > 0 && present > 0 && future > 0 ? Math.log(future / present) / Math.log1p(rate) : errors.num,
  ),
  FVSCHEDULE: values(2, 2, (evaluator, principal, rates) =>
    listOf(evaluator, rates).reduce<number>(
      (value, rate) => value * (1 + (typeof rate === 'string' ? fail('value') : toNumber(rate))),
      toNumber(evaluator.scalar(principal)),
    ),
  ),
  MIRR: values(3, 3, (evaluator, flows, finance, reinvest) => {
    const numbers = numbersOf(evaluator, [flows]);
    const [paid, earned] = [toNumber(evaluator.scalar(finance)), toNumber(evaluator.scalar(reinvest))];
    const last = numbers.length - 1;
    let [gains, costs] = [0, 0];
    // Gains grow to the last period and costs are discounted to the first. Flows of -100, 60, 60
    // with 10% earned give 60 * 1.1 + 60 = 126, so the rate is the square root of 1.26 less 1,
    // about 12.2%.
    for (const [index, flow] of numbers.entries())
      if (flow > 0) gains += flow * (1 + earned) ** (last - index);
      else costs += flow / (1 + paid) ** index;
    return last > 0 && costs ? (gains / -costs) ** (1 / last) - 1 : errors.div;
  }),
  XNPV: values(3, 3, (evaluator, rate, flows, dates) => {
    const yearly = toNumber(evaluator.scalar(rate));
    return yearly > -1 ? presentValue(...datedFlows(evaluator, flows, dates), yearly) : errors.num;
  }),
  XIRR: values(2, 3, (evaluator, flows, dates, guess) => {
    const [amounts, days] = datedFlows(evaluator, flows, dates);
    // Without both a positive and a negative amount, no rate can bring the sum to 0.
    if (!amounts.some((one) => one > 0) || !amounts.some((one) => one < 0)) return errors.num;
    const start = guess === undefined ? 0.1 : toNumber(evaluator.scalar(guess));
    const valueAt = (rate: number): number => {
      evaluator.take(amounts.length);
      return presentValue(amounts, days, rate);
    };
    return start > -1 ? solve(valueAt, start) : errors.num;
  }),
  DB: numeric(4, 5, (cost, salvage, given, wanted, months = 12) => {
    const [life, period, first] = [given, Math.trunc(wanted), Math.trunc(months)];
    check(cost >= 0 && salvage >= 0 && life > 0 && period >= 1 && first >= 1 && first <= 12);
    // A first year of fewer than 12 months leaves a remainder, which falls into one extra period
    // after the life.
    check(period <= life + (first < 12 ? 1 : 0) && period < mostPeriods);
    if (cost === 0) return 0;
    // The rate is rounded to three decimals before use: cost 10000, salvage 1000 and life 5 give
    // 0.369. A cost of 0 has to return earlier, as it would be the divisor here.
    const rate = Math.round((1 - (salvage / cost) ** (1 / life)) * 1000) / 1000;
    let lost = (cost * rate * first) / 12;
    if (period === 1) return lost;
    let total = lost;
    for (let at = 2; at <= Math.min(period, life); at++) {
      lost = (cost - total) * rate;
      total += lost;
    }
    // The extra period gets the months that the first one lacked: 5 of 12 if first is 7.
    return period > life ? ((cost - total) * rate * (12 - first)) / 12 : lost;
  }),
  DDB: numeric(4, 5, (cost, salvage, life, period, factor = 2) => {
    check(cost >= 0 && salvage >= 0 && life > 0 && period >= 1 && period <= life && factor > 0);
    const until = (time: number): number => lostUntil(time, cost, salvage, life, factor, false);
    return until(period) - until(period - 1);
  }),
  VDB: numeric(5, 7, (cost, salvage, life, first, last, factor = 2, isFalling = 0) => {
    check(cost >= 0 && salvage >= 0 && life > 0 && first >= 0 && last >= first && last <= life && factor > 0);
    // Any last argument other than 0 switches off the change to even amounts.
    const until = (time: number): number => lostUntil(time, cost, salvage, life, factor, !isFalling);
    return until(last) - until(first);
  }),
  SYD: numeric(4, 4, (cost, salvage, life, period) => {
    check(life > 0 && period >= 1 && period <= life);
    // The weights fall by one each period: with 9000 to lose in 5 periods, the first takes 5/15,
    // or 3000.
    return ((cost - salvage) * (life - period + 1) * 2) / (life * (life + 1));
  }),
  DOLLARDE: numeric(2, 2, (price, fraction) => {
    const unit = Math.trunc(fraction);
    if (unit < 1) return unit < 0 ? errors.num : errors.div;
    const whole = Math.trunc(price);
    // With unit 16, 1.02 means 1 and 2/16: 0.02 * 100 / 16 gives 1.125. DOLLARFR goes the other
    // way.
    return whole + ((price - whole) * fractionDigits(unit)) / unit;
  }),
  DOLLARFR: numeric(2, 2, (price, fraction) => {
    const unit = Math.trunc(fraction);
    if (unit < 1) return unit < 0 ? errors.num : errors.div;
    const whole = Math.trunc(price);
    return whole + ((price - whole) * unit) / fractionDigits(unit);
  }),
  PERCENTOF: values(2, 2, (evaluator, part, all) => {
    const sum = (value: Value | undefined): number =>
      numbersOf(evaluator, [value]).reduce((total, one) => total + one, 0);
    return sum(all) ? sum(part) / sum(all) : errors.div;
  }),
});

type Evaluating = Parameters<typeof listOf>[0];

function datedFlows(evaluator: Evaluating, flows: Value | undefined, dates: Value | undefined): [number[], number[]] {
  const amounts = listOf(evaluator, flows).map(toNumber);
  const days = listOf(evaluator, dates).map((day) => Math.floor(serial(day)));
  // The first date must be the earliest, as it is the point that days are counted from; the others
  // may come in any order.
  check(amounts.length === days.length && days.every((day) => day >= days[0]!));
  return [amounts, days];
}
/**
 * The first amount is not discounted; one 365 days later is divided by 1 + rate once, so 110 at
 * 10% counts as 100.
 */
const presentValue = (amounts: readonly number[], days: readonly number[], rate: number): number =>
  amounts.reduce((sum, amount, index) => sum + amount / (1 + rate) ** ((days[index]! - days[0]!) / 365), 0);
