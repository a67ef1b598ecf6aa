/*
 * Runs a plain text editor on a canvas and joins keyboard, composition, mouse, wheel and touch
 * input to one shared `state`. The text input works through `api` and the touch manager through
 * `delegate`; both change the text, cursor, zoom or scroll offsets and have the page painted
 * again. A place in the text is an offset into one string with lines parted by "\n", and letters
 * stand in cells of one size, so offsets and points convert by counting. Canvas and scroll ranges
 * are set up first, then fonts, then the input context, which needs the finished `api`.
 */
import { setEditor } from '#pravik/common/base/globals.ts';
import { InitBrowserInputContext } from '#pravik/common/view/input/InitBrowserInputContext.ts';
import type { EditorKeyEvent, TextInputApi } from '#pravik/common/view/input/types.ts';
import type { PointerInput } from '#pravik/common/view/pointer/events.ts';
import {
  check_MouseDownEvent,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  global_mouseEvent,
  Window_OnMouseMove,
  Window_OnMouseUp,
} from '#pravik/common/view/pointer/mouse.ts';
import { ScrollObject } from '#pravik/common/view/scroll/ScrollObject.ts';
import { EditorActionSpeaker } from '#pravik/common/view/speech/EditorActionSpeaker.ts';
import { CMobileTouchManager } from '#pravik/common/view/touch/CMobileTouchManager.ts';
import {
  MobileTouchContextMenuType,
  type NearestPosition,
  type PagePoint,
  type ScrollReport,
  type SelectionRects,
  type TouchApi,
  type TouchDelegate,
  type TouchView,
} from '#pravik/common/view/touch/types.ts';
import { c_oEditorId } from '#pravik/common/xml/XmlWriterContext.ts';
import { useFonts } from './fonts.ts';

// A small editor of plain text in a fixed grid: just enough document for every kind of input to work on.

const letter = { width: 10, height: 24 };
const margin = 20;
/**
 * Sets how far the page scrolls sideways; lines are not broken at this width.
 */
const columns = 120;
/**
 * The first line is empty, so the cursor starts at offset 0 with no letter beside it.
 */
const lines = Array.from({ length: 300 }, (_, index) => (index === 0 ? '' : `Line ${index} of a long text`));

const canvas = document.querySelector<HTMLCanvasElement>('#page')!;
const cursorElement = document.querySelector<HTMLElement>('#cursor')!;
const context = canvas.getContext('2d')!;
const isPhone = new URLSearchParams(location.search).has('phone');

/** What the tests read. */
const state = {
  text: lines.join('\n'),
  anchor: 0,
  cursor: 0,
  zoom: 100,
  scrollX: 0,
  scrollY: 0,
  events: [] as string[],
  reports: 0,
};
// The window holds this same object, so a reader sees each change of a field at once.
Object.assign(window, { state });

const vertical = new ScrollObject('vertical', { vscrollStep: 48, wheelScrollLines: 1 });
const horizontal = new ScrollObject('horizontal', { isVerticalScroll: false, isHorizontalScroll: true });
Object.assign(window, { vertical, horizontal, global_mouseEvent });

const scale = (): number => state.zoom / 100;
const placeOf = (offset: number): { line: number; column: number } => {
  const before = state.text.slice(0, offset).split('\n');
  return { line: before.length - 1, column: before.at(-1)!.length };
};
/**
 * Turns a point on the unzoomed page into an offset. Line and column are clamped, so a point
 * outside the text gives the nearest place in it. The column is rounded to the closest gap between
 * letters: x = 36 gives (36 - 20) / 10 = 1.6, hence 2.
 */
function offsetAt(x: number, y: number): number {
  const all = state.text.split('\n');
  const line = Math.min(Math.max(0, Math.floor((y - margin) / letter.height)), all.length - 1);
  const column = Math.min(Math.max(0, Math.round((x - margin) / letter.width)), all[line]!.length);
  // The joined lines lack the break that parts them from this one, hence the extra 1, which the
  // first line doesn't need.
  return all.slice(0, line).join('\n').length + (line > 0 ? 1 : 0) + column;
}

