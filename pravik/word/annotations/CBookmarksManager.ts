import type { ParaMath } from '../math/ParaMath.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CompareDocumentPositions, type DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { CParagraphBookmark } from './CParagraphBookmark.ts';
import { selectBetweenItems } from './moveCursorToItem.ts';
import { isMarkedRemoved, placeOfItem, textBetween } from './textPlaces.ts';

export type Bookmark = readonly [start: CParagraphBookmark, end: CParagraphBookmark];

/** What a bookmark that is still to be made is called. */
export interface NewMark {
  readonly id: string;
  readonly name: string;
}

/** What holds marks: it hands them to the manager in the order of the text. */
interface BookmarkSource {
  UpdateBookmarks(manager: CBookmarksManager): void;
}

const markInSource = /<w:bookmarkStart\b[^>]*\bw:name="([^"]*)"/g;
const tocPrefix = '_Toc';
const refPrefix = '_Ref';
const stepsOfNames = 1e8;
/** How much of a heading goes into the name of its bookmark. */
const headingLetters = 10;

/** Other programs take no longer names. */
export const longestName = 40;

/** A name that begins like another one. */
export function freeBookmarkName(former: string, ending: string, isTaken: (name: string) => boolean): string {
  const name = former.slice(0, longestName - ending.length) + ending;
  return isTaken(name) ? freeBookmarkName(former, `${ending}_`, isTaken) : name;
}

const leadingNumber = (text: string): number => Number.parseInt(text, 10) || 0;
const topOf = (mark: CParagraphBookmark): object | undefined => mark.GetDocumentPositionFromObject()[0]?.Class;

/** Knows the bookmarks of a document: pairs of marks in the text, gathered anew when marks have come or gone. */
export class CBookmarksManager {
  readonly LogicDocument: BookmarkSource;
  /** Start marks that wait for their ends. */
  BookmarksChars = new Map<string, CParagraphBookmark>();
  Bookmarks: Bookmark[] = [];
  private byName = new Map<string, Bookmark[]>();
  private withoutEnd = new Set<string>();
  private inEquations = new Set<string>();
  IdCounter = 0;
  IdCounterTOC = 0;
  IdCounterRef = 0;
  private needsUpdate = true;

  constructor(document: BookmarkSource) {
    this.LogicDocument = document;
  }

  IsNeedUpdate(): boolean {
    return this.needsUpdate;
  }
  SetNeedUpdate(isNeeded: boolean): void {
    this.needsUpdate = isNeeded;
  }

  Update(): void {
    if (this.needsUpdate) this.LogicDocument.UpdateBookmarks(this);
  }

  BeginCollectingProcess(): void {
    this.BookmarksChars.clear();
    this.Bookmarks = [];
    this.byName.clear();
    this.inEquations.clear();
  }

  EndCollectingProcess(): void {
    for (const mark of this.BookmarksChars.values()) mark.SetUse(false);
    this.withoutEnd = new Set([...this.BookmarksChars.values()].map((mark) => mark.GetBookmarkName().toLowerCase()));
    this.BookmarksChars.clear();
    for (const bookmark of this.Bookmarks) {
      const key = bookmark[0].GetBookmarkName().toLowerCase();
      const same = this.byName.get(key);
      if (same) same.push(bookmark);
      else this.byName.set(key, [bookmark]);
    }
    this.needsUpdate = false;
  }

  ProcessBookmarkChar(mark: object): void {
    if (!(mark instanceof CParagraphBookmark)) {
      const source = (mark as Partial<Pick<ParaMath, 'original'>>).original?.source ?? '';
      for (const [, name] of source.matchAll(markInSource)) this.inEquations.add(name!.toLowerCase());
      return;
    }
    const id = mark.GetBookmarkId();
    const start = this.BookmarksChars.get(id);
    if (mark.IsStart()) {
      if (start) mark.SetUse(false);
      else this.BookmarksChars.set(id, mark);
      this.countIds(mark);
    } else if (start) {
      start.SetUse(true);
      mark.SetUse(true);
      this.Bookmarks.push([start, mark]);
      this.BookmarksChars.delete(id);
    } else mark.SetUse(false);
  }

  private countIds(mark: CParagraphBookmark): void {
    const name = mark.GetBookmarkName();
    const numberBehind = (prefix: string): number => leadingNumber(name.slice(prefix.length));
    if (name.startsWith(tocPrefix)) this.IdCounterTOC = Math.max(this.IdCounterTOC, numberBehind(tocPrefix));
    else if (name.startsWith(refPrefix)) this.IdCounterRef = Math.max(this.IdCounterRef, numberBehind(refPrefix));
    this.IdCounter = Math.max(this.IdCounter, leadingNumber(mark.GetBookmarkId()));
  }

  // Queries

