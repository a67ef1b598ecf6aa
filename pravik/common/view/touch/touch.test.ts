/*
 * Drives the touch manager with made-up touches and pointers and checks what reaches the editor. A
 * fake delegate and a fake API write into one log, so the order of presses, moves, cancels and
 * events can be compared as a plain list. Scroll positions and zoom are kept as numbers that a
 * test may read or change midway. Time is fake as well: it passes when a test advances it, and the
 * touches take their time stamps from the same clock. The last cases check the zoom at which a
 * page fits, without any touch.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { c_oEditorId } from '../../xml/XmlWriterContext.ts';
import { CMouseEventHandler, global_mouseEvent } from '../pointer/mouse.ts';
import { CMobileDelegateEditor, type TouchEditorView } from './CMobileDelegateEditor.ts';
import { CMobileTouchManager } from './CMobileTouchManager.ts';
import { MobileTouchContextMenuType, MobileTouchMode, type ScrollReport, type TouchDelegate } from './types.ts';

const { Target, Select } = MobileTouchContextMenuType;

/** An editor that scrolls and zooms, and keeps a log of what the touches did to it. */
function touchEditor() {
  const log: string[] = [];
  // With maxX 0 the page cannot move sideways, so the scroller locks each scroll to 'v' whatever
  // the finger does.
  const scroll = { x: 0, y: 1000, maxX: 0, maxY: 5000 };
  // The delegate and the API below read these values at each call, so a test can change them after
  // the manager is built.
  const editor = {
    log,
    scroll,
    reports: [] as ScrollReport[],
    zoom: 100,
    fit: 80,
    menu: Target as MobileTouchContextMenuType,
    cursor: { X: 0, Y: 0 },
    isShape: false,
    isOnDrawing: false,
    isInk: false,
  };
  const delegate: TouchDelegate = {
    HtmlPage: {
      NoneRepaintPages: false,
      m_bIsFullRepaint: false,
      OnScroll() {},
      IsUpdateOverlayOnlyEndReturn: false,
      StartUpdateOverlay() {},
      EndUpdateOverlay() {},
      OnUpdateOverlay() {},
    },
    DrawingDocument: {},
    LogicDocument: null,
    // Pixels and page places are the same numbers here, so a test can compare finger positions
    // directly with logged places.
    ConvertCoordsFromCursor: (X, Y) => ({ X, Y, Page: 0 }),
    ConvertCoordsToCursor: (X, Y) => ({ X, Y }),
    GetSelectionTransform: () => null,
    GetSelectionRectsBounds: () => null,
    GetObjectTrack: () => editor.isOnDrawing,
    LeaveHandles: () => false,
    AddObject: () => false,
    GetZoom: () => editor.zoom,
    SetZoom: (percent) => {
      editor.zoom = percent;
    },
    GetZoomFit: () => editor.fit,
    GetContextMenuType: () => editor.menu,
    GetContextMenuPosition: () => ({ X: 1, Y: 2, Mode: editor.menu, Box: { left: 0, top: 2, right: 2, bottom: 9 } }),
    // A cursor place is given just in the Target state. The tap tests rely on it: it tells whether
    // a press moved the cursor.
    GetContextMenuInfo: (info) => {
      if (editor.menu === Target) info.targetPos = { ...editor.cursor, Page: 0 };
    },
    IsInSelection: () => editor.menu === Select,
    Logic_StartSelection: (x, y) => log.push(`select from ${Math.round(x)} ${y}`),
    FollowDrag() {},
    StopDrag() {},
    CancelDrag: () => log.push('cancel'),
    ShowLens() {},
    Logic_GetNearestPos: () => null,
    Logic_MoveCursorToNearestPos: () => {},
    Logic_OnMouseDown: (x, y) => log.push(`text down ${x} ${y}`),
    Logic_OnMouseMove: (x, y) => log.push(`text move ${x} ${y}`),
    Logic_OnMouseUp: (x, y) => log.push(`text up ${x} ${y}`),
    Drawing_OnMouseDown: () => {
      log.push(`down ${global_mouseEvent.ButtonOverride}`);
      // The nearest letter of a line that ends at 300.
      editor.cursor = { X: Math.min(300, Math.round(global_mouseEvent.X / 10) * 10), Y: 95 };
    },
    Drawing_OnMouseMove: () => log.push('move'),
    Drawing_OnMouseUp: () => log.push('up'),
    // The copy matters, because the scroller keeps the position found at touch start and subtracts
    // the whole way of the finger from it. With the live object, moves of 30 and then 60 pixels
    // would lead from 1000 to 1030 and 1090 instead of 1060.
    GetScroll: () => ({ ...scroll }),
    // Reports carry negative offsets, so the sign is turned back. Sideways reports are kept in the
    // list but do not change scroll.x.
    ScrollTo: (report) => {
      editor.reports.push(report);
      scroll.y = -report.y;
    },
  };
  const manager = new CMobileTouchManager(
    {
      editorId: c_oEditorId.Word,
      get isStartAddShape() {
        return editor.isShape;
      },
      isInkDrawerOn: () => editor.isInk,
      canEnterText: () => true,
      kwe_IsFocus: () => true,
      kwe_enableKeyEvents() {},
      sendEvent: (name) => log.push(name),
    },
    delegate,
  );
  // The points are the fingers on the screen after the event, but for End they are those that
  // left: touches is empty then, as after the last finger.
  const touch = (kind: 'Start' | 'Move' | 'End', ...points: [number, number][]): void => {
    const contacts = points.map(([pageX, pageY]) => ({ pageX, pageY, target: { id: 'page' } }));
    const isEnd = kind === 'End';
    const event = { timeStamp: Date.now(), touches: isEnd ? [] : contacts, changedTouches: contacts };
    manager[`mainOnTouch${kind}`](event);
  };
  return { editor, manager, touch };
}

