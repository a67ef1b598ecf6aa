import { LongPress, timeOf } from '../../common/base/LongPress.ts';
import { distanceToMark, gripRadius } from '../../common/view/handles/SelectionGrips.ts';
import { EdgeScroller } from '../../common/view/pointer/EdgeScroller.ts';
import { wheelFactor } from '../../common/view/pointer/mouse.ts';
import { followTrackpad } from '../../common/view/pointer/trackpad.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { Range as CellRange } from '../base/Range.ts';
import { rangeAfterFill } from '../fill/rangeFill.ts';
import { type FillStep, stepTo } from './FillHandle.ts';
import type { ReferenceFrames } from './formulaHelp/ReferenceFrames.ts';
import { fitTracks, resizeTracks } from './trackSizes.ts';
import type { Hit, Point } from './viewPlaces.ts';
import type { WorkbookView } from './WorkbookView.ts';

export const longPressMs = 500;
/** How far a finger may move that rests, in pixels. */
const restingDistance = 10;
/** A frame is taken where cells meet: a hand that shakes there, or goes straight on, means no other row or column. */
const leastMove = 6;
/** Headers are too narrow to give away more than is seen of a handle. */
const seenRadius = 8;
/** How far beside a small button a finger still presses it. */
const fingerReach = 8;

type Drag =
  | { readonly kind: 'select'; readonly area: Hit['area'] }
  /** Puts a reference to cells into the formula that is typed. */
  | { readonly kind: 'refer'; readonly area: Hit['area']; readonly from: Range }
  /** Changes a reference of that formula by the frame of its cells. */
  | { readonly kind: 'frame'; readonly frames: ReferenceFrames }
  /** Moves the selected cells, or copies them. */
  | { readonly kind: 'move'; readonly from: Range; readonly start: Range; readonly taken: Point; to: Range }
  /** Goes on with the selected cells. */
  | { readonly kind: 'fill'; readonly from: Range; step: FillStep }
  | {
      readonly kind: 'size';
      readonly isColumn: boolean;
      readonly index: number;
      readonly start: number;
      end: number;
      readonly pressed: Range;
    };

const distance = ([first, second]: readonly Touch[]): number =>
  Math.hypot(first!.clientX - second!.clientX, first!.clientY - second!.clientY);

const firstCell = ({ c1, r1 }: Range): Range => new CellRange(c1, r1, c1, r1);

/** What a formula calls the place of a click: a cell, or whole rows or columns. */
const referredCells = ({ area, range }: Hit): Range => (area === 'cells' ? firstCell(range) : range);

/** A finger that does not rest where it came down. */
const isAway = (now: PointerEvent, then: PointerEvent): boolean =>
  Math.hypot(now.clientX - then.clientX, now.clientY - then.clientY) > restingDistance;

/** The cell of a range that is next to another cell. */
function nearestCell({ c1, r1, c2, r2 }: Range, { c1: col, r1: row }: Range): Range {
  const [c, r] = [Math.min(Math.max(col, c1), c2), Math.min(Math.max(row, r1), r2)];
  return new CellRange(c, r, c, r);
}

/** A range so many rows and columns further, as far as the sheet reaches. */
function movedBy(range: Range, rows: number, cols: number): Range {
  const within = (first: number, last: number, step: number, limit: number): number =>
    Math.max(-first, Math.min(limit - last, step));
  const moved = range.clone();
  moved.setOffset(
    new CellBase(within(range.r1, range.r2, rows, gc_nMaxRow0), within(range.c1, range.c2, cols, gc_nMaxCol0)),
  );
  return moved;
}

/** Mouse and fingers on the sheet: they select, scroll, zoom, and change the sizes of rows and columns. */
export class SheetPointer {
  /** The pointer that was used last was a finger. */
  isTouch = matchMedia('(pointer: coarse)').matches;
  private drag: Drag | null = null;
  private last: PointerEvent | null = null;
  private pressed: PointerEvent | null = null;
  /** Where a finger has come down on a handle, and has not moved since. */
  private restedOn: PointerEvent | null = null;
  private isLongPress = false;
  private isMarkPressed = false;
  private readonly longPress = new LongPress(longPressMs);
  private pinch = 0;

