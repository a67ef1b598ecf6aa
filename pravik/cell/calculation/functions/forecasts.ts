/*
 * Forecasts values from a history in which each value has a time. The functions share one path:
 * seriesOf joins values of equal times, finds the even step between the times and fills the gaps,
 * then periodOf settles the length of the seasons and smooth fits the model. The order matters,
 * since period and target are counted in steps of the filled series and not in given values.
 * Targets between two steps are interpolated at the end.
 */
import { splitSerialDate } from '../../../common/numbers/serialDates.ts';
import type { Evaluator } from '../Evaluator.ts';
import { addFunctions, values } from '../functionTable.ts';
import { Endless } from '../Patience.ts';
import { fail, toNumber, type Value } from '../values.ts';
import { normalPlace } from './numerics/gamma.ts';
import { findPeriod, type Smoothed, smooth, spreadAhead } from './numerics/smoothing.ts';
import { largest, listOf, meanOf, smallest, sumOf } from './shared.ts';

// What is to come, from values that have a time each.

/** How several values of the same time become one. */
const aggregations: readonly ((numbers: readonly number[]) => number)[] = [
  meanOf,
  (numbers) => numbers.length,
  (numbers) => numbers.length,
  largest,
  (numbers) => {
    const sorted = numbers.toSorted((a, b) => a - b);
    // For four numbers this picks the second and third, for three the middle one twice, so both
    // cases share one formula.
    const middle = sorted.length / 2;
    return (sorted[Math.ceil(middle) - 1]! + sorted[Math.floor(middle)]!) / 2;
  },
  smallest,
  sumOf,
];
const mostPeriod = 8760;
const mostMissing = 0.3;
/** Each is compared with all others. */
const mostValues = 10_000;
/**
 * The tolerance is absolute up to 1 and grows with the second number beyond that.
 */
const isNear = (first: number, second: number): boolean => Math.abs(first - second) < 1e-6 * Math.max(1, second);

/** A time as a number that grows by the same from each to the next. */
interface TimeLine {
  /**
   * First is the place of the earliest time and step the distance between neighbours, both
   * measured by place and not in days. A time is therefore (place(time) - first) / step steps from
   * the start.
   */
  readonly first: number;
  readonly step: number;
  readonly place: (time: number) => number;
}

/** The longest month, in days. */
const month = 31;

/** Months are of different lengths: dates on the same day of theirs, or on the last one, are equally far from each other. */
function monthsOf(times: readonly number[]): ((time: number) => number) | null {
  if (times.some((time) => !Number.isInteger(time) || time < 1)) return null;
  const dayOf = (time: number): number => splitSerialDate(time).d;
  const day = dayOf(times[0]!);
  // The day after the last of a month is a first, whatever the length of the month.
  const isOnLast = times.every((time) => dayOf(time + 1) === 1);
  if (!isOnLast && times.some((time) => dayOf(time) !== day)) return null;
  return (time) => {
    // Month ends are moved on by a day, so 31 January, 28 February and 31 March become three
    // firsts, exactly one month apart. Other days add a part of a month, and dividing by the
    // longest month keeps that part below 1.
    const { year, month: own, d } = splitSerialDate(isOnLast ? time + 1 : time);
    return year * 12 + own + (d - (isOnLast ? 1 : day)) / month;
  };
}

function timeLineOf(times: readonly number[]): TimeLine {
  const between = (place: (time: number) => number): TimeLine | null => {
    const places = times.map(place);
    const steps = places.slice(1).map((one, index) => one - places[index]!);
    // The smallest distance is taken as the step and the others must be whole multiples of it,
    // which allows gaps. Times 1, 2 and 3.5 fail, as 1.5 is no multiple of 1. The times must be
    // sorted and at least two.
    const step = smallest(steps);
    const isEven = steps.every((one) => isNear(one / step, Math.round(one / step)));
    return isEven && step > 0 ? { first: places[0]!, step, place } : null;
  };
  const months = monthsOf(times);
  // Months come first because monthly dates are uneven when counted in days. Anything else is
  // measured by the plain number.
  return (months && between(months)) ?? between((time) => time) ?? fail('num');
}

