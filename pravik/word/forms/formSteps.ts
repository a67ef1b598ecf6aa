import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isRemoval } from '../../common/history/textSteps.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CFormsManager } from './CFormsManager.ts';

/**
 * What follows from a change of a form happens once, when the command that made it ends: it may not stand, or it goes to
 * the other forms of the key. What that changes is part of the same step, and has no consequences of its own.
 */
export const formSteps = methodsOf<CFormsManager>()({
  noteChange(form: CInlineLevelSdt): void {
    if (this.isCopying || form.IsBlockLevel()) return;
    const { Additional } = this.LogicDocument.Action;
    if (!Additional.has('ValidateForm')) {
      this.changed.clear();
      Additional.set('ValidateForm', () => this.validateChanges());
      Additional.set('FormChange', () => this.passOn(this.changed, (one) => this.OnChange(one), true));
    }
    this.changed.add(form);
  },

  noteSettings(form: CInlineLevelSdt): void {
    if (this.isCopying || form.IsBlockLevel()) return;
    const { Additional } = this.LogicDocument.Action;
    if (!Additional.has('FormPrChange')) {
      this.changedSettings.clear();
      Additional.set('FormPrChange', () => this.passOn(this.changedSettings, (one) => this.OnChangeFormPr(one), false));
    }
    this.changedSettings.add(form);
  },

  validateChanges(): void {
    // What is being composed is no text yet.
    const { Action, isComposing } = this.LogicDocument;
    const isRefused = !isComposing && [...this.changed].some((form) => !this.ValidateChangeOnFly(form));
    // Whoever removes text from a form can always do so.
    if (isRefused && !(Action.PointsCount === 1 && isRemoval(Action.Description))) Action.CancelAction = true;
    if (Action.CancelAction) return;
    const [form, ...others] = this.changed;
    if (form && others.length === 0 && !form.IsPlaceHolder())
      History.SetAdditionalFormFilling?.(form, Action.PointsCount);
  },

  /** Whether a form may hold what has been entered, or may once more is entered. */
  ValidateChangeOnFly(form: CInlineLevelSdt): boolean {
    if (form.IsPlaceHolder() || !form.IsForm() || !form.IsInDocument()) return true;
    if (form.IsTextForm()) {
      const settings = form.GetTextFormPr();
      return !settings || settings.TakesText(form.GetInnerText());
    }
    return form.GetComboBoxPr()?.GetFormat()?.CheckOnFly(form.GetInnerText()) ?? true;
  },

  /** The first of each key that is still there is the one that the others follow. */
  passOn(changed: ReadonlySet<CInlineLevelSdt>, follow: (form: CInlineLevelSdt) => void, isLaidOut: boolean): void {
    const { Action } = this.LogicDocument;
    if (Action.CancelAction) return;
    const done = new Set<string>();
    this.isCopying = true;
    try {
      for (const one of changed) {
        const form = one.GetMainForm() ?? one;
        const key = form.GetValueKey();
        if (!key || done.has(key) || !this.IsValidForm(form)) continue;
        done.add(key);
        follow(form);
        Action.Recalculate ||= isLaidOut;
      }
    } finally {
      this.isCopying = false;
    }
  },
});