  private readonly edges = new EdgeScroller({
    visibleBox: () => this.view.cellsBox,
    scrollBy: (x, y) => this.scrollAlong(x, y),
  });

  get isHolding(): boolean {
    return this.drag !== null || this.pressed !== null;
  }

  constructor(private readonly view: WorkbookView) {
    const { grid } = view;
    for (const name of ['pointerdown', 'pointermove', 'pointerup'] as const)
      grid.addEventListener(name, (event) => this.restOnHandle(event), { capture: true });
    grid.addEventListener('pointerdown', (event) => this.onDown(event));
    grid.addEventListener('pointermove', (event) => this.onMove(event));
    grid.addEventListener('pointerleave', (event) => view.showCursor(null, event));
    grid.addEventListener('pointerup', (event) => {
      this.longPress.catchUp(event);
      this.onUp(true, event.timeStamp);
    });
    grid.addEventListener('pointercancel', () => this.onUp(false));
    grid.addEventListener('mousedown', (event) => {
      // The formula goes on being typed.
      if (view.objectRender.pointer.isHolding) event.preventDefault();
      const isFormula = this.drag?.kind === 'refer' || this.drag?.kind === 'frame';
      if (isFormula || (this.isTouch && view.editor.canRefer())) event.preventDefault();
    });
    grid.addEventListener('click', (event) => this.onClick(event));
    grid.addEventListener('dblclick', (event) => this.onDoubleClick(event));
    grid.addEventListener('contextmenu', (event) => {
      const isByKeys = event.button !== 2 && !event.ctrlKey && !this.isTouch;
      if (view.editor.owns(event.target) && (view.editor.place || !isByKeys)) return;
      event.preventDefault();
      if (isByKeys) {
        this.openMenuOfSelection();
        return;
      }
      // Fingers have a timer of their own: not every browser tells of their long presses.
      if (!this.isTouch) this.openMenu(event);
    });
    grid.addEventListener('wheel', (event) => this.onWheel(event), { passive: false });
    followTrackpad(grid, (factor, { X, Y }) => view.sheetZoom.changeBy(factor, { clientX: X, clientY: Y }));
    grid.addEventListener('touchstart', (event) => this.onTouches(event, true), { passive: false });
    grid.addEventListener('touchmove', (event) => this.onTouches(event, false), { passive: false });
    // The finger that opened a menu lies on it: it must not choose as it goes.
    grid.addEventListener('touchend', (event) => this.isLongPress && event.cancelable && event.preventDefault());
  }

  /** `holder` gets what the pointer does from there on. */
  private onDown(event: PointerEvent, holder = event.target as Element): void {
    const { view } = this;
    this.isTouch = event.pointerType === 'touch';
    this.isLongPress = false;
    this.isMarkPressed = false;
    if (view.editor.owns(event.target)) return;
    if (this.takeChartFrame(event)) return;
    const { pointer } = view.objectRender;
    if (pointer.down(event)) {
      if (pointer.isWaitingForMenu) this.waitForLongPress(event);
      return;
    }
    if (event.button !== 0) return;
    const hit = view.hitAt(event);
    if (!hit) return;
    view.entryHelp.endTyping(event, this.isTouch ? fingerReach : 0);
    if (this.isTouch) this.waitForLongPress(event);
    // A finger on the cells scrolls them.
    if (this.isTouch && hit.area === 'cells') return;
    this.isMarkPressed = !view.editor.canRefer() && view.pressMark(event, this.isTouch ? fingerReach : 0);
    if (this.isMarkPressed) {
      // What it opens keeps the keys: the press would take them back to the cells.
      event.preventDefault();
      return;
    }
    const { frames } = view.editor;
    if (!this.isTouch && frames.take(event)) this.drag = { kind: 'frame', frames };
    else if (hit.edge === null && view.editor.canRefer()) {
      const to = referredCells(hit);
      const from = (event.shiftKey && view.editor.referredFrom) || to;
      view.editor.refer(from.union(to), event.ctrlKey || event.metaKey, { from, to });
      this.drag = { kind: 'refer', area: hit.area, from };
    } else if (!this.isTouch && view.isOnFillHandle(event)) {
      if (!view.editor.close(true)) return;
      this.drag = { kind: 'fill', from: view.selectedRange.clone(), step: { isVertical: true, index: 0 } };
    } else if (hit.area === 'cells' && !this.isTouch && view.isOnFrame(event)) {
      if (!view.editor.close(true)) return;
      const from = view.selectedRange.clone();
      // The frame may be taken from outside.
      const start = from.intersectionSimple(hit.cell) ?? nearestCell(from, hit.cell);
      this.drag = { kind: 'move', from, start, taken: event, to: from };
    } else {
      if (!view.editor.close(true)) return;
      this.drag = this.startDrag(event, hit);
    }
    this.last = event;
    holder.setPointerCapture(event.pointerId);
  }

