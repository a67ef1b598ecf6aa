/*
 * Works out densities, shares up to a value and the way back from a share to its value, for the
 * distributions that formulas know. Most shares are led back to the gamma, beta and normal ones in
 * numerics, which give a lower and an upper tail, so that a small tail need not be found by
 * subtracting from 1. The ways back search for the place whose share fits, or scale a standard
 * place. Each function checks its arguments first, and the formulas after that rely on those
 * ranges. Old and new names of a function often share one body.
 */
import { addFunctions, type ScalarFunction } from '../functionTable.ts';
import { fail } from '../values.ts';
import {
  betaShare,
  binomialDensity,
  gamma,
  gammaShare,
  logGamma,
  normalDensity,
  normalPlace,
  normalShare,
  poissonDensity,
  type Share,
  studentDensity,
} from './numerics/gamma.ts';
import { inverseFromZero, rootBetween } from './numerics/solve.ts';
import { numeric } from './shared.ts';

// Probabilities: how likely a value is, or all up to it, and the other way round.

const check = (isRight: boolean): void => {
  // What follows a check counts on its condition, so checks stand before divisions, logarithms and
  // searches.
  if (!isRight) fail('num');
};
/**
 * Counts and degrees of freedom are cut toward zero, so 3.9 degrees count as 3.
 */
const whole = Math.trunc;

/** The place of a share among all that is spread from 0 on; the smaller tail is searched, as it has more digits. */
const placeOfShare = (share: number, isUpper: boolean, guess: number, shareAt: (x: number) => Share): number => {
  check(share >= 0 && share <= 1);
  // All of the upper tail, or none of the lower one, lies at 0.
  if (share === (isUpper ? 1 : 0)) return 0;
  // These shares are reached only at infinity, so there is no number to give.
  if (share === (isUpper ? 0 : 1)) return fail('num');
  const lower = isUpper ? 1 - share : share;
  // A lower share of 0.999 is searched as an upper one of 0.001, and an upper share of 0.001
  // directly as it is. The upper tail falls as x grows; negating it and its target makes both
  // searches rise.
  const byUpper = isUpper ? share < 0.5 : share > 0.5;
  const upper = isUpper ? share : 1 - share;
  return byUpper
    ? inverseFromZero((x) => -shareAt(x).upper, -upper, guess)
    : inverseFromZero((x) => shareAt(x).lower, lower, guess);
};

/**
 * With a given freedom this is the gamma distribution with half of it as shape and a scale of 2.
 */
const chiSquare = (x: number, freedom: number): Share => gammaShare(freedom / 2, x / 2);
/** Fisher's distribution. */
const ratio = (x: number, first: number, second: number): Share => {
  // Both parts are divided separately instead of taking one from 1, which would lose digits when
  // the other is close to 1.
  const all = first * x + second;
  return betaShare(first / 2, second / 2, (first * x) / all, second / all);
};
/** Student's distribution: both tails beyond a distance from the middle. */
const bothTails = (x: number, freedom: number): number => {
  // Only the square of x is used, so both signs give the same. With freedom 1 and x 1, the parts
  // are 1 / 2 each and the tails hold 0.5 together.
  const all = freedom + x * x;
  return betaShare(freedom / 2, 0.5, freedom / all, (x * x) / all).lower;
};
const student = (x: number, freedom: number): Share => {
  // Each tail has half of both. For x at -1 and freedom 1 that is 0.25 below and 0.75 above.
  const tail = bothTails(x, freedom) / 2;
  return x < 0 ? { lower: tail, upper: 1 - tail } : { lower: 1 - tail, upper: tail };
};
/** Beyond which distance from the middle both tails have a share. */
export const studentPlace = (share: number, freedom: number): number => {
  check(share > 0 && share <= 1 && whole(freedom) >= 1);
  // The tails shrink as the distance grows, so share and function are negated to search a rising
  // one. A share of 1 is the middle itself.
  return share === 1 ? 0 : inverseFromZero((x) => -bothTails(x, whole(freedom)), -share, 2);
};

