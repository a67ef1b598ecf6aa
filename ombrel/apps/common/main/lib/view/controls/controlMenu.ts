/*
 * Makes a menu that adds a control of a chosen kind to the document, or opens the settings of the
 * current control or removes it. The api is asked for anew each time the menu opens, and a click
 * passes its command to run, which supplies the api.
 */
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { ControlKind } from '#pravik/word/controls/makeControl.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { openControlSettings } from './openControlSettings.ts';
import { controlTexts as t } from './texts.ts';

const remove = 'remove';
const settings = 'settings';

// By the keys of their texts: the translations come after this.
const kinds = [
  ['text', 'mniText'],
  ['richText', 'mniRichText'],
  ['checkBox', 'mniCheckBox'],
  ['dropDownList', 'mniDropDownList'],
  ['comboBox', 'mniComboBox'],
  ['date', 'mniDate'],
  ['picture', 'mniPicture'],
  ['equation', 'mniEquation'],
] as const satisfies readonly (readonly [ControlKind, keyof typeof t])[];

/** The plain controls that can come into a text, and the way back. */
export function makeControlMenu(
  getApi: () => kwe_docs_api | null,
  run: (command: (api: kwe_docs_api) => unknown) => void,
): Menu {
  const items = kinds.map(([value, key]) => ({ value, caption: t[key] }));
  const menu = new Menu({
    items: [
      ...items,
      { caption: '--' },
      { value: settings, caption: t.mniSettings },
      { value: remove, caption: t.mniRemove },
    ],
  });
  menu.on('show:before', () => {
    const current = getApi()?.kwe_getCurrentControl();
    // Settings and removal are found by their place from the end, so they must stay the last two
    // items, in this order. Without an api or a control both are disabled.
    menu.items.at(-2)!.setDisabled(!current);
    menu.items.at(-1)!.setDisabled(!current?.CC?.CanBeDeleted());
  });
  menu.on('item:click', (_menu: Menu, { value }: MenuItem) =>
    run((api) => {
      if (value === remove) removeCurrentControl(api);
      else if (value === settings) void openControlSettings(api);
      else addControl(api, value as ControlKind);
    }),
  );
  return menu;
}

/** A new list has no items yet: its settings ask for them. */
function addControl(api: kwe_docs_api, kind: ControlKind): void {
  const isList = kind === 'comboBox' || kind === 'dropDownList';
  // A null result means that no control was added, so no settings open.
  if (api.kwe_addControl(kind) !== null && isList) void openControlSettings(api);
}

/**
 * Does nothing if the cursor is in no control.
 */
export function removeCurrentControl(api: kwe_docs_api): void {
  const id = api.kwe_getCurrentControl()?.InternalId;
  if (id) api.kwe_removeControl(id);
}
