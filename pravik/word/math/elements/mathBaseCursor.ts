/*
 * Moves the cursor and the selection through an element by handing each request to the argument
 * concerned. The cursor is an index into Content kept in State.ContentPos, and the selection is a
 * pair of such indices, of which equal ones mean a selection inside one argument. A paragraph
 * position holds one index per level, so an element reads its own at depth and passes depth + 1
 * on. Changes that start at an argument go the other way, up through Parent.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { ParagraphSelectionState } from '../../paragraph/drawing/ParagraphSelectionState.ts';
import type { CParagraphSearchPos } from '../../paragraph/search/CParagraphSearchPos.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import type { CMathBase } from './CMathBase.ts';

/** Cursor and selection of an element lie in one of its arguments, or take several of them, that is the whole element. */
export const mathBaseCursor = methodsOf<CMathBase>()({
  Set_ParaContentPos(position: CParagraphContentPos, depth: number): void {
    // A position that ends above this level gives -1 and leads to the start of the first argument.
    // An index that is too large leads to the end of the last: with two arguments, 5 becomes 1.
    const index = depth <= position.GetDepth() ? position.Get(depth) : -1;
    const last = this.Content.length - 1;
    this.State.ContentPos = Math.max(0, Math.min(index, last));
    const argument = this.Content[this.State.ContentPos];
    if (index < 0) argument?.MoveCursorToStartPos();
    else if (index > last) argument?.MoveCursorToEndPos();
    else argument?.Set_ParaContentPos(position, depth + 1);
  },

  findLineEdge(
    line: number,
    range: number,
    search: CParagraphSearchPos,
    depth: number,
    isEnd: boolean,
    isForced: boolean,
  ): boolean {
    if (!isForced) {
      const index = this.State.ContentPos;
      const isFound = this.Content[index]?.findLineEdge(line, range, search, depth + 1, isEnd) ?? false;
      // The own index is written only after the argument has found the edge, so a failed search
      // leaves this level of the position untouched.
      if (isFound) search.Pos.Update2(index, depth);
      return isFound;
    }
    if (isEnd) this.Get_EndRangePos2(line, range, search.Pos, depth);
    else this.Get_StartRangePos2(line, range, search.Pos, depth);
    return true;
  },

  Is_InnerSelection(): boolean {
    const { Use, StartPos, EndPos } = this.Selection;
    return Use && StartPos === EndPos;
  },

  GetSelectContent(): { Content: CMathContent; Start: number; End: number } {
    // When several arguments are selected, the one at StartPos answers.
    const index = this.Selection.Use ? this.Selection.StartPos : this.State.ContentPos;
    return this.Content[Math.max(0, Math.min(index, this.Content.length - 1))]!.GetSelectContent();
  },

  SetCurrentMathContent(argument: CMathContent): void {
    const index = this.Content.indexOf(argument);
    if (index < 0) return;
    this.State.ContentPos = index;
    const parent = this.Parent as unknown as CMathContent | null;
    if (!parent) return;
    // The parent has to point at this element before it makes itself current in its own owner. An
    // argument that is not in Content changes nothing.
    parent.CurPos = parent.Content.indexOf(this);
    parent.makeCurrentInOwner();
  },

  Select_MathContent(argument: CMathContent): void {
    const index = this.Content.indexOf(argument);
    if (index < 0) return;
    Object.assign(this.Selection, { Use: true, StartPos: index, EndPos: index });
    (this.Parent as unknown as CMathContent | null)?.Select_Element(this);
  },

  // The direction is ignored; the element is always selected forwards.
  SelectThisElement(_direction?: number): void {
    this.SelectAll(1);
    (this.Parent as unknown as CMathContent | null)?.Select_Element(this, true);
  },

  Selection_CheckParaContentPos(
    position: CParagraphContentPos,
    depth: number,
    isAtStart?: boolean,
    isAtEnd?: boolean,
  ): boolean {
    const { Use, StartPos, EndPos } = this.Selection;
    if (!Use) return false;
    const index = position.Get(depth);
    // With several arguments selected the whole element is, so a position inside it counts without
    // asking the arguments.
    if (StartPos !== EndPos) return true;
    return (
      index === StartPos && this.Content[index]!.Selection_CheckParaContentPos(position, depth + 1, isAtStart, isAtEnd)
    );
  },

  // A selection over several arguments is never empty, even if they hold nothing, because it takes
  // in the element itself.
  IsSelectionEmpty(): boolean {
    const { Use, StartPos, EndPos } = this.Selection;
    return !Use || (StartPos === EndPos && this.Content[StartPos]!.IsSelectionEmpty());
  },

  drawSelectionInRange(line: number, range: number, state: ParagraphSelectionState): void {
    if (this.Is_InnerSelection()) this.Content[this.Selection.StartPos]!.drawSelectionInRange(line, range, state);
    // The width is reported in either case, 0 if the range has no bounds; the flag tells whether
    // the element is selected as a whole.
    state.handleMathElement(this.Get_LineBound(line, range)?.W ?? 0, this.Selection.Use && !this.Is_InnerSelection());
  },
});
