import { KweBrowser } from '../../base/browser.ts';
import { g_inputContext } from '../../base/globals.ts';
import { LongPress, timeOf } from '../../base/LongPress.ts';
import type { PointerInput } from '../pointer/events.ts';
import { global_mouseEvent } from '../pointer/mouse.ts';
import { CMobileTouchManagerBase, firstContact, lastContact, withFingerReach } from './CMobileTouchManagerBase.ts';
import {
  type ContactEvent,
  type ContextMenuInfo,
  MobileTouchContextMenuType,
  MobileTouchMode,
  type PagePoint,
  type ViewPoint,
} from './types.ts';

/** A finger that rests so long on a phone selects the word under it. */
const selectWordTime = 500;
/** The end that stays is looked for so far within the selection, in millimetres: on its edge, another cell may begin. */
const inset = 0.2;
const samePlace = 0.01;
/** How much nearer than the whole width a double tap goes, and what is no difference yet. */
const nearFactor = 2;
const sameZoom = 1.05;
/** A move so much longer across than along takes a line between columns. */
const sideways = 2;
/** Where such a move scrolls, too, the finger rests on the line before. */
const holdTime = 250;

const isSamePlace = (one: PagePoint | null, other: PagePoint | null): boolean =>
  one !== null && one.Page === other?.Page && Math.hypot(one.X - other.X, one.Y - other.Y) < samePlace;

/** The touch manager of the editors that show pages: text documents and presentations. */
export class CMobileTouchManager extends CMobileTouchManagerBase {
  /** From the contact to the place in the text that it drags. */
  private selectOffset: ViewPoint = { X: 0, Y: 0 };
  private isSelecting = false;
  /** The contact rested until it selected a word. */
  private isLongPress = false;
  private isGripTaken = false;
  /** Where the last tap took the cursor. */
  private tapped: PagePoint | null = null;
  private readonly longPress = new LongPress(selectWordTime);
  private readonly focusOnClick = (): void => {
    if (this.isCheckFocusOnClickValue) g_inputContext?.getFocusElement()?.focus({ preventScroll: true });
    this.isCheckFocusOnClickValue = false;
  };

  /** Some browsers raise the keyboard only for a focus that a click gives. */
  private addHandlersOnClick(): void {
    if (this.isCheckFocusOnClick) document.addEventListener('click', this.focusOnClick, { once: true });
  }

  removeHandlersOnClick(): void {
    this.isCheckFocusOnClickValue = false;
    if (this.isCheckFocusOnClick) document.removeEventListener('click', this.focusOnClick);
  }

  /** Runs a handler with the overlay painted once, at its end. */
  private withOverlay(run: () => boolean, beforeEnd?: () => void): boolean {
    const { HtmlPage: view } = this.delegate;
    view.IsUpdateOverlayOnlyEndReturn = true;
    view.StartUpdateOverlay();
    this.isTouchingInProcess = true;
    try {
      return run();
    } finally {
      this.isTouchingInProcess = false;
      view.IsUpdateOverlayOnlyEndReturn = false;
      beforeEnd?.();
      view.EndUpdateOverlay();
    }
  }

  mainOnTouchStart(event: ContactEvent): boolean {
    if (g_inputContext?.externalChangeFocus()) return false;
    this.removeHandlersOnClick();
    if (!this.Api.isMobileVersion && !this.Api.kwe_IsFocus()) this.Api.kwe_enableKeyEvents(true);
    return this.withOverlay(() => this.onTouchStart(event));
  }

  mainOnTouchMove(event: ContactEvent): boolean {
    this.longPress.catchUp(event);
    return this.withOverlay(() => this.onTouchMove(event));
  }

  mainOnTouchEnd(event: ContactEvent): boolean {
    if (event.type !== 'pointercancel') this.longPress.catchUp(event);
    const result = this.withOverlay(
      () => this.onTouchEnd(event),
      () => {
        if (this.isGlassDrawed) this.delegate.ShowLens(null);
        this.isGlassDrawed = false;
      },
    );
    this.checkDesktopModeContextMenuEnd(event);
    return result;
  }

  onTouchStart(event: ContactEvent): boolean {
    if (this.renderer) return this.onTouchStart_renderer(event);
    this.takeStart(event);
    this.clearContextMenuTimer();
    this.longPress.end();
    this.isShowingContextMenu = false;
    this.isLongPress = false;
    if (this.getPointerCount(event) > 1) {
      // The first finger has only zoomed with the second one.
      if (this.Mode === MobileTouchMode.FlowObj) this.delegate.CancelDrag();
      this.releaseColumn();
      this.endTrack(event);
      this.startZoom(event);
    } else if (this.CheckSelectTrack()) this.startSelect();
    else if (!this.Api.isViewMode && this.CheckObjectTrack())
      withFingerReach(() => this.press(event, firstContact(event), global_mouseEvent.ClickCount));
    else {
      this.Mode = MobileTouchMode.Scroll;
      this.TouchScroller.touchStart(event);
      if (!this.isDesktopMode && !this.TouchScroller.isCaught) this.waitForWord(event);
    }
    this.stopEvent(event);
    return false;
  }

