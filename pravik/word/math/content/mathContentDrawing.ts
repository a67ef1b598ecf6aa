/*
 * Draws an argument in separate passes for content, highlights and lines, each over the items that
 * a range of a line holds. The passes for highlights and lines take their start from the measured
 * bound and move `x` on by each item's width, so layout must have run before. Each pass skips
 * placeholders that the output should not show.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { ParagraphContentDrawState } from '../../paragraph/drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../../paragraph/drawing/ParagraphHighlightDrawState.ts';
import type { ParagraphLineDrawState } from '../../paragraph/drawing/ParagraphLineDrawState.ts';
import type { CMathContent } from './CMathContent.ts';

export const mathContentDrawing = methodsOf<CMathContent>()({
  /** Only the screen shows where an argument is missing. */
  isLeftOut(graphics: CGraphicsBase): boolean {
    return (this.plhHide || graphics.isPdf() || graphics.IsNoDrawingEmptyPlaceholder) && this.IsPlaceholder();
  },

  Draw_Elements(state: ParagraphContentDrawState): void {
    if (this.isLeftOut(state.Graphics)) return;
    for (const item of this.mathItemsInRange(state.Line, state.Range)) item.Draw_Elements(state);
  },

  /** What lies behind an argument is as high as the argument; behind shaded text of the outermost one, as the line. */
  Draw_HighLights(state: ParagraphHighlightDrawState): void {
    // There is no bound for a range that was not measured or an argument that is not shown, so
    // nothing is drawn.
    const bound = this.Get_LineBound(state.Line, state.Range);
    if (!bound || this.isLeftOut(state.drawState.getGraphics())) return;
    const items = this.mathItemsInRange(state.Line, state.Range);
    const [first] = items;
    const isAsLine = this.bRoot && first?.IsRun() === true && first.IsShade();
    const [top, bottom] = isAsLine ? [state.Y0, state.Y1] : [bound.Y, bound.Y + bound.H];
    let x = bound.X;
    for (const item of items) {
      // Set anew before each item, since drawing the previous one may have moved the state. From
      // 10 with widths 5 and 8, the items start at 10 and 15.
      state.enterArgument(x, top, bottom);
      item.Draw_HighLights(state);
      x += item.IsRun()
        ? item.getMathWidth(state.Line, state.Range)
        : (item.Get_LineBound(state.Line, state.Range)?.W ?? 0);
    }
    // Leaves the state behind the last item, at 23 in that case, for whatever follows the
    // argument.
    state.enterArgument(x, top, bottom);
  },

  Draw_Lines(state: ParagraphLineDrawState): void {
    const bound = this.Get_LineBound(state.Line, state.Range);
    if (!bound || this.isLeftOut(state.drawState.getGraphics())) return;
    // The bound's `Y` is its top, so adding the ascent gives back the baseline.
    const baseline = bound.Y + bound.ascent;
    let x = bound.X;
    for (const item of this.mathItemsInRange(state.Line, state.Range)) {
      state.enterArgument(x, baseline);
      item.Draw_Lines(state);
      x += item.IsRun()
        ? item.getMathWidth(state.Line, state.Range)
        : (item.Get_LineBound(state.Line, state.Range)?.W ?? 0);
    }
  },
});
