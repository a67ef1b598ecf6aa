import { expect, test } from 'vitest';
import { documentShortcuts } from './documentShortcuts.ts';
import type { ShortcutTable } from './ShortcutTable.ts';
import { sheetShortcuts } from './sheetShortcuts.ts';
import { slideShortcuts } from './slideShortcuts.ts';

// An action whose keys another one has could be found in the settings, and never be reached.
test.each<[string, ShortcutTable]>([
  ['texts', documentShortcuts],
  ['slides', slideShortcuts],
  ['sheets', sheetShortcuts],
])('no two actions of %s have the same keys or the same number', (_name, table) => {
  const actions = Object.entries(table.actions);
  for (const [name, { type }] of actions) {
    expect(table.nameOf(type)).toBe(name);
    for (const shortcut of table.getShortcuts(type)) {
      const [ctrlKey, metaKey] = [shortcut.kwe_IsCtrl(), shortcut.kwe_IsCommand()];
      const keys = { keyCode: shortcut.kwe_GetKeyCode(), ctrlKey, metaKey };
      expect(table.getAction({ ...keys, altKey: shortcut.kwe_IsAlt(), shiftKey: shortcut.kwe_IsShift() })).toBe(name);
    }
  }
});