  onTouchMove(event: ContactEvent): boolean {
    if (this.renderer) return this.onTouchMove_renderer(event);
    const wasMoving = this.MoveAfterDown;
    this.takeMove(event);
    if (this.MoveAfterDown) this.longPress.end();
    if (!wasMoving && this.MoveAfterDown) this.takeColumn(event);
    switch (this.Mode) {
      case MobileTouchMode.Scroll:
        if (this.MoveAfterDown) this.TouchScroller.touchMove(event);
        break;
      case MobileTouchMode.Zoom:
        if (!this.moveZoom(event)) return true;
        break;
      case MobileTouchMode.Select:
        if (this.MoveAfterDown) {
          this.moveSelect();
          this.delegate.FollowDrag(() => this.withOverlay(() => Boolean(this.moveSelect())));
        }
        break;
      case MobileTouchMode.FlowObj:
        // A finger that taps trembles: that moves nothing yet.
        if (this.MoveAfterDown) this.delegate.Drawing_OnMouseMove(firstContact(event));
        break;
      case MobileTouchMode.Column: {
        const { X, Y, Page } = this.delegate.ConvertCoordsFromCursor(global_mouseEvent.X, global_mouseEvent.Y);
        this.delegate.Logic_OnMouseMove(X, Y, Page);
        break;
      }
    }
    this.stopEvent(event);
    return false;
  }

  onTouchEnd(event: ContactEvent): boolean {
    if (this.renderer) return this.onTouchEnd_renderer(event);
    const { Mode: mode } = this;
    const { ClickCount: clicks } = global_mouseEvent;
    this.longPress.end();
    this.takeEnd(event);
    if (event.type === 'pointercancel') this.releaseColumn();
    const isTap = !this.MoveAfterDown && !this.isLongPress && event.type !== 'pointercancel';
    // Beside handles, it shows only at the end that the contact rested for a word and the menu.
    const isShort = this.isDesktopMode || timeOf(event) - this.TimeDown < selectWordTime;
    if (mode === MobileTouchMode.Zoom) this.endZoom();
    else if (mode === MobileTouchMode.Scroll) {
      this.Mode = MobileTouchMode.None;
      this.TouchScroller.touchEnd(event);
      if (isTap && !this.TouchScroller.isCaught) this.tap(event, clicks);
    } else {
      this.endTrack(event);
      this.CheckSelectRects();
      // At an end of the selection, and where handles stand off, the contact is meant for the text there.
      const isSelect = mode === MobileTouchMode.Select && !this.isGripTaken;
      const isDrawing = mode === MobileTouchMode.FlowObj;
      if (isTap && (isSelect || (isDrawing && this.leaveHandles()))) {
        if (isShort) this.tap(event, clicks);
        else {
          this.selectWord();
          this.Mode = MobileTouchMode.None;
          this.askForMenu();
        }
      } else if (isTap && isDrawing && isShort && this.isCursorShown()) this.showKeyboard();
      else if (mode !== MobileTouchMode.Column && (mode !== MobileTouchMode.None || this.isLongPress))
        this.askForMenu();
    }
    this.isGripTaken = false;
    if (!KweBrowser.isAndroid) this.stopEvent(event);
    return false;
  }

  /** A contact that leaves sideways from a line between columns takes it along. */
  private takeColumn(event: ContactEvent): void {
    const { X, Y } = this.DownPointOriginal;
    const isSideways = Math.abs(global_mouseEvent.X - X) > sideways * Math.abs(global_mouseEvent.Y - Y);
    if (this.Mode !== MobileTouchMode.Scroll || !isSideways || this.Api.isViewMode) return;
    if (this.delegate.GetScroll().maxX > 0 && timeOf(event) - this.TimeDown < holdTime) return;
    const { X: x, Y: y, Page } = this.DownPoint!;
    if (!withFingerReach(() => this.delegate.GrabColumn?.(x, y, Page))) return;
    this.TouchScroller.stop();
    this.Mode = MobileTouchMode.Column;
  }

  private releaseColumn(): void {
    if (this.Mode !== MobileTouchMode.Column) return;
    this.delegate.ReleaseColumn?.();
    this.Mode = MobileTouchMode.None;
  }

  /** Handles stand off for fingers, over what is beside a drawing. */
  private leaveHandles(): boolean {
    const { X, Y, Page } = this.DownPoint!;
    return withFingerReach(() => this.delegate.LeaveHandles(X, Y, Page));
  }

