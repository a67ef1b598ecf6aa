import { editor, g_oIdCounter } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CBookmarksManager } from './CBookmarksManager.ts';
import { CComment } from './CComment.ts';
import type { CCommentData } from './CCommentData.ts';
import type { CComments } from './CComments.ts';
import { ParaComment } from './ParaComment.ts';

/** Comments and bookmarks of the document. */
export const documentAnnotations = methodsOf<CDocument>()({
  // Bookmarks

  GetBookmarksManager(): CBookmarksManager {
    return this.BookmarksManager;
  },

  /** Marks have come or gone. */
  updateBookmarks(): void {
    this.BookmarksManager.SetNeedUpdate(true);
  },

  UpdateBookmarks(manager: CBookmarksManager): void {
    manager.BeginCollectingProcess();
    this.SectionsInfo.UpdateBookmarks(manager);
    this.mainText('UpdateBookmarks', manager);
    for (const notes of [this.Footnotes, this.Endnotes])
      for (const note of notes.getList()) note.UpdateBookmarks(manager);
    manager.EndCollectingProcess();
  },

  // Comments

  GetCommentsManager(): CComments {
    return this.Comments;
  },

  /** A comment of the whole document, or one on what is selected: without a selection on the word at the cursor. */
  AddComment(data: CCommentData, isForceGlobal = false): CComment {
    const comment = new CComment(this.Comments, data);
    if (isForceGlobal || !this.CanAddComment()) data.Set_QuoteText(null);
    else {
      if (!this.GetSelectedText(false)) this.GetCurrentParagraph()?.SelectCurrentWord();
      data.Set_QuoteText(this.GetSelectedText(false) ?? '');
    }
    this.Comments.Add(comment);
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    if (data.GetQuoteText() !== undefined && paragraphs.length) {
      const last = paragraphs.at(-1)!;
      paragraphs[0]!.AddComment(comment, true, last === paragraphs[0]);
      if (last !== paragraphs[0]) last.AddComment(comment, false, true);
      this.UpdateCommentPosition(comment);
      this.Recalculate();
      this.UpdateSelection();
    }
    this.UpdateInterface();
    editor?.sync_AddComment?.(comment.Id, data);
    return comment;
  },

  /** Text takes a comment: a selection, or a word at the cursor. */
  CanAddComment(): boolean {
    if (this.IsSelectionUse() && !this.IsSelectionEmpty()) return !this.IsNumberingSelection();
    const paragraph = this.GetCurrentParagraph(true);
    const place = paragraph?.Get_ParaContentPos();
    if (!paragraph || !place) return false;
    return [paragraph.GetNextRunElement(place), paragraph.GetPrevRunElement(place)].some((one) => one?.IsText());
  },

  EditComment(id: string, data: CCommentData): void {
    const { Comments: comments } = this;
    const comment = comments.Get_ById(id);
    const isNowHidden = !comments.IsUseSolved() && comments.Get_CurrentId() === id;
    if (comment && isNowHidden && !comment.IsSolved() && data.IsSolved()) {
      comments.Set_Current(null);
      editor?.sync_HideComment?.();
      this.private_Redraw(-1, -1);
    }
    comments.Set_CommentData(id, data);
    this.UpdateInterface();
  },

  SelectComment(id: string | null, isScrollToComment = false): void {
    const { Comments: comments } = this;
    const old = comments.Get_CurrentId();
    comments.Set_Current(id);
    const comment = comments.Get_Current();
    if (isScrollToComment && comment) {
      this.RemoveSelection();
      comment.MoveCursorToStart();
      this.UpdateSelection();
      this.UpdateInterface();
    }
    if (old !== comments.Get_CurrentId()) this.private_Redraw(-1, -1);
  },

  RemoveComment(id: string, isSendEvent = true, _isCheckReference = false): void {
    const isCurrent = this.Comments.Get_CurrentId() === id;
    if (!this.Comments.Remove_ById(id)) return;
    if (isCurrent) this.Comments.Set_Current(null);
    if (isSendEvent) editor?.sync_RemoveComment?.(id);
  },

  GetAllComments(isMine = false): string[] {
    return Object.values(this.Comments.GetAllComments())
      .filter((comment) => !isMine || comment.IsCurrentUser())
      .map(({ Id }) => Id);
  },

  /** The interface shows comments in the order of the text. Within an action it hears of it once. */
  UpdateCommentPosition(comment: CComment): void {
    if (g_oIdCounter.m_bLoad) return;
    this.movedComments.add(comment);
    const settle = (): void => {
      const changed = {};
      for (const moved of this.movedComments) this.Comments.UpdateCommentPosition(moved, changed);
      this.movedComments.clear();
      editor?.sync_ChangeCommentLogicalPosition?.(changed, this.Comments.GetCommentsPositionsCount());
    };
    if (this.Action.Start) this.Action.Additional.set('CommentPosition', settle);
    else settle();
  },

  /** A co-author has brought a mark. */
  updateCommentPosition(mark: object): void {
    const comment = mark instanceof ParaComment ? mark.GetComment() : null;
    if (comment) this.UpdateCommentPosition(comment);
  },
});
