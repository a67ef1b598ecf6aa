import { editor } from '../../common/base/globals.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import {
  type DrawingHit,
  type HitPlace,
  type PointerState,
  plainPointer,
} from '../../common/interaction/hits/DrawingHit.ts';
import type { SheetDrawingsController } from '../../common/interaction/sheet/SheetDrawingsController.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { sheetShortcuts } from '../../common/shortcuts/sheetShortcuts.ts';
import type { CTextInput2 } from '../../common/view/input/CTextInput2.ts';
import { createInputArea } from '../../common/view/input/InitBrowserInputContext.ts';
import type { EditorKeyEvent, TextInputApi } from '../../common/view/input/types.ts';
import { EdgeScroller } from '../../common/view/pointer/EdgeScroller.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import {
  check_MouseDownEvent,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  global_mouseEvent,
} from '../../common/view/pointer/mouse.ts';
import { c_oEditorId } from '../../common/xml/XmlWriterContext.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { DrawingObjects } from './DrawingObjects.ts';

const Key = { Tab: 9, Escape: 27, Left: 37, Down: 40 } as const;
const isArrow = (keyCode: number): boolean => keyCode >= Key.Left && keyCode <= Key.Down;
/** A finger that wanders less, in pixels, has tapped. */
const tapReach = 6;
/** Where a finger takes hold of a drawing as a whole, or of its text. */
const restingPlaces: readonly HitPlace[] = ['body', 'rim', 'link', 'text'];
/** What a control may lie on. Handles are there for who has selected the drawing. */
const groundPlaces: readonly HitPlace[] = ['body', 'link', 'text', 'button', 'chartPart', 'site'];

/** Mouse, fingers and keys on the drawings of a sheet. What they leave is for the cells. */
export class DrawingPointer implements TextInputApi {
  readonly editorId = c_oEditorId.Spreadsheet;
  /** A press was meant for a drawing: all until the release is. */
  isHolding = false;
  /** A finger that rests where it is asks for the menu: it took hold of no handle. */
  isWaitingForMenu = false;
  /** It went into a text. */
  private isInText = false;
  private first: PointerEvent | null = null;
  private last: PointerEvent | null = null;
  /** The press has become a drag: a finger that taps trembles. */
  private isMoved = false;
  /** Handles stand off for fingers: the last press was a tap on one of them, and meant the cells below. */
  tapBelow: PointerEvent | null = null;
  private readonly input: CTextInput2;
  private readonly edges: EdgeScroller;

  constructor(private readonly layer: DrawingObjects) {
    const { view } = layer;
    this.input = createInputArea(this, view.grid);
    this.input.HtmlArea?.setAttribute('aria-label', translateManager.getValue('Drawing text'));
    this.edges = new EdgeScroller({
      visibleBox: () => view.cellsBox,
      scrollBy: (x, y) => view.scrollCells(x, y),
    });
    view.grid.addEventListener('pointerleave', () => this.hover(null));
    // A finger that holds a drawing doesn't scroll the sheet.
    view.grid.addEventListener('touchstart', (event) => this.onTouch(event), { passive: false });
  }

  private onTouch(event: TouchEvent): void {
    // Two fingers zoom: what one of them has begun goes.
    if (event.touches.length > 1) this.up(false);
    else if (this.isHolding && event.cancelable) event.preventDefault();
  }

