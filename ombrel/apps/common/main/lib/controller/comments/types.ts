import type { kwe_CAnchorPosition, kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import type { HeldPlace } from '#pravik/common/api/WaitingChanges.ts';
import type { FrameApi } from '../../core/engine.ts';
import type { PopoverApi } from '../../view/ReviewPopover.ts';

/** What the interface of comments asks of an engine. Every change comes back as an event. */
export interface CommentsApi extends FrameApi, PopoverApi {
  /** Comments the selection, or the document as a whole; the record gets its guid. */
  kwe_addComment(comment: kwe_CCommentData): void;
  kwe_changeComment(id: string, comment: kwe_CCommentData): void;
  kwe_removeComment(id: string): void;
  /** All comments, or of them those of this person, or at the cursor. */
  kwe_hasComments(isMine: boolean, isCurrent: boolean): boolean;
  kwe_RemoveAllComments(isMine: boolean, isCurrent: boolean): void;
  kwe_ResolveAllComments(isMine: boolean, isCurrent: boolean): void;
  /** Goes to the text of a comment. */
  kwe_selectComment(id: string): void;
  /** Asks for "kwe_onShowComment". */
  kwe_showComment(id: string, isNew: boolean): void;
  /** No comment is looked at any more. */
  kwe_releaseComments(): void;
  /** Whether text is marked that has comments, and that whose comments are settled. */
  kwe_markComments?(isShown: boolean, isWithSolved: boolean): void;
  kwe_getAnchorPosition(): kwe_CAnchorPosition | null;
  /** Where a cell or the like has one comment: its id. Who comments there answers it. */
  kwe_getCommentAtCursor?(): string | null;
  /** Whether comments can concern the document as a whole; usually they can. */
  kwe_hasDocumentComments?(): boolean;
  kwe_SetDocumentPlaceChangedEnabled?(isEnabled: boolean): void;
  /** The place of the cursor, or of what is selected, for a comment that comes later. */
  holdPlace(): HeldPlace;
}

/** What the person may do, and what the host knows. */
export interface CommentsConfig {
  canComments: boolean;
  /** Comments can concern the document as a whole. */
  canCommentDocument: boolean;
  canEditComments: boolean;
  canRequestSendNotify: boolean;
  canRequestUsers: boolean;
  mentionShare: boolean;
  canUseCommentPermissions: boolean;
  compatibleFeatures: boolean;
  lang: string;
}

/** What protects the document. */
export interface DocumentProtection {
  isReadOnly: boolean;
  isReviewOnly: boolean;
  isFormsOnly: boolean;
  isCommentsOnly: boolean;
}

export const noProtection = (): DocumentProtection => ({
  isReadOnly: false,
  isReviewOnly: false,
  isFormsOnly: false,
  isCommentsOnly: false,
});