const beta = (x: number, a: number, b: number, isAll: boolean, low = 0, high = 1): number => {
  check(a > 0 && b > 0 && x >= low && x <= high && low !== high);
  // The range from low to high is mapped onto 0 to 1: 3 between 2 and 6 lies at 0.25.
  const place = (x - low) / (high - low);
  if (isAll) return betaShare(a, b, place).lower;
  // The density has no finite value at an end whose shape is below 1; shares are not affected and
  // have returned already.
  check((place > 0 || a >= 1) && (place < 1 || b >= 1));
  const scale = (a * b) / (a + b) / (high - low);
  // The ends need their own answer, as the last line would divide by 0 there. With a shape of
  // exactly 1 the density is finite, above that it is 0.
  if (place === 0 || place === 1) return (place === 0 ? a : b) === 1 ? (a * b) / (high - low) : 0;
  // The binomial density holds one power too many of the place and of its complement, which the
  // division takes away; scale corrects the factorials and the width of the range.
  return (scale * binomialDensity(a, a + b, place)) / (place * (1 - place));
};
const betaInverse = numeric(3, 5, (share, a, b, low = 0, high = 1) => {
  check(a > 0 && b > 0 && share > 0 && share <= 1);
  if (share === 1) return high;
  // The search runs over the standard range from 0 to 1, and the found place is stretched to the
  // wanted one afterwards.
  return low + (high - low) * rootBetween((x) => betaShare(a, b, x).lower - share, 0, 1);
});

/**
 * At most count hits is the same as an upper share of a beta distribution. The two outer cases
 * keep both of its shapes above 0; a count of -1 comes from ranges that begin at 0.
 */
const binomialUpTo = (count: number, trials: number, chance: number): number =>
  count >= trials ? 1 : count < 0 ? 0 : betaShare(count + 1, trials - count, chance).upper;
const binomial = numeric(4, 4, (given, tries, chance, isAll) => {
  const [count, trials] = [whole(given), whole(tries)];
  check(count >= 0 && count <= trials && chance >= 0 && chance <= 1);
  return isAll ? binomialUpTo(count, trials, chance) : binomialDensity(count, trials, chance);
});
const binomialInverse = numeric(3, 3, (tries, chance, share) => {
  const trials = whole(tries);
  check(trials >= 0 && trials <= Number.MAX_SAFE_INTEGER && chance >= 0 && chance <= 1 && share >= 0 && share <= 1);
  let [low, high] = [0, trials];
  // Halving finds the smallest count whose share reaches the wanted one. The answer stays between
  // low and high, since the share at trials is 1.
  while (low < high) {
    // Rounding down keeps middle below high, so the range shrinks in either case and the loop
    // ends.
    const middle = Math.floor((low + high) / 2);
    if (binomialUpTo(middle, trials, chance) >= share) high = middle;
    else low = middle + 1;
  }
  return low;
});

const chiUpper = numeric(2, 2, (x, freedom) => {
  check(x >= 0 && whole(freedom) >= 1 && freedom <= 1e10);
  return chiSquare(x, whole(freedom)).upper;
});
const chiPlace = (isUpper: boolean): ScalarFunction =>
  numeric(2, 2, (share, freedom) => {
    // This excludes the one end without a finite place, 0 for the upper tail and 1 for the lower;
    // placeOfShare checks the rest.
    check(whole(freedom) >= 1 && (isUpper ? share > 0 : share < 1));
    // The search starts at the freedom, which is the mean of this distribution.
    return placeOfShare(share, isUpper, whole(freedom), (x) => chiSquare(x, whole(freedom)));
  });
const exponential = numeric(3, 3, (x, rate, isAll) => {
  check(x >= 0 && rate > 0);
  // For a small product, 1 minus the exponential would lose its digits; expm1 keeps them.
  return isAll ? -Math.expm1(-rate * x) : rate * Math.exp(-rate * x);
});
const ratioUpper = numeric(3, 3, (x, first, second) => {
  check(x >= 0 && whole(first) >= 1 && whole(second) >= 1);
  return ratio(x, whole(first), whole(second)).upper;
});
const ratioPlace = (isUpper: boolean): ScalarFunction =>
  numeric(3, 3, (share, first, second) => {
    check(whole(first) >= 1 && whole(second) >= 1);
    return placeOfShare(share, isUpper, 1, (x) => ratio(x, whole(first), whole(second)));
  });
