import { fromBase64, toBase64 } from '../../../common/base/codecs/plainBase64.ts';
import type { Keeping, KeptItem } from '../../../common/base/records/keptItems.ts';
import { g_dKoef_mm_to_twips, MMToTwips, TwipsToMM } from '../../../common/base/units.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';

// Pieces of a document travel as plain JSON. A table says what stands under which key; writer and reader follow from it.

/** How a value of the model becomes a part of JSON, and back. Whoever stands alone uses neither writer nor reader. */
export interface Codec<T> {
  /** Undefined leaves the key out. */
  write(value: T, writer: WriterToJSON | null): unknown;
  /** Undefined for what is no value: the model keeps its own. */
  read(json: unknown, reader: ReaderFromJSON | null): T | undefined;
  /** The value stands in JSON as it is. */
  readonly isPlain?: boolean;
}

/** What is true of a part of JSON that has keys. */
export type JsonObject = Readonly<Record<string, unknown>>;
export const isObject = (json: unknown): json is JsonObject =>
  typeof json === 'object' && json !== null && !Array.isArray(json);
export const objectOf = (json: unknown): JsonObject => (isObject(json) ? json : {});
export const listOf = (json: unknown): readonly unknown[] => (Array.isArray(json) ? json : []);

// Plain values

const plain = <T>(check: (json: unknown) => json is T): Codec<T> => ({
  write: (value) => value,
  read: (json) => (check(json) ? json : undefined),
  isPlain: true,
});
export const flag = plain((json): json is boolean => typeof json === 'boolean');
export const number = plain((json): json is number => Number.isFinite(json));
export const text = plain((json): json is string => typeof json === 'string');

/** A number in another unit: so many of it are one of the model's. */
export const scaled = (factor: number, isWhole = true): Codec<number> => ({
  write: (value) => (isWhole ? Math.round(value * factor) : value * factor),
  read: (json) => (Number.isFinite(json) ? Number(json) / factor : undefined),
});
/** Millimetres, to the last bit those that files give: what is kept beside a length holds while that stays the same. */
export const twips: Codec<number> = {
  write: MMToTwips,
  read: (json) => (Number.isFinite(json) ? TwipsToMM(Number(json)) : undefined),
};
/** The same for drawings, which have lengths between twips. */
export const exactTwips = scaled(g_dKoef_mm_to_twips, false);
export const emu = scaled(36_000);
/** Letters of drawings have sizes between them. */
export const halfPoints = scaled(2, false);

/** A value of an enumeration by its word. */
export function words(table: Readonly<Record<string, number>>, unknownWord?: null): Codec<number> {
  const names = new Map(Object.entries(table).map(([name, value]) => [value, name]));
  return {
    write: (value) => names.get(value) ?? unknownWord,
    read: (json) => (typeof json === 'string' && Object.hasOwn(table, json) ? table[json] : undefined),
  };
}

export const list = <T>(codec: Codec<T>): Codec<T[]> => ({
  write: (items, writer) => items.map((item) => codec.write(item, writer) ?? null),
  read: (json, reader) =>
    Array.isArray(json)
      ? json.flatMap((item) => {
          const value = codec.read(item, reader);
          return value === undefined ? [] : [value];
        })
      : undefined,
});

// Nodes

/** One key of a node. */
export interface Row<T> {
  readonly key: string;
  write(from: T, writer: WriterToJSON | null): unknown;
  read(json: unknown, into: T, reader: ReaderFromJSON | null): void;
  readonly isPlain?: boolean | undefined;
}

const isSet = (value: unknown): boolean => value !== undefined && value !== null;

/** Objects that the history knows are changed by their setters alone. */
function setField(into: object, name: string, value: unknown): void {
  const setter = (into as Record<string, unknown>)[`set${name[0]!.toUpperCase()}${name.slice(1)}`];
  if (typeof setter === 'function') setter.call(into, value);
  else Object.assign(into, { [name]: value });
}