function paint(): void {
  const ratio = devicePixelRatio;
  const factor = scale();
  // The background is filled before zoom and scroll apply, so it covers the whole canvas wherever
  // the page stands.
  context.setTransform(ratio, 0, 0, ratio, 0, 0);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  // Scroll offsets are pixels of the zoomed page, so they are multiplied by the device ratio but
  // not by the zoom.
  context.setTransform(ratio * factor, 0, 0, ratio * factor, -state.scrollX * ratio, -state.scrollY * ratio);
  const [start, end] = [Math.min(state.anchor, state.cursor), Math.max(state.anchor, state.cursor)];
  context.font = '16px monospace';
  let offset = 0;
  for (const [index, line] of state.text.split('\n').entries()) {
    const top = margin + index * letter.height;
    // Only lines that touch the window are drawn. The others still pass through the loop, because
    // `offset` has to count their letters and line breaks for the selection to match.
    const isSeen = (top + letter.height) * factor > state.scrollY && top * factor < state.scrollY + innerHeight;
    for (let column = 0; isSeen && column < line.length; column++) {
      const isSelected = offset + column >= start && offset + column < end;
      context.fillStyle = '#b5d3ff';
      if (isSelected) context.fillRect(margin + column * letter.width, top, letter.width, letter.height);
      context.fillStyle = '#222';
      context.fillText(line[column]!, margin + column * letter.width, top + 17);
    }
    offset += line.length + 1;
  }
  const { line, column } = placeOf(state.cursor);
  // The cursor is an HTML element over the canvas, so it is placed in window pixels: zoomed first,
  // then less the scroll offset.
  cursorElement.style.left = `${(margin + column * letter.width) * factor - state.scrollX}px`;
  cursorElement.style.top = `${(margin + line * letter.height) * factor - state.scrollY}px`;
  cursorElement.style.height = `${letter.height * factor}px`;
  input?.moveAccurate(0, 0);
}

/**
 * A new size empties the canvas, so this ends in painting. The ranges depend on the zoom as well,
 * which is why `SetZoom` comes here too: 300 lines at 100 percent are 300 × 24 + 40 = 7240 pixels
 * high, and twice that at 200.
 */
function resize(): void {
  canvas.width = innerWidth * devicePixelRatio;
  canvas.height = innerHeight * devicePixelRatio;
  canvas.style.width = `${innerWidth}px`;
  const contentH = (state.text.split('\n').length * letter.height + 2 * margin) * scale();
  const contentW = (columns * letter.width + 2 * margin) * scale();
  vertical.Repos({ screenH: innerHeight - 14, contentH });
  horizontal.Repos({ screenW: innerWidth - 14, contentW });
  paint();
}
// The scroll object owns the position, and `state.scrollY` follows what it reports. To scroll,
// call the object instead of setting the field.
vertical.bind('scrollvertical', ({ scrollPositionY }: { scrollPositionY: number }) => {
  state.scrollY = scrollPositionY;
  paint();
});
horizontal.bind('scrollhorizontal', ({ scrollPositionX }: { scrollPositionX: number }) => {
  state.scrollX = scrollPositionX;
  paint();
});

const handlers = new Map<string, (() => void)[]>();
/**
 * The stretch of text being composed, or null between compositions.
 */
let composed: { start: number; length: number } | null = null;
/**
 * Every change of the text passes through here. The cursor lands behind the new text with nothing
 * selected, and the handlers run last, when text, cursor and painting are up to date.
 */
function replace(start: number, end: number, text: string): void {
  state.text = state.text.slice(0, start) + text + state.text.slice(end);
  state.cursor = state.anchor = start + text.length;
  paint();
  for (const handler of handlers.get('kwe_onUserActionEnd') ?? []) handler();
}
const replaceSelection = (text: string): void =>
  replace(Math.min(state.anchor, state.cursor), Math.max(state.anchor, state.cursor), text);

