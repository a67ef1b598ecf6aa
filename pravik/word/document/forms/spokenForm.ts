import { say } from '../../../common/view/speech/descriptions.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { FFDataText } from '../../fields/FFData.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTableRow } from '../../table/CTableRow.ts';
import type { CDocument } from '../CDocument.ts';

const textField = 'Text field';
const checkBox = 'Check box';
const list = 'Drop-down list';

const stateOf = (isChecked: boolean): string => say(isChecked ? 'checked' : 'not checked');

/** Help may also be the name of a building block, which says little. */
const helpOf = (help: FFDataText | null | undefined): string => (help?.type === 1 ? '' : (help?.val ?? ''));

/** A tab or a wide gap parts the words of one field from those of another. */
const phrasesIn = (text: string): string[] =>
  text
    .split(/[\t\r\n]|\s{3,}/)
    .map((part) => part.trim())
    .filter(Boolean);

/** What the cell beside that of a field says, unless something is to be filled in there, too. */
function wordsInRow(document: CDocument, paragraph: Paragraph, isBox: boolean): string {
  const inRow = paragraph.GetDocumentPositionFromObject().findLast(({ Class }) => 'Table' in Class);
  const { Content: cells = [] } = (inRow?.Class as CTableRow | undefined) ?? {};
  const [before, behind] = [cells.slice(0, inRow?.Position).toReversed(), cells.slice((inRow?.Position ?? 0) + 1)];
  for (const { Content: text } of isBox ? [...behind, ...before] : before) {
    const paragraphs = text.GetAllParagraphs({ All: true });
    if (paragraphs.some((one) => document.placesIn(one, false).length > 0)) return '';
    const [words] = phrasesIn(text.GetText({ ParaSeparator: '\n' }));
    if (words) return words;
  }
  return '';
}

/** The boxes of controls are signs of the text itself. */
const boxSign = /\p{So}/u;

/** Few fields have a name that tells people what they are for. Words do: before them, or behind a box. */
function wordsBeside(document: CDocument, run: ParaRun | null | undefined, isBox: boolean): string {
  const paragraph = run?.GetParagraph();
  const place = run && paragraph?.Get_PosByElement(run);
  if (!paragraph || !place) return '';
  const before = phrasesIn(paragraph.textBetween(paragraph.Get_StartPos(), place).replace(boxSign, '')).at(-1);
  if (isBox) {
    const next = document.placesIn(paragraph, false).find(({ position }) => position.Compare(place) > 0);
    const behind = paragraph.textBetween(place, next?.position ?? paragraph.Get_EndPos(false));
    const [words] = phrasesIn(behind.replace(boxSign, '').split(boxSign)[0]!);
    if (words) return words;
  }
  return before || wordsInRow(document, paragraph, isBox);
}

function labelOf(document: CDocument, field: CComplexField): string {
  const begin = field.GetBeginChar();
  const { statusText, helpText, name = '' } = begin?.GetFFData() ?? {};
  const words = (): string => wordsBeside(document, begin?.GetRun(), field.isCheckBox());
  return helpOf(statusText) || helpOf(helpText) || words() || name;
}

const isList = (control: ContentControl): boolean => control.IsDropDownList() || control.IsComboBox();

/** Other controls are parts of the text that the author of a template has marked. */
const isToFill = (control: ContentControl): boolean =>
  control.IsForm() || control.IsCheckBox() || isList(control) || (!control.IsBlockLevel() && control.GetAlias() !== '');

/** What is to be filled in at the cursor, as it is told to those who don't see it. */
export function spokenFormAt(document: CDocument): string {
  const field = document.getCurrentFormField() ?? document.getCurrentTextField();
  const parts: (string | undefined)[] = [];
  if (field) {
    const isBox = field.isCheckBox();
    const choice = isBox ? null : field.choiceOfForm();
    parts.push(say(isBox ? checkBox : choice === null ? textField : list), labelOf(document, field).trim());
    parts.push(isBox ? stateOf(field.GetBeginChar()?.GetFFData()?.isCheckBoxChecked() === true) : (choice ?? ''));
  } else {
    const control = document.getControlsAtCursor().find(isToFill);
    if (!control) return '';
    const isBox = control.IsCheckBox();
    const form = control.GetFormPr();
    parts.push(say(isBox ? checkBox : isList(control) ? list : textField));
    parts.push(
      form?.GetHelpText() ||
        form?.GetLabel() ||
        form?.GetKey() ||
        control.GetAlias() ||
        wordsBeside(document, control.getFirstRun(), isBox),
      isBox ? stateOf(control.IsCheckBoxChecked()) : '',
    );
  }
  return parts.filter(Boolean).join(', ');
}
