import { numberIn, readNumber, resultText, summandsOf, sumOf } from './formatFunctions.ts';
import { blank, readCalls, ScriptReader } from './scriptCalls.ts';

// How fields are worked out of others: by standard functions, or by a line of arithmetic. Scripts that do more are not run.

type ValuesOf = (name: string) => readonly string[];

export interface Calculation {
  /** The fields that it needs. */
  readonly names: readonly string[];
  /** The value of the field; undefined where nothing says how it is worked out. */
  readonly work: (valuesOf: ValuesOf) => string | undefined;
}

/** Texts are joined as they stand, also a phone number; numbers are added. Null for an empty field, which changes no sum. */
type Part = { readonly text: string; readonly value?: number | null } | null;
type Term = (valuesOf: ValuesOf) => Part;

const start = /event\s*\.\s*value\s*=(?!=)/y;
const signs = { sum: /[-+]/y, product: /[*/]/y, open: /\(/y, close: /\)/y };
const conversion = /(AFMakeNumber|Number)\s*\(/y;
const field = /(?:this\s*\.\s*)?getField\s*\(\s*/y;
const fieldEnd = /\s*\)\s*\.\s*value\b/y;

const ofNumber = (value: number): Part => ({ text: resultText(value), value });
const toNumber = (part: Part): number => part?.value ?? numberIn(part?.text ?? '');
/** A zero before other digits is part of a text, as in postal codes. */
const fieldValue = (text = ''): Part => (text ? { text, value: /^0\d/.test(text) ? null : readNumber(text) } : null);

const add = (one: Part, other: Part): Part => {
  if (!one || !other) return one ?? other;
  const areNumbers = typeof one.value === 'number' && typeof other.value === 'number';
  return areNumbers ? ofNumber(one.value + other.value) : { text: one.text + other.text };
};

const operators: Readonly<Record<string, (one: Part, other: Part) => Part>> = {
  '+': add,
  '-': (one, other) => ofNumber(toNumber(one) - toNumber(other)),
  '*': (one, other) => ofNumber(toNumber(one) * toNumber(other)),
  '/': (one, other) => ofNumber(toNumber(one) / toNumber(other)),
};

/** Brackets in brackets: nobody writes more than that. */
const deepest = 50;

/** Reads "event.value = ..." with numbers, texts and the values of fields; null where a script does anything else. */
function readArithmetic(script: string): Calculation | null {
  const reader = new ScriptReader(script);
  const names: string[] = [];
  const take = (pattern: RegExp): string | undefined => {
    reader.take(blank);
    return reader.take(pattern)?.[0];
  };
  let depth = 0;
  const inBrackets = (): Term | null => {
    depth++;
    const inner = depth > deepest ? null : readSum();
    depth--;
    return inner && take(signs.close) ? inner : null;
  };
  const readPart = (): Term | null => {
    reader.take(blank);
    const text = reader.readText();
    if (text !== null) return () => ({ text });
    const number = reader.readNumber();
    if (number !== null) return () => ofNumber(number);
    if (take(signs.open)) return inBrackets();
    if (take(conversion)) {
      const inner = inBrackets();
      return inner && ((valuesOf) => ofNumber(toNumber(inner(valuesOf))));
    }
    const name = take(field) && reader.readText();
    if (!name || !take(fieldEnd)) return null;
    names.push(name);
    return (valuesOf) => fieldValue(valuesOf(name)[0]);
  };
  const readRow = (sign: RegExp, readNext: () => Term | null): Term | null => {
    const first = readNext();
    const rest: [join: (typeof operators)[string], next: Term][] = [];
    for (let found = first && take(sign); found; found = take(sign)) {
      const next = readNext();
      if (!next) return null;
      rest.push([operators[found]!, next]);
    }
    return first && ((valuesOf) => rest.reduce((row, [join, next]) => join(row, next(valuesOf)), first(valuesOf)));
  };
  const readSum = (): Term | null => readRow(signs.sum, () => readRow(signs.product, readPart));
  const value = take(start) ? readSum() : null;
  reader.take(blank);
  return value && reader.isAtEnd ? { names, work: (valuesOf) => value(valuesOf)?.text ?? '' } : null;
}

/** What a script says of a field's value; null where it can't be worked out here. */
export function readCalculation(script: string): Calculation | null {
  const calls = readCalls(script);
  if (!calls) return readArithmetic(script);
  const sums = calls.filter((call) => summandsOf(call).length > 0);
  const last = sums.at(-1);
  return { names: sums.flatMap(summandsOf), work: (valuesOf) => last && sumOf(last, valuesOf) };
}
