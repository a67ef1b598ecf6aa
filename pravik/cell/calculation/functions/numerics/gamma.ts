// The gamma and beta functions, complete and incomplete. Factors that are powers and factorials at once are worked out
// together (after Loader's saddle-point expansion), so that large arguments lose no digits.

const rootOfTwoPi = 2.506_628_274_631_000_7;
const logRootOfTwoPi = 0.918_938_533_204_672_7;
const shift = 5.242_187_5;
const start = 0.999_999_999_999_997_1;
/** Lanczos' series. */
const series = [
  57.156_235_665_862_92, -59.597_960_355_475_49, 14.136_097_974_741_746, -0.491_913_816_097_620_2,
  0.000_033_994_649_984_811_89, 0.000_046_523_628_927_048_58, -0.000_098_374_475_304_879_56,
  0.000_158_088_703_224_912_5, -0.000_210_264_441_724_104_9, 0.000_217_439_618_115_212_6, -0.000_164_318_106_536_763_9,
  0.000_084_418_223_983_852_74, -0.000_026_190_838_401_581_41, 0.000_003_689_918_265_953_162,
];

export function logGamma(x: number): number {
  const base = x + shift;
  let sum = start;
  for (const [index, part] of series.entries()) sum += part / (x + index + 1);
  return (x + 0.5) * Math.log(base) - base + Math.log((rootOfTwoPi * sum) / x);
}

const mostExact = 170;

export function gamma(x: number): number {
  if (x < 0.5) return Math.PI / (Math.sin(Math.PI * x) * gamma(1 - x));
  if (Number.isInteger(x) && x <= mostExact + 1) {
    let product = 1;
    for (let factor = 2; factor < x; factor++) product *= factor;
    return product;
  }
  // Near 1 the logarithm has all digits: the rest are factors.
  let [rest, product] = [x, 1];
  while (rest > 2 && product < 1e300) product *= --rest;
  return product * Math.exp(logGamma(rest));
}

const stirling = [1 / 12, 1 / 360, 1 / 1260, 1 / 1680, 1 / 1188] as const;

/** By how much the logarithm of n! differs from Stirling's formula. */
function stirlingError(n: number): number {
  if (n <= 15) return logGamma(n + 1) - (n + 0.5) * Math.log(n) + n - logRootOfTwoPi;
  const [s0, s1, s2, s3, s4] = stirling;
  const square = n * n;
  return (s0 - (s1 - (s2 - (s3 - s4 / square) / square) / square) / square) / n;
}

/** x log(x / m) + m − x, with all digits where both are near each other. */
function deviance(x: number, mean: number): number {
  if (Math.abs(x - mean) >= 0.1 * (x + mean)) return x * Math.log(x / mean) + mean - x;
  const ratio = (x - mean) / (x + mean);
  let sum = (x - mean) * ratio;
  let term = 2 * x * ratio;
  for (let index = 1; ; index++) {
    term *= ratio * ratio;
    const next = sum + term / (2 * index + 1);
    // No number ever becomes equal to what is none.
    if (next === sum || Number.isNaN(next)) return next;
    sum = next;
  }
}

/** mˣ e⁻ᵐ / Γ(x + 1): for whole numbers, how likely x events are where m are expected. */
export function poissonDensity(x: number, mean: number): number {
  if (mean === 0) return x === 0 ? 1 : 0;
  if (x === 0) return Math.exp(-mean);
  if (x < 1e-10) return Math.exp(-mean + x * Math.log(mean) - logGamma(x + 1));
  return Math.exp(-stirlingError(x) - deviance(x, mean)) / Math.sqrt(2 * Math.PI * x);
}

/** Student's distribution: Γ((n + 1) / 2) / (Γ(n / 2) √(nπ)) (1 + x² / n)^(−(n + 1) / 2). */
export function studentDensity(x: number, n: number): number {
  const [half, next] = [n / 2, (n + 1) / 2];
  const square = (x * x) / n;
  const error = stirlingError(next) - stirlingError(half) - deviance(half, next) - half * Math.log1p(square);
  return Math.exp(error) / (rootOfTwoPi * Math.sqrt(1 + square));
}

