/*
 * Leads a menu command down through nested elements to the argument or element it concerns, and
 * carries out those that concern an argument. Set_MenuProps finds the item with the cursor or
 * selection and decides whether the command applies here, to that element, or further inside;
 * Apply_MenuProps then reads the bits of the action. A forced break belongs to an operator, so the
 * methods for breaks first look for the run that holds it, which can be a neighbour of the current
 * one. Changes of size go through History, and replacing an element ends with a correction of the
 * content before the cursor is placed.
 */
import { MATH_BOX } from '../../../common/base/codes/equations.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import { c_oMathMenuAction as actions } from '../menu/mathInterface.ts';
import type { CMathContent, MathItem } from './CMathContent.ts';
import { CChangesMathContentArgSize } from './contentChanges.ts';

/**
 * The actions that an argument carries out itself. They are bits joined into one mask, so a single
 * `&` tells them from the actions of an element.
 */
const argumentActions =
  actions.IncreaseArgumentSize | actions.DecreaseArgumentSize | actions.InsertForcedBreak | actions.DeleteForcedBreak;

const isBox = (item: MathItem | undefined): item is CMathBase =>
  item !== undefined && !item.IsRun() && item.kind === MATH_BOX;

/** What the menu of equations changes in an argument: its size, and the places where its lines break. */
export const mathContentMenu = methodsOf<CMathContent>()({
  /** The one run with a selection, or the item with the cursor; null when there is no such thing. */
  private_GetPosRunForForcedBreak(): number | null {
    // Without a selection this is the item at the cursor, whatever its kind; the callers check
    // that it is a run.
    if (!this.Selection.Use) return this.CurPos;
    const [first, last] = this.orderedSelection();
    let found: number | null = null;
    for (let index = first; index <= last; index++) {
      const item = this.Content[index]!;
      if (item.IsSelectionEmpty()) continue;
      // Gives up at a selected element or at a second run with something selected. Runs at the
      // ends of the selection in which nothing is chosen were passed over before, so they don't
      // count as a second one.
      if (!item.IsRun() || found !== null) return null;
      found = index;
    }
    return found;
  },

  Can_ModifyForcedBreak(properties: CMathMenuBase): void {
    const index = this.private_GetPosRunForForcedBreak();
    const run = index === null ? undefined : this.Content[index];
    // While the argument stands on one line the properties are left untouched, as they are without
    // a run to ask.
    if (index === null || this.bOneLine || !run?.IsRun()) return;
    if (run.Check_ForcedBreak()) {
      run.Math_Can_ModidyForcedBreak(properties);
      return;
    }
    if (run.IsSelectionUse()) return;
    const [before, behind] = [this.Content[index - 1], this.Content[index + 1]];
    // A cursor between two runs belongs to one of them only, though the operator may be in the
    // other. So at the edge of a run its neighbour is asked, and only if that is a run too.
    if (run.Cursor_Is_Start() && before?.IsRun()) before.Math_Can_ModidyForcedBreak(properties, true, false);
    else if (run.Cursor_Is_End() && behind?.IsRun()) behind.Math_Can_ModidyForcedBreak(properties, false, true);
  },

  private_FindCurrentPosInContent(): number | null {
    // The cursor is brought into the range of the list. For an empty list this gives 0, where
    // there is no item, so callers must still check what they find.
    if (!this.Selection.Use) return Math.max(0, Math.min(this.CurPos, this.Content.length - 1));
    const [first, last] = this.orderedSelection();
    let element: number | null = null;
    for (let index = first; index <= last; index++) {
      const item = this.Content[index]!;
      if (item.IsRun()) {
        // A run with something selected decides at once: it is the answer if no element came
        // before it, otherwise there is no single answer. With [run, fraction, run] selected from
        // 0 to 2 and nothing chosen in the runs, the result is 1; with characters chosen in the
        // last run it is null.
        if (!item.IsSelectionEmpty()) return element === null ? index : null;
      } else if (element === null) element = index;
      else return null;
    }
    return element;
  },

  private_IsMenuPropsForContent(action: number): boolean {
    return (action & argumentActions) !== 0;
  },

  /** The cursor or the selection lies in the argument itself, not in an element inside. */
  Is_CurrentContent(): boolean {
    return this.GetSelectContent().Content === this;
  },

  // Three outcomes: the argument applies the command itself, the element at the cursor is replaced
  // or changed, or the element passes the command on to an argument inside. An action for
  // arguments is passed on until it reaches the argument that directly holds the cursor or
  // selection.
  Set_MenuProps(properties: CMathMenuBase): void {
    const index = this.private_FindCurrentPosInContent();
    const item = index === null ? undefined : this.Content[index];
    const isOwn = this.private_IsMenuPropsForContent(properties.Action);
    if (this.Is_CurrentContent() && (isOwn || !item || item.IsRun())) {
      this.Apply_MenuProps(properties, index);
      return;
    }
    if (!item || item.IsRun()) return;
    const inner = item.GetSelectContent().Content;
    // The properties are those of the element whose argument holds the cursor.
    if (!isOwn && (inner.ownerElement() === item || this.Is_CurrentContent())) {
      // Replacement is tried first. Only when the element offers no items for its place does it
      // receive the properties itself.
      if (!this.Delete_ItemToContentThroughInterface(properties, index!)) item.Apply_MenuProps(properties);
    } else item.Set_MenuProps(properties);
  },

  Apply_MenuProps(properties: CMathMenuBase, position: number | null): void {
    const { Action } = properties;
    // An argument without an owning element can't be resized, since there is nobody to allow it.
    const isResizable = this.ownerElement()?.Can_ModifyArgSize() ?? false;
    const { ArgSize, Compiled_ArgSz } = this;
    if (Action & actions.IncreaseArgumentSize) {
      // Both the compiled size and the argument's own step must leave room, otherwise nothing
      // changes and no entry reaches the history.
      if (isResizable && Compiled_ArgSz.Can_Increase() && ArgSize.Can_SimpleIncrease()) this.changeArgSize(1);
    } else if (Action & actions.DecreaseArgumentSize) {
      if (isResizable && Compiled_ArgSz.Can_Decrease() && ArgSize.Can_Decrease()) this.changeArgSize(-1);
    }
    // Sizes need no position, so they are handled before this; a break needs an item to look at.
    if (position === null) return;
    if (Action & actions.InsertForcedBreak) this.private_Get_RunForForcedBreak(position)?.Set_MathForcedBreak(true);
    else if (Action & actions.DeleteForcedBreak)
      this.private_Get_RunForForcedBreak(position)?.Set_MathForcedBreak(false);
  },

  changeArgSize(step: number): void {
    const { value } = this.ArgSize;
    // The change keeps the old and the new value, and its own Redo makes the edit, so the first
    // execution and a later redo can't differ. From 0 with a step of -1 it records 0 and -1.
    const change = new CChangesMathContentArgSize(this, value, value + step);
    History.Add(change);
    change.Redo();
  },

  /** The run whose first operator gets the break, or loses it. */
  private_Get_RunForForcedBreak(position: number): ParaRun | null {
    const run = this.Content[position];
    if (!run?.IsRun()) return null;
    if (run.Check_ForcedBreak()) return this.runFromOperator(position, run);
    // The run itself has no operator to offer, so the run that touches the cursor is tried: the
    // one before from its end, the one behind from its start.
    const [before, behind] = [this.Content[position - 1], this.Content[position + 1]];
    if (run.Cursor_Is_Start() && before?.IsRun()) return this.runFromOperator(position - 1, before, false, true);
    return run.Cursor_Is_End() && behind?.IsRun() ? this.runFromOperator(position + 1, behind, true) : null;
  },

  /** An operator with a break begins a run: what stands before it in its own stays there. */
  runFromOperator(position: number, run: ParaRun, isAtStart = false, isAtEnd = false): ParaRun | null {
    if (run.Math_GetPosForcedBreak(isAtStart, isAtEnd) === null) return null;
    const next = run.Math_SplitRunForcedBreak(isAtStart, isAtEnd);
    // Without a second part the run can take the break as it is. Otherwise the second part, which
    // begins with the operator, goes in right behind: "a+b" at 2 becomes "a" at 2 and "+b" at 3,
    // and the latter is returned.
    if (!next) return run;
    this.Internal_Content_Add(position + 1, next);
    return next;
  },

  /** Replaces an element by what the interface wants in its place; false where it wants the element itself. */
  Delete_ItemToContentThroughInterface(properties: CMathMenuBase, position: number): boolean {
    const element = this.Content[position];
    if (!element || element.IsRun()) return false;
    const items = element.Get_DeletedItemsThroughInterface(properties);
    if (!items) return false;
    // The new items take the index of the removed element. The correction may then add or drop
    // runs and shift indexes, so the cursor is set afterwards, by looking up the last item itself
    // and not its old position.
    this.Remove_FromContent(position, 1);
    this.ConcatToContent(position, items);
    this.Correct_Content(true);
    this.goToEndOf(items.at(-1));
    return true;
  },

  /** Puts the cursor at the end of an item, or into the first place in it that is left to fill. */
  goToEndOf(item: MathItem | undefined): void {
    // An item that the correction has dropped is no longer found, and -1 becomes 0: the cursor
    // then goes to the first item.
    this.CurPos = Math.max(0, item ? this.Content.indexOf(item) : 0);
    const current = this.Content[this.CurPos]!;
    const empty = current.IsRun() ? undefined : current.Content.find((argument) => argument.IsPlaceholder());
    if (!empty || current.IsRun()) current.MoveCursorToEndPos();
    else {
      // The cursor is set inside the argument first; the element must also be told which of its
      // arguments is the current one.
      empty.MoveCursorToStartPos();
      current.SetCurrentMathContent(empty);
    }
  },

  /** The alignment of the forced break at which a line of the argument begins. */
  Get_AlignBrk(line: number, isBreakBefore: boolean): number | null {
    const own = this.ownLine(line);
    // The first line of the argument doesn't begin at a break of its own, and lines outside it
    // have none to report.
    if (own <= 0 || own > this.protected_GetLinesCount()) return null;
    // The break is looked for where the line before ends, in the last range of that line.
    const range = this.protected_GetRangesCount(own - 1) - 1;
    const end = this.protected_GetRangeEndPos(own - 1, range);
    const item = this.Content[end];
    const [before, behind] = [this.Content[end - 1], this.Content[end + 1]];
    // The first line of the argument may begin in a later range of the paragraph, so its own count
    // is shifted. With one range and StartRange 2, own range 0 is range 2 for the run.
    const absoluteRange = own === 1 ? range + this.StartRange : range;
    if (item?.IsRun()) {
      // A box can stand for the operator. If operators open the new line, it is the box behind a
      // run that ends on the line before; if they close the old line, it is the box before a run
      // that has nothing in that range.
      if (isBreakBefore && isBox(behind) && item.Math_Is_End(line - 1, absoluteRange))
        return behind.Get_AlignBrk(line, isBreakBefore);
      if (!isBreakBefore && isBox(before) && item.IsEmptyRange(line - 1, absoluteRange))
        return before.Get_AlignBrk(line, isBreakBefore);
    }
    return item?.Get_AlignBrk(line, isBreakBefore) ?? null;
  },

  Displace_BreakOperator(isForward: boolean, isBreakBefore: boolean, operators: number): boolean {
    const item = this.Content[this.CurPos];
    if (!item) return true;
    // Only a run that couldn't do it leads on to a neighbour: the next item if operators begin
    // lines, the previous one if they end them. The result is true in every case, so the caller
    // takes the matter as settled.
    if (item.Displace_BreakOperator(isForward, isBreakBefore, operators) || !item.IsRun()) return true;
    const next = this.Content[this.CurPos + (isBreakBefore ? 1 : -1)];
    if (next?.IsRun() || isBox(next)) next.Displace_BreakOperator(isForward, isBreakBefore, operators);
    return true;
  },
});
