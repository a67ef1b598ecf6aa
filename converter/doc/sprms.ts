import type { Bytes } from './Bytes.ts';

// Properties are kept as lists of single changes: a code, of which three bits tell how long the value is, and the value.

const valueSizes = [1, 1, 2, 4, 2, 2, 0, 3] as const;

const defineTable = 0xd608;
const changeTabs = 0xc615;

export type TakeProperty = (code: number, value: Bytes) => void;

/** Hands over each change of a list; a value of varying length comes without the length before it. */
export function eachProperty(list: Bytes, take: TakeProperty): void {
  let at = 0;
  while (at + 2 < list.length) {
    const code = list.u16(at);
    at += 2;
    let length: number = valueSizes[code >> 13]!;
    if (code === defineTable) {
      length = Math.max(list.u16(at) - 1, 0);
      at += 2;
    } else if (length === 0) {
      length = list.u8(at++);
      if (code === changeTabs && length === 255) {
        const removed = list.u8(at);
        length = 2 + removed * 4 + list.u8(at + 1 + removed * 4) * 3;
      }
    }
    take(code, list.part(at, length));
    at += length;
  }
}

/** The last value that a list gives to a property. */
export function lastProperty(list: Bytes, wanted: number): Bytes | undefined {
  let found: Bytes | undefined;
  eachProperty(list, (code, value) => {
    if (code === wanted) found = value;
  });
  return found;
}

/**
 * The walk through properties as they were before somebody changed them with his name; nothing where that is not told.
 * @param wall the code that parts them from the later ones
 */
export function beforeChange(each: (take: TakeProperty) => void, wall: number): typeof each | undefined {
  let walls = 0;
  each((code, value) => {
    if (code === wall && value.u8(0)) walls++;
  });
  if (walls === 0) return undefined;
  return (take) => {
    let passed = 0;
    each((code, value) => {
      if (code === wall && value.u8(0)) passed++;
      else if (passed < walls) take(code, value);
    });
  };
}
