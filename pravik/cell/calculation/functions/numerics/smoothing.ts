// Exponential smoothing with a level, a trend and seasons that are added: what comes next depends on all that was, the less
// the longer it is ago.

/** How much each new value counts for the level, the trend and the season. */
export interface Weights {
  readonly level: number;
  readonly trend: number;
  readonly season: number;
}

export interface Smoothed {
  readonly weights: Weights;
  /** What each value was off the one that was foreseen for it. */
  readonly errors: readonly number[];
  /** The value so many steps behind the last one. */
  at(steps: number): number;
}

const sum = (numbers: readonly number[]): number => numbers.reduce((all, one) => all + one, 0);
const mean = (numbers: readonly number[]): number => sum(numbers) / numbers.length;

/** The straight line through values that follow each other. */
function lineThrough(values: readonly number[]): { start: number; slope: number } {
  const middle = (values.length - 1) / 2;
  const spread = sum(values.map((_, place) => (place - middle) ** 2));
  const slope = spread === 0 ? 0 : sum(values.map((value, place) => (place - middle) * value)) / spread;
  return { start: mean(values) - slope * middle, slope };
}

/** What the seasons add to the line, on average. */
function firstSeasons(values: readonly number[], period: number, start: number, slope: number): number[] {
  const sums = new Array<number>(period).fill(0);
  for (const [place, value] of values.entries()) sums[place % period]! += value - start - slope * place;
  const seasons = sums.map((all, season) => all / Math.ceil((values.length - season) / period));
  const middle = mean(seasons);
  return seasons.map((season) => season - middle);
}

/** The slope without the ups and downs of seasons: that between the means of whole ones. */
function trendOf(values: readonly number[], period: number): { start: number; slope: number } {
  const count = Math.floor(values.length / period);
  if (period === 1 || count < 2) return lineThrough(values);
  const means = Array.from({ length: count }, (_, cycle) => mean(values.slice(cycle * period, (cycle + 1) * period)));
  const { start, slope } = lineThrough(means);
  return { start: start - (slope / period) * ((period - 1) / 2), slope: slope / period };
}

function smoothWith(values: readonly number[], period: number, weights: Weights): Smoothed {
  const { start, slope } = trendOf(values, period);
  const seasons = period > 1 ? firstSeasons(values, period, start, slope) : [0];
  let [level, trend] = [start - slope, slope];
  const errors = values.map((value, place) => {
    const season = place % period;
    const before = seasons[season]!;
    const error = value - (level + trend + before);
    level += trend + weights.level * error;
    trend += weights.level * weights.trend * error;
    if (period > 1) seasons[season] = before + weights.season * (1 - weights.level) * error;
    return error;
  });
  const at = (steps: number): number => level + steps * trend + seasons[(values.length - 1 + steps) % period]!;
  return { weights, errors, at };
}

const coarse = [0.1, 0.3, 0.5, 0.7, 0.9];
const finest = 0.0005;

/** Smooths values with the weights that foresee each of them best. */
export function smooth(values: readonly number[], period: number): Smoothed {
  const run = (level: number, trend: number, season: number): Smoothed =>
    smoothWith(values, period, { level, trend, season });
  const faultOf = ({ errors }: Smoothed): number => sum(errors.map((error) => error * error));
  let best = run(0.1, 0.1, 0.1);
  let least = faultOf(best);
  const attempt = (level: number, trend: number, season: number): boolean => {
    const within = [level, trend, season].every((weight) => weight >= 0 && weight <= 1);
    const next = within ? run(level, trend, season) : best;
    const fault = within ? faultOf(next) : least;
    if (fault >= least) return false;
    [best, least] = [next, fault];
    return true;
  };
  for (const level of coarse)
    for (const trend of coarse) for (const season of period > 1 ? coarse : [0]) attempt(level, trend, season);
  // From the best of these on in ever smaller steps.
  for (let step = 0.1; step > finest; ) {
    const { level, trend, season } = best.weights;
    const isBetter = [-step, step].some(
      (by) =>
        attempt(level + by, trend, season) || attempt(level, trend + by, season) || attempt(level, trend, season + by),
    );
    if (!isBetter) step /= 2;
  }
  return best;
}

/** How far a value so many steps ahead may be off, in deviations of one step. */
export function spreadAhead({ level, trend, season }: Weights, steps: number, period: number): number {
  let variance = 1;
  for (let step = 1; step < steps; step++) {
    const isSeason = period > 1 && step % period === 0;
    variance += (level * (1 + step * trend) + (isSeason ? season * (1 - level) : 0)) ** 2;
  }
  return Math.sqrt(variance);
}

const leastLikeness = 0.3;

/** After how many values their ups and downs come again; 1 where they don't. */
export function findPeriod(values: readonly number[]): number {
  const { start, slope } = lineThrough(values);
  const off = values.map((value, place) => value - start - slope * place);
  const all = sum(off.map((one) => one * one));
  const size = sum(values.map((one) => one * one));
  if (all <= size * 1e-20) return 1;
  const likeness = (lag: number): number => {
    const pairs = off.length - lag;
    let common = 0;
    for (let place = 0; place < pairs; place++) common += off[place + lag]! * off[place]!;
    return ((common / all) * off.length) / pairs;
  };
  const longest = Math.floor(values.length / 2);
  const likenesses = Array.from({ length: longest + 2 }, (_, lag) => (lag < values.length ? likeness(lag) : -1));
  let best = 1;
  for (let lag = 2; lag <= longest; lag++) {
    const own = likenesses[lag]!;
    const isPeak = own > likenesses[lag - 1]! && own >= likenesses[lag + 1]!;
    // A multiple of the period is as alike: the first one counts.
    const isBetter = best === 1 ? own > leastLikeness : own > likenesses[best]! * 1.1;
    if (isPeak && isBetter) best = lag;
  }
  return best;
}
