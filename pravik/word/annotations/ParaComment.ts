/*
 * Marks one end of a comment inside a paragraph and keeps the comment informed. When a mark enters
 * a paragraph or gets another comment id, it offers itself to the comment, which decides whether
 * to take it. During layout the start mark tells the comment where its text begins, and both marks
 * open and close the comment in the states that layout and highlighting carry along. The comment
 * is looked up by id through the paragraph's document each time, so a mark outside a paragraph has
 * none.
 */
import { historyitem_CommentMark_CommentId } from '../../common/base/codes/historyItems.ts';
import { historyitem_type_CommentMark } from '../../common/base/codes/objectTypes.ts';
import { para_Comment } from '../../common/base/codes/paraItems.ts';
import { g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { text } from '../../common/base/records/kinds.ts';
import { getUserColorById, type UserColor } from '../../common/base/userColors.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { ParagraphHighlightDrawState } from '../paragraph/drawing/ParagraphHighlightDrawState.ts';
import { CParagraphContentBase, type SavedItemLayout } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphRecalculateStateAlign } from '../paragraph/layout/CParagraphRecalculateStateAlign.ts';
import type { CParagraphRecalculateStateInfo } from '../paragraph/layout/CParagraphRecalculateStateInfo.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CComment, CommentStart } from './CComment.ts';
import { moveCursorToItem } from './moveCursorToItem.ts';

const CChangesCommentMarkId = propertyChange(historyitem_CommentMark_CommentId, text, (mark: ParaComment, id) => {
  // Goes through belongTo, not SetCommentId, so that applying a change does not record another
  // one.
  mark.belongTo(id ?? '');
});

/** Marks of comments that no longer exist, and those in other documents than text documents. */
const usualColor: UserColor = { r: 164, g: 160, b: 0, a: 255 };

interface SavedMarkLayout extends SavedItemLayout {
  /**
   * Present for a start mark that had a comment when the layout was saved.
   */
  start?: CommentStart;
}

/** Where a comment's text begins, or where it ends. */
export class ParaComment extends CParagraphContentBase {
  readonly Type = para_Comment;
  Start: boolean;
  CommentId: string;
  /** At the end: the formatting of the sign by which files refer to the comment. */
  ReferencePr: CTextPr | null = null;

  constructor(isStart = true, commentId = '') {
    super();
    this.Start = isStart;
    // Set without telling the comment: there is no paragraph yet to reach it through. SetParagraph
    // does that later.
    this.CommentId = commentId;
    this.register();
  }

  IsCommentStart(): boolean {
    return this.Start;
  }
  GetCommentId(): string {
    return this.CommentId;
  }
  SetCommentId(id: string): void {
    if (id === this.CommentId) return;
    History.Add(new CChangesCommentMarkId(this, this.CommentId, id));
    this.belongTo(id);
  }
  belongTo(id: string): void {
    this.CommentId = id;
    this.GetComment()?.takeMark(this);
  }

  GetComment(): CComment | null {
    // Null if the mark is in no paragraph, if the document keeps no comments, or if the id is not
    // known there.
    const comments = this.Paragraph?.LogicDocument?.GetCommentsManager?.();
    return (comments?.GetById(this.CommentId) as CComment | null | undefined) ?? null;
  }

  override SetParagraph(paragraph: Paragraph | null): void {
    super.SetParagraph(paragraph);
    // Follows the call to super because GetComment needs this.Paragraph. On leaving a paragraph
    // nothing is reported; the comment notices by itself when it looks for the mark.
    if (paragraph) this.GetComment()?.takeMark(this);
  }

  /** A comment without text goes too. */
  override PreDelete(): void {
    this.Paragraph?.LogicDocument?.dropCommentMark?.(this.CommentId);
  }

