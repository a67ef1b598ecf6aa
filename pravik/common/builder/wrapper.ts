import { logError } from './run.ts';

// What scripts see of a document: small objects that stand for one model object each. Every method is a row of a table:
// which arguments it takes, what it does, and what it answers when an argument is none of its kind. From the rows follow
// the class, and its twin for scripts, which run apart from this page.

/** Letters. */
const longestQuote = 40;

/** An argument that is not of its kind: the method does nothing. */
export const refused = Symbol('refused');

/** The answer of a method that gives its own object, whatever it was asked. */
export const itself = Symbol('itself');

/** Takes an argument as it came, and gives it as the method wants it. */
export interface Argument<T> {
  (value: unknown): T | typeof refused;
  /** As script authors write it. */
  readonly type: string;
  readonly isOptional: boolean;
  /** What script authors read, where the method's own code has no name for it. */
  readonly label?: string;
  isKind(value: unknown): boolean;
}

type AnyArgument = Argument<unknown>;
type ValuesOf<Args extends readonly AnyArgument[]> = {
  [K in keyof Args]: Args[K] extends Argument<infer T> ? T : never;
};

export interface Method<Self, Result> {
  readonly args: readonly AnyArgument[];
  readonly call: (self: Self, ...values: never[]) => Result;
  readonly failure: unknown;
}

interface MethodOptions {
  /** The answer to a refused argument. */
  readonly refused?: unknown;
}

/** Methods of one class: `methodsFor<ApiRun>()(…)` knows what they are called on. */
export const methodFor =
  <Self>() =>
  <const Args extends readonly AnyArgument[], Result>(
    args: Args,
    call: (self: Self, ...values: ValuesOf<Args>) => Result,
    options: MethodOptions = {},
  ): Method<Self, Result> => ({ args, call: call as Method<Self, Result>['call'], failure: options.refused ?? null });

export type MethodTable = Readonly<Record<string, Method<never, unknown>>>;
export type MethodsOfTable<Table extends MethodTable> = {
  [Name in keyof Table]: Table[Name] extends Method<never, infer Result> ? (...args: unknown[]) => Result : never;
};

/** The base of all wrappers. Whoever makes one gives it its model object; it never owns that. */
export abstract class Wrapper {
  /** What kind of thing it is, in lower case. */
  GetClassType(): string {
    return descriptionOf(this)?.classType ?? '';
  }
}

interface OwnDescription {
  readonly name: string;
  readonly classType: string;
  readonly methods: MethodTable;
  /** What a script hears that calls a method which isn't there. */
  readonly missing?: string;
}
export interface WrapperDescription extends OwnDescription {
  readonly base: string | null;
}

type WrapperClass = abstract new (...args: never[]) => Wrapper;
const descriptions = new Map<WrapperClass, OwnDescription>();

/** Each call asks for them. */
const lines = new Map<WrapperClass, readonly OwnDescription[]>();

/** A class and those that it extends, as far as scripts know them. */
function lineOf(Class: WrapperClass): readonly OwnDescription[] {
  const known = lines.get(Class);
  if (known) return known;
  const line: OwnDescription[] = [];
  for (let one: object | null = Class; one; one = Object.getPrototypeOf(one) as object | null) {
    const found = descriptions.get(one as WrapperClass);
    if (found) line.push(found);
  }
  lines.set(Class, line);
  return line;
}

/** The wrappers that scripts know, each after the one that it extends. */
export const wrapperClasses = (): WrapperDescription[] =>
  [...descriptions]
    .map(([Class, own]) => {
      const line = lineOf(Class);
      return { depth: line.length, description: { ...own, base: line[1]?.name ?? null } };
    })
    .sort((one, other) => one.depth - other.depth)
    .map(({ description }) => description);

/** As scripts know it. */
export const nameOfClass = (Class: WrapperClass): string => descriptions.get(Class)?.name ?? Class.name;

export const descriptionOf = (wrapper: Wrapper): OwnDescription | null =>
  lineOf(wrapper.constructor as WrapperClass)[0] ?? null;

/** Whether scripts may call a method of a wrapper: only what a table declares. */
export const isDeclared = (wrapper: Wrapper, method: string): boolean =>
  lineOf(wrapper.constructor as WrapperClass).some(({ methods }) => Object.hasOwn(methods, method));

function nameOfGiven(value: unknown): string {
  if (value instanceof Wrapper) return descriptionOf(value)?.name ?? 'an object';
  if (typeof value === 'object' && value !== null) return Array.isArray(value) ? 'a list' : 'an object';
  return typeof value === 'string' ? `"${value.slice(0, longestQuote)}"` : String(value).slice(0, longestQuote);
}

/** Gives a class the methods of its table. Scripts know it by the name, which the build of the page leaves alone. */
export function addWrapperMethods(
  name: string,
  Class: WrapperClass,
  classType: string,
  methods: MethodTable,
  missing?: string,
): void {
  descriptions.set(Class, { name, classType, methods, ...(missing && { missing }) });
  lines.clear();
  for (const [method, { args, call, failure }] of Object.entries(methods)) {
    if (Object.hasOwn(Class.prototype, method)) throw new Error(`two methods "${method}" in ${name}`);
    Object.defineProperty(Class.prototype, method, {
      configurable: true,
      value(this: Wrapper, ...given: unknown[]): unknown {
        const values = args.map((take, index) => take(given[index]));
        const isRefused = values.includes(refused);
        for (const [index, kind] of args.entries()) {
          const value = given[index];
          if (kind.isKind(value) || (kind.isOptional && (value === undefined || value === null))) continue;
          const result = isRefused ? 'nothing is done' : 'it counts as left out';
          logError(`${method}: argument ${index + 1} needs to be ${kind.type}, not ${nameOfGiven(value)}; ${result}`);
        }
        if (isRefused) return failure === itself ? this : failure;
        return call(this as never, ...(values as never[]));
      },
    });
  }
}
