import { isWordLetter } from '../../common/text/SoughtText.ts';
import { wordEndsIn } from '../../common/text/wholeWords.ts';
import type { PdfRect } from '../library/types.ts';

/** The text of a page, and for each of its letters left, top, right and bottom in points: all 0 for one that has no place. */
export interface PageLetters {
  readonly text: string;
  readonly places: Float32Array;
}

/** A line above or below is so many times further away than the end of the own one. */
const lineWeight = 4;
/** The large letters of a watermark lie behind those that people mean. */
const heightWeight = 0.5;
/** What stands so many times its height further on in a row belongs to another column. */
const columnGap = 2;
/** Words are divided at the ends of lines by signs that nobody types. */
export const division = '[\\u0002\\u00ad\\ufffe]\\s*';
/** Before a capital that begins a word, and beside digits, a line ends with a hyphen of the word itself. */
const ownHyphen = /\p{N}-|\p{Ll}-\p{Lu}|-(?:\p{N}|\p{Lu}\p{Ll})/u;
/** A text with its divided words whole again. */
export const joinWords = (text: string): string =>
  text.replace(new RegExp(division, 'g'), (sign, at: number) => {
    const end = at + sign.length;
    const isOwn = ownHyphen.test(`${text.slice(Math.max(0, at - 1), at)}-${text.slice(end, end + 2)}`);
    return isOwn && !sign.startsWith('\u00ad') ? '-' : '';
  });