  GetCount(): number {
    this.Update();
    return this.Bookmarks.length;
  }
  GetName(index: number): string {
    this.Update();
    return this.Bookmarks[index]?.[0].GetBookmarkName() ?? '';
  }
  GetBookmarkStart(index: number): CParagraphBookmark | null {
    this.Update();
    return this.Bookmarks[index]?.[0] ?? null;
  }

  /** Whether a bookmark begins or ends in one of these lines. */
  isAnyIn(lines: ReadonlySet<Paragraph>): boolean {
    this.Update();
    return this.Bookmarks.flat().some((mark) => lines.has(mark.GetParagraph()!));
  }

  /** Such a mark is a part of the file that nobody here reads: what refers to it stays as it is. */
  isInEquation(name: string | null): boolean {
    this.Update();
    return name !== null && this.inEquations.has(name.toLowerCase());
  }

  /** Of two bookmarks with one name, links lead to the first whose text will stay. */
  GetBookmarkByName(name: string): Bookmark | null {
    const [first, ...others] = this.getBookmarksByName(name);
    if (!first || !others.length || !isMarkedRemoved(first)) return first ?? null;
    return others.find((one) => !isMarkedRemoved(one)) ?? first;
  }
  /**
   * While text that was moved is marked as removed, the bookmark is in both places. Names are the same in capital and small
   * letters.
   */
  getBookmarksByName(name: string): readonly Bookmark[] {
    this.Update();
    return this.byName.get(name.toLowerCase()) ?? [];
  }
  /** The starts of those that are in two places, where their text is only marked as removed. */
  getLeftBehind(): ReadonlySet<CParagraphBookmark> {
    this.Update();
    const left = new Set<CParagraphBookmark>();
    for (const [name, same] of this.byName) {
      const shown = same.length > 1 ? this.GetBookmarkByName(name) : null;
      for (const one of shown ? same : []) if (one !== shown && isMarkedRemoved(one)) left.add(one[0]);
    }
    return left;
  }
  /** Somebody has marked a place by that name, but its end is missing. */
  IsBookmarkWithoutEnd(name: string): boolean {
    return this.GetBookmarkByName(name) === null && this.withoutEnd.has(name.toLowerCase());
  }
  HaveBookmark(name: string): boolean {
    return this.GetBookmarkByName(name) !== null;
  }

  /** The name of a bookmark that holds a place. */
  GetBookmarkByDocPos(position: DocumentPosition | null | undefined): string | null {
    if (!position) return null;
    this.Update();
    const top = position[0]?.Class;
    for (const [start, end] of this.Bookmarks) {
      if (this.IsHiddenBookmark(start.GetBookmarkName()) || topOf(start) !== top || topOf(end) !== top) continue;
      const isBehindStart = CompareDocumentPositions(start.GetDocumentPositionFromObject(), position) <= 0;
      if (isBehindStart && CompareDocumentPositions(end.GetDocumentPositionFromObject(), position) > 0)
        return start.GetBookmarkName();
    }
    return null;
  }

  /** Names with a line before them are made by programs: lists of bookmarks leave them out. */
  IsHiddenBookmark(name: string): boolean {
    return name.startsWith('_');
  }

  /** A name that the document's own commands use. */
  IsInternalUseBookmark(name: string): boolean {
    return name === '_GoBack';
  }

  // New ones

  GetNewBookmarkId(): string {
    this.Update();
    return String(++this.IdCounter);
  }
  GetNewBookmarkNameTOC(): string {
    this.Update();
    return `${tocPrefix}${++this.IdCounterTOC}`;
  }
  /** For many new marks, this is asked before the first of them is in the text: after that all must be counted again. */
  getNewMarkForTOC(): NewMark {
    return { id: this.GetNewBookmarkId(), name: this.GetNewBookmarkNameTOC() };
  }
  /**
   * The next number would be the same in every document. Text that comes in from another one brings its references along:
   * without their clause, they must lead nowhere rather than to one that has the same name by chance.
   */
  GetNewBookmarkNameRef(): string {
    this.Update();
    this.IdCounterRef += 1 + Math.floor(Math.random() * stepsOfNames);
    return `${refPrefix}${this.IdCounterRef}`;
  }

  /** The name under which links lead to a heading: the beginning of its text. */
  GetNameForHeadingBookmark(paragraph?: Paragraph | null): string {
    if (!paragraph) return '';
    const text = paragraph.GetText().replace(/^[ \t]+|\s+$/g, '');
    const letters = text.slice(0, headingLetters).replace(/[ \t]/g, '_');
    return letters && `_${letters}`;
  }

  GetBookmarkText([start, end]: Bookmark): string {
    const [first, last] = [placeOfItem(start), placeOfItem(end)];
    return first && last ? textBetween(first, last) : '';
  }

  SelectBookmark(name: string): boolean {
    const [start, end] = this.GetBookmarkByName(name) ?? [];
    if (!start || !end) return false;
    if (selectBetweenItems(start, end)) return true;
    start.GoToBookmark();
    return false;
  }
}
