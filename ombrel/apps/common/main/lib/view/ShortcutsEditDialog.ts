/*
 * Lets a person edit the key combinations of one action on copies, and hands them to the shortcuts
 * controller only on OK. `render` loads the copies into a collection whose events redraw the rows
 * and then the warnings below them. A key press in a row writes back into its record, which runs
 * the warnings again. These look for other users of the same keys and disable the first footer
 * button when a locked one would lose them.
 */
import { CKweShortcut } from '#pravik/common/shortcuts/CKweShortcut.ts';
import { warning } from '../component/messageBoxes.ts';
import type { ActionDescriptor, ActionEntry, Shortcuts } from '../controller/Shortcuts.ts';
import { runningApplication } from '../core/Application.ts';
import { Collection } from '../core/Collection.ts';
import { listen } from '../core/dom.ts';
import type { Model } from '../core/Model.ts';
import { element, html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { Scroller } from '../core/Scroller.ts';
import { texts } from '../util/Locale.ts';
import { AdvancedSettingsWindow } from './AdvancedSettingsWindow.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    ShortcutsEditDialog: typeof ShortcutsEditDialog;
  }
}

const t = texts('Common.Views.ShortcutsEditDialog', {
  txtTitle: 'Edit shortcuts',
  txtAction: 'Action',
  txtNewShortcut: 'New shortcut',
  txtRestoreToDefault: 'Restore to default',
  txtRestoreDescription: 'All shortcuts for “%1” will be restored to the default ones.',
  txtRestoreContinue: 'Do you want to continue?',
  txtInputWarnOne: 'The action %1 uses this shortcut, and will lose it.',
  txtInputWarnOneLocked: 'The action %1 needs this shortcut.',
  txtInputWarnMany: 'The actions %1 use this shortcut, and will lose it.',
  txtInputWarnManyLocked: 'The actions %1 need this shortcut.',
  txtPressKeys: 'Press the keys',
  txtRemove: 'Remove the shortcut',
});

/**
 * `keys` holds the names shown in the row and `kweShortcut` the combination behind them, so both
 * have to be set together. Empty `keys` mean a row without a combination.
 */
interface ShortcutFields {
  keys: string[];
  kweShortcut: CKweShortcut;
}
type ShortcutRecord = Model<ShortcutFields>;

/** Keys that only change the meaning of others. */
const modifierKeys = new Set(['Shift', 'Control', 'Alt', 'Meta', 'AltGraph', 'CapsLock', 'Dead', 'Process']);
const dialogKeys = new Set(['Tab', 'Escape', 'Enter']);

/**
 * Copying through JSON gives the dialog objects of its own, so edits do not reach the
 * controller's. The lock is carried over separately.
 */
function copyOf(shortcut: CKweShortcut): CKweShortcut {
  const copy = new CKweShortcut();
  copy.kwe_FromJson(shortcut.kwe_ToJson());
  copy.locked = shortcut.kwe_IsLocked();
  return copy;
}

/** Changes the shortcuts of one action. Nothing changes elsewhere before OK. */
export class ShortcutsEditDialog extends AdvancedSettingsWindow {
  readonly shortcutsCollection = new Collection<ShortcutFields>();
  readonly #action: ActionDescriptor;
  readonly #controller: Shortcuts;
  #scroller: Scroller | null = null;

  constructor({ action }: { action: ActionDescriptor }) {
    super({
      isOfWhole: true,
      id: 'shortcut-edit-gialog',
      title: t.txtTitle,
      width: 400,
      contentTemplate: html`
        <div class="action-label">${t.txtAction}: <b class="action-label-name">${action.name}</b></div>
        <div class="shortcuts-list"></div>
        <div class="buttons-row">
          <button type="button" class="link new-shortcut-btn">${t.txtNewShortcut}</button>
          <button type="button" class="link reset-btn">${t.txtRestoreToDefault}</button>
        </div>`,
    });
    this.#action = action;
    const controller = runningApplication()?.getController('Common.Controllers.Shortcuts');
    // Without the controller there is nothing to read or to save, so the dialog refuses to be
    // made.
    if (!controller) throw new Error('This editor has no shortcuts.');
    this.#controller = controller;
  }

  override render(): this {
    // A second call does nothing; otherwise the listeners would be attached twice.
    if (this.$window) return this;
    super.render();
    const frame = this.$window!;
    listen(frame, 'click', '.new-shortcut-btn', () => this.onAddShortcut());
    listen(frame, 'click', '.reset-btn', () => this.onReset());
    this.#scroller = new Scroller({ el: this.list, alwaysVisibleY: true });
    // Comes last because filling the collection draws into the list and updates the scroller.
    this._setDefaults();
    return this;
  }

