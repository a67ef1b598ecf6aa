/*
 * Offers the document's macros in a form and assigns the chosen one to the selected drawing, if
 * the choice has changed.
 */
import { parseMacros } from '#pravik/common/macros/macroList.ts';
import { texts } from '../../util/Locale.ts';
import { FormDialog } from '../FormDialog.ts';

const t = texts('Common.Views.AssignMacro', {
  textTitle: 'Assign macro',
  textMacro: 'A click runs',
  textNone: 'No macro',
  textOther: 'A macro of another program',
  textHint: 'To write a macro: View › Macros.',
});

interface AssigningApi {
  pluginMethod_GetMacros(): string;
  kwe_getMacroOfDrawing(): string | null | undefined;
  assignMacrosToCurrentDrawing(guid: string | null): void;
}

/** Asks which macro a click on the selected drawing runs. */
export function assignMacro(api: AssigningApi): void {
  const macro = api.kwe_getMacroOfDrawing() ?? '';
  const own = parseMacros(api.pluginMethod_GetMacros()).macrosArray.map(({ guid, name }) => [guid, name] as const);
  // An assigned guid that is not among the document's macros gets an option of its own, so the
  // form can show it and leave it as it is.
  const isOther = macro !== '' && own.every(([guid]) => guid !== macro);
  const options = [['', t.textNone] as const, ...own, ...(isOther ? [[macro, t.textOther] as const] : [])];
  const onChosen = (values: { macro: string }): void => {
    // The empty value stands for no macro and is passed on as null.
    if (values.macro !== macro) api.assignMacrosToCurrentDrawing(values.macro || null);
  };
  const fields = { macro: { label: t.textMacro, value: macro, options } };
  new FormDialog(t.textTitle, fields, onChosen, own.length ? '' : t.textHint).show();
}