const gammaDistribution = numeric(4, 4, (x, a, scale, isAll) => {
  check(x >= 0 && a > 0 && scale > 0);
  if (isAll) return gammaShare(a, x / scale).lower;
  // The next line divides by x, so 0 is answered here: finite for a shape of 1, 0 above it and
  // without a value below it.
  if (x === 0) return a === 1 ? 1 / scale : a > 1 ? 0 : fail('num');
  return (poissonDensity(a, x / scale) * a) / x;
});
const gammaInverse = numeric(3, 3, (share, a, scale) => {
  check(a > 0 && a <= 1e10 && scale > 0);
  // The place is searched with a scale of 1 and multiplied afterwards, so one search fits any
  // scale.
  return scale * placeOfShare(share, false, a, (x) => gammaShare(a, x));
});
const logOfGamma = numeric(1, 1, (x) => (x > 0 ? logGamma(x) : fail('num')));

/** How likely it is to draw some of a kind, where none is put back. */
const drawn = (count: number, sample: number, kind: number, all: number): number => {
  // Some counts cannot occur: 5 drawn from 10, of which 8 are of the kind, hold at least 5 + 8 -
  // 10 = 3 of them.
  if (count < Math.max(0, sample + kind - all) || count > Math.min(sample, kind)) return 0;
  const part = sample / all;
  // The chance cancels out between the three densities, so the result is exact in theory for any
  // chance, and no huge factorials are needed.
  return (
    (binomialDensity(count, kind, part) * binomialDensity(sample - count, all - kind, part)) /
    binomialDensity(sample, all, part)
  );
};
/**
 * A count that is too low for the draw passes here, and drawn gives 0 for it.
 */
const checkDrawn = (count: number, sample: number, kind: number, all: number): void =>
  check(count >= 0 && sample > 0 && sample <= all && kind > 0 && kind <= all && count <= Math.min(sample, kind));

const logNormal = numeric(3, 3, (x, mean, deviation) => {
  check(x > 0 && deviation > 0);
  // Mean and deviation belong to the logarithm of x, not to x itself.
  return normalShare((Math.log(x) - mean) / deviation).lower;
});
const logNormalInverse = numeric(3, 3, (share, mean, deviation) => {
  check(share > 0 && share < 1 && deviation > 0);
  return Math.exp(mean + deviation * normalPlace(share));
});
const failures = (given: number, wins: number, chance: number, isAll: boolean): number => {
  const [count, successes] = [whole(given), whole(wins)];
  check(count >= 0 && successes >= 1 && chance >= 0 && chance <= 1);
  // Having at most this many failures before the last win is a lower share of a beta distribution
  // at the chance of a win.
  if (isAll) return betaShare(successes, count + 1, chance).lower;
  // The last try must be a win, which holds for this part of the orders. One win after 2 failures
  // at a chance of 0.5 is 1 / 3 * 0.375 = 0.125.
  return (successes / (successes + count)) * binomialDensity(successes, successes + count, chance);
};
const normal = numeric(4, 4, (x, mean, deviation, isAll) => {
  check(deviation > 0);
  const z = (x - mean) / deviation;
  // The density is per unit of x, so it is divided by the deviation, while the share needs no such
  // step.
  return isAll ? normalShare(z).lower : normalDensity(z) / deviation;
});
const normalInverse = numeric(3, 3, (share, mean, deviation) => {
  check(share > 0 && share < 1 && deviation > 0);
  return mean + deviation * normalPlace(share);
});
const standardInverse = numeric(1, 1, (share) => (share > 0 && share < 1 ? normalPlace(share) : fail('num')));
const poisson = numeric(3, 3, (given, mean, isAll) => {
  const count = whole(given);
  check(count >= 0 && mean >= 0);
  // At most count events is the same as the upper tail of a gamma distribution with shape count +
  // 1.
  return isAll ? gammaShare(count + 1, mean).upper : poissonDensity(count, mean);
});
const studentTails = (x: number, freedom: number, tails: number): number => {
  check(whole(freedom) >= 1);
  // One tail may begin on either side of the middle; for two tails x is a distance and must not be
  // below 0.
  return tails === 1 ? student(x, whole(freedom)).upper : x >= 0 ? bothTails(x, whole(freedom)) : fail('num');
};
const studentBoth = numeric(2, 2, studentPlace);
const weibull = numeric(4, 4, (x, a, b, isAll) => {
  check(x >= 0 && a > 0 && b > 0);
  const power = (x / b) ** a;
  return isAll ? -Math.expm1(-power) : (a / b) * (x / b) ** (a - 1) * Math.exp(-power);
});
const confidence = numeric(3, 3, (share, deviation, size) => {
  check(share > 0 && share < 1 && deviation > 0 && whole(size) >= 1);
  // Half of the share lies in each tail, and the place of the lower one is negative, hence the
  // minus. A share of 0.05, a deviation of 2 and 100 values give about 1.96 * 2 / 10 = 0.392.
  return (-normalPlace(share / 2) * deviation) / Math.sqrt(whole(size));
});

