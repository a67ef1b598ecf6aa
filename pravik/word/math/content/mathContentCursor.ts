/*
 * Moves the cursor within a math argument and translates between it and positions in the
 * paragraph. A position holds one index per level: each method here reads or writes the index of
 * its own item at `depth` and hands `depth + 1` to that item, so runs and elements nest freely.
 * The walks to the left and right write their result into `search.Pos` and return false when the
 * argument has no further place, which lets the caller go on outside. The word walks build on
 * them, taking one step and then stretching it over characters of the same kind. `CurPos` and
 * `Selection` are the shared state that the methods start from.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { ParagraphPositionCalculator } from '../../paragraph/caret/ParagraphPositionCalculator.ts';
import type { ParagraphSearchPositionXY } from '../../paragraph/caret/ParagraphSearchPositionXY.ts';
import type { CParagraphSearchPos } from '../../paragraph/search/CParagraphSearchPos.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import { CMathPosition, type MathPositionInfo } from '../layout/records.ts';
import type { ParaMath } from '../ParaMath.ts';
import type { CMathContent } from './CMathContent.ts';

/** Text around an equation belongs to other words than it: no character has this kind. */
const equationAsWord = -1;

/** The cursor in an argument rests in its runs: beside an element it stands in the run before or behind it. */
export const mathContentCursor = methodsOf<CMathContent>()({
  Get_ParaContentPos(
    isSelection: boolean,
    isStart: boolean,
    position: CParagraphContentPos,
    isCorrected = false,
  ): void {
    // A selection may run backwards, so `StartPos` can be greater than `EndPos`.
    const { StartPos, EndPos } = this.Selection;
    const index = !isSelection ? this.CurPos : isStart ? StartPos : EndPos;
    const item = this.Content[index];
    if (isSelection && isCorrected && item && !item.IsRun()) {
      // True for the end of the selection that lies further left, whichever way it was made. With
      // `StartPos` 1 and `EndPos` 3, the start of an element at 1 becomes the end of item 0, and
      // the end of an element at 3 becomes the start of item 4.
      const isLeft = StartPos <= EndPos === isStart;
      const neighbour = isLeft ? index - 1 : index + 1;
      const run = this.Content[neighbour];
      // With both ends in one element and a selection inside it, the position has to go down into
      // that element instead.
      const isWhole = StartPos !== EndPos || !item.Is_InnerSelection();
      // An element that is selected whole lies between the ends, not around one of them.
      if (isWhole && run) {
        position.Add(neighbour);
        if (isLeft) run.Get_EndPos(false, position, position.GetDepth() + 1);
        else run.Get_StartPos(position, position.GetDepth() + 1);
        return;
      }
    }
    // An index out of range is brought to the nearest item. Empty content gives 0, and nothing
    // deeper is added.
    const known = Math.max(0, Math.min(index, this.Content.length - 1));
    position.Add(known);
    this.Content[known]?.Get_ParaContentPos(isSelection, isStart, position, isCorrected);
  },

  Set_ParaContentPos(position: CParagraphContentPos, depth: number): void {
    this.closedText = null;
    // A position that ends above this level gives -1, which puts the cursor at the very start. An
    // index behind the last item, as after content has shrunk, puts it at the very end.
    const index = depth <= position.GetDepth() ? position.Get(depth) : -1;
    const last = this.Content.length - 1;
    this.CurPos = Math.max(0, Math.min(index, last));
    const item = this.Content[this.CurPos];
    if (index < 0) item?.MoveCursorToStartPos();
    else if (index > last) item?.MoveCursorToEndPos();
    else item?.Set_ParaContentPos(position, depth + 1);
  },

  /** Leads the cursor from an element to the run behind it (1) or before it (-1). */
  Correct_ContentPos(direction: number): void {
    const last = this.Content.length - 1;
    if (this.CurPos < 0) {
      this.CurPos = 0;
      this.Content[0]?.MoveCursorToStartPos();
    } else if (this.CurPos > last) {
      this.CurPos = Math.max(0, last);
      this.Content[this.CurPos]?.MoveCursorToEndPos();
    }
    // Runs can hold the cursor, so it stays; empty content ends here too.
    if (this.Content[this.CurPos]?.IsRun() ?? true) return;
    const next = this.Content[this.CurPos + (direction > 0 ? 1 : -1)];
    // Without a neighbour on that side the cursor stays in the element.
    if (!next) return;
    this.CurPos += direction > 0 ? 1 : -1;
    if (direction > 0) next.MoveCursorToStartPos();
    else next.MoveCursorToEndPos();
  },

  /** Every place that a walk finds is one for the cursor. */
  CorrectContentPos(): void {},

  // The outermost argument is always shown; for others the element around decides, and one without
  // a parent counts as shown.
  isShown(): boolean {
    return this.bRoot || ((this.ParentElement as CMathBase | null)?.Is_ContentUse(this) ?? true);
  },

  // With `isFrom` the walk starts at `from` inside this argument; without it, it enters from
  // behind and `from` is not read at this level. A placeholder offers no step inside, so a walk
  // that starts there leaves at once.
  Get_LeftPos(search: CParagraphSearchPos, from: CParagraphContentPos, depth: number, isFrom: boolean): boolean {
    if (!this.isShown() || (isFrom && this.IsPlaceholder())) return false;
    const found = (index: number): boolean => {
      search.Pos.Update(index, depth);
      this.Content[index]!.Get_EndPos(false, search.Pos, depth + 1);
      search.Found = true;
      return true;
    };
    const last = this.Content.length - 1;
    // Entering from behind, the first place is the end of the last run, before any character is
    // passed.
    if (!isFrom && this.Content[last]?.IsRun()) return found(last);
    let index = isFrom ? from.Get(depth) : last;
    search.Pos.Update(index, depth);
    if (this.Content[index]?.Get_LeftPos(search, from, depth + 1, isFrom)) return true;
    // The step that leaves an element ends directly before it: from item 1, an element, to the end
    // of item 0. Going on with the loop below would also pass a character of that run.
    if (isFrom && index > 0 && !this.Content[index]?.IsRun()) return found(index - 1);
    for (index--; index >= 0; index--) {
      search.Pos.Update(index, depth);
      if (this.Content[index]!.Get_LeftPos(search, from, depth + 1, false)) return true;
    }
    // Nothing was found further left, so the start of the argument is the last place to offer. If
    // the cursor is there already, false sends the walk out of the argument.
    if (!isFrom || this.isStartPlace(from, depth)) return false;
    search.Pos.Update(0, depth);
    this.Content[0]!.Get_StartPos(search.Pos, depth + 1);
    search.Found = true;
    return true;
  },

  // Mirrors `Get_LeftPos`: enters at the start of the first run, leaves an element to the start of
  // the run behind it, and offers the end of the argument last. `isStepEnd` is only passed down.
  Get_RightPos(
    search: CParagraphSearchPos,
    from: CParagraphContentPos,
    depth: number,
    isFrom: boolean,
    isStepEnd: boolean,
  ): boolean {
    if (!this.isShown() || (isFrom && this.IsPlaceholder())) return false;
    const found = (index: number): boolean => {
      search.Pos.Update(index, depth);
      this.Content[index]!.Get_StartPos(search.Pos, depth + 1);
      search.Found = true;
      return true;
    };
    const last = this.Content.length - 1;
    if (!isFrom && this.Content[0]?.IsRun()) return found(0);
    let index = isFrom ? from.Get(depth) : 0;
    search.Pos.Update(index, depth);
    if (this.Content[index]?.Get_RightPos(search, from, depth + 1, isFrom, isStepEnd)) return true;
    if (isFrom && index < last && !this.Content[index]?.IsRun()) return found(index + 1);
    for (index++; index <= last; index++) {
      search.Pos.Update(index, depth);
      if (this.Content[index]!.Get_RightPos(search, from, depth + 1, false, isStepEnd)) return true;
    }
    if (!isFrom || this.isEndPlace(from, depth)) return false;
    search.Pos.Update(last, depth);
    this.Content[last]!.Get_EndPos(false, search.Pos, depth + 1);
    search.Found = true;
    return true;
  },

  // A walk from outside does not enter; it only asks the search whether the equation, as a single
  // word, ends the one being passed. From inside, the step to the left must come first, because
  // `passWord` continues from the place it left in `search.Pos`.
  Get_WordStartPos(search: CParagraphSearchPos, from: CParagraphContentPos, depth: number, isFrom: boolean): void {
    if (!isFrom) search.Found = search.isWordDone(equationAsWord, 0);
    else if (this.Get_LeftPos(search, from, depth, true)) this.passWord(search, depth, -1);
  },

  Get_WordEndPos(search: CParagraphSearchPos, from: CParagraphContentPos, depth: number, isFrom: boolean): void {
    if (!isFrom) search.Found = search.isNextWord(equationAsWord, 0);
    else if (this.Get_RightPos(search, from, depth, true, false)) this.passWord(search, depth, 1);
  },

  /**
   * After a step over a character goes on over those of its kind. A step into an element or out of it counts as a word.
   * For who comes from outside the whole equation is one.
   */
  passWord(search: CParagraphSearchPos, depth: number, direction: number): void {
    search.UpdatePos = true;
    const { Pos } = search;
    const level = Pos.GetDepth();
    let item: { readonly Content: readonly unknown[] } = this;
    // Follows the indices down to the item in which the step ended; the index at `level` is then a
    // place between its characters.
    for (let at = depth; at < level; at++) item = item.Content[Pos.Get(at)] as typeof item;
    const { Content } = item as ParaRun;
    const isWordAt = (at: number): boolean | null => {
      const element = Content[at];
      // Null stands for the edge of the run, so a word never goes on into a neighbouring item.
      return element ? /[\p{L}\p{M}\p{N}]/u.test(String.fromCodePoint(element.GetCodePoint())) : null;
    };
    // Place n lies between characters n - 1 and n. Going right, the character just passed is n - 1
    // and the next is n; going left it is the other way round.
    const passed = direction > 0 ? -1 : 0;
    const next = direction > 0 ? 0 : -1;
    let at = Pos.Get(level);
    const kind = isWordAt(at + passed);
    // In "ab+c" a step right from 0 gives 1; "b" is a letter like "a", so it moves to 2 and stops
    // at "+". After a step into a run's edge the kind is null and the place stays.
    while (kind !== null && isWordAt(at + next) === kind) at += direction;
    Pos.Update(at, level);
  },

  isStartPlace(position: CParagraphContentPos, depth: number): boolean {
    return position.Get(depth) === 0 && position.Get(depth + 1) === 0;
  },

  // An argument that ends in an element has no end place by this test, as the cursor would need a
  // run there.
  isEndPlace(position: CParagraphContentPos, depth: number): boolean {
    const last = this.Content.at(-1);
    return (
      position.Get(depth) === this.Content.length - 1 &&
      last?.IsRun() === true &&
      position.Get(depth + 1) >= last.Content.length
    );
  },

  // Edges of lines

  Get_StartRangePos(line: number, range: number, search: CParagraphSearchPos, depth: number): boolean {
    this.Get_StartRangePos2(line, range, search.Pos, depth);
    return true;
  },

  Get_EndRangePos(line: number, range: number, search: CParagraphSearchPos, depth: number): boolean {
    this.Get_EndRangePos2(line, range, search.Pos, depth);
    return true;
  },

  /** The edge of the argument with the cursor, then that of the equation; false where the cursor stands there already. */
  findLineEdge(
    line: number,
    range: number,
    search: CParagraphSearchPos,
    depth: number,
    isEnd: boolean,
    isForced = false,
  ): boolean {
    const [first, last] = this.getRangePos(line, range);
    const edge = isEnd ? last : first;
    // The index of this level is written only after the item has found its edge, so a failed
    // attempt leaves it alone.
    const find = (index: number, isWanted: boolean): boolean => {
      const item = this.Content[index];
      if (!item) return false;
      const isFound = item.IsRun()
        ? item[isEnd ? 'Math_Get_EndRangePos' : 'Math_Get_StartRangePos'](line, range, search, depth + 1, isWanted)
        : item.findLineEdge(line, range, search, depth + 1, isEnd, isWanted);
      if (isFound) search.Pos.Update2(index, depth);
      return isFound;
    };
    // If the cursor's run is not the one at the edge, going there is surely a move and is forced.
    // In the edge run itself, the run decides whether the cursor is there already.
    const { CurPos } = this;
    if (isForced || this.Content[CurPos]?.IsRun() !== false)
      return find(edge, isForced || (isEnd ? CurPos < last : CurPos > first));
    // With the cursor in an element, its argument is tried first. Only the outermost argument then
    // goes on to the edge of the line; an inner one returns false and leaves that to those around
    // it.
    return find(CurPos, false) || (this.bRoot && CurPos !== edge && find(edge, true));
  },

  // Points on the page

  recalculateCursorPosition(calculator: ParagraphPositionCalculator, isCurrent: boolean): void {
    // All items of the range are visited, but only the one at `CurPos` of a current argument is
    // told that it holds the cursor.
    for (const item of this.mathItemsInRange(calculator.line, calculator.range))
      item.recalculateCursorPosition(calculator, isCurrent && item === this.Content[this.CurPos]);
  },

  getParagraphContentPosByXY(search: ParagraphSearchPositionXY): void {
    for (const item of this.mathItemsInRange(search.line, search.range)) {
      if (item.IsRun()) item.getParagraphContentPosByXY(search);
      else search.handleMathBase(item);
    }
  },

  /** Where a letter lies, from the start of the equation on its line. */
  GetLocationOfLetter(run: ParaRun, position: number): { x: number; y: number } {
    // A place without a character, such as the one behind the last, gives the position of the run.
    const { x, y } = run.mathCharacters()[position]?.pos ?? run.pos;
    return { x, y };
  },

  /** How far an argument reaches: the caret in it is no higher. */
  getCaretSpan(): { top: number; height: number } | null {
    if (this.bRoot || !this.bOneLine) return null;
    // `pos.y` is the baseline: at 20 with an ascent of 7, the top is 13. `placeTop` does the
    // reverse.
    return { top: this.pos.y - this.size.ascent, height: this.size.height };
  },

  placeTop(x: number, top: number, info: MathPositionInfo): void {
    this.setPosition(new CMathPosition(x, top + this.size.ascent), info);
  },

  /** Leads the cursor of the elements around, and of the equation, to this argument. */
  makeCurrentInOwner(): void {
    const owner = this.ownerElement();
    if (owner) owner.SetCurrentMathContent(this);
    else (this.ParentElement as ParaMath | null)?.SetThisElementCurrent();
  },
});
