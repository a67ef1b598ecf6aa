import type { CEditorPage } from './CEditorPage.ts';

/** With something to draw in hand, one finger draws. Two of them scroll and zoom, as ever. */
export class TouchPen {
  private contact: PointerEvent | null = null;
  /** Somebody has written with a stylus. */
  hasStylus = false;

  constructor(private readonly view: CEditorPage) {}

  get isDrawing(): boolean {
    return this.contact !== null;
  }

  /** Answers whether the contact draws: if not, it is the touch manager's. */
  start(event: PointerEvent): boolean {
    const { view, contact } = this;
    if (contact) {
      // A second finger: the first one drew nothing, and takes part in the zoom.
      this.cancel();
      view.MobileTouchManager.mainOnTouchStart(contact);
      return false;
    }
    if (!view.MobileTouchManager.isDrawingTool() || view.MobileTouchManager.pointerTouchesCoords.size) return false;
    // While a stylus writes, the hand rests on the screen, and fingers scroll.
    if (this.hasStylus && view.m_oApi.isInkDrawerOn()) return false;
    this.contact = event;
    view.onMouseDown(event);
    return true;
  }

  move(event: PointerEvent): boolean {
    if (event.pointerId !== this.contact?.pointerId) return false;
    for (const sample of this.view.samplesOf(event)) this.view.onMouseMove(sample);
    return true;
  }

  end(event: PointerEvent): boolean {
    if (event.pointerId !== this.contact?.pointerId) return false;
    if (event.type === 'pointercancel') this.cancel();
    else {
      this.view.onMouseUp(event);
      this.contact = null;
    }
    return true;
  }

  private cancel(): void {
    this.contact = null;
    this.view.dragScroller.stop();
    this.view.m_oLogicDocument?.pointerMode?.drop?.();
  }
}
