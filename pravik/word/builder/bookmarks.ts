/*
 * Lets scripts rename, refill, read, select and delete a bookmark, held as the two marks around
 * its text. Work on the document begins with a check that both marks still stand in it, and then
 * goes by the name on the start mark. Reading and refilling use the document's selection, so they
 * borrow it first; Select moves it for good.
 */
import { text, written } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { private_GetLogicDocument } from './frame.ts';
import { borrowSelection } from './personsSelection.ts';
import { ApiRange, positionOf, selectRange } from './range.ts';
import { readTextOptions, textOptions } from './textOptions.ts';

/**
 * SetName and SetText put other marks into the same wrapper, so a script can go on using it.
 */
export class ApiBookmark extends Wrapper {
  constructor(
    public Start: CParagraphBookmark,
    public End: CParagraphBookmark,
  ) {
    super();
  }
}

/**
 * One mark without a place, or in a paragraph out of use, is enough to fail.
 */
const isInUse = ({ Start, End }: ApiBookmark): boolean =>
  [Start, End].every((mark) => mark.GetPosInParent() >= 0 && mark.GetParagraph()?.IsUseInDocument());

export function bookmarkNamed(name: string): ApiBookmark | null {
  const marks = private_GetLogicDocument().BookmarksManager.GetBookmarkByName(name);
  return marks && new ApiBookmark(...marks);
}

const bookmark = methodFor<ApiBookmark>();
addWrapperMethods('ApiBookmark', ApiBookmark, 'bookmark', {
  GetName: bookmark([], ({ Start }) => Start.GetBookmarkName()),
  IsUseInDocument: bookmark([], isInUse),
  SetName: bookmark(
    [text()],
    (own, name) => {
      // Checked first, as the bookmark's own name would otherwise count as taken.
      if (name === own.Start.GetBookmarkName()) return true;
      if (!name || !isInUse(own) || private_GetLogicDocument().BookmarksManager.HaveBookmark(name)) return false;
      own.Start = own.Start.ChangeBookmarkName(name) ?? own.Start;
      own.End = own.End.ChangeBookmarkName(name) ?? own.End;
      return true;
    },
    { refused: false },
  ),
  /** The new text stands where the old one did, in its look. */
  SetText: bookmark(
    [written()],
    (own, value) => {
      const document = private_GetLogicDocument();
      // Read before the old text goes, since the bookmark is made again under it below.
      const name = own.Start.GetBookmarkName();
      if (!value || !isInUse(own)) return false;
      borrowSelection(document);
      document.GoToBookmark(name, true);
      // An empty bookmark selects nothing, so there is nothing to remove.
      if (document.IsSelectionUse()) document.onTarget('Remove', 1, false, true, true);
      document.onTarget('EnterText', value);
      const run = document.GetCurrentParagraph(true)?.getCurrentRun();
      if (!run) return false;
      const end = run.State.ContentPos;
      // The cursor stands behind the new text, which must lie in this one run. Letters are counted
      // by code points: with 'new' and the cursor at 7, the range is 4 to 7.
      const [start, behind] = [end - [...value].length, end].map((index) => positionOf({ run, index }));
      selectRange(new ApiRange(start!, behind!), false);
      document.AddBookmark(name);
      const marks = document.BookmarksManager.GetBookmarkByName(name);
      if (!marks) return false;
      // The bookmark added above has marks of its own; the old pair is given up.
      [own.Start, own.End] = marks;
      return true;
    },
    { refused: false },
  ),
  GetText: bookmark([textOptions], (own, options) => {
    const document = private_GetLogicDocument();
    if (!isInUse(own)) return '';
    borrowSelection(document);
    document.GoToBookmark(own.Start.GetBookmarkName(), true);
    return document.IsSelectionUse() ? (document.GetSelectedText(false, readTextOptions(options)) ?? '') : '';
  }),
  Select: bookmark([], (own) => {
    if (!isInUse(own)) return false;
    private_GetLogicDocument().GoToBookmark(own.Start.GetBookmarkName(), true);
    return true;
  }),
  Delete: bookmark([], (own) => {
    if (!isInUse(own)) return false;
    private_GetLogicDocument().removeBookmark(own.Start.GetBookmarkName());
    return true;
  }),
});
