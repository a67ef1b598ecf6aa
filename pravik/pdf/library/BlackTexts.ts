// What was blacked out, as far as it can be said elsewhere: in the lines that stood there, in parts of them, and in their words.

/** Stands in the place of what nobody shall read. */
const removed = '…';

/** Scripts that leave no blanks between words, in which any letter may begin one. */
const unspaced = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]/u;
const letter = /[\p{L}\p{M}]/u;
const digit = /\p{N}/u;
const signs = { none: 0, letter: 1, digit: 2, unspaced: 3 } as const;

/** Of each letter that was met, what it is, by one more than its sign. */
const knownSigns = new Uint8Array(1 << 16);
function signOf(text: string, at: number): number {
  const code = text.charCodeAt(at);
  if (knownSigns[code] === 0) {
    const one = text[at]!;
    // Halves of rare letters stand for these.
    const isHalf = code >= 0xd800 && code < 0xe000;
    const isLetter = isHalf || letter.test(one);
    const sign = unspaced.test(one)
      ? signs.unspaced
      : isLetter
        ? signs.letter
        : digit.test(one)
          ? signs.digit
          : signs.none;
    knownSigns[code] = sign + 1;
  }
  return knownSigns[code]! - 1;
}

/** A text without what lies between its letters and numbers, all small, and the place of each of them. */
interface Folded {
  readonly letters: string;
  readonly places: readonly number[];
}
function fold(text: string, from = 0, to = text.length): Folded {
  const places: number[] = [];
  let letters = '';
  for (let at = from; at < to; at++) {
    if (signOf(text, at) === signs.none) continue;
    const small = text[at]!.toLowerCase();
    letters += small.length === 1 ? small : text[at];
    places.push(at);
  }
  return { letters, places };
}

const shortest = 3;
/** Names have two letters there. */
const shortestUnspaced = 2;
const isLongEnough = (letters: string): boolean =>
  letters.length >= (unspaced.test(letters) ? shortestUnspaced : shortest);
/** Shorter ones count as whole words, or as the beginning of one. */
const wholeWord = 5;
const beginOfWord = 8;

const isSmall = (one: string): boolean => one !== one.toUpperCase();
/** Whether a word ends before a letter and another one begins with it. */
function isBetweenWords(text: string, at: number): boolean {
  if (at <= 0 || at >= text.length) return true;
  const [before, after] = [signOf(text, at - 1), signOf(text, at)];
  if (before !== after || after === signs.none || after === signs.unspaced) return true;
  return after === signs.letter && isSmall(text[at - 1]!) && !isSmall(text[at]!);
}
const isWithinNumber = (text: string, at: number): boolean =>
  at > 0 && at < text.length && signOf(text, at - 1) === signs.digit && signOf(text, at) === signs.digit;

/** Names, and long numbers, say something on their own. */
const longNumber = 5;
const tells = (word: string): boolean => (/\p{N}/u.test(word) ? word.length >= longNumber : !isSmall(word[0]!));

type Range = readonly [start: number, end: number];

const keyOf = (letters: string, at: number): number => letters.charCodeAt(at) * 65536 + letters.charCodeAt(at + 1);
const wordsIn = (text: string): Iterable<RegExpExecArray> => text.matchAll(/[\p{L}\p{M}\p{N}]{3,}/gu);

/** Long texts are looked through in parts, which overlap. */
const partLength = 1 << 20;
const overlap = 1 << 10;

/** What can still be read on the pages. It is asked for seldom, and then mostly found at once. */
export class PageWords {
  private readonly words = new Set<string>();
  private readonly texts: string[] = [];
  private read = 0;

  constructor(
    private readonly count: number,
    private readonly textOf: (page: number) => string,
  ) {}

  private readNext(): boolean {
    if (this.read >= this.count) return false;
    const text = this.textOf(this.read++).normalize('NFKC');
    for (const [word] of wordsIn(text)) this.words.add(word.toLowerCase());
    this.texts.push(fold(text).letters);
    return true;
  }
  hasWord(word: string): boolean {
    while (!this.words.has(word)) if (!this.readNext()) return false;
    return true;
  }
  hasLetters(letters: string): boolean {
    for (let page = 0; page < this.read || this.readNext(); page++)
      if (this.texts[page]!.includes(letters)) return true;
    return false;
  }
}

