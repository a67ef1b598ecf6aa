import { CKweShortcut, type ShortcutJson } from '#pravik/common/shortcuts/CKweShortcut.ts';
import type { ShortcutTable } from '#pravik/common/shortcuts/ShortcutTable.ts';
import type { EditorName } from '../core/Application.ts';
import { localStorage, type SettingsStore } from '../core/localStorage.ts';

/** Where each editor keeps the person's shortcuts. */
export const storageKeys: Record<EditorName, string> = {
  DE: 'de-shortcuts',
  PDFE: 'pdfe-shortcuts',
  PE: 'pe-shortcuts',
  SSE: 'sse-shortcuts',
  VE: 've-shortcuts',
};

export function fromJson(json: ShortcutJson): CKweShortcut {
  const shortcut = new CKweShortcut();
  shortcut.kwe_FromJson(json);
  return shortcut;
}

/** The person's own shortcuts, as the settings keep them: lists by the number of the action. */
export class StoredShortcuts {
  constructor(
    private readonly table: ShortcutTable,
    private readonly key: string,
    private readonly store: SettingsStore = localStorage,
  ) {}

  read(text = this.store.getItem(this.key)): Record<number, CKweShortcut[]> {
    try {
      const stored: Record<string, ShortcutJson[]> = JSON.parse(text || '{}');
      return Object.fromEntries(Object.entries(stored).map(([type, records]) => [Number(type), records.map(fromJson)]));
    } catch {
      // Settings that can't be read hold no changes: the editor keeps its own shortcuts.
      return {};
    }
  }

  /** Brings the editor's shortcuts in line. */
  apply(text?: string): void {
    this.table.kwe_resetAllShortcutTypes();
    const shortcuts = Object.values(this.read(text)).flat();
    if (shortcuts.length > 0) this.table.kwe_applyKweShortcuts(shortcuts);
  }

  /** Does so now, and whenever another window changes them. */
  follow(onChange: () => void): void {
    window.addEventListener('storage', ({ key, newValue }) => {
      if (key !== this.key) return;
      this.apply(newValue ?? '');
      onChange();
    });
    this.apply();
  }
}
