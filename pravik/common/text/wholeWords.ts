import { needsDictionary } from './lineBreaks.ts';
import { endsOfWords } from './partsOfLine.ts';
import { isWordLetter, SoughtPattern } from './SoughtText.ts';

// Thai and a few other scripts put no spaces between words: a dictionary knows where these end.

/** What belongs to the letter before it. */
const mark = /[\p{M}\p{Cf}]/u;

/** Whether a word ends between two characters that nothing parts, by their codes. `isKnownEnd` asks the dictionary. */
export function areWordsApart(before: number, after: number, isKnownEnd: () => boolean): boolean {
  const isUnspaced = needsDictionary(before);
  if (isUnspaced && needsDictionary(after)) return isKnownEnd();
  return isUnspaced !== needsDictionary(after) && !mark.test(String.fromCodePoint(after));
}

const signBefore = (text: string, at: number): string | undefined =>
  Array.from(text.slice(Math.max(0, at - 2), at)).at(-1);
const signBehind = (text: string, at: number): string | undefined => Array.from(text.slice(at, at + 2))[0];

/** Tells of places in a text whether a word ends there though nothing parts it from the next one. */
export function wordEndsIn(text: string): (at: number) => boolean {
  let ends: Set<number> | undefined;
  return (at) => {
    const [before, after] = [signBefore(text, at)?.codePointAt(0), signBehind(text, at)?.codePointAt(0)];
    if (before === undefined || after === undefined) return true;
    return areWordsApart(before, after, () => (ends ??= endsOfWords(text)).has(at));
  };
}

/** Tells of parts of a text whether no word goes on beside them. */
export function wholeWordsIn(text: string): (start: number, end: number) => boolean {
  const isEnd = wordEndsIn(text);
  return (start, end) =>
    (!isWordLetter(signBefore(text, start)) || isEnd(start)) && (!isWordLetter(signBehind(text, end)) || isEnd(end));
}

/** Finds only whole words. */
export class WordPattern extends SoughtPattern {
  /** The text that was searched last: a search for all words asks for one after the other. */
  private text = '';
  private isWhole = wholeWordsIn('');

  constructor(pattern: string | RegExp, flags = '') {
    super(pattern, flags.includes('g') ? flags : `${flags}g`);
  }

  override exec(text: string): RegExpExecArray | null {
    if (text !== this.text) {
      this.text = text;
      this.isWhole = wholeWordsIn(text);
    }
    for (let match = super.exec(text); match; match = super.exec(text)) {
      const { index, 0: found } = match;
      if (this.isWhole(index, index + found.length)) return match;
      this.lastIndex = index + (text.codePointAt(index)! > 0xffff ? 2 : 1);
    }
    return null;
  }
}
