import { KweBrowser } from '../../base/browser.ts';
import { editor, g_kwe_plugins } from '../../base/globals.ts';
import { timeOf } from '../../base/LongPress.ts';
import {
  g_mouse_button_left,
  g_mouse_button_right,
  g_mouse_event_type_down,
  g_mouse_event_type_move,
  g_mouse_event_type_up,
  g_mouse_event_type_wheel,
  isCtrlOrCommand,
  type ModifierKeys,
  type PointerElement,
  type PointerInput,
  pointerPosition,
  sourceElement,
} from './events.ts';
import { global_keyboardEvent } from './keyboard.ts';

/** How far apart in pixels, and how late in milliseconds, two clicks still belong together. */
const clickTolerance = 3;
const clickInterval = 500;

/** A mouse event as the engine reads it. Model code makes records of its own to describe a click that it emulates. */
export class CMouseEventHandler {
  /** In view pixels. */
  X = 0;
  Y = 0;
  Button: number = g_mouse_button_left;
  /** The button that an emulated press and release report; -1 for none. */
  ButtonOverride = -1;
  Type: number = g_mouse_event_type_move;
  AltKey = false;
  CtrlKey = false;
  ShiftKey = false;
  /** The element that received the event; while the mouse is captured, the capturing one. */
  Sender: PointerElement | null = null;
  LastClickTime = -1;
  /** When the last press or release happened, in milliseconds: a busy page hears of both late. */
  Time = 0;
  ClickCount = 0;
  WheelDelta = 0;
  IsPressed = false;
  /** Where the last press was. */
  LastX = 0;
  LastY = 0;
  /** Scales the tolerances of the pointer: a finger is less exact than a mouse. */
  KoefPixToMM = 1;
  /** A finger made the last press, not a mouse or a pen. */
  isFinger = false;
  /** The finger rests: it selects what is there, and means nothing else. */
  isLongPress = false;
  IsLocked = false;
  /** A move is being forwarded to the capturing element. */
  IsLockedEvent = false;
  /** When not 0, the distance in millimetres at which handles of drawings are hit. */
  KweHitToHandlesEpsilon = 0;
  /** A release that the capturing element receives from outside. */
  fromWindow = false;

  /** Starts the capture; false when it runs already. */
  LockMouse(): boolean {
    if (this.IsLocked) return false;
    this.IsLocked = true;
    g_kwe_plugins?.disablePointerEvents();
    return true;
  }

  UnLockMouse(): boolean {
    if (!this.IsLocked) return false;
    this.IsLocked = false;
    g_kwe_plugins?.enablePointerEvents();
    return true;
  }
}

/** The last mouse event of the editor. */
export const global_mouseEvent = new CMouseEventHandler();

/** Whether the release of the current press has been delivered to the capturing element. */
export const MouseUpLock = { MouseUpLockedSend: false };

/** Which handler of an element is tried first. */
export const pointerSettings = { isUsePointerEvents: typeof PointerEvent !== 'undefined' };

/** The button of a press or release. On a Mac, Control turns the only button into the right one. */
export function getMouseButton(event: PointerInput): number {
  if (global_mouseEvent.ButtonOverride !== -1) return global_mouseEvent.ButtonOverride;
  const button = event.button ?? g_mouse_button_left;
  return KweBrowser.isMacOs && event.ctrlKey && button === g_mouse_button_left ? g_mouse_button_right : button;
}

function takePosition(event: PointerInput): void {
  const position = pointerPosition(event);
  if (position) Object.assign(global_mouseEvent, position);
}

function takeModifiers(event: ModifierKeys): void {
  global_mouseEvent.AltKey = Boolean(event.altKey);
  global_mouseEvent.ShiftKey = Boolean(event.shiftKey);
  global_mouseEvent.CtrlKey = isCtrlOrCommand(event);
}

function endClicks(): void {
  global_mouseEvent.LastClickTime = -1;
  global_mouseEvent.ClickCount = 0;
}

/** Whether the pointer is still where the last press was. */
function isNearPress(): boolean {
  const { X, Y, LastX, LastY, KoefPixToMM } = global_mouseEvent;
  const tolerance = clickTolerance * KoefPixToMM;
  return Math.abs(X - LastX) <= tolerance && Math.abs(Y - LastY) <= tolerance;
}

