import { CKweShortcut, type ShortcutKeys } from './CKweShortcut.ts';

/** An action of an editor: its number, which settings keep, and the keys that it has at first. */
export interface ShortcutAction {
  type: number;
  keys: readonly ShortcutKeys[];
  /** The keys are the same in every program: nobody expects to change them. */
  isLocked?: boolean;
}

interface PressedKeys {
  readonly keyCode: number;
  readonly metaKey?: boolean;
  readonly ctrlKey?: boolean;
  readonly altKey?: boolean;
  readonly shiftKey?: boolean;
  getModifierState?(key: string): boolean;
}

/** The shortcuts of an editor: those it comes with, and the person's own. */
export class ShortcutTable<Name extends string = string> {
  /** The shortcuts that each action has at first, by its number. */
  readonly c_oKweDefaultShortcuts: Readonly<Record<number, readonly CKweShortcut[]>>;
  readonly #names: ReadonlyMap<number, Name>;
  #shortcuts = new Map<number, readonly CKweShortcut[]>();
  #actions = new Map<number, Name>();

  constructor(readonly actions: Readonly<Record<Name, ShortcutAction>>) {
    const entries = Object.entries(actions) as [Name, ShortcutAction][];
    this.#names = new Map(entries.map(([name, { type }]) => [type, name]));
    this.c_oKweDefaultShortcuts = Object.fromEntries(
      entries.map(([, { type, keys, isLocked }]) => [type, keys.map((item) => new CKweShortcut(type, item, isLocked))]),
    );
    this.kwe_resetAllShortcutTypes();
  }

  nameOf(type: number): Name | undefined {
    return this.#names.get(type);
  }

  kwe_resetAllShortcutTypes(): void {
    const entries = Object.entries(this.c_oKweDefaultShortcuts);
    this.#shortcuts = new Map(entries.map(([type, shortcuts]) => [Number(type), shortcuts]));
    this.#index();
  }

  /** Takes the person's shortcuts. An action among them has those alone. */
  kwe_applyKweShortcuts(shortcuts: readonly CKweShortcut[]): void {
    const own = new Map<number, CKweShortcut[]>();
    for (const shortcut of shortcuts) {
      // A newer version's settings can name actions that this one lacks.
      if (!this.#names.has(shortcut.type)) continue;
      const index = shortcut.kwe_GetShortcutIndex();
      const original = this.c_oKweDefaultShortcuts[shortcut.type]?.find(
        (item) => item.kwe_GetShortcutIndex() === index,
      );
      shortcut.locked = original?.locked ?? false;
      own.set(shortcut.type, [...(own.get(shortcut.type) ?? []), shortcut]);
    }
    this.#shortcuts = new Map([...this.#shortcuts, ...own]);
    this.#index();
  }

  #index(): void {
    this.#actions = new Map();
    for (const [type, shortcuts] of this.#shortcuts) {
      for (const shortcut of shortcuts) {
        if (!shortcut.hidden) this.#actions.set(shortcut.kwe_GetShortcutIndex(), this.#names.get(type)!);
      }
    }
  }

  getShortcuts(type: number): readonly CKweShortcut[] {
    return this.#shortcuts.get(type) ?? [];
  }

  /** The action whose keys these are. Some keyboards type letters with a key that counts as Control and Alt: those have none. */
  getAction(event: PressedKeys): Name | undefined {
    const { keyCode, metaKey, ctrlKey, altKey, shiftKey } = event;
    if (event.getModifierState?.('AltGraph') && !metaKey) return undefined;
    const keys = { keyCode, command: metaKey, ctrl: ctrlKey, alt: altKey, shift: shiftKey };
    return this.#actions.get(new CKweShortcut(0, keys).kwe_GetShortcutIndex());
  }
}
