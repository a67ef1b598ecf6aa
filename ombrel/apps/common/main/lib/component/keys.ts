/** The codes that keyboard events report. Browsers of the Gecko engine have their own for "=" and "-". */
export const Keys = {
  BACKSPACE: 8,
  TAB: 9,
  RETURN: 13,
  SHIFT: 16,
  CTRL: 17,
  ALT: 18,
  ESC: 27,
  SPACE: 32,
  PAGEUP: 33,
  PAGEDOWN: 34,
  END: 35,
  HOME: 36,
  LEFT: 37,
  UP: 38,
  RIGHT: 39,
  DOWN: 40,
  INSERT: 45,
  DELETE: 46,
  ZERO: 48,
  EQUALITY_FF: 61,
  META: 91,
  NUM_ZERO: 96,
  NUM_PLUS: 107,
  NUM_MINUS: 109,
  F1: 112,
  F2: 113,
  F3: 114,
  F4: 115,
  F5: 116,
  F6: 117,
  F7: 118,
  F8: 119,
  F9: 120,
  F10: 121,
  F11: 122,
  F12: 123,
  MINUS_FF: 173,
  EQUALITY: 187,
  MINUS: 189,
} as const;

/** Ends a key or a press here: nothing else answers it. */
export function consume(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Many keyboards have letters beyond the twenty-six. */
export const isLetterKey = ({ keyCode, key }: { keyCode: number; key: string }): boolean =>
  (keyCode >= 65 && keyCode <= 90 && Boolean(key)) || /^\p{L}$/u.test(key);