beforeEach(() => {
  vi.useFakeTimers();
  // The mouse state is one object shared by the modules that import it. Its fields are overwritten
  // rather than the object replaced, so a ClickCount or ButtonOverride from one test does not
  // reach the next.
  Object.assign(global_mouseEvent, new CMouseEventHandler());
});
afterEach(() => {
  vi.useRealTimers();
});

// From 100 per cent, 300 / 200 gives 150. 1000 / 200 would give 500 but stops at 300, and a
// distance of 0 stops at the fit of 80.
test.each([
  { distance: 300, zoom: 150 },
  { distance: 1000, zoom: 300 },
  { distance: 0, zoom: 80 },
])('two fingers that were 200 pixels apart and are $distance now zoom to $zoom per cent', ({ distance, zoom }) => {
  const { editor, manager, touch } = touchEditor();
  touch('Start', [100, 100]);
  touch('Start', [100, 100], [300, 100]);
  touch('Move', [100, 100], [100 + distance, 100]);
  expect(editor.zoom).toBe(zoom);
  touch('End', [100, 100]);
  expect(manager.Mode).toBe(MobileTouchMode.None);
});

test('a drawing follows a finger, not one that trembles; under one of two fingers it stays where it is', () => {
  const { editor, touch } = touchEditor();
  editor.isOnDrawing = true;
  touch('Start', [100, 100]);
  touch('Move', [105, 104]);
  // The finger is about 6.4 pixels from its start, which still counts as trembling. The first log
  // entry is left out of the comparison.
  expect(editor.log.slice(1)).toEqual([]);
  touch('Move', [120, 100]);
  touch('Start', [120, 100], [300, 100]);
  touch('Move', [50, 100], [350, 100]);
  touch('End', [50, 100]);
  // The second finger cancels the drag before the release, so the release does not drop the
  // drawing elsewhere. The later moves of both fingers add nothing.
  expect(editor.log.slice(1)).toEqual(['move', 'cancel', 'up']);
});

