const defaultKeyboardClass = /(^|\s)(dropdown-toggle|dropdown-submenu|canfocused)(\s|$)|(^|\s)dropdown-menu/;

/** The element and its ancestors, up to a depth. */
function* ancestors(element: Element | null | undefined, depth: number): Generator<Element> {
  for (let level = 0; element && level <= depth; level++, element = element.parentElement) yield element;
}

/** "true" for an element of the interface that keeps the keyboard input of the platform. */
export function _getDefaultKeyboardInput(element: Element | null, depth: number): 'true' | null {
  for (const { className } of ancestors(element, depth)) {
    if (typeof className === 'string' && defaultKeyboardClass.test(className)) return 'true';
  }
  return null;
}

/** The element, at most `depth` levels up, that asks for key presses though the editor holds the focus. */
export function _getElementKeyboardDown(element: Element | null, depth: number): Element | null {
  for (const candidate of ancestors(element, depth)) if (candidate.hasAttribute('data-keydown')) return candidate;
  return null;
}

const textInputs = /^(text|search|url|tel|email|password|number|date|time|datetime-local|month|week|)$/;

/** A field with this attribute waits for the first letter of a document's text: until then, keys are the document's. */
export const waitingField = 'data-waiting';

/** Whether an element takes typed text itself. */
export function isTextField(element: Element | null): boolean {
  if (element?.hasAttribute(waitingField)) return false;
  if (element instanceof HTMLInputElement) return textInputs.test(element.type);
  if (element instanceof HTMLTextAreaElement || element instanceof HTMLSelectElement) return true;
  return element instanceof HTMLElement && element.isContentEditable;
}

/** Whether a key was pressed on a keyboard beside the screen: those on the screen do not tell which key it was. */
export const isRealKey = ({ code }: KeyboardEvent): boolean => code !== '' && code !== 'Unidentified';

/** The key code of an event that belongs to an input method, or to a keyboard on the screen. */
export const inputMethodKey = 229;

/**
 * Whether a key is for the input method alone. Some browsers say so of the first letter of a composition, and of the key that
 * ends it, by the key code only; keyboards on the screen, which do not tell their keys, have that, too.
 */
export const isOfInputMethod = ({ isComposing, keyCode, key }: KeyboardEvent): boolean =>
  isComposing || (keyCode === inputMethodKey && key !== 'Unidentified');

/** A text without the space that keyboards on the screen put behind a word that they propose. */
export const withoutOfferedSpace = (text: string): string =>
  matchMedia('(pointer: coarse)').matches ? text.replace(/([\p{L}\p{M}\p{N}]) $/u, '$1') : text;