  /** Presses the button of the mouse. The editor's handler counts the click again. */
  private press(event: ContactEvent, contact: PointerInput, clicks: number): void {
    const { X, Y } = global_mouseEvent;
    const LastClickTime = clicks > 1 ? performance.now() : -1;
    Object.assign(global_mouseEvent, { ClickCount: clicks - 1, LastClickTime, LastX: X, LastY: Y });
    this.delegate.Drawing_OnMouseDown(contact);
    // However long the answer has taken, the next tap comes so long after this one.
    global_mouseEvent.LastClickTime = timeOf(event);
  }

  /** A tap on the text of a selected drawing has taken the cursor there. */
  private isCursorShown(): boolean {
    this.ContextMenuLastMode = this.delegate.GetContextMenuType();
    return this.ContextMenuLastMode === MobileTouchContextMenuType.Target;
  }

  private askForMenu(): void {
    this.ContextMenuLastMode = this.delegate.GetContextMenuType();
    if (this.ContextMenuLastMode > MobileTouchContextMenuType.None) this.SendShowContextMenu();
  }

  private cursorPlace(): PagePoint | null {
    const info: ContextMenuInfo = {};
    this.delegate.GetContextMenuInfo(info);
    return info.targetPos ?? null;
  }

  private isUnderContact(place: PagePoint): boolean {
    const { X, Y } = this.delegate.ConvertCoordsToCursor(place.X, place.Y, place.Page);
    return (
      Math.abs(X - global_mouseEvent.X) < this.TrackTargetEps &&
      Math.abs(Y - global_mouseEvent.Y) < 2 * this.TrackTargetEps
    );
  }

  /**
   * A tap is a click of the mouse, and may raise the keyboard. On what is selected, on the cursor where it stands already,
   * beside a line where the last tap was, too, or on a link, it asks for the menu.
   */
  private tap(event: ContactEvent, clicks: number): void {
    // The long press of a desktop becomes a click of the other button.
    if (this.checkDesktopModeContextMenuEnd(undefined, timeOf(event))) return;
    if (clicks === 2 && this.Api.isViewMode && !this.isDesktopMode) {
      this.zoomByTap();
      this.Api.sendEvent('kwe_onTapEvent', event);
      return;
    }
    const { X, Y, Page } = this.DownPoint!;
    if (clicks === 1 && this.delegate.IsInSelection(X, Y, Page) && !this.delegate.TakesTap?.(X, Y, Page)) {
      this.askForMenu();
      this.Api.sendEvent('kwe_onTapEvent', event);
      return;
    }
    const before = this.cursorPlace();
    const isOnCursor = before !== null && (this.isUnderContact(before) || isSamePlace(before, this.tapped));
    const contact = lastContact(event);
    this.press(event, contact, clicks);
    this.delegate.Drawing_OnMouseUp(contact);
    this.CheckSelectRects();
    if (this.delegate.IsTapAnswered?.()) {
      this.Api.sendEvent('kwe_onTapEvent', event);
      this.hideKeyboard();
      return;
    }
    this.ContextMenuLastMode = this.delegate.GetContextMenuType();
    this.tapped = this.cursorPlace();
    const isAgain = isOnCursor && isSamePlace(before, this.tapped);
    const isMenuWanted = isAgain || (!this.Api.isViewMode && this.delegate.IsLink?.(X, Y, Page));
    if (isMenuWanted || this.ContextMenuLastMode === MobileTouchContextMenuType.Select) this.askForMenu();
    this.Api.sendEvent('kwe_onTapEvent', event);
    this.addHandlersOnClick();
    this.showKeyboard();
  }

  /** By a double tap, who only reads comes back to the whole width, and from there goes nearer. */
  private zoomByTap(): void {
    const { delegate } = this;
    const { X, Y } = global_mouseEvent;
    const before = delegate.GetZoom();
    const fit = delegate.GetZoomFit();
    this.CheckZoomCriticalValues(fit);
    delegate.SetZoom(fit);
    const whole = delegate.GetZoom();
    if (before < whole * sameZoom) delegate.SetZoom(whole * nearFactor, { X, Y }, this.DownPoint);
  }

  // The grips at the ends of the selection

  /** The grips reach further than they are seen: `isOnMark` tells a tap on one of them from one on the text below. */
  takeGrip(end: 1 | 2, event: ContactEvent, isOnMark: boolean): void {
    this.withOverlay(() => {
      this.takeStart(event);
      this.clearContextMenuTimer();
      this.isLongPress = false;
      this.CheckSelectRects();
      if (!this.RectSelect1) return false;
      this.isGripTaken = isOnMark;
      this.Mode = MobileTouchMode.Select;
      this.DragSelect = end;
      this.startSelect();
      return false;
    });
  }

