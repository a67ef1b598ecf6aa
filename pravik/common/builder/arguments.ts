import { type Argument, nameOfClass, refused, type Wrapper } from './wrapper.ts';

// The kinds of arguments that scripts give. One with a default takes anything: what is not of its kind counts as left out,
// and the author is told so.

type Read<T> = (value: unknown) => T | undefined;

/** Another way to take what an argument is. */
function likeArgument<T>(
  kind: Pick<Argument<T>, 'type' | 'isOptional' | 'isKind'>,
  take: (value: unknown) => T | typeof refused,
  more: { readonly isOptional?: boolean; readonly label?: string } = {},
): Argument<T> {
  const { isOptional, isKind } = kind;
  // The names of classes are known once all of them are there.
  return Object.defineProperty(Object.assign(take, { isOptional, isKind, ...more }), 'type', {
    get: () => kind.type,
  }) as Argument<T>;
}

export function argument<T>(type: string | (() => string), read: Read<T>, ...usual: [usual?: T]): Argument<T> {
  const isOptional = usual.length > 0;
  const kind = {
    get type(): string {
      return typeof type === 'string' ? type : type();
    },
    isOptional,
    isKind: (value: unknown) => read(value) !== undefined,
  };
  return likeArgument(kind, (value) => read(value) ?? (isOptional ? (usual[0] as T) : refused));
}

/** One that may be left out. Something else in its place is refused: what is removed for it would be a guess. */
export function ifGiven<T>(kind: Argument<T>): Argument<T> {
  const isLeftOut = (value: unknown): boolean => value === undefined || value === null;
  const take = (value: unknown): T | typeof refused => (isLeftOut(value) || kind.isKind(value) ? kind(value) : refused);
  return likeArgument(kind, take, { isOptional: true });
}

/** One that many methods take in the same way, by the name that script authors read. */
export const called = <T>(label: string, kind: Argument<T>): Argument<T> =>
  likeArgument(kind, (value) => kind(value), { label });

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

export const text = (...usual: [string?]): Argument<string> =>
  argument('string', (value) => (typeof value === 'string' ? value : undefined), ...(usual as [string]));
/** A text that comes into the document: amounts and years of data are numbers, and nobody wants them left out. */
export const written = (...usual: [string?]): Argument<string> =>
  argument('string | number', writtenText, ...(usual as [string]));
export const writtenText = (value: unknown): string | undefined =>
  typeof value === 'string' || isNumber(value) ? String(value) : undefined;
export const flag = (...usual: [boolean?]): Argument<boolean> =>
  argument('boolean', (value) => (typeof value === 'boolean' ? value : undefined), ...(usual as [boolean]));
export const number = (...usual: [number?]): Argument<number> =>
  argument('number', (value) => (isNumber(value) ? value : undefined), ...(usual as [number]));

/** A whole number; one beyond its bounds becomes the nearest within. */
export const whole = (
  least = Number.MIN_SAFE_INTEGER,
  most = Number.MAX_SAFE_INTEGER,
  ...usual: [number?]
): Argument<number> =>
  argument(
    'number',
    (value) => (isNumber(value) ? Math.min(Math.max(Math.trunc(value), least), most) : undefined),
    ...(usual as [number]),
  );

/** What script authors count lengths in: the name of each type, and what it says of that. */
export const units = {
  Emus: '914400 are an inch, 36000 a millimetre.',
  Twips: '1440 are an inch, 20 a point.',
  Points: '72 are an inch.',
  HalfPoints: '144 are an inch.',
  EighthsOfPoints: '576 are an inch.',
} as const;

/** A number in a unit of its own, as the model has it. */
export const length = (
  unit: keyof typeof units,
  toModel: (value: number) => number,
  ...usual: [number?]
): Argument<number> =>
  argument(unit, (value) => (isNumber(value) ? toModel(value) : undefined), ...(usual as [number]));

export const list = (...usual: [unknown[]?]): Argument<unknown[]> =>
  argument('unknown[]', (value) => (Array.isArray(value) ? value : undefined), ...(usual as [unknown[]]));

/** A plain object with options; each method reads its own, and says which there are. */
export const options = (type = 'object'): Argument<Readonly<Record<string, unknown>>> =>
  argument(
    type,
    (value) => (typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : undefined),
    {},
  );

/** The type of a text that is one of some words. */
export const typeOfWords = (words: readonly string[]): string => words.map((word) => `'${word}'`).join(' | ');

/** One of the words of a table, as what it stands for. */
export const oneOf = <T>(table: Readonly<Record<string, T>>, ...usual: [T?]): Argument<T> =>
  argument(
    typeOfWords(Object.keys(table)),
    (value) => (typeof value === 'string' && Object.hasOwn(table, value) ? table[value] : undefined),
    ...(usual as [T]),
  );

/** A wrapper of a class, or of one of several. */
export const wrapped = <T extends Wrapper>(
  Classes: readonly (abstract new (...args: never[]) => T)[],
  ...usual: [(T | null)?]
): Argument<T> =>
  argument(
    () => Classes.map(nameOfClass).join(' | '),
    (value) => (Classes.some((Class) => value instanceof Class) ? (value as T) : undefined),
    ...(usual as [T]),
  );

export const anything = (): Argument<unknown> => argument('unknown', (value) => value, undefined);