test('two pointers zoom like two touches', () => {
  const { editor, manager } = touchEditor();
  // Each pointer event brings one contact, so the two fingers can be told apart by pointerId
  // alone. They go from 100 to 150 pixels apart, hence zoom 150.
  const pointer = (type: string, pointerId: number, pageX: number) => ({ type, pointerId, pageX, pageY: 100 });
  manager.mainOnTouchStart(pointer('pointerdown', 1, 100));
  manager.mainOnTouchStart(pointer('pointerdown', 2, 200));
  manager.mainOnTouchMove(pointer('pointermove', 2, 250));
  expect(editor.zoom).toBe(150);
  manager.mainOnTouchEnd(pointer('pointerup', 2, 250));
  // The finger that is left neither zooms on nor ends in a tap: the zoom stays at 150 and the log
  // stays empty.
  manager.mainOnTouchMove(pointer('pointermove', 1, 50));
  manager.mainOnTouchEnd(pointer('pointerup', 1, 50));
  expect(editor).toMatchObject({ zoom: 150, log: [] });
});

test('a flick moves the document on, slower and slower, until it rests', () => {
  const { editor, touch } = touchEditor();
  touch('Start', [100, 500]);
  for (let step = 1; step <= 6; step++) {
    vi.advanceTimersByTime(16);
    touch('Move', [100, 500 - 30 * step]);
  }
  const atEnd = editor.scroll.y;
  // Six moves scroll five times 30 pixels, because the first one just settles the direction and
  // makes its place the new start.
  expect(atEnd).toBe(1000 + 5 * 30);
  touch('End', [100, 320]);
  vi.runAllTimers();
  const positions = editor.reports.map(({ y }) => -y);
  // The first five reports come from the finger, so the differences begin between the first two
  // frames of the momentum.
  const steps = positions.slice(6).map((y, index) => y - positions[index + 5]!);
  // Each step may exceed the one before by 1, since positions are rounded to whole pixels.
  expect(steps.every((step, index) => step >= 0 && step <= (steps[index - 1] ?? 100) + 1)).toBe(true);
  // The finger made 180 pixels in 96 ms, that is 1.875 per millisecond. Times the constant of 325
  // this carries the document about 600 pixels, well before its end at 5000.
  expect(editor.scroll.y - atEnd).toBeGreaterThan(400);
  expect(editor.reports.at(-1)).toMatchObject({ directionLocked: 'v', isAnimating: false });
  expect(editor.log).toEqual([]);
});

test('who asks for another place after a flick is not carried on from there', () => {
  const { editor, touch } = touchEditor();
  touch('Start', [100, 500]);
  for (const y of [450, 400, 350]) {
    vi.advanceTimersByTime(16);
    touch('Move', [100, y]);
  }
  touch('End', [100, 350]);
  vi.advanceTimersByTime(50);
  // The position is changed behind the scroller's back. Its next frame finds another place than it
  // left, stops, and reports 40 as resting.
  editor.scroll.y = 40;
  vi.runAllTimers();
  expect(editor.scroll.y).toBe(40);
  expect(editor.reports.at(-1)).toMatchObject({ isAnimating: false });
});

test('a finger that rests before it leaves gives no momentum', () => {
  const { editor, touch } = touchEditor();
  touch('Start', [100, 500]);
  touch('Move', [100, 480]);
  vi.advanceTimersByTime(16);
  touch('Move', [100, 380]);
  const { y } = editor.scroll;
  // Without this rest, 120 pixels in 16 ms would give 7.5 pixels per millisecond. 300 ms exceed
  // the resting time of 60, so the release starts no momentum.
  vi.advanceTimersByTime(300);
  touch('End', [100, 380]);
  vi.runAllTimers();
  expect(editor.scroll.y).toBe(y);
});

