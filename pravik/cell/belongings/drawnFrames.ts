import { GraphicObjectType } from '../../common/base/codes/binary/presentationBinary.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { changeItems, changeText, readLong, writeLong } from './itemBytes.ts';

type Change = (text: string) => string;
export type Follow = (value: Uint8Array, change: Change) => Uint8Array;
export type Parts = Readonly<Record<number, Follow>>;

export const listOf =
  (parts: Parts): Follow =>
  (value, change) =>
    changeItems(value, items, (item, part) => parts[item]?.(part, change) ?? part);

// Records of drawings are lists of the same form. Some begin with attributes.

const frame =
  (frameItems: Follow): Follow =>
  (value, change) => {
    if (value[0] !== g_nodeAttributeStart) return frameItems(value, change);
    return value[1] === g_nodeAttributeEnd ? behind(2, value, (rest) => frameItems(rest, change)) : value;
  };

function behind(start: number, value: Uint8Array, follow: (rest: Uint8Array) => Uint8Array): Uint8Array {
  const rest = value.subarray(start);
  const changed = follow(rest);
  if (changed === rest) return value;
  const whole = new Uint8Array(start + changed.length);
  whole.set(value.subarray(0, start));
  whole.set(changed, start);
  return whole;
}

const textStart = 6;
/** A record that begins with its attributes, of which a text is the first. */
export const firstText: Follow = (value, change) => {
  if (value[0] !== g_nodeAttributeStart || value[1] !== 0) return value;
  const end = textStart + readLong(value.subarray(2, textStart));
  const before = value.subarray(textStart, end);
  const text = changeText(change)(before)!;
  if (text === before) return value;
  const changed = new Uint8Array(value.length - end + textStart + text.length);
  changed.set(value.subarray(0, 2));
  changed.set(writeLong(text.length), 2);
  changed.set(text, textStart);
  changed.set(value.subarray(end), textStart + text.length);
  return changed;
};

const flagSize = 2;
/** A shape, of which the attributes are one flag at most. */
const shape =
  (children: Follow): Follow =>
  (value, change) => {
    const start = value[1] === g_nodeAttributeEnd ? 2 : 2 + flagSize;
    const isKnown = value[0] === g_nodeAttributeStart && value[start - 1] === g_nodeAttributeEnd;
    return isKnown ? behind(start, value, (rest) => children(rest, change)) : value;
  };

const groupMembers = 2;
const countSize = 4;
/** Changes the texts in what the frames of a drawing hold, and in its shapes, for the two records that embed it. */
export const framesWith = (frameItems: Follow, shapeItems: Follow = (value) => value): Follow => {
  const object = listOf({
    [GraphicObjectType.GraphicFrame]: frame(frameItems),
    [GraphicObjectType.Shape]: shape(shapeItems),
    [GraphicObjectType.Group]: listOf({
      [groupMembers]: (value, change) =>
        behind(countSize, value, (members) => listOf({ 0: (one) => object(one, change) })(members, change)),
    }),
  });
  return listOf({ 0: listOf({ 1: object }) });
};
