import { para_Comment, para_Math } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { NewMark } from '../annotations/CBookmarksManager.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { ParaComment } from '../annotations/ParaComment.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import { numberOf } from '../references/tableEntries.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import { allItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';

/** Ids of comments. */
export type CommentSet = Record<string, 1>;

const refPrefix = '_Ref';

const isBlank = (one: CRunElementBase): boolean => one.IsTab() || one.IsSpace() || one.IsBreak();

/** Marks between the items of the paragraph: those of comments and of bookmarks. */
export const paragraphAnnotations = methodsOf<Paragraph>()({
  // Comments

  /** A selection of text takes a comment; without one, the cursor must stand beside a letter. */
  CanAddComment(): boolean {
    if (this.ApplyToAll) return this.Content.length > 1 && !this.IsEmpty();
    if (this.Selection.Use && !this.IsSelectionEmpty()) return true;
    const place = this.Get_ParaContentPos();
    return [this.GetNextRunElement(place), this.GetPrevRunElement(place)].some((element) => element?.IsText());
  },

  /** Puts the marks of a comment around what is selected, or one of them. */
  AddComment(comment: { readonly Id: string }, isStart = true, isEnd = true): void {
    this.keepSelectionOver((start, end) => {
      const endMark = new ParaComment(false, comment.Id);
      const isAroundNothing = isStart && start.Compare(end) === 0;
      // The end comes first, so that it does not move.
      if (isEnd && !isAroundNothing) this.insertAt(end, endMark);
      if (isStart) this.insertAt(start, new ParaComment(true, comment.Id));
      if (isEnd && isAroundNothing) this.addItemAtCursor(endMark, true);
    });
  },

  /** Puts an item into the text. A run is parted only where the place is within it. */
  insertAt(place: Parameters<Paragraph['Set_ParaContentPos']>[0], item: CParagraphContentBase): void {
    this.Set_ParaContentPos(place, false, -1, -1, false);
    this.addItemAtCursor(item, true);
  },

  /** Comments a drawing in the text, wherever the selection is. */
  AddCommentToDrawingObject(comment: { readonly Id: string }, drawingId: string): void {
    const start = this.Get_DrawingObjectContentPos(drawingId);
    if (!start || start.GetDepth() < 1) return;
    const end = start.Copy();
    end.Update2(start.Get(start.GetDepth()) + 1, start.GetDepth());
    const saved = this.SaveSelectionState();
    this.selectRange(start, end);
    if (this.CanAddComment()) this.AddComment(comment, true, true);
    this.LoadSelectionState(saved);
  },

  /** Takes out the marks of a comment; unless said otherwise the comment stays. */
  RemoveCommentMarks(id: string, isWithComment = false): void {
    const before = this.DeleteCommentOnRemove;
    this.DeleteCommentOnRemove = isWithComment;
    for (const item of [...allItems(this.Content)])
      if (item.Type === para_Comment && (item as ParaComment).GetCommentId() === id)
        item.GetParent()!.RemoveFromContent(item.GetPosInParent(), 1);
    this.DeleteCommentOnRemove = before;
  },

  /** Takes the cursor into the text that a mark belongs to. */
  MoveCursorToCommentMark(mark: ParaComment): void {
    const index = this.Content.indexOf(mark);
    const step = mark.IsCommentStart() ? 1 : -1;
    let at = index + step;
    while (index >= 0 && this.Content[at] && !this.Content[at]!.IsCursorPlaceable()) at += step;
    const item = index >= 0 ? this.Content[at] : undefined;
    if (!item) this.MoveCursorToStartPos();
    else {
      const path = this.Get_PosByElement(item)!;
      if (mark.IsCommentStart()) item.Get_StartPos(path, path.Depth);
      else item.Get_EndPos(false, path, path.Depth);
      this.RemoveSelection();
      this.Set_ParaContentPos(path);
    }
    this.Document_SetThisElementCurrent(false);
  },

  /** The comments on the cursor's place, or on any of the selection. */
  GetCurrentComments(into: CommentSet = {}): CommentSet {
    for (const id of this.GetEndInfoByPage(-1)?.Comments ?? []) into[id] = 1;
    const cursor = this.Get_ParaContentPos();
    const [from, to] = this.Selection.Use ? this.getSelectedRange() : [cursor, cursor];
    for (const item of allItems(this.Content)) {
      if (item.Type !== para_Comment) continue;
      const mark = item as ParaComment;
      const place = this.Get_PosByElement(mark)!;
      if (place.Compare(to) >= 0) break;
      if (mark.IsCommentStart() || place.Compare(from) >= 0) into[mark.GetCommentId()] = 1;
      else delete into[mark.GetCommentId()];
    }
    return into;
  },

  // Bookmarks

  addBookmarkAround(id: string, name: string, end: number): void {
    this.AddToContent(0, new CParagraphBookmark(true, id, name));
    this.AddToContent(end + 1, new CParagraphBookmark(false, id, name));
    this.Correct_Content();
  },

  /** Makes the paragraph a target of tables of contents; gives the name of its bookmark. */
  AddBookmarkForTOC(mark?: NewMark): string | null {
    const made = mark ?? this.LogicDocument?.GetBookmarksManager?.().getNewMarkForTOC();
    if (!made || !this.LogicDocument?.IsDocumentEditor()) return null;
    this.addBookmarkAround(made.id, made.name, this.Content.length - 1);
    return made.name;
  },

  /** The same for cross references, which share one bookmark. */
  AddBookmarkForRef(): string | null {
    const manager = this.LogicDocument?.GetBookmarksManager?.();
    if (!manager || !this.LogicDocument!.IsDocumentEditor()) return null;
    const known = this.GetBookmarkRefToParagraph();
    if (known) return known.GetBookmarkName();
    const name = manager.GetNewBookmarkNameRef();
    this.addBookmarkAround(manager.GetNewBookmarkId(), name, this.Content.length - 1);
    return name;
  },

  /** Makes a part of the paragraph a target of cross references. */
  addBookmarkForPart(start: CParagraphContentPos, end: CParagraphContentPos): string | null {
    const manager = this.LogicDocument?.GetBookmarksManager?.();
    if (!manager) return null;
    const [id, name] = [manager.GetNewBookmarkId(), manager.GetNewBookmarkNameRef()];
    this.keepSelectionOver(() => {
      this.insertAt(end, new CParagraphBookmark(false, id, name));
      this.insertAt(start, new CParagraphBookmark(true, id, name));
    });
    return name;
  },

  /** The number that refers to a note. */
  AddBookmarkForNoteRef(reference: CRunElementBase): string | null {
    const run = reference.GetRun();
    const start = run && this.Get_PosByElement(run);
    if (!start) return null;
    const end = start.Copy();
    const index = run.Content.indexOf(reference);
    start.Add(index);
    end.Add(index + 1);
    return this.addBookmarkForPart(start, end);
  },

  /** The label and the number of a caption, the text behind them, or both. */
  AddBookmarkForCaption(label: string, hasLabel: boolean, hasText: boolean): string | null {
    const behind = placeOfChar(numberOf(this, label)?.EndChar ?? null, true)?.path;
    if (!behind) return null;
    const end = hasText ? this.endOfCaption(behind) : behind;
    return this.addBookmarkForPart(hasLabel ? this.startOfLabel(behind) : behind, end);
  },
  /** A label stands at the start of its line, or behind the equations and pictures there. */
  startOfLabel(number: CParagraphContentPos): CParagraphContentPos {
    const start = this.Get_StartPos();
    const last = number.Get(0);
    let [isBehind, hasLetters] = [false, false];
    this.Content.slice(0, last + 1).forEach((item, index) => {
      if (item.Type === para_Math) isBehind = true;
      if (!item.IsRun()) return;
      const { Content } = item as ParaRun;
      for (const [place, one] of (index === last ? Content.slice(0, number.Get(1)) : Content).entries()) {
        // What floats can be anchored in the middle of a word.
        if (one.IsDrawing()) isBehind ||= one.IsInline() || !hasLetters;
        else if (!isBlank(one)) {
          if (isBehind) {
            start.Update(index, 0);
            start.Update(place, 1);
          }
          [isBehind, hasLetters] = [false, true];
        }
      }
    });
    return start;
  },
  /** A caption ends with its last letter: a picture may stand behind it. */
  endOfCaption(number: CParagraphContentPos): CParagraphContentPos {
    let end = this.Get_EndPos(false);
    let distance = this.distanceOf(end);
    for (
      let one = this.GetPrevRunElement(end);
      one && (one.IsDrawing() || isBlank(one));
      one = this.GetPrevRunElement(end)
    )
      end = this.placeAtDistance(--distance);
    return end.Compare(number) < 0 ? number : end;
  },

  AddBookmarkAtBegin(name: string): void {
    const manager = this.LogicDocument?.GetBookmarksManager?.();
    if (manager) this.addBookmarkAround(manager.GetNewBookmarkId(), name, 0);
  },

  /** Puts a mark at the cursor, or at an end of the selection. */
  AddBookmarkChar(mark: CParagraphBookmark, isSelection = false, isStart = true): boolean {
    const place = this.Get_ParaContentPos(isSelection, isStart);
    if (!this.GetClassByPos(place)?.IsRun()) return false;
    this.keepSelectionOver(() => this.insertAt(place, mark));
    return true;
  },

  /** The bookmark of cross references that holds all of the paragraph. */
  GetBookmarkRefToParagraph(): CParagraphBookmark | null {
    return this.getBookmarkAround(refPrefix);
  },
  getBookmarkAround(prefix: string): CParagraphBookmark | null {
    const starts = this.private_FindBookmarks(0, this.Content.length - 1);
    const ends = this.private_FindBookmarks(this.Content.length - 2, 0);
    return this.private_FindPairBookmarks(starts, ends, prefix)?.[0] ?? null;
  },

  /** The bookmark marks at an edge, before the first item with content. */
  private_FindBookmarks(start: number, end: number): CParagraphBookmark[] {
    const marks: CParagraphBookmark[] = [];
    const step = start < end ? 1 : -1;
    for (let index = start; this.Content[index] && (index - end) * step <= 0; index += step) {
      const item = this.Content[index]!;
      if (item instanceof CParagraphBookmark) marks.push(item);
      else if (!item.IsEmpty()) break;
    }
    return marks;
  },

  private_FindPairBookmarks(
    starts: readonly CParagraphBookmark[],
    ends: readonly CParagraphBookmark[],
    prefix: string,
  ): [start: CParagraphBookmark, end: CParagraphBookmark] | null {
    for (const start of starts) {
      const isMeant = start.IsStart() && start.GetBookmarkName().startsWith(prefix);
      const end = isMeant && ends.find((one) => !one.IsStart() && one.GetBookmarkId() === start.GetBookmarkId());
      if (end) return [start, end];
    }
    return null;
  },
});
