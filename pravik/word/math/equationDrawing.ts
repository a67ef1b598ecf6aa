/*
 * Hooks an equation into the state objects that walk a paragraph to draw highlights, content,
 * lines and selection, or to find the caret. Those passes give the equation, or a callback into
 * its root, to the state's handleParaMath, which decides when the root is entered. Line drawing
 * does more here: it takes the bounds of one line and range, underlines them as a whole and then
 * lets the root draw its own lines.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { ParagraphPositionCalculator } from '../paragraph/caret/ParagraphPositionCalculator.ts';
import type { ParagraphSearchPositionXY } from '../paragraph/caret/ParagraphSearchPositionXY.ts';
import type { ParagraphContentDrawState } from '../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../paragraph/drawing/ParagraphHighlightDrawState.ts';
import type { ParagraphLineDrawState } from '../paragraph/drawing/ParagraphLineDrawState.ts';
import type { ParagraphSelectionState } from '../paragraph/drawing/ParagraphSelectionState.ts';
import type { ParaMath } from './ParaMath.ts';

/** An equation in the passes that draw its paragraph, and in those that look for the caret. */
export const equationDrawing = methodsOf<ParaMath>()({
  Draw_HighLights(state: ParagraphHighlightDrawState): void {
    state.handleParaMath(this);
  },

  Draw_Elements(state: ParagraphContentDrawState): void {
    state.handleParaMath(this);
  },

  /** An underline goes below all of the equation; other lines belong to the runs. */
  Draw_Lines(state: ParagraphLineDrawState): void {
    const bounds = this.Get_LineBound(state.Line, state.Range);
    const first = this.GetFirstRun();
    // With no bounds, no run or an empty range, the bidi flow gets no entry for this part.
    if (!bounds || !first || this.Root.IsEmptyRange(state.Line, state.Range)) return;
    state.bidiFlow.addWhole(() => {
      const { Baseline } = state;
      // Letters may reach below the line, but it goes through no fraction.
      const isTall = this.Root.mathItemsInRange(state.Line, state.Range).some((item) => !item.IsRun());
      // With Y 40 and H 12, a range that holds a fraction passes 52, the lower edge of its bounds;
      // a range of runs alone passes 0.
      state.underlineEquation(first, bounds.X, bounds.W, isTall ? bounds.Y + bounds.H : 0);
      const { y } = this.GetLinePosition(state.Line, state.Range);
      state.enterArgument(bounds.X, y);
      this.Root.Draw_Lines(state);
      // Baseline was read before the state entered the root at its own y, so the state leaves at
      // the right edge with the value it came with.
      state.enterArgument(bounds.X + bounds.W, Baseline);
    });
  },

  Get_LineBound(line: number, range: number): { X: number; Y: number; W: number; H: number } | null {
    return this.Root.Get_LineBound(line, range);
  },

  drawSelectionInRange(line: number, range: number, state: ParagraphSelectionState): void {
    state.handleParaMath(() => this.Root.drawSelectionInRange(line, range, state));
  },

  recalculateCursorPosition(calculator: ParagraphPositionCalculator, isCurrent: boolean): void {
    calculator.handleParaMath(this, isCurrent);
  },

  getParagraphContentPosByXY(search: ParagraphSearchPositionXY): void {
    search.handleParaMath(this);
  },
});
