import { KweBrowser } from '#pravik/common/base/browser.ts';
import type { CKweShortcut } from '#pravik/common/shortcuts/CKweShortcut.ts';

/** What a list of shortcuts shows. */
export interface ShortcutItem {
  /** The names of the keys, modifiers first. */
  keys: string[];
  isCustom: boolean;
  kweShortcut: CKweShortcut;
}

export const modifierCodes = { shift: 16, ctrl: 17, alt: 18, command: 91 } as const;

const names: Readonly<Record<number, string>> = {
  8: 'Backspace',
  9: 'Tab',
  12: 'Clear',
  13: 'Enter',
  16: 'Shift',
  17: 'Ctrl',
  18: 'Alt',
  19: 'Pause',
  20: 'CapsLock',
  27: 'Escape',
  32: 'Space',
  33: 'PageUp',
  34: 'PageDown',
  35: 'End',
  36: 'Home',
  37: 'ArrowLeft',
  38: 'ArrowUp',
  39: 'ArrowRight',
  40: 'ArrowDown',
  44: 'PrintScreen',
  45: 'Insert',
  46: 'Delete',
  61: 'ff=',
  91: 'Meta',
  93: 'ContextMenu',
  106: 'Num *',
  107: 'Num +',
  108: 'Num Enter',
  109: 'Num -',
  110: 'Num .',
  111: 'Num /',
  144: 'NumLock',
  145: 'ScrollLock',
  173: 'ff-',
  186: ';',
  187: '=',
  188: ',',
  189: '-',
  190: '.',
  191: '/',
  192: '`',
  219: '[',
  220: '\\',
  221: ']',
  222: "'",
};
const macNames: Readonly<Record<number, string>> = { 16: '⇧', 17: '^', 18: '⌥', 91: '⌘' };

export function keyCodeToKeyName(code: number, isMac = KweBrowser.isMacOs): string {
  if (code >= 96 && code <= 105) return `Num ${code - 96}`;
  if (code >= 112 && code <= 123) return `F${code - 111}`;
  return (isMac ? macNames[code] : undefined) ?? names[code] ?? String.fromCharCode(code);
}

/** The modifiers in the order in which they are named and weighed. */
const modifiersOf = (shortcut: CKweShortcut): [boolean, number][] => [
  [shortcut.kwe_IsCommand(), modifierCodes.command],
  [shortcut.kwe_IsCtrl(), modifierCodes.ctrl],
  [shortcut.kwe_IsAlt(), modifierCodes.alt],
  [shortcut.kwe_IsShift(), modifierCodes.shift],
];

export function shortcutKeys(shortcut: CKweShortcut, isMac = KweBrowser.isMacOs): string[] {
  const pressed = modifiersOf(shortcut).flatMap(([isPressed, code]) => (isPressed ? [code] : []));
  return [...pressed, shortcut.kwe_GetKeyCode()].map((code) => keyCodeToKeyName(code, isMac));
}

/** Plain keys weigh least; then command, Ctrl, Alt and Shift, each heavier with every further modifier. */
function weight(shortcut: CKweShortcut): number {
  const pressed = modifiersOf(shortcut).map(([isPressed]) => isPressed);
  const first = pressed.indexOf(true);
  return first < 0 ? -1 : first * 100 + pressed.filter(Boolean).length - 1;
}

/** The order in which an action's shortcuts are shown. The first is the one in hints. */
export function compareShortcuts({ kweShortcut: first }: ShortcutItem, { kweShortcut: second }: ShortcutItem): number {
  return (
    Number(second.kwe_IsLocked()) - Number(first.kwe_IsLocked()) ||
    weight(first) - weight(second) ||
    first.kwe_GetKeyCode() - second.kwe_GetKeyCode()
  );
}
