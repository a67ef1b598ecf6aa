import { kwe_CAnchorPosition, kwe_CCommentData } from '../../../common/api/kwe_CCommentData.ts';
import { matchReplies } from '../../../common/api/matchReplies.ts';
import {
  historydescription_Document_AddComment,
  historydescription_Document_ChangeComment,
  historydescription_Document_RemoveComment,
} from '../../../common/base/codes/historyDescriptions.ts';
import { CollaborativeEditing, g_specialPasteHelper } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { getUserInitials } from '../../../common/base/userInitials.ts';
import type { ViewPoint } from '../../../common/view/touch/types.ts';
import type { CComment } from '../../annotations/CComment.ts';
import { CCommentData } from '../../annotations/CCommentData.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

const minute = 60_000;

const guidOf = ({ m_nDurableId: id }: CCommentData): string =>
  id ? (id >>> 0).toString(16).toUpperCase().padStart(8, '0') : '';

/** Files may say the author's own time alone: it is taken for that of this place. */
function universalTime({ m_sQVTime, m_sTime }: CCommentData): string {
  if (m_sQVTime || !m_sTime) return m_sQVTime;
  const time = Number(m_sTime);
  return String(time + new Date(time).getTimezoneOffset() * minute);
}

/** What a comment, or an answer to one, says. */
export function recordOfData(data: CCommentData): kwe_CCommentData {
  const record = new kwe_CCommentData();
  record.kwe_putGuid(guidOf(data));
  record.kwe_putText(data.m_sText);
  record.kwe_putTime(data.m_sTime);
  record.kwe_putQuorvaneTime(universalTime(data));
  record.kwe_putUserId(data.m_sUserId);
  record.kwe_putUserName(data.m_sUserName);
  record.kwe_putSolved(data.m_bSolved);
  record.kwe_putUserData(data.m_sUserData);
  for (const reply of data.m_aReplies) record.kwe_addReply(recordOfData(reply));
  return record;
}

/** A comment as the interface has it. */
export function recordOfComment(comment: CComment): kwe_CCommentData {
  const record = recordOfData(comment.GetData());
  record.kwe_putId(comment.Id);
  record.kwe_putQuoteText(comment.GetQuoteText());
  record.kwe_putDocumentFlag(!comment.IsQuoted());
  return record;
}

/** The comment that a record says. What records don't know stays as it was in the comment before. */
export function dataOf(record: kwe_CCommentData, before?: CCommentData): CCommentData {
  const data = before?.Copy() ?? new CCommentData();
  if (record.kwe_getUserName() !== data.m_sUserName) {
    data.m_sInitials = getUserInitials(record.kwe_getUserName());
    data.m_sProviderId = 'None';
  }
  data.m_sText = record.kwe_getText();
  if (!before || universalTime(before) !== record.kwe_getQuorvaneTime()) {
    data.m_sTime = record.kwe_getTime();
    data.m_sQVTime = record.kwe_getQuorvaneTime();
  }
  data.m_sUserId = record.kwe_getUserId();
  data.m_sUserName = record.kwe_getUserName();
  data.m_bSolved = record.kwe_getSolved();
  data.m_sUserData = record.kwe_getUserData();
  const replies = record.kwe_getReplies();
  const matches = matchReplies(replies, before?.m_aReplies ?? [], (one) => [universalTime(one), one.m_sText]);
  data.m_aReplies = replies.map((reply) => dataOf(reply, matches.get(reply)));
  return data;
}

/** What the interface knows of comments, and where it shows some. */
export class ShownComments {
  known = new Set<string>();
  /** Those that others have changed and not shared yet, with who that was. */
  held: ReadonlyMap<string, string> = new Map();
  ids: readonly string[] = [];
  place: ViewPoint = { X: 0, Y: 0 };
  /** A new comment is being written. */
  isPlaceFollowed = false;
}

