import { editorApi, editorWindow } from '../editor-frame.ts';
import { isWaiting } from './index.ts';

// Somebody may have all go on from another file. Who is typing just then means the document before: what he types until he
// looks up is kept for him. So is what he has written there and nobody has got yet: the list for that is over. What has waited for
// a time is on the device, with all else that he has done.

/** Milliseconds without a key after which he has. */
const pauseMs = 2000;
const writingKeys = ['Enter', 'Tab', 'Backspace'];

let keys: string[] = [];
/** When the last one was pressed; null where nobody was typing. */
let lastAt: number | null = null;
const isGoingOn = (): boolean => lastAt !== null && performance.now() - lastAt <= pauseMs;

function keep(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey } = event;
  if (!isGoingOn() || ctrlKey || metaKey || !([...key].length === 1 || writingKeys.includes(key))) return;
  lastAt = performance.now();
  keys.push(key);
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Another document takes the place of the open one, which `close` ends. */
export function keepTyping(close: () => void, isSameName: boolean): void {
  const isTyping = editorApi()?.isTyping?.() === true;
  const words = (isSameName && !isWaiting() && editorApi()?.kwe_getUnsentWords?.()) || '';
  close();
  keys = [...words];
  lastAt = isTyping ? performance.now() : null;
  if (!isTyping) return;
  // The frame that had the keys has gone.
  window.focus();
  window.addEventListener('keydown', keep, true);
}

/** The editor of the new document may have the focus before it can keep the keys itself. */
export function keepKeysOfEditor(): void {
  if (isGoingOn()) editorWindow()?.addEventListener('keydown', keep, true);
}

/** The keys that were pressed meanwhile; null where nobody was typing. */
export function takeTypedOn(): readonly string[] | null {
  const typed = keys.length || isGoingOn() ? keys : null;
  keys = [];
  lastAt = null;
  for (const page of [window, editorWindow()]) page?.removeEventListener('keydown', keep, true);
  return typed;
}
