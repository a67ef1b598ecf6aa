import { c_oKweSdtAppearance, c_oKweSdtLockType } from '../../../common/base/codes/binary/documentControls.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { BlockRect, ControlGeometry, FrameHit } from '../../../common/view/overlay/CContentControlTrack.ts';
import type { FrameMode } from '../../../common/view/overlay/ContentControls.ts';
import type { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { CDocument } from '../CDocument.ts';
import type { LogicDocument } from '../documentServices.ts';
import type { PointerMode } from '../pointer/pointerModes.ts';
import { outerControls } from './findControl.ts';

/** A press that moves less is a click; in millimetres. */
const leastWay = 1;

const hasFrame = (control: ContentControl): boolean => control.GetAppearance() !== c_oKweSdtAppearance.Hidden;
/** Whether somebody has locked what a control holds. Forms that are being designed can't be filled in, but changed. */
const hasLockedContent = (control: ContentControl): boolean => {
  const lock = control.GetContentControlLock();
  return lock === c_oKweSdtLockType.ContentLocked || lock === c_oKweSdtLockType.SdtContentLocked;
};

/** A part of a control's frame is held: a button is pressed, or the control dragged by its handle. */
class FrameHoldMode implements PointerMode {
  private isMoved = false;

  constructor(
    private readonly document: CDocument,
    private readonly hit: FrameHit,
    private readonly x: number,
    private readonly y: number,
  ) {
    if (hit.part === 'handle') hit.frame.visualState = 1;
    this.frames?.mark(hit, true);
  }

  private get frames() {
    return this.document.DrawingDocument?.contentControls;
  }

  down(): void {
    this.cancel();
  }

  /** A caret shows where the control will go. */
  move(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const view = this.document.DrawingDocument;
    if (this.hit.part !== 'handle' || !view) return;
    this.isMoved ||= Math.hypot(x - this.x, y - this.y) >= leastWay;
    const place = this.isMoved ? this.document.Get_NearestPos(page, x, y) : null;
    if (!place) return;
    view.SetCursorType(event.CtrlKey ? 'copy' : 'move');
    view.UpdateTarget(place);
    view.TargetShow();
  }

  up(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { document, hit, isMoved, frames } = this;
    const control = hit.frame.base as ContentControl;
    const end = frames?.find(x, y, page);
    const place = isMoved ? document.Get_NearestPos(page, x, y) : null;
    this.cancel();
    if (hit.part === 'handle' || hit.part === 'header') {
      if (place) document.OnContentControlTrackEnd(control.Id, place, event.CtrlKey);
      else document.selectControl(control);
    } else if (end?.frame.base === control && end.index === hit.index) {
      const button = hit.frame.buttonAt(hit.index);
      if (typeof button === 'string') frames!.onClickPluginButton(button, hit.frame);
      else document.askForChoice(control, { button, place: hit });
    }
  }

  cancel(): void {
    this.document.pointerMode = null;
    this.hit.frame.visualState = -1;
    this.frames?.mark(null, true);
    this.document.UpdateSelection();
  }
}

/** The frames around controls: which there are, and what a press on them does. */
export const controlFrames = methodsOf<CDocument>()({
  /** Where a control lies, as far as it can be seen now: a long one would take time with each letter. */
  geometryOf(control: ContentControl): ControlGeometry {
    const frame = control.IsBlockLevel() ? null : (control as CInlineLevelSdt).GetFixedFormBounds();
    if (frame) {
      const { X, Y, W, H, Page } = frame;
      return { rects: [{ X, Y, R: X + W, B: Y + H, Page }] };
    }
    if (!control.IsBlockLevel()) return { paths: (control as CInlineLevelSdt).GetBoundingPolygon() };
    const block = control as CBlockLevelSdt;
    const [from, to] = this.DrawingDocument?.GetVisibleRegion() ?? [];
    const first = block.GetAbsolutePage(0);
    const rects: BlockRect[] = [];
    const last = block.GetPagesCount() - 1;
    const start = Math.max(0, (from?.Page ?? first) - first - 1);
    const end = Math.min(last, (to?.Page ?? first) - first + 1);
    // The header belongs to the first page, and an arrow to the last one.
    const pages = new Set([0, ...Array.from({ length: Math.max(0, end - start + 1) }, (_, at) => start + at), last]);
    for (const page of pages) {
      if (block.IsEmptyPage(page)) continue;
      const { Left: X, Top: Y, Right: R, Bottom: B } = block.GetContentBounds(page);
      rects.push({ Page: block.GetAbsolutePage(page), X, Y, R, B });
    }
    return { rects };
  },

  /** The frames follow the cursor, and what is seen of the pages. */
  showControlFrames(): void {
    const controls = editor?.isViewMode ? [] : this.getControlsAtCursor().filter(hasFrame).reverse();
    this.DrawingDocument?.frameControls(controls, (control) => this.geometryOf(control));
  },

  /** A frame shows what the pointer is over. Fingers rest over nothing. */
  hoverControl(control: ContentControl | null): void {
    const view = this.DrawingDocument;
    const isShown = control && !editor?.isViewMode && !view?.isForFingers && hasFrame(control);
    view?.hoverControl(isShown ? control : null, isShown ? this.geometryOf(control) : null);
  },

  modeOfFrame(control: ContentControl): FrameMode {
    const around = [...outerControls(control)].filter((one) => !one.isGroup());
    const isLocked = [control, ...around].some(hasLockedContent);
    return {
      IsNoButtons: isLocked || control.isClosedForm() || editor?.isViewMode === true || !this.canEnterText(),
      IsFillFormsMode: (this as LogicDocument).IsFillingFormMode?.() ?? false,
      isLocked,
    };
  },

  pressFrame(x: number, y: number, page: number): boolean {
    const hit = this.DrawingDocument?.findFrame(x, y, page);
    if (!hit) return false;
    this.pointerMode = new FrameHoldMode(this, hit, x, y);
    return true;
  },

  selectControl(control: ContentControl): void {
    this.RemoveSelection();
    control.SelectContentControl();
    this.UpdateSelection();
    this.UpdateInterface();
  },
});
