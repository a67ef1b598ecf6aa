import { KweBrowser } from '../../base/browser.ts';
import { g_inputContext } from '../../base/globals.ts';
import { timeOf } from '../../base/LongPress.ts';
import { c_oEditorId } from '../../xml/XmlWriterContext.ts';
import { g_mouse_button_right, type PointerInput, pointerPosition } from '../pointer/events.ts';
import { check_MouseDownEvent, check_MouseMoveEvent, check_MouseUpEvent, global_mouseEvent } from '../pointer/mouse.ts';
import { CTouchScroller } from './CTouchScroller.ts';
import {
  type ContactEvent,
  MobileTouchContextMenuType,
  MobileTouchMode,
  type PagePoint,
  type SelectionRect,
  type TouchApi,
  type TouchDelegate,
  type ViewPoint,
} from './types.ts';

const longPressTime = 750;
const contextMenuDelay = 500;
/** How much larger than that of a mouse the reach of a finger is. */
const fingerReach = 5;
const largestDesktopMinimum = 50;

export const firstContact = (event: ContactEvent): PointerInput => event.touches?.[0] ?? event;
export const lastContact = (event: ContactEvent): PointerInput => event.changedTouches?.[0] ?? event;

/** Runs with the tolerances of a finger in place of those of a mouse. */
export function withFingerReach<Result>(run: () => Result): Result {
  global_mouseEvent.KoefPixToMM = fingerReach;
  try {
    return run();
  } finally {
    global_mouseEvent.KoefPixToMM = 1;
  }
}

/** Reads touch and pen contacts: what they take hold of, when they zoom, and when they ask for a menu. */
export class CMobileTouchManagerBase {
  readonly Api: TouchApi;
  readonly delegate: TouchDelegate;
  Mode: MobileTouchMode = MobileTouchMode.None;
  isDesktopMode = false;
  desktopTouchState = false;
  MoveAfterDown = false;
  /** In pixels. */
  MoveMinDist = 10;
  TimeDown = 0;
  DownPoint: PagePoint | null = null;
  DownPointOriginal: ViewPoint = { X: 0, Y: 0 };
  readonly TouchScroller: CTouchScroller;
  ScrollerElementId = 'mobile_scroller_id';
  SelectEnabled = true;
  RectSelect1: SelectionRect | null = null;
  RectSelect2: SelectionRect | null = null;
  RectSelectType = 0;
  /** In pixels. */
  TrackTargetEps = 20;
  DragSelect = 0;
  ZoomValue = 100;
  ZoomValueMin = 50;
  ZoomValueMax = 300;
  ZoomDistance = 0;
  /** The place of the document between the two contacts: it stays there. */
  ZoomPlace: PagePoint | null = null;
  readonly pointerTouchesCoords = new Map<number, ViewPoint>();
  ContextMenuShowTimerId: ReturnType<typeof setTimeout> | -1 = -1;
  isShowingContextMenu = false;
  ContextMenuLastMode: MobileTouchContextMenuType = MobileTouchContextMenuType.None;
  isCheckFocusOnClick = false;
  isCheckFocusOnClickValue = false;
  isGlassDrawed = false;
  /** A touch is being handled: what the editor's mouse handlers get now is made by the manager, no contact. */
  isTouchingInProcess = false;

  constructor(api: TouchApi, delegate: TouchDelegate) {
    this.Api = api;
    this.delegate = delegate;
    this.TouchScroller = new CTouchScroller(delegate);
  }

  /** Whether a contact on a desktop screen is a touch rather than a mouse event. */
  checkTouchEvent(event?: ContactEvent | null, checkPen = false): boolean {
    if (!event || !this.isDesktopMode || this.isTouchingInProcess) return false;
    const isTouch = event.pointerType === 'touch' || (event.pointerType === 'pen' && checkPen);
    this.desktopTouchState = isTouch && !this.isDrawingTool();
    return this.desktopTouchState;
  }

  /** Whether the pointer draws at the moment: a line of a table, a shape, or ink. */
  isDrawingTool(): boolean {
    const { Api: api } = this;
    const isTablePen = api.editorId === c_oEditorId.Word && Boolean(api.isDrawTableMode?.());
    return isTablePen || Boolean(api.isStartAddShape) || api.isInkDrawerOn();
  }

