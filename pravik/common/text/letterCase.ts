import { greekCapitals } from '../base/greekAccents.ts';
import { c_oKweChangeTextCaseType as Case } from './textCase.ts';

// The case of letters that must stay as many as they are: each is an element of a text, with formatting and marks around
// it. A letter whose other form takes several signs, such as the German sharp s, keeps its own.

/** What stands between letters, beside their numbers. */
export const gapOfWords = 0x20;
/** A picture, a break, or whatever else no sentence begins behind. */
export const otherThing = -1;

const signOf = (code: number): string => (code < 0 ? '' : String.fromCodePoint(code));

/** Remembers what it has answered: a text has few different letters. */
function remembered(change: (sign: string) => string): (code: number) => number {
  const known = new Map<number, number>();
  return (code) => {
    let answer = known.get(code);
    if (answer === undefined) {
      const changed = change(signOf(code));
      const first = changed.codePointAt(0) ?? code;
      answer = signOf(first) === changed ? first : code;
      known.set(code, answer);
    }
    return answer;
  };
}
// The capital with a dot has no small letter of one sign but this.
const lowerOf = remembered((sign) => (sign === 'İ' ? 'i' : sign.toLowerCase()));
const upperOf = remembered((sign) => sign.toUpperCase());

const inWord = /[\p{L}\p{M}\p{N}]/u;
const isInWord = (code: number | undefined): boolean =>
  code !== undefined && (code < 0x80 ? /[a-z0-9]/i.test(signOf(code)) : inWord.test(signOf(code)));
const apostrophes = [0x27, 0x2019];
const sentenceEnds = new Set(Array.from('.!?', (sign) => sign.codePointAt(0)!));
/** They surround words of a sentence, or the whole of it. */
const brackets = /[\p{Ps}\p{Pe}\p{Pi}\p{Pf}"']/u;

const [capitalSigma, sigma, lastSigma] = [0x3a3, 0x3c3, 0x3c2];

function lowerAt(codes: readonly number[], at: number): number {
  const code = codes[at]!;
  if (code !== capitalSigma) return lowerOf(code);
  return isInWord(codes[at - 1]) && !isInWord(codes[at + 1]) ? lastSigma : sigma;
}

/** Addresses, names of files and shortened words have such signs inside: "example.com", "e.g.". */
const endsSentence = (codes: readonly number[], at: number): boolean =>
  sentenceEnds.has(codes[at]!) && !isInWord(codes[at + 1]);

type Word = readonly [start: number, end: number];

function* wordsIn(codes: readonly number[], from: number, to: number): Generator<Word> {
  for (let at = from; at < to; at++) {
    if (!isInWord(codes[at])) continue;
    const start = at;
    while (at < to && (isInWord(codes[at]) || (apostrophes.includes(codes[at]!) && isInWord(codes[at + 1])))) at++;
    yield [start, at];
  }
}

/** Whether all words begin as titles do, or are nothing but capitals: then none of them says anything by that. */
function isWrittenAsTitle(codes: readonly number[], words: readonly Word[]): boolean {
  const isCapital = (at: number): boolean => upperOf(codes[at]!) === codes[at];
  if (!words.every(([start]) => isCapital(start))) return false;
  const [[start, end] = [0, 0]] = words;
  return (
    words.length > 1 || (end - start > 1 && Array.from({ length: end - start }, (_, at) => start + at).every(isCapital))
  );
}

function toSentences(codes: readonly number[], from: number, to: number, into: number[]): void {
  let isStart = true;
  for (let begin = 0; begin < to; ) {
    let end = begin;
    while (end < codes.length && !endsSentence(codes, end)) end++;
    const words = [...wordsIn(codes, Math.max(from, begin), Math.min(to, end))];
    const isLowered = isWrittenAsTitle(codes, words);
    for (let at = begin; at < end; at++) {
      const code = codes[at]!;
      if (isInWord(code)) {
        if (isStart) into[at] = upperOf(code);
        else if (isLowered) into[at] = lowerAt(codes, at);
        isStart = false;
      } else if (code !== gapOfWords && code !== 0x09 && !brackets.test(signOf(code))) isStart = false;
    }
    isStart = true;
    begin = end + 1;
  }
}

/** The letters of a paragraph in another case. Those before and behind a range tell where sentences and words begin. */
export function changeLetterCase(codes: readonly number[], type: Case, from = 0, to = codes.length): number[] {
  const changed = [...codes];
  if (type === Case.SentenceCase) toSentences(codes, from, to, changed);
  else if (type === Case.CapitalizeWords)
    for (const [start, end] of wordsIn(codes, 0, codes.length))
      for (let at = start; at < end; at++) changed[at] = at === start ? upperOf(codes[at]!) : lowerAt(codes, at);
  else
    for (let at = from; at < to; at++) {
      const code = codes[at]!;
      const isLower = type === Case.LowerCase || (type === Case.ToggleCase && lowerOf(code) !== code);
      changed[at] = isLower ? lowerAt(codes, at) : upperOf(code);
    }
  if (type === Case.UpperCase)
    for (const [start, end] of wordsIn(codes, 0, codes.length)) {
      const capitals = Array.from(greekCapitals(codes.slice(start, end).map(signOf).join('')));
      // What is written in part has small letters beside its capitals.
      if (start < from || end > to) continue;
      for (const [at, capital] of capitals.entries()) changed[start + at] = upperOf(capital.codePointAt(0)!);
    }
  return changed;
}
