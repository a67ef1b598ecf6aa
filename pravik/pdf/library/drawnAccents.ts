import { withAccent } from '../../common/text/SoughtText.ts';
import type { ReadText } from './readingOrder.ts';

// Some programs, those for scientific papers among them, draw "é" as an accent with a letter over it. What reads as "´e" then
// is put in order: the letter, and its accent as the character that belongs to the letter before it.

/** Accents that stand alone, and those that belong to a letter. */
const accents: ReadonlyMap<string, number> = new Map([
  ['`', 0x300],
  ['´', 0x301],
  ['ˆ', 0x302],
  ['˜', 0x303],
  ['¯', 0x304],
  ['˘', 0x306],
  ['˙', 0x307],
  ['¨', 0x308],
  ['˚', 0x30a],
  ['˝', 0x30b],
  ['ˇ', 0x30c],
  ['¸', 0x327],
  ['˛', 0x328],
]);
const accentAndLetter = new RegExp(`[${[...accents.keys()].join('')}]\\p{Script=Latin}`, 'gu');

export const mayHaveDrawnAccents = (text: string): boolean => text.search(accentAndLetter) >= 0;

/** Puts accents behind the letters that they are drawn over, given with left, top, right and bottom of each letter. */
export function orderAccents(text: string, places: Float32Array): ReadText {
  /** An accent beside a letter is one that somebody took for an apostrophe. */
  const isOver = (accent: number, letter: number): boolean => {
    const [left = 0, top = 0, right = 0, bottom = 0] = places.subarray(4 * accent, 4 * accent + 4);
    const [from = 0, upper = 0, to = 0, lower = 0] = places.subarray(4 * letter, 4 * letter + 4);
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    return x > from && x < to && y > upper && y < lower;
  };
  const letters = text.split('');
  const order = Array.from(letters, (_, at) => at);
  let isChanged = false;
  for (const { 0: pair, index } of text.matchAll(accentAndLetter)) {
    const accent = accents.get(pair[0]!)!;
    // Under an accent, an i has no dot of its own.
    const letter = pair[1] === 'ı' ? 'i' : pair[1]!;
    if (withAccent(letter.charCodeAt(0), accent) === null || !isOver(index, index + 1)) continue;
    letters.splice(index, 2, letter, String.fromCharCode(accent));
    order.splice(index, 2, index + 1, index);
    isChanged = true;
  }
  return isChanged ? { text: letters.join(''), order } : { text, order: null };
}
