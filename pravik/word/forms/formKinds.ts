import { c_oKweContentControlSpecificType as Kind } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import { changeSetting } from '../controls/sdtChanges.ts';
import { changeFormPr } from './formChanges.ts';
import type { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from './formRecords.ts';
import { formsWithin } from './formsWithin.ts';

type Maybe<T> = T | null | undefined;

/** What a form is, and what belongs to it. A control without form properties answers as none. */
export const formKinds = methodsOf<ContentControl>()({
  GetFormPr(): CSdtFormPr | undefined {
    return this.Pr.FormPr;
  },
  /** Makes the control a form of these properties, or a plain control. */
  SetFormPr(given: Maybe<CSdtFormPr>): void {
    changeFormPr(this, given?.Copy());
  },

  GetFormKey(): string | undefined {
    return this.Pr.FormPr?.Key;
  },
  SetFormKey(key: string | undefined): void {
    this.changeForm((form) => form.SetKey(key));
  },
  /** The key of the value that the form holds: that of radio buttons is their group's. */
  GetValueKey(): string | undefined {
    return this.GetRadioButtonGroupKey() ?? this.GetFormKey();
  },
  SetValueKey(key: string): void {
    const box = this.IsRadioButton() ? this.GetCheckBoxPr()?.Copy() : undefined;
    if (box) this.SetCheckBoxPr(Object.assign(box, { GroupKey: key }));
    else this.SetFormKey(key);
  },
  IsFormRequired(): boolean {
    return this.Pr.FormPr?.Required ?? false;
  },
  SetFormRequired(isRequired: boolean): void {
    if (isRequired === this.IsFormRequired()) return;
    this.changeForm((form) => form.SetRequired(isRequired));
    this.GetLogicDocument()?.OnChangeFormPr?.(this);
  },
  /** The role that fills the form in. */
  GetFormRole(): string | undefined {
    return (this.GetMainForm() ?? this).Pr.FormPr?.GetRole();
  },
  SetFormRole(role: string | undefined): void {
    this.changeForm((form) => form.SetRole(role));
  },
  /** Changes a copy of the form's properties, and gives the form that. */
  changeForm(change: (form: CSdtFormPr) => void): void {
    const own = this.Pr.FormPr?.Copy();
    if (!own) return;
    change(own);
    this.SetFormPr(own);
  },

  /** Where forms are not filled in, people make them: nothing is typed into them there, nor into those of others. */
  isClosedForm(): boolean {
    if (!this.IsForm() || this.IsComplexForm() || this.IsSkipFillingFormModeCheck()) return false;
    const document = this.GetLogicDocument();
    if (!document?.IsDocumentEditor()) return false;
    return document.IsFillingFormMode?.() === false || !this.CheckVelformUserMaster();
  },
  IsSkipFillingFormModeCheck(): boolean {
    return (this.SkipFillFormLock ?? 0) > 0;
  },
  SkipFillingFormModeCheck(isSkip: boolean): void {
    this.SkipFillFormLock = Math.max(0, (this.SkipFillFormLock ?? 0) + (isSkip ? 1 : -1));
  },

  // Kinds

  IsTextForm(): boolean {
    return this.IsForm() && this.GetSpecificType() === Kind.None;
  },
  IsPictureForm(): boolean {
    return this.IsForm() && this.IsPicture();
  },
  IsSignatureForm(): boolean {
    return this.IsPictureForm() && this.Pr.PictureFormPr?.Signature === true;
  },
  IsComplexForm(): boolean {
    return this.IsForm() && this.Pr.ComplexFormPr !== undefined;
  },
  /** A check box with the text beside it. */
  IsLabeledCheckBox(): boolean {
    return this.IsComplexForm() && this.Pr.ComplexFormPr!.IsLabeledCheckBox();
  },
  /** What the form holds follows a rule of its own. */
  IsSpecialComplexForm(): boolean {
    return this.IsLabeledCheckBox();
  },

  /** Cells, signs and pictures take all of a frame around the form. Other text keeps away from its sides. */
  fillsFrame(): boolean {
    return this.IsCheckBox() || this.IsPicture() || this.GetTextFormPr()?.IsComb() === true;
  },

  GetTextFormPr(): CSdtTextFormPr | undefined {
    return this.Pr.TextForm;
  },
  SetTextFormPr(given: Maybe<CSdtTextFormPr>): void {
    changeSetting(this, 'TextForm', given?.Copy());
  },
  GetPictureFormPr(): CSdtPictureFormPr | undefined {
    return this.Pr.PictureFormPr;
  },
  SetPictureFormPr(given: Maybe<CSdtPictureFormPr>): void {
    changeSetting(this, 'PictureFormPr', given?.Copy());
  },
  GetComplexFormPr(): CSdtComplexFormPr | undefined {
    return this.Pr.ComplexFormPr;
  },
  SetComplexFormPr(given: Maybe<CSdtComplexFormPr>): void {
    changeSetting(this, 'ComplexFormPr', given?.Copy());
  },
  /** The name of the group that a radio button belongs to. */
  GetRadioButtonGroupKey(): string | undefined {
    return this.Pr.CheckBox?.GroupKey;
  },

  // Forms within forms

  /** The form around all others: a simple form is its own. */
  GetMainForm(): CInlineLevelSdt | null {
    let main: CInlineLevelSdt | null = null;
    if (!this.IsBlockLevel())
      for (let one: object | null = this; one && 'GetPosInParent' in one; one = (one as CInlineLevelSdt).GetParent())
        if ((one as CInlineLevelSdt).IsForm()) main = one as CInlineLevelSdt;
    return main;
  },
  IsMainForm(): boolean {
    return this.GetMainForm() === (this as object);
  },
  /** The complex form that holds the control, or is it. */
  GetMainComplexForm(): CInlineLevelSdt | null {
    const main = this.GetMainForm();
    return main?.IsComplexForm() ? main : null;
  },
  /** All forms within, each before those that it holds. */
  GetAllChildForms(): CInlineLevelSdt[] {
    return this.IsComplexForm() ? formsWithin(this as unknown as CInlineLevelSdt) : [];
  },
  /** The forms within that hold a value of their own. */
  GetAllSubForms(): CInlineLevelSdt[] {
    return this.GetAllChildForms().filter((form) => !form.IsComplexForm());
  },
  /** The box of a check box with a label. */
  GetInnerCheckBox(): CInlineLevelSdt | null {
    return this.IsLabeledCheckBox() ? (this.GetAllChildForms().find((form) => form.IsCheckBox()) ?? null) : null;
  },
});
