import { c_oKweContentControlSpecificType as Kind } from '../../common/base/codes/binary/documentControls.ts';
import { IsCheckSymbols } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { bringBack, emptyRunOf, hasRemovedText, removeTracked } from '../forms/trackedText.ts';
import type { ContentControl } from './ContentControl.ts';
import { changeSetting } from './sdtChanges.ts';
import type { CSdtCheckBoxPr, CSdtComboBoxPr, CSdtDatePickerPr } from './sdtRecords.ts';

type Maybe<T> = T | null | undefined;

/** Check boxes, lists, dates and pictures: what a control holds follows from what was chosen. */
export const sdtKinds = methodsOf<ContentControl>()({
  GetSpecificType(): number {
    if (this.IsBlockLevel() && this.IsBuiltInTableOfContents()) return Kind.TOC;
    if (this.IsComplexForm()) return Kind.Complex;
    if (this.IsCheckBox()) return Kind.CheckBox;
    if (this.IsSignatureForm()) return Kind.Signature;
    if (this.IsPicture()) return Kind.Picture;
    if (this.IsComboBox()) return Kind.ComboBox;
    if (this.IsDropDownList()) return Kind.DropDownList;
    return this.IsDatePicker() ? Kind.DateTime : Kind.None;
  },

  // Check boxes

  IsCheckBox(): boolean {
    return this.Pr.CheckBox !== undefined;
  },
  IsRadioButton(): boolean {
    return this.Pr.CheckBox?.GroupKey !== undefined;
  },
  GetCheckBoxPr(): CSdtCheckBoxPr | undefined {
    return this.Pr.CheckBox;
  },
  IsCheckBoxChecked(): boolean {
    return this.Pr.CheckBox?.Checked ?? false;
  },

  SetCheckBoxPr(given: Maybe<CSdtCheckBoxPr>): void {
    if (given && IsCheckSymbols) {
      FontPickerByCharacter.getFontBySymbol(given.CheckedSymbol);
      FontPickerByCharacter.getFontBySymbol(given.UncheckedSymbol);
    }
    if (given?.GroupKey !== this.GetRadioButtonGroupKey()) this.GetLogicDocument()?.GetFormsManager?.().forgetKeys();
    changeSetting(this, 'CheckBox', given?.Copy());
  },

  /** Makes the control a check box of these properties, and shows its sign. */
  ApplyCheckBoxPr(given: CSdtCheckBoxPr, textPr?: Maybe<CTextPr>): void {
    if (!this.Pr.CheckBox?.IsEqual(given)) {
      if (this.IsPlaceHolder()) this.private_ReplacePlaceHolderWithContent();
      this.SetCheckBoxPr(given);
    }
    if (!this.IsCheckBox()) return;
    if (textPr) this.getFirstRun()?.Set_Pr(textPr.Copy());
    this.SetPlaceholder(undefined);
    this.SetShowingPlcHdr(false);
    this.private_UpdateCheckBoxContent();
  },

  SetCheckBoxChecked(isChecked: boolean): void {
    const own = this.Pr.CheckBox?.Copy();
    if (!own) return;
    own.Checked = isChecked;
    this.SetCheckBoxPr(own);
    this.private_UpdateCheckBoxContent();
  },

  ToggleCheckBox(isChecked?: boolean): void {
    const box = this.GetInnerCheckBox();
    if (box) {
      box.ToggleCheckBox(isChecked);
      return;
    }
    if (!this.IsCheckBox() || isChecked === this.IsCheckBoxChecked()) return;
    this.GetLogicDocument()?.OnChangeForm?.(this);
    // One button of a group stays chosen.
    if (isChecked === undefined && this.IsRadioButton() && this.IsCheckBoxChecked()) return;
    this.SetCheckBoxChecked(!this.IsCheckBoxChecked());
  },

  private_UpdateCheckBoxContent(): void {
    const symbol = this.Pr.CheckBox?.getSymbol();
    if (!symbol) return;
    const sign = String.fromCodePoint(symbol.code);
    if (bringBack(this, sign)) return;
    const run = emptyRunOf(this);
    const textPr = run.Pr.Copy();
    if (symbol.font) textPr.RFonts.SetAll(symbol.font);
    run.Set_Pr(textPr);
    run.AddText(sign);
  },
  /** The sign has been changed as text: the box is what it shows. */
  followSign(): void {
    const own = this.Pr.CheckBox?.Copy();
    if (!own) return;
    const sign = this.GetInnerText().trim().codePointAt(0);
    if (sign !== (own.Checked ? own.UncheckedSymbol : own.CheckedSymbol)) return;
    own.Checked = !own.Checked;
    this.SetCheckBoxPr(own);
  },

  // Lists

  IsComboBox(): boolean {
    return this.Pr.ComboBox !== undefined;
  },
  IsDropDownList(): boolean {
    return this.Pr.DropDown !== undefined;
  },
  GetComboBoxPr(): CSdtComboBoxPr | undefined {
    return this.Pr.ComboBox;
  },
  SetComboBoxPr(given: Maybe<CSdtComboBoxPr>): void {
    changeSetting(this, 'ComboBox', given?.Copy());
  },
  GetDropDownListPr(): CSdtComboBoxPr | undefined {
    return this.Pr.DropDown;
  },
  SetDropDownListPr(given: Maybe<CSdtComboBoxPr>): void {
    changeSetting(this, 'DropDown', given?.Copy());
  },

  /** Shows the text of a value; one that is not in the list leaves nothing chosen. */
  SelectListItem(value: string): void {
    const choices = this.Pr.ComboBox ?? this.Pr.DropDown;
    if (!choices) return;
    const text = choices.GetTextByValue(value);
    // Some files name the item that was chosen last.
    if (text !== null && choices.LastValue !== undefined)
      changeSetting(
        this,
        this.Pr.ComboBox ? 'ComboBox' : 'DropDown',
        Object.assign(choices.Copy(), { LastValue: value }),
      );
    this.showText(text);
  },

  // Dates

  IsDatePicker(): boolean {
    return this.Pr.Date !== undefined;
  },
  GetDatePickerPr(): CSdtDatePickerPr | undefined {
    return this.Pr.Date;
  },
  SetDatePickerPr(given: Maybe<CSdtDatePickerPr>): void {
    changeSetting(this, 'Date', given?.Copy());
  },
  /** Somebody writes a date instead of choosing it: the day is what the text says once the command is done. */
  followWrittenDay(): void {
    if (!this.Pr.Date) return;
    const action = this.GetLogicDocument()?.Action;
    const key = `WrittenDay ${this.Id}`;
    const wasRemoved = this.isTextRemoved();
    if (action?.Start && !action.Additional.has(key))
      action.Additional.set(key, () => {
        if (!this.isTextRemoved()) this.readWrittenDay(wasRemoved && !hasRemovedText(this));
      });
    else if (!action?.Start && !wasRemoved) this.setDay(null);
  },
  /** Whether all that the control held is marked as removed: as long as it can come back, its day stays. */
  isTextRemoved(): boolean {
    return !this.IsPlaceHolder() && this.GetInnerText() === '' && hasRemovedText(this);
  },
  /** Takes the day from the text. One that cannot be read stands for itself, unless it has just come back with its day. */
  readWrittenDay(isBack = false): void {
    const day = this.IsPlaceHolder() ? null : (this.Pr.Date?.readDay(this.GetInnerText()) ?? null);
    if (day || this.IsPlaceHolder() || !isBack) this.setDay(day);
  },
  /** Sets the day, and leaves the text as it is. */
  setDay(day: Date | null): void {
    const own = this.Pr.Date?.Copy();
    if (!own || (!day && !own.FullDate)) return;
    const before = own.toString();
    own.SetFullDate(day);
    // What the text does not say, such as the time of a day, stays.
    if (day && before === own.toString()) return;
    this.SetDatePickerPr(own);
  },
  /** The day that the control shows, chosen or written. */
  getShownDay(): Date | null {
    const { Date: own } = this.Pr;
    return this.IsPlaceHolder() || !own ? null : (own.GetFullDate() ?? own.readDay(this.GetInnerText()));
  },
  ApplyDatePickerPr(given: CSdtDatePickerPr): void {
    this.SetDatePickerPr(given);
    const shown = this.Pr.Date?.ToString();
    if (shown) this.showText(shown);
  },

  /** Puts a chosen text in the place of what the control holds; without one the placeholder returns. */
  showText(text: string | null): void {
    this.GetLogicDocument()?.OnChangeForm?.(this);
    if (text === null) {
      if (!removeTracked(this)) this.private_ReplaceContentWithPlaceHolder(false);
      return;
    }
    this.editWhole(() => {
      this.private_ReplacePlaceHolderWithContent();
      emptyRunOf(this).AddText(text);
    });
  },

  // Pictures and equations

  IsPicture(): boolean {
    return this.Pr.Picture;
  },
  SetPicturePr(isPicture: boolean): void {
    changeSetting(this, 'Picture', isPicture);
  },
  IsContentControlEquation(): boolean {
    return this.Pr.Equation;
  },
  SetContentControlEquation(isEquation: boolean): void {
    changeSetting(this, 'Equation', isEquation);
  },
  IsContentControlText(): boolean {
    return this.Pr.Text;
  },
  SetContentControlText(isText: boolean): void {
    changeSetting(this, 'Text', isText);
  },
  /** The control holds text, and nothing else. */
  isPlain(): boolean {
    return this.IsContentControlText() || this.IsComboBox() || this.IsDatePicker();
  },
  /** What is written into the control may have several lines. */
  hasLines(): boolean {
    if (this.IsForm()) return this.GetTextFormPr()?.IsMultiLine() ?? false;
    if (this.IsContentControlEquation()) return false;
    return this.GetSpecificType() === Kind.None && (!this.Pr.Text || this.Pr.MultiLine);
  },
});
