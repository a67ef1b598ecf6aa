/*
 * Keeps the person's way of writing equations in local storage, hands it to the engine when an
 * editor starts, and builds the menu items that change equations. Two stored values are shared by
 * the start and the menu: the input form and whether equations are built up while typing. Items
 * for the equation at the cursor are made afresh from its state, while those for all equations are
 * made once and brought up to date each time their menu is about to show. Commands on equations go
 * through the caller's run function.
 */
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { c_oKweMathInputType as forms } from '#pravik/common/base/codes/equations.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { loadDialog } from '../../lib/component/loadPart.ts';
import type { Menu } from '../../lib/component/menus/Menu.ts';
import { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { localStorage } from '../../lib/core/localStorage.ts';
import { texts } from '../../lib/util/Locale.ts';

const t = texts('DE.Views.EquationCommands', {
  txtAsText: 'As a line of text',
  txtBuiltUp: 'Built up',
  txtInline: 'In the line of text',
  txtDisplay: 'On a line of its own',
  txtAllAsText: 'All as lines of text',
  txtAllBuiltUp: 'All built up',
  txtUnicode: 'Written as Unicode',
  txtLaTeX: 'Written as LaTeX',
  txtWhileTyping: 'Built up while typing',
  txtSettings: 'Equation settings…',
});

export type EquationApi = kwe_docs_api | kwe_spreadsheet_api;

const formKey = (): string => `${localStorage.getPrefix()}settings-math-form`;
const conversionKey = (): string => `${localStorage.getPrefix()}settings-math-while-typing`;

/** Gives an editor that starts the form in which this person writes equations. */
export const applyEquationForm = (api: EquationApi): void => {
  // Without a stored value the form is Unicode and building up while typing is on. The fallback
  // for a missing engine in the menu's show handler has to agree with these.
  api.kwe_SetMathInputType(localStorage.getBool(formKey(), false) ? forms.LaTeX : forms.Unicode);
  api.kwe_SetMathAutoConversion(localStorage.getBool(conversionKey(), true));
};

/** What can be done with the equation at the cursor as a whole. */
export function equationStateItems(api: EquationApi, run: (command: () => void) => void): MenuItem[] {
  // Without a state there is no equation to act on, and the empty list lets the caller leave out
  // its dividing line as well.
  const state = api.kwe_getMathState();
  if (!state) return [];
  const item = (caption: string, command: () => void): MenuItem => {
    const made = new MenuItem({ caption, equation: true });
    made.on('click', () => run(command));
    return made;
  };
  // An equation that is built up and inline gets three items: as text, built up, on its own line.
  // One that is text already loses the first and keeps two.
  return [
    ...(state.isText ? [] : [item(t.txtAsText, () => api.kwe_ConvertMathView(true))]),
    item(t.txtBuiltUp, () => api.kwe_ConvertMathView(false)),
    state.isInline
      ? item(t.txtDisplay, () => api.kwe_ConvertMathDisplayMode(false))
      : item(t.txtInline, () => api.kwe_ConvertMathDisplayMode(true)),
  ];
}

/** Puts what concerns all equations below the gallery of templates. */
export function addEquationCommands(
  menu: Menu,
  getApi: () => EquationApi | null,
  run: (command: () => void) => void,
): void {
  // The engine is asked for at each click, not when the menu is built, so items may be made before
  // there is one; until then a click does nothing. Passing a form makes the item one of the
  // exclusive pair.
  const add = (caption: string, command: (api: EquationApi) => void, form?: number): MenuItem => {
    const item = new MenuItem({ caption, ...(form !== undefined && { checkable: true, toggleGroup: 'math-form' }) });
    item.on('click', () => {
      const api = getApi();
      if (api) run(() => command(api));
    });
    menu.addItem(item);
    return item;
  };
  // Runs only when there is an engine, so the stored form and the engine's form change together.
  const write = (form: number) => (api: EquationApi) => {
    localStorage.setBool(formKey(), form === forms.LaTeX);
    api.kwe_SetMathInputType(form);
  };
  menu.addItem(new MenuItem({ caption: '--' }));
  add(t.txtAllAsText, (api) => api.kwe_ConvertMathView(true, true));
  add(t.txtAllBuiltUp, (api) => api.kwe_ConvertMathView(false, true));
  menu.addItem(new MenuItem({ caption: '--' }));
  const unicode = add(t.txtUnicode, write(forms.Unicode), forms.Unicode);
  const latex = add(t.txtLaTeX, write(forms.LaTeX), forms.LaTeX);
  const whileTyping = new MenuItem({ caption: t.txtWhileTyping, checkable: true });
  // Unlike the forms, this is stored even while there is no engine.
  whileTyping.on('toggle', () => {
    localStorage.setBool(conversionKey(), whileTyping.isChecked());
    getApi()?.kwe_SetMathAutoConversion(whileTyping.isChecked());
  });
  menu.addItem(whileTyping);
  const settings = add(t.txtSettings, (api) => void openSettings(api));
  menu.on('show:before', () => {
    const api = getApi();
    // With no engine this is false, so Unicode gets the check mark.
    const isLaTeX = api?.getMathInputType() === forms.LaTeX;
    latex.setChecked(isLaTeX, true);
    unicode.setChecked(!isLaTeX, true);
    whileTyping.setChecked(api?.kwe_GetMathAutoConversion() ?? true, true);
    whileTyping.setVisible(!isLaTeX);
    settings.setVisible(api !== null && api.kwe_GetMathSettings() !== null);
  });
}

async function openSettings(api: EquationApi): Promise<void> {
  const part = await loadDialog(() => import('../../../../documenteditor/main/app/view/EquationSettingsDialog.ts'));
  if (part) new part.EquationSettingsDialog(api).show();
}
