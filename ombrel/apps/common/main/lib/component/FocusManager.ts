import { isVisible } from '../core/dom.ts';
import { consume, Keys } from './keys.ts';

/** A control, or an element, that the Tab key stops at. */
export type FocusStop = HTMLElement | { readonly cmpEl?: HTMLElement; readonly el?: HTMLElement };

const stopSelector =
  'input:enabled:not([tabindex="-1"]), textarea:enabled, select:enabled, button:enabled:not([tabindex="-1"]), .canfocused, [tabindex="0"], a[href]';

const textFieldSelector =
  'input:not([readonly], [type="checkbox"], [type="radio"], [type="file"], [type="range"]), textarea:not([readonly])';

/** An element that can't take the focus would hold up the keys on their way. */
const canTakeFocus = (element: HTMLElement): boolean =>
  element.matches(stopSelector) && !element.matches('.disabled, :disabled') && isVisible(element);

const orders = new WeakMap<object, FocusStop[]>();

/** The element of a stop that takes the focus, when it can now, and a button at its end. */
function targetsOf(stop: FocusStop): HTMLElement[] {
  const root = stop instanceof HTMLElement ? stop : (stop.cmpEl ?? stop.el);
  if (!root) return [];
  const [first, ...others] = [root, ...root.querySelectorAll<HTMLElement>(stopSelector)].filter(canTakeFocus);
  return first ? [first, ...others.filter((one) => one.matches('.input-btn button'))] : [];
}

/** What stands in a field is chosen, so that a new text takes its place. */
export function enterControl(stop: HTMLElement): void {
  stop.focus({ preventScroll: true });
  if (stop instanceof HTMLInputElement && !stop.readOnly) stop.select();
}

/** The order in which Tab goes through the controls of a window, and stays inside it. */
export const FocusManager = {
  init(owner: object, controls: readonly FocusStop[]): void {
    orders.set(owner, [...controls]);
  },

  /** Adds controls at a position; a negative one counts from the end. The answer is the index used. */
  insert(owner: object, controls: FocusStop | readonly FocusStop[], position = -1): number | undefined {
    const order = orders.get(owner);
    if (!order) return undefined;
    const index = position < 0 ? Math.max(order.length + position, 0) : Math.min(position, order.length);
    order.splice(index, 0, ...[controls].flat());
    return index;
  },

  /** Without an order of its own, a window begins where people can type, or else with its first control. */
  focusFirst(owner: object, root: HTMLElement): boolean {
    const order = orders.get(owner) ?? [];
    const find = (selector: string): HTMLElement | undefined =>
      [...root.querySelectorAll<HTMLElement>(selector)].find(canTakeFocus);
    const first = order.length > 0 ? order.flatMap(targetsOf)[0] : (find(textFieldSelector) ?? find(stopSelector));
    if (first) enterControl(first);
    return Boolean(first);
  },

  /** Whether all that a window asks for is one text. */
  isOneText(root: HTMLElement): boolean {
    const fields = [...root.querySelectorAll<HTMLElement>('input, textarea, select')].filter(canTakeFocus);
    return fields.length === 1 && fields[0]!.matches(textFieldSelector);
  },

  onKeyDown(owner: object, root: HTMLElement, event: KeyboardEvent): void {
    if (event.keyCode !== Keys.TAB || event.ctrlKey || event.altKey) return;
    const listed = (orders.get(owner) ?? []).flatMap(targetsOf);
    const stops =
      listed.length > 0 ? listed : [...root.querySelectorAll<HTMLElement>(stopSelector)].filter(canTakeFocus);
    if (stops.length === 0) return;
    const { activeElement } = document;
    const now = stops.findIndex((stop) => stop === activeElement || stop.contains(activeElement));
    const next = event.shiftKey ? (now <= 0 ? stops.length - 1 : now - 1) : (now + 1) % stops.length;
    consume(event);
    enterControl(stops[next]!);
    stops[next]!.scrollIntoView({ block: 'nearest' });
  },
};
