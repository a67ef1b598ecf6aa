/*
 * Finds by repeated trial where a function takes a wanted value. inverseFromZero doubles or halves
 * its bounds until they enclose the value, then lets rootBetween look for the zero of the
 * difference. Where no change of sign or no upper bound is found, both end in a number error.
 */
import { fail } from '../../values.ts';

const precision = 2 ** -52;

/** The place between two others where a function is 0, which has different signs at these (Brent's method). */
export function rootBetween(of: (x: number) => number, first: number, second: number): number {
  let [a, b] = [first, second];
  let [fa, fb] = [of(a), of(b)];
  if (fa === 0) return a;
  if (fb === 0) return b;
  // Written as a negation so that NaN fails, too.
  if (!(fa * fb < 0)) return fail('num');
  let [c, fc] = [a, fa];
  let [step, before] = [b - a, b - a];
  for (let round = 0; round < 200; round++) {
    // The zero has to stay between b and c; if both have the same sign, c goes back to a.
    if (fb * fc > 0) {
      [c, fc] = [a, fa];
      step = b - a;
      before = step;
    }
    if (Math.abs(fc) < Math.abs(fb)) [a, b, c, fa, fb, fc] = [b, c, b, fb, fc, fb];
    const tolerance = 2 * precision * Math.abs(b) + Number.MIN_VALUE;
    const half = (c - b) / 2;
    if (Math.abs(half) <= tolerance || fb === 0) return b;
    if (Math.abs(before) >= tolerance && Math.abs(fa) > Math.abs(fb)) {
      const s = fb / fa;
      let [p, q] = [2 * half * s, 1 - s];
      if (a !== c) {
        const [t, r] = [fa / fc, fb / fc];
        p = s * (2 * half * t * (t - r) - (b - a) * (r - 1));
        q = (t - 1) * (r - 1) * (s - 1);
      }
      if (p > 0) q = -q;
      p = Math.abs(p);
      // An interpolated step counts only if it stays well inside the bounds and shrinks fast
      // enough; otherwise the interval is halved.
      const isNear = 2 * p < Math.min(3 * half * q - Math.abs(tolerance * q), Math.abs(before * q));
      [before, step] = isNear ? [step, p / q] : [half, half];
    } else [before, step] = [half, half];
    [a, fa] = [b, fb];
    b += Math.abs(step) > tolerance ? step : Math.sign(half) * tolerance;
    fb = of(b);
  }
  return b;
}

/** Where a rising function from 0 on reaches a value. */
export function inverseFromZero(of: (x: number) => number, value: number, guess: number): number {
  let high = Math.max(guess, 1);
  while (of(high) < value) {
    high *= 2;
    if (high > 1e300) return fail('num');
  }
  let low = high / 2;
  while (low > 1e-300 && of(low) > value) low /= 2;
  // If even the tiniest low lies above the value, the search starts at 0.
  return rootBetween((x) => of(x) - value, of(low) > value ? 0 : low, high);
}
