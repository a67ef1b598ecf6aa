import { c_oKweDefaultPlaceholderName as Default } from '../../common/base/codes/documentControls.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { ContentControl } from './ContentControl.ts';

/** A building block: a text with a name. */
export interface DocPart extends Omit<CDocumentContent, 'Copy'> {
  GetDocPartName(): string;
  Copy(name?: string): DocPart;
  Glossary: Glossary;
}

/** The building blocks of a document, as far as controls ask for them. */
export interface Glossary {
  GetDocPartByName(name: string): DocPart | null;
  /** Those that all controls share. */
  IsDefaultDocPart(part: DocPart): boolean;
  CreateDocPart(name: string): DocPart;
  GetNewName(): string;
  AddDocPart(part: DocPart): void;
}

const texts: Readonly<Record<string, string>> = {
  [Default.Text]: 'Your text here',
  [Default.List]: 'Choose an item',
  [Default.DateTime]: 'Enter a date',
  [Default.Equation]: 'Type equation here.',
  [Default.TextForm]: ' ',
};

/** The building block that an empty control shows. */
export function placeholderOf(control: ContentControl): DocPart | null {
  const name = control.GetPlaceholder();
  return name === undefined
    ? null
    : (control.GetLogicDocument()?.GetGlossaryDocument?.()?.GetDocPartByName(name) ?? null);
}

/** What an empty control says that has no building block. */
function usualText(control: ContentControl): string {
  const kind = control.IsDatePicker()
    ? Default.DateTime
    : control.IsComboBox() || control.IsDropDownList()
      ? Default.List
      : Default.Text;
  return translateManager.getValue(texts[control.GetPlaceholder() ?? kind] ?? texts[kind]!);
}

export function writeUsualText(control: ContentControl, run: ParaRun): void {
  run.AddText(usualText(control));
  const style = run.Paragraph?.Get_Styles()?.GetDefaultPlaceholderText?.();
  if (style) run.Set_RStyle(style);
}
