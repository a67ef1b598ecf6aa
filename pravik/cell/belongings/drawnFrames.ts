import { GraphicObjectType } from '../../common/base/codes/binary/presentationBinary.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { changeItems } from './itemBytes.ts';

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

const groupMembers = 2;
const countSize = 4;
/** Changes the texts in what the frames of a drawing hold, for the two records that embed it. */
export const framesWith = (frameItems: Follow): Follow => {
  const object = listOf({
    [GraphicObjectType.GraphicFrame]: frame(frameItems),
    [GraphicObjectType.Group]: listOf({
      [groupMembers]: (value, change) =>
        behind(countSize, value, (members) => listOf({ 0: (one) => object(one, change) })(members, change)),
    }),
  });
  return listOf({ 0: listOf({ 1: object }) });
};
