import { g_oDocumentUrls } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { getNaturalSize } from '../../common/images/getNaturalSize.ts';
import { countSigns, firstSigns } from '../../common/text/signs.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import { putPicture } from '../controls/pictureContent.ts';
import { isShownRun } from './trackedText.ts';

/** What a form is told to hold. */
export type FormValue = string | number | boolean | null | undefined;

/** Forms that others fill in. */
const otherRole = new CDocumentColor(242, 242, 242);

/** What forms hold, and whether that is enough. */
export const formValues = methodsOf<ContentControl>()({
  /** The form as a value: a text, or whether it is checked; nothing for a plain control. */
  GetFormValue(): string | boolean | undefined {
    if (!this.IsForm()) return undefined;
    if (this.IsCheckBox()) return !this.IsPlaceHolder() && this.IsCheckBoxChecked();
    if (this.IsPlaceHolder()) return '';
    if (!this.IsPicture()) return this.GetInnerText();
    const picture = this.GetAllDrawingObjects().find((drawing) => drawing.IsPicture());
    return picture?.GraphicObj?.getBase64Img() ?? '';
  },

  /**
   * Gives the form a value, as far as it takes that, and answers whether it now holds all of it. A picture is named as the
   * document knows it.
   */
  SetFormValue(value: FormValue): boolean {
    if (!this.IsForm()) return false;
    const text = typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
    if (this.IsCheckBox()) {
      this.SetCheckBoxChecked(text === 'true' || value === true);
      return true;
    }
    return this.takeText(text) || text === this.GetFormValue();
  },

  takeText(text: string): boolean {
    if (this.IsComplexForm()) return false;
    if (this.IsPicture()) {
      // No address of elsewhere is ever fetched.
      if (!g_oDocumentUrls.getImageUrl(text)) return false;
      putPicture(this, { name: text, size: getNaturalSize(text) });
      return true;
    }
    if (this.IsDropDownList()) {
      const item = this.GetDropDownListPr()?.FindByText(text);
      if (item) this.SelectListItem(item.Value);
      return Boolean(item);
    }
    const fitting = this.fitText(text);
    if (fitting === null) return false;
    this.SetInnerText(fitting);
    this.readWrittenDay();
    return fitting === this.correctText(text);
  },

  /** A text as the form writes it, however long that may be. */
  correctText(text: string): string {
    const form = this.GetTextFormPr();
    const format = form?.GetFormat() ?? this.GetComboBoxPr()?.GetFormat();
    const plain = form?.IsMultiLine() ? text : text.replace(/\s*[\r\n]+\s*/g, ' ');
    return format?.Correct(plain) ?? plain;
  },

  /** As much of a text as the form takes; null where none of it fits. */
  fitText(text: string): string | null {
    const form = this.GetTextFormPr();
    const format = form?.GetFormat() ?? this.GetComboBoxPr()?.GetFormat();
    const most = form?.GetMaxCharacters() ?? -1;
    const corrected = this.correctText(text);
    const fitting = most > 0 ? firstSigns(corrected, most) : corrected;
    return !fitting || !format || format.CheckOnFly(fitting) ? fitting : null;
  },

  /** The text beside a check box. */
  GetCheckBoxLabel(): string {
    const main = this.GetMainForm();
    if (!main?.IsLabeledCheckBox()) return '';
    return main.Content.map((item) => (item.IsRun() && isShownRun(item) ? item.GetText() : '')).join('');
  },

  /** What it holds can't be sent: it should look otherwise. */
  hasWrongFormat(): boolean {
    const settings = this.IsTextForm() && !this.IsPlaceHolder() ? this.GetTextFormPr() : undefined;
    return settings?.CheckFormat(this.GetInnerText(), true) === false;
  },

  IsFormFilled(): boolean {
    if (!this.IsForm()) return true;
    if (this.IsPlaceHolder()) return false;
    if (this.IsLabeledCheckBox()) return this.GetInnerCheckBox()?.IsFormFilled() ?? false;
    if (this.IsComplexForm()) return this.IsComplexFormFilled();
    if (this.IsRadioButton()) {
      const group = this.GetLogicDocument()?.GetFormsManager?.()?.GetRadioButtons(this.GetRadioButtonGroupKey());
      return group?.some((button) => button.IsCheckBoxChecked()) ?? false;
    }
    if (this.IsCheckBox()) return this.IsCheckBoxChecked();
    if (this.IsPicture()) return true;
    const text = this.GetInnerText();
    const list = this.GetDropDownListPr();
    if (list) return list.FindByText(text) !== null;
    const form = this.GetTextFormPr();
    return this.IsTextForm() && form?.IsComb() ? countSigns(text) === form.GetMaxCharacters() : text !== '';
  },

  /** All that belongs to the form and must be filled is. Without any such, something is. */
  IsComplexFormFilled(): boolean {
    const parts = this.GetAllSubForms();
    const required = parts.filter((part) => part.IsFormRequired());
    return required.length ? required.every((part) => part.IsFormFilled()) : parts.some((part) => part.IsFormFilled());
  },

  /** Takes over what forms of one key have in common. */
  SyncFormPrWithSameKey(other: ContentControl): void {
    if (this.GetSpecificType() !== other.GetSpecificType()) return;
    if (this.IsFormRequired() !== other.IsFormRequired()) this.SetFormRequired(other.IsFormRequired());
    if (this.IsDropDownList()) this.SetDropDownListPr(other.GetDropDownListPr());
    else if (this.IsComboBox()) this.SetComboBoxPr(other.GetComboBoxPr());
    else if (this.IsCheckBox() && !this.IsRadioButton() && this.IsCheckBoxChecked() !== other.IsCheckBoxChecked())
      this.SetCheckBoxChecked(other.IsCheckBoxChecked());
  },

  // The colours of those who fill in

  /** Whether those who fill in the document now may fill in the form: it is theirs, or everybody's. */
  CheckVelformUserMaster(): boolean {
    const current = this.GetLogicDocument()?.GetVelformDocument?.()?.getCurrentUserMaster();
    const own = this.GetMainForm()?.GetFormPr()?.GetFieldMaster()?.getFirstUser();
    return !current || !own || current === own;
  },

  GetRoleColor(): CDocumentColor | undefined {
    return this.GetMainForm()?.GetFormPr()?.GetFieldMaster()?.getFirstUser()?.getColor();
  },

  /** The ground that shows where something is to be filled in, and by whom; the usual one where nobody has a colour. */
  GetFormHighlightColor(general: CDocumentColor | null = null): CDocumentColor | null {
    const document = this.GetLogicDocument();
    const main = this.GetMainForm();
    if (!document || !main) return general;
    if (main === (this as object) && main.IsLabeledCheckBox()) return null;
    const user = main.GetFormPr()?.GetFieldMaster()?.getFirstUser() ?? null;
    const current = document.GetVelformDocument?.()?.getCurrentUserMaster() ?? null;
    return !current || !user || current === user ? (user?.getColor() ?? general) : otherRole;
  },
});
