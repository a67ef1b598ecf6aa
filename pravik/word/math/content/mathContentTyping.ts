import { MATH_FUNCTION, MATH_NARY } from '../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { createMathElement } from '../characters/CMathText.ts';
import { MathLiterals } from '../input/literals/MathLiterals.ts';
import type { CMathContent } from './CMathContent.ts';

/** Where what somebody types goes, when that isn't simply the run with the cursor. */
export const mathContentTyping = methodsOf<CMathContent>()({
  /** Whether a bracket was opened before an item, or before the cursor, and not closed again. */
  hasOpenBracket(end: number): boolean {
    let open = 0;
    for (let index = end; index >= 0; index--) {
      const item = this.Content[index];
      if (!item?.IsRun() || item.IsNormalText()) continue;
      const length = index === this.CurPos ? item.State.ContentPos : item.Content.length;
      for (let at = length - 1; at >= 0; at--) {
        const sign = String.fromCodePoint(item.Content[at]!.GetCodePoint());
        if (MathLiterals.rBrackets.SearchU(sign)) open--;
        else if (MathLiterals.lBrackets.SearchU(sign) && ++open > 0) return true;
      }
    }
    return false;
  },

  /** The place for a bracket that closes one before the functions and operators in whose arguments the cursor is. */
  runOutsideArguments(): ParaRun | null {
    const left: CMathContent[] = [];
    let argument: CMathContent = this;
    let index = this.CurPos;
    while (!argument.hasOpenBracket(index)) {
      const owner = argument.ownerElement();
      const isOpenEnded = owner?.kind === MATH_FUNCTION || owner?.kind === MATH_NARY;
      const isAtEnd = left.length ? index >= argument.Content.length - 2 : argument.Cursor_Is_End();
      if (!owner || !isOpenEnded || owner.Content.at(-1) !== argument || !isAtEnd) return null;
      left.push(argument);
      argument = owner.Parent as unknown as CMathContent;
      index = argument.Content.indexOf(owner);
    }
    return left.reduce<ParaRun | null>((_run, one) => one.leaveForElementAround(), null);
  },

  /** Leads the cursor behind the element whose argument this is. */
  leaveForElementAround(): ParaRun {
    this.finishTyping();
    const owner = this.ownerElement()!;
    const outer = owner.Parent as unknown as CMathContent;
    outer.CurPos = outer.Content.indexOf(owner) + 1;
    const run = outer.Content[outer.CurPos] as ParaRun;
    run.MoveCursorToStartPos();
    return run;
  },

  /** Builds what a space at the cursor would build. */
  finishTyping(): void {
    const run = this.Content[this.CurPos] as ParaRun;
    run.AddToContent(run.State.ContentPos, createMathElement(0x20), true);
    this.Process_AutoCorrect();
    const last = this.Content.findLast((item) => !item.IsRun() || item.Content.length > 0);
    const end = (last?.Content.length ?? 0) - 1;
    if (last?.IsRun() && last.Content[end]!.GetCodePoint() === 0x20) last.Remove_FromContent(end, 1, true);
  },

  closeText(): void {
    const run = this.Content[this.CurPos];
    this.closedText = run?.IsRun() && run.IsNormalText() && run.Cursor_Is_End() ? run : null;
  },

  /** The run for what is typed behind a text that was closed; null where the text itself goes on. */
  runBehindText(text: ParaRun): ParaRun | null {
    const isClosed = this.closedText === text && text.Cursor_Is_End();
    this.closedText = null;
    return isClosed ? this.addRunLike(text, this.Content.indexOf(text) + 1) : null;
  },

  /** The run for what is typed before an operator with a line break: only the first sign of a run can have one. */
  runBeforeBreak(text: ParaRun): ParaRun | null {
    if (!text.Cursor_Is_Start() || !text.Is_StartForcedBreakOperator()) return null;
    const run = this.addRunLike(text, this.Content.indexOf(text));
    run.Set_MathPr(text.mathPrBehindStart());
    return run;
  },

  addRunLike(text: ParaRun, index: number): ParaRun {
    const run = this.createMathRun();
    run.SetPr(text.Pr.Copy());
    this.AddToContent(index, run);
    this.CurPos = index;
    return run;
  },
});
