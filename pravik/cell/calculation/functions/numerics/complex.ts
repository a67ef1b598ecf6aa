/*
 * Calculates with complex numbers and converts them from and to text such as "3+4i". Values are
 * read-only pairs, so each operation returns a new one. The unit letter is kept only by
 * readComplex; a caller has to hand it to writeComplex, or i is used. Results that do not exist,
 * such as a quotient by zero, end in fail.
 */
import { fail } from '../../values.ts';

/** A complex number. */
export interface Complex {
  readonly re: number;
  readonly im: number;
}

export const complex = (re: number, im = 0): Complex => ({ re, im });
const unit = complex(1);

export const add = (a: Complex, b: Complex): Complex => complex(a.re + b.re, a.im + b.im);
export const subtract = (a: Complex, b: Complex): Complex => complex(a.re - b.re, a.im - b.im);
export const multiply = (a: Complex, b: Complex): Complex =>
  complex(a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re);
/**
 * Multiplies by the conjugate of the divisor: (1+2i) / (3+4i) has size 25 and gives 0.44+0.08i.
 */
export function divide(a: Complex, b: Complex): Complex {
  const size = b.re * b.re + b.im * b.im;
  return size ? complex((a.re * b.re + a.im * b.im) / size, (a.im * b.re - a.re * b.im) / size) : fail('num');
}
export const sizeOf = ({ re, im }: Complex): number => Math.hypot(re, im);
/**
 * Zero has no direction and fails with 'div'; log and power test for zero first and so give their
 * own result.
 */
export const angleOf = ({ re, im }: Complex): number => (re || im ? Math.atan2(im, re) : fail('div'));
const polar = (size: number, angle: number): Complex => complex(size * Math.cos(angle), size * Math.sin(angle));

export const exp = ({ re, im }: Complex): Complex => polar(Math.exp(re), im);
export const log = (value: Complex): Complex =>
  value.re || value.im ? complex(Math.log(sizeOf(value)), angleOf(value)) : fail('num');
/** Up to this exponent, multiplying is exact where the parts are whole. */
const mostMultiplied = 64;
export const power = (value: Complex, exponent: number): Complex => {
  // Repeated multiplication keeps (1+2i)² at exactly −3+4i, where sines and cosines would leave
  // rounding errors. Other exponents, among them 0, negatives and fractions, go through size and
  // angle.
  if (Number.isInteger(exponent) && exponent > 0 && exponent <= mostMultiplied) {
    let product = value;
    for (let count = 1; count < exponent; count++) product = multiply(product, value);
    return product;
  }
  if (value.re || value.im) return polar(sizeOf(value) ** exponent, angleOf(value) * exponent);
  // Zero to a positive power is 0; to the power 0 or a negative one it fails.
  return exponent > 0 ? complex(0) : fail('num');
};
export const sin = ({ re, im }: Complex): Complex =>
  complex(Math.sin(re) * Math.cosh(im), Math.cos(re) * Math.sinh(im));
export const cos = ({ re, im }: Complex): Complex =>
  complex(Math.cos(re) * Math.cosh(im), -Math.sin(re) * Math.sinh(im));
export const sinh = ({ re, im }: Complex): Complex =>
  complex(Math.sinh(re) * Math.cos(im), Math.cosh(re) * Math.sin(im));
export const cosh = ({ re, im }: Complex): Complex =>
  complex(Math.cosh(re) * Math.cos(im), Math.sinh(re) * Math.sin(im));
export const inverse = (value: Complex): Complex => divide(unit, value);

const digits = String.raw`(?:\d+\.?\d*|\.\d+)(?:E[+-]?\d+)?`;
/**
 * The lookahead stops the real part from taking digits of the imaginary one: in "12i" neither "12"
 * nor, after backtracking, "1" may count as real.
 */
const pattern = new RegExp(`^(?:([+-]?${digits})(?![ij\\d.]))?(?:([+-]?(?:${digits})?)([ij]))?$`, 'i');

/** Reads "3+4i"; the letter is i or j. */
export function readComplex(text: string): Complex & { letter: string | null } {
  const trimmed = text.trim();
  // Both parts are optional in the pattern, so empty text would match and has to be refused first.
  const [, re, im, letter = null] = (trimmed && pattern.exec(trimmed)) || fail('num');
  const isUnit = im === '' || im === '+' || im === '-';
  // Capital letters are no units.
  if (letter && letter !== 'i' && letter !== 'j') fail('num');
  // A bare sign or nothing before the letter means one unit: "-i" gives −1. Without a letter the
  // imaginary part is 0.
  return { re: Number(re ?? 0), im: letter ? Number(isUnit ? `${im}1` : im) : 0, letter };
}

/**
 * Rounding to 15 digits turns 0.1 + 0.2 into 0.3, and Number drops the trailing zeros.
 */
const shown = (number: number): string => String(Number(number.toPrecision(15))).replace('e', 'E');

export function writeComplex({ re, im }: Complex, letter = 'i'): string {
  if (!Number.isFinite(re) || !Number.isFinite(im)) return fail('num');
  // Parts are compared after rounding, so an imaginary part that rounds to 1 is written as the
  // letter alone; 3 and −1 give "3-i".
  const [a, b] = [shown(re), shown(im)];
  if (b === '0' || b === '-0') return a === '-0' ? '0' : a;
  const part = b === '1' ? letter : b === '-1' ? `-${letter}` : `${b}${letter}`;
  if (a === '0' || a === '-0') return part;
  return a + (part.startsWith('-') ? '' : '+') + part;
}
