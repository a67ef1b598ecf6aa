/*
 * Shows the actions with their shortcuts, narrowed by a search, and lets a person open one for
 * changing or restore all. The function show draws all rows anew from the controller's current
 * map, and it runs after typing, after the dialog closes and on each update of the shortcuts.
 * Clicks are therefore caught on the container, which stays while its rows are replaced.
 */
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { loadPart } from '../../../../../common/main/lib/component/loadPart.ts';
import type { ActionEntry, Shortcuts } from '../../../../../common/main/lib/controller/Shortcuts.ts';
import { runningApplication } from '../../../../../common/main/lib/core/Application.ts';
import { listen } from '../../../../../common/main/lib/core/dom.ts';
import type { FrameApi } from '../../../../../common/main/lib/core/engine.ts';
import { element, html } from '../../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.ShortcutList', {
  txtSearch: 'Search for an action or for keys',
  txtNothing: 'No shortcut matches.',
  txtReset: 'Restore all shortcuts',
});

/**
 * Hidden shortcuts are left out, both in the rows and in the search. The keys of one shortcut are
 * joined without spaces, as in "Ctrl+S".
 */
const keysOf = ({ shortcuts }: ActionEntry): string[] =>
  shortcuts.filter(({ kweShortcut }) => !kweShortcut.kwe_IsHidden()).map(({ keys }) => keys.join('+'));

/** All actions that have keys or can get some, by name. */
function entriesOf(controller: Shortcuts, sought: string): ActionEntry[] {
  // Spaces around a plus are dropped to match the form that keysOf gives: "Ctrl + S" becomes
  // "ctrl+s". An empty search is part of any text, so it keeps every entry.
  const wanted = sought
    .trim()
    .toLowerCase()
    .replace(/\s*\+\s*/g, '+');
  return Object.values(controller.getActionsMap())
    .filter((entry) => [entry.action.name, ...keysOf(entry)].some((text) => text.toLowerCase().includes(wanted)))
    .sort((one, other) => one.action.name.localeCompare(other.action.name));
}

/** The searchable list of shortcuts. A row opens the dialog that changes those of its action. */
export function fillShortcuts(place: HTMLElement, _api: FrameApi, onApplied: () => void): void {
  const controller = runningApplication()?.getController('Common.Controllers.Shortcuts');
  // Without the controller the place stays empty.
  if (!controller) return;
  const box = element(html`<div class="shortcut-setting">
    <div class="shortcut-search"></div><div class="shortcut-rows" role="list"></div>
    <button type="button" class="link shortcut-reset">${t.txtReset}</button>
  </div>`);
  place.append(box);
  const rows = box.querySelector<HTMLElement>('.shortcut-rows')!;
  const field = new InputField({
    el: box.querySelector<HTMLElement>('.shortcut-search'),
    placeHolder: t.txtSearch,
    ariaLabel: t.txtSearch,
  });
  const show = (): void => {
    const entries = entriesOf(controller, field._input.value);
    const shown = entries.map(({ action, shortcuts }) => {
      const keys = keysOf({ action, shortcuts }).map((text) => html`<kbd>${text}</kbd>`);
      // The type is kept in the row so that a click can find its action again. A locked action is
      // shown but can't be pressed.
      return html`<button type="button" class="shortcut-row" data-type="${action.type}" ${action.isLocked && 'disabled'}>
        <span>${action.name}</span><span class="shortcut-keys">${keys}</span></button>`;
    });
    rows.innerHTML = (entries.length ? html`${shown}` : html`<p>${t.txtNothing}</p>`).text;
  };
  field._input.addEventListener('input', show);
  listen(rows, 'click', '.shortcut-row', (_event: Event, row: HTMLElement) => {
    // The attribute is text, so it is turned into a number for the lookup, which uses the map as
    // it is at the click.
    const entry = controller.getActionsMap()[Number(row.dataset['type'])];
    if (!entry) return;
    // The dialog's code is loaded only when a row is clicked.
    const load = () => import('../../../../../common/main/lib/view/ShortcutsEditDialog.ts');
    void loadPart(load).then((module) => {
      if (!module) return;
      const dialog = new module.ShortcutsEditDialog({ action: entry.action });
      dialog.on('close', () => {
        // The settings may have been left while the dialog was open; then there is no list to
        // redraw.
        if (!box.isConnected) return;
        show();
        onApplied();
      });
      dialog.show();
    });
  });
  box.querySelector('.shortcut-reset')!.addEventListener('click', () => {
    controller.resetAllShortcuts();
    onApplied();
  });
  // Nothing tells this code that the list was removed, so it finds out at the next update and
  // stops listening then. Without that, each opening of the settings would leave one more listener
  // behind.
  const follow = (): void => {
    if (box.isConnected) show();
    else NotificationCenter.off('shortcuts:update', follow);
  };
  NotificationCenter.on('shortcuts:update', follow);
  show();
}
