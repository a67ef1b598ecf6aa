import { gamma } from './gamma.ts';

// Bessel functions of whole order, as integrals over one turn, which the rule of trapezoids gives to the last digits:
// what it integrates repeats.

const trapezoids = (of: (angle: number) => number, steps: number): number => {
  let sum = (of(0) + of(Math.PI)) / 2;
  for (let step = 1; step < steps; step++) sum += of((step * Math.PI) / steps);
  return sum / steps;
};
const stepsFor = (x: number, order: number): number => Math.ceil(Math.abs(x) + order) + 40;

/** For small values the first terms of the series say more. */
function fromSeries(x: number, order: number, sign: number): number {
  const half = x / 2;
  let term = half ** order / gamma(order + 1);
  let sum = term;
  for (let index = 1; Math.abs(term) > Math.abs(sum) * 1e-17 && index < 500; index++) {
    term *= (sign * half * half) / (index * (index + order));
    sum += term;
  }
  return sum;
}
const isSmall = (x: number, order: number): boolean => x * x < 4 * (order + 1) || Math.abs(x) < 2;

export const besselJ = (x: number, order: number): number =>
  isSmall(x, order)
    ? fromSeries(x, order, -1)
    : trapezoids((angle) => Math.cos(order * angle - x * Math.sin(angle)), stepsFor(x, order));

export const besselI = (x: number, order: number): number => fromSeries(x, order, 1);

/** An integral from 0 on of what soon becomes nothing (after Takahasi and Mori). */
function integral(of: (t: number) => number, end: number): number {
  const step = 1 / 64;
  let sum = 0;
  for (let index = -420; index <= 420; index++) {
    const u = index * step;
    const inner = (Math.PI / 2) * Math.sinh(u);
    const place = (end / 2) * (1 + Math.tanh(inner));
    const weight = ((end / 2) * (Math.PI / 2) * Math.cosh(u)) / Math.cosh(inner) ** 2;
    if (weight > 0 && place > 0 && place < end) sum += of(place) * weight;
  }
  return sum * step;
}

/** Beyond it e^(−x cosh t) cosh(nt) has no more digits. */
const endOf = (x: number, order: number): number => {
  let end = 1;
  while (x * Math.cosh(end) - order * end < 45) end += 0.5;
  return end;
};

export const besselK = (x: number, order: number): number =>
  integral((t) => Math.exp(-x * Math.cosh(t)) * Math.cosh(order * t), endOf(x, order));

export function besselY(x: number, order: number): number {
  const waves = integral((angle) => Math.sin(x * Math.sin(angle) - order * angle), Math.PI) / Math.PI;
  const sign = order % 2 ? -1 : 1;
  let end = 1;
  while (x * Math.sinh(end) - order * end < 45) end += 0.5;
  const fall = integral((t) => (Math.exp(order * t) + sign * Math.exp(-order * t)) * Math.exp(-x * Math.sinh(t)), end);
  return waves - fall / Math.PI;
}
