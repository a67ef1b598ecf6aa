import { MATH_EQ_ARRAY, MATH_MATRIX } from '../../common/base/codes/equations.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { CMathContent } from './content/CMathContent.ts';
import type { CMathBase } from './elements/CMathBase.ts';
import type { CEqArray } from './elements/matrices.ts';
import type { ParaMath } from './ParaMath.ts';

/** What the paragraph asks of an equation while somebody types or deletes in it. */
export const equationTyping = methodsOf<ParaMath>()({
  /** Text is not joined to it, and marks do not go into it. */
  IsSolid(): boolean {
    return true;
  },

  /** Before the equation one types text, at its start the equation. */
  IsStopCursorOnEntryExit(): boolean {
    return true;
  },

  isRemovedWhole(): boolean {
    return true;
  },
  markRemoved(): boolean {
    for (const item of [...this.Root.Content])
      if (!item.IsRun() && !item.markRemoved()) this.Root.Remove_FromContent(item.GetPosInParent(), 1);
    return !this.Root.IsEmpty();
  },

  /** A cell of a matrix keeps the key for itself, and does nothing with it. */
  handleNewLine(): boolean {
    return this.Handle_AddNewLine() || this.GetSelectedLevelOfContent().ownerElement()?.kind === MATH_MATRIX;
  },

  /** Size and underline are those of the whole equation. What else is set at the cursor is for what will be typed. */
  takeFormatting(textPr: CTextPr | null | undefined, isIncrease?: boolean): boolean {
    const isOfWhole = isIncrease !== undefined || textPr?.FontSize !== undefined || textPr?.Underline !== undefined;
    if (!isOfWhole && !this.Root.Selection.Use) return false;
    this.Apply_TextPr(textPr ?? undefined, isIncrease);
    return true;
  },

  formatSigns(textPr: CTextPr): void {
    for (const item of this.Root.Content) item.formatSigns(textPr);
  },

  /** An equation that is placed in another one becomes a part of it. */
  takeItem(item: CParagraphContentBase): boolean {
    if (item.Type !== para_Math) return false;
    const { Root } = item as ParaMath;
    if (this.Paragraph?.bFromDocument && this.Paragraph.LogicDocument?.IsTrackRevisions())
      Root.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
    const argument = this.GetSelectedLevelOfContent();
    const index = argument.CurPos;
    const run = argument.Content[index];
    if (run?.IsRun() && !run.IsPlaceholder()) {
      const behind = run.Split_Run(run.State.ContentPos);
      argument.AddToContent(index + 1, behind);
    }
    argument.InsertMathContent(Root, index + 1);
    return true;
  },

  /** The part behind a place, as another equation. */
  Split(position: CParagraphContentPos, level: number): ParaMath | null {
    const { Root, Parent } = this;
    if (Root.isEndPlace(position, level)) return null;
    const next = new (this.constructor as new () => ParaMath)();
    next.Jc = this.Jc;
    const isWhole = Root.isStartPlace(position, level);
    Root.SplitContent(next.Root, position, level);
    next.Root.Correct_Content(true);
    if (isWhole && Parent) {
      // A run keeps the place of what has moved on.
      const index = this.GetPosInParent();
      Parent.RemoveFromContent(index, 1);
      Parent.AddToContent(index, this.Paragraph!.createRun());
    } else Root.Correct_Content(true);
    return next;
  },

  /** A key that would take an element away selects it first; the next one removes it. */
  handleRemoval(_isOnAddText: boolean, direction: number): boolean {
    if (direction === 0) return false;
    const argument = this.GetSelectedLevelOfContent();
    const owner = argument.ownerElement();
    if (argument.IsPlaceholder()) {
      if (owner?.kind === MATH_EQ_ARRAY && (owner as CEqArray).nRow > 1) (owner as CEqArray).removeEmptyRow(direction);
      else if (owner) owner.SelectThisElement();
      else this.removeFromParagraph();
      return true;
    }
    const element = elementBeside(argument, direction) ?? (isAtEdge(argument, direction) ? owner : null);
    element?.SelectThisElement();
    return element !== null;
  },

  findPartBeside(direction: number, x: number, line: number, range: number): { x: number; y: number } | null {
    let argument = this.GetSelectedLevelOfContent();
    for (let owner = argument.ownerElement(); owner; owner = argument.ownerElement()) {
      const own = argument.Get_LineBound(line, range);
      if (!own) return null;
      const edge = direction < 0 ? own.Y : own.Y + own.H;
      let best: { distance: number; x: number; y: number } | null = null;
      for (const other of owner.Content) {
        const bound = other.Get_LineBound(line, range);
        if (!bound || other === argument) continue;
        const y = bound.Y + bound.H / 2;
        const near = Math.max(bound.X, Math.min(x, bound.X + bound.W));
        // The nearest row counts first, and in it the nearest column.
        const distance = (y - edge) * direction + Math.abs(near - x) / 1000;
        if ((y - edge) * direction > 0 && !(best && best.distance <= distance)) best = { distance, x: near, y };
      }
      if (best) return best;
      argument = owner.Parent as unknown as CMathContent;
    }
    return null;
  },

  removeFromParagraph(): void {
    const index = this.GetPosInParent();
    const parent = this.Parent;
    if (!parent || index < 0) return;
    parent.RemoveFromContent(index, 1, true);
    this.Paragraph?.Correct_Content();
    this.Paragraph?.Correct_ContentPos(false);
  },
});

const isAtEdge = (argument: CMathContent, direction: number): boolean =>
  direction < 0 ? argument.Cursor_Is_Start() : argument.Cursor_Is_End();

/** The element that the cursor touches on that side. */
function elementBeside({ Content, CurPos }: CMathContent, direction: number): CMathBase | null {
  const run = Content[CurPos];
  if (!run?.IsRun() || !(direction < 0 ? run.Cursor_Is_Start() : run.Cursor_Is_End())) return null;
  for (let index = CurPos + direction; ; index += direction) {
    const item = Content[index];
    if (!item) return null;
    if (!item.IsRun()) return item;
    if (item.Content.length) return null;
  }
}