const api = {
  editorId: c_oEditorId.Word,
  isMobileVersion: isPhone,
  isDocumentLoadComplete: true,
  // A name may have several handlers, which run in the order they were added. The code here calls
  // those for `kwe_onUserActionEnd` and `kwe_onCursorMove`.
  kwe_registerCallback: (name: string, handler: () => void) =>
    handlers.set(name, [...(handlers.get(name) ?? []), handler]),
  kwe_unregisterCallback() {},
  // Describes the cursor's line alone. The anchor is counted from that line's start, so it can
  // fall outside it: with the cursor in column 2 and the anchor five places earlier, it is -3.
  getSelectionState() {
    const { line, column } = placeOf(state.cursor);
    const text = state.text.split('\n')[line]!;
    const anchor = column + state.anchor - state.cursor;
    return {
      kind: 'text' as const,
      paragraphId: `${line}`,
      text,
      anchor,
      cursor: column,
      lineStart: 0,
      lineEnd: text.length,
    };
  },
  isUseOldMobileVersion: () => false,
  getTextInputOffset: () => ({ X: 0, Y: 0 }),
  isRestrictionView: () => false,
  isRestrictionForms: () => false,
  kwe_IsFocus: () => document.activeElement === input?.HtmlArea,
  kwe_enableKeyEvents: (isEnabled: boolean) => input?.setInterfaceEnableKeyEvents(isEnabled),
  isInkDrawerOn: () => false,
  canEnterText: () => true,
  sendEvent: (name: string) => state.events.push(name),
  // Moves without clamping, so the caller has to stay within the text.
  moveCursorBy(letters: number) {
    state.cursor = state.anchor = state.cursor + letters;
    paint();
  },
  onKeyDown(event: EditorKeyEvent) {
    const { anchor, cursor } = state;
    const move = (offset: number): void => {
      state.cursor = Math.min(Math.max(0, offset), state.text.length);
      // With Shift the anchor stays, and the selection grows or shrinks from it.
      if (!event.shiftKey) state.anchor = state.cursor;
      paint();
    };
    // The codes are Backspace, Enter, Left and Right. Any other key returns before
    // `preventDefault`, so the browser handles it as usual.
    if (event.keyCode === 8) {
      // At offset 0 both ends are 0, and nothing is removed.
      if (anchor === cursor) replace(Math.max(0, cursor - 1), cursor, '');
      else replaceSelection('');
    } else if (event.keyCode === 13) replaceSelection('\n');
    else if (event.keyCode === 37) move(cursor - 1);
    else if (event.keyCode === 39) move(cursor + 1);
    else return;
    event.preventDefault();
    for (const handler of handlers.get('kwe_onCursorMove') ?? []) handler();
  },
  onKeyUp() {},
  EnterText: (codes: readonly number[]) => replaceSelection(String.fromCodePoint(...codes)),
  // Replaces what stands right before the cursor. Code points are turned into a string before they
  // are counted, because one outside the basic plane takes two places in the text.
  CorrectEnterText: (removed: readonly number[], codes: readonly number[]) =>
    replace(state.cursor - String.fromCodePoint(...removed).length, state.cursor, String.fromCodePoint(...codes)),
  joinSpaces() {},
  // Takes the length of the array it is given: that many letters before the cursor join the
  // composition. With the cursor at 8 and three codes, it starts at 5. Without an argument it
  // starts empty at the cursor.
  Begin_CompositeInput({ length }: readonly number[] = []) {
    replaceSelection('');
    composed = { start: state.cursor - length, length };
  },
  // Needs `Begin_CompositeInput` first. Each call replaces the whole stretch of the call before,
  // so the new length is kept for the next one.
  Replace_CompositeText(codes: readonly number[]) {
    const { start, length } = composed!;
    replace(start, start + length, String.fromCodePoint(...codes));
    composed = { start, length: state.cursor - start };
  },
  Set_CursorPosInCompositeText() {},
  End_CompositeInput() {
    composed = null;
  },
  // Looks no further than the cursor's own line, and gives nothing while text is selected.
  getTextBeforeCursor: (length: number) =>
    state.anchor === state.cursor ? state.text.slice(0, state.cursor).split('\n').at(-1)!.slice(-length) : '',
  getTextAfterCursor: (length: number) =>
    state.anchor === state.cursor ? state.text.slice(state.cursor).split('\n')[0]!.slice(0, length) : '',
} satisfies TextInputApi & TouchApi & Record<string, unknown>;

