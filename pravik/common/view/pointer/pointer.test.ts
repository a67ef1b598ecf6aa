/*
 * Checks how presses, moves, releases, wheel turns and keys end up in the shared mouse and
 * keyboard records, and also covers edge scrolling and the merging of delayed runs. Plain objects
 * serve as events, since the functions read just a few fields of them. Time comes from fake timers
 * or from a `timeStamp`, because clicks are counted by the milliseconds between presses. The mouse
 * record is one object for all tests and gets its defaults back before each; the keyboard record
 * is overwritten by the calls under test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setPluginHost } from '../../base/globals.ts';
import { PaintMessageLoop } from '../PaintMessageLoop.ts';
import { EdgeScroller } from './EdgeScroller.ts';
import { check_KeyboardEvent, global_keyboardEvent } from './keyboard.ts';
import {
  CMouseEventHandler,
  check_MouseClickOnUp,
  check_MouseDownEvent,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  checkMouseWhell,
  global_mouseEvent,
  global_OnMouseWheel,
  Window_OnMouseMove,
  Window_OnMouseUp,
} from './mouse.ts';

/**
 * Without a `button`, the press counts as one of the left button. The default target is a new
 * object at each call, so two such events match by `id` and not by identity.
 */
const at = (pageX: number, pageY: number, target: object = { id: 'canvas' }) => ({ pageX, pageY, target });

beforeEach(() => {
  vi.useFakeTimers();
  // Copied into the existing object, because `mouse.ts` keeps working on that same record.
  Object.assign(global_mouseEvent, new CMouseEventHandler());
});
afterEach(() => {
  vi.useRealTimers();
  // Otherwise the recorder of the capture test would still be called by later tests.
  setPluginHost(null);
});

test.each([
  { reach: 1, move: 3, clicks: 1 },
  { reach: 1, move: 4, clicks: 0 },
  { reach: 5, move: 15, clicks: 1 },
  { reach: 5, move: 16, clicks: 0 },
])('a move of $move pixels with a reach of $reach leaves $clicks clicks', ({ reach, move, clicks }) => {
  // The tolerance is 3 pixels times this factor and includes the limit: with 5, a move of 15 keeps
  // the click and 16 ends the sequence.
  global_mouseEvent.KoefPixToMM = reach;
  check_MouseDownEvent(at(100, 100));
  check_MouseMoveEvent(at(100 + move, 100));
  expect(global_mouseEvent.ClickCount).toBe(clicks);
});

