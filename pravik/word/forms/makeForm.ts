import { translateManager } from '../../common/base/translateManager.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { type ControlKind, makeControl } from '../controls/makeControl.ts';
import { CSdtCheckBoxPr } from '../controls/sdtRecords.ts';
import type { CFormsManager } from './CFormsManager.ts';
import { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from './formRecords.ts';

/** What people can put into a text to be filled in by others. */
export type FormKind =
  | 'text'
  | 'comb'
  | 'email'
  | 'telephone'
  | 'comboBox'
  | 'dropDownList'
  | 'checkBox'
  | 'radioButton'
  | 'date'
  | 'picture'
  | 'signature'
  | 'complex';

/** An empty comb shows its cells. */
const emptyCell = '\u00a0';
const radioSigns = { CheckedSymbol: 0x25c9, UncheckedSymbol: 0x25cb };
/** The place for a signature, in millimetres. */
const signature = { width: 60, height: 20 };

const controlOf = (kind: FormKind): ControlKind => {
  if (kind === 'radioButton') return 'checkBox';
  if (kind === 'signature') return 'picture';
  return kind === 'comb' || kind === 'email' || kind === 'telephone' || kind === 'complex' ? 'text' : kind;
};

const asks = (form: CInlineLevelSdt, prompt: string): void => {
  form.SetPlaceholderText(translateManager.getValue(prompt));
};

/** What a form of a kind has besides its key. */
const settings: Partial<Record<FormKind, (form: CInlineLevelSdt, forms: CFormsManager) => void>> = {
  text: (form) => form.SetTextFormPr(new CSdtTextFormPr()),
  comb(form) {
    const text = new CSdtTextFormPr();
    text.SetComb(true);
    form.SetTextFormPr(text);
    form.SetPlaceholderText(emptyCell);
  },
  email(form) {
    const text = new CSdtTextFormPr();
    text.Format.SetRegExp('[^@\\s]+@[^@\\s]+\\.[^@\\s]+');
    form.SetTextFormPr(text);
    asks(form, 'name@example.com');
  },
  telephone(form) {
    const text = new CSdtTextFormPr();
    text.Format.SetDigit();
    text.Format.SetSymbols(' +-()/.');
    form.SetTextFormPr(text);
    asks(form, 'Telephone number');
  },
  radioButton(form, forms) {
    // Buttons that are made one after the other belong together.
    const all = forms.GetAllForms();
    const before = all[all.indexOf(form) - 1];
    const box = Object.assign(new CSdtCheckBoxPr(), radioSigns, { GroupKey: before?.GetRadioButtonGroupKey() ?? '' });
    form.ApplyCheckBoxPr(box);
    if (!box.GroupKey) form.SetCheckBoxPr(Object.assign(box, { GroupKey: forms.GetKeyGenerator().GenerateKey(form) }));
  },
  complex(form) {
    // Plain text has no other fields in it.
    form.SetContentControlText(false);
    form.SetComplexFormPr(new CSdtComplexFormPr());
  },
  picture: (form) => form.SetPictureFormPr(new CSdtPictureFormPr()),
  signature(form) {
    form.SetPictureFormPr(Object.assign(new CSdtPictureFormPr(), { Signature: true }));
    form.private_UpdatePictureContent(signature.width, signature.height);
  },
};

/** Makes a form of what is selected, or an empty one at the cursor. Null where none can be. */
export function makeForm(content: CDocumentContentBase, kind: FormKind, forms: CFormsManager): CInlineLevelSdt | null {
  const control = makeControl(content, controlOf(kind));
  if (!control || control.IsBlockLevel()) return null;
  const form = control as CInlineLevelSdt;
  const formPr = new CSdtFormPr();
  formPr.SetRole(forms.LogicDocument.GetVelformDocument().getDefaultRole()?.getRole());
  form.SetFormPr(formPr);
  settings[kind]?.(form, forms);
  form.SetFormKey(
    form.IsRadioButton()
      ? forms.GetKeyGenerator().GetNewChoice(forms.GetRadioButtons(form.GetRadioButtonGroupKey()))
      : forms.GetKeyGenerator().GenerateKey(form),
  );
  if (form.IsPicture() || form.IsCheckBox()) return form;
  // The text of a form stands in one run, but for that between the parts of one.
  if (form.IsPlaceHolder()) form.private_ReplaceContentWithPlaceHolder(false, true);
  else if (!form.IsComplexForm()) form.MakeSingleRunElement(false);
  return form;
}
