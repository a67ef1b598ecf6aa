import { lazy } from '../base/lazy.ts';
import { LCS } from './LCS.ts';

/** A place in a text, in characters, where some of them go and others come. */
export interface TextChange {
  readonly at: number;
  readonly count: number;
  readonly added: string;
  /** What comes goes on with the word before it. */
  readonly isContinued: boolean;
}

const segmenter = lazy(() => new Intl.Segmenter(undefined, { granularity: 'word' }));
/** Han characters are words of their own: they part no text. */
const wordsOf = (text: string): string[] =>
  [...segmenter().segment(text)].flatMap(({ segment }) => (/\p{Script=Han}/u.test(segment) ? [...segment] : segment));

export const isLetter = (sign: string | undefined): boolean => sign !== undefined && /[\p{L}\p{M}\p{N}]/u.test(sign);

/**
 * Where a text stands in another one, as words of its own if it does so anywhere; -1 for nowhere. Only what was a part of a
 * word before is looked for among the letters of words.
 */
export function placeOfText(wanted: string, text: string, isPart: boolean): number {
  const ends = new Set([0]);
  let end = 0;
  for (const word of wordsOf(text)) {
    end += word.length;
    ends.add(end);
  }
  let other = -1;
  for (let place = text.indexOf(wanted); place >= 0; place = text.indexOf(wanted, place + 1)) {
    const behind = place + wanted.length;
    if (ends.has(place) && ends.has(behind)) return place;
    const isAmongLetters =
      /\p{L}{2}/u.test(text.slice(place - 1, place + 1)) || /\p{L}{2}/u.test(text.slice(behind - 1, behind + 1));
    if (other < 0 && (isPart || !isAmongLetters)) other = place;
  }
  return other;
}

/** The changes that make one text of another, in order. Words that both have stay, and so do the ends that two words share. */
export function getTextDelta(old: string, next: string): TextChange[] {
  const [from, to] = [wordsOf(old), wordsOf(next)];
  const all = [...old];
  const changes: TextChange[] = [];
  let [x, y, start] = [0, 0, 0];
  const replace = (endX: number, endY: number): void => {
    const removed = [...from.slice(x, endX).join('')];
    const added = [...to.slice(y, endY).join('')];
    const [begun, end] = [start, start + removed.length];
    const most = Math.min(removed.length, added.length);
    let before = 0;
    while (before < most && removed[before] === added[before]) before++;
    let behind = 0;
    while (behind < most - before && removed.at(-1 - behind) === added.at(-1 - behind)) behind++;
    const count = removed.length - before - behind;
    const text = added.slice(before, added.length - behind);
    let at = begun + before;
    start = end;
    if (!count && !text.length) return;
    // A new word comes with the blank before it: that is not part of what follows.
    const last = changes.at(-1);
    const least = last ? last.at + last.count : 0;
    if (!count)
      while (at > least && !isLetter(text.at(-1)) && all[at - 1] === text.at(-1)) {
        text.unshift(text.pop()!);
        at--;
      }
    const isContinued = isLetter(all[at - 1]) && isLetter(text[0]);
    changes.push({ at, count, added: text.join(''), isContinued });
  };
  new LCS(from, to).forEachCommonSymbol((nextX, nextY) => {
    replace(nextX, nextY);
    start += [...from[nextX]!].length;
    [x, y] = [nextX + 1, nextY + 1];
  });
  replace(from.length, to.length);
  return changes;
}