/**
 * Takes Shift and the click count from the global mouse event, which `mouse.down` fills before it
 * calls this. With more than one click both ends move outwards over word characters; beyond either
 * end of the text the lookup gives '', which stops the loops.
 */
const press = (x: number, y: number): void => {
  state.cursor = offsetAt(x, y);
  if (!global_mouseEvent.ShiftKey) state.anchor = state.cursor;
  if (global_mouseEvent.ClickCount > 1) {
    const isWord = (at: number): boolean => /\w/.test(state.text[at] ?? '');
    while (isWord(state.anchor - 1)) state.anchor--;
    while (isWord(state.cursor)) state.cursor++;
  }
  paint();
};
const drag = (x: number, y: number): void => {
  state.cursor = offsetAt(x, y);
  paint();
};

/**
 * Window pixels to page points: the scroll offset is added before the zoom is divided out. At 200
 * percent with `scrollX` 60, x = 100 becomes 160 / 2 = 80.
 */
const toPage = (x: number, y: number): PagePoint => ({
  X: (x + state.scrollX) / scale(),
  Y: (y + state.scrollY) / scale(),
  Page: 0,
});

const mouse = {
  down(event: PointerInput) {
    check_MouseDownEvent(event, true);
    global_mouseEvent.LockMouse();
    const { X, Y } = toPage(global_mouseEvent.X, global_mouseEvent.Y);
    press(X, Y);
  },
  move(event: PointerInput) {
    check_MouseMoveEvent(event);
    const { X, Y } = toPage(global_mouseEvent.X, global_mouseEvent.Y);
    if (global_mouseEvent.IsPressed && global_mouseEvent.Sender === canvas) drag(X, Y);
  },
  up(event: PointerInput) {
    check_MouseUpEvent(event);
  },
};

const view: TouchView = {
  NoneRepaintPages: false,
  m_bIsFullRepaint: false,
  OnScroll: resize,
  IsUpdateOverlayOnlyEndReturn: false,
  StartUpdateOverlay() {},
  EndUpdateOverlay() {},
  OnUpdateOverlay() {},
};

