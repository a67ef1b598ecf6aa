import { c_oserctVAL } from '../../base/codes/binary/chartBinary.ts';
import { c_oSerConstants } from '../../base/codes/binary/documentBinary.ts';
import { closeItem, items } from '../../base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import type { BinaryPPTYLoader } from '../../shapes/binary/BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from '../../shapes/binary/CBinaryFileWriter.ts';
import type { CAxisBase } from '../model/axes.ts';
import { notAvailable } from '../model/constants.ts';
import type { CChartBase } from '../model/typedCharts.ts';

// Every list of a chart is declared once, as what its items are in the model: the same declaration reads it and writes it.

/** What is being read. */
export interface ChartInput {
  readonly reader: BinaryPPTYLoader;
  /** The chart that texts belong to. */
  readonly chart: object | null;
  /** Axes that were named by their numbers before they were read. */
  readonly links: { readonly chart: CChartBase; readonly axisId: number }[];
  readonly crossings: { readonly axis: CAxisBase; readonly axisId: number }[];
}

/** What an item holds. Null stands for one that says nothing. */
export interface ItemForm<Value> {
  read(input: ChartInput, length: number): Value | null;
  write(writer: CBinaryFileWriter, value: Value): void;
}

/** What an item is in a part of a chart, where that is more than a value of a field. */
export interface ItemField<T> {
  take(input: ChartInput, length: number, into: T): void;
  give(writer: CBinaryFileWriter, item: number, from: T): void;
}

type Setters = Record<string, (value: unknown) => void>;
const put = (into: object, name: string, value: unknown): void =>
  (into as Setters)[`set${name[0]!.toUpperCase()}${name.slice(1)}`]!(value);

export function writeItem<Value>(writer: CBinaryFileWriter, item: number, form: ItemForm<Value>, value: Value): void {
  const mark = items.open(writer, item);
  form.write(writer, value);
  closeItem(writer, mark);
}

const isSet = <T>(value: T | null | undefined): value is T => value !== null && value !== undefined;

/** A field of another name than its item. */
export const field = <T extends object, Name extends keyof T & string>(
  name: Name,
  form: ItemForm<NonNullable<T[Name]>>,
): ItemField<T> => ({
  take(input, length, into) {
    const value = form.read(input, length);
    if (value !== null) put(into, name, value);
  },
  give(writer, item, from) {
    const value = from[name];
    if (isSet(value)) writeItem(writer, item, form, value as NonNullable<T[Name]>);
  },
});

/** An item for each member of a list. */
export const each = <T extends object, Value>(
  list: (from: T) => readonly Value[],
  form: ItemForm<Value>,
  add: (into: T, value: Value) => void,
): ItemField<T> => ({
  take(input, length, into) {
    const value = form.read(input, length);
    if (value !== null) add(into, value);
  },
  give(writer, item, from) {
    for (const value of list(from)) if (isSet(value)) writeItem(writer, item, form, value);
  },
});

/** The items of a part, under the names that they have in the binary, in the order in which they are written. */
export type ItemsOf<T extends object, Names extends string> = {
  readonly [Name in Names]?: ItemField<T> | (Name extends keyof T ? ItemForm<NonNullable<T[Name]>> : never);
};

const { ReadOk, ReadUnknown } = c_oSerConstants;

export class ChartList<T extends object> implements ItemForm<T> {
  readonly create: () => T;
  private readonly fields: readonly (readonly [item: number, field: ItemField<T>])[];
  private readonly byItem: (ItemField<T> | undefined)[] = [];
  private readonly within: number;

  /** A list that fills the part of the list around it has a number of its own, by which the two know what they keep. */
  constructor(create: () => T, fields: readonly (readonly [item: number, field: ItemField<T>])[], within = 0) {
    this.within = within << 8;
    this.create = create;
    this.fields = fields;
    for (const [item, one] of fields) this.byItem[item] = one;
  }

  /** Reads one item, whose value the stream stands at; one that nobody knows is left to the caller. */
  readItem(input: ChartInput, item: number, length: number, into: T): number {
    const known = this.byItem[item];
    known?.take(input, length, into);
    return known ? ReadOk : ReadUnknown;
  }

  readInto(input: ChartInput, length: number, into: T): T {
    const { stream } = input.reader;
    const keep = (item: number, size: number): void => keepItem(into, this.within | item, stream.GetBuffer(size));
    const take = (item: number, size: number): void => {
      if (this.readItem(input, item, size, into) === ReadUnknown) keep(item, size);
    };
    items.read(stream, length, take, keep);
    return into;
  }

  read(input: ChartInput, length: number): T {
    return this.readInto(input, length, this.create());
  }

  write(writer: CBinaryFileWriter, from: T): void {
    for (const [item, one] of this.fields) one.give(writer, item, from);
    for (const { item, bytes } of keptOf(from))
      if ((item & ~255) === this.within && !this.byItem[item & 255]) items.bytes(writer, item & 255, bytes);
  }

  /** Whether a part has something that this list keeps with it. */
  hasKept(from: T): boolean {
    return keptOf(from).some(({ item }) => (item & ~255) === this.within);
  }
}

const isField = (value: object): value is ItemField<object> => 'take' in value;

