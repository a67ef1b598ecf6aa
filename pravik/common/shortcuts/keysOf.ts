import { KweBrowser } from '../base/browser.ts';
import type { ShortcutKeys } from './CKweShortcut.ts';

const codes = {
  Tab: 9,
  Enter: 13,
  Escape: 27,
  Space: 32,
  PageUp: 33,
  PageDown: 34,
  ArrowLeft: 37,
  ArrowRight: 39,
  Insert: 45,
  Delete: 46,
  NumPlus: 107,
  NumMinus: 109,
  F1: 112,
  F2: 113,
  F3: 114,
  F5: 116,
  F9: 120,
  ';': 186,
  '=': 187,
  ',': 188,
  '-': 189,
  '.': 190,
  '[': 219,
  ']': 221,
};

/**
 * Keys from their names: "Ctrl+Shift+L". On a Mac the command key does what Ctrl does elsewhere. Alt alone types signs there,
 * and selects words with the arrows: Control takes its place.
 */
export function keysOf(...combinations: string[]): ShortcutKeys[] {
  return combinations.map((combination) => {
    const names = combination.split('+');
    const last = names.pop()!;
    const isMain = names.includes('Ctrl');
    const isAlt = names.includes('Alt');
    const isMacControl = KweBrowser.isMacOs && isAlt && !isMain;
    return {
      keyCode: codes[last as keyof typeof codes] ?? last.charCodeAt(0),
      command: isMain && KweBrowser.isMacOs,
      ctrl: isMacControl || (isMain && !KweBrowser.isMacOs),
      alt: isAlt && !isMacControl,
      shift: names.includes('Shift'),
    };
  });
}
