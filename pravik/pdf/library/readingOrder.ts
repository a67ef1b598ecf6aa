import { resolveLevels, visualOrder } from '../../common/text/bidiLevels.ts';
import {
  closingBracketOf,
  FLAG,
  getPairedBracket,
  getType,
  isClosingBracket,
  TYPE,
} from '../../common/text/KweBidi.ts';
import { mayHaveDrawnAccents, orderAccents } from './drawnAccents.ts';

// The library hands over lines with words from right to left piece by piece, each word and each blank a piece of its own: the
// words of "Service Agreement" change places, and marks and numbers land beside the words that they belong to. Such
// lines are put in order again from where their letters stand.

const strongLetter = FLAG.STRONG | FLAG.LETTER;
const isStrong = (type: number): boolean => (type & strongLetter) === strongLetter;
const isFromRight = (type: number): boolean => isStrong(type) && (type & FLAG.RTL) !== 0;

const hasTextFromRight = (text: string): boolean => /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/.test(text);
/** Whether the library may have the letters in another order than people. */
export const mayBeDisordered = (text: string): boolean => hasTextFromRight(text) || mayHaveDrawnAccents(text);
/** No glyph joins them in this order: a file that seems to do so names the letters of its glyphs from the first to the last. */
const turnedPair = /^[\u0622\u0623\u0625\u0627\u0671]\u0644/;
/** A gap that parts words, measured by the height of letters, and one where the library sees a gap, too. */
const leastGap = 0.15;
const seenGap = 0.04;
/** One that parts the cells of a row or what stands at tabs: each is read for itself, in the order of the line. */
const cellGap = 1;
/** The most that the sign of a note has of the height of other numbers. */
const noteHeight = 0.8;
/** How much wider letters may be than the line that they stand on: others stand above each other. */
const mostOverlap = 1.3;

/** A glyph, with the letters that it stands for and its marks, by their places in the text. */
interface Glyph {
  readonly letters: number[];
  readonly marks: number[];
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly height: number;
  code: number;
  readonly type: number;
}
const blank = 0x20;

/** The text of a page as people read it, and where the library has each of its letters; null where it has the same order. */
export interface ReadText {
  readonly text: string;
  /** -1 for a blank that stands for a gap. */
  readonly order: readonly number[] | null;
}

/** Whether the letters of words stand side by side: two texts that lie over each other can't be put in order. */
function areWordsWhole(glyphs: readonly Glyph[]): boolean {
  const byLetter: { glyph: Glyph; rank: number }[] = [];
  for (const [rank, glyph] of glyphs.entries()) for (const at of glyph.letters) byLetter[at] = { glyph, rank };
  return byLetter.every(({ glyph, rank }, at) => {
    const next = byLetter[at + 1];
    return !next || !isStrong(glyph.type) || glyph.type !== next.glyph.type || Math.abs(next.rank - rank) <= 1;
  });
}

/**
 * Gives brackets the form in which they are drawn. Files say either that or what they mean, and the library turns some of
 * them: they open where a word begins, or else close the one before them.
 */
function faceBrackets(glyphs: readonly Glyph[]): void {
  const waiting: number[] = [];
  for (const [at, glyph] of glyphs.entries()) {
    const isClosing = isClosingBracket(glyph.code);
    const opening = isClosing ? getPairedBracket(glyph.code) : glyph.code;
    const closing = closingBracketOf(opening);
    if (closing === undefined) continue;
    const [isBegin, isEnd] = [glyphs[at - 1], glyphs[at + 1]].map((beside) => !beside || beside.code === blank);
    const isOpen = isBegin === isEnd ? !waiting.includes(opening) : isBegin;
    glyph.code = isOpen ? opening : closing;
    if (isOpen) waiting.push(opening);
    else if (waiting.includes(opening)) waiting.length = waiting.lastIndexOf(opening);
  }
}

/** Whether the library, too, has a blank between two glyphs, and nothing else but marks. */
function areParted(text: string, one: Glyph, other: Glyph): boolean {
  const [first, last] = one.letters[0]! < other.letters[0]! ? [one, other] : [other, one];
  return /^\p{M}* \p{M}*$/u.test(text.slice(first.letters.at(-1)! + 1, last.letters[0]));
}

/** Whether a glyph and the next one belong to two words, or to a number and the sign of a note beside it. */
function isGap(text: string, glyph: Glyph, next: Glyph): boolean {
  if (glyph.code === blank || next.code === blank) return false;
  const height = Math.min(glyph.height, next.height);
  if (next.left - glyph.right >= (areParted(text, glyph, next) ? seenGap : leastGap) * height) return true;
  const areNumbers = glyph.type === TYPE.EN && next.type === TYPE.EN;
  return areNumbers && height < noteHeight * Math.max(glyph.height, next.height);
}