/** `listOf(() => new CScaling(), T.scaling, { logBase: real, … })` */
export function listOf<T extends object, Names extends string>(
  create: () => T,
  types: Readonly<Record<Names, number>>,
  members: ItemsOf<T, NoInfer<Names>>,
  within?: number,
): ChartList<T> {
  const entries = Object.entries<ItemField<T> | ItemForm<unknown>>(members as never);
  return new ChartList<T>(
    create,
    entries.map(([name, member]) => [
      types[name as Names],
      isField(member) ? (member as ItemField<T>) : field<T, never>(name as never, member as never),
    ]),
    within,
  );
}

// Values. Most are lists with one item of their own; those that say `bare` fill their item.

type Wire = 'byte' | 'long' | 'double';

function readWire({ reader: { stream } }: ChartInput, wire: Wire): number {
  if (wire === 'byte') return stream.GetUChar();
  return wire === 'long' ? stream.GetLong() : stream.GetDoubleLE();
}
function writeWire(writer: CBinaryFileWriter, wire: Wire, value: number): void {
  if (wire === 'byte') writer.WriteByte(value);
  else if (wire === 'long') writer.WriteLong(value);
  else writer.WriteDouble2(value);
}

interface Scalar<Value> {
  readonly wire: Wire;
  decode(value: number): Value | null;
  /** Nothing for a value that has no number here. */
  encode(value: Value): number | null;
}

const number = (wire: Wire): Scalar<number> => ({ wire, decode: (value) => value, encode: (value) => value });
const onOff: Scalar<boolean> = { wire: 'byte', decode: (value) => value !== 0, encode: (value) => (value ? 1 : 0) };
const unsigned: Scalar<number> = { ...number('long'), decode: (value) => value >>> 0 };

/** One of the numbers that a table has for its words. */
const choice = (words: Readonly<Record<string, number>>, other: number | null = null): Scalar<number> => {
  const known = new Set(Object.values(words));
  const check = (value: number): number | null => (known.has(value) ? value : other);
  return { wire: 'byte', decode: check, encode: check };
};

const worth = <Value>({ wire, decode, encode }: Scalar<Value>, absent: Value | null = null): ItemForm<Value> => ({
  read(input, length) {
    let value = absent;
    items.read(input.reader.stream, length, (item) => {
      if (item === c_oserctVAL) value = decode(readWire(input, wire)) ?? value;
    });
    return value;
  },
  write(writer, value) {
    const raw = encode(value);
    if (raw !== null) items[wire](writer, c_oserctVAL, raw);
  },
});
const bare = <Value>({ wire, decode, encode }: Scalar<Value>): ItemForm<Value> => ({
  read: (input, length) => (length > 0 ? decode(readWire(input, wire)) : null),
  write(writer, value) {
    const raw = encode(value);
    if (raw !== null) writeWire(writer, wire, raw);
  },
});

export const flag = worth(onOff);
/** A flag that is on where its item says nothing. */
export const flagOrOn = worth(onOff, true);
export const whole = worth(number('long'));
export const count = worth(unsigned);
export const real = worth(number('double'));
export const oneOf = (words: Readonly<Record<string, number>>): ItemForm<number> => worth(choice(words));

export const bareFlag = bare(onOff);
export const bareLong = bare(number('long'));
export const bareCount = bare(unsigned);
export const bareDouble = bare(number('double'));
export const bareByte = bare(number('byte'));
/** A word whose number is not known stands for the other one. */
export const bareOneOf = (words: Readonly<Record<string, number>>, other?: number): ItemForm<number> =>
  bare(choice(words, other));

/** A text fills its item. */
export const letters: ItemForm<string> = {
  read: ({ reader: { stream } }, length) => stream.GetString2LE(length),
  write: (writer, value) => writer.WriteString3(value),
};
/** A text as the value of a list of its own. */
export const word: ItemForm<string> = {
  read(input, length) {
    let value: string | null = null;
    items.read(input.reader.stream, length, (item, size) => {
      if (item === c_oserctVAL) value = letters.read(input, size);
    });
    return value;
  },
  write: (writer, value) => items.text(writer, c_oserctVAL, value),
};

const numberIn = (text: string | null): number => {
  const value = Number.parseFloat(text ?? '');
  return Number.isNaN(value) ? 0 : value;
};

/** A number as a text. One that is none counts as 0. */
export const numeral: ItemForm<number> = {
  read: (input, length) => numberIn(letters.read(input, length)),
  write: (writer, value) => letters.write(writer, String(value)),
};

/** The same, and nothing for a value that is not available. */
export const numeralIfAny: ItemForm<number> = {
  read(input, length) {
    const text = letters.read(input, length);
    return text === notAvailable ? null : numberIn(text);
  },
  write: numeral.write,
};

/** Bytes that nobody here looks into. */
export const buffer: ItemForm<Uint8Array> = {
  read: ({ reader: { stream } }, length) => stream.GetBuffer(length),
  write: (writer, value) => writer.WriteBuffer(value),
};

/** A record of drawings. */
export const record = <Value>(form: {
  read(reader: BinaryPPTYLoader): Value | null;
  write(writer: CBinaryFileWriter, value: Value): void;
}): ItemForm<Value> => ({
  read({ reader }) {
    reader.stream.Skip2(1);
    return form.read(reader);
  },
  write: (writer, value) => writer.WriteRecord1(0, value, () => form.write(writer, value)),
});
