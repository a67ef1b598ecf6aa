import { numberIn, readNumber, summandsOf, sumOf } from './formatFunctions.ts';
import { blank, readCalls, ScriptReader } from './scriptCalls.ts';

// How fields are worked out of others: by standard functions, or by a line of arithmetic. Scripts that do more are not run.

type ValuesOf = (name: string) => readonly string[];

export interface Calculation {
  /** The fields that it needs. */
  readonly names: readonly string[];
  /** The value of the field; undefined where nothing says how it is worked out. */
  readonly work: (valuesOf: ValuesOf) => string | undefined;
}

/** A text is added to others as it stands, and an empty field changes no sum. */
type Part = string | number | null;
type Term = (valuesOf: ValuesOf) => Part;

const start = /event\s*\.\s*value\s*=(?!=)/y;
const signs = { sum: /[-+]/y, product: /[*/]/y, open: /\(/y, close: /\)/y };
const conversion = /(AFMakeNumber|Number)\s*\(/y;
const field = /(?:this\s*\.\s*)?getField\s*\(\s*/y;
const fieldEnd = /\s*\)\s*\.\s*value\b/y;

const toNumber = (part: Part): number => (typeof part === 'number' ? part : numberIn(part ?? ''));
/** A zero before other digits is part of a text, as in postal codes. */
const fieldValue = (text = ''): Part => (/^0\d/.test(text) ? text : (readNumber(text) ?? (text || null)));

const add = (one: Part, other: Part): Part => {
  if (one === null || other === null) return one ?? other;
  return typeof one === 'number' && typeof other === 'number' ? one + other : `${one}${other}`;
};

const operators: Readonly<Record<string, (one: Part, other: Part) => Part>> = {
  '+': add,
  '-': (one, other) => toNumber(one) - toNumber(other),
  '*': (one, other) => toNumber(one) * toNumber(other),
  '/': (one, other) => toNumber(one) / toNumber(other),
};

/** Sums of decimals shall not end in a row of nines, and what is divided by nothing is nothing. */
const written = (part: Part): string => {
  if (typeof part !== 'number') return part ?? '';
  return Number.isFinite(part) ? String(Number(part.toPrecision(15))) : '';
};

/** Reads "event.value = ..." with numbers, texts and the values of fields; null where a script does anything else. */
function readArithmetic(script: string): Calculation | null {
  const reader = new ScriptReader(script);
  const names: string[] = [];
  const take = (pattern: RegExp): string | undefined => {
    reader.take(blank);
    return reader.take(pattern)?.[0];
  };
  const inBrackets = (): Term | null => {
    const inner = readSum();
    return inner && take(signs.close) ? inner : null;
  };
  const readPart = (): Term | null => {
    reader.take(blank);
    const plain = reader.readText() ?? reader.readNumber();
    if (plain !== null) return () => plain;
    if (take(signs.open)) return inBrackets();
    if (take(conversion)) {
      const inner = inBrackets();
      return inner && ((valuesOf) => toNumber(inner(valuesOf)));
    }
    const name = take(field) && reader.readText();
    if (!name || !take(fieldEnd)) return null;
    names.push(name);
    return (valuesOf) => fieldValue(valuesOf(name)[0]);
  };
  const readRow = (sign: RegExp, readNext: () => Term | null): Term | null => {
    let row = readNext();
    for (let found = row && take(sign); row && found; found = take(sign)) {
      const [before, next, join] = [row, readNext(), operators[found]!];
      row = next && ((valuesOf) => join(before(valuesOf), next(valuesOf)));
    }
    return row;
  };
  const readSum = (): Term | null => readRow(signs.sum, () => readRow(signs.product, readPart));
  const value = take(start) ? readSum() : null;
  reader.take(blank);
  return value && reader.isAtEnd ? { names, work: (valuesOf) => written(value(valuesOf)) } : null;
}

/** What a script says of a field's value; null where it can't be worked out here. */
export function readCalculation(script: string): Calculation | null {
  const calls = readCalls(script);
  if (!calls) return readArithmetic(script);
  const sums = calls.filter((call) => summandsOf(call).length > 0);
  return { names: sums.flatMap(summandsOf), work: (valuesOf) => sums[0] && sumOf(sums[0], valuesOf) };
}
