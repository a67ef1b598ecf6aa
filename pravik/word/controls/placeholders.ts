import { c_oKweDefaultPlaceholderName as Default } from '../../common/base/codes/binary/documentControls.ts';
import type { CDocPart } from '../glossary/CDocPart.ts';
import type { ContentControl } from './ContentControl.ts';

/** What controls of a kind say while they are empty. */
function usualName(control: ContentControl): string {
  const isForm = control.IsForm();
  if (control.IsDatePicker()) return isForm ? Default.DateVelform : Default.DateTime;
  if (control.IsComboBox() || control.IsDropDownList()) return isForm ? Default.ListVelform : Default.List;
  return isForm ? Default.TextVelform : Default.Text;
}

/** The building block that a control names for the time when it is empty. */
export function placeholderOf(control: ContentControl): CDocPart | null {
  const name = control.GetPlaceholder();
  const glossary = name === undefined ? null : control.GetLogicDocument()?.GetGlossaryDocument?.();
  return glossary?.GetDocPartByName(name!) ?? null;
}

/** What it shows then: without a building block of its own, that of its kind. */
export function promptOf(control: ContentControl): CDocPart | null {
  const glossary = control.GetLogicDocument()?.GetGlossaryDocument?.();
  return placeholderOf(control) ?? glossary?.GetDocPartByName(usualName(control)) ?? null;
}
