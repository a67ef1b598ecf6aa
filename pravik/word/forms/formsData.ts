import { c_oKweContentControlSpecificType as Kind } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_oLcidIdToNameMap } from '../../common/numbers/cultureTable.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CFormsManager } from './CFormsManager.ts';
import { tieToRole } from './formChanges.ts';
import { nameOfType, typeOfName } from './formTypes.ts';
import type { FormValue } from './formValues.ts';

/** Which keys are asked for. */
export interface KeyFilter {
  Text?: boolean;
  ComboBox?: boolean;
  DropDownList?: boolean;
  CheckBox?: boolean;
  Picture?: boolean;
  RadioGroup?: boolean;
  Complex?: boolean;
  DateTime?: boolean;
  Signature?: boolean;
}

/** One of the things that can be chosen: an item of a list, or a button of a group. */
export interface FormOption {
  value: string | undefined;
  label: string;
}

/** What the document knows of a key. */
export interface FormData {
  key: string;
  tag: string;
  value: string | boolean | undefined;
  type: string;
  role: string | undefined;
  roleColor: string | undefined;
  options?: readonly (FormOption | boolean)[];
  label?: string;
  format?: string;
  lang?: string;
  /** Only where the lock of the form keeps what it holds. */
  isLocked?: true;
  /** Only where several can be chosen: the value has a line for each. */
  isMultiple?: true;
  /** The day that a date form holds, such as 2024-03-01, if its text says one. */
  date?: string;
}

/** A value for a key. */
export interface GivenFormValue {
  key?: unknown;
  value?: unknown;
  type?: unknown;
}

const filterNames: readonly (readonly [type: number, name: keyof KeyFilter])[] = [
  [Kind.Complex, 'Complex'],
  [Kind.None, 'Text'],
  [Kind.ComboBox, 'ComboBox'],
  [Kind.DropDownList, 'DropDownList'],
  [Kind.CheckBox, 'CheckBox'],
  [Kind.Picture, 'Picture'],
  [Kind.DateTime, 'DateTime'],
  [Kind.Signature, 'Signature'],
];

