/** The words, the numbers and the other signs of a text. */
const piecesOf = (text: string): string[] => text.match(/\p{L}+|\d+|[^\p{L}\d]/gu) ?? [];

const kinds = [/^\p{L}/u, /^\d/];
const isSame = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();
const isLike = (one: string, other: string): boolean =>
  isSame(one, other) || kinds.some((kind) => kind.test(one) && kind.test(other));

/**
 * A text takes the place of another, in which some letters stand above or below the line. For each of its letters this tells
 * the old one that it stands like: what both texts have stays as it was, a number stands where that before it did, and the
 * rest as the first letter. "10⁻³" becomes "10⁻⁴", and "CO₂" becomes "SO₂".
 */
export function lettersAlike(old: string, text: string): number[] {
  const before = piecesOf(old);
  const next = piecesOf(text);
  const isOver = (count: number): boolean => count === Math.min(before.length, next.length);
  let begun = 0;
  while (!isOver(begun) && isLike(before[begun]!, next[begun]!)) begun++;
  let ended = 0;
  while (!isOver(begun + ended) && isSame(before.at(-1 - ended)!, next.at(-1 - ended)!)) ended++;
  // The same sign alone at the end of another text says something else: the 3 of "10⁻³" is not that of "0.3".
  if (ended === 1 && !isOver(begun + ended)) ended = 0;
  const placeOf = (piece: number): number => before.slice(0, piece).join('').length;
  return next.flatMap((piece, at) => {
    const isLast = at >= next.length - ended;
    const like = at < begun ? at : isLast ? at - next.length + before.length : null;
    const place = like === null ? 0 : placeOf(like);
    const isKept = like !== null && isSame(before[like]!, piece);
    return Array.from(piece.split(''), (_letter, index) => (isKept ? place + index : place));
  });
}
