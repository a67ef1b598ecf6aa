import { g_inputContext } from '#pravik/common/base/globals.ts';
import { codePointsOf } from '#pravik/common/view/input/textChange.ts';

// People see the first pages of a document before it can be worked with. What they type and where they press is kept, and done
// once it can be.

/** Texts, and the keys and presses that came behind them. */
const steps: (string | KeyboardEvent | PointerEvent)[] = [];

function keepStep(event: KeyboardEvent | PointerEvent): void {
  const text = g_inputContext?.takeHeld();
  if (text) steps.push(text);
  // Of several presses in a row, the last one tells where people go on, unless it selects from where the one before was.
  else if (event instanceof PointerEvent && !event.shiftKey && steps.at(-1) instanceof PointerEvent) steps.pop();
  steps.push(event);
}

function keepKey(event: KeyboardEvent): void {
  event.stopImmediatePropagation();
  if (g_inputContext?.takesHeld(event)) return;
  event.preventDefault();
  keepStep(event);
}

/** Lets people see what is under the mask. `hasKeys` tells whether what they type is meant for the document. */
export function lookThroughMask(hasKeys: boolean): void {
  const mask = document.getElementById('loading-mask');
  if (!mask) return;
  mask.classList.add('clear');
  g_inputContext?.hold();
  const field = g_inputContext?.getFocusElement();
  field?.addEventListener('keydown', keepKey, true);
  const takeKeys = (): void => field?.focus({ preventScroll: true });
  if (hasKeys) takeKeys();
  mask.addEventListener('pointerdown', (event) => {
    if (event.pointerType === 'mouse' && event.button === 0) keepStep(event);
  });
  // A finger may have scrolled.
  mask.addEventListener('click', (event) => {
    if (event instanceof PointerEvent && event.pointerType === 'touch') keepStep(event);
  });
  // A press on the mask would take the focus from the text input.
  mask.addEventListener('mousedown', (event) => {
    event.preventDefault();
    if (hasKeys) takeKeys();
  });
}

/** Without it, what people type next would go to where the cursor was before. */
function repeatPress({ pointerId, pointerType, clientX, clientY, shiftKey, ctrlKey, metaKey }: PointerEvent): void {
  const place = { clientX, clientY, shiftKey, ctrlKey, metaKey, bubbles: true, cancelable: true, composed: true };
  const target = document.elementFromPoint(clientX, clientY);
  for (const type of ['down', 'up']) {
    target?.dispatchEvent(new PointerEvent(`pointer${type}`, { ...place, pointerId, pointerType, isPrimary: true }));
    target?.dispatchEvent(new MouseEvent(`mouse${type}`, place));
  }
  target?.dispatchEvent(new MouseEvent('click', place));
}

function doSteps(): void {
  g_inputContext?.getFocusElement()?.removeEventListener('keydown', keepKey, true);
  try {
    for (const step of steps.splice(0)) {
      if (typeof step === 'string') g_inputContext?.addTextCodes(codePointsOf(step));
      else if (step instanceof PointerEvent) repeatPress(step);
      else step.target?.dispatchEvent(new KeyboardEvent(step.type, step));
    }
  } finally {
    // Else nobody could ever type here.
    g_inputContext?.endHold();
  }
}

/** Takes the mask away once there is something to see under it: at once, for a viewer page may uncover the editor now. */
export function removeMask(): void {
  document.getElementById('loading-mask')?.remove();
  if (steps.length || g_inputContext?.isHeld) setTimeout(doSteps);
}
