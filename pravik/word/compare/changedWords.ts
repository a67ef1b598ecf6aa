import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { isText, lengthOf, type Piece, type ReadText, type TextSymbol } from './textSymbols.ts';

/** After how many letters words are to be cut. */
type Cuts = Map<string, Set<number>>;

export const reviewOfText = ({ pieces }: TextSymbol): number | undefined => pieces[0]?.run.GetReviewType();

/** Who has added it while changes were tracked. */
export const writerOf = ({ pieces }: TextSymbol): string | null => {
  const run = pieces[0]?.run;
  return run?.GetReviewType() === reviewtype_Add ? run.GetReviewInfo()!.UserName : null;
};

export const isWithout =
  (review: number | undefined) =>
  (symbol: TextSymbol): boolean =>
    reviewOfText(symbol) !== review;

/** A word of which somebody has added or removed a part: as it was, as it is, and both at once. */
const formsOf = (parts: readonly TextSymbol[]): TextSymbol[][] =>
  [reviewtype_Add, reviewtype_Remove, undefined].map((review) => parts.filter(isWithout(review)));

const textOf = (parts: readonly TextSymbol[]): string => parts.map(({ key }) => key).join('');

/** Words with their parts. */
function wordsOf(symbols: readonly TextSymbol[]): TextSymbol[][] {
  const words: TextSymbol[][] = [];
  for (const symbol of symbols)
    if (symbol.isContinued && words.length) words.at(-1)!.push(symbol);
    else words.push([symbol]);
  return words;
}

function findCuts(words: readonly (readonly TextSymbol[])[], found: Cuts): void {
  for (const parts of words)
    for (const form of parts.length > 1 ? formsOf(parts) : []) {
      const text = textOf(form);
      const cuts = found.get(text) ?? new Set();
      let length = 0;
      for (const part of form.slice(0, -1)) cuts.add((length += lengthOf(part)));
      if (cuts.size) found.set(text, cuts);
    }
}

function slice(pieces: readonly Piece[], start: number, end: number): Piece[] {
  let at = 0;
  return pieces.flatMap(({ run, from, to }) => {
    const [first, last] = [from + Math.max(0, start - at), from + Math.min(to - from, end - at)];
    at += to - from;
    return first < last ? [{ run, from: first, to: last }] : [];
  });
}

function cut(symbol: TextSymbol, places: ReadonlySet<number>): TextSymbol[] {
  if (!places.size || !isText(symbol)) return [symbol];
  const letters = Array.from(symbol.key);
  const edges = [0, ...[...places].sort((a, b) => a - b), letters.length];
  return edges.slice(1).map((end, index) => {
    const start = edges[index]!;
    return { ...symbol, key: letters.slice(start, end).join(''), pieces: slice(symbol.pieces, start, end) };
  });
}

/** Cuts the parts of a word further, wherever one of its forms is cut. */
function cutWord(parts: readonly TextSymbol[], cuts: Cuts): TextSymbol[][] {
  const places = new Map(parts.map((part) => [part, new Set<number>()]));
  for (const form of parts.length > 1 ? formsOf(parts) : [parts]) {
    const all = cuts.get(textOf(form)) ?? [];
    let start = 0;
    for (const part of form) {
      const end = start + lengthOf(part);
      for (const at of all) if (at > start && at < end) places.get(part)!.add(at - start);
      start = end;
    }
  }
  return parts.map((part) => cut(part, places.get(part)!));
}

/** A text whose symbols have been cut into these parts. */
function withParts({ marks }: ReadText, cutSymbols: readonly (readonly TextSymbol[])[]): ReadText {
  const symbols: TextSymbol[] = [];
  const ends = cutSymbols.map((parts) => symbols.push(...parts));
  return { symbols, marks: marks.map((place) => ({ ...place, at: ends[place.at - 1] ?? 0 })) };
}

/**
 * Where both texts said the same before they were changed, but one was parted elsewhere, like "alot" and "a lot", what was there
 * is cut alike in both.
 */
function cutOrigin(texts: readonly [ReadText, ReadText]): [own: ReadText, other: ReadText] {
  const isOld = isWithout(reviewtype_Add);
  const [first, second] = texts.map(({ symbols }) => symbols.filter(isOld));
  const isParted = first!.length !== second!.length || first!.some(({ key }, index) => key !== second![index]!.key);
  if (!isParted || textOf(first!) !== textOf(second!)) return [...texts];
  const edges = new Set<number>();
  for (const symbols of [first!, second!]) {
    let end = 0;
    for (const symbol of symbols) edges.add((end += lengthOf(symbol)));
  }
  const [own, other] = texts.map((text) => {
    let end = 0;
    const parts = text.symbols.map((symbol) => {
      if (!isOld(symbol)) return [symbol];
      const start = end;
      end += lengthOf(symbol);
      const places = new Set<number>();
      for (let at = start + 1; at < end; at++) if (edges.has(at)) places.add(at - start);
      return cut(symbol, places);
    });
    return withParts(text, parts);
  });
  return [own!, other!];
}

/**
 * Where one of the texts tells of changes within words, these words are cut there in both: what is left of a word is found
 * again, and what somebody has done to a part of it stays that person's change.
 */
export function cutChangedWords(own: ReadText, other: ReadText): [own: ReadText, other: ReadText] {
  const cuts: Cuts = new Map();
  const words = [own, other].map(({ symbols }) => wordsOf(symbols));
  for (const one of words) findCuts(one, cuts);
  if (!cuts.size) return cutOrigin([own, other]);
  const [first, second] = [own, other].map((text, index) =>
    withParts(
      text,
      words[index]!.flatMap((word) => cutWord(word, cuts)),
    ),
  );
  return cutOrigin([first!, second!]);
}
