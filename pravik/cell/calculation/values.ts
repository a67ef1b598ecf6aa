import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { g_oFormatParser, hundredth } from '../../common/numbers/FormatParser.ts';
import { compareTextsExactly } from '../../common/numbers/textOrder.ts';
import type { Range } from '../base/Range.ts';
import { cErrorOrigin, type ErrorName } from '../sheet/cells/errorTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** An error as a value: it goes through every calculation that uses it. */
export class FormulaError {
  constructor(readonly text: string) {}
}
const known = new Map<string, FormulaError>();
export function errorOf(text: string): FormulaError {
  let error = known.get(text);
  if (!error) {
    error = new FormulaError(text);
    known.set(text, error);
  }
  return error;
}
export const errors = Object.fromEntries(
  Object.entries(cErrorOrigin).map(([name, text]) => [name, errorOf(text)]),
) as Record<ErrorName, FormulaError>;

/** What one cell holds; null for an empty one. */
export type Scalar = number | string | boolean | FormulaError | null;
export type Matrix = readonly (readonly Scalar[])[];

/** Cells that a formula names: their values are read when they are needed. */
export class Reference {
  constructor(
    readonly ws: Worksheet,
    readonly range: Range,
  ) {}
}
/** Cells of several ranges, or of the same range on several sheets. */
export class Union {
  constructor(readonly parts: readonly Reference[]) {}
}
/** Cells for each of several values: what functions find that are asked for many places at once. */
export class Places {
  constructor(readonly rows: readonly (readonly Value[])[]) {}
}
/** A function that a formula has made. Cells can't hold one. */
export class FunctionValue {
  constructor(readonly call: (args: readonly (Value | undefined)[]) => Value) {}
}
export type Value = Scalar | Matrix | Reference | Union | Places | FunctionValue;

export const isMatrix = (value: Value): value is Matrix => Array.isArray(value);
/** Whether a value was given as cells or as an array: there, texts and logical values count for less. */
export const isList = (value: Value | undefined): value is Matrix | Reference | Union | Places =>
  value instanceof Reference || value instanceof Union || value instanceof Places || Array.isArray(value);

/** A calculation ends here with an error as its result. */
export class Failure {
  constructor(readonly error: FormulaError) {}
}
/** A formula that cannot be worked out here keeps the value that it came with; a new one shows an error. */
export class Unsupported {
  constructor(
    readonly what: string,
    readonly error: FormulaError = errors.name,
  ) {}
}
/** Somebody works it out elsewhere, and its value comes later. */
export class Underway extends Unsupported {}
export const fail = (name: ErrorName): never => {
  throw new Failure(errors[name]);
};

const numeric = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?%?$/i;

export function toNumber(value: Scalar): number {
  if (typeof value === 'number') return value;
  if (typeof value === 'boolean') return value ? 1 : 0;
  if (value === null) return 0;
  if (value instanceof FormulaError) throw new Failure(value);
  const text = value.trim();
  // Where a comma stands within numbers, a point may be that of a date.
  const isForeign = text.includes('.') && g_oDefaultCultureInfo.NumberDecimalSeparator !== '.';
  if (isForeign || !numeric.test(text)) {
    // Dates, times, amounts of money, thousands: as people type them into cells.
    const typed = text === '' ? undefined : g_oFormatParser.parse(text)?.value;
    return typeof typed === 'number' ? typed : fail('value');
  }
  return text.endsWith('%') ? hundredth(Number(text.slice(0, -1))) : Number(text);
}

/** Fifteen digits, as cells show them. */
function digits(number: number): string {
  if (Number.isInteger(number) && Math.abs(number) < 1e15) return String(number);
  // Powers of ten have two digits at least.
  const text = String(Number(number.toPrecision(15)))
    .replace('e', 'E')
    .replace(/(?<=E[+-])\d$/, '0$&');
  const { NumberDecimalSeparator: point } = g_oDefaultCultureInfo;
  return point === '.' ? text : text.replace('.', point);
}

export function toText(value: Scalar): string {
  if (value instanceof FormulaError) throw new Failure(value);
  if (value === null) return '';
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  return typeof value === 'number' ? digits(value) : value;
}

export function toBoolean(value: Scalar): boolean {
  if (typeof value !== 'string') return toNumber(value) !== 0;
  const upper = value.toUpperCase();
  if (upper === 'TRUE' || upper === 'FALSE') return upper === 'TRUE';
  return fail('value');
}

/** Two numbers that differ by less than cells can show. */
const isNearly = (first: number, second: number): boolean =>
  first !== second && Math.abs(first - second) < Math.abs(first) * 2 ** -48;

/** What is left of a sum when its parts cancel each other out is nothing. */
export const sumOfTwo = (first: number, second: number): number => (isNearly(first, -second) ? 0 : first + second);

const rankOf = (value: Scalar): number => (typeof value === 'number' ? 0 : typeof value === 'string' ? 1 : 2);

/** A power; there is none of 0 that means a division by it. */
export function powerOf(base: number, exponent: number): number {
  if (base === 0 && exponent <= 0) return fail(exponent === 0 ? 'num' : 'div');
  return base ** exponent;
}

/** So near, numbers are compared by the fifteen digits that cells can show. */
const mostAlike = 1e-14;

/** A number as cells can show it. */
export const shownDigits = (number: number): number =>
  Number.isInteger(number) ? number : Number(number.toPrecision(15));

/** Whether nobody sees a difference between two numbers: sums leave traces behind their last digit. */
export const areAlike = (first: number, second: number): boolean =>
  first === second ||
  (Math.abs(first - second) < Math.abs(first) * mostAlike && shownDigits(first) === shownDigits(second));

/** Numbers come before texts, and texts before logical values; letters count without their case. */
export function compareValues(first: Scalar, second: Scalar): number {
  if (first instanceof FormulaError) throw new Failure(first);
  if (second instanceof FormulaError) throw new Failure(second);
  const blank = (other: Scalar): Scalar => (typeof other === 'string' ? '' : typeof other === 'boolean' ? false : 0);
  const [a, b] = [first ?? blank(second), second ?? blank(first)];
  if (rankOf(a) !== rankOf(b)) return rankOf(a) - rankOf(b);
  if (typeof a === 'string') {
    const [left, right] = [a.toLowerCase(), (b as string).toLowerCase()];
    return left === right ? 0 : compareTextsExactly(left, right) || (left < right ? -1 : 1);
  }
  const [left, right] = [Number(a), Number(b)];
  return Math.abs(left - right) < Math.abs(left) * mostAlike ? shownDigits(left) - shownDigits(right) : left - right;
}
