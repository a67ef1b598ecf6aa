/** Shows the parts of the loading mask that resemble the editor on its way. */
export function showSkeleton(): void {
  const isPdf = new URLSearchParams(location.search).get('fileType') === 'pdf';
  document.body.classList.toggle('pdf-form', isPdf);
  for (const selector of ['.skheader', isPdf ? '#sktoolbar-pdf' : '#sktoolbar', '.skpage']) {
    document.querySelector(`#loading-mask ${selector}`)?.removeAttribute('hidden');
  }
}

let lastPress: PointerEvent | null = null;

/** Lets people see what is under the mask, and do nothing with it yet. What they press there is done once the mask is gone. */
export function lookThroughSkeleton(): void {
  const mask = document.getElementById('loading-mask');
  mask?.classList.add('clear');
  mask?.addEventListener('pointerdown', (event) => {
    // A finger that has left the screen can't press again.
    lastPress = event.pointerType === 'mouse' && event.button === 0 ? event : null;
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

/** Takes the mask away once there is something to see under it: at once, for a viewer page may uncover the editor now. */
export function hideSkeleton(): void {
  document.getElementById('loading-mask')?.remove();
  const press = lastPress;
  lastPress = null;
  if (press) setTimeout(() => repeatPress(press));
}
