/*
 * Translates the typed value of a property between its vt: element and a binary record. The maps
 * built at the start lead from element to type number and back, and from type number to the item
 * and scalar that hold the value. Writing puts the type in an attribute block and the value behind
 * it; reading takes them in the same order. What does not fit a scalar is kept as a whole child
 * instead, and decode has a matching branch for that.
 */
import { c_oVariantTypes } from '#pravik/common/base/codes/binary/variantTypes.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import type { Field } from '../binary/List.ts';
import { readAttributeBlock, readValue, writeValue } from '../binary/Record.ts';
import { keepChild, readKept } from '../binary/rest.ts';
import type { Decoder, Encoder } from '../binary/state.ts';
import { double, long, onOff, type Scalar, text, unsigned } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';

/** A whole number that 32 bits have room for; others are kept as they came. */
const within = (scalar: Scalar<number>, lowest: number, highest: number): Scalar => ({
  ...scalar,
  // Text that is no number fails both comparisons as NaN and gives undefined, which makes the
  // caller keep the element. So does 3000000000 in a signed type, as the highest there is
  // 2147483647.
  encode: (value: string) => (Number(value) >= lowest && Number(value) <= highest ? scalar.encode(value) : undefined),
});
const signed = within(long, -(2 ** 31), 2 ** 31 - 1);
const positive = within(unsigned, 0, 2 ** 32 - 1);
const flag: Scalar = { ...onOff, decode: (value) => (value ? 'true' : 'false') };

/** The values of a record, by their numbers, and the types of each. */
const values: readonly (readonly [item: number, scalar: Scalar, types: readonly (keyof typeof c_oVariantTypes)[]])[] = [
  [0, text, ['vtLpstr', 'vtLpwstr', 'vtDate', 'vtFiletime']],
  [1, signed, ['vtI1', 'vtI2', 'vtI4', 'vtI8', 'vtInt']],
  [2, positive, ['vtUi1', 'vtUi2', 'vtUi4', 'vtUi8', 'vtUint']],
  [3, double, ['vtR4', 'vtR8']],
  [4, flag, ['vtBool']],
];
/**
 * Turns "vtLpwstr" into "vt:lpwstr".
 */
const elementOf = (name: string): string => `vt:${name.slice(2).toLowerCase()}`;
const typeOfElement = new Map(Object.entries(c_oVariantTypes).map(([name, type]) => [elementOf(name), type as number]));
const elementOfType = new Map(Array.from(typeOfElement, ([name, type]) => [type, name]));
const valueOfType = new Map(
  values.flatMap(([item, scalar, types]) => types.map((name) => [c_oVariantTypes[name] as number, { item, scalar }])),
);

/** The value of a property with its type. A value that is no number, text, date or flag goes as it is. */
function encode(out: Encoder, from: XmlElement): void {
  const { memory } = out;
  // Relies on the element being one of those that variant lists; another name would have no type
  // here.
  const type = typeOfElement.get(from.name)!;
  const known = valueOfType.get(type);
  const value = known?.scalar.encode(from.text);
  memory.WriteByte(g_nodeAttributeStart);
  memory.WriteByte(0);
  memory.WriteByte(type);
  memory.WriteByte(g_nodeAttributeEnd);
  // Compared with undefined and not just tested, since an encoded zero or false is a value too.
  // For a vt:i4 of -7 this writes item 1 and then the number.
  if (known && value !== undefined) {
    memory.WriteByte(known.item);
    writeValue(memory, known.scalar, value);
  } else keepChild(out, items, from);
}

function decode(input: Decoder, length: number, into: XmlElement): void {
  const { stream } = input;
  const end = stream.cur + length;
  // Stays -1 when the block has no attribute 0.
  let type = -1;
  readAttributeBlock(stream, end, (index) => {
    if (index === 0) type = stream.GetUChar();
    return index === 0;
  });
  const name = elementOfType.get(type);
  const known = valueOfType.get(type);
  // The byte behind the block must be the item that belongs to the type. With an unknown type
  // known?.item is undefined, which equals no byte, so the record goes the way of kept children.
  if (stream.cur < end && stream.data[stream.cur] === known?.item && name) {
    stream.Skip2(1);
    into.add(new XmlElement(name)).text = readValue(stream, known.scalar) ?? '';
  } else
    items.read(
      stream,
      end - stream.cur,
      () => undefined,
      (_item, size) => void readKept(input, size, into),
    );
  // Leaves the stream at the end of the record, however much of it was read.
  stream.Seek2(end);
}

/** The child of a property that is its value. */
export const variant = (item: number): Field => ({
  items: [item],
  elements: [...typeOfElement.keys()],
  encode(out, framing, from) {
    const mark = framing.open(out.memory, item);
    encode(out, from);
    closeItem(out.memory, mark);
  },
  decode: (input, _item, length, into) => decode(input, length, into),
});
