import type { CKweShortcut } from '#pravik/common/shortcuts/CKweShortcut.ts';
import type { ShortcutTable } from '#pravik/common/shortcuts/ShortcutTable.ts';
import { isTextField } from '#pravik/common/view/input/keyboardElements.ts';
import { Controller } from '../core/Controller.ts';
import { localStorage } from '../core/localStorage.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { fromJson, StoredShortcuts, storageKeys } from './StoredShortcuts.ts';
import { compareShortcuts, keyCodeToKeyName, type ShortcutItem, shortcutKeys } from './shortcutKeys.ts';

declare module '../core/Application.ts' {
  interface ApplicationControllers {
    'Common.Controllers.Shortcuts': Shortcuts;
  }
  interface Application {
    /** The editor's shortcuts, and the names of their actions as people read them. */
    shortcuts?: { table: ShortcutTable; names(): Readonly<Record<string, string>> };
  }
}
declare module '../core/namespaces.ts' {
  interface CommonControllers {
    Shortcuts: typeof Shortcuts;
  }
}

export interface ActionDescriptor {
  type: number;
  name: string;
  isLocked: boolean;
}

export interface ActionEntry {
  action: ActionDescriptor;
  shortcuts: ShortcutItem[];
}

/** A button whose hint names its shortcut. */
export interface ShortcutHint {
  btn?: { updateHint(text: string): void };
  label?: string;
  applyCallback?: (hint: ShortcutHint, text: string) => void;
  /** The hint stays as it is when the shortcuts change. */
  ignoreUpdates?: boolean;
}

/** What is typed there is the document's. */
const engineField = 'area_id';

type ShortcutLists = Record<number, readonly CKweShortcut[]>;

/** The keyboard shortcuts of the editor: the person's own ones are kept in the settings, and shared by all windows. */
export class Shortcuts extends Controller {
  localStorageKey = '';
  actionsMap: Record<number, ActionEntry> = {};
  eventsMap: Record<string, (() => void)[]> = {};
  readonly #handlers = new Map<string, { run: () => void; isOfDocument: boolean }>();

  override initialize(): void {
    this.localStorageKey = storageKeys[this.getApplication().nameSpace];
    this.actionsMap = {};
    this.eventsMap = {};
  }

  override onLaunch(): void {
    this._applyShortcutsInSDK();
    this._fillActionsMap();
    document.addEventListener('keydown', (event) => this.onKeyDown(event));
  }

  private get stored(): StoredShortcuts {
    return new StoredShortcuts(this.table, this.localStorageKey);
  }

  private get table(): ShortcutTable {
    const table = this.getApplication().shortcuts?.table;
    if (!table) throw new Error('This editor has no shortcuts.');
    return table;
  }

  keyCodeToKeyName(code: number): string {
    return keyCodeToKeyName(code);
  }

  _getKweShortcutKeys(kweShortcut: CKweShortcut): string[] {
    return shortcutKeys(kweShortcut);
  }

  _sortComparator(first: ShortcutItem, second: ShortcutItem): number {
    return compareShortcuts(first, second);
  }

  /** The numbers of the actions by name. */
  getDefaultShortcutActions(): Record<string, number> {
    return Object.fromEntries(Object.entries(this.table.actions).map(([name, { type }]) => [name, type]));
  }

  _getDefaultShortcutActionsInvert(): Record<number, string> {
    return Object.fromEntries(Object.entries(this.table.actions).map(([name, { type }]) => [type, name]));
  }

  getActionsMap(): Record<number, ActionEntry> {
    return this.actionsMap;
  }

  private toItems(shortcuts: readonly CKweShortcut[], defaults: readonly CKweShortcut[]): ShortcutItem[] {
    const known = new Set(defaults.map((shortcut) => shortcut.kwe_GetShortcutIndex()));
    return shortcuts
      .map((kweShortcut) => ({
        keys: shortcutKeys(kweShortcut),
        isCustom: !known.has(kweShortcut.kwe_GetShortcutIndex()),
        kweShortcut,
      }))
      .sort(compareShortcuts);
  }

  /** Rebuilds the action map from the shortcuts in force. */
  _fillActionsMap(): void {
    const names = this.getApplication().shortcuts?.names() ?? {};
    const entries = Object.entries(this.table.actions).map(([key, { type, isLocked = false }]) => {
      const action = { type, name: names[key] ?? key, isLocked };
      const defaults = this.table.c_oKweDefaultShortcuts[type] ?? [];
      return [type, { action, shortcuts: this.toItems(this.table.getShortcuts(type), defaults) }];
    });
    this.actionsMap = Object.fromEntries(entries);
  }

  /** The shortcuts of an action, given by number or name, in the order of display. */
  getShortcutsByActionType(actionType: number | string, withHidden = false): ShortcutItem[] | undefined {
    const type = typeof actionType === 'number' ? actionType : this.table.actions[actionType]?.type;
    const shortcuts = type === undefined ? undefined : this.actionsMap[type]?.shortcuts;
    return shortcuts?.filter(({ kweShortcut }) => withHidden || !kweShortcut.kwe_IsHidden());
  }

