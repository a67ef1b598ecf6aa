import { isRealNumber } from '../../format/base/comparison.ts';
import {
  TRENDLINE_TYPE_EXP,
  TRENDLINE_TYPE_LINEAR,
  TRENDLINE_TYPE_LOG,
  TRENDLINE_TYPE_MOVING_AVG,
  TRENDLINE_TYPE_POLY,
  TRENDLINE_TYPE_POWER,
} from '../model/constants.ts';
import type { CTrendLine } from '../model/formats.ts';

/** A curve through points: its values, and how well it meets them. */
export interface TrendCurve {
  readonly valueAt: (x: number) => number;
  /** From the highest power of x down to the constant. */
  readonly coefficients: readonly number[];
  /** The constant where the curve is straight: that of a growing one is its logarithm. */
  readonly straightConstant: number;
  readonly rSquared: number | null;
}

type Numbers = readonly number[];

/** What makes a kind of curve straight, and back again. */
interface Mapping {
  readonly xVal?: (x: number) => number;
  readonly yVal?: (y: number) => number;
  readonly yValBackward?: (y: number) => number;
}
const log = (value: number): number => (value > 0 ? Math.log(value) : Number.NaN);
const mappings: Readonly<Record<number, Mapping | undefined>> = {
  [TRENDLINE_TYPE_EXP]: { yVal: log, yValBackward: Math.exp },
  [TRENDLINE_TYPE_LOG]: { xVal: log },
  [TRENDLINE_TYPE_POWER]: { xVal: log, yVal: log, yValBackward: Math.exp },
};

const sumOf = (values: Numbers): number => values.reduce((sum, value) => sum + value, 0);
const dot = (one: Numbers, other: Numbers): number => sumOf(one.map((value, index) => value * other[index]!));

/**
 * The coefficients with which columns add up to a result as nearly as possible. The columns are made perpendicular one
 * after the other: powers of x are so much alike that the usual equations would lose all digits.
 */
function leastSquares(columns: readonly Numbers[], result: Numbers): number[] | null {
  const perpendicular: number[][] = [];
  const factors: number[][] = [];
  for (const column of columns) {
    let rest = [...column];
    const own = perpendicular.map((base) => {
      const factor = dot(base, rest);
      rest = rest.map((value, index) => value - factor * base[index]!);
      return factor;
    });
    const length = Math.sqrt(dot(rest, rest));
    if (!(length > 1e-12 * Math.sqrt(dot(column, column)))) return null;
    perpendicular.push(rest.map((value) => value / length));
    factors.push([...own, length]);
  }
  const solution = perpendicular.map((base) => dot(base, result));
  for (let at = columns.length - 1; at >= 0; at--) {
    solution[at] = solution[at]! / factors[at]![at]!;
    for (let above = 0; above < at; above++) solution[above] = solution[above]! - factors[at]![above]! * solution[at]!;
  }
  return solution;
}

/** What rounding leaves of a difference of equal numbers, in parts of these. */
const nothing = 1e-12;

const choose = (count: number, taken: number): number =>
  taken === 0 ? 1 : (choose(count - 1, taken - 1) * count) / taken;

/** The coefficients of the powers of x, from those of (x - middle) / scale. */
function expand(coefficients: Numbers, middle: number, scale: number): number[] {
  const degree = coefficients.length - 1;
  return coefficients.map((_own, index) => {
    const power = degree - index;
    const parts = coefficients.slice(0, index + 1).map((value, place) => {
      const higher = degree - place;
      return (value / scale ** higher) * choose(higher, power) * (-middle) ** (higher - power);
    });
    const sum = sumOf(parts);
    return Math.abs(sum) > nothing * sumOf(parts.map(Math.abs)) ? sum : 0;
  });
}

/** How far values lie from their middle; null where all are the same but for rounding. */
function deviations(values: Numbers): Numbers | null {
  const middle = sumOf(values) / values.length;
  const found = values.map((value) => value - middle);
  return dot(found, found) > nothing ** 2 * dot(values, values) ? found : null;
}

/** The square of how the values and those of the curve go together. */
export function _dispRSquared(values: Numbers, predicted: Numbers): number | null {
  const [a, b] = [deviations(values), deviations(predicted)];
  return a && b && dot(a, b) ** 2 / (dot(a, a) * dot(b, b));
}

