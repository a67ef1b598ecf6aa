/*
 * Edits a paragraph's list of items and keeps everything that points into it in step. An edit
 * writes a change to history, alters the list, refreshes revisions, bookmarks and outline, shifts
 * the caret, the selection and held places, and ends in OnContentChange, which marks layout, fonts
 * and spelling as stale. The last item is meant to be the run with the paragraph mark, and
 * CheckParaEnd puts one there if it is absent. The formatting as a whole, the section end and the
 * binary form for co-editing are handled here too. The change classes call several of these
 * helpers again when they undo, redo or load.
 */
import { historyitem_Paragraph_PStyle } from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Paragraph } from '../../common/base/codes/objectTypes.ts';
import { para_Bookmark, para_Comment, para_Hyperlink, para_Math } from '../../common/base/codes/paraItems.ts';
import { editor, g_oTableId, History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { openLogicDocument } from '../../common/formatting/openDocument.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { CRunParagraphMark } from '../run/elements/CRunParagraphMark.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { CParagraphContentBase, RunCheck } from './items/CParagraphContentBase.ts';
import { checkRuns, holdsItems, moveAfterAdd, moveAfterRemove } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';
import {
  CChangesParagraphAddItem,
  CChangesParagraphPr,
  CChangesParagraphPrReviewInfo,
  CChangesParagraphRemoveItem,
  CChangesParagraphSectPr,
} from './paragraphChanges.ts';
import { undressLink } from './paragraphHyperlinks.ts';

/**
 * Single bits, added up in one number. A document paragraph with a ParaId but no TextId writes 1 +
 * 2 = 3, and the reader then knows that exactly one more number follows.
 */
const binaryFlag = { FromDocument: 1, ParaId: 2, TextId: 4 } as const;

/** A mark of a comment, as a paragraph sees it. */
interface CommentMark extends CParagraphContentBase {
  readonly CommentId: string;
  readonly Start: boolean;
}

const isCommentMark = (item: CParagraphContentBase): item is CommentMark => item.Type === para_Comment;

/** What is typed at the start of an equation or a link becomes part of it: text in front of it needs a place of its own. */
const needsRunBefore = (item: CParagraphContentBase, before: CParagraphContentBase | undefined): boolean =>
  (item.Type === para_Math || item.Type === para_Hyperlink) && !before?.IsRun();

export const paragraphContent = methodsOf<Paragraph>()({
  // Adding and removing items

  contentChange(isAdd: boolean): typeof CChangesParagraphAddItem | typeof CChangesParagraphRemoveItem {
    return isAdd ? CChangesParagraphAddItem : CChangesParagraphRemoveItem;
  },

  Internal_Content_Add(position: number, item: CParagraphContentBase): void {
    this.AddToContent(position, item);
  },

  AddToContent(position: number, item: CParagraphContentBase, _isUpdatePositions = true): void {
    History.Add(new CChangesParagraphAddItem(this, position, [item]));
    this.Content.splice(position, 0, item);
    this.afterListChange([item]);
    // Has to follow the splice, since it passes on the length that the list has now.
    this.private_UpdateSelectionPosOnAdd(position, 1);
    // The first number of a place is an index into this list. After an insertion at 3, a place at
    // 3 becomes 4, as its item was pushed back, while a place at 2 stays.
    for (const place of this.heldPlaces()) if (place.Data[0]! >= position) place.Data[0]!++;
    item.SetParent(this);
    item.SetParagraph(this);
    this.OnContentChange();
  },

  Add_ToContent(position: number, item: CParagraphContentBase, isUpdatePositions = true): void {
    this.AddToContent(position, item, isUpdatePositions);
  },

  /** Takes items that have just been read, behind those that it has. */
  takeRead(items: readonly CParagraphContentBase[]): void {
    // More items than a call can have arguments are no reason to fail.
    const end = this.Content.pop();
    // The last item was taken off above and goes back behind the new ones, so the mark stays at
    // the end. These pushes write no history, unlike AddToContent.
    for (const item of items) {
      this.Content.push(item);
      item.SetParent(this);
      item.SetParagraph(this);
    }
    if (end) this.Content.push(end);
    this.makeRoomForText();
  },

  /** What is typed there looks like the paragraph mark, as in an empty line, or like the text of the link. */
  makeRoomForText(): void {
    // Goes backwards, so that an insertion does not shift the positions still to be looked at. Two
    // links and the mark become run, link, run, link, mark: the second link gets its run first,
    // then the first one, which has nothing before it.
    for (let position = this.Content.length - 1; position >= 0; position--) {
      if (!needsRunBefore(this.Content[position]!, this.Content[position - 1])) continue;
      const run = this.createRun();
      const item = this.Content[position]!;
      const first = item.Type === para_Hyperlink ? (item as ParaHyperlink).Content[0] : null;
      // The look is taken from the first run inside a link. An equation, or a link that does not
      // begin with a run, gives none, and the paragraph mark's look is used instead.
      run.Set_Pr((first?.IsRun() ? first.Pr : this.TextPr.Value).Copy());
      if (first) undressLink(run);
      this.AddToContent(position, run);
    }
  },

  /** Appends copies of items to the text. */
  ConcatContent(items: readonly CParagraphContentBase[]): void {
    // Items whose Copy returns nothing are left out, as flatMap drops the empty array.
    this.appendContent(items.flatMap((item) => item.Copy(false, { CopyReviewPr: true }) ?? []));
  },

  /** Appends items that stand nowhere else to the text, the last of which may hold its mark. */
  appendContent(items: readonly CParagraphContentBase[]): void {
    // The old mark must go first, or it would end up in the middle of the text. If the last new
    // item brings a mark, that one becomes the paragraph's; if not, CheckParaEnd at the end makes
    // a new one.
    this.RemoveParaEnd();
    // Read only after RemoveParaEnd, which may have shortened the list. With two text items and a
    // run that held just the mark, the new items start at 2, not at 3.
    const position = this.Content.length;
    for (const item of items) {
      this.Content.push(item);
      item.SetParent(this);
      item.SetParagraph(this);
      item.Recalc_RunsCompiledPr();
    }
    // One record covers all the items, with an array of its own. With no items none is written
    // here, though the mark has still been taken off and put back.
    if (items.length) History.Add(new CChangesParagraphAddItem(this, position, [...items]));
    this.afterListChange(items);
    this.OnContentChange();
    this.CheckParaEnd();
  },

  Internal_Content_Remove(position: number): void {
    this.RemoveFromContent(position, 1);
  },

  Internal_Content_Remove2(position: number, count: number): void {
    this.RemoveFromContent(position, count);
  },

  RemoveFromContent(position: number, count: number, _isUpdatePositions = true): void {
    // The slice stops at the end of the list: asking for 10 items at position 4 of 6 removes 2.
    // The steps below therefore count by removed.length and not by the count asked for.
    const removed = this.Content.slice(position, position + count);
    if (removed.length === 0) return;
    History.Add(new CChangesParagraphRemoveItem(this, position, removed));
    for (const item of removed) item.PreDelete();
    this.Content.splice(position, removed.length);
    this.afterListChange(removed);
    this.private_UpdateSelectionPosOnRemove(position, removed.length);
    // After 3 items are removed at 2, a place at 7 moves to 4. A place at 4 pointed into the
    // removed part and falls back to 2, which is what Math.max is for. A place at 2 or before
    // stays.
    for (const place of this.heldPlaces())
      if (place.Data[0]! > position) place.Data[0] = Math.max(position, place.Data[0]! - removed.length);
    // With this flag set, losing one mark removes the whole comment by its id. Without it, the
    // comment itself is left alone.
    if (this.DeleteCommentOnRemove)
      for (const item of removed)
        if (isCommentMark(item)) this.LogicDocument?.RemoveComment?.(item.CommentId, true, false);
    this.OnContentChange();
  },

  Remove_FromContent(position: number, count: number, isUpdatePositions = true): void {
    this.RemoveFromContent(position, count, isUpdatePositions);
  },

  ClearContent(): void {
    const { Content: items, LogicDocument: document } = this;
    if (items.length === 0) return;
    const comments: string[] = [];
    for (const item of items) {
      if (this.DeleteCommentOnRemove && document && isCommentMark(item)) comments.push(item.CommentId);
      item.PreDelete();
    }
    History.Add(new CChangesParagraphRemoveItem(this, 0, items));
    // A new array is assigned instead of emptying the old one, because the change above was given
    // that very array and could lose its items with it. The run with the mark goes as well and is
    // not put back here; CheckParaEnd does that.
    this.Content = [];
    this.afterListChange(items);
    this.Selection.StartPos = 0;
    this.Selection.EndPos = 0;
    this.CurPos.ContentPos = 0;
    // Places held by others have nothing left to point to, so they are dropped rather than moved.
    this.NearPosArray = [];
    for (const id of comments) document?.RemoveComment?.(id, true, false);
    document?.textAnnotator?.onContentChange(this);
  },

  /** Places that others hold in this paragraph: they go along with the items. */
  heldPlaces(): CParagraphContentPos[] {
    // The array is new but the places in it are the holders' own objects. Callers change Data[0]
    // in place, so copies would leave the holders behind.
    return [
      ...this.NearPosArray.map(({ NearPos }) => NearPos.ContentPos),
      ...Object.values(this.SearchResults).flatMap(({ StartPos, EndPos }) => [StartPos, EndPos]),
    ];
  },

  // Call it once the list has its new state, with the items that were added or removed: a bookmark
  // that has just been taken out can no longer be found in the list.
  afterListChange(items: readonly CParagraphContentBase[]): void {
    this.updateTrackRevisions();
    this.private_CheckUpdateBookmarks(items);
    this.UpdateDocumentOutline();
  },

  private_UpdateSelectionPosOnAdd(position: number, count = 1): void {
    moveAfterAdd(this.CurPos, this.Selection, this.Content.length, position, count);
  },

  private_UpdateSelectionPosOnRemove(position: number, count: number): void {
    moveAfterRemove(this.CurPos, this.Selection, this.Content.length, position, count);
  },

  /** What a co-author changed may have cut the selection's ends: it falls back to the cursor. */
  private_ResetSelection(): void {
    const { Selection, CurPos } = this;
    Selection.StartPos = CurPos.ContentPos;
    Selection.EndPos = CurPos.ContentPos;
  },

  // For edits of the text. Besides what a change of a value marks as stale, it asks for a new
  // layout, tells the spell checker and the annotator, and drops lengths counted in letters, since
  // the first letter may be another one now.
  OnContentChange(): void {
    this.shapedGeneration = -1;
    this.forgetCounted();
    this.SetIsRecalculated(false);
    this.FontMap.NeedRecalc = true;
    this.RecalcInfo.isSpellCheckNeeded = true;
    this.SpellChecker?.OnContentChange();
    this.LogicDocument?.textAnnotator?.onContentChange(this);
  },

  private_ParagraphChangesOnSetValue(): void {
    this.shapedGeneration = -1;
    this.RecalcInfo.isSpellCheckNeeded = true;
    this.FontMap.NeedRecalc = true;
  },

  /** Links and controls may hold bookmarks too. */
  private_CheckUpdateBookmarks(items: readonly CParagraphContentBase[]): void {
    if (items.some((item) => item.Type === para_Bookmark || holdsItems(item))) this.LogicDocument?.updateBookmarks?.();
  },

  updateTrackRevisions(): void {
    this.LogicDocument?.updateTrackRevisions?.(this);
  },

  /** Indents that are counted in letters are as long as the first of these is large. */
  forgetCounted(): void {
    if (this.Pr.Ind.kept) this.CompiledPr.NeedRecalc = true;
  },

  OnRunFormattingChange(): void {
    this.shapedGeneration = -1;
    this.forgetCounted();
    this.FontMap.NeedRecalc = true;
    // The text may have another language now.
    this.RecalcInfo.isSpellCheckNeeded = true;
  },

  Refresh_RecalcData(change?: { Type: number }): void {
    if (change?.Type === historyitem_Paragraph_PStyle) {
      // Styles of a document say nothing about the text of its diagrams.
      if (!this.bFromDocument && !editor?.isPresentationEditor) return;
      this.Recalc_CompiledPr();
      this.Recalc_RunsCompiledPr();
    }
    this.Refresh_RecalcData2(0);
  },

  // The paragraph mark

  GetParaEndRun(): ParaRun | null {
    return (this.Content.findLast((item) => item.IsRun() && item.IsParaEndRun()) as ParaRun | undefined) ?? null;
  },

  RemoveParaEnd(): void {
    const run = this.GetParaEndRun();
    if (!run) return;
    // The run may hold text in front of the mark, so just the mark is taken out. The run itself
    // goes only if nothing is left in it.
    const position = run.Content.findIndex((element) => element.IsParaEnd());
    run.RemoveFromContent(position, 1);
    if (run.Content.length === 0) this.RemoveFromContent(this.Content.indexOf(run), 1);
  },

  CheckParaEnd(): void {
    const last = this.Content.at(-1);
    if (last?.IsRun() && last.IsParaEndRun()) return;
    const run = this.createRun();
    // The new run takes its look from TextPr, where the look of the paragraph mark is kept, so a
    // mark that is made anew looks like the one before.
    run.Set_Pr(this.TextPr.Value.Copy());
    run.AddToContent(0, new CRunParagraphMark());
    this.AddToContent(this.Content.length, run);
  },

  /** Leaves one run with text, and the mark. */
  MakeSingleRunParagraph(isClearRun = true): ParaRun {
    const { Content } = this;
    const isRunFirst = Content.length > 1 && Content[0]!.IsRun();
    // Relies on the mark's run being last. A run and the mark are kept as they are. Three items
    // lose the first two and get a new run at 0. A lone mark fails the isRunFirst test, loses
    // nothing and gets a run in front of it.
    if (Content.length > 2 || !isRunFirst) {
      if (Content.length > 1) this.RemoveFromContent(0, Content.length - 1, true);
      this.AddToContent(0, this.createRun());
    }
    const run = this.Content[0] as ParaRun;
    if (isClearRun) run.ClearContent();
    return run;
  },

  /** Drops empty runs that nothing needs; the mark's run stays the last. */
  CorrectContent(): void {
    // Starts before the last item, which is the mark's run, and goes backwards so that removals do
    // not shift what is still to come.
    for (let position = this.Content.length - 2; position >= 0; position--) {
      const item = this.Content[position]!;
      item.CorrectContent();
      // An empty run stays while there is a selection, while the caret is in it, as the only item
      // beside the mark, or where a link or an equation would lose the run in front of it. In run,
      // empty run, link, mark, the empty one may go, because the first run then stands before the
      // link.
      const isNeeded =
        this.Selection.Use ||
        this.CurPos.ContentPos === position ||
        this.Content.length <= 2 ||
        needsRunBefore(this.Content[position + 1]!, this.Content[position - 1]);
      if (item.IsRun() && item.Content.length === 0 && !isNeeded) this.RemoveFromContent(position, 1);
    }
    this.CheckParaEnd();
  },

  // Walks

  CheckRunContent(
    check: RunCheck,
    start?: CParagraphContentPos | null,
    end?: CParagraphContentPos | null,
    isCurrentPos = false,
    isForward = true,
  ): boolean {
    const current = isCurrentPos ? new CParagraphContentPos() : null;
    return checkRuns(this.Content, check, start, end, 0, current, isForward);
  },

  // The properties as a whole

  SetDirectParaPr(paraPr?: CParaPr | null): void {
    // No formatting means no change, not a reset to empty formatting.
    if (!paraPr) return;
    const old = this.Pr;
    const next = paraPr.Copy(true);
    History.Add(new CChangesParagraphPr(this, old, next));
    this.Pr = next;
    this.Recalc_CompiledPr();
    this.Recalc_RunsCompiledPr();
    // True, since this is a new edit: the info of a tracked change may be renewed and recorded.
    // The change classes pass false when they replay an edit.
    this.private_UpdateTrackRevisionOnChangeParaPr(true);
    this.UpdateDocumentOutline();
    this.refreshChangedNumbering(old.NumPr, next.NumPr);
  },

  private_UpdateTrackRevisionOnChangeParaPr(isUpdatingInfo: boolean): void {
    if (!this.Pr.HavePrChange()) return;
    this.updateTrackRevisions();
    const info = this.Pr.ReviewInfo;
    // New info is recorded only for a fresh edit in a document that is tracking changes. In other
    // cases the revisions have been refreshed above and nothing goes to history.
    if (!isUpdatingInfo || !this.bFromDocument || !this.LogicDocument?.IsTrackRevisions() || !info) return;
    // Copied before Update, which alters the info in place. Without the copy, the old and the new
    // value of the change would be the same.
    const old = info.Copy();
    info.Update();
    History.Add(new CChangesParagraphPrReviewInfo(this, old, info.Copy()));
  },

  refreshChangedNumbering(old: NumPr | undefined, next: NumPr | undefined): void {
    // Nothing to do if list and level are both the same. A move from level 0 to 1 of one list
    // refreshes both levels; a paragraph that joins a list has no old one, so only the new one is
    // refreshed.
    if (old && next && old.NumId === next.NumId && old.Lvl === next.Lvl) return;
    for (const numPr of [old, next]) this.private_RefreshNumbering(numPr);
  },

  private_RefreshNumbering(numPr: NumPr | undefined): void {
    if (numPr) History.Add_RecalcNumPr(numPr as Parameters<typeof History.Add_RecalcNumPr>[0]);
  },

  // Leaving the document

  PreDelete(): void {
    const document = this.LogicDocument;
    for (const item of this.Content) item.PreDelete(true);
    this.private_CheckUpdateBookmarks(this.Content);
    this.Selection.Use = false;
    this.UpdateDocumentOutline();
    // Goes through the setter, so the section end is recorded in history and can come back with an
    // undo.
    if (document) this.Set_SectionPr(null);
  },

  // The end of a section

  Get_SectionPr(): SectPr | null {
    return this.SectPr;
  },

  Set_SectionPr(sectPr: SectPr | null, isUpdating = true): void {
    const document = this.LogicDocument;
    // Section ends belong to the main text: in a paragraph whose top content is something else,
    // the call does nothing. A paragraph with no document is let through.
    const isMain = !document || this.GetTopDocumentContent() === document;
    if (!isMain || sectPr === this.SectPr) return;
    const old = this.SectPr;
    this.SectPr = sectPr;
    History.Add(new CChangesParagraphSectPr(this, old, sectPr));
    if (isUpdating) this.UpdateSectionInfo(old, true);
    this.GetParaEndRun()?.RecalcMeasure();
  },

  UpdateSectionInfo(previous: SectPr | null, isCheckingHeaders: boolean): void {
    const document = this.LogicDocument;
    if (previous === this.SectPr || !document?.IsDocumentEditor()) return;
    if (!this.IsUseInDocument() || this.IsTableCellContent() || this.GetTopDocumentContent() !== document) return;
    document.GetSections?.().UpdateSection(this, previous, isCheckingHeaders);
  },

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    // If a start state was kept, formatting, mark and items are written from it, once; it is then
    // cleared, so a later write takes the present ones. The ids and flags further down come from
    // the paragraph itself in both cases.
    const { Pr, TextPr, Content } = this.StartState ?? this;
    this.StartState = null;
    // Read_FromBinary2 begins with the id, so whoever calls it must have read this type number
    // already. The rest has to be written in the order in which it is read there.
    writer.WriteLong(historyitem_type_Paragraph);
    writer.WriteString2(this.Id);
    Pr.Write_ToBinary(writer);
    writer.WriteString2(TextPr.Get_Id());
    writer.WriteLong(Content.length);
    // Only ids are written. The reader looks the items up in the table of objects, so they must be
    // known there before the paragraph is read.
    for (const item of Content) writer.WriteString2(item.Get_Id());
    const { ParaId, TextId } = this;
    writer.WriteLong(
      (this.bFromDocument ? binaryFlag.FromDocument : 0) |
        (ParaId ? binaryFlag.ParaId : 0) |
        (TextId ? binaryFlag.TextId : 0),
    );
    if (ParaId) writer.WriteLong(ParaId);
    if (TextId) writer.WriteLong(TextId);
  },

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Pr = new CParaPr();
    this.Pr.Read_FromBinary(reader);
    const textPr = g_oTableId.Get_ById<ParaTextPr>(reader.GetString2());
    if (textPr) {
      this.TextPr = textPr;
      textPr.Parent = this;
    }
    this.Content = [];
    // Stops at the end of the data even if the count promises more. An id that is not in the table
    // is skipped but still counted, so that the reader stays in step for the flags that follow.
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const item = g_oTableId.Get_ById<CParagraphContentBase>(reader.GetString2());
      if (!item) continue;
      item.SetParent(this);
      item.SetParagraph(this);
      this.Content.push(item);
    }
    // The run of the mark was written before it had that.
    const end = this.Content.at(-1) as ParaRun | undefined;
    if (end?.IsRun() && !end.Content.length) end.Content.push(new CRunParagraphMark());
    this.Prev = null;
    this.Next = null;
    const flags = reader.GetLong();
    this.bFromDocument = (flags & binaryFlag.FromDocument) !== 0;
    // Read only if its bit is set, as the writer leaves out an id of 0 altogether. Reading it
    // regardless would take up the number that comes next.
    if (flags & binaryFlag.ParaId) this.ParaId = reader.GetLong();
    if (flags & binaryFlag.TextId) this.TextId = reader.GetLong();
    this.PageNum = 0;
    // The data does not name the document, so the one that is open is taken.
    this.LogicDocument = openLogicDocument();
  },
});