describe('on a desktop screen', () => {
  // The limit itself still counts as a tap: 750 ms press with the override at -1, one millisecond
  // more presses with 2 and sends no tap event. Afterwards the override must be back at -1, or it
  // would colour later presses.
  test.each([
    { time: 750, log: ['down -1', 'up', 'kwe_onTapEvent'] },
    { time: 751, log: ['down 2', 'up'] },
  ])('a press of $time ms does $log', ({ time, log }) => {
    const { editor, manager, touch } = touchEditor();
    manager.isDesktopMode = true;
    touch('Start', [100, 100]);
    vi.advanceTimersByTime(time);
    touch('End', [100, 100]);
    expect(editor.log).toEqual(log);
    expect(global_mouseEvent.ButtonOverride).toBe(-1);
  });

  // A pen counts as a touch if the second argument says so and no ink tool is on; a shape about to
  // be inserted takes even a finger away from the touch manager.
  test.each([
    [{ pointerType: 'touch' }, false, {}, true],
    [{ pointerType: 'mouse' }, true, {}, false],
    [{ pointerType: 'pen' }, false, {}, false],
    [{ pointerType: 'pen' }, true, {}, true],
    [{ pointerType: 'pen' }, true, { isInk: true }, false],
    [{ pointerType: 'touch' }, false, { isShape: true }, false],
  ])('%j with pens %s and the tools %j is a touch: %s', (event, isPen, tools, isTouch) => {
    const { editor, manager } = touchEditor();
    Object.assign(editor, tools);
    // Outside desktop mode the same event gives false in each row.
    expect(manager.checkTouchEvent(event, isPen)).toBe(false);
    manager.isDesktopMode = true;
    expect(manager.checkTouchEvent(event, isPen)).toBe(isTouch);
  });

  test('the document can always be made half as large', () => {
    const { editor, manager } = touchEditor();
    manager.CheckZoomCriticalValues();
    expect(manager.ZoomValueMin).toBe(editor.fit);
    manager.isDesktopMode = true;
    manager.CheckZoomCriticalValues();
    // The fit of 80 would be the smallest zoom otherwise; on a desktop the limit goes down to 50.
    expect(manager.ZoomValueMin).toBe(50);
  });
});

test('a tap on the cursor or on what is selected asks for the menu, a tap elsewhere does not', () => {
  const { editor, touch } = touchEditor();
  // The taps share one editor, so each is judged by where the one before left the cursor. 152
  // rounds to 150, where the cursor is already, and gets the menu. 340 and 380 both land on the
  // line's end at 300, so the second of them gets it too, though the finger is 80 pixels away.
  const taps = [
    [100, Target],
    [150, Target],
    [152, Target],
    [340, Target],
    [380, Target],
    [100, Target],
    [100, Select],
  ] as const;
  const answers = taps.map(([x, menu]) => {
    editor.menu = menu;
    editor.log.length = 0;
    touch('Start', [x, 100]);
    touch('End', [x, 100]);
    vi.advanceTimersByTime(1000);
    return editor.log.filter((entry) => entry !== 'kwe_onTapEvent').join();
  });
  const press = 'down -1,up';
  const again = `${press},kwe_onShowPopMenu`;
  // The last tap lies in the selection and brings the menu without a press, which would have
  // undone the selection.
  expect(answers).toEqual([press, press, again, press, again, press, 'kwe_onShowPopMenu']);
});

test('a double tap goes nearer and back for who only reads, and is a double click for others', () => {
  const { editor, manager, touch } = touchEditor();
  const doubleTap = (): number => {
    touch('Start', [100, 100]);
    // The fake press counts no clicks, so the count is set by hand before the release.
    global_mouseEvent.ClickCount = 2;
    touch('End', [100, 100]);
    return editor.zoom;
  };
  expect(doubleTap()).toBe(100);
  Object.assign(manager.Api, { isViewMode: true });
  // From 100 the first double tap goes to the fit of 80, the next to twice that, and the third
  // back.
  expect([doubleTap(), doubleTap(), doubleTap()]).toEqual([80, 160, 80]);
});