test('presses within 500 ms count up, later ones start anew', () => {
  // The second press comes exactly 500 ms after the first and still counts; the third comes 501 ms
  // after the second.
  const counts = [0, 500, 501].map((pause) => {
    vi.advanceTimersByTime(pause);
    check_MouseDownEvent(at(100, 100));
    return global_mouseEvent.ClickCount;
  });
  expect(counts).toEqual([1, 2, 1]);
  vi.advanceTimersByTime(500);
  expect(check_MouseClickOnUp()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(check_MouseClickOnUp()).toBe(false);
});

test('a press of the other button begins anew', () => {
  // The third press repeats button 2 and makes a double click; going back to 0 starts again at 1,
  // though no time has passed.
  const counts = [0, 2, 2, 0].map((button) => {
    check_MouseDownEvent({ ...at(100, 100), button });
    return global_mouseEvent.ClickCount;
  });
  expect(counts).toEqual([1, 1, 2, 1]);
});

test('presses count by when the person made them, however late a busy page hears of them', () => {
  // The stamps are 300 and 600 ms apart, while the clock moves by 900 and 1. Counting by the clock
  // would give 1, 1, 2 instead.
  const counts = [100, 400, 1000].map((timeStamp, index) => {
    vi.advanceTimersByTime(index === 1 ? 900 : 1);
    check_MouseDownEvent({ ...at(100, 100), timeStamp });
    return global_mouseEvent.ClickCount;
  });
  expect(counts).toEqual([1, 2, 1]);
});

test('the element that captured the mouse gets the moves of the page and each release once', () => {
  const calls: string[] = [];
  setPluginHost({
    disablePointerEvents: () => calls.push('frames off'),
    enablePointerEvents: () => calls.push('frames on'),
    onExternalMouseUp: () => calls.push('outside'),
    checkRunnedFrameId: () => false,
    onPluginEvent() {},
  });
  const canvas = {
    id: 'canvas',
    // Noted while the handler runs, since the flag is set just for the time of the forwarded call.
    onmousemove: () => calls.push(`move ${global_mouseEvent.IsLockedEvent}`),
    onmouseup: (_event: never, isFromWindow?: boolean) => calls.push(`up ${isFromWindow}`),
  };
  check_MouseDownEvent(at(10, 10, canvas));
  global_mouseEvent.LockMouse();
  Window_OnMouseMove(at(900, 10, { id: 'elsewhere' }));
  // The release is elsewhere, so `check_MouseUpEvent` itself forwards it to the canvas. It returns
  // null because the ids differ.
  expect(check_MouseUpEvent(at(900, 10, { id: 'elsewhere' }))).toBeNull();
  Window_OnMouseUp(at(900, 10, { id: 'elsewhere' }));
  // The second release adds nothing but 'outside': the first one marked the release as sent and
  // ended the capture, so neither 'up' nor 'frames on' appears twice.
  expect(calls).toEqual(['frames off', 'move true', 'up true', 'frames on', 'outside', 'outside']);
  expect(global_mouseEvent).toMatchObject({ IsLocked: false, IsPressed: false, IsLockedEvent: false });

  check_MouseDownEvent(at(10, 10, canvas));
  // The target is another object with the same id, yet the element of the press is what comes
  // back.
  expect(check_MouseUpEvent(at(10, 10, { id: 'canvas' }))).toBe(canvas);
});

test('a notch of the wheel up scrolls up, whatever the browser calls it', () => {
  global_OnMouseWheel({ wheelDelta: 120 });
  expect(global_mouseEvent.WheelDelta).toBe(-45);
  // `detail` has the opposite sign of `wheelDelta`: a positive one means down.
  global_OnMouseWheel({ detail: 3 });
  expect(global_mouseEvent.WheelDelta).toBe(45);
});

/**
 * One notch down and to the right at once; both axes come to 45, so the options alone decide the
 * result. In a tie, `isUseMaximumDelta` keeps the vertical axis.
 */
const diagonal = { wheelDelta: -120, wheelDeltaX: -120, wheelDeltaY: -120 };
test.each([
  [{ wheelDelta: 120 }, {}, { x: 0, y: -45 }],
  [{ wheelDelta: -120, deltaX: 0, deltaY: 100 }, {}, { x: 0, y: 100 }],
  [{ deltaX: 0, deltaY: 3, deltaMode: 1 }, {}, { x: 0, y: 48 }],
  [{ detail: 3 }, {}, { x: 0, y: 45 }],
  [{ detail: 3, axis: 1, HORIZONTAL_AXIS: 1 }, { isAllowHorizontal: true }, { x: 45, y: 0 }],
  [diagonal, {}, { x: 0, y: 45 }],
  [diagonal, { isAllowHorizontal: true }, { x: 45, y: 0 }],
  [diagonal, { isAllowHorizontal: true, isSupportBidirectional: true }, { x: 45, y: 45 }],
  [diagonal, { isAllowHorizontal: true, isUseMaximumDelta: true }, { x: 0, y: 45 }],
])('the wheel event %j with %j scrolls by %j', (event, options, distance) => {
  expect(checkMouseWhell(event, options)).toEqual(distance);
});

test('what is dragged beyond the edge scrolls the view, faster further out, and moves along', () => {
  let scrolled = 0;
  let moves = 0;
  const scroller = new EdgeScroller({
    visibleBox: () => ({ left: 0, top: 0, right: 100, bottom: 200 }),
    scrollBy: (_x, y) => {
      scrolled += y;
      return y !== 0;
    },
  });
  // Returns how far the view scrolled during 160 ms with the pointer held at one height; the box
  // ends at 200.
  const drag = (y: number): number => {
    const before = scrolled;
    scroller.follow({ X: 50, Y: y }, () => moves++);
    vi.advanceTimersByTime(160);
    return scrolled - before;
  };
  // The drag begins near the edge.
  expect([drag(190), drag(150)]).toEqual([0, 0]);
  // 10 and 60 pixels below the box.
  const [near, far] = [drag(210), drag(260)];
  expect(near).toBeGreaterThan(50);
  expect(far).toBeGreaterThan(2 * near);
  expect(moves).toBeGreaterThan(15);
  scroller.stop();
  const end = scrolled;
  vi.advanceTimersByTime(160);
  expect(scrolled).toBe(end);
});

test('the key for the third sign is no Control', () => {
  // Control and Alt are both down, as the platform reports this key; `getModifierState` alone
  // tells it from a real Control.
  const event = { keyCode: 81, ctrlKey: true, altKey: true, getModifierState: (key: string) => key === 'AltGraph' };
  check_KeyboardEvent(event);
  expect(global_keyboardEvent).toMatchObject({ AltGr: true, CtrlKey: false, KeyCode: 81 });
  check_KeyboardEvent({ keyCode: 67, metaKey: true });
  expect(global_keyboardEvent).toMatchObject({ AltGr: false, CtrlKey: true });
});

test('requests to run something soon are merged for each owner', () => {
  const loop = new PaintMessageLoop();
  const runs: string[] = [];
  const [first, second] = [{ name: 'first' }, { name: 'second' }];
  loop.delayRun(first, () => runs.push('replaced'));
  // A `function` and not an arrow, because the owner arrives as `this`.
  loop.delayRun(second, function () {
    runs.push(this.name);
  });
  loop.delayRun(first, function () {
    runs.push(this.name);
  });
  vi.runAllTimers();
  // The later request of `first` replaces its earlier one and also takes its turn after `second`.
  expect(runs).toEqual(['second', 'first']);
});
