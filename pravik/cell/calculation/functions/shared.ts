import { currentCulture } from '../../../common/numbers/culture.ts';
import { g_oFormatParser } from '../../../common/numbers/FormatParser.ts';
import { readEntry } from '../../../common/textImport/readEntry.ts';
import type { Evaluator } from '../Evaluator.ts';
import { type ScalarFunction, scalars } from '../functionTable.ts';
import { evenWidth, flatOf, writtenNumber } from '../valueIndex.ts';
import {
  areAlike,
  compareValues,
  errors,
  Failure,
  FormulaError,
  FunctionValue,
  fail,
  isMatrix,
  Places,
  Reference,
  type Scalar,
  toNumber,
  toText,
  Union,
  type Value,
} from '../values.ts';
import { sumOf } from './Sum.ts';

export { sumOf };

/** Whether one of many values counts as a number. Empty cells count as 0 in what a formula has made of them. */
export const isNumeral = (value: Scalar): value is number | null => value === null || typeof value === 'number';

/** Where cells are gone, or never were, there is nothing to look through or to count: their error is the result. */
export function refuseLost(...lists: readonly (Value | undefined)[]): void {
  for (const list of lists) if (list instanceof FormulaError) throw new Failure(list);
}

/** The numbers among some values: texts and logical values count only where they are given themselves. */
export function numbersOf(evaluator: Evaluator, given: readonly (Value | undefined)[]): number[] {
  const numbers: number[] = [];
  for (const value of given) {
    if (value === undefined) continue;
    const add = (one: Scalar): void => {
      if (one instanceof FormulaError) throw new Failure(one);
      if (typeof one === 'number') numbers.push(one);
    };
    if (value instanceof Reference) evaluator.eachNumber(value, add);
    else if (value instanceof Union) for (const part of value.parts) evaluator.eachNumber(part, add);
    else if (value instanceof Places) for (const row of evaluator.matrix(value)) row.forEach(add);
    else if (isMatrix(value)) {
      for (const row of value) for (const one of row) add(one ?? 0);
      const { below, times } = evaluator.tailOf(value);
      for (const one of below.filter(isNumeral)) {
        evaluator.takeRoom(times, 1);
        for (let count = 0; count < times; count++) numbers.push(one ?? 0);
      }
    } else if (value instanceof FunctionValue) fail('value');
    else if (value !== null) numbers.push(toNumber(value));
  }
  return numbers;
}

/** A function of numbers alone. Those that are left out are undefined. */
export const numeric = (least: number, most: number, run: (...numbers: number[]) => Scalar): ScalarFunction =>
  scalars(least, most, (...given) => run(...given.map(toNumber)));

/** Some functions of numbers take logical values for none, also in cells. */
export const withoutLogicals = (entry: ScalarFunction): ScalarFunction => ({
  ...entry,
  scalars: (given) => (given.some((value) => typeof value === 'boolean') ? fail('value') : entry.scalars(given)),
});

/** The largest number; a list may have more of them than a call has arguments. */
export const largest = (numbers: readonly number[]): number =>
  numbers.reduce((most, number) => Math.max(most, number), Number.NEGATIVE_INFINITY);
export const smallest = (numbers: readonly number[]): number =>
  numbers.reduce((least, number) => Math.min(least, number), Number.POSITIVE_INFINITY);
export const meanOf = (numbers: readonly number[]): number =>
  numbers.length ? sumOf(numbers) / numbers.length : fail('div');

/** The last number whose factorial can be told. */
export const largestFactorial = 170;

/** In how many ways some of all things can be chosen. */
export function combinations(all: number, chosen: number): number {
  const count = Math.min(chosen, all - chosen);
  if (!(count >= 0)) return fail('num');
  let product = 1;
  for (let index = 1; index <= count && product < Number.POSITIVE_INFINITY; index++)
    product = (product * (all - count + index)) / index;
  return Math.round(product);
}

type Size = ReturnType<Evaluator['sizeOf']>;
/** The numbers at the same places of two lists, which have as many values. */
export function pairsOf(evaluator: Evaluator, first: Value | undefined, second: Value | undefined): [number, number][] {
  const [one, other] = [first, second].map((value) => evaluator.sizeOf(value)) as [Size, Size];
  if (one.height * one.width !== other.height * other.width) return fail('na');
  const [a, b] = [listOf(evaluator, first), listOf(evaluator, second)];
  return a.flatMap((x, place): [number, number][] => {
    const y = b[place];
    if (x instanceof FormulaError) throw new Failure(x);
    if (y instanceof FormulaError) throw new Failure(y);
    return typeof x === 'number' && typeof y === 'number' ? [[x, y]] : [];
  });
}

export const listOf = (evaluator: Evaluator, value: Value | undefined): readonly Scalar[] =>
  flatOf(evaluator.matrix(value));

/** The values of several lists of one shape, place by place. Without their empty ends they may differ in length. */
export function alignedOf(
  evaluator: Evaluator,
  given: readonly (Value | undefined)[],
): readonly (readonly Scalar[])[] | null {
  const sizes = given.map((value) => evaluator.sizeOf(value));
  const isSame = sizes.every(({ height, width }) => height === sizes[0]!.height && width === sizes[0]!.width);
  if (!isSame) return null;
  const grids = given.map((value) => evaluator.matrix(value));
  const length = Math.max(...grids.map((rows) => rows.length));
  const width = Math.max(...grids.map((rows) => rows[0]?.length ?? 0));
  return grids.map((rows) =>
    rows.length === length && evenWidth(rows) === width
      ? flatOf(rows)
      : Array.from({ length: length * width }, (_, at) => rows[Math.floor(at / width)]?.[at % width] ?? null),
  );
}