test('a finger that rests on a word selects it; beside the line, the cursor goes there', () => {
  const { editor, manager, touch } = touchEditor();
  const clicks: number[] = [];
  manager.delegate.Logic_OnMouseDown = () => clicks.push(global_mouseEvent.ClickCount);
  manager.delegate.GetSelectionRectsBounds = () => {
    // A double click selects a word from 100 to 150; any other click leaves an empty selection.
    const rect = { X: 100, Y: 95, W: clicks.at(-1) === 2 ? 50 : 0, H: clicks.at(-1) === 2 ? 10 : 0, Page: 0 };
    return { Start: rect, End: rect };
  };
  const rest = (): unknown => vi.advanceTimersByTime(600);
  // A busy page hears that the finger has gone before its own timers are up.
  const restLate = (): unknown => vi.setSystemTime(Date.now() + 600);
  // The third finger leaves after the clock has jumped but before any timer has run. The timers
  // that run afterwards must not select or open the menu a second time.
  for (const [x, wait] of [[120, rest] as const, [300, rest] as const, [120, restLate] as const]) {
    touch('Start', [x, 100]);
    wait();
    touch('End', [x, 100]);
    rest();
  }
  // 120 lies in the word, so one double click is enough. 300 lies beside it, so a single click
  // follows that puts the cursor there.
  expect(clicks).toEqual([2, 2, 1, 2]);
  expect(editor.log.filter((entry) => entry === 'kwe_onShowPopMenu')).toHaveLength(3);
});

test.each([
  { isBeside: false, time: 50 },
  { isBeside: false, time: 600 },
  { isBeside: true, time: 600 },
])(
  'near the handles of a drawing, only a finger that rests gets the menu: $isBeside, $time ms',
  ({ isBeside, time }) => {
    const { editor, manager, touch } = touchEditor();
    Object.assign(manager.delegate, { GetObjectTrack: () => true, LeaveHandles: () => isBeside });
    touch('Start', [100, 100]);
    vi.advanceTimersByTime(time);
    touch('End', [100, 100]);
    // The wait after the release would also bring out a menu that comes late, so the short tap is
    // shown to get none at all.
    vi.advanceTimersByTime(1000);
    expect(editor.log.includes('kwe_onShowPopMenu')).toBe(time === 600);
  },
);

test.each([
  { maxX: 0, time: 20, isTaken: true },
  { maxX: 300, time: 20, isTaken: false },
  { maxX: 300, time: 300, isTaken: true },
])('where the page moves sideways ($maxX), a swipe takes a line between columns after a rest: $time ms', (given) => {
  const { editor, manager, touch } = touchEditor();
  editor.scroll.maxX = given.maxX;
  manager.delegate.GrabColumn = () => true;
  touch('Start', [100, 100]);
  vi.advanceTimersByTime(given.time);
  touch('Move', [140, 100]);
  // Two moves are needed: the scroller spends the first on finding its direction and reports from
  // the second on.
  touch('Move', [180, 100]);
  touch('End', [180, 100]);
  // Exactly one of the two may happen: the line is dragged or the page scrolls.
  expect([editor.log.includes('text move 180 100'), editor.reports.length > 0]).toEqual([
    given.isTaken,
    !given.isTaken,
  ]);
});

test('an end of the selection is dragged from where the finger took it', () => {
  const { editor, manager, touch } = touchEditor();
  manager.delegate.GetSelectionRectsBounds = () => ({
    Start: { X: 100, Y: 100, W: 0, H: 20, Page: 0 },
    End: { X: 200, Y: 100, W: 0, H: 20, Page: 0 },
  });
  manager.CheckSelectRects();
  touch('Start', [96, 104]);
  touch('Move', [56, 104]);
  touch('End', [56, 104]);
  // The finger lands 4 pixels left of the end and 6 above its middle at 110, and this offset is
  // kept: 56 becomes 60 and 104 becomes 110. The selection starts anew from the other end, at 200.
  expect(editor.log).toEqual(['select from 200 110', 'text move 60 110', 'text up 60 110']);
});

// The bare ratio 210 / 200 would be 105 per cent, so the fit leaves some room. A page width of 0
// must still give a usable number, and a very narrow view one above 0.
test.each([
  { view: 210, page: 200, fit: 99 },
  { view: 210, page: 0, fit: 99 },
  { view: 12, page: 200, fit: 4 },
])('a page $page mm wide fits a view of $view mm at $fit per cent', ({ view, page, fit }) => {
  const editorView = {
    m_oDrawingDocument: {},
    m_oEditor: { AbsolutePosition: { L: 0, R: view }, HtmlElement: null },
    m_dDocumentPageWidth: page,
  } as unknown as TouchEditorView;
  expect(new CMobileDelegateEditor(editorView, {}).GetZoomFit()).toBe(fit);
});
