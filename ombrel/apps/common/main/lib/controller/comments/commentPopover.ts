import type { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { quietNotice } from '../../component/quietNotice.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Comment } from '../../model/Comment.ts';
import { commentTexts as t } from '../../view/comments/texts.ts';
import { ReviewPopover } from '../../view/ReviewPopover.ts';
import type { Comments } from './Comments.ts';

/** A box in which somebody can write about a comment. */
interface CommentBox {
  /** Under which its text waits. */
  key: string;
  box: 'comment' | 'answer' | 'reply';
  /** The answer that is changed there. */
  replyId: string | null;
  /** What it opens with. */
  said: string;
  isOpen: boolean;
}

const boxesOf = (comment: Comment): CommentBox[] => {
  const { uid, comment: said, replys, editTextInPopover, showReplyInPopover } = comment.attributes;
  return [
    { key: `${uid}`, box: 'comment', replyId: null, said, isOpen: editTextInPopover },
    { key: `${uid}-R`, box: 'answer', replyId: null, said: '', isOpen: showReplyInPopover },
    ...replys.map(({ attributes: { id, reply, editTextInPopover: isOpen } }) => {
      return { key: `${uid}-R${id}`, box: 'reply', replyId: id, said: reply, isOpen } as const;
    }),
  ];
};

/** The comments beside the text: which of them, where, and when. */
export const commentPopover = methodsOf<Comments>()({
  getPopover(): ReviewPopover {
    if (!this.popover) {
      const { mode, popoverComments, api, sdkViewName } = this;
      this.popover = ReviewPopover.getPopover({
        commentsStore: popoverComments,
        renderTo: sdkViewName,
        canRequestUsers: mode.canRequestUsers,
        canRequestSendNotify: mode.canRequestSendNotify,
        mentionShare: mode.mentionShare,
        api,
      });
      this.popover.setCommentsStore(popoverComments);
    }
    this.popover.commentsView.canComment = this.mode.canComments;
    return this.popover;
  },

  findPopupComment(id: string | number): Comment | undefined {
    return this.popoverComments.findWhere({ uid: id });
  },

  /** A comment was chosen in the panel. */
  onShowComment(id: string | number, isSelected?: boolean, isFromPanel = false): void {
    const comment = this.findComment(id);
    if (!comment) return;
    const { api, hintmode, uids } = this;
    if (comment.get('quote') === null || !api) {
      if (hintmode) api?.kwe_selectComment(String(id));
      this.popover?.hideComments();
      this.isSelectedComment = false;
      this.uids = [];
      return;
    }
    if (hintmode) {
      this.animate = true;
      if (comment.get('unattached')) {
        this.popover?.hideComments();
        return;
      }
      if (isSelected !== undefined) this.isSelectedComment = isSelected;
    } else if (this.findPopupComment(id) && this.popover && !this.popover.isVisible()) {
      this.popover.showComments(true);
      api.kwe_selectComment(String(id));
      return;
    }
    const isShownAlone = uids.length === 1 && uids[0] === id && this.popover?.isVisible();
    if (isFromPanel && isShownAlone) return;
    api.kwe_selectComment(String(id));
    this._dontScrollToComment = true;
    api.kwe_showComment(String(id), false);
  },

  /** The text about a comment that nobody sent. */
  keptText(comment: Comment): (CommentBox & { text: string }) | undefined {
    return boxesOf(comment)
      .map((box) => ({ ...box, text: this.subEditStrings.get(box.key) ?? '' }))
      .find(({ text }) => text);
  },
  /** Takes comments into the popover. */
  fillPopover(ids: readonly string[]): void {
    this.popoverComments.reset(ids.flatMap((id) => this.findComment(id) ?? []));
    for (const comment of this.popoverComments) {
      const kept = this.keptText(comment);
      if (kept?.replyId) this.onShowEditReplyComment(comment.get('uid'), kept.replyId, true);
      else if (kept) comment.set(kept.box === 'answer' ? 'showReplyInPopover' : 'editTextInPopover', true);
    }
  },
  /** Shows the comments, each with the text about it that nobody sent. */
  showFilled(animate: boolean): void {
    const popover = this.getPopover();
    popover.showComments(animate);
    for (const comment of this.popoverComments) {
      const kept = this.keptText(comment);
      if (kept) popover.commentsView.setTextAbout(comment, kept.text);
    }
  },
  get hasSeenComments(): boolean {
    return this.popoverComments.models.some((comment) => !comment.get('hide'));
  },

  onApiShowComment(ids: readonly string[], x: number, y: number, leftX?: number): void {
    this.clearDummyComment();
    const popover = this.getPopover();
    const isSame = ids.length === this.uids.length && ids.every((id, index) => id === this.uids[index]);
    if (!isSame || !popover.isVisible() || this.popoverComments.length === 0) {
      popover.hideTips();
      this.keepTexts();
      this.fillPopover(ids);
      this.uids = [...ids];
      const [first] = this.popoverComments.models;
      if (first) {
        if (this.editPopover) first.set('editTextInPopover', true);
        if (this.hidereply) first.set('hideAddReply', true);
        this.view.commentsView.setActive(first);
        if (!this._dontScrollToComment) this.view.commentsView.scrollToComment(first);
      }
      this.hidereply = false;
      if (this.hasSeenComments) {
        popover.setLeftTop(x, y, leftX);
        this.showFilled(this.animate);
      } else popover.hideComments();
      this.animate = true;
    }
    this._dontScrollToComment = false;
    popover.setLeftTop(x, y, leftX);
  },

  /** Texts that are being written in the popover wait there for its comments to be shown again. */
  keepTexts(): void {
    const { popover } = this;
    if (!popover) return;
    for (const comment of this.popoverComments) {
      const text = popover.commentsView.getTextAbout(comment);
      // What has only been opened would undo what others change there meanwhile.
      for (const { key, said, isOpen } of boxesOf(comment))
        if (isOpen) this.subEditStrings.set(key, ['', said.trim()].includes(text.trim()) ? '' : text);
    }
  },
  /** What was written in the popover, and nobody has yet: who went on in the document sees it no more. */
  get waitingTexts(): { comment: Comment; replyId: string | null; box: string; text: string }[] {
    if (!this.mode.canComments) return [];
    this.keepTexts();
    return this.collection.models.flatMap((comment) => {
      const kept = this.keptText(comment);
      return kept ? [{ ...kept, comment, text: kept.text.trim() }] : [];
    });
  },

  onApiHideComment(isHint = false): void {
    this.view.commentsView.clearActive();
    const { popover } = this;
    if (!popover || (isHint && (this.isSelectedComment || popover.isCommentsViewMouseOver()))) return;
    this.keepTexts();
    popover.saveText(true);
    popover.hideComments();
    this.collection.clearEditing(new Set(this.view.commentsView.begun));
    this.oldUids = [...this.uids];
    this.isSelectedComment = false;
    this.uids = [];
    this.popoverComments.reset();
  },

  onApiUpdateCommentPosition(ids: readonly string[], x: number, y: number, leftX?: number): void {
    const { popover } = this;
    if (!popover) return;
    popover.saveText();
    popover.hideTips();
    const { outerHeight, width } = popover.sdkBounds;
    if (y < 0 || y > outerHeight || (leftX !== undefined && leftX > width)) {
      popover.hideComments();
      return;
    }
    if (this.popoverComments.length === 0) {
      this.fillPopover(ids);
      if (this.hasSeenComments) this.showFilled(true);
      else popover.hideComments();
    } else if (!popover.hasCommentsInSight && this.hasSeenComments) popover.showComments(false);
    popover.setLeftTop(x, y, leftX);
    popover.moveMentions();
  },

  /** Opens comments at the selection, to be changed where that is allowed. */
  onEditComments(records: readonly kwe_CCommentData[]): void {
    const anchor = this.api?.kwe_getAnchorPosition();
    if (!anchor) return;
    this.isSelectedComment = true;
    const comments = records.flatMap((record) => this.findComment(record.kwe_getId()) ?? []);
    for (const comment of comments) {
      const canEdit = this.mode.canEditComments && UserInfoParser.canEditComment(comment.get('username'));
      comment.set({ editTextInPopover: canEdit, hint: false });
    }
    this.popoverComments.reset(comments);
    const popover = this.getPopover();
    if (!this.hasSeenComments) return;
    if (popover.isVisible()) popover.hide();
    const x = anchor.kwe_getX();
    popover.setLeftTop(x + anchor.kwe_getWidth(), anchor.kwe_getY(), this.hintmode ? x : undefined);
    popover.showComments(true, false, true);
  },

  // A comment that is still being written

  /** Opens the box for an answer to a comment. */
  answerComment(id: string): void {
    this.findComment(id)?.set('showReplyInPopover', true);
    this.api!.kwe_showComment(id, false);
    this.popover?.commentsView.focusTextBox();
  },

  /** Somebody else removes the comment that the person writes about: that becomes a new one. */
  saveAnswer(comment: Comment): void {
    const lists = [this.popover?.commentsView, this.view.commentsView];
    const text = lists.map((list) => list?.getTextAbout(comment)).find((one) => one?.trim());
    // Until all that others have changed is there, the selection has no place.
    if (text) queueMicrotask(() => this.addDummyComment(text));
  },

  /** Opens a box for a new comment beside the selection, with what was written of it before. */
  addDummyComment(written = ''): void {
    if (!this.mode.canComments) return;
    const known = written ? null : this.api?.kwe_getCommentAtCursor?.();
    if (known) {
      this.answerComment(known);
      return;
    }
    // A cell that is out of sight has no place.
    if (!this.api?.kwe_getAnchorPosition()) this.api?.kwe_revealSelection?.();
    const anchor = this.api?.kwe_getAnchorPosition();
    if (!anchor) return;
    this.onApiHideComment();
    this.api!.kwe_releaseComments();
    const popover = this.getPopover();
    this.isDummyComment = true;
    this.dummyPlace?.drop();
    this.dummyPlace = this.api!.holdPlace();
    this.popoverComments.reset([new Comment({ uid: 'dummy', dummy: true })]);
    popover.setLeftTop(anchor.kwe_getX() + anchor.kwe_getWidth(), anchor.kwe_getY());
    popover.showComments(true, false, true, written || popover.getDummyText());
    popover.handlerHide = () => this.clearDummyComment();
    popover.commentsView.focusTextBox();
    this.api!.kwe_SetDocumentPlaceChangedEnabled?.(true);
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    if (written) quietNotice(t.textGone, boxSdk);
  },

  onDocumentPlaceChanged(): void {
    const anchor = this.isDummyComment ? this.api?.kwe_getAnchorPosition() : null;
    if (anchor) this.popover?.setLeftTop(anchor.kwe_getX() + anchor.kwe_getWidth(), anchor.kwe_getY());
  },

  onAddDummyComment(text: string): void {
    const { api, popover } = this;
    if (!api || !text) return;
    Object.assign(this, {
      showPopover: true,
      editPopover: false,
      hidereply: false,
      isSelectedComment: false,
      uids: [],
      isDummyComment: false,
    });
    if (popover) popover.handlerHide = null;
    this.popoverComments.reset();
    if (popover?.isVisible()) popover.hideComments();
    const record = this.addDummy(text);
    this.forgetDummy();
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    if (this.collection.findWhere({ guid: record.kwe_getGuid() })?.get('unattached'))
      quietNotice(t.textOnDocument, boxSdk);
    this.view.closeEmptyBox();
    this.checkMentions(record.kwe_getGuid(), text);
    NotificationCenter.trigger('comments:tryshowcomments');
    api.kwe_SetDocumentPlaceChangedEnabled?.(false);
  },

  /** A new comment that was written, and neither added nor given up. */
  get leftText(): string {
    return this.isDummyComment || !this.mode.canComments ? '' : (this.popover?.getDummyText().trim() ?? '');
  },
  /** Adds a new comment where it was begun or, if that is gone, where the person is now. */
  addDummy(text: string): kwe_CCommentData {
    const { dummyPlace } = this;
    let added: kwe_CCommentData | undefined;
    this.dummyPlace = null;
    dummyPlace?.change(() => {
      // This may only be a trial.
      this.dummyPlace = this.api!.holdPlace();
      added = this.addOwn(text);
    });
    return added ?? this.addOwn(text);
  },
  forgetDummy(): void {
    this.popover?.clearDummyText();
    this.dummyPlace?.drop();
    this.dummyPlace = null;
  },

  /** Closes the box. What was written waits there for the next time, unless it is to be forgotten. */
  clearDummyComment(isTextForgotten = false): void {
    if (!this.isDummyComment) return;
    Object.assign(this, {
      isDummyComment: false,
      // The next comment may be of somebody else: nobody is led to that.
      showPopover: false,
      editPopover: false,
      hidereply: false,
      isSelectedComment: false,
      uids: [],
    });
    const { popover } = this;
    if (popover) {
      if (isTextForgotten) this.forgetDummy();
      popover.saveDummyText();
      popover.handlerHide = null;
      if (popover.isVisible()) popover.hideComments();
    }
    this.popoverComments.reset();
    this.api?.kwe_SetDocumentPlaceChangedEnabled?.(false);
    NotificationCenter.trigger('comments:cleardummy');
  },
});