/** The glyphs of a line from left to right; null for letters that don't stand side by side. */
function glyphsOf(text: string, places: Float32Array): Glyph[] | null {
  const glyphs: Glyph[] = [];
  const marks: number[] = [];
  let width = 0;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    const type = getType(code);
    const [left = 0, top = 0, right = 0, bottom = 0] = places.subarray(4 * at, 4 * at + 4);
    const last = glyphs.at(-1);
    if (type === TYPE.NSM) marks.push(at);
    else if (last && last.left === left && last.right === right && last.top === top) last.letters.push(at);
    // The library's own blanks have no width. Some stand within words.
    else if (right > left) {
      glyphs.push({ letters: [at], marks: [], left, top, right, height: bottom - top, code, type });
      width += right - left;
    } else if (code !== blank) return null;
  }
  glyphs.sort((one, other) => one.left + one.right - other.left - other.right);
  const length = Math.max(...glyphs.map(({ right }) => right)) - Math.min(...glyphs.map(({ left }) => left));
  if (!glyphs.length || width > mostOverlap * length || !areWordsWhole(glyphs)) return null;
  for (const mark of marks) {
    const middle = (places[4 * mark]! + places[4 * mark + 2]!) / 2;
    const distance = ({ left, right }: Glyph): number => Math.max(left - middle, middle - right, 0);
    glyphs.reduce((nearest, glyph) => (distance(glyph) < distance(nearest) ? glyph : nearest)).marks.push(mark);
  }
  const spaced = glyphs.flatMap((glyph, at) => {
    const next = glyphs[at + 1];
    if (!next || !isGap(text, glyph, next)) return [glyph];
    const { right: left, top } = glyph;
    const isWide = next.left - left >= cellGap * Math.max(glyph.height, next.height);
    const type = isWide ? TYPE.S : TYPE.WS;
    return [glyph, { letters: [-1], marks: [], left, top, right: next.left, height: 0, code: blank, type }];
  });
  faceBrackets(spaced);
  return spaced;
}

/** What a number is depends on the word before it: among words from right to left, that stands on its right. */
function typesOf(glyphs: readonly Glyph[], isRtl: boolean): number[] {
  if (!isRtl) return glyphs.map(({ type }) => type);
  const nextStrong = (from: number, step: number): number => {
    let at = from;
    while (glyphs[at] && !isStrong(glyphs[at]!.type)) at += step;
    return glyphs[at]?.type ?? 0;
  };
  return glyphs.map(({ type }, at) => {
    if (type === TYPE.AL) return TYPE.R;
    const isArabic = type === TYPE.EN && nextStrong(at, -1) !== TYPE.L && nextStrong(at, 1) === TYPE.AL;
    return isArabic ? TYPE.AN : type;
  });
}

/** Whether more letters run from right to left than the other way. */
const isMostlyRtl = (types: readonly number[]): boolean =>
  types.reduce((sum, type) => sum + (isFromRight(type) ? 1 : type === TYPE.L ? -1 : 0), 0) > 0;

/** Puts the text of a page in order, given with left, top, right and bottom of each letter. */
export function inReadingOrder(text: string, places: Float32Array): ReadText {
  if (!hasTextFromRight(text)) return orderAccents(text, places);
  const isPageRtl = isMostlyRtl(Array.from({ length: text.length }, (_, at) => getType(text.charCodeAt(at))));
  const lines = Array.from(text.matchAll(/[^\r\n\0]+|[\r\n\0]+/g), ({ 0: line, index }) => ({
    line,
    index,
    glyphs: hasTextFromRight(line) ? glyphsOf(line, places.subarray(4 * index)) : null,
  }));
  const isTurned = lines.some(({ line, glyphs }) =>
    glyphs?.some(({ letters }) => turnedPair.test(letters.map((at) => line[at]).join(''))),
  );
  const order: number[] = [];
  let read = '';
  for (const { line, index, glyphs } of lines) {
    if (!glyphs) {
      for (let at = 0; at < line.length; at++) order.push(index + at);
      read += line;
      continue;
    }
    const strong = glyphs.map(({ type }) => type).filter(isStrong);
    const [isFirst, isLast] = [isFromRight(strong[0]!), isFromRight(strong.at(-1)!)];
    const isRtl = isFirst === isLast ? isFirst || isMostlyRtl(strong) : isPageRtl;
    const codes = glyphs.map(({ code }) => code);
    // What is read of a line stands as that line would stand if it were a text.
    const levels = resolveLevels(typesOf(glyphs, isRtl), codes, isRtl);
    for (const place of visualOrder(levels)) {
      const { letters, marks, code, type } = glyphs[place]!;
      const isOdd = (levels[place]! & 1) === 1;
      for (const at of isTurned && isFromRight(type) ? letters.toReversed() : letters) {
        order.push(at < 0 ? at : index + at);
        read += letters.length > 1 ? line[at] : String.fromCharCode(isOdd ? getPairedBracket(code) : code);
      }
      for (const at of marks) {
        order.push(index + at);
        read += line[at];
      }
    }
  }
  return { text: read, order };
}