const delegate: TouchDelegate = {
  HtmlPage: view,
  DrawingDocument: {},
  LogicDocument: null,
  ConvertCoordsFromCursor: toPage,
  // The reverse of `toPage`: 80 × 2 - 60 gives 100 again.
  ConvertCoordsToCursor: (x, y) => ({ X: x * scale() - state.scrollX, Y: y * scale() - state.scrollY }),
  GetSelectionTransform: () => null,
  // Gives two rectangles without width, one at each end of the selection, with the earlier offset
  // first whichever way it was made.
  GetSelectionRectsBounds(): SelectionRects | null {
    if (state.anchor === state.cursor) return null;
    const rect = (offset: number) => {
      const { line, column } = placeOf(offset);
      return { X: margin + column * letter.width, Y: margin + line * letter.height, W: 0, H: letter.height, Page: 0 };
    };
    return {
      Start: rect(Math.min(state.anchor, state.cursor)),
      End: rect(Math.max(state.anchor, state.cursor)),
    };
  },
  GetObjectTrack: () => false,
  LeaveHandles: () => false,
  AddObject: () => false,
  GetZoom: () => state.zoom,
  SetZoom(percent) {
    state.zoom = percent;
    resize();
  },
  GetZoomFit: () => 50,
  GetContextMenuType: () =>
    state.anchor === state.cursor ? MobileTouchContextMenuType.Target : MobileTouchContextMenuType.Select,
  GetContextMenuPosition: () => ({
    X: 0,
    Y: 0,
    Mode: MobileTouchContextMenuType.Select,
    Box: { left: 0, top: 0, right: 0, bottom: 0 },
  }),
  GetContextMenuInfo() {},
  Logic_GetNearestPos: (): NearestPosition | null => null,
  Logic_MoveCursorToNearestPos() {},
  IsInSelection: () => false,
  Logic_StartSelection: press,
  FollowDrag() {},
  StopDrag() {},
  CancelDrag() {},
  ShowLens() {},
  Logic_OnMouseDown: press,
  Logic_OnMouseMove: drag,
  Logic_OnMouseUp() {},
  Drawing_OnMouseDown: mouse.down,
  Drawing_OnMouseMove: mouse.move,
  Drawing_OnMouseUp: mouse.up,
  GetScroll: () => ({ x: state.scrollX, y: state.scrollY, maxX: horizontal.maxScrollX, maxY: vertical.maxScrollY }),
  // Reported positions are negative once the page has scrolled, hence the changed signs. A gesture
  // locked to one direction leaves the other scroll object alone.
  ScrollTo({ x, y, directionLocked, isAnimating }: ScrollReport) {
    view.NoneRepaintPages = isAnimating;
    state.reports++;
    if (directionLocked !== 'h') vertical.scrollToY(-y);
    if (directionLocked !== 'v') horizontal.scrollToX(-x);
  },
};

const touch = new CMobileTouchManager(api, delegate);
touch.isDesktopMode = !isPhone;

// On some phones the hidden input lies over the canvas: the element around both hears every touch.
const surface = document.querySelector<HTMLElement>('#view')!;
// A listener that isn't passive may call `preventDefault`, with which the touch manager can hold
// back the browser's own scrolling.
surface.addEventListener('touchstart', (event) => touch.mainOnTouchStart(event), { passive: false });
surface.addEventListener('touchmove', (event) => touch.mainOnTouchMove(event), { passive: false });
surface.addEventListener('touchend', (event) => touch.mainOnTouchEnd(event), { passive: false });
surface.addEventListener('touchcancel', (event) => touch.mainOnTouchEnd(event), { passive: false });
// Stopping the default keeps the browser from moving the focus on a click, so key events are
// switched on by hand.
canvas.onmousedown = (event) => {
  event.preventDefault();
  api.kwe_enableKeyEvents(true);
  mouse.down(event);
};
canvas.onmousemove = mouse.move;
canvas.onmouseup = mouse.up;
canvas.addEventListener('wheel', (event) => vertical.evt_mousewheel(event), { passive: false });
// Events on the canvas bubble up to the window as well. The check leaves them to the canvas's own
// handlers, so none is handled twice.
window.addEventListener('mousemove', (event) => event.target !== canvas && Window_OnMouseMove(event));
window.addEventListener('mouseup', (event) => event.target !== canvas && Window_OnMouseUp(event));

/**
 * Stands before the first `resize()`, because `paint` reads it and a `let` can't be read before
 * its declaration. It stays null until the fonts are there, hence the `?.` where it is used.
 */
let input: ReturnType<typeof InitBrowserInputContext> | null = null;
window.addEventListener('resize', resize);
resize();
await useFonts(['Arial'], 'abc');
input = InitBrowserInputContext(api, 'cursor', 'view');
Object.assign(window, { input });
setEditor(api);
EditorActionSpeaker.run();
if (!isPhone) api.kwe_enableKeyEvents(true);
// The first painting with `input` in place, which lets it move to the cursor.
paint();
document.body.dataset['done'] = '';
