import { withAccent } from '../../common/text/SoughtText.ts';
import type { ReadText } from './readingOrder.ts';

// Some programs, those for scientific papers among them, draw "é" as an accent and a letter, one over the other. What reads as
// "´e" or "e´" then is put in order: the letter, and its accent as the character that belongs to the letter before it.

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
const signs = [...accents.keys()].join('');
const accentBesideLetter = new RegExp(`[${signs}]\\p{Script=Latin}|\\p{Script=Latin}[${signs}]`, 'u');

export const mayHaveDrawnAccents = (text: string): boolean => accentBesideLetter.test(text);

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
  // Under an accent, an i has no dot of its own.
  const letterAt = (at: number): string => (letters[at] === 'ı' ? 'i' : (letters[at] ?? ' '));
  const order = Array.from(letters, (_, at) => at);
  let isChanged = false;
  for (const [index, sign] of letters.entries()) {
    const accent = accents.get(sign);
    if (accent === undefined) continue;
    const own = [index + 1, index - 1].find(
      (at) => withAccent(letterAt(at).charCodeAt(0), accent) !== null && isOver(index, at),
    );
    if (own === undefined) continue;
    const start = Math.min(index, own);
    letters.splice(start, 2, letterAt(own), String.fromCharCode(accent));
    order.splice(start, 2, own, index);
    isChanged = true;
  }
  return isChanged ? { text: letters.join(''), order } : { text, order: null };
}
