/*
 * Turns child elements that each hold one text into a binary record and back. A record is a block
 * of index and value pairs followed by the items of a list, and both directions handle the block
 * first and then the list. A second table of texts can sit in such a list as an item of its own,
 * and it works on the same element as the outer one.
 */
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { type Field, List } from '../binary/List.ts';
import { readAttributeBlock, readValue, writeValue } from '../binary/Record.ts';
import type { Body, Decoder, Encoder } from '../binary/state.ts';
import type { Scalar } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';

/** A child whose text is an attribute of the record, with an attribute that always has the same word. */
export type TextField = readonly [
  index: number,
  name: string,
  scalar: Scalar,
  type?: readonly [name: string, word: string],
];

/** A record whose attributes are the texts of the element's children. */
export class TextRecord implements Body {
  readonly framing = items;
  private readonly rest: List;

  constructor(
    private readonly texts: readonly TextField[],
    children: readonly Field[] = [],
  ) {
    this.rest = new List(items, children, true);
  }

  encode(out: Encoder, from: XmlElement): void {
    const { memory } = out;
    memory.WriteByte(g_nodeAttributeStart);
    for (const [index, name, scalar, type] of this.texts) {
      const child = from.child(name);
      const value = child && scalar.encode(child.text);
      if (!child) continue;
      // A text that the scalar can't encode leaves both flags false, and they stay so when the
      // rest is encoded from the same element.
      child.isTaken = child.isValue = value !== undefined;
      if (type) child.get(type[0]);
      if (value === undefined) continue;
      memory.WriteByte(index);
      writeValue(memory, scalar, value);
    }
    memory.WriteByte(g_nodeAttributeEnd);
    this.rest.encode(out, from);
  }

  decode(input: Decoder, length: number, into: XmlElement): void {
    const { stream } = input;
    // Reading the block moves `stream.cur`, so the end is fixed beforehand. With `cur` 200 and
    // length 50 the end is 250, and a block that stops at 230 leaves 20 bytes for the rest.
    const end = stream.cur + length;
    readAttributeBlock(stream, end, (index) => {
      const [, name, scalar, type] = this.texts.find((field) => field[0] === index) ?? [];
      // An index missing from the table is answered with false, but a known one without a usable
      // value with true, though it adds no child.
      if (!name || !scalar) return false;
      const value = readValue(stream, scalar);
      if (value === undefined) return true;
      const child = into.add(new XmlElement(name, type && { [type[0]]: type[1] }));
      child.text = value;
      return true;
    });
    this.rest.decode(input, end - stream.cur, into);
  }
}

/** Further texts of the same element, in a record within its record. */
export const furtherTexts = (type: number, texts: TextRecord): Field => ({
  items: [type],
  encode(out, framing, from) {
    const mark = framing.open(out.memory, type);
    texts.encode(out, from);
    closeItem(out.memory, mark);
  },
  decode: (input, _item, length, into) => texts.decode(input, length, into),
});
