import type { Evaluator } from './Evaluator.ts';
import type { Node } from './parse.ts';
import type { Scalar, Value } from './values.ts';

interface Counts {
  /** How many arguments the function takes. */
  readonly least: number;
  readonly most: number;
  /** What people call it, by their language. */
  readonly localNames?: ReadonlyMap<string, string>;
}
/** A function of single values; it works on many of them where a formula has many. */
export interface ScalarFunction extends Counts {
  readonly scalars: (values: Scalar[]) => Scalar;
  readonly isArray?: false;
}
/** A function that sees which cells it was given. */
export interface ValuesFunction extends Counts {
  readonly values: (evaluator: Evaluator, values: (Value | undefined)[]) => Value;
  /** The calculations in its arguments work on all values. */
  readonly isArray?: boolean;
  /** The result may have several values, which fill as many cells. */
  readonly givesMany?: boolean;
  /** Whether the argument of this place means one value: given many, the function answers for each. */
  readonly takesOne?: (place: number) => boolean;
  /** The result is the place of some cells. */
  readonly givesCells?: boolean;
}
/** A function that works out only the arguments that it needs. */
export interface LazyFunction extends Counts {
  readonly lazy: (evaluator: Evaluator, args: readonly (Node | null)[]) => Value;
  /** Given many values, it answers for each. */
  readonly isForEach?: boolean;
}
export type FunctionEntry = ScalarFunction | ValuesFunction | LazyFunction;

const functions = new Map<string, FunctionEntry>();

export const functionOf = (name: string): FunctionEntry | undefined => functions.get(name);
export const functionNames = (): string[] => [...functions.keys()];

/** The names of functions, by a language and what they are called there. */
const fullNames = new Map<string, string>();
const keyOf = (language: string, name: string): string => `${language} ${name.toUpperCase()}`;

export function addFunctions(entries: Readonly<Record<string, FunctionEntry>>): void {
  for (const [name, entry] of Object.entries(entries)) {
    functions.set(name, entry);
    for (const [language, local] of entry.localNames ?? []) fullNames.set(keyOf(language, local), name);
  }
}

export function removeFunctions(names: readonly string[]): void {
  for (const name of names) functions.delete(name);
  for (const [key, name] of fullNames) if (!functions.has(name)) fullNames.delete(key);
}

/** A function as people of a language call it, and the one that they call so. */
export const localNameOf = (name: string, language: string): string =>
  functions.get(name.toUpperCase())?.localNames?.get(language) ?? name;
export const fullNameOf = (name: string, language: string): string => fullNames.get(keyOf(language, name)) ?? name;

export const scalars = (least: number, most: number, run: (...values: Scalar[]) => Scalar): ScalarFunction => ({
  least,
  most,
  scalars: (values) => run(...values),
});
export const values = (
  least: number,
  most: number,
  run: (evaluator: Evaluator, ...values: (Value | undefined)[]) => Value,
  isArray = false,
): ValuesFunction => ({ least, most, isArray, values: (evaluator, given) => run(evaluator, ...given) });
/** A function of lists that belong together: also formulas of one cell that call it work out its arguments for all values. */
export const lists = (least: number, most: number, run: Parameters<typeof values>[2]): ValuesFunction =>
  values(least, most, run, true);
/** A function that takes one value in some places, and whole lists in others. */
export const each = (takesOne: (place: number) => boolean, entry: ValuesFunction): ValuesFunction => ({
  ...entry,
  takesOne,
});
/** The same for a function that finds cells. */
export const eachPlace = (takesOne: (place: number) => boolean, entry: ValuesFunction): ValuesFunction => ({
  ...each(takesOne, entry),
  givesCells: true,
});
export const lazy = (least: number, most: number, run: LazyFunction['lazy']): LazyFunction => ({
  least,
  most,
  lazy: run,
});
export const many = 255;
