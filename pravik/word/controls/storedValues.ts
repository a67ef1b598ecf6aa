import { DateStorage } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ContentControl } from './ContentControl.ts';
import type { CSdtDatePickerPr } from './sdtRecords.ts';

const isTrue = (text: string): boolean => /^\s*(true|1)\s*$/.test(text);
const sameWords = (first: string, second: string): boolean =>
  first.replace(/\s+/g, ' ').trim() === second.replace(/\s+/g, ' ').trim();

/** A chosen day as data has it: a moment, a day, or the text that people see. */
function storedDate({ FullDate, StoreMappedDataAs }: CSdtDatePickerPr, shown: string): string {
  if (!FullDate || StoreMappedDataAs === DateStorage.text) return shown;
  const moment = FullDate.replace(/Z$/, '');
  return StoreMappedDataAs === DateStorage.date ? moment.slice(0, 10) : moment;
}

/** What a control holds, as it stands in the data that the control shows. */
export const storedValues = methodsOf<ContentControl>()({
  /** Null for formatted text: that is more than a text can say. */
  getStoredText(): string | null {
    if (this.IsCheckBox()) return String(this.IsCheckBoxChecked());
    if (this.IsPlaceHolder()) return '';
    if (this.IsPicture()) {
      const picture = this.GetAllDrawingObjects().find((drawing) => drawing.IsPicture());
      return (picture?.GraphicObj?.getBase64Img() ?? '').replace(/^data:[^,]*,/, '');
    }
    const shown = this.GetInnerText();
    const choices = this.GetComboBoxPr() ?? this.GetDropDownListPr();
    if (choices) return choices.GetValueByText(shown) ?? shown;
    const date = this.GetDatePickerPr();
    if (date) return storedDate(date, shown);
    const isFormatted = this.IsBlockLevel() && !this.IsContentControlText();
    return isFormatted || this.getDataBinding()?.isFormatted ? null : shown;
  },

  /** Shows what the data says, unless that is what the control shows already. */
  showStoredText(text: string): void {
    const own = this.getStoredText();
    if (own === null || this.IsPicture() || sameWords(own, text)) return;
    if (this.IsCheckBox()) {
      if (isTrue(text) !== this.IsCheckBoxChecked()) this.SetCheckBoxChecked(isTrue(text));
      return;
    }
    if (!text.trim()) {
      this.private_ReplaceContentWithPlaceHolder(false);
      return;
    }
    const date = this.GetDatePickerPr()?.Copy();
    if (date && date.StoreMappedDataAs !== DateStorage.text && /^\d{4}-\d\d-\d\d/.test(text)) {
      date.SetFullDate(`${text.slice(0, 10)}T${/T(\d\d:\d\d:\d\d)/.exec(text)?.[1] ?? '00:00:00'}Z`);
      this.ApplyDatePickerPr(date);
      return;
    }
    this.SetInnerText((this.GetComboBoxPr() ?? this.GetDropDownListPr())?.GetTextByValue(text) ?? text);
    this.readWrittenDay();
  },
});
