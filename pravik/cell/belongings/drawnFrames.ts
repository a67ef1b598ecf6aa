import { GraphicObjectType } from '../../common/base/codes/binary/presentationBinary.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { changeItems, changeText, readLong, writeLong } from './itemBytes.ts';

type Change = (text: string) => string;
export type Follow = (value: Uint8Array, change: Change) => Uint8Array;
/** What becomes of the items of a list, by their numbers. Nothing is left of one that is null. */
export type Parts = Readonly<Record<number, (...given: Parameters<Follow>) => Uint8Array | null>>;

export const listOf =
  (parts: Parts): Follow =>
  (value, change) =>
    changeItems(value, items, (item, part) => (parts[item] ? parts[item](part, change) : part));

export function behind(start: number, value: Uint8Array, follow: (rest: Uint8Array) => Uint8Array): Uint8Array {
  const rest = value.subarray(start);
  const changed = follow(rest);
  if (changed === rest) return value;
  const whole = new Uint8Array(start + changed.length);
  whole.set(value.subarray(0, start));
  whole.set(changed, start);
  return whole;
}

/** Changes a text that stands behind its length. */
export function textBehindLength(value: Uint8Array, place: number, change: Change): Uint8Array {
  const start = place + 4;
  const end = start + readLong(value.subarray(place, start));
  const before = value.subarray(start, end);
  const text = changeText(change)(before)!;
  if (text === before) return value;
  const changed = new Uint8Array(value.length - end + start + text.length);
  changed.set(value.subarray(0, place));
  changed.set(writeLong(text.length), place);
  changed.set(text, start);
  changed.set(value.subarray(end), start + text.length);
  return changed;
}

/** A record that begins with its attributes, of which a text is the first. */
export const firstText: Follow = (value, change) =>
  value[0] === g_nodeAttributeStart && value[1] === 0 ? textBehindLength(value, 2, change) : value;

/** Records of drawings are lists of the same form. Some begin with attributes, all of them flags. */
const drawing =
  (parts: Follow): Follow =>
  (value, change) => {
    let start = 0;
    if (value[0] === g_nodeAttributeStart) {
      const flagSize = 2;
      for (start = 1; start < value.length && value[start] !== g_nodeAttributeEnd; ) start += flagSize;
      start++;
    }
    return behind(start, value, (rest) => parts(rest, change));
  };

const groupMembers = 2;
const countSize = 4;
/** Changes what drawings of some kinds hold, also in groups, for the two records that embed a drawing. */
export const drawingsWith = (kinds: Readonly<Record<number, Follow>>, groupParts: Parts = {}): Follow => {
  const object = listOf({
    ...Object.fromEntries(Object.entries(kinds).map(([kind, parts]) => [kind, drawing(parts)])),
    [GraphicObjectType.Group]: listOf({
      ...groupParts,
      [groupMembers]: (value, change) =>
        behind(countSize, value, (members) => listOf({ 0: (one) => object(one, change) })(members, change)),
    }),
  });
  return listOf({ 0: listOf({ 1: object }) });
};
