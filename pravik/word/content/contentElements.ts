/*
 * Inserts, removes and replaces the block elements of a content list. Single changes meet in
 * Internal_Content_Add and Internal_Content_Remove, which record the step, splice the array,
 * relink the neighbours, shift cursor and selection, and renumber. Whole lists go through
 * Internal_Content_RemoveAll, which leaves a new empty array for PutContent or the add path to
 * fill. Unless the caller turns the correction off, an empty paragraph is appended when the last
 * element may not end the list. Sections and bookmarks are left to the LogicDocument.
 */
import { g_oIdCounter, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { moveAfterAdd, moveAfterRemove } from '../paragraph/items/itemWalks.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** The list of elements: every change of it is recorded, and keeps links, cursor and selection right. */
export const contentElements = methodsOf<CDocumentContentBase>()({
  createParagraph(): Paragraph {
    return new Paragraph(this, this.bPresentation);
  },

  // A position outside 0 to Content.length is ignored without a trace in the history; the length
  // itself appends.
  Internal_Content_Add(position: number, element: CDocumentContentElementBase, isCorrectContent = true): void {
    const { Content } = this;
    if (position < 0 || position > Content.length) return;
    History.Add(new this.AddChange(this, position, [element]));
    Content.splice(position, 0, element);
    element.Set_Parent(this);
    this.linkAround(position);
    this.private_UpdateSelectionPosOnAdd(position, 1);
    // An insertion at the marked place itself pushes it on too: with TableMove 3, adding at 3
    // gives 4, adding at 4 leaves 3.
    if (position <= this.CurPos.TableMove) this.CurPos.TableMove++;
    // The nested call passes false, so the correction goes one level deep at most. It runs before
    // the reindexing below, which then numbers the new paragraph as well.
    if (isCorrectContent && !this.canEndWith(Content.at(-1)!))
      this.Internal_Content_Add(Content.length, this.createParagraph(), false);
    this.private_ReindexContent(position);
    this.private_RecalculateNumbering([element]);
    this.OnContentChange();
    this.UpdateSectionsAfterAdd([element]);
    this.SetIsRecalculated(false);
  },

  AddToContent(position: number, element: CDocumentContentElementBase, isCorrectContent = true): void {
    this.Internal_Content_Add(position, element, isCorrectContent);
  },

  Add_ToContent(position: number, element: CDocumentContentElementBase, isCorrectContent = true): void {
    this.Internal_Content_Add(position, element, isCorrectContent);
  },

  // The slice stops at the end of the list, so later steps use removed.length and not count. With
  // 5 elements, position 3 and count 10, two elements go and two are recorded.
  Internal_Content_Remove(position: number, count: number, isCorrectContent = true): void {
    const { Content } = this;
    if (position < 0 || position >= Content.length || count <= 0) return;
    const removed = Content.slice(position, position + count);
    // Each element forgets the section that it ends.
    this.UpdateSectionsBeforeRemove(removed, true);
    // Sections and PreDelete come first, while the elements are still in the list with their links
    // and indexes.
    for (const element of removed) element.PreDelete();
    History.Add(new this.RemoveChange(this, position, removed));
    Content.splice(position, removed.length);
    this.private_RecalculateNumbering(removed);
    this.private_UpdateSelectionPosOnRemove(position, removed.length);
    // After the splice, the element at this position is the one that followed the removed run, so
    // this closes the gap.
    this.linkAround(position);
    const last = Content.at(-1);
    if (isCorrectContent && !(last && this.canEndWith(last)))
      this.Internal_Content_Add(Content.length, this.createParagraph(), false);
    // Nobody could write on behind a frame.
    else if (isCorrectContent && position === Content.length && this.IsDocument())
      (last as Paragraph).Set_FramePr(null, true);
    this.private_ReindexContent(position);
    this.OnContentChange();
    this.SetIsRecalculated(false);
  },

  RemoveFromContent(position: number, count: number, isCorrectContent = true): void {
    this.Internal_Content_Remove(position, count, isCorrectContent);
  },

  Remove_FromContent(position: number, count: number, isCorrectContent = true): void {
    this.Internal_Content_Remove(position, count, isCorrectContent);
  },

  /** Empties the list: the caller fills it before anybody looks at it. */
  Internal_Content_RemoveAll(): void {
    // The old array is kept whole and a new one takes its place. Links, cursor and selection stay
    // as they were, so the caller has to set them.
    const removed = this.Content;
    this.UpdateSectionsBeforeRemove(removed, true);
    for (const element of removed) element.PreDelete();
    if (removed.length) History.Add(new this.RemoveChange(this, 0, [...removed]));
    this.Content = [];
  },

  /** Takes blocks that have just been read in place of its own ones. */
  TakeContent(blocks: CDocumentContentElementBase[]): void {
    this.Internal_Content_RemoveAll();
    // A header may come with a table alone: a paragraph below it would push the text down.
    const isHeader = this.IsHdrFtr() && !this.IsTableCellContent();
    // Without blocks there is always a new paragraph, even in a header. The paragraph is pushed
    // onto the caller's own array.
    if (!(blocks.length && (isHeader || this.canEndWith(blocks.at(-1)!)))) blocks.push(this.createParagraph());
    // The history gets a copy, because the array itself becomes the live list and later splices
    // would change the record.
    if (History.CanAddChanges()) History.Add(new this.AddChange(this, 0, [...blocks]));
    this.PutContent(blocks);
    this.CurPos.ContentPos = 0;
    this.SetIsRecalculated(false);
  },

  /** Has these blocks from now on. Those before them are somebody else's. */
  PutContent(blocks: CDocumentContentElementBase[]): void {
    // The array is taken over, not copied, and nothing is recorded here: a caller that wants an
    // undo step adds it first, as TakeContent does.
    this.Content = blocks;
    for (const [index, block] of blocks.entries()) {
      block.Index = index;
      block.Prev = blocks[index - 1] ?? null;
      block.Next = blocks[index + 1] ?? null;
      block.Set_Parent(this);
    }
  },

  // With false, the list stays without any element until the caller adds one.
  ClearContent(isAddEmptyPara = true): void {
    Object.assign(this.Selection, { Start: false, Use: false, StartPos: 0, EndPos: 0, Flag: 0, Data: null });
    Object.assign(this.CurPos, { X: 0, Y: 0, ContentPos: 0, RealX: 0, RealY: 0, Type: 0 });
    this.Internal_Content_RemoveAll();
    if (isAddEmptyPara) this.Internal_Content_Add(0, this.createParagraph());
  },

  AddContent(elements?: readonly CDocumentContentElementBase[] | null): void {
    if (!elements?.length) return;
    // A lone empty paragraph counts as a placeholder and is replaced; otherwise the new elements
    // go behind the present ones.
    if (this.Content.length === 0 || this.IsEmpty()) {
      if (this.Content.length) this.Internal_Content_RemoveAll();
      for (const [index, element] of elements.entries()) this.Internal_Content_Add(index, element);
    } else for (const element of elements) this.Internal_Content_Add(this.Content.length, element);
  },

  // A single table is not empty, and neither are two empty paragraphs.
  IsEmpty(): boolean {
    const [first, ...others] = this.Content;
    return first === undefined || (others.length === 0 && first.IsParagraph() && (first as Paragraph).IsEmpty());
  },

  // Links, numbers and places

  /** Links the elements on both sides of a position to each other. */
  linkAround(position: number): void {
    // Covers the elements before, at and after the position, cut off at the ends of the list. At
    // position 0 these are indexes 0 and 1.
    const { Content } = this;
    for (let index = Math.max(0, position - 1); index <= position + 1 && index < Content.length; index++) {
      const element = Content[index]!;
      element.Prev = Content[index - 1] ?? null;
      element.Next = Content[index + 1] ?? null;
      element.Set_Parent(this);
      // Paragraphs share the space and the borders between them, also across the edge of a control.
      for (const isLast of [false, true])
        for (const one of [element.getOutermost(isLast), element.getNeighbour(isLast)])
          if (one?.IsParagraph()) (one as Paragraph).CompiledPr.NeedRecalc = true;
    }
  },

  // Elements before the position have not moved, so their numbers still hold.
  private_ReindexContent(position = 0): void {
    for (let index = Math.max(0, position); index < this.Content.length; index++) this.Content[index]!.Index = index;
  },

  // The length handed on is the one after the change, so the splice must have happened already.
  // The same goes for removal.
  private_UpdateSelectionPosOnAdd(position: number, count = 1): void {
    moveAfterAdd(this.CurPos, this.Selection, this.Content.length, position, count);
  },

  private_UpdateSelectionPosOnRemove(position: number, count: number): void {
    moveAfterRemove(this.CurPos, this.Selection, this.Content.length, position, count);
  },

  // Lists

  private_RecalculateNumbering(elements: readonly CDocumentContentElementBase[]): void {
    // Queues the lists that the given paragraphs belong to, also for elements already taken out,
    // since the items left behind need new numbers. Nothing is queued in presentations, while a
    // file is loading or being read, or outside the document editor.
    if (this.bPresentation) return;
    if (g_oIdCounter.m_bLoad || g_oIdCounter.m_bRead || !this.LogicDocument?.IsDocumentEditor()) return;
    for (const element of elements) {
      for (const paragraph of element.GetAllParagraphs({ All: true })) {
        const numPr = paragraph.GetNumPr();
        if (numPr) History.Add_RecalcNumPr(numPr as Parameters<typeof History.Add_RecalcNumPr>[0]);
      }
    }
  },

  // Sections: only those of the document's own text count

  UpdateSectionsAfterAdd(elements: readonly CDocumentContentElementBase[]): void {
    // The calls are optional: without a LogicDocument, or with one that has no such method,
    // nothing happens.
    this.LogicDocument?.updateSectionsAfterAdd?.(this, elements);
  },

  UpdateSectionsBeforeRemove(elements: readonly CDocumentContentElementBase[], isCarryOver: boolean): void {
    this.LogicDocument?.updateSectionsBeforeRemove?.(this, elements, isCarryOver);
  },

  OnContentChange(): void {
    this.LogicDocument?.updateBookmarks?.();
  },
});