/** The rows of a class: `row('b', 'Bold', flag)` says that "b" holds the field `Bold`. */
export const rowsOf =
  <T extends object>() =>
  <Name extends keyof T & string>(
    key: string,
    name: Name,
    codec: Codec<NonNullable<T[Name]>>,
    { writesNull = false } = {},
  ): Row<T> => ({
    key,
    isPlain: codec.isPlain,
    write(from, writer) {
      const value = from[name];
      if (isSet(value)) return codec.write(value as NonNullable<T[Name]>, writer);
      return writesNull && value === null ? null : undefined;
    },
    read(json, into, reader) {
      const value = isSet(json) ? codec.read(json, reader) : undefined;
      if (value !== undefined) setField(into, name, value);
      else if (writesNull && json === null) setField(into, name, null);
    },
  });

/** A key that is always there: null says that the model has nothing. */
export const orNull = <T>(row: Row<T>): Row<T> => ({
  ...row,
  write: (from, writer) => row.write(from, writer) ?? null,
});

export interface NodeCodec<T> extends Codec<T> {
  /** Gives an object what the node says; an absent key changes nothing. */
  fill(json: unknown, into: T, reader: ReaderFromJSON | null): T;
}

/** What a record keeps of its file that nobody here knows travels along. */
export const keptRow: Row<object> = {
  key: 'kept',
  write(from) {
    const { kept } = from as Keeping;
    return kept?.length ? kept.map(({ item, bytes }) => [item, toBase64(bytes)]) : undefined;
  },
  read(json, into) {
    const kept = listOf(json).flatMap((entry): KeptItem[] => {
      const [item, data] = listOf(entry);
      const bytes = typeof data === 'string' ? fromBase64(data) : null;
      return typeof item === 'number' && bytes ? [{ item, bytes }] : [];
    });
    if (kept.length) (into as Keeping).kept = kept;
  },
};

/** The same for objects whose nodes are written by hand. */
export function keptWith(from: object, writer: WriterToJSON | null): { readonly kept?: unknown } {
  const kept = keptRow.write(from, writer);
  return kept === undefined ? {} : { kept };
}

/** An object with the keys of its rows, in their order, and with what all nodes of the kind say. */
export function node<T extends object>(
  make: () => T,
  rows: readonly Row<NoInfer<T>>[],
  constant: Readonly<Record<string, unknown>> = {},
): NodeCodec<T> {
  const all = [...rows, keptRow];
  const codec: NodeCodec<T> = {
    write(value, writer) {
      const result: Record<string, unknown> = {};
      for (const row of all) {
        const json = row.write(value, writer);
        if (json !== undefined) result[row.key] = json;
      }
      return Object.assign(result, constant);
    },
    read: (json, reader) => (isObject(json) ? codec.fill(json, make(), reader) : undefined),
    fill(json, into, reader) {
      const given = objectOf(json);
      for (const row of all) if (Object.hasOwn(given, row.key)) row.read(given[row.key], into, reader);
      return into;
    },
  };
  return codec;
}

/** A codec that is declared further down, or that contains itself. */
export const later = <T>(codec: () => Codec<T>): Codec<T> => ({
  write: (value, writer) => codec().write(value, writer),
  read: (json, reader) => codec().read(json, reader),
});

/** A value of one of several kinds, which "type" tells. */
export const union = <T extends object>(
  kinds: Readonly<Record<string, Pick<Codec<T>, 'read'> & Pick<Codec<never>, 'write'>>>,
  kindOf: (value: T) => string | undefined,
): Codec<T> => ({
  write(value, writer) {
    const type = kindOf(value);
    const codec = type === undefined ? undefined : kinds[type];
    return codec && { ...objectOf(codec.write(value as never, writer)), type };
  },
  read(json, reader) {
    const { type } = objectOf(json);
    return typeof type === 'string' && Object.hasOwn(kinds, type) ? kinds[type]!.read(json, reader) : undefined;
  },
});

/** Words whose numbers are their places in a list. */
export const places = (names: readonly string[]): Codec<number> =>
  words(Object.fromEntries(names.map((name, place) => [name, place])));