  private get list(): HTMLElement {
    return this.getChild('.shortcuts-list')!;
  }

  private _setDefaults(): void {
    // Rows are registered before warnings, since the warnings are written into elements of the new
    // rows. A change of keys runs only the warnings: redrawing would throw away the field that has
    // the focus.
    this.shortcutsCollection.on('add remove reset', () => this._renderShortcutsList());
    this.shortcutsCollection.on('add remove reset change:keys', () => this.renderShortcutsWarning());
    const items = this.#controller.getShortcutsByActionType(this.#action.type) ?? [];
    this.shortcutsCollection.reset(
      items.map(({ keys, kweShortcut }) => ({ keys: [...keys], kweShortcut: copyOf(kweShortcut) })),
    );
    // An action without shortcuts opens with one blank row, ready for keys.
    if (this.shortcutsCollection.length === 0) this.onAddShortcut();
  }

  private get defaults(): readonly CKweShortcut[] {
    return runningApplication()?.shortcuts?.table.c_oKweDefaultShortcuts[this.#action.type] ?? [];
  }

  /**
   * Compares by index, because the dialog works on copies and object identity would never match.
   */
  private isDefault(kweShortcut: CKweShortcut): boolean {
    const index = kweShortcut.kwe_GetShortcutIndex();
    return this.defaults.some((shortcut) => shortcut.kwe_GetShortcutIndex() === index);
  }

  _getDefaultShortcuts(): ShortcutFields[] {
    return this.defaults.map((shortcut) => {
      const kweShortcut = copyOf(shortcut);
      // Set on the copy, so the shared table of defaults stays as it is while the restored
      // shortcuts become visible.
      kweShortcut.kwe_SetIsHidden(false);
      return { keys: this.#controller._getKweShortcutKeys(kweShortcut), kweShortcut };
    });
  }

  _renderShortcutsList(): void {
    // There is one row for each record, in the same order; `renderShortcutsWarning` finds its
    // element by that position.
    const rows = [...this.shortcutsCollection].map((record) => {
      const row = element(html`<div class="item">
        <div class="key-row">
          <input class="form-control key-input" readonly placeholder="${t.txtPressKeys}" value="${record.get('keys').join(' + ')}" />
          <button type="button" class="link remove-btn" aria-label="${t.txtRemove}">×</button>
        </div>
        <div class="key-warning" role="alert"></div>
      </div>`);
      row.querySelector('input')!.addEventListener('keydown', (event) => this.onKeys(record, event));
      row.querySelector('.remove-btn')!.addEventListener('click', () => this.shortcutsCollection.remove(record));
      return row;
    });
    this.list.replaceChildren(...rows);
    this.#scroller?.update();
  }

  private onKeys(record: ShortcutRecord, event: KeyboardEvent): void {
    const { key, keyCode, metaKey, ctrlKey, altKey, shiftKey } = event;
    // Shift is left out on purpose of this test: Shift+A still types a letter, so it is refused
    // below unless it is a default, and Shift+Tab still moves the focus.
    const hasModifier = metaKey || ctrlKey || altKey;
    // Tab moves on, Escape closes and Enter confirms, unless they come with other keys.
    if (dialogKeys.has(key) && !hasModifier) return;
    event.preventDefault();
    event.stopPropagation();
    // A modifier on its own is swallowed, and the row waits for the key that completes the
    // combination.
    if (modifierKeys.has(key)) return;
    const kweShortcut = new CKweShortcut(this.#action.type);
    // Backspace or Delete alone empties the row; with Ctrl, Alt or Meta they are taken as a
    // combination.
    const isErased = (key === 'Backspace' || key === 'Delete') && !hasModifier;
    if (!isErased) {
      kweShortcut.kwe_SetKeys({ keyCode, command: metaKey, ctrl: ctrlKey, alt: altKey, shift: shiftKey });
      // Nobody could write a letter any more that runs a command.
      if (!hasModifier && !/^F\d+$/.test(key) && !this.isDefault(kweShortcut)) return;
    }
    const keys = isErased ? [] : this.#controller._getKweShortcutKeys(kweShortcut);
    // The field is written directly because a change of keys does not redraw the rows.
    (event.target as HTMLInputElement).value = keys.join(' + ');
    record.set({ kweShortcut, keys });
  }

  /** Who uses the keys of a shortcut. The list of one action can be given in place of the controller's. */
  _findAssignedActions(
    kweShortcut: CKweShortcut,
    extraAction?: { actionType: number; shortcuts: readonly Pick<ShortcutFields, 'kweShortcut'>[] },
  ): { action: ActionDescriptor; shortcut: Pick<ShortcutFields, 'kweShortcut'> }[] {
    const index = kweShortcut.kwe_GetShortcutIndex();
    const entries: ActionEntry[] = Object.values(this.#controller.getActionsMap());
    return entries.flatMap(({ action, shortcuts }) => {
      // For the action being edited the controller still holds the old shortcuts, so the list from
      // the dialog takes their place.
      const items = extraAction?.actionType === action.type ? extraAction.shortcuts : shortcuts;
      // Hidden shortcuts do not count as users, and an action is reported once at most.
      const shortcut = items.find(
        (item) => !item.kweShortcut.kwe_IsHidden() && item.kweShortcut.kwe_GetShortcutIndex() === index,
      );
      return shortcut ? [{ action, shortcut }] : [];
    });
  }

  renderShortcutsWarning(): void {
    const records = this.shortcutsCollection.models;
    const places = this.list.querySelectorAll('.key-warning');
    const refusals = records.map((record, place) => {
      const { keys, kweShortcut } = record.attributes;
      // Only earlier rows count as users from this action. If two rows hold Ctrl+K, the second
      // gets the warning and the first does not.
      const earlier = records.slice(0, place).map((other) => other.attributes);
      const extraAction = {
        actionType: this.#action.type,
        shortcuts: earlier.filter((other) => other.keys.length > 0),
      };
      const users = keys.length > 0 ? this._findAssignedActions(kweShortcut, extraAction) : [];
      const isLocked = ({ action, shortcut }: (typeof users)[number]): boolean =>
        action.isLocked || shortcut.kweShortcut.kwe_IsLocked();
      // A default combination of this action is never refused, even when a locked user has it too.
      const isRefused = !this.isDefault(kweShortcut) && users.some(isLocked);
      // A refusal names only the locked users and a mere warning only the unlocked ones. With one
      // locked and two unlocked users, a refused row names just the locked one.
      const names = users.filter((user) => isLocked(user) === isRefused).map(({ action }) => `“${action.name}”`);
      const [one, many] = isRefused
        ? [t.txtInputWarnOneLocked, t.txtInputWarnManyLocked]
        : [t.txtInputWarnOne, t.txtInputWarnMany];
      // A function as the replacement keeps a `$` in an action's name from being read as a
      // pattern.
      const text = (names.length > 1 ? many : one).replace('%1', () => names.join(', '));
      places[place]!.textContent = names.length > 0 ? text : '';
      places[place]!.classList.toggle('error', isRefused);
      return isRefused;
    });
    // One refused row is enough to disable the button, and it is enabled again once none is left.
    this.getFooterButtons()[0]?.setDisabled(refusals.includes(true));
  }

  onAddShortcut(): void {
    const last = this.shortcutsCollection.at(-1);
    // A blank last row is reused, so repeated clicks do not pile up empty rows. Adding redraws the
    // list, and the query below then finds the new field to focus.
    if (!last || last.get('keys').length > 0) {
      this.shortcutsCollection.add({ keys: [], kweShortcut: new CKweShortcut(this.#action.type) });
    }
    [...this.list.querySelectorAll<HTMLElement>('.item .key-input')].at(-1)?.focus();
  }

  onReset(): void {
    warning({
      title: t.txtRestoreToDefault,
      msg: `${t.txtRestoreDescription.replace('%1', () => this.#action.name)}\n${t.txtRestoreContinue}`,
      width: 400,
      buttons: ['ok', 'cancel'],
      callback: (result) => {
        // Only the rows in the dialog are reset; the controller learns of it on OK.
        if (result === 'ok') this.shortcutsCollection.reset(this._getDefaultShortcuts());
      },
    });
  }

  override onDlgBtnClick(event: Event | string): void {
    const result = typeof event === 'string' ? event : (event.currentTarget as Element).getAttribute('result');
    if (result === 'ok') {
      // Keyed by index, so blank rows are dropped and the first of several equal combinations is
      // kept. Rows with Ctrl+K, nothing and Ctrl+K give one shortcut. With no combination left an
      // empty list is passed on.
      const chosen = new Map<number, ShortcutFields>();
      for (const { attributes } of this.shortcutsCollection) {
        const index = attributes.kweShortcut.kwe_GetShortcutIndex();
        if (attributes.keys.length > 0 && !chosen.has(index)) chosen.set(index, attributes);
      }
      this.#controller.updateShortcutsForAction(this.#action.type, [...chosen.values()]);
    }
    // Any result closes the dialog, but only 'ok' has passed on the changes.
    this.close();
  }
}

Common.Views.ShortcutsEditDialog = ShortcutsEditDialog;
