/*
 * Gathers the headings of a document, from its outline or from its bookmarks, and writes them into
 * a print stream as one command. Both sources go through the same check for a text and a place,
 * and their order is kept. The document is known only by the few methods that the interfaces here
 * ask for.
 */
import type { PrintHeading } from '../../base/codes/printCommands.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import { writeCommand } from './commandStream.ts';

/** A place in the laid-out document. */
export interface PageDestination {
  PageNum: number;
  X: number;
  Y: number;
}

interface DocumentOutline {
  IsUse(): boolean;
  SetUse(isUse: boolean): void;
  GetElementsCount(): number;
  GetDestinationXY(index: number): PageDestination | null | undefined;
  GetLevel(index: number): number;
  GetText(index: number): string;
}

interface Bookmarks {
  GetCount(): number;
  GetName(index: number): string;
  IsHiddenBookmark(name: string): boolean;
  GetBookmarkStart(index: number): { GetDestinationXY(): PageDestination | null | undefined } | null | undefined;
}

/** What has no text or no place in the document gives no heading: nobody could see it, or it could lead nowhere. */
function addHeading(
  headings: PrintHeading[],
  destination: PageDestination | null | undefined,
  lvl: number,
  desc: string,
): void {
  if (destination && desc) headings.push({ lvl, page: destination.PageNum, x: destination.X, y: destination.Y, desc });
}

/** The headings of the document's outline. */
export function GetHeadingsByHeadings(document: { GetDocumentOutline(): DocumentOutline }): PrintHeading[] {
  const outline = document.GetDocumentOutline();
  const isUse = outline.IsUse();
  // An outline that is off is switched on for the reading. The `finally` switches it off again
  // even if a call throws, and one that was on is left alone.
  if (!isUse) outline.SetUse(true);
  try {
    const headings: PrintHeading[] = [];
    for (let i = 0; i < outline.GetElementsCount(); i++) {
      addHeading(headings, outline.GetDestinationXY(i), outline.GetLevel(i), outline.GetText(i));
    }
    return headings;
  } finally {
    if (!isUse) outline.SetUse(false);
  }
}

/** A heading for each visible bookmark. */
export function GetHeadingsByBookmarks(document: { GetBookmarksManager(): Bookmarks }): PrintHeading[] {
  const bookmarks = document.GetBookmarksManager();
  const headings: PrintHeading[] = [];
  for (let i = 0; i < bookmarks.GetCount(); i++) {
    const name = bookmarks.GetName(i);
    if (bookmarks.IsHiddenBookmark(name)) continue;
    // A bookmark without a start gives undefined, which addHeading passes over. All bookmarks lie
    // on level 0.
    addHeading(headings, bookmarks.GetBookmarkStart(i)?.GetDestinationXY(), 0, name);
  }
  return headings;
}

export function WriteHeadings(memory: CMemory, headings: readonly PrintHeading[]): void {
  // An empty list writes no command at all.
  if (headings.length > 0) writeCommand.ctHeadings(memory, headings);
}