  override Copy(_isSelected?: boolean, options: CopyOptions = {}): ParaComment | null {
    if (options.SkipComments) return null;
    // The copy names the same comment, whose takeMark keeps the original while that is still in
    // the text. ReferencePr is shared by the two marks, so altering it in place would show in
    // both.
    const copy = new ParaComment(this.Start, this.CommentId);
    copy.ReferencePr = this.ReferencePr;
    return copy;
  }

  MoveCursorToMark(): void {
    moveCursorToItem(this);
  }

  /** The colour of the one who wrote the comment. */
  getMarkColor(): UserColor {
    const comment = this.GetComment();
    return comment ? getUserColorById(comment.GetUserId(), comment.GetUserName(), 1) : usualColor;
  }

  // Layout

  override Recalculate_Range_Spaces(
    state: CParagraphRecalculateStateAlign,
    line: number,
    _range: number,
    page: number,
  ): void {
    const { Paragraph: paragraph } = this;
    const comment = this.GetComment();
    const record = paragraph?.Lines[line];
    // An end mark has no say in where the text begins. Nor has a paragraph object that is not the
    // one registered under its id, which would otherwise overwrite the place found by the real
    // one.
    if (!comment || !record || !this.Start || g_oTableId.Get_ById(paragraph!.Id) !== paragraph) return;
    const { Ascent, Descent } = record.Metrics;
    // The top of the line: with the page at 20, the line at 15 and an ascent of 4 it is 31, and a
    // descent of 1 makes the height 5.
    const Y = paragraph!.Pages[page]!.Y + record.Y - Ascent;
    comment.Set_StartInfo(paragraph!.GetAbsolutePage(page), state.X, Y, Ascent + Descent);
  }

  override SaveRecalculateObject(): SavedMarkLayout {
    const saved: SavedMarkLayout = super.SaveRecalculateObject();
    const comment = this.Start ? this.GetComment() : null;
    // A copy, so that the saved place does not depend on the comment's own object. It matters
    // because the place lives in the comment and not in this mark.
    if (comment) saved.start = { ...comment.m_oStartInfo };
    return saved;
  }

  override LoadRecalculateObject(saved: SavedMarkLayout): void {
    super.LoadRecalculateObject(saved);
    const { start } = saved;
    if (this.Start && start) this.GetComment()?.Set_StartInfo(start.PageNum, start.X, start.Y, start.H);
  }

  /**
   * The state holds the comments that are open at this point: a start adds its own, an end takes
   * it out, and what remains runs on. Marks must therefore be visited in the order of the text.
   */
  private follow(state: CParagraphRecalculateStateInfo): void {
    if (this.Start) state.AddComment(this.CommentId);
    else state.RemoveComment(this.CommentId);
  }
  override Recalculate_PageEndInfo(state: CParagraphRecalculateStateInfo): void {
    this.follow(state);
  }
  override RecalculateEndInfo(state: CParagraphRecalculateStateInfo): void {
    this.follow(state);
  }

  override Draw_HighLights(state: ParagraphHighlightDrawState): void {
    // The limit is added while the comment is open in the state, at both ends: a start opens it
    // before, an end closes it after.
    if (this.Start) state.addComment(this.CommentId);
    state.addLimit('comment', this.CommentId, this.Start);
    if (!this.Start) state.removeComment(this.CommentId);
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_CommentMark);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.CommentId);
    writer.WriteBool(this.Start);
    // The flag tells the reader whether formatting follows; without it nothing more belongs to
    // this mark.
    writer.WriteBool(this.ReferencePr !== null);
    this.ReferencePr?.Write_ToBinary(writer);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    // Assigned directly, as the comment hears of the mark when a paragraph takes it in.
    this.CommentId = reader.GetString2();
    this.Start = reader.GetBool();
    if (!reader.GetBool()) return;
    this.ReferencePr = new CTextPr();
    this.ReferencePr.Read_FromBinary(reader);
  }
}
registerObjectClass(historyitem_type_CommentMark, () => new ParaComment());
