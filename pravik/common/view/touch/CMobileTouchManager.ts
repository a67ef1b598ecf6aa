import { KweBrowser } from '../../base/browser.ts';
import { g_inputContext } from '../../base/globals.ts';
import { global_mouseEvent } from '../pointer/mouse.ts';
import { CMobileTouchManagerBase, firstContact, lastContact } from './CMobileTouchManagerBase.ts';
import { type ContactEvent, MobileTouchMode, type PagePoint, type ViewPoint } from './types.ts';

/** A finger that rests so long on a phone selects the word under it. */
const selectWordTime = 500;

/** The touch manager of the editors that show pages: text documents and presentations. */
export class CMobileTouchManager extends CMobileTouchManagerBase {
  /** From the contact to the place in the text that it drags. */
  private selectOffset: ViewPoint = { X: 0, Y: 0 };
  private isSelecting = false;
  private wordTimer: ReturnType<typeof setTimeout> | null = null;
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
    return this.withOverlay(() => this.onTouchMove(event));
  }

  mainOnTouchEnd(event: ContactEvent): boolean {
    const result = this.withOverlay(
      () => this.onTouchEnd(event),
      () => {
        if (this.isGlassDrawed) this.delegate.HtmlPage.OnUpdateOverlay();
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
    this.stopWordTimer();
    this.isShowingContextMenu = false;
    if (this.getPointerCount(event) > 1) {
      this.endTrack(event);
      this.startZoom(event);
    } else if (this.CheckSelectTrack()) this.startSelect();
    else if (!this.Api.isViewMode && this.CheckObjectTrack()) this.delegate.Drawing_OnMouseDown(firstContact(event));
    else {
      this.Mode = MobileTouchMode.Scroll;
      this.TouchScroller.touchStart(event);
      if (!this.isDesktopMode && !this.TouchScroller.isCaught) this.startWordTimer();
    }
    this.stopEvent(event);
    return false;
  }

  onTouchMove(event: ContactEvent): boolean {
    if (this.renderer) return this.onTouchMove_renderer(event);
    this.takeMove(event);
    if (this.MoveAfterDown) this.stopWordTimer();
    switch (this.Mode) {
      case MobileTouchMode.Scroll:
        if (this.MoveAfterDown) this.TouchScroller.touchMove(event);
        break;
      case MobileTouchMode.Zoom:
        if (!this.moveZoom(event)) return true;
        break;
      case MobileTouchMode.Select:
        if (this.MoveAfterDown) this.moveSelect();
        break;
      case MobileTouchMode.FlowObj:
        this.delegate.Drawing_OnMouseMove(firstContact(event));
        break;
    }
    this.stopEvent(event);
    return false;
  }

  onTouchEnd(event: ContactEvent): boolean {
    if (this.renderer) return this.onTouchEnd_renderer(event);
    const { Mode: mode } = this;
    const { ClickCount: clicks } = global_mouseEvent;
    this.stopWordTimer();
    this.takeEnd(event);
    if (mode === MobileTouchMode.Zoom) this.endZoom();
    else if (mode === MobileTouchMode.Scroll) {
      this.Mode = MobileTouchMode.None;
      this.TouchScroller.touchEnd(event);
      if (!this.MoveAfterDown && !this.TouchScroller.isCaught && event.type !== 'pointercancel')
        this.tap(event, clicks);
    } else {
      this.endTrack(event);
      this.CheckSelectRects();
      if (mode === MobileTouchMode.Select && !this.isDesktopMode) {
        this.ContextMenuLastMode = this.delegate.GetContextMenuType();
        this.SendShowContextMenu();
      }
    }
    if (!KweBrowser.isAndroid) this.stopEvent(event);
    return false;
  }

  /** A tap is a click of the mouse, and may raise the keyboard or the menu. */
  private tap(event: ContactEvent, clicks: number): void {
    // The long press of a desktop becomes a click of the other button.
    if (this.checkDesktopModeContextMenuEnd()) return;
    // The editor's handler counts the click again.
    global_mouseEvent.ClickCount = clicks - 1;
    global_mouseEvent.LastClickTime = clicks > 1 ? Date.now() : -1;
    global_mouseEvent.LastX = global_mouseEvent.X;
    global_mouseEvent.LastY = global_mouseEvent.Y;
    const contact = lastContact(event);
    this.delegate.Drawing_OnMouseDown(contact);
    this.delegate.Drawing_OnMouseUp(contact);
    this.CheckSelectRects();
    this.CheckContextMenuTouchEndOld(true);
    this.Api.sendEvent('kwe_onTapEvent', event);
    this.addHandlersOnClick();
    this.showKeyboard();
  }

  private startWordTimer(): void {
    this.wordTimer = setTimeout(() => {
      this.wordTimer = null;
      this.withOverlay(() => {
        this.selectWord();
        return false;
      });
    }, selectWordTime);
  }

  private stopWordTimer(): void {
    if (this.wordTimer !== null) clearTimeout(this.wordTimer);
    this.wordTimer = null;
  }

  /** Selects the word under the contact, whose further move stretches the selection. */
  private selectWord(): void {
    const { X, Y, Page } = this.DownPoint!;
    global_mouseEvent.ClickCount = 2;
    this.delegate.Logic_OnMouseDown(X, Y, Page);
    this.delegate.Logic_OnMouseUp(X, Y, Page);
    this.CheckSelectRects();
    if (!this.RectSelect1 || !this.RectSelect2) return;
    this.Mode = MobileTouchMode.Select;
    this.DragSelect = 2;
    this.startSelect();
  }

  /** The middle of the line at one end of the selection. */
  private selectionEnd(end: number): PagePoint {
    const start = end === 1;
    const rect = start ? this.RectSelect1! : this.RectSelect2!;
    const x = start ? rect.X : rect.X + rect.W;
    return this.transformed(x, rect.Y + rect.H / 2, start ? this.PageSelect1 : this.PageSelect2);
  }

  private startSelect(): void {
    this.isSelecting = false;
    const { X, Y, Page } = this.selectionEnd(this.DragSelect);
    const point = this.delegate.ConvertCoordsToCursor(X, Y, Page);
    this.selectOffset = { X: point.X - global_mouseEvent.X, Y: point.Y - global_mouseEvent.Y };
  }

  private selectPoint(): PagePoint {
    const { X, Y } = global_mouseEvent;
    return this.delegate.ConvertCoordsFromCursor(X + this.selectOffset.X, Y + this.selectOffset.Y);
  }

  /** Selects from the end that stays to the one that is dragged. */
  private moveSelect(): void {
    global_mouseEvent.ClickCount = 1;
    if (!this.isSelecting) {
      this.isSelecting = true;
      const { X, Y, Page } = this.selectionEnd(3 - this.DragSelect);
      this.delegate.Logic_OnMouseDown(X, Y, Page);
    }
    const { X, Y, Page } = this.selectPoint();
    this.delegate.Logic_OnMouseMove(X, Y, Page);
  }

  /** Lets go of what the contact holds. */
  private endTrack(event: ContactEvent): void {
    if (this.Mode === MobileTouchMode.Select && this.isSelecting) {
      const { X, Y, Page } = this.selectPoint();
      this.delegate.Logic_OnMouseUp(X, Y, Page);
    } else if (this.Mode === MobileTouchMode.FlowObj) this.delegate.Drawing_OnMouseUp(lastContact(event));
    this.isSelecting = false;
    this.Mode = MobileTouchMode.None;
  }
}
