import { say } from '../../../common/view/speech/descriptions.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { FFDataText } from '../../fields/FFData.ts';
import type { CDocument } from '../CDocument.ts';

const textField = 'Text field';
const checkBox = 'Check box';
const list = 'Drop-down list';

const stateOf = (isChecked: boolean): string => say(isChecked ? 'checked' : 'not checked');

/** Help may also be the name of a building block, which says little. */
const helpOf = (help: FFDataText | null | undefined): string => (help?.type === 1 ? '' : (help?.val ?? ''));

/** Few fields of older documents have a help: what stands before them in their line tells what they are for. */
function labelOf(field: CComplexField): string {
  const begin = field.GetBeginChar();
  const { statusText, helpText, name = '' } = begin?.GetFFData() ?? {};
  const run = begin?.GetRun();
  const paragraph = run?.GetParagraph();
  const place = run && paragraph?.Get_PosByElement(run);
  const before = place ? paragraph!.textBetween(paragraph!.Get_StartPos(), place) : '';
  return (
    helpOf(statusText) || helpOf(helpText) || before.split(/[\t\n]|\s{3,}/).findLast((part) => part.trim()) || name
  );
}

/** What is to be filled in at the cursor, as it is told to those who don't see it. */
export function spokenFormAt(document: CDocument): string {
  const field = document.getCurrentFormField() ?? document.getCurrentTextField();
  const parts: (string | undefined)[] = [];
  if (field) {
    const isBox = field.isCheckBox();
    const choice = isBox ? null : field.choiceOfForm();
    parts.push(say(isBox ? checkBox : choice === null ? textField : list), labelOf(field).trim());
    parts.push(isBox ? stateOf(field.GetBeginChar()?.GetFFData()?.isCheckBoxChecked() === true) : (choice ?? ''));
  } else {
    const control = document.getControlsAtCursor().find((one) => one.IsForm());
    if (!control) return '';
    const isBox = control.IsCheckBox();
    const form = control.GetFormPr();
    const isList = control.IsDropDownList() || control.IsComboBox();
    parts.push(say(isBox ? checkBox : isList ? list : textField));
    parts.push(
      form?.GetHelpText() || form?.GetLabel() || form?.GetKey(),
      isBox ? stateOf(control.IsCheckBoxChecked()) : '',
    );
  }
  return parts.filter(Boolean).join(', ');
}
