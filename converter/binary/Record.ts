import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import type { Scalar } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { type Field, List } from './List.ts';
import { encodeWhole } from './rest.ts';
import type { Body, Decoder, Encoder } from './state.ts';

// The records of drawings: a block of attributes, then child records, which are framed like items. An attribute has no
// length, so that nothing behind one that nobody knows can be read.

/** An attribute of a record: its number, and the attribute of the element that it is. A list stands there value by value. */
export type RecordAttribute = readonly [index: number, name: string, scalar: Scalar, isList?: true];

export function writeValue(memory: CMemory, { width }: Scalar, value: number | string): void {
  if (width === 'text') memory.WriteString2(value as string);
  else if (width === 'byte') memory.WriteByte(value as number);
  else if (width === 'long') memory.WriteLong(value as number);
  else memory.WriteDouble2(value as number);
}

export function readValue(stream: FT_Stream2, scalar: Scalar): string | undefined {
  const { width } = scalar;
  if (width === 'text') return scalar.decode(stream.GetString2());
  return scalar.decode(
    width === 'byte' ? stream.GetUChar() : width === 'long' ? stream.GetLong() : stream.GetDoubleLE(),
  );
}

/** Reads a block of attributes. The handler takes the value, or answers that it does not know the attribute. */
export function readAttributeBlock(stream: FT_Stream2, end: number, handle: (index: number) => boolean): void {
  if (stream.cur >= end || stream.data[stream.cur] !== g_nodeAttributeStart) return;
  stream.Skip2(1);
  while (stream.cur < end) {
    const index = stream.GetUChar();
    if (index === g_nodeAttributeEnd) return;
    if (!handle(index)) {
      stream.Seek2(end);
      return;
    }
  }
}

export class Record implements Body {
  readonly framing = items;
  private readonly attributes: readonly RecordAttribute[] | null;
  readonly children: List;

  /** Records without a block of attributes have null in its place. */
  constructor(attributes: readonly RecordAttribute[] | null, children: readonly Field[] = [], isSequence = false) {
    this.attributes = attributes;
    this.children = new List(items, children, isSequence);
  }

  encode(out: Encoder, from: XmlElement): void {
    if (this.attributes) {
      const { memory } = out;
      memory.WriteByte(g_nodeAttributeStart);
      for (const [index, name, scalar, isList] of this.attributes) {
        const raw = from.get(name);
        if (raw === undefined) continue;
        for (const word of isList ? raw.trim().split(/\s+/) : [raw]) {
          const value = scalar.encode(word);
          if (value === undefined) {
            from.leave(name);
            continue;
          }
          memory.WriteByte(index);
          writeValue(memory, scalar, value);
        }
      }
      memory.WriteByte(g_nodeAttributeEnd);
    }
    this.children.encode(out, from);
  }

  decode(input: Decoder, length: number, into: XmlElement): void {
    const end = input.stream.cur + length;
    this.decodeAttributes(input, end, into);
    this.children.decode(input, end - input.stream.cur, into);
  }

  /** Reads the block of attributes alone. */
  decodeAttributes({ stream }: Decoder, end: number, into: XmlElement): void {
    const { attributes } = this;
    if (!attributes) {
      // Some writers put an empty block where others have none.
      const { data, cur } = stream;
      if (cur + 2 <= end && data[cur] === g_nodeAttributeStart && data[cur + 1] === g_nodeAttributeEnd) stream.Skip2(2);
      return;
    }
    readAttributeBlock(stream, end, (index) => {
      const known = attributes.find((attribute) => attribute[0] === index);
      if (!known) return false;
      const [, name, scalar, isList] = known;
      const value = readValue(stream, scalar);
      const others = isList && into.get(name);
      if (value !== undefined) into.set(name, others ? `${others} ${value}` : value);
      return true;
    });
  }
}

/** A record that is all that another one holds. */
export const within = (type: number, body: Body): Body => ({
  encode(out, from) {
    const mark = items.open(out.memory, type);
    encodeWhole(out, body, from);
    closeItem(out.memory, mark);
  },
  decode: (input, length, into) => items.read(input.stream, length, (_type, size) => body.decode(input, size, into)),
});

/** All children that a list takes as an array: their number, then the list's own records. */
export const array = (type: number, list: List): Field => ({
  items: [type],
  encode(out, framing, from) {
    const { elements } = list;
    const mark = framing.open(out.memory, type);
    const members = from.children.filter((child) => elements.includes(child.name));
    out.memory.WriteULong(members.length);
    for (const member of members) list.encodeChild(out, member);
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    input.stream.Skip2(4);
    list.decode(input, length - 4, into);
  },
});

/** An array whose members stand in an element of their own. */
export function arrayIn(name: string, type: number, list: List): Field {
  const members = array(type, list);
  return {
    items: [type],
    elements: [name],
    encode: members.encode,
    decode: (input, item, length, into) => members.decode(input, item, length, into.add(new XmlElement(name))),
  };
}