  /** The cells of the selected chart can be dragged while it stays selected. */
  private takeChartFrame(event: PointerEvent): boolean {
    const { view } = this;
    const { frames } = view.chartFrames;
    if (this.isTouch || event.button !== 0 || view.objectRender.pointer.cursorAt(event) || !frames.take(event))
      return false;
    this.drag = { kind: 'frame', frames };
    this.last = event;
    (event.target as Element).setPointerCapture(event.pointerId);
    return true;
  }

  /**
   * The row or column that a drag from its edge makes larger or smaller. To a finger most of a header is an edge: it means that
   * only where the whole row is selected, and else selects.
   */
  private sizedBy({ area, edge }: Hit): number | null {
    const { view } = this;
    if (edge === null || !view.canEdit) return null;
    const whole = view.wholeOf(new CellRange(edge, edge, edge, edge), area);
    return !this.isTouch || view.sheet!.selectionRange.ranges.some((one) => one.containsRange(whole)) ? edge : null;
  }

  private startDrag(event: PointerEvent, hit: Hit): Drag {
    const { area, range } = hit;
    const edge = this.sizedBy(hit);
    if (edge !== null) {
      const isColumn = area === 'columns';
      const start = isColumn ? event.clientX : event.clientY;
      return { kind: 'size', isColumn, index: edge, start, end: start, pressed: range };
    }
    const isAdding = event.ctrlKey || event.metaKey;
    if (isAdding && !(area === 'cells' && this.view.linkAt(range))) this.view.addSelection(range);
    else this.view.select(range, event.shiftKey);
    return { kind: 'select', area };
  }

  /**
   * The handles of the selection reach over its neighbors: a finger that rests there, beside what is seen of a handle, means
   * the cell below and drags nothing. On the handle itself it may still drag: it means the cell when it has gone.
   */
  private restOnHandle(event: PointerEvent): void {
    const mark = event.pointerType === 'touch' ? this.view.handles.markOf(event.target) : null;
    if (!mark) return;
    if (event.type === 'pointerdown') {
      this.isTouch = true;
      this.isLongPress = false;
      this.isMarkPressed = false;
      const isOnCells = this.view.hitAt(event)?.area === 'cells';
      const isOnMark = distanceToMark(mark, event) <= (isOnCells ? gripRadius : seenRadius);
      this.restedOn = isOnMark && isOnCells ? event : null;
      if (isOnMark) return;
      if (isOnCells) this.waitForLongPress(event);
      else {
        // The headers have taps and drags of their own.
        event.stopPropagation();
        this.onDown(event, this.view.grid);
      }
      return;
    }
    const { restedOn } = this;
    if (restedOn && isAway(event, restedOn)) this.restedOn = null;
    if (event.type === 'pointerup') {
      if (!this.restedOn || timeOf(event) - timeOf(this.restedOn) < longPressMs) return;
      // A finger that trembles may have come to the next cell: that must not be filled.
      this.view.handles.letGo();
      this.openPressed(this.restedOn);
      return;
    }
    this.endPressAway(event);
    if (this.pressed || this.isLongPress) event.stopPropagation();
  }

  private endPressAway(event: PointerEvent): void {
    this.longPress.catchUp(event);
    if (this.pressed && isAway(event, this.pressed)) this.endPress();
  }

  private onMove(event: PointerEvent): void {
    const { drag, view } = this;
    this.endPressAway(event);
    if (view.objectRender.pointer.move(event)) return;
    if (drag) {
      this.last = event;
      this.follow(event);
      if (drag.kind !== 'size')
        this.edges.follow({ X: event.clientX, Y: event.clientY }, () => this.last && this.follow(this.last));
    } else if (!this.isTouch) view.showCursor(view.hitAt(event), event);
  }

