import { methodsOf } from '../../common/base/methods.ts';
import type { CContentControlPr } from '../controls/CContentControlPr.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CFormsManager } from './CFormsManager.ts';

/** A form is as large as its text, or has a frame that stays as it is, which may cover the cell around it. */
export type FormSize = 'text' | 'frame' | 'cell';

/** Gives a form what is set for it. A form that joins others of a key or a group takes over what they have in common. */
export const formSettings = methodsOf<CContentControlPr>()({
  /** Gives a control what makes it a form; the group that it belonged to tells whether it joins another one. */
  applyFormPr(control: ContentControl, oldGroup: string | undefined): void {
    const group = control.GetRadioButtonGroupKey();
    if (group !== undefined && group !== oldGroup) this.OnSetGroupKeyToForm(group, control);
    this.SetFormPrToContentControl(control);
    control.GetLogicDocument()?.OnChangeFormPr?.(control);
  },

  /** The text beside the form, and its frame. */
  shapeForm(form: CInlineLevelSdt): void {
    const main = form.GetMainForm() ?? form;
    const { CheckBoxLabel: label, FormSize: size } = this;
    if (label !== undefined) (main.IsLabeledCheckBox() ? main : form).SetCheckBoxLabel(label);
    if (size === 'cell') main.StretchFormToCell();
    else if (size === 'frame') main.ConvertFormToFixed();
    else if (size === 'text' && main.IsFixedForm()) main.ConvertFormToInline();
    if (!this.TextFormPr) return;
    form.UpdateFixedFormSizeByCombWidth();
    form.CheckFormAutoFit();
  },

  SetFormPrToContentControl(control: ContentControl | null): void {
    const given = this.FormPr;
    if (!given || !control) return;
    const role = given.GetRole();
    const main = control.GetMainForm();
    let form = control;
    let next = given;
    if (control.IsForm() && main && main !== control && !main.IsLabeledCheckBox()) {
      const own = given.Copy();
      own.SetKey(control.GetFormKey());
      control.SetFormPr(own);
      form = main;
      next = main.GetFormPr()!.Copy();
      next.SetRole(role);
    }
    for (const inner of form.GetAllSubForms()) inner.SetFormRole(role);
    this.FormPr = next;
    const isKeyNew = Boolean(next.GetKey()) && next.GetKey() !== form.GetFormKey() && !form.IsRadioButton();
    const isRoleNew = Boolean(role) && role !== form.GetFormPr()?.GetRole();
    if (isKeyNew && !isRoleNew) this.OnSetKeyToForm(next.GetKey()!, form);
    else if (isRoleNew && !isKeyNew) this.OnSetRoleToForm(role!, form);
    form.SetFormPr(this.FormPr);
    this.FormPr = given;
  },

  /** The value that the forms of the key have goes to the new one, too. */
  OnSetKeyToForm(newKey: string, form: ContentControl): void {
    const forms = managerOf(form);
    const type = form.GetSpecificType();
    const leader = forms?.GetAllFormsByKey(newKey, type).find((one) => one !== form);
    if (leader) this.joinForm(form, leader);
    const role = forms?.GetRoleByKey(newKey, type);
    if (role) this.FormPr?.SetRole(role);
  },

  OnSetGroupKeyToForm(newKey: string, form: ContentControl): void {
    if (!form.IsRadioButton()) return;
    const leader = managerOf(form)
      ?.GetRadioButtons(newKey)
      .find((one) => one !== form);
    if (!leader) return;
    this.joinForm(form, leader);
    const role = leader.GetFormRole();
    if (role) this.FormPr?.SetRole(role);
  },

  joinForm(form: ContentControl, leader: ContentControl): void {
    form.GetLogicDocument()?.OnChangeForm?.(leader);
    form.SyncFormPrWithSameKey(leader);
    this.FormPr?.SetRequired(leader.IsFormRequired());
  },

  /** Forms of one key are filled in by one role. */
  OnSetRoleToForm(newRole: string, form: ContentControl): void {
    const key = form.GetFormKey();
    if (!key) return;
    for (const other of managerOf(form)?.GetAllFormsByKey(key, form.GetSpecificType()) ?? [])
      if (other !== form) other.SetFormRole(newRole);
  },
});

const managerOf = (form: ContentControl): CFormsManager | null => form.GetLogicDocument()?.GetFormsManager?.() ?? null;
