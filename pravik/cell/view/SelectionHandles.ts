import { type GripPlace, SelectionGrips } from '../../common/view/handles/SelectionGrips.ts';
import { EdgeScroller } from '../../common/view/pointer/EdgeScroller.ts';
import { c_oKweSelectionType, type Range } from '../base/Range.ts';
import { rangeAfterFill } from '../fill/rangeFill.ts';
import { type FillStep, stepTo } from './FillHandle.ts';
import { accent } from './GridMark.ts';
import { HeldCorner } from './HeldCorner.ts';
import { make } from './make.ts';
import type { Box } from './SheetMetrics.ts';
import type { Hit } from './viewPlaces.ts';
import type { WorkbookView } from './WorkbookView.ts';

const radius = 7;
/** A grip only touches the corner of a cell: narrow ones have a single letter there. */
const outside = Math.round(radius / Math.SQRT2);
/** As large as a finger needs it. */
const reach = 44;
const style = `position:absolute;display:none;width:${reach}px;height:${reach}px;touch-action:none`;
/** It hangs from the frame of the cells: what they hold stays free. */
const squareStyle = `position:absolute;width:12px;height:12px;border:2px solid #fff;background:${accent};pointer-events:none`;

/** The grips at the corners of the selected cells, and the square below them that fills the cells around. */
export class SelectionHandles {
  private readonly grips: SelectionGrips;
  private readonly fill: HTMLElement;
  private readonly held: HeldCorner;
  private isDragged = false;
  private end: 1 | 2 = 2;
  private readonly edges = new EdgeScroller({
    visibleBox: () => this.view.cellsBox,
    scrollBy: (x, y) => this.view.scrollCells(x, y),
  });

  constructor(private readonly view: WorkbookView) {
    this.held = new HeldCorner(view);
    this.fill = this.makeFill();
    this.grips = new SelectionGrips(view.grid, {
      take: (end, event) => {
        event.stopPropagation();
        this.end = end;
        this.isDragged = false;
        this.held.take(event, this.corner(end === 2), this.cellsAtEnd(end === 2));
      },
      drag: (event) => {
        event.stopPropagation();
        if (!this.held.isHeld) return;
        this.drag(event);
        this.edges.follow({ X: event.clientX, Y: event.clientY }, () => this.drag(event));
      },
      release: () => this.edges.stop(),
    });
  }

  /** A second finger has come: the first one zooms with it, and drags nothing. */
  letGo(): void {
    this.held.isHeld = false;
    this.edges.stop();
    this.view.movedFrame.showTarget(null);
  }

  /** What is seen of a handle that reaches further. */
  markOf(target: EventTarget | null): Element | null {
    return target === this.fill ? this.fill.firstElementChild : this.grips.markOf(target);
  }

  /** Whole rows and columns stay whole. */
  private get area(): Hit['area'] {
    const type = this.view.selectedRange.getType();
    if (type === c_oKweSelectionType.RangeRow) return 'rows';
    if (type === c_oKweSelectionType.RangeCol) return 'columns';
    return type === c_oKweSelectionType.RangeMax ? 'all' : 'cells';
  }

  /** What is selected at the start or the end. */
  private cellsAtEnd(isEnd: boolean): Range {
    const { c1, r1, c2, r2 } = this.view.selectedRange;
    const cell = isEnd ? this.view.metrics!.wholeCell(r2, c2) : this.view.metrics!.wholeCell(r1, c1);
    return this.view.wholeOf(cell, this.area);
  }

  /** Where a grip stands: beside the headers for whole rows and columns. */
  private corner(isEnd: boolean): GripPlace | null {
    const { area, view } = this;
    if (area === 'cells') {
      const corner = view.cornerOfSelection(isEnd);
      return corner && { ...corner, outside };
    }
    if (area === 'all') return null;
    const { c1, r1, c2, r2 } = view.selectedRange;
    const [first, last] = area === 'rows' ? [r1, r2] : [c1, c2];
    const edge = view.edgeOnAxis(area === 'rows', isEnd ? last + 1 : first);
    if (edge === null) return null;
    return area === 'rows' ? { x: view.sideways(view.headerWidth), y: edge } : { x: edge, y: view.headerTop };
  }

