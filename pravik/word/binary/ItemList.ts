import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, type Framing } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { g_dKoef_mm_to_twips, g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { DocReadResult } from './DocReadResult.ts';
import type { DocSaveParams } from './DocSaveParams.ts';

// Every list of items is declared once, as the fields of the record that it fills: the same declaration reads the binary
// of a document and writes it.

export interface ItemInput {
  readonly stream: FT_Stream2;
  readonly result: DocReadResult;
  /** Reads the formatting of text in a drawing, at the position of the stream. */
  readonly readDrawnText?: () => CTextPr;
}

export interface ItemOutput {
  readonly memory: CMemory;
  readonly params: DocSaveParams;
  /** In drawings, the text of equations is formatted like the text around them. */
  readonly writeDrawnText?: (formatting: CTextPr) => void;
}

/** What one or more items of a list are in a record. */
export interface ItemField<T> {
  readonly items: readonly number[];
  read(input: ItemInput, into: T, item: number, length: number): void;
  write(out: ItemOutput, framing: Framing, from: T): void;
}

/** What else a list says of its items. */
interface ItemListOptions {
  /** Items that other code reads and writes: all, where another list reads the same record. Other unknown ones are kept. */
  readonly elsewhere?: readonly number[] | 'all';
  /** The item in which this list stands, where the record that it fills is that of the list around it. */
  readonly within?: number;
}

export class ItemList<T extends object> {
  readonly framing: Framing;
  private readonly fields: readonly ItemField<T>[];
  private readonly byItem: (ItemField<T> | undefined)[] = [];
  private readonly elsewhere: readonly number[] | 'all';
  private readonly within: number;

  constructor(framing: Framing, fields: readonly ItemField<T>[], { elsewhere = [], within }: ItemListOptions = {}) {
    this.framing = framing;
    this.fields = fields;
    this.elsewhere = elsewhere;
    // The first item has no number of its own above the lowest byte: it takes the one behind the last.
    this.within = within === undefined ? 0 : (within || 256) << 8;
    for (const field of fields) for (const item of field.items) this.byItem[item] = field;
  }

  read(input: ItemInput, length: number, into: T): T {
    const { stream } = input;
    const { elsewhere, within } = this;
    const keep = (item: number, size: number): void => {
      if (elsewhere !== 'all' && !elsewhere.includes(item))
        keepItem(into, within | item, stream.data.slice(stream.cur, stream.cur + size));
    };
    const take = (item: number, size: number): void => {
      const field = this.byItem[item];
      if (field) field.read(input, into, item, size);
      else keep(item, size);
    };
    this.framing.read(stream, length, take, keep);
    return into;
  }

  write(out: ItemOutput, from: T): void {
    for (const field of this.fields) field.write(out, this.framing, from);
    const { elsewhere, within } = this;
    if (elsewhere === 'all') return;
    for (const { item, bytes } of keptOf(from)) {
      const number = item & 255;
      if ((item & ~255) === within && !this.byItem[number] && !elsewhere.includes(number))
        this.framing.bytes(out.memory, number, bytes);
    }
  }
}

export function within({ memory }: ItemOutput, framing: Framing, item: number, write: () => void): void {
  const opened = framing.open(memory, item);
  write();
  closeItem(memory, opened);
}

/** An item that says nothing when it is empty is left out. */
export function withinUnlessEmpty(out: ItemOutput, framing: Framing, item: number, write: () => void): void {
  const { memory } = out;
  const start = memory.pos;
  const opened = framing.open(memory, item);
  write();
  if (memory.pos === opened) memory.pos = start;
  else closeItem(memory, opened);
}

/** The fields of a record that hold such a value. */
type NamesOf<T, Value> = { [K in keyof T]-?: [NonNullable<T[K]>] extends [Value] ? K : never }[keyof T];

type Wire = 'byte' | 'long' | 'double' | 'text';

/** A value that travels as a number or a text. What `write` gives as undefined is left out. */
interface Conversion<Value> {
  readonly wire: Wire;
  read(value: never, input: ItemInput): Value | undefined;
  write(value: Value, out: ItemOutput): number | string | undefined;
}

function readWire({ stream }: ItemInput, wire: Wire, length: number): number | string {
  if (wire === 'byte') return stream.GetUChar();
  if (wire === 'long') return stream.GetLong();
  return wire === 'double' ? stream.GetDoubleLE() : stream.GetString2LE(length);
}

/** A field that is read and written with a conversion of its own. */
export const converted =
  <Value>(conversion: Conversion<Value>) =>
  <T>(item: number, name: NamesOf<T, Value>): ItemField<T> => ({
    items: [item],
    read(input, into, _item, length) {
      const value = conversion.read(readWire(input, conversion.wire, length) as never, input);
      if (value !== undefined) into[name] = value as T[NamesOf<T, Value>];
    },
    write(out, framing, from) {
      const value = from[name] as Value | null | undefined;
      const raw = value === undefined || value === null ? undefined : conversion.write(value, out);
      if (raw === undefined) return;
      if (conversion.wire === 'text') framing.text(out.memory, item, raw as string);
      else framing[conversion.wire](out.memory, item, raw as number);
    },
  });

const same = <Value extends number | string>(wire: Wire): Conversion<Value> => ({
  wire,
  read: (value) => value,
  write: (value) => value,
});

export const flag = converted<boolean>({ wire: 'byte', read: (value) => value !== 0, write: Number });
/** A switch that is off where nothing is said of it. */
export const onlyOn = converted<boolean>({
  wire: 'byte',
  read: (value) => value !== 0,
  write: (isOn) => (isOn ? 1 : undefined),
});
export const byte = converted<number>(same('byte'));
export const long = converted<number>(same('long'));
const mostColumns = 1000;
/** A number of columns. That of damaged data could ask for more than there is memory. */
export const columnCount = converted<number>({
  wire: 'long',
  read: (value: number) => Math.min(Math.max(value, 0), mostColumns),
  write: (value) => value,
});
export const double = converted<number>(same('double'));
export const text = converted<string>(same('text'));
/** An empty text says nothing. */
export const given = converted<string>({
  wire: 'text',
  read: (value: string) => value,
  write: (value) => value || undefined,
});

const scaled = (factor: number): Conversion<number> => ({
  wire: 'long',
  read: (value: number) => value * factor,
  write: (value) => Math.round(value / factor),
});
const halfPoint = 25.4 / 144;
/** Millimetres in the model. */
export const twips = converted<number>({
  wire: 'long',
  read: (value: number) => value * g_dKoef_twips_to_mm,
  write: (value) => Math.round(value * g_dKoef_mm_to_twips),
});
export const emu = converted<number>(scaled(1 / 36_000));
export const halfPointsAsMm = converted<number>(scaled(halfPoint));
/** Points in the model. */
export const halfPoints = converted<number>(scaled(0.5));

/**
 * A code of files for which the model has fewer values. The file's own goes back for as long as the record holds what it
 * stood for.
 */
export const fewer =
  <Value>(toModel: (code: number) => Value, toFile: (value: Value) => number) =>
  <T extends object>(wire: 'byte' | 'long', item: number, name: NamesOf<T, Value>): ItemField<T> => ({
    items: [item],
    read({ stream }, into, _item, length) {
      const bytes = stream.data.slice(stream.cur, stream.cur + length);
      const code = wire === 'byte' ? stream.GetUChar() : stream.GetLong();
      const value = toModel(code);
      into[name] = value as T[NamesOf<T, Value>];
      if (toFile(value) !== code) keepItem(into, item, bytes);
    },
    write({ memory }, framing, from) {
      const value = from[name] as Value | null | undefined;
      if (value === undefined || value === null) return;
      const bytes = keptOf(from).find((kept) => kept.item === item)?.bytes;
      const code = bytes && (wire === 'byte' ? bytes[0]! : new DataView(bytes.buffer).getInt32(0, true));
      framing[wire](memory, item, code !== undefined && toModel(code) === value ? code : toFile(value));
    },
  });

/** An older form of a value, which is no longer written. */
export const readOnly = <T>(field: ItemField<T>): ItemField<T> => ({ ...field, write() {} });

/** A record with a list of its own. */
export const inner = <T, Value extends object>(
  item: number,
  name: NamesOf<T, Value>,
  list: ItemList<Value> | (() => ItemList<Value>),
  create: () => Value,
): ItemField<T> => ({
  items: [item],
  read(input, into, _item, length) {
    const resolved = typeof list === 'function' ? list() : list;
    into[name] = resolved.read(input, length, create()) as T[NamesOf<T, Value>];
  },
  write(out, framing, from) {
    const value = from[name] as Value | null | undefined;
    if (!value) return;
    const start = out.memory.pos;
    const mark = framing.open(out.memory, item);
    (typeof list === 'function' ? list() : list).write(out, value);
    if (out.memory.pos === mark) out.memory.pos = start;
    else closeItem(out.memory, mark);
  },
});

/** A record that says something by being there, however little it holds. */
export const whole = <T, Value extends object>(
  item: number,
  name: NamesOf<T, Value>,
  list: ItemList<Value>,
  create: () => Value,
): ItemField<T> => ({
  ...inner<T, Value>(item, name, list, create),
  write(out, framing, from) {
    const value = from[name] as Value | null | undefined;
    if (!value) return;
    const mark = framing.open(out.memory, item);
    list.write(out, value);
    closeItem(out.memory, mark);
  },
});

/** A record that is there always: items go into it, and nothing is written of an empty one. */
export const part = <T, Value extends object>(
  item: number,
  of: (from: T) => Value,
  list: ItemList<Value> | (() => ItemList<Value>),
): ItemField<T> => ({
  items: [item],
  read(input, into, _item, length) {
    (typeof list === 'function' ? list() : list).read(input, length, of(into));
  },
  write(out, framing, from) {
    const start = out.memory.pos;
    const mark = framing.open(out.memory, item);
    (typeof list === 'function' ? list() : list).write(out, of(from));
    if (out.memory.pos === mark) out.memory.pos = start;
    else closeItem(out.memory, mark);
  },
});

/** Items whose fields lie in a record within the record. */
export const inside = <T, Value extends object>(
  of: (from: T) => Value,
  fields: readonly ItemField<Value>[],
): ItemField<T>[] =>
  fields.map((field) => ({
    items: field.items,
    read: (input, into, item, length) => field.read(input, of(into), item, length),
    write: (out, framing, from) => field.write(out, framing, of(from)),
  }));
