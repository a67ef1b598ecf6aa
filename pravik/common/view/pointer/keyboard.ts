import { KweBrowser } from '../../base/browser.ts';
import { type ModifierKeys, type PointerElement, sourceElement } from './events.ts';

/** What is read of a key event. */
export interface KeyInput extends ModifierKeys {
  readonly keyCode?: number;
  readonly charCode?: number;
  readonly which?: number;
  readonly srcElement?: unknown;
  readonly target?: unknown;
  getModifierState?(key: string): boolean;
}

/** The last key event of the editor. */
export const global_keyboardEvent = {
  AltKey: false,
  /** The key that types the third sign of a key; the platform reports it as Control and Alt. */
  AltGr: false,
  /** Control or Command, but not the half of `AltGr`. */
  CtrlKey: false,
  MacCmdKey: false,
  ShiftKey: false,
  Sender: null as PointerElement | null,
  CharCode: 0,
  KeyCode: 0,
  Which: 0,
};

export const getAltGr = (event: KeyInput): boolean => Boolean(event.getModifierState?.('AltGraph'));

export function check_KeyboardEvent(event: KeyInput): void {
  const AltGr = getAltGr(event);
  Object.assign(global_keyboardEvent, {
    AltKey: Boolean(event.altKey),
    AltGr,
    CtrlKey: Boolean(event.metaKey || event.ctrlKey) && !AltGr,
    MacCmdKey: KweBrowser.isMacOs && Boolean(event.metaKey),
    ShiftKey: Boolean(event.shiftKey),
    Sender: sourceElement(event),
    CharCode: event.charCode ?? 0,
    KeyCode: event.keyCode ?? 0,
    Which: event.which ?? 0,
  });
}

/** Takes the modifier keys alone. */
export function check_KeyboardEvent2(event: ModifierKeys): void {
  const ctrl = Boolean(event.ctrlKey || event.metaKey);
  const AltGr = ctrl && Boolean(event.altKey);
  Object.assign(global_keyboardEvent, {
    AltKey: Boolean(event.altKey),
    AltGr,
    CtrlKey: ctrl && !AltGr,
    MacCmdKey: KweBrowser.isMacOs && Boolean(event.metaKey),
    ShiftKey: Boolean(event.shiftKey),
  });
}

/** Sends a key press to an element as if it had been typed there. Returns whether a handler took it. */
export function dispatchKeyDown(target: EventTarget, code: number, modifiers: ModifierKeys = {}): boolean {
  const event = new KeyboardEvent('keydown', { bubbles: true, cancelable: true });
  const { shiftKey = false, altKey = false, metaKey = false, ctrlKey = false } = modifiers;
  let isPrevented = false;
  // Not every browser takes the codes from the constructor, or notes that a made-up event was prevented.
  const values = { keyCode: code, which: code, shiftKey, altKey, metaKey, ctrlKey };
  for (const [name, value] of Object.entries(values)) Object.defineProperty(event, name, { get: () => value });
  const preventDefault = event.preventDefault.bind(event);
  Object.defineProperty(event, 'preventDefault', {
    value: () => {
      isPrevented = true;
      preventDefault();
    },
  });
  target.dispatchEvent(event);
  return isPrevented || event.defaultPrevented;
}

export const emulateKeyDown = (code: number, element: EventTarget): boolean => dispatchKeyDown(element, code);