/** Letters whose accents are characters of their own: other programs look for them as one. */
const accented = /\p{Script=Latin}[\u0300-\u036f]+/gu;
const digit = /\d/;
/** Also a mark within a number, a time or a date. */
const isInWord = (text: string, at: number): boolean => {
  const letter = text[at] ?? '';
  if (/[.,:/]/.test(letter)) return digit.test(text[at - 1] ?? '') && digit.test(text[at + 1] ?? '');
  return isWordLetter(letter) || /['’]/.test(letter);
};

const placeOf = ({ places }: PageLetters, index: number): PdfRect => {
  const [left = 0, top = 0, right = 0, bottom = 0] = places.subarray(4 * index, 4 * index + 4);
  return [left, top, right, bottom];
};

/** Some letters of a page that stand beside each other. */
interface TextLine {
  readonly rect: PdfRect;
  readonly from: number;
  readonly to: number;
}

/** The lines that some letters of a page stand in, in the order of its text: divided at wider gaps, in heights of letters. */
function linesOf(letters: PageLetters, from: number, to: number, widestGap = Number.POSITIVE_INFINITY): TextLine[] {
  const lines: TextLine[] = [];
  for (let index = from; index < to; index++) {
    const [left, top, right, bottom] = placeOf(letters, index);
    if (right <= left) continue;
    const line = lines.at(-1);
    const middle = (top + bottom) / 2;
    const gap = line ? Math.max(left - line.rect[2], line.rect[0] - right) / (bottom - top) : 0;
    if (!line || middle <= line.rect[1] || middle >= line.rect[3] || gap > widestGap) {
      lines.push({ rect: [left, top, right, bottom], from: index, to: index + 1 });
      continue;
    }
    const [first, upper, last, lower] = line.rect;
    const rect: PdfRect = [Math.min(first, left), Math.min(upper, top), Math.max(last, right), Math.max(lower, bottom)];
    lines[lines.length - 1] = { rect, from: line.from, to: index + 1 };
  }
  return lines;
}

/** The letter that is nearest to a point, and how far away it is. */
function findNearest(
  { places }: PageLetters,
  x: number,
  y: number,
  from = 0,
  to = places.length / 4,
): { index: number; distance: number } {
  const nearest = { index: -1, distance: Number.POSITIVE_INFINITY };
  let least = Number.POSITIVE_INFINITY;
  for (let at = 4 * from; at < 4 * to; at += 4) {
    const [left, right] = [places[at]!, places[at + 2]!];
    if (right <= left) continue;
    const down = Math.max(places[at + 1]! - y, y - places[at + 3]!, 0);
    const across = Math.max(left - x, x - right, 0);
    const weight = across + lineWeight * down + heightWeight * (places[at + 3]! - places[at + 1]!);
    if (weight >= least) continue;
    least = weight;
    nearest.index = at / 4;
    nearest.distance = Math.max(across, down);
  }
  return nearest;
}

/**
 * The letter that somebody means who drags to a point: behind the end of a short line its last one, though letters of longer
 * lines above and below may be nearer.
 */
function findMeant(letters: PageLetters, x: number, y: number): number {
  const { index } = findNearest(letters, x, y);
  const lines = linesOf(letters, 0, letters.text.length, columnGap);
  const near = lines.find(({ from, to }) => index >= from && index < to);
  // Who points at a line means none that reaches into it from above or below.
  if (!near || (y > near.rect[1] && y < near.rect[3])) return index;
  const distanceOf = ({ rect: [, top, , bottom] }: TextLine): number =>
    lineWeight * Math.max(top - y, y - bottom, 0) + heightWeight * (bottom - top);
  // Lines of other columns may be as high.
  const meant = lines
    .filter(({ rect: [left, , right] }) => left < near.rect[2] && right > near.rect[0])
    .reduce((one, other) => (distanceOf(other) < distanceOf(one) ? other : one));
  return findNearest(letters, x, y, meant.from, meant.to).index;
}

/** The place before a letter. */
interface TextPlace<Page> {
  readonly page: Page;
  readonly index: number;
}

/** A page with the letters of it that are selected. */
interface SelectedPart {
  /** The number of the page. */
  readonly page: number;
  readonly from: number;
  /** Infinite where it goes on to the end of the page. */
  readonly to: number;
}

/** The pages that a text runs over. What they say is null until somebody has read it. */
export interface PagesWithText<Page> {
  readonly pdfPages: readonly Page[];
  textOf(page: number): string | null;
  /** Only of pages that were seen lately. */
  lettersOf(page: number): PageLetters | null;
}

/** What is not to be read of a page: a question for each place, or null where nothing is hidden. */
export type HiddenOn = (page: number) => ((place: PdfRect) => boolean) | null;

/** What is selected of the text of pages: from where it began to where it ends, in either order. */
export class PdfSelection<Page extends object> {
  private anchor: TextPlace<Page> | null = null;
  private focus: TextPlace<Page> | null = null;
  /** It follows the pointer. */
  isGrowing = false;

  constructor(private readonly text: PagesWithText<Page>) {}

  get isEmpty(): boolean {
    const { anchor, focus } = this;
    return !anchor || !focus || (anchor.page === focus.page && anchor.index === focus.index);
  }

  /** What is selected now, whatever is selected later. */
  clone(): PdfSelection<Page> {
    const clone = new PdfSelection(this.text);
    clone.anchor = this.anchor;
    clone.focus = this.focus;
    return clone;
  }

  clear(): void {
    this.anchor = this.focus = null;
    this.isGrowing = false;
  }

  /** Whether there is text at a point, or so near to it. */
  static isText(letters: PageLetters, x: number, y: number, reach: number): boolean {
    return findNearest(letters, x, y).distance <= reach;
  }

  /** The place between two letters that a point means. */
  private placeAt(page: number, x: number, y: number): TextPlace<Page> | null {
    const letters = this.text.lettersOf(page);
    if (!letters) return null;
    const index = findMeant(letters, x, y);
    const { places } = letters;
    const isBehind = index >= 0 && x > (places[4 * index]! + places[4 * index + 2]!) / 2;
    return { page: this.text.pdfPages[page]!, index: Math.max(0, index) + Number(isBehind) };
  }

  start(page: number, x: number, y: number): void {
    this.anchor = this.focus = this.placeAt(page, x, y);
    this.isGrowing = this.anchor !== null;
  }
  grow(page: number, x: number, y: number): void {
    this.focus = this.placeAt(page, x, y) ?? this.focus;
  }

  private select(page: number, from: number, to: number): void {
    const own = this.text.pdfPages[page]!;
    this.anchor = { page: own, index: from };
    this.focus = { page: own, index: to };
    this.isGrowing = false;
  }
  selectWord(page: number, letters: PageLetters, x: number, y: number): void {
    const { text } = letters;
    const { index: nearest } = findNearest(letters, x, y);
    // Who presses between two words means one of them.
    const beside = /\s/.test(text[nearest] ?? '') ? [nearest - 1, nearest + 1] : [];
    const index = beside.find((at) => isInWord(text, at)) ?? nearest;
    let [start, end] = [index, index + 1];
    if (isInWord(text, index)) {
      const isEnd = wordEndsIn(text);
      while (isInWord(text, start - 1) && !isEnd(start)) start--;
      while (isInWord(text, end) && !isEnd(end)) end++;
    }
    this.select(page, start, end);
  }
  /** Selects all pages, read or not. */
  selectAll(): void {
    const { pdfPages: pages } = this.text;
    const [first, last] = [pages[0], pages.at(-1)];
    if (!first || !last) return;
    this.anchor = { page: first, index: 0 };
    this.focus = { page: last, index: Number.POSITIVE_INFINITY };
    this.isGrowing = false;
  }

  /** The first and the last page. */
  get pages(): readonly [first: number, last: number] | null {
    const { anchor, focus, text } = this;
    if (!anchor || !focus) return null;
    const [one, other] = [anchor, focus].map(({ page }) => text.pdfPages.indexOf(page)) as [number, number];
    // Somebody may have removed a page meanwhile.
    return one < 0 || other < 0 ? null : [Math.min(one, other), Math.max(one, other)];
  }

  private get parts(): SelectedPart[] {
    const { anchor, focus, pages, text } = this;
    if (!anchor || !focus || !pages) return [];
    const [first, last] = pages;
    const isBackward = anchor.page === focus.page ? anchor.index > focus.index : text.pdfPages[first] === focus.page;
    const [start, end] = isBackward ? [focus, anchor] : [anchor, focus];
    return Array.from({ length: last - first + 1 }, (_, place) => {
      const page = first + place;
      const to = page === last ? end.index : Number.POSITIVE_INFINITY;
      return { page, from: page === first ? start.index : 0, to };
    });
  }

  /** The text, as far as it is read; letters at hidden places are left out. */
  getText(hiddenOn: HiddenOn): string {
    const texts = this.parts.map(({ page, from, to }) => {
      const isHidden = hiddenOn(page);
      if (!isHidden) return this.text.textOf(page)?.slice(from, to) ?? '';
      const letters = this.text.lettersOf(page);
      let shown = '';
      for (let index = from; letters && index < Math.min(to, letters.text.length); index++)
        if (!isHidden(placeOf(letters, index))) shown += letters.text[index];
      return shown;
    });
    return joinWords(texts.join('\n')).replace(accented, (letters) => letters.normalize('NFC'));
  }

  /** Where it stands on a page, line by line. */
  getRects(page: number): PdfRect[] {
    const part = this.parts.find((selected) => selected.page === page);
    const letters = part && this.text.lettersOf(page);
    if (!letters) return [];
    const end = Math.min(part.to, letters.text.length);
    return linesOf(letters, part.from, end).map(({ rect }) => rect);
  }
}