export class BlackTexts {
  /** The phrases, by the first two of their letters. */
  private readonly phrases = new Map<number, Set<string>>();
  private readonly words = new Set<string>();
  /** All that was said, one thing after the other. */
  private readonly told: string;

  constructor(
    phrases: readonly string[],
    private readonly pages: PageWords,
  ) {
    const texts = phrases.map((phrase) => phrase.normalize('NFKC'));
    const folded = texts.map((text) => fold(text).letters);
    this.told = folded.join('');
    for (const letters of folded.filter(isLongEnough)) {
      const key = keyOf(letters, 0);
      this.phrases.set(key, (this.phrases.get(key) ?? new Set()).add(letters));
    }
    for (const text of texts) for (const [word] of wordsIn(text)) this.words.add(word.toLowerCase());
  }

  private *phrasesIn(text: string, from = 0, to = text.length): Generator<Range> {
    const { letters, places } = fold(text, from, to);
    for (let at = 0; at < letters.length - 1; at++) {
      let end = 0;
      for (const phrase of this.phrases.get(keyOf(letters, at)) ?? []) {
        if (phrase.length <= end || !letters.startsWith(phrase, at)) continue;
        const [start, behind] = [places[at]!, places[at + phrase.length - 1]! + 1];
        if (isWithinNumber(text, start) || isWithinNumber(text, behind)) continue;
        if (phrase.length < beginOfWord && !isBetweenWords(text, start)) continue;
        if (phrase.length < wholeWord && !isBetweenWords(text, behind)) continue;
        end = phrase.length;
      }
      if (!end) continue;
      yield [places[at]!, places[at + end - 1]! + 1];
      at += end - 1;
    }
  }

  /** The words of the phrases that no page says any more. */
  private *wordsIn(text: string, isTelling: boolean): Generator<Range> {
    for (const { 0: word, index } of wordsIn(text)) {
      const small = word.toLowerCase();
      if (!this.words.has(small) || (isTelling && !tells(word)) || this.pages.hasWord(small)) continue;
      yield [index, index + word.length];
    }
  }

  /**
   * Whether a text says one of the phrases, whatever lies between its letters, or a name out of them. Where it may be no text
   * at all, a few letters stand there by chance.
   */
  isIn(given: string, least = shortest): boolean {
    for (let from = 0; from === 0 || from < given.length; from += partLength) {
      const text = given.slice(from, from + partLength + overlap).normalize('NFKC');
      const isLong = ([start, end]: Range): boolean => end - start >= least;
      for (const range of this.phrasesIn(text)) if (isLong(range)) return true;
      for (const range of this.wordsIn(text, true)) if (isLong(range)) return true;
    }
    return false;
  }

  /**
   * A text without the phrases, without words of them that no page says any more, and gone where all of it stood there. From
   * what people say on the pages, only phrases and names go that these don't say any more.
   */
  without(given: string, isSeen = false): string {
    const text = given.normalize('NFKC');
    const { letters } = fold(text);
    if (!letters) return given;
    const isGone = isLongEnough(letters) && this.told.includes(letters);
    if (isGone && !isSeen && !this.pages.hasLetters(letters)) return removed;
    const ranges = [...this.phrasesIn(text)].filter(
      ([start, end]) => !isSeen || !this.pages.hasLetters(fold(text, start, end).letters),
    );
    ranges.push(...this.wordsIn(text, isSeen));
    // A heading that still stands on a page tells nothing new.
    const isMore = ranges.every(([start, end]) => fold(text, start, end).letters.length < letters.length);
    if (!ranges.length || (isMore && this.pages.hasLetters(letters))) return given;
    let left = '';
    let at = 0;
    for (const [start, end] of ranges.sort(([one], [other]) => one - other)) {
      if (start >= at) left += text.slice(at, start) + removed;
      at = Math.max(at, end);
    }
    return (left + text.slice(at)).replace(/…(?:\s*…)+/g, removed);
  }
}
