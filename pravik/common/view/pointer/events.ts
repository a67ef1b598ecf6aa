import { KweBrowser } from '../../base/browser.ts';

export const g_mouse_event_type_down = 0;
export const g_mouse_event_type_move = 1;
export const g_mouse_event_type_up = 2;
export const g_mouse_event_type_wheel = 3;

export const g_mouse_button_left = 0;
export const g_mouse_button_center = 1;
export const g_mouse_button_right = 2;

/** The modifier keys of an event. A touch point has none. */
export interface ModifierKeys {
  readonly altKey?: boolean;
  readonly ctrlKey?: boolean;
  readonly metaKey?: boolean;
  readonly shiftKey?: boolean;
}

type PointerHandler = ((event: never, isFromWindow?: boolean) => unknown) | null;

/** An element of the view that takes pointer events. */
export interface PointerElement {
  readonly id?: string;
  readonly onpointermove?: PointerHandler;
  readonly onmousemove?: PointerHandler;
  readonly onpointerup?: PointerHandler;
  readonly onmouseup?: PointerHandler;
}

/** What is read of a mouse or pointer event, or of one touch point. */
export interface PointerInput extends ModifierKeys {
  readonly pageX?: number;
  readonly pageY?: number;
  readonly clientX?: number;
  readonly clientY?: number;
  readonly button?: number;
  readonly srcElement?: unknown;
  readonly target?: unknown;
  readonly timeStamp?: number;
}

export const isCtrlOrCommand = (event: ModifierKeys): boolean => Boolean(event.ctrlKey || event.metaKey);

/** The element that received an event; it may have left the page since. */
export const sourceElement = (event: { readonly srcElement?: unknown; readonly target?: unknown }) =>
  (event.srcElement ?? event.target ?? null) as PointerElement | null;

/** The position of an event in view pixels, or null for an event without one. */
export function pointerPosition(event: PointerInput): { X: number; Y: number } | null {
  const { pageX = 0, pageY = 0, clientX = 0, clientY = 0 } = event;
  const isPage = pageX !== 0 || pageY !== 0;
  if (!isPage && clientX === 0 && clientY === 0) return null;
  const { zoom } = KweBrowser;
  return { X: Math.trunc((isPage ? pageX : clientX) * zoom), Y: Math.trunc((isPage ? pageY : clientY) * zoom) };
}