interface Series extends TimeLine {
  readonly values: readonly number[];
}

/** The values in the order of their times, with one for each step. */
function seriesOf(
  evaluator: Evaluator,
  given: Value | undefined,
  times: Value | undefined,
  completion: number,
  aggregation: number,
): Series {
  const [numbers, all] = [given, times].map((list) => listOf(evaluator, list).map(toNumber)) as [number[], number[]];
  if (numbers.length !== all.length) return fail('na');
  // Stops before the grouping and fitting begin. This is thrown and is not one of the error values
  // that fail takes.
  if (all.length > mostValues) throw new Endless('');
  const aggregate = aggregations[Math.trunc(aggregation) - 1] ?? fail('num');
  // Grouping by time means the input may come in any order and repeat times.
  const byTime = new Map<number, number[]>();
  for (const [index, time] of all.entries()) {
    const known = byTime.get(time);
    if (known) known.push(numbers[index]!);
    else byTime.set(time, [numbers[index]!]);
  }
  const sorted = [...byTime.keys()].sort((a, b) => a - b);
  if (sorted.length < 2) return fail('num');
  const line = timeLineOf(sorted);
  const count = Math.round((line.place(sorted.at(-1)!) - line.first) / line.step) + 1;
  // This has to come before the array is made: a few times with a tiny step could ask for a huge
  // count. 24 times on 25 steps lack 0.04 and pass.
  if (1 - sorted.length / count > mostMissing) return fail('num');
  // Array.from writes undefined into each place. A bare array of that length would have holes,
  // which map skips, and the gaps would stay unfilled.
  const filled: (number | undefined)[] = Array.from({ length: count });
  for (const time of sorted)
    filled[Math.round((line.place(time) - line.first) / line.step)] = aggregate(byTime.get(time)!);
  // The place of the last known value. The first and last steps always have one, so a gap has a
  // neighbour on both sides.
  let before = 0;
  const whole = filled.map((value, place) => {
    if (value !== undefined) {
      before = place;
      return value;
    }
    if (completion === 0) return 0;
    const after = filled.findIndex((one, index) => index > place && one !== undefined);
    const [low, high] = [filled[before]!, filled[after]!];
    // A gap between 48 and 50 becomes 49. A longer one is spread evenly by the distance from its
    // start.
    return low + ((high - low) * (place - before)) / (after - before);
  });
  return { ...line, values: whole };
}

/** After how many values the seasons begin again: what was asked for or, for nothing and 1, what the values show. 0 is for none. */
function periodOf({ values: numbers }: Series, given = 1): number {
  const period = Math.trunc(given);
  if (period === 1) return findPeriod(numbers);
  if (period < 0 || period > mostPeriod) return fail('num');
  // A season has to fit twice into the values: with 24 of them 12 is kept, but 13 becomes 1, which
  // means no seasons. A given 0 ends as 1 here too.
  return period * 2 > numbers.length ? 1 : Math.max(1, period);
}

/**
 * Undefined is kept, so the callers' defaults apply only to arguments that are left out.
 */
const optional = (evaluator: Evaluator, value: Value | undefined): number | undefined =>
  value === undefined ? undefined : toNumber(evaluator.scalar(value));

/** How many steps a time is behind the last value. */
function stepsTo({ values: numbers, place, first, step }: Series, time: number): number {
  // The last value is at 0 and the first forecast at 1. With 24 months up to December 2023, 1
  // January 2024 gives 24 - 23 = 1. Earlier times than the last fail.
  const steps = (place(time) - first) / step - (numbers.length - 1);
  return steps < 0 ? fail('num') : steps;
}