const special = /[.*+?^${}()|[\]\\]/g;

/** Some signs are two letters to the browser. */
const hasPairs = /[\ud800-\udbff]/;
export const countSigns = (text: string): number => (hasPairs.test(text) ? Array.from(text).length : text.length);
/** A part of a text, whose places count whole signs. */
export const signsOf = (text: string, start: number, end?: number): string =>
  hasPairs.test(text) ? Array.from(text).slice(start, end).join('') : text.slice(start, end);

/**
 * A text with "*" and "?" for any letters; "~" before a sign means this itself. What stands between two "*" is
 * taken where it comes first and never looked for again: otherwise each "*" would multiply the time.
 */
export function wildcard(text: string, isWhole = true): RegExp {
  const parts = [''];
  for (const [sign, escaped] of text.matchAll(/~([\s\S])|[\s\S]/g))
    if (sign === '*') parts.push('');
    else parts[parts.length - 1] += sign === '?' ? '[\\s\\S]' : (escaped ?? sign).replace(special, '\\$&');
  const [start, ...others] = parts;
  const end = isWhole ? others.pop() : undefined;
  const between = others.filter(Boolean).map((part, index) => `(?=([\\s\\S]*?${part}))\\${index + 1}`);
  const rest = end === undefined ? '' : `[\\s\\S]*${end}`;
  const source = `${start}${between.join('')}${rest}`;
  return new RegExp(isWhole ? `^${source}$` : source, 'iu');
}

const comparing = /^(<=|>=|<>|<|>|=)?([\s\S]*)$/;
const isOrder = (sign: string): boolean => /^[<>]=?$/.test(sign);

interface TypedNumber {
  readonly number: number;
  /** Only people of another country write it so. Here it may as well be a code, such as chapter 1.10. */
  readonly isForeign: boolean;
}
/** Columns of formulas ask for the same few things, and to read what somebody typed takes long. */
const readings = new Map<string, TypedNumber | null>();
const mostReadings = 5000;
/**
 * The number, date or amount that a text is as people type it; null for other texts. Whoever wrote the formula may have done so in
 * another country: 8,1% is a number where people write 8.1%, too.
 */
export function numberTyped(text: string): TypedNumber | null {
  if (!/\p{Nd}/u.test(text)) return null;
  const key = `${currentCulture()} ${text}`;
  let typed = readings.get(key);
  if (typed === undefined) {
    const own = g_oFormatParser.parse(text);
    const number = (own ?? readEntry(text, 'number'))?.value;
    typed = typeof number === 'number' ? { number, isForeign: !own } : null;
    if (readings.size >= mostReadings) readings.clear();
    readings.set(key, typed);
  }
  return typed;
}

const isNumberLike = (value: Scalar, number: number): boolean => typeof value === 'number' && areAlike(value, number);

/** What a written condition asks of a cell. Its text may mean a number. */
function comparison(sign: string, rest: string, number: number | null): (value: Scalar) => boolean {
  const isNumber = number !== null;
  const upper = rest.toUpperCase();
  const wanted: Scalar = isNumber ? number : upper === 'TRUE' || upper === 'FALSE' ? upper === 'TRUE' : rest;
  if (!isOrder(sign)) {
    const isPlain = typeof wanted === 'string' && !/[*?~]/.test(wanted);
    const pattern = typeof wanted === 'string' && !isPlain ? wildcard(wanted) : null;
    const letters = isPlain ? wanted.toLowerCase() : '';
    const isSame = (value: Scalar): boolean => {
      if (value instanceof FormulaError) return value.text === wanted;
      if (wanted === '') return value === null || (value === '' && sign === '');
      if (isPlain) return typeof value === 'string' && value.toLowerCase() === letters;
      return pattern
        ? typeof value === 'string' && pattern.test(value)
        : value === wanted ||
            (isNumber && (isNumberLike(value, number) || value === rest || writtenNumber(value) === wanted));
    };
    return sign === '<>' ? (value) => !isSame(value) : isSame;
  }
  return (value) => {
    if (value === null || value instanceof FormulaError || typeof value !== typeof wanted) return false;
    // Nothing is no more and no less than nothing.
    if (value === '' && wanted === '') return false;
    const order = compareValues(value, wanted);
    if (sign === '<') return order < 0;
    if (sign === '>') return order > 0;
    return sign === '<=' ? order <= 0 : order >= 0;
  };
}

/** What COUNTIF and its like ask of a cell: a value, or a comparison with one. Numbers count as texts, too. */
export function criterion(given: Scalar): (value: Scalar) => boolean {
  // Other errors may be looked for. This one stands in place of the values that are meant.
  if (given === errors.spill) throw new Failure(given);
  if (given instanceof FormulaError || typeof given === 'boolean') return (value) => value === given;
  if (typeof given !== 'string') {
    const [number, text] = [given ?? 0, toText(given ?? 0)];
    return (value) => isNumberLike(value, number) || value === text || writtenNumber(value) === number;
  }
  const [, sign = '', rest = ''] = comparing.exec(given)!;
  const typed = numberTyped(rest);
  const ofNumbers = comparison(sign, rest, typed?.number ?? null);
  if (!typed?.isForeign) return ofNumbers;
  const ofTexts = comparison(sign, rest, null);
  // Codes come before and behind each other. The heading of a column of numbers does not.
  const isMeant = (value: Scalar): boolean => !isOrder(sign) || /^\d/.test(String(value));
  return (value) => (typeof value === 'number' ? ofNumbers(value) : isMeant(value) && ofTexts(value));
}
