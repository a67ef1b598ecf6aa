/*
 * Translates the marks between runs into items of the binary format and back: bookmarks,
 * permissions, ends of moved ranges and comment marks. Reading enters through readMark, and
 * through readReference for a comment's sign inside a run; writing enters through writeMark, which
 * hands moves to writeMove. The two ends of a pair find each other through the reading result:
 * moveRanges holds opened ranges by id, commentEnds holds end marks by comment number. The start
 * of a move must therefore be read before its end. In writing, the name-to-id maps and the counter
 * in params join the ends of moves.
 */
import {
  c_oSerBookmark as Bookmark,
  c_oSerCommentsType as Comment,
  c_oSerMoveRange as Move,
  c_oSerParType as P,
  c_oSerPermission as Permission,
  c_oSerRunType as R,
} from '../../common/base/codes/binary/documentBinary.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import type { Keeping } from '../../common/base/records/keptItems.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { ParaComment } from '../annotations/ParaComment.ts';
import {
  ParagraphPermBase,
  ParagraphPermEnd,
  ParagraphPermStart,
  type PermissionFields,
} from '../annotations/permissionMarks.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CParaRevisionMove, type CRunRevisionMove } from '../review/moveMarks.ts';
import { byte, type ItemField, type ItemInput, ItemList, type ItemOutput, inside, long, text } from './ItemList.ts';
import { authorFields } from './reviewItems.ts';
import { textItems } from './textItems.ts';

// Marks between the runs of a paragraph: of bookmarks, of comments, and of what people may edit.

const leftPrefix = '_Left_';
/**
 * A file has one bookmark of each name. Text that was moved and is only marked as removed keeps its own under another one:
 * whoever rejects the removal finds it again.
 */
const bookmarkName: ItemField<CParagraphBookmark> = {
  items: [Bookmark.BookmarkName],
  // One prefix is taken off: `_Left_abc` is read as `abc`, while `abc` stays as it is.
  read({ stream }, mark, _item, length) {
    const name = stream.GetString2LE(length);
    mark.BookmarkName = name.startsWith(leftPrefix) ? name.slice(leftPrefix.length) : name;
  },
  // The mark object itself is looked up, not its name, so two marks of one name can be written
  // differently.
  write({ memory, params }, framing, mark) {
    const prefix = params.leftBookmarks.has(mark) ? leftPrefix : '';
    framing.text(memory, Bookmark.BookmarkName, prefix + mark.BookmarkName);
  },
};

/** What concerns columns of tables is kept with the mark. */
const startOfBookmark = new ItemList<CParagraphBookmark>(items, [
  text<CParagraphBookmark>(Bookmark.BookmarkId, 'BookmarkId'),
  bookmarkName,
]);
/**
 * An end carries the id alone; that is what ties it to the start, where the name stands.
 */
const endOfBookmark = new ItemList<CParagraphBookmark>(items, [
  text<CParagraphBookmark>(Bookmark.BookmarkId, 'BookmarkId'),
]);

/**
 * Starts and ends share this list. It fills a plain object, from which readMark builds the right
 * class.
 */
const permission = new ItemList<PermissionFields>(items, [
  text<PermissionFields>(Permission.Id, 'id'),
  long<PermissionFields>(Permission.ColFirst, 'colFirst'),
  long<PermissionFields>(Permission.ColLast, 'colLast'),
  byte<PermissionFields>(Permission.DisplacedByCustomXml, 'displacedByCustomXml'),
  text<PermissionFields>(Permission.Ed, 'ed'),
  byte<PermissionFields>(Permission.EdGroup, 'edGrp'),
]);

interface MoveRange {
  name: string;
  info: ReviewInfo;
}
/**
 * The id is left to readMove and writeMove: it serves to pair the ends and is worked out anew when
 * writing.
 */
