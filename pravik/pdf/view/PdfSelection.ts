import type { PdfRect } from '../library/types.ts';

/** The text of a page, and for each of its letters left, top, right and bottom in points: all 0 for one that has no place. */
export interface PageLetters {
  readonly text: string;
  readonly places: Float32Array;
}

/** A line above or below is so many times further away than the end of the own one. */
const lineWeight = 4;
/** Words are divided at the ends of lines by signs that nobody types. */
export const division = '[\\u0002\\u00ad\\ufffe]\\s*';
const isWordLetter = (letter: string | undefined): boolean => letter !== undefined && /[\p{L}\p{N}_'’]/u.test(letter);

/** The letter that is nearest to a point, and how far away it is. */
function findNearest({ places }: PageLetters, x: number, y: number): { index: number; distance: number } {
  const nearest = { index: -1, distance: Number.POSITIVE_INFINITY };
  let least = Number.POSITIVE_INFINITY;
  for (let at = 0; at < places.length; at += 4) {
    const [left, right] = [places[at]!, places[at + 2]!];
    if (right <= left) continue;
    const down = Math.max(places[at + 1]! - y, y - places[at + 3]!, 0);
    const across = Math.max(left - x, x - right, 0);
    const weight = across + lineWeight * down;
    if (weight >= least) continue;
    least = weight;
    nearest.index = at / 4;
    nearest.distance = Math.max(across, down);
  }
  return nearest;
}

/** What is selected of the text of a page: from where it began to where it ends, in either order. */
export class PdfSelection<Page extends object> {
  page: Page | null = null;
  private letters: PageLetters = { text: '', places: new Float32Array() };
  private anchor = 0;
  private focus = 0;
  /** It follows the pointer. */
  isGrowing = false;

  private get from(): number {
    return Math.min(this.anchor, this.focus);
  }
  private get to(): number {
    return Math.max(this.anchor, this.focus);
  }
  get isEmpty(): boolean {
    return this.anchor === this.focus;
  }

  clear(): void {
    this.page = null;
    this.anchor = this.focus = 0;
    this.isGrowing = false;
  }

  /** Whether there is text at a point, or so near to it. */
  static isText(letters: PageLetters, x: number, y: number, reach: number): boolean {
    return findNearest(letters, x, y).distance <= reach;
  }

  /** The place between two letters that a point means. */
  private placeAt(x: number, y: number): number {
    const { index } = findNearest(this.letters, x, y);
    const { places } = this.letters;
    return index < 0 ? 0 : index + Number(x > (places[4 * index]! + places[4 * index + 2]!) / 2);
  }

  start(page: Page, letters: PageLetters, x: number, y: number): void {
    Object.assign(this, { page, letters, isGrowing: true });
    this.anchor = this.focus = this.placeAt(x, y);
  }
  grow(x: number, y: number): void {
    this.focus = this.placeAt(x, y);
  }

  selectWord(page: Page, letters: PageLetters, x: number, y: number): void {
    const { index } = findNearest(letters, x, y);
    const { text } = letters;
    let [start, end] = [index, index + 1];
    if (isWordLetter(text[index])) {
      while (isWordLetter(text[start - 1])) start--;
      while (isWordLetter(text[end])) end++;
    }
    Object.assign(this, { page, letters, anchor: start, focus: end, isGrowing: false });
  }
  selectAll(page: Page, letters: PageLetters): void {
    Object.assign(this, { page, letters, anchor: 0, focus: letters.text.length, isGrowing: false });
  }

  private placeOf(index: number): PdfRect {
    const [left = 0, top = 0, right = 0, bottom = 0] = this.letters.places.subarray(4 * index, 4 * index + 4);
    return [left, top, right, bottom];
  }

  /** The text; letters at places that are not to be read are left out. */
  getText(isHidden: (place: PdfRect) => boolean): string {
    let text = '';
    for (let index = this.from; index < this.to; index++)
      if (!isHidden(this.placeOf(index))) text += this.letters.text[index] ?? '';
    return text.replace(new RegExp(division, 'g'), '');
  }

  /** Where it stands, line by line. */
  getRects(): PdfRect[] {
    const lines: PdfRect[] = [];
    for (let index = this.from; index < this.to; index++) {
      const [left, top, right, bottom] = this.placeOf(index);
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
