// How keys reach the lists that drop down from buttons and fields. Around the widget's own answer to a key, the dropdown's
// parent hears "dropdown:keydown" before and "dropdown:afterkeydown" after it; whoever prevents one of them has answered.
import { closeDropdown, dropdownLinks, dropdownParent, installDropdowns, moveInDropdown } from '../core/dropdown.ts';
import { Tooltip } from '../core/Tooltip.ts';
import { getPosition } from '../util/geometry.ts';
import { consume, Keys } from './keys.ts';

/** A key in a dropdown, as its parent hears of it. */
export class DropdownKeyEvent extends Event {
  readonly keyCode: number;
  readonly key: string;

  constructor(
    type: 'dropdown:keydown' | 'dropdown:afterkeydown',
    /** The page's own event. */
    readonly source: KeyboardEvent,
    /** The toggle or the list that has the key. */
    readonly element: HTMLElement,
  ) {
    super(type, { cancelable: true });
    this.keyCode = source.keyCode;
    this.key = source.key;
  }

  /** What had the focus. */
  get origin(): HTMLElement {
    return this.source.target as HTMLElement;
  }
}

const visualKeys: readonly number[] = [Keys.UP, Keys.DOWN, Keys.ESC, Keys.RETURN, Keys.TAB, Keys.LEFT, Keys.RIGHT];
const buttonKeys: readonly number[] = [Keys.RETURN, Keys.TAB, Keys.SPACE];

/** Scrolls a list so that an item is seen whole. */
export function checkFocusedItem(list: HTMLElement, item: HTMLElement): void {
  const { paddingTop, paddingBottom } = getComputedStyle(list);
  const padding = (Number.parseFloat(paddingTop) + Number.parseFloat(paddingBottom)) / 2;
  const top = getPosition(item).top - list.scrollTop;
  const bottom = top + item.offsetHeight;
  if (top < 0) list.scrollTop += top - padding;
  else if (bottom > list.clientHeight) list.scrollTop += bottom - list.clientHeight + padding;
}

/** Moves a mark through a list that must leave the focus where it is: suggestions under a text being typed. */
export function patchDropDownKeyDownAdditional(event: KeyboardEvent, element: HTMLElement): void {
  const { keyCode } = event;
  const isSideways = keyCode === Keys.LEFT || keyCode === Keys.RIGHT;
  if (!isSideways && keyCode !== Keys.UP && keyCode !== Keys.DOWN && keyCode !== Keys.ESC) return;
  if (!isSideways) consume(event);
  const parent = dropdownParent(element);
  if (element.matches('.disabled, :disabled') || !parent.matches('.open, .over')) return;
  if (isSideways || keyCode === Keys.ESC) {
    element.click();
    return;
  }
  const links = dropdownLinks(parent);
  if (links.length === 0) return;
  const last = links.length - 1;
  const now = links.findIndex((link) => link.classList.contains('focus'));
  const isCyclic = !element.classList.contains('no-cyclic');
  const up = now > 0 ? now - 1 : isCyclic ? last : 0;
  const down = now < last ? now + 1 : isCyclic ? 0 : last;
  const next = keyCode === Keys.UP ? up : down;
  links[now]?.classList.remove('focus');
  links[next]!.classList.add('focus');
  checkFocusedItem(links[next]!.closest<HTMLElement>('[role="menu"]')!, links[next]!.parentElement!);
  if (next === now) return;
  Tooltip.of(links[now]?.parentElement ?? parent)?.hide();
  Tooltip.of(links[next]!.parentElement!)?.show();
}

/** Answers each key that is pressed in a dropdown's toggle or list. */
export function onDropDownKeyDown(event: KeyboardEvent, element: HTMLElement): void {
  const parent = dropdownParent(element);
  if (!parent.dispatchEvent(new DropdownKeyEvent('dropdown:keydown', event, element))) {
    consume(event);
    return;
  }
  const { keyCode } = event;
  const isPlain = !event.ctrlKey && !event.altKey;
  const isClosing = keyCode === Keys.ESC && parent.classList.contains('open');
  if (parent.classList.contains('no-stop-propagate')) {
    if (isPlain && visualKeys.includes(keyCode)) {
      patchDropDownKeyDownAdditional(event, element);
      if (keyCode !== Keys.LEFT && keyCode !== Keys.RIGHT) consume(event);
    }
  } else if (
    !element.classList.contains('move-focus') ||
    !isPlain ||
    isClosing ||
    !(buttonKeys.includes(keyCode) || keyCode === Keys.ESC)
  ) {
    moveInDropdown(event, element);
    consume(event);
  }
  if (!parent.dispatchEvent(new DropdownKeyEvent('dropdown:afterkeydown', event, element))) consume(event);
}

/** Closes every open dropdown, except those that asked to be spared once. */
export function clearMenus(isFromInputControl = false): void {
  for (const toggle of document.querySelectorAll<HTMLElement>('.dropdown-toggle')) {
    const parent = dropdownParent(toggle);
    if (!parent.classList.contains('open')) continue;
    if (parent.dataset['value'] === 'prevent-canvas-click') parent.dataset['value'] = '';
    else closeDropdown(parent, isFromInputControl);
  }
}

const isTextField = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && target.matches('input, textarea, [contenteditable="true"]');

let isReady = false;

/** Brings the page's dropdowns to life, once. */
export function prepareDropdowns(): void {
  if (isReady) return;
  isReady = true;
  installDropdowns({
    clearMenus,
    onKeyDown(event, element) {
      // A field inside a list keeps its keys; only Esc still closes the list.
      if (!isTextField(event.target) || event.keyCode === Keys.ESC) onDropDownKeyDown(event, element);
    },
  });
}
