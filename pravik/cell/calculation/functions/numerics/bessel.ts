import { gamma } from './gamma.ts';

// Bessel functions of whole order: series, integrals, and the way from one order to the next.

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

/** From here on the first and second of them follow a wave whose swing and place short series tell (after Hankel). */
const isFar = (x: number): boolean => x >= 25;
function wave(x: number, order: 0 | 1): { even: number; odd: number; angle: number } {
  const [sums, square] = [[1, 0], 4 * order * order];
  let term = 1;
  for (let index = 1; index < 60; index++) {
    const next = (term * (square - (2 * index - 1) ** 2)) / (8 * index * x);
    if (Math.abs(next) > Math.abs(term) || Math.abs(next) < 1e-18) break;
    term = next;
    sums[index % 2]! += index % 4 < 2 ? term : -term;
  }
  const swing = Math.sqrt(2 / (Math.PI * x));
  return { even: swing * sums[0]!, odd: swing * sums[1]!, angle: x - (order / 2 + 0.25) * Math.PI };
}

/** The function of an order from the first two, each of which leads to the next; `sign` says how. */
function climb(x: number, order: number, sign: number, of: (x: number, order: 0 | 1) => number): number {
  if (order === 0) return of(x, 0);
  let [before, value] = [of(x, 0), of(x, 1)];
  for (let index = 1; index < order && Number.isFinite(value); index++)
    [before, value] = [value, ((2 * index) / x) * value + sign * before];
  return value;
}

/** Down from an order that is next to nothing, where the way up loses all digits; all orders together give the scale. */
function descend(x: number, order: number): number {
  const most = Math.max(order, x);
  let [above, value, sum, found] = [0, 1, 0, 0];
  for (let index = 2 * Math.ceil((most + Math.sqrt(160 * most)) / 2) + 2; index > 0; index--) {
    [above, value] = [value, ((2 * index) / x) * value - above];
    if (Math.abs(value) > 1e100) {
      above /= value;
      sum /= value;
      found /= value;
      value = 1;
    }
    if (index - 1 === order) found = value;
    if (index % 2) sum += index === 1 ? value : 2 * value;
  }
  return found / sum;
}

const farJ = (x: number, order: 0 | 1): number => {
  const { even, odd, angle } = wave(x, order);
  return even * Math.cos(angle) - odd * Math.sin(angle);
};
export function besselJ(given: number, order: number): number {
  const x = Math.abs(given);
  const sign = given < 0 && order % 2 ? -1 : 1;
  if (isSmall(x, order)) return sign * fromSeries(x, order, -1);
  if (isFar(x) && order < x) return sign * climb(x, order, -1, farJ);
  return sign * descend(x, order);
}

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

/** Its share e^−x is taken out, so that nothing is left beyond the end. */
const lowK = (x: number, order: 0 | 1): number => {
  const end = Math.acosh(1 + 45 / x);
  return Math.exp(-x) * integral((t) => Math.exp(-2 * x * Math.sinh(t / 2) ** 2) * Math.cosh(order * t), end);
};
export const besselK = (x: number, order: number): number => climb(x, order, 1, lowK);

function lowY(x: number, order: 0 | 1): number {
  if (isFar(x)) {
    const { even, odd, angle } = wave(x, order);
    return even * Math.sin(angle) + odd * Math.cos(angle);
  }
  const waves = integral((angle) => Math.sin(x * Math.sin(angle) - order * angle), Math.PI) / Math.PI;
  const sign = order % 2 ? -1 : 1;
  let end = 1;
  while (x * Math.sinh(end) - order * end < 45) end += 0.5;
  const fall = integral((t) => (Math.exp(order * t) + sign * Math.exp(-order * t)) * Math.exp(-x * Math.sinh(t)), end);
  return waves - fall / Math.PI;
}
export const besselY = (x: number, order: number): number => climb(x, order, -1, lowY);
