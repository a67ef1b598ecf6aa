/*
 * Walks the paragraph's items with a pooled state that starts from what the element or page before
 * left open, and so finds what is open further on. Passes for the paragraph's end and for a page's
 * end store their result, which then seeds what follows, so pages must be done in ascending order.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { ParaFieldChar } from '../../fields/ParaFieldChar.ts';
import type { Paragraph } from '../Paragraph.ts';
import { ParagraphStatePool } from '../ParagraphStatePool.ts';
import type { CParagraphRecalculateStateWrap } from './CParagraphRecalculateStateWrap.ts';

/** What is open behind the paragraph, and behind each of its pages: fields, comments and the like. */
export const paragraphEndInfo = methodsOf<Paragraph>()({
  RecalculateEndInfo(isFast: boolean, isForce = false): void {
    const id = this.LogicDocument?.GetRecalcId();
    if (id === undefined || this.EndInfo.CheckRecalcId(id)) return;
    const previous = this.Parent?.GetPrevElementEndInfo(this) ?? null;
    // Leaves the old id in place, so a later call in the same recalculation tries again once the
    // element before is up to date.
    if (!isForce && previous && !previous.CheckRecalcId(id)) return;
    const state = ParagraphStatePool.getEndInfoState();
    state.Reset(previous);
    state.setFast(isFast);
    for (const item of this.Content) item.RecalculateEndInfo(state);
    this.EndInfo.SetFromPRSI(state);
    this.EndInfo.SetRecalcId(id);
    ParagraphStatePool.release(state);
  },

  /** Fields that have just come, or come back, know their parts, and what their codes say, before the next layout. */
  readNewFields(): void {
    let isNew = false;
    this.CheckRunContent((run) => {
      isNew = run.elementsBesideText().some((element) => {
        if (!element.IsFieldChar() || !(element as ParaFieldChar).IsBegin()) return false;
        const field = (element as ParaFieldChar).GetComplexField();
        return !field?.IsValid() || !field.InstructionLine;
      });
      // Ends the walk at the first hit; a later run would otherwise set the flag back to false.
      return isNew;
    });
    if (isNew) this.readFields();
  },

  /** The same for fields that are known, where their codes have changed. */
  readFields(): void {
    // Nothing is stored from this state: EndInfo and its id stay as they were, and only what the
    // items do on the way counts.
    const state = ParagraphStatePool.getEndInfoState();
    state.Reset(this.Parent?.GetPrevElementEndInfo(this));
    for (const item of this.Content) item.RecalculateEndInfo(state);
    ParagraphStatePool.release(state);
  },

  Recalculate_PageEndInfo(wrapState: CParagraphRecalculateStateWrap | null, page: number): void {
    const record = this.Pages[page]!;
    const state = ParagraphStatePool.getEndInfoState();
    // Page 2 starts from a copy of page 1's record, which keeps that record's lists apart from
    // this pass and drops fields no longer in use.
    state.Reset(page === 0 ? this.Parent?.GetPrevElementEndInfo(this) : this.Pages[page - 1]!.EndInfo.Copy());
    for (let line = record.StartLine; line <= record.EndLine; line++) {
      this.Lines[line]!.Ranges.forEach(({ StartPos, EndPos }, range) => {
        for (let position = StartPos; position <= EndPos; position++)
          this.Content[position]!.Recalculate_PageEndInfo(state, line, range);
      });
    }
    record.EndInfo.SetFromPRSI(state);
    if (wrapState) record.EndInfo.RunRecalcInfo = wrapState.RunRecalcInfoBreak;
    ParagraphStatePool.release(state);
  },
});
