/*
 * Keeps the list of items inside a container, together with the indexes that point into it.
 * Additions and removals go through AddToContent and RemoveFromContent, which record the change,
 * alter the array, move the cursor, the selection and the places held by others, and last tell the
 * paragraph. Copying, splitting and cleaning up build on these two; a direct write to `Content`
 * would leave those indexes stale. Questions about text and fonts are passed down to the items.
 */
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CopyOptions } from '../../run/copyOptions.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CSelectedContent } from '../../transfer/CSelectedContent.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphGetText } from '../textRecords.ts';
import type { CParagraphContentBase, EmptyOptions } from './CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from './CParagraphContentWithParagraphLikeContent.ts';
import type { ContainerChangeClass } from './containerChanges.ts';
import { copiesOf } from './itemCopies.ts';
import { holdsItems, moveAfterAdd, moveAfterRemove } from './itemWalks.ts';
import { selectedItems } from './selectionWalks.ts';

/** How many letters of an item stand before the cursor in it. */
function cursorAmongLetters(container: CParagraphContentWithParagraphLikeContent): number {
  // Goes down from the current item to the innermost one, which may be a run, a mark or nothing.
  let current = container.current();
  while (current && holdsItems(current)) current = current.current();
  let count = 0;
  // Adds up the runs before the current one, where true ends the walk. With runs of 3 and 4
  // letters and the cursor at 2 in the second, the result is 3 + 2 = 5. If the innermost item is
  // no run, nothing matches and all letters count.
  container.CheckRunContent((run) => {
    if (run !== current) count += run.Content.length;
    return run === current;
  });
  return count + (current?.IsRun() ? current.State.ContentPos : 0);
}