  /** Whether a long press on a desktop ends. With its event, it becomes a click of the right button. */
  checkDesktopModeContextMenuEnd(event?: ContactEvent, time = timeOf(event ?? {})): boolean {
    const isLongPress = this.isDesktopMode && !this.MoveAfterDown && time - this.TimeDown > longPressTime;
    if (!event || !isLongPress) return isLongPress;
    const contact = lastContact(event);
    const wasInProcess = this.isTouchingInProcess;
    this.isTouchingInProcess = true;
    global_mouseEvent.ButtonOverride = g_mouse_button_right;
    try {
      this.delegate.Drawing_OnMouseDown(contact);
      this.delegate.Drawing_OnMouseUp(contact);
    } finally {
      global_mouseEvent.ButtonOverride = -1;
      this.isTouchingInProcess = wasInProcess;
    }
    return true;
  }

  CreateScrollerDiv(wrapper: HTMLElement): HTMLElement {
    const scroller = document.createElement('div');
    scroller.id = this.ScrollerElementId;
    scroller.style.cssText = `
      position: absolute; z-index: -1; margin: 0; padding: 0; width: 100%; height: 100%; display: block;
      transform: translateZ(0); -webkit-tap-highlight-color: transparent; touch-action: none;
      -webkit-touch-callout: none; -webkit-user-select: none; user-select: none;
      -webkit-text-size-adjust: none; text-size-adjust: none`;
    wrapper.append(scroller);
    return scroller;
  }

  /** A place of the selection on its page, as the transform of its text puts it. */
  protected transformed(x: number, y: number, { Page: page, Transform }: SelectionRect): PagePoint {
    const transform = Transform ?? this.delegate.GetSelectionTransform();
    if (!transform || transform.IsIdentity()) return { X: x, Y: y, Page: page };
    return { X: transform.TransformPointX(x, y), Y: transform.TransformPointY(x, y), Page: page };
  }

  /** Takes an end of the selection, when the contact is on one. */
  CheckSelectTrack(): boolean {
    const { RectSelect1: start, RectSelect2: end } = this;
    if (!this.SelectEnabled || !start || !end) return false;
    const isNear = (x: number, y: number, rect: SelectionRect): boolean => {
      const place = this.transformed(x, y, rect);
      const point = this.delegate.ConvertCoordsToCursor(place.X, place.Y, place.Page);
      const { X, Y } = global_mouseEvent;
      return Math.abs(X - point.X) < this.TrackTargetEps && Math.abs(Y - point.Y) < this.TrackTargetEps;
    };
    if (isNear(start.X, start.Y, start)) this.DragSelect = 1;
    else if (isNear(end.X + end.W, end.Y + end.H, end)) this.DragSelect = 2;
    else return false;
    this.Mode = MobileTouchMode.Select;
    return true;
  }

  /** Takes a drawing, when the contact is on one that can be moved. */
  CheckObjectTrack(): boolean {
    const { X, Y, Page } = this.delegate.ConvertCoordsFromCursor(global_mouseEvent.X, global_mouseEvent.Y);
    const isOnDrawing = withFingerReach(() => this.delegate.GetObjectTrack(X, Y, Page, true));
    this.Mode = isOnDrawing ? MobileTouchMode.FlowObj : MobileTouchMode.None;
    return isOnDrawing;
  }

  CheckZoomCriticalValues(zoomMin?: number): void {
    if (zoomMin !== undefined) {
      this.ZoomValueMin = zoomMin;
      return;
    }
    const fit = this.delegate.GetZoomFit();
    const isDesktop = this.isDesktopMode && !this.Api.isMobileVersion;
    this.ZoomValueMin = isDesktop ? Math.min(fit, largestDesktopMinimum) : fit;
    if (this.ZoomValue >= this.ZoomValueMin) return;
    this.ZoomValue = this.ZoomValueMin;
    this.delegate.SetZoom(this.ZoomValue);
  }

  clearContextMenuTimer(): void {
    if (this.ContextMenuShowTimerId !== -1) clearTimeout(this.ContextMenuShowTimerId);
    this.ContextMenuShowTimerId = -1;
  }

  SendShowContextMenu(): void {
    this.clearContextMenuTimer();
    this.isShowingContextMenu = true;
    this.ContextMenuShowTimerId = setTimeout(() => {
      this.ContextMenuShowTimerId = -1;
      const { X, Y, Mode, Box } = this.delegate.GetContextMenuPosition();
      const context = g_inputContext;
      if (context) context.isGlobalDisableFocus = true;
      try {
        this.Api.sendEvent('kwe_onShowPopMenu', X, Y, Mode, Box);
      } finally {
        if (context) context.isGlobalDisableFocus = false;
      }
    }, contextMenuDelay);
  }

