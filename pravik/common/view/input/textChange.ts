const isHighSurrogate = (unit: number): boolean => unit >= 0xd800 && unit < 0xdc00;

/** How many units two texts have in common at their beginning; a pair of surrogates is never parted. */
export function commonLength(first: string, second: string): number {
  const end = Math.min(first.length, second.length);
  let length = 0;
  while (length < end && first.charCodeAt(length) === second.charCodeAt(length)) length++;
  return length > 0 && isHighSurrogate(first.charCodeAt(length - 1)) ? length - 1 : length;
}

export const codePointsOf = (text: string): number[] => Array.from(text, (character) => character.codePointAt(0)!);