/** Fits a curve of the kind that a trend line names; null where the points allow none. */
export function fitTrend(xs: Numbers, ys: Numbers, line: CTrendLine): TrendCurve | null {
  const kind = line.trendlineType ?? TRENDLINE_TYPE_LINEAR;
  const { xVal = (x) => x, yVal = (y) => y, yValBackward = (y) => y }: Mapping = mappings[kind] ?? {};
  const usable = xs.flatMap((x, index) => {
    const [u, v] = [xVal(x), yVal(ys[index]!)];
    return Number.isFinite(u) && Number.isFinite(v) ? [[u, v, ys[index]!] as const] : [];
  });
  const power = kind === TRENDLINE_TYPE_POLY ? Math.max(2, Math.min(6, line.order ?? 2)) : 1;
  const hasIntercept = isRealNumber(line.intercept) && kind !== TRENDLINE_TYPE_LOG && kind !== TRENDLINE_TYPE_POWER;
  const constant = hasIntercept ? [yVal(line.intercept!)] : [];
  if (usable.length < power + (hasIntercept ? 0 : 1)) return null;
  // Around their middle: powers of days of this century hardly differ.
  const middle = hasIntercept ? 0 : sumOf(usable.map(([u]) => u)) / usable.length;
  const scale = usable.reduce((most, [u]) => Math.max(most, Math.abs(u - middle)), 0) || 1;
  const powers = Array.from({ length: power + 1 }, (_, at) => power - at).filter((at) => at > 0 || !hasIntercept);
  const columns = powers.map((at) => usable.map(([u]) => ((u - middle) / scale) ** at));
  const values = usable.map(([, v]) => v);
  const base = constant[0] ?? sumOf(values) / values.length;
  const rest = values.map((v) => v - base);
  const found = leastSquares(columns, rest);
  if (!found) return null;
  const farthest = (all: Numbers): number => all.reduce((most, v) => Math.max(most, Math.abs(v)), 0);
  const least = nothing * farthest(rest) + Number.EPSILON * 4 * farthest(values);
  const straight = found.map((value) => (Math.abs(value) > least ? value : 0));
  if (hasIntercept) straight.push(base);
  else straight.push(straight.pop()! + base);
  const at = (u: number): number =>
    yValBackward(straight.reduce((sum, coefficient) => sum * ((u - middle) / scale) + coefficient, 0));
  const valueAt = (x: number): number => at(xVal(x));
  const ofX = expand(straight, middle, scale);
  const straightConstant = ofX.at(-1)!;
  const coefficients = [...ofX.slice(0, -1), yValBackward(straightConstant)];
  const predicted = usable.map(([u]) => at(u));
  return {
    valueAt,
    coefficients,
    straightConstant,
    rSquared: _dispRSquared(
      usable.map(([, , y]) => y),
      predicted,
    ),
  };
}

/** The averages of so many neighbouring values, each at the place of the last one. */
export function _getMAline(xs: Numbers, ys: Numbers, count: number, period: number): [x: number, y: number][] {
  if (count <= period) return [];
  const values = new Map(xs.map((x, index) => [x, ys[index]!]));
  return Array.from({ length: count - period + 1 }, (_, index) => index + period).flatMap((place) => {
    const seen = Array.from({ length: period }, (_none, back) => values.get(place - back)).filter(isRealNumber);
    return seen.length ? [[place, sumOf(seen) / seen.length] as [number, number]] : [];
  });
}

const powersAsText = ['', '', '²', '³', '⁴', '⁵', '⁶'];

type Write = (value: number) => string;

/** Terms that count for something, with their signs between them. */
function termsAsText(terms: readonly (readonly [value: number, letter: string])[], write: Write): string {
  const shown = terms.filter(([value]) => value !== 0);
  const parts = shown.map(([value, letter], index) => {
    const size = write(Math.abs(value));
    const sign = value < 0 ? '-' : index ? '+' : '';
    return `${sign}${index ? ' ' : ''}${letter && size === '1' ? '' : size}${letter}`;
  });
  return parts.join(' ') || write(0);
}

/** The equation of a curve as it is written beside it. */
export function equationText(
  { coefficients, straightConstant }: TrendCurve,
  kind: number | null,
  write: Write,
): string {
  const [first = 0, last = 0] = coefficients;
  // Along days of this century, what grows began at numbers beyond all limits.
  const factor = last > 0 && last < Number.POSITIVE_INFINITY ? write(last) : `e^(${write(straightConstant)})·`;
  switch (kind) {
    case TRENDLINE_TYPE_EXP:
      return `y = ${factor}e^(${write(first)}x)`;
    case TRENDLINE_TYPE_POWER:
      return `y = ${factor}x^${write(first)}`;
    default: {
      const letters = coefficients.map((_value, index) => {
        const power = coefficients.length - 1 - index;
        return power > 0 ? `${kind === TRENDLINE_TYPE_LOG ? 'ln(x)' : 'x'}${powersAsText[power]}` : '';
      });
      return `y = ${termsAsText(
        coefficients.map((value, index) => [value, letters[index]!] as const),
        write,
      )}`;
    }
  }
}

export const isMovingAverage = ({ trendlineType }: CTrendLine): boolean => trendlineType === TRENDLINE_TYPE_MOVING_AVG;

/** A number of an equation, with five digits, but never without some of its whole part: 833793 is not 833790. */
export const roundedTerm = (value: number): number =>
  Number(value.toPrecision(Math.min(15, Math.max(5, Math.abs(value).toFixed().length))));

/** How well a curve fits, with enough digits to tell it from a perfect one. What is left beyond them is noise. */
export const roundedFit = (fit: number): number =>
  Number(fit.toPrecision(Math.min(9, Math.max(4, Math.ceil(-Math.log10(Math.abs(1 - fit)))))));
