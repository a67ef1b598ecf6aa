import { methodsOf } from '../../common/base/methods.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { formsWithin } from './formsWithin.ts';

/** The way through the parts of complex forms. */
export const formParts = methodsOf<CInlineLevelSdt>()({
  /** The part behind this one; at the end this one, and nothing for what is no part. */
  GetNextSubForm(): CInlineLevelSdt | null {
    return this.getPartBeside(1);
  },
  GetPrevSubForm(): CInlineLevelSdt | null {
    return this.getPartBeside(-1);
  },
  getPartBeside(step: 1 | -1): CInlineLevelSdt | null {
    const whole = this.IsForm() && !this.IsComplexForm() ? this.GetMainComplexForm() : null;
    const parts = whole?.GetAllSubForms() ?? [];
    const at = parts.indexOf(this);
    if (at < 0) return parts.at(step > 0 ? 0 : -1) ?? null;
    return parts[at + step] ?? this;
  },

  /** The part that the cursor is in, or the first one on its way; nothing where the complex form ends first. */
  GetSubFormFromCurrentPosition(isForward: boolean): CInlineLevelSdt | null {
    if (!this.GetMainComplexForm()?.GetAllSubForms().length) return null;
    if (!this.IsComplexForm()) return this;
    const at = this.State.ContentPos;
    const Content = isForward ? this.Content.slice(at + 1) : this.Content.slice(0, at);
    const parts = formsWithin({ Content }).filter((form) => !form.IsComplexForm());
    const found = parts.at(isForward ? 0 : -1);
    if (found) return found;
    const outer = this.Parent as CInlineLevelSdt | null;
    const isOutermost = this.GetMainComplexForm() === this || !outer || !('IsForm' in outer) || !outer.IsForm();
    return isOutermost ? null : outer.GetSubFormFromCurrentPosition(isForward);
  },
});
