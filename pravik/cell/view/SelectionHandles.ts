import { type GripPlace, SelectionGrips } from '../../common/view/handles/SelectionGrips.ts';
import { EdgeScroller } from '../../common/view/pointer/EdgeScroller.ts';
import { rangeAfterFill } from '../fill/rangeFill.ts';
import { type FillStep, stepTo } from './FillHandle.ts';
import { accent } from './GridMark.ts';
import { HeldCorner } from './HeldCorner.ts';
import { make } from './make.ts';
import type { Box } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

const radius = 7;
/** As large as a finger needs it. */
const reach = 44;
const style = `position:absolute;display:none;width:${reach}px;height:${reach}px;touch-action:none`;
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
        const { c1, r1, c2, r2 } = view.selectedRange;
        const cell = end === 1 ? view.metrics!.wholeCell(r1, c1) : view.metrics!.wholeCell(r2, c2);
        this.held.take(event, view.cornerOfSelection(end === 2), cell);
      },
      drag: (event) => {
        event.stopPropagation();
        this.drag(event);
        this.edges.follow({ X: event.clientX, Y: event.clientY }, () => this.drag(event));
      },
      release: () => this.edges.stop(),
    });
  }

  /** What is seen of a handle that reaches further. */
  markOf(target: EventTarget | null): Element | null {
    return target === this.fill ? this.fill.firstElementChild : this.grips.markOf(target);
  }

  private drag(event: PointerEvent): void {
    const cells = this.held.cellsAt(event);
    if (!cells) return;
    if (this.end === 1 && !this.isDragged) this.holdEnd();
    this.isDragged = true;
    this.view.select(cells, true);
  }

  /** A square below the selection, by which a finger fills the cells around. */
  private makeFill(): HTMLElement {
    const { view } = this;
    const handle = make('div', `${style};margin:0 ${-reach / 2}px`, view.grid);
    make('div', `${squareStyle};left:${reach / 2 - radius}px;top:${-radius}px`, handle);
    let step: FillStep = { isVertical: true, index: 0 };
    const end = (isDone: boolean): void => {
      view.movedFrame.showTarget(null);
      if (isDone) view.fill(view.selectedRange.clone(), step, false);
      step = { isVertical: true, index: 0 };
    };
    handle.addEventListener('pointerdown', (event) => {
      event.stopPropagation();
      handle.setPointerCapture(event.pointerId);
      this.held.take(event, { x: handle.offsetLeft + reach / 2, y: handle.offsetTop }, view.selectedRange);
    });
    handle.addEventListener('pointermove', (event) => {
      event.stopPropagation();
      const cells = handle.hasPointerCapture(event.pointerId) ? this.held.cellsAt(event) : null;
      if (!cells) return;
      step = stepTo(view.selectedRange, cells);
      view.movedFrame.showTarget(rangeAfterFill(view.selectedRange, step.isVertical, step.index));
    });
    handle.addEventListener('pointerup', () => end(true));
    handle.addEventListener('pointercancel', () => end(false));
    return handle;
  }

  /** The selection changes from its last cell on. */
  private holdEnd(): void {
    const { view } = this;
    const range = view.selectedRange.clone();
    view.select(view.metrics!.wholeCell(range.r2, range.c2));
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
    const [first, last] = [false, true].map((isEnd) =>
      isShown && view.sheet ? view.cornerOfSelection(isEnd) : null,
    ) as [GripPlace | null, GripPlace | null];
    const box = last && view.boxInView(view.selectedRange);
    const middle = box && view.canEdit && view.sheet!.selectionRange.isSingleRange() ? this.middleSeen(box) : null;
    const isFillable = middle !== null && view.isOverCells(middle, last!.y, radius);
    this.fill.style.display = isFillable ? 'block' : 'none';
    if (isFillable) Object.assign(this.fill.style, { left: `${middle}px`, top: `${last!.y}px` });
    const shown = (corner: GripPlace | null): GripPlace | null =>
      corner && view.isOverCells(corner.x, corner.y, radius) ? corner : null;
    this.grips.place(shown(first), shown(last));
  }
}
