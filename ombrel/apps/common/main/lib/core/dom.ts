/** Events that don't rise through the page, and the ones that tell the same and do. */
const risingEvents: Record<string, string> = {
  focus: 'focusin',
  blur: 'focusout',
  mouseenter: 'mouseover',
  mouseleave: 'mouseout',
};

export type DomHandler<E extends Event = Event> = (event: E, target: HTMLElement) => unknown;

/**
 * Listens on an element: to its own events, or, with a selector, to those of the matching elements inside it, now and
 * later. The handler gets the matching element too; when it returns false, the event ends there. The answer stops it.
 */
export function listen<K extends keyof HTMLElementEventMap>(
  root: HTMLElement | Document,
  type: K,
  selector: string | undefined,
  handler: DomHandler<HTMLElementEventMap[K]>,
): () => void;
export function listen(
  root: HTMLElement | Document,
  type: string,
  selector: string | undefined,
  handler: DomHandler<never>,
): () => void;
export function listen(
  root: HTMLElement | Document,
  type: string,
  selector: string | undefined,
  handler: DomHandler<never>,
): () => void {
  const name = selector ? (risingEvents[type] ?? type) : type;
  const crossesEdge = type === 'mouseenter' || type === 'mouseleave';
  const call = (event: Event): void => {
    let target = root as HTMLElement;
    if (selector) {
      const found = event.target instanceof Element ? event.target.closest<HTMLElement>(selector) : null;
      if (!found || !root.contains(found) || found === root) return;
      const other = (event as MouseEvent).relatedTarget;
      if (crossesEdge && other instanceof Node && found.contains(other)) return;
      target = found;
    }
    if ((handler as DomHandler)(event, target) !== false) return;
    event.preventDefault();
    event.stopPropagation();
  };
  root.addEventListener(name, call);
  return () => root.removeEventListener(name, call);
}

/** Tells the elements that listen: a notice of the system's own, heard like any event. False when a listener prevents it. */
export const notify = (target: EventTarget, name: string, detail?: unknown, bubbles = true): boolean =>
  target.dispatchEvent(new CustomEvent(name, { detail, bubbles, cancelable: true }));

/**
 * Whether a phone's keyboard may be up for the text that has the focus: it would go with the focus, so that menus and
 * buttons take none.
 */
export function holdsKeyboard(): boolean {
  const isText = document.activeElement?.matches('textarea, [contenteditable="true"]') === true;
  return isText && matchMedia('(pointer: coarse)').matches;
}

/** Whether nothing else has the focus now that a list of this owner has closed. */
export const isFocusLeft = (owner: HTMLElement): boolean =>
  document.activeElement === document.body || owner.contains(document.activeElement);

/** In a dialog, Tab goes on from the control whose list has closed. A phone's keyboard is not to come up for that. */
export const takesFocusBack = (owner: HTMLElement, hasText: boolean): boolean =>
  owner.closest('.kwe-window') !== null && !(hasText && matchMedia('(pointer: coarse)').matches);

/** The first press on a field takes all its text, so that typing replaces it. The next one goes among the letters. */
export function selectOnFirstPress(input: HTMLInputElement): void {
  let isFirst = false;
  input.addEventListener('pointerdown', () => {
    isFirst = document.activeElement !== input;
  });
  input.addEventListener('click', () => {
    if (isFirst && input.selectionStart === input.selectionEnd) input.select();
    isFirst = false;
  });
}

/** Whether an element takes up space in the page. */
export const isVisible = (element: Element): boolean => element.getClientRects().length > 0;

/** The element that a selector, or the element itself, names. */
export const resolveElement = (target: string | HTMLElement | null | undefined): HTMLElement | null =>
  typeof target === 'string' ? document.querySelector<HTMLElement>(target) : (target ?? null);
