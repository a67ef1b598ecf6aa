/*
 * Carries what was filled into one form over to the others that share its value. OnChange picks a
 * handler by the kind of form, and the handlers write from the changed form to those that
 * getFollowers finds. The lock check for filling in is skipped meanwhile. OnChangeFormPr takes the
 * same way for settings instead of content.
 */
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { putPicture } from '../controls/pictureContent.ts';
import { copiesOf } from '../paragraph/items/itemCopies.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CFormsManager } from './CFormsManager.ts';
import { isTracked } from './trackedText.ts';

/** Changes that follow from filling in a form: co-authors do not stand in their way. */
function asFilling(change: () => void): void {
  History.skipFormFillingLockCheck(true);
  change();
  History.skipFormFillingLockCheck(false);
}

/** The one run that holds the text; marks beside it stay where they are. */
function runOf(form: CInlineLevelSdt): ParaRun {
  const marks = form.GetAllAnnotationMarks();
  // With the marks set aside, a single item that is a run is used as it is. No item, two runs or
  // one item of another kind lead to MakeSingleRunElement.
  const [run, ...others] = form.Content.filter((item) => !marks.includes(item));
  return run?.IsRun() && others.length === 0 ? run : form.MakeSingleRunElement(false);
}

/** Forms of one key hold one value, if the same people fill them in. */
export const formCopies = methodsOf<CFormsManager>()({
  /** The others that hold the value of a form. */
  getFollowers(form: CInlineLevelSdt): CInlineLevelSdt[] {
    // A group key goes before the form key, so radio buttons of one group find each other even if
    // their form keys differ.
    const group = form.GetRadioButtonGroupKey();
    const user = this.GetUserMasterByForm(form);
    const all = group === undefined ? this.GetAllFormsByKey(form.GetFormKey() ?? '') : this.GetRadioButtons(group);
    return all.filter((one) => one !== form && this.GetUserMasterByForm(one) === user);
  },

  /** Says when what has come into the text is filled in together with what was there before. */
  tellShared(before: readonly CInlineLevelSdt[]): void {
    const known = new Set(before);
    const added = this.getFormsInDocument().filter((form) => !known.has(form));
    // Only a pair of a new form and a known one counts; two new forms that share a value raise no
    // notice.
    if (added.some((form) => this.getFollowers(form).some((one) => known.has(one))))
      editor?.sendEvent('kwe_onError', c_oKweError.ID.FieldsShared, c_oKweError.Level.NoCritical);
  },

  OnChange(form: CInlineLevelSdt | null | undefined): void {
    if (!form || !this.IsValidForm(form)) return;
    asFilling(() => {
      if (form.IsComplexForm()) this.OnChangeComplexForm(form);
      else if (form.IsCheckBox()) this.OnChangeCheckBox(form);
      else if (form.IsPicture()) this.OnChangePictureForm(form);
      else {
        this.OnChangeTextForm(form);
        for (const one of [form, ...this.getFollowers(form)]) one.CheckFormAutoFit();
      }
    });
  },

  OnChangeCheckBox(form: CInlineLevelSdt): void {
    const isChecked = form.IsCheckBoxChecked();
    const isRadio = form.IsRadioButton();
    // A radio button that goes off leaves its group alone; only one that goes on has others to
    // switch.
    if (isRadio && !isChecked) return;
    // Only boxes in the wrong state are touched. A radio button switched on turns off those still
    // on. A plain box switched on looks for false and sets true; switched off, it looks for true
    // and sets false.
    for (const one of this.getFollowers(form))
      if (one.IsCheckBox() && one.IsCheckBoxChecked() === (isRadio || !isChecked))
        one.SetCheckBoxChecked(!isRadio && isChecked);
  },

  OnChangePictureForm(form: CInlineLevelSdt): void {
    const name = form.GetAllDrawingObjects()[0]?.GraphicObj?.getBlipFill()?.RasterImageId;
    if (!name) return;
    for (const one of this.getFollowers(form)) {
      if (!one.IsPicture()) continue;
      putPicture(one, { name, size: null });
      one.SetShowingPlcHdr(form.IsPlaceHolder());
    }
  },

  /** Texts, lists and dates. */
  OnChangeTextForm(form: CInlineLevelSdt): void {
    const isPlain = !isTracked(form);
    const text = form.IsPlaceHolder() ? null : form.GetInnerText();
    // Null for a placeholder or where isTracked holds. Followers then get the placeholder or the
    // bare text instead of a copied run.
    const source = text !== null && isPlain ? runOf(form) : null;
    for (const one of this.getFollowers(form)) {
      const isLike =
        !one.IsComplexForm() &&
        !one.IsPicture() &&
        !one.IsCheckBox() &&
        one.IsComboBox() === form.IsComboBox() &&
        one.IsDropDownList() === form.IsDropDownList();
      if (!isLike) continue;
      if (source && !isTracked(one)) {
        // Has to come before runOf, which would otherwise pick up the run of the placeholder.
        one.ReplacePlaceHolderWithContent();
        runOf(one).CopyTextFormContent(source);
      } else if (text === null) one.ReplaceContentWithPlaceHolder(false);
      else if (one.GetInnerText() !== text || one.IsPlaceHolder()) one.SetInnerText(text);
      // A day is handed over only between two date forms. After any other source the follower has
      // to get it from its new text.
      if (!form.IsDatePicker()) one.readWrittenDay();
      else if (one.IsDatePicker()) one.SetDatePickerPr(dateOf(one, form));
    }
  },

  OnChangeComplexForm(form: CInlineLevelSdt): void {
    if (form.IsLabeledCheckBox()) {
      // Only the state of the box is passed on, so each follower keeps its own label.
      const box = form.GetInnerCheckBox();
      if (box) this.OnChangeCheckBox(box);
      return;
    }
    for (const one of this.getFollowers(form)) {
      // What lies within the form cannot hold all of it.
      const isWithin = one.GetMainForm() === form.GetMainForm();
      if (!one.IsComplexForm() || one.IsLabeledCheckBox() || isWithin) continue;
      one.SetShowingPlcHdr(form.IsPlaceHolder());
      // Emptied first, then filled at the growing end, which keeps the order of the source. Copies
      // go in because the items themselves stay in the source form.
      one.RemoveFromContent(0, one.Content.length);
      for (const item of form.Content)
        for (const copy of copiesOf(item, false, {})) one.AddToContent(one.Content.length, copy);
    }
  },

  OnChangeFormPr(form: CInlineLevelSdt): void {
    asFilling(() => {
      // Forms of one key may differ in kind, and settings pass only between those of the same
      // kind.
      for (const one of this.getFollowers(form))
        if (one.GetSpecificType() === form.GetSpecificType()) one.SyncFormPrWithSameKey(form);
    });
  },
});

/** The settings of a date form with the day of another one. */
function dateOf(form: CInlineLevelSdt, source: CInlineLevelSdt): ReturnType<CInlineLevelSdt['GetDatePickerPr']> {
  // The follower keeps its own settings and takes over the day alone. The copy leaves its present
  // record unchanged until SetDatePickerPr is called.
  const settings = form.GetDatePickerPr()?.Copy();
  if (settings) settings.FullDate = source.GetDatePickerPr()?.FullDate;
  return settings;
}
