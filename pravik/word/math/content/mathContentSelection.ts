/*
 * Answers where the selection of an argument lies, widens it, draws it and cuts runs at its ends.
 * A selection is a pair of indexes into the items; what is chosen within a run or an element is
 * kept by that item. Start may stand behind end, so most methods begin with orderedSelection.
 * Questions go down into the one element that holds the selection, while a new selection is
 * reported upwards through selectInOwner until the equation itself knows of it.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { ParagraphSelectionState } from '../../paragraph/drawing/ParagraphSelectionState.ts';
import type { EmptyOptions } from '../../paragraph/items/CParagraphContentBase.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import type { ParaMath } from '../ParaMath.ts';
import type { CMathContent } from './CMathContent.ts';

/** The selection of an argument: its items from one to another, or a part of a single one. */
export const mathContentSelection = methodsOf<CMathContent>()({
  /** The ends in the order of the text. */
  orderedSelection(): [first: number, last: number] {
    // Somebody who selects backwards leaves StartPos behind EndPos; with 4 and 1 the result is 1
    // and 4.
    const { StartPos, EndPos } = this.Selection;
    return [Math.min(StartPos, EndPos), Math.max(StartPos, EndPos)];
  },

  /** The innermost argument that holds the selection, or the cursor. */
  GetSelectContent(isAll = false): { Content: CMathContent; Start: number; End: number } {
    if (isAll) return { Content: this, Start: 0, End: this.Content.length - 1 };
    if (!this.Selection.Use) {
      const item = this.Content[this.CurPos];
      return item && !item.IsRun() ? item.GetSelectContent() : { Content: this, Start: this.CurPos, End: this.CurPos };
    }
    const [Start, End] = this.orderedSelection();
    const item = this.Content[Start];
    // Only a selection inside a single element is followed further. An element that is itself
    // selected, or one among several items, belongs to this argument.
    if (Start === End && item && !item.IsRun() && item.Is_InnerSelection()) return item.GetSelectContent();
    return { Content: this, Start, End };
  },

  /** The element with the cursor or the selection; none when these lie in the argument itself. */
  getElementAtCursor(): CMathBase | null {
    const { Content } = this.GetSelectContent();
    if (Content === this) return null;
    // This is the item of this very argument, however deep the cursor is. StartPos is enough,
    // since a selection is only found further inside when both ends are in the same item.
    const item = this.Content[this.Selection.Use ? this.Selection.StartPos : this.CurPos];
    return item && !item.IsRun() ? item : null;
  },

  IsSelectedAll(options?: EmptyOptions): boolean {
    const { Use, StartPos, EndPos } = this.Selection;
    const last = this.Content.length - 1;
    const isWhole = (index: number): boolean => {
      const item = this.Content[index];
      // Only the items at the two ends can be chosen in part, so those between need no check. An
      // element at an end counts as whole.
      return !item?.IsRun() || item.IsSelectedAll(options);
    };
    return Use && StartPos === 0 && EndPos === last && isWhole(0) && isWhole(last);
  },

  IsSelectionEmpty(isCheckingEnd?: boolean): boolean {
    if (!this.Selection.Use) return true;
    const [first, last] = this.orderedSelection();
    // As soon as the selection reaches over two items it isn't empty, even if nothing is chosen in
    // either.
    return first === last && (this.Content[first]?.IsSelectionEmpty(isCheckingEnd) ?? true);
  },

  /** The elements around, and the equation, hold the selection that lies here. */
  selectInOwner(): void {
    const owner = this.ownerElement();
    // An argument in an element reports to that element; one without an owner has the equation as
    // its parent and ends the chain.
    if (owner) owner.Select_MathContent(this);
    else (this.ParentElement as ParaMath | null)?.SelectThisElement();
  },

  Select_Element(element: CMathBase, isWhole = false): void {
    const index = this.Content.indexOf(element);
    // An element that isn't directly in this argument changes nothing.
    if (index < 0) return;
    Object.assign(this.Selection, { Use: true, StartPos: index, EndPos: index });
    if (isWhole) this.Correct_Selection();
    this.selectInOwner();
  },

  /** An element that is selected whole lies between two runs. */
  Correct_Selection(): void {
    if (!this.Selection.Use) return;
    const last = this.Content.length - 1;
    const [from, to] = this.orderedSelection().map((index) => Math.max(0, Math.min(index, last))) as [number, number];
    const before = this.Content[from - 1];
    const behind = this.Content[to + 1];
    // In run, fraction, run a selection from 1 to 1 becomes 0 to 2, from the end of the first run
    // to the start of the last. No characters are added, but the element is now clearly meant as a
    // whole and not as the place of a selection inside.
    if (!this.Content[from]?.IsRun() && before?.IsRun()) {
      this.Selection.StartPos = from - 1;
      before.Set_SelectionAtEndPos();
    }
    if (!this.Content[to]?.IsRun() && behind?.IsRun()) {
      this.Selection.EndPos = to + 1;
      behind.Set_SelectionAtStartPos();
    }
  },

  Selection_CheckParaContentPos(
    position: CParagraphContentPos,
    depth: number,
    isAtStart = false,
    isAtEnd = false,
  ): boolean {
    if (!this.Selection.Use) return false;
    const [first, last] = this.orderedSelection();
    const index = position.Get(depth);
    // Items strictly between the ends are covered entirely. Only at an end must the item itself
    // decide, and the two flags hold further down only for the item at their own end.
    if (index > first && index < last) return true;
    if (index < first || index > last) return false;
    return this.Content[index]!.Selection_CheckParaContentPos(
      position,
      depth + 1,
      isAtStart && index === first,
      isAtEnd && index === last,
    );
  },

  drawSelectionInRange(line: number, range: number, state: ParagraphSelectionState): void {
    const [first, last] = this.orderedSelection();
    const { Use } = this.Selection;
    // The outermost argument has no bounds of its own to enter. For any other, entering and
    // leaving must stay paired around the items.
    const bound = this.bRoot ? null : this.Get_LineBound(line, range);
    if (bound) state.enterArgument(bound);
    for (const item of this.mathItemsInRange(line, range)) {
      const index = this.Content.indexOf(item);
      // Three cases: a run marks its characters, an element that alone holds the selection goes on
      // inside, and any other element is handled as one block. Its width is passed on even when it
      // isn't selected.
      if (item.IsRun()) item.drawSelectionInRange(line, range, state);
      else if (Use && first === last && index === first) item.drawSelectionInRange(line, range, state);
      else state.handleMathElement(item.Get_LineBound(line, range)?.W ?? 0, Use && index >= first && index <= last);
    }
    if (bound) state.leaveArgument();
  },

  // Runs that end where the selection does

  SplitSelectedContent(): void {
    if (this.Content.length === 0 || !this.Selection.Use) return;
    const { Selection } = this;
    // Put in order for good, since the cuts below change both ends and rely on start not being
    // behind end.
    [Selection.StartPos, Selection.EndPos] = this.orderedSelection();
    const isOne = Selection.StartPos === Selection.EndPos;
    this.SplitSelectedContentPos(Selection.StartPos);
    // Cutting the first run can move the end, so EndPos is read anew. A selection within one run
    // has had both cuts already.
    if (!isOne) this.SplitSelectedContentPos(Selection.EndPos);
  },

  /** Cuts a run at the ends of its selection, so that the selected part is a run of its own. */
  SplitSelectedContentPos(position: number): void {
    const { Selection } = this;
    const run = this.Content[position];
    if (!run?.IsRun()) return;
    const [start, end] = run.selectedRange();
    const { length } = run.Content;
    const isStart = position === Selection.StartPos;
    const { StartPos, EndPos } = Selection;
    // Nothing is chosen in this run, so the end of the selection moves inwards past it. The
    // comparison keeps the start from passing the end.
    if (start === end) {
      if (isStart && EndPos > StartPos) Selection.StartPos++;
      else if (!isStart) Selection.EndPos--;
      return;
    }
    // The part behind is cut first, while both offsets still count from the start of this run.
    // "abcd" with 1 to 3 selected loses "d", then "bc", and the result is "a", "bc", "d" with the
    // selection on item 1.
    if (end < length) {
      const behind = run.Split_Run(end);
      behind.RemoveSelection();
      this.AddToContent(position + 1, behind);
      // The insertion may shift the ends, but the selected part is still in the run at this
      // position.
      Object.assign(Selection, { StartPos, EndPos });
    }
    if (start === 0) return;
    const selected = run.Split_Run(start);
    run.RemoveSelection();
    selected.SelectAll();
    this.AddToContent(position + 1, selected);
    // The selected part now stands one place further on, and so does everything behind it.
    Selection.StartPos = StartPos + 1;
    Selection.EndPos = EndPos + 1;
  },
});
