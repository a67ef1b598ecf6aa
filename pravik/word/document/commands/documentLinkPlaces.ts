import { methodsOf } from '../../../common/base/methods.ts';
import type { PageDestination } from '../../../common/graphics/print/headings.ts';
import type { HyperlinkSettings } from '../../fields/hyperlinkSettings.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { OutlineEntry } from '../../paragraph/paragraphFields.ts';
import type { CDocument } from '../CDocument.ts';

/** A place that a link can lead to, and what settings of a link say of it. */
export interface LinkPlace {
  readonly kind:
    | 'start'
    | 'heading'
    | 'bookmark'
    | 'slide'
    | 'firstslide'
    | 'lastslide'
    | 'nextslide'
    | 'previousslide';
  /** What is written there. */
  readonly text: string;
  /** 0 for the topmost headings. */
  readonly level: number;
  readonly bookmark?: string;
  readonly heading?: object;
  readonly value?: string;
}

/** The beginning of a document has no mark of its own: programs know it by this name. */
const startName = '_top';

const everyHeading = { SkipEmptyParagraphs: true, SkipDrawings: true, OutlineStart: 1, OutlineEnd: 9 };

/** The places of a document that its own links lead to. */
export const documentLinkPlaces = methodsOf<CDocument>()({
  getLinkPlaces(): readonly LinkPlace[] {
    const headings: OutlineEntry[] = [];
    this.GetOutlineParagraphs(headings, everyHeading);
    const { BookmarksManager: bookmarks } = this;
    const names = Array.from({ length: bookmarks.GetCount() }, (_, index) => bookmarks.GetName(index));
    return [
      { kind: 'start', text: '', level: 0, bookmark: startName },
      ...headings.map(({ Paragraph: heading, Lvl: level }) => {
        const text = heading.GetText({ TabSymbol: ' ' }).replaceAll(/\s+/g, ' ').trim();
        return { kind: 'heading', text, level, heading } as const;
      }),
      ...names
        .filter((name) => !bookmarks.IsHiddenBookmark(name))
        .map((bookmark) => ({ kind: 'bookmark', text: bookmark, level: 0, bookmark }) as const),
    ];
  },

  /** A heading gets a bookmark with the first link to it. To be called within the step that makes the link. */
  bookmarkTarget(settings: HyperlinkSettings): void {
    const heading = settings.get_Heading?.() as Paragraph | null | undefined;
    if (!heading) return;
    const { BookmarksManager: bookmarks } = this;
    const name = bookmarks.GetNameForHeadingBookmark(heading);
    const known = bookmarks.GetBookmarkByName(name);
    if (!known && name) heading.addBookmarkAround(bookmarks.GetNewBookmarkId(), name, heading.Content.length - 1);
    // Two headings can begin alike.
    const isOwn = name && (!known || known[0].GetParagraph() === heading);
    settings.put_Bookmark?.(isOwn ? name : heading.AddBookmarkForRef());
  },

  findLinkTarget(url: string, _page: number): PageDestination | null | undefined {
    if (!url.startsWith('#')) return undefined;
    const name = url.slice(1);
    const [start] = this.BookmarksManager.GetBookmarkByName(name) ?? [];
    return start?.GetDestinationXY() ?? (name === startName ? { X: 0, Y: 0, PageNum: 0 } : null);
  },

  goToBookmark(name: string): void {
    const [start] = this.BookmarksManager.GetBookmarkByName(name) ?? [];
    if (!start && name !== startName) return;
    this.RemoveSelection();
    if (start) start.GoToBookmark();
    else this.MoveCursorToStartOfDocument();
    this.afterMove(true);
  },
});