const moveRange = new ItemList<MoveRange>(
  items,
  [text<MoveRange>(Move.Name, 'name'), ...inside(({ info }: MoveRange) => info, authorFields(Move))],
  { elsewhere: [Move.Id] },
);

/** Both ends of a range have one id; the two ranges of a move have one name. */
function readMove(input: ItemInput, length: number, isStart: boolean, isFrom: boolean): CParaRevisionMove | null {
  const { stream, result } = input;
  const start = stream.cur;
  // The items are gone through twice: here for name and author, then again from the start for the
  // id, which this list does not store.
  const range = moveRange.read(input, length, { name: '', info: new ReviewInfo() });
  stream.Seek2(start);
  let id = -1;
  items.read(stream, length, (part) => {
    if (part === Move.Id) id = stream.GetLong();
  });
  // Looked up before a start enters itself below, so a start that repeats an id takes the place of
  // the earlier one.
  const opened = result.moveRanges.get(id);
  // An end takes its name and author from its start, so without one there is nothing to build it
  // from.
  if (!isStart && !opened) return null;
  // A start without a name gets one from its id: 7 gives `move7`. The end receives a copy of the
  // review info, so that changing one mark leaves the other alone.
  const mark = isStart
    ? new CParaRevisionMove(true, isFrom, range.name || `move${id}`, range.info)
    : new CParaRevisionMove(false, isFrom, opened!.GetMarkId(), opened!.GetReviewInfo().Copy());
  if (isStart) result.moveRanges.set(id, mark);
  // The kept items were gathered on the temporary range and must move to the mark, where writeMove
  // looks for them.
  return Object.assign(mark, { kept: (range as Keeping).kept });
}

type MoveMark = CParaRevisionMove | CRunRevisionMove;

/**
 * The first mark of a name draws an id from the counter, and its partner finds it in the map. With
 * the counter at 5, the start and end of a source range `m` both get 5, and the target range `m`
 * then gets 6.
 */
export function writeMove(out: ItemOutput, mark: MoveMark): void {
  const { memory, params } = out;
  const isFrom = mark.IsFrom();
  // The two ranges of a move share their name, so one map for both would give them the same id.
  const ids = isFrom ? params.moveRangeFromNameToId : params.moveRangeToNameToId;
  const name = mark.GetMarkId();
  const id = ids.get(name) ?? params.trackRevisionId++;
  ids.set(name, id);
  const [start, end] = isFrom ? [P.MoveFromRangeStart, P.MoveFromRangeEnd] : [P.MoveToRangeStart, P.MoveToRangeEnd];
  const opened = items.open(memory, mark.IsStart() ? start : end);
  items.long(memory, Move.Id, id);
  // Name and author go out with the start alone, which is where readMove takes them from for the
  // end.
  if (mark.IsStart())
    moveRange.write(out, Object.assign({ name, info: mark.GetReviewInfo() }, { kept: (mark as Keeping).kept }));
  closeItem(memory, opened);
}

/**
 * An end is remembered under its number in the file, so that a reference read later can hand it
 * its text properties.
 */
function commentMark({ result }: ItemInput, number: number, isStart: boolean): ParaComment | null {
  const comment = result.comments.get(number);
  if (!comment) return null;
  const mark = new ParaComment(isStart, comment.Id);
  if (!isStart) result.commentEnds.set(number, mark);
  return mark;
}

/** The sign by which a file refers to a comment stands behind its text; a comment without a text stands at the sign. */
export function readReference(input: ItemInput, number: number, textPr: CTextPr): ParaComment[] {
  // If the end was read already, no marks are made. Otherwise both are made here, and making the
  // end also enters it in commentEnds.
  const marks = input.result.commentEnds.has(number)
    ? []
    : [commentMark(input, number, true), commentMark(input, number, false)].filter((mark) => mark !== null);
  // This lookup has to follow the step above, which may just have added the end.
  const end = input.result.commentEnds.get(number);
  if (end) end.ReferencePr = textPr;
  return marks;
}

