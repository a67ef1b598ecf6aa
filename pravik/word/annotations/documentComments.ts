import { editor, g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import type { ViewPoint } from '../../common/view/touch/types.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_HdrFtr } from '../document/elementTypes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CComment } from './CComment.ts';
import type { CCommentData } from './CCommentData.ts';
import type { CComments } from './CComments.ts';
import { ParaComment } from './ParaComment.ts';

/** In pixels: so far from commented text a finger still means it. */
const fingerReach = 12;

/** The drawing in the text that a comment would be on: selected itself, and not the text in it. */
function selectedDrawing(document: CDocument): { Id: string; paragraph: Paragraph } | null {
  const controller = document.getGraphicController(document.CurPage);
  const [drawing] = controller?.hasDrawings() ? controller.getSelectedArray() : [];
  const holder = drawing && getParaDrawing(drawing);
  const paragraph = holder?.Get_ParentParagraph();
  return paragraph ? { Id: holder!.Id, paragraph } : null;
}

/** The comments of the document. Whoever calls what changes them brackets it as a command. */
export const documentComments = methodsOf<CDocument>()({
  GetCommentsManager(): CComments {
    return this.Comments;
  },

  /** A comment of the whole document, or one on the selected text or drawing: without these on the word at the cursor. */
  AddComment(data: CCommentData, isForceGlobal = false): CComment {
    const comment = new CComment(this.Comments, data);
    let paragraphOfWord: Paragraph | null = null;
    let cursor = 0;
    const isAnchored = !isForceGlobal && this.CanAddComment();
    const drawing = isAnchored ? selectedDrawing(this) : null;
    if (!isAnchored) data.Set_QuoteText(null);
    else if (drawing) data.Set_QuoteText('');
    else {
      // Reviewers also speak about what was removed.
      const quote = (): string =>
        this.GetSelectedText(false, { Numbering: false }) ||
        this.GetSelectedText(false, { Numbering: false, WithRemoved: true }) ||
        '';
      if (!quote()) paragraphOfWord = this.GetCurrentParagraph();
      cursor = paragraphOfWord?.distanceOf(paragraphOfWord.Get_ParaContentPos()) ?? 0;
      paragraphOfWord?.SelectCurrentWord();
      data.Set_QuoteText(quote());
    }
    this.Comments.Add(comment);
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    if (data.GetQuoteText() !== undefined && paragraphs.length) {
      const last = paragraphs.at(-1)!;
      if (drawing) drawing.paragraph.AddCommentToDrawingObject(comment, drawing.Id);
      else paragraphs[0]!.AddComment(comment, true, last === paragraphs[0]);
      if (!drawing && last !== paragraphs[0]) last.AddComment(comment, false, true);
      // Nobody has selected the word: what is typed next goes on where the cursor was.
      paragraphOfWord?.RemoveSelection();
      paragraphOfWord?.Set_ParaContentPos(paragraphOfWord.placeAtDistance(cursor));
      this.UpdateCommentPosition(comment);
      this.Recalculate();
      this.UpdateSelection();
    }
    this.UpdateInterface();
    editor?.sync_AddComment?.(comment.Id, data);
    return comment;
  },

  /**
   * Text takes a comment: a selection, or a word at the cursor; and so does a drawing in it. Headers and footers take none, nor
   * do several notes at once.
   */
  CanAddComment(): boolean {
    if (this.CurPos.Type === docpostype_HdrFtr || this.getCurrentNotes()?.isOneSelected() === false) return false;
    if (this.IsSelectionUse() && !this.IsSelectionEmpty()) return !this.IsNumberingSelection();
    if (selectedDrawing(this)) return true;
    const paragraph = this.GetCurrentParagraph(true);
    const place = paragraph?.Get_ParaContentPos();
    if (!paragraph || !place) return false;
    return [paragraph.GetNextRunElement(place), paragraph.GetPrevRunElement(place)].some((one) => one?.IsText());
  },

  EditComment(id: string, data: CCommentData): void {
    const { Comments: comments } = this;
    const comment = comments.Get_ById(id);
    const isNowHidden = !comments.IsUseSolved() && comments.Get_CurrentId() === id;
    const isSettled = comment !== null && comment.IsSolved() !== data.IsSolved();
    if (isNowHidden && isSettled && data.IsSolved()) {
      comments.Set_Current(null);
      editor?.sync_HideComment?.();
    }
    comments.Set_CommentData(id, data);
    if (comment) editor?.sync_AddComment?.(id, data);
    // What is settled is not marked.
    if (isSettled) this.Redraw(-1, -1);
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
      this.ScrollToTarget();
    }
    if (old !== comments.Get_CurrentId()) this.private_Redraw(-1, -1);
  },

  /** Asks the interface to show comments beside their text, or with none that exists to hide those that it shows. */
  ShowComment(ids: readonly string[]): void {
    const comments = ids.flatMap((id) => this.Comments.Get_ById(id) ?? []);
    const [first] = comments;
    const point = first && this.private_GetCommentWorldAnchorPoint(first);
    const known = comments.map(({ Id }) => Id);
    if (point) editor?.sync_ShowComment?.(known, point.X, point.Y);
    else editor?.sync_HideComment?.();
  },

  /** Something else at the cursor is shown beside the text: a comment that stands elsewhere would seem to speak of it. */
  leaveCommentsElsewhere(): void {
    const current = this.Comments.Get_Current();
    if (!current || current.Id in this.onTarget('GetCurrentComments') || current.beginsAtCursor()) return;
    this.SelectComment(null);
    this.ShowComment([]);
  },

  /** The place of the window beside a comment's text: at the edge of the page, as high as where the text begins. */
  private_GetCommentWorldAnchorPoint(comment: CComment): ViewPoint {
    const { PageNum, X, Y } = comment.m_oStartInfo;
    const mark = g_oTableId.Get_ById<ParaComment>(comment.GetRangeStart() ?? '');
    const view = this.DrawingDocument;
    if (!mark || !view) return { X: 0, Y: 0 };
    const transform = mark.GetParagraph()?.Get_ParentTextTransform?.() ?? null;
    const y = transform ? transform.TransformPointY(X, Y) : Y;
    return view.ConvertCoordsToCursorWR(this.Get_PageLimits(PageNum).XLimit, y, PageNum);
  },

  /** The pages have moved in their view, or the text on them. */
  Viewer_OnChangePosition(): void {
    const comment = this.Comments.Get_Current();
    const point = comment && this.private_GetCommentWorldAnchorPoint(comment);
    if (point) editor?.sync_UpdateCommentPosition?.(comment.Id, point.X, point.Y);
    this.TrackRevisionsManager.UpdateSelectedChangesPosition(editor);
    editor?.sync_DocumentPlaceChanged?.();
  },

  /** The line across the page on which the selection begins, or the cursor stands: as places of the window. */
  GetSelectionAnchorPos(): { X0: number; X1: number; Y: number } {
    const view = this.DrawingDocument;
    const start = this.IsSelectionUse() ? this.GetSelectionBounds()?.Start : undefined;
    const caret = start ? null : this.RecalculateCurPos(false, false, false);
    const page = start?.Page ?? caret?.PageNum ?? this.CurPage;
    const { X, XLimit } = this.Get_PageLimits(page);
    const y = start?.Y ?? caret?.Y ?? 0;
    const [from, to] = [X, XLimit].map((x) => view?.ConvertCoordsToCursorWR(x, y, page) ?? { X: 0, Y: 0 });
    return { X0: from!.X, X1: to!.X, Y: from!.Y };
  },

  /** A click on commented text shows the comments, one elsewhere hides them. */
  showCommentsAt(x: number, y: number, page: number): void {
    const { Comments: comments } = this;
    const hit = comments.Is_Use() ? comments.GetByXY(page, x, y) : [];
    const found = hit.length || !global_mouseEvent.isFinger ? hit : this.findTappedComments(x, y, page);
    this.SelectComment(found[0]?.Id ?? null);
    this.ShowComment(found.map(({ Id }) => Id));
  },

  /** A finger that misses small letters by a little has still put the cursor between them. */
  findTappedComments(x: number, y: number, page: number): CComment[] {
    const reach = this.DrawingDocument?.GetMMPerDot(fingerReach) ?? 0;
    const near = this.Comments.GetByRect(page, x - reach, y - reach, 2 * reach, 2 * reach);
    const current = near.length ? this.GetAllComments(false, true) : [];
    return near.filter(({ Id }) => current.includes(Id));
  },

  RemoveComment(id: string, isSendEvent = true, _isCheckReference = false): void {
    const isCurrent = this.Comments.Get_CurrentId() === id;
    if (!this.Comments.Remove_ById(id)) return;
    if (isCurrent) this.Comments.Set_Current(null);
    if (isSendEvent) editor?.sync_RemoveComment?.(id);
  },

  /** The ids of all comments, or of those at the cursor and the selection; of this person alone where asked for. */
  GetAllComments(isMine = false, isCurrent = false): string[] {
    const { Comments: comments } = this;
    if (isCurrent && !comments.Is_Use()) return [];
    const ids = Object.keys(isCurrent ? this.onTarget('GetCurrentComments') : comments.GetAllComments());
    return ids.filter((id) => {
      const comment = comments.Get_ById(id);
      return comment !== null && (!isMine || comment.IsCurrentUser());
    });
  },

  /** The interface shows comments in the order of the text. Within an action it hears of it once. */
  UpdateCommentPosition(comment: CComment): void {
    if (g_oIdCounter.m_bLoad) return;
    this.movedComments.add(comment);
    if (this.Action.Start) this.Action.Additional.set('CommentPosition', () => this.settleCommentPositions());
    else if (!this.Action.UndoRedo) this.settleCommentPositions();
  },

  settleCommentPositions(): void {
    if (this.movedComments.size === 0) return;
    const changed = {};
    for (const moved of this.movedComments) this.Comments.UpdateCommentPosition(moved, changed);
    // Where others part or move text, comments change places of which nobody tells.
    Object.assign(changed, this.Comments.UpdateAll());
    this.movedComments.clear();
    editor?.sync_ChangeCommentLogicalPosition?.(changed, this.Comments.GetCommentsPositionsCount());
  },

  /** Undo and redo bring what a comment said before. */
  onCommentChanged(comment: CComment): void {
    this.movedComments.add(comment);
  },

  /** Steps back and forth have brought and taken comments: the interface hears of them once all is in place. */
  tellChangedComments(): void {
    // Settled ones are not marked: their pages may look different even where no text has moved.
    if (this.movedComments.size) this.Redraw(-1, -1);
    for (const { Id } of this.movedComments) {
      const comment = this.Comments.Get_ById(Id);
      if (comment) editor?.sync_AddComment?.(Id, comment.GetData());
      else editor?.sync_RemoveComment?.(Id);
    }
    this.settleCommentPositions();
  },

  /** Paragraphs with marks have gone: at the end of the command their comments go along, or keep to the text that is left. */
  dropCommentMark(id: string): void {
    if (!this.Action.Start) return;
    this.cutComments.add(id);
    this.Action.Additional.set('CommentMarks', () => {
      const gone = this.Comments.CheckMarks(this.cutComments);
      this.cutComments.clear();
      for (const one of gone) this.RemoveComment(one);
    });
  },

  /** A co-author has brought a mark. */
  updateCommentPosition(mark: object): void {
    const comment = mark instanceof ParaComment ? mark.GetComment() : null;
    if (comment) this.UpdateCommentPosition(comment);
  },
});