  /** A point of the page as a place of the sheet; null beside the cells. */
  placeAt({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): [x: number, y: number] | null {
    const { view } = this.layer;
    const { left, top } = view.grid.getBoundingClientRect();
    const [x, y] = [view.sideways(clientX - left), clientY - top];
    const panes = view.panes();
    const isWithin = (at: number, from: number, size: number): boolean => at >= from && at < from + size;
    const pane = panes.findLast((one) => isWithin(x, one.left, one.width) && isWithin(y, one.top, one.height));
    // A drag goes on beside the cells.
    const used = pane ?? (this.isHolding ? panes[0] : undefined);
    if (!used) return null;
    const across = (used.x + (x - used.left) / view.zoom) * mmPerPixel;
    const down = (used.y + (y - used.top) / view.zoom) * mmPerPixel;
    return [view.metrics?.isRightToLeft ? -across : across, down];
  }

  /** What of the drawings is meant at a place: nothing where a control lies above them, or also a label or a frame. */
  private hitAt(
    place: [x: number, y: number],
    pointer: PointerState = global_mouseEvent,
    isForUse = true,
  ): DrawingHit | null {
    const { layer } = this;
    const hit = layer.controller.hitTest(...place, 0, pointer);
    if (!hit?.drawing || !groundPlaces.includes(hit.place)) return hit;
    return layer.isBeneath(hit.drawing, layer.view.controls.controlAt(place, isForUse)) ? null : hit;
  }

  // Tools: what is in the hand draws on the sheet, until it is done or put away

  private onToolEnd: (() => void) | null = null;

  startTool(take: (controller: SheetDrawingsController) => void, onEnd: () => void): () => void {
    const { layer } = this;
    this.onToolEnd?.();
    layer.leave();
    layer.view.editor.close(true);
    take(layer.controller);
    this.onToolEnd = onEnd;
    return () => void this.putToolAway();
  }
  /** Answers whether there was one in the hand. */
  putToolAway(): boolean {
    const { controller } = this.layer;
    const hasTool = controller.getTool() !== null;
    if (hasTool) controller.curState.cancel();
    this.checkTool();
    return hasTool;
  }
  /** Answers whether a key was for what is being drawn. */
  keyOnTool(event: EditorKeyEvent): boolean {
    const isUsed = this.layer.controller.keyOnTool(event);
    if (isUsed) this.checkTool();
    return isUsed;
  }
  private checkTool(): void {
    const { onToolEnd: end, layer } = this;
    if (!end || layer.controller.getTool()) return;
    this.onToolEnd = null;
    end();
    this.takeKeys();
    layer.sendGraphicObjectProps();
  }

  /** Answers whether a press is for the drawings. A finger takes what is selected: everything else it may scroll. */
  down(event: PointerEvent): boolean {
    const { layer } = this;
    const { controller, view } = layer;
    const isFinger = event.pointerType === 'touch';
    this.isHolding = false;
    this.isWaitingForMenu = false;
    if (view.editor.canRefer()) return false;
    global_mouseEvent.isFinger = isFinger;
    const place = this.placeAt(event);
    if (!place) return false;
    check_MouseDownEvent(event);
    // Who has just tapped a drawing may drag it at once: a second tap is one, too.
    if (isFinger && !layer.texts.targetContent) global_mouseEvent.ClickCount = 1;
    if (controller.getTool()) {
      global_mouseEvent.LockMouse();
      this.hold(event);
      controller.onMouseDown(global_mouseEvent, ...place, 0);
      this.checkTool();
      return true;
    }
    const hit = this.hitAt(place);
    const control =
      !hit && (event.ctrlKey || event.metaKey) && layer.canEdit() ? view.controls.controlAt(place, false) : null;
    if (control && !control.isExtended && view.editor.close(true) && layer.selectControl(control, true)) return true;
    const isTaken = hit?.marks || (hit?.drawing && controller.isSelected(hit.drawing));
    if (isFinger && !isTaken && !(hit?.place === 'button' && view.slicers.takesFinger(hit.drawing, ...place)))
      return false;
    const isOnDrawing = hit != null && !hit.marks && restingPlaces.includes(hit.place);
    this.isWaitingForMenu = isFinger && isOnDrawing && layer.canEdit();
    return this.press(event, place, true);
  }

  private press(event: MouseEvent, place: [x: number, y: number], isHeld = false): boolean {
    const { layer } = this;
    const { controller, texts, view } = layer;
    this.input.endComposition();
    const hit = this.hitAt(place);
    if (!hit && !controller.marks.size) {
      if (event.button !== g_mouse_button_right || layer.isActive) layer.leave();
      return false;
    }
    if (!view.editor.close(true)) return true;
    const isMenu = event.button === g_mouse_button_right;
    // A menu is for the drawing, unless somebody writes in it.
    if (isMenu && hit?.place === 'text' && !texts.targetContent) return false;
    const hasPainter = editor?.brush?.getDrawingLook() != null;
    const isText = hit?.place === 'text' && !controller.isToWrite(hit, global_mouseEvent, ...place);
    this.isInText = isText && layer.canEdit() && !hasPainter;
    const { isFinger, ClickCount } = global_mouseEvent;
    const isTextOfSelected = isFinger && ClickCount < 2 && controller.hasDrawings() && hit?.drawing != null;
    if (this.isInText && isTextOfSelected && controller.isSelected(hit!.drawing)) this.isInText = false;
    global_mouseEvent.LockMouse();
    if (this.isInText) texts.OnMouseDown(global_mouseEvent, ...place, 0);
    else {
      if (texts.targetContent) texts.stopText();
      if (!controller.pressHit(hit, global_mouseEvent, ...place, 0)) {
        global_mouseEvent.UnLockMouse();
        layer.leave();
        return false;
      }
    }
    if (isHeld) this.hold(event as PointerEvent);
    layer.sendGraphicObjectProps();
    view.requestPaint();
    return true;
  }

  private hold(event: PointerEvent): void {
    this.isHolding = true;
    this.first = event;
    this.last = event;
    this.isMoved = event.pointerType !== 'touch' || this.onToolEnd !== null;
    (event.target as Element).setPointerCapture(event.pointerId);
  }

  move(event: PointerEvent): boolean {
    const isDrawing = this.layer.controller.getTool() !== null;
    if (!this.isHolding && !isDrawing) {
      this.hover(event);
      return false;
    }
    this.last = event;
    this.isMoved ||= !this.isNearFirst(event);
    if (this.isHolding && !this.isMoved) return true;
    this.follow(event);
    if (!this.isHolding) {
      this.layer.view.scroller.style.cursor = 'crosshair';
      return true;
    }
    this.edges.follow({ X: event.clientX, Y: event.clientY }, () => this.last && this.follow(this.last));
    return true;
  }

  private isNearFirst({ clientX, clientY }: PointerEvent): boolean {
    const { first } = this;
    return first !== null && Math.hypot(clientX - first.clientX, clientY - first.clientY) < tapReach;
  }

  /** What is under the mouse may stand out. Beside the grid, nothing does: so it would come onto paper. */
  private hover(event: PointerEvent | null): void {
    const { controls, slicers } = this.layer.view;
    slicers.hover(event);
    controls.hover(event);
  }

  private follow(event: PointerEvent): void {
    const { controller, texts } = this.layer;
    const place = this.placeAt(event);
    if (!place) return;
    check_MouseMoveEvent(event);
    if (this.isInText) texts.OnMouseMove(global_mouseEvent, ...place, 0);
    else if (controller.isBusy) controller.onMouseMove(global_mouseEvent, ...place, 0);
  }

  /** The release. A drag that the browser has broken off leaves everything as it was. */
  up(isDone: boolean, time?: number): boolean {
    if (!this.isHolding) return false;
    const { first, last, layer } = this;
    const { controller, texts } = layer;
    this.tapBelow = null;
    this.edges.stop();
    const place = last && this.placeAt(last);
    if (last) check_MouseUpEvent(last, time);
    global_mouseEvent.UnLockMouse();
    this.isHolding = false;
    if (!isDone || !place) controller.cancelDrag();
    else if (this.isInText) texts.OnMouseUp(global_mouseEvent, ...place, 0);
    else if (controller.isBusy) controller.onMouseUp(global_mouseEvent, ...place, 0);
    const isTap =
      isDone && last?.pointerType === 'touch' && !this.isInText && !this.onToolEnd && first !== null && place !== null;
    const isStill = isTap && this.isNearFirst(last);
    if (isStill && controller.leaveHandlesAt(...place, 0)) this.tapBelow = last;
    this.isInText = false;
    this.last = null;
    this.checkTool();
    this.takeKeys();
    layer.sendGraphicObjectProps();
    return true;
  }

  /** A finger has tapped: that selects a drawing, or goes into the text of a selected one. */
  tap(event: MouseEvent): boolean {
    const { controller, view } = this.layer;
    if (view.editor.canRefer()) return false;
    const place = this.placeAt(event);
    const hit = place && this.hitAt(place);
    // Near a line, a finger means that; beside what is filled, the cell.
    const isFilled = hit?.place === 'body' && hit.drawing?.isFilled() === true && !controller.isSelected(hit.drawing);
    if (isFilled && !hit.drawing!.hitInInnerArea(...place!)) return false;
    // The first tap is for a drawing as a whole, the next one for its text.
    if (hit?.place === 'text' && hit.drawing && this.layer.canEdit() && !controller.isSelected(hit.drawing)) {
      if (view.editor.close(true)) this.select(hit.drawing);
      return true;
    }
    if (!place || !this.press(event, place)) return false;
    if (controller.isBusy) controller.onMouseUp(global_mouseEvent, ...place, 0);
    else if (this.isInText) this.layer.texts.OnMouseUp(global_mouseEvent, ...place, 0);
    global_mouseEvent.UnLockMouse();
    this.isHolding = false;
    this.isInText = false;
    this.takeKeys();
    return true;
  }

  /** Whether a menu at a point is for a drawing, which is selected then. */
  choose(event: MouseEvent): boolean {
    const { layer } = this;
    const place = this.placeAt(event);
    const hit = place && this.hitAt(place, plainPointer, false);
    const control = place && !hit ? layer.view.controls.controlAt(place, false) : null;
    if (control && layer.canEdit() && layer.view.editor.close(true)) return layer.selectControl(control);
    if (!hit?.drawing || !layer.view.editor.close(true)) return false;
    if (this.isInText) this.up(true);
    this.isHolding = false;
    global_mouseEvent.UnLockMouse();
    layer.controller.cancelDrag();
    if (!layer.controller.isSelected(hit.drawing)) this.select(hit.drawing);
    layer.sendGraphicObjectProps();
    return true;
  }

  private select(drawing: CGraphicObjectBase): void {
    const { layer } = this;
    layer.texts.stopText();
    layer.controller.selectAlone(drawing.group?.getMainGroup() ?? drawing, 0);
    layer.sendGraphicObjectProps();
  }

  /** Whether something of a drawing lies at a point. */
  isOver(event: MouseEvent): boolean {
    return this.cursorAt(event) !== null;
  }

  cursorAt(event: Pick<MouseEvent, 'clientX' | 'clientY'>): string | null {
    return this.hoverAt(event)?.cursor ?? null;
  }
  /** What the pointer looks like over a drawing, and what there is to say of its link. */
  hoverAt(event: Pick<MouseEvent, 'clientX' | 'clientY'>): { readonly cursor: string; readonly tip: string } | null {
    const { layer } = this;
    const place = layer.view.editor.canRefer() ? null : this.placeAt(event);
    const hit = place && this.hitAt(place);
    if (!hit) {
      const isOnControl = place !== null && layer.view.controls.controlAt(place) !== null;
      return isOnControl ? { cursor: layer.canEdit() ? 'pointer' : 'default', tip: '' } : null;
    }
    const tip = hit.link?.tooltip || hit.link?.id || '';
    if (hit.drawing && editor?.brush?.getDrawingLook()) return { cursor: 'copy', tip };
    return layer.canEdit() || hit.place === 'link' ? { cursor: hit.cursor, tip } : null;
  }

  // Keys

  /** While a drawing is selected, keys are for it. A phone shows its keyboard when there is something to write. */
  takeKeys(): void {
    const { isActive, texts, view } = this.layer;
    if (this.isHolding || !isActive || (view.isTouch && !texts.targetContent)) return;
    const { HtmlArea: area } = this.input;
    const { activeElement: focused } = document;
    // A dialog may have come up to say why nothing has changed.
    if (area && focused !== area && !focused?.closest('[aria-modal="true"]')) area.focus({ preventScroll: true });
  }
  /** Input methods open their window beside the text field, which nobody sees: it stands where the cursor is. */
  moveInput(x: number, y: number): void {
    const { HtmlArea: area } = this.input;
    const { clientWidth, clientHeight } = this.layer.view.grid;
    if (!area) return;
    // A field that reached out of the grid would scroll it.
    const within = (at: number, size: number, room: number): string => `${Math.max(0, Math.min(at, room - size))}px`;
    area.style.left = within(x, area.offsetWidth, clientWidth);
    area.style.top = within(y, area.offsetHeight, clientHeight);
  }
  get hasKeys(): boolean {
    return document.activeElement === this.input.HtmlArea;
  }

  onKeyDown(event: EditorKeyEvent): void {
    const { controller, texts, view } = this.layer;
    const isEscape = event.keyCode === Key.Escape;
    if (isEscape && this.putToolAway()) {
      event.preventDefault();
      return;
    }
    if (!this.layer.isActive && !controller.getTool()) {
      // Others have removed the text that the person writes in: letters went over what is in the active cell.
      if (!isEscape && !isArrow(event.keyCode)) return;
      event.preventDefault();
      view.focus();
      return;
    }
    const isInText = texts.targetContent !== null && !isEscape;
    const isAll = !isInText && sheetShortcuts.getAction(event) === 'EditSelectAll';
    if (isAll) this.selectAll();
    else if (!(isInText ? texts.OnKeyDown(event) : controller.onKeyDown(event))) return;
    event.preventDefault();
    // Without a drawing, the cells have the keys again, unless a dialog has come up.
    if (!this.layer.isActive && !this.layer.selectWholeSheet()) {
      if (this.hasKeys) view.focus();
    } else if (event.keyCode === Key.Tab && !texts.targetContent) this.layer.revealSelected();
    view.requestPaint();
  }
  onKeyUp(): void {}

  private selectAll(): void {
    this.layer.controller.selectAll();
    this.layer.sendGraphicObjectProps();
  }

  moveCursorBy(length: number): void {
    if (this.layer.texts.targetContent) this.layer.texts.moveCursorBy(length);
  }
  EnterText(codePoints: readonly number[]): void {
    this.layer.type(() => this.layer.texts.EnterText(codePoints));
  }
  CorrectEnterText(removed: readonly number[], codePoints: readonly number[]): void {
    this.layer.type(() => this.layer.texts.CorrectEnterText(removed, codePoints));
  }
  joinSpaces(): void {
    if (this.layer.texts.targetContent) this.layer.texts.joinSpaces();
  }
  Begin_CompositeInput(taken?: readonly number[]): void {
    this.layer.Begin_CompositeInput(taken);
  }
  Replace_CompositeText(codePoints: readonly number[]): void {
    this.layer.Replace_CompositeText(codePoints);
  }
  Set_CursorPosInCompositeText(position: number): void {
    this.layer.Set_CursorPosInCompositeText(position);
  }
  End_CompositeInput(): void {
    this.layer.End_CompositeInput();
  }
  getTextBeforeCursor(length: number): string {
    return this.layer.texts.targetContent ? this.layer.texts.getTextBeforeCursor(length) : '';
  }
  getTextAfterCursor(length: number): string {
    return this.layer.texts.targetContent ? this.layer.texts.getTextAfterCursor(length) : '';
  }

  /** What is typed or composed, and has not come into the text yet. */
  finish(): void {
    this.input.onCompositionEnd();
    this.input.flush();
  }

  get isViewMode(): boolean {
    return !this.layer.canEdit();
  }
  isUseOldMobileVersion(): boolean {
    return false;
  }
  getTextInputOffset(): { X: number; Y: number } {
    return { X: 0, Y: 0 };
  }
  isRestrictionView(): boolean {
    return false;
  }
  isRestrictionForms(): boolean {
    return false;
  }
  kwe_IsFocus(): boolean {
    return this.hasKeys;
  }
  kwe_enableKeyEvents(isEnabled: boolean): void {
    if (isEnabled) this.takeKeys();
  }
}
