import { kwe_CAnchorPosition, kwe_CCommentData } from '../../common/api/kwe_CCommentData.ts';
import { matchReplies } from '../../common/api/matchReplies.ts';
import { ToldComments } from '../../common/api/ToldComments.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { Range } from '../base/Range.ts';
import {
  addComment,
  type CellComment,
  type CommentThread,
  changeComment,
  commentAt,
  commentsOf,
  personOf,
  removeComment,
  type Said,
  type ShownComment,
  say,
  shownComment,
  timeOf,
} from '../comments/CellComment.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

const minute = 60_000;

/** A comment with the cell that it stands on. */
interface PlacedComment {
  readonly id: string;
  readonly ws: Worksheet;
  readonly comment: CellComment;
}

/** What the interface knows of the comments, and which of them it shows. */
export class ShownCellComments extends ToldComments {
  lists: (readonly CellComment[])[] = [];
  id: string | null = null;
  place = '';
  /** Its cell has still to come in sight. */
  isWaiting = false;
}

const idOf = (ws: Worksheet, { thread, row, col }: CellComment): string =>
  `${ws.getId()} ${thread?.id ?? `${row},${col}`}`;

function putSaid(record: kwe_CCommentData, { author, userId, text, time }: Said): void {
  record.kwe_putText(text);
  record.kwe_putUserId(userId);
  record.kwe_putUserName(author);
  if (!time) return;
  record.kwe_putTime(String(time.getTime() - time.getTimezoneOffset() * minute));
  record.kwe_putQuorvaneTime(String(time.getTime()));
}

function recordOf({ id, ws, comment }: PlacedComment): kwe_CCommentData {
  const { isSolved, said } = shownComment(ws, comment);
  const { row, col } = comment;
  const record = new kwe_CCommentData();
  record.kwe_putId(id);
  record.kwe_putGuid(comment.thread?.id ?? '');
  record.kwe_putQuoteText(`${ws.getName()} ${new Range(col, row, col, row).getName()}`);
  record.kwe_putSolved(isSolved);
  putSaid(record, said[0]!);
  for (const one of said.slice(1)) {
    const reply = new kwe_CCommentData();
    putSaid(reply, one);
    record.kwe_addReply(reply);
  }
  return record;
}

/** Gives a thread what a record says. */
export function changeThread(ws: Worksheet, thread: CommentThread, record: kwe_CCommentData): void {
  const { workbook } = ws;
  const put = (said: CommentThread, one: kwe_CCommentData): void => {
    said.text = one.kwe_getText();
    said.personId = personOf(workbook, one.kwe_getUserName(), one.kwe_getUserId());
  };
  put(thread, record);
  thread.done = record.kwe_getSolved() || null;
  const replies = record.kwe_getReplies();
  const matches = matchReplies(replies, thread.replies, (one) => [String(timeOf(one)?.getTime()), one.text ?? '']);
  thread.replies = replies.map((reply) => {
    const known = matches.get(reply);
    if (!known) {
      const time = new Date(Number(reply.kwe_getQuorvaneTime()) || Date.now());
      return say(workbook, reply.kwe_getUserName(), reply.kwe_getText(), reply.kwe_getUserId(), time);
    }
    put(known, reply);
    return known;
  });
}