/** The values of all forms, for those who read them from elsewhere. */
export const formsData = methodsOf<CFormsManager>()({
  GetAllKeys(filter: KeyFilter): string[] {
    const keys = new Set<string>();
    for (const form of this.getValueForms()) {
      const type = form.GetSpecificType();
      const isAsked = filterNames.some(([own, name]) => own === type && filter[name]);
      const key = form.IsRadioButton()
        ? filter.RadioGroup && form.GetRadioButtonGroupKey()
        : isAsked && form.GetFormKey();
      if (key) keys.add(key);
    }
    return [...keys];
  },

  /** Those that hold a value: a check box with a label does so in the box. */
  getValueForms(): CInlineLevelSdt[] {
    return this.GetAllForms().filter((form) => !form.IsLabeledCheckBox());
  },

  /** The value of a form; that of a radio button is what is chosen in its group. */
  GetFormValue(form: CInlineLevelSdt): string | boolean | undefined {
    if (!form.IsRadioButton()) return form.GetFormValue();
    const group = this.GetRadioButtons(form.GetRadioButtonGroupKey());
    return group.find((button) => button.IsCheckBoxChecked())?.GetFormKey() ?? '';
  },

  GetFormOptions(form: CInlineLevelSdt): readonly (FormOption | boolean)[] | undefined {
    if (form.IsRadioButton())
      return this.GetRadioButtons(form.GetRadioButtonGroupKey()).map((button) => ({
        value: button.GetFormKey(),
        label: button.GetCheckBoxLabel().trim(),
      }));
    if (form.IsCheckBox()) return [true, false];
    const list = form.GetComboBoxPr() ?? form.GetDropDownListPr();
    return list?.ListItems.map(({ Value }, index) => ({ value: Value, label: list.GetItemDisplayText(index) }));
  },

  GetAllFormsData(): FormData[] {
    const found = new Map<string, FormData>();
    for (const form of this.getValueForms()) {
      const key = form.GetValueKey();
      const type = form.IsRadioButton() ? 'radio' : nameOfType(form.GetSpecificType());
      const id = JSON.stringify([type, key]);
      if (key && !found.has(id)) found.set(id, this.describeForm(form, key, type));
    }
    return [...found.values()];
  },

  describeForm(form: CInlineLevelSdt, key: string, type: string): FormData {
    const data: FormData = {
      key,
      tag: form.GetTag(),
      value: this.GetFormValue(form),
      type,
      role: form.GetFormRole(),
      roleColor: form.GetRoleColor()?.ToHexColor(),
    };
    const options = this.GetFormOptions(form);
    if (options) data.options = options;
    if (form.IsCheckBox() && !form.IsRadioButton()) data.label = form.GetCheckBoxLabel().trim();
    const date = form.GetDatePickerPr();
    if (date) data.format = date.DateFormat;
    const day = form.getShownDay()?.toISOString().slice(0, 10);
    if (day) data.date = day;
    const language = date?.LangId && g_oLcidIdToNameMap[date.LangId];
    if (language) data.lang = language;
    if (form.isContentLocked()) data.isLocked = true;
    return data;
  },

  /**
   * Sets the values of keys; entries for keys that no form has are passed over. Answers the keys of the forms that do not take
   * their values, or not all of them.
   */
  SetAllFormsData(entries: unknown): string[] {
    const refused: string[] = [];
    if (!Array.isArray(entries)) return refused;
    for (const entry of entries as (GivenFormValue | null)[]) {
      if (typeof entry?.key !== 'string') continue;
      const { key, type } = entry;
      const value = entry.value as FormValue;
      const [form] = this.GetAllFormsByKey(key, type === undefined ? undefined : typeOfName(type));
      if (form) {
        if (!form.SetFormValue(value)) refused.push(key);
        this.OnChange(form);
      } else this.SetRadioGroupValue(key, value);
    }
    return refused;
  },

  /** Chooses the button of a group that stands for a value; a value that none has takes the choice back. */
  SetRadioGroupValue(groupKey: string, value: FormValue): void {
    for (const button of this.GetRadioButtons(groupKey)) {
      const isChosen = button.GetFormKey() === value;
      if (button.IsCheckBoxChecked() !== isChosen) button.SetCheckBoxChecked(isChosen);
    }
  },

  /** Whether all that must be filled in is, by the role in hand or by everybody, and as it must be. */
  IsAllRequiredFormsFilled(isForAll = false): boolean {
    return !this.getFormsInDocument().some((form) => this.isUnfilled(form, isForAll));
  },

  /** The forms that keep the document from being sent, in reading order. */
  getUnfilledForms(isForAll = false): CInlineLevelSdt[] {
    return this.GetAllForms().filter((form) => this.isUnfilled(form, isForAll));
  },

  isUnfilled(form: CInlineLevelSdt, isForAll: boolean): boolean {
    if (!isForAll && !form.CheckVelformUserMaster()) return false;
    return (form.IsFormRequired() && !form.IsFormFilled()) || form.hasWrongFormat();
  },

  /** The role that fills in the forms of a key. */
  GetRoleByKey(key: string, type?: number): string | undefined {
    return this.GetAllFormsByKey(key, type)[0]?.GetFormRole();
  },

  /** Forms that came without a key get one. Opening a document is no edit of it. */
  OnEndLoad(): void {
    const forms = this.GetAllForms();
    for (const form of forms) tieToRole(form, form.Pr.FormPr!);
    const hasNone = (form: CInlineLevelSdt): boolean => !form.GetValueKey();
    for (const [form, key] of [...this.GetKeyGenerator().newKeys(forms.filter(hasNone))])
      if (form.IsRadioButton()) form.Pr.CheckBox!.GroupKey = key;
      else form.Pr.FormPr!.Key = key;
    this.forgetKeys();
    for (const form of forms)
      if (form.IsRadioButton() && !form.GetFormKey())
        form.Pr.FormPr!.Key = this.GetKeyGenerator().GetNewChoice(this.GetRadioButtons(form.GetRadioButtonGroupKey()));
  },

  /** Asks whether co-authors hold any of the forms of a key. */
  CheckLockByKey(_type: number, key: string, skipped: object | null): void {
    for (const form of this.GetAllFormsByKey(key)) {
      const { Paragraph: paragraph } = form;
      if (!paragraph || paragraph === skipped) continue;
      if (form.IsPicture()) for (const drawing of form.GetAllDrawingObjects()) drawing.Lock.Check(drawing.Id);
      else paragraph.Lock.Check(paragraph.Id);
    }
  },
});
