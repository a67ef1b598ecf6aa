import {
  c_oSerBookmark as Bookmark,
  c_oSerCommentsType as Comment,
  c_oSerParType as P,
  c_oSerPermission as Permission,
  c_oSerRunType as R,
} from '../../common/base/codes/documentBinary.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { ParaComment } from '../annotations/ParaComment.ts';
import {
  ParagraphPermBase,
  ParagraphPermEnd,
  ParagraphPermStart,
  type PermissionFields,
} from '../annotations/permissionMarks.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { byte, type ItemInput, ItemList, type ItemOutput, long, text } from './ItemList.ts';

// Marks between the runs of a paragraph: of bookmarks, of comments, and of what people may edit.

/** What concerns columns of tables is kept with the mark. */
const startOfBookmark = new ItemList<CParagraphBookmark>(items, [
  text<CParagraphBookmark>(Bookmark.BookmarkId, 'BookmarkId'),
  text<CParagraphBookmark>(Bookmark.BookmarkName, 'BookmarkName'),
]);
const endOfBookmark = new ItemList<CParagraphBookmark>(items, [
  text<CParagraphBookmark>(Bookmark.BookmarkId, 'BookmarkId'),
]);

const permission = new ItemList<PermissionFields>(items, [
  text<PermissionFields>(Permission.Id, 'id'),
  long<PermissionFields>(Permission.ColFirst, 'colFirst'),
  long<PermissionFields>(Permission.ColLast, 'colLast'),
  byte<PermissionFields>(Permission.DisplacedByCustomXml, 'displacedByCustomXml'),
  text<PermissionFields>(Permission.Ed, 'ed'),
  byte<PermissionFields>(Permission.EdGroup, 'edGrp'),
]);

/** Null for an item that is no mark, and for a mark of a comment that the file lacks. */
export function readMark(input: ItemInput, item: number, length: number): CParagraphContentBase | null {
  switch (item) {
    case P.BookmarkStart:
      return startOfBookmark.read(input, length, new CParagraphBookmark(true));
    case P.BookmarkEnd:
      return endOfBookmark.read(input, length, new CParagraphBookmark(false));
    case P.PermStart:
      return ParagraphPermStart.fromObject(permission.read(input, length, {}));
    case P.PermEnd:
      return ParagraphPermEnd.fromObject(permission.read(input, length, {}));
    case P.CommentStart:
    case P.CommentEnd: {
      let number = -1;
      items.read(input.stream, length, (part) => {
        if (part === Comment.Id) number = input.stream.GetLong();
      });
      const comment = input.result.comments.get(number);
      return comment ? new ParaComment(item === P.CommentStart, comment.Id) : null;
    }
    default:
      return null;
  }
}

/** Writes a mark; false for an item that is none. */
export function writeMark(out: ItemOutput, mark: CParagraphContentBase): boolean {
  const { memory } = out;
  const within = (item: number, write: () => void): void => {
    const opened = items.open(memory, item);
    write();
    closeItem(memory, opened);
  };
  if (mark instanceof CParagraphBookmark) {
    if (mark.IsStart()) within(P.BookmarkStart, () => startOfBookmark.write(out, mark));
    else within(P.BookmarkEnd, () => endOfBookmark.write(out, mark));
  } else if (mark instanceof ParagraphPermBase) {
    const { rangeId: id, colFirst, colLast, displacedByCustomXml, ed, edGrp } = mark;
    const fields = { id, colFirst, colLast, displacedByCustomXml, ed, edGrp };
    within(mark instanceof ParagraphPermStart ? P.PermStart : P.PermEnd, () => permission.write(out, fields));
  } else if (mark instanceof ParaComment) {
    const comment = mark.GetComment();
    // Answers stand on the same text as what they answer.
    for (const number of comment ? out.params.commentNumbers(comment) : []) {
      within(mark.IsCommentStart() ? P.CommentStart : P.CommentEnd, () => items.long(memory, Comment.Id, number));
      if (!mark.IsCommentStart())
        within(P.Run, () => within(R.Content, () => items.long(memory, R.CommentReference, number)));
    }
  } else return false;
  return true;
}
