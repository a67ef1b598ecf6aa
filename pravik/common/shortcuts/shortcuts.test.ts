/*
 * Checks the finished tables of the three editors for clashes, and then how pressed keys are
 * matched across browsers, keyboards and Macs.
 */
import { expect, test } from 'vitest';
import { KweBrowser } from '../base/browser.ts';
import { CKweShortcut } from './CKweShortcut.ts';
import { documentShortcuts } from './documentShortcuts.ts';
import { keysOf } from './keysOf.ts';
import { ShortcutTable } from './ShortcutTable.ts';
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
    // With a number used twice, one of the two names could not come back.
    expect(table.nameOf(type)).toBe(name);
    for (const shortcut of table.getShortcuts(type)) {
      const [ctrlKey, metaKey] = [shortcut.kwe_IsCtrl(), shortcut.kwe_IsCommand()];
      const keys = { keyCode: shortcut.kwe_GetKeyCode(), ctrlKey, metaKey };
      // A lookup gives one name, so of two actions with equal keys at least one fails here.
      expect(table.getAction({ ...keys, altKey: shortcut.kwe_IsAlt(), shiftKey: shortcut.kwe_IsShift() })).toBe(name);
    }
  }
});

test('keys are the same in every browser, whichever the shortcut was chosen in', () => {
  // Browsers report the semicolon as 186 or 59, and the minus as 189 or 173.
  const table = new ShortcutTable({ date: { type: 1, keys: [{ keyCode: 186, ctrl: true }] } });
  const actions = (...codes: number[]) => codes.map((keyCode) => table.getAction({ keyCode, ctrlKey: true }));
  expect(actions(186, 59)).toEqual(['date', 'date']);
  table.kwe_applyKweShortcuts([new CKweShortcut(1, { keyCode: 173, ctrl: true })]);
  // The new keys replace the old ones: 186 finds nothing any more.
  expect(actions(173, 189, 186)).toEqual(['date', 'date', undefined]);
});

test('signs that are typed with the help of Alt are no commands', () => {
  // A Hungarian "@", where it counts as Control and Alt.
  const keys = { keyCode: 86, ctrlKey: true, altKey: true };
  expect(documentShortcuts.getAction(keys)).toBe('PasteFormat');
  // Codes and modifiers are the same as before; AltGraph alone makes the difference.
  expect(documentShortcuts.getAction({ ...keys, getModifierState: (key) => key === 'AltGraph' })).toBeUndefined();
  const { isMacOs } = KweBrowser;
  // keysOf reads this flag at each call. It is put back before the expectation, so a failure
  // cannot leave it set.
  KweBrowser.isMacOs = true;
  const onMac = keysOf('Alt+=', 'Ctrl+Alt+1');
  KweBrowser.isMacOs = isMacOs;
  expect(onMac).toMatchObject([
    { ctrl: true, alt: false },
    { command: true, ctrl: false, alt: true },
  ]);
});