/** The way between the comments of a text document and the interface. */
export const commentsApi = methodsOf<kwe_docs_api>()({
  get commentedDocument(): CDocument | null {
    return this.logicDocument?.IsDocumentEditor() ? this.logicDocument : null;
  },

  /** Comments the selection, or the document as a whole. */
  kwe_addComment(record: kwe_CCommentData): void {
    const { commentedDocument: document } = this;
    const data = dataOf(record);
    data.takeDurableId();
    const add = (): void => void document!.AddComment(data, record.kwe_getDocumentFlag());
    document?.edit(historydescription_Document_AddComment, add, data.m_sText);
    record.kwe_putGuid(guidOf(data));
  },
  kwe_changeComment(id: string, record: kwe_CCommentData): void {
    const { commentedDocument: document } = this;
    const before = document?.Comments.Get_ById(id)?.GetData();
    if (!document || !before) return;
    const data = dataOf(record, before);
    document.edit(historydescription_Document_ChangeComment, () => document.EditComment(id, data));
  },
  kwe_removeComment(id: string): void {
    const { commentedDocument: document } = this;
    document?.edit(historydescription_Document_RemoveComment, () => document.RemoveComment(id));
  },
  /** Whether there are any: of this person, or at the cursor, where asked for. */
  kwe_hasComments(isMine: boolean, isCurrent: boolean): boolean {
    return (this.commentedDocument?.GetAllComments(isMine, isCurrent).length ?? 0) > 0;
  },
  /** Removes all comments; of this person alone, or those at the cursor alone, where asked for. */
  kwe_RemoveAllComments(isMine: boolean, isCurrent: boolean): void {
    const { commentedDocument: document } = this;
    const ids = document?.GetAllComments(isMine, isCurrent) ?? [];
    if (!document || ids.length === 0) return;
    document.edit(historydescription_Document_RemoveComment, () => {
      // Undo brings back the last one first: so they stand in the order that they had.
      for (const id of ids.toReversed()) document.RemoveComment(id, false);
    });
    const gone = ids.filter((id) => !document.Comments.Get_ById(id) && this.shownComments.known.delete(id));
    this.sendEvent('kwe_onRemoveComments', gone);
  },
  /** Settles them in the same way. */
  kwe_ResolveAllComments(isMine: boolean, isCurrent: boolean): void {
    const { commentedDocument: document } = this;
    const comments = (document?.GetAllComments(isMine, isCurrent) ?? [])
      .flatMap((id) => document!.Comments.Get_ById(id) ?? [])
      .filter((comment) => !comment.IsSolved());
    if (!document || comments.length === 0) return;
    document.edit(historydescription_Document_ChangeComment, () => {
      for (const comment of comments) comment.Set_Data(Object.assign(comment.GetData().Copy(), { m_bSolved: true }));
      document.Redraw(-1, -1);
    });
    this.sendEvent(
      'kwe_onChangeComments',
      comments.map((comment) => ({ id: comment.Id, record: recordOfComment(comment) })),
    );
  },
  kwe_selectComment(id: string): void {
    this.commentedDocument?.SelectComment(id, true);
  },
  /** "kwe_onShowComment" (ids, x, y) tells where; "kwe_onHideComment" that the comment is nowhere. */
  kwe_showComment(id: string, _isNew = false): void {
    this.commentedDocument?.ShowComment([id]);
  },
  /** Nobody looks at comments any more: none is the current one. */
  kwe_releaseComments(): void {
    this.shownComments.ids = [];
    this.commentedDocument?.SelectComment(null);
  },
  /** Marks commented text, where asked for that of settled comments, too. */
  kwe_markComments(isShown: boolean, isWithSolved: boolean): void {
    const { commentedDocument: document } = this;
    const comments = document?.Comments;
    if (!document || !comments || (comments.Is_Use() === isShown && comments.IsUseSolved() === isWithSolved)) return;
    comments.Set_Use(isShown);
    comments.SetUseSolved(isWithSolved);
    document.Redraw(-1, -1);
  },

  /** The line of the selection, across its page. */
  kwe_getAnchorPosition(): kwe_CAnchorPosition | null {
    const { commentedDocument: document } = this;
    if (!document) return null;
    const { X0, X1, Y } = document.GetSelectionAnchorPos();
    const point = this.WordControl.toView(X0, Y);
    return new kwe_CAnchorPosition(point.X, point.Y, X1 - X0);
  },
  /** While a new comment is written, "kwe_onDocumentPlaceChanged" tells that the document moves under it. */
  kwe_SetDocumentPlaceChangedEnabled(isEnabled: boolean): void {
    this.shownComments.isPlaceFollowed = isEnabled;
  },
  /** The corners of what is selected, in pixels of the view; of a caret its upper end twice, and its lower one. */
  kwe_GetSelectionBounds(): [number, number][] {
    const { left, top, right, bottom } = this.WordControl.MobileTouchManager.delegate.GetContextMenuPosition().Box;
    const corners = [
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
    ] as const;
    return corners.map(([x, y]) => {
      const { X, Y } = this.WordControl.toView(x, y);
      return [X, Y];
    });
  },
  /** Scrolls so that the selection is seen beside what covers the pages. */
  kwe_revealSelection(): void {
    this.logicDocument?.ScrollToTarget();
  },

  // What the document tells

  /** All comments of a document that was opened. */
  tellComments(): void {
    const { commentedDocument: document } = this;
    if (!document) return;
    const comments = Object.values(document.Comments.GetAllComments());
    this.shownComments.known = new Set(comments.map(({ Id }) => Id));
    this.sendEvent('kwe_onAddComments', comments.map(recordOfComment));
    const positions = document.Comments.UpdateAll();
    this.sync_ChangeCommentLogicalPosition(positions, comments.length);
  },
  sync_AddComment(id: string): void {
    const comment = this.commentedDocument?.Comments.Get_ById(id);
    if (!comment) return;
    const event = this.shownComments.known.has(id) ? 'kwe_onChangeCommentData' : 'kwe_onAddComment';
    this.shownComments.known.add(id);
    this.sendEvent(event, id, recordOfComment(comment));
  },
  sync_RemoveComment(id: string): void {
    if (this.shownComments.known.delete(id)) this.sendEvent('kwe_onRemoveComment', id);
  },
  /** Who else is at work on a comment. */
  tellHeldComments(): void {
    const { shownComments: shown } = this;
    const held = new Map<string, string>();
    for (const [member, ids] of CollaborativeEditing?.heldByOthers?.() ?? [])
      for (const id of ids) if (shown.known.has(id)) held.set(id, member);
    for (const id of shown.held.keys()) if (!held.has(id)) this.sendEvent('kwe_onUnLockComment', id);
    for (const [id, member] of held) if (!shown.held.has(id)) this.sendEvent('kwe_onLockComment', id, member);
    shown.held = held;
  },
  sync_ChangeCommentLogicalPosition(positions: Readonly<Record<string, number>>, _count: number): void {
    this.sendEvent('kwe_onChangeCommentLogicalPosition', positions);
  },
  /** Comments stand to the right of a place; where there is room on its other side, too, this is where that ends. */
  leftOfAnchor(_x: number): number | undefined {
    return undefined;
  },
  sync_ShowComment(ids: readonly string[], x: number, y: number): void {
    const { X, Y } = this.WordControl.toView(x, y);
    Object.assign(this.shownComments, { ids, place: { X, Y } });
    this.sendEvent('kwe_onShowComment', ids, X, Y, this.leftOfAnchor(X));
  },
  sync_HideComment(): void {
    this.shownComments.ids = [];
    this.sendEvent('kwe_onHideComment');
  },
  sync_UpdateCommentPosition(_id: string, x: number, y: number): void {
    const { ids, place } = this.shownComments;
    const { X, Y } = this.WordControl.toView(x, y);
    if (ids.length === 0 || (place.X === X && place.Y === Y)) return;
    this.shownComments.place = { X, Y };
    this.sendEvent('kwe_onUpdateCommentPosition', ids, X, Y, this.leftOfAnchor(X));
  },
  sync_DocumentPlaceChanged(): void {
    g_specialPasteHelper?.SpecialPasteButton_Update_Position?.();
    if (this.shownComments.isPlaceFollowed) this.sendEvent('kwe_onDocumentPlaceChanged');
  },
});