  private follow(event: PointerEvent): void {
    const { drag, view } = this;
    if (drag?.kind === 'size') {
      drag.end = drag.isColumn ? event.clientX : event.clientY;
      view.showSizeGuide(drag.isColumn, drag.end);
      return;
    }
    const area = drag?.kind === 'select' || drag?.kind === 'refer' ? drag.area : 'cells';
    const hit = view.hitAt(event, true, area);
    if (!hit || !drag) return;
    if (drag.kind === 'fill') {
      drag.step = stepTo(drag.from, hit.cell);
      view.movedFrame.showTarget(rangeAfterFill(drag.from, drag.step.isVertical, drag.step.index));
    } else if (drag.kind === 'move') {
      const { start, taken } = drag;
      const rows = Math.abs(event.clientY - taken.clientY) < leastMove ? 0 : hit.cell.r1 - start.r1;
      const cols = Math.abs(event.clientX - taken.clientX) < leastMove ? 0 : hit.cell.c1 - start.c1;
      drag.to = movedBy(drag.from, rows, cols);
      view.movedFrame.showTarget(drag.to);
    } else if (drag.kind === 'refer') {
      view.editor.refer(drag.from.union(hit.range), false, { from: drag.from, to: hit.range });
    } else if (drag.kind === 'frame') drag.frames.follow(event, hit);
    else view.select(hit.range, true);
  }

  /** Whole rows scroll down only, whole columns sideways. */
  private scrollAlong(x: number, y: number): boolean {
    const area = this.drag?.kind === 'select' ? this.drag.area : null;
    return this.view.scrollCells(area === 'rows' ? 0 : x, area === 'columns' ? 0 : y);
  }

  private onUp(isDone: boolean, time?: number): void {
    this.endPress();
    const { pointer } = this.view.objectRender;
    if (pointer.up(isDone, time)) {
      if (pointer.tapBelow && !this.isLongPress) this.tapCell(pointer.tapBelow);
      return;
    }
    this.edges.stop();
    const { drag, view } = this;
    const isCopy = this.last?.ctrlKey === true || this.last?.metaKey === true;
    this.drag = null;
    this.last = null;
    if (drag?.kind === 'frame') drag.frames.release();
    if (drag?.kind === 'move') {
      view.movedFrame.showTarget(null);
      if (isDone && !drag.to.isEqual(drag.from)) view.moveSelection(drag.to, isCopy);
    }
    if (drag?.kind === 'fill') {
      view.movedFrame.showTarget(null);
      if (isDone) view.fill(drag.from, drag.step, isCopy);
    }
    if (drag?.kind === 'select' && isDone) view.listener.paintCells();
    if (drag?.kind !== 'size') return;
    view.showSizeGuide(drag.isColumn, null);
    const { sheet, metrics } = view;
    const isBackwards = drag.isColumn && metrics?.isRightToLeft;
    const change = isBackwards ? drag.start - drag.end : drag.end - drag.start;
    if (!isDone || !sheet || !metrics) return;
    if (Math.abs(change) < 2) {
      // Fingers can't tap beside so broad an edge.
      if (this.isTouch) view.select(drag.pressed);
      return;
    }
    const size = (drag.isColumn ? metrics.columns : metrics.rows).sizeOf(drag.index);
    // A finger that slips past the start of a row hides nothing: there is a command for that.
    if (this.isTouch && size + change / view.zoom <= 0) return;
    view.edit(() => resizeTracks(sheet, drag.isColumn, drag.index, size + change / view.zoom));
  }

  /** A finger that scrolls makes no click. */
  private onClick(event: MouseEvent): void {
    const { view } = this;
    // The page closes menus at each click that it hears of, also the one that such a mark has just opened.
    if (this.isMarkPressed) event.stopPropagation();
    if (this.isMarkPressed || this.isLongPress || view.editor.owns(event.target)) return;
    if (this.isTouch ? view.objectRender.pointer.tap(event) : view.objectRender.pointer.isOver(event)) return;
    if (this.isTouch) {
      this.tapCell(event);
      return;
    }
    const hit = view.hitAt(event);
    const isCell = hit?.area === 'cells' && view.selectedRange.isEqual(hit.range) && !view.editor.canRefer();
    if (isCell && view.followsLinks(event)) view.followLink(hit.range);
  }