/** Null for an item that is no mark, and for a mark of a comment that the file lacks. */
export function readMark(input: ItemInput, item: number, length: number): CParagraphContentBase | null {
  switch (item) {
    case P.BookmarkStart:
      return startOfBookmark.read(input, length, new CParagraphBookmark(true));
    case P.BookmarkEnd:
      return endOfBookmark.read(input, length, new CParagraphBookmark(false));
    case P.PermStart:
    case P.PermEnd: {
      // Kept items are carried over by hand, since they belong to the object that was read and not
      // to the new mark.
      const fields: PermissionFields & Keeping = permission.read(input, length, {});
      const Mark = item === P.PermStart ? ParagraphPermStart : ParagraphPermEnd;
      return Object.assign(Mark.fromObject(fields), { kept: fields.kept });
    }
    case P.MoveFromRangeStart:
    case P.MoveToRangeStart:
      return readMove(input, length, true, item === P.MoveFromRangeStart);
    case P.MoveFromRangeEnd:
    case P.MoveToRangeEnd:
      return readMove(input, length, false, item === P.MoveFromRangeEnd);
    case P.CommentStart:
    case P.CommentEnd: {
      let number = -1;
      items.read(input.stream, length, (part) => {
        if (part === Comment.Id) number = input.stream.GetLong();
      });
      return commentMark(input, number, item === P.CommentStart);
    }
    default:
      return null;
  }
}

/**
 * Moves are not counted here, although writeMark accepts a CParaRevisionMove as well.
 */
export const isMark = (item: CParagraphContentBase): boolean =>
  item instanceof CParagraphBookmark || item instanceof ParagraphPermBase || item instanceof ParaComment;

/** Writes a mark; false for an item that is none. */
export function writeMark(out: ItemOutput, mark: CParagraphContentBase): boolean {
  const { memory } = out;
  // The callback runs between opening and closing, so calls inside one another give nested items,
  // as for the run of a comment's sign.
  const within = (item: number, write: () => void): void => {
    const opened = items.open(memory, item);
    write();
    closeItem(memory, opened);
  };
  if (mark instanceof CParagraphBookmark) {
    if (mark.IsStart()) within(P.BookmarkStart, () => startOfBookmark.write(out, mark));
    else within(P.BookmarkEnd, () => endOfBookmark.write(out, mark));
  } else if (mark instanceof ParagraphPermBase) {
    // The mark calls its id `rangeId`, the item list calls it `id`.
    const { rangeId: id, colFirst, colLast, displacedByCustomXml, ed, edGrp } = mark;
    const fields = { id, colFirst, colLast, displacedByCustomXml, ed, edGrp, kept: (mark as Keeping).kept };
    within(mark instanceof ParagraphPermStart ? P.PermStart : P.PermEnd, () => permission.write(out, fields));
  } else if (mark instanceof ParaComment) {
    // A mark whose comment is gone writes nothing, yet the result is true: it was a mark and has
    // been dealt with.
    const comment = mark.GetComment();
    // Answers stand on the same text as what they answer.
    for (const number of comment ? out.params.commentNumbers(comment) : []) {
      // If the numbers are 4, 5 and 6, a start gives three items in a row. An end gives three too,
      // with a run holding the sign of that number behind each.
      within(mark.IsCommentStart() ? P.CommentStart : P.CommentEnd, () => items.long(memory, Comment.Id, number));
      if (!mark.IsCommentStart())
        within(P.Run, () => {
          // readReference sets ReferencePr; a mark without it falls back on the common properties
          // in params.
          within(R.rPr, () => textItems.write(out, mark.ReferencePr ?? out.params.commentReference));
          within(R.Content, () => items.long(memory, R.CommentReference, number));
        });
    }
  } else if (mark instanceof CParaRevisionMove) writeMove(out, mark);
  else return false;
  return true;
}
