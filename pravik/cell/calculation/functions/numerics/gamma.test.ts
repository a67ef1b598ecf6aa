/*
 * Checks the gamma, beta, error and normal functions against known digits and closed forms, with
 * tiny tail values among them.
 */
import { expect, test } from 'vitest';
import { betaShare, errorShare, gamma, gammaShare, logGamma, normalPlace, normalShare } from './gamma.ts';

/**
 * The tolerance is relative, so a result near 1e-24 must have its digits right too; a wanted 0
 * would allow no difference.
 */
const isNear = (value: number, wanted: number): void => {
  expect(Math.abs(value - wanted), `${value} for ${wanted}`).toBeLessThanOrEqual(Math.abs(wanted) * 1e-14);
};

test('the functions have their digits, in their tails too', () => {
  isNear(gamma(0.5), Math.sqrt(Math.PI));
  isNear(gamma(-1.5), (4 / 3) * Math.sqrt(Math.PI));
  isNear(gamma(5.5), 52.342_777_784_553_52);
  isNear(logGamma(100), 359.134_205_369_575_4);
  isNear(errorShare(0.5).erf, 0.520_499_877_813_046_5);
  isNear(errorShare(5).erfc, 1.537_459_794_428_034_7e-12);
  isNear(normalShare(-10).lower, 7.619_853_024_160_527e-24);
  isNear(normalPlace(0.975), 1.959_963_984_540_054);
  isNear(normalPlace(1e-20), -9.262_340_089_798_409);
  // Closed forms: 1 − e⁻ˣ, and whole parameters.
  isNear(gammaShare(1, 0.3).lower, -Math.expm1(-0.3));
  isNear(gammaShare(3, 30).upper, Math.exp(-30) * (1 + 30 + 450));
  // The chance of at least 2 hits in 4 tries at 0.4: 1 − 0.1296 − 0.3456.
  isNear(betaShare(2, 3, 0.4).lower, 0.5248);
  isNear(betaShare(0.5, 0.5, 0.3).lower, (2 / Math.PI) * Math.asin(Math.sqrt(0.3)));
  isNear(betaShare(1, 500, 0.1).upper, 0.9 ** 500);
});
