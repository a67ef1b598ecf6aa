/*
 * Turns what a person does with a comment into records for the engine. Most actions find the
 * comment by id, close or forget its open boxes and build a full record, which sendComment passes
 * on with all answers. The shown text is not altered here: that happens when the engine reports
 * the change. Only the flags for open boxes and the kept texts are touched directly. Changed or
 * added texts are checked for mentions after sending, as this needs the guid of the record.
 */
import type { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import type { Comment } from '../../model/Comment.ts';
import type { CommentList } from '../../view/comments/CommentList.ts';
import type { Comments } from './Comments.ts';

/**
 * What people do with comments. The engine gets the whole comment, and what is shown changes only when it tells so. The
 * answer false means that nothing was sent.
 */
export const commentActions = methodsOf<Comments>()({
  // Searches the panel's list alone. A comment of a group that is not listed is not found here;
  // findAnyComment covers those.
  findComment(id: string | number): Comment | undefined {
    return this.collection.findWhere({ uid: id });
  },

  /** Sends the comment with its answers, each as `change` leaves it; null takes an answer out. */
  sendComment(
    comment: Comment,
    record: kwe_CCommentData,
    change: (reply: kwe_CCommentData, id: string) => kwe_CCommentData | null = (reply) => reply,
    added?: kwe_CCommentData,
  ): true {
    // The record replaces the whole comment, so each answer has to be put in again: one that is
    // left out is thereby removed. They keep their order, and a new answer comes last.
    for (const reply of comment.get('replys')) {
      const changed = change(this.buildReplyComment(reply), reply.get('id'));
      if (changed) record.kwe_addReply(changed);
    }
    if (added) record.kwe_addReply(added);
    this.api!.kwe_changeComment(String(comment.get('uid')), record);
    return true;
  },

  /** Sends a new comment on the selection, or on the document as a whole. */
  addOwn(text: string, isOnDocument = false): kwe_CCommentData {
    // The record is returned because callers read its guid to check the mentions.
    const record = this.buildOwn(text);
    record.kwe_putDocumentFlag(isOnDocument);
    this.api!.kwe_addComment(record);
    return record;
  },
  /** Sends a text about a comment: an answer, or what the comment or one of its answers says from now on. */
  say(comment: Comment, replyId: string | null, box: string, text: string): kwe_CCommentData {
    // Works in three ways. With answers a and b and the replyId b, the text of b is replaced and a
    // is sent as it was. With the box 'answer', both stay and a new one follows. With neither, the
    // comment's own text changes.
    const record = this.buildComment(comment);
    const change = (said: kwe_CCommentData): void => {
      said.kwe_putText(text);
      this.putAuthor(said);
    };
    const isAnswer = box === 'answer';
    if (!replyId && !isAnswer) change(record);
    const changeReply = (reply: kwe_CCommentData, id: string): kwe_CCommentData => {
      if (id === replyId) change(reply);
      return reply;
    };
    this.sendComment(comment, record, changeReply, isAnswer ? this.buildOwn(text) : undefined);
    return record;
  },

  // Does nothing unless the host can send notices. The old text is passed when something was
  // changed and is missing for a new text.
  checkMentions(guid: string, text: string, oldText?: string): void {
    if (this.mode.canRequestSendNotify) this.view.pickEMail(guid, text, oldText);
  },

  onCreateComment(_view: unknown, text: string, isEdited = false, isReplyHidden = false, isOnDocument = false): void {
    if (this.api && text) {
      // Set before the comment is sent, since the engine's answer arrives in onApiAddComment,
      // which reads showPopover to decide whether to open the popover.
      Object.assign(this, {
        showPopover: true,
        editPopover: isEdited,
        hidereply: isReplyHidden,
        isSelectedComment: false,
        uids: [],
      });
      this.addOwn(text, isOnDocument);
      this.view.endNewComment();
    }
    // Also reached with an empty text, which sends nothing and puts the person back into the box.
    this.view.txtComment.focus();
  },

  onChangeComment(id: string | number, text: string): boolean {
    const comment = this.findComment(id);
    if (!text || !comment) return false;
    // Read before sending, because the engine's answer overwrites it and the check for mentions
    // compares old and new.
    const oldText = comment.get('comment');
    // The comment can be in the list and in the popover, so its box is closed in both places.
    for (const one of [comment, this.findPopupComment(id)]) one?.set({ editText: false, editTextInPopover: false });
    this.forgetTexts(id);
    this.checkMentions(this.say(comment, null, 'comment', text).kwe_getGuid(), text, oldText);
    return true;
  },

  onAddReplyComment(id: string | number, text: string): boolean {
    const comment = this.findComment(id);
    if (!text || !comment) return false;
    // An empty text has already returned above, so the kept text is dropped only when something is
    // really sent.
    this.forgetTexts(id);
    comment.set({ showReplyInPopover: false, showReply: false });
    this.checkMentions(this.say(comment, null, 'answer', text).kwe_getGuid(), text);
    return true;
  },

  onChangeReplyComment(id: string | number, replyId: string, text: string): boolean {
    const comment = this.findComment(id);
    if (!text || !comment) return false;
    const oldText = comment
      .get('replys')
      .find((reply) => reply.get('id') === replyId)
      ?.get('reply');
    this.forgetTexts(id);
    this.checkMentions(this.say(comment, replyId, '', text).kwe_getGuid(), text, oldText);
    return true;
  },

  onRemoveReplyComment(id: string | number, replyId: string): boolean {
    const comment = id && replyId ? this.findComment(id) : undefined;
    if (!comment) return false;
    // Returning null for the one answer leaves it out of the new record; the engine then stores
    // the comment without it.
    return this.sendComment(comment, this.buildComment(comment), (reply, one) => (one === replyId ? null : reply));
  },

  onRemoveComment(id: string | number): boolean {
    if (!this.findComment(id)) return false;
    // Closes the boxes while the comment can still be found. It leaves the list later, when the
    // engine calls onApiRemoveComment.
    this.closeEditing(id);
    this.api!.kwe_removeComment(String(id));
    return true;
  },

  /** Settles a comment, or opens one again. */
  onResolveComment(id: string | number): boolean {
    const comment = this.findComment(id);
    if (!comment) return false;
    const record = this.buildComment(comment);
    // Turns round the state that is shown now: an open comment is sent as solved, a solved one as
    // open.
    record.kwe_putSolved(!comment.get('resolved'));
    return this.sendComment(comment, record);
  },

  // What is open for writing

  onShowEditReplyComment(id: string | number, replyId: string, isInPopover = false): boolean {
    const comment = isInPopover ? this.findPopupComment(id) : this.findComment(id);
    const reply = comment?.get('replys').find((one) => one.get('id') === replyId);
    if (!comment || !reply) return false;
    reply.set(isInPopover ? 'editTextInPopover' : 'editText', true);
    // A flag on the answer changes nothing in the comment itself, so the comment gets a fresh
    // array to notice that something is new.
    comment.set('replys', [...comment.get('replys')]);
    return true;
  },

  // With an id, closes that comment's boxes and forgets its texts. In both cases the other
  // comments with begun text are collected and handed to clearEditing, separately for the panel
  // and the popover.
  closeEditing(id?: string | number): void {
    if (id !== undefined) {
      this.findPopupComment(id)?.set({ editTextInPopover: false, showReplyInPopover: false });
      this.forgetTexts(id);
    }
    // Without an id no comment is equal to undefined, so each begun one counts as other. With the
    // id 5, comment 5 is left out and the rest are kept.
    const isOther = (comment: Comment): boolean => comment.get('uid') !== id;
    const begun = (list?: CommentList): Set<Comment> => new Set(list?.begun.filter(isOther));
    this.collection.clearEditing(begun(this.view.commentsView), begun(this.popover?.commentsView));
    this.view.closeEmptyBox();
  },

  forgetTexts(id: string | number): void {
    // The id 5 matches the keys '5' and '5-R' with whatever follows, but not '51', which a plain
    // prefix test would hit. Deleting from a Map during its iteration is allowed.
    for (const key of this.subEditStrings.keys())
      if (key === String(id) || key.startsWith(`${id}-R`)) this.subEditStrings.delete(key);
  },
});