  private tapCell(event: MouseEvent): void {
    const { view } = this;
    const hit = view.hitAt(event);
    if (hit?.area !== 'cells' || view.editor.refer(referredCells(hit))) return;
    if (view.pressMark(event, fingerReach)) {
      event.stopPropagation();
      return;
    }
    const isAgain = view.activeCell.isEqual(hit.range) && view.sheet!.selectionRange.isSingleRange();
    if (!view.editor.close(true)) return;
    view.select(hit.range);
    if (view.listener.paintCells()) return;
    if (!view.listener.canComment()) view.followLink(hit.range);
    else if (isAgain) view.editor.open();
  }

  private onDoubleClick(event: MouseEvent): void {
    const { view } = this;
    if (view.editor.owns(event.target) || view.objectRender.pointer.isOver(event)) return;
    const { clientX, clientY } = event;
    const hit = view.hitAt({ clientX, clientY, pointerType: this.isTouch ? 'touch' : 'mouse' });
    const { metrics } = view;
    // Taps on cells have had their answers one by one.
    if (this.isTouch && hit?.area === 'cells') return;
    if (view.isOnFillHandle(event)) view.fillAlong();
    else if (hit?.area === 'cells') view.editor.open();
    else if (hit && hit.edge !== null && metrics && view.canEdit)
      view.edit(() => fitTracks(metrics, hit.area === 'columns', hit.edge!));
  }

  // Menus

  private waitForLongPress(event: PointerEvent): void {
    this.endPress();
    // However long a finger rests, it names cells.
    if (this.view.editor.canRefer()) return;
    this.pressed = event;
    // A finger that comes down on a header selects its row at once, though it may want the menu of all that were selected.
    const selected = this.view.selectedRange.clone();
    this.longPress.begin(event, () => {
      const { view } = this;
      const range = view.hitAt(event)?.range;
      if (range && selected.containsRange(range) && !selected.isEqual(view.selectedRange)) view.select(selected);
      this.openPressed(event);
    });
  }

  private openPressed(event: PointerEvent): void {
    this.endPress();
    this.isLongPress = true;
    this.drag = null;
    this.openMenu(event);
  }

  private endPress(): void {
    this.longPress.end();
    this.pressed = null;
    this.restedOn = null;
  }

  /** The key for menus asks for that of what is selected, which opens below it. */
  private openMenuOfSelection(): void {
    const { view } = this;
    const range = (view.objectRender.isActive && view.objectRender.getSelectedDrawingsRange()) || view.activeCell;
    const { left, top } = view.grid.getBoundingClientRect();
    const { x, y, h } = view.boxInView(range) ?? { x: 0, y: 0, h: 0 };
    view.openMenu(left + Math.max(x, 0), top + Math.max(y + h, 0));
  }

  private openMenu(event: MouseEvent): void {
    const { view } = this;
    if (view.objectRender.pointer.choose(event)) {
      view.openMenu(event.clientX, event.clientY);
      return;
    }
    const hit = view.hitAt(event);
    // A formula that waits for cells is not finished: it could not end here.
    if (!hit || view.editor.canRefer()) return;
    if (!view.editor.close(true)) return;
    if (!view.sheet!.selectionRange.ranges.some((range) => range.containsRange(hit.range))) view.select(hit.range);
    view.openMenu(event.clientX, event.clientY);
  }

  // Zoom

  private onWheel(event: WheelEvent): void {
    if (!event.ctrlKey && !event.metaKey) {
      if (this.view.slicers.wheel(event)) event.preventDefault();
      return;
    }
    event.preventDefault();
    this.view.sheetZoom.changeBy(wheelFactor(event), event);
  }

  private onTouches(event: TouchEvent, isStart: boolean): void {
    const touches = Array.from(event.touches);
    if (touches.length !== 2) return;
    this.endPress();
    this.view.handles.letGo();
    if (event.cancelable) event.preventDefault();
    const now = distance(touches);
    const [first, second] = touches as [Touch, Touch];
    const middle = {
      clientX: (first.clientX + second.clientX) / 2,
      clientY: (first.clientY + second.clientY) / 2,
    };
    if (!isStart && this.pinch > 0) this.view.sheetZoom.changeBy(now / this.pinch, middle);
    this.pinch = now;
  }
}