addFunctions({
  'BETA.DIST': numeric(4, 6, (x, a, b, isAll, low, high) => beta(x, a, b, isAll !== 0, low, high)),
  BETADIST: numeric(3, 5, (x, a, b, low, high) => beta(x, a, b, true, low, high)),
  'BETA.INV': betaInverse,
  BETAINV: betaInverse,
  'BINOM.DIST': binomial,
  BINOMDIST: binomial,
  'BINOM.DIST.RANGE': numeric(3, 4, (tries, chance, first, last = first) => {
    const [trials, from, to] = [whole(tries), whole(first), whole(last)];
    check(trials >= 0 && chance >= 0 && chance <= 1 && from >= 0 && from <= to && to <= trials);
    // A single number, also when the last one is left out, needs no difference of two shares,
    // which would cost digits.
    if (from === to) return binomialDensity(from, trials, chance);
    // The first number belongs to the range, so the share up to the one before it is taken off.
    return binomialUpTo(to, trials, chance) - binomialUpTo(from - 1, trials, chance);
  }),
  'BINOM.INV': binomialInverse,
  CRITBINOM: binomialInverse,
  CHIDIST: chiUpper,
  'CHISQ.DIST.RT': chiUpper,
  'CHISQ.DIST': numeric(3, 3, (x, given, isAll) => {
    const freedom = whole(given);
    check(x >= 0 && freedom >= 1);
    if (isAll) return chiSquare(x, freedom).lower;
    // As with the gamma distribution, 0 is answered apart because the density below divides by x.
    if (x === 0) return freedom === 2 ? 0.5 : freedom > 2 ? 0 : fail('num');
    return (poissonDensity(freedom / 2, x / 2) * freedom) / 2 / x;
  }),
  CHIINV: chiPlace(true),
  'CHISQ.INV.RT': chiPlace(true),
  'CHISQ.INV': chiPlace(false),
  CONFIDENCE: confidence,
  'CONFIDENCE.NORM': confidence,
  'CONFIDENCE.T': numeric(3, 3, (share, deviation, size) => {
    check(share > 0 && share < 1 && deviation > 0 && whole(size) >= 1);
    // One value leaves no degree of freedom, which is a division by 0. The share already means
    // both tails, as studentPlace expects.
    return whole(size) === 1 ? fail('div') : (studentPlace(share, size - 1) * deviation) / Math.sqrt(whole(size));
  }),
  'EXPON.DIST': exponential,
  EXPONDIST: exponential,
  'F.DIST': numeric(4, 4, (x, first, second, isAll) => {
    const [a, b] = [whole(first), whole(second)];
    check(x >= 0 && a >= 1 && b >= 1);
    if (isAll) return ratio(x, a, b).lower;
    // The density at 0 depends on the first degrees of freedom alone: 1 for 2, 0 for more, and no
    // finite value for 1.
    if (x === 0) return a === 2 ? 1 : a > 2 ? 0 : fail('num');
    const all = a * x + b;
    const scale = ((a / 2) * (b / 2)) / ((a + b) / 2);
    // This is the beta density at the mapped place, carried over to x; both parts are given
    // separately to keep digits.
    return (scale * binomialDensity(a / 2, (a + b) / 2, (a * x) / all, b / all)) / x;
  }),
  'F.DIST.RT': ratioUpper,
  FDIST: ratioUpper,
  'F.INV': ratioPlace(false),
  'F.INV.RT': ratioPlace(true),
  FINV: ratioPlace(true),
  FISHER: numeric(1, 1, (x) => (Math.abs(x) < 1 ? Math.atanh(x) : fail('num'))),
  FISHERINV: numeric(1, 1, Math.tanh),
  GAMMA: numeric(1, 1, (x) => (x === 0 || (x < 0 && Number.isInteger(x)) ? fail('num') : gamma(x))),
  'GAMMA.DIST': gammaDistribution,
  GAMMADIST: gammaDistribution,
  'GAMMA.INV': gammaInverse,
  GAMMAINV: gammaInverse,
  GAMMALN: logOfGamma,
  'GAMMALN.PRECISE': logOfGamma,
  GAUSS: numeric(1, 1, (z) => (Math.sign(z) * gammaShare(0.5, (z * z) / 2).lower) / 2),
  'HYPGEOM.DIST': numeric(5, 5, (...given) => {
    const [count, sample, kind, all] = given.map(whole) as [number, number, number, number];
    checkDrawn(count, sample, kind, all);
    if (!given[4]) return drawn(count, sample, kind, all);
    // From the likeliest number on there are only less likely ones, of which soon none counts any more.
    const isAbove = count > (sample * kind) / all;
    // Outside these limits a draw is impossible, so the loop need not go there.
    const [least, most] = [Math.max(0, sample + kind - all), Math.min(sample, kind)];
    let sum = 0;
    // The sum runs away from the mean. Above it, the numbers beyond count are added and taken from
    // 1: with 5 drawn from 10, 4 of the kind and a count of 3, only 4 is added.
    for (let one = isAbove ? count + 1 : count; one >= least && one <= most; one += isAbove ? 1 : -1) {
      const part = drawn(one, sample, kind, all);
      sum += part;
      // A part too small to change the sum ends the loop, which saves many steps for large
      // samples.
      if (part < sum * Number.EPSILON || part === 0) break;
    }
    return isAbove ? 1 - sum : sum;
  }),
  HYPGEOMDIST: numeric(4, 4, (...given) => {
    const [count, sample, kind, all] = given.map(whole) as [number, number, number, number];
    checkDrawn(count, sample, kind, all);
    return drawn(count, sample, kind, all);
  }),
  LOGNORMDIST: logNormal,
  'LOGNORM.DIST': numeric(4, 4, (x, mean, deviation, isAll) => {
    check(x > 0 && deviation > 0);
    const z = (Math.log(x) - mean) / deviation;
    // Besides the deviation, the density is divided by x, because the logarithm changes by 1 / x
    // for each unit of x.
    return isAll ? normalShare(z).lower : normalDensity(z) / (x * deviation);
  }),
  LOGINV: logNormalInverse,
  'LOGNORM.INV': logNormalInverse,
  'NEGBINOM.DIST': numeric(4, 4, (count, wins, chance, isAll) => failures(count, wins, chance, isAll !== 0)),
  NEGBINOMDIST: numeric(3, 3, (count, wins, chance) => failures(count, wins, chance, false)),
  'NORM.DIST': normal,
  NORMDIST: normal,
  'NORM.INV': normalInverse,
  NORMINV: normalInverse,
  'NORM.S.DIST': numeric(2, 2, (z, isAll) => (isAll ? normalShare(z).lower : normalDensity(z))),
  NORMSDIST: numeric(1, 1, (z) => normalShare(z).lower),
  'NORM.S.INV': standardInverse,
  NORMSINV: standardInverse,
  PHI: numeric(1, 1, normalDensity),
  POISSON: poisson,
  'POISSON.DIST': poisson,
  STANDARDIZE: numeric(3, 3, (x, mean, deviation) => (deviation > 0 ? (x - mean) / deviation : fail('num'))),
  'T.DIST': numeric(3, 3, (x, freedom, isAll) => {
    check(whole(freedom) >= 1);
    return isAll ? student(x, whole(freedom)).lower : studentDensity(x, whole(freedom));
  }),
  'T.DIST.RT': numeric(2, 2, (x, freedom) => studentTails(x, freedom, 1)),
  'T.DIST.2T': numeric(2, 2, (x, freedom) => studentTails(x, freedom, 2)),
  TDIST: numeric(3, 3, (x, freedom, tails) => {
    // Negative values are refused here even for one tail, unlike in T.DIST.RT.
    check(x >= 0 && (whole(tails) === 1 || whole(tails) === 2));
    return studentTails(x, freedom, whole(tails));
  }),
  'T.INV': numeric(2, 2, (share, freedom) => {
    check(share > 0 && share < 1);
    // studentPlace wants the share of both tails, so the smaller one is doubled: 0.025 becomes
    // 0.05 with a negative place, 0.975 the same with a positive one.
    return share < 0.5 ? -studentPlace(2 * share, freedom) : studentPlace(2 * (1 - share), freedom);
  }),
  'T.INV.2T': studentBoth,
  TINV: studentBoth,
  WEIBULL: weibull,
  'WEIBULL.DIST': weibull,
});