  CheckSelectRects(): void {
    this.RectSelect1 = this.RectSelect2 = null;
    const bounds = this.delegate.GetSelectionRectsBounds();
    const { Start: start, End: end } = bounds ?? {};
    if (!start || !end) return;
    if (start.W === 0 && start.H === 0 && end.W === 0 && end.H === 0) return;
    this.RectSelect1 = start;
    this.RectSelect2 = end;
    this.RectSelectType = bounds?.Type ?? 0;
  }

  /** Notes where the contacts of pointer events are; touch events bring the list themselves. */
  checkPointerEvent(event: ContactEvent): void {
    if (event.touches || event.pointerId === undefined) return;
    if (event.type === 'pointerup' || event.type === 'pointercancel') {
      this.pointerTouchesCoords.delete(event.pointerId);
      return;
    }
    const point = pointerPosition(event);
    if (point) this.pointerTouchesCoords.set(event.pointerId, point);
  }

  getPointerCount(event: ContactEvent): number {
    return event.touches ? event.touches.length : this.pointerTouchesCoords.size;
  }

  /** Where two contacts are; null without two. */
  private pointerPair(event: ContactEvent): readonly [ViewPoint, ViewPoint] | null {
    const points = event.touches
      ? [event.touches[0], event.touches[1]].map((touch) => (touch ? pointerPosition(touch) : null))
      : [...this.pointerTouchesCoords.values()];
    const [first, second] = points;
    return first && second ? [first, second] : null;
  }

  protected getPointerCenter(event: ContactEvent): ViewPoint | null {
    const [first, second] = this.pointerPair(event) ?? [];
    return first && second ? { X: (first.X + second.X) / 2, Y: (first.Y + second.Y) / 2 } : null;
  }

  /** How far apart two contacts are; 0 without two. */
  getPointerDistance(event: ContactEvent, isFixCenter = false): number {
    const [first, second] = this.pointerPair(event) ?? [];
    if (!first || !second) return 0;
    const renderer = isFixCenter ? this.renderer : null;
    if (renderer) renderer.fixedZoomCenter = this.getPointerCenter(event);
    return Math.hypot(first.X - second.X, first.Y - second.Y);
  }

  protected get renderer() {
    const isRenderer = Boolean(this.delegate.IsNativeViewer?.());
    return isRenderer ? (this.delegate.HtmlPage.m_oDrawingDocument?.m_oDocumentRenderer ?? null) : null;
  }

  stopEvent(event: ContactEvent): void {
    if (event.cancelable !== false) event.preventDefault?.();
    event.stopPropagation?.();
  }

  /** Takes a press into the mouse record. */
  protected takeStart(event: ContactEvent): void {
    this.checkPointerEvent(event);
    withFingerReach(() => check_MouseDownEvent(firstContact(event), true, timeOf(event)));
    global_mouseEvent.LockMouse();
    this.MoveAfterDown = false;
    this.TimeDown = timeOf(event);
    const { X, Y } = global_mouseEvent;
    this.DownPointOriginal = { X, Y };
    this.DownPoint = this.delegate.ConvertCoordsFromCursor(X, Y);
  }

  protected takeMove(event: ContactEvent): void {
    this.checkPointerEvent(event);
    withFingerReach(() => check_MouseMoveEvent(firstContact(event)));
    const { X, Y } = this.DownPointOriginal;
    const distance = Math.max(Math.abs(global_mouseEvent.X - X), Math.abs(global_mouseEvent.Y - Y));
    if (distance > this.MoveMinDist) this.MoveAfterDown = true;
  }

  protected takeEnd(event: ContactEvent): void {
    this.checkPointerEvent(event);
    check_MouseUpEvent(lastContact(event), timeOf(event));
  }

  protected startZoom(event: ContactEvent): void {
    this.Mode = MobileTouchMode.Zoom;
    this.TouchScroller.stop();
    this.delegate.HtmlPage.NoneRepaintPages = true;
    this.ZoomDistance = this.getPointerDistance(event, true);
    this.ZoomValue = this.delegate.GetZoom();
    this.CheckZoomCriticalValues();
    const center = this.getPointerCenter(event);
    this.ZoomPlace = center && this.delegate.ConvertCoordsFromCursor(center.X, center.Y);
  }