  private drag(event: PointerEvent): void {
    const cells = this.held.hitAt(event)?.range;
    if (!cells) return;
    if (this.end === 1 && !this.isDragged) this.holdEnd();
    this.isDragged = true;
    this.view.select(this.view.wholeOf(cells, this.area), true);
  }

  /** A square below the selection, by which a finger fills the cells around. */
  private makeFill(): HTMLElement {
    const { view } = this;
    const handle = make('div', `${style};margin:0 ${-reach / 2}px`, view.grid);
    make('div', `${squareStyle};left:${reach / 2 - radius}px;top:1px`, handle);
    let step: FillStep = { isVertical: true, index: 0 };
    let isFilled = false;
    const end = (isDone: boolean): void => {
      this.edges.stop();
      view.movedFrame.showTarget(null);
      isFilled = isDone && step.index !== 0;
      if (isDone) view.fill(view.selectedRange.clone(), step, false);
      step = { isVertical: true, index: 0 };
    };
    handle.addEventListener('pointerdown', (event) => {
      event.stopPropagation();
      handle.setPointerCapture(event.pointerId);
      this.held.take(event, { x: handle.offsetLeft + reach / 2, y: handle.offsetTop }, view.selectedRange);
    });
    const drag = (event: PointerEvent): void => {
      const cell = this.held.hitAt(event)?.cell;
      if (!cell) return;
      // The square stands below the middle: only what is left by its upper edge is given up.
      const { c1, c2 } = view.selectedRange;
      const isWithin = cell.c1 >= c1 && cell.c1 <= c2;
      step = stepTo(view.selectedRange, { c1: isWithin ? c2 : cell.c1, r1: cell.r1 });
      view.movedFrame.showTarget(rangeAfterFill(view.selectedRange, step.isVertical, step.index));
    };
    handle.addEventListener('pointermove', (event) => {
      event.stopPropagation();
      if (!this.held.isHeld || !handle.hasPointerCapture(event.pointerId)) return;
      drag(event);
      this.edges.follow({ X: event.clientX, Y: event.clientY }, () => drag(event));
    });
    handle.addEventListener('pointerup', () => end(this.held.isHeld));
    handle.addEventListener('pointercancel', () => end(false));
    // A tap is for what lies below.
    handle.addEventListener('click', (event) => isFilled && event.stopPropagation());
    return handle;
  }

  /** The selection changes from its last cell on. */
  private holdEnd(): void {
    const { view } = this;
    const range = view.selectedRange.clone();
    view.select(this.cellsAtEnd(true));
    view.select(range, true);
  }

  /** The middle of what is seen of some cells: the rest of a wide one lies under the headers, or beyond the view. */
  private middleSeen({ x, w }: Box): number {
    const { cellsBox, grid } = this.view;
    const { left } = grid.getBoundingClientRect();
    return (Math.max(x, cellsBox.left - left) + Math.min(x + w, cellsBox.right - left)) / 2;
  }

  place(isShown: boolean): void {
    const { view } = this;
    const isPlaced = isShown && view.sheet !== null;
    const last = isPlaced ? view.cornerOfSelection(true) : null;
    const box = last && view.boxInView(view.selectedRange);
    const middle = box && view.canEdit && view.sheet!.selectionRange.isSingleRange() ? this.middleSeen(box) : null;
    const isFillable = middle !== null && view.isOverCells(middle, last!.y, radius);
    this.fill.style.display = isFillable ? 'block' : 'none';
    if (isFillable) Object.assign(this.fill.style, { left: `${middle}px`, top: `${last!.y}px` });
    const grip = (isEnd: boolean): GripPlace | null => {
      const corner = isPlaced ? this.corner(isEnd) : null;
      return corner && view.isOverCells(corner.x, corner.y, radius) ? corner : null;
    };
    this.grips.place(grip(false), grip(true));
  }
}
