import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { MarkPlace, Piece, TextSymbol } from './textSymbols.ts';

/** After how many letters words are to be cut. */
type Cuts = ReadonlyMap<string, ReadonlySet<number>>;

const lengthOf = ({ pieces }: TextSymbol): number => pieces.reduce((sum, { from, to }) => sum + to - from, 0);

const isWithout =
  (review: number | undefined) =>
  ({ pieces }: TextSymbol): boolean =>
    pieces[0]?.run.GetReviewType() !== review;

/** The words of which somebody has added or removed a part: as they were, as they are, and both at once. */
function changedWords(symbols: readonly TextSymbol[]): Cuts {
  const found = new Map<string, Set<number>>();
  for (let start = 0; start < symbols.length; start++) {
    let end = start + 1;
    while (symbols[end]?.isContinued) end++;
    if (end === start + 1) continue;
    const parts = symbols.slice(start, end);
    for (const review of [reviewtype_Add, reviewtype_Remove, undefined]) {
      const form = parts.filter(isWithout(review));
      const word = form.map(({ key }) => key).join('');
      const cuts = found.get(word) ?? new Set();
      let length = 0;
      for (const part of form.slice(0, -1)) cuts.add((length += lengthOf(part)));
      if (cuts.size) found.set(word, cuts);
    }
    start = end - 1;
  }
  return found;
}

function slice(pieces: readonly Piece[], start: number, end: number): Piece[] {
  let at = 0;
  return pieces.flatMap(({ run, from, to }) => {
    const [first, last] = [from + Math.max(0, start - at), from + Math.min(to - from, end - at)];
    at += to - from;
    return first < last ? [{ run, from: first, to: last }] : [];
  });
}

function cut(symbol: TextSymbol, cuts: Cuts): TextSymbol[] {
  const places = cuts.get(symbol.key);
  const letters = Array.from(symbol.key);
  if (!places || letters.length !== lengthOf(symbol)) return [symbol];
  const edges = [0, ...[...places].sort((a, b) => a - b), letters.length];
  return edges.slice(1).map((end, index) => {
    const start = edges[index]!;
    return { ...symbol, key: letters.slice(start, end).join(''), pieces: slice(symbol.pieces, start, end) };
  });
}

interface ReadText {
  readonly symbols: readonly TextSymbol[];
  readonly marks: readonly MarkPlace[];
}

/**
 * Where the second text tells of changes within words, these words are cut there in both: what is left of a word is found
 * again, and what somebody has done to a part of it stays that person's change.
 */
export function cutChangedWords(own: ReadText, other: ReadText): [own: ReadText, other: ReadText] {
  const cuts = changedWords(other.symbols);
  if (!cuts.size) return [own, other];
  const cutAll = ({ symbols, marks }: ReadText): ReadText => {
    const parts = symbols.map((symbol) => cut(symbol, cuts));
    const places = marks.map((place) => ({ ...place, at: parts.slice(0, place.at).flat().length }));
    return { symbols: parts.flat(), marks: places };
  };
  return [cutAll(own), cutAll(other)];
}