/** Γ(n + 1) / (Γ(x + 1) Γ(n − x + 1)) pˣ qⁿ⁻ˣ. */
export function binomialDensity(x: number, n: number, p: number, q = 1 - p): number {
  if (p === 0) return x === 0 ? 1 : 0;
  if (q === 0) return x === n ? 1 : 0;
  if (x === 0) return n === 0 ? 1 : Math.exp(p < 0.1 ? -deviance(n, n * q) - n * p : n * Math.log(q));
  if (x === n) return Math.exp(q < 0.1 ? -deviance(n, n * p) - n * q : n * Math.log(p));
  const error =
    stirlingError(n) - stirlingError(x) - stirlingError(n - x) - deviance(x, n * p) - deviance(n - x, n * q);
  return Math.exp(error) * Math.sqrt(n / (2 * Math.PI * x * (n - x)));
}

/** A continued fraction from its coefficients (after Lentz). */
function fraction(first: number, next: (index: number) => readonly [a: number, b: number]): number {
  const tiny = 1e-300;
  let value = first || tiny;
  let [c, d] = [value, 0];
  for (let index = 1; index < 100_000; index++) {
    const [a, b] = next(index);
    d = 1 / (b + a * d || tiny);
    c = b + a / c || tiny;
    const factor = c * d;
    value *= factor;
    if (Math.abs(factor - 1) < 1e-16) break;
  }
  return value;
}

/** A share and what is left of the whole: the smaller of them has all digits. */
export interface Share {
  readonly lower: number;
  readonly upper: number;
}
const lowerShare = (lower: number): Share => ({ lower, upper: 1 - lower });
const upperShare = (upper: number): Share => ({ lower: 1 - upper, upper });

/** The incomplete gamma function, as shares of the whole. */
export function gammaShare(a: number, x: number): Share {
  if (x <= 0) return lowerShare(0);
  if (x === Number.POSITIVE_INFINITY) return upperShare(0);
  const density = poissonDensity(a, x);
  if (x < a + 1) {
    let [sum, term] = [1, 1];
    for (let index = 1; term > sum * 1e-17; index++) {
      term *= x / (a + index);
      sum += term;
    }
    return lowerShare(density * sum);
  }
  const rest = fraction(x + 1 - a, (index) => [-index * (index - a), x + 2 * index + 1 - a]);
  return upperShare((density * a) / rest);
}

/** The incomplete beta function, as shares of the whole. `y` is 1 − x, where that is known better. */
export function betaShare(a: number, b: number, x: number, y = 1 - x): Share {
  if (x <= 0) return lowerShare(0);
  if (y <= 0) return upperShare(0);
  if (x > (a + 1) / (a + b + 2)) {
    const { lower, upper } = betaShare(b, a, y, x);
    return { lower: upper, upper: lower };
  }
  const density = (b / (a + b)) * binomialDensity(a, a + b, x, y);
  const value = fraction(1, (index) => {
    const half = Math.floor(index / 2);
    const factor =
      index % 2 === 1
        ? (-(a + half) * (a + b + half) * x) / ((a + 2 * half) * (a + 2 * half + 1))
        : (half * (b - half) * x) / ((a + 2 * half - 1) * (a + 2 * half));
    return [factor, 1];
  });
  return lowerShare(density / value);
}

/** The error function and its complement. */
export function errorShare(x: number): { erf: number; erfc: number } {
  const { lower, upper } = gammaShare(0.5, x * x);
  return x < 0 ? { erf: -lower, erfc: 1 + lower } : { erf: lower, erfc: upper };
}

/** The normal distribution: how much lies below a place, and above it. */
export function normalShare(z: number): Share {
  const { lower, upper } = gammaShare(0.5, (z * z) / 2);
  return z < 0 ? { lower: upper / 2, upper: (1 + lower) / 2 } : { lower: (1 + lower) / 2, upper: upper / 2 };
}
export const normalDensity = (z: number): number => Math.exp((-z * z) / 2) / rootOfTwoPi;

/** Below which place a share of the normal distribution lies. */
export function normalPlace(share: number): number {
  if (share === 0.5) return 0;
  const isLow = share < 0.5;
  const tail = isLow ? share : 1 - share;
  const t = Math.sqrt(-2 * Math.log(tail));
  let z = t - (2.515_517 + t * (0.802_853 + t * 0.010_328)) / (1 + t * (1.432_788 + t * (0.189_269 + t * 0.001_308)));
  // The guess has three digits, and each step three times as many.
  for (let round = 0; round < 3; round++) {
    const error = (tail - normalShare(z).upper) / normalDensity(z);
    z -= error / (1 - (z * error) / 2);
  }
  return isLow ? -z : z;
}
