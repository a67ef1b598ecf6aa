import {
  para_Drawing,
  para_EndnoteRef,
  para_EndnoteReference,
  para_FootnoteRef,
  para_FootnoteReference,
} from '../../common/base/codes/paraItems.ts';
import { vertalign_SuperScript } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParagraphPositionCalculator } from '../paragraph/caret/ParagraphPositionCalculator.ts';
import type { ParagraphSearchPositionXY } from '../paragraph/caret/ParagraphSearchPositionXY.ts';
import type { ParagraphSelectionState } from '../paragraph/drawing/ParagraphSelectionState.ts';
import type { ParaRun } from './ParaRun.ts';

const footnoteMarks: readonly number[] = [para_FootnoteReference, para_FootnoteRef];
const endnoteMarks: readonly number[] = [para_EndnoteReference, para_EndnoteRef];

/**
 * The run hands its elements to what looks for the caret, for the place under a point and for the selected stretches.
 * Hidden ones stay out, as they do when the text is drawn: between two directions they would change the order.
 */
export const runCaret = methodsOf<ParaRun>()({
  recalculateCursorPosition(calculator: ParagraphPositionCalculator, isCurrent: boolean): void {
    const { ContentPos } = this.State;
    if (this.IsMathRun()) {
      calculator.handleMathRun(this, isCurrent, ContentPos);
      return;
    }
    if (this.isHidden()) {
      if (isCurrent) calculator.setNextCurrent(this);
      return;
    }
    const [start, end] = this.getRangePos(calculator.line, calculator.range);
    for (let position = start; position < end; position++) {
      const element = this.private_CheckInstrText(this.Content[position]!);
      calculator.handleRunElement(element, this, isCurrent && position === ContentPos, position);
    }
    if (!isCurrent || ContentPos !== end) return;
    const isRunEnd = end > 0 && end === this.Content.length;
    calculator.setNextCurrent(this, isRunEnd ? this.Content[end - 1]! : null);
  },

  getParagraphContentPosByXY(search: ParagraphSearchPositionXY): void {
    if (this.isHidden()) return;
    const [start, end] = this.getRangePos(search.line, search.range);
    for (let position = start; position < end; position++)
      search.handleRunElement(this.private_CheckInstrText(this.Content[position]!), this, position);
    search.handleRun(this);
  },

  drawSelectionInRange(line: number, range: number, state: ParagraphSelectionState): void {
    if (this.isHidden()) return;
    const [first, last] = this.selectedRange();
    const [start, end] = this.getRangePos(line, range);
    for (let position = start; position < end; position++) {
      const element = this.private_CheckInstrText(this.Content[position]!);
      state.handleRunElement(element, position >= first && position < last);
    }
  },

  /** The frame of a form is lowered to stand in line with the text. Text beside it is not. */
  holdsFormFrame(): boolean {
    return this.Content.some((element) => element.Type === para_Drawing && (element as ParaDrawing).IsForm());
  },

  /** Text beside the raised number of a note is not raised itself. */
  IsCurPosNearFootEndnoteReference(): boolean {
    const paragraph = this.Paragraph;
    const styles = paragraph?.bFromDocument ? paragraph.Get_Styles() : null;
    if (!styles) return false;
    const style = this.GetRStyle();
    const isOf = (reference?: string | null): boolean => !!style && style === reference;
    // Files of other programs raise the number without a style.
    const isRaised = this.Pr.VertAlign === vertalign_SuperScript;
    const marks = [
      ...(isRaised || isOf(styles.GetDefaultFootnoteReference?.()) ? footnoteMarks : []),
      ...(isRaised || isOf(styles.GetDefaultEndnoteReference?.()) ? endnoteMarks : []),
    ];
    const { ContentPos } = this.State;
    return [this.Content[ContentPos - 1], this.Content[ContentPos]].some(
      (element) => element !== undefined && marks.includes(element.Type),
    );
  },
});
