import { closeItem, type Framing, items } from '#pravik/common/base/memory/itemFraming.ts';
import type { Scalar } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { encodeWhole, keepChild, readKept, returnRest } from './rest.ts';
import type { Body, Decoder, Encoder } from './state.ts';

// Every kind of list in the binary is declared once, as the fields that its element has in a file: the same declaration
// turns elements into items and items into elements. What no field takes is kept as text.

/** What one or more items of a list are in a file. */
export interface Field {
  readonly items: readonly number[];
  /** The children that it takes. A field without any takes attributes of the element itself. */
  readonly elements?: readonly string[];
  /** Whether its items stand behind all others. */
  readonly isLast?: boolean;
  /** Writes the items of a child, or of the element itself. */
  encode(out: Encoder, framing: Framing, from: XmlElement): void;
  /** Puts an item into the element. The stream stands at the first byte of its value. */
  decode(input: Decoder, item: number, length: number, into: XmlElement): void;
}

export class List implements Body {
  readonly framing: Framing;
  private readonly own: Field[] = [];
  private readonly last: Field[] = [];
  private readonly byElement = new Map<string, Field>();
  private readonly byItem: (Field | undefined)[] = [];
  private readonly places = new Map<string, number>();
  /** Whether children keep the order in which they stand; else files want that of the declaration. */
  private readonly isSequence: boolean;

  constructor(framing: Framing, fields: readonly Field[], isSequence = false) {
    this.framing = framing;
    this.isSequence = isSequence;
    for (const [place, field] of fields.entries()) {
      if (!field.elements) (field.isLast ? this.last : this.own).push(field);
      for (const name of field.elements ?? []) {
        this.byElement.set(name, field);
        if (!this.places.has(name)) this.places.set(name, place);
      }
      for (const item of field.items) this.byItem[item] = field;
    }
  }

  /** The names of all children that it takes. */
  get elements(): string[] {
    return [...this.byElement.keys()];
  }

  encode(out: Encoder, from: XmlElement): void {
    for (const field of this.own) field.encode(out, this.framing, from);
    for (const child of from.children) this.encodeChild(out, child);
    for (const field of this.last) field.encode(out, this.framing, from);
  }

  encodeChild(out: Encoder, child: XmlElement): void {
    const field = this.byElement.get(child.name);
    if (!field) return;
    child.isTaken = true;
    field.encode(out, this.framing, child);
  }

  decodeItem(input: Decoder, item: number, length: number, into: XmlElement): void {
    this.byItem[item]?.decode(input, item, length, into);
  }

  decode(input: Decoder, length: number, into: XmlElement): void {
    let rest: XmlElement | undefined;
    this.framing.read(
      input.stream,
      length,
      (item, size) => this.decodeItem(input, item, size, into),
      (_item, size) => {
        rest = readKept(input, size, into) ?? rest;
      },
    );
    if (!this.isSequence && into.children.length > 1) this.order(into.children, Number.MAX_SAFE_INTEGER);
    if (!rest) return;
    this.giveBack(input, into, rest);
    // What followed the last of its siblings may have a place behind new ones.
    if (!this.isSequence) this.sort(into.children);
  }

  /** Gives an element that this list has read what was kept of it. */
  giveBack(input: Decoder, into: XmlElement, rest: XmlElement): void {
    returnRest(input, into, rest, (name) => this.places.get(name));
  }

  /** Puts children into the order that files want. Those that nobody here knows stay behind what they follow. */
  sort(children: XmlElement[]): void {
    this.order(children, -1);
  }

  /**
   * Sorts by the declaration; children without a place in it go with the one before, the first of them to the place given.
   * Extensions end every element.
   */
  private order(children: XmlElement[], first: number): void {
    const places: number[] = [];
    let last = first;
    let isSorted = true;
    for (let i = 0; i < children.length; i++) {
      const { name } = children[i]!;
      const place = this.places.get(name) ?? (name.endsWith('extLst') ? Number.MAX_SAFE_INTEGER : last);
      if (i > 0 && place < last) isSorted = false;
      places.push((last = place));
    }
    if (isSorted) return;
    const unsorted = [...children];
    const order = places.map((_place, i) => i).sort((first, second) => places[first]! - places[second]!);
    for (const [i, from] of order.entries()) children[i] = unsorted[from]!;
  }
}

/** The content of a text, in its order. What no field takes stands at its place as an item of its own. */
export class Flow extends List {
  readonly isFlow = true;

  constructor(fields: readonly Field[]) {
    super(items, fields, true);
  }

  override encodeChild(out: Encoder, child: XmlElement): void {
    super.encodeChild(out, child);
    if (!child.isTaken) keepChild(out, this.framing, child);
  }
}

/** Answers whether the item has a value for the word. */
function writeScalar(out: Encoder, framing: Framing, item: number, scalar: Scalar, raw: string | undefined): boolean {
  const value = raw === undefined ? scalar.absent : scalar.encode(raw);
  if (value === undefined) return false;
  const { memory } = out;
  if (scalar.width === 'text') framing.text(memory, item, value as string);
  else framing[scalar.width](memory, item, value as number);
  return true;
}