  /** Zooms as far as the two contacts moved apart. False when there are no two any more. */
  protected moveZoom(event: ContactEvent): boolean {
    if (this.getPointerCount(event) < 2) {
      this.endZoom();
      return false;
    }
    const zoom = Math.trunc((this.ZoomValue * (this.getPointerDistance(event) || 1)) / (this.ZoomDistance || 1));
    const center = this.getPointerCenter(event) ?? undefined;
    this.delegate.SetZoom(Math.min(Math.max(zoom, this.ZoomValueMin), this.ZoomValueMax), center, this.ZoomPlace);
    return true;
  }

  protected endZoom(): void {
    const { HtmlPage: view } = this.delegate;
    view.NoneRepaintPages = false;
    const { renderer } = this;
    if (renderer) {
      renderer.Repaint();
      renderer.fixedZoomCenter = null;
    }
    view.m_bIsFullRepaint = true;
    view.OnScroll();
    this.Mode = MobileTouchMode.None;
  }

  onTouchStart_renderer(event: ContactEvent): boolean {
    this.takeStart(event);
    if (this.getPointerCount(event) > 1) this.startZoom(event);
    else {
      this.Mode = MobileTouchMode.Scroll;
      this.TouchScroller.touchStart(event);
    }
    this.stopEvent(event);
    return false;
  }

  onTouchMove_renderer(event: ContactEvent): boolean {
    this.takeMove(event);
    if (this.Mode === MobileTouchMode.Scroll) this.TouchScroller.touchMove(event);
    else if (this.Mode === MobileTouchMode.Zoom && !this.moveZoom(event)) return true;
    this.stopEvent(event);
    return false;
  }

  onTouchEnd_renderer(event: ContactEvent): boolean {
    this.takeEnd(event);
    if (this.Mode === MobileTouchMode.Scroll) {
      this.Mode = MobileTouchMode.None;
      this.TouchScroller.touchEnd(event);
      if (!this.MoveAfterDown) this.Api.sendEvent('kwe_onTapEvent', event);
    } else if (this.Mode === MobileTouchMode.Zoom) this.endZoom();
    if (!KweBrowser.isAndroid) this.stopEvent(event);
    return false;
  }

  /** Puts the cursor where the contact is. */
  MoveCursorToPoint(): void {
    const { delegate } = this;
    const { X, Y, Page } = delegate.ConvertCoordsFromCursor(global_mouseEvent.X, global_mouseEvent.Y);
    const { ClickCount } = global_mouseEvent;
    global_mouseEvent.ClickCount = 1;
    try {
      const position = delegate.Logic_GetNearestPos(X, Y, Page);
      if (!position) return;
      delegate.DrawingDocument.NeedScrollToTargetFlag = true;
      this.delegate.Logic_MoveCursorToNearestPos(position);
      delegate.LogicDocument?.Document_UpdateSelectionState();
    } finally {
      delegate.DrawingDocument.NeedScrollToTargetFlag = false;
      global_mouseEvent.ClickCount = ClickCount;
    }
  }

  /** Raises the keyboard, unless the last tap was on something that takes no text. Selected text leaves it as it is. */
  showKeyboard(isForce = false): void {
    const context = g_inputContext;
    if (!context) return;
    const { Target, Select } = MobileTouchContextMenuType;
    const isWanted = this.ContextMenuLastMode === Target && this.Api.canEnterText();
    if (!isForce && !isWanted) {
      if (this.ContextMenuLastMode === Select) this.takeKeys();
      else this.hideKeyboard();
      return;
    }
    context.showKeyboard();
    if (this.isCheckFocusOnClick) this.isCheckFocusOnClickValue = true;
  }
  /** What was tapped takes no text. */
  protected hideKeyboard(): void {
    if (this.Api.isMobileVersion) g_inputContext?.getFocusElement()?.blur();
    this.takeKeys();
  }
  /** The keys of a keyboard that lies beside the screen go to the document; that on the screen stays as it is. */
  private takeKeys(): void {
    const element = g_inputContext?.getFocusElement();
    // They stay with a field of its own that was tapped.
    const isTaken = document.activeElement === element || document.activeElement?.matches('input, textarea, select');
    if (!KweBrowser.isAndroid || !element || isTaken) return;
    g_inputContext?.preventVirtualKeyboard();
    element.focus({ preventScroll: true });
  }
}