/** Between two steps, the values lie on a line. */
function between(steps: number, at: (step: number) => number): number {
  // The small addition lets 2.9999999999 count as 3 in spite of rounding. Low may then be just
  // above steps, which is why the share is held at 0.
  const low = Math.floor(steps + 1e-9);
  const share = Math.max(0, steps - low);
  return share < 1e-9 ? at(low) : at(low) * (1 - share) + at(low + 1) * share;
}

function statistics({ weights, errors }: Smoothed, { values: numbers, step }: Series): readonly number[] {
  const sizes = errors.map(Math.abs);
  // The mean error of simply repeating the value before, against which the model is measured.
  const naive = meanOf(numbers.slice(1).map((value, place) => Math.abs(value - numbers[place]!)));
  const shares = sizes.map((size, place) => {
    const [value, foreseen] = [Math.abs(numbers[place]!), Math.abs(numbers[place]! - errors[place]!)];
    // Value and forecast both 0 are a perfect match, where the division would give NaN.
    return value + foreseen === 0 ? 0 : (2 * size) / (value + foreseen);
  });
  // The order is the numbering that FORECAST.ETS.STAT offers: kind 1 is the level weight, 7 the
  // root of the mean squared error and 8 the step.
  return [
    ...[weights.level, weights.trend, weights.season],
    naive === 0 ? 0 : meanOf(sizes) / naive,
    meanOf(shares),
    meanOf(sizes),
    Math.sqrt(meanOf(errors.map((error) => error * error))),
    step,
  ];
}

addFunctions({
  'FORECAST.ETS': values(3, 6, (evaluator, target, given, times, season, completion, aggregation) => {
    const series = seriesOf(
      evaluator,
      given,
      times,
      optional(evaluator, completion) ?? 1,
      optional(evaluator, aggregation) ?? 1,
    );
    // Found before the fitting, so a target that is too early fails without that work.
    const steps = stepsTo(series, toNumber(evaluator.scalar(target)));
    const smoothed = smooth(series.values, periodOf(series, optional(evaluator, season)));
    return between(steps, (step) => smoothed.at(step));
  }),
  'FORECAST.ETS.CONFINT': values(3, 7, (evaluator, target, given, times, level, season, completion, aggregation) => {
    const confidence = optional(evaluator, level) ?? 0.95;
    if (confidence <= 0 || confidence >= 1) return fail('num');
    const series = seriesOf(
      evaluator,
      given,
      times,
      optional(evaluator, completion) ?? 1,
      optional(evaluator, aggregation) ?? 1,
    );
    const steps = stepsTo(series, toNumber(evaluator.scalar(target)));
    evaluator.takeRoom(steps, 1);
    const period = periodOf(series, optional(evaluator, season));
    const { weights, errors } = smooth(series.values, period);
    const deviation = Math.sqrt(meanOf(errors.map((error) => error * error)));
    // The interval is open to both sides: 0.95 leaves 0.025 at each end, so the place for 0.975 is
    // needed. The result is the distance from the forecast to one edge.
    const width = normalPlace((1 + confidence) / 2) * deviation;
    return between(steps, (step) => width * spreadAhead(weights, step, period));
  }),
  'FORECAST.ETS.SEASONALITY': values(2, 4, (evaluator, given, times, completion, aggregation) => {
    const [fill, join] = [optional(evaluator, completion) ?? 1, optional(evaluator, aggregation) ?? 1];
    return findPeriod(seriesOf(evaluator, given, times, fill, join).values);
  }),
  'FORECAST.ETS.STAT': values(3, 6, (evaluator, given, times, kind, season, completion, aggregation) => {
    const [fill, join] = [optional(evaluator, completion) ?? 1, optional(evaluator, aggregation) ?? 1];
    const series = seriesOf(evaluator, given, times, fill, join);
    const smoothed = smooth(series.values, periodOf(series, optional(evaluator, season)));
    // Kinds outside 1 to 8 find no entry and end in an error.
    return statistics(smoothed, series)[Math.trunc(toNumber(evaluator.scalar(kind))) - 1] ?? fail('num');
  }),
});