/** The list of items inside an item. */
export const containerContent = methodsOf<CParagraphContentWithParagraphLikeContent>()({
  GetElementsCount(): number {
    return this.Content.length;
  },

  GetElement(index: number): CParagraphContentBase | null {
    return this.Content[index] ?? null;
  },

  /** The record of what is added here, or removed; none for an item whose changes somebody else records. */
  contentChange(_isAdd: boolean): ContainerChangeClass | null {
    return null;
  },

  AddToContent(position: number, item: CParagraphContentBase, _isUpdatePositions = true): void {
    // Without a class of changes the item is still added, but the history learns nothing of it.
    const Change = this.contentChange(true);
    if (Change) History.Add(new Change(this, position, [item], true));
    this.Content.splice(position, 0, item);
    item.SetParent(this);
    item.SetParagraph(this.Paragraph);
    this.private_UpdateSelectionPosOnAdd(position, 1);
    // A place at the position itself moves too, for the item it names now stands one further:
    // after an addition at 2, 2 becomes 3 and 1 stays.
    for (const [Data, depth] of this.heldPlaces()) if (Data[depth]! >= position) Data[depth]!++;
    this.afterListChange([item]);
  },

  Add_ToContent(position: number, item: CParagraphContentBase, isUpdatePositions = true): void {
    this.AddToContent(position, item, isUpdatePositions);
  },

  RemoveFromContent(position: number, count: number, _isUpdatePositions = true): void {
    const removed = this.Content.slice(position, position + count);
    // Callers may ask for nothing, as Split does behind the last item; then no record is made and
    // the paragraph isn't told.
    if (removed.length === 0) return;
    const Change = this.contentChange(false);
    if (Change) History.Add(new Change(this, position, removed, false));
    // Comes before the splice, so the items are still in the list when they hear of it.
    for (const item of removed) item.PreDelete();
    this.Content.splice(position, removed.length);
    this.private_UpdateSelectionPosOnRemove(position, removed.length);
    // Places among the removed items fall back to the position. When 2 items go at 3, a place at 4
    // becomes 3, one at 6 becomes 4, and one at 3 stays.
    for (const [Data, depth] of this.heldPlaces())
      if (Data[depth]! > position) Data[depth] = Math.max(position, Data[depth]! - removed.length);
    this.afterListChange(removed);
  },

  /** Places that others hold in here, each with the level at which it names one of these items. */
  heldPlaces(): [Data: number[], depth: number][] {
    // These are the holders' own arrays, not copies, so what the callers write into them reaches
    // the holders.
    const places = this.NearPosArray.map(({ NearPos, Depth }): [number[], number] => [NearPos.ContentPos.Data, Depth]);
    for (const { StartPos, EndPos, ClassesS, ClassesE } of Object.values(this.Paragraph?.SearchResults ?? {}))
      for (const [{ Data }, classes] of [[StartPos, ClassesS] as const, [EndPos, ClassesE] as const]) {
        // The index of this container in the chain of classes is also the level in `Data` that
        // names one of its items.
        const depth = classes.indexOf(this);
        if (depth >= 0) places.push([Data, depth]);
      }
    return places;
  },

  Remove_FromContent(position: number, count: number, isUpdatePositions = true): void {
    this.RemoveFromContent(position, count, isUpdatePositions);
  },

  afterListChange(items: readonly CParagraphContentBase[]): void {
    const paragraph = this.Paragraph;
    if (!paragraph) return;
    paragraph.updateTrackRevisions();
    paragraph.private_CheckUpdateBookmarks(items);
    paragraph.OnContentChange();
  },

  // To be called once the list has changed, for the length passed on is the new one; the same
  // holds after a removal.
  private_UpdateSelectionPosOnAdd(position: number, count = 1): void {
    moveAfterAdd(this.State, this.Selection, this.Content.length, position, count);
  },

  private_UpdateSelectionPosOnRemove(position: number, count: number): void {
    moveAfterRemove(this.State, this.Selection, this.Content.length, position, count);
  },

  // Each item keeps its own reference, so the new paragraph has to be handed down through all
  // levels.
  SetParagraph(paragraph: Paragraph | null): void {
    this.Paragraph = paragraph;
    for (const item of this.Content) item.SetParagraph(paragraph);
  },

  /** Runs that nothing needs go; one item stays for the cursor. */
  CorrectContent(): void {
    // Runs backwards, so that a removal doesn't shift the items still to be visited.
    for (let index = this.Content.length - 1; index >= 0; index--) {
      const item = this.Content[index]!;
      item.CorrectContent();
      // Worked out anew for each item, since a removal changes the length and may move the cursor.
      // While a selection is in use no run is removed here, as its ends are indexes into this
      // list.
      const isNeeded = this.Content.length === 1 || this.State.ContentPos === index || this.Selection.Use;
      if (item.IsRun() && item.Content.length === 0 && !isNeeded) this.RemoveFromContent(index, 1);
    }
    if (this.Content.length === 0 && this.Paragraph) this.AddToContent(0, this.Paragraph.createRun());
  },

  PreDelete(isDeep?: boolean): void {
    for (const item of this.Content) item.PreDelete(isDeep);
  },

  // Queries

  IsEmpty(options?: EmptyOptions): boolean {
    // A container without items counts as empty too.
    return this.Content.every((item) => item.IsEmpty(options));
  },

  Get_Text(collector: CParagraphGetText): void {
    // The walk goes on from run to run until the collector's text is null.
    this.CheckRunContent((run) => {
      run.Get_Text(collector);
      return collector.Text === null;
    });
  },

  Get_CompiledTextPr(isCopy?: boolean): CTextPr | null {
    return this.Content[this.State.ContentPos]?.Get_CompiledTextPr(isCopy) ?? null;
  },

  Recalc_RunsCompiledPr(): void {
    for (const item of this.Content) item.Recalc_RunsCompiledPr();
  },

  Create_FontMap(fonts: object): void {
    for (const item of this.Content) item.Create_FontMap(fonts);
  },

  Get_AllFontNames(names: Record<string, unknown>): void {
    for (const item of this.Content) item.Get_AllFontNames(names);
  },

  // Copies and parts

  selectedRange(isSelected: boolean): [first: number, last: number] {
    // A selection made backwards has its start behind its end: 4 and 1 give [1, 4]. Without a
    // selection the range is the whole list, and [0, -1] for an empty one, over which a loop does
    // nothing.
    const { Use, StartPos, EndPos } = this.Selection;
    return isSelected && Use ? [Math.min(StartPos, EndPos), Math.max(StartPos, EndPos)] : [0, this.Content.length - 1];
  },

  Copy(isSelected = false, options: CopyOptions = {}): CParagraphContentBase | CParagraphContentBase[] | null {
    const copy = this.createLike();
    const [first, last] = this.selectedRange(isSelected);
    for (let index = first; index <= last; index++) {
      // Only the first and last items can be selected in part; those between them are covered
      // whole.
      const isEdge = isSelected && (index === first || index === last);
      for (const item of copiesOf(this.Content[index]!, isEdge, options)) copy.AddToContent(copy.Content.length, item);
    }
    return copy;
  },

  /** Nothing comes of a selection of marks alone. */
  GetSelectedContent(selected: CSelectedContent): CParagraphContentBase | null {
    const copy = this.createLike();
    for (const item of selectedItems(this.Content, this.Selection)) {
      const part = item.GetSelectedContent(selected);
      if (part) copy.AddToContent(copy.Content.length, part);
    }
    return copy.Content.some((item) => item.hasContent()) ? copy : null;
  },

  Split(position: CParagraphContentPos, level: number): CParagraphContentBase | null {
    const index = position.Get(level);
    const next = this.createLike();
    // An item that can't be parted stays on the left, and an empty run opens the right part
    // instead, provided there is a paragraph to make it.
    const right = this.Content[index]?.Split(position, level + 1) ?? this.Paragraph?.createRun() ?? null;
    const moved = this.Content.slice(index + 1);
    // The items leave this list before the new one takes them. Of four items parted at 1, the
    // first two stay, and the new container gets the right part of the second, then the last two.
    this.RemoveFromContent(index + 1, moved.length);
    for (const item of right ? [right, ...moved] : moved) next.AddToContent(next.Content.length, item);
    return next;
  },

  /** Moves what stands behind a place to the end of a paragraph, without a copy of this item around it. */
  SplitNoDuplicate(position: CParagraphContentPos, level: number, paragraph: Paragraph): void {
    if (this.IsSolid()) return;
    const index = position.Get(level);
    const item = this.Content[index]!;
    // A nested container sends its own tail to the paragraph first, and the items behind it follow
    // below, which keeps the text in order.
    if (item instanceof Object && 'SplitNoDuplicate' in item)
      (item as CParagraphContentWithParagraphLikeContent).SplitNoDuplicate(position, level + 1, paragraph);
    else {
      const right = item.Split(position, level + 1);
      if (right) paragraph.AddToContent(paragraph.Content.length, right);
    }
    const moved = this.Content.slice(index + 1);
    this.RemoveFromContent(index + 1, moved.length);
    for (const one of moved) paragraph.AddToContent(paragraph.Content.length, one);
  },

  /** Leaves one run, with the text of all or empty. */
  MakeSingleRunElement(isClearing?: boolean): ParaRun {
    // A lone run is kept as it is, with its formatting and cursor; otherwise a paragraph is needed
    // to make a new one.
    const only = this.Content.length === 1 && this.Content[0]!.IsRun() ? this.Content[0] : null;
    const run = only ?? this.Paragraph!.createRun();
    if (!only) {
      // Has to be counted before the old runs are removed.
      const cursor = isClearing === true ? 0 : cursorAmongLetters(this);
      if (isClearing !== true) {
        this.CheckRunContent((one) => {
          // Formatting comes from the runs with letters, and is replaced until the first letters
          // have been taken over.
          if (run.Content.length === 0 && one.Content.length) run.Set_Pr(one.Pr.Copy());
          // Text marked as removed is left out of the new run.
          if (one.GetReviewType() !== reviewtype_Remove)
            run.ConcatToContent(one.Content.map((element) => element.Copy()));
          return false;
        });
      }
      this.RemoveFromContent(0, this.Content.length);
      this.AddToContent(0, run);
      this.State.ContentPos = 0;
      // The count includes letters that were not taken over, so it is capped at the length of the
      // new run.
      run.State.ContentPos = Math.min(cursor, run.Content.length);
    }
    // Only an explicit false keeps the text; without an argument the run ends up empty, just as
    // with true.
    if (isClearing !== false) run.ClearContent();
    return run;
  },
});
