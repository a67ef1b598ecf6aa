import { lettersAlike } from '../../common/text/lettersAlike.ts';
import type { Font } from '../styles/Font.ts';
import { CMultiTextElem, getStringFromMultiText } from './CMultiTextElem.ts';

// The pieces of a text whose letters differ, after changes.

type Pieces = readonly CMultiTextElem[];

/** The letters from one place to another, in their pieces. */
function cut(pieces: Pieces, from: number, to: number): CMultiTextElem[] {
  let at = 0;
  return pieces.flatMap(({ text, format }) => {
    const start = at;
    at += text?.length ?? 0;
    const part = text?.slice(Math.max(0, from - start), Math.max(0, to - start)) ?? '';
    return part ? [new CMultiTextElem(part, format)] : [];
  });
}

/** Pieces side by side that look alike are one. */
function join(pieces: Pieces): CMultiTextElem[] {
  const joined: CMultiTextElem[] = [];
  for (const { text, format } of pieces) {
    const last = joined.at(-1);
    if (last && last.format === format) last.text = `${last.text}${text}`;
    else joined.push(new CMultiTextElem(text, format));
  }
  return joined;
}

/** What stays of a text keeps its looks; what is new among it looks like the letter before. */
export function retypePieces(pieces: Pieces, text: string): CMultiTextElem[] {
  const before = pieces.map((piece) => piece.text ?? '').join('');
  const most = Math.min(before.length, text.length);
  let start = 0;
  while (start < most && before[start] === text[start]) start++;
  let end = 0;
  while (end < most - start && before.at(-1 - end) === text.at(-1 - end)) end++;
  const typed = text.slice(start, text.length - end);
  const [like] = cut(pieces, Math.max(0, start - 1), Math.max(1, start));
  return join([
    ...cut(pieces, 0, start),
    ...(typed ? [new CMultiTextElem(typed, like?.format ?? null)] : []),
    ...cut(pieces, before.length - end, before.length),
  ]);
}

const heightOf = (font: Font | null): number | null => font?.getVerticalAlign() || null;

/** A text in the place of another one looks like its first letter, and stands above and below the line where that did. */
function replacePiece(pieces: Pieces, place: number, found: string, text: string): CMultiTextElem[] {
  const first = fontAt(pieces, place);
  const fonts = new Map([[heightOf(first), first]]);
  return lettersAlike(found, text).map((letter, at) => {
    const like = fontAt(pieces, place + letter);
    const height = heightOf(like);
    if (!fonts.has(height)) {
      const font = first?.clone();
      font?.setVerticalAlign(height);
      fonts.set(height, font ?? like);
    }
    return new CMultiTextElem(text[at]!, fonts.get(height)!);
  });
}

/** Puts another text wherever a pattern is found. */
export function replaceInPieces(
  pieces: Pieces,
  pattern: RegExp,
  replacementOf: (found: string) => string,
): CMultiTextElem[] {
  const replaced: CMultiTextElem[] = [];
  let end = 0;
  for (const { 0: found, index } of getStringFromMultiText(pieces).matchAll(pattern)) {
    replaced.push(...cut(pieces, end, index));
    replaced.push(...replacePiece(pieces, index, found, replacementOf(found)));
    end = index + found.length;
  }
  return join([...replaced, ...cut(pieces, end, Number.POSITIVE_INFINITY)]);
}

/** Gives some letters another look. Pieces without a font of their own look like the cell. */
export function formatPieces(
  pieces: Pieces,
  from: number,
  to: number,
  cellFont: Font,
  change: (font: Font) => void,
): CMultiTextElem[] {
  const changed = cut(pieces, from, to).map(({ text, format }) => {
    const font = (format ?? cellFont).clone();
    change(font);
    return new CMultiTextElem(text, font);
  });
  return [...cut(pieces, 0, from), ...changed, ...cut(pieces, to, Number.POSITIVE_INFINITY)];
}

/** How a letter looks; null where it looks like the cell. */
export const fontAt = (pieces: Pieces, place: number): Font | null => cut(pieces, place, place + 1)[0]?.format ?? null;
