import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  historydescription_Document_CorrectFormTextByFormat,
  historydescription_Document_FillContentControlPlaceholderOnBlur,
} from '../../common/base/codes/historyDescriptions.ts';
import { editor, g_inputContext, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { countSigns, packNumber } from '../../common/text/signs.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CFormsManager } from './CFormsManager.ts';
import type { FormDocument } from './FormDocument.ts';
import { fittingPart } from './fittingPart.ts';
import { keyboardFor } from './formKeyboard.ts';
import { arePatternsReady, loadPatterns } from './patterns.ts';
import { codesOf, type LimitedText, lettersOf, type TypedText } from './typedText.ts';

const textOf = (form: CInlineLevelSdt): string => (form.IsPlaceHolder() ? '' : form.GetInnerText());

/** Nobody sees a control that is empty and doesn't say what belongs into it. */
const isBlank = (control: ContentControl): boolean =>
  control.IsInDocument() && !control.IsForm() && !control.IsPlaceHolder() && control.IsEmpty();

/** Milliseconds after which somebody may have ended what a check would disturb. */
const untilFree = 50;

/** What a command has changed of forms is noted, and has its consequences when the command ends. */
export const documentFormChanges = methodsOf<CDocument>()({
  GetFormsManager(): CFormsManager {
    return this.FormsManager;
  },
  /** The roles that fill in the document. */
  GetVelformDocument(): FormDocument {
    return this.VelformDocument;
  },

  /** A form holds something else than before. */
  OnChangeForm(control: object): void {
    const form = control as CInlineLevelSdt;
    if (this.Action.Start && form.IsForm()) this.FormsManager.noteChange(form);
  },
  /** A form has other settings than before. */
  OnChangeFormPr(control: object): void {
    const form = control as CInlineLevelSdt;
    if (this.Action.Start && form.IsForm()) this.FormsManager.noteSettings(form);
  },

  // A text that is being written needs no format yet. When the cursor leaves the form, it does.

  /** The form that has the cursor, or all of the selection, which need not be where the cursor was last. */
  getCurrentForm(): CInlineLevelSdt | null {
    const control = this.getCurrentControl();
    return control?.IsForm() ? (control as CInlineLevelSdt) : null;
  },

  /** The same, if it is one for text. */
  getCurrentTextForm(): CInlineLevelSdt | null {
    const form = this.getCurrentForm();
    return form?.IsTextForm() ? form : null;
  },

  // Who fills in a form of several parts never stands between them

  /** The cursor has moved out of a part: it goes on to the next one. */
  CorrectCursorPosition(isForward: boolean): void {
    if (this.IsSelectionUse() || !this.IsFillingFormMode()) return;
    const form = this.getCurrentForm();
    const part = form?.IsComplexForm() ? form.GetSubFormFromCurrentPosition(isForward) : null;
    part?.MoveCursorToContentControl(isForward);
  },

  /** A press on what stands between the parts means the next one, or the last. */
  enterPart(): void {
    const form = this.IsSelectionUse() ? null : this.getCurrentForm();
    if (!form?.IsComplexForm() || !this.IsFillingFormMode()) return;
    this.CorrectCursorPosition(true);
    if (this.getCurrentForm() === form) this.CorrectCursorPosition(false);
    this.afterMove(true);
  },

  /** At the edge of a part, the keys remove from the one beside it. */
  CheckSubFormBeforeRemove(direction: number): void {
    if (this.IsSelectionUse() || !this.IsFillingFormMode()) return;
    const part = this.getCurrentForm();
    if (!part || part.IsMainForm() || !(direction < 0 ? part.Cursor_Is_Start() : part.Cursor_Is_End())) return;
    const next = direction < 0 ? part.GetPrevSubForm() : part.GetNextSubForm();
    if (next !== part) next?.MoveCursorToContentControl(direction > 0);
  },

  /** As much of a typed text as the form with the cursor takes there. */
  fitTyped(value: TypedText): TypedText {
    const form = this.getCurrentForm();
    const run = form?.getFirstRun();
    if (!form) return this.fitTextField(value);
    if (!run || form.IsComplexForm() || form.isClosedForm()) return value;
    const text = lettersOf(value);
    if (form.IsPlaceHolder()) return fittingPart(form, '', text, '');
    // What is in several pieces is checked once it stands there.
    if (form.Content.length !== 1) return value;
    const { Use, StartPos, EndPos } = run.Selection;
    const { ContentPos: cursor } = run.State;
    const [start, end] = Use ? [Math.min(StartPos, EndPos), Math.max(StartPos, EndPos)] : [cursor, cursor];
    const letters = [...run.GetText()];
    return fittingPart(form, letters.slice(0, start).join(''), text, letters.slice(end).join(''));
  },

  /** The text of the form with the cursor, if it takes only so many signs. */
  getLimitedText(): LimitedText | null {
    const form = this.getCurrentForm();
    if (!form) return this.getLimitedField();
    const most = form.GetTextFormPr()?.GetMaxCharacters() ?? -1;
    if (most <= 0 || form.IsComplexForm() || form.IsPlaceHolder()) return null;
    return { text: form.GetInnerText(), most, isTaken: (text) => fittingPart(form, '', text, '') === text };
  },

  /** Digits without room at the end of a number take that of its blanks. Answers whether they did. */
  typeForBlanks(value: TypedText): boolean {
    const limited = this.getLimitedText();
    const digits = limited ? lettersOf(value) : '';
    if (!limited || !/^\d+$/.test(digits) || countSigns(limited.text + digits) <= limited.most) return false;
    const { text, most, isTaken } = limited;
    const packed = packNumber(text + digits);
    if (countSigns(packed) > most || !isTaken(packed) || this.getTextBeforeCursor(text.length) !== text) return false;
    const blank = text.search(/\s/);
    return this.CorrectEnterText(codesOf(text.slice(blank)), codesOf(packed.slice(blank)));
  },

  /** What an input method has written into a form is checked at its end: what does not fit goes again. */
  fitComposed(text: string): boolean {
    const form = this.getCurrentForm();
    if (form ? this.FormsManager.ValidateChangeOnFly(form) : !this.isTextFieldTooLong()) return true;
    this.dropComposition();
    this.EnterText(text);
    return false;
  },

  /** Notes which form has the cursor. False where nothing of that has changed. */
  private_SetCurrentSpecialForm(form: CInlineLevelSdt | null): boolean {
    const { CurrentForm: before } = this;
    const isFixed = form?.IsFixedForm() ?? false;
    if (form === before && isFixed === this.CurrentFormFixed) return false;
    if (before) before.Current = false;
    if (form) form.Current = true;
    this.CurrentForm = form;
    this.CurrentFormFixed = isFixed;
    return true;
  },

  /** The cursor may have left a form. */
  followTextForm(): void {
    if (this.Action.Start || this.Action.UndoRedo || this.isComposing) return;
    this.followTextField();
    this.followControl();
    const left = this.CurrentForm?.IsTextForm() ? this.CurrentForm : null;
    this.private_SetCurrentSpecialForm(this.getCurrentForm());
    const form = this.getCurrentTextForm();
    this.chooseKeyboard(form);
    // What is written in there will have to be checked.
    if (form !== left && form?.GetTextFormPr()?.GetFormat().GetRegExp()) void loadPatterns();
    if (left === form) return;
    const before = this.entered.formText;
    this.entered.formText = form && textOf(form);
    // Whoever only passes through changes nothing, whatever stands there.
    if (left && textOf(left) !== before) this.CheckTextFormFormatOnBlur(left, before);
  },

  /** Notes which control has the cursor. One that somebody leaves blank shows again what belongs into it. */
  followControl(): void {
    const { control: left } = this.entered;
    const control = this.getCurrentControl();
    if (control === (left?.control ?? null)) return;
    this.entered.control = control && { control, wasBlank: isBlank(control) };
    if (left && !left.wasBlank) this.CheckContentControlPlaceholderOnBlur(left.control);
  },

  CheckContentControlPlaceholderOnBlur(control: ContentControl): void {
    if (!isBlank(control)) return;
    this.runAction(historydescription_Document_FillContentControlPlaceholderOnBlur, () => {
      control.ReplaceContentWithPlaceHolder(false);
      this.Recalculate();
      this.UpdateInterface();
    });
  },

  /** Phones have keyboards for numbers, addresses and the like. */
  chooseKeyboard(form: CInlineLevelSdt | null): void {
    if (!this.DrawingDocument?.isForFingers) return;
    const format = form?.isClosedForm() === false ? form.GetTextFormPr()?.GetFormat() : undefined;
    const mode = format ? keyboardFor(format) : this.isInNumberField() ? 'decimal' : 'text';
    g_inputContext?.setKeyboard(mode, this.isInLineField());
  },

  /** Whoever takes the values of the document ends the writing in it. Answers whether all is as it must be. */
  finishTextForm(): boolean {
    if (this.entered.field) this.formatTextField(this.entered.field);
    const form = this.getCurrentTextForm();
    if (!form || textOf(form) === this.entered.formText) return true;
    const isFitting = this.CheckTextFormFormatOnBlur(form, this.entered.formText);
    this.entered.formText = textOf(form);
    return isFitting;
  },

  /** Brings the text of a form into its format; one that cannot have it gives way to what stood there before. */
  CheckTextFormFormatOnBlur(form: CInlineLevelSdt, before: string | null = null): boolean {
    const settings = form.GetTextFormPr();
    if (!settings || form.IsPlaceHolder() || !this.FormsManager.IsValidForm(form)) return true;
    const text = form.GetInnerText();
    const format = settings.GetFormat();
    if (format.GetRegExp() && !arePatternsReady()) {
      if (!this.entered.unchecked.has(form)) this.entered.unchecked.set(form, before);
      void loadPatterns().then(() => this.checkLeftForms());
      return true;
    }
    const next = settings.CheckFormat(text, true) ? text : format.Correct(text);
    const isFitting = settings.CheckFormat(next, true);
    if (!isFitting) {
      this.keepingDocumentState(() => this.changeBack(() => History.UndoFormFilling?.(form) ?? null));
      History.ClearRedo?.();
      // Other commands may have come between: they stay.
      const left = textOf(form);
      if (left && left !== before && !settings.CheckFormat(left, true))
        this.private_UpdateFormInnerText(form, before ?? '');
      this.UpdateUndoRedo();
      // A long text that is gone has taken the cursor along.
      this.ScrollToTarget();
      editor?.sendEvent('kwe_onError', c_oKweError.ID.TextFormWrongFormat, c_oKweError.Level.NoCritical, settings);
    } else if (next !== text) this.private_UpdateFormInnerText(form, next);
    History.ClearFormFillingInfo?.();
    return isFitting;
  },

  /** Forms that were left before their patterns had come are checked as if they were left now. */
  checkLeftForms(): void {
    const { entered } = this;
    if (!arePatternsReady() || entered.unchecked.size === 0) return;
    if (this.isComposing || !this.canTakeChanges()) {
      setTimeout(() => this.checkLeftForms(), untilFree);
      return;
    }
    const left = [...entered.unchecked];
    entered.unchecked.clear();
    for (const [form, before] of left) {
      // Somebody who has come back to it will leave it once more.
      if (form === this.CurrentForm) entered.formText = before;
      else if (textOf(form) !== before) this.CheckTextFormFormatOnBlur(form, before);
    }
  },

  private_UpdateFormInnerText(form: CInlineLevelSdt, text: string): void {
    this.runAction(historydescription_Document_CorrectFormTextByFormat, () => {
      if (text) form.SetInnerText(text);
      else form.ReplaceContentWithPlaceHolder(false);
      this.Recalculate();
      this.UpdateInterface();
      this.UpdateSelection();
    });
  },
});