  private waitForWord(event: ContactEvent): void {
    this.longPress.begin(event, () => {
      this.withOverlay(() => {
        this.selectWord();
        return false;
      });
    });
  }

  /** Selects the drawing under the contact, or the word, whose selection further moves stretch. */
  private selectWord(): void {
    const { X, Y, Page } = this.DownPoint!;
    this.Api.kwe_enableKeyEvents(true, false);
    g_inputContext?.leaveInterface();
    if (!this.Api.isViewMode && this.delegate.AddObject(X, Y, Page)) {
      this.isLongPress = true;
      this.Mode = MobileTouchMode.None;
      return;
    }
    g_inputContext?.endComposition();
    this.clickText(2);
    // Beside a line, people want the cursor there, and to paste.
    if (this.isBesideSelection()) this.clickText(1);
    this.isLongPress = true;
    this.Mode = MobileTouchMode.None;
    if (!this.RectSelect1 || !this.RectSelect2) return;
    this.Mode = MobileTouchMode.Select;
    this.DragSelect = 2;
    this.startSelect();
  }

  private clickText(ClickCount: number): void {
    const { X, Y, Page } = this.DownPoint!;
    Object.assign(global_mouseEvent, { ClickCount, isLongPress: true });
    this.delegate.Logic_OnMouseDown(X, Y, Page);
    this.delegate.Logic_OnMouseUp(X, Y, Page);
    global_mouseEvent.isLongPress = false;
    this.CheckSelectRects();
  }

  private isBesideSelection(): boolean {
    if (!this.RectSelect1 || !this.RectSelect2) return false;
    const ends = [1, 2].map((end) => {
      const { X, Y, Page } = this.selectionEnd(end);
      return this.delegate.ConvertCoordsToCursor(X, Y, Page).X;
    });
    const { X } = global_mouseEvent;
    return X < Math.min(...ends) - this.TrackTargetEps || X > Math.max(...ends) + this.TrackTargetEps;
  }

  /** The middle of the line at one end of the selection. */
  private selectionEnd(end: number, shift = 0): PagePoint {
    const start = end === 1;
    const rect = start ? this.RectSelect1! : this.RectSelect2!;
    const within = Math.sign(rect.W) * Math.min(shift, Math.abs(rect.W) / 2);
    const x = start ? rect.X + within : rect.X + rect.W - within;
    return this.transformed(x, rect.Y + rect.H / 2, rect);
  }

  private startSelect(): void {
    this.isSelecting = false;
    const { X, Y, Page } = this.selectionEnd(this.DragSelect);
    const point = this.delegate.ConvertCoordsToCursor(X, Y, Page);
    this.selectOffset = { X: point.X - global_mouseEvent.X, Y: point.Y - global_mouseEvent.Y };
  }

  private selectPoint(): PagePoint {
    const { X, Y } = this.pointOfSelection();
    return this.delegate.ConvertCoordsFromCursor(X, Y);
  }

  /** Selects from the end that stays to the one that is dragged. */
  private moveSelect(): void {
    global_mouseEvent.ClickCount = 1;
    if (!this.isSelecting) {
      this.isSelecting = true;
      const { X, Y, Page } = this.selectionEnd(3 - this.DragSelect, inset);
      this.delegate.Logic_StartSelection(X, Y, Page);
    }
    const { X, Y, Page } = this.selectPoint();
    this.delegate.Logic_OnMouseMove(X, Y, Page);
    this.isGlassDrawed = true;
    this.delegate.ShowLens(this.pointOfSelection());
  }

  /** What the contact drags is where the contact was when it took hold, not under it. */
  private pointOfSelection(): ViewPoint {
    return { X: global_mouseEvent.X + this.selectOffset.X, Y: global_mouseEvent.Y + this.selectOffset.Y };
  }

  /** Lets go of what the contact holds. */
  private endTrack(event: ContactEvent): void {
    this.delegate.StopDrag();
    if (this.Mode === MobileTouchMode.Select && this.isSelecting) {
      const { X, Y, Page } = this.selectPoint();
      this.delegate.Logic_OnMouseUp(X, Y, Page);
    } else if (this.Mode === MobileTouchMode.FlowObj) this.delegate.Drawing_OnMouseUp(lastContact(event));
    else if (this.Mode === MobileTouchMode.Column) {
      const { X, Y, Page } = this.delegate.ConvertCoordsFromCursor(global_mouseEvent.X, global_mouseEvent.Y);
      this.delegate.Logic_OnMouseUp(X, Y, Page);
    }
    this.isSelecting = false;
    this.Mode = MobileTouchMode.None;
  }
}
