import { narrowLetters } from './letterWidth.ts';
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

/** A number goes on before these: its thousands may be parted from them, or its decimals. */
const numberBefore = /\d[.,'’]?$/;
const thousandsBefore = /(?<!\d)[1-9]\d{0,2}[ \u00a0\u2009\u202f]$/;
/** Those of telephone numbers go on in another way. */
const thousands = /^\d{3}(?:[ \u00a0\u2009\u202f]\d{3})*(?![- \u00a0\u2009\u202f]?\d)/;
/** The month and year of "31.12.2026" are no decimals. */
const restOfDay = /^([.,])\d{1,2}\1\d\d/;

/**
 * Tells of parts of a text whether they cut no number: "2 months" does so in "12 months", "250 000 €" in "1 250 000 €",
 * "clause 1" in "clause 12" and "2.1" in "2.10". Letters before a number without a blank may be the beginning of a code.
 */
export function wholeNumbersIn(written: string): (start: number, end: number) => boolean {
  const text = narrowLetters(written);
  return (start, end) => {
    const part = text.slice(start, end);
    const before = text.slice(Math.max(0, start - 5), start);
    if (/^\d/.test(part) && numberBefore.test(before) && !restOfDay.test(before.slice(-1) + part)) return false;
    if (thousands.test(part) && thousandsBefore.test(before)) return false;
    return !/^\d/.test(text.slice(end, end + 1)) || !/(?:^|[\s\p{Sc}])[\d.,]*\d$/u.test(part);
  };
}

/** Finds only whole words, or what is whole in another way. */
export class WordPattern extends SoughtPattern {
  /** The text that was searched last: a search for all words asks for one after the other. */
  private text = '';
  private isWhole = wholeWordsIn('');

  constructor(
    pattern: string | RegExp,
    flags = '',
    private readonly wholeIn = wholeWordsIn,
  ) {
    super(pattern, flags.includes('g') ? flags : `${flags}g`);
  }

  override exec(text: string): RegExpExecArray | null {
    if (text !== this.text) {
      this.text = text;
      this.isWhole = this.wholeIn(text);
    }
    for (let match = super.exec(text); match; match = super.exec(text)) {
      const { index, 0: found } = match;
      if (this.isWhole(index, index + found.length)) return match;
      this.lastIndex = index + (text.codePointAt(index)! > 0xffff ? 2 : 1);
    }
    return null;
  }
}
