import { c_oKweContentControlSpecificType as Kind } from '../../common/base/codes/binary/documentControls.ts';

/** What kinds of forms are called where their values travel. */
const names: Readonly<Record<number, string>> = {
  [Kind.None]: 'text',
  [Kind.CheckBox]: 'checkBox',
  [Kind.Picture]: 'picture',
  [Kind.ComboBox]: 'comboBox',
  [Kind.DropDownList]: 'dropDownList',
  [Kind.DateTime]: 'dateTime',
  [Kind.TOC]: 'toc',
  [Kind.Signature]: 'signature',
  [Kind.Complex]: 'complex',
};

export const nameOfType = (type: number): string => names[type] ?? names[Kind.None]!;

/** Null for a name that no kind has. */
export function typeOfName(name: unknown): number | null {
  const entry = Object.entries(names).find(([, known]) => known === name);
  return entry ? Number(entry[0]) : null;
}
