import { canBreakBetween, firstUnspaced, needsDictionary } from './lineBreaks.ts';

const unspaced = new RegExp(`[\\u{${firstUnspaced.toString(16)}}-\\u{10ffff}]`, 'u');

/** Where the words of a text end that is written without spaces, as places in it. */
export function endsOfWords(text: string): Set<number> {
  const words = new Intl.Segmenter('th', { granularity: 'word' }).segment(text);
  return new Set(Array.from(words, ({ index, segment }) => index + segment.length));
}

/** The parts of a word between which a line may end: one for text with spaces, more for that of other scripts. */
export function partsOfWord(word: string): string[] {
  if (!unspaced.test(word)) return [word];
  const parts: string[] = [];
  let ends: Set<number> | undefined;
  let start = 0;
  let at = 0;
  let before = 0;
  for (const sign of word) {
    const code = sign.codePointAt(0)!;
    const isInText = needsDictionary(before) && needsDictionary(code);
    if (isInText) ends ??= endsOfWords(word);
    if (at > 0 && (isInText ? ends!.has(at) : canBreakBetween(before, code))) {
      parts.push(word.slice(start, at));
      start = at;
    }
    at += sign.length;
    before = code;
  }
  return [...parts, word.slice(start)];
}