/** Whether a release continues the running sequence of clicks. */
export function check_MouseClickOnUp(time = performance.now()): boolean {
  const { ClickCount, LastClickTime } = global_mouseEvent;
  return ClickCount !== 0 && LastClickTime !== -1 && isNearPress() && time - LastClickTime <= clickInterval;
}

/** Fills the record from a press. Without `isClick`, the press is none that counts as a click. */
export function check_MouseDownEvent(event: PointerInput, isClick = true, time = timeOf(event)): void {
  const record = global_mouseEvent;
  takePosition(event);
  takeModifiers(event);
  record.Type = g_mouse_event_type_down;
  const button = getMouseButton(event);
  // Who selects something and asks for its menu at once hasn't clicked twice.
  const isSameButton = button === record.Button;
  record.Button = button;
  record.Sender = sourceElement(event);
  if (isClick) {
    record.ClickCount = isSameButton && check_MouseClickOnUp(time) ? record.ClickCount + 1 : 1;
    record.LastClickTime = time;
  }
  record.Time = time;
  record.LastX = record.X;
  record.LastY = record.Y;
  record.IsPressed = true;
  MouseUpLock.MouseUpLockedSend = false;
}

/** Fills the record for a press that is emulated at a position. */
export function check_MouseDownEvent2(x: number, y: number): void {
  const record = global_mouseEvent;
  record.X = record.LastX = x;
  record.Y = record.LastY = y;
  record.Type = g_mouse_event_type_down;
  record.Sender = editor?.WordControl?.m_oEditor?.HtmlElement ?? null;
  record.LastClickTime = -1;
  record.ClickCount = 1;
  MouseUpLock.MouseUpLockedSend = false;
}

export function check_MouseMoveEvent(
  event: PointerInput & { readonly IsLocked?: boolean; readonly IsLockedEvent?: boolean },
): void {
  if (event.IsLocked && !event.IsLockedEvent) return;
  takePosition(event);
  takeModifiers(event);
  global_mouseEvent.Type = g_mouse_event_type_move;
  if (!global_mouseEvent.IsLocked) global_mouseEvent.Sender = sourceElement(event);
  if (!isNearPress()) endClicks();
}

/** Fills the record from a release, which ends the capture. Returns the element of the press when the release is on it. */
export function check_MouseUpEvent(event: PointerInput, time = timeOf(event)): PointerElement | null {
  const record = global_mouseEvent;
  record.Time = time;
  takePosition(event);
  takeModifiers(event);
  const { AltKey, ShiftKey, CtrlKey } = record;
  Object.assign(global_keyboardEvent, { AltKey, ShiftKey, CtrlKey });
  record.Type = g_mouse_event_type_up;
  record.Button = getMouseButton(event);

  const sender: PointerElement = sourceElement(event) ?? { id: 'emulation_qv_id' };
  const pressed = record.Sender && (record.Sender.id || '') === (sender.id || '') ? record.Sender : null;
  if (record.IsLocked && sender !== record.Sender && !MouseUpLock.MouseUpLockedSend) Window_OnMouseUp(event);

  MouseUpLock.MouseUpLockedSend = true;
  record.Sender = sender;
  record.UnLockMouse();
  record.IsPressed = false;
  return pressed;
}

/** Calls the first of two handlers that the element has: the one for pointer events first where the view uses them. */
function callHandler(kind: 'move' | 'up', event: PointerInput, isFromWindow?: true): void {
  const sender = global_mouseEvent.Sender;
  if (!sender) return;
  const names = [`onpointer${kind}`, `onmouse${kind}`] as const;
  const [first, second] = pointerSettings.isUsePointerEvents ? names : [names[1], names[0]];
  const handler = sender[first] ?? sender[second];
  if (isFromWindow) handler?.call(sender, event as never, true);
  else handler?.call(sender, event as never);
}

/** Forwards a move anywhere on the page to the element that captured the mouse. */
export function Window_OnMouseMove(event: PointerInput): void {
  if (!global_mouseEvent.IsLocked) return;
  global_mouseEvent.IsLockedEvent = true;
  try {
    callHandler('move', event);
  } finally {
    global_mouseEvent.IsLockedEvent = false;
  }
}

