/*
 * Turns one form control into the plain record that a PDF field is made from. What all kinds share
 * is gathered first, then the specific type of the control decides which kind of field comes out
 * and what is added to it.
 */
import { c_oKweContentControlSpecificType as Kind } from '../../common/base/codes/binary/documentControls.ts';
import type { PrintField } from '../../common/base/codes/printCommands.ts';
import { align_Center, align_Right } from '../../common/base/codes/textFormatting.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';

/** A form as readers of a PDF fill it in; null for one that they can't, or that keeps what it holds. */
export function printedField(form: CInlineLevelSdt): PrintField | null {
  if (!form.IsForm() || form.isContentLocked()) return null;
  const textPr = form.getFirstRun()?.Get_CompiledPr(false);
  // An automatic or missing colour becomes black, since the field needs definite numbers.
  const { r, g, b } = textPr?.Color?.Auto === false ? textPr.Color : { r: 0, g: 0, b: 0 };
  const { HelpText, Label } = form.GetFormPr()!;
  // Only a form of fixed size hands on the alignment of its paragraph; any other gets place 0.
  const align = form.IsFixedForm() ? form.Paragraph?.Get_CompiledPr2(false).ParaPr.Jc : undefined;
  const common = {
    name: form.GetFormKey() ?? '',
    tip: HelpText || Label,
    isRequired: form.IsFormRequired(),
    fontSize: textPr?.FontSize ?? 10,
    color: [r, g, b],
    place: align === align_Center ? 1 : align === align_Right ? 2 : 0,
  } as const;
  // The prompt of an empty form must not arrive as if somebody had typed it.
  const value = form.IsPlaceHolder() ? '' : form.GetInnerText();
  const type = form.GetSpecificType();
  switch (type) {
    case Kind.None: {
      const settings = form.GetTextFormPr();
      // No limit is -1 here, and the field then gets no maxLength at all.
      const maxLength = settings?.GetMaxCharacters() ?? -1;
      return {
        ...{ ...common, kind: 'text', value },
        isMultiLine: settings?.IsMultiLine() === true && form.IsFixedForm(),
        isComb: settings?.IsComb() === true,
        ...(maxLength > 0 && { maxLength }),
      };
    }
    case Kind.DateTime:
      return { ...common, kind: 'text', value };
    case Kind.ComboBox:
    case Kind.DropDownList: {
      const list = form.GetComboBoxPr() ?? form.GetDropDownListPr();
      const options = list?.ListItems.map((_, index) => list.GetItemDisplayText(index)) ?? [];
      return { ...common, kind: 'choice', value, options, isOpen: type === Kind.ComboBox };
    }
    case Kind.CheckBox: {
      const box = form.Pr.CheckBox!;
      const isOn = form.IsCheckBoxChecked();
      // The sign for the state that the box is not in now, so that a reader can show it after a
      // click.
      const otherSign = isOn ? box.UncheckedSymbol : box.CheckedSymbol;
      const group = form.GetRadioButtonGroupKey();
      if (group === undefined) return { ...common, kind: 'box', value: 'On', isOn, otherSign };
      // Buttons of one group share its key as their name and differ by value: forms with keys a
      // and b in group g become g with value a and g with value b.
      return { ...common, kind: 'radio', name: group, value: common.name, isOn, otherSign };
    }
    default:
      return null;
  }
}
