/*
 * Keeps the list of runs and elements in an argument and the links from each item back to it.
 * Insertions end in adopt, which sets the parent and the equation, whether they come one by one
 * through AddToContent or as a block through ConcatToContent. The list has a fixed shape that
 * Correct_Content restores: a run on both sides of every element, and a placeholder where nothing
 * is left. Methods that put in or take out items directly don't restore it, so a caller that edits
 * the list must correct it when done. Copying, splitting and moving are built on the same few
 * insertions and removals.
 */
import { reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphContentBase, EmptyOptions } from '../../paragraph/items/CParagraphContentBase.ts';
import { CParagraphContentWithParagraphLikeContent } from '../../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import { type CopyOptions, leavesRemoved } from '../../run/copyOptions.ts';
import { ParaRun } from '../../run/ParaRun.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import type { ParaMath } from '../ParaMath.ts';
import type { CMathContent, MathItem } from './CMathContent.ts';
import { CChangesMathContentAddItem, CChangesMathContentCtrPrp } from './contentChanges.ts';

/**
 * The methods below stand in a plain object, where `super` wouldn't reach the class whose versions
 * they replace. Those versions are called through this prototype.
 */
const base = CParagraphContentWithParagraphLikeContent.prototype;

/** Of a run the selected part may be meant; an element comes whole. */
const copyOf = (item: MathItem, isSelected = false, options?: CopyOptions): MathItem =>
  item.Copy(isSelected && item.IsRun(), options) as MathItem;

/** Where tracked changes remove an element, what its arguments hold stands in its place. */
const withoutRemoved = (items: readonly MathItem[]): MathItem[] =>
  items.flatMap((item) =>
    item.IsRun() || item.GetReviewType() !== reviewtype_Remove
      ? item
      : item.Content.flatMap((argument) => (argument.IsPlaceholder() ? [] : withoutRemoved(argument.Content))),
  );

