import { g_inputContext } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { hitToHandles } from '../../common/interaction/handles.ts';
import type { PointerInput } from '../../common/view/pointer/events.ts';
import {
  check_MouseDownEvent,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  checkMouseWhell,
  global_mouseEvent,
  Window_OnMouseMove,
  Window_OnMouseUp,
} from '../../common/view/pointer/mouse.ts';
import { followTrackpad } from '../../common/view/pointer/trackpad.ts';
import type { PagePoint } from '../../common/view/touch/types.ts';
import type { CEditorPage } from './CEditorPage.ts';

/** What mice, pens, fingers and wheels do over the pages. */
export const pagePointer = methodsOf<CEditorPage>()({
  /** Phones may have the text input over the pages: what is done to it is meant for them. */
  isOnPages({ target }: Event): boolean {
    return (
      target === this.m_oOverlay || (target instanceof Node && Boolean(g_inputContext?.HtmlArea?.contains(target)))
    );
  },

  listen(): void {
    const { element } = this;
    const isTouch = (event: PointerEvent): boolean => event.pointerType === 'touch';
    const onPages = (name: keyof HTMLElementEventMap, run: (event: PointerEvent) => void): void =>
      element.addEventListener(name, (event) => {
        if (this.isOnPages(event)) run(event as PointerEvent);
      });
    onPages('pointerdown', (event) => {
      // The finger of a press that is repeated has left the screen.
      if (event.isTrusted) (event.target as Element).setPointerCapture(event.pointerId);
      this.fingers.isFinger = isTouch(event);
      global_mouseEvent.isFinger = this.fingers.isFinger;
      if (event.pointerType === 'pen') this.touchPen.hasStylus = true;
      if (!isTouch(event)) this.onMouseDown(event);
      else if (!this.touchPen.start(event)) this.MobileTouchManager.mainOnTouchStart(event);
    });
    onPages('pointermove', (event) => {
      if (!isTouch(event)) for (const sample of this.samplesOf(event)) this.onMouseMove(sample);
      else if (!this.touchPen.move(event)) this.MobileTouchManager.mainOnTouchMove(event);
    });
    onPages('pointerup', (event) => {
      if (!isTouch(event)) this.onMouseUp(event);
      else if (!this.touchPen.end(event)) this.MobileTouchManager.mainOnTouchEnd(event);
    });
    element.addEventListener('pointerleave', (event) => {
      if (!isTouch(event)) this.m_oLogicDocument?.UpdateCursorType();
    });
    onPages('pointercancel', (event) => {
      if (isTouch(event) && !this.touchPen.end(event)) this.MobileTouchManager.mainOnTouchEnd(event);
    });
    // A press on a canvas would take the focus from the text input.
    onPages('mousedown', (event) => event.preventDefault());
    onPages('contextmenu', (event) => event.preventDefault());
    // The browser would select in the text input by itself.
    element.addEventListener(
      'touchstart',
      (event) => {
        if (event.target !== this.m_oOverlay && this.isOnPages(event)) event.preventDefault();
      },
      { passive: false },
    );
    element.addEventListener('wheel', (event) => this.onMouseWhell(event), { passive: false });
    followTrackpad(element, (factor, point) => this.zoomAt(this.m_nZoomValue * factor, point));
    window.addEventListener('pointermove', (event) => Window_OnMouseMove(event));
    window.addEventListener('pointerup', (event) => Window_OnMouseUp(event));
  },

  /** Between two frames, a quick hand is at many places. A line that it draws goes through all of them. */
  samplesOf(event: PointerEvent): readonly PointerEvent[] {
    const samples = this.m_oApi.isInkDrawerOn() || this.m_oApi.isStartAddShape ? event.getCoalescedEvents?.() : null;
    return samples?.length ? samples : [event];
  },

  /** Handles of what is selected are taken where they are seen, which may be beyond the edge of their page. */
  pointer(): PagePoint {
    const place = this.toPage(global_mouseEvent.X, global_mouseEvent.Y);
    const { m_oLogicDocument: document, map } = this;
    if (!document || document.pointerMode) return place;
    for (const Page of [place.Page - 1, place.Page + 1]) {
      const controller = map.pages[Page] && document.getGraphicController(Page);
      if (!controller?.hasDrawings() || controller.isBusy || !controller.drawingObjects.canEdit()) continue;
      const { X, Y } = this.m_oDrawingDocument.ConvertCoordsToAnotherPage(place.X, place.Y, place.Page, Page);
      if (controller.getFramedArray(Page).some((drawing) => hitToHandles(drawing, X, Y))) return { X, Y, Page };
    }
    return place;
  },

  onMouseDown(event: PointerInput): void {
    g_inputContext?.endComposition();
    // A finger raises the keyboard only where it is wanted.
    const isFocused = !this.MobileTouchManager.isTouchingInProcess && !this.touchPen.isDrawing;
    this.m_oApi.kwe_enableKeyEvents(true, isFocused);
    if (!isFocused) g_inputContext?.leaveInterface();
    check_MouseDownEvent(event, true);
    global_mouseEvent.LockMouse();
    const { X, Y, Page } = this.pointer();
    this.StartUpdateOverlay();
    this.m_oLogicDocument?.OnMouseDown(global_mouseEvent, X, Y, Page);
    this.EndUpdateOverlay();
  },

  onMouseMove(event: PointerInput): void {
    check_MouseMoveEvent(event);
    this.movePointer();
    if (global_mouseEvent.IsLocked) this.dragScroller.follow(global_mouseEvent, () => this.movePointer());
  },

  movePointer(): void {
    const { X, Y, Page } = this.pointer();
    this.StartUpdateOverlay();
    this.m_oLogicDocument?.OnMouseMove(global_mouseEvent, X, Y, Page);
    this.EndUpdateOverlay();
  },

  onMouseUp(event: PointerInput): void {
    check_MouseUpEvent(event);
    this.dragScroller.stop();
    const { X, Y, Page } = this.pointer();
    this.StartUpdateOverlay();
    this.m_oLogicDocument?.OnMouseUp(global_mouseEvent, X, Y, Page);
    this.EndUpdateOverlay();
  },

  onMouseWhell(event: WheelEvent): void {
    event.preventDefault();
    if (event.ctrlKey || event.metaKey) {
      this.zoomByWheel(event);
      return;
    }
    const { x, y } = checkMouseWhell(event, { isSupportBidirectional: true, isAllowHorizontal: true });
    this.scrollBy(x, y);
  },
});
