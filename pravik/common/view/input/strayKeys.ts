import { isRealKey } from './keyboardElements.ts';

const modifiers: readonly string[] = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'];

/**
 * Fingers leave the document without the focus, or a keyboard would come up on the screen. Who has one beside it writes on all
 * the same: a key that nobody has the focus for is the document's, and `focus` gives it that.
 */
export function takeStrayKey(event: KeyboardEvent, focus: () => void): void {
  if (event.target !== document.body || modifiers.includes(event.key) || !isRealKey(event)) return;
  if (document.querySelector('[aria-modal="true"]:not([hidden])')) return;
  focus();
  const { activeElement } = document;
  if (!activeElement || activeElement === document.body) return;
  event.stopImmediatePropagation();
  if (!activeElement.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
}