/** Forwards a release anywhere on the page, once for each press. */
export function Window_OnMouseUp(event: PointerInput): void {
  if (!MouseUpLock.MouseUpLockedSend) {
    MouseUpLock.MouseUpLockedSend = true;
    if (global_mouseEvent.IsLocked) {
      global_mouseEvent.fromWindow = true;
      try {
        callHandler('up', event, true);
      } finally {
        global_mouseEvent.fromWindow = false;
        global_mouseEvent.UnLockMouse();
      }
    }
  }
  g_kwe_plugins?.onExternalMouseUp();
}

/** What is read of a wheel event: browsers name the distances apart. */
export interface WheelInput extends ModifierKeys {
  readonly deltaX?: number;
  readonly deltaY?: number;
  readonly deltaMode?: number;
  readonly wheelDelta?: number;
  readonly wheelDeltaX?: number;
  readonly wheelDeltaY?: number;
  readonly detail?: number;
  readonly axis?: number;
  readonly HORIZONTAL_AXIS?: number;
  readonly srcElement?: unknown;
  readonly target?: unknown;
}

/** Pixels for a notch of the wheel, which browsers count as 120 units of delta or as 3 units of detail. */
export const wheelNotch = 45;
const deltaOfNotch = 120;
const detailOfNotch = 3;

export function global_OnMouseWheel(event: WheelInput): void {
  takeModifiers(event);
  const isUp = event.wheelDelta === undefined ? !((event.detail ?? 0) > 0) : event.wheelDelta > 0;
  global_mouseEvent.WheelDelta = isUp ? -wheelNotch : wheelNotch;
  global_mouseEvent.Type = g_mouse_event_type_wheel;
  global_mouseEvent.Sender = sourceElement(event);
  endClicks();
}

export interface WheelOptions {
  /** Both axes are reported. */
  readonly isSupportBidirectional?: boolean;
  readonly isAllowHorizontal?: boolean;
  /** Only the larger axis is reported. */
  readonly isUseMaximumDelta?: boolean;
}

/** Pixels for the units in which browsers tell how far a page should scroll: pixels, lines, pages. */
const deltaUnits = [1, 16, 600] as const;
const pixelsOf = ({ deltaMode = 0 }: WheelInput, delta: number): number => delta * (deltaUnits[deltaMode] ?? 1);

/** How much a turn of the wheel zooms: as far as it turned, and a notch by no more than a tenth. */
export const wheelFactor = (event: WheelInput): number =>
  Math.min(1.1, Math.max(1 / 1.1, Math.exp(-pixelsOf(event, event.deltaY ?? 0) / 200)));

const pixelsOfDelta = (delta: number): number => (-wheelNotch * delta) / deltaOfNotch;

/** How far a wheel event scrolls, in whole pixels. */
export function checkMouseWhell(event: WheelInput, options: WheelOptions = {}): { x: number; y: number } {
  const { deltaX, deltaY } = event;
  if (deltaX !== undefined && deltaY !== undefined) {
    // The browser knows how far a notch scrolls on this system.
    const x = options.isAllowHorizontal === true ? Math.trunc(pixelsOf(event, deltaX)) + 0 : 0;
    return chosenAxes(x, Math.trunc(pixelsOf(event, deltaY)) + 0, options);
  }
  let delta = 0;
  if (event.wheelDelta) delta = pixelsOfDelta(event.wheelDelta);
  else if (event.detail) delta = (wheelNotch * event.detail) / detailOfNotch;

  let x = 0;
  let y = event.wheelDeltaY === undefined ? delta : pixelsOfDelta(event.wheelDeltaY);
  if (options.isAllowHorizontal === true) {
    if (event.wheelDeltaX !== undefined) x = pixelsOfDelta(event.wheelDeltaX);
    if (event.axis !== undefined && event.axis === event.HORIZONTAL_AXIS) {
      y = 0;
      x ||= delta;
    }
  }
  // Adding 0 turns the negative zero of a truncation into the plain one.
  return chosenAxes(Math.trunc(x) + 0, Math.trunc(y) + 0, options);
}

function chosenAxes(x: number, y: number, options: WheelOptions): { x: number; y: number } {
  if (options.isSupportBidirectional === true) return { x, y };
  const isAcross = options.isUseMaximumDelta === true ? Math.abs(x) > Math.abs(y) : x !== 0;
  return isAcross ? { x, y: 0 } : { x: 0, y };
}
