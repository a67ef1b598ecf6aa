// The dropdown widget: a toggle (data-toggle="dropdown") and a list (role "menu") under one parent, which carries the class
// "open" while the list is open. The parent hears "dropdown:show" and "dropdown:hide", which a listener can prevent, then
// "dropdown:shown" and "dropdown:hidden".
import { holdsKeyboard, isVisible, listen, notify } from './dom.ts';
import { NotificationCenter } from './NotificationCenter.ts';

const toggleSelector = '[data-toggle="dropdown"]';
const openToggle = `.open > ${toggleSelector}`;

export interface DropdownHandlers {
  /** Answers the keys of toggles and lists. */
  onKeyDown(event: KeyboardEvent, element: HTMLElement): void;
  /** Closes the open dropdowns. */
  clearMenus(isFromInputControl?: boolean): void;
}

const isDisabled = (element: HTMLElement): boolean =>
  element.classList.contains('disabled') || element.matches(':disabled');

export const dropdownParent = (element: HTMLElement): HTMLElement => element.parentElement ?? element;

/** Closes one dropdown; false when a listener prevents it. */
export function closeDropdown(parent: HTMLElement, isFromInputControl = false): boolean {
  if (!parent.classList.contains('open')) return true;
  if (!notify(parent, 'dropdown:hide', { isFromInputControl })) return false;
  parent.classList.remove('open');
  parent.querySelector(toggleSelector)?.setAttribute('aria-expanded', 'false');
  notify(parent, 'dropdown:hidden', { isFromInputControl });
  return true;
}

export function openDropdown(toggle: HTMLElement): void {
  const parent = dropdownParent(toggle);
  if (isDisabled(toggle) || parent.classList.contains('open')) return;
  if (!notify(parent, 'dropdown:show', { toggle })) return;
  if (!holdsKeyboard()) toggle.focus({ preventScroll: true });
  toggle.setAttribute('aria-expanded', 'true');
  parent.classList.add('open');
  notify(parent, 'dropdown:shown', { toggle });
}

/** The links of a dropdown's own list that can be chosen now; lists inside it have theirs. */
export const dropdownLinks = (parent: HTMLElement): HTMLElement[] =>
  [...parent.querySelectorAll<HTMLElement>(':scope > [role="menu"] > li:not(.divider, .disabled) > a')].filter(
    isVisible,
  );

/** The widget's own keys in an open list: Up, Down, Home and End move the focus, Space chooses, Esc closes. */
export function moveInDropdown(event: KeyboardEvent, element: HTMLElement): void {
  const parent = dropdownParent(element);
  if (isDisabled(element) || !parent.matches('.open, .over')) return;
  if (event.key === 'Escape') {
    closeDropdown(parent);
    // Whoever heard of it may have given the focus away.
    const owner = parent.querySelector<HTMLElement>(':scope > input') ?? parent.querySelector(toggleSelector);
    if (parent.contains(document.activeElement)) (owner as HTMLElement | null)?.focus({ preventScroll: true });
    return;
  }
  const links = dropdownLinks(parent);
  const last = links.length - 1;
  const now = links.indexOf(document.activeElement as HTMLElement);
  const isCyclic = !element.classList.contains('no-cyclic');
  const targets: Record<string, number> = {
    ArrowUp: now > 0 ? now - 1 : isCyclic || now < 0 ? last : 0,
    ArrowDown: now < last ? now + 1 : isCyclic ? 0 : last,
    Home: 0,
    End: last,
  };
  if (event.key === ' ') links[now]?.click();
  else if (Object.hasOwn(targets, event.key)) links[targets[event.key]!]?.focus();
}

/**
 * Whoever closes a list with the pointer goes on in the document, unless something else has taken the keys. In a dialog,
 * the list's owner has them.
 */
function giveKeysBack(toggle: HTMLElement | null): void {
  if (!toggle || toggle.closest('.kwe-window')) return;
  const { activeElement } = document;
  // What had the focus in the list is out of sight now.
  const isLeft = activeElement === document.body || activeElement === toggle || !isVisible(activeElement!);
  if (isLeft && !toggle.matches(openToggle)) NotificationCenter.trigger('edit:complete');
}

/** Brings the page's dropdowns to life, with the given answers to keys and to presses outside them. */
export function installDropdowns({ onKeyDown, clearMenus }: DropdownHandlers): void {
  listen(document, 'click', toggleSelector, (event: MouseEvent, toggle) => {
    if (isDisabled(toggle)) return false;
    const wasOpen = dropdownParent(toggle).classList.contains('open');
    // The press must not reach the page, whose own answer would close the list at once.
    event.stopImmediatePropagation();
    clearMenus();
    if (!wasOpen) openDropdown(toggle);
    else if (event.detail > 0) giveKeysBack(toggle);
    return false;
  });
  listen(document, 'mousedown', '[role="menu"]', (event: MouseEvent) => {
    if (holdsKeyboard() && !(event.target as Element).closest('input, textarea')) event.preventDefault();
  });
  document.addEventListener('click', ({ target, detail }) => {
    const open = detail > 0 ? document.querySelector<HTMLElement>(openToggle) : null;
    clearMenus(target instanceof Element && target.matches('input, textarea'));
    giveKeysBack(open);
  });
  // A button that can't be used hears of no click, and so does the page. It stands outside the list all the same.
  document.addEventListener('pointerup', ({ target }) => {
    if (target instanceof Element && target.closest(':disabled') && !target.closest('[role="menu"]')) clearMenus();
  });
  // A list that has left the focus with the text hears no keys; a tablet may have them all the same.
  const onEscape = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || !holdsKeyboard() || !document.querySelector(openToggle)) return;
    event.preventDefault();
    event.stopPropagation();
    clearMenus();
  };
  document.addEventListener('keydown', onEscape, { capture: true });
  listen(document, 'keydown', `${toggleSelector}, [role="menu"]`, (event: KeyboardEvent, element) =>
    onKeyDown(event, element),
  );
}