/** Comments on cells, as the interface of all editors knows comments. */
export const commentsApi = methodsOf<kwe_spreadsheet_api>()({
  /** All comments, in the order of the sheets and their rows. */
  placedComments(): PlacedComment[] {
    const sheets = this.workbook?.aWorksheets.filter((ws) => !ws.getHidden()) ?? [];
    return sheets.flatMap((ws) =>
      commentsOf(ws)
        .toSorted((one, other) => one.row - other.row || one.col - other.col)
        .map((comment) => ({ id: idOf(ws, comment), ws, comment })),
    );
  },
  findPlacedComment(id: string): PlacedComment | undefined {
    return this.placedComments().find((one) => one.id === id);
  },
  commentAtCursor(): PlacedComment | null {
    const { sheet: ws, activeCell } = this.view;
    const comment = ws && commentAt(ws, activeCell.r1, activeCell.c1);
    return comment ? { id: idOf(ws, comment), ws, comment } : null;
  },
  commentOfCell(): kwe_CCommentData | null {
    const placed = this.commentAtCursor();
    return placed && recordOf(placed);
  },
  /** The comment on the active cell. */
  kwe_getCommentAtCursor(): string | null {
    return this.commentAtCursor()?.id ?? null;
  },

  /** Comments on the active cell. */
  kwe_addComment(record: kwe_CCommentData): void {
    const { r1, c1 } = this.view.activeCell;
    const { sheet } = this.view;
    if (!sheet || !this.canComment()) return;
    this.view.edit(() =>
      addComment(sheet, r1, c1, record.kwe_getUserName(), record.kwe_getText(), record.kwe_getUserId()),
    );
    record.kwe_putGuid(commentAt(sheet, r1, c1)?.thread?.id ?? '');
  },
  kwe_changeComment(id: string, record: kwe_CCommentData): void {
    const found = this.findPlacedComment(id);
    if (!found || !this.canComment()) return;
    const { ws, comment } = found;
    const isShown = this.shownComments.id === id;
    this.view.edit(() => changeComment(ws, comment.row, comment.col, (thread) => changeThread(ws, thread, record)));
    const now = commentAt(ws, comment.row, comment.col);
    // An old note that was answered has a name of its own from now on.
    if (isShown && now && idOf(ws, now) !== id) this.kwe_showComment(idOf(ws, now));
  },
  kwe_removeComment(id: string): void {
    this.removeComments([this.findPlacedComment(id)].filter((one) => one !== undefined));
  },
  removeComments(comments: readonly PlacedComment[]): void {
    if (comments.length === 0 || !this.canComment()) return;
    this.view.edit(() => {
      for (const { ws, comment } of comments) removeComment(ws, comment.row, comment.col);
    });
  },
  /** Another person may have the same name: the account tells, where it is known. */
  isOwnComment({ said: [first] }: ShownComment): boolean {
    const { author = '', userId = '' } = first ?? {};
    return userId === author ? author === this.DocInfo?.get_UserName() : userId === this.DocInfo?.get_UserId?.();
  },
  /** All comments, or of them those that this person began, or the one at the cursor. */
  chosenComments(isMine: boolean, isCurrent: boolean): PlacedComment[] {
    const current = this.kwe_getCommentAtCursor();
    return this.placedComments().filter(
      ({ id, ws, comment }) =>
        (!isCurrent || id === current) && (!isMine || this.isOwnComment(shownComment(ws, comment))),
    );
  },
  kwe_hasComments(isMine: boolean, isCurrent: boolean): boolean {
    return this.chosenComments(isMine, isCurrent).length > 0;
  },
  kwe_RemoveAllComments(isMine: boolean, isCurrent: boolean): void {
    this.removeComments(this.chosenComments(isMine, isCurrent));
  },
  kwe_ResolveAllComments(isMine: boolean, isCurrent: boolean): void {
    const comments = this.chosenComments(isMine, isCurrent);
    if (comments.length === 0 || !this.canComment()) return;
    this.view.edit(() => {
      for (const { ws, comment } of comments)
        changeComment(ws, comment.row, comment.col, (thread) => {
          thread.done = true;
        });
    });
  },

  /** Goes to the cell of a comment. */
  kwe_selectComment(id: string): void {
    const found = this.findPlacedComment(id);
    if (!found) return;
    const { view } = this;
    const { row, col } = found.comment;
    if (view.sheet !== found.ws) view.showSheet(found.ws.getIndex());
    const cell = new Range(col, row, col, row);
    view.select(cell);
    view.reveal(cell);
  },
  kwe_showComment(id: string, _isNew = false): void {
    this.shownComments.id = id;
    this.shownComments.place = '';
    const anchor = this.kwe_getAnchorPosition();
    this.shownComments.isWaiting = !anchor;
    if (anchor)
      this.sendEvent(
        'kwe_onShowComment',
        [id],
        anchor.kwe_getX() + anchor.kwe_getWidth(),
        anchor.kwe_getY(),
        anchor.kwe_getX(),
      );
    // Meanwhile, the comment of another cell would be taken for it.
    else this.sendEvent('kwe_onHideComment');
  },
  kwe_releaseComments(): void {
    this.shownComments.id = null;
  },
  /** Goes to the next comment, and from the last one to the first. */
  kwe_showNextComment(): void {
    const { sheet, activeCell } = this.view;
    const index = sheet?.getIndex() ?? 0;
    const list = this.placedComments();
    const isBehind = ({ ws, comment: { row, col } }: PlacedComment): boolean =>
      ws.getIndex() > index ||
      (ws === sheet && (row > activeCell.r1 || (row === activeCell.r1 && col > activeCell.c1)));
    const next = list.find(isBehind) ?? list[0];
    if (next) this.kwe_selectComment(next.id);
  },

  /** Files have no place for comments on a workbook as a whole. */
  kwe_hasDocumentComments(): boolean {
    return false;
  },

  // Places, in pixels of the document's area

  /** The active cell. */
  kwe_getAnchorPosition(): kwe_CAnchorPosition | null {
    const { view } = this;
    const box = view.sheet && view.isInView(view.activeCell) ? view.boxInView(view.activeCell) : null;
    if (!box) return null;
    const grid = view.grid.getBoundingClientRect();
    const area = document.getElementById(this.elementId)!.getBoundingClientRect();
    return new kwe_CAnchorPosition(grid.left - area.left + box.x, grid.top - area.top + box.y, box.w);
  },
  kwe_revealSelection(): void {
    this.view.reveal(this.view.activeCell);
  },

  // What the interface hears

  /** Another cell is active: its comment is shown. */
  showCommentOfCell(): void {
    const id = this.kwe_getCommentAtCursor();
    if (id === this.shownComments.id) return;
    if (id) this.kwe_showComment(id);
    else {
      this.shownComments.id = null;
      this.sendEvent('kwe_onHideComment');
    }
  },
  /** The sheet has moved in its view. A cell out of sight takes its comment along. */
  followComments(): void {
    const { shownComments: shown } = this;
    if (!shown.id) return;
    const anchor = this.kwe_getAnchorPosition();
    if (shown.isWaiting) {
      if (anchor) this.kwe_showComment(shown.id);
      return;
    }
    const [x, y] = anchor ? [anchor.kwe_getX() + anchor.kwe_getWidth(), anchor.kwe_getY()] : [0, -1];
    if (shown.place === `${x} ${y}`) return;
    shown.place = `${x} ${y}`;
    this.sendEvent('kwe_onUpdateCommentPosition', [shown.id], x, y, anchor?.kwe_getX());
  },

  /** Compares the comments with what was told of them: edits, undo and moved cells all change them. */
  tellComments(): void {
    const { shownComments: shown, workbook } = this;
    const lists = workbook?.aWorksheets.map((ws) => commentsOf(ws)) ?? [];
    if (lists.length === shown.lists.length && lists.every((list, index) => list === shown.lists[index])) return;
    shown.lists = lists;
    shown.tell(this.placedComments().map(recordOf), (event, ...data) => this.sendEvent(event, ...data));
  },
});
