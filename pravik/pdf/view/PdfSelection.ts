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
const digit = /\d/;
/** Also a mark within a number, a time or a date. */
const isInWord = (text: string, at: number): boolean => {
  const letter = text[at] ?? '';
  if (/[.,:/]/.test(letter)) return digit.test(text[at - 1] ?? '') && digit.test(text[at + 1] ?? '');
  return isWordLetter(letter) || /['’]/.test(letter);
};

/** The letter that is nearest to a point, and how far away it is. */
function findNearest({ places }: PageLetters, x: number, y: number): { index: number; distance: number } {
  const nearest = { index: -1, distance: Number.POSITIVE_INFINITY };
  let least = Number.POSITIVE_INFINITY;
  for (let at = 0; at < places.length; at += 4) {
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

const placeOf = ({ places }: PageLetters, index: number): PdfRect => {
  const [left = 0, top = 0, right = 0, bottom = 0] = places.subarray(4 * index, 4 * index + 4);
  return [left, top, right, bottom];
};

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
    const { index } = findNearest(letters, x, y);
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
    const { index } = findNearest(letters, x, y);
    const { text } = letters;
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
    return joinWords(texts.join('\n'));
  }

  /** Where it stands on a page, line by line. */
  getRects(page: number): PdfRect[] {
    const part = this.parts.find((selected) => selected.page === page);
    const letters = part && this.text.lettersOf(page);
    if (!letters) return [];
    const lines: PdfRect[] = [];
    const end = Math.min(part.to, letters.text.length);
    for (let index = part.from; index < end; index++) {
      const [left, top, right, bottom] = placeOf(letters, index);
      if (right <= left) continue;
      const line = lines.at(-1);
      const middle = (top + bottom) / 2;
      if (line && middle > line[1] && middle < line[3])
        lines[lines.length - 1] = [
          Math.min(line[0], left),
          Math.min(line[1], top),
          Math.max(line[2], right),
          Math.max(line[3], bottom),
        ];
      else lines.push([left, top, right, bottom]);
    }
    return lines;
  }
}