  /** Puts the shortcuts of actions into the hints of their buttons, now and whenever they change. */
  updateShortcutHints(shortcutHints: Readonly<Record<string, ShortcutHint | undefined>>): void {
    for (const [name, hint] of Object.entries(shortcutHints)) {
      if (!hint) continue;
      const update = (): void => {
        const keys = this.getShortcutsByActionType(name)?.[0]?.keys;
        const text = (hint.label ?? '') + (keys ? ` (${keys.join('+')})` : '');
        if (hint.applyCallback) hint.applyCallback(hint, text);
        else hint.btn?.updateHint(text);
      };
      update();
      if (!hint.ignoreUpdates) (this.eventsMap[name] ??= []).push(update);
    }
  }

  /** Refreshes the hints of actions, given by number or name; all hints when none are given. */
  _eventsTrigger(actionTypes?: readonly (number | string)[]): void {
    const names = actionTypes
      ? actionTypes.map((type) => this.table.nameOf(Number(type)) ?? String(type))
      : Object.keys(this.eventsMap);
    for (const name of names) for (const update of this.eventsMap[name] ?? []) update();
  }

  resetAllShortcuts(): void {
    this.table.kwe_resetAllShortcutTypes();
    this._fillActionsMap();
    this._eventsTrigger();
    localStorage.setItem(this.localStorageKey, '');
    NotificationCenter.trigger('shortcuts:update');
  }

  /** Gives the engine the person's shortcuts, now and whenever another window changes them. */
  _applyShortcutsInSDK(): void {
    this.stored.follow(() => {
      this._fillActionsMap();
      this._eventsTrigger();
      NotificationCenter.trigger('shortcuts:update');
    });
  }

  _getModifiedShortcuts(): Record<number, CKweShortcut[]> {
    return this.stored.read();
  }

  /** Keeps changed lists, and takes single shortcuts out of kept ones. */
  _saveModifiedShortcuts(savedActionsMap: ShortcutLists = {}, removedActionsMap: ShortcutLists = {}): void {
    const modified: ShortcutLists = { ...this._getModifiedShortcuts(), ...savedActionsMap };
    for (const [type, removed] of Object.entries(removedActionsMap)) {
      const list = modified[Number(type)];
      const gone = new Set(removed.map((shortcut) => shortcut.kwe_GetShortcutIndex()));
      if (list) modified[Number(type)] = list.filter((shortcut) => !gone.has(shortcut.kwe_GetShortcutIndex()));
    }
    const records = Object.entries(modified).map(([type, list]) => [type, list.map((item) => item.kwe_ToJson())]);
    localStorage.setItem(this.localStorageKey, JSON.stringify(Object.fromEntries(records)));
  }

  /** Gives an action these shortcuts alone. Other actions lose the combinations that it takes. */
  updateShortcutsForAction(actionType: number, shortcuts: readonly Pick<ShortcutItem, 'keys' | 'kweShortcut'>[]): void {
    const chosen = shortcuts.map(({ kweShortcut }) => kweShortcut);
    const taken = new Set(chosen.map((shortcut) => shortcut.kwe_GetShortcutIndex()));
    const isTaken = (shortcut: CKweShortcut): boolean => taken.has(shortcut.kwe_GetShortcutIndex());
    const hide = (shortcut: CKweShortcut): CKweShortcut => {
      const copy = fromJson(shortcut.kwe_ToJson());
      copy.kwe_SetIsHidden(true);
      return copy;
    };
    // A default that is gone stays on the list as hidden: an action without a list of its own has its defaults.
    const dropped = (this.table.c_oKweDefaultShortcuts[actionType] ?? []).filter((shortcut) => !isTaken(shortcut));
    const saved: ShortcutLists = { [actionType]: [...chosen, ...dropped.map(hide)] };
    const removed: ShortcutLists = {};
    for (const { action, shortcuts: items } of Object.values(this.actionsMap)) {
      if (action.type === actionType) continue;
      const lost = items.filter(({ kweShortcut }) => !kweShortcut.kwe_IsHidden() && isTaken(kweShortcut));
      if (lost.length === 0) continue;
      const list = items.map(({ kweShortcut }) => kweShortcut);
      saved[action.type] = list.map((shortcut) => (isTaken(shortcut) ? hide(shortcut) : shortcut));
      removed[action.type] = lost.filter(({ isCustom }) => isCustom).map(({ kweShortcut }) => kweShortcut);
    }
    this._saveModifiedShortcuts(saved, removed);
    this.stored.apply();
    this._fillActionsMap();
    this._eventsTrigger(Object.keys(saved));
  }

  /**
   * Runs a handler when the keys of an action are pressed and nothing else has answered them. What is done with the content
   * of the document leaves fields of the page their keys.
   */
  onAction(name: string, run: () => void, isOfDocument = false): void {
    this.#handlers.set(name, { run, isOfDocument });
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.defaultPrevented) return;
    const handler = this.#handlers.get(this.table.getAction(event) ?? '');
    const { target } = event;
    const isInField = target instanceof Element && target.id !== engineField && isTextField(target);
    if (!handler || (handler.isOfDocument && isInField)) return;
    event.preventDefault();
    handler.run();
  }
}

Common.Controllers.Shortcuts = Shortcuts;
