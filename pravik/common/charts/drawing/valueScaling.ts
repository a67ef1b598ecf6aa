// From the values of a chart to the numbers along an axis.

/** What the kind of the chart changes. */
export interface ScaleRule {
  /** All columns are equally high: the shares of a whole. */
  readonly isPercent?: boolean;
  readonly isRadar?: boolean;
  readonly is3D?: boolean;
}

export interface Range {
  readonly min: number;
  readonly max: number;
}

const nearRange = 1 / 6;
const widening = 0.05;
export const mostTicks = 600;
const percentTop = 100;
const fallback = [0.2, 0.4, 0.6, 0.8, 1, 1.2];
const usualPrecision = 9;

/** Rounds what sums and products of fractions leave behind the last digits. */
export function _roundValue(value: number, isStrong = false, precision = usualPrecision): number {
  if (value === 0) return 0;
  if (!Number.isFinite(value)) return 1;
  const digits = precision > 0 ? precision : usualPrecision;
  let [size, power] = [Math.abs(value), 0];
  for (; isStrong && size >= 10; power++) size /= 10;
  for (; size < 1; power--) size *= 10;
  // So large a number has no digits left to round.
  if (size * 10 ** digits > Number.MAX_SAFE_INTEGER) return value;
  const rounded = Number(`${Math.round(Number(`${size}e${digits}`))}e${power - digits}`);
  return Math.sign(value) * rounded;
}

/** The range of an axis for the range of its data. It begins at 0 unless the values lie close together far from it. */
export function _getTrueMinMax(
  yMin: number,
  yMax: number,
  isStacked: boolean,
  isScatter: boolean,
  userMax: number | null,
): Range {
  const range = yMax - yMin;
  const margin = isStacked ? 0 : widening;
  let [min, max] = [yMin, yMax];
  if (yMin >= 0 && yMax >= 0) {
    if (userMax === null && range / yMax < nearRange) {
      min = isScatter ? yMin - margin * range : yMin - range / 2;
      max = yMax + margin * range;
    } else {
      min = 0;
      max = yMax + margin * yMax;
    }
  } else if (yMin <= 0 && yMax <= 0) {
    min = yMin - margin * range;
    max = (yMin - yMax) / yMin > nearRange ? 0 : yMax + range / 2;
  } else {
    max = yMax + margin * range;
    min = yMin - margin * range;
  }
  if (min === max) {
    if (min < 0) max = 0;
    else min = 0;
  }
  return { min, max };
}

function _getArrayAxisValues(
  first: number,
  { min, max }: Range,
  step: number,
  userMax: number | null,
  { isPercent = false, isRadar = false, is3D = false }: ScaleRule,
): number[] {
  const top = Math.max(userMax ?? percentTop, isPercent ? step : 0);
  const values: number[] = [];
  for (let index = 0; index < mostTicks; index++) {
    const value = first + step * index;
    if (isPercent && value > top) break;
    values.push(value);
    if (max === 0 && min < 0 && value === 0) break;
    if (isRadar && value === max) break;
    if (is3D || userMax !== null ? value >= max : value > max) break;
  }
  return values.length ? values : fallback;
}

/** The numbers along an axis; none without a step or a range. */
export function _getArrayDataValues(
  step: number,
  range: Range,
  userMin: number | null,
  userMax: number | null,
  rule: ScaleRule = {},
): number[] | null {
  const { min, max } = range;
  if (![step, min, max].every(Number.isFinite) || step <= 0) return null;
  let first = Math.floor(min / step) * step;
  if (userMin !== null) first = userMin;
  else if (userMax !== null && userMax > min) first = userMax - Math.ceil(_roundValue((userMax - min) / step)) * step;
  else if (userMax !== null) first = userMax > 0 ? 0 : userMax === 0 ? -1 : 2 * userMax;
  return _getArrayAxisValues(first, range, step, userMax, rule);
}

/** A number as one between 1 and 10 and a power of ten. */
export function _getFirstDegree(value: number): { val: number; numPow: number } {
  const [mantissa, power] = value.toExponential().split('e');
  return { val: Number(mantissa), numPow: Number(`1e${power}`) };
}

const ladder = [1, 2, 5, 10];

/** The smallest step that is easy to count in and not below a size. */
export function niceStep(size: number): number {
  const { val, numPow } = _getFirstDegree(size);
  return _roundValue(ladder.find((step) => step >= val - 1e-9)! * numPow, true);
}

/** The next larger step. */
export function _getNextStep(step: number): number {
  const { val, numPow } = _getFirstDegree(step);
  return _roundValue((ladder.find((next) => next > val + 1e-9) ?? 20) * numPow, true);
}

const closest = [0, 0, 32, 26, 24, 22, 21, 19, 18, 17];
const closestOfMany = 16;

/** How many pixels must lie between the lines of a grid. */
export const leastSpacing = (count: number): number => closest[count - 1] ?? closestOfMany;

const leastBase = 2;

/** The numbers along a logarithmic axis: powers of its base. */
export function _getLogArray(
  yMin: number,
  yMax: number,
  base: number,
  userMin: number | null,
  userMax: number | null,
): number[] {
  if (!Number.isFinite(yMin) || !Number.isFinite(yMax)) return [1, base];
  const root = Math.max(leastBase, base);
  const low = userMin !== null && userMin > 0 ? userMin : yMin > 0 && yMin < 1 ? yMin : 1;
  const high = userMax !== null && userMax > 0 ? userMax : yMax > 0 ? yMax : root;
  const power = (value: number): number => _roundValue(Math.log(value) / Math.log(root));
  const first = Math.floor(power(Math.min(low, high)));
  const last = Math.max(first + 1, Math.ceil(power(Math.max(low, high))));
  return Array.from({ length: last - first + 1 }, (_, index) => _roundValue(root ** (first + index), true));
}