/** The items of an argument, and the order that they are kept in. */
export const mathContentModel = methodsOf<CMathContent>()({
  /** An item is in the argument now. */
  adopt(item: CParagraphContentBase): void {
    const own = item as MathItem;
    own.SetParent(this);
    if (own.IsRun()) own.ParaMath = this.ParaMath;
    else own.Set_ParaMath(this.ParaMath);
    // What the item had worked out for its formatting belonged to its former place. An element
    // marks its own signs and goes on through its arguments.
    own.Recalc_RunsCompiledPr();
  },

  Set_ParaMath(equation: ParaMath | null): void {
    this.ParaMath = equation;
    for (const item of this.Content) {
      if (item.IsRun()) item.ParaMath = equation;
      else item.Set_ParaMath(equation);
    }
  },

  AddToContent(position: number, item: CParagraphContentBase, isUpdatePositions = true): void {
    // The inherited insertion may move the cursor. Its place is kept here so that it can be put
    // back when the caller wants positions left alone.
    const { ContentPos } = this.State;
    base.AddToContent.call(this, position, item, isUpdatePositions);
    if (!isUpdatePositions) this.State.ContentPos = ContentPos;
    this.adopt(item);
  },

  Internal_Content_Add(position: number, item: MathItem, isUpdatePositions = true): void {
    this.AddToContent(position, item, isUpdatePositions);
  },

  Add_ToContent(position: number, item: CParagraphContentBase): void {
    this.AddToContent(position, item);
  },

  addElementToContent(item: MathItem): void {
    this.AddToContent(this.Content.length, item);
  },

  /** Inserts many items in one step. Cursor and selection stay as they are. */
  ConcatToContent(position: number, items?: readonly MathItem[]): void {
    if (!items?.length) return;
    // One entry stands for the whole block, with a list of its own that later changes to the
    // caller's array don't reach. The inherited insertion is bypassed here, so the paragraph has
    // to be set by hand below.
    History.Add(new CChangesMathContentAddItem(this, position, [...items], true));
    this.Content.splice(position, 0, ...items);
    for (const item of items) {
      item.SetParagraph(this.Paragraph);
      this.adopt(item);
    }
    this.afterListChange(items);
  },

  Concat_ToEnd(items: readonly MathItem[]): void {
    this.ConcatToContent(this.Content.length, items);
  },

  Remove_FromContent(position: number, count: number): void {
    // A count of 0 must not reach the inherited removal; callers pass the length of a list that
    // may be empty.
    if (count > 0) base.RemoveFromContent.call(this, position, count);
  },

  /** Gives all items away, to stand elsewhere. */
  takeItems(): MathItem[] {
    // The list is copied first, because the removal empties the one that the argument holds.
    const items = [...this.Content];
    this.Remove_FromContent(0, items.length);
    return items;
  },

  /** A run for characters of this equation. */
  createMathRun(formatting?: CMathBase | null): ParaRun {
    const run = new ParaRun(null, true);
    if (formatting) run.Apply_Pr(formatting.Get_CtrPrp(false));
    run.Set_RFont_ForMathRun();
    return run;
  },

  IsEmpty(options: EmptyOptions = {}): boolean {
    const { SkipPlcHldr = true } = options;
    // Any element makes the argument count as filled, even one with empty arguments. Placeholders
    // are skipped unless the caller asks otherwise, and a list without items is empty.
    return this.Content.every((item) => item.IsRun() && item.IsEmpty({ ...options, SkipPlcHldr }));
  },

  // The order of runs and elements

  Correct_Content(isWithInner = false): void {
    // Works from the inside out. Placeholders go once there is other content, then runs are put in
    // order, and only then can it be seen whether anything is left.
    if (isWithInner) for (const item of this.Content) if (!item.IsRun()) item.Correct_Content(true);
    if (!this.IsPlaceholder()) for (const item of this.Content) if (item.IsRun()) item.RemoveMathPlaceholder();
    this.private_CorrectContent();
    // An argument has at least one run, so that the cursor has a place. It takes its formatting
    // from the signs of the element around.
    if (this.Content.length === 0) this.AddToContent(0, this.createMathRun(this.ownerElement()));
    const [only] = this.Content;
    if (this.Content.length === 1 && only!.IsRun() && only.Content.length === 0) only.AddMathPlaceholder();
    // Several empty runs can remain, since one that is being checked for the nearest position
    // isn't removed. They are replaced together by a single placeholder.
    const isNothing = this.Content.every((item) => item.IsRun() && item.Content.length === 0);
    if (isNothing) this.SetPlaceholder();
    // The steps above can shorten the list, so the cursor is brought back into it.
    this.State.ContentPos = Math.max(0, Math.min(this.State.ContentPos, this.Content.length - 1));
  },

  CorrectContent(): void {
    this.Correct_Content(true);
  },

  /** Puts a run beside every element that lacks one, and removes empty runs that others make needless. */
  private_CorrectContent(): void {
    const isRunAt = (index: number): boolean => this.Content[index]?.IsRun() ?? false;
    // The index moves on inside the loop, as an insertion needs two steps and a removal none. Two
    // fractions alone become run, fraction, run, fraction here, and the last run is added after
    // the loop.
    for (let index = 0; index < this.Content.length; ) {
      const item = this.Content[index]!;
      if (!item.IsRun()) {
        if (!isRunAt(index - 1)) this.AddToContent(index++, this.createMathRun(item));
        // An empty run goes only if another run stands beside it. Between two elements it stays,
        // as the one place where the cursor can stand there.
        index++;
      } else if (
        item.Content.length === 0 &&
        !item.Is_CheckingNearestPos() &&
        (isRunAt(index - 1) || isRunAt(index + 1))
      ) {
        this.removeEmptyRun(index);
      } else index++;
    }
    const last = this.Content.at(-1);
    if (last && !last.IsRun()) this.AddToContent(this.Content.length, this.createMathRun(last));
  },

  removeEmptyRun(index: number): void {
    // Asked before the removal, which may itself move the cursor.
    const isCurrent = this.CurPos === index;
    this.Remove_FromContent(index, 1);
    if (!isCurrent) return;
    const before = this.Content[index - 1];
    if (before?.IsRun()) {
      this.CurPos = index - 1;
      before.MoveCursorToEndPos();
    } else {
      // With no run before it, the item that has moved up into the freed index takes the cursor,
      // at its start.
      this.CurPos = Math.min(index, this.Content.length - 1);
      this.Content[this.CurPos]?.MoveCursorToStartPos();
    }
  },

  IsPlaceholder(): boolean {
    const [only] = this.Content;
    return this.Content.length === 1 && only!.IsRun() && only.IsPlaceholder();
  },

  SetPlaceholder(): void {
    // Whatever is in the list is thrown out, so this is only for content known to be empty or no
    // longer wanted.
    this.Remove_FromContent(0, this.Content.length);
    const run = this.createMathRun(this.ownerElement());
    run.AddMathPlaceholder();
    this.AddToContent(0, run);
    this.CurPos = 0;
  },

  // The size of the argument

  GetArgSize(): number {
    return this.ArgSize.GetValue();
  },

  SetArgSize(value: number): void {
    this.ArgSize.SetValue(value);
  },

  /** Takes the size and the formatting of another argument. */
  takeLook({ ArgSize, CtrPrp }: CMathContent): void {
    this.SetArgSize(ArgSize.GetValue());
    // Equal formatting leaves no entry in the history. Otherwise a copy is taken, so that the two
    // arguments don't share one object.
    if (CtrPrp.Is_Equal(this.CtrPrp)) return;
    const next = CtrPrp.Copy();
    History.Add(new CChangesMathContentCtrPrp(this, this.CtrPrp, next));
    this.CtrPrp = next;
  },

  // Parts and copies

  /** Moves what stands behind a place into another argument. */
  SplitContent(next: CMathContent, position: CParagraphContentPos, depth: number): void {
    const index = position.Get(depth);
    const item = this.Content[index];
    // At an element nothing is moved: the other argument just gets an empty run to begin with.
    if (!item?.IsRun()) {
      next.AddToContent(0, this.createMathRun());
      return;
    }
    // The run keeps its first part, and the rest is returned without being in any list. With a
    // place inside item 1 of 4, the other argument receives that rest, then items 2 and 3.
    const right = item.Split_Run(position.Get(depth + 1));
    const moved = this.Content.slice(index + 1);
    this.Remove_FromContent(index + 1, moved.length);
    next.AddToContent(0, right);
    next.Concat_ToEnd(moved);
  },

  /** Cuts off what stands behind the cursor of an item, and gives it. */
  SplitContentByPos(index: number, isCurPos: boolean): MathItem[] {
    const run = this.Content[index];
    const cut: MathItem[] = [];
    // A run whose cursor is at its end gives no part, so that no empty run is handed out.
    if (run?.IsRun() && run.State.ContentPos < run.Content.length) cut.push(run.Split_Run(run.State.ContentPos));
    const from = isCurPos ? index + 1 : index;
    const behind = this.Content.slice(from);
    this.Remove_FromContent(from, behind.length);
    return [...cut, ...behind];
  },

  CopyTo(other: CMathContent, isSelected = false, options?: CopyOptions): void {
    other.plhHide = this.plhHide;
    other.takeLook(this);
    const [first, last] = this.selectedRange(isSelected);
    const items = this.Content.slice(first, last + 1);
    // For a copy without removed content, an element marked as removed gives way to the items of
    // its arguments, at any depth. A fraction with "a" above and a placeholder below leaves only
    // the run "a".
    for (const item of leavesRemoved(options) ? withoutRemoved(items) : items)
      other.AddToContent(other.Content.length, copyOf(item, isSelected, options));
  },

  /** Gives all items to another argument that is to look like this one. */
  moveTo(other: CMathContent): void {
    other.plhHide = this.plhHide;
    other.takeLook(this);
    // The items themselves change hands, so this argument is left empty and without a placeholder.
    other.Concat_ToEnd(this.takeItems());
  },

  /** Inserts the items of another argument, as pasting does. */
  InsertMathContent(source?: CMathContent | null, at?: number | null, isSelecting = false): void {
    if (!source?.Content.length) return;
    // Fixed before the loop, as each insertion may move the cursor.
    const position = at ?? this.CurPos;
    const isSelected = isSelecting && Boolean(this.ParaMath?.Paragraph);
    const { length } = source.Content;
    [...source.Content].forEach((item, index) => {
      this.AddToContent(position + index, item);
      if (isSelected) item.SelectAll(1);
      else item.RemoveSelection();
    });
    // The cursor goes to the start of what follows, or to the end of the last new item if nothing
    // does. Three items inserted at 1 take places 1 to 3, and the cursor goes to 4 or, without a
    // fourth, stays at 3.
    const next = this.Content[position + length];
    this.CurPos = next ? position + length : position + length - 1;
    if (next) next.MoveCursorToStartPos();
    else this.Content[this.CurPos]!.MoveCursorToEndPos();
    if (isSelected) {
      Object.assign(this.Selection, { Use: true, StartPos: position, EndPos: position + length - 1 });
      this.selectInOwner();
    } else {
      this.RemoveSelection();
      this.makeCurrentInOwner();
    }
    // The correction comes last because it may add or drop runs, and the positions above count on
    // the list as it was inserted.
    this.Correct_Content(true);
    this.Correct_ContentPos(-1);
  },

  // Tracked changes

  SetReviewType(type: number): void {
    for (const item of this.Content) item.SetReviewType(type);
  },

  SetReviewTypeWithInfo(type: number, info?: ReviewInfo): void {
    // Each item gets a copy of its own, so that a later change to one leaves the others as they
    // are.
    for (const item of this.Content) item.SetReviewTypeWithInfo(type, info?.Copy());
  },

  AcceptRevisionChanges(kind?: number, isAll = false): void {
    // Goes through a copy of the list, since an item may take itself out of it or put others in
    // its place. The shape of the list is restored afterwards.
    for (const item of [...this.Content]) item.AcceptRevisionChanges(kind, isAll);
    this.Correct_Content();
  },

  RejectRevisionChanges(kind?: number, isAll = false): void {
    for (const item of [...this.Content]) item.RejectRevisionChanges(kind, isAll);
    this.Correct_Content();
  },
});
