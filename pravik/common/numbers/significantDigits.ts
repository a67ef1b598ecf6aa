import { gc_nMaxDigCount, gc_nMaxMantissa, SignType } from './constants.ts';

// Numbers as people see them: a double holds some 17 digits, of which the first 15 are meant.

export interface NumberParts {
  mantissa: number;
  exponent: number;
  sign: SignType;
}

export function getNumberParts(x: number): NumberParts {
  const value = Number.isFinite(x) ? Math.abs(x) : 0;
  if (value === 0) return { mantissa: 0, exponent: -gc_nMaxDigCount, sign: SignType.Null };
  const sign = x > 0 ? SignType.Positive : SignType.Negative;
  let exponent = Math.floor(Math.log(value) * Math.LOG10E) - gc_nMaxDigCount + 1;
  // The smallest numbers need a power of ten beyond what a double holds, so it is applied in two steps.
  const step = exponent < -300 ? exponent + 300 : 0;
  let mantissa = Math.round(value / 10 ** (exponent - step) / 10 ** step);
  if (mantissa >= gc_nMaxMantissa) {
    exponent++;
    mantissa /= 10;
  }
  return { mantissa, exponent, sign };
}

/** Negative, 0 or positive, as the first 15 digits of the numbers compare. */
export function compareNumbers(a: number, b: number): number {
  if (a === b) return 0;
  const first = getNumberParts(a);
  const second = getNumberParts(b);
  if (first.sign !== second.sign) return first.sign - second.sign;
  const difference =
    first.exponent === second.exponent ? first.mantissa - second.mantissa : first.exponent - second.exponent;
  return first.sign === SignType.Negative ? -difference : difference;
}

export interface DecimalDigits {
  /** The significant digits without the zeros behind them; "" for zero. */
  digits: string;
  /** The power of ten of the first digit. */
  exponent: number;
}

/** The first 15 digits of a number that is not negative. */
export function decimalDigits(value: number): DecimalDigits {
  if (value === 0) return { digits: '', exponent: 0 };
  const text = value.toExponential(gc_nMaxDigCount - 1);
  const mark = text.indexOf('e');
  let end = mark;
  while (text.charCodeAt(end - 1) === 48) end--;
  return { digits: text[0] + text.slice(2, end), exponent: Number(text.slice(mark + 1)) };
}

const powersOfTen = Array.from({ length: 23 }, (_, power) => Number(`1e${power}`));

/** The digits of value × 10^power, rounded (halves up) to a whole number; "" for zero. The value is not negative. */
export function scaledDigits(value: number, power: number): string {
  if (power >= -22 && power <= 22) {
    const scaled = power < 0 ? value / powersOfTen[-power]! : value * powersOfTen[power]!;
    if (scaled < 1e13) {
      const whole = Math.floor(scaled);
      const rest = scaled - whole;
      // Near a half, the digits beyond the fifteenth must not decide.
      if (Math.abs(rest - 0.5) > scaled * 1e-14) {
        const rounded = rest > 0.5 ? whole + 1 : whole;
        return rounded === 0 ? '' : String(rounded);
      }
    }
  }
  const { digits, exponent } = decimalDigits(value);
  const length = exponent + 1 + power;
  if (digits === '' || length < 0) return '';
  if (digits.length <= length) return digits + '0'.repeat(length - digits.length);
  const kept = length === 0 ? 0 : Number(digits.slice(0, length));
  const rounded = digits.charCodeAt(length) >= 53 ? kept + 1 : kept;
  return rounded === 0 ? '' : String(rounded);
}