export function readScalar({ stream }: Decoder, scalar: Scalar, length: number): string | undefined {
  switch (scalar.width) {
    case 'byte':
      return scalar.decode(stream.GetUChar());
    case 'long':
      return scalar.decode(stream.GetLong());
    case 'double':
      return scalar.decode(stream.GetDoubleLE());
    case 'text':
      return scalar.decode(stream.GetString2LE(length));
  }
}

/** An attribute of the element, under the first of its names; others are those of other editions of the format. */
export function attribute(names: string | readonly string[], item: number, scalar: Scalar): Field {
  const all = typeof names === 'string' ? [names] : names;
  return {
    items: [item],
    encode(out, framing, from) {
      for (const name of all) {
        const raw = from.get(name);
        if (raw === undefined) continue;
        if (!writeScalar(out, framing, item, scalar, raw)) from.leave(name);
        return;
      }
    },
    decode(input, _item, length, into) {
      const value = readScalar(input, scalar, length);
      if (value !== undefined) into.set(all[0]!, value);
    },
  };
}

/** A child that is no more than its value. */
export function value(name: string, item: number, scalar: Scalar, key = 'w:val'): Field {
  return {
    items: [item],
    elements: [name],
    encode(out, framing, from) {
      from.isTaken = from.isValue = writeScalar(out, framing, item, scalar, from.get(key));
    },
    decode(input, _item, length, into) {
      const text = readScalar(input, scalar, length);
      if (text === undefined) return;
      const child = into.add(new XmlElement(name));
      // What an element means without a word needs none.
      if (scalar.absent === undefined || scalar.encode(text) !== scalar.absent) child.set(key, text);
    },
  };
}

/** A child whose attributes are items of the list itself. */
export function inline(name: string, fields: readonly Field[]): Field {
  const byItem = new Map(fields.flatMap((field) => field.items.map((item) => [item, field] as const)));
  return {
    items: [...byItem.keys()],
    elements: [name],
    encode(out, framing, from) {
      from.isValue = true;
      for (const field of fields) field.encode(out, framing, from);
    },
    decode: (input, item, length, into) => byItem.get(item)!.decode(input, item, length, into.obtain(name)),
  };
}

/** A child with a list of its own. Lists that hold each other name each other through functions. */
export function group(names: string | readonly string[], item: number, list: Body | (() => Body)): Field {
  const all = typeof names === 'string' ? [names] : names;
  const resolve = typeof list === 'function' ? list : () => list;
  return {
    items: [item],
    elements: all,
    encode(out, framing, from) {
      const mark = framing.open(out.memory, item);
      encodeWhole(out, resolve(), from);
      closeItem(out.memory, mark);
    },
    decode: (input, _item, length, into) => resolve().decode(input, length, into.add(new XmlElement(all[0]!))),
  };
}

/** One of several children, within an item of its own. */
export function wrapped(item: number, list: List): Field {
  return {
    items: [item],
    elements: list.elements,
    encode(out, framing, from) {
      const mark = framing.open(out.memory, item);
      list.encodeChild(out, from);
      closeItem(out.memory, mark);
    },
    decode(input, _item, length, into) {
      // The list puts what it reads into its own order: the others here have theirs.
      const holder = new XmlElement(into.name);
      list.decode(input, length, holder);
      for (const child of holder.children) into.children.push(child);
    },
  };
}

/** An element of which only its being there counts. */
export function mark(name: string, item: number): Field {
  return {
    items: [item],
    elements: [name],
    encode(out, framing, from) {
      from.isValue = true;
      closeItem(out.memory, framing.open(out.memory, item));
    },
    decode: (_input, _item, _length, into) => void into.add(new XmlElement(name)),
  };
}

/** What the element holds besides its properties, as a list within the list. Nothing is written for nothing. */
export function content(item: number, list: Body | (() => Body)): Field {
  const resolve = typeof list === 'function' ? list : () => list;
  return {
    items: [item],
    isLast: true,
    encode(out, framing, from) {
      const start = out.memory.pos;
      const opened = framing.open(out.memory, item);
      resolve().encode(out, from);
      if (out.memory.pos === opened) out.memory.pos = start;
      else closeItem(out.memory, opened);
    },
    decode: (input, _item, length, into) => resolve().decode(input, length, into),
  };
}

/** A place in the order for children that other fields make. Among each other, these keep the order that they have. */
export const placeOf = (...elements: readonly string[]): Field => ({
  items: [],
  elements,
  encode: () => undefined,
  decode: () => undefined,
});

/** Places of children that nobody here reads: they are kept, and go where files want them. */
export const keptPlaces = (...elements: readonly string[]): Field[] =>
  elements.map((element) => ({
    ...placeOf(element),
    encode(_out, _framing, from) {
      from.isTaken = false;
    },
  }));

/** Places one after the other. */
export const placesOf = (...elements: readonly string[]): Field[] => elements.map((element) => placeOf(element));
